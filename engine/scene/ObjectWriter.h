#pragma once

#include <string>

namespace engine {

class Scene;

/// Objects as text that a scene file can hold: their places, and the fields that differ from a new
/// component's. Copies of templates are written out in full. Throws where a reference cannot be written,
/// because a sibling of the same name stands before its target.
std::string WriteObjects(const Scene& scene);

}  // namespace engine
