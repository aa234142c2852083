/*
 * Turns the text of an `.animator` file into layers, states, parameters and transitions that refer
 * to each other by index. Loaded does this once, when the machine is first asked for; ReadAhead
 * only fetches clip books beforehand, and the content rule runs the same reading to collect
 * mistakes. MachineReader works in two passes: it reads the lines in order and makes states and
 * parameters, then it connects arrows and looks up clips once all states exist. Because of that,
 * arrows may point to states further down, while a parameter has to be declared above the line
 * that uses it.
 */
#include "engine/animation/AnimatorMachine.h"

#include <algorithm>

#include "engine/animation/ClipBook.h"
#include "engine/animation/internal/Clip.h"
#include "engine/animation/internal/TolerantReader.h"
#include "engine/base/Log.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/internal/FieldText.h"

namespace engine {

RECORD(AnimatorMachine, Asset) {}
static const AssetFiles<AnimatorMachine> machineFiles("animators/", {".animator"});

// Reads into a machine that is thrown away; only the mistakes are kept, for the report.
static const ContentFileRule checkMachine(".animator", [](const std::string& path, ContentReport& report) {
  AnimatorMachine machine;
  machine.Read(Content::ReadFile(path), Content::ShownPath(path), report.mistakes);
});

AnimatorMachine::AnimatorMachine() = default;
AnimatorMachine::~AnimatorMachine() = default;

Ref<AnimatorMachine> AnimatorMachine::Named(std::string_view name) {
  return Assets::Find<AnimatorMachine>(name);
}

// Reads on the first call, and later calls return at once because Read sets `isRead`. The cast
// lets a const machine fill itself. Faults are gathered first and logged together after reading.
const AnimatorMachine& AnimatorMachine::Loaded() const {
  if (isRead) return *this;
  auto& self = const_cast<AnimatorMachine&>(*this);
  std::vector<std::string> faults;
  try {
    self.Read(Content::ReadFile(path), Content::ShownPath(path), faults);
  } catch (const ContentError& error) {
    // Without the text, an empty one still runs through the reader: the machine gets its first
    // layer, and `isRead` is set, so the file is not tried again at each call.
    self.Read("", path, faults);
    faults.push_back(error.what());
  }
  for (const std::string& fault : faults) Log::Error(fault);
  return *this;
}

// Looks only at the `clips` lines and leaves `isRead` alone, so Loaded still does the whole
// reading later. A book without a file is passed over here; UseClips reports it.
void AnimatorMachine::ReadAhead() {
  // Behaviours are made on the main thread; clips are plain data.
  try {
    const std::shared_ptr<const TextFile> file = TextFile::Read(path);
    for (const TextLine& line : file->lines) {
      WordReader words(line);
      if (!words.Take("clips")) continue;
      const std::string name = words.Text();
      if (!Content::Find(ClipBook::FileOf(name)).empty()) ClipBook::Named(name);
    }
  } catch (const ContentError&) {
    // Told when it is read in earnest.
  }
}

// Gives the index into `parameters`, or -1. Conditions and states store this index, so the order
// of parameters must not change after reading. Of two with the same hash the first one is found.
int AnimatorMachine::FindParameter(int hash) const {
  for (size_t i = 0; i < parameters.size(); ++i) {
    if (parameters[i].hash == hash) return int(i);
  }
  return -1;
}

// Takes the hash of `State` or of `Layer.State`, since StateNamed enters both in `places`.
int AnimatorMachine::Layer::FindState(int hash) const {
  const auto found = places.find(hash);
  return found == places.end() ? -1 : found->second;
}

/// Reads one file into a machine.
class MachineReader : TolerantReader {
 public:
  MachineReader(AnimatorMachine& machine, std::vector<std::string>& faults)
      : TolerantReader(faults), machine(machine) {
    // The first layer exists before any line is read, so blocks above the first `layer` line have
    // a place to go.
    machine.layers.emplace_back();
  }

