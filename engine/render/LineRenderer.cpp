/*
 * Turns a row of points into a flat ribbon that faces the camera: two vertices for each point, one
 * to either side, and two triangles for each stretch. Draw first drops repeated points and
 * measures the whole length, since width, colour and the u coordinate follow the share of it
 * already passed.
 */
#include "engine/render/LineRenderer.h"

#include <algorithm>

#include "engine/render/Camera.h"

namespace engine {

COMPONENT(LineRenderer, Renderer) {
  FIELD(points);
  FIELD(inWorld);
  FIELD(isClosed);
  FIELD(startWidth);
  FIELD(endWidth);
  FIELD(startColor);
  FIELD(endColor);
}

Bounds LineRenderer::GetBounds() const {
  if (points.empty()) return {transform->Position(), transform->Position()};
  std::vector<Vector3> places = points;
  if (!inWorld)
    for (Vector3& place : places) place = transform->ToWorld(place);
  Bounds bounds = Around(places);
  float half = std::max(startWidth, endWidth) / 2;
  Vector3 reach{half, half, 0};
  return {bounds.min - reach, bounds.max + reach};
}

void LineRenderer::Draw(DrawList& list, const Camera& camera) {
  std::vector<Vector3> way;
  for (Vector3 point : points) {
    Vector3 p = inWorld ? point : transform->ToWorld(point);
    // A point on top of the one before is dropped, as a stretch without length has no direction to
    // build a side from.
    if (way.empty() || Distance(way.back(), p) > 1e-5f) way.push_back(p);
  }
  if (way.size() < 2) return;
  // The first point comes again at the end, so a closed triangle has 4 entries and 3 stretches,
  // and its seam has vertices for progress 1 besides those for 0.
  if (isClosed) way.push_back(way.front());
  Vector3 forward = camera.GetSight().forward;
  size_t count = way.size();
  float length = 0;
  for (size_t i = 1; i < count; ++i) length += Distance(way[i - 1], way[i]);

  DrawList::Run run = list.Add(OwnPaint(), count * 2, (count - 1) * 6);
  float gone = 0;
  for (size_t i = 0; i < count; ++i) {
    if (i > 0) gone += Distance(way[i - 1], way[i]);
    // At a corner the line is as wide across as on its straight parts, up to sharp ones.
    Vector3 before = i > 0 ? way[i] - way[i - 1] : isClosed ? way[count - 1] - way[count - 2] : Vector3();
    Vector3 after = i + 1 < count ? way[i + 1] - way[i] : isClosed ? way[1] - way[0] : Vector3();
    Vector3 sideBefore = Cross(forward, before).Normalized(), sideAfter = Cross(forward, after).Normalized();
    Vector3 side = (sideBefore + sideAfter).Normalized();
    // Dividing by this keeps the width through a corner: a right-angled turn has 0.707, so the
    // half width grows 1.41 times. The floor of 0.35 stops the growth at about 2.9 times, where a
    // sharp corner would become a long spike.
    float cosine = std::max(0.35f, std::max(Dot(side, sideBefore), Dot(side, sideAfter)));
    float progress = gone / length;
    Vector3 half = side * (Lerp(startWidth, endWidth, progress) / 2 / cosine);
    Color32 tint = Lerp(startColor, endColor, progress);
    run.vertices[i * 2] = {way[i] - half, {progress, 0}, tint, run.values};
    run.vertices[i * 2 + 1] = {way[i] + half, {progress, 1}, tint, run.values};
  }
  for (size_t i = 0; i + 1 < count; ++i) {
    uint32_t corner = run.first + uint32_t(i) * 2;
    uint32_t* index = &run.indices[i * 6];
    // Point i owns vertices 2i and 2i + 1, so the first stretch takes 0, 1, 3 and 0, 3, 2, counted
    // from run.first.
    for (uint32_t next : {corner, corner + 1, corner + 3, corner, corner + 3, corner + 2}) *index++ = next;
  }
}

}  // namespace engine
