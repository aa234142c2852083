/*
 * Turns a JSON sound file into a SoundScript. The sections are read in a fixed order, because
 * later ones refer to earlier ones: buses and sounds by their index, other names by a number that
 * must already be known. Any mistake throws, and each level on the way out puts its place before
 * the message: first section and entry, then the file.
 */
#include "engine/audio/SoundScript.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/platform/Platform.h"

namespace engine {

// Entries keep their order, so that a message about the first mistake is the first in the file.
using Json = nlohmann::ordered_json;

// Straight lines between the points, flat beyond both ends: with (0, 0) and (100, 1), 25 gives
// 0.25 and 200 gives 1. Two points with the same x make a jump; the division is never by zero,
// since value lies at or after a.x and before b.x.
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

  void ReadAll(const Json& json) {
    Each(json, "parameters", [&](const std::string& name, const Json& entry) {
      Know(name);
      ParameterInfo& parameter = script.parameters[name];
      parameter.value = entry.is_number() ? float(entry) : entry.value("value", 0.0f);
      if (entry.is_object()) parameter.glideSeconds = entry.value("glide", 0.0f);
    });
    Each(json, "buses", [&](const std::string& name, const Json& entry) {
      BusInfo bus;
      bus.name = name;
      // The bus itself is added only below, so it can lead only into one that stands above it, and
      // buses cannot form a circle.
      if (entry.contains("into")) bus.into = Bus(entry["into"]);
      ReadValue(entry, "volume", bus.volume, bus.curves);
      script.buses.push_back(std::move(bus));
    });
    Each(json, "switches", [&](const std::string& name, const Json& entry) {
      Know(name);
      for (const std::string value : entry) Know(value);
      // The first value listed is the one the switch starts with; an empty list throws here.
      script.switches[name] = SoundId(entry.at(0).get<std::string>());
    });
    Each(json, "states", [&](const std::string& name, const Json& entry) {
      Know(name);
      StateInfo& state = script.states[name];
      for (const auto& [value, volumes] : entry.items()) {
        // "seconds" is a reserved key among the values of a state; every other key is a value with
        // its volumes by bus.
        if (value == "seconds") {
          state.seconds = volumes;
          continue;
        }
        Know(value);
        auto& busVolumes = state.busVolumes[value];
        for (const auto& [bus, volume] : volumes.items()) busVolumes.emplace_back(Bus(bus), float(volume));
      }
    });
    Each(json, "reverbs", [&](const std::string& name, const Json& entry) {
      Know(name);
      script.reverbs[name] = {entry.value("decay", 1.0f), entry.value("volume", 1.0f), entry.value("damping", 0.5f),
                              entry.value("delay", 0.01f)};
    });
    Each(json, "sounds", [&](const std::string& name, const Json& entry) { ReadSound(name, entry); });
    // After the sounds, so that a folder's entry can be "like" one of them.
    ReadFolders(json);
    // Events may name each other in any order.
    if (json.contains("events")) {
      for (const auto& [name, entry] : json["events"].items()) Know(name), script.events[name];
    }
    Each(json, "events", [&](const std::string& name, const Json& entry) {
      // An event that a folder has already made keeps its step, and the steps given here are added
      // behind it.
      std::vector<EventStep>& steps = script.events[name];
      if (!entry.is_array()) {
        steps.push_back(ReadStep(entry));
      } else {
        for (const Json& step : entry) steps.push_back(ReadStep(step));
      }
    });
  }

 private:
  template <class Visit>
  static void Each(const Json& json, const char* part, Visit visit) {
    // A section may be left out. A mistake in one comes out as, say: sounds, "step": there is no
    // bus "Feet" above this entry.
    if (!json.contains(part)) return;
    for (const auto& [name, entry] : json[part].items()) {
      try {
        visit(name, entry);
      } catch (const std::exception& error) {
        throw std::runtime_error(std::string(part) + ", \"" + name + "\": " + error.what());
      }
    }
  }

  void Know(const std::string& name) {
    // emplace leaves an existing entry alone, so the first spelling stays. "Door" and "door" share
    // a number and pass the check below; two different words with one number would be mistaken for
    // each other everywhere, so they are refused.
    const std::string& known = script.names.emplace(SoundId(name), name).first->second;
    bool isSame = std::equal(name.begin(), name.end(), known.begin(), known.end(),
                             [](char a, char b) { return std::tolower(a) == std::tolower(b); });
    if (!isSame) throw std::runtime_error("\"" + name + "\" and \"" + known + "\" have the same number; change one");
  }

