/*
 * Builds the mesh in two passes: first the vertices row by row, then two triangles for each cell
 * that index them. The renderer gets the mesh while it is still empty, and it is filled in place.
 */
#include "game/world/props/Grid.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

COMPONENT(Grid, Component) {
  FIELD(xSize);
  FIELD(ySize);
  FIELD(debugConstruct);
}

Routine Grid::Generate() {
  constexpr float pause = 0.05f;  ///< seconds after each vertex and each cell
  mesh = std::make_unique<Mesh>();
  mesh->path = "Procedural Grid";
  GetComponent<MeshRenderer>()->mesh = mesh.get();
  // A size below 1 counts as 1 here, so the uv division never divides by zero. The cell loops use
  // the size as given and then add no triangles.
  const uint32_t columns = uint32_t(std::max(xSize, 1)), rows = uint32_t(std::max(ySize, 1));
  for (uint32_t y = 0; y <= rows; ++y) {
    for (uint32_t x = 0; x <= columns; ++x) {
      mesh->points.push_back({float(x), float(y), 0});
      mesh->uvs.push_back({float(x) / float(columns), float(y) / float(rows)});
      if (debugConstruct) co_await Seconds(pause);
    }
  }
  std::vector<uint32_t>& triangles = mesh->surfaces.emplace_back();
  for (int y = 0; y < ySize; ++y) {
    for (int x = 0; x < xSize; ++x) {
      // With xSize 3 a row has 4 vertices, so cell (1, 2) has corner 9 and above 13, and its
      // triangles are 9, 13, 10 and 10, 13, 14.
      const uint32_t corner = uint32_t(y) * (columns + 1) + uint32_t(x), above = corner + columns + 1;
      triangles.insert(triangles.end(), {corner, above, corner + 1, corner + 1, above, above + 1});
      if (debugConstruct) co_await Seconds(pause);
    }
  }
}

}  // namespace VesperinYsra
