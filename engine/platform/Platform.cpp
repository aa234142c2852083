#include "engine/platform/Platform.h"

#include <SDL2/SDL_locale.h>
#include <SDL2/SDL_stdinc.h>
#include <fcntl.h>
#include <unistd.h>

#include <sys/file.h>
#include <cerrno>
#include <cstdlib>
#include <stdexcept>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "engine/platform/Culture.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace fs = std::filesystem;

static PlatformKind KindFromEnvironment() {
  const char* name = std::getenv("GAME_PLATFORM");
  int64_t kind = int64_t(PlatformKind::Android);
  if (name && !ValueTypeOf<PlatformKind>().FindEnum(name, kind)) {
    Log::Error(std::string("GAME_PLATFORM names no platform: ") + name);
  }
  return PlatformKind(kind);
}

static PlatformKind& CurrentKind() {
  static PlatformKind kind = KindFromEnvironment();
  return kind;
}

PlatformKind Platform::Kind() { return CurrentKind(); }
void Platform::SetKind(PlatformKind kind) { CurrentKind() = kind; }

static std::string chosenLocale;

std::string Platform::Locale() {
  if (!chosenLocale.empty()) return chosenLocale;
  std::string name = "en-US";
  if (Application::IsPlay()) return name;
  SDL_Locale* locales = SDL_GetPreferredLocales();
  if (locales && locales[0].language) {
    name = locales[0].language;
    if (locales[0].country) name += std::string("-") + locales[0].country;
  }
  SDL_free(locales);
  return name;
}

void Platform::SetLocale(std::string_view name) { chosenLocale = name; }

static fs::path chosenData;

static AtStage reset(Stage::Reset, [] {
  CurrentKind() = KindFromEnvironment();
  chosenLocale.clear();
});

static fs::path FindContent() {
  std::error_code error;
  if (fs::exists("content/scenes", error)) return "content";
  // Builds lie one or two folders below the project's root.
  fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
  for (int up = 0; up <= 2; ++up, folder = folder.parent_path()) {
    if (fs::exists(folder / "content/scenes", error)) return folder / "content";
  }
  return "content";
}

fs::path Folders::Content() {
  static const fs::path folder = FindContent();
  return folder;
}

fs::path Folders::Data() {
  if (chosenData.empty()) {
    if (const char* folder = std::getenv("GAME_DATA")) {
      chosenData = folder;
    } else {
      const char* shared = std::getenv("XDG_DATA_HOME");
      const char* home = std::getenv("HOME");
      fs::path base = shared ? fs::path(shared) : fs::path(home ? home : ".") / ".local/share";
      std::error_code error;
      chosenData = base / fs::read_symlink("/proc/self/exe", error).stem();
    }
  }
  std::error_code error;
  fs::create_directories(chosenData, error);
  if (error) Log::Error("Nothing can be saved in " + chosenData.string() + ": " + error.message());
  return chosenData;
}

void Folders::SetData(const fs::path& folder) { chosenData = folder; }

static int lockedFolder = -1;

bool Folders::LockData() {
  // A folder that cannot be opened or locked is no reason not to play.
  lockedFolder = open(Data().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  return lockedFolder < 0 || flock(lockedFolder, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

void Folders::UnlockData() { close(lockedFolder); }

bool IsFileMissing(const fs::path& file) {
  std::error_code error;
  return fs::symlink_status(file, error).type() == fs::file_type::not_found;
}

/// These answer the system's error number, or 0.
static int WriteAll(int descriptor, std::string_view text) {
  while (!text.empty()) {
    const ssize_t count = write(descriptor, text.data(), text.size());
    if (count > 0) text.remove_prefix(size_t(count));
    if (count == 0) return EIO;
    if (count < 0 && errno != EINTR) return errno;
  }
  return fsync(descriptor) == 0 ? 0 : errno;
}

static int ReadAll(int descriptor, std::string& text) {
  for (char block[16384];;) {
    const ssize_t count = read(descriptor, block, sizeof(block));
    if (count > 0) text.append(block, size_t(count));
    if (count == 0) return 0;
    if (count < 0 && errno != EINTR) return errno;
  }
}

static int SyncFolder(const fs::path& path) {
  const int folder = open(path.empty() ? "." : path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder < 0) return errno;
  const int error = fsync(folder) == 0 || errno == EINVAL ? 0 : errno;  // some file systems cannot do it
  close(folder);
  return error;
}

void WriteFileSafely(const fs::path& file, std::string_view text) {
  const fs::path fresh = fs::path(file) += ".new";
  const int descriptor = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  if (descriptor < 0) throw FileError(file, "written", errno);
  int error = WriteAll(descriptor, text);
  if (close(descriptor) != 0 && !error) error = errno;
  if (!error && rename(fresh.c_str(), file.c_str()) != 0) error = errno;
  if (error) unlink(fresh.c_str());
  // The new name itself is only safe once the folder is on disk.
  if (!error) error = SyncFolder(file.parent_path());
  if (error) throw FileError(file, "written", error);
}

std::string ReadWholeFile(const fs::path& file) {
  constexpr int attempts = 4;
  for (int attempt = 1;; ++attempt) {
    std::string text;
    const int descriptor = open(file.c_str(), O_RDONLY | O_CLOEXEC);
    const int error = descriptor < 0 ? errno : ReadAll(descriptor, text);
    if (descriptor >= 0) close(descriptor);
    if (!error) return text;
    if (attempt == attempts || error == ENOENT) throw FileError(file, "read", error);
  }
}

}  // namespace engine
