/*
 * Registers a content rule for input/controls that reads the configuration and reports each name
 * of InputNames::all for which FindAction gives a negative index, so that a missing action is
 * found by the check.
 */
#include "game/common/InputNames.h"

#include "engine/base/Strings.h"
#include "engine/input/InputMap.h"
#include "engine/scene/ContentCheck.h"

namespace VesperinYsra {

using namespace engine;

static const ContentFileRule hasAllActions("input/controls", [](const std::string& path,
                                                                ContentReport& report) {
  const InputConfiguration controls = InputConfiguration::Read(path);
  for (const std::string_view action : InputNames::all) {
    if (controls.FindAction(action) < 0) report.AddAt(path, 0, "the game needs the action " + Quote(action));
  }
});

}  // namespace VesperinYsra
