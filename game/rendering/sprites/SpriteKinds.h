#pragma once

#include "game/rendering/sprites/SpriteBase.h"

// The special looks. Each goes with the material of its name in content/materials, whose shader says what the
// parts of a vector mean.

namespace VesperinYsra {

/// Shines over what is behind it.
class SpriteAdditive : public SpriteColorCorrected {
 public:
  float additiveDegree = 2;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Lamps bring out its relief.
class SpriteBumped : public SpriteColorCorrected {
 public:
  Ref<Texture> normalTexture;
  float normalStrength = 1;
  Vector4 packedST;
  Vector4 lightParams{1, 1, 1, 0};

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Goes away piece by piece.
class SpriteDissolve : public SpriteColorCorrected {
 public:
  Vector4 dissolveTex_CST, dissolveParams;
  Ref<Texture> dissolveTexture;
  Color borderColor;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Light falls on it in steps, as on cut paper.
class SpriteFlatlit : public SpriteColorCorrected {
 public:
  float lightAttenuation = 2;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// A creature: in anima vision its edge runs through the colours of anima.
class SpriteHollowkin : public SpriteColorCorrected {
 public:
  Ref<Texture> colorDistortionTex;
  Vector4 colorDistiortion_CST{1, 1, 0, 0};
  Vector4 outlineParams{0, 0, 0.05f, 3};  ///< the last is the seconds of a cycle
  Color outlineLowpassColor, outlineHighpassColor;

  void OnFrame() override;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Shows a second picture where light falls: cobwebs, writing, dust in a beam.
class SpriteLightDetail : public SpriteColorCorrected {
 public:
  Ref<Texture> detailTexture;
  Color detailTint;
  Vector4 detailParams{0, 0, 0, 10}, detailST;
  Ref<Texture> noiseTexture, flowMap;
  float flowSpeed = 0;
  float lightExposure = 1;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Only seen where its mask is bright, or dark.
class SpriteMasked : public SpriteColorCorrected {
 public:
  Ref<Texture> maskTexture;
  bool maskInvert = false;
  Vector4 mask_ST;
  SpriteFloatProperty maskOpacity = 1;

 protected:
  void CreatePropertiesDictionaries() override;
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Rain runs down a pane.
class SpriteRainyWindow : public SpriteColorCorrected {
 public:
  Ref<Texture> rainTexture, rainMask;
  Vector4 packedST{1, 1, 0, 0};
  Ref<Texture> flowTexture, distortionTexture;
  Vector4 rainParams{1, 1, 0.1f, 0.1f};
  Color rainTint, windowTint{0, 0, 1, 1};

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

/// Shimmers like air over a fire.
class SpriteRefracted : public SpriteColorCorrected {
 public:
  Ref<Texture> distortionTexture;
  float distortionAmplitude = 10;
  Ref<Texture> colorOffsetTexture;
  float colorOffsetAmount = 1;
  Vector4 packed_ST;

 protected:
  void UpdateCustomPropertiesRuntime(PropertyBlock& values, bool all) override;
};

}  // namespace VesperinYsra
