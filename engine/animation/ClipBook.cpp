/*
 * Turns the text of .clips files into poses and clips that can be looked up by name. ClipReader
 * fills a book from top to bottom: `use` reads another file into the same book, `pose` stores a
 * Draft and `clip` a finished Clip, so a pose or clip must be read before a line refers to it.
 * Drafts keep legs and holds unsolved; the rig is applied when a clip places its poses or FindPose
 * asks for one. Named shares one book per name between threads, while the content check reads a
 * fresh one.
 */
#include "engine/animation/ClipBook.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <mutex>
#include <optional>

#include "engine/animation/internal/Clip.h"
#include "engine/animation/internal/ClipTarget.h"
#include "engine/animation/internal/Rig.h"
#include "engine/animation/internal/TolerantReader.h"
#include "engine/base/Log.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentCheck.h"
#include "engine/scene/TextFile.h"

namespace engine {
namespace {

// The whole word must be a number: "1.5" gives 1.5, while "1.5x" and an empty word give nothing.
std::optional<float> NumberIn(std::string_view word) {
  float value = 0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
  if (word.empty() || error != std::errc() || end != word.data() + word.size()) return {};
  return value;
}

/// The numbers of a written value: "30", "1/0.5" for two, "true", "#ff8000" or "lamp".
/// Empty for any other word.
std::vector<float> NumbersIn(std::string_view value) {
  if (value == "true") return {1};
  if (value == "false") return {0};
  if (Color color; Content::FindColor(value, color)) return {color.r, color.g, color.b, color.a};
  // Two hex digits make one part from 0 to 1, so "#ff8000" gives 1, 0.502 and 0. Without digits
  // for alpha a 1 is added, so a colour has four numbers however it is written.
  if (value.starts_with('#') && (value.size() == 7 || value.size() == 9)) {
    std::vector<float> parts;
    for (size_t i = 1; i < value.size(); i += 2) {
      int part = 0;
      std::from_chars(value.data() + i, value.data() + i + 2, part, 16);
      parts.push_back(float(part) / 255);
    }
    if (parts.size() == 3) parts.push_back(1);
    return parts;
  }
  std::vector<float> numbers;
  // Each round takes the number before the next slash: "1/0.5" gives 1, then 0.5. One part that is
  // no number makes the whole value a word, and the numbers found before it are dropped.
  while (true) {
    const size_t slash = value.find('/');
    const auto number = NumberIn(value.substr(0, slash));
    if (!number) return {};
    numbers.push_back(*number);
    if (slash == value.npos) return numbers;
    value.remove_prefix(slash + 1);
  }
}

// Sets the slopes on both sides of each gap between keys. With `even` they are the slope of the
// straight line, such as 2 from value 0 at 0 s to value 4 at 2 s; otherwise they are 0, so the
// curve eases out of one key and into the next. The smallest gap of 1e-4 keeps two keys at the
// same time from dividing by zero.
void Join(Curve& curve, bool even) {
  auto& keys = curve.keys;
  for (size_t i = 0; i + 1 < keys.size(); ++i) {
    const float slope =
        (keys[i + 1].value - keys[i].value) / std::max(keys[i + 1].time - keys[i].time, 1e-4f);
    keys[i].out = keys[i + 1].in = even ? slope : 0;
  }
}

/// The words up to the next comma.
std::string NameIn(WordReader& words) {
  // The words are joined by single spaces, which is also how ReadPose builds the names it stores,
  // so the two can be compared.
  std::string name;
  while (!words.AtEnd() && words.Peek() != ",") (name += name.empty() ? "" : " ") += words.Word();
  return name;
}

/// A pose before its limbs are solved, so that those who build on it can still change the body.
struct Draft {
  Pose pose;
  bool airborne[2] = {false, false};  ///< left and right leg are given by angles
  // The three numbers of `legR` or `legL`, for Rig::PlaceLeg. They count only while `airborne` is
  // set for that leg.
  std::array<float, 3> leg[2] = {};
  // Shift of the figure, added by Finished after the limbs are solved.
  float moveX = 0, moveY = 0;
  Pose Finished(const Rig& rig) const;
  Draft Swapped() const;
};

}  // namespace

struct ClipBook::Core {
  // Gives a pose of the book, or `swapped` filled with the mirror image of one, or null. The
  // result may point at `swapped`, so that must live as long as the result is used.
  const Draft* FindDraft(const std::string& name, Draft& swapped) const;

