#include "engine/animation/ClipBook.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "engine/animation/TextLines.h"
#include "engine/platform/Log.h"
#include "engine/platform/Platform.h"

namespace engine {
namespace {

/// The numbers of a written value: "30", "(0.5,1)", "true" or "#ff8000". Empty for any other word.
std::vector<float> Numbers(std::string_view value) {
  if (value == "true") return {1};
  if (value == "false") return {0};
  std::vector<float> numbers;
  if (value.starts_with('#') && (value.size() == 7 || value.size() == 9)) {
    for (std::size_t i = 1; i < value.size(); i += 2) {
      int part = 0;
      std::from_chars(value.data() + i, value.data() + i + 2, part, 16);
      numbers.push_back(static_cast<float>(part) / 255);
    }
    if (numbers.size() == 3) numbers.push_back(1);
    return numbers;
  }
  if (value.starts_with('(') && value.ends_with(')')) {
    for (const std::string& part : Items(value.substr(1, value.size() - 2))) {
      const auto number = Number(part);
      if (!number) return {};
      numbers.push_back(*number);
    }
    return numbers;
  }
  if (const auto number = Number(value)) numbers.push_back(*number);
  return numbers;
}

void Smooth(Curve& curve, bool even) {
  auto& keys = curve.keys;
  for (std::size_t i = 0; i + 1 < keys.size(); ++i) {
    const float slope = (keys[i + 1].value - keys[i].value) / std::max(keys[i + 1].time - keys[i].time, 1e-4f);
    keys[i].out = keys[i + 1].in = even ? slope : 0;
  }
}

}  // namespace

/// Reads one file into a book.
class ClipReader {
 public:
  ClipReader(ClipBook& book, const std::string& file, const ClipBook::Finder& find, std::vector<std::string>& faults)
      : book(book), file(file), find(find), faults(faults) {}

  void Read(std::string_view text) {
    while (!text.empty()) {
      const std::size_t end = text.find('\n');
      ++line;
      const std::string_view raw = WithoutComment(text.substr(0, end));
      const bool inner = raw.starts_with(' ') || raw.starts_with('\t');
      if (const std::string content = Trimmed(raw); !content.empty()) {
        if (inner) ReadInner(content);
        else ReadHeader(content);
      }
      if (end == std::string_view::npos) break;
      text.remove_prefix(end + 1);
    }
    Finish();
  }

 private:
  using Draft = ClipBook::Draft;
  struct Key {
    float time = -1;  ///< below 0: between its neighbours
    Draft draft;
    Clip::PoseKey::Joint joint = Clip::PoseKey::Joint::Flow;
  };

  void Fault(const std::string& what) { faults.push_back(file + ":" + std::to_string(line) + ": " + what); }

  void ReadHeader(const std::string& content) {
    Finish();
    std::vector<std::string> words = Words(content);
    if (words[0] == "use" && words.size() == 2) return Use(words[1]);
    if (words.size() < 2 || (words[0] != "pose" && words[0] != "clip")) {
      return Fault("expected use, pose or clip, not \"" + content + "\"");
    }
    if (words[0] == "pose") return StartPose(content.substr(5));
    StartClip(words);
  }

  void Use(const std::string& name) {
    if (std::find(book.used.begin(), book.used.end(), name) != book.used.end()) return;
    book.used.push_back(name);
    const std::string text = find ? find(name) : std::string();
    if (text.empty()) return Fault("no clips are called " + name);
    ClipReader(book, "animators/" + name + ".clips", find, faults).Read(text);
  }

  // --- poses

  void StartPose(const std::string& rest) {
    const std::size_t like = rest.find(" like ");
    poseName = Trimmed(rest.substr(0, like));
    draft = {};
    if (like != std::string::npos) TakePose(Trimmed(rest.substr(like + 6)), draft);
  }

  void TakePose(const std::string& name, Draft& into) {
    Draft swapped;
    if (const Draft* found = book.FindDraft(name, swapped)) into = *found;
    else Fault("no pose is called " + name);
  }

