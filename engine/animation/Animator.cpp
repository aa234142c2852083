/*
 * Plays state machines: each layer has a current state, perhaps a next one that it blends into,
 * and perhaps a request left by Play. The running data is built on first use by Ready and thrown
 * away when the machine is exchanged. An update moves the clips on, makes their calls, takes
 * requests and transitions, tells the state behaviours, and at last writes the result to the
 * object and its figure. Callbacks may play states or stop the animator in the middle of this, so
 * one flag turns nested updates away, and a run counter tells the code further up the stack to
 * give up.
 */
#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/animation/ClipBook.h"
#include "engine/animation/Figure.h"
#include "engine/animation/internal/AnimatorPhase.h"
#include "engine/animation/internal/ClipTarget.h"
#include "engine/base/Log.h"
#include "engine/object/Event.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/ContentNames.h"
#include "engine/time/Time.h"

namespace engine {

COMPONENT(Animator, Component) {
  FIELD(machine);
  FIELD(speed);
  FIELD(unscaledTime);
  STATE(StateName);
  STATE(StateTime);
}

// Gathers the clips in a set first, so that a clip shared by several states is checked once.
// States without a motion put a null into the set, which is taken out before the clips are looked
// at.
static const ContentRule<Animator> needsMachine([](const Animator& self, ContentReport& report) {
  if (!self.machine) return report.Add("an animator does nothing without a machine", "machine");
  std::set<const Clip*> clips;
  for (const AnimatorMachine::Layer& layer : self.machine->Loaded().layers) {
    for (const AnimatorMachine::State& state : layer.states) clips.insert(state.motion);
  }
  clips.erase(nullptr);
  const ClipTarget target(const_cast<Animator&>(self));
  for (const Clip* clip : clips) {
    for (const std::string& mistake : target.MistakesIn(*clip)) report.Add(mistake, "machine");
  }
});

/// That of the animator which a component refers to, or else all.
static std::vector<Ref<AnimatorMachine>> MachinesMeantBy(const Component* owner) {
  std::vector<Ref<AnimatorMachine>> machines;
  if (owner) {
    owner->type->EachReference(const_cast<Component*>(owner), [&](void* reference, const ValueType& type) {
      const auto* animator = dynamic_cast<const Animator*>(type.GetReference(reference));
      if (animator && animator->machine) machines.push_back(animator->machine);
    });
  }
  if (!machines.empty()) return machines;
  // Without an owner, or when it refers to no animator with a machine, names from the whole
  // content are offered.
  for (const std::string& path : Content::List(".animator")) machines.push_back(AnimatorMachine::Named(path));
  return machines;
}

// A state can be named with or without its layer: "Run" in a layer "Base" is offered as "Run" and
// as "Base.Run".
static const ContentNames stateNames(AnimatorStateName::kind, [](const Component* owner) {
  std::vector<std::string> names;
  for (const Ref<AnimatorMachine>& machine : MachinesMeantBy(owner)) {
    for (const AnimatorMachine::Layer& layer : machine->Loaded().layers) {
      for (const AnimatorMachine::State& state : layer.states)
        names.insert(names.end(), {state.name, layer.name + "." + state.name});
    }
  }
  return names;
});

static const ContentNames parameterNames(AnimatorParameterName::kind, [](const Component* owner) {
  std::vector<std::string> names;
  for (const Ref<AnimatorMachine>& machine : MachinesMeantBy(owner)) {
    for (const AnimatorMachine::Parameter& parameter : machine->Loaded().parameters)
      names.push_back(parameter.name);
  }
  return names;
});

namespace {

/// Ends are reached a little early, so that sums of frame times never miss them by a rounding.
constexpr double nearly = 1e-4;
/// States and clips may hand on to one another in one frame, but not for ever.
constexpr int mostSteps = 16;

// Takes the place of a clip that was not found, so that the pointers in Layer::clips are not null
// and ClipOf can follow them unchecked.
const Clip& NoClip() {
  static const Clip clip;
  return clip;
}

}  // namespace

/// A state and how far it came.
struct Animator::Playing {
  // -1 stands for no state. In `next` it means that no blend is going on, in `current` that the
  // layer has not started.
  int state = -1;
  double time = 0;     ///< seconds of the clip
  // Lies `nearly` ahead of `time` after a pass, in the direction of play.
  double called = 0;   ///< up to here the clip's calls were made
  double checked = 0;  ///< up to here its exit times were tested
  bool isNew = false;  ///< calls at the very start are still due
};

struct Animator::Layer {
  struct Request {
    int state;
    // A fraction of the clip. Without it, a request for the state that is already entered changes
    // nothing.
    std::optional<float> time;
  };
  Playing current, next;
  float blended = 0, blendSeconds = 0;
  float weight = 1;
  bool hasCut = false;  ///< since the figure was last told
  std::optional<Request> request;
  // Not owned: they point into the replaced clips, the machine's clips or the shared empty clip,
  // and FindClips must renew them when one of these changes.
  std::vector<const Clip*> clips;  ///< by state
  std::vector<std::vector<StateBehaviour*>> behaviours;