  Rig rig;
  // Names already taken in by `use`, so that each file is read into this book once.
  std::vector<std::string> used;
  std::map<std::string, Draft, std::less<>> poses;
  std::map<std::string, Clip, std::less<>> clips;
};

/// Reads one file into a book.
class ClipReader : TolerantReader {
 public:
  ClipReader(ClipBook& book, std::vector<std::string>& faults) : TolerantReader(faults), book(*book.core) {}

  void Read(const TextFile& file) {
    for (const TextLine& line : file.lines) {
      Try([&] { ReadBlock(line); });
    }
  }

 private:
  using Joint = Clip::PoseKey::Joint;
  struct Key {
    float time = -1;  ///< below 0: between its neighbours
    Draft draft;
    Joint joint = Joint::Flow;
  };

  // The first word chooses the reader, and the lines below belong to the block.
  void ReadBlock(const TextLine& line) {
    WordReader words(line);
    if (words.Take("use")) return Use(words);
    if (words.Take("pose")) return ReadPose(words);
    if (words.Take("clip")) return ReadClip(words);
    line.Fail("expected use, pose or clip");
  }

  void Use(WordReader& words) {
    const std::string name = words.Text();
    words.End();
    if (std::find(book.used.begin(), book.used.end(), name) != book.used.end()) return;
    // Noted before the file is read: if two files use each other, the second `use` finds the name
    // here and returns, where otherwise the reading would never end.
    book.used.push_back(name);
    const std::string file = ClipBook::FileOf(name);
    if (Content::Find(file).empty()) words.Fail("there is no file content/" + file);
    Read(*TextFile::Read(file));
    words.line.NeedNothingBelow();
  }

  // --- poses

  void ReadPose(WordReader& words) {
    std::string name;
    Draft draft;
    // Words up to `like` form the name, and those behind it the name of the pose to start from:
    // `pose crouch low like stand left` makes "crouch low" out of "stand left".
    while (!words.AtEnd()) {
      if (words.Take("like"))
        draft = DraftNamed(NameIn(words), words);
      else
        (name += name.empty() ? "" : " ") += words.Word();
    }
    for (const TextLine& line : words.line.below) {
      Try([&] {
        WordReader items(line);
        do {
          if (!ReadItem(items, draft)) items.Fail("a pose has no \"" + std::string(items.Peek()) + "\"");
        } while (items.Take(","));
        items.EndAll();
      });
    }
    // A later pose of the same name replaces the earlier one. Whatever was built on the earlier
    // one keeps its own copy.
    book.poses[name] = draft;
  }

  // Returns a copy, since the pose found may be the local `swapped`, and since callers go on to
  // change it.
  Draft DraftNamed(const std::string& name, WordReader& words) {
    Draft swapped;
    const Draft* found = book.FindDraft(name, swapped);
    if (!found) words.Fail("no pose is called \"" + name + "\"");
    return *found;
  }

