#include "engine/platform/Platform.h"

#include <SDL2/SDL_locale.h>
#include <SDL2/SDL_stdinc.h>
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <sstream>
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

[[noreturn]] static void Fail(const fs::path& file, const char* what) {
  throw std::runtime_error(file.string() + " cannot be " + what + ": " + std::strerror(errno));
}

void WriteFileSafely(const fs::path& file, std::string_view text) {
  fs::path fresh = file;
  fresh += ".new";
  int descriptor = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
  if (descriptor < 0) Fail(file, "written");
  bool isWritten = true;
  for (size_t done = 0; done < text.size() && isWritten;) {
    ssize_t count = write(descriptor, text.data() + done, text.size() - done);
    if (count > 0) {
      done += size_t(count);
    } else if (count == 0 || errno != EINTR) {
      isWritten = false;
    }
  }
  isWritten = isWritten && fsync(descriptor) == 0;
  int reason = errno;
  close(descriptor);
  if (!isWritten || rename(fresh.c_str(), file.c_str()) != 0) {
    if (!isWritten) errno = reason;
    reason = errno;
    unlink(fresh.c_str());
    errno = reason;
    Fail(file, "written");
  }
  // The new name itself is only safe once the folder is on disk.
  int folder =
      open(file.has_parent_path() ? file.parent_path().c_str() : ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder >= 0) {
    fsync(folder);
    close(folder);
  }
}

std::string ReadWholeFile(const fs::path& file) {
  std::ifstream stream(file, std::ios::binary);
  if (!stream) Fail(file, "read");
  std::ostringstream text;
  text << stream.rdbuf();
  if (stream.bad()) Fail(file, "read");
  return std::move(text).str();
}

}  // namespace engine
