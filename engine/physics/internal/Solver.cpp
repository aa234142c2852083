// The only source file that knows Box2D, which gets the bodies and the solid colliders. Triggers and queries
// are our own.

#include "engine/base/Log.h"
#include "engine/physics/internal/PhysicsWorld.h"
#include "engine/physics/internal/SolverShapes.h"

namespace engine {
namespace {

/// Below this, a transform and its body count as being in the same place.
/// Rounding under parents stays below it.
constexpr float sameSpot = 1e-5f;
// Both must exceed the rounding between a transform and its solver copy; otherwise PrepareBody
// would take its own writing for a move from outside, wake bodies and rebuild rails in each step.
constexpr float sameAngle = 1e-5f;
/// Slower than this is rest.
constexpr float restSpeed = 2e-3f;
/// What touches something and is slower than this settles, the longer the firmer:
/// large heaps would creep for minutes.
constexpr float settlingSpeed = 0.06f;
// Extra damping grows evenly with the slow time: 0.3 s gives 60 * 0.3 / 1 = 18, and from 1 s on it
// stays at 60.
constexpr float settlingDrag = 60, settlingTime = 1;
/// More than any joint of the game's weights needs.
constexpr float mostJointPush = 1e5f;
/// Heaps come to rest sooner over more and smaller steps than with more rounds in each.
constexpr int partialSteps = 2, velocityRounds = 8, positionRounds = 2;

bool Near(const Placement2D& a, const Placement2D& b) {
  // Squared, because it is compared with squared lengths. Two placements are near when both axes
  // and the position differ by less than 1e-4.
  constexpr float near = 1e-4f * 1e-4f;
  return (a.right - b.right).LengthSquared() < near && (a.up - b.up).LengthSquared() < near &&
         (a.at - b.at).LengthSquared() < near;
}

/// As seen from a spot that is turned by an angle.
Placement2D Relative(const Placement2D& placement, Vector2 spot, float angle) {
  const float cosine = std::cos(angle), sine = std::sin(angle);
  // Turns by the negative angle. With a spot turned by 90 degrees, (0, 1) becomes (1, 0).
  auto turnBack = [&](Vector2 v) { return Vector2{v.x * cosine + v.y * sine, v.y * cosine - v.x * sine}; };
  Placement2D result;
  result.right = turnBack(placement.right);
  result.up = turnBack(placement.up);
  result.at = turnBack(placement.at - spot);
  return result;
}

Collider2D& ColliderOf(b2Fixture* fixture) {
  // SetShapes stores the collider's address in each fixture it creates, so a collider must stay at
  // its address while it has fixtures.
  return *reinterpret_cast<Collider2D*>(fixture->GetUserData().pointer);
}

// The list also holds neighbours whose bounding boxes merely overlap, so these wake too.
void WakeTouching(b2Body& body) {
  for (b2ContactEdge* edge = body.GetContactList(); edge; edge = edge->next) edge->other->SetAwake(true);
}

/// In the coming step, not in the one after it.
void LookForContacts(b2Body& body) { body.SetTransform(body.GetPosition(), body.GetAngle()); }

// SetTransform wakes nobody by itself. Without the two calls after it, a box asleep on a moved
// floor would hang in the air.
void Place(b2Body& body, Vector2 position, float angle) {
  body.SetTransform(ToSolver(position), angle);
  body.SetAwake(true);
  WakeTouching(body);
}

// Slowness alone is not enough: a body at the top of its throw is slow too, but touches nothing
// and must not be braked.
bool IsSettling(const b2Body& body) {
  if (body.GetLinearVelocity().LengthSquared() > settlingSpeed * settlingSpeed) return false;
  if (std::abs(body.GetAngularVelocity()) > settlingSpeed) return false;
  for (const b2ContactEdge* edge = body.GetContactList(); edge; edge = edge->next) {
    if (edge->contact->IsTouching()) return true;
  }
  return false;
}

b2BodyType SolverType(const Rigidbody2D& body) {
  return body.bodyType == BodyType::Dynamic     ? b2_dynamicBody
         : body.bodyType == BodyType::Kinematic ? b2_kinematicBody
                                                : b2_staticBody;
}

}  // namespace

// Owns the Box2D world and carries bodies through one step. PrepareBody and PrepareCollider copy
// placement and shapes in, SetInMotion and SetHinge set speeds, forces and joints, and after the
// step FindContacts and FinishBody copy the results out. Bodies, colliders and hinges hold raw
// pointers to their solver objects; the SayGoodbye callbacks clear those that Box2D destroys along
// with a body.
struct PhysicsWorld::Solver final : b2ContactFilter, b2ContactListener, b2DestructionListener {
  b2World world{b2Vec2(0, 0)};
  // A static body without shapes. It holds the rails of bodies that nothing carries and the hinges
  // that name no connected body.
  b2Body* ground = nullptr;
  // One contact between two fixtures, kept until the contacts are sorted and those of the same two
  // colliders are joined.
  struct Contact {
    ColliderPair pair;
    ContactPoint2D points[b2_maxManifoldPoints];
    uint32_t count = 0;
  };
  std::vector<Contact> contacts;