  /// One `name numbers…` of a pose. False for anything else, which stays.
  bool ReadItem(WordReader& words, Draft& into) {
    Pose& pose = into.pose;
    if (words.Take("front")) return pose.view = FigureView::Front, true;
    if (words.Take("back")) return pose.view = FigureView::Back, true;
    if (words.Take("side")) return pose.view = FigureView::Side, true;
    if (words.Take("turned")) return pose.turned = true;

    // `first` is the place in Pose::value where the numbers go, one after the other. The negative
    // values mark items that are kept in the Draft instead.
    struct Row {
      std::string_view name;
      int first, count;
    };
    constexpr int leg = -1, move = -2;
    constexpr Row rows[] = {
        {"hips", Pose::HipsX, 2},   {"lean", Pose::Lean, 1},    {"chest", Pose::Chest, 1},
        {"head", Pose::Head, 1},    {"armR", Pose::ArmR, 3},    {"armL", Pose::ArmL, 3},
        {"outR", Pose::OutR, 1},    {"outL", Pose::OutL, 1},    {"footR", Pose::FootRX, 3},
        {"footL", Pose::FootLX, 3}, {"holdR", Pose::HoldRX, 2}, {"holdL", Pose::HoldLX, 2},
        {"coat", Pose::Coat, 1},    {"hair", Pose::Hair, 1},    {"width", Pose::Width, 1},
        {"spin", Pose::Spin, 1},    {"legR", leg, 3},           {"legL", leg, 3},
        {"move", move, 2},          {"shut", Pose::Shut, 1},
    };
    const auto row =
        std::find_if(std::begin(rows), std::end(rows), [&](auto& r) { return r.name == words.Peek(); });
    if (row == std::end(rows)) return false;
    words.Word();
    // The first number is required; those left out behind it become 0. `footR 0.2` therefore sets
    // 0.2, 0, 0 and does not keep the second and third number of the pose it is based on.
    float numbers[3] = {float(words.Number())};
    for (int i = 1; i < row->count && words.NextIsNumber(); ++i) numbers[i] = float(words.Number());

    // Right is index 1 and left is 0 in `airborne` and `leg`.
    const bool right = row->name.ends_with('R');
    if (row->first == leg) {
      into.airborne[right] = true;
      into.leg[right] = {numbers[0], numbers[1], numbers[2]};
    } else if (row->first == move) {
      into.moveX = numbers[0];
      into.moveY = numbers[1];
    } else {
      std::copy_n(numbers, row->count, &pose.value[size_t(row->first)]);
    }
    // The item written last decides how a limb is placed. A foot position cancels leg angles taken
    // over from another pose, arm angles let go of a hold, and a hold point takes hold again;
    // Finished reads these marks.
    if (row->name.starts_with("foot")) into.airborne[right] = false;
    if (row->name.starts_with("arm")) pose[right ? Pose::HoldR : Pose::HoldL] = 0;
    if (row->name.starts_with("hold")) pose[right ? Pose::HoldR : Pose::HoldL] = 1;
    return true;
  }

  // --- clips

  void ReadClip(WordReader& words) {
    Clip clip;
    clip.name = words.Text();
    Draft look;
    bool looks = false, reversed = false;
    const Clip* model = nullptr;
    float seconds = 0, blend = 0;
    // The words of the head may come in any order, so `like` and `reverse` only note the model
    // here. It is copied below, once length and `loop` are known.
    while (!words.AtEnd()) {
      if (words.NextIsNumber())
        seconds = float(words.Number());
      else if (words.Take("loop"))
        clip.loops = true;
      else if (words.Take("blend"))
        blend = float(words.Number());
      else if (words.Peek() == "like" || words.Peek() == "reverse") {
        reversed = words.Word() == "reverse";
        const std::string name = words.Text();
        const auto found = book.clips.find(name);
        if (found == book.clips.end()) words.Fail("no clip is called " + name);
        model = &found->second;
      } else if (ReadItem(words, look))
        looks = true;
      else
        words.Fail("a clip has no \"" + std::string(words.Peek()) + "\"");
    }
    if (model)
      Imitate(clip, *model, seconds, reversed);
    else if (seconds > 0)
      clip.length = seconds;
    else
      words.Fail("a clip needs its length in seconds");
    // Must follow Imitate, which overwrites the whole clip with the model and would lose this
    // value.
    if (blend > 0) clip.blend = blend;

    // The lines are read after the length is settled, because `end` in an event needs it. If they
    // hold poses, these replace all those of the model; if not, the model's stay.
    std::vector<Key> keys;
    for (const TextLine& line : words.line.below) {
      Try([&] { ReadClipLine(line, clip, keys); });
    }
    if (!keys.empty()) PlacePoses(clip, keys, words);
    // The view and turn in the clip's head win over those of each pose, also of poses taken from a
    // model.
    if (looks) {
      for (auto& key : clip.poses) key.pose.view = look.pose.view, key.pose.turned = look.pose.turned;
    }
    clip.Settle();
    // Stored last, so `clip walk 2 like walk` can still copy the earlier clip of that name before
    // replacing it.
    book.clips[clip.name] = std::move(clip);
  }

