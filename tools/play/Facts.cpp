/*
 * Decides whether a comparison such as "Yard/Door.isOpen == true" is sensible and whether it holds
 * now. FactPath splits the text, LookUp finds the object or component, and MemberOf follows the
 * type tables to a Fact, a value with its type. CheckValue then refuses comparisons the type
 * cannot have, and Compare gives the answer. Expectation::Check takes the same way through the
 * types with no value to read, Expectation::Holds reads the game. A Missing thrown on the way is
 * an answer to Holds, while a plain error from Fail passes through it to the caller. Named facts
 * stand in one list, which their constructors fill.
 */
#include "tools/play/Facts.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <sstream>

#include "engine/base/Strings.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/Scene.h"
#include "engine/scene/internal/FieldText.h"
#include "tools/play/Script.h"

namespace play {

namespace {

using Kind = ValueType::Kind;

/// Fields are of single precision.
constexpr double tolerance = 1e-5;

[[noreturn]] void Fail(const std::string& why) { throw std::runtime_error(why); }

/// What is not there now, but may come.
struct Missing : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A static inside the function, because named facts are themselves statics of other files, and the
// order in which files set up theirs is not fixed.
std::vector<const NamedFact*>& NamedFacts() {
  static std::vector<const NamedFact*> facts;
  return facts;
}

// --- Objects

bool PathEndsWith(const SceneObject& object, std::string_view path) {
  // The name is taken off whole, from the end. For "Yard/Door", an object Door leaves "Yard/", and
  // its parent is asked about "Yard". For "BackDoor" it leaves "Back", which ends in no slash and
  // so does not match.
  if (!path.ends_with(object.name)) return false;
  path.remove_suffix(object.name.size());
  if (path.empty()) return true;
  const Transform* parent = object.GetTransform().Parent();
  return parent && path.ends_with('/') && PathEndsWith(*parent->object, path.substr(0, path.size() - 1));
}

void CollectEndingWith(SceneObject& object, std::string_view path, std::vector<Ref<SceneObject>>& found) {
  if (PathEndsWith(object, path)) found.push_back(object);
  // Goes on below a match too, since an object and one further down can have the same ending.
  for (Transform* child : object.GetTransform().Children()) CollectEndingWith(*child->object, path, found);
}

std::vector<Ref<SceneObject>> AllEndingWith(std::string_view path) {
  std::vector<Ref<SceneObject>> found;
  for (SceneObject* root : detail::LoadedRoots()) CollectEndingWith(*root, path, found);
  return found;
}

/// The active ones, if there are any.
std::vector<Ref<SceneObject>> PreferActive(std::vector<Ref<SceneObject>> objects) {
  const auto isActive = [](const Ref<SceneObject>& object) { return object->IsActiveInHierarchy(); };
  // When none is active, all stay, so an object that is switched off can still be found.
  if (std::ranges::any_of(objects, isActive)) std::erase_if(objects, std::not_fn(isActive));
  return objects;
}

/// An object of a level goes before one of the game's own: both may have an "Exit".
Ref<SceneObject> OnlyOf(std::vector<Ref<SceneObject>> objects, const std::string& name) {
  const auto isOfLevel = [](const Ref<SceneObject>& object) {
    return bool(Scenes::Find(object->GetScene()->name));
  };
  if (std::ranges::any_of(objects, isOfLevel)) std::erase_if(objects, std::not_fn(isOfLevel));
  // A plain error and not Missing: waiting does not settle which one is meant.
  if (objects.size() > 1) Fail(Quote(name) + " can mean " + objects[0]->Path() + " or " + objects[1]->Path());
  return objects.empty() ? nullptr : objects[0];
}

// Shortens the path from its end until the front part is found; the step after that part is the
// one to blame. If only Yard exists, "Yard/Shed/Door" tries "Yard/Shed", then "Yard", and reports
// "Shed".
std::string WhyMissing(const std::string& path) {
  // The loop has to end at slash 0: slash - 1 would wrap around there and rfind would begin at the
  // end again.
  for (size_t slash = path.rfind('/'); slash != path.npos && slash > 0; slash = path.rfind('/', slash - 1)) {
    const std::vector<Ref<SceneObject>> above = AllEndingWith(path.substr(0, slash));
    if (above.empty()) continue;
    // In the last step find gives npos; the count is then far too large, and substr cuts it to the
    // rest of the path.
    const std::string step = path.substr(slash + 1, path.find('/', slash + 1) - slash - 1);
    std::vector<std::string> names;
    for (Transform* child : above[0]->GetTransform().Children()) names.push_back(child->object->name);
    return above[0]->Path() + " has no " + Quote(step) + DidYouMean(step, names);
  }
  return "there is no object " + Quote(path.substr(0, path.find('/')));
}

// --- Members

struct Fact {
  std::optional<Value> value;       ///< none where only the type is asked for
  const ValueType* type = nullptr;  ///< null where it is not known
};

template <class T>
Fact FactOf(const T& value) {
  return {Value(value), &ValueTypeOf<T>()};
}

/// Takes the text up to the next dot off a path.
std::string TakePart(std::string& path) {
  // "items.0.name" gives "items" and leaves "0.name". Without a dot the whole text is the part,
  // and the path becomes empty, which callers read as the end.
  const size_t dot = path.find('.');
  std::string part = path.substr(0, dot);
  path = dot == path.npos ? "" : path.substr(dot + 1);
  return part;
}

// Works on a copy, so the caller keeps its path whole.
std::string FirstPart(std::string path) { return TakePart(path); }

// To be kept in step with PropertyOf, which takes a name it does not know for the scale.
bool IsPropertyOfObjects(const std::string& name) {
  return std::ranges::count(std::array{"active", "tag", "layer", "position", "angles", "scale"}, name);
}

Fact PropertyOf(const SceneObject& object, const std::string& name) {
  const Transform& transform = object.GetTransform();
  if (name == "active") return FactOf(object.IsActiveInHierarchy());
  if (name == "tag") return FactOf(object.Tag());
  if (name == "layer") return FactOf(std::string(Layers::Name(object.Layer())));
  if (name == "position") return FactOf(transform.Position());
  return FactOf(name == "angles" ? transform.Angles() : transform.LocalScale());
}

/// "x" of a vector, "a" of a colour; the fact itself for an empty part.
Fact PartOf(const Fact& whole, const std::string& part) {
  if (part.empty()) return whole;
  // Relies on the order of the kinds: what lies from Vector2 to Rect has parts. CheckValue uses
  // the same range.
  const bool hasParts = whole.type->kind >= Kind::Vector2 && whole.type->kind <= Kind::Rect;
  // Both sets of letters share the four numbers of the vector: "b" is at 6, and 6 % 4 is 2, the
  // same place as z. The size is checked as well, because find would also accept "xy".
  const size_t index = std::string_view("xyzwrgba").find(part);
  if (!hasParts || part.size() != 1 || index == part.npos) Fail("there is no " + Quote(part) + " in it");
  if (!whole.value) return {std::nullopt, &ValueTypeOf<float>()};
  const Vector4& vector = whole.value->vector;
  return FactOf(std::array{vector.x, vector.y, vector.z, vector.w}[index % 4]);
}

bool HasMember(const TypeInfo& type, const std::string& name) {
  return type.FindField(name) || type.FindState(name);
}

[[noreturn]] void FailForMember(const TypeInfo& type, const std::string& wrong) {
  std::string names;
  // Climbs to the base classes, so that inherited members are listed too.
  for (const TypeInfo* at = &type; at; at = at->base) {
    for (const Field& field : at->fields) names += std::string(" ") + field.name;
    for (const RunningState& state : at->states) names += std::string(" ") + state.name;
  }
  Fail(type.name + " has no " + Quote(wrong) + "; it shows" + names);
}

/// Goes down into records and lists. Without a place, only the type is followed.
Fact MemberOf(const TypeInfo& owner, const void* place, std::string path) {
  // One call deals with one member of one owner, and a record starts the next call with what is
  // left of the path. For "items.0.name" the field is items, the loop uses up "0", and the call
  // for the record gets "name".
  const std::string name = TakePart(path);
  if (const RunningState* state = owner.FindState(name))
    return PartOf({place ? std::optional(state->read(place, state->member)) : std::nullopt, state->type},
                  path);
  const Field* field = owner.FindField(name);
  if (!field) FailForMember(owner, name);
  const ValueType* type = field->type;
  // From the owner to the field inside it. A null place stays null down to the end, which gives a
  // Fact without a value.
  if (place) place = field->In(place);
  // One turn for each index, so lists within lists work too.
  while (type->kind == Kind::List && !path.empty() && path != "count") {
    const std::string part = TakePart(path);
    const std::optional<double> index = ToNumber(part);
    // A bad index fails for good, but one past the end is Missing, since the list may still grow.
    // Without a place there is no length to hold it against.
    if (!index || *index < 0) Fail("a list has a count and entries from 0, but no " + Quote(part));
    if (place && *index >= double(type->count(place))) throw Missing("the list has no entry " + part);
    if (place) place = type->at(const_cast<void*>(place), size_t(*index));
    type = &type->element();
  }
  if (type->kind == Kind::Record && !path.empty()) return MemberOf(**type->target, place, path);
  // The value of the list itself stands for its count, so "items" and "items.count" read the same.
  if (type->kind == Kind::List && path == "count") path.clear();
  return PartOf({place ? std::optional(type->Get(place)) : std::nullopt, type}, path);
}

// --- Paths of facts

const TypeInfo* ComponentClass(const std::string& name) {
  const TypeInfo* type = Types::Find(name);
  return type && type->family == TypeInfo::Family::Component ? type : nullptr;
}

// Splits the text of a fact. "Yard/Door:Door.isOpen" becomes the object "Yard/Door", the class
// Door and the member "isOpen"; without a colon the type stays null and the dots have to tell
// where the object ends.
struct FactPath {
  std::string object;
  const TypeInfo* type = nullptr;  ///< where a class is named
  std::string member;