  /// One `name numbers…` of a pose. Answers false for anything else.
  bool ReadItem(const std::string& item, Draft& into) {
    const std::vector<std::string> words = Words(item);
    std::array<float, 3> numbers{};
    const std::size_t given = words.size() - 1;
    if (given > numbers.size()) return false;
    for (std::size_t i = 0; i < given; ++i) {
      const auto number = Number(words[i + 1]);
      if (!number) return false;
      numbers[i] = *number;
    }
    const std::string& name = words[0];
    if (given == 0) {
      if (name == "front") into.pose.view = FigureView::Front;
      else if (name == "back") into.pose.view = FigureView::Back;
      else if (name == "side") into.pose.view = FigureView::Side;
      else if (name == "turned") into.pose.turned = true;
      else return false;
      return true;
    }
    struct Row {
      std::string_view name;
      int first, count;
    };
    constexpr Row rows[] = {
        {"hips", Pose::HipsX, 2},   {"lean", Pose::Lean, 1},     {"chest", Pose::Chest, 1},
        {"head", Pose::Head, 1},    {"armR", Pose::ArmR, 3},     {"armL", Pose::ArmL, 3},
        {"outR", Pose::OutR, 1},    {"outL", Pose::OutL, 1},     {"footR", Pose::FootRX, 3},
        {"footL", Pose::FootLX, 3}, {"holdR", Pose::HoldRX, 2},  {"holdL", Pose::HoldLX, 2},
        {"coat", Pose::Coat, 1},    {"hair", Pose::Hair, 1},     {"width", Pose::Width, 1},
        {"spin", Pose::Spin, 1},
    };
    for (const Row& row : rows) {
      if (row.name != name) continue;
      for (int i = 0; i < row.count; ++i) into.pose.value[row.first + i] = numbers[i];
      if (row.first == Pose::FootRX) into.airborne[1] = false;
      if (row.first == Pose::FootLX) into.airborne[0] = false;
      if (row.first == Pose::ArmR) into.pose[Pose::HoldR] = 0;
      if (row.first == Pose::ArmL) into.pose[Pose::HoldL] = 0;
      if (row.first == Pose::HoldRX) into.pose[Pose::HoldR] = 1;
      if (row.first == Pose::HoldLX) into.pose[Pose::HoldL] = 1;
      return true;
    }
    if (name == "legR" || name == "legL") {
      const bool right = name == "legR";
      into.airborne[right] = true;
      into.leg[right] = numbers;
      return true;
    }
    if (name == "move") {
      into.moveX = numbers[0];
      into.moveY = numbers[1];
      return true;
    }
    return false;
  }

  // --- clips

  void StartClip(const std::vector<std::string>& words) {
    clip.emplace();
    clip->name = words[1];
    Draft look;
    bool looks = false, reversed = false;
    const Clip* model = nullptr;
    float seconds = 0;
    std::optional<float> blend;
    for (std::size_t i = 2; i < words.size(); ++i) {
      if (const auto number = Number(words[i])) seconds = *number;
      else if (words[i] == "loop") clip->loops = true;
      else if (words[i] == "blend" && i + 1 < words.size()) blend = Number(words[++i]);
      else if ((words[i] == "like" || words[i] == "reverse") && i + 1 < words.size()) {
        reversed = words[i] == "reverse";
        model = book.Find(words[++i]);
        if (!model) Fault("no clip is called " + words[i]);
      } else if (ReadItem(words[i], look)) looks = true;
      else Fault("a clip has no \"" + words[i] + "\"");
    }
    if (model) Imitate(*model, seconds, reversed);
    else if (seconds > 0) clip->length = seconds;
    else Fault("clip " + clip->name + " needs its length in seconds");
    if (blend) clip->blend = *blend;
    if (looks) view = look.pose;
  }

  void Imitate(const Clip& model, float seconds, bool reversed) {
    const std::string name = clip->name;
    const bool loops = clip->loops || (model.loops && !reversed);
    clip = model;
    clip->name = name;
    clip->loops = loops;
    clip->length = seconds > 0 ? seconds : model.length;
    const float stretch = clip->length / model.length;
    const auto moved = [&](float time) { return (reversed ? model.length - time : time) * stretch; };
    for (auto& key : clip->poses) key.time = moved(key.time);
    for (auto& event : clip->events) event.time = moved(event.time);
    for (auto& key : clip->speed.keys) key.time = moved(key.time), key.value /= stretch;
    for (auto& field : clip->fields) {
      for (Curve& curve : field.numbers) {
        for (auto& key : curve.keys) {
          key.time = moved(key.time);
          key.in /= stretch;
          key.out /= stretch;
          if (reversed) std::swap(key.in, key.out), key.in = -key.in, key.out = -key.out;
        }
        if (reversed) std::reverse(curve.keys.begin(), curve.keys.end());
      }
    }
    if (reversed) {
      std::reverse(clip->poses.begin(), clip->poses.end());
      std::reverse(clip->speed.keys.begin(), clip->speed.keys.end());
      clip->events.clear();  // what was called on the way there isn't undone on the way back
    }
  }