  Solver() {
    // SetInMotion applies steady forces once, but the world steps several times. Cleared
    // automatically, they would act in the first partial step only; Solve clears them after the
    // last.
    world.SetAutoClearForces(false);
    world.SetContactFilter(this);
    world.SetContactListener(this);
    world.SetDestructionListener(this);
    const b2BodyDef still;
    ground = world.CreateBody(&still);
  }

  // Box2D asks this when a contact is about to arise or after Refilter, not in each step. A change
  // of layers or ignored pairs therefore needs MarkForFilter to take effect.
  bool ShouldCollide(b2Fixture* fixtureA, b2Fixture* fixtureB) override {
    const Collider2D &a = ColliderOf(fixtureA), &b = ColliderOf(fixtureB);
    return Layers::Meet(a.object->Layer(), b.object->Layer()) && !IsIgnored(a, b);
  }

  /// A body of the solver takes its shapes and joints along. Each joint knows where its owner keeps it.
  void SayGoodbye(b2Joint* joint) override {
    *reinterpret_cast<b2Joint**>(joint->GetUserData().pointer) = nullptr;
  }
  // Comes once for each fixture of a destroyed body. The first call empties the collider's whole
  // list, and the others find it empty.
  void SayGoodbye(b2Fixture* fixture) override { ColliderOf(fixture).fixtures.clear(); }

  /// Friction and bounciness are plain fields, and who is sent somewhere does not rub along the way.
  void PreSolve(b2Contact* contact, const b2Manifold*) override {
    const Collider2D &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
    auto isSent = [](const Collider2D& collider) {
      const Rigidbody2D* body = collider.body.Get();
      return body && body->hasTarget && body->IsDynamic();
    };
    // The geometric mean: 0.4 and 0.9 give 0.6. A negative product counts as 0, since its root
    // would be NaN.
    contact->SetFriction(isSent(a) || isSent(b) ? 0 : std::sqrt(std::max(a.friction * b.friction, 0.0f)));
    // The bouncier of the two decides.
    contact->SetRestitution(std::max(a.bounciness, b.bounciness));
  }

  // --- Before the step

  void PrepareBody(Rigidbody2D& body) {
    // Runs before the colliders are prepared, because they need the solver body and its position
    // to place their shapes.
    const b2BodyType type = SolverType(body);
    if (!body.solverBody) {
      body.solverPosition = body.Position();
      body.solverAngle = Rigidbody2D::PlaneAngle(*body.transform);
      b2BodyDef definition;
      definition.type = type;
      definition.position = ToSolver(body.solverPosition);
      definition.angle = body.solverAngle;
      body.solverBody = world.CreateBody(&definition);
      body.massIsStale = true;
      body.isMoved = false;
    }
    // SetType drops the contacts and computes the mass from the shapes, which have no density
    // here. So contacts are looked for again and SetMass must run once more.
    if (body.solverBody->GetType() != type) {
      body.solverBody->SetType(type);
      LookForContacts(*body.solverBody);
      body.massIsStale = body.railsAreStale = true;
    }
    if (body.isMoved) {
      body.isMoved = false;
      const Vector2 position = body.Position();
      const float turned =
          std::remainder(Rigidbody2D::PlaneAngle(*body.transform) - body.solverAngle, 2 * pi);
      if (Distance(position, body.solverPosition) > sameSpot || std::abs(turned) > sameAngle) {
        body.solverPosition = position;
        // The solver's angle counts full turns while the transform's does not. With 370 degrees
        // here and 15 in the transform, the difference of -355 is taken as 5, and the angle goes
        // on to 375 instead of jumping back.
        body.solverAngle += turned;
        body.railsAreStale = true;
        Place(*body.solverBody, position, body.solverAngle);
      }
    }
    if (!body.carrierIsKnown) {
      body.carrierIsKnown = true;
      Transform* parent = body.transform->Parent();
      // The search starts at the parent, so a body cannot become its own carrier.
      body.carrier = parent ? parent->object->GetComponentInParent<Rigidbody2D>() : nullptr;
      body.railsAreStale = true;
    }
  }

