/*
 * Gives menu tests a game with an input manager, a keyboard and an engaged user, and builds menus
 * by hand instead of loading them. MakePage creates a page, AddLine fills it, AddPage hangs it
 * below another, and Press steers through the result.
 */
#pragma once

#include "engine/input/TestDevices.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Text.h"
#include "game/core/UserEngagement.h"
#include "game/frontend/framework/MainMenuView.h"
#include "game/services/input/InputManager.h"
#include "tests/support/GameWorld.h"

/// A player with a keyboard before menus that fade within a few frames.
class MenuWorld : public GameWorld {
 protected:
  using MainMenuView = VesperinYsra::MainMenuView;
  using MainMenuItem = VesperinYsra::MainMenuItem;

  engine::TestDevices input;

  // Called from within GameWorld::SetUp, so the input manager is there before the keyboard is
  // chosen.
  void AddManagers(engine::SceneObject& group) override { group.AddComponent<VesperinYsra::InputManager>(); }
  void SetUp() override {
    GameWorld::SetUp();
    input.Use(engine::TestDevices::Kind::Keyboard);
    VesperinYsra::UserEngagement::UserIsEngaged = true;
    Frames();
  }

  template <class Page = MainMenuView>
  Page& MakePage(const char* name) {
    engine::SceneObject& object = engine::SceneObject::Create(name);
    object.AddComponent<engine::RectTransform>();
    object.AddComponent<engine::CanvasGroup>().alpha = 0;
    Page& page = object.template AddComponent<Page>();
    // At 60 frames a second this fade lasts about three frames.
    page.fadeDuration = 0.05f;
    page.inputDelay = 0;
    return page;
  }
  template <class Item = MainMenuItem>
  Item& AddLine(MainMenuView& page, const char* name = "Line") {
    engine::SceneObject& object = engine::SceneObject::Create(name, page.transform);
    object.AddComponent<engine::RectTransform>();
    Item& item = object.template AddComponent<Item>();
    page.options.push_back(&item);
    return item;
  }
  void AddPage(MainMenuView& parent, MainMenuView& page) {
    // The link goes both ways: the parent lists the page among its options, and the page knows its
    // parent. Options stand in the order of the calls to AddLine and AddPage.
    parent.options.push_back(&page);
    page.parentMenuView = &parent;
  }

  void Press(const char* action) {
    input.Press(action);
    Frames(2);
  }
};
