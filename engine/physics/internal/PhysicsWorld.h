#pragma once

#include <memory>
#include <vector>

#include "engine/physics/Collider2D.h"
#include "engine/physics/Physics2D.h"
#include "engine/physics/Rigidbody2D.h"
#include "engine/physics/internal/BoundsTree.h"

namespace engine {

/// Everything that is switched on, and who touches whom. The colliders of the game are the truth: their
/// pieces lie in a tree that queries and triggers search, and the solver gets a copy of the solid ones before
/// each step.
class PhysicsWorld {
 public:
  struct Piece {
    Hull hull;
    Collider2D* collider = nullptr;
    int box = 0;  ///< in the tree
  };

  static PhysicsWorld& Get();

  /// Brings the tree up to date with all transforms. Nearly free when nothing moved.
  void Refresh() {
    if (!stale.empty()) RefreshStale();
  }
  const BoundsTree& Tree() const { return tree; }
  const Piece& PieceAt(int index) const { return pieces[size_t(index)]; }
  const std::vector<Collider2D*>& Colliders() const { return colliders; }
  template <class Visit>
  void EachPiece(const Collider2D& collider, Visit&& visit) const {
    for (const int index : collider.pieces) visit(pieces[size_t(index)].hull);
  }
  /// Of creation: what makes the order of answers stable.
  static uint32_t OrderOf(const Collider2D& collider) { return collider.order; }

  void Add(Collider2D& collider);
  void Remove(Collider2D& collider);
  void MarkStale(Collider2D& collider);
  void MarkBodyUnknown(Collider2D& collider);
  void Add(Rigidbody2D& body);
  void Remove(Rigidbody2D& body);
  /// Moves and forces that were meant for a step which did not come.
  static void ForgetRequests(Rigidbody2D& body);
  void Add(HingeJoint2D& joint);
  void Remove(HingeJoint2D& joint);

  void SetIgnored(Collider2D& a, Collider2D& b, bool ignore);
  static bool IsIgnored(const Collider2D& a, const Collider2D& b) {
    return !a.ignored.empty() && a.ignored.contains(const_cast<Collider2D*>(&b));
  }
  void ForgetIgnored(Collider2D& collider);

  /// The solver, then the search for triggers. Nobody is called before Report.
  void Step(float seconds);
  void Report();
  /// Ends what was switched off, also in frames without a step.
  void FinishFrame();
  /// The ends that concern a collider that goes away now.
  void ReportEndsOf(Collider2D& collider);
  void Reset();

  /// While the solver's result is written to a transform, its own body needs no notice.
  const Rigidbody2D* beingWritten = nullptr;
  static constexpr Vector2 defaultGravity{0, -9.81f};  ///< units a second, gained each second
  Vector2 gravity = defaultGravity;

 private:
  struct Solver;

  /// Two colliders that touch; the one created first comes first.
  struct ColliderPair {
    uint64_t key = 0;
    Collider2D *a = nullptr, *b = nullptr;
    bool told = false;
    Vector2 relativeVelocity;                 ///< of a solid contact: of a, seen from b
    uint32_t firstPoint = 0, pointCount = 0;  ///< with normals toward a
    bool operator<(const ColliderPair& other) const { return key < other.key; }
  };
  using ColliderPairs = std::vector<ColliderPair>;
  enum class Phase { Enter, Stay, Exit };
  struct Notice {
    Phase phase;
    bool solid;
    ColliderPair pair;
    Ref<Collider2D> a, b;
  };

  PhysicsWorld();
  ~PhysicsWorld();

  void RefreshStale();
  void MarkBelow(Rigidbody2D& body);
  void RefreshPieces(Collider2D& collider);
  void RemovePieces(Collider2D& collider);
  void NoticeWrittenFields();

  // The solver's side, in Solver.cpp.
  void Solve(float seconds);
  void Sweep(Rigidbody2D& body, Vector2 way);
  void ForgetSolid(Collider2D& collider);
  void ForgetBody(Rigidbody2D& body);
  void StartAnew(Rigidbody2D& body);
  void ForgetJoint(HingeJoint2D& joint);
  void MarkForFilter(Collider2D& collider);

  // Who touches whom, in Contacts.cpp.
  static ColliderPair Between(Collider2D& a, Collider2D& b);
  void FindTriggers();
  void Compare(ColliderPairs& known, ColliderPairs& found, bool solid);
  void EndContactsOf(Collider2D& collider);
  void ReportEnds();
  void Deliver(const Notice& notice);
  void Tell(Collider2D& own, Collider2D& other, const Notice& notice, bool isFirst);

  BoundsTree tree;
  std::vector<Piece> pieces;
  std::vector<int> freePieces;
  std::vector<Collider2D*> colliders;
  std::vector<Rigidbody2D*> bodies;
  std::vector<HingeJoint2D*> joints;
  std::vector<Collider2D*> stale;
  std::vector<Collider2D*> unsolved;  ///< colliders that the solver must look at before its next step

  ColliderPairs triggers, contacts;  ///< sorted by key
  ColliderPairs foundTriggers, foundContacts;
  std::vector<ContactPoint2D> points;
  std::vector<Notice> notices, ends;
  bool steppedThisFrame = false;
  bool isStepReported = true;

  std::unique_ptr<Solver> solver;
};

}  // namespace engine