  void Read(const TextFile& file) {
    for (const TextLine& line : file.lines) {
      Try([&] { ReadBlock(line); });
    }
    // Clips that no line names are states of the first layer.
    if (!machine.clips) machine.clips = std::make_shared<ClipBook>();
    // Comes after all lines, so states that were written keep their settings: StateNamed finds
    // those and makes only the others. It has to come before Connect, so that arrows can lead to
    // such states too.
    for (const auto& [name, clip] : machine.clips->Clips()) StateNamed(0, name);
    for (const Block& block : blocks) {
      for (const Arrow& arrow : block.arrows) {
        Try([&] { Connect(block, arrow); });
      }
    }
    // Done last because a `clip` word may stand above the `clips` line that brings the book.
    for (Machine::Layer& layer : machine.layers) {
      for (Machine::State& state : layer.states) state.motion = machine.clips->Find(state.clip);
    }
    for (const auto& [layer, state, line] : named) {
      const Machine::State& made = machine.layers[layer].states[state];
      // When the clip file itself is missing, that was reported once already; a complaint for each
      // state would only repeat it.
      if (made.motion || areClipsMissing) continue;
      Try([&, &line = line] { line->Fail("state " + made.name + " has no clip " + made.clip); });
    }
  }

 private:
  using Machine = AnimatorMachine;

  /// An arrow as written; its target may be a state that comes later.
  struct Arrow {
    std::string target;
    Machine::Transition transition;
    // Points into the TextFile being read, so it is good only while that file lives.
    const TextLine* line;
  };
  /// Lines that belong to some states.
  struct Block {
    size_t layer = 0;
    std::vector<std::string> states;
    std::string tag;  ///< for all states with it
    bool any = false;
    std::vector<Arrow> arrows;
  };
  struct Named {
    // Numbers rather than pointers, because both vectors may move their elements as they grow.
    size_t layer, state;
    const TextLine* line;
  };

  void ReadBlock(const TextLine& line) {
    WordReader words(line);
    using Kind = Machine::ParameterKind;
    if (words.Take("clips")) return UseClips(words);
    if (words.Take("speed")) return void(machine.speedField = words.Text());
    if (words.Take("int")) return ReadParameters(words, Kind::Int);
    if (words.Take("float")) return ReadParameters(words, Kind::Float);
    if (words.Take("bool")) return ReadParameters(words, Kind::Bool);
    if (words.Take("trigger")) return ReadParameters(words, Kind::Trigger);
    if (words.Take("layer")) return StartLayer(words);

    // A block belongs to the newest layer at this point in the file.
    Block block{.layer = machine.layers.size() - 1};
    if (words.Take("state"))
      ReadStates(words, block);
    else if (words.Take("tagged"))
      block.tag = words.Text();
    else if (words.Take("any"))
      block.any = true;
    else
      line.Fail("expected clips, speed, a parameter, state, tagged, any or layer");
    words.End();
    for (const TextLine& inner : line.below) {
      Try([&] { ReadInner(inner, block); });
    }
    blocks.push_back(std::move(block));
  }

  void UseClips(WordReader& words) {
    const std::string name = words.Text();
    words.End();
    const std::string file = ClipBook::FileOf(name);
    // Set before Fail, which leaves the method, so that Read knows about it afterwards.
    areClipsMissing = Content::Find(file).empty();
    if (areClipsMissing) words.Fail("there is no file content/" + file);
    // A book handed to AnimatorMachine::Read, or one from an earlier `clips` line, stays in place.
    if (!machine.clips) machine.clips = ClipBook::Named(name);
    words.line.NeedNothingBelow();
  }

  // Each kind of parameter keeps its start value as a float, 0 when none is written. A colon after
  // the name introduces names for values: `int Mode: Walking = 1 Running = 2` lets a condition say
  // `Mode = Running` and compare with 2.
  void ReadParameters(WordReader& words, Machine::ParameterKind kind) {
    do {
      std::string name = words.Text();
      const bool hasNames = name.ends_with(':');
      if (hasNames) name.pop_back();
      const float start = words.Take("=") ? ReadValue(std::string(words.Word()), words) : 0;
      machine.parameters.push_back({name, NameHash(name), kind, start});
      while (hasNames && !words.AtEnd()) {
        const std::string value = words.Text();
        words.Expect("=");
        // One table serves all parameters, so a name given twice stands for the later number
        // everywhere below.
        valueNames[value] = float(words.Number());
      }
    } while (words.Take(","));
    words.EndAll();
  }

