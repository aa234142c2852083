/*
 * Keeps a binary tree whose leaves are the inserted boxes and whose branches hold the union of
 * their two children's bounds and masks. Attach asks BestSibling for a neighbour, puts a new
 * branch over both, then refits and rotates on the way up; Detach lets the sibling take the
 * branch's place. Nodes are named by their index in one vector, so a number from Insert holds
 * until Remove or Clear, while references into the vector may not survive Allocate. Each branch
 * must have exactly two children, which Detach and UpdateUpwards rely on.
 */
#include "engine/physics/internal/BoundsTree.h"

namespace engine {
namespace {

float HalfPerimeter(const Rect& r) { return r.Width() + r.Height(); }

}  // namespace

int BoundsTree::Insert(const Rect& bounds, uint64_t mask, int item) {
  const int leaf = Allocate();
  nodes[size_t(leaf)] = {bounds, mask, none, none, item};
  Attach(leaf);
  return leaf;
}

void BoundsTree::Remove(int box) {
  Detach(box);
  freeNodes.push_back(box);
}

void BoundsTree::Move(int box, const Rect& bounds) {
  Node& node = nodes[size_t(box)];
  if (node.bounds == bounds) return;
  // While it stays near its neighbour, only the boxes above it change.
  const bool near = node.parent == none || nodes[size_t(node.parent)].bounds.Overlaps(bounds);
  if (near) {
    node.bounds = bounds;
    UpdateUpwards(node.parent);
  } else {
    // Detach frees only the branch above the box, not the box itself, so Attach puts it back under
    // the same number and takes the freed branch again.
    Detach(box);
    nodes[size_t(box)].bounds = bounds;
    Attach(box);
  }
}

void BoundsTree::SetMask(int box, uint64_t mask) {
  nodes[size_t(box)].mask = mask;
  UpdateUpwards(nodes[size_t(box)].parent);
}

void BoundsTree::Clear() {
  nodes.clear();
  freeNodes.clear();
  root = none;
}

int BoundsTree::Allocate() {
  if (freeNodes.empty()) {
    nodes.emplace_back();
    // Searches write to this stack without checking its size, so it has to grow with the nodes.
    waiting.resize(nodes.size() + 1);
    return int(nodes.size()) - 1;
  }
  const int node = freeNodes.back();
  freeNodes.pop_back();
  return node;
}

/// The place that lets the boxes of the tree grow least, found by going down greedily.
int BoundsTree::BestSibling(const Rect& bounds) const {
  int best = root;
  // A place costs the half perimeter of its new branch plus what all branches above it grow by,
  // which `inherited` gathers. With boxes of height 1 at x 0 to 1 and 3 to 4, a new one at 4 to 5
  // costs 6 beside the root. Going down inherits 6 - 5 = 1, and joining the right box costs 3
  // more, so 4 wins.
  float bestCost = INFINITY, inherited = 0;
  for (int at = root;;) {
    const Node& node = nodes[size_t(at)];
    const float direct = HalfPerimeter(node.bounds.Including(bounds));
    if (inherited + direct < bestCost) bestCost = inherited + direct, best = at;
    if (node.IsLeaf()) return best;
    inherited += direct - HalfPerimeter(node.bounds);
    auto growth = [&](int child) {
      const Node& c = nodes[size_t(child)];
      const float joined = HalfPerimeter(c.bounds.Including(bounds));
      return c.IsLeaf() ? joined : joined - HalfPerimeter(c.bounds);
    };
    const float left = growth(node.left), right = growth(node.right);
    // The growth of a child is the least that any place below it adds, so once this reaches the
    // best cost, going deeper cannot help.
    if (inherited + std::min(left, right) >= bestCost) return best;
    at = left <= right ? node.left : node.right;
  }
}

void BoundsTree::Attach(int leaf) {
  if (root == none) {
    root = leaf;
    nodes[size_t(leaf)].parent = none;
    return;
  }
  const int sibling = BestSibling(nodes[size_t(leaf)].bounds);
  const int parent = Allocate();
  const int above = nodes[size_t(sibling)].parent;
  nodes[size_t(parent)] = {{}, 0, above, sibling, leaf};
  nodes[size_t(sibling)].parent = parent;
  nodes[size_t(leaf)].parent = parent;
  if (above == none) {
    root = parent;
  } else if (Node& node = nodes[size_t(above)]; node.left == sibling) {
    node.left = parent;
  } else {
    node.right = parent;
  }
  // The first round fills the new branch, which starts with empty bounds and no mask bits. The
  // loop still goes on to the root, because each level may gain from a rotation even where its
  // bounds stayed the same.
  for (int node = parent; node != none; node = nodes[size_t(node)].parent) {
    UpdateUpwards(node);
    Rotate(node);
  }
}

void BoundsTree::Detach(int leaf) {
  if (leaf == root) {
    root = none;
    return;
  }
  const int parent = nodes[size_t(leaf)].parent, above = nodes[size_t(parent)].parent;
  const int sibling =
      nodes[size_t(parent)].left == leaf ? nodes[size_t(parent)].right : nodes[size_t(parent)].left;
  nodes[size_t(sibling)].parent = above;
  if (above == none) {
    root = sibling;
  } else {
    Node& node = nodes[size_t(above)];
    (node.left == parent ? node.left : node.right) = sibling;
    UpdateUpwards(above);
  }
  freeNodes.push_back(parent);
}

/// Makes a branch and those above it fit their children again, as far as something changes.
void BoundsTree::UpdateUpwards(int at) {
  while (at != none) {
    Node& node = nodes[size_t(at)];
    const Node &left = nodes[size_t(node.left)], &right = nodes[size_t(node.right)];
    const Rect bounds = left.bounds.Including(right.bounds);
    const uint64_t mask = left.mask | right.mask;
    // The branches above depend only on these bounds and this mask, so they still fit.
    if (bounds == node.bounds && mask == node.mask) return;
    node.bounds = bounds;
    node.mask = mask;
    at = node.parent;
  }
}

/// Exchanges a child with a child of the other one, where that makes the other one smaller.
void BoundsTree::Rotate(int at) {
  int bestChild = none, bestGrandchild = none;
  float bestGain = 0;
  const Node& node = nodes[size_t(at)];
  for (const auto& [child, other] : {std::pair{node.left, node.right}, std::pair{node.right, node.left}}) {
    const Node& branch = nodes[size_t(other)];
    if (branch.IsLeaf()) continue;
    const float now = HalfPerimeter(branch.bounds);
    for (const auto& [up, stays] :
         {std::pair{branch.left, branch.right}, std::pair{branch.right, branch.left}}) {
      const float then = HalfPerimeter(nodes[size_t(child)].bounds.Including(nodes[size_t(stays)].bounds));
      // If the other branch measures 10 now and would measure 6 with the child in place of `up`,
      // the gain is 4. Only a real gain counts, so equal shapes stay as they are.
      if (now - then > bestGain) bestGain = now - then, bestChild = child, bestGrandchild = up;
    }
  }
  if (bestChild == none) return;
  // Has to be read before the exchange, which gives the grandchild another parent.
  const int branch = nodes[size_t(bestGrandchild)].parent;
  auto replace = [&](int parent, int from, int to) {
    Node& p = nodes[size_t(parent)];
    (p.left == from ? p.left : p.right) = to;
    nodes[size_t(to)].parent = parent;
  };
  replace(at, bestChild, bestGrandchild);
  replace(branch, bestGrandchild, bestChild);
  // The node at `at` still covers the same leaves, so only the lower branch needs new bounds and a
  // new mask.
  Node& changed = nodes[size_t(branch)];
  const Node &left = nodes[size_t(changed.left)], &right = nodes[size_t(changed.right)];
  changed.bounds = left.bounds.Including(right.bounds);
  changed.mask = left.mask | right.mask;
}

}  // namespace engine
