#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/math/Curve.h"
#include "game/narrative/PageTurning.h"
#include "game/narrative/reader/Reading.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace VesperinYsra {

/// How a page leaves the pile and comes back to it. Times are seconds.
struct PageShiftSettings {
  Ref<RectTransform> pageDestination;
  float dequeueTime = 1;
  Curve dequeueCurve = Curve::Linear(0, 0, 1, 1);
  float enqueueTime = 1;
  Curve enqueueCurve = Curve::Linear(0, 0, 1, 1);
};

/// Shows the documents below it on a canvas of its own. The game stands still meanwhile.
class ReadingUI : public Component {
 public:
  /// The first one of each scene, by the scene's name.
  static inline Global<std::map<std::string, Ref<ReadingUI>>> Instances;

  /// A document that does not lie below it is refused.
  void StartReading(Ref<Reading> reading);
  /// A page that is being shifted goes on to its place.
  void StopReading();
  bool IsReading() const { return bool(ActiveReading); }
  bool IsShifting() const { return shift.has_value(); }
  bool CanFlip() const;

  PageShiftSettings rightPageShiftSettings, leftPageShiftSettings;  ///< forward, and back
  float joystickTresshold = 0.5f;                                   ///< a gamepad's dead zone
  Ref<Text> pagination;
  Ref<Image> leftArrow, rightArrow;
  // How far the other pages slip meanwhile: in units of the canvas's reference size, and in degrees.
  float minOffsetX = 0, maxOffsetX = 0, minOffsetY = 0, maxOffsetY = 0;
  float minAngle = 0, maxAngle = 0;

  Ref<Reading> ActiveReading;

  void OnCreated() override;
  void OnEnabled() override;
  void OnLateFrame() override;
  void OnDisabled() override;

 private:
  /// A page that stays in the pile.
  struct Slip {
    Ref<RectTransform> page;
    Vector3 start, target;
    Quaternion startRotation, targetRotation;
  };
  struct Shift {
    Ref<Reading> reading;
    Ref<RectTransform> page;
    int direction = 1;
    Vector3 start, end;
    std::vector<Slip> others;
    bool isRestacked = false;
  };

  void UpdateGUI();
  Vector2 RandomOffset() const;
  Routine PageShift(int direction);
  /// Both from 0, in the pile, to 1.
  void PlacePages(float shifted, float slipped);
  void Restack();
  void EndShift();

  Ref<Canvas> canvas;
  std::vector<Ref<Reading>> readings;
  std::optional<Shift> shift;
  RoutineHandle pageShift;
  PageTurning pageTurning;
  bool wasPaused = false;  ///< in the last frame
};

}  // namespace VesperinYsra
