/*
 * Keeps a tree of transforms and works out world places from local ones. Setters write a local
 * value and call Changed, which marks the cached matrix stale, tells the watchers and goes down
 * through ParentChanged; World() rebuilds the matrix only when somebody asks. The count of
 * watchers in each branch lets that walk skip branches that are already stale and have nobody to
 * tell. SetParent relinks the tree and then settles the scene and activity of the moved object.
 */
#include "engine/object/Transform.h"

#include "engine/object/SceneObject.h"
#include "engine/object/internal/Lifecycle.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

// A flattened axis has no inverse; 0 in its place keeps infinities out of ToLocal and SetParent.
float Inverse(float value) { return value != 0 ? 1 / value : 0; }

/// A turn as it looks through a mirror on the axes whose scale is negative.
Quaternion Mirrored(const Quaternion& q, Vector3 scale) {
  // Scale (-2, 1, 1) gives the signs -1, 1, 1: q.x stays while q.y and q.z flip, so 30 degrees
  // about z become -30. With signs of 1 and -1, mirroring twice gives the old turn back, on which
  // SetRotation relies.
  float x = Sign(scale.x), y = Sign(scale.y), z = Sign(scale.z);
  return {q.x * y * z, q.y * x * z, q.z * x * y, q.w};
}

}  // namespace

// Asking the parent first refreshes all stale levels above, so a current matrix means that those
// above it are current too. The early returns in Changed and ParentChanged depend on this.
const Matrix& Transform::World() const {
  if (!worldIsCurrent) {
    world = Matrix::Placed(localPosition, localRotation, localScale);
    if (parent) world = parent->World() * world;
    worldIsCurrent = true;
  }
  return world;
}

Vector3 Transform::ToLocal(Vector3 worldPoint) const {
  // Level by level: what a scale of 0 has flattened stays a number.
  const Vector3 point = (parent ? parent->ToLocal(worldPoint) : worldPoint) - localPosition;
  return Scaled(localRotation.Inverse() * point,
                {Inverse(localScale.x), Inverse(localScale.y), Inverse(localScale.z)});
}

// Climbs to the root; each level first mirrors what has been gathered below it, then adds its own
// turn. The world matrix is no source for this, since it mixes turn and scale.
Quaternion Transform::Rotation() const {
  Quaternion rotation = localRotation;
  for (const Transform* above = parent; above; above = above->parent) {
    rotation = above->localRotation * Mirrored(rotation, above->localScale);
  }
  return rotation;
}

// Multiplies axis by axis and leaves out the turns between levels.
Vector3 Transform::WorldScale() const {
  Vector3 scale = localScale;
  for (const Transform* above = parent; above; above = above->parent)
    scale = Scaled(scale, above->localScale);
  return scale;
}

