#pragma once

#include "engine/render/Renderer.h"
#include "engine/ui/RectTransform.h"

namespace engine {

/// The root of an interface. Without a camera it lies on the screen, above everything that cameras draw. With
/// one, it fills that camera's view, and is sorted among its sprites by sorting layer and order.
///
/// Its rectangle has at least the reference size in both directions and the shape of the screen, so that what
/// fits into the reference size fits on every screen. Later siblings cover earlier ones.
///
/// A canvas below another one is laid out by that one and only sorts and hides its part apart.
class Canvas : public Renderer {
 public:
  Ref<Camera> camera;
  float distance = 10;     ///< before the camera
  bool isInWorld = false;  ///< it stays where it is and keeps its size, for every camera to see
  Vector2 referenceSize{1920, 1080};

  /// Pixels of the screen for one unit.
  float Scale();

  /// Lays out everything in it and places it in the world.
  /// Happens by itself before every drawing, also by hand.
  void Settle();

  /// The topmost part under a point of the screen, over all canvases; none where no part catches touches.
  static Ref<RectTransform> PartUnder(Vector2 screen);

  Bounds GetBounds() const override;
  void Draw(DrawList& list, const Camera& camera) override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  /// The one that lays this one out: itself, or one above.
  Canvas& Root();
  bool IsOnScreen() { return !Root().camera && !Root().isInWorld; }
  void PlaceOnScreen();
  void Paint(DrawList& list, const Camera* seenBy);
  static void PaintScreen(class RenderTexture& picture);
  /// Back to front.
  static std::vector<Canvas*> InOrder();

  float scale = 1;
  uint64_t settledInLook = 0;  ///< AllRenderers::lookNumber
};

/// Makes everything below its object more or less opaque, and decides whether it can be touched. What is
/// fully transparent cannot.
class CanvasGroup : public Component {
 public:
  float alpha = 1;
  bool interactable = true;   ///< otherwise the controls below do nothing and show it
  bool blocksTouches = true;  ///< otherwise touches reach what lies behind
};

}  // namespace engine
