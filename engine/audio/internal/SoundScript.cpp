#include "engine/audio/internal/SoundScript.h"

#include <algorithm>
#include <cctype>

#include "engine/base/Strings.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/TextFile.h"

namespace engine {

float ParameterCurve::At(float value) const {
  if (points.empty()) return 0;
  if (value <= points.front().x) return points.front().y;
  for (size_t i = 1; i < points.size(); ++i) {
    Vector2 a = points[i - 1], b = points[i];
    if (value < b.x) return a.y + (b.y - a.y) * (value - a.x) / (b.x - a.x);
  }
  return points.back().y;
}

namespace {

class Reader {
 public:
  SoundScript script;

  void Read(const TextFile& file) {
    // Events may name each other in any order.
    for (const TextLine& line : file.lines) {
      WordReader words(line);
      if (words.Take("event")) script.events[Name(words)];
    }
    for (const TextLine& line : file.lines) ReadEntry(line);
  }

 private:
  void ReadEntry(const TextLine& line) {
    WordReader words(line);
    if (words.Take("parameter")) {
      ParameterInfo& parameter = script.parameters[Name(words)];
      parameter.value = float(words.Number());
      if (words.Take("over")) parameter.glideSeconds = float(words.Number());
      words.EndAll();
    } else if (words.Take("switch")) {
      SoundId& first = script.switches[Name(words)];
      first = Name(words);
      while (!words.AtEnd()) Name(words);
      words.EndAll();
    } else if (words.Take("bus")) {
      ReadBus(line, words);
    } else if (words.Take("state")) {
      ReadState(line, words);
    } else if (words.Take("reverb")) {
      SoundDevice::Reverb& reverb = script.reverbs[Name(words)];
      while (!words.AtEnd()) {
        float& value = words.Take("decay")     ? reverb.decaySeconds
                       : words.Take("volume")  ? reverb.volume
                       : words.Take("damping") ? reverb.damping
                                               : (words.Expect("delay"), reverb.delaySeconds);
        value = float(words.Number());
      }
      words.EndAll();
    } else if (words.Take("sound")) {
      ReadSound(line, words);
    } else if (words.Take("folder")) {
      ReadFolder(words);
    } else if (words.Take("event")) {
      std::vector<EventStep>& steps = script.events[Name(words)];
      if (!words.AtEnd()) steps.push_back(ReadStep(words));
      for (const TextLine& below : line.below) {
        WordReader step(below);
        steps.push_back(ReadStep(step));
        step.EndAll();
      }
    } else {
      line.Fail("this begins with none of parameter, switch, bus, state, reverb, sound, folder, event");
    }
    words.End();
  }

  /// A new name, or the same again; two names with one number cannot be told apart.
  SoundId Name(WordReader& words) {
    std::string name = words.Text();
    const std::string& known = script.names.emplace(SoundId(name), name).first->second;
    if (!EqualsIgnoreCase(name, known)) {
      words.Fail(Quote(name) + " and " + Quote(known) + " have the same number; change one");
    }
    return name;
  }

  SoundId Known(WordReader& words, const char* what) const {
    std::string name = words.Text();
    if (!script.names.contains(name)) words.Fail(std::string("there is no ") + what + " \"" + name + "\"");
    return name;
  }

  template <class List>
  static int Find(const List& list, WordReader& words, const char* what) {
    std::string name = words.Text();
    for (size_t i = 0; i < list.size(); ++i) {
      if (list[i].name == name) return int(i);
    }
    words.Fail(std::string("there is no ") + what + " \"" + name + "\" above this line");
  }
  int Bus(WordReader& words) const { return Find(script.buses, words, "bus"); }
  int Sound(WordReader& words) const { return Find(script.sounds, words, "sound"); }

