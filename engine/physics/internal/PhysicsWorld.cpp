/*
 * Keeps the lists of colliders, bodies and joints that are switched on, and the pieces of the
 * colliders in a search tree. A change does not touch the tree at once: it puts the collider on
 * the stale list, and Refresh rebuilds its pieces later. Step compares plain fields, refreshes,
 * solves, refreshes again and searches for triggers; handlers are called afterwards, by Report and
 * FinishFrame, each at its own stage of the frame. The lists hold bare pointers, so a member must
 * be removed before it is destroyed.
 */
#include "engine/physics/internal/PhysicsWorld.h"

#include "engine/physics/PhysicsStep.h"
#include "engine/time/FrameLoop.h"
#include "engine/time/Time.h"

namespace engine {
namespace {

/// Solid colliders and triggers have a bit for each layer of their own,
/// so that a search can leave out either.
uint64_t MaskOf(const Collider2D& collider) {
  // A solid collider on layer 3 gets bit 3, a trigger on the same layer bit 35.
  return uint64_t(1) << (unsigned(collider.object->Layer()) % 32 + (collider.isTrigger ? 32 : 0));
}

// Fills the gap with the last member, which is quick but changes the order of the list. The place
// is set to -1 at the end, because the member may itself be the last one.
template <class T>
void TakeOut(std::vector<T*>& list, T& member, int32_t& place, int32_t T::*field) {
  list[size_t(place)] = list.back();
  list[size_t(place)]->*field = place;
  list.pop_back();
  place = -1;
}

const AtStage solve(Stage::PhysicsSolve, [] {
  if (PhysicsStep::runsSolver) PhysicsWorld::Get().Step(Time::PhysicsStep());
});
const AtStage report(Stage::PhysicsCallbacks, [] { PhysicsWorld::Get().Report(); });
const AtStage finishFrame(Stage::EndOfFrame, [] { PhysicsWorld::Get().FinishFrame(); });
const AtStage reset(Stage::Reset, [] { PhysicsWorld::Get().Reset(); });

}  // namespace

PhysicsWorld& PhysicsWorld::Get() {
  // Never destroyed: the last objects of the process may go after it would.
  static PhysicsWorld& world = *new PhysicsWorld;
  return world;
}

void PhysicsWorld::Add(Collider2D& collider) {
  collider.place = int32_t(colliders.size());
  colliders.push_back(&collider);
  // The body is looked up, and the pieces enter the tree, at the next Refresh.
  collider.bodyIsKnown = false;
  MarkStale(collider);
}

void PhysicsWorld::Remove(Collider2D& collider) {
  // A place of -1 means not in the list, so removing twice does no harm.
  if (collider.place < 0) return;
  EndContactsOf(collider);
  RemovePieces(collider);
  ForgetSolid(collider);
  // Both lists hold bare pointers and would keep one to a collider that is gone. The flags spare
  // the search when it is in neither.
  if (collider.isStale) std::erase(stale, &collider);
  if (collider.needsSolver) std::erase(unsolved, &collider);
  collider.isStale = collider.needsSolver = false;
  TakeOut(colliders, collider, collider.place, &Collider2D::place);
  collider.bodyIsKnown = false;  // nobody tells it of changes above from now on
}

void PhysicsWorld::MarkStale(Collider2D& collider) {
  if (collider.isStale) return;
  collider.isStale = true;
  stale.push_back(&collider);
}

void PhysicsWorld::MarkBodyUnknown(Collider2D& collider) {
  collider.bodyIsKnown = false;
  MarkStale(collider);
}

void PhysicsWorld::Add(Rigidbody2D& body) {
  body.place = int32_t(bodies.size());
  bodies.push_back(&body);
  body.isMoved = true;
  body.carrierIsKnown = false;
  // NoticeWrittenFields should see only what is written from now on.
  body.wasInWorld = body.simulated;
  MarkBelow(body);
}

void PhysicsWorld::Remove(Rigidbody2D& body) {
  if (body.place < 0) return;
  ForgetBody(body);
  TakeOut(bodies, body, body.place, &Rigidbody2D::place);
  MarkBelow(body);
  ForgetRequests(body);
}

void PhysicsWorld::ForgetRequests(Rigidbody2D& body) {
  body.hasTarget = false;
  body.shift = body.steadyForce = {};
  body.steadyTorque = body.pushedTorque = 0;
}

/// The colliders and bodies below may belong to this body from now on, or no longer.
void PhysicsWorld::MarkBelow(Rigidbody2D& body) {
  for (const Ref<Collider2D>& collider : body.GetComponentsInChildren<Collider2D>()) {
    // One that is not in the world is skipped: Add makes it look for its body anyway.
    if (collider->place >= 0) MarkBodyUnknown(*collider);
  }
  for (const Ref<Rigidbody2D>& below : body.GetComponentsInChildren<Rigidbody2D>())
    below->carrierIsKnown = false;
}

void PhysicsWorld::Add(HingeJoint2D& joint) {
  joint.place = int32_t(joints.size());
  joints.push_back(&joint);
}

void PhysicsWorld::Remove(HingeJoint2D& joint) {
  if (joint.place < 0) return;
  ForgetJoint(joint);
  TakeOut(joints, joint, joint.place, &HingeJoint2D::place);
}

void PhysicsWorld::RefreshStale() {
  for (size_t i = 0; i < stale.size(); ++i) {
    // The flag is cleared first and the size read anew each time, so a collider marked again
    // during its refresh is appended and handled in this same loop.
    stale[i]->isStale = false;
    RefreshPieces(*stale[i]);
  }
  stale.clear();
}

void PhysicsWorld::RefreshPieces(Collider2D& collider) {
  if (!collider.bodyIsKnown) {
    const Ref<Rigidbody2D> body = collider.Body();
    // The solver has to let go of it while collider.body still names the old body.
    if (!(body == collider.body)) ForgetSolid(collider);
    collider.body = body;
    collider.bodyIsKnown = true;
  }
  if (!collider.needsSolver) {
    collider.needsSolver = true;
    unsolved.push_back(&collider);
  }
  const Rigidbody2D* body = collider.body.Get();
  // A body that is out of the world takes its colliders out of the tree, but they stay listed, so
  // they can return.
  if (body && !body->IsInWorld()) {
    RemovePieces(collider);
    return;
  }
  static std::vector<Hull> hulls;
  hulls.clear();
  collider.AddPieces(Placement2D(*collider.transform), hulls);
  collider.shapeMark = collider.ShapeMark();
  const uint64_t mask = MaskOf(collider);
  // Another number of pieces means starting over. With the same number, each piece keeps its index
  // and its box is only moved.
  if (hulls.size() != collider.pieces.size()) RemovePieces(collider);
  const bool isNew = collider.pieces.empty();
  for (size_t i = 0; i < hulls.size(); ++i) {
    if (isNew) {
      int index = int(pieces.size());
      if (freePieces.empty()) {
        pieces.emplace_back();
      } else {
        // Slots given up by RemovePieces are used again before the vector grows.
        index = freePieces.back();
        freePieces.pop_back();
      }
      pieces[size_t(index)] = {hulls[i], &collider, tree.Insert(hulls[i].Bounds(), mask, index)};
      collider.pieces.push_back(index);
    } else {
      Piece& piece = pieces[size_t(collider.pieces[i])];
      piece.hull = hulls[i];
      tree.Move(piece.box, hulls[i].Bounds());
      if (mask != collider.mask) tree.SetMask(piece.box, mask);
    }
  }
  // A new layer or a switch between solid and trigger changes whom it may meet, so existing
  // contacts need another look.
  if (mask != collider.mask) {
    collider.mask = mask;
    MarkForFilter(collider);
  }
}

void PhysicsWorld::RemovePieces(Collider2D& collider) {
  for (const int index : collider.pieces) {
    tree.Remove(pieces[size_t(index)].box);
    // The slot is emptied, not erased: erasing would shift the indexes that other colliders and
    // the tree hold.
    pieces[size_t(index)].collider = nullptr;
    freePieces.push_back(index);
  }
  collider.pieces.clear();
}

/// Fields are plain: what was written to them shows by comparing.
void PhysicsWorld::NoticeWrittenFields() {
  for (Rigidbody2D* body : bodies) {
    if (body->wasInWorld == body->simulated) continue;
    body->wasInWorld = body->simulated;
    MarkBelow(*body);
  }
  for (Collider2D* collider : colliders) {
    // It will be refreshed anyway, so comparing would tell nothing new.
    if (collider->isStale) continue;
    if (collider->ShapeMark() != collider->shapeMark || MaskOf(*collider) != collider->mask)
      MarkStale(*collider);
  }
}

void PhysicsWorld::SetIgnored(Collider2D& a, Collider2D& b, bool ignore) {
  if (&a == &b || IsIgnored(a, b) == ignore) return;
  if (ignore) {
    // Kept on both sides, so IsIgnored need ask only one and ForgetIgnored can find every partner.
    a.ignored.insert(&b);
    b.ignored.insert(&a);
  } else {
    a.ignored.erase(&b);
    b.ignored.erase(&a);
  }
  // One of two is enough; that of a moving body has fewer neighbours to look at again.
  MarkForFilter(a.body && a.body->IsDynamic() ? a : b);
}

void PhysicsWorld::ForgetIgnored(Collider2D& collider) {
  for (Collider2D* other : collider.ignored) {
    other->ignored.erase(&collider);
    MarkForFilter(*other);
  }
  // Cleared after the loop, since erasing from the set while walking it would break the walk.
  collider.ignored.clear();
}

void PhysicsWorld::Step(float seconds) {
  // Without time there is no step, and Report has nothing to compare.
  if (seconds <= 0) return;
  steppedThisFrame = true;
  isStepReported = false;
  NoticeWrittenFields();
  // The solver must start from the current transforms and shapes.
  Refresh();
  Solve(seconds);
  // The solver has moved things, and triggers are to be searched where they are now.
  Refresh();
  FindTriggers();
}

void PhysicsWorld::FinishFrame() {
  // A step has already compared the fields in this frame. Without one, a layer or shape that was
  // written would otherwise go unnoticed by queries.
  if (!steppedThisFrame) NoticeWrittenFields();
  steppedThisFrame = false;
  ReportEnds();
}

}  // namespace engine
