#include "engine/animation/AnimatorMachine.h"

#include <algorithm>

#include "engine/animation/TextLines.h"
#include "engine/platform/Log.h"
#include "engine/platform/Platform.h"

namespace engine {

RECORD(AnimatorMachine, Asset) {}

namespace {

/// Machines that were asked for by name.
std::map<std::string, std::unique_ptr<AnimatorMachine>, std::less<>>& NamedMachines() {
  static std::map<std::string, std::unique_ptr<AnimatorMachine>, std::less<>> machines;
  return machines;
}

}  // namespace

AnimatorMachine::AnimatorMachine() { type = TypeOf<AnimatorMachine>::info; }
AnimatorMachine::~AnimatorMachine() = default;

Ref<AnimatorMachine> AnimatorMachine::Named(std::string_view name) {
  auto& machines = NamedMachines();
  auto found = machines.find(name);
  if (found == machines.end()) {
    found = machines.emplace(name, std::make_unique<AnimatorMachine>()).first;
    found->second->path = "animators/" + std::string(name);
  }
  return found->second.get();
}

const AnimatorMachine& AnimatorMachine::Loaded() const {
  if (isRead) return *this;
  isRead = true;
  auto& self = const_cast<AnimatorMachine&>(*this);
  const std::string file = path.ends_with(".animator") ? path : path + ".animator";
  try {
    std::vector<std::string> faults;
    self.Read(ReadWholeFile(Folders::Content() / file), file, {}, faults);
    for (const std::string& fault : faults) Log::Error(fault);
  } catch (const std::exception& error) {
    Log::Error(error.what());
    if (layers.empty()) self.layers.emplace_back();
  }
  return *this;
}

int AnimatorMachine::FindParameter(int hash) const {
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    if (parameters[i].hash == hash) return static_cast<int>(i);
  }
  return -1;
}

int AnimatorMachine::Layer::FindState(int hash) const {
  const auto found = places.find(hash);
  return found == places.end() ? -1 : found->second;
}

/// Reads one file into a machine.
class MachineReader {
 public:
  MachineReader(AnimatorMachine& machine, const std::string& file, const ClipBook::Finder& find,
                std::vector<std::string>& faults)
      : machine(machine), file(file), find(find), faults(faults) {
    machine.layers.emplace_back();
  }

  void Read(std::string_view text) {
    while (!text.empty()) {
      const std::size_t end = text.find('\n');
      ++line;
      const std::string_view raw = WithoutComment(text.substr(0, end));
      const std::size_t indent = raw.find_first_not_of(" \t\r");
      if (indent != std::string_view::npos) ReadLine(indent, Trimmed(raw));
      if (end == std::string_view::npos) break;
      text.remove_prefix(end + 1);
    }
    Finish();
  }

 private:
  using Machine = AnimatorMachine;

  /// An arrow as written; its target may be a state that comes later.
  struct Arrow {
    std::string target;
    Machine::Transition transition;
    int line;
  };
  /// The states that the present lines are about.
  struct Block {
    std::size_t layer = 0;
    std::vector<std::string> states;
    std::string tag;  ///< for all states with it
    bool any = false;
    std::vector<Arrow> arrows;
  };

  void Fault(const std::string& what, int at = 0) {
    faults.push_back(file + ":" + std::to_string(at ? at : line) + ": " + what);
  }

  void ReadLine(std::size_t indent, const std::string& content) {
    std::vector<std::string> words = Words(content);
    if (indent == 0) {
      behaviour = nullptr;
      return ReadHeader(words);
    }
    if (behaviour && indent > behaviourIndent) return ReadBehaviourField(content);
    behaviour = nullptr;
    if (blocks.empty()) return Fault("a line that belongs to nothing: \"" + content + "\"");
    if (words[0] == "->") return ReadArrow(words);
    if (words[0] == "behaviour" && words.size() == 2) return StartBehaviour(words[1], indent);
    Fault("expected -> or behaviour, not \"" + content + "\"");
  }

  void ReadHeader(const std::vector<std::string>& words) {
    const std::string& first = words[0];
    if (first == "clips" && words.size() == 2) return UseClips(words[1]);
    if (first == "speed" && words.size() == 2) {
      machine.speedField = words[1];
      return;
    }
    using Kind = Machine::ParameterKind;
    for (const auto& [name, kind] : {std::pair{"int", Kind::Int}, {"float", Kind::Float}, {"bool", Kind::Bool},
                                     {"trigger", Kind::Trigger}}) {
      if (first == name) return ReadParameters(words, kind);
    }
    if (first == "layer" && words.size() >= 2) return StartLayer(words);
    if (first == "state" && words.size() >= 2) return StartStates(words);
    if (first == "tagged" && words.size() == 2) {
      blocks.push_back({.layer = machine.layers.size() - 1, .tag = words[1]});
      return;
    }
    if (first == "any" && words.size() == 1) {
      blocks.push_back({.layer = machine.layers.size() - 1, .any = true});
      return;
    }
    Fault("expected clips, speed, a parameter, state, tagged, any or layer, not \"" + first + "\"");
  }