  int Bus(const std::string& name) const {
    // Spelling must match exactly here, case included, unlike names that are looked up by number.
    for (size_t i = 0; i < script.buses.size(); ++i) {
      if (script.buses[i].name == name) return int(i);
    }
    throw std::runtime_error("there is no bus \"" + name + "\" above this entry");
  }

  int Sound(const std::string& name) const {
    for (size_t i = 0; i < script.sounds.size(); ++i) {
      if (script.sounds[i].name == name) return int(i);
    }
    throw std::runtime_error("there is no sound \"" + name + "\"");
  }

  SoundId Known(const std::string& name, const char* what) const {
    // The lookup goes by number, so case does not matter; what serves only for the message.
    if (!script.names.contains(name)) throw std::runtime_error(std::string("there is no ") + what + " \"" + name + "\"");
    return name;
  }

  // A number, or { "parameter": [[0, 0], [100, 1]] }.
  void ReadValue(const Json& entry, const char* key, float& value, std::vector<ParameterCurve>& curves) const {
    // Without the key, value and curves stay as they are: the defaults, or what "like" has copied.
    if (!entry.contains(key)) return;
    const Json& json = entry[key];
    if (json.is_number()) {
      value = json;
      return;
    }
    // An object replaces the curves as a whole; otherwise those copied through "like" would remain
    // beside the new ones. "by" sets the plain value next to them.
    curves.clear();
    for (const auto& [parameter, points] : json.items()) {
      if (parameter == "by") {
        value = points;
        continue;
      }
      // These two need not be declared among the parameters of the file.
      bool isMeasured = parameter == "distance" || parameter == "side";
      ParameterCurve curve{isMeasured ? SoundId(parameter) : Known(parameter, "parameter"), {}};
      for (const Json& point : points) curve.points.emplace_back(float(point.at(0)), float(point.at(1)));
      // ParameterCurve::At walks from left to right and relies on this order. Equal x passes, as
      // the comparison is strict.
      if (!std::is_sorted(curve.points.begin(), curve.points.end(), [](Vector2 a, Vector2 b) { return a.x < b.x; })) {
        throw std::runtime_error("the points of \"" + parameter + "\" do not go from left to right");
      }
      curves.push_back(std::move(curve));
    }
  }

  void ReadSound(const std::string& name, const Json& entry) {
    SoundInfo sound;
    // The copy comes first, and each line below overrides only what the entry names. A sound is
    // added at the end of this method, so "like" finds only those read before.
    if (entry.contains("like")) sound = script.sounds[size_t(Sound(entry["like"]))];
    sound.name = name;
    if (entry.contains("file")) sound.files = {entry["file"]};
    if (entry.contains("files")) sound.files = entry["files"].get<std::vector<std::string>>();
    if (entry.contains("bus")) sound.bus = Bus(entry["bus"]);
    sound.bank = entry.value("bank", sound.bank);
    // The place in this list is the index into values and curves, so its order must match the
    // targets of SoundInfo.
    constexpr const char* targets[] = {"volume", "pitch", "pan", "lowCut", "highCut"};
    for (int i = 0; i < SoundInfo::TargetCount; ++i) ReadValue(entry, targets[i], sound.values[i], sound.curves[i]);
    sound.varyVolume = entry.value("varyVolume", sound.varyVolume);
    sound.varyPitch = entry.value("varyPitch", sound.varyPitch);
    sound.loop = entry.value("loop", sound.loop);
    sound.releaseSeconds = entry.value("release", sound.releaseSeconds);
    script.sounds.push_back(std::move(sound));
  }

