// What the level checker asks of a level as a whole: its place in the game's lists, and boxes that can work.

#include <algorithm>
#include <set>

#include "engine/base/Strings.h"
#include "engine/physics/Collider2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/Scene.h"
#include "game/camera/CameraInGame.h"
#include "game/core/Manager.h"
#include "game/core/levels/LevelArea.h"
#include "game/core/levels/LevelAreaManager.h"
#include "game/core/levels/LevelInfoResources.h"
#include "game/narrative/dialogue/PlayingEvent.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/actions/motion/EventAction_MoveObjectToPosition.h"
#include "game/scripting/actions/scenes/SceneActions.h"
#include "game/scripting/progression/ProgressionEvent.h"
#include "game/scripting/progression/ProgressionEventManager.h"
#include "game/world/areas/CheckPoint.h"
#include "game/world/areas/SceneTriggers.h"
#include "game/world/lifts/MovingBridge.h"

namespace VesperinYsra {

namespace {

constexpr const char* catalogueName = "levels";

/// The objects that the fields of a component refer to, themselves or by a part of them.
void EachReferredObject(const Component& owner,
                        const std::function<void(const Field&, SceneObject&)>& visit) {
  owner.type->EachField([&](const Field& field) {
    const TypeInfo justThisField{.fields = {field}};
    justThisField.EachReference(const_cast<Component*>(&owner), [&](void* reference, const ValueType& type) {
      Ref<SceneObject> object;
      ValueTypeOf<Ref<SceneObject>>().SetReference(&object, type.GetReference(reference));
      if (object) visit(field, *object);
    });
  });
}

// --- The lists

const ContentRule<SceneAssetConfigurationPair> sceneExists([](const SceneAssetConfigurationPair& self,
                                                              ContentReport& report) {
  const std::string& path = self.sceneAssetPath;
  if (!path.empty() && (!path.ends_with(".scene") || Content::Find(path).empty()))
    report.Add("there is no scene file " + Quote(path));
});

const ContentSceneRule levelIsListed([](const Scene& scene, ContentReport& report) {
  const Ref<LevelInfoResources> catalogue = Assets::Find<LevelInfoResources>(catalogueName);
  const bool isInCatalogue = catalogue && catalogue->FindLevel(scene.name);
  const bool isInBuildList = Scenes::BuildIndex(scene.name) >= 0;
  const std::vector<Ref<CheckPoint>> checkPoints = scene.FindAll<CheckPoint>();
  if (isInBuildList && !isInCatalogue && !checkPoints.empty()) {
    report.AddFor(*checkPoints[0],
                  "Continue cannot lead here: content/levels.LevelInfoResources does not list " + scene.path);
  }
  if (isInCatalogue && !isInBuildList)
    report.AddToScene("content/scenes/build-list does not list this level");
  if (isInCatalogue && scene.FindAll<ProgressionEventManager>().empty())
    report.AddToScene("a level needs a ProgressionEventManager, or nothing of it is saved");
  if (isInCatalogue && !scene.FindAll<PlayerBehaviour>().empty() && scene.FindAll<LevelArea>().empty())
    report.AddToScene("a level needs a LevelArea above its ground, which tells that the player is in it");
  if (isInCatalogue && (scene.FindAll<PlayerBehaviour>().empty() || scene.FindAll<CameraInGame>().empty()))
    report.AddToScene("Continue can begin here: it needs Ysra and a CameraRig");
});

// --- Where a story goes on

bool HasSeamWith(const Scene& scene, const std::string& sceneName) {
  for (const Ref<SceneLoadUnload>& seam : scene.FindAll<SceneLoadUnload>()) {
    for (const SceneLoadUnload::TriggerAction& action : seam->actions) {
      if (action.sceneName == sceneName) return true;
    }
  }
  return false;
}

/// By a merge or an action.
bool LoadsByScript(const Scene& scene, const std::string& sceneName) {
  return std::ranges::any_of(scene.FindAll<GameAction>(), [&](const Ref<GameAction>& action) {
    const Field* field = action->type->FindField("sceneName");
    return field && field->type == &ValueTypeOf<SceneName>() && !action.As<SceneChangeLevel>() &&
           *static_cast<const SceneName*>(field->In(action.Get())) == sceneName;
  });
}

const ContentSceneRule noDoorBeginsAStory([](const Scene& scene, ContentReport& report) {
  const Ref<LevelInfoResources> catalogue = Assets::Find<LevelInfoResources>(catalogueName);
  if (!catalogue || !catalogue->FindLevel(scene.name)) return;
  const std::string next = catalogue->GetNextLevelName(scene);
  if (next.empty() || HasSeamWith(scene, next) || LoadsByScript(scene, next)) return;
  for (const Ref<SceneChangeLevel>& door : scene.FindAll<SceneChangeLevel>()) {
    if (door->sceneName != next) continue;
    report.AddFor(*door,
                  "a door cannot begin the story of " + next + ": add that level before this story ends",
                  "sceneName");
  }
});

/// The last step of a level begins the story of the next one, and that level unloads this one.
const ContentSceneRule onlyNeighboursMeet([](const Scene& scene, ContentReport& report) {
  const Ref<LevelInfoResources> catalogue = Assets::Find<LevelInfoResources>(catalogueName);
  if (!catalogue || !catalogue->FindLevel(scene.name)) return;
  const std::string before = catalogue->GetPreviousLevelName(scene),
                    next = catalogue->GetNextLevelName(scene);
  const auto check = [&](const Component& owner, const std::string& other, const char* field) {
    if (other == before || other == next || other == scene.name || !catalogue->FindLevel(other)) return;
    report.AddFor(
        owner,
        Quote(other) + " is not beside this level in the story: content/levels.LevelInfoResources has " +
            (before.empty() ? "" : before + " before it") + (before.empty() || next.empty() ? "" : " and ") +
            (next.empty() ? "" : next + " behind it"),
        field);
  };
  for (const Ref<SceneLoadUnload>& seam : scene.FindAll<SceneLoadUnload>()) {
    for (const SceneLoadUnload::TriggerAction& action : seam->actions)
      check(*seam, action.sceneName, "actions");
  }
  for (const Ref<EventAction_SceneLoadUnload>& action : scene.FindAll<EventAction_SceneLoadUnload>()) {
    using Type = EventAction_SceneLoadUnload::ActionType;
    if (action->actionType == Type::AdditiveLoad || action->actionType == Type::Unload)
      check(*action, action->sceneName, "sceneName");
  }
});

const ContentSceneRule checkPointsLieInAreas([](const Scene& scene, ContentReport& report) {
  if (scene.FindAll<LevelAreaManager>().empty()) return;
  for (const Ref<CheckPoint>& checkPoint : scene.FindAll<CheckPoint>()) {
    const Transform* above = checkPoint->transform;
    while (above && !above->object->GetComponent<LevelArea>()) above = above->Parent();
    if (!above)
      report.AddFor(*checkPoint, "it lies below no LevelArea, so Continue does not know where to start");
  }
});

/// All that is solid, and what the story moves also where that comes to rest.
std::vector<Rect> SolidBoxesOf(const Scene& scene) {
  std::vector<Rect> boxes;
  const auto add = [&](const std::vector<Ref<Collider2D>>& colliders, Vector2 way) {
    for (const Ref<Collider2D>& collider : colliders) {
      const Rect box = collider->Bounds();
      if (!collider->isTrigger) boxes.push_back({box.min + way, box.max + way});
    }
  };
  const auto addMoved = [&](const Transform& moved, Vector3 target) {
    add(moved.object->GetComponentsInChildren<Collider2D>(true), target - moved.Position());
  };
  add(scene.FindAll<Collider2D>(), {});
  for (const Ref<MovingBridge>& bridge : scene.FindAll<MovingBridge>()) {
    if (bridge->endPos) addMoved(*bridge->transform, bridge->endPos->Position());
  }
  using Move = EventAction_MoveObjectToPosition;
  for (const Ref<Move>& move : scene.FindAll<Move>()) {
    if (!move->otherObject) continue;
    const Ref<Transform> target = move->targetPosition;
    addMoved(*move->otherObject, target ? target->Position() : move->transform->ToWorld(move->targetPos));
  }
  return boxes;
}

/// Without it, only a door leads from one place to the other: into a room elsewhere on the map.
bool HasGroundBetween(std::vector<Rect> ground, float from, float to) {
  constexpr float widestGap = 10;
  std::ranges::sort(ground, {}, [](const Rect& box) { return box.min.x; });
  float reached = std::min(from, to);
  for (const Rect& box : ground) {
    if (box.min.x <= reached + widestGap) reached = std::max(reached, box.max.x);
  }
  return reached >= std::max(from, to);
}

/// Brings a neighbour when she walks through it to the right, or to the left.
struct SeamBox {
  Rect box;
  bool toRight;
  std::string neighbour;