  /// How a body will move by its own will in this step, and with those that carry it.
  static Vector2 OwnVelocity(const Rigidbody2D& body, float seconds) {
    // A target overrides velocity and freeze. The speed is the one that arrives in exactly this
    // step: 0.5 units in 0.02 s make 25 units per second.
    if (body.hasTarget) return (body.target - body.solverPosition) / seconds;
    return {body.freeze.x ? 0 : body.velocity.x, body.freeze.y ? 0 : body.velocity.y};
  }
  // Adds up the body's own shift and the motion of the carriers above it, up to a static one. On a
  // platform that moves at 2, a rider walking at -2 stands still in the world. It reads the
  // targets and shifts of the carriers, so it has to run for all bodies before FinishBody clears
  // them.
  static Vector2 CarriedVelocity(const Rigidbody2D& body, float seconds) {
    const Rigidbody2D* carrier = CarrierOf(body);
    if (body.bodyType == BodyType::Static) return {};
    const Vector2 shifted = body.shift / seconds;
    if (!carrier || carrier->bodyType == BodyType::Static) return shifted;
    return shifted + OwnVelocity(*carrier, seconds) + CarriedVelocity(*carrier, seconds);
  }
  /// Of two dynamic bodies, each follows the solver alone: touching is what makes one take the other along.
  static const Rigidbody2D* CarrierOf(const Rigidbody2D& body) {
    // A carrier without a solver body, such as one that is not simulated, counts as none.
    const Rigidbody2D* above = body.carrier.Get();
    return above && above->solverBody && !(above->IsDynamic() && body.IsDynamic()) ? above : nullptr;
  }

  // Expects all bodies and colliders to be prepared, since it reads the carriers' solver positions
  // and the shapes' mass.
  void SetInMotion(Rigidbody2D& body, float seconds) {
    b2Body& solved = *body.solverBody;
    const bool isDynamic = body.IsDynamic(), isFree = isDynamic && !body.hasTarget;
    // Kept in the body, because FinishBody subtracts the same amount to find out what the body did
    // by itself.
    body.carried = CarriedVelocity(body, seconds);
    body.isFinished = false;
    body.velocityBefore = OwnVelocity(body, seconds) + body.carried;
    body.angularVelocityBefore = body.freeze.rotation ? 0 : body.angularVelocity * degreesToRadians;
    const b2Vec2 velocity = ToSolver(body.velocityBefore);
    // Box2D wakes a body when it is given a speed other than zero. Setting only what differs lets
    // sleeping bodies sleep.
    if (solved.GetLinearVelocity() != velocity) solved.SetLinearVelocity(velocity);
    // SetFixedRotation sets the angular velocity to zero and recomputes the mass, so it has to
    // come before SetAngularVelocity and SetMass.
    if (solved.IsFixedRotation() != body.freeze.rotation) {
      solved.SetFixedRotation(body.freeze.rotation);
      body.massIsStale = true;
    }
    if (solved.GetAngularVelocity() != body.angularVelocityBefore) {
      solved.SetAngularVelocity(body.angularVelocityBefore);
    }
    // A body on its way to a target would sag below it under gravity.
    const float gravityScale = isFree ? body.gravityScale : 0;
    if (solved.GetGravityScale() != gravityScale) {
      solved.SetGravityScale(gravityScale);
      // A sleeping body would otherwise not notice that it should fall now.
      solved.SetAwake(true);
    }
    // A single step above the settling speed, or without a touch, starts the count again from 0.
    body.slowSeconds = isFree && IsSettling(solved) ? std::min(body.slowSeconds + seconds, settlingTime) : 0;
    const float settling = settlingDrag * body.slowSeconds / settlingTime;
    // Drag would make a body with a target fall short of it. Negative drag counts as none.
    solved.SetLinearDamping(isFree ? std::max(body.linearDrag, 0.0f) + settling : 0);
    solved.SetAngularDamping(isFree ? std::max(body.angularDrag, 0.0f) + settling : 0);
    if (body.hasTarget) solved.SetAwake(true);
    if (body.massIsStale || body.mass != body.solverMass) SetMass(body);
    // A shift has to take the body off its line, so the rails go for this step and are laid anew
    // through the new place in a later one.
    const bool hasRails = isFree && body.shift == Vector2{};
    // Frozen x means that the body may slide along y only, and the other way round.
    SetRail(body, body.railX, hasRails && body.freeze.x, {0, 1});
    SetRail(body, body.railY, hasRails && body.freeze.y, {1, 0});
    body.railsAreStale = false;
    if (isFree) {
      if (!(body.steadyForce == Vector2{})) solved.ApplyForceToCenter(ToSolver(body.steadyForce), true);
      if (body.steadyTorque != 0) solved.ApplyTorque(body.steadyTorque, true);
      // An impulse changes the angular velocity at once, by way of the inertia. It therefore has
      // to follow both SetAngularVelocity, which would overwrite it, and SetMass.
      if (body.pushedTorque != 0) solved.ApplyAngularImpulse(body.pushedTorque, true);
    }
    // Cleared for bodies that are not free as well: what pushes a kinematic body or one with a
    // target is dropped, not saved up.
    body.steadyForce = {};
    body.steadyTorque = body.pushedTorque = 0;
    // What goes its own way near nobody needs no solving: FinishBody places it.
    if (body.IsKinematic() && !solved.GetContactList()) solved.SetAwake(false);
  }

