#include "game/npc/grid/GridWalker.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/object/TypeTable.h"
#include "game/zuvi/targets/IZuviTarget.h"

namespace VesperinYsra {

COMPONENT(GridWalker, Component) {
  FIELD(grid);
  FIELD(MoveDirectionType);
  FIELD(ActiveSegment);
  FIELD(speed);
}

COMPONENT(GridObjectsStream, Component) {
  FIELD(grid);
  FIELD(walkerTemplate);
  FIELD(count);
  FIELD(speed);
  FIELD(MoveDirectionType);
  OPERATION(StartWalkers);
  OPERATION(StopWalkers);
  OPERATION(ChangeWalkersDirection);
}

void GridWalker::OnCreated() {
  // A stream gives its walkers their network right after this.
  if (!grid && !GetComponentInParent<GridObjectsStream>())
    Log::Error("Grid is null in " + object->name, this);
  ZuviTarget = GetComponent<IZuviTarget>();
}

static bool IsWhole(const Ref<GridConnection>& connection) {
  return connection && connection->start.point && connection->end.point;
}

void GridWalker::OnFrame() {
  if (!grid) return;
  if (!IsWhole(ActiveSegment)) {
    const auto first = std::ranges::find_if(grid->connections, IsWhole);
    if (first == grid->connections.end()) return;
    ActiveSegment = *first;
  }
  GridPoint& target = *(RunsForward() ? ActiveSegment->end : ActiveSegment->start).point;
  const Vector3 next = transform->Position() + MoveDirection() * (Time::Delta() * speed);
  if (!BypassesTarget(next, target.Position())) return transform->SetPosition(next);
  ReachedPoint(*this, target);
  SetupNextTarget();
  transform->SetPosition(target.Position());
}

void GridWalker::SetupNextTarget() {
  const auto& loop = grid->connections;
  const auto active = std::ranges::find(loop, ActiveSegment);
  if (RunsForward()) {
    ActiveSegment = active == loop.end() || active + 1 == loop.end() ? loop.front() : active[1];
  } else {
    ActiveSegment = active == loop.begin() ? loop.back() : active[-1];
  }
}

void GridObjectsStream::OnCreated() {
  if (count <= 0) return;
  if (grid) grid->CompleteLists();
  if (!grid || grid->connections.empty() || !walkerTemplate || !walkerTemplate->GetComponent<GridWalker>()) {
    return Log::Error("A stream needs a grid with connections, and a walkerTemplate with a GridWalker", this);
  }
  const auto& loop = grid->connections;
  float length = 0;
  for (const Ref<GridConnection>& connection : loop) length += connection->Length();
  const float spacing = length / float(count);

  auto connection = loop.begin();
  Vector3 position = (*connection)->start.point->Position();
  for (int i = 0; i < count; ++i) {
    CreateWalker(position, **connection);
    const float left = Distance(position, (*connection)->end.point->Position());
    if (spacing <= left) {
      position += (*connection)->Forward() * spacing;
    } else {
      if (++connection == loop.end()) return;
      position = (*connection)->start.point->Position() + (*connection)->Forward() * (spacing - left);
    }
  }
}

void GridObjectsStream::CreateWalker(Vector3 position, GridConnection& connection) {
  SceneObject& copy = Copy(*walkerTemplate, position, {}, transform);
  copy.SetActive(true);
  GridWalker& walker = *copy.GetComponent<GridWalker>();
  SetupWalker(walker, connection);
  walker.grid = grid;
  walker.ActiveSegment = connection;
  walker.MoveDirectionType = MoveDirectionType;
  walker.speed = speed;
  walker.ReachedPoint.Add(this, &GridObjectsStream::Walker_ReachedPoint);
  walkers.push_back(walker);
}

void GridObjectsStream::ChangeWalkersDirection(VesperinYsra::MoveDirectionType direction) {
  for (const Ref<GridWalker>& walker : walkers) {
    if (walker) walker->MoveDirectionType = direction;
  }
}

void GridObjectsStream::SetWalkersSpeed(float walkerSpeed) {
  for (const Ref<GridWalker>& walker : walkers) {
    if (walker) walker->speed = walkerSpeed;
  }
}

}  // namespace VesperinYsra
