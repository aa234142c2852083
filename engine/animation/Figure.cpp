/*
 * Puts a person together from the parts of a sheet and keeps the body continuous when clips or
 * places change. Follow takes the clips of one step, mixes them into a pose, adds what is left of
 * the previous picture and stores the result in `pose`. Draw, PlaceOf and the other questions read
 * that pose; the rig turns it and `sway` into bones. Prepared supplies the cut-up sheet, shared
 * between figures, and renews it when the sprite changes.
 */
#include "engine/animation/Figure.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/animation/internal/Clip.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"

namespace engine {

COMPONENT(Figure, SpriteRenderer) {
  FIELD(rim);
  FIELD(rimWidth);
  FIELD(isPlain);
  STATE(EyesAreShut);
  STATE(Hips);
  STATE(RightHand);
  STATE(LeftHand);
}

static const ContentRule<Figure> needsPerson([](const Figure& self, ContentReport& report) {
  if (!self.sprite) return report.Add("a figure needs the sheet of a person", "sprite");
  const std::string& sheet = self.sprite->path;
  if (Content::Find("art/" + sheet + ".figure").empty())
    report.Add("nobody is cut out of " + sheet, "sprite");
});

namespace {

constexpr float longestSway = 0.5f;    ///< units in a frame; beyond it hair and coat do not fly
constexpr float noticeableGap = 0.1f;  ///< units; a smaller one is closed in the time of the clip's own blend
constexpr float turningWidth = 0.6f;   ///< who is mirrored without a clip opens from this width
constexpr float firmHold = 0.9f;       ///< of a pose's hold on something; from here on the hand is closed

// Seconds. The blinks are uneven, and everybody begins at another moment of their round.
constexpr float blinkRound = 13, blinkLength = 0.12f;
// The second and third lie close together and make a double blink. The last ends at 11.02, before
// the round of 13 starts again, so EyesAreShut needs no wrapping.
constexpr float blinks[] = {2.1f, 6.4f, 6.75f, 10.9f};

/// Seen from the front or back, a clip's forward leads into the picture.
Pose Centered(Pose pose) {
  if (pose.view != FigureView::Side) pose.Move(-pose[Pose::HipsX], 0);
  return pose;
}

Vector2 HipsOf(const Pose& pose) { return {pose[Pose::HipsX], pose[Pose::HipsY]}; }

}  // namespace

// Made once for a sheet and shared by the figures that show it. `pieces` is indexed by view, and
// the order in each list is the order of drawing.
struct Figure::Cut {
  struct Piece {
    FigureParts::Part part;
    Rect area;  ///< around the joint, in units
    Rect uv;
  };
  Ref<Sprite> sheet;
  std::shared_ptr<const FigureParts> parts;
  std::vector<Piece> pieces[3];
};

Figure::Figure() = default;
Figure::~Figure() = default;

// Looks first at its own cut, then at the shared ones by path. Comparing the sprite as well as the
// path renews an entry when another sprite has taken over the path; figures with the old cut keep
// it alive until they ask again.
const Figure::Cut& Figure::Prepared() const {
  if (cut && cut->sheet == sprite) return *cut;
  static std::map<std::string, std::shared_ptr<const Cut>> cuts;
  const Sprite* sheet = sprite.Get();
  const bool isThere = sheet && sheet->texture;
  std::shared_ptr<const Cut>& known = cuts[isThere ? sheet->path : ""];
  if (!known || !(known->sheet == sprite)) {
    auto made = std::make_shared<Cut>();
    made->sheet = sprite;
    // Without a sprite an empty FigureParts stands in, so `parts` is there for callers that solve
    // the rig.
    made->parts = sheet ? FigureParts::Named(sheet->path) : std::make_shared<FigureParts>();
    if (isThere) {
      constexpr float unit = FigureParts::pointsPerUnit;
      const Vector2 texture = sheet->texture->Size(), size = sheet->size * unit;
      const Rect& on = sheet->textureRect;
      // From points of the sheet, y down, to texture coordinates, y up. With a textureRect from 0
      // to 800 in a texture 1000 high and a sheet of 400 points, y 100 becomes (800 - 200) / 1000
      // = 0.6.
      const auto uv = [&](float x, float y) {
        return Vector2{(on.min.x + x / size.x * on.Width()) / texture.x,
                       (on.max.y - y / size.y * on.Height()) / texture.y};
      };
      for (int view = 0; view < 3; ++view) {
        for (const FigureParts::Part& part : made->parts->parts[view]) {
          const Rect& box = part.box;
          // The area is measured from the joint with y up: a joint at 340 60 and a box 320 50 40
          // 50 reach from -0.2, -0.4 to 0.2, 0.1.
          made->pieces[view].push_back(
              {part,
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

bool Figure::FacesLeft() const {
  const auto& m = transform->World().m;
  // The determinant of the x and y axes is negative when the object is mirrored. Compared with
  // flipX, two mirrorings cancel out.
  return (m[0] * m[5] - m[1] * m[4] < 0) != flipX;
}

void Figure::Show(const Clip& clip, float progress) { Show(clip.PoseAt(progress * clip.length)); }

void Figure::Show(const Pose& newPose) {
  pose = Centered(newPose);
  // Ends a running blend, or its rest would be added to the next pose that Follow makes.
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
  // The ranges rely on the order of Pose's channels: one inserted between Lean and OutL is
  // compared too, with a tolerance of 8.
  const auto differ = [&](int first, int last, float most) {
    for (int i = first; i <= last; ++i) {
      if (std::abs(pose.value[i] - other.pose.value[i]) > most) return true;
    }
    return false;
  };
  return !differ(Pose::HipsX, Pose::HipsY, 0.04f) && !differ(Pose::Lean, Pose::OutL, 8) &&
         !differ(Pose::FootRX, Pose::FootRY, 0.06f) && !differ(Pose::FootLX, Pose::FootLY, 0.06f);
}

Vector3 Figure::PlaceOf(Bone bone, Vector2 point) const {
  const BoneTransform place = Prepared().parts->rig.Solve(pose, sway)[std::size_t(bone)];
  const float x = place.x + place.xx * point.x + place.yx * point.y;
  const float y = place.y + place.xy * point.x + place.yy * point.y;
  return transform->ToWorld({flipX ? -x : x, y, 0});
}

Vector3 Figure::Ground() const {
  const Vector3 feet = transform->ToWorld({0, std::min(pose[Pose::FootRY], pose[Pose::FootLY]), 0});
  return {Hips().x, feet.y, feet.z};
}

// Only Follow moves blinkTime. A figure without it stays at 0, where no blink lies, and shuts its
// eyes by its pose alone.
bool Figure::EyesAreShut() const {
  return pose[Pose::Shut] >= 0.5f || std::ranges::any_of(blinks, [&](float at) {
           return blinkTime >= at && blinkTime < at + blinkLength;
         });
}

bool Figure::Shows(const FigureParts::Part& part) const {
  using When = FigureParts::When;
  const auto holds = [&](When when) {
    if (when == When::Gripping) return pose[part.bone == Bone::HandR ? Pose::HoldR : Pose::HoldL] >= firmHold;
    return when == When::Blinking ? EyesAreShut() : when == When::Plain && isPlain;
  };
  // A part with a condition of its own is shown while that holds, the others unless `unless`
  // holds. For Usually `holds` is false, so Usually in both means shown at all times.
  return part.when == When::Usually ? !holds(part.unless) : holds(part.when);
}

// Needs at least one motion. The first is the base and counts in full, whatever its weight; the
// view and `turned` come from it alone, because the others change only channel values.
void Figure::Follow(std::span<const Motion> motions, bool hardCut, float blendSeconds, float step) {
  Pose next = motions[0].clip->PoseAt(motions[0].time);
  for (const Motion& over : motions.subspan(1)) {
    if (over.weight <= 0 || over.clip->poses.empty()) continue;
    const Pose other = over.clip->PoseAt(over.time);
    for (int i = 0; i < Pose::ChannelCount; ++i) {
      // Bit i of `parts` lets channel i through. At weight 0.25, a 10 below a 50 becomes 20; the
      // next motion then goes over that result.
      if (over.parts >> i & 1) next.value[i] += (other.value[i] - next.value[i]) * over.weight;
    }
  }

  next = Centered(next);

  // The last picture, as the object sees it from where it is now.
  const PlacementDetector::Change change = placements.Take(*transform, FacesLeft());
  // `placed` is measured along the new facing, so the pose is mirrored before it is moved. Moving
  // it back by `placed` keeps the body where it was seen.
  if (change.mirrored) pose.Mirror();
  pose.Move(-change.placed.x, -change.placed.y);
  const bool wasPlaced = change.mirrored || change.placed != Vector2{};

  // Once the object itself is mirrored, a clip that still says `turned` would turn the person
  // back, so its poses are mirrored from then on. A hard cut ends this.
  if (hardCut || change.mirrored) turnIsDone = !hardCut && next.turned && !pose.turned;
  if (turnIsDone && next.turned) next.Mirror();

  // The start depends on the place: x -20 gives 20, which wraps to 7 seconds. Without std::abs,
  // std::fmod would leave a negative time negative.
  if (change.isFirst) blinkTime = std::abs(transform->Position().x);
  blinkTime = std::fmod(blinkTime + std::abs(step), blinkRound);

  if (change.isFirst) {
    restLeft = 0;
  } else if (hardCut || wasPlaced) {
    BeginBlend(next, hardCut ? blendSeconds : placementBlendTime, wasPlaced);
  } else {
    // Time is taken off only in steps that begin no blend, so the first picture of a blend has its
    // full rest.
    restLeft -= step;
  }
  if (restLeft > 0) AddRest(next);

  // `placed` is already out of `pose`, so it is taken off the object's way too. For an object
  // placed by 1 whose blend starts in full, this gives 1 - 1 - 1 + 1 = 0, and the hair stays
  // still. It must be worked out before `pose` is replaced.
  const Vector2 way = change.way - change.placed + HipsOf(next) - HipsOf(pose);
  if (way.Length() < longestSway && !change.isFirst) sway.Follow(way.x, way.y, step);
  pose = next;
}

// Reads `pose` as the picture shown last, so it has to run before Follow stores the new one.
void Figure::BeginBlend(const Pose& next, float seconds, bool wasPlaced) {
  const float gap = Distance(HipsOf(pose), HipsOf(next));
  // At a hard cut with a blend of 0.05, a gap of 0.15 takes 0.15 seconds and one of 0.6 takes 0.2.
  if (gap > noticeableGap)
    seconds = wasPlaced ? placementBlendTime : std::max(seconds, std::min(gap, placementBlendTime));
  // Beyond longestBlend both become 0. Follow then skips AddRest, which would divide by
  // restSeconds.
  restLeft = restSeconds = gap > longestBlend ? 0 : seconds;
  for (int i = 0; i < Pose::ChannelCount; ++i) rest.value[i] = pose.value[i] - next.value[i];
  restFloor = std::min({pose[Pose::FootRY], pose[Pose::FootLY], 0.f});
  const bool turns = pose.turned != next.turned && next.view == FigureView::Side;
  if (turns) {
    // Replaces the difference from the loop above: a new width of 1 gets a rest of -0.4 and opens
    // from 0.6, while one below 0.6 gets none.
    rest[Pose::Width] = std::min(turningWidth - next[Pose::Width], 0.f);
  } else if (pose.view != next.view) {
    rest[Pose::Width] = 0;
  }
}

void Figure::AddRest(Pose& next) const {
  // Falls smoothly from 1 at the cut to 0 at the end.
  const float share = SmoothStep(0, 1, restLeft / restSeconds);
  // The blend presses no foot into the ground.
  const float floors[] = {std::min(next[Pose::FootRY], restFloor * share),
                          std::min(next[Pose::FootLY], restFloor * share)};
  // The floors are taken before this loop, since it changes the feet they are made from. With a
  // foot going to 0, a restFloor of -0.1 and a share of 0.5, the foot stays at -0.05 or above.
  for (int i = 0; i < Pose::ChannelCount; ++i) next.value[i] += rest.value[i] * share;
  next[Pose::FootRY] = std::max(next[Pose::FootRY], floors[0]);
  next[Pose::FootLY] = std::max(next[Pose::FootLY], floors[1]);
}

Bounds Figure::GetBounds() const {
  // Room for a body with its arms stretched out, wherever the pose carries it.
  const Vector3 middle = transform->ToWorld({pose[Pose::HipsX], 1.1f + pose[Pose::HipsY], 0});
  const Vector3 scale = transform->WorldScale();
  // The larger scale serves both directions, so the square has room for the body when the object
  // is rotated in the plane.
  const float reach = 1.6f * std::max(std::abs(scale.x), std::abs(scale.y));
  return {middle - Vector3{reach, reach, 0}, middle + Vector3{reach, reach, 0}};
}

void Figure::Draw(DrawList& list, const Camera&) {
  const Cut& drawn = Prepared();
  const auto& pieces = drawn.pieces[int(pose.view)];
  const Sprite* sheet = drawn.sheet.Get();
  if (!sheet || !sheet->texture || pieces.empty()) return;

  const Skeleton skeleton = drawn.parts->rig.Solve(pose, sway);
  const Matrix& world = transform->World();
  const float mirrorX = flipX ? -1 : 1, mirrorY = flipY ? -1 : 1;
  const Vector3 right{world.m[0] * mirrorX, world.m[1] * mirrorX, world.m[2] * mirrorX};
  const Vector3 up{world.m[4] * mirrorY, world.m[5] * mirrorY, world.m[6] * mirrorY};
  const Color32 tint = color;
  const auto isShown = [&](const Cut::Piece& piece) { return Shows(piece.part); };
  // AddQuads reserves this many quads and drawAt fills them one after another, so both must choose
  // the parts by the same test.
  const auto shownCount = std::size_t(std::ranges::count_if(pieces, isShown));
  const auto drawAt = [&](Vector3 origin, const Paint& paint) {
    DrawList::Run run = list.AddQuads(paint, shownCount);
    Vertex* vertex = run.vertices.data();
    for (const Cut::Piece& piece : pieces) {
      if (!isShown(piece)) continue;
      const BoneTransform& bone = skeleton[std::size_t(piece.part.bone)];
      const auto corner = [&](float x, float y, float u, float v) {
        const float px = bone.x + bone.xx * x + bone.yx * y, py = bone.y + bone.xy * x + bone.yy * y;
        *vertex++ = {origin + right * px + up * py, {u, v}, tint, run.values};
      };
      corner(piece.area.min.x, piece.area.min.y, piece.uv.min.x, piece.uv.min.y);
      corner(piece.area.min.x, piece.area.max.y, piece.uv.min.x, piece.uv.max.y);
      corner(piece.area.max.x, piece.area.max.y, piece.uv.max.x, piece.uv.max.y);
      corner(piece.area.max.x, piece.area.min.y, piece.uv.max.x, piece.uv.min.y);
    }
  };
  if (rim) {
    const Paint paint{.material = rim.Get(), .block = &block, .texture = sheet->texture.Get()};
    // Drawn before the figure itself, which covers all but the edges. `right` and `up` carry the
    // object's scale, so the rim grows with it.
    for (const Vector3 way : {right, right * -1, up}) drawAt(world.Position() + way * rimWidth, paint);
  }
  drawAt(world.Position(), OwnPaint(sheet->texture.Get()));
}

}  // namespace engine