  static void Imitate(Clip& clip, const Clip& model, float seconds, bool reversed) {
    const std::string name = clip.name;
    // A loop is inherited only forwards. A reversed clip loops if its own head says so.
    const bool loops = clip.loops || (model.loops && !reversed);
    clip = model;
    clip.name = name;
    clip.loops = loops;
    clip.length = seconds > 0 ? seconds : model.length;
    const float stretch = clip.length / model.length;
    // With a model of 2 s and a new length of 1 s, `stretch` is 0.5: a time of 1.5 becomes 0.75,
    // or 0.25 when reversed.
    const auto moved = [&](float time) { return (reversed ? model.length - time : time) * stretch; };
    for (auto& key : clip.poses) key.time = moved(key.time);
    for (auto& event : clip.events) event.time = moved(event.time);
    for (auto& key : clip.speed.keys) key.time = moved(key.time), key.value /= stretch;
    for (auto& field : clip.fields) {
      for (Curve& curve : field.numbers) {
        for (auto& key : curve.keys) {
          key.time = moved(key.time);
          // Slopes are per second, so in half the time they must be twice as steep to reach the
          // same values.
          key.in /= stretch;
          key.out /= stretch;
          // Backwards, the slope that led out of a key leads into it, and a rise becomes a fall.
          if (reversed) std::swap(key.in, key.out), key.in = -key.in, key.out = -key.out;
        }
        if (reversed) std::reverse(curve.keys.begin(), curve.keys.end());
      }
    }
    if (reversed) {
      // Mirrored times run from late to early; turning the lists round puts them in rising order
      // again.
      std::reverse(clip.poses.begin(), clip.poses.end());
      std::reverse(clip.speed.keys.begin(), clip.speed.keys.end());
      clip.events.clear();  // what was called on the way there isn't undone on the way back
    }
  }

  void ReadClipLine(const TextLine& line, Clip& clip, std::vector<Key>& keys) {
    WordReader words(line);
    if (words.Take("on")) return ReadEvent(words, clip);
    if (words.Take("speed")) {
      Clip::FieldTrack track;
      ReadTrack(words, track, true);
      if (track.numbers.empty()) words.Fail("a speed is a number");
      clip.speed = track.numbers[0];
      return words.EndAll();
    }
    if (words.Take("set")) {
      Clip::FieldTrack track;
      track.path = words.Text();
      ReadTrack(words, track, false);
      clip.fields.push_back(std::move(track));
      return words.EndAll();
    }
    Key key;
    // Without a number the time stays -1, and PlacePoses fills it in once all keys are known.
    if (words.NextIsNumber()) key.time = float(words.Number());
    key.draft = DraftNamed(NameIn(words), words);
    // What follows the pose's name changes this key's copy alone, not the pose in the book.
    while (words.Take(",")) {
      if (words.Take("stop"))
        key.joint = Joint::Stop;
      else if (words.Take("linear"))
        key.joint = Joint::Linear;
      else if (words.Take("hold"))
        key.joint = Joint::Hold;
      else if (!ReadItem(words, key.draft))
        words.Fail("a pose has no \"" + std::string(words.Peek()) + "\"");
    }
    words.EndAll();
    keys.push_back(std::move(key));
  }

  static void ReadEvent(WordReader& words, Clip& clip) {
    Clip::Event event;
    // The clip's length must be final here; ReadClip sees to that before it reads the lines.
    event.time = words.Take("end") ? clip.length : float(words.Number());
    event.operation = words.Text();
    event.argument = words.Peek() == "\"" ? words.Text() : std::string(words.Rest());
    words.EndAll();
    // Calls of the same moment keep their order.
    auto& events = clip.events;
    // Goes in before the first later event, so the list is sorted whatever the order of the lines:
    // with events at 0.5 and 1, another at 0.5 lands between them.
    const auto at =
        std::find_if(events.begin(), events.end(), [&](auto& other) { return other.time > event.time; });
    events.insert(at, std::move(event));
  }

