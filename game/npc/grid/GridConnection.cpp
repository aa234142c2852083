/*
 * Holds the shape of one connection between two grid points and its links to them. A path value
 * runs from 0 at the start to 1 at the end, and is turned into a place on a straight line or a
 * Bezier curve, or found again from a place. The positions are read from both points without a
 * check, so both ends must be set first; Init sets them and Disconnect clears them.
 */
#include "game/npc/grid/GridConnection.h"

#include "engine/object/TypeTable.h"
#include "game/common/Helper.h"
#include "game/common/TransformExtensions.h"
#include "game/core/levels/LevelArea.h"
#include "game/services/sound/SoundReverbZone.h"

namespace VesperinYsra {

namespace {
constexpr float shortTangentShare = 0.25f;  ///< of a connection shorter than 1
constexpr int closestPathValueSamples = 256;
}  // namespace

RECORD(GridConnectionVertex) {
  FIELD(point);
  FIELD(localTangent);
}

COMPONENT(GridConnection, Component) {
  FIELD(forwardTresshold);
  FIELD(backwardTresshold);
  FIELD(forwardStopPathValue);
  FIELD(backwardStopPathValue);
  FIELD(start);
  FIELD(end);
  FIELD(type);
  FIELD(connectionTime);
  FIELD(currentMoveDirection);
  FIELD(forwardTraversable);
  FIELD(backwardTraversable);
  FIELD(forwardArea);
  FIELD(backwardArea);
  FIELD(changesArea);
  FIELD(depthReverb);
  OPERATION(SetTraversable);
}

GridConnectionVertex GridConnectionVertex::Aimed(Ref<GridConnection> owner, Ref<GridPoint> from,
                                                 Ref<GridPoint> to) {
  // The direction is taken into the space of the point that it leaves, and its length is measured
  // there. A distance of 4 gives a tangent of length 1, and one of 0.8 gives 0.2, since two
  // tangents of full length would overshoot so short a connection.
  const Vector3 direction = TransformExtensions::WorldToLocal(
      *from->transform, to->Position() - from->Position(), TransformType::Vector);
  return {owner, from, direction.Length() < 1 ? direction * shortTangentShare : direction.Normalized()};
}

Vector3 GridConnection::GetPointOnCurve(float pathValue) const {
  return Bezier::GetPoint(start.point->Position(), start.WorldTangent(), end.WorldTangent(),
                          end.point->Position(), pathValue);
}

Vector3 GridConnection::GetVelocityOnCurve(float pathValue) const {
  return Bezier::GetFirstDerivative(start.point->Position(), start.WorldTangent(), end.WorldTangent(),
                                    end.point->Position(), pathValue);
}

Vector3 GridConnection::GetInterpolatedPosition(float t) const {
  if (type != GridConnectionType::Linear) return GetPointOnCurve(t);
  return Lerp(start.point->Position(), end.point->Position(), t);
}

float GridConnection::ClosestPathValue(Vector3 position) const {
  // Tries 257 evenly spaced values, both ends included, so the answer is a multiple of 1/256. On a
  // straight connection 10 long, a place 3 from the start gives 77/256, about 0.301. Of equally
  // near values the lowest wins.
  float closest = 0, least = INFINITY;
  for (int sample = 0; sample <= closestPathValueSamples; ++sample) {
    const float pathValue = float(sample) / closestPathValueSamples;
    const float distance = Distance(GetInterpolatedPosition(pathValue), position);
    if (distance >= least) continue;
    least = distance;
    closest = pathValue;
  }
  return closest;
}

bool GridConnection::ContainsGridPoint(const Ref<GridPoint>& point) const {
  // An end that is not set holds no point, so without the first check a null point would count as
  // contained.
  return point && (start.point == point || end.point == point);
}

bool GridConnection::LeadsTo(const Ref<GridPoint>& point) const {
  return (end.point == point && forwardTraversable) || (start.point == point && backwardTraversable);
}

bool GridConnection::IsPositionInBounds(float x) const {
  // The order of the ends does not matter, and the ends themselves are outside: between 5 and 2,
  // an x of 3 is in and 5 is not. A vertical connection contains no x at all.
  const float startX = start.point->Position().x, endX = end.point->Position().x;
  return x > std::min(startX, endX) && x < std::max(startX, endX);
}

void GridConnection::Init(Ref<GridPoint> startPoint, Ref<GridPoint> endPoint,
                          GridConnectionType connectionType) {
  // Each end aims at the other, so both tangents point inwards. The points' own lists of
  // connections are not touched here.
  start = GridConnectionVertex::Aimed(this, startPoint, endPoint);
  end = GridConnectionVertex::Aimed(this, endPoint, startPoint);
  type = connectionType;
}

void GridConnection::Disconnect() {
  DisconnectStart();
  DisconnectEnd();
}

void GridConnection::Disconnect(GridConnectionVertex& vertex) {
  // The point must drop this connection before the vertex is reset, as the reset loses the way to
  // it. The list shrinks here, so a caller that loops over a point's connections needs a copy. On
  // a vertex already cleared this does nothing.
  if (vertex.point) std::erase(vertex.point->connections, Ref<GridConnection>(this));
  vertex = {};
}

}  // namespace VesperinYsra
