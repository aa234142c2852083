// What the designers' editor keeps in scenes. None of it acts in the game.

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

// Removes itself as soon as it is created. The reference is to the component and not to its
// object, so the object and its other components stay.
class HierarchyActiveLayer : public Component {
 public:
  void OnCreated() override { Destroy(Ref<Component>(this)); }
};
// These markers have no members and override nothing, so they stay on their objects without
// effect.
class LevelAreaNodeHierarchyObject : public Component {};
class FlowNodeHierarchyObject : public Component {};
class ThoughtNodeHierarchyObject : public Component {};
class VfxNodeHierarchyObject : public Component {};
class SkeletalDataOverview : public Component {};
class QA_Playback : public Component {};

COMPONENT(HierarchyActiveLayer, Component) {}
COMPONENT(LevelAreaNodeHierarchyObject, Component) {}
COMPONENT(FlowNodeHierarchyObject, Component) {}
COMPONENT(ThoughtNodeHierarchyObject, Component) {}
COMPONENT(VfxNodeHierarchyObject, Component) {}
COMPONENT(SkeletalDataOverview, Component) {}
COMPONENT(QA_Playback, Component) {}

/// A tester's input, with one entry of each list for each frame. This edition has no reader for it.
class QA_PlaybackRecording : public Asset {
 public:
  std::string startScene, startArea;
  Vector3 startPos, endPos;
  bool facingRight = false;
  // Kept apart from the lists, whose lengths are not compared with it here. Code that reads them
  // should check both.
  int totalFrames = 0;
  float timeScaling = 0;
  // Lists that belong together by index: element 10 of each describes the same frame. Adding or
  // removing a frame has to be done in all of them, and in those below.
  std::vector<float> delta, horizontal, vertical, lookHorizontal, lookVertical, scrollLogView;
  /// 0 or 1.
  std::vector<int> interact, toggleDiaryTab, menu, jump, settings, sprint, controllInteract, zuvi,
      instillDistill, control, Return, debugMenu, exitMenu, wingsMode, debugPuppetMode, debugLiftUp;
};

// Repeats every member of the class. A new member needs its own line here to be registered too.
RECORD(QA_PlaybackRecording, Asset) {
  FIELD(startScene);
  FIELD(startArea);
  FIELD(startPos);
  FIELD(endPos);
  FIELD(facingRight);
  FIELD(totalFrames);
  FIELD(timeScaling);
  FIELD(delta);
  FIELD(horizontal);
  FIELD(vertical);
  FIELD(lookHorizontal);
  FIELD(lookVertical);
  FIELD(scrollLogView);
  FIELD(interact);
  FIELD(toggleDiaryTab);
  FIELD(menu);
  FIELD(jump);
  FIELD(settings);
  FIELD(sprint);
  FIELD(controllInteract);
  FIELD(zuvi);
  FIELD(instillDistill);
  FIELD(control);
  // Written with a capital because "return" is a keyword of the language and cannot name a member.
  FIELD(Return);
  FIELD(debugMenu);
  FIELD(exitMenu);
  FIELD(wingsMode);
  FIELD(debugPuppetMode);
  FIELD(debugLiftUp);
}

}  // namespace VesperinYsra