  void UseClips(const std::string& name) {
    if (!find) {
      machine.clips = ClipBook::Named(name);
      return;
    }
    auto book = std::make_shared<ClipBook>();
    book->Read(find(name), name + ".clips", find, faults);
    machine.clips = book;
  }

  void ReadParameters(const std::vector<std::string>& words, Machine::ParameterKind kind) {
    for (std::size_t i = 1; i < words.size(); ++i) {
      const std::size_t equals = words[i].find('=');
      const std::string name = words[i].substr(0, equals);
      const std::string value = equals == std::string::npos ? "0" : words[i].substr(equals + 1);
      const float number = value == "true" ? 1 : value == "false" ? 0 : Number(value).value_or(0);
      if (kind == Machine::ParameterKind::Int && i > 1 && equals != std::string::npos) {
        valueNames[name] = number;  // the number's names follow the parameter
        continue;
      }
      machine.parameters.push_back({name, NameHash(name), kind, number});
    }
  }

  void StartLayer(const std::vector<std::string>& words) {
    Machine::Layer layer;
    layer.name = words[1];
    for (std::size_t i = 2; i < words.size(); ++i) {
      if (words[i] == "weight" && i + 1 < words.size()) {
        layer.weight = Number(words[++i]).value_or(1);
      } else if (words[i] == "only") {
        layer.parts = 0;
      } else if (const uint32_t parts = Pose::PartsNamed(words[i])) {
        layer.parts |= parts;
      } else {
        Fault("a layer has no \"" + words[i] + "\"");
      }
    }
    machine.layers.push_back(std::move(layer));
  }

  Machine::State& StateNamed(std::size_t layerNumber, const std::string& name) {
    Machine::Layer& layer = machine.layers[layerNumber];
    const int hash = NameHash(name);
    if (const int known = layer.FindState(hash); known >= 0) return layer.states[static_cast<std::size_t>(known)];
    Machine::State& state = layer.states.emplace_back();
    state.name = state.clip = name;
    state.nameHash = hash;
    state.pathHash = NameHash(layer.name + "." + name);
    layer.places[state.nameHash] = layer.places[state.pathHash] = static_cast<int>(layer.states.size()) - 1;
    return state;
  }

  void StartStates(const std::vector<std::string>& words) {
    Block block{.layer = machine.layers.size() - 1};
    std::string tag, clip;
    float speed = 1;
    int speedParameter = -1;
    for (std::size_t i = 1; i < words.size(); ++i) {
      const bool hasValue = i + 1 < words.size();
      if (words[i] == "tag" && hasValue) tag = words[++i];
      else if (words[i] == "clip" && hasValue) clip = words[++i];
      else if (words[i] == "speed" && hasValue) {
        const std::string& value = words[++i];
        if (const auto number = Number(value)) speed = *number;
        else if ((speedParameter = machine.FindParameter(NameHash(value))) < 0) Fault("no parameter " + value);
      } else block.states.push_back(words[i]);
    }
    for (const std::string& name : block.states) {
      Machine::State& state = StateNamed(block.layer, name);
      if (!tag.empty()) state.tag = tag, state.tagHash = NameHash(tag);
      if (!clip.empty()) state.clip = clip;
      state.speed = speed;
      state.speedParameter = speedParameter;
    }
    blocks.push_back(std::move(block));
  }

  void ReadArrow(const std::vector<std::string>& words) {
    if (words.size() < 2) return Fault("an arrow needs a state");
    for (std::size_t i = 2; i < words.size(); ++i) {
      // `Mode = Walking|Running` stands for one arrow each.
      const std::size_t bar = words[i].find('|');
      if (bar == std::string::npos) continue;
      std::vector<std::string> one = words, others = words;
      one[i] = words[i].substr(0, bar) + (words[i].ends_with(',') ? "," : "");
      others[i] = words[i].substr(bar + 1);
      ReadArrow(one);
      return ReadArrow(others);
    }
    const std::size_t faultsBefore = faults.size();
    Arrow arrow{.target = words[1], .line = line};
    for (std::size_t i = 2; i < words.size(); ++i) {
      const bool hasValue = i + 1 < words.size();
      const auto number = [&] { return Number(words[++i]).value_or(0); };
      if (words[i] == "at" && hasValue && words[i + 1] == "end") arrow.transition.exitTime = 1, ++i;
      else if (words[i] == "at" && hasValue) arrow.transition.exitTime = number();
      else if (words[i] == "over" && hasValue) arrow.transition.duration = number();
      else if (words[i] == "into" && hasValue) arrow.transition.offset = number();
      else if (words[i] == "when") i = ReadConditions(words, i + 1, arrow.transition.conditions) - 1;
      else Fault("an arrow has no \"" + words[i] + "\"");
    }
    if (faults.size() > faultsBefore) return;
    if (arrow.transition.exitTime < 0 && arrow.transition.conditions.empty()) {
      Fault("the arrow to " + arrow.target + " waits for nothing: give it `at` or `when`");
      return;
    }
    blocks.back().arrows.push_back(std::move(arrow));
  }