  bool LiesBehind(Vector2 place) const {
    const bool isPassed = toRight ? place.x > box.max.x : place.x < box.min.x;
    return isPassed && box.min.y <= place.y && place.y <= box.max.y;
  }
  bool DoesTheSameAs(const SeamBox& other) const { return neighbour == other.neighbour; }
};

std::vector<SeamBox> SeamBoxesOf(const Scene& scene) {
  using Seam = SceneLoadUnload;
  std::vector<SeamBox> boxes;
  for (const Ref<Seam>& seam : scene.FindAll<Seam>()) {
    const Ref<Collider2D> collider = seam->GetComponent<Collider2D>();
    for (const Seam::TriggerAction& action : seam->actions) {
      if (!collider || action.loadingAction != Seam::LoadingAction::LoadAdditive) continue;
      const bool toRight = action.triggerType == Seam::TriggerType::EnterFromLeft ||
                           action.triggerType == Seam::TriggerType::ExitToRight;
      boxes.push_back({collider->Bounds(), toRight, action.sceneName});
    }
  }
  return boxes;
}

/// Continue loads only the checkpoint's own level, and she has not come through the box that brings the next one.
const ContentSceneRule noCheckPointLiesInASeam([](const Scene& scene, ContentReport& report) {
  const std::vector<SeamBox> boxes = SeamBoxesOf(scene);
  const std::vector<Rect> ground = SolidBoxesOf(scene);
  for (const Ref<CheckPoint>& checkPoint : scene.FindAll<CheckPoint>()) {
    const Vector2 place = checkPoint->transform->Position();
    for (const SeamBox& passed : boxes) {
      const auto comesLater = [&](const SeamBox& other) {
        return other.DoesTheSameAs(passed) && !other.LiesBehind(place);
      };
      if (!passed.LiesBehind(place) || std::ranges::any_of(boxes, comesLater)) continue;
      if (LoadsByScript(scene, passed.neighbour)) continue;
      if (!HasGroundBetween(ground, passed.box.Center().x, place.x)) continue;
      report.AddFor(*checkPoint,
                    "it lies in the seam: Continue would begin here without " + passed.neighbour);
    }
  }
});

/// Continue puts her at the checkpoint's own place.
const ContentSceneRule checkPointsStandOnGround([](const Scene& scene, ContentReport& report) {
  constexpr float farthestFall = 1;
  const std::vector<Rect> ground = SolidBoxesOf(scene);
  if (ground.empty()) return;  // another scene has it
  for (const Ref<CheckPoint>& checkPoint : scene.FindAll<CheckPoint>()) {
    const Vector2 place = checkPoint->transform->Position();
    const bool hasGround = std::ranges::any_of(ground, [&](const Rect& box) {
      return box.min.x <= place.x && place.x <= box.max.x && box.min.y <= place.y &&
             place.y - farthestFall <= box.max.y;
    });
    if (!hasGround) report.AddFor(*checkPoint, "it hangs in the air: Continue would let her fall from there");
  }
});

// --- What comes along from the level before

bool OutlivesItsScene(const SceneObject& root) {
  const Ref<PlayerBehaviour> player = root.GetComponent<PlayerBehaviour>();
  return (player && !player->isClone) || root.GetComponent<Manager>() ||
         root.GetComponentInChildren<CameraInGame>(true);
}

const ContentSceneRule nothingRefersToACopy([](const Scene& scene, ContentReport& report) {
  if (Scenes::BuildIndex(scene.name) < 0) return;
  for (const Ref<Component>& owner : scene.FindAll<Component>()) {
    if (OutlivesItsScene(*owner->transform->Root().object)) continue;
    EachReferredObject(*owner, [&](const Field& field, SceneObject& target) {
      const SceneObject& root = *target.GetTransform().Root().object;
      if (root.GetScene() != &scene || !OutlivesItsScene(root)) return;
      report.AddFor(*owner,
                    Quote("/" + target.Path()) +
                        " is gone when the player comes from another scene, which brings " + "its own " +
                        root.name,
                    field.name);
    });
  }
});

// --- Boxes

/// Triggers are told to the components beside a collider, and beside its body.
bool FeelsTriggers(const Component& self) {
  const auto colliders = self.GetComponent<Rigidbody2D>() ? self.GetComponentsInChildren<Collider2D>(true)
                                                          : self.object->GetComponents<Collider2D>();
  return std::ranges::any_of(colliders, [](const Ref<Collider2D>& collider) { return collider->isTrigger; });
}

bool IsRecordedByTheStory(const CheckPoint& self) {
  return std::ranges::any_of(
      self.object->GetScene()->FindAll<ProgressionEvent>(),
      [&](const Ref<ProgressionEvent>& step) { return step->checkPoint.Get() == &self; });
}

const ContentRule<Interactable> canBeEntered([](const Interactable& self, ContentReport& report) {
  const auto* checkPoint = dynamic_cast<const CheckPoint*>(&self);
  if ((!self.isTrigger && !checkPoint) || FeelsTriggers(self)) return;
  if (self.GetComponent<Collider2D>()) return report.Add("its collider is a wall without isTrigger=true");
  if (report.IsInScene() && !(checkPoint && IsRecordedByTheStory(*checkPoint)))
    report.Add("nobody can walk into it: " + Quote(self.object->name) + " has no collider");
});

/// She looks for what she can use on these layers; everything else of its kind is used by scripts.
const ContentSceneRule canBeUsed([](const Scene& scene, ContentReport& report) {
  std::set<const SceneObject*> referred;
  for (const Ref<Component>& owner : scene.FindAll<Component>()) {
    EachReferredObject(*owner, [&](const Field&, SceneObject& target) { referred.insert(&target); });
  }
  const LayerMask reached = LayerMask::Of({"InteractableArea", "InteractableTrigger"});
  for (const Ref<Interactable>& usable : scene.FindAll<Interactable>()) {
    if (usable->isTrigger || usable.As<CheckPoint>()) continue;
    const bool hasBox = bool(usable->GetComponent<Collider2D>());
    if (hasBox && reached.Contains(usable->object->Layer())) continue;
    if (!hasBox && referred.contains(usable->object)) continue;
    if (usable.As<PlayingEvent>()) {
      report.AddFor(
          *usable,
          "nothing starts it: it needs an action that does or, if it is a talk, with by=use or by=trigger");
      continue;
    }
    report.AddFor(*usable, std::string("she cannot reach it: it needs ") +
                               (hasBox ? "" : "a trigger box and ") +
                               "the layer InteractableArea to be used by a button, or isTrigger=true to be "
                               "walked into");
  }
});

// --- Names that the save knows

/// Reports each component whose name an earlier one has.
template <class T, class NameOf>
void NeedUnique(const Scene& scene, ContentReport& report, const std::string& what, const char* field,
                NameOf nameOf) {
  std::map<std::string, Ref<T>> firsts;
  for (const Ref<T>& one : scene.FindAll<T>()) {
    const std::string name = nameOf(*one);
    if (name.empty() || firsts.emplace(name, one).second) continue;
    report.AddFor(*one,
                  "the save cannot tell it from " + firsts[name]->object->Path() + ": both have the " + what +
                      " " + Quote(name),
                  field);
  }
}

const ContentSceneRule savedNamesAreUnique([](const Scene& scene, ContentReport& report) {
  const auto objectName = [](const Component& one) { return one.object->name; };
  NeedUnique<CheckPoint>(scene, report, "name", "", objectName);
  NeedUnique<ProgressionEvent>(scene, report, "name", "", objectName);
  NeedUnique<SerializableBehaviour>(scene, report, "guid", "guid", [](const SerializableBehaviour& one) {
    return one.ShouldSerializeData() ? one.EffectiveGuid() : "";
  });
});

}  // namespace

}  // namespace VesperinYsra
