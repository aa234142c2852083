// Runs the real game and drives it as a person does; docs/plays.md describes the lines of a play.

#include <sys/mman.h>
#include <sys/personality.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "engine/base/TemporaryFolder.h"
#include "engine/platform/Platform.h"
#include "engine/render/DrawCost.h"
#include "engine/scene/Content.h"
#include "tools/play/ClipStrip.h"
#include "tools/play/Command.h"
#include "tools/play/LevelMap.h"

namespace play {

namespace {

namespace fs = std::filesystem;

// Goes to standard output for --help, and to standard error with exit code 2 when the arguments
// make no sense.
constexpr const char* usage =
    R"(build/play FILE.play     plays it, and ends with 0 or names the line that failed
    --device DEVICE      only on this device, whichever the play names
    --language LANGUAGE  as if the play began with that line
    --every SECONDS      takes a picture that often, named by the time
    --rate NUMBER        pictures a second, whichever rate the play names
    --stutter SEED       uneven frames, as if the play began with "stutter seed SEED"
    --size WIDTHxHEIGHT  of the window, until the play sets another
    --seed NUMBER        added to the seed of each line "random"
    --content FOLDER     laid over the game's content
    --resting-thumb      by touch, the left thumb stays on the screen from its first push on
    --films              takes the pictures for each line "film"
    --window             lets you watch
    --verbose            prints all of the log
build/play --strip CLIP  draws a clip of content/animators as a row of pictures
build/play --map SCENE   draws a level with its colliders, triggers, zones and checkpoints
    --shots FOLDER       for all pictures; build/shots without it
)";

// Main takes the word after one of these as its value, whatever it looks like. An option missing
// from this list and from the plain switches in Main is refused with the usage text.
constexpr std::array optionsWithValue{"--device",  "--language", "--every", "--size",  "--seed",   "--rate",
                                      "--stutter", "--strip",    "--map",   "--shots", "--content"};

// The lines and facts come from the tables of Command and NamedFact, so a new entry there shows up
// without a change here. Only the forms written out below, which are not read from those tables,
// need editing by hand.
void PrintHelp() {
  std::printf("%s\nLines:\n  devices DEVICE…\n  on DEVICE…: LINE\n", usage);
  std::printf("  at every checkpoint: LINE\n  steps NAME [ARGUMENT…]\n");
  for (const std::string& pattern : Command::Patterns()) std::printf("  %s\n", pattern.c_str());
  std::printf("\nFacts, beside PATH[:CLASS].MEMBER and CLASS.MEMBER:\n");
  for (const NamedFact* fact : NamedFact::All()) std::printf("  %s\n", fact->pattern.c_str());
}

/// The same addresses in every run, so that nothing can depend on them.
void FixAddresses(char** argv) {
  // The argument 0xffffffff only asks for the current personality and changes nothing. After the
  // restart below, the flag is already set and the function returns here.
  const int before = personality(0xffffffff);
  if (before == -1 || (before & ADDR_NO_RANDOMIZE)) return;
  if (personality(static_cast<unsigned long>(before) | ADDR_NO_RANDOMIZE) == -1) return;
  // The flag affects only a program loaded after it is set, hence the restart with the same
  // arguments. Asking again first makes sure that it was kept, since otherwise the program would
  // restart itself forever. If execv fails, it returns and the play goes on with the addresses it
  // has.
  if (personality(0xffffffff) & ADDR_NO_RANDOMIZE) execv("/proc/self/exe", argv);
}

/// While it lives, the game finds no saves but its own.
struct OwnSaves {
  const TemporaryFolder folder;
  OwnSaves() { Folders::SetData(folder.path); }
};

/// Each start of the game is a process of its own, so that a kill takes everything with it but the files.
bool RunScript(const Script& script, const Options& options) {
  const OwnSaves saves;
  // Shared memory, because a game process writes its progress here and the parent and the next
  // game must see it. Ordinary memory is copied at the fork, so the changes would die with the
  // process.
  void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  Progress& progress = *new (shared) Progress{.width = options.width,
                                              .height = options.height,
                                              .device = script.device.value_or(Device::Keyboard),
                                              .thumbRests = options.thumbRests};
  for (;;) {
    // Text still in the buffer would be copied by the fork and printed by both processes.
    std::fflush(nullptr);
    const pid_t game = fork();
    if (game < 0) throw std::system_error(errno, std::generic_category(), "the game cannot be started");
    if (game == 0) {
      // Half of most plays' time would go into pictures that nobody sees.
      if (std::ranges::none_of(script.lines, [](const Line& line) { return line.Has("memory"); }))
        DrawCost::LeaveOutUnseenTextures();
      Play play(script, progress, options);
      const Play::End end = play.Run();
      // _exit skips the flushing of streams and the destructors of what was copied from the
      // parent, so the output has to be written out by hand.
      std::fflush(nullptr);
      _exit(int(end));
    }
    int status = 0;
    waitpid(game, &status, 0);
    // The line last begun is the one before nextLine: with 3 it is lines[2]. With 0, the maximum
    // makes it lines[0] instead of wrapping around below zero. RunPlay has made sure that there is
    // at least one line.
    const Line& line = script.lines[std::max<size_t>(progress.nextLine, 1) - 1];
    // Death by a signal is expected only at a line with "kill". There the check below sees no
    // normal exit, and the loop starts the next game with the same progress and saves.
    if (WIFSIGNALED(status) && !line.Has("kill")) {
      std::printf("%s: %s\n  the game crashed: %s\n", line.place.c_str(), line.text.c_str(),
                  strsignal(WTERMSIG(status)));
      return false;
    }
    if (!WIFEXITED(status) || WEXITSTATUS(status) == int(Play::End::Restarted)) continue;
    if (WEXITSTATUS(status) != int(Play::End::Passed)) return false;
    std::printf("passed after %.0f s of game time, by %s\n", progress.seconds,
                NameOf(progress.device).c_str());
    return true;
  }
}

bool RunPlay(const std::string& file, Options options, const std::string& device,
             const std::vector<Line>& firstLines) {
  std::vector<Script> scripts =
      device.empty() ? Script::Read(file) : std::vector{Script::Read(file, DeviceNamed(device))};
  const bool hasSeveralDevices = scripts.size() > 1;
  const auto isRate = [](const Line& line) { return line.Has("rate"); };
  for (Script& script : scripts) {
    // Checked before firstLines go in, as they would make an empty play look filled.
    if (script.lines.empty()) throw std::runtime_error(file + ": there is nothing to play");
    // A rate from the command line replaces those of the play, so they are removed before the new
    // one is inserted, or it would go too. Without such a rate, the play keeps its own.
    if (std::ranges::any_of(firstLines, isRate)) std::erase_if(script.lines, isRate);
    script.lines.insert(script.lines.begin(), firstLines.begin(), firstLines.end());
    // Keeps the pictures of one device from replacing those of another.
    if (hasSeveralDevices) options.shotSuffix = "-" + NameOf(*script.device);
    if (!RunScript(script, options)) return false;
  }
  return true;
}

void DrawStrip(const std::string& clip, const fs::path& picture) {
  // The file's name without its ending is passed along with the clip. The first file for which the
  // drawing succeeds ends the search.
  for (const std::string& file : Content::List(".clips")) {
    if (DrawClipStrip(fs::path(file).stem(), clip, picture)) return;
  }
  throw std::runtime_error("no file of content/animators has a clip or pose \"" + clip + "\"");
}

int Main(int argc, char** argv) {
  Options options;
  // Beside the program itself, wherever it is called from: build/play gives build/saves.
  options.keptSaves = fs::read_symlink("/proc/self/exe").replace_filename("saves");
  std::map<std::string, std::string> given;  // by option; the play's file by ""
  for (int i = 1; i < argc; ++i) {
    const std::string word = argv[i];
    if (word == "--help") return PrintHelp(), 0;
    if (word == "--window") {
      options.showsWindow = true;
    } else if (word == "--resting-thumb") {
      options.thumbRests = true;
    } else if (word == "--films") {
      options.takesFilms = true;
    } else if (word == "--verbose") {
      options.isVerbose = true;
    } else if (std::ranges::count(optionsWithValue, word) && i + 1 < argc) {
      given[word] = argv[++i];
    } else if (word.starts_with('-') || !given.emplace("", word).second) {
      // Reached by an unknown option, by an option whose value is missing at the end, and by a
      // second file, for which emplace finds the key "" taken.
      return std::fputs(usage, stderr), 2;
    }
  }
  // Exactly one of the three jobs must be asked for; none or two bring up the usage text.
  if (given.count("") + given.count("--strip") + given.count("--map") != 1)
    return std::fputs(usage, stderr), 2;
  if (given.contains("--shots")) options.shots = given["--shots"];
  if (given.contains("--seed")) options.seed = std::atoi(given["--seed"].c_str());
  if (given.contains("--every")) options.secondsBetweenShots = std::atof(given["--every"].c_str());
  // Both numbers are needed: 1280x720 fills width and height, while 1280 alone yields one match
  // and is refused.
  if (given.contains("--size") &&
      std::sscanf(given["--size"].c_str(), "%dx%d", &options.width, &options.height) != 2)
    return std::fputs(usage, stderr), 2;
  Content::LayOver(Folders::Content() / ".." / "tests" / "content");
  if (given.contains("--content")) Content::LayOver(fs::absolute(given["--content"]));

  if (given.contains("")) {
    // May start the program over, so it comes before any of the play's work; the new process reads
    // the same arguments again.
    FixAddresses(argv);
    std::vector<Line> firstLines;
    if (given.contains("--language")) firstLines.push_back(Command::Match({"language", given["--language"]}));
    if (given.contains("--rate")) firstLines.push_back(Command::Match({"rate", given["--rate"]}));
    if (given.contains("--stutter"))
      firstLines.push_back(Command::Match({"stutter", "seed", given["--stutter"]}));
    // Without --device, the lookup gives an empty string, which RunPlay takes as leave to play on
    // each device of the file.
    return RunPlay(given[""], options, given["--device"], firstLines) ? 0 : 1;
  }
  const bool isMap = given.contains("--map");
  const std::string name = given[isMap ? "--map" : "--strip"];
  const fs::path picture = options.shots / (name + ".png");
  fs::create_directories(options.shots);
  const OwnSaves saves;
  isMap ? DrawLevelMap(name, picture) : DrawStrip(name, picture);
  std::printf("%s\n", picture.c_str());
  return 0;
}

}  // namespace

}  // namespace play

int main(int argc, char** argv) {
  try {
    return play::Main(argc, argv);
  } catch (const std::exception& error) {
    // Errors end with 1, like a failed play, while wrong arguments end with 2.
    std::printf("%s\n", error.what());
    return 1;
  }
}
