#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class EventAction_MaterialVfx;
class LevelArea;
class LevelAreaBridge;

/// The areas of one scene, and which of them the player is in.
class LevelAreaManager : public Component {
 public:
  /// By scene name.
  static inline Global<std::map<std::string, Ref<LevelAreaManager>>> Instances;
  /// The manager of a scene, or none.
  static Ref<LevelAreaManager> Find(const std::string& sceneName);

  std::vector<Ref<LevelArea>> areas;
  std::vector<Ref<LevelAreaBridge>> bridges;

  /// Starts in an area: only that one is solid, and the scene looks as if the player had walked there.
  void Initialize(Ref<LevelArea> startingLevelArea);
  bool Initialize(const std::string& startingLevelAreaName);  ///< false when there is no such area
  /// Without a starting area: all are solid, until the first ground that the player touches chooses one.
  void StartFromGround();
  /// After she was switched off: her colliders have forgotten through which areas and bridges she passes.
  static void RecoverCollisionStateForPlayer();
  /// Makes an area the active one without touching collisions.
  void SetPlayerActiveArea(Ref<LevelArea> area);

  std::string sceneName;

  void OnCreated() override;
  void OnDestroyed() override;

 private:
  /// One walk backwards from the starting area, along the ways that lead there.
  struct AreaTransitionsPath {
    std::vector<Ref<LevelArea>> processedAreas;
    /// What the walk to the starting area would have left, the farthest first.
    std::vector<Ref<EventAction_MaterialVfx>> stackedVfx;
    /// Effects of the ways back out. They cancel like ones that lie farther along the walk.
    std::vector<Ref<EventAction_MaterialVfx>> forwardEventsInReverse;

    void TrackIncomingArea(const LevelArea& current, Ref<LevelArea> incoming);
    void InitializeVfxEvents() const;
  };

  void PopulateAreaTransitionsPath(LevelArea& current, AreaTransitionsPath& path);

  std::vector<AreaTransitionsPath> transitionPaths;
};

}  // namespace VesperinYsra
