#pragma once

#include <memory>
#include <vector>

#include "engine/render/Material.h"
#include "game/common/Engine.h"

namespace engine {
class Image;
}

namespace VesperinYsra {

/// Gives the image beside it a material of its own, with corrected colours and a relief.
class UIExtension : public Component {
 public:
  static inline std::vector<Ref<Material>> UImaterials;  ///< of all that exist

  bool isPacked = true;  ///< the image's sprite lies in an atlas
  float contrast = 1;
  Vector3 HSV_vec{0, 1, 1};  ///< hue in degrees, saturation, brightness
  Ref<Texture> normalMap;
  Vector4 normalMap_ST;  ///< scale and offset
  float normalStrength = 0;
  Color specularColor = Color::Black();
  float shininess = 0.2f;

  void InitMaterial();
  void RemoveMaterial();
  /// After a change of the fields.
  void UpdateMaterialProperties(bool updateTextures);
  Ref<Image> image() const;

  void OnCreated() override { InitMaterial(); }
  void OnDestroyed() override { RemoveMaterial(); }

 private:
  std::unique_ptr<Material> material;
};

}  // namespace VesperinYsra