  void ReadInner(const std::string& content) {
    if (clip) return ReadClipLine(content);
    if (poseName.empty()) return Fault("a line that belongs to nothing: \"" + content + "\"");
    for (const std::string& item : Items(content)) {
      if (!ReadItem(item, draft)) Fault("a pose has no \"" + item + "\"");
    }
  }

  void ReadClipLine(const std::string& content) {
    const std::vector<std::string> words = Words(content);
    if (words[0] == "on") return ReadEvent(words);
    if (words[0] == "speed") {
      clip->speed = {};
      std::vector<Curve> parts;
      ReadCurve({words.begin() + 1, words.end()}, parts, nullptr, true);
      if (!parts.empty()) clip->speed = parts[0];
      return;
    }
    if (words[0] == "set") return ReadField(words);

    Key key;
    std::vector<std::string> items = Items(content);
    std::string& name = items[0];
    if (const auto time = Number(words[0])) {
      key.time = *time;
      name = Trimmed(std::string_view(name).substr(words[0].size()));
    }
    TakePose(name, key.draft);
    using Joint = Clip::PoseKey::Joint;
    for (std::size_t i = 1; i < items.size(); ++i) {
      if (items[i] == "stop") key.joint = Joint::Stop;
      else if (items[i] == "linear") key.joint = Joint::Linear;
      else if (items[i] == "hold") key.joint = Joint::Hold;
      else if (!ReadItem(items[i], key.draft)) Fault("a pose has no \"" + items[i] + "\"");
    }
    keys.push_back(std::move(key));
  }

  void ReadEvent(const std::vector<std::string>& words) {
    if (words.size() < 3) return Fault("expected: on TIME OPERATION value");
    const auto time = words[1] == "end" ? clip->length : Number(words[1]);
    if (!time) return Fault("\"" + words[1] + "\" is no time");
    std::string argument;
    for (std::size_t i = 3; i < words.size(); ++i) argument += (i > 3 ? " " : "") + words[i];
    // Calls of the same moment keep their order.
    auto& events = clip->events;
    const auto at = std::find_if(events.begin(), events.end(), [&](auto& event) { return event.time > *time; });
    events.insert(at, {*time, words[2], argument});
  }

  void ReadField(const std::vector<std::string>& words) {
    if (words.size() < 3) return Fault("expected: set FIELD value, or set FIELD time:value time:value");
    Clip::FieldTrack track;
    track.path = words[1];
    ReadCurve({words.begin() + 2, words.end()}, track.numbers, &track.words, false);
    clip->fields.push_back(std::move(track));
  }

  /// `value` or `time:value time:value …`; truth values and words change at once, `even` forbids easing.
  void ReadCurve(std::vector<std::string> keys, std::vector<Curve>& parts,
                 std::vector<std::pair<float, std::string>>* texts, bool even) {
    if (!keys.empty() && keys.back() == "linear") even = true, keys.pop_back();
    bool steps = false;
    for (const std::string& key : keys) {
      const std::size_t colon = key.find(':');
      const auto time = colon == std::string::npos ? 0.f : Number(std::string_view(key).substr(0, colon));
      const std::string value = colon == std::string::npos ? key : key.substr(colon + 1);
      if (!time) {
        Fault("\"" + key + "\" is no time:value");
        continue;
      }
      const std::vector<float> numbers = Numbers(value);
      steps |= value == "true" || value == "false";
      if (numbers.empty() && texts) texts->emplace_back(*time, value);
      else if (numbers.empty()) Fault("\"" + value + "\" is no number");
      parts.resize(std::max(parts.size(), numbers.size()));
      for (std::size_t i = 0; i < numbers.size(); ++i) parts[i].keys.push_back({*time, numbers[i]});
    }
    for (Curve& curve : parts) {
      Smooth(curve, even);
      if (steps) {
        for (auto& key : curve.keys) key.in = key.out = std::numeric_limits<float>::infinity();
      }
    }
  }

  void Finish() {
    if (!poseName.empty()) book.poses[poseName] = draft;
    poseName.clear();
    if (clip) FinishClip();
    clip.reset();
    keys.clear();
    view.reset();
  }

