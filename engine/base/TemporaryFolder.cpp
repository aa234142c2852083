/*
 * Makes a uniquely named folder on construction and removes it on destruction.
 */
#include "engine/base/TemporaryFolder.h"

#include <cerrno>
#include <cstdlib>
#include <string>
#include <system_error>

namespace engine {

static std::filesystem::path MakeFolder() {
  std::string name = std::filesystem::temp_directory_path() / "game-XXXXXX";
  // mkdtemp writes the unique name over the six X in place, so name is the real path afterwards.
  if (!mkdtemp(name.data())) throw std::system_error(errno, std::generic_category(), name);
  return name;
}

TemporaryFolder::TemporaryFolder() : path(MakeFolder()) {}

TemporaryFolder::~TemporaryFolder() {
  // Takes the error instead of an exception, which must not leave a destructor.
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

}  // namespace engine
