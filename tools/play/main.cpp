// build/play FILE.play [--shots DIR] [--window]: runs the real game and drives it as a person does.
// build/play --strip CLIP [--shots DIR]: draws a clip of content/animators as a row of pictures.

#include <sys/mman.h>
#include <sys/personality.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "engine/app/Application.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "tools/play/ClipStrip.h"
#include "tools/play/Session.h"

namespace {

struct Options {
  std::string file;
  std::string strip;
  std::string shots = "build/shots";
  bool showsWindow = false;
};

/// The same addresses in every run, so that nothing can depend on them.
void FixAddresses(char** argv) {
  const int before = personality(0xffffffff);
  if (before == -1 || (before & ADDR_NO_RANDOMIZE)) return;
  if (personality(static_cast<unsigned long>(before) | ADDR_NO_RANDOMIZE) == -1) return;
  if (personality(0xffffffff) & ADDR_NO_RANDOMIZE) execv("/proc/self/exe", argv);
}

/// Runs one life in this process and ends it: 0 passed, 1 failed, 2 another life follows.
[[noreturn]] void Live(const std::vector<Line>& script, PlayState& now, const Options& options) {
  int result = 1;
  try {
    Session life(script, now, options.shots, options.showsWindow);
    switch (life.Run()) {
      case Session::End::Finished:
        result = 0;
        break;
      case Session::End::Restarted:
        result = 2;
        break;
      case Session::End::Killed:
        std::raise(SIGKILL);
    }
    engine::Application::Close();
  } catch (const PlayError& error) {
    const Line& line = script[now.nextLine - 1];
    std::printf("%s:%d: %s\n  %s, after %.2f s; the picture is %s/failed.png\n", line.file.c_str(),
                line.number, line.text.c_str(), error.what(), now.seconds, options.shots.c_str());
  }
  std::fflush(nullptr);
  _exit(result);
}

/// Each life is a process of its own, so that a kill takes everything with it but the files.
int PlayLives(const std::vector<Line>& script, const Options& options) {
  void* shared = mmap(nullptr, sizeof(PlayState), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  auto& now = *new (shared) PlayState;
  for (;;) {
    const pid_t life = fork();
    if (life == 0) Live(script, now, options);
    int status = 0;
    waitpid(life, &status, 0);
    const Line& line = script[std::max<size_t>(now.nextLine, 1) - 1];
    if (WIFSIGNALED(status) && line.words[0] != "kill") {
      std::printf("%s:%d: %s\n  the game crashed: %s\n", line.file.c_str(), line.number, line.text.c_str(),
                  strsignal(WTERMSIG(status)));
      return 1;
    }
    if (WIFEXITED(status) && WEXITSTATUS(status) != 2) return WEXITSTATUS(status);
    if (now.nextLine == script.size()) return 0;
  }
}

int DrawStrip(const Options& options) {
  const std::string picture = options.shots + "/" + options.strip + ".png";
  std::filesystem::create_directories(options.shots);
  for (const std::string& file : engine::Content::List(".clips")) {
    if (engine::DrawClipStrip(std::filesystem::path(file).stem(), options.strip, picture)) {
      std::printf("%s\n", picture.c_str());
      return 0;
    }
  }
  std::printf("no file of content/animators has a clip or pose \"%s\"\n", options.strip.c_str());
  return 1;
}

}  // namespace

int main(int argc, char** argv) {
  Options options;
  for (int i = 1; i < argc; ++i) {
    if (!std::strcmp(argv[i], "--shots") && i + 1 < argc) {
      options.shots = argv[++i];
    } else if (!std::strcmp(argv[i], "--strip") && i + 1 < argc) {
      options.strip = argv[++i];
    } else if (!std::strcmp(argv[i], "--window")) {
      options.showsWindow = true;
    } else if (argv[i][0] != '-' && options.file.empty()) {
      options.file = argv[i];
    } else {
      options.file.clear();
      break;
    }
  }
  if (!options.strip.empty()) return DrawStrip(options);
  if (options.file.empty()) {
    std::fprintf(stderr,
                 "build/play FILE.play [--shots DIR] [--window], or build/play --strip CLIP [--shots DIR]\n");
    return 2;
  }
  FixAddresses(argv);

  std::vector<Line> script;
  try {
    script = ReadScript(options.file);
  } catch (const PlayError& error) {
    std::printf("%s:%d: %s\n", options.file.c_str(), error.line, error.what());
    return 1;
  }
  // The game finds no saves but its own.
  char saves[] = "/tmp/play-XXXXXX";
  if (!mkdtemp(saves)) {
    std::perror(saves);
    return 1;
  }
  engine::Folders::SetData(saves);
  engine::Content::LayOver("tests/content");
  const int result = script.empty() ? 0 : PlayLives(script, options);
  std::filesystem::remove_all(saves);
  return result;
}
