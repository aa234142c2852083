#include <cmath>
#include <map>

#include "engine/animation/Animator.h"
#include "engine/animation/Figure.h"
#include "engine/object/TypeTable.h"
#include "game/narrative/dialogue/VoiceSource.h"
#include "game/rendering/sorting/DrawWith.h"

namespace VesperinYsra {

namespace {

constexpr Vector2 placeFromSide{0.135f, 0.07f}, placeFromFront{0, 0.048f};  ///< from the head's joint
constexpr float beforeFace = 0.05f;  ///< units; a camera that looks up sees a face farther away than the feet
constexpr float syllableRate = 27, wordRate = 8.3f;  ///< radians a second
constexpr float leastOpening = 0.15f;

}  // namespace

/// Shows who speaks: a sprite on the face of the figure above it, which opens and closes while the figure's
/// voice is heard.
class Mouth : public Component {
 public:
  /// For a state of the figure's animator, the one that takes its place meanwhile.
  std::map<std::string, std::string> speakingStates;
  float opening = 0;  ///< 0 to 1

  void OnCreated() override {
    voice = GetComponentInParent<VoiceSource>();
    figure = GetComponentInParent<Figure>();
    renderer = GetComponent<SpriteRenderer>();
  }

  void OnLateFrame() override {
    const bool speaks = voice->IsSpeaking();
    if (speaks || gestures) Gesture(speaks);
    const float time = float(Time::Now());
    const float syllable = 0.5f + 0.5f * std::sin(time * syllableRate);
    opening = speaks ? Lerp(leastOpening, 1, syllable * (0.7f + 0.3f * std::sin(time * wordRate))) : 0;
    const bool isSeen = speaks && figure->IsEnabled() && figure->CurrentPose().view != FigureView::Back;
    renderer->SetEnabled(isSeen);
    if (isSeen) PutOnFace();
  }

 private:
  /// Asked in each frame: he may begin to speak while he walks, and nod in between.
  void Gesture(bool speaks) {
    const Ref<Animator> animator = figure->GetComponent<Animator>();
    if (!animator || animator->IsInTransition()) return;
    gestures = speaks;
    for (const auto& [silent, speaking] : speakingStates) {
      if (animator->GetState().Is(speaks ? silent : speaking))
        return animator->Play(speaks ? speaking : silent);
    }
  }

  void PutOnFace() {
    const Vector2 onHead = figure->CurrentPose().view == FigureView::Side ? placeFromSide : placeFromFront;
    transform->SetPosition(figure->PlaceOf(Bone::Head, onHead) - Vector3{0, 0, beforeFace});
    transform->SetLocalScale({1, opening, 1});
    DrawWith(*renderer, *figure);
  }

  Ref<VoiceSource> voice;
  Ref<Figure> figure;
  Ref<SpriteRenderer> renderer;
  bool gestures = false;
};

COMPONENT(Mouth, Component) {
  FIELD(speakingStates);
  STATE(opening);
}

}  // namespace VesperinYsra