  /// `Flip, !Grounded, Speed > 3`; ends at the next word of the arrow. Answers where.
  std::size_t ReadConditions(const std::vector<std::string>& words, std::size_t at,
                             std::vector<Machine::Condition>& conditions) {
    using Test = Machine::Condition::Test;
    while (at < words.size()) {
      std::string name = words[at++];
      bool last = !name.ends_with(',');
      if (!last) name.pop_back();
      Machine::Condition condition;
      if (name.starts_with('!')) {
        name.erase(0, 1);
        condition.test = Test::Equal;
      }
      condition.parameter = machine.FindParameter(NameHash(name));
      if (condition.parameter < 0) Fault("no parameter is called " + name);
      const std::string test = last && at + 1 < words.size() ? words[at] : "";
      if (test == "=" || test == "!=" || test == ">" || test == "<") {
        condition.test = test == "=" ? Test::Equal : test == "!=" ? Test::Unequal : test == ">" ? Test::More : Test::Less;
        std::string value = words[at + 1];
        last = !value.ends_with(',');
        if (!last) value.pop_back();
        condition.value = ReadValue(value);
        at += 2;
      }
      if (condition.parameter >= 0) conditions.push_back(condition);
      if (last) break;
    }
    return at;
  }

  float ReadValue(const std::string& value) {
    if (const auto named = valueNames.find(value); named != valueNames.end()) return named->second;
    const auto number = value == "true" ? 1.f : value == "false" ? 0.f : Number(value);
    if (!number) Fault("\"" + value + "\" is no value");
    return number.value_or(0);
  }

  void StartBehaviour(const std::string& typeName, std::size_t indent) {
    behaviourIndent = indent;
    const TypeInfo* type = Types::Find(typeName);
    if (!type || !type->createAsset || !type->Is(*TypeOf<StateBehaviour>::info)) {
      return Fault("no state behaviour is called " + typeName);
    }
    const Block& block = blocks.back();
    if (block.states.empty()) return Fault("behaviours belong to states that are named");
    std::shared_ptr<StateBehaviour> original(static_cast<StateBehaviour*>(type->createAsset()));
    original->type = type;
    behaviour = original.get();
    for (const std::string& name : block.states) {
      StateNamed(block.layer, name).behaviours.push_back({type, original});
    }
  }

  void ReadBehaviourField(const std::string& content) {
    const std::size_t space = content.find(' ');
    const std::string name = content.substr(0, space);
    const std::string text = space == std::string::npos ? "" : Trimmed(content.substr(space));
    const Field* field = behaviour->type->FindField(name);
    if (!field) return Fault(behaviour->type->name + " has no field " + name);
    Value value = text;
    if (const auto number = Number(text); number && field->type->kind != ValueType::Kind::Text) value = *number;
    if (text == "true" || text == "false") value = text == "true";
    if (!field->type->Set(field->In(behaviour), value)) Fault("\"" + text + "\" does not fit into " + name);
  }

  void Finish() {
    if (!machine.clips) machine.clips = std::make_shared<ClipBook>();
    // Clips that no line names are states of the first layer.
    for (const auto& [name, clip] : machine.clips->Clips()) StateNamed(0, name);

    for (const Block& block : blocks) {
      Machine::Layer& layer = machine.layers[block.layer];
      for (const Arrow& arrow : block.arrows) {
        Machine::Transition transition = arrow.transition;
        transition.target = layer.FindState(NameHash(arrow.target));
        if (transition.target < 0) {
          Fault("no state is called " + arrow.target, arrow.line);
          continue;
        }
        if (block.any) layer.fromAny.push_back(transition);
        for (const std::string& name : block.states) StateNamed(block.layer, name).transitions.push_back(transition);
        for (Machine::State& state : layer.states) {
          if (!block.tag.empty() && state.tag == block.tag) state.transitions.push_back(transition);
        }
      }
    }
    for (const Machine::Layer& layer : machine.layers) {
      for (const Machine::State& state : layer.states) {
        if (!machine.clips->Find(state.clip)) {
          Fault("state " + state.name + " has no clip" + (state.clip == state.name ? "" : " " + state.clip));
        }
      }
    }
  }

  AnimatorMachine& machine;
  const std::string& file;
  const ClipBook::Finder& find;
  std::vector<std::string>& faults;
  int line = 0;
  std::map<std::string, float> valueNames;
  std::vector<Block> blocks;
  StateBehaviour* behaviour = nullptr;
  std::size_t behaviourIndent = 0;
};

void AnimatorMachine::Read(std::string_view text, const std::string& file, const ClipBook::Finder& findClips,
                           std::vector<std::string>& faults) {
  isRead = true;
  MachineReader(*this, file, findClips, faults).Read(text);
}

}  // namespace engine
