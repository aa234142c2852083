/*
 * Builds a strip of square tiles as one mesh. AddPoint and ResetMesh change the control points and
 * then call GenerateMesh, which builds the mesh anew from them. Their order matters, since a tile
 * takes its shared edge from the one before, and the first must be a Root, as there is none before
 * it.
 */
#include "game/circuits/elements/EditablePipe.h"

#include <array>
#include <bit>

#include "engine/math/Random.h"
#include "engine/object/TypeTable.h"

namespace VesperinYsra {

RECORD(PipeControlPoint) {
  FIELD(localPosition);
  FIELD(connectionType);
  FIELD(tileType);
  FIELD(tileRotation);
}

COMPONENT(EditablePipe, Component) {
  FIELD(pipeControlPoints);
  OPERATION(GenerateMesh);
  OPERATION(AddPoint);
  OPERATION(ResetMesh);
}

namespace {

enum Corner : uint32_t { bottomLeft, topLeft, bottomRight, topRight, cornerCount };
template <class T>
using Corners = std::array<T, cornerCount>;

constexpr int tileTypes = 4;
constexpr float half = 0.5f;  ///< of a tile, and of the texture

/// The edge towards the previous tile is that one's own, so that no gap opens.
Corners<Vector3> TileCorners(const PipeControlPoint& point, const Corners<Vector3>& previous) {
  const Vector3 middle = point.localPosition;
  const Corners<Vector3> own = {middle + Vector3(-half, -half), middle + Vector3(-half, half),
                                middle + Vector3(half, -half), middle + Vector3(half, half)};
  switch (point.connectionType) {
    case ConnectionType::Root:
      return own;
    case ConnectionType::Top:
      return {previous[topLeft], own[topLeft], previous[topRight], own[topRight]};
    case ConnectionType::Right:
      return {previous[bottomRight], previous[topRight], own[bottomRight], own[topRight]};
    case ConnectionType::Bottom:
      return {own[bottomLeft], previous[bottomLeft], own[bottomRight], previous[bottomRight]};
    case ConnectionType::Left:
      return {own[bottomLeft], own[topLeft], previous[bottomLeft], previous[topLeft]};
  }
  return {};
}

Corners<Vector2> TextureCorners(const PipeControlPoint& point) {
  const TileType type = point.tileType;
  // The texture holds four tiles, two by two: the corner starts at (0, 0.5), the cross at (0.5,
  // 0).
  const Vector2 origin(type == TileType::Trisect || type == TileType::Cross ? half : 0,
                       type == TileType::Corner || type == TileType::Trisect ? half : 0);
  Corners<Vector2> uv = {origin, origin + Vector2(0, half), origin + Vector2(half, 0),
                         origin + Vector2(half, half)};
  // The place of the lowest set bit is the number of clockwise quarter turns: 4 gives two. A value
  // of 0 gives 32 turns, which end where they began.
  for (int turns = std::countr_zero(unsigned(point.tileRotation)); turns > 0; --turns)
    uv = {uv[bottomRight], uv[bottomLeft], uv[topRight], uv[topLeft]};
  return uv;
}

Vector3 StepTo(ConnectionType side) {
  return {float(side == ConnectionType::Right) - float(side == ConnectionType::Left),
          float(side == ConnectionType::Top) - float(side == ConnectionType::Bottom)};
}

}  // namespace

void EditablePipe::GenerateMesh() {
  mesh.points.clear();
  mesh.uvs.clear();
  mesh.surfaces = {{}};
  Corners<Vector3> corners{};
  for (const PipeControlPoint& point : pipeControlPoints) {
    // Comes before the tile's corners are added, so the size is its first index: the second tile
    // gets 4, 5, 6 and 6, 5, 7.
    for (const Corner corner : {bottomLeft, topLeft, bottomRight, bottomRight, topLeft, topRight})
      mesh.surfaces.front().push_back(uint32_t(mesh.points.size()) + corner);
    corners = TileCorners(point, corners);
    const Corners<Vector2> uvs = TextureCorners(point);
    mesh.points.insert(mesh.points.end(), corners.begin(), corners.end());
    mesh.uvs.insert(mesh.uvs.end(), uvs.begin(), uvs.end());
  }
  // The renderer gets a pointer to a member, so this component must outlive its use.
  GetComponent<MeshRenderer>()->mesh = &mesh;
}

void EditablePipe::AddPoint(ConnectionType connectionType) {
  // With no tile to join, the start tile is made and the side is ignored.
  if (pipeControlPoints.empty()) return ResetMesh();
  // A tile type is a single bit: a draw of 2 gives 1 << 2 = 4.
  pipeControlPoints.push_back({pipeControlPoints.back().localPosition + StepTo(connectionType),
                               connectionType, TileType(1 << Random::Range(0, tileTypes))});
  GenerateMesh();
}

void EditablePipe::ResetMesh() {
  // Half a tile up, so that the start tile stands on the origin, with y from 0 to 1.
  pipeControlPoints = {PipeControlPoint{{0, half, 0}}};
  GenerateMesh();
}

}  // namespace VesperinYsra