  /// `value` or `time:value time:value …`; truth values and words change at once,
  /// `linear` and `even` forbid easing.
  static void ReadTrack(WordReader& words, Clip::FieldTrack& track, bool even) {
    bool steps = false;
    while (!words.AtEnd()) {
      if (words.Take("linear")) {
        even = true;
        continue;
      }
      const std::string key = words.Text();
      const size_t colon = key.find(':');
      // A value without a colon counts from time 0, so `set` with a single value makes a track
      // with one key.
      const auto time = colon == key.npos ? 0.f : NumberIn(std::string_view(key).substr(0, colon));
      const std::string value = colon == key.npos ? key : key.substr(colon + 1);
      if (!time) words.Fail("\"" + key + "\" is no time:value");
      const std::vector<float> numbers = NumbersIn(value);
      steps |= value == "true" || value == "false";
      track.words.emplace_back(*time, value);
      // One curve for each part of a value: "0:1/0.5" fills two. A word that is no number adds no
      // keys and lives on in `words` alone.
      track.numbers.resize(std::max(track.numbers.size(), numbers.size()));
      for (size_t i = 0; i < numbers.size(); ++i) track.numbers[i].keys.push_back({*time, numbers[i]});
    }
    // Done after the last word, so `linear` holds for the whole track wherever it stands, and a
    // single true or false makes all of it jump. The infinite slopes that mark a jump must come
    // after Join, which would overwrite them.
    for (Curve& curve : track.numbers) {
      Join(curve, even);
      if (!steps) continue;
      for (auto& key : curve.keys) key.in = key.out = std::numeric_limits<float>::infinity();
    }
  }

  void PlacePoses(Clip& clip, std::vector<Key>& keys, WordReader& words) {
    // Poses without a time stand evenly between those that have one.
    if (keys[0].time < 0) keys[0].time = 0;
    // A loop's last pose is not put at the end, since the first pose returns there. Four poses
    // without times in a loop of 1 s stand at 0, 0.25, 0.5 and 0.75.
    if (!clip.loops && keys.size() > 1 && keys.back().time < 0) keys.back().time = clip.length;
    for (size_t i = 1; i < keys.size(); ++i) {
      if (keys[i].time >= 0) continue;
      size_t next = i;
      while (next < keys.size() && keys[next].time < 0) ++next;
      const float from = keys[i - 1].time, to = next < keys.size() ? keys[next].time : clip.length;
      // Each pose takes its share of the gap that is left. Between 0 and 0.9, the first of two
      // gets 0 + 0.9 / 3 = 0.3 and the second 0.3 + 0.6 / 2 = 0.6.
      keys[i].time = from + (to - from) / float(next - i + 1);
    }
    clip.poses.clear();
    for (const Key& key : keys) {
      Clip::PoseKey& made = clip.poses.emplace_back();
      made.time = key.time;
      made.pose = key.draft.Finished(book.rig);
      made.joint = key.joint;
    }
    // Times must rise strictly, so two poses at the same moment are a fault too. The small
    // allowance at the end is for rounding.
    const auto late = [](const Clip::PoseKey& a, const Clip::PoseKey& b) { return a.time >= b.time; };
    if (std::adjacent_find(clip.poses.begin(), clip.poses.end(), late) != clip.poses.end() ||
        clip.poses.back().time > clip.length + 1e-4f) {
      words.Fail("its poses are not in the order of their times, or go beyond its end");
    }
    // A copy of the first pose at the end closes the loop, so the last written pose has something
    // to move towards. A single pose needs none.
    if (clip.loops && clip.poses.size() > 1) {
      clip.poses.push_back(clip.poses.front());
      clip.poses.back().time = clip.length;
    }
  }

