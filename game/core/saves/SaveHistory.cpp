#include "game/core/saves/SaveHistory.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/platform/Platform.h"
#include "game/core/saves/SaveCipher.h"

namespace VesperinYsra {

constexpr size_t mostRemembered = 1000;  ///< some evenings without the cloud

std::vector<std::string> SaveHistory::ReadFile() const {
  std::vector<std::string> lines;
  if (engine::IsFileMissing(file)) return lines;
  try {
    std::istringstream text(engine::ReadWholeFile(file));
    for (std::string line; std::getline(text, line);) lines.push_back(line);
  } catch (const engine::FileError& error) {
    engine::Log::Info(error.what());
  }
  return lines;
}

void SaveHistory::ContinueFrom(const std::string& save, bool isNewest) {
  const std::lock_guard lock(mutex);
  const std::string fingerprint = SaveCipher::Fingerprint(save);
  fingerprints = isNewest ? ReadFile() : std::vector<std::string>();
  // Whatever follows it was another game, or never written.
  const auto last = std::find(fingerprints.rbegin(), fingerprints.rend(), fingerprint);
  fingerprints.erase(last.base(), fingerprints.end());
  if (fingerprints.empty()) fingerprints.push_back(fingerprint);
}

void SaveHistory::Add(const std::string& save) {
  const std::lock_guard lock(mutex);
  const std::string fingerprint = SaveCipher::Fingerprint(save);
  if (!fingerprints.empty() && fingerprints.back() == fingerprint) return;
  fingerprints.push_back(fingerprint);
  if (fingerprints.size() > mostRemembered) fingerprints.erase(fingerprints.begin());
  // The save waits for the disk, this need not: what a power cut leaves of it names no wrong save.
  std::ofstream lines(file);
  for (const std::string& line : fingerprints) lines << line << '\n';
}

bool SaveHistory::Contains(const std::string& save) const {
  const std::lock_guard lock(mutex);
  return std::ranges::count(fingerprints, SaveCipher::Fingerprint(save)) > 0;
}

}  // namespace VesperinYsra
