#pragma once

#include <memory>

#include "engine/render/MeshRenderer.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Gives the mesh renderer beside it a flat mesh of square cells, one unit each, from the lower left corner.
class Grid : public Component {
 public:
  int xSize = 0, ySize = 0;     ///< cells
  bool debugConstruct = false;  ///< builds slowly enough to be watched

  void OnCreated() override { StartRoutine(Generate()); }

 private:
  Routine Generate();

  std::unique_ptr<Mesh> mesh;
};

}  // namespace VesperinYsra
