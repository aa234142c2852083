#pragma once

#include "game/rendering/sprites/SpriteBase.h"

namespace VesperinYsra {

class CameraMirrorWorld;
class ZoradWorld;

/// Shows what the gameplay camera's mirror world sees. The reflection shifts outwards as the mirror nears the
/// edge of the view.
class SpriteMirror : public SpriteColorCorrected {
 public:
  Color mirrorTint;
  float mirrorBlurOffset = 1;
  Vector3 mirrorOffset;  ///< its x is reached at the edge of the view
  float reflectionAmount = 0.5f;

  void OnWillDraw(Camera& camera) override;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// A mirror that opens into the other world of its scene, which is drawn only while such a mirror is seen.
class SpriteMirrorZorad : public SpriteMirror {
 public:
  Vector4 packed_ST, dissolveParams;
  Ref<Texture> dissolveTexture;
  Color borderColor;

  void OnBecameVisible() override;
  void OnBecameInvisible() override;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;

 private:
  Ref<ZoradWorld> registeredAt;
};

/// Beside a renderer that needs the mirror world: that is drawn only while one of these is on the screen.
class SpriteReflector : public Component {
 public:
  void OnBecameVisible() override;
  void OnBecameInvisible() override;

 private:
  Ref<CameraMirrorWorld> countedBy;
};

}  // namespace VesperinYsra