  // Tries `true` and `false` first, then the named values, then a plain number.
  float ReadValue(const std::string& value, WordReader& words) {
    if (value == "true") return 1;
    if (value == "false") return 0;
    if (const auto named = valueNames.find(value); named != valueNames.end()) return named->second;
    return float(WordReader(words.line, value).Number());
  }

  // Knows only parameters from lines already read.
  int ParameterNamed(const std::string& name, WordReader& words) {
    const int parameter = machine.FindParameter(NameHash(name));
    if (parameter < 0) words.Fail("no parameter is called " + name);
    return parameter;
  }

  void StartLayer(WordReader& words) {
    Machine::Layer layer;
    layer.name = words.Text();
    while (!words.AtEnd()) {
      if (words.Take("weight")) {
        layer.weight = float(words.Number());
      } else if (words.Take("only")) {
        // Starts from no parts and adds those of each following word. Peek leaves the first word
        // that names no parts for the outer loop.
        layer.parts = 0;
        while (const uint32_t parts = Pose::PartsNamed(words.Peek())) words.Word(), layer.parts |= parts;
      } else {
        words.End();
      }
    }
    machine.layers.push_back(std::move(layer));
    words.EndAll();
  }

  // Finds a state or makes it, with a clip of its own name until a `clip` word says otherwise. It
  // returns an index because a reference would not outlast the next new state.
  size_t StateNamed(size_t layerNumber, const std::string& name) {
    Machine::Layer& layer = machine.layers[layerNumber];
    const int hash = NameHash(name);
    if (const int known = layer.FindState(hash); known >= 0) return size_t(known);
    Machine::State& state = layer.states.emplace_back();
    state.name = state.clip = name;
    state.nameHash = hash;
    state.pathHash = NameHash(layer.name + "." + name);
    layer.places[state.nameHash] = layer.places[state.pathHash] = int(layer.states.size()) - 1;
    return layer.states.size() - 1;
  }

  void ReadStates(WordReader& words, Block& block) {
    do block.states.push_back(words.Text());
    while (words.Take(","));
    std::string tag, clip;
    float speed = 0;
    int speedParameter = -1;
    // End complains about a word that is not known here, so the last two branches run only once
    // `speed` was taken: a number sets the speed itself, another word names a parameter.
    while (!words.AtEnd()) {
      if (words.Take("tag"))
        tag = words.Text();
      else if (words.Take("clip"))
        clip = words.Text();
      else if (!words.Take("speed"))
        words.End();
      else if (words.NextIsNumber())
        speed = float(words.Number());
      else
        speedParameter = ParameterNamed(words.Text(), words);
    }
    // Options that were not written leave the state as it is, so a second line for the same state
    // can add to the first.
    for (const std::string& name : block.states) {
      const size_t place = StateNamed(block.layer, name);
      Machine::State& state = machine.layers[block.layer].states[place];
      if (!tag.empty()) state.tag = tag, state.tagHash = NameHash(tag);
      if (!clip.empty()) state.clip = clip;
      if (speed != 0) state.speed = speed;
      if (speedParameter >= 0) state.speedParameter = speedParameter;
      named.push_back({block.layer, place, &words.line});
    }
  }

  void ReadInner(const TextLine& line, Block& block) {
    WordReader words(line);
    if (words.Take("->")) return ReadArrow(words, block);
    words.Expect("behaviour");
    const std::string typeName = words.Text();
    words.End();
    const TypeInfo* type = Types::Find(typeName);
    // The type must be creatable and derive from StateBehaviour; the static_cast below relies on
    // it.
    if (!type || !type->createAsset || !type->Is(*TypeOf<StateBehaviour>::info)) {
      line.Fail("no state behaviour is called " + typeName);
    }
    if (block.states.empty()) line.Fail("a behaviour belongs to states that are named");
    std::shared_ptr<StateBehaviour> original(static_cast<StateBehaviour*>(type->createAsset()));
    original->type = type;
    References references;
    ReadFields(line.below, *type, original.get(), references);
    for (const std::string& name : block.states) {
      // All states of the block share the one object whose fields were just read.
      machine.layers[block.layer].states[StateNamed(block.layer, name)].behaviours.push_back(
          {type, original});
    }
  }

