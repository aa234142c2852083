#pragma once

#include <filesystem>

namespace engine {

/// A new, empty folder that is removed with all its files when this goes away. For tests, tools and measurements.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const std::filesystem::path path;
};

}  // namespace engine
