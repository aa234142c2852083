#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/AnimatorMachine.h"
#include "engine/animation/AnimatorName.h"
#include "engine/animation/StateBehaviour.h"
#include "engine/object/TypeTable.h"

namespace engine {

struct Clip;

/// What an animator does on a layer at the moment of asking.
struct AnimatorState {
  int nameHash = 0;
  int pathHash = 0;  ///< of "Layer.State"
  int tagHash = 0;
  float length = 0;          ///< seconds
  float normalizedTime = 0;  ///< in lengths; keeps growing past 1
  bool loops = false;
  int layer = 0;

  bool Is(AnimatorName state) const {
    return state.hash != 0 && (nameHash == state.hash || pathHash == state.hash);
  }
  bool HasTag(AnimatorName tag) const { return tag.hash != 0 && tagHash == tag.hash; }
};

/// Runs a state machine of animations on an object: poses for its Figure, values for fields of the object and
/// its children, calls of their operations.
///
///     animator->SetBool("Flip", true);
///     animator->Play("Ysra_push_button");
///     co_await EndOfFrame();                                  // now it is the current state
///     co_await Seconds(animator->GetState().length);
///
/// Unknown names are logged as errors and change nothing; number 0 changes nothing silently.
class Animator : public Component {
 public:
  Ref<AnimatorMachine> machine;
  float speed = 1;
  bool unscaledTime = false;  ///< goes on while time stands still

  /// Enters a state in this frame. Without a time, a state that is playing already plays on.
  void Play(AnimatorName state, int layer = 0, std::optional<float> normalizedTime = {});
  void Play(AnimatorName state, float normalizedTime) { Play(state, 0, normalizedTime); }

  /// While a transition runs, the state that is being left.
  AnimatorState GetState(int layer = 0) const;
  bool IsInTransition(int layer = 0) const;
  /// The state that a transition leads to; none without one.
  AnimatorState GetNextState(int layer = 0) const;
  bool HasState(AnimatorName state, int layer = 0) const;
  /// The current one on the first layer, as plays and the debug menu read it.
  AnimatorStateName StateName() const { return NameOfState(GetState().nameHash); }
  float StateTime() const { return GetState().normalizedTime; }
  /// As written in the machine; empty for one it does not have.
  std::string NameOfState(int hash, int layer = 0) const;

  void SetBool(AnimatorName parameter, bool value);
  void SetInt(AnimatorName parameter, int value);
  void SetFloat(AnimatorName parameter, float value);
  void SetTrigger(AnimatorName parameter);
  /// One that no transition took yet is gone.
  void ResetTrigger(AnimatorName parameter);
  void ResetAllTriggers();
  bool GetBool(AnimatorName parameter) const;
  int GetInt(AnimatorName parameter) const;
  float GetFloat(AnimatorName parameter) const;
  bool HasParameter(AnimatorName parameter) const;

  int LayerCount() const;
  int LayerNumber(std::string_view name) const;  ///< -1 for none
  void SetLayerWeight(int layer, float weight);

  /// The first behaviour of a type on any state, and all of them.
  template <class T>
  Ref<T> GetBehaviour();
  template <class T>
  std::vector<Ref<T>> GetBehaviours();

  /// Clips that play in place of the machine's own ones, by the names of those. Parameters and states stay.
  using ClipSet = std::map<std::string, std::shared_ptr<const Clip>>;
  const ClipSet& ReplacedClips() const { return replaced; }
  void ReplaceClips(ClipSet clips);
  /// The machine has a clip of this name.
  bool HasClip(std::string_view name) const;
  /// A clip of a file in content/animators, for ReplaceClips; null when it is not there.
  static std::shared_ptr<const Clip> FindClip(std::string_view file, std::string_view clip);

  /// Goes on by so many seconds at once, also by 0.
  void Advance(float seconds);

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDeactivated() override;
  void OnDestroyed() override;

  Animator();
  ~Animator() override;

 private:
  friend struct AnimatorPhase;
  struct Playing;
  struct Layer;
  struct Core;

  Core& Ready() const;
  const std::vector<std::unique_ptr<StateBehaviour>>& Behaviours() const;
  void FindClips();
  float& Parameter(AnimatorName name, const char* use) const;
  AnimatorState Describe(int layer, const Playing& playing) const;

  /// Once in each frame.
  void UpdateInFrame();
  void BeforeDrawing();
  void Update(float seconds, bool callsFrames);
  /// Enters what was played after this frame's update.
  void CatchUp() const;
  void AdvanceLayer(int layer, float seconds, bool callsFrames);
  bool TakeRequest(int layer, float seconds);
  bool TakeTransition(int layer, float& left);
  /// False when a call switched this animator off.
  bool Pass(int layer, Playing& playing, float seconds);
  void Enter(int layer, int state, float time);
  void Notify(int layer, const Playing& playing, void (StateBehaviour::*callback)(const AnimatorState&),
              const char* name);
  void Show(float seconds);
  void Stop();

  mutable std::unique_ptr<Core> core;
  ClipSet replaced;
};

template <class T>
std::vector<Ref<T>> Animator::GetBehaviours() {
  std::vector<Ref<T>> found;
  for (const auto& behaviour : Behaviours()) {
    if (auto* match = dynamic_cast<T*>(behaviour.get())) found.push_back(match);
  }
  return found;
}

template <class T>
Ref<T> Animator::GetBehaviour() {
  for (const auto& behaviour : Behaviours()) {
    if (auto* match = dynamic_cast<T*>(behaviour.get())) return match;
  }
  return nullptr;
}

}  // namespace engine