void Transform::SetPosition(Vector3 position) {
  SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

void Transform::SetLocalPosition(Vector3 position) {
  uint8_t changes = 0;
  if (position.x != localPosition.x || position.y != localPosition.y) changes |= TransformWatcher::PositionXY;
  if (position.z != localPosition.z) changes |= TransformWatcher::PositionZ;
  localPosition = position;
  // Writing the place where it is already still cancels a requested move.
  Changed(changes ? changes : uint8_t(TransformWatcher::PositionXY));
}

void Transform::SetRotation(const Quaternion& rotation) {
  Quaternion local = rotation;
  if (parent) {
    std::vector<const Transform*> above;
    for (const Transform* at = parent; at; at = at->parent) above.push_back(at);
    // Undoes Rotation() step by step, so it runs in the opposite order: from the root down, and at
    // each level the turn comes off before the mirroring.
    for (size_t i = above.size(); i-- > 0;) {
      local = Mirrored(above[i]->localRotation.Inverse() * local, above[i]->localScale);
    }
  }
  SetLocalRotation(local);
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
  if (rotation == localRotation) return;
  localRotation = rotation.Normalized();
  Changed(TransformWatcher::Turned);
}

void Transform::SetLocalScale(Vector3 scale) {
  if (scale == localScale) return;
  localScale = scale;
  Changed(TransformWatcher::Scaled);
}

void Transform::Changed(uint8_t changes) {
  // Taken before Notify, because a watcher that reads World() makes the matrix current again.
  bool wasCurrent = worldIsCurrent;
  worldIsCurrent = false;
  if (!watchers.empty()) Notify(changes);
  // Below a transform whose matrix is stale, all are stale; only watchers must hear of it again.
  if (!wasCurrent && watchersHereAndBelow == int(watchers.size())) return;
  const uint8_t below = TransformWatcher::ParentMoved | (changes & TransformWatcher::Reparented);
  for (Transform* child : children) child->ParentChanged(below);
}

// A stale matrix with no watcher here or below means that the whole branch is stale already, and
// the walk can end.
void Transform::ParentChanged(uint8_t changes) {
  if (!worldIsCurrent && watchersHereAndBelow == 0) return;
  worldIsCurrent = false;
  if (!watchers.empty()) Notify(changes);
  for (Transform* child : children) child->ParentChanged(changes);
}

void Transform::Notify(uint8_t changes) {
  // By index, with the size read anew each time, so a watcher added during the round does not
  // break the loop and is told as well.
  for (size_t i = 0; i < watchers.size(); ++i) watchers[i]->OnTransformChanged(*this, changes);
}

void Transform::AddWatcher(TransformWatcher& watcher) {
  watchers.push_back(&watcher);
  CountWatchers(1);
}

void Transform::RemoveWatcher(TransformWatcher& watcher) {
  if (std::erase(watchers, &watcher) > 0) CountWatchers(-1);
}

// Each transform counts the watchers of its whole branch, so a change here is carried up to the
// root.
void Transform::CountWatchers(int change) {
  for (Transform* at = this; at; at = at->parent) at->watchersHereAndBelow += change;
}

// No parent makes the object a root of the scene it is in. IsBelow also holds for the object
// itself, so it cannot become its own parent either.
void Transform::SetParent(Transform* newParent, bool keepPlace) {
  if (newParent == parent) return;
  if (newParent && newParent->IsBelow(*this)) {
    throw std::logic_error("an object cannot be moved below itself: " + object->Path());
  }
  // Read while the old parents are still linked, since all three depend on them.
  const Vector3 position = Position(), scale = WorldScale();
  const Quaternion rotation = Rotation();

  ++Lifecycle::arrangement;
  // The count of the whole branch leaves the old line of parents here and joins the new one after
  // relinking.
  for (Transform* at = parent; at; at = at->parent) at->watchersHereAndBelow -= watchersHereAndBelow;
  if (parent) {
    std::erase(parent->children, this);
  } else {
    std::erase(object->scene->roots, object);
  }
  parent = newParent;
  Scene* scene = newParent ? newParent->object->scene : object->scene;
  if (newParent) {
    newParent->children.push_back(this);
  } else {
    scene->roots.push_back(object);
  }
  for (Transform* at = parent; at; at = at->parent) at->watchersHereAndBelow += watchersHereAndBelow;
  if (scene != object->scene) {
    auto enter = [scene](auto& self, Transform& at) -> void {
      at.object->scene = scene;
      for (Transform* child : at.children) self(self, *child);
    };
    enter(enter, *this);
  }

  worldIsCurrent = true;  // so that everything below hears of the change
  if (keepPlace) {
    Vector3 above = parent ? parent->WorldScale() : Vector3{1, 1, 1};
    // A world scale of 2 below a parent of scale 4 gives a local 0.5; below a parent of scale 0 it
    // gives 0.
    localScale = {scale.x * Inverse(above.x), scale.y * Inverse(above.y), scale.z * Inverse(above.z)};
    localPosition = parent ? parent->ToLocal(position) : position;
    worldIsCurrent = true;
    SetRotation(rotation);
    // SetRotation may have left the matrix stale, and then the last Changed could stop before it
    // reaches the children.
    worldIsCurrent = true;
  }
  Changed(TransformWatcher::Reparented);

  // An object marked as destroyed is taken back when it becomes a root or its new parent is not
  // destroyed. It then goes through BringToLife even if it still counts as active.
  const bool isRestored = object->destroyed && !(parent && parent->object->destroyed);
  if (isRestored) Lifecycle::UndoDestruction(*object);
  bool shouldBeActive = object->activeSelf && (!parent || parent->object->active);
  if (object->active && !shouldBeActive) {
    Lifecycle::Deactivate(*object);
  } else if ((!object->active || isRestored) && shouldBeActive && scene->isLoaded) {
    Lifecycle::BringToLife({&const_cast<SceneObject* const&>(object), 1});
  }
}

Transform& Transform::Root() {
  Transform* root = this;
  while (root->parent) root = root->parent;
  return *root;
}

bool Transform::IsBelow(const Transform& other) const {
  for (const Transform* at = this; at; at = at->parent) {
    if (at == &other) return true;
  }
  return false;
}

// Siblings may share a name: for "A/B", if the first A has no B, the next A is tried. ".." climbs
// one level and gives null at a root.
Transform* Transform::Find(std::string_view path) const {
  size_t slash = path.find('/');
  std::string_view first = path.substr(0, slash);
  if (first == "..") {
    return !parent || slash == path.npos ? parent : parent->Find(path.substr(slash + 1));
  }
  for (Transform* child : children) {
    if (child->object->name != first) continue;
    if (slash == path.npos) return child;
    if (Transform* found = child->Find(path.substr(slash + 1))) return found;
  }
  return nullptr;
}

size_t Transform::SiblingIndex() const {
  if (parent)
    return size_t(std::find(parent->children.begin(), parent->children.end(), this) -
                  parent->children.begin());
  const auto& roots = object->scene->Roots();
  return size_t(std::find(roots.begin(), roots.end(), object) - roots.begin());
}

void Transform::SetSiblingIndex(size_t index) {
  ++Lifecycle::arrangement;
  auto place = [index](auto& list, auto* member) {
    std::erase(list, member);
    // The limit is the size after removal: among three siblings, size_t(-1) becomes 2, the last
    // place. Watchers are not told of a new order.
    list.insert(list.begin() + ptrdiff_t(std::min(index, list.size())), member);
  };
  if (parent) {
    place(parent->children, this);
  } else {
    place(object->scene->roots, object);
  }
}

}  // namespace engine