  /// The shapes say how the mass lies, the body how much it is. They have no density for the solver itself,
  /// which cannot take small shapes far from the middle.
  static void SetMass(Rigidbody2D& body) {
    body.massIsStale = false;
    body.solverMass = body.mass;
    // Box2D takes mass data for dynamic bodies only. PrepareBody marks the mass as stale when the
    // type changes, so it is made up for later.
    if (!body.IsDynamic()) return;
    double area = 0, inertia = 0;  // about the object's own position
    double x = 0, y = 0;
    for (const b2Fixture* fixture = body.solverBody->GetFixtureList(); fixture;
         fixture = fixture->GetNext()) {
      b2MassData shape;
      // With density 1, the mass of a shape is its area. Its inertia is given about the body's
      // origin, not about the center of the shape, so the values can simply be added.
      fixture->GetShape()->ComputeMass(&shape, 1);
      area += double(shape.mass);
      x += double(shape.mass) * double(shape.center.x);
      y += double(shape.mass) * double(shape.center.y);
      inertia += double(shape.I);
    }
    b2MassData data;
    data.mass = std::max(body.mass, 1e-4f);
    data.center = b2Vec2_zero;
    // A box with sides of 1 has the inertia mass * (1 + 1) / 12.
    data.I = data.mass / 6;  // without shapes, it turns like a box of size 1
    if (area > 0) {
      x /= area;
      y /= area;
      // Moves the inertia to the center of mass and back. A box of size 1 at (3, 0) has an inertia
      // of 9.167 per area; less the 9 for the distance, 0.167 remains around the center. The lower
      // bound matters far from the origin, where rounding could leave zero or less: Box2D
      // subtracts the distance part again and demands a positive rest.
      const double aside = x * x + y * y,
                   aroundCenter = std::max(inertia / area - aside, aside * 1e-4 + 1e-4);
      data.center = {float(x), float(y)};
      data.I = float(aroundCenter + aside) * data.mass;
    }
    body.solverBody->SetMassData(&data);
  }

  /// Holds a body on a line through the place where it is. The line rides with what carries the body.
  void SetRail(Rigidbody2D& body, b2Joint*& rail, bool wanted, b2Vec2 direction) {
    // Also called when no rail is wanted, to remove one. DestroyJoint does not call SayGoodbye, so
    // the pointer is cleared by hand.
    if (rail && (!wanted || body.railsAreStale)) {
      world.DestroyJoint(rail);
      rail = nullptr;
    }
    if (rail || !wanted) return;
    const Rigidbody2D* carrier = CarrierOf(body);
    b2Body* holder = carrier ? carrier->solverBody : ground;
    b2WheelJointDef definition;  // leaves the way along the line and the rotation free
    // The line passes through the center of mass, which is why SetMass runs before the rails are
    // laid.
    definition.Initialize(holder, body.solverBody, body.solverBody->GetWorldCenter(), direction);
    // Joined bodies would otherwise pass through each other, and a body must still be able to
    // stand on its carrier.
    definition.collideConnected = true;
    // The address of the field, not of the joint: SayGoodbye sets that field to null when one of
    // the two bodies is destroyed.
    definition.userData.pointer = reinterpret_cast<uintptr_t>(&rail);
    rail = world.CreateJoint(&definition);
  }

