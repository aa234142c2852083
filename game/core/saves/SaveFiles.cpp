/*
 * Keeps two generations of the save on the disk and decides when they may be replaced. Reading
 * tries the newest file and then the earlier one, and moves unusable files to free names. Its
 * outcome decides whether a later write is allowed while files exist. Writing first gives the
 * current save a second name, then replaces it, and only then lets the second name become the
 * earlier copy.
 */
#include "game/core/saves/SaveFiles.h"

#include "engine/platform/Platform.h"
#include "game/common/Logger.h"

namespace VesperinYsra {

namespace fs = std::filesystem;
using engine::FileError;
using engine::IsFileMissing;

constexpr int mostFilesSetAside = 1000;

bool SaveFiles::Exist() const { return !IsFileMissing(save) || !IsFileMissing(earlier); }

// --- Reading

SaveFiles::State SaveFiles::TryToUse(const fs::path& file, const std::function<void(const std::string&)>& use,
                                     ReadResult& result) {
  if (IsFileMissing(file)) return State::Missing;
  try {
    std::string text = engine::ReadWholeFile(file);
    use(text);
    // Set only after `use` has accepted the text, so a result with a text is a usable one.
    result.text = std::move(text);
    return State::Used;
  } catch (const std::exception& error) {
    // The file may have vanished since the check above.
    if (IsFileMissing(file)) return State::Missing;
    Logger::LogError(std::string("The save cannot be read: ") + error.what(), LogCategory::Save);
    return dynamic_cast<const FileError*>(&error) ? State::Inaccessible : State::Damaged;
  }
}

SaveFiles::ReadResult SaveFiles::Read(const std::function<void(const std::string&)>& use) {
  ReadResult result;
  const State newest = TryToUse(save, use, result);
  // When the newest save is good, the earlier one is not even opened; Missing then counts as out
  // of danger below.
  const State before = newest == State::Used ? State::Missing : TryToUse(earlier, use, result);
  if (before == State::Used) {
    Logger::LogError("The game goes on with the earlier save, " + earlier.string(), LogCategory::Save);
  }
  if (result.text) history.ContinueFrom(*result.text, newest == State::Used);
  const auto isOutOfDanger = [&](const fs::path& file, State state) {
    if (state == State::Missing || state == State::Used) return true;
    // Without a usable text, a file that the system refuses stays in place, and writing stays
    // forbidden as long as it exists.
    return (state == State::Damaged || result.text) && SetAside(file, result);
  };
  // Worked out on its own line so that a failure with one file does not keep the other from being
  // set aside.
  const bool isNewestSafe = isOutOfDanger(save, newest);
  isEverythingRead = isOutOfDanger(earlier, before) && isNewestSafe;
  return result;
}

fs::path SaveFiles::FreePath(const std::string& kind) const {
  for (int number = 1; number <= mostFilesSetAside; ++number) {
    fs::path path = save.parent_path() / ("VesperinYsra-" + kind + std::to_string(number) + ".json");
    if (IsFileMissing(path)) return path;
  }
  throw std::runtime_error("there is no free name in " + save.parent_path().string());
}

bool SaveFiles::SetAside(const fs::path& file, ReadResult& result) const {
  try {
    const fs::path place = FreePath("Unreadable");
    fs::rename(file, place);
    Logger::LogError(file.string() + " was set aside as " + place.string(), LogCategory::Save);
    result.hasSetAside = true;
    return true;
  } catch (const std::exception& error) {
    Logger::LogError(file.string() + " cannot be set aside: " + error.what(), LogCategory::Save);
    return false;
  }
}

// --- Writing

/// Gives a file a second name, or copies it where the file system has no links.
static bool Duplicate(const fs::path& file, const fs::path& duplicate) {
  std::error_code error;
  // A leftover of an interrupted write would make the link fail.
  fs::remove(duplicate, error);
  if (IsFileMissing(file)) return false;
  // Both names share one content, so the save must be replaced by a new file and never written
  // into.
  fs::create_hard_link(file, duplicate, error);
  if (!error) return true;
  try {
    engine::WriteFileSafely(duplicate, engine::ReadWholeFile(file));
    return true;
  } catch (const FileError&) {
    return false;  // the earlier copy stays what it is
  }
}

void SaveFiles::Write(const std::string& text) {
  if (!MayWrite()) throw std::runtime_error(save.string() + " was not read, so it is not written over");
  // On a first start writing is allowed because no file exists; without this, the file written now
  // would forbid the next write.
  isEverythingRead = true;
  history.Add(text);
  const fs::path nextEarlier = fs::path(earlier) += ".next";
  const bool hasNextEarlier = Duplicate(save, nextEarlier);
  std::error_code ignored;
  try {
    engine::WriteFileSafely(save, text);
  } catch (const FileError& error) {
    fs::remove(nextEarlier, ignored);
    // On a full disk the earlier copy makes room, unless it is all there is.
    if (error.code() != std::errc::no_space_on_device || IsFileMissing(save)) throw;
    // If there was no earlier copy to remove, no room was gained and a second try is pointless.
    if (!fs::remove(earlier, ignored)) throw;
    return engine::WriteFileSafely(save, text);
  }
  // Until here the old earlier copy was untouched. If the renaming fails, it simply stays one save
  // older.
  if (hasNextEarlier) fs::rename(nextEarlier, earlier, ignored);
}

void SaveFiles::Delete() {
  // The earlier copy goes first: an interruption then leaves the newest save, not an older game
  // that would come back.
  fs::remove(earlier);
  fs::remove(save);
}

}  // namespace VesperinYsra