  void ReadArrow(WordReader& words, Block& block) {
    Arrow arrow{.target = words.Text(), .line = &words.line};
    Machine::Transition& transition = arrow.transition;
    // `Mode = Walking|Running` stands for one arrow each.
    std::vector<std::vector<Machine::Condition>> alternatives(1);
    while (!words.AtEnd()) {
      if (words.Take("at"))
        transition.exitTime = words.Take("end") ? 1 : float(words.Number());
      else if (words.Take("over"))
        transition.duration = float(words.Number());
      else if (words.Take("into"))
        transition.offset = float(words.Number());
      else if (words.Take("when")) {
        do ReadCondition(words, alternatives);
        while (words.Take(","));
      } else
        words.End();
    }
    // A negative exit time means that no `at` was given. Looking at the first alternative is
    // enough, as all of them have the same number of conditions.
    if (transition.exitTime < 0 && alternatives[0].empty()) {
      words.Fail("this arrow waits for nothing: give it `at` or `when`");
    }
    for (auto& conditions : alternatives) {
      // `transition` refers into `arrow`, so each copy pushed next carries its own conditions.
      // Without `when` there is one empty alternative and so exactly one arrow.
      transition.conditions = std::move(conditions);
      block.arrows.push_back(arrow);
    }
    words.EndAll();
  }

  // Multiplies the alternatives by the values of this condition. `when Mode = 1|2, !Flip` goes
  // from one empty list to two, for Mode 1 and Mode 2, and then adds Flip equal to 0 to both. The
  // result is two arrows.
  void ReadCondition(WordReader& words, std::vector<std::vector<Machine::Condition>>& alternatives) {
    using Test = Machine::Condition::Test;
    std::string name = words.Text();
    Machine::Condition condition;
    if (name.starts_with('!')) {
      name.erase(0, 1);
      condition.test = Test::Equal;
    }
    condition.parameter = ParameterNamed(name, words);
    std::string values = "0";
    const bool isUnequal = words.Take("!");
    if (words.Take("="))
      condition.test = isUnequal ? Test::Unequal : Test::Equal, values = words.Word();
    else if (words.Take(">"))
      condition.test = Test::More, values = words.Word();
    else if (words.Take("<"))
      condition.test = Test::Less, values = words.Word();

    std::vector<std::vector<Machine::Condition>> all;
    for (size_t from = 0; from != values.npos;) {
      // For `Walking|Running` the bar is at 7, so the first value is the 7 characters before it
      // and the next starts at 8. With no further bar, `from` becomes npos and ends the loop.
      const size_t bar = values.find('|', from);
      condition.value = ReadValue(values.substr(from, bar - from), words);
      from = bar == values.npos ? bar : bar + 1;
      // Copies each list, since the next value starts from the same ones.
      for (auto conditions : alternatives) {
        conditions.push_back(condition);
        all.push_back(std::move(conditions));
      }
    }
    alternatives = std::move(all);
  }

  void Connect(const Block& block, const Arrow& arrow) {
    Machine::Layer& layer = machine.layers[block.layer];
    Machine::Transition transition = arrow.transition;
    // The search stays in the block's layer, so no arrow leads from one layer to another.
    transition.target = layer.FindState(NameHash(arrow.target));
    if (transition.target < 0) arrow.line->Fail("no state is called " + arrow.target);
    if (block.any) layer.fromAny.push_back(transition);
    for (const std::string& name : block.states)
      layer.states[StateNamed(block.layer, name)].transitions.push_back(transition);
    // All states have their tags by now, so a `tagged` block also reaches states written below it.
    for (Machine::State& state : layer.states) {
      if (!block.tag.empty() && state.tag == block.tag) state.transitions.push_back(transition);
    }
  }

  AnimatorMachine& machine;
  std::map<std::string, float> valueNames;
  std::vector<Block> blocks;
  std::vector<Named> named;
  bool areClipsMissing = false;
};

void AnimatorMachine::Read(std::string text, const std::string& file, std::vector<std::string>& faults,
                           std::shared_ptr<const ClipBook> given) {
  isRead = true;
  clips = std::move(given);
  MachineReader reader(*this, faults);
  try {
    // The reader keeps pointers to lines, and the parsed text lasts as long as this statement,
    // which covers their whole use.
    reader.Read(*TextFile::Parse(file, std::move(text)));
  } catch (const ContentError& error) {
    faults.push_back(error.what());
  }
}

}  // namespace engine