  // Called in each step, after all bodies are prepared. It keeps the joint as long as the same two
  // bodies are meant, and passes on motor and limits each time, because they are plain fields.
  void SetHinge(HingeJoint2D& hinge) {
    const Ref<Rigidbody2D> own = hinge.GetComponent<Rigidbody2D>();
    b2Body* body = own ? own->solverBody : nullptr;
    b2Body* connected = hinge.connectedBody ? hinge.connectedBody->solverBody : ground;
    // Catches a change of the connected body. If one of the bodies was destroyed, SayGoodbye has
    // already cleared the joint.
    if (hinge.joint && (hinge.solverBody != body || hinge.solverConnected != connected)) {
      world.DestroyJoint(hinge.joint);
      hinge.joint = nullptr;
    }
    // A connected body that is not simulated has no solver body, so the hinge holds nothing until
    // it has one.
    if (!body || !connected || body == connected) return;
    // Joints that cannot all hold pull harder in each step, without end. Begun anew, they stay harmless.
    if (hinge.joint && !(hinge.joint->GetReactionForce(1).LengthSquared() < mostJointPush * mostJointPush)) {
      // The condition asks for "not smaller" so that NaN ends the joint too. With 1 in place of
      // the inverse step time, the reaction is the impulse of the last partial step.
      world.DestroyJoint(hinge.joint);
      hinge.joint = nullptr;
    }
    if (!hinge.joint) {
      b2RevoluteJointDef definition;
      // Initialize takes the present angle between the two bodies as zero, and the limits below
      // are counted from there.
      definition.Initialize(connected, body, ToSolver(Placement2D(*hinge.transform).Point(hinge.anchor)));
      definition.collideConnected = hinge.enableCollision;
      definition.userData.pointer = reinterpret_cast<uintptr_t>(&hinge.joint);
      hinge.joint = world.CreateJoint(&definition);
      hinge.solverBody = body;
      hinge.solverConnected = connected;
    }
    auto& joint = static_cast<b2RevoluteJoint&>(*hinge.joint);
    joint.EnableMotor(hinge.useMotor);
    joint.SetMotorSpeed(hinge.motorSpeed * degreesToRadians);
    joint.SetMaxMotorTorque(hinge.maxMotorTorque);
    joint.EnableLimit(hinge.useLimits);
    // Box2D demands that the lower limit comes first, so 30 and -10 are passed on as -10 and 30.
    const float low = std::min(hinge.lowerAngle, hinge.upperAngle),
                high = std::max(hinge.lowerAngle, hinge.upperAngle);
    joint.SetLimits(low * degreesToRadians, high * degreesToRadians);
  }

  /// Makes the solver's copy of a collider follow it. True when others must wake up for it.
  bool PrepareCollider(Collider2D& collider) {
    Rigidbody2D* body = collider.body.Get();
    const Placement2D placement(*collider.transform);
    // A collider without a Rigidbody2D gets a static body of its own, the anchor, which stands at
    // the collider's position and is never turned.
    b2Body* holder = body ? body->solverBody : collider.anchor;
    if (!body && !holder) {
      b2BodyDef definition;
      definition.position = ToSolver(placement.at);
      holder = collider.anchor = world.CreateBody(&definition);
    }
    // The body is not simulated, so there is nothing to attach shapes to.
    if (!holder) return false;
    // Moving only the anchor leaves the shapes and their fixtures as they are.
    if (!body && holder->GetPosition() != ToSolver(placement.at)) Place(*holder, placement.at, 0);
    // Under a body, the shapes are placed relative to it. Under an anchor only the position drops
    // out, and the collider's rotation and scale go into the shapes.
    const Placement2D relative = body ? Relative(placement, body->solverPosition, body->solverAngle)
                                      : Relative(placement, placement.at, 0);
    const bool isSame = collider.shapeMark == collider.solverMark && Near(relative, collider.solverPlacement);
    // The list can be empty though nothing has changed, for instance when the solver body was
    // destroyed and made again.
    if (!isSame || collider.fixtures.empty()) {
      collider.solverMark = collider.shapeMark;
      collider.solverPlacement = relative;
      // Kept between calls to reuse its memory, so calls must not overlap.
      static std::vector<Hull> hulls;
      hulls.clear();
      collider.AddPieces(relative, hulls);
      SolverShapes wanted;
      wanted.Add(hulls, collider.IsOneSided());
      SetShapes(collider, *holder, wanted.shapes);
      // Other shapes move the center of mass. SetInMotion, which runs later in the same step,
      // computes it anew.
      if (body) body->massIsStale = true;
    }
    if (collider.needsFilter) {
      collider.needsFilter = false;
      // Makes the solver ask ShouldCollide again for the contacts that exist, and look for pairs
      // that were refused before.
      for (b2Fixture* fixture : collider.fixtures) fixture->Refilter();
      LookForContacts(*holder);
    }
    return !body || !body->IsDynamic();
  }

  // Changes the fixtures in place if number and kinds agree, since new fixtures would lose their
  // contacts and with them the stored pushes that keep a heap steady. If a later shape does not
  // fit, the earlier ones are changed already, which does no harm: all of them are replaced.
  static void SetShapes(Collider2D& collider, b2Body& holder,
                        const std::vector<std::unique_ptr<b2Shape>>& shapes) {
    bool fits = collider.fixtures.size() == shapes.size();
    for (size_t i = 0; fits && i < shapes.size(); ++i)
      fits = Reshape(*collider.fixtures[i]->GetShape(), *shapes[i]);
    if (fits) {
      // The place stays the same, but SetTransform makes Box2D compute the bounding boxes of the
      // changed shapes.
      Place(holder, FromSolver(holder.GetPosition()), holder.GetAngle());
      return;
    }
    // DestroyFixture does not call SayGoodbye, so the list stays whole during the loop and is
    // cleared after it.
    for (b2Fixture* fixture : collider.fixtures) holder.DestroyFixture(fixture);
    collider.fixtures.clear();
    for (const auto& shape : shapes) {
      b2FixtureDef definition;
      // CreateFixture copies the shape, so the caller's list may go afterwards.
      definition.shape = shape.get();
      definition.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
      collider.fixtures.push_back(holder.CreateFixture(&definition));
    }
    holder.SetAwake(true);
  }

