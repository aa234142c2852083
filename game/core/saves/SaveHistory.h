#pragma once

#include <filesystem>
#include <mutex>
#include <string>
#include <vector>

namespace VesperinYsra {

/// What this device's game has grown out of: the fingerprints of the saves before it, also over restarts. A copy of one
/// of them holds nothing that the game has not. Safe on the save worker.
class SaveHistory {
 public:
  explicit SaveHistory(std::filesystem::path file) : file(std::move(file)) {}

  /// The game goes on with this save. What came before it is only known for the newest save on the disk.
  void ContinueFrom(const std::string& save, bool isNewest);
  /// Called before a save is written. When this fails, less is known at the next start.
  void Add(const std::string& save);
  bool Contains(const std::string& save) const;

 private:
  std::vector<std::string> ReadFile() const;

  const std::filesystem::path file;  ///< one fingerprint a line, the newest last
  mutable std::mutex mutex;
  std::vector<std::string> fingerprints;
};

}  // namespace VesperinYsra