  /// A number, or a parameter with its points. A sound that is like another one takes its other curves over.
  void ReadValue(WordReader& words, float& value, std::vector<ParameterCurve>& curves) const {
    if (words.NextIsNumber()) {
      value = float(words.Number());
      return;
    }
    bool isMeasured = words.Peek() == "distance" || words.Peek() == "side";
    ParameterCurve curve;
    curve.parameter = isMeasured ? SoundId(words.Word()) : Known(words, "parameter");
    while (words.Take("(")) {
      float x = float(words.Number());
      words.Expect(",");
      if (!curve.points.empty() && x < curve.points.back().x)
        words.Fail("the points do not go from left to right");
      curve.points.emplace_back(x, float(words.Number()));
      words.Expect(")");
    }
    if (curve.points.empty()) words.Fail("a curve has points such as (0, 0) (100, 1)");
    std::erase_if(curves, [&](const ParameterCurve& other) { return other.parameter == curve.parameter; });
    curves.push_back(std::move(curve));
  }

  void ReadBus(const TextLine& line, WordReader& words) {
    BusInfo bus;
    bus.name = words.Text();
    if (words.Take("into")) bus.into = Bus(words);
    for (const TextLine& below : line.below) {
      WordReader row(below);
      row.Expect("volume");
      ReadValue(row, bus.volume, bus.curves);
      row.EndAll();
    }
    script.buses.push_back(std::move(bus));
  }

  void ReadState(const TextLine& line, WordReader& words) {
    StateInfo& state = script.states[Name(words)];
    if (words.Take("over")) state.seconds = float(words.Number());
    for (const TextLine& below : line.below) {
      WordReader row(below);
      auto& volumes = state.busVolumes[Name(row)];
      while (!row.AtEnd()) {
        int bus = Bus(row);
        volumes.emplace_back(bus, float(row.Number()));
      }
      row.EndAll();
    }
  }

  void ReadSound(const TextLine& line, WordReader& words) {
    std::string name = words.Text();
    SoundInfo sound;
    if (words.Take("like")) sound = script.sounds[size_t(Sound(words))];
    sound.name = name;
    if (words.Take("file")) {
      sound.files = {words.Text()};
      sound.lineOfFiles = line.number;
    }
    for (const TextLine& below : line.below) {
      WordReader row(below);
      constexpr const char* targets[] = {"volume", "pitch", "pan", "lowCut", "highCut"};
      auto target = std::find(std::begin(targets), std::end(targets), row.Peek());
      if (target != std::end(targets)) {
        row.Word();
        ReadValue(row, sound.values[target - targets], sound.curves[target - targets]);
      } else if (row.Take("files")) {
        sound.files.clear();
        sound.lineOfFiles = below.number;
        while (!row.AtEnd()) sound.files.push_back(row.Text());
      } else if (row.Take("bus")) {
        sound.bus = Bus(row);
      } else if (row.Take("bank")) {
        sound.bank = row.Text();
      } else if (row.Take("readWhenPlayed")) {
        sound.isReadWhenPlayed = true;
      } else if (row.Take("vary")) {
        while (!row.AtEnd()) {
          float& value = row.Take("pitch") ? sound.varyPitch : (row.Expect("volume"), sound.varyVolume);
          value = float(row.Number());
        }
      } else if (row.Take("loop")) {
        sound.loop = true;
      } else if (row.Take("release")) {
        sound.releaseSeconds = float(row.Number());
      } else {
        row.Fail("a sound has no \"" + std::string(row.Peek()) + "\"");
      }
      row.EndAll();
    }
    if (sound.files.empty()) sound.lineOfFiles = line.number;
    script.sounds.push_back(std::move(sound));
  }

  void ReadFolder(WordReader& words) {
    std::string folder = words.Text();
    words.Expect("like");
    SoundInfo like = script.sounds[size_t(Sound(words))];
    words.EndAll();
    std::string start = "sound/" + folder + "/";
    for (const std::string& file : Content::List(".ogg")) {
      if (!file.starts_with(start)) continue;
      std::string name = file.substr(start.size(), file.size() - start.size() - 4);
      like.name = folder + "/" + name;
      like.files = {like.name + ".ogg"};
      script.sounds.push_back(like);
      EventStep step;
      step.sounds = {int(script.sounds.size()) - 1};
      std::string event = "Play_" + name;
      script.names.emplace(SoundId(event), event);
      script.events[event] = {step};
    }
  }

