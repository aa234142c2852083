#pragma once

#include "engine/object/TypeTable.h"
#include "engine/render/Texture.h"

namespace engine {

class OcclusionGrid;
class Renderer;
struct View;

/// What can be seen from a place.
struct Sight {
  Vector3 eye, right, up, forward;
  float wide = 1, high = 1;  ///< half the size of what is seen, at distance 1 or, without perspective, at any
  float nearest = 0, farthest = 1;
  bool isOrthographic = false;

  bool Sees(const Bounds& bounds) const;
};

/// Shows the scene from its place, looking along its z axis. All enabled cameras draw in each frame, the
/// lowest `depth` first; any camera can be drawn by hand as well, also from inside another's callbacks.
///
/// Components beside it are told before and after it draws and can work on its picture, in their order
/// (OnPicture).
class Camera : public Component {
 public:
  enum class Clearing : uint8_t { Color, Nothing };

  float depth = 0;
  Clearing clearing = Clearing::Color;
  Color background{0, 0, 0, 1};
  LayerMask layers = LayerMask::All();
  bool isOrthographic = false;
  float orthographicSize = 5;  ///< half the height that it shows
  float fieldOfView = 60;      ///< vertical, in degrees
  float nearPlane = 0.3f, farPlane = 2000;
  Rect area{{0, 0}, {1, 1}};   ///< the part of its target that it fills
  Ref<RenderTexture> target;   ///< the screen's picture where there is none
  bool secondVariant = false;  ///< draws every material in its second variant
  /// What lies out of focus is drawn from smaller mip maps. DepthOfField sets it.
  struct Focus {
    float distance = 0;
    float sharpDepth = 0;  ///< to either side of it
    float softening = 0;   ///< by the unit beyond that; 1 is as soft as it gets
    bool softensNear = true;
    float blur = 0;  ///< of the softest, as a part of the picture's height
  } focus;
  /// Leaves out the clear and the hidden parts of large sprites. The picture is the same without.
  bool cutsSprites = true;

  /// The first active one whose object has the tag "MainCamera".
  static Ref<Camera> Main();
  /// By depth.
  static std::vector<Ref<Camera>> AllEnabled();

  /// Width by height. That of its pixels, unless one is set; 0 sets it free again.
  float Aspect() const;
  void SetAspect(float aspect) { ownAspect = aspect; }
  int PixelWidth() const;
  int PixelHeight() const;

  /// Viewport places run from (0, 0) in the lower left corner to (1, 1), screen places in pixels of the
  /// target. Their z is the distance from the camera along its view.
  Vector3 WorldToViewport(Vector3 world) const;
  Vector3 ViewportToWorld(Vector3 viewport) const;
  Vector3 WorldToScreen(Vector3 world) const;
  Vector3 ScreenToWorld(Vector3 screen) const;
  /// The size of what it shows at a distance.
  Vector2 ViewSize(float distance) const;
  Sight GetSight() const;

  /// Draws now, into its target. Works on inactive cameras too.
  void Draw();

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend struct AllRenderers;
  /// A renderer in the order of drawing. Both lists keep their memory from frame to frame.
  struct Item {
    uint64_t key;
    Renderer* renderer;
  };
  static void Sort(std::vector<Item>& items, std::vector<Item>& other);
  RenderTexture& Target() const;
  Rect PixelArea() const;
  View GetView(float pixelHeight) const;
  /// Finds what it sees, and tells those components beside it and beside itself.
  void TellOfDrawing();
  void DrawPicture();
  void DrawInto(RenderTexture& picture, const Rect& pixels);
  void ApplyEffects(RenderTexture& picture);

  float ownAspect = 0;
  std::vector<Ref<Renderer>> seen;
  std::vector<Item> items, sorted;
  std::vector<bool> isCut;  ///< for each item
  bool isDrawing = false;
  int numberInFrame = -1;  ///< between the decision who sees what and its drawing
  std::shared_ptr<OcclusionGrid> grid;
};

}  // namespace engine
