#pragma once

#include <string>

#include "game/common/Engine.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace VesperinYsra {

class DebugViewList;

/// An entry of the debug menu: one line of text, beside it on the same object. This plain one only flashes.
class DebugViewItem : public Component {
 public:
  /// Each time its list is shown: the place to write the label.
  virtual void OnInitialized() {}
  virtual void Activate();
  /// For the menu's input. An entry that was never initialised does not know yet what it would do.
  void ActivateWhenReady();

  Text& LabelText() const;
  const std::string& Label() const;
  void SetLabel(std::string label);

  Ref<DebugViewList> parentList;
  Ref<Button> button;  ///< on phones

  void OnEnabled() override;
  void OnFirstFrame() override;

 private:
  Routine AnimateSelection();
};

/// An entry that changes one setting, and shows it in its label.
class DebugToggle : public DebugViewItem {
 public:
  void OnInitialized() override { ShowState(); }
  void Activate() override;

 protected:
  virtual void Toggle() = 0;
  virtual void ShowState() = 0;
};

/// An entry that works on one scene: that of the scene submenu it sits in.
class IDebugMenuSceneDependent {
 public:
  std::string sceneName;

 protected:
  virtual ~IDebugMenuSceneDependent() = default;
};

}  // namespace VesperinYsra