  ClipBook::Core& book;
};

static const ContentFileRule checkClips(".clips", [](const std::string& path, ContentReport& report) {
  std::vector<std::string> faults;
  // Files that this one uses are read along with it, so that their poses and clips are known;
  // their faults are sorted out below by the path at the start.
  ClipBook().Read(Content::ReadFile(path), Content::ShownPath(path), faults);
  // Those of the files that it uses are told there.
  for (const std::string& fault : faults) {
    if (fault.starts_with(Content::ShownPath(path))) report.mistakes.push_back(fault);
  }
  const std::shared_ptr<const TextFile> file = TextFile::Read(path);
  // A second pass over the text, as the finished clips no longer know their line numbers. It
  // checks that the fields and operations named in clips exist.
  for (const TextLine& clip : file->lines) {
    for (const TextLine& line : clip.below) {
      WordReader words(line);
      if (words.Take("set")) {
        const std::string mistake = ClipTarget::MistakeInName(words.Text());
        if (!mistake.empty()) report.AddAt(path, line.number, mistake);
      } else if (words.Take("on")) {
        words.Word();  // when
        report.NeedOperationAt(path, line.number, words.Text());
      }
    }
  }
});

ClipBook::ClipBook() : core(std::make_unique<Core>()) {}
ClipBook::~ClipBook() = default;

std::shared_ptr<const ClipBook> ClipBook::Named(const std::string& name) {
  static std::mutex lock;  // books are also read in the background
  // Held while the book is read, so a second thread that asks for the same name waits and then
  // gets the finished book. `use` doesn't come through here but reads into its own book, so the
  // lock is not taken twice.
  const std::lock_guard guard(lock);
  static std::map<std::string, std::shared_ptr<const ClipBook>> books;
  std::shared_ptr<const ClipBook>& known = books[name];
  if (known) return known;
  auto book = std::make_shared<ClipBook>();
  std::vector<std::string> faults;
  try {
    const std::string file = FileOf(name);
    book->Read(Content::ReadFile(file), Content::ShownPath(file), faults);
  } catch (const std::exception& error) {
    faults.push_back(error.what());
  }
  for (const std::string& fault : faults) Log::Error(fault);
  // Kept also after faults, with whatever could be read. They are thus logged once, and the caller
  // gets a book, never null.
  return known = book;
}

void ClipBook::Read(std::string text, const std::string& file, std::vector<std::string>& faults) {
  try {
    // Adds to what the book already holds, with later poses and clips replacing those of the same
    // name.
    ClipReader(*this, faults).Read(*TextFile::Parse(file, std::move(text)));
  } catch (const ContentError& error) {
    faults.push_back(error.what());
  }
}

// The result points into the book and is valid only as long as the book lives. Null when there is
// no such clip.
const Clip* ClipBook::Find(std::string_view name) const {
  const auto found = core->clips.find(name);
  return found == core->clips.end() ? nullptr : &found->second;
}

bool ClipBook::FindPose(const std::string& name, Pose& pose) const {
  Draft swapped;
  const Draft* draft = core->FindDraft(name, swapped);
  // The limbs are solved anew on each call, and `pose` is left as it was when the name is unknown.
  if (draft) pose = draft->Finished(core->rig);
  return draft;
}

const std::map<std::string, Clip, std::less<>>& ClipBook::Clips() const { return core->clips; }

const std::string& ClipBook::NameOf(const Clip& clip) { return clip.name; }

const Draft* ClipBook::Core::FindDraft(const std::string& name, Draft& swapped) const {
  // A pose written under the full name wins over a mirrored one. Otherwise "step left" is made
  // from "step right", and the other way round; only the last word is exchanged.
  if (const auto found = poses.find(name); found != poses.end()) return &found->second;
  std::string other = name;
  if (name.ends_with(" left"))
    other.replace(name.size() - 4, 4, "right");
  else if (name.ends_with(" right"))
    other.replace(name.size() - 5, 5, "left");
  else
    return nullptr;
  const auto found = poses.find(other);
  if (found == poses.end()) return nullptr;
  swapped = found->second.Swapped();
  return &swapped;
}

// Leg angles are still outside the pose, so they and their marks must change sides along with it.
// The shift stays as it is.
Draft Draft::Swapped() const {
  Draft other = *this;
  other.pose = pose.Swapped();
  std::swap(other.airborne[0], other.airborne[1]);
  std::swap(other.leg[0], other.leg[1]);
  return other;
}

Pose Draft::Finished(const Rig& rig) const {
  // Works on a copy, so the draft stays unsolved and others can still build on it.
  Pose done = pose;
  for (const bool right : {false, true}) {
    if (airborne[right]) rig.PlaceLeg(done, right, leg[right][0], leg[right][1], leg[right][2]);
    if (done[right ? Pose::HoldR : Pose::HoldL] > 0)
      rig.ReachHold(done, right);
    else
      rig.RestHold(done, right);
  }
  // Each entry is an x with its y behind it. Hips, feet and hold points move by the same amount
  // and only after solving, so their distances remain those that the rig worked with.
  for (const int x : {Pose::HipsX, Pose::FootRX, Pose::FootLX, Pose::HoldRX, Pose::HoldLX}) {
    done.value[x] += moveX;
    done.value[x + 1] += moveY;
  }
  return done;
}

}  // namespace engine