  // Every file of a folder is an event of its own: "Play_" and the file's name.
  void ReadFolders(const Json& json) {
    Each(json, "folders", [&](const std::string& folder, const Json& entry) {
      std::vector<std::filesystem::path> files;
      std::error_code error;
      // With the error code, a folder that cannot be opened gives no files instead of an
      // exception.
      for (const auto& file : std::filesystem::directory_iterator(Folders::Content() / "sound" / folder, error)) {
        if (file.path().extension() == ".ogg") files.push_back(file.path());
      }
      // A directory lists its files in no certain order; sorting keeps the indexes of the sounds
      // the same everywhere.
      std::sort(files.begin(), files.end());
      for (const auto& file : files) {
        std::string name = file.stem().string();
        // For the folder "steps", wood.ogg becomes the sound "steps/wood" with the file
        // "steps/wood.ogg" and the event "Play_wood". ReadSound adds the sound at the end, where
        // the next lines find it.
        ReadSound(folder + "/" + name, entry);
        script.sounds.back().files = {folder + "/" + file.filename().string()};
        std::string event = "Play_" + name;
        Know(event);
        EventStep step;
        step.sounds = {int(script.sounds.size()) - 1};
        // Assigned, not added: if two folders hold a file of the same name, the event plays the
        // one read later.
        script.events[event] = {step};
      }
    });
  }

  EventStep ReadStep(const Json& json) const {
    EventStep step;
    if (json.is_string()) {
      step.sounds = {Sound(json)};
      return step;
    }
    step.seconds = json.value("seconds", 0.0f);
    constexpr const char* actions[] = {"stop", "pause", "resume", "break", "release"};
    // The place in the list is stored as the action. The first key found decides, and the step's
    // other actions are not looked at.
    for (int action = 0; action < int(std::size(actions)); ++action) {
      if (!json.contains(actions[action])) continue;
      step.kind = EventStep::Kind::Act;
      step.action = action;
      std::string event = json[actions[action]];
      if (event != "everything") {
        step.event = event;
        if (!script.events.contains(event)) throw std::runtime_error("there is no event \"" + event + "\"");
      }
      // "everything" leaves the event unset and reaches everywhere unless the entry says
      // otherwise; a named event does so only on demand.
      step.everywhere = json.value("everywhere", event == "everything");
      for (const std::string bus : json.value("except", Json::array())) step.exceptBuses.push_back(Bus(bus));
      return step;
    }
    if (json.contains("play")) {
      ReadPlay(step, json["play"]);
      step.follows = json.value("follow", false);
      step.delaySeconds = json.value("delay", 0.0f);
      return step;
    }
    struct {
      const char* key;
      EventStep::Kind kind;
    } constexpr settings[] = {{"parameter", EventStep::Kind::SetParameter},
                              {"switch", EventStep::Kind::SetSwitch},
                              {"state", EventStep::Kind::SetState}};
    for (const auto& setting : settings) {
      if (!json.contains(setting.key)) continue;
      step.kind = setting.kind;
      step.name = Known(json[setting.key], setting.key);
      // A parameter takes a number, a switch or state the name of a known value. Either way a
      // missing "value" throws.
      if (setting.kind == EventStep::Kind::SetParameter) {
        step.number = json.at("value");
        step.everywhere = json.value("everywhere", false);
      } else {
        step.value = Known(json.at("value"), "value");
      }
      return step;
    }
    throw std::runtime_error("a step plays, stops, pauses, resumes, breaks, releases or sets something; this does not: " +
                             json.dump());
  }

  // "sound", ["this", "and this"], or { "by": "Ground", "wood": "step_wood", "stone": "step_stone" }.
  void ReadPlay(EventStep& step, const Json& json) const {
    if (json.is_string()) {
      step.sounds = {Sound(json)};
    } else if (json.is_array()) {
      for (const std::string sound : json) step.sounds.push_back(Sound(sound));
    } else {
      step.switchGroup = Known(json.at("by"), "switch");
      for (const auto& [value, sound] : json.items()) {
        if (value == "by") continue;
        // A null is kept as -1 in place of a sound's index, so the value is still listed among the
        // choices.
        step.choices.emplace_back(Known(value, "value"), sound.is_null() ? -1 : Sound(sound));
      }
    }
  }
};

}  // namespace

SoundScript SoundScript::Read(const std::string& file) {
  try {
    Reader reader;
    // The last two arguments make a syntax error throw and allow comments in the file.
    reader.ReadAll(Json::parse(ReadWholeFile(file), nullptr, true, true));
    // A member is not moved by itself on return; without std::move the whole script would be
    // copied.
    return std::move(reader.script);
  } catch (const std::exception& error) {
    throw std::runtime_error(file + ": " + error.what());
  }
}

}  // namespace engine
