#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/math/Rect.h"

namespace engine {

/// Finds what lies in an area or on a way among thousands of boxes. Bounds are exact, each box has a mask of
/// bits, and a search skips whole branches that have none of the bits it asks for.
class BoundsTree {
 public:
  /// The answer names the box from now on; `item` is what searches get to see.
  int Insert(const Rect& bounds, uint64_t mask, int item);
  void Remove(int box);
  void Move(int box, const Rect& bounds);
  void SetMask(int box, uint64_t mask);
  void Clear();

  /// Calls visit(item) for all that touch the area.
  template <class Visit>
  void Search(const Rect& area, uint64_t mask, Visit&& visit) const;

  /// Goes along a ray, nearest boxes first. visit(item, distance) answers how far the rest of the search
  /// needs to look. `moved` is the size of what goes along the ray: boxes are grown by half of it.
  template <class Visit>
  void SearchAlong(Vector2 origin, Vector2 direction, float distance, Vector2 moved, uint64_t mask,
                   Visit&& visit) const;

 private:
  static constexpr int none = -1;
  struct Node {
    Rect bounds;
    uint64_t mask = 0;
    int parent = none;
    int left = none;  ///< of a leaf: none
    int right = 0;    ///< of a leaf: the item
    bool IsLeaf() const { return left == none; }
  };

  int Allocate();
  int BestSibling(const Rect& bounds) const;
  void Attach(int leaf);
  void Detach(int leaf);
  void UpdateUpwards(int node);
  void Rotate(int node);

  std::vector<Node> nodes;
  std::vector<int> freeNodes;
  int root = none;
  /// The branches that a search has yet to look at: as many as there are nodes, for trees that are mere
  /// chains. So no visit may begin another search.
  struct Waiting {
    int node;
    float entry;
  };
  mutable std::vector<Waiting> waiting;
};

template <class Visit>
void BoundsTree::Search(const Rect& area, uint64_t mask, Visit&& visit) const {
  if (root == none) return;
  Waiting* stack = waiting.data();
  int size = 0;
  stack[size++].node = root;
  while (size > 0) {
    const Node& node = nodes[size_t(stack[--size].node)];
    if (!(node.mask & mask) || !node.bounds.Overlaps(area)) continue;
    if (node.IsLeaf()) {
      visit(node.right);
    } else {
      stack[size++].node = node.right;
      stack[size++].node = node.left;
    }
  }
}

template <class Visit>
void BoundsTree::SearchAlong(Vector2 origin, Vector2 direction, float distance, Vector2 moved, uint64_t mask,
                             Visit&& visit) const {
  if (root == none) return;
  // A huge number instead of infinity: times 0 it stays a number.
  const Vector2 inverse{direction.x != 0 ? 1 / direction.x : 1e30f,
                        direction.y != 0 ? 1 / direction.y : 1e30f};
  const Vector2 half = moved * 0.5f, low = origin + half, high = origin - half;
  constexpr float missed = INFINITY;
  auto entry = [&](const Node& node) {
    if (!(node.mask & mask)) return missed;
    const float left = (node.bounds.min.x - low.x) * inverse.x,
                right = (node.bounds.max.x - high.x) * inverse.x;
    const float bottom = (node.bounds.min.y - low.y) * inverse.y,
                top = (node.bounds.max.y - high.y) * inverse.y;
    const float enter = std::max(std::min(left, right), std::min(bottom, top));
    const float leave = std::min(std::max(left, right), std::max(bottom, top));
    return enter <= leave && leave >= 0 && enter <= distance ? std::max(enter, 0.0f) : missed;
  };
  Waiting* stack = waiting.data();
  int size = 0;
  Waiting next{root, entry(nodes[size_t(root)])};
  if (next.entry == missed) return;
  for (;;) {
    if (next.entry <= distance) {
      const Node& node = nodes[size_t(next.node)];
      if (node.IsLeaf()) {
        distance = std::min(distance, float(visit(node.right, next.entry)));
      } else {
        Waiting near{node.left, entry(nodes[size_t(node.left)])},
            far{node.right, entry(nodes[size_t(node.right)])};
        if (far.entry < near.entry) std::swap(near, far);
        if (far.entry != missed) stack[size++] = far;
        if (near.entry != missed) {
          next = near;
          continue;
        }
      }
    }
    if (size == 0) return;
    next = stack[--size];
  }
}

}  // namespace engine
