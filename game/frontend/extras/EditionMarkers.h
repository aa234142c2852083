#pragma once

#include <string>

#include "game/common/Engine.h"

// Marks on what belongs to a demo, or only to the whole game. This edition is the whole game.

namespace VesperinYsra {

/// The base of those whose object exists only in a demo.
class DemoOnlyMarker : public Component {
 public:
  void OnCreated() override { Destroy(Ref<SceneObject>(object)); }
};

class DemoObject : public DemoOnlyMarker {
 public:
  bool steamDemo = false, switchDemo = false, ps4Demo = false, conferenceDemo = false, xboxDemo = false;
};

class ConDemo_BuildRestarter : public DemoOnlyMarker {
 public:
  float demoRestartTimeMin = 3;
};

class ConDemo_TrailerPlayer : public DemoOnlyMarker {
 public:
  Ref<SceneObject> startScreenCanvas;
  std::string trailerName;
  float playAfter = 45;  ///< seconds
  bool trailerIsPlaying = false;
};

class NonDemoObject : public Component {};
class SteamDemo_Ending : public Component {};

/// Shows one of two pictures, by the language.
class SwitchDemo_EndScreen : public Component {
 public:
  Ref<SceneObject> japaneseImage, localizedImage;
  void OnFirstFrame() override;
};

}  // namespace VesperinYsra