  EventStep ReadStep(WordReader& words) {
    EventStep step;
    constexpr const char* actions[] = {"stop", "pause", "resume", "break", "release"};
    auto action = std::find(std::begin(actions), std::end(actions), words.Peek());
    if (action != std::end(actions)) {
      words.Word();
      step.kind = EventStep::Kind::Act;
      step.action = int(action - actions);
      ReadTarget(words, step);
    } else if (words.Take("play")) {
      do step.sounds.push_back(Sound(words));
      while (!words.AtEnd() && words.Peek() != "over" && words.Peek() != "after");
    } else if (words.Peek() == "choose" || words.Peek() == "follow") {
      step.follows = words.Word() == "follow";
      step.switchGroup = Known(words, "switch");
      while (!words.AtEnd() && words.Peek() != "over" && words.Peek() != "after") {
        SoundId value = Known(words, "value");
        words.Expect("=");
        step.choices.emplace_back(value, words.Take("nothing") ? -1 : Sound(words));
      }
    } else if (words.Take("parameter")) {
      step.kind = EventStep::Kind::SetParameter;
      step.name = Known(words, "parameter");
      step.number = float(words.Number());
      step.everywhere = words.Take("everywhere");
    } else if (words.Peek() == "switch" || words.Peek() == "state") {
      bool isState = words.Word() == "state";
      step.kind = isState ? EventStep::Kind::SetState : EventStep::Kind::SetSwitch;
      step.name = Known(words, isState ? "state" : "switch");
      step.value = Known(words, "value");
    } else {
      words.Fail(
          "a step begins with play, choose, follow, stop, pause, resume, break, release, parameter, switch "
          "or state");
    }
    if (words.Take("after")) step.delaySeconds = float(words.Number());
    if (words.Take("over")) step.seconds = float(words.Number());
    return step;
  }

  void ReadTarget(WordReader& words, EventStep& step) const {
    if (words.Take("everything")) {
      step.everywhere = true;
      if (!words.Take("but")) return;
      do step.exceptBuses.push_back(Bus(words));
      while (!words.AtEnd() && words.Peek() != "over");
      return;
    }
    WordReader ahead = words;
    std::string event = words.Text();
    if (!script.events.contains(event)) ahead.Fail("there is no event \"" + event + "\"");
    step.event = event;
    step.everywhere = words.Take("everywhere");
  }
};

}  // namespace

static ContentFileRule soundsHaveFiles("sound/sounds", [](const std::string& path, ContentReport& report) {
  report.NeedUniqueNames(path, 2);
  const SoundScript script = SoundScript::Read(path);
  for (const SoundInfo& sound : script.sounds) {
    for (const std::string& file : sound.files) {
      if (Content::Find("sound/" + file).empty())
        report.AddAt(path, sound.lineOfFiles, "there is no file content/sound/" + file);
    }
  }
  // Sounds that others only begin as a copy of have none.
  const auto needFile = [&](int index) {
    if (index < 0 || !script.sounds[size_t(index)].files.empty()) return;
    const SoundInfo& sound = script.sounds[size_t(index)];
    report.AddAt(path, sound.lineOfFiles, Quote(sound.name) + " is played, and needs its file");
  };
  for (const auto& [id, steps] : script.events) {
    for (const EventStep& step : steps) {
      std::ranges::for_each(step.sounds, needFile);
      for (const auto& [value, index] : step.choices) needFile(index);
    }
  }
});

static ContentFileRule eventsDoSomething("sound/sounds", [](const std::string& path, ContentReport& report) {
  const auto file = TextFile::Read(path);
  for (const TextLine& line : file->lines) {
    WordReader words(line);
    if (!words.Take("event")) continue;
    const std::string name = words.Text();
    if (words.AtEnd() && line.below.empty())
      report.AddAt(path, line.number, Quote(name) + " does nothing: it needs a step, such as play");
  }
});

SoundScript SoundScript::Read(const std::string& path) {
  Reader reader;
  reader.Read(*TextFile::Read(path));
  return std::move(reader.script);
}

}  // namespace engine
