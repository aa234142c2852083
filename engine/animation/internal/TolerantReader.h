#pragma once

#include <string>
#include <vector>

#include "engine/scene/TextFile.h"

namespace engine {

/// Reads a file of many blocks: a fault costs its line, or its whole block, and no more.
class TolerantReader {
 protected:
  explicit TolerantReader(std::vector<std::string>& faults) : faults(faults) {}

  template <class Work>
  void Try(Work&& work) {
    try {
      work();
    } catch (const ContentError& error) {
      faults.push_back(error.what());
    }
  }

  std::vector<std::string>& faults;
};

}  // namespace engine
