#pragma once

#include "engine/animation/Animator.h"
#include "engine/input/TestDevices.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "game/player/PlayerBehaviour.h"
#include "game/player/states/PlayerStateFalling.h"
#include "game/player/states/PlayerStateGrounded.h"
#include "game/services/input/InputManager.h"
#include "game/traversal/stairs/PlayerStateOnSideStairs.h"
#include "tests/support/GameWorld.h"

/// Ysra as every level has her, on whatever ground a test builds, with a keyboard to steer her.
class PlayerWorld : public GameWorld {
 public:
  using State = VesperinYsra::Character::CharacterMovementState;
  VesperinYsra::PlayerBehaviour* ysra = nullptr;
  engine::TestDevices input;

  /// A box by its upper left corner.
  static engine::SceneObject& Block(float x, float top, float width, float height) {
    engine::SceneObject& block = engine::SceneObject::Create("Block");
    block.GetTransform().SetPosition(engine::Vector2{x + width / 2, top - height / 2});
    block.AddComponent<engine::BoxCollider2D>().size = {width, height};
    return block;
  }

  /// Puts her there and lets her come to rest.
  void Stand(float x, float y = 0) {
    using namespace engine;
    ysra = Copy(Template::Named("people/Ysra"), Vector3{x, y, 0})
               .GetComponent<VesperinYsra::PlayerBehaviour>()
               .Get();
    input.Use(TestDevices::Kind::Keyboard);
    Frames(30);
    EXPECT_TRUE(ysra->grounded);
    EXPECT_EQ(ysra->movementState, State::Idle);
  }

  float X() const { return ysra->transform->Position().x; }
  float Y() const { return ysra->transform->Position().y; }
  std::string Animation() const { return ysra->characterAnimator->StateName(); }
  float Speed() const { return ysra->rigidBody2D->velocity.Length(); }

  /// Frames until something holds; fails after so many seconds.
  template <class Condition>
  int Until(Condition holds, float seconds = 5) {
    for (int frame = 0; frame < seconds * 60; ++frame) {
      if (holds()) return frame;
      Frames();
    }
    ADD_FAILURE() << "not within " << seconds << " s; she is at " << X() << ", " << Y() << ", in state "
                  << int(ysra->movementState) << ", " << Animation();
    return -1;
  }

 protected:
  void AddManagers(engine::SceneObject& group) override { group.AddComponent<VesperinYsra::InputManager>(); }
};
