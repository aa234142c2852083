#include "game/debug/hud/DebugHUDText.h"

#include "engine/object/TypeTable.h"
#include "engine/ui/Text.h"

namespace VesperinYsra {

COMPONENT(DebugHUDText, Component) { STATE(IsRunning); }

void DebugHUDText::SetIsRunning(bool value) {
  m_IsRunning = value;
  GetComponent<Text>()->SetEnabled(value);
  if (value) {
    StartedRunning();
  } else {
    StoppedRunning();
  }
}

void DebugHUDText::OnFrame() {
  if (m_IsRunning) Count();
}

void DebugHUDText::Show(std::string text) { GetComponent<Text>()->text = std::move(text); }

}  // namespace VesperinYsra
