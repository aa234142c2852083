// Tunes the camera zone that the camera is in, while the game runs. Nothing is saved.

#include <cmath>

#include "engine/object/TypeTable.h"
#include "game/camera/CameraInGame.h"
#include "game/camera/zones/CameraZone.h"
#include "game/core/levels/SceneLoadingManager.h"
#include "game/debug/DebugText.h"
#include "game/debug/menu/DebugViewItemSubmenu.h"
#include "game/debug/menu/DebugViewList.h"

namespace VesperinYsra {

class DebugViewItemEditCameraZoneOption;

class DebugViewItemSubmenuEditCameraZone : public DebugViewItemSubmenu {
 public:
  enum class Option {
    CurrentSettings,
    ZoomIn,
    ZoomOut,
    FollowInc,
    FollowDec,
    OffsetLeft,
    OffsetRight,
    OffsetUp,
    OffsetDown
  };

  static inline Ref<DebugViewItemSubmenuEditCameraZone> Instance;  ///< the one that options report to

  void OptionAction(Option option);

  Ref<DebugViewItemEditCameraZoneOption> itemTemplate;
  int zoomAmount = 0;  ///< units of depth
  float followAmount = 0;
  float offsetAmountBound = 0;   ///< parts of the view
  float offsetAmountStatic = 0;  ///< units

  void OnInitialized() override;
  bool HasSubmenu() const override { return !SceneLoadingManager::IsInMainMenu(); }
  void Expand() override;

 private:
  static constexpr float fastestFollowSpeed = 10;

  static Ref<CameraZone> CurrentZone();
  void AddOption(Option option, const std::string& label);
  void UpdateSettingsText();
  float& Zoom() const { return boundZone ? boundZone->zoomZ : staticZone->zoomZ; }
  void ChangeFollowSpeeds(float by);
  void Shift(Vector2 direction);

  std::string zoneName;
  Ref<CameraZone> camZone;
  Ref<CameraZone_Bounds> boundZone;  ///< the same zone: one of these two is set
  Ref<CameraZone_Static> staticZone;
};
using CameraZoneEditor = DebugViewItemSubmenuEditCameraZone;

class DebugViewItemEditCameraZoneOption : public DebugViewItem {
 public:
  CameraZoneEditor::Option option = CameraZoneEditor::Option::CurrentSettings;

  void Activate() override {
    DebugViewItem::Activate();
    CameraZoneEditor::Instance->OptionAction(option);
  }
};

COMPONENT(DebugViewItemSubmenuEditCameraZone, DebugViewItemSubmenu) {
  FIELD(itemTemplate);
  FIELD(zoomAmount);
  FIELD(followAmount);
  FIELD(offsetAmountBound);
  FIELD(offsetAmountStatic);
}
COMPONENT(DebugViewItemEditCameraZoneOption, DebugViewItem) { FIELD(option); }

Ref<CameraZone> CameraZoneEditor::CurrentZone() {
  return CameraInGame::Instance ? CameraInGame::Instance->currentCameraZone : nullptr;
}

void CameraZoneEditor::OnInitialized() {
  if (!Instance) Instance = this;
  const Ref<CameraZone> zone = CurrentZone();
  zoneName = zone ? zone->object->name : "No CameraZone found!";
  SetLabel("Edit: " + zoneName + (zone ? " >>" : ""));
}

void CameraZoneEditor::Expand() {
  if (!CurrentZone()) return;
  ExpandWith([this] {
    camZone = CurrentZone();
    boundZone = dynamic_cast<CameraZone_Bounds*>(camZone.Get());
    staticZone = dynamic_cast<CameraZone_Static*>(camZone.Get());
    AddOption(Option::CurrentSettings, "");
    AddOption(Option::ZoomIn, "Zoom +" + std::to_string(zoomAmount));
    AddOption(Option::ZoomOut, "Zoom -" + std::to_string(zoomAmount));
    if (boundZone) {
      AddOption(Option::FollowInc, "Follow Player +" + ShortNumber(followAmount));
      AddOption(Option::FollowDec, "Follow Player -" + ShortNumber(followAmount));
    }
    const std::string step = ShortNumber(boundZone ? offsetAmountBound : offsetAmountStatic);
    AddOption(Option::OffsetLeft, "Offset Left with " + step);
    AddOption(Option::OffsetRight, "Offset Right with " + step);
    AddOption(Option::OffsetUp, "Offset Up with " + step);
    AddOption(Option::OffsetDown, "Offset Down with " + step);
    UpdateSettingsText();
  });
}

void CameraZoneEditor::AddOption(Option option, const std::string& label) {
  Add(itemTemplate, label).option = option;
}

void CameraZoneEditor::UpdateSettingsText() {
  std::string text = "Zoom " + ShortNumber(Zoom()) + " | ";
  Vector3 offset = camZone->transform->LocalPosition();
  if (boundZone) {
    text += "Follow (" + ShortNumber(boundZone->playerXFollowSpeed) + "," +
            ShortNumber(boundZone->playerYFollowSpeed) + "," + ShortNumber(boundZone->playerZFollowSpeed) +
            ") | ";
    offset = {boundZone->xScreenOffset, boundZone->yScreenOffset, 0};
  }
  // A half goes to the even digit; adding 0 takes the sign from a zero.
  const auto oneDecimal = [](double value) { return ShortNumber(std::nearbyint(value * 10) / 10 + 0.0); };
  subList->items.front()->SetLabel(text + "Offset (" + oneDecimal(offset.x) + "," + oneDecimal(offset.y) +
                                   ")");
}

void CameraZoneEditor::OptionAction(Option option) {
  if (!camZone) return;
  switch (option) {
    case Option::CurrentSettings:
      break;
    case Option::ZoomIn:
      Zoom() += float(zoomAmount);
      break;
    case Option::ZoomOut:
      Zoom() -= float(zoomAmount);
      break;
    case Option::FollowInc:
    case Option::FollowDec:
      if (!boundZone) return;
      ChangeFollowSpeeds(option == Option::FollowInc ? followAmount : -followAmount);
      break;
    case Option::OffsetLeft:
      Shift({-1, 0});
      break;
    case Option::OffsetRight:
      Shift({1, 0});
      break;
    case Option::OffsetUp:
      Shift({0, 1});
      break;
    case Option::OffsetDown:
      Shift({0, -1});
      break;
  }
  UpdateSettingsText();
  camZone->DeactivateZone();
  camZone->ActivateZone();

  const bool changeLROffset = option == Option::OffsetLeft || option == Option::OffsetRight;
  if (!changeLROffset || !boundZone) return;
  if (boundZone->snap) {
    boundZone->CutCameraToZone();
  } else {
    boundZone->MoveCameraToZone(boundZone->transitionTime);
  }
}

void CameraZoneEditor::ChangeFollowSpeeds(float by) {
  for (float* speed :
       {&boundZone->playerXFollowSpeed, &boundZone->playerYFollowSpeed, &boundZone->playerZFollowSpeed})
    *speed = Clamp(*speed + by, 0, fastestFollowSpeed);
}

void CameraZoneEditor::Shift(Vector2 direction) {
  if (boundZone) {
    boundZone->xScreenOffset = Clamp(boundZone->xScreenOffset + direction.x * offsetAmountBound, -1, 1);
    boundZone->yScreenOffset = Clamp(boundZone->yScreenOffset + direction.y * offsetAmountBound, -1, 1);
  } else {
    Transform& place = *staticZone->transform;
    place.SetPosition(place.Position() + Vector3{direction.x, direction.y, 0} * offsetAmountStatic);
  }
}

}  // namespace VesperinYsra