  void FinishClip() {
    if (!keys.empty()) {
      // Poses without a time stand evenly between those that have one.
      if (keys[0].time < 0) keys[0].time = 0;
      if (!clip->loops && keys.size() > 1 && keys.back().time < 0) keys.back().time = clip->length;
      for (std::size_t i = 1; i < keys.size(); ++i) {
        if (keys[i].time >= 0) continue;
        std::size_t next = i;
        while (next < keys.size() && keys[next].time < 0) ++next;
        const float from = keys[i - 1].time, to = next < keys.size() ? keys[next].time : clip->length;
        keys[i].time = from + (to - from) / static_cast<float>(next - i + 1);
      }
      clip->poses.clear();
      for (const Key& key : keys) {
        Clip::PoseKey& made = clip->poses.emplace_back();
        made.time = key.time;
        made.pose = key.draft.Finished(book.rig);
        made.joint = key.joint;
      }
      const auto later = [](const Clip::PoseKey& a, const Clip::PoseKey& b) { return a.time >= b.time; };
      if (std::adjacent_find(clip->poses.begin(), clip->poses.end(), later) != clip->poses.end() ||
          clip->poses.back().time > clip->length + 1e-4f) {
        Fault("the poses of clip " + clip->name + " are not in the order of their times, or go beyond its end");
        clip->poses.resize(1);
      }
      if (clip->loops && clip->poses.size() > 1) {
        clip->poses.push_back(clip->poses.front());
        clip->poses.back().time = clip->length;
      }
    }
    if (view) {
      for (auto& key : clip->poses) key.pose.view = view->view, key.pose.turned = view->turned;
    }
    clip->Settle();
    book.clips[clip->name] = std::move(*clip);
  }

  ClipBook& book;
  const std::string& file;
  const ClipBook::Finder& find;
  std::vector<std::string>& faults;
  int line = 0;

  std::string poseName;
  Draft draft;
  std::optional<Clip> clip;
  std::vector<Key> keys;
  std::optional<Pose> view;
};

std::shared_ptr<const ClipBook> ClipBook::Named(const std::string& name) {
  static std::map<std::string, std::shared_ptr<const ClipBook>> books;
  std::shared_ptr<const ClipBook>& known = books[name];
  if (known) return known;
  const auto read = [](const std::string& file) {
    return ReadWholeFile(Folders::Content() / "animators" / (file + ".clips"));
  };
  auto book = std::make_shared<ClipBook>();
  std::vector<std::string> faults;
  try {
    book->Read(read(name), "animators/" + name + ".clips", read, faults);
  } catch (const std::exception& error) {
    faults.push_back(error.what());
  }
  for (const std::string& fault : faults) Log::Error(fault);
  return known = book;
}

void ClipBook::Read(std::string_view text, const std::string& file, const Finder& find,
                    std::vector<std::string>& faults) {
  ClipReader(*this, file, find, faults).Read(text);
}

const Clip* ClipBook::Find(std::string_view name) const {
  const auto found = clips.find(name);
  return found == clips.end() ? nullptr : &found->second;
}

bool ClipBook::FindPose(const std::string& name, Pose& pose) const {
  Draft swapped;
  const Draft* draft = FindDraft(name, swapped);
  if (draft) pose = draft->Finished(rig);
  return draft;
}

const ClipBook::Draft* ClipBook::FindDraft(const std::string& name, Draft& swapped) const {
  if (const auto found = poses.find(name); found != poses.end()) return &found->second;
  std::string other = name;
  if (name.ends_with(" left")) other.replace(name.size() - 4, 4, "right");
  else if (name.ends_with(" right")) other.replace(name.size() - 5, 5, "left");
  else return nullptr;
  const auto found = poses.find(other);
  if (found == poses.end()) return nullptr;
  swapped = found->second.Swapped();
  return &swapped;
}

ClipBook::Draft ClipBook::Draft::Swapped() const {
  Draft other = *this;
  other.pose = pose.Swapped();
  std::swap(other.airborne[0], other.airborne[1]);
  std::swap(other.leg[0], other.leg[1]);
  return other;
}

Pose ClipBook::Draft::Finished(const Rig& rig) const {
  Pose done = pose;
  for (const bool right : {false, true}) {
    if (airborne[right]) rig.PlaceLeg(done, right, leg[right][0], leg[right][1], leg[right][2]);
    if (done[right ? Pose::HoldR : Pose::HoldL] > 0) rig.ReachHold(done, right);
    else rig.RestHold(done, right);
  }
  for (const int x : {Pose::HipsX, Pose::FootRX, Pose::FootLX, Pose::HoldRX, Pose::HoldLX}) {
    done.value[x] += moveX;
    done.value[x + 1] += moveY;
  }
  return done;
}

}  // namespace engine