  /// The one that behaviours run for.
  Playing& Entered() { return next.state >= 0 ? next : current; }
};

struct Animator::Core {
  explicit Core(Animator& owner, const AnimatorMachine& machine) : machine(machine), target(owner) {}

  const AnimatorMachine& machine;
  // Compared with the animator's `machine` field to notice that another machine was set.
  Ref<AnimatorMachine> source;
  std::vector<float> parameters;
  std::vector<Layer> layers;
  std::vector<std::unique_ptr<StateBehaviour>> behaviours;
  ClipTarget target;
  Ref<Figure> figure;
  // Starts at a number that no real frame reaches, so that CatchUp does not take the first frame
  // for one already updated.
  uint64_t updateFrame = ~uint64_t(0);
  bool hasRun = false;
  bool isUpdating = false;
  int runs = 0;  ///< counts how often it was stopped: what was begun before ends

  // A state of speed 2 whose speed parameter is 0.5 plays at rate 1. The rate may be negative, and
  // the clip then runs backwards.
  float RateOf(int layer, int state) const {
    const auto& made = machine.layers[size_t(layer)].states[size_t(state)];
    return made.speed * (made.speedParameter >= 0 ? parameters[size_t(made.speedParameter)] : 1);
  }
  const Clip& ClipOf(int layer, int state) const { return *layers[size_t(layer)].clips[size_t(state)]; }
  bool HasRequest() const {
    return std::any_of(layers.begin(), layers.end(),
                       [](const Layer& layer) { return layer.request.has_value(); });
  }
};

// Defined here because Core, which the animator owns through a unique_ptr, is a complete type only
// from this point on.
Animator::Animator() = default;
Animator::~Animator() = default;

// --- Life

Animator::Core& Animator::Ready() const {
  auto& self = const_cast<Animator&>(*this);
  // During an update the old core stays even if the machine was exchanged, because the functions
  // on the stack hold references into it. The new machine is taken up by a later call.
  if (core && (core->source == machine || core->isUpdating)) return *core;
  if (core) self.Stop();
  // An empty machine, read once and shared, lets an animator without a machine run through the
  // same code with no layers.
  static const AnimatorMachine& nothing = []() -> const AnimatorMachine& {
    static AnimatorMachine empty;
    std::vector<std::string> faults;
    empty.Read("", "", faults);
    return empty;
  }();
  core = std::make_unique<Core>(self, machine ? machine->Loaded() : nothing);
  core->source = machine;
  const AnimatorMachine& made = core->machine;
  for (const auto& parameter : made.parameters) core->parameters.push_back(parameter.start);
  core->layers.resize(made.layers.size());
  for (size_t l = 0; l < made.layers.size(); ++l) {
    Layer& layer = core->layers[l];
    layer.weight = made.layers[l].weight;
    layer.behaviours.resize(made.layers[l].states.size());
    for (size_t s = 0; s < made.layers[l].states.size(); ++s) {
      for (const auto& written : made.layers[l].states[s].behaviours) {
        // Each animator gets its own copy of a behaviour, filled from the fields written in the
        // machine, so that two animators do not share what a behaviour remembers.
        auto* behaviour = static_cast<StateBehaviour*>(written.type->createAsset());
        behaviour->type = written.type;
        behaviour->animator = &self;
        written.type->CopyFields(behaviour, written.original.get());
        core->behaviours.emplace_back(behaviour);
        // The core's list owns the behaviour; the list by state only points to it.
        layer.behaviours[s].push_back(behaviour);
      }
    }
  }
  core->target.BindSpeed(made.speedField);
  self.FindClips();
  core->figure = object->GetComponent<Figure>();
  // Runs last, when `core` is set and bound: a callback that asks this animator something comes
  // back into Ready and finds it complete.
  for (size_t i = 0; i < core->behaviours.size(); ++i) {
    try {
      core->behaviours[i]->OnCreated();
    } catch (...) {
      detail::ReportCallbackError(this, "OnCreated of a state behaviour");
    }
  }
  return *core;
}

void Animator::FindClips() {
  for (size_t l = 0; l < core->layers.size(); ++l) {
    std::vector<const Clip*>& clips = core->layers[l].clips;
    clips.clear();
    for (const auto& state : core->machine.layers[l].states) {
      // A replacement goes by the clip's name and wins over the machine's own clip. A null
      // replacement does not fall back on that one but gives the empty clip.
      const auto other = replaced.find(state.clip);
      const Clip* clip =
          other != replaced.end() ? other->second.get() : core->machine.clips->Find(state.clip);
      clips.push_back(clip ? clip : &NoClip());
      core->target.Bind(*clips.back());
    }
  }
}

void Animator::OnCreated() { Ready(); }
void Animator::OnEnabled() { AnimatorPhase::Add(*this); }
// Disabling just leaves the phase and keeps states and parameters. Deactivating goes through Stop,
// which sets them back.
void Animator::OnDisabled() { AnimatorPhase::Remove(*this); }
void Animator::OnDeactivated() { Stop(); }
void Animator::OnDestroyed() { Stop(); }

void Animator::Stop() {
  if (!core) return;
  // Raised before the callbacks below, so that an update which is still on the stack sees it and
  // returns without touching the layers that are reset here.
  ++core->runs;
  core->isUpdating = true;  // what the last callbacks play is dropped
  for (size_t l = 0; l < core->layers.size(); ++l) {
    const Playing left = core->layers[l].Entered();
    if (core->hasRun && left.state >= 0) Notify(int(l), left, &StateBehaviour::OnStateExit, "OnStateExit");
  }
  core->isUpdating = false;
  core->hasRun = false;
  for (size_t i = 0; i < core->parameters.size(); ++i)
    core->parameters[i] = core->machine.parameters[i].start;
  for (size_t l = 0; l < core->layers.size(); ++l) {
    Layer& layer = core->layers[l];
    // With both states at -1, the next update enters state 0 again and calls its OnStateEnter.
    layer.current = layer.next = {};
    layer.request.reset();
    layer.weight = core->machine.layers[l].weight;
  }
}

const std::vector<std::unique_ptr<StateBehaviour>>& Animator::Behaviours() const {
  return Ready().behaviours;
}

// --- Asking and telling

void Animator::Play(AnimatorName state, int layer, std::optional<float> normalizedTime) {
  // A name with hash 0 is passed over silently; any other unknown name is logged as an error.
  if (state.hash == 0) return;
  Core& run = Ready();
  if (layer < 0) layer = 0;
  const int found =
      layer < int(run.layers.size()) ? run.machine.layers[size_t(layer)].FindState(state.hash) : -1;
  if (found < 0) {
    const std::string name = state.text.empty() ? std::to_string(state.hash) : std::string(state.text);
    return Log::Error("the animator has no state " + name, object);
  }
  // Nothing changes yet: the request is taken up by the layer's next advance, and a second Play
  // before that replaces the first.
  run.layers[size_t(layer)].request = {found, normalizedTime};
}

// Makes a Play visible to whoever asks later in the same frame, by an update of zero seconds.
// Before this frame's own update it does nothing, since that update will take the request anyway.
void Animator::CatchUp() const {
  Core& run = Ready();
  if (!run.isUpdating && run.hasRun && run.updateFrame == Time::FrameCount() && run.HasRequest()) {
    const_cast<Animator*>(this)->Update(0, false);
  }
}

AnimatorState Animator::Describe(int layer, const Playing& playing) const {
  AnimatorState state;
  state.layer = layer;
  if (playing.state < 0) return state;
  const auto& made = core->machine.layers[size_t(layer)].states[size_t(playing.state)];
  const Clip& clip = core->ClipOf(layer, playing.state);
  const float rate = std::abs(core->RateOf(layer, playing.state));
  state.nameHash = made.nameHash;
  state.pathHash = made.pathHash;
  state.tagHash = made.tagHash;
  // Seconds as they pass for the player: a clip of 2 seconds at rate 0.5 lasts 4. At rate 0 the
  // plain length is given, to avoid a division by zero.
  state.length = rate > 0 ? clip.length / rate : clip.length;
  // Not wrapped in loops: 5 seconds into a looping clip of 2 seconds gives 2.5, which is the third
  // round at its half.
  state.normalizedTime = float(playing.time / clip.length);
  state.loops = clip.loops;
  return state;
}

AnimatorState Animator::GetState(int layer) const {
  CatchUp();
  if (layer < 0 || layer >= int(core->layers.size())) return {};
  const Layer& asked = core->layers[size_t(layer)];
  if (asked.current.state >= 0) return Describe(layer, asked.current);
  // It has not run yet: what was just played, or where it will start.
  Playing first;
  if (asked.request) {
    first.state = asked.request->state;
    first.time = asked.request->time.value_or(0) * core->ClipOf(layer, first.state).length;
  } else if (!asked.clips.empty()) {
    first.state = 0;
  }
  return Describe(layer, first);
}

bool Animator::IsInTransition(int layer) const {
  CatchUp();
  return layer >= 0 && layer < int(core->layers.size()) && core->layers[size_t(layer)].next.state >= 0;
}

AnimatorState Animator::GetNextState(int layer) const {
  // IsInTransition has already caught up and checked the layer's range, so the layer can be
  // indexed here.
  return IsInTransition(layer) ? Describe(layer, core->layers[size_t(layer)].next) : AnimatorState{};
}

bool Animator::HasState(AnimatorName state, int layer) const {
  const auto& layers = Ready().machine.layers;
  return layer >= 0 && layer < int(layers.size()) && layers[size_t(layer)].FindState(state.hash) >= 0;
}

std::string Animator::NameOfState(int hash, int layer) const {
  if (!HasState(hash, layer)) return {};
  const auto& states = core->machine.layers[size_t(layer)];
  return states.states[size_t(states.FindState(hash))].name;
}

// Gives the place of the value itself, for reading and writing. An unknown name gets a shared
// dummy that is set to 0 on each such call, so writes to it are lost and reads yield 0.
float& Animator::Parameter(AnimatorName name, const char* use) const {
  static float nowhere;
  Core& run = Ready();
  const int place = run.machine.FindParameter(name.hash);
  if (place >= 0) return run.parameters[size_t(place)];
  if (name.hash != 0) {
    const std::string text = name.text.empty() ? std::to_string(name.hash) : std::string(name.text);
    Log::Error(std::string("the animator has no parameter ") + text + " to " + use, object);
  }
  return nowhere = 0;
}

void Animator::SetBool(AnimatorName parameter, bool value) { Parameter(parameter, "set") = value; }
// Parameters of all kinds are kept as floats, so whole numbers are exact up to 16,777,216.
void Animator::SetInt(AnimatorName parameter, int value) { Parameter(parameter, "set") = float(value); }
void Animator::SetFloat(AnimatorName parameter, float value) { Parameter(parameter, "set") = value; }
// Stays at 1 until a transition that tests it is taken, or until it is reset.
void Animator::SetTrigger(AnimatorName parameter) { Parameter(parameter, "trigger") = 1; }
void Animator::ResetTrigger(AnimatorName parameter) { Parameter(parameter, "reset") = 0; }
void Animator::ResetAllTriggers() {
  Core& run = Ready();
  for (size_t i = 0; i < run.parameters.size(); ++i) {
    if (run.machine.parameters[i].kind == AnimatorMachine::ParameterKind::Trigger) run.parameters[i] = 0;
  }
}
bool Animator::GetBool(AnimatorName parameter) const { return Parameter(parameter, "read") != 0; }
int Animator::GetInt(AnimatorName parameter) const { return int(std::lround(Parameter(parameter, "read"))); }
float Animator::GetFloat(AnimatorName parameter) const { return Parameter(parameter, "read"); }
bool Animator::HasParameter(AnimatorName parameter) const {
  return Ready().machine.FindParameter(parameter.hash) >= 0;
}

int Animator::LayerCount() const { return int(Ready().layers.size()); }
int Animator::LayerNumber(std::string_view name) const {
  const auto& layers = Ready().machine.layers;
  const auto found =
      std::find_if(layers.begin(), layers.end(), [&](auto& layer) { return layer.name == name; });
  return found == layers.end() ? -1 : int(found - layers.begin());
}
void Animator::SetLayerWeight(int layer, float weight) {
  // A layer out of range throws std::out_of_range; a negative one turns into a huge index and does
  // too. The weight of layer 0 is stored, but Show counts that layer in full.
  Ready().layers.at(size_t(layer)).weight = Clamp01(weight);
}

void Animator::ReplaceClips(ClipSet clips) {
  Core& run = Ready();
  // The old set is held to the end of the function: the layers still point to its clips while
  // their lengths are read, until FindClips has renewed the pointers.
  const ClipSet old = std::exchange(replaced, std::move(clips));
  // States stay where they are in their clips, however long the new ones are.
  std::vector<std::array<double, 2>> lengths;
  const auto lengthOf = [&](int layer, const Playing& playing) {
    return playing.state < 0 ? 1.0 : double(run.ClipOf(layer, playing.state).length);
  };
  for (size_t l = 0; l < run.layers.size(); ++l) {
    lengths.push_back({lengthOf(int(l), run.layers[l].current), lengthOf(int(l), run.layers[l].next)});
  }
  FindClips();
  for (size_t l = 0; l < run.layers.size(); ++l) {
    Playing* both[] = {&run.layers[l].current, &run.layers[l].next};
    for (size_t i = 0; i < 2; ++i) {
      // One second into a clip of 2 seconds becomes 1.5 when the new clip lasts 3. The marks for
      // calls and exit times are stretched alike, so that none is repeated or skipped.
      const double stretch = lengthOf(int(l), *both[i]) / lengths[l][i];
      both[i]->time *= stretch;
      both[i]->called *= stretch;
      both[i]->checked *= stretch;
    }
  }
}

bool Animator::HasClip(std::string_view name) const { return Ready().machine.clips->Find(name); }

std::shared_ptr<const Clip> Animator::FindClip(std::string_view file, std::string_view clip) {
  const std::shared_ptr<const ClipBook> book = ClipBook::Named(std::string(file));
  const Clip* found = book->Find(clip);
  // The pointer shares ownership of the whole book, so the clip stays alive as long as somebody
  // holds it.
  return found ? std::shared_ptr<const Clip>(book, found) : nullptr;
}

// --- Running

void Animator::Advance(float seconds) { Update(seconds, true); }

void Animator::UpdateInFrame() {
  // Noted before the update, so that a Play made after it in this frame is recognised by CatchUp.
  Ready().updateFrame = Time::FrameCount();
  Update(unscaledTime ? Time::UnscaledDelta() : Time::Delta(), true);
}

// An animator that has not run yet, perhaps because it was switched on after this frame's updates,
// is put into its start state here, so that it is not drawn without one.
void Animator::BeforeDrawing() {
  Core& run = Ready();
  if (run.hasRun)
    CatchUp();
  else
    Update(0, false);
  if (core->figure && core->figure->WasPlaced()) Show(0);
}

void Animator::Update(float seconds, bool callsFrames) {
  Core& run = Ready();
  // A callback that calls Advance from within an update ends here, so that time is not counted
  // twice.
  if (run.isUpdating) return;
  run.isUpdating = true;
  const int runs = run.runs;
  for (int layer = 0; layer < int(run.layers.size()) && run.runs == runs; ++layer) {
    AdvanceLayer(layer, seconds * speed, callsFrames);
  }
  // Callbacks may have played states.
  for (int round = 0; round < mostSteps && run.runs == runs && run.HasRequest(); ++round) {
    for (int layer = 0; layer < int(run.layers.size()) && run.runs == runs; ++layer) {
      // With zero seconds and without the frame callback, for the layer already had its share of
      // this frame. Requests that remain after the last round wait for the next update.
      if (run.layers[size_t(layer)].request) AdvanceLayer(layer, 0, false);
    }
  }
  // Stop has already cleared the flags and the layers. Going on would mark the stopped animator as
  // having run.
  if (run.runs != runs) return;
  run.isUpdating = false;
  run.hasRun = true;
  Show(seconds);
}

// Order matters: first a request or the start state, then the clips' time, then the blend, and at
// last the transitions, which test the time just reached.
void Animator::AdvanceLayer(int number, float seconds, bool callsFrames) {
  Core& run = *core;
  const int runs = run.runs;
  Layer& layer = run.layers[size_t(number)];
  if (layer.clips.empty()) return;
  if (layer.request) {
    if (!TakeRequest(number, seconds)) return;
  } else if (layer.current.state < 0) {
    Enter(number, 0, 0);
  }

  float left = seconds;
  if (!Pass(number, layer.current, left)) return;
  if (layer.next.state >= 0) {
    if (!Pass(number, layer.next, left)) return;
    // A blend goes forward even when time is given backwards.
    layer.blended += std::abs(left);
  }
  for (int step = 0; step < mostSteps; ++step) {
    if (layer.next.state >= 0) {
      // While a blend is going on no transition is looked for; only a request can cut it short.
      if (layer.blended + nearly < layer.blendSeconds) break;
      layer.current = std::exchange(layer.next, {});
    }
    // A request made by a callback goes before transitions. Update takes it up in its later
    // rounds.
    if (layer.request || !TakeTransition(number, left)) break;
    // The new state gets what the frame has left. If the exit time was passed 0.04 s ago, its clip
    // starts with those 0.04 s.
    if (!Pass(number, layer.Entered(), left)) return;
    layer.blended += left;
  }
  if (run.runs == runs && callsFrames && layer.Entered().state >= 0) {
    Notify(number, layer.Entered(), &StateBehaviour::OnStateFrame, "OnStateFrame");
  }
}

/// False when this animator was switched off on the way.
bool Animator::TakeRequest(int number, float seconds) {
  Core& run = *core;
  Layer& layer = run.layers[size_t(number)];
  const Layer::Request request = *std::exchange(layer.request, {});
  if (!request.time && layer.Entered().state == request.state) return true;

  const int runs = run.runs;
  if (layer.current.state >= 0) {
    // A clip that would have ended in this frame still makes its last calls.
    const Clip& clip = run.ClipOf(number, layer.current.state);
    const double end = layer.current.time + std::abs(seconds * run.RateOf(number, layer.current.state));
    // Left out during a blend, as the current clip is then already on its way out.
    if (!clip.loops && layer.next.state < 0 && end + nearly >= clip.length &&
        !Pass(number, layer.current, seconds)) {
      return false;
    }
    layer.request.reset();  // the last word was spoken before
    Notify(number, layer.Entered(), &StateBehaviour::OnStateExit, "OnStateExit");
  }
  if (run.runs != runs) return false;
  // Drops a blend that was under way: a played state is entered at once.
  layer.next = {};
  Enter(number, request.state, request.time.value_or(0) * run.ClipOf(number, request.state).length);
  return run.runs == runs;
}

void Animator::Enter(int number, int state, float time) {
  Layer& layer = core->layers[size_t(number)];
  // The marks start at the same place as the time, so calls and exit times before the entry point
  // are not made up for. The last value lets an event exactly at that point through.
  layer.current = {state, time, time, time, true};
  layer.hasCut = true;
  layer.blendSeconds = 0;
  Notify(number, layer.current, &StateBehaviour::OnStateEnter, "OnStateEnter");
}

/// Takes the first open way out of the current state. `left` becomes what remains of the frame behind its
/// exit time.
bool Animator::TakeTransition(int number, float& left) {
  Core& run = *core;
  Layer& layer = run.layers[size_t(number)];
  const auto& made = run.machine.layers[size_t(number)];
  Playing& from = layer.current;
  const Clip& clip = run.ClipOf(number, from.state);
  // Both are counted in rounds of the clip, like the exit times: 3 seconds into a clip of 2 are
  // 1.5.
  const double now = from.time / clip.length, before = from.checked / clip.length;
  // Moved on even when no way is open, so that in a loop each exit moment is tested once.
  from.checked = from.time;

  using Transition = AnimatorMachine::Transition;
  // How far the exit time lies behind, in rounds. The test below sets it as a side effect, so no
  // further transition may be tested once one is chosen; the `!way` in both loops sees to that.
  double beyond = 0;
  const auto isOpen = [&](const Transition& transition) {
    using Test = AnimatorMachine::Condition::Test;
    for (const auto& condition : transition.conditions) {
      const float value = run.parameters[size_t(condition.parameter)];
      const bool holds = condition.test == Test::Equal     ? value == condition.value
                         : condition.test == Test::Unequal ? value != condition.value
                         : condition.test == Test::More    ? value > condition.value
                                                           : value < condition.value;
      if (!holds) return false;
    }
    beyond = 0;
    // A negative exit time means that the conditions alone decide.
    if (transition.exitTime < 0) return true;
    const double past = now - transition.exitTime + nearly;
    if (past < 0) return false;
    beyond = std::max(past - nearly, 0.0);
    if (clip.loops && transition.exitTime < 1) {
      // In a loop the moment comes round again and again, and passes.
      if (std::floor(past) > std::floor(before - transition.exitTime + nearly)) {
        beyond -= std::floor(beyond);
        return true;
      }
      return false;
    }
    // Without a loop, or with an exit time of 1 or more, the way stays open once the moment has
    // passed.
    return true;
  };

  const Transition* way = nullptr;
  // Ways from any state come before the state's own, and within each list the first open one wins.
  for (const Transition& transition : made.fromAny) {
    // A way into the present state is only taken for a trigger, which would else wait and fire later.
    const bool isTriggered =
        std::any_of(transition.conditions.begin(), transition.conditions.end(), [&](const auto& condition) {
          return run.machine.parameters[size_t(condition.parameter)].kind ==
                 AnimatorMachine::ParameterKind::Trigger;
        });
    if (!way && (isTriggered || transition.target != from.state) && isOpen(transition)) way = &transition;
  }
  for (const Transition& transition : made.states[size_t(from.state)].transitions) {
    if (!way && isOpen(transition)) way = &transition;
  }
  if (!way) return false;

  // Uses up the triggers of the chosen way alone; others stay set for later.
  for (const auto& condition : way->conditions) {
    const size_t parameter = size_t(condition.parameter);
    if (run.machine.parameters[parameter].kind == AnimatorMachine::ParameterKind::Trigger) {
      run.parameters[parameter] = 0;
    }
  }
  const float rate = std::abs(run.RateOf(number, from.state));
  // Turns rounds into seconds: 0.05 of a clip of 2 seconds at rate 0.5 is 0.2 s, cut down to what
  // the frame had left. Without an exit time nothing is left over.
  left = way->exitTime >= 0 && rate > 0 ? std::min(std::abs(left), float(beyond * clip.length / rate)) : 0;

  const int runs = run.runs;
  // Called before `next` is filled, so that a behaviour asking for the state still finds the old
  // one and no transition.
  Notify(number, from, &StateBehaviour::OnStateExit, "OnStateExit");
  if (run.runs != runs) return false;
  const double start = way->offset * run.ClipOf(number, way->target).length;
  layer.next = {way->target, start, start, start, true};
  layer.blended = 0;
  layer.blendSeconds = way->duration;
  layer.hasCut = true;
  // Without a duration there is nothing to blend, and the target becomes the current state at
  // once.
  if (way->duration <= 0) layer.current = std::exchange(layer.next, {});
  Notify(number, layer.Entered(), &StateBehaviour::OnStateEnter, "OnStateEnter");
  return run.runs == runs;
}

// Moves one state's clip on and makes the calls it passed on the way. False when one of these
// calls stopped the animator; `playing` is then reset and the caller must leave it alone.
bool Animator::Pass(int number, Playing& playing, float seconds) {
  Core& run = *core;
  const int runs = run.runs, state = playing.state;
  const Clip& clip = run.ClipOf(number, state);
  const double step = seconds * run.RateOf(number, state);
  playing.time += step;
  // Looks slightly ahead: at 0.49995 an event at 0.5 is already called. The next pass starts from
  // 0.50005, so the event is not called again.
  const double from = playing.called, to = playing.time + (step < 0 ? -nearly : nearly);
  const bool isNew = std::exchange(playing.isNew, false);
  playing.called = to;
  if (clip.events.empty()) return true;

  // Every round that was touched, in the order in which time passes.
  const double first = std::min(from, to), last = std::max(from, to);
  const int rounds = clip.loops ? int(std::floor(last / clip.length)) : 0;
  // In a clip of 2 seconds, going from 1.9 to 2.1 touches rounds 0 and 1, so events at 1.95 and at
  // 0.05 are both found. The search starts one round earlier because an event at the very end of a
  // clip falls on the start of the next round.
  int round = clip.loops ? std::max(int(std::floor(first / clip.length)) - 1, 0) : 0;
  std::vector<const Clip::Event*> passed;
  for (; round <= rounds; ++round) {
    for (const Clip::Event& event : clip.events) {
      const double at = event.time + double(round) * clip.length;
      if ((at > first || (isNew && at >= first - nearly)) && at <= last) passed.push_back(&event);
    }
  }
  // Played backwards, the later event is met first.
  if (step < 0) std::reverse(passed.begin(), passed.end());
  for (const Clip::Event* event : passed) {
    ClipTarget::Call(*object, *event);
    if (run.runs != runs) return false;
  }
  return true;
}

void Animator::Notify(int number, const Playing& playing,
                      void (StateBehaviour::*callback)(const AnimatorState&), const char* name) {
  const auto& behaviours = core->layers[size_t(number)].behaviours[size_t(playing.state)];
  if (behaviours.empty()) return;
  // Described once before the first callback, so that all behaviours are told the same, even if
  // one of them stops the animator and `playing` is reset.
  const AnimatorState state = Describe(number, playing);
  for (StateBehaviour* behaviour : behaviours) {
    try {
      (behaviour->*callback)(state);
    } catch (...) {
      detail::ReportCallbackError(this, name);
    }
  }
}

void Animator::Show(float seconds) {
  Core& run = *core;
  const auto momentOf = [](const Clip& clip, double time) {
    if (!clip.loops) return float(std::clamp(time, 0.0, double(clip.length)));
    // Rounding down also suits negative times: -0.5 in a clip of 2 seconds becomes 1.5.
    return float(time - std::floor(time / clip.length) * clip.length);
  };
  std::vector<ClipTarget::Moment> moments;
  std::vector<Figure::Motion> motions;
  bool hasCut = false;
  float blend = 0;
  for (size_t l = 0; l < run.layers.size(); ++l) {
    Layer& layer = run.layers[l];
    if (layer.current.state < 0) continue;
    const float weight = l == 0 ? 1 : layer.weight;
    const auto add = [&](const Playing& playing, float share) {
      const Clip& clip = run.ClipOf(int(l), playing.state);
      moments.push_back({&clip, momentOf(clip, playing.time), share, l == 0});
    };
    add(layer.current, weight);
    // Added after the current state with its share of the blend: 0.05 s into a blend of 0.2 s
    // gives a quarter of the layer's weight.
    if (layer.next.state >= 0) add(layer.next, weight * Progress(layer.blended, layer.blendSeconds));
    if (!run.figure) continue;
    // A body does not fade between two motions: it moves on from where it is into the new one.
    const Playing& shown = layer.Entered();
    const Clip& clip = run.ClipOf(int(l), shown.state);
    motions.push_back({&clip, momentOf(clip, shown.time), weight, run.machine.layers[l].parts});
    // Clears the mark as it is read, so the figure is told of each cut once. If several layers cut
    // together, the longest blend counts.
    if (std::exchange(layer.hasCut, false)) {
      hasCut = true;
      blend = std::max(blend, layer.blendSeconds > 0 ? layer.blendSeconds : clip.blend);
    }
  }
  run.target.Write(moments);
  if (run.figure && !motions.empty()) run.figure->Follow(motions, hasCut, blend, seconds);
}

}  // namespace engine
