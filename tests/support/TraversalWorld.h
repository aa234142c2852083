/*
 * Lets tests steer Ysra by gamepad over a fixed course, with the markers below Ways in a separate
 * scene that can be reloaded alone. SetUp loads the course, removes its own Ways and calls
 * RestoreWays to bring in the separate ones. A test then places her with StartAt, moves her with
 * Push or waits with Until, and reaches markers through Way. A wait that runs out reports her
 * place, state and animation.
 */
#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/input/TestDevices.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "game/player/PlayerBehaviour.h"
#include "game/scripting/EventAction.h"
#include "tests/support/World.h"

/// Ysra on the course of tests/content/scenes/Traversal.scene, with a gamepad. Its markers are a scene of
/// their own here.
class TraversalWorld : public World {
 public:
  using State = VesperinYsra::Character::CharacterMovementState;
  static constexpr const char* waysScene = "TraversalWays";

  VesperinYsra::PlayerBehaviour* ysra = nullptr;
  engine::TestDevices input;

  void SetUp() override {
    using namespace engine;
    World::SetUp();
    Folders::SetData(temporary.path);
    Content::LayOver("tests/content");
    Scenes::LoadNow("Traversal");
    // The course has a Ways object too. It goes before the separate scene comes, so that paths
    // beginning with Ways lead to the new markers.
    Destroy(SceneObject::FindByPath("Ways"));
    Frames();
    ysra = VesperinYsra::PlayerBehaviour::Instance.Get();
    input.Use(TestDevices::Kind::Gamepad);
    RestoreWays();
    Frames(30);
  }
  void TearDown() override {
    World::TearDown();
    engine::Content::Refresh();
  }

  /// As they were at first.
  void RestoreWays() {
    using engine::Scenes;
    // In SetUp nothing is loaded yet, so there is nothing to unload and the wait below ends at
    // once. Later calls wait until the old scene is gone before they load it anew, which undoes
    // what a test did to the markers.
    if (Scenes::Find(waysScene)) Scenes::Unload(waysScene);
    Until([] { return !Scenes::Find(waysScene); });
    Scenes::LoadNow(waysScene, engine::LoadMode::Add);
    Frames();
  }

  static engine::SceneObject& Way(const std::string& path) {
    return *engine::SceneObject::FindByPath("Ways/" + path);
  }
  template <class T>
  static T& Way(const std::string& path) {
    return *Way(path).GetComponent<T>();
  }

  /// Lets her stand at one of the places below Starts, facing right.
  void StartAt(const std::string& place) {
    // Input and movement are cleared before she is moved, so that neither carries her away from
    // the new place during the frames that follow.
    input.LetGoOfAll();
    ysra->ResetMovementToDefault();
    if (!ysra->facingRight) ysra->FlipCharacter();
    ysra->transform->SetPosition(
        engine::SceneObject::FindByPath("Starts/" + place)->GetTransform().Position());
    Frames(20);
  }

  /// An action that counts how often it is started.
  static engine::Ref<VesperinYsra::EventAction> Counting(int& count) {
    auto& action = Make<VesperinYsra::EventAction>();
    // The counter is held by reference, so it has to live as long as the action can still be
    // started.
    action.ActionIsActivated.Add(&action, [&count](VesperinYsra::GameAction&) { ++count; });
    return action;
  }

  engine::Vector3 Place() const { return ysra->transform->Position(); }
  std::string Animation() const { return ysra->characterAnimator->StateName(); }
  std::string Where() const {
    return std::to_string(Place().x) + ", " + std::to_string(Place().y) + " in state " +
           std::to_string(int(ysra->movementState)) + ", " + Animation();
  }

  void Until(const std::function<bool()>& holds, float seconds = 10) {
    // The default of 10 seconds makes 600 frames. The condition is asked again for the check
    // below, and a failure there does not end the test.
    for (int frame = 0; frame < seconds * 60 && !holds(); ++frame) Frames();
    EXPECT_TRUE(holds()) << "not within " << seconds << " s; she is at " << Where();
  }
  void Until(State state) {
    Until([&] { return ysra->movementState == state; });
  }
  /// Pushes the stick until something holds, and lets go of it.
  template <class Goal>
  void Push(const char* axis, float value, Goal goal) {
    input.Push(axis, value);
    // Takes a condition or a movement state, by the matching Until. Since a timeout does not leave
    // this function, the stick is let go in that case too.
    Until(goal);
    input.LetGo(axis);
  }
};
