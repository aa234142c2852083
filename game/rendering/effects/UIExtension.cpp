/*
 * Gives an image its own clone of a shared material, so that its colours and relief can change
 * without touching other images. InitMaterial makes the clone, hands it to the image, fills it in
 * and lists it in UImaterials; RemoveMaterial undoes the listing and destroys it. The component
 * owns the clone, while the image and the list merely refer to it.
 */
#include "game/rendering/effects/UIExtension.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/Assets.h"
#include "engine/scene/ContentCheck.h"
#include "engine/ui/Graphic.h"
#include "game/rendering/shading/RenderBase.h"

namespace VesperinYsra {

COMPONENT(UIExtension, Component) {
  FIELD(isPacked);
  FIELD(contrast);
  FIELD(HSV_vec);
  FIELD(normalMap);
  FIELD(normalMap_ST);
  FIELD(normalStrength);
  FIELD(specularColor);
  FIELD(shininess);
  OPERATION(UpdateMaterialProperties);
}

static const ContentRule<UIExtension> standsBesideAnImage([](const UIExtension& self, ContentReport& report) {
  if (!self.image()) report.Add("it needs an Image beside it");
});

Ref<Image> UIExtension::image() const { return GetComponent<Image>(); }

void UIExtension::InitMaterial() {
  // A second call would otherwise leave the earlier clone's entry in the list.
  RemoveMaterial();
  material = Assets::Find<Material>("materials/UIExtended/UIE_Bumped")->Clone();
  image()->material = material.get();
  UpdateMaterialProperties(true);
  UImaterials.push_back(material.get());
}

void UIExtension::RemoveMaterial() {
  // The entry is found by the clone's address, so it must go before the clone does.
  std::erase(UImaterials, Ref<Material>(material.get()));
  material.reset();
}

void UIExtension::UpdateMaterialProperties(bool updateTextures) {
  if (!material) return;
  material->SetMatrix("HSV", RenderBase::ComputeHSV_Matrix(HSV_vec));
  material->SetFloat("_Contrast", contrast);
  // Strength, specular colour and shininess are passed on here as well, so a change to them needs
  // updateTextures to be true and a normal map to be set.
  if (updateTextures && normalMap) {
    const Vector4 st = isPacked ? RenderBase::AtlasTexture_ST(image()->sprite, normalMap_ST) : normalMap_ST;
    material->SetTexture("_MainBump", normalMap);
    material->SetTextureScale("_MainBump", {st.x, st.y});
    material->SetTextureOffset("_MainBump", {st.z, st.w});
    material->SetFloat("_MainBumpStrength", normalStrength);
    material->SetColor("_Specular", specularColor);
    material->SetFloat("_Shininess", shininess);
  }
}

}  // namespace VesperinYsra
