#pragma once

#include <string>

#include "game/common/Engine.h"

namespace VesperinYsra {

/// A counter on the screen: it writes into the text beside it. One that is not running hides it and does no work.
class DebugHUDText : public Component {
 public:
  bool IsRunning() const { return m_IsRunning; }
  void SetIsRunning(bool value);

  void OnFrame() override;

 protected:
  virtual void StartedRunning() {}
  virtual void StoppedRunning() {}
  virtual void Count() {}  ///< in each frame while it runs
  void Show(std::string text);

 private:
  bool m_IsRunning = false;
};

}  // namespace VesperinYsra
