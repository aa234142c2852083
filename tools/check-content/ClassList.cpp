/*
 * Prints what content may use: either the list of creatable classes, or one class with its fields,
 * operations and states, including those of its bases. PrintClass creates a fresh instance and
 * hands it to PrintField, which reads the defaults from it and descends into records. Describe
 * turns each value type into a short phrase, calling itself for the elements of lists and maps.
 */
#include "tools/check-content/ClassList.h"

#include <algorithm>
#include <cstdio>

#include "engine/base/Strings.h"
#include "engine/scene/internal/FieldText.h"

using namespace engine;

namespace {

using Kind = ValueType::Kind;

// The target is a pointer to a slot that may be empty. In that case the address of the slot itself
// still tells whether Component is meant.
std::string NameOfTarget(const ValueType& type) {
  if (*type.target) return (*type.target)->name;
  return type.target == &TypeOf<Component>::info ? "Component" : "object";
}

std::string Describe(const ValueType& type) {
  switch (type.kind) {
    case Kind::Bool:
      return "true|false";
    case Kind::Int:
      return "whole number";
    case Kind::Float:
    case Kind::Double:
      return "number";
    case Kind::Text:
      return type.nameKind ? std::string("name of ") + type.nameKind : "words";
    case Kind::Vector2:
      return "x y";
    case Kind::Vector3:
      return "x y z";
    case Kind::Vector4:
      return "x y z w";
    case Kind::Quaternion:
      return "rotation";
    case Kind::Color:
      return "colour";
    case Kind::Rect:
      return "rectangle";
    case Kind::Enum: {
      std::string names;
      // Names are joined by a bar, without one in front: Left and Right become "Left|Right".
      for (const auto& [name, number] : type.EnumNames()) names += (names.empty() ? "" : "|") + name;
      return names;
    }
    case Kind::LayerMask:
      return "layers";
    case Kind::Reference:
      return "path to " + NameOfTarget(type);
    case Kind::Record:
      return "record " + NameOfTarget(type);
    case Kind::List:
      // Nested types read from the outside in, as in "list of list of number".
      return "list of " + Describe(type.element());
    case Kind::Map:
      return "map of " + Describe(type.element());
    case Kind::Curve:
      return "curve";
    case Kind::Gradient:
      return "gradient";
  }
  return {};
}

/// The fields of a record stand below the field that holds it. `fresh` has the defaults, where they are known.
void PrintField(const Field& field, void* fresh, std::vector<const TypeInfo*> outer) {
  const ValueType* type = field.type;
  // Without an instance there is no value to read; the field is still printed, but with no
  // default.
  void* value = fresh ? field.In(fresh) : nullptr;
  References references;
  const bool showsDefault = value && type->kind != Kind::Record;
  // Two spaces for each type around the field: a field of the class itself is indented by 2, one
  // inside a record by 4. A record shows no default of its own, as its parts show theirs.
  const std::string name = std::string(2 * outer.size(), ' ') + field.name +
                           (showsDefault ? " = " + WriteValue(*type, value, references) : "");
  std::printf("%-56s %s\n", name.c_str(), Describe(*type).c_str());

  // Goes through lists and maps down to the innermost element, so a list of lists of records takes
  // two rounds and ends at the record.
  for (; type->kind == Kind::List || type->kind == Kind::Map; type = &type->element()) {
    // Emptied first, so that the one element is newly made and not left over from the list's own
    // default. That default has been written above, so the list may be changed now.
    if (value && type->kind == Kind::List) type->resize(value, 0), type->resize(value, 1);
    if (value) value = type->kind == Kind::List ? type->at(value, 0) : type->atKey(value, "");
  }
  // Stops at a record that is already being printed further out; without this, a record holding a
  // list of its own type would never end.
  if (type->kind != Kind::Record || !*type->target || std::ranges::count(outer, *type->target)) return;
  // This is the call's own copy, so records in neighbouring fields do not block each other.
  outer.push_back(*type->target);
  outer.back()->EachField([&](const Field& part) { PrintField(part, value, outer); });
}

std::vector<const TypeInfo*> SortedClasses() {
  std::vector<const TypeInfo*> types(Types::All().begin(), Types::All().end());
  std::ranges::sort(types, {}, &TypeInfo::name);
  return types;
}

}  // namespace

void PrintClasses() {
  for (const TypeInfo* type : SortedClasses()) {
    // Leaves out types that can be created neither as component nor as asset. PrintClass still
    // accepts their names and then prints fields without defaults.
    if (!type->createComponent && !type->createAsset) continue;
    std::printf("%s%s%s\n", type->name.c_str(), type->base ? (" : " + type->base->name).c_str() : "",
                type->createAsset ? " (shared)" : "");
  }
}

void PrintClass(const std::string& name) {
  const TypeInfo* type = Types::Find(name);
  if (!type) {
    std::vector<std::string> names;
    for (const TypeInfo* known : SortedClasses()) names.push_back(known->name);
    throw std::runtime_error("there is no class " + Quote(name) + DidYouMean(name, names));
  }
  // At most one instance of each kind is made, and both live until the function ends, because the
  // fields below are read straight out of them.
  const std::unique_ptr<Component> component(type->createComponent ? type->createComponent() : nullptr);
  const std::unique_ptr<Asset> asset(type->createAsset ? type->createAsset() : nullptr);
  void* fresh = component ? static_cast<void*>(component.get()) : asset.get();
  for (const TypeInfo* at = type; at; at = at->base) {
    // The class asked for gets its headline even when it has nothing to show, while an empty base
    // is passed over and the walk goes on to the next.
    if (at != type && at->fields.empty() && at->operations.empty() && at->states.empty()) continue;
    std::printf("%s%s\n", at == type ? "" : "from ", at->name.c_str());
    for (const Field& field : at->fields) PrintField(field, fresh, {at});
    for (const Operation& operation : at->operations) {
      std::printf("  operation %s(%s)\n", operation.name,
                  operation.argument ? Describe(*operation.argument).c_str() : "");
    }
    for (const RunningState& state : at->states)
      std::printf("  state %-48s %s\n", state.name, Describe(*state.type).c_str());
  }
}
