#include "tools/play/Facts.h"

#include <cmath>
#include <optional>

#include "engine/object/SceneObject.h"
#include "engine/object/TypeTable.h"

using namespace engine;

namespace {

/// Takes the text up to the next dot off a path.
std::string TakePart(std::string& path) {
  const size_t dot = path.find('.');
  std::string part = path.substr(0, dot);
  path = dot == std::string::npos ? "" : path.substr(dot + 1);
  return part;
}

/// An object's name may hold dots too: the shortest beginning that leads to an object counts.
Ref<SceneObject> TakeObject(std::string& path) {
  for (size_t dot = path.find('.');; dot = path.find('.', dot + 1)) {
    if (Ref<SceneObject> object = SceneObject::FindByPath(path.substr(0, dot))) {
      path = dot == std::string::npos ? "" : path.substr(dot + 1);
      return object;
    }
    if (dot == std::string::npos) return nullptr;
  }
}

std::optional<Value> PartOf(const Value& value, const std::string& part) {
  if (value.kind != Value::Kind::Vector && value.kind != Value::Kind::Color) return std::nullopt;
  if (part == "x" || part == "r") return value.vector.x;
  if (part == "y" || part == "g") return value.vector.y;
  if (part == "z" || part == "b") return value.vector.z;
  if (part == "w" || part == "a") return value.vector.w;
  return std::nullopt;
}

std::optional<Value> FactOfObject(const SceneObject& object, const std::string& name) {
  const Transform& transform = object.GetTransform();
  if (name == "active") return object.IsActiveInHierarchy();
  if (name == "tag") return object.Tag();
  if (name == "layer") return Layers::Name(object.Layer());
  if (name == "position") return transform.Position();
  if (name == "angles") return transform.Angles();
  if (name == "scale") return transform.LocalScale();
  return std::nullopt;
}

/// Goes down into records and lists: "items.0.name", "items.count".
std::optional<Value> FactInside(const void* place, const ValueType* type, std::string& path) {
  while (!path.empty()) {
    if (type->kind == ValueType::Kind::Record) {
      const Field* field = (*type->target)->FindField(TakePart(path));
      if (!field) return std::nullopt;
      place = field->In(place);
      type = field->type;
    } else if (type->kind == ValueType::Kind::List) {
      const std::string part = TakePart(path);
      const size_t count = type->count(place);
      if (part == "count") return double(count);
      char* end = nullptr;
      const size_t index = std::strtoul(part.c_str(), &end, 10);
      if (*end || index >= count) return std::nullopt;
      place = type->at(const_cast<void*>(place), index);
      type = &type->element();
    } else {
      break;
    }
  }
  return type->Get(place);
}

std::string NamesOf(const TypeInfo& type) {
  std::string names;
  for (const TypeInfo* at = &type; at; at = at->base) {
    for (const Field& field : at->fields) names += std::string(" ") + field.name;
    for (const RunningState& state : at->states) names += std::string(" ") + state.name;
  }
  return names;
}

Fact Missing(std::string why) { return {{}, std::move(why)}; }

}  // namespace

Fact LookUp(const std::string& fullPath) {
  std::string path = fullPath;
  std::optional<Value> value;
  if (const size_t colon = path.find(':'); colon != std::string::npos) {
    const Ref<SceneObject> object = SceneObject::FindByPath(path.substr(0, colon));
    if (!object) return Missing("there is no such object");
    path = path.substr(colon + 1);
    const std::string typeName = TakePart(path);
    const TypeInfo* type = Types::Find(typeName);
    if (!type) return Missing("no component is called " + typeName);
    Component* component = nullptr;
    for (const auto& one : object->Components()) {
      if (!component && one->type->Is(*type)) component = one.get();
    }
    if (!component) return Missing("it has no " + typeName);
    if (path.empty()) return {Ref<Referable>(component), ""};

    const std::string name = TakePart(path);
    if (const Field* field = component->type->FindField(name)) {
      value = FactInside(field->In(component), field->type, path);
    } else if (Value state; component->type->Read(component, name, state)) {
      value = state;
    }
    if (!value) return Missing("a " + typeName + " shows" + NamesOf(*component->type));
  } else {
    const Ref<SceneObject> object = TakeObject(path);
    if (!object) return Missing("there is no such object");
    if (path.empty()) return {Ref<Referable>(object), ""};
    value = FactOfObject(*object, TakePart(path));
    if (!value) return Missing("an object shows active, tag, layer, position, angles and scale");
  }
  if (!path.empty()) value = PartOf(*value, path);
  if (!value) return Missing("there is no " + path + " in it");
  return {*value, ""};
}

bool Compare(const Value& found, const std::string& comparison, const std::string& expected) {
  char* end = nullptr;
  double number = std::strtod(expected.c_str(), &end);
  bool isNumber = !expected.empty() && *end == 0;
  if (expected == "true" || expected == "false") {
    number = expected == "true";
    isNumber = true;
  }
  bool isEqual, isLess;
  if (isNumber && (found.kind == Value::Kind::Number || found.kind == Value::Kind::Bool)) {
    // Values are of single precision.
    isEqual = std::abs(found.number - number) <= 1e-5 * std::max(1.0, std::abs(number));
    isLess = found.number < number;
  } else {
    const std::string text =
        found.text.empty() && found.kind != Value::Kind::Text ? found.ToText() : found.text;
    isEqual = text == expected;
    isLess = text < expected;
  }
  if (comparison == "==") return isEqual;
  if (comparison == "!=") return !isEqual;
  if (comparison == "<") return isLess && !isEqual;
  if (comparison == "<=") return isLess || isEqual;
  if (comparison == ">") return !isLess && !isEqual;
  return !isLess || isEqual;
}