  // --- After the step

  /// How far a body went by itself. `left` is what a long requested move still lacks: the solver moves
  /// nothing farther than two units in a step.
  static Vector2 OwnWay(const Rigidbody2D& body, float seconds, Vector2& left) {
    const Vector2 requested = body.target - body.solverPosition;
    // Computed from the request rather than read from the solver, where a kinematic body may have
    // been put to sleep by SetInMotion and not have moved at all.
    if (!body.IsDynamic()) return body.hasTarget ? requested : (body.velocityBefore - body.carried) * seconds;
    Vector2 way = FromSolver(body.solverBody->GetPosition()) - body.solverPosition - body.carried * seconds;
    // A rail gives way a little under load. Leaving out the frozen direction keeps this from
    // adding up.
    if (!body.hasTarget) return {body.freeze.x ? 0 : way.x, body.freeze.y ? 0 : way.y};
    // Returns the request itself, so that the body lands exactly on its target without rounding.
    if (Distance(way, requested) < sameSpot) return requested;
    // Only a way of about that length can have been cut by the limit. A shorter one was stopped
    // otherwise, for example by a wall, and must not be continued by Sweep.
    if (requested.Length() > b2_maxTranslation && way.Length() > b2_maxTranslation * 0.99f)
      left = requested - way;
    return way;
  }
  static float OwnTurn(const Rigidbody2D& body, float seconds) {
    return body.IsDynamic() ? body.solverBody->GetAngle() - body.solverAngle
                            : body.angularVelocityBefore * seconds;
  }

  /// Writes where a body went to its transform, after those above it.
  void FinishBody(PhysicsWorld& owner, Rigidbody2D& body, float seconds) {
    // Calls itself for the carrier first, because writing a parent's transform moves its children.
    // The mark keeps a carrier with several riders from being written twice; SetInMotion resets
    // it.
    if (!body.solverBody || body.isFinished) return;
    body.isFinished = true;
    if (Rigidbody2D* above = body.carrier.Get()) FinishBody(owner, *above, seconds);

    b2Body& solved = *body.solverBody;
    // A NaN or an infinity in any of the three makes the sum not finite, so one test is enough.
    if (!std::isfinite(solved.GetPosition().x + solved.GetPosition().y + solved.GetAngle())) {
      // Joints that cannot all hold have torn it out of the world: it starts anew from where it was.
      Log::Error("the joints of this body pull against each other", &body);
      // The old speeds would throw it out again. The transform is still the one from before the
      // step, and PrepareBody will build the new solver body from it.
      body.velocity = {};
      body.angularVelocity = 0;
      owner.StartAnew(body);
      return;
    }
    Vector2 left;
    const Vector2 way = OwnWay(body, seconds, left),
                  position = body.solverPosition + way + body.carried * seconds;
    const float turn = OwnTurn(body, seconds), angle = body.solverAngle + turn;
    // Puts the solver's copy where the transform will be: kinematic bodies that slept, and dynamic
    // ones that drifted along a frozen axis. SetTransform is used without Place, so that nobody is
    // woken.
    if (Distance(position, FromSolver(solved.GetPosition())) > sameSpot ||
        std::abs(angle - solved.GetAngle()) > sameAngle) {
      solved.SetTransform(ToSolver(position), angle);
    }

    // Set only now, because the call for the carrier above leaves it null.
    owner.beingWritten = &body;
    if (CarrierOf(body)) {
      // The carrier has taken the transform along already.
      const Vector2 own = way + body.shift;
      // The shift is part of `carried`, but the carrier's transform did not bring it along, so it
      // is added here.
      if (!(own == Vector2{})) body.transform->SetPosition(body.Position() + own);
      if (turn != 0) Rigidbody2D::Turn(*body.transform, turn * radiansToDegrees);
    } else if (body.carrier) {
      // The parent may have moved this transform though the solver did not count it as a carrier.
      // So the wanted place is compared with the present one, and only the difference is written.
      if (Distance(position, body.Position()) > sameSpot) body.transform->SetPosition(position);
      const float taken = std::remainder(angle - Rigidbody2D::PlaneAngle(*body.transform), 2 * pi);
      if (std::abs(taken) > sameAngle) Rigidbody2D::Turn(*body.transform, taken * radiansToDegrees);
    } else {
      // A body that did not move is not written at all, which leaves the transforms of sleeping
      // bodies untouched.
      if (!(position == body.solverPosition)) body.transform->SetPosition(position);
      if (turn != 0) Rigidbody2D::Turn(*body.transform, turn * radiansToDegrees);
    }
    owner.beingWritten = nullptr;
    // From here on, PrepareBody measures moves from outside against these values.
    body.solverPosition = position;
    body.solverAngle = angle;

    if (body.IsDynamic()) {
      auto atRest = [](float speed) { return std::abs(speed) < restSpeed ? 0 : speed; };
      // Without what carries it, a rider that moves at 2 along with its platform has the velocity
      // 0.
      const Vector2 velocity = FromSolver(solved.GetLinearVelocity()) - body.carried;
      // The speed towards a target was only a means to get there, so the velocity from before the
      // move stays.
      if (!body.hasTarget) {
        body.velocity = {body.freeze.x ? 0 : atRest(velocity.x), body.freeze.y ? 0 : atRest(velocity.y)};
      }
      body.angularVelocity =
          body.freeze.rotation ? 0 : atRest(solved.GetAngularVelocity()) * radiansToDegrees;
    }
    // Targets and shifts hold for one step. Those carried by this body have their share in
    // `carried` already.
    body.hasTarget = false;
    body.shift = {};
    // Comes last, since it continues from the transform written above.
    if (!(left == Vector2{})) owner.Sweep(body, left);
  }

