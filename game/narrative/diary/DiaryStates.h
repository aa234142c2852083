#pragma once

#include <optional>

#include "game/common/Engine.h"

// The states of the book. They count unscaled time, since the game stands still while it is open.

namespace VesperinYsra {

class Diary;
class EventAction;

enum class DiaryState {
  Opening = 0,
  Opened = 1,
  Closing = 2,
  Closed = 3,
  SwitchingTabs = 4,
  FlippingPage = 5
};

/// Of a motion of the whole book.
struct DiaryMotionSettings {
  float speed = 1;  ///< of the book's animator
  Ref<EventAction> onStart, onEnd;
};
using DiaryOpeningSettings = DiaryMotionSettings;
using DiarySwitchTabSettings = DiaryMotionSettings;
struct DiaryClosingSettings : DiaryMotionSettings {
  bool instant = true;  ///< the book is gone without its animation
};
struct DiaryFlipPageSettings {
  float joystickTresshold = 0.5f;  ///< a gamepad's dead zone
  float speed = 1, maxSpeed = 3;   ///< of the page's animator
  float acceleration = 0.2f;       ///< speed gained in a second of holding on
};

class DiaryStateBase {
 public:
  explicit DiaryStateBase(Diary& diary) : diary(diary) {}
  virtual ~DiaryStateBase() = default;

  virtual void OnEnter() {}
  virtual void OnFrame() {}
  virtual void OnLateFrame() {}
  virtual void OnExit() {}

 protected:
  Diary& diary;
};

/// A state that waits for an animation of the book.
class DiaryStateMotion : public DiaryStateBase {
 public:
  DiaryStateMotion(Diary& diary, const DiaryMotionSettings& settings)
      : DiaryStateBase(diary), settings(settings) {}
  void OnExit() override;

 protected:
  void Begin();
  /// Counts this frame. The animation is measured only while `animationLen` is empty.
  bool IsOver();

  float progress = 0;  ///< seconds
  std::optional<float> animationLen;

 private:
  const DiaryMotionSettings& settings;
};

class DiaryStateOpening : public DiaryStateMotion {
 public:
  using DiaryStateMotion::DiaryStateMotion;
  void OnEnter() override;
  void OnLateFrame() override;
};

class DiaryStateOpened : public DiaryStateBase {
 public:
  using DiaryStateBase::DiaryStateBase;
  void SwitchTab(int tabIdx);
  void OnEnter() override;
  void OnFrame() override;
  void OnExit() override;
};

class DiaryStateClosing : public DiaryStateMotion {
 public:
  using DiaryStateMotion::DiaryStateMotion;
  void OnEnter() override;
  void OnLateFrame() override;
};

class DiaryStateClosed : public DiaryStateBase {
 public:
  using DiaryStateBase::DiaryStateBase;
  void OnEnter() override;
};

/// Shuts the book, and opens it at the other tab.
class DiaryStateSwitchingTabs : public DiaryStateMotion {
 public:
  using DiaryStateMotion::DiaryStateMotion;
  int targetIdx = 0;

  void OnEnter() override;
  void OnLateFrame() override;

 private:
  bool closing = false;
};

/// Turns page after page, ever faster, while a direction is held.
class DiaryStateFlippingPage : public DiaryStateBase {
 public:
  using DiaryStateBase::DiaryStateBase;
  void OnEnter() override;
  void OnFrame() override;
};

}  // namespace VesperinYsra
