#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/animation/PlacementDetector.h"
#include "engine/animation/internal/FigureParts.h"
#include "engine/render/SpriteRenderer.h"

namespace engine {

struct Clip;

/// A cut-out person. It is a sprite renderer whose picture is put together from parts: what works on a sprite
/// (colour, material, property block, sorting) works on the whole person. Its Animator tells it how to stand.
///
/// `sprite = figures/ysra` says who it is: the sheet of the parts, cut up by the .figure file beside it.
/// The pivot is on the ground between the feet. When a state is played hard, the body still blends into the new pose.
///
/// An object that is placed or mirrored at once leaves its figure where it was; what the clip does not take up of the
/// way is blended away. Nothing has to be called for that. Beyond `longestBlend` it is a teleport.
class Figure : public SpriteRenderer {
 public:
  Ref<Material> rim;        ///< paints its outline behind it, shifted to each side and up; none: no rim
  float rimWidth = 0.016f;  ///< units
  bool isPlain = false;     ///< shows the parts that its .figure file marks `when plain`

  static constexpr float longestBlend = 1.5f;        ///< units
  static constexpr float placementBlendTime = 0.2f;  ///< seconds

  /// How it stands now, before hair and coat.
  const Pose& CurrentPose() const { return pose; }
  /// Shows a pose at once; the next frame of an animator on this object replaces it.
  void Show(const Pose& newPose);
  /// The same with a moment of a clip, from 0 at its start to 1 at its end.
  void Show(const Clip& clip, float progress);
  /// Stands like another one.
  void StandLike(const Figure& other);
  /// Shows the same moment of the same motion, as far as an eye can tell.
  bool LooksLike(const Figure& other) const;
  /// Where a bone's joint is in the world, or a point of its part, given from the joint.
  Vector3 PlaceOf(Bone bone, Vector2 point = {}) const;
  Vector3 Hips() const { return PlaceOf(Bone::Hips); }
  Vector3 RightHand() const { return PlaceOf(Bone::HandR); }  ///< the wrist
  Vector3 LeftHand() const { return PlaceOf(Bone::HandL); }
  /// Below its hips, as high as the lower foot stands.
  Vector3 Ground() const;
  /// By its pose, or in a blink.
  bool EyesAreShut() const;
  /// Whether this part of its sheet is drawn now.
  bool Shows(const FigureParts::Part& part) const;

  Bounds GetBounds() const override;
  bool CanBeCut() const override { return false; }
  void Draw(DrawList& list, const Camera& camera) override;

  Figure();
  ~Figure() override;

 private:
  friend class Animator;
  /// What an animator shows: a clip at a time, and others over parts of the body.
  struct Motion {
    const Clip* clip = nullptr;
    float time = 0;
    float weight = 1;
    uint32_t parts = ~0u;
  };
  void Follow(std::span<const Motion> motions, bool hardCut, float blendSeconds, float step);
  /// After its animator's update in this frame.
  bool WasPlaced() const { return placements.HasNews(*transform, FacesLeft()); }
  /// By a mirrored scale, half a turn about y, or flipX.
  bool FacesLeft() const;
  /// From the pose that is shown to this one.
  void BeginBlend(const Pose& next, float seconds, bool wasPlaced);
  void AddRest(Pose& next) const;

  struct Cut;  ///< the parts on their sheet, as they are drawn

  /// Up to date with the sprite.
  const Cut& Prepared() const;

  mutable std::shared_ptr<const Cut> cut;
  Pose pose;
  Pose rest;  ///< what is left of the pose before the last cut
  float restLeft = 0, restSeconds = 0;
  float restFloor = 0;      ///< how far below the pivot the feet were at the cut
  bool turnIsDone = false;  ///< the object was mirrored while this clip showed the person turned
  float blinkTime = 0;      ///< seconds into the round of blinks
  Sway sway;
  PlacementDetector placements;
};

}  // namespace engine