  void FindContacts(PhysicsWorld& owner) {
    contacts.clear();
    for (b2Contact* contact = world.GetContactList(); contact; contact = contact->GetNext()) {
      // The list also holds pairs of which only the bounding boxes overlap.
      if (!contact->IsTouching()) continue;
      Collider2D &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
      Contact& found = contacts.emplace_back();
      found.pair = Between(a, b);
      auto velocity = [](const Collider2D& collider) {
        const Rigidbody2D* body = collider.body.Get();
        // From before the step, because the solver has already braked what collided. Without a
        // body, the other side counts as standing still.
        return body ? body->velocityBefore : Vector2{};
      };
      found.pair.relativeVelocity = velocity(*found.pair.a) - velocity(*found.pair.b);
      b2WorldManifold manifold;
      contact->GetWorldManifold(&manifold);
      const Vector2 fromAToB = FromSolver(manifold.normal);
      found.count = uint32_t(contact->GetManifold()->pointCount);
      for (uint32_t i = 0; i < found.count; ++i) {
        // Box2D's normal points from its fixture A to B, but Between may have the two the other
        // way round. Either way the stored normal points towards `pair.a`.
        found.points[i] = {FromSolver(manifold.points[i]), found.pair.a == &a ? -fromAToB : fromAToB};
      }
    }
    // Brings the contacts of the same two colliders next to each other, on which the joining below
    // relies.
    std::sort(contacts.begin(), contacts.end(),
              [](const Contact& a, const Contact& b) { return a.pair.key < b.pair.key; });
    owner.foundContacts.clear();
    owner.points.clear();
    for (const Contact& contact : contacts) {
      // Shapes of several pieces touch as one.
      if (owner.foundContacts.empty() || owner.foundContacts.back().key != contact.pair.key) {
        owner.foundContacts.push_back(contact.pair);
        owner.foundContacts.back().firstPoint = uint32_t(owner.points.size());
      }
      // A box that stands on two pieces of one floor with 2 points each is a single contact with 4
      // points, which lie in a row from `firstPoint` on.
      owner.foundContacts.back().pointCount += contact.count;
      owner.points.insert(owner.points.end(), contact.points, contact.points + contact.count);
    }
  }
};

PhysicsWorld::PhysicsWorld() : solver(std::make_unique<Solver>()) {}
// Defined here because unique_ptr can destroy the Solver only where its type is complete.
PhysicsWorld::~PhysicsWorld() = default;

// Clears what was found and reported, and sets gravity back. Bodies, colliders and joints stay
// registered, and the solver's world is not touched.
void PhysicsWorld::Reset() {
  gravity = defaultGravity;
  triggers.clear();
  contacts.clear();
  foundTriggers.clear();
  foundContacts.clear();
  notices.clear();
  ends.clear();
  steppedThisFrame = false;
  isStepReported = true;
}

// The order matters: bodies first, as colliders attach to them; then the colliders, as their
// shapes give the mass; then motion, hinges and the step itself.
void PhysicsWorld::Solve(float seconds) {
  for (Rigidbody2D* body : bodies) {
    if (body->simulated) {
      solver->PrepareBody(*body);
    } else {
      ForgetBody(*body);
      ForgetRequests(*body);
    }
  }
  for (Collider2D* collider : unsolved) {
    // Cleared before the work, so that the collider can be put on the list again from here on.
    collider->needsSolver = false;
    if (collider->isTrigger || collider->pieces.empty()) {
      ForgetSolid(*collider);
    } else if (solver->PrepareCollider(*collider)) {
      // What sleeps where a platform arrives must notice it.
      for (const int index : collider->pieces) {
        tree.Search(pieces[size_t(index)].hull.Bounds(), ~uint32_t(0), [&](int item) {
          const Rigidbody2D* body = pieces[size_t(item)].collider->body.Get();
          if (body && body->solverBody && body->IsDynamic()) body->solverBody->SetAwake(true);
        });
      }
    }
  }
  unsolved.clear();
  for (Rigidbody2D* body : bodies) {
    if (body->solverBody) solver->SetInMotion(*body, seconds);
  }
  for (HingeJoint2D* joint : joints) solver->SetHinge(*joint);

  solver->world.SetGravity(ToSolver(gravity));
  // A step of 0.02 s is solved as two of 0.01 s.
  for (int i = 0; i < partialSteps; ++i)
    solver->world.Step(seconds / partialSteps, velocityRounds, positionRounds);
  solver->world.ClearForces();

  // Has to come before FinishBody, which moves bodies and may destroy one together with its
  // contacts.
  solver->FindContacts(*this);
  for (Rigidbody2D* body : bodies) solver->FinishBody(*this, *body, seconds);
}

/// Carries out the rest of a long move, up to the first solid thing in the way.
void PhysicsWorld::Sweep(Rigidbody2D& body, Vector2 way) {
  Refresh();
  const Vector2 direction = way.Normalized();
  // Shared by all pieces of all colliders, so it only ever shrinks: with hits at 2 and 1.2 on a
  // way of 3, the body moves by 1.2.
  float distance = way.Length();
  for (Collider2D* collider : colliders) {
    if (collider->body.Get() != &body || collider->isTrigger) continue;
    for (const int index : collider->pieces) {
      const Hull& hull = pieces[size_t(index)].hull;
      const Rect bounds = hull.Bounds();
      tree.SearchAlong(
          bounds.Center(), direction, distance, bounds.Size(), ~uint32_t(0), [&](int item, float) {
            const Piece& piece = pieces[size_t(item)];
            const Collider2D& other = *piece.collider;
            HullHit hit;
            // The same rule as in ShouldCollide. Hits at distance 0 are passed over, so that the
            // floor on which a body stands does not hold it fast.
            if (other.body.Get() != &body && Layers::Meet(collider->object->Layer(), other.object->Layer()) &&
                !IsIgnored(*collider, other) && Cast(hull, piece.hull, direction, distance, hit) &&
                hit.distance > 0) {
              distance = hit.distance;
            }
            return distance;
          });
    }
  }
  body.transform->SetPosition(body.Position() + direction * distance);
}

// Used when a collider becomes a trigger or has no pieces left. The shapes that remain on the body
// have another center, so its mass becomes stale.
void PhysicsWorld::ForgetSolid(Collider2D& collider) {
  for (b2Fixture* fixture : collider.fixtures) {
    b2Body* holder = fixture->GetBody();
    holder->DestroyFixture(fixture);
    if (Rigidbody2D* body = collider.body.Get()) body->massIsStale = true;
  }
  collider.fixtures.clear();
  if (collider.anchor) solver->world.DestroyBody(collider.anchor);
  collider.anchor = nullptr;
}

void PhysicsWorld::ForgetBody(Rigidbody2D& body) {
  // Destroys the fixtures and joints as well; the SayGoodbye callbacks then clear the pointers
  // that colliders, rails and hinges keep to them.
  if (body.solverBody) solver->world.DestroyBody(body.solverBody);
  body.solverBody = nullptr;
}

// The colliders have lost their fixtures along with the body. Marked as stale, they get new ones
// once PrepareBody has made the new body.
void PhysicsWorld::StartAnew(Rigidbody2D& body) {
  ForgetBody(body);
  for (Collider2D* collider : colliders) {
    if (collider->body.Get() == &body) MarkStale(*collider);
  }
}

void PhysicsWorld::ForgetJoint(HingeJoint2D& joint) {
  if (joint.joint) solver->world.DestroyJoint(joint.joint);
  // The callback comes only for joints that go with a body, not after DestroyJoint.
  joint.joint = nullptr;
}

void PhysicsWorld::MarkForFilter(Collider2D& collider) {
  if (collider.place < 0 || collider.isTrigger) return;
  collider.needsFilter = true;
  // Keeps a collider from standing in the list twice. If it is waiting already, `needsFilter` is
  // dealt with on the same visit.
  if (collider.needsSolver) return;
  collider.needsSolver = true;
  unsolved.push_back(&collider);
}

}  // namespace engine
