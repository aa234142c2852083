#pragma once

#include <string>

#include "game/debug/menu/DebugViewItem.h"

namespace VesperinYsra {

/// Writes the working save as a plain file, named after the latest step of the story.
class DebugViewItemCreateCustomSave : public DebugViewItem {
 public:
  Ref<Text> fileNameText;
  std::string filename;

  void OnInitialized() override;
  void Activate() override;
};

}  // namespace VesperinYsra
