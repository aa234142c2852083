#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/animation/internal/FigureParts.h"
#include "engine/render/SpriteRenderer.h"

namespace engine {

struct Clip;

/// A cut-out person. It is a sprite renderer whose picture is put together from parts: what works on a sprite
/// (colour, material, property block, sorting) works on the whole person. Its Animator tells it how to stand.
///
/// `sprite = figures/ysra` says who it is: the sheet of the parts, cut up by the .figure file beside it.
/// The pivot is on the ground between the feet. When a state is played hard, the body still glides into the
/// new pose.
class Figure : public SpriteRenderer {
 public:
  /// How it stands now, before hair and coat.
  const Pose& CurrentPose() const { return pose; }
  /// Shows a pose at once; the next frame of an animator on this object replaces it.
  void Show(const Pose& newPose);
  /// Stands like another one.
  void StandLike(const Figure& other);
  /// Shows the same moment of the same motion, as far as an eye can tell.
  bool LooksLike(const Figure& other) const;
  /// Where a bone's joint is in the world.
  Vector3 PlaceOf(Bone bone) const;

  Bounds GetBounds() const override;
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

  struct Cut;  ///< the parts on their sheet, as they are drawn

  /// Up to date with the sprite.
  const Cut& Prepared() const;
  Vector2 Moved(float seconds);

  mutable std::shared_ptr<const Cut> cut;
  Pose pose;
  Pose rest;  ///< what is left of the pose before the last cut
  float restLeft = 0, restSeconds = 0;
  Sway sway;
  Vector3 lastPlace;
  bool hasPlace = false;
};

}  // namespace engine
