#pragma once

#include <vector>

#include "engine/render/MeshRenderer.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// The side of the previous tile that a tile is attached to.
enum class ConnectionType { Root = 0, Top = 1, Right = 2, Bottom = 4, Left = 8 };
/// Each is a quarter of the texture: lower left, upper left, upper right, lower right.
enum class TileType { Straight = 1, Corner = 2, Trisect = 4, Cross = 8 };
enum class TileRotation { Zero0 = 1, Right90 = 2, Half180 = 4, Left270 = 8 };

struct PipeControlPoint {
  Vector3 localPosition;  ///< of the tile's middle
  ConnectionType connectionType = ConnectionType::Root;
  TileType tileType = TileType::Straight;
  TileRotation tileRotation = TileRotation::Zero0;
};

/// A pipe of square tiles, built as the mesh of the MeshRenderer beside it.
class EditablePipe : public Component {
 public:
  std::vector<PipeControlPoint> pipeControlPoints;  ///< the first is a Root
  Mesh mesh;  ///< four points a tile: bottom left, top left, bottom right, top right

  void GenerateMesh();
  /// A tile of a random type beside the last one.
  void AddPoint(ConnectionType connectionType);
  void ResetMesh();

  void OnFirstFrame() override { GenerateMesh(); }
};

}  // namespace VesperinYsra
