// Who touches whom: found after each step, compared with what was known, and told to the components.

#include "engine/object/Event.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/internal/PhysicsWorld.h"

namespace engine {

// A collider may sit on another object than its body; then the body's object is the answer.
SceneObject& Collision2D::OtherObject() const {
  const Ref<Rigidbody2D> body = other.Body();
  return body ? *body->object : *other.object;
}

// The lower order fills the upper half of the key, so the same two colliders give the same key
// whichever is named first. Orders 7 and 3 give a = 3, b = 7 and the key 3 * 2^32 + 7, either way
// round.
PhysicsWorld::ColliderPair PhysicsWorld::Between(Collider2D& a, Collider2D& b) {
  ColliderPair pair;
  const bool inOrder = a.order < b.order;
  pair.a = inOrder ? &a : &b;
  pair.b = inOrder ? &b : &a;
  pair.key = uint64_t(pair.a->order) << 32 | pair.b->order;
  return pair;
}

void PhysicsWorld::FindTriggers() {
  uint32_t meets[32];  // for each layer, those it meets
  for (int a = 0; a < 32; ++a) {
    meets[a] = 0;
    for (int b = 0; b < 32; ++b) meets[a] |= uint32_t(Layers::Meet(a, b)) << b;
  }
  foundTriggers.clear();
  for (Collider2D* collider : colliders) {
    const Rigidbody2D* body = collider->body.Get();
    // Two colliders that both lack a body or have a static one are never paired. One that does not
    // search can still be found by one that does.
    if (!body || body->bodyType == BodyType::Static) continue;
    // A trigger notices everything, a solid collider only triggers.
    const uint64_t others = meets[collider->object->Layer() % 32];
    // As in MaskOf, the lower 32 bits stand for solid colliders and the upper 32 for triggers.
    // Where layers 0 and 2 are met, others is 5: a trigger searches 5 << 32 | 5, a solid collider
    // only 5 << 32.
    const uint64_t mask = others << 32 | (collider->isTrigger ? others : 0);
    for (const int index : collider->pieces) {
      const Hull& hull = pieces[size_t(index)].hull;
      tree.Search(hull.Bounds(), mask, [&](int item) {
        const Piece& piece = pieces[size_t(item)];
        Collider2D& other = *piece.collider;
        // This also drops the collider's own pieces, which share its body.
        if (other.body.Get() == body || IsIgnored(*collider, other)) return;
        if (Overlap(hull, piece.hull)) foundTriggers.push_back(Between(*collider, other));
      });
    }
  }
  // A pair turns up for each two pieces that overlap, and from both sides when both search.
  // Sorting puts the copies side by side for unique and gives Compare the order it needs.
  std::sort(foundTriggers.begin(), foundTriggers.end());
  foundTriggers.erase(
      std::unique(foundTriggers.begin(), foundTriggers.end(),
                  [](const ColliderPair& a, const ColliderPair& b) { return a.key == b.key; }),
      foundTriggers.end());
}

void PhysicsWorld::Report() {
  notices.clear();
  // A callback of this step may have stopped the time before the solver ran.
  if (!std::exchange(isStepReported, true)) {
    Compare(triggers, foundTriggers, false);
    Compare(contacts, foundContacts, true);
  }
  ReportEnds();
  // Exits come first: who leaves one area for the next one is never in both.
  for (const bool exits : {true, false}) {
    for (size_t i = 0; i < notices.size(); ++i) {
      if ((notices[i].phase == Phase::Exit) == exits) Deliver(notices[i]);
    }
  }
  ReportEnds();
}

// Walks both lists side by side, so both must be sorted by key. With 1 and 2 known and told, and 2
// and 3 found, it notes Exit for 1, Stay for 2 and Enter for 3.
void PhysicsWorld::Compare(ColliderPairs& known, ColliderPairs& found, bool solid) {
  auto notice = [&](Phase phase, const ColliderPair& pair) {
    notices.push_back({phase, solid, pair, pair.a, pair.b});
  };
  auto old = known.begin();
  for (ColliderPair& pair : found) {
    for (; old != known.end() && old->key < pair.key; ++old) {
      if (old->told) notice(Phase::Exit, *old);
    }
    // The mark moves on with the pair. One whose Enter was not delivered is still untold and is
    // noted as Enter again.
    if (old != known.end() && old->key == pair.key) pair.told = (old++)->told;
    notice(pair.told ? Phase::Stay : Phase::Enter, pair);
  }
  for (; old != known.end(); ++old) {
    if (old->told) notice(Phase::Exit, *old);
  }
  known.swap(found);
  found.clear();
}

/// Whoever was told of the beginning is told of the end.
void PhysicsWorld::EndContactsOf(Collider2D& collider) {
  for (ColliderPairs* known : {&triggers, &contacts}) {
    std::erase_if(*known, [&](const ColliderPair& pair) {
      if (pair.a != &collider && pair.b != &collider) return false;
      // Only queued here, with a copy of the pair, since the entry is erased and no handler should
      // run in the middle of a removal.
      if (pair.told) ends.push_back({Phase::Exit, known == &contacts, pair, pair.a, pair.b});
      return true;
    });
  }
  // Pairs found but not yet compared go without a notice. Left in, they would come back as known
  // at the next Report.
  for (ColliderPairs* found : {&foundTriggers, &foundContacts}) {
    std::erase_if(*found,
                  [&](const ColliderPair& pair) { return pair.a == &collider || pair.b == &collider; });
  }
}

void PhysicsWorld::ReportEnds() {
  // Handlers may end more.
  while (!ends.empty()) {
    // The queue is emptied before the calls, so handlers can add to it without disturbing this
    // loop.
    const std::vector<Notice> now = std::exchange(ends, {});
    for (const Notice& notice : now) Deliver(notice);
  }
}

void PhysicsWorld::ReportEndsOf(Collider2D& collider) {
  std::vector<Notice> now;
  // Taken out before any handler runs, so ReportEnds cannot tell the same end twice.
  std::erase_if(ends, [&](const Notice& notice) {
    if (notice.pair.a != &collider && notice.pair.b != &collider) return false;
    now.push_back(notice);
    return true;
  });
  for (const Notice& notice : now) Deliver(notice);
}

void PhysicsWorld::Deliver(const Notice& notice) {
  if (!notice.a || !notice.b) return;
  if (notice.phase != Phase::Exit) {
    // An earlier handler may have ended it.
    ColliderPairs& known = notice.solid ? contacts : triggers;
    auto pair = std::lower_bound(known.begin(), known.end(), notice.pair);
    if (pair == known.end() || pair->key != notice.pair.key) return;
    // Set before the handlers run: if one of them removes a collider, EndContactsOf must see that
    // this pair is owed an Exit.
    pair->told = true;
  }
  Tell(*notice.a, *notice.b, notice, true);
  // Handlers of the first side may have done away with either collider, so both are checked again.
  if (notice.a && notice.b) Tell(*notice.b, *notice.a, notice, false);
}

void PhysicsWorld::Tell(Collider2D& own, Collider2D& other, const Notice& notice, bool isFirst) {
  // Indexed by solid and by the order of Phase, which must stay Enter, Stay, Exit. A solid Stay is
  // callbacks[1][1], CollisionStay.
  static constexpr Callback callbacks[2][3] = {
      {Callback::TriggerEnter, Callback::TriggerStay, Callback::TriggerExit},
      {Callback::CollisionEnter, Callback::CollisionStay, Callback::CollisionExit}};
  const Callback callback = callbacks[notice.solid][int(notice.phase)];
  std::vector<ContactPoint2D> touched;

  auto call = [&](Component& component) {
    if (!notice.solid) {
      switch (notice.phase) {
        case Phase::Enter:
          return component.OnTriggerEnter(own, other);
        case Phase::Stay:
          return component.OnTriggerStay(own, other);
        case Phase::Exit:
          return component.OnTriggerExit(own, other);
      }
    }
    const ColliderPair& pair = notice.pair;
    // Copied at the first call that needs them and shared by all later ones for this side. An Exit
    // gets no points.
    if (touched.empty() && notice.phase != Phase::Exit) {
      touched.assign(points.begin() + pair.firstPoint, points.begin() + pair.firstPoint + pair.pointCount);
      for (ContactPoint2D& point : touched) point.normal = isFirst ? point.normal : -point.normal;
    }
    const Collision2D collision{own, other, isFirst ? pair.relativeVelocity : -pair.relativeVelocity,
                                touched};
    switch (notice.phase) {
      case Phase::Enter:
        return component.OnCollisionEnter(collision);
      case Phase::Stay:
        return component.OnCollisionStay(collision);
      case Phase::Exit:
        return component.OnCollisionExit(collision);
    }
  };
  auto tellObject = [&](SceneObject& object) {
    // Handlers may add components here; none goes away before the frame ends.
    for (size_t i = 0; i < object.Components().size(); ++i) {
      Component& component = *object.Components()[i];
      if (!Has(*component.type, callback)) continue;
      try {
        call(component);
      } catch (...) {
        detail::ReportCallbackError(&component, notice.solid ? "collision" : "trigger");
      }
    }
  };
  const Ref<Rigidbody2D> body = own.Body();
  tellObject(*own.object);
  // The same object is not told twice when it holds both collider and body.
  if (body && body->object != own.object) tellObject(*body->object);
}

}  // namespace engine