  explicit FactPath(const std::string& text) {
    if (const size_t colon = text.find(':'); colon != text.npos) {
      object = text.substr(0, colon);
      member = text.substr(colon + 1);
      const std::string name = TakePart(member);
      type = ComponentClass(name);
      if (!type) Fail("there is no class of components named " + Quote(name));
      return;
    }
    // The name of an object may hold dots too.
    size_t dot = text.find('.');
    // The object ends at the first dot followed by a property or a member that some class has. If
    // no class knows "v2", "Lamp.v2.isOn" is cut before "isOn". All classes are asked, not those
    // of the object, as this also runs without the game.
    for (; dot != text.npos; dot = text.find('.', dot + 1)) {
      const std::string name = FirstPart(text.substr(dot + 1));
      const auto hasIt = [&](const TypeInfo* type) { return HasMember(*type, name); };
      if (IsPropertyOfObjects(name) || std::ranges::any_of(Types::All(), hasIt)) break;
    }
    object = text.substr(0, dot);
    // With no fitting dot the whole text is the object. A last part that is a number, as in
    // "Crate.2", may belong to its name; anything else is taken for a misspelt member.
    if (dot != text.npos) {
      member = text.substr(dot + 1);
    } else if (const size_t last = text.rfind('.'); last != text.npos && !ToNumber(text.substr(last + 1))) {
      Fail("no object or class has a " + Quote(text.substr(text.find('.') + 1)));
    }
  }
};

// Takes the first component that fits the class, and reads the member through the component's own
// type. An empty member means the component itself.
Fact FactOfComponent(const SceneObject& object, const TypeInfo& type, const std::string& member) {
  for (const auto& component : object.Components()) {
    if (!component->type->Is(type)) continue;
    return member.empty() ? Fact{Ref<Referable>(component.get())}
                          : MemberOf(*component->type, component.get(), member);
  }
  throw Missing(object.Path() + " has no " + type.name);
}

/// Of the one component that has this member.
Fact FactOfAnyComponent(const SceneObject& object, const std::string& member) {
  const std::string name = FirstPart(member);
  const Component* owner = nullptr;
  for (const auto& component : object.Components()) {
    if (!HasMember(*component->type, name)) continue;
    // Two components of the same class end up here as well.
    if (owner) Fail(owner->type->name + " and " + component->type->name + " both have it: name the class");
    owner = component.get();
  }
  if (!owner) Fail("no component of " + object.Path() + " has a " + Quote(name));
  return MemberOf(*owner->type, owner, member);
}

Fact LookUp(const FactPath& path) {
  std::string member = path.member;
  const std::string name = TakePart(member);
  // "GameManager.InPauseMenu" looks like an object with a member. The name is taken for a class
  // only if that class has the member and no object has exactly this path.
  if (const TypeInfo* type = ComponentClass(path.object);
      type && !path.type && HasMember(*type, name) && !SceneObject::FindByPath(path.object)) {
    std::vector<Ref<SceneObject>> owners;
    for (const Ref<Component>& component : SceneObject::FindAll(*type, true))
      owners.push_back(component->object);
    if (owners.empty()) throw Missing("there is no " + type->name);
    return FactOfComponent(*OnlyOf(PreferActive(owners), type->name), *type, path.member);
  }
  // Whether it is active says nothing of an object that was chosen for being active.
  const bool mustBeUnique = !path.type && name == "active" && !SceneObject::FindByPath(path.object);
  // FindObject would pick the active one of two doors, and "Door.active == false" could not hold
  // for the other. Here two such doors are refused as ambiguous instead.
  const Ref<SceneObject> object =
      mustBeUnique ? OnlyOf(AllEndingWith(path.object), path.object) : FindObject(path.object);
  if (!object) throw Missing(WhyMissing(path.object));
  if (path.type) return FactOfComponent(*object, *path.type, path.member);
  if (name.empty()) return {Ref<Referable>(object)};
  // The properties of the object go before members of the same name in its components; those need
  // the class named. In "position.x" the name is "position", and "x" is left for PartOf.
  if (IsPropertyOfObjects(name)) return PartOf(PropertyOf(*object, name), member);
  return FactOfAnyComponent(*object, path.member);
}

/// "scene" or "key(keys/lamp)"; null for a path.
const NamedFact* FindNamedFact(const std::string& text, std::string& argument) {
  // For "key(keys/lamp)" the bracket is at 3 and the size is 14, so the argument has 14 - 3 - 2 =
  // 9 letters: "keys/lamp".
  const size_t bracket = text.ends_with(')') ? text.find('(') : text.npos;
  const std::string name = text.substr(0, bracket);
  for (const NamedFact* fact : NamedFacts()) {
    // With a bracket only the front is compared, since the pattern has a placeholder inside. The
    // "(" added to the name keeps "key" from fitting a longer name.
    if (bracket == text.npos ? fact->pattern != name : !fact->pattern.starts_with(name + "(")) continue;
    if (bracket != text.npos) argument = text.substr(bracket + 1, text.size() - bracket - 2);
    return fact;
  }
  // A space or slash before the bracket means an object's name, like "Crate (2)", which goes on as
  // a path.
  if (bracket != text.npos && name.find_first_of(" /") == name.npos) Fail("there is no fact " + name + "(…)");
  return nullptr;
}

// --- Values

bool IsOrder(const std::string& comparison) {
  return comparison.starts_with("<") || comparison.starts_with(">");
}

// Runs in Check where the type is known beforehand, and again in Holds with the type that was
// found.
void CheckValue(const ValueType& type, const std::string& comparison, const std::string& expected) {
  int64_t unused;
  switch (type.kind) {
    case Kind::Bool:
      if (IsOrder(comparison) || (expected != "true" && expected != "false"))
        Fail("this fact is equal to true or to false");
      break;
    case Kind::Enum:
      // Numbers are accepted for an enum in every comparison, names only where no order is asked.
      if (!ToNumber(expected) && (IsOrder(comparison) || !type.FindEnum(expected, unused))) {
        std::string names;
        for (const auto& [name, number] : type.EnumNames()) names += " " + name;
        Fail("this fact is equal to one of" + names);
      }
      break;
    case Kind::Text:
      if (IsOrder(comparison) && !ToNumber(expected)) Fail("only numbers are smaller or larger");
      if (type.nameKind && !expected.empty()) NeedName(type.nameKind, expected);
      break;
    case Kind::Reference:
      if (IsOrder(comparison)) Fail("only numbers are smaller or larger");
      break;
    case Kind::Record:
    case Kind::Curve:
    case Kind::Gradient:
      Fail("this cannot be compared as a whole");
    default:
      // A part such as .x has become a float in PartOf by now, so a vector that arrives here was
      // named as a whole.
      if (type.kind >= Kind::Vector2 && type.kind <= Kind::Rect)
        Fail("compare one part of it, like .x or .a");
      if (!ToNumber(expected)) Fail("this fact is a number, and " + Quote(expected) + " is none");
  }
}

const ValueType& TypeOfValue(const Value& value) {
  switch (value.kind) {
    case Value::Kind::Bool:
      return ValueTypeOf<bool>();
    case Value::Kind::Number:
      // A number that carries a text may be compared by that text, so it must not be held to
      // numbers here.
      return value.text.empty() ? ValueTypeOf<double>() : ValueTypeOf<std::string>();
    case Value::Kind::Text:
      return ValueTypeOf<std::string>();
    case Value::Kind::Vector:
    case Value::Kind::Color:
      return ValueTypeOf<Vector4>();
    default:
      return ValueTypeOf<Ref<Referable>>();
  }
}

bool IsEqual(const Value& found, const std::string& expected) {
  if (found.kind != Value::Kind::Reference)
    return (found.text.empty() && found.kind != Value::Kind::Text ? found.ToText() : found.text) == expected;
  // Any ending of the path will do, with or without the class.
  const std::string path = "/" + found.ToText();
  // The slash in front makes endings match at whole steps: "Door" fits "/Yard/Door" but not
  // "/Yard/BackDoor".
  return path.ends_with("/" + expected) || path.substr(0, path.find(':')).ends_with("/" + expected);
}

// Compares as numbers if both sides are numbers, even when the found value is text, and otherwise
// as text, where an order is false. Expects a comparison that Check accepts; Holds deals with
// "contains" before.
bool Compare(const Value& found, const std::string& comparison, const std::string& expected) {
  const std::optional<double> wanted = ToNumber(expected);
  const std::optional<double> number =
      found.kind == Value::Kind::Number ? found.number : ToNumber(found.text);
  if (!wanted || !number) return !IsOrder(comparison) && IsEqual(found, expected) == (comparison == "==");
  // Relative for large numbers, absolute below 1: 2000 allows a difference of 0.02, and 0.5 one of
  // 0.00001.
  const bool isEqual = std::abs(*number - *wanted) <= tolerance * std::max(1.0, std::abs(*wanted));
  if (isEqual) return comparison == "==" || comparison == "<=" || comparison == ">=";
  // The first sign covers both "<" and "<="; "==" begins with neither sign and is false here.
  return comparison == "!=" || comparison[0] == (*number < *wanted ? '<' : '>');
}

}  // namespace

Ref<SceneObject> FindObject(const std::string& path) {
  // An exact path wins even if its object is inactive or others end alike, so writing the path
  // from the root settles a doubt.
  const Ref<SceneObject> fromRoot = SceneObject::FindByPath(path);
  return fromRoot ? fromRoot : OnlyOf(PreferActive(AllEndingWith(path)), path);
}

Ref<SceneObject> NeedObject(const std::string& path) {
  const Ref<SceneObject> object = FindObject(path);
  if (!object) throw Missing(WhyMissing(path));
  return object;
}

void NeedName(const char* kind, const std::string& name) {
  if (const std::string mistake = ContentNames::MistakeIn(kind, name); !mistake.empty()) Fail(mistake);
}

void Expectation::Check() const {
  if (!std::ranges::count(std::array{"==", "!=", "<", "<=", ">", ">=", "contains"}, comparison))
    Fail(Quote(comparison) + " compares nothing: there are == != < <= > >= contains");
  std::string argument;
  // A named fact without a type is not checked until Holds has its value.
  if (const NamedFact* named = FindNamedFact(fact, argument)) {
    if (named->type) CheckValue(*named->type, comparison, expected);
    return;
  }
  const FactPath path(fact);
  if (path.member.empty()) {
    if (IsOrder(comparison) || expected != "none") Fail("an object or component is only compared with none");
  } else if (path.type) {
    // The null place follows types only. Without a class the owner is unknown before the game
    // runs, so an impossible value shows up in Holds.
    CheckValue(*MemberOf(*path.type, nullptr, path.member).type, comparison, expected);
  }
}

bool Expectation::Holds(std::string& found) const {
  std::string argument;
  const NamedFact* named = FindNamedFact(fact, argument);
  try {
    const Fact seen = named ? Fact{named->read(argument), named->type} : LookUp(FactPath(fact));
    CheckValue(seen.type ? *seen.type : TypeOfValue(*seen.value), comparison, expected);
    found = "found " + seen.value->ToText();
    if (comparison == "contains") return seen.value->ToText().find(expected) != std::string::npos;
    return Compare(*seen.value, comparison, expected);
  } catch (const Missing& missing) {
    found = missing.what();
    // What is missing equals none, so "Yard/Door == none" holds. A comparison of a member does not
    // hold while its owner is missing, not even with "!=".
    return !named && FactPath(fact).member.empty() && comparison == "==";
  }
}

NamedFact::NamedFact(std::string pattern, Read read, const ValueType* type)
    : pattern(std::move(pattern)), read(read), type(type) {
  // The list keeps the address, so a NamedFact has to stay where it is for as long as facts are
  // looked up.
  NamedFacts().push_back(this);
}

const std::vector<const NamedFact*>& NamedFact::All() { return NamedFacts(); }

}  // namespace play
