/*
 * Lets clips write to fields of an object, its children and their components. Bind looks up each
 * path of a clip, keeps the value found there as the start and notes which track of the clip feeds
 * the field. Write then blends the moments over these starts, field by field, and hands the result
 * to the transform, the active switch or the component's memory. A field no moment touches gets
 * its start value back. Tracks are kept by the clip's address and by index, so a bound clip must
 * stay where it is and keep its list of fields.
 */
#include "engine/animation/internal/ClipTarget.h"

#include <algorithm>
#include <charconv>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/render/Sprite.h"
#include "engine/scene/internal/FieldText.h"

namespace engine {
namespace {

// 0 marks types that are written with words or not at all. No type has more than 4 parts, which is
// the size of the number arrays in Read and Write.
int PartsOf(const ValueType& type) {
  switch (type.kind) {
    case ValueType::Kind::Bool:
    case ValueType::Kind::Int:
    case ValueType::Kind::Float:
    case ValueType::Kind::Double:
      return 1;
    case ValueType::Kind::Vector2:
      return 2;
    case ValueType::Kind::Vector3:
      return 3;
    case ValueType::Kind::Vector4:
    case ValueType::Kind::Color:
    case ValueType::Kind::Rect:
      return 4;
    default:
      return 0;
  }
}

// "Lamp.Light.range" gives three parts. There is always at least one, which MistakeInName and Find
// rely on.
std::vector<std::string> Split(const std::string& path) {
  std::vector<std::string> parts;
  std::size_t from = 0;
  while (true) {
    const std::size_t dot = path.find('.', from);
    parts.push_back(path.substr(from, dot - from));
    if (dot == std::string::npos) return parts;
    from = dot + 1;
  }
}

bool ShowsSprite(const ValueType& type) {
  return type.kind == ValueType::Kind::Reference && *type.target == TypeOf<Sprite>::info;
}

// The last word whose time has come. Before the first time the first word already holds: with
// words at 0.2 and 0.5, time 0.1 gives the one of 0.2. Null only if the track has no words.
const std::string* WordAt(const Clip::FieldTrack& track, float time) {
  const std::string* word = nullptr;
  for (const auto& [from, text] : track.words) {
    if (!word || from <= time) word = &text;
  }
  return word;
}

using Kind = ClipTarget::Place::Kind;

// Names that belong to the object itself. Find tries them before the components, so a component's
// field called "scale" needs the component's name in front.
constexpr std::pair<std::string_view, Kind> ownFields[] = {
    {"position", Kind::Position}, {"x", Kind::X},           {"y", Kind::Y},         {"z", Kind::Z},
    {"rotation", Kind::Rotation}, {"angles", Kind::Angles}, {"scale", Kind::Scale}, {"active", Kind::Active}};

int PartsOf(const ClipTarget::Place& place) {
  if (place.kind == Kind::Field) return PartsOf(*place.type);
  return place.kind == Kind::Position || place.kind == Kind::Angles || place.kind == Kind::Scale ? 3 : 1;
}

}  // namespace

// Looks only at the last part of the path and asks all known types, so it needs no object. An
// empty result means that the name exists somewhere, not that the path leads anywhere.
std::string ClipTarget::MistakeInName(const std::string& path) {
  const std::string name = Split(path).back();
  std::vector<std::string> names;
  for (const auto& [known, kind] : ownFields) names.emplace_back(known);
  const auto hasIt = [&](const TypeInfo* type) { return type->FindField(name); };
  if (std::ranges::count(names, name) || std::ranges::any_of(Types::All(), hasIt)) return {};
  return "nothing has a field " + Quote(name) + DidYouMean(name, names);
}

// Reads the path from the left: a child if one has that name, then a field of the object itself or
// a component's field. "Handle.rotation" turns the child Handle; "Lamp.Light.range" goes to the
// child Lamp, skips its component's name Light and ends at range. The first component in which the
// whole path works out wins.
ClipTarget::Place ClipTarget::Find(const std::string& path) const {
  std::vector<std::string> parts = Split(path);
  SceneObject* object = owner.object;
  if (parts.size() > 1) {
    if (const Ref<SceneObject> child = object->Find(parts[0])) {
      object = child.Get();
      parts.erase(parts.begin());
    }
  }
  if (parts.size() == 1) {
    for (const auto& [name, kind] : ownFields) {
      if (parts[0] == name) return {kind, object};
    }
  }
  for (const auto& component : object->Components()) {
    // The component can be named before its field, and a field of a record behind it.
    std::size_t at = parts.size() > 1 && component->type->name == parts[0] ? 1 : 0;
    const Field* field = component->type->FindField(parts[at]);
    void* place = component.get();
    // Each round steps into a field, and into a record if more parts follow. A part that is not
    // found, or one behind a field that is no record, ends the search in this component and the
    // next is tried.
    while (field) {
      place = field->In(place);
      if (++at == parts.size()) return {Kind::Field, object, component.get(), place, field->type};
      field = field->type->kind == ValueType::Kind::Record ? (*field->type->target)->FindField(parts[at])
                                                           : nullptr;
    }
  }
  return {};
}

int ClipTarget::Add(const std::string& path, const Place& place) {
  BoundField& field = fields.emplace_back();
  field.path = path;
  field.place = place;
  field.parts = PartsOf(place);
  Read(field);
  // Every clip's list needs an entry for each field, because Write looks into it by the field's
  // index.
  for (auto& [clip, trackOfField] : tracks) trackOfField.push_back(none);
  return static_cast<int>(fields.size()) - 1;
}

// Must run before the first write to the field, or an animated value would be kept as the scene's.
void ClipTarget::Read(BoundField& field) const {
  const Place& place = field.place;
  const Transform& transform = place.object->GetTransform();
  const auto take = [&](Vector3 v) { field.start[0] = v.x, field.start[1] = v.y, field.start[2] = v.z; };
  switch (place.kind) {
    case Kind::None:
      break;
    case Kind::Position:
      take(transform.LocalPosition());
      break;
    case Kind::X:
      field.start[0] = transform.LocalPosition().x;
      break;
    case Kind::Y:
      field.start[0] = transform.LocalPosition().y;
      break;
    case Kind::Z:
      field.start[0] = transform.LocalPosition().z;
      break;
    case Kind::Rotation:
      field.start[0] = transform.LocalAngles().z;
      break;
    case Kind::Angles:
      take(transform.LocalAngles());
      break;
    case Kind::Scale:
      take(transform.LocalScale());
      break;
    case Kind::Active:
      field.start[0] = place.object->IsActiveSelf();
      break;
    case Kind::Field: {
      const Value value = place.type->Get(place.field);
      // Kept whole for texts and references, which have no numbers to blend.
      field.startValue = value;
      if (field.parts == 1)
        field.start[0] = static_cast<float>(value.number);
      else if (field.parts > 1) {
        const float parts[4] = {value.vector.x, value.vector.y, value.vector.z, value.vector.w};
        std::copy_n(parts, 4, field.start);
      }
    }
  }
}

static std::string NotHere(const Clip& clip, const std::string& path) {
  return "clip " + clip.name + " sets " + path + ", which is not here";
}

std::vector<std::string> ClipTarget::MistakesIn(const Clip& clip) const {
  std::vector<std::string> mistakes;
  for (const Clip::FieldTrack& track : clip.fields) {
    const Place place = Find(track.path);
    if (place.kind == Kind::None) {
      // A name that nothing has is left out here, as MistakeInName reports it without an object.
      if (MistakeInName(track.path).empty()) mistakes.push_back(NotHere(clip, track.path));
      continue;
    }
    const int parts = PartsOf(place), given = int(track.numbers.size());
    // Fewer numbers than parts are no mistake: Write fills the rest with start values, and one
    // number is enough for a scale.
    if (given > parts && parts > 0) {
      mistakes.push_back("clip " + clip.name + " gives " + track.path + " " + std::to_string(given) +
                         " numbers, and it takes " + std::to_string(parts) +
                         (place.kind == Kind::Rotation ? "; angles takes three" : ""));
    }
    // The kind has to be asked first, since only a Field place has a type.
    if (place.kind != Kind::Field || !ShowsSprite(*place.type)) continue;
    for (const auto& [time, sprite] : track.words) {
      if (!Sprite::Exists(sprite))
        mistakes.push_back("clip " + clip.name + " shows " + sprite + ", which does not exist");
    }
  }
  return mistakes;
}

void ClipTarget::Bind(const Clip& clip) {
  if (clip.fields.empty() || tracks.contains(&clip)) return;
  // The list must be there before Add is called below, so that it grows with the fields. With two
  // fields known, a new path makes it three long and fills the third entry.
  tracks[&clip].assign(fields.size(), none);
  for (std::size_t i = 0; i < clip.fields.size(); ++i) {
    const std::string& path = clip.fields[i].path;
    // A path that another clip has bound shares its field. The start value is not read again, for
    // by now it may be one that a clip wrote.
    const auto known =
        std::find_if(fields.begin(), fields.end(), [&](auto& field) { return field.path == path; });
    int field = static_cast<int>(known - fields.begin());
    if (known == fields.end()) {
      const Place place = Find(path);
      if (place.kind == Kind::None) {
        Log::Error(NotHere(clip, path), owner.object);
        continue;
      }
      field = Add(path, place);
    }
    tracks[&clip][static_cast<std::size_t>(field)] = static_cast<int>(i);
  }
}

// Write feeds this field from the speed curve of each moment's clip, whatever its tracks say. If
// the path leads nowhere, speedField stays -1, which matches no field.
void ClipTarget::BindSpeed(const std::string& path) {
  if (path.empty()) return;
  const Place place = Find(path);
  if (place.kind != Kind::None) speedField = Add(path, place);
}

void ClipTarget::Write(std::span<const Moment> moments) {
  if (fields.empty()) return;
  const std::vector<int>* trackOf[8];
  const std::size_t count = std::min<std::size_t>(moments.size(), std::size(trackOf));
  for (std::size_t m = 0; m < count; ++m) {
    const auto found = tracks.find(moments[m].clip);
    // A clip that was never bound, or has no fields, counts as one that leaves out everything.
    trackOf[m] = found == tracks.end() ? nullptr : &found->second;
  }
  for (std::size_t f = 0; f < fields.size(); ++f) {
    const BoundField& field = fields[f];
    float value[4];
    // Blending begins with the scene's value, and each moment pulls the result towards its own by
    // its weight. From 0, a moment of 10 at full weight gives 10; a second of 20 at weight 0.25
    // makes that 12.5.
    std::copy_n(field.start, 4, value);
    const std::string* word = nullptr;
    for (std::size_t m = 0; m < count; ++m) {
      const Moment& moment = moments[m];
      const int track = static_cast<int>(f) == speedField ? speedTrack : trackOf[m] ? (*trackOf[m])[f] : none;
      // Without fillsGaps, a clip that says nothing about a field leaves what the earlier moments
      // made of it. With it, the field is pulled back to its start.
      if (track == none && !moment.fillsGaps) continue;
      float wanted[4];
      std::copy_n(field.start, 4, wanted);
      const std::string* wantedWord = nullptr;
      if (track == speedTrack) {
        wanted[0] = moment.clip->speed.At(moment.time);
      } else if (track != none) {
        const Clip::FieldTrack& source = moment.clip->fields[static_cast<std::size_t>(track)];
        // Parts that the track does not give keep the start value, so a position written with two
        // numbers keeps its z.
        for (std::size_t part = 0; part < source.numbers.size() && part < 4; ++part) {
          wanted[part] = source.numbers[part].At(moment.time);
        }
        // One number scales evenly.
        if (field.place.kind == Kind::Scale && source.numbers.size() == 1) wanted[1] = wanted[0];
        wantedWord = WordAt(source, moment.time);
      }
      for (int part = 0; part < 4; ++part) value[part] += (wanted[part] - value[part]) * moment.weight;
      // Words cannot be mixed, so the last moment with at least half the weight decides. If it has
      // no word, the field goes back to its start value.
      if (moment.weight >= 0.5f) word = wantedWord;
    }
    Write(field, value, word);
  }
}

void ClipTarget::Write(const BoundField& field, const float (&value)[4], const std::string* word) const {
  const Place& place = field.place;
  SceneObject* object = place.object.Get();
  // The object may have gone since it was bound.
  if (!object) return;
  Transform& transform = object->GetTransform();
  const auto moveTo = [&](Vector3 position) {
    if (!(position == transform.LocalPosition())) transform.SetLocalPosition(position);
  };
  // X, Y and Z replace one coordinate of the present position, so separate tracks for x and y add
  // up within the same Write.
  const Vector3 at = transform.LocalPosition();
  switch (place.kind) {
    case Kind::None:
      return;
    case Kind::Position:
      return moveTo({value[0], value[1], value[2]});
    case Kind::X:
      return moveTo({value[0], at.y, at.z});
    case Kind::Y:
      return moveTo({at.x, value[0], at.z});
    case Kind::Z:
      return moveTo({at.x, at.y, value[0]});
    case Kind::Rotation:
      return transform.SetLocalRotation(Quaternion::OfTurn(value[0]));
    case Kind::Angles:
      return transform.SetLocalAngles({value[0], value[1], value[2]});
    case Kind::Scale:
      return transform.SetLocalScale({value[0], value[1], value[2]});
    case Kind::Active:
      // Blended values count as on from 0.5, and SetActive is called only when the state changes.
      if (object->IsActiveSelf() != (value[0] >= 0.5f)) object->SetActive(value[0] >= 0.5f);
      return;
    case Kind::Field:
      break;
  }
  // The field's address points into the component, so it must not be used once the component is
  // gone.
  if (!place.component) return;
  void* target = place.field;
  switch (place.type->kind) {
    case ValueType::Kind::Float:
      *static_cast<float*>(target) = value[0];
      return;
    case ValueType::Kind::Double:
      *static_cast<double*>(target) = value[0];
      return;
    case ValueType::Kind::Bool:
      *static_cast<bool*>(target) = value[0] >= 0.5f;
      return;
    case ValueType::Kind::Int:
      place.type->SetInteger(target, std::lround(value[0]));
      return;
    case ValueType::Kind::Vector2:
      *static_cast<Vector2*>(target) = {value[0], value[1]};
      return;
    case ValueType::Kind::Vector3:
      *static_cast<Vector3*>(target) = {value[0], value[1], value[2]};
      return;
    case ValueType::Kind::Color:
      *static_cast<Color*>(target) = {value[0], value[1], value[2], value[3]};
      return;
    case ValueType::Kind::Vector4:
      *static_cast<Vector4*>(target) = {value[0], value[1], value[2], value[3]};
      return;
    case ValueType::Kind::Rect:
      *static_cast<Rect*>(target) = {{value[0], value[1]}, {value[2], value[3]}};
      return;
    case ValueType::Kind::Reference:
      // Without a word, the scene's reference returns. A word for a reference to anything other
      // than a sprite changes nothing.
      if (!word)
        place.type->Set(target, field.startValue);
      else if (ShowsSprite(*place.type))
        place.type->SetReference(target, Sprite::Named(*word));
      return;
    default:
      place.type->Set(target, word ? Value(*word) : field.startValue);
      return;
  }
}

// The argument is written as text in the clip and gets its type here. If the operation takes a
// text in any component of the object, it stays text, even "12" or "true". Otherwise "true" and
// "false" become a bool, and "1.5" a number. "1.5s" stays text, because the whole of it must be a
// number. An empty argument passes an empty Value.
void ClipTarget::Call(SceneObject& object, const Clip::Event& event) {
  const std::string& text = event.argument;
  Value argument;
  if (!text.empty()) {
    bool wantsText = false;
    for (const auto& component : object.Components()) {
      const Operation* operation = component->type->FindOperation(event.operation);
      if (operation && operation->argument) wantsText |= operation->argument->kind == ValueType::Kind::Text;
    }
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const bool isNumber = error == std::errc() && end == text.data() + text.size();
    if (wantsText)
      argument = text;
    else if (text == "true" || text == "false")
      argument = text == "true";
    else if (isNumber)
      argument = number;
    else
      argument = text;
  }
  object.Call(event.operation, argument);
}

}  // namespace engine
