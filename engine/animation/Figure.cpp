#include "engine/animation/Figure.h"

#include <cmath>
#include <map>

#include "engine/animation/internal/Clip.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"

namespace engine {

COMPONENT(Figure, SpriteRenderer) {}

static const ContentRule<Figure> needsPerson([](const Figure& self, ContentReport& report) {
  if (!self.sprite) return report.Add("a figure needs the sheet of a person", "sprite");
  const std::string& sheet = self.sprite->path;
  if (Content::Find("art/" + sheet + ".figure").empty())
    report.Add("nobody is cut out of " + sheet, "sprite");
});

namespace {

/// A body that is put elsewhere by more than this does not glide there, and its hair does not fly.
constexpr float farAway = 0.5f;

constexpr int placesX[] = {Pose::HipsX, Pose::FootRX, Pose::FootLX, Pose::HoldRX, Pose::HoldLX};

}  // namespace

struct Figure::Cut {
  struct Piece {
    std::size_t bone;
    Rect area;  ///< around the joint, in units
    Rect uv;
  };
  Ref<Sprite> sheet;
  std::shared_ptr<const FigureParts> parts;
  std::vector<Piece> pieces[3];
};

Figure::Figure() = default;
Figure::~Figure() = default;

const Figure::Cut& Figure::Prepared() const {
  if (cut && cut->sheet == sprite) return *cut;
  static std::map<std::string, std::shared_ptr<const Cut>> cuts;
  const Sprite* sheet = sprite.Get();
  std::shared_ptr<const Cut>& known = cuts[sheet ? sheet->path : ""];
  if (!known || !(known->sheet == sprite)) {
    auto made = std::make_shared<Cut>();
    made->sheet = sprite;
    made->parts = sheet ? FigureParts::Named(sheet->path) : std::make_shared<FigureParts>();
    if (sheet) {
      constexpr float unit = FigureParts::pointsPerUnit;
      const Vector2 texture = sheet->texture->Size(), size = sheet->size * unit;
      const Rect& on = sheet->textureRect;
      const auto uv = [&](float x, float y) {
        return Vector2{(on.min.x + x / size.x * on.Width()) / texture.x,
                       (on.max.y - y / size.y * on.Height()) / texture.y};
      };
      for (int view = 0; view < 3; ++view) {
        for (const FigureParts::Part& part : made->parts->parts[view]) {
          const Rect& box = part.box;
          made->pieces[view].push_back(
              {std::size_t(part.bone),
               {{(box.min.x - part.joint.x) / unit, (part.joint.y - box.max.y) / unit},
                {(box.max.x - part.joint.x) / unit, (part.joint.y - box.min.y) / unit}},
               {uv(box.min.x, box.max.y), uv(box.max.x, box.min.y)}});
        }
      }
    }
    known = made;
  }
  cut = known;
  return *cut;
}

void Figure::Show(const Pose& newPose) {
  pose = newPose;
  restLeft = 0;
}

void Figure::StandLike(const Figure& other) {
  pose = other.pose;
  sway = other.sway;
  restLeft = 0;
}

bool Figure::LooksLike(const Figure& other) const {
  if (!(sprite == other.sprite) || pose.view != other.pose.view || pose.turned != other.pose.turned)
    return false;
  const auto differ = [&](int first, int last, float most) {
    for (int i = first; i <= last; ++i) {
      if (std::abs(pose.value[i] - other.pose.value[i]) > most) return true;
    }
    return false;
  };
  return !differ(Pose::HipsX, Pose::HipsY, 0.04f) && !differ(Pose::Lean, Pose::OutL, 8) &&
         !differ(Pose::FootRX, Pose::FootRY, 0.06f) && !differ(Pose::FootLX, Pose::FootLY, 0.06f);
}

Vector3 Figure::PlaceOf(Bone bone) const {
  const BoneTransform place = Prepared().parts->rig.Solve(pose, sway)[std::size_t(bone)];
  return transform->ToWorld({flipX ? -place.x : place.x, place.y, 0});
}

/// How far the object went since the last time, as its own right and up.
Vector2 Figure::Moved(float seconds) {
  const Vector3 now = transform->Position();
  const Vector3 way = hasPlace ? now - lastPlace : Vector3{};
  lastPlace = now;
  hasPlace = true;
  const float facing = transform->WorldScale().x * (flipX ? -1 : 1) < 0 ? -1.f : 1.f;
  return {way.x * facing, way.y};
}

void Figure::Follow(std::span<const Motion> motions, bool hardCut, float blendSeconds, float step) {
  Pose next = motions[0].clip->PoseAt(motions[0].time);
  for (const Motion& over : motions.subspan(1)) {
    if (over.weight <= 0 || over.clip->poses.empty()) continue;
    const Pose other = over.clip->PoseAt(over.time);
    for (int i = 0; i < Pose::ChannelCount; ++i) {
      if (over.parts >> i & 1) next.value[i] += (other.value[i] - next.value[i]) * over.weight;
    }
  }

  const bool isFirst = !hasPlace;
  const Vector2 moved = Moved(step);
  const Vector2 hips{pose[Pose::HipsX], pose[Pose::HipsY]};
  if (hardCut) {
    // The clip may have carried the body to where the object is put now: then it is the world that counts.
    Vector2 jump = hips - Vector2{next[Pose::HipsX], next[Pose::HipsY]};
    const Vector2 inWorld = jump - moved;
    const Vector2 shift = inWorld.LengthSquared() < jump.LengthSquared() ? moved : Vector2{};
    jump = jump - shift;
    restLeft = isFirst || jump.Length() > farAway ? 0 : blendSeconds;
    restSeconds = blendSeconds;
    for (int i = 0; i < Pose::ChannelCount; ++i) rest.value[i] = pose.value[i] - next.value[i];
    for (const int x : placesX) {
      rest.value[x] -= shift.x;
      rest.value[x + 1] -= shift.y;
    }
    rest[Pose::Width] = 0;
  }
  if (restLeft > 0) {
    if (!hardCut) restLeft -= step;
    const float share = SmoothStep(0, 1, restLeft / std::max(restSeconds, 1e-4f));
    const float floors[] = {std::min(next[Pose::FootRY], 0.f), std::min(next[Pose::FootLY], 0.f)};
    for (int i = 0; i < Pose::ChannelCount; ++i) next.value[i] += rest.value[i] * share;
    next[Pose::FootRY] = std::max(next[Pose::FootRY], floors[0]);
    next[Pose::FootLY] = std::max(next[Pose::FootLY], floors[1]);
  }

  const Vector2 way = moved + Vector2{next[Pose::HipsX], next[Pose::HipsY]} - hips;
  if (way.Length() < farAway && !isFirst) sway.Follow(way.x, way.y, step);
  pose = next;
}

Bounds Figure::GetBounds() const {
  // Room for a body with its arms stretched out, wherever the pose carries it.
  const Vector3 middle = transform->ToWorld({pose[Pose::HipsX], 1.1f + pose[Pose::HipsY], 0});
  const Vector3 scale = transform->WorldScale();
  const float reach = 1.6f * std::max(std::abs(scale.x), std::abs(scale.y));
  return {middle - Vector3{reach, reach, 0}, middle + Vector3{reach, reach, 0}};
}

void Figure::Draw(DrawList& list, const Camera&) {
  const Cut& drawn = Prepared();
  const auto& pieces = drawn.pieces[int(pose.view)];
  const Sprite* sheet = drawn.sheet.Get();
  if (!sheet || pieces.empty()) return;

  const Skeleton skeleton = drawn.parts->rig.Solve(pose, sway);
  DrawList::Run run = list.AddQuads(OwnPaint(sheet->texture.Get()), pieces.size());
  const Matrix& world = transform->World();
  const float mirrorX = flipX ? -1 : 1, mirrorY = flipY ? -1 : 1;
  const Vector3 right{world.m[0] * mirrorX, world.m[1] * mirrorX, world.m[2] * mirrorX};
  const Vector3 up{world.m[4] * mirrorY, world.m[5] * mirrorY, world.m[6] * mirrorY};
  const Vector3 origin = world.Position();
  const Color32 tint = color;
  Vertex* vertex = run.vertices.data();
  for (const Cut::Piece& piece : pieces) {
    const BoneTransform& bone = skeleton[piece.bone];
    const auto corner = [&](float x, float y, float u, float v) {
      const float px = bone.x + bone.xx * x + bone.yx * y, py = bone.y + bone.xy * x + bone.yy * y;
      *vertex++ = {origin + right * px + up * py, {u, v}, tint, run.values};
    };
    corner(piece.area.min.x, piece.area.min.y, piece.uv.min.x, piece.uv.min.y);
    corner(piece.area.min.x, piece.area.max.y, piece.uv.min.x, piece.uv.max.y);
    corner(piece.area.max.x, piece.area.max.y, piece.uv.max.x, piece.uv.max.y);
    corner(piece.area.max.x, piece.area.min.y, piece.uv.max.x, piece.uv.min.y);
  }
}

}  // namespace engine
