#pragma once

#include "game/npc/grid/GridPoint.h"

namespace VesperinYsra {

class DepthReverb;
class LevelArea;

enum class GridConnectionType { Linear = 0, Curve = 1, Teleport = 2 };
enum class MoveDirectionType { Forward = 0, Backward = 1, Static = 2 };

/// One end of a connection.
struct GridConnectionVertex {
  Ref<GridConnection> parrent;
  Ref<GridPoint> point;
  Vector3 localTangent;  ///< the Bezier control point of this end, in the point's own space

  /// The end at `from`, with its tangent aimed at `to`.
  static GridConnectionVertex Aimed(Ref<GridConnection> owner, Ref<GridPoint> from, Ref<GridPoint> to);
  Vector3 WorldTangent() const { return point->transform->ToWorld(localTangent); }
  void SetWorldTangent(Vector3 position) { localTangent = point->transform->ToLocal(position); }
};

/// An edge of a grid network, straight or a cubic Bezier curve. Forward is from its start to its end, and a
/// path value goes from 0 at the start to 1 at the end.
class GridConnection : public Component {
 public:
  GridConnectionVertex start, end;
  GridConnectionType type = GridConnectionType::Linear;
  float connectionTime = 1;  ///< seconds that a curve takes at speed 1
  bool forwardTraversable = true, backwardTraversable = true;

  // For people.
  bool changesArea = false;
  Ref<LevelArea> forwardArea, backwardArea;  ///< entered on the way to the end, and to the start
  Ref<DepthReverb> depthReverb;

  // For grid platforms; all are path values.
  float forwardTresshold = 0.9f, backwardTresshold = 0.1f;          ///< released beyond it, one goes on
  float forwardStopPathValue = 0.9f, backwardStopPathValue = 0.1f;  ///< before an occupied intersection
  MoveDirectionType currentMoveDirection = MoveDirectionType::Static;

  Vector3 Forward() const { return (end.point->Position() - start.point->Position()).Normalized(); }
  Vector3 Backward() const { return -Forward(); }
  /// In a straight line, also of a curve.
  float Length() const { return Distance(start.point->Position(), end.point->Position()); }
  Vector3 GetPointOnCurve(float pathValue) const;
  Vector3 GetVelocityOnCurve(float pathValue) const;
  Vector3 GetDirectionOnCurve(float pathValue) const { return GetVelocityOnCurve(pathValue).Normalized(); }
  /// On the straight line of a Linear connection, else on the curve.
  Vector3 GetInterpolatedPosition(float t) const;
  /// Where the connection comes nearest to a position.
  float ClosestPathValue(Vector3 position) const;
  bool ContainsGridPoint(const Ref<GridPoint>& point) const;
  /// It ends at this point and is open in that direction.
  bool LeadsTo(const Ref<GridPoint>& point) const;
  bool IsPositionInBounds(float x) const;
  /// Opens or closes both directions.
  void SetTraversable(bool open) { forwardTraversable = backwardTraversable = open; }

  // --- Building a network
  void Init(Ref<GridPoint> startPoint, Ref<GridPoint> endPoint, GridConnectionType connectionType);
  void DisconnectStart() { Disconnect(start); }
  void DisconnectEnd() { Disconnect(end); }
  void Disconnect();
  void Inverse() { std::swap(start, end); }

  void OnCreated() override { start.parrent = end.parrent = this; }

 private:
  void Disconnect(GridConnectionVertex& vertex);
};

}  // namespace VesperinYsra
