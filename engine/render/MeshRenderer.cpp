/*
 * Reads meshes from .obj files and draws them with one run for each surface that has corners.
 * GetBounds and Draw both go through Loaded, so the file is read by whichever comes first, unless
 * ReadAhead came before. The points stay local in the mesh and are brought into the world at each
 * draw.
 */
#include "engine/render/MeshRenderer.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "engine/base/Log.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"

namespace engine {

RECORD(Mesh, Asset) {}
static AssetFiles<Mesh> files("meshes/", {".obj"});

COMPONENT(MeshRenderer, Renderer) {
  FIELD(mesh);
  FIELD(materials);
  FIELD(color);
}

/// Points (v), places in the picture (vt), polygons (f) and the start of another surface (usemtl).
static bool ReadObj(const std::string& path, std::vector<Vector3>& points, std::vector<Vector2>& uvs,
                    std::vector<std::vector<uint32_t>>& surfaces) {
  if (Content::Find(path).empty()) return false;
  std::istringstream file(Content::ReadFile(path));
  std::vector<Vector3> places;
  std::vector<Vector2> laidOn;
  // Maps a pair of place and texture place, both counted from 1, to its vertex. Corners with the
  // same pair share one; a place used with two texture places becomes two vertices.
  std::map<std::pair<int, int>, uint32_t> known;
  surfaces.clear();
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line);
    std::string word;
    words >> word;
    if (word == "v") {
      Vector3& p = places.emplace_back();
      words >> p.x >> p.y >> p.z;
    } else if (word == "vt") {
      Vector2& uv = laidOn.emplace_back();
      words >> uv.x >> uv.y;
    } else if (word == "usemtl") {
      surfaces.emplace_back();
    } else if (word == "f") {
      // Faces that come before the first usemtl get a surface too. The order of surfaces matters,
      // as MeshRenderer picks materials by it.
      if (surfaces.empty()) surfaces.emplace_back();
      std::vector<uint32_t> corners;
      while (words >> word) {
        int place = 0, uv = 0;
        // "7/3/2" gives place 7 and uv 3; "7" and "7//2" leave uv at 0, which means none.
        std::sscanf(word.c_str(), "%d/%d", &place, &uv);
        // Negative numbers count back from what has been read so far: with 8 places, -1 becomes 8.
        if (place < 0) place += int(places.size()) + 1;
        if (uv < 0) uv += int(laidOn.size()) + 1;
        if (place < 1 || place > int(places.size()) || uv > int(laidOn.size())) return false;
        auto [corner, isNew] = known.try_emplace({place, uv}, uint32_t(points.size()));
        if (isNew) {
          points.push_back(places[size_t(place) - 1]);
          uvs.push_back(uv > 0 ? laidOn[size_t(uv) - 1] : Vector2());
        }
        corners.push_back(corner->second);
      }
      // Cuts the polygon into a fan around its first corner: a, b, c, d gives a, b, c and a, c, d.
      // Fewer than three corners give nothing.
      for (size_t i = 2; i < corners.size(); ++i)
        for (uint32_t corner : {corners[0], corners[i - 1], corners[i]}) surfaces.back().push_back(corner);
    }
  }
  return true;
}

const Mesh& Mesh::Loaded() const {
  // A mesh with points built by code is left as it is. The flag is set after a failure too, so the
  // error is logged once and not at each draw.
  if (!isRead && points.empty() && !path.empty()) {
    auto& self = const_cast<Mesh&>(*this);
    if (!ReadObj(path, self.points, self.uvs, self.surfaces))
      Log::Error("there is no sound mesh in content/" + path);
  }
  isRead = true;
  return *this;
}

Bounds MeshRenderer::GetBounds() const {
  const Matrix& world = transform->World();
  if (!mesh) return {world.Position(), world.Position()};
  Bounds local = Around(mesh->Loaded().points);
  Vector3 middle = world.Point(local.Center()), half = local.Extents();
  const float* m = world.m;
  // Gives the half size of the upright box around the turned one without turning eight corners. A
  // square with half sides of 1, turned by 45 degrees, reaches 0.707 + 0.707 = 1.41.
  auto reach = [&](int row) {
    return std::abs(m[row]) * half.x + std::abs(m[4 + row]) * half.y + std::abs(m[8 + row]) * half.z;
  };
  Vector3 extents{reach(0), reach(1), reach(2)};
  return {middle - extents, middle + extents};
}

void MeshRenderer::Draw(DrawList& list, const Camera&) {
  if (!mesh) return;
  const Mesh& shown = mesh->Loaded();
  const Matrix& world = transform->World();
  Color32 plain = color;
  for (size_t surface = 0; surface < shown.surfaces.size(); ++surface) {
    const std::vector<uint32_t>& corners = shown.surfaces[surface];
    if (corners.empty()) continue;
    Paint paint = OwnPaint();
    if (surface < materials.size() && materials[surface]) paint.material = materials[surface].Get();
    // OwnPaint hands out the one cache of this renderer, so only the first surface may use it.
    if (surface > 0) paint.cache = nullptr;
    DrawList::Run run = list.Add(paint, shown.points.size(), corners.size());
    // Each surface gets the full set of points, so its indices need only run.first added.
    for (size_t i = 0; i < shown.points.size(); ++i)
      run.vertices[i] = {world.Point(shown.points[i]), i < shown.uvs.size() ? shown.uvs[i] : Vector2(),
                         i < shown.colors.size() ? Color32(Color(shown.colors[i]) * color) : plain,
                         run.values};
    // An index beyond the points is drawn as point 0.
    for (size_t i = 0; i < corners.size(); ++i)
      run.indices[i] = run.first + (corners[i] < shown.points.size() ? corners[i] : 0);
  }
}

}  // namespace engine
