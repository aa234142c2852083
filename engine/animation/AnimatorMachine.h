#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/animation/StateBehaviour.h"

namespace engine {

class ClipBook;
struct Clip;

/// A state machine of animations, written in content/animators/NAME.animator:
///
///     clips Ysra                             # the states' motions: Ysra.clips
///     speed animatedSpeed                    # the field that gets the speed of each clip
///     int MovementState: Idle=0 Walking=18   # parameters; the values of a number can have names
///     float LandingHeight
///     bool Flip, Ground=true
///     trigger ToIdle
///
///     state Ysra_idle tag Idle               # the first state is where it starts
///       -> Ysra_walk when MovementState = Walking
///       behaviour IdleStateBehaviour
///         probabilityCheckTimer = 10         # fields as in scenes
///     state Ysra_land_soft, Ysra_land_hard   # several states can share their lines
///       -> Ysra_idle at end over 0.1
///     tagged Idle                            # for all states with this tag
///       -> Ysra_turn when Flip, !Automovement
///     any
///       -> Ysra_fall when Ground = false
///     layer Arms only arms weight 0          # states below belong to this layer
///
/// Behind an arrow: `at end` or `at 0.8` waits for that part of the clip, `when` for conditions
/// (`A, !B, Mode = Slow|Fast, Height > 3`), `over 0.2` blends for so many seconds, `into 0.5` starts the next
/// clip there. Each clip is a state, also when no line names it. A state can have `clip NAME`, `speed 1.5`
/// and, for a speed that changes, `speed PARAMETER`.
class AnimatorMachine : public Asset {
 public:
  enum class ParameterKind : uint8_t { Int, Float, Bool, Trigger };
  struct Parameter {
    std::string name;
    int hash = 0;
    ParameterKind kind = ParameterKind::Bool;
    float start = 0;
  };
  struct Condition {
    enum class Test : uint8_t { Equal, Unequal, More, Less };
    int parameter = 0;  ///< its place among the parameters
    Test test = Test::Unequal;
    float value = 0;
  };
  struct Transition {
    int target = 0;       ///< a state's place in its layer
    float exitTime = -1;  ///< in lengths of the clip; below 0 it does not wait for the clip
    float duration = 0;   ///< seconds
    float offset = 0;     ///< where the next clip starts, in its lengths
    std::vector<Condition> conditions;
  };
  /// A behaviour as written: each animator gets a copy of its own.
  struct BehaviourData {
    const TypeInfo* type = nullptr;
    std::shared_ptr<const StateBehaviour> original;
  };
  struct State {
    std::string name;
    int nameHash = 0;
    int pathHash = 0;  ///< of "Layer.State"
    std::string tag;
    int tagHash = 0;
    std::string clip;
    const Clip* motion = nullptr;  ///< the clip itself; null when there is none
    float speed = 1;
    int speedParameter = -1;
    std::vector<Transition> transitions;
    std::vector<BehaviourData> behaviours;
  };
  struct Layer {
    std::string name = "Base";
    float weight = 1;
    uint32_t parts = ~0u;  ///< of a person: bits of Pose channels
    std::vector<State> states;
    std::vector<Transition> fromAny;
    std::unordered_map<int, int> places;  ///< of states, by both hashes
    int FindState(int hash) const;        ///< by either hash; -1 for none
  };

  std::vector<Parameter> parameters;
  std::vector<Layer> layers;
  std::string speedField;
  std::shared_ptr<const ClipBook> clips;

  /// Its clips, which take longest.
  void ReadAhead() override;
  /// From the file that `path` names, on first use. Faults are logged with file and line.
  const AnimatorMachine& Loaded() const;
  /// The machine of content/animators with this name, shared by all who ask.
  static Ref<AnimatorMachine> Named(std::string_view name);

  int FindParameter(int hash) const;

  /// For tests and the level checker. Faults are told with file and line, and skipped. `clips` are those that
  /// the text names, unless they are given.
  void Read(std::string text, const std::string& file, std::vector<std::string>& faults,
            std::shared_ptr<const ClipBook> given = {});

  AnimatorMachine();
  ~AnimatorMachine() override;

 private:
  mutable bool isRead = false;
};

}  // namespace engine
