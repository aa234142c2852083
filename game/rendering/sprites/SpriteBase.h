#pragma once

#include "engine/render/SpriteRenderer.h"
#include "game/rendering/shading/RenderBase.h"

namespace VesperinYsra {

/// The look of a plain sprite: how opaque it is, and how much fog reaches it.
class SpriteBase : public RenderBase {
 public:
  SpriteFloatProperty opacity = 1;
  float fogStrength = 1;

  void UpdateMaterialPropertyBlock(bool updateNonAnimatableProperties) override;
  /// The one beside it, or none.
  SpriteRenderer* GetRenderer();

 protected:
  void EnableRenderingComponentState(bool active) override;
  void CreatePropertiesDictionaries() override;
  /// Writes the values of this kind. Each kind first lets its base write.
  virtual void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool updateNonAnimatableProperties);
  virtual void UpdateAnimaVisionProperties(PropertyBlock& values);
  /// Changes single values of the renderer, and leaves all others.
  template <class Change>
  void ChangeBlock(Change change) {
    SpriteRenderer* sprite = GetRenderer();
    if (!sprite) return;
    sprite->GetPropertyBlock(block);
    change(block);
    sprite->SetPropertyBlock(block);
  }
  /// A vector that lays another texture over the picture shown, corrected if that is in an atlas.
  Vector4 AtlasCorrected(Vector4 st);

 private:
  Ref<SpriteRenderer> renderer;
  PropertyBlock block;  ///< kept for its memory
};

/// What almost every picture has: all its colours can be corrected.
class SpriteColorCorrected : public SpriteBase {
 public:
  SpriteColorProperty colorTint, overlayColor;
  SpriteFloatProperty hue = 0, saturation = 1, brightness = 1, contrast = 1, overlayOpacity = 0;

  /// For clips that animate the fields: brings the renderer up to date in every frame between the two.
  void StartUpdateProps();
  void StopUpdateProps();

 protected:
  void CreatePropertiesDictionaries() override;
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool updateNonAnimatableProperties) override;
  void UpdateAnimaVisionProperties(PropertyBlock& values) override;

 private:
  Routine UpdateProps();

  RoutineHandle updateProps;
};

}  // namespace VesperinYsra
