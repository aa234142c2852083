#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "game/core/saves/SaveHistory.h"

namespace VesperinYsra {

/// The save and the one before it, on the disk. Neither is written over before it was read or set aside.
class SaveFiles {
 public:
  struct ReadResult {
    std::optional<std::string> text;  ///< the newest one that could be used
    bool hasSetAside = false;
  };

  SaveFiles(const std::filesystem::path& save, std::filesystem::path earlier)
      : history(std::filesystem::path(save).replace_extension(".history")),
        save(save),
        earlier(std::move(earlier)) {}

  /// Also when the system cannot tell.
  bool Exist() const;
  /// Hands the save to `use`, which throws when it is damaged; then the earlier one. What is damaged is set
  /// aside. What the system refuses to read is only set aside for a usable earlier copy: it may be good.
  ReadResult Read(const std::function<void(const std::string& text)>& use);
  bool MayWrite() const { return isEverythingRead || !Exist(); }
  /// Replaces the save, which becomes the earlier copy. Throws, and leaves both readable, when it fails.
  void Write(const std::string& text);
  void Delete();

  /// The first free one of "VesperinYsra-Unreadable1.json", "…2.json" and so on, beside the save.
  std::filesystem::path FreePath(const std::string& kind) const;

  SaveHistory history;

 private:
  enum class State { Missing, Used, Damaged, Inaccessible };
  static State TryToUse(const std::filesystem::path& file,
                        const std::function<void(const std::string& text)>& use, ReadResult& result);
  bool SetAside(const std::filesystem::path& file, ReadResult& result) const;

  std::filesystem::path save, earlier;
  bool isEverythingRead = false;
};

}  // namespace VesperinYsra
