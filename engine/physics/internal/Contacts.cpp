// Who touches whom: found after each step, compared with what was known, and told to the components.

#include "engine/object/Event.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/internal/PhysicsWorld.h"

namespace engine {

SceneObject& Collision2D::OtherObject() const {
  const Ref<Rigidbody2D> body = other.Body();
  return body ? *body->object : *other.object;
}

PhysicsWorld::Meeting PhysicsWorld::Between(Collider2D& a, Collider2D& b) {
  Meeting meeting;
  const bool inOrder = a.order < b.order;
  meeting.a = inOrder ? &a : &b;
  meeting.b = inOrder ? &b : &a;
  meeting.key = uint64_t(meeting.a->order) << 32 | meeting.b->order;
  return meeting;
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
    if (!body || body->bodyType == BodyType::Static) continue;
    // A trigger notices everything, a solid collider only triggers.
    const uint64_t others = meets[collider->object->Layer() % 32];
    const uint64_t mask = others << 32 | (collider->isTrigger ? others : 0);
    for (const int index : collider->pieces) {
      const Hull& hull = pieces[size_t(index)].hull;
      tree.Search(hull.Bounds(), mask, [&](int item) {
        const Piece& piece = pieces[size_t(item)];
        Collider2D& other = *piece.collider;
        if (other.body.Get() == body || IsIgnored(*collider, other)) return;
        if (Overlap(hull, piece.hull)) foundTriggers.push_back(Between(*collider, other));
      });
    }
  }
  std::sort(foundTriggers.begin(), foundTriggers.end());
  foundTriggers.erase(std::unique(foundTriggers.begin(), foundTriggers.end(),
                                  [](const Meeting& a, const Meeting& b) { return a.key == b.key; }),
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

void PhysicsWorld::Compare(Meetings& known, Meetings& found, bool solid) {
  auto notice = [&](Phase phase, const Meeting& meeting) {
    notices.push_back({phase, solid, meeting, meeting.a, meeting.b});
  };
  auto old = known.begin();
  for (Meeting& meeting : found) {
    for (; old != known.end() && old->key < meeting.key; ++old) {
      if (old->told) notice(Phase::Exit, *old);
    }
    if (old != known.end() && old->key == meeting.key) meeting.told = (old++)->told;
    notice(meeting.told ? Phase::Stay : Phase::Enter, meeting);
  }
  for (; old != known.end(); ++old) {
    if (old->told) notice(Phase::Exit, *old);
  }
  known.swap(found);
  found.clear();
}

/// Whoever was told of the beginning is told of the end.
void PhysicsWorld::EndMeetingsOf(Collider2D& collider) {
  for (Meetings* known : {&triggers, &contacts}) {
    std::erase_if(*known, [&](const Meeting& meeting) {
      if (meeting.a != &collider && meeting.b != &collider) return false;
      if (meeting.told) ends.push_back({Phase::Exit, known == &contacts, meeting, meeting.a, meeting.b});
      return true;
    });
  }
  for (Meetings* found : {&foundTriggers, &foundContacts}) {
    std::erase_if(*found,
                  [&](const Meeting& meeting) { return meeting.a == &collider || meeting.b == &collider; });
  }
}

void PhysicsWorld::ReportEnds() {
  // Handlers may end more.
  while (!ends.empty()) {
    const std::vector<Notice> now = std::exchange(ends, {});
    for (const Notice& notice : now) Deliver(notice);
  }
}

void PhysicsWorld::ReportEndsOf(Collider2D& collider) {
  std::vector<Notice> now;
  std::erase_if(ends, [&](const Notice& notice) {
    if (notice.meeting.a != &collider && notice.meeting.b != &collider) return false;
    now.push_back(notice);
    return true;
  });
  for (const Notice& notice : now) Deliver(notice);
}

void PhysicsWorld::Deliver(const Notice& notice) {
  if (!notice.a || !notice.b) return;
  if (notice.phase != Phase::Exit) {
    // An earlier handler may have ended it.
    Meetings& known = notice.solid ? contacts : triggers;
    auto meeting = std::lower_bound(known.begin(), known.end(), notice.meeting);
    if (meeting == known.end() || meeting->key != notice.meeting.key) return;
    meeting->told = true;
  }
  Tell(*notice.a, *notice.b, notice, true);
  if (notice.a && notice.b) Tell(*notice.b, *notice.a, notice, false);
}

void PhysicsWorld::Tell(Collider2D& own, Collider2D& other, const Notice& notice, bool isFirst) {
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
    const Meeting& meeting = notice.meeting;
    if (touched.empty() && notice.phase != Phase::Exit) {
      touched.assign(points.begin() + meeting.firstPoint,
                     points.begin() + meeting.firstPoint + meeting.pointCount);
      for (ContactPoint2D& point : touched) point.normal = isFirst ? point.normal : -point.normal;
    }
    const Collision2D collision{own, other, isFirst ? meeting.relativeVelocity : -meeting.relativeVelocity,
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
  if (body && body->object != own.object) tellObject(*body->object);
}

}  // namespace engine
