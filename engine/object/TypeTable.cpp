/*
 * Keeps a description of each registered class and uses it to read, write and search members by
 * name. A TypeRegistration only queues its class; the next Types::Find or Types::All links the
 * bases and runs the describing functions, which fill in fields, operations and states through
 * TypeBuilder. Lookups in TypeInfo climb from a class to its bases. ValueType turns the raw memory
 * of a field into a Value and back according to its kind, and Value::ToText makes that readable.
 */
#include "engine/object/TypeTable.h"

#include <cstdio>
#include <cstdlib>
#include <unordered_map>

#include "engine/base/Log.h"

namespace engine {

namespace {

struct Registry {
  std::vector<TypeInfo*> types;
  // Classes whose base is not linked and whose describing function has not run; while this holds
  // something, Find and All call Prepare first.
  std::vector<std::pair<TypeInfo*, void (*)(TypeBuilder&)>> undescribed;
  // The keys point into the names held by the TypeInfo objects. These live on the heap and are not
  // freed, but a name must not change once registered.
  std::unordered_map<std::string_view, TypeInfo*> byName;

  /// The rows run when somebody first asks, after all classes have registered.
  void Prepare() {
    // Emptied before any describing function runs, so one that calls Types::Find does not enter
    // Prepare again.
    auto fresh = std::exchange(undescribed, {});
    for (auto& [info, describe] : fresh) {
      if (info->baseName.empty()) continue;
      // "engine::Door" is looked up as "Door". Without a colon rfind gives npos, and adding 1
      // wraps to 0, which keeps the whole name. The full spelling is tried second.
      auto base = byName.find(std::string_view(info->baseName).substr(info->baseName.rfind(':') + 1));
      if (base == byName.end()) base = byName.find(info->baseName);
      if (base != byName.end()) {
        info->base = base->second;
      } else if (info->baseName != "Component" && info->baseName != "Asset") {
        // Only a base spelled Component or Asset may lack a row. For others the program ends,
        // since lookups would silently miss what the base declares.
        std::fprintf(stderr, "type table: %s has the base %s, which has no row\n", info->name.c_str(),
                     info->baseName.c_str());
        std::abort();
      }
    }
    // A second pass, so that all bases are linked before the first describing function runs,
    // whatever the order of registration.
    for (auto& [info, describe] : fresh) {
      TypeBuilder builder(*info);
      if (describe) describe(builder);
    }
  }
};

Registry& TheRegistry() {
  // Built on first use, so registrations during static initialization may come in any order, and
  // never destroyed, so it can still be used while the program ends.
  static auto* registry = new Registry();
  return *registry;
}

// Turns a place in the list of enum values into the number: 0 is -1, 1 is 0, 256 is 255, and from
// 257 on come the powers of two, 256, 512 and so on. It must match the order of the values in
// enumText.
int64_t EnumNumber(size_t index) { return index < 257 ? int64_t(index) - 1 : int64_t(1) << (index - 249); }

}  // namespace

TypeRegistration::TypeRegistration(TypeInfo*& slot, TypeInfo info, void (*describe)(TypeBuilder&)) {
  Registry& registry = TheRegistry();
  slot = new TypeInfo(std::move(info));
  // The index is the place in Types::All, so it follows the order of registration.
  slot->index = uint32_t(registry.types.size());
  registry.types.push_back(slot);
  if (!registry.byName.emplace(slot->name, slot).second) {
    std::fprintf(stderr, "type table: two classes are named %s\n", slot->name.c_str());
    std::abort();
  }
  registry.undescribed.emplace_back(slot, describe);
}

const TypeInfo* Types::Find(std::string_view name) {
  Registry& registry = TheRegistry();
  if (!registry.undescribed.empty()) registry.Prepare();
  auto found = registry.byName.find(name);
  return found == registry.byName.end() ? nullptr : found->second;
}

std::span<TypeInfo* const> Types::All() {
  Registry& registry = TheRegistry();
  if (!registry.undescribed.empty()) registry.Prepare();
  return registry.types;
}

void TypeBuilder::Field(const char* name, size_t offset, const ValueType& type) {
  info.fields.push_back({name, uint32_t(offset), &type});
}

void TypeBuilder::AddOperation(const char* name, const ValueType* argument, const void* method, size_t size,
                               void (*call)(Component&, const unsigned char*, const Value&)) {
  engine::Operation operation{name, argument, {}, call};
  // The type of a pointer to member differs from class to class, so only its bytes are kept, to be
  // handed to `call`. The size must fit into the buffer of the operation.
  std::memcpy(operation.method, method, size);
  info.operations.push_back(operation);
}

void TypeBuilder::AddState(const char* name, const ValueType& type, const void* member, size_t size,
                           Value (*read)(const void*, const unsigned char*)) {
  RunningState state{name, &type, {}, read};
  // Kept as bytes like the method of an operation; TypeInfo::Read passes them to `read`.
  std::memcpy(state.member, member, size);
  info.states.push_back(state);
}

namespace detail {
void ThrowComponentNotFirst(const char* typeName) {
  throw std::logic_error(std::string("the component family must be the first base of this class: ") +
                         typeName);
}
}  // namespace detail

// --- TypeInfo

bool TypeInfo::Is(const TypeInfo& other) const {
  // Compares addresses, which works because each class has a single TypeInfo. A type also is
  // itself.
  for (const TypeInfo* at = this; at; at = at->base) {
    if (at == &other) return true;
  }
  return false;
}

// The class itself comes before its bases, so its own field hides one of the same name further up.
// Operations and states are found the same way.
const Field* TypeInfo::FindField(std::string_view fieldName) const {
  for (const TypeInfo* at = this; at; at = at->base) {
    for (const Field& field : at->fields) {
      if (field.name == fieldName) return &field;
    }
  }
  return nullptr;
}

const Operation* TypeInfo::FindOperation(std::string_view operationName) const {
  for (const TypeInfo* at = this; at; at = at->base) {
    for (const Operation& operation : at->operations) {
      if (operation.name == operationName) return &operation;
    }
  }
  return nullptr;
}

const RunningState* TypeInfo::FindState(std::string_view stateName) const {
  for (const TypeInfo* at = this; at; at = at->base) {
    for (const RunningState& state : at->states) {
      if (state.name == stateName) return &state;
    }
  }
  return nullptr;
}

// A state wins over a field of the same name. If neither exists, the answer is false and the value
// stays as it was.
bool TypeInfo::Read(const void* self, std::string_view fieldOrState, Value& value) const {
  if (const RunningState* state = FindState(fieldOrState))
    return value = state->read(self, state->member), true;
  const Field* field = FindField(fieldOrState);
  if (field) value = field->type->Get(field->In(self));
  return field;
}

// Both objects must be of this type or derived from it, since the same offsets are applied to
// each.
void TypeInfo::CopyFields(void* to, const void* from) const {
  EachField([&](const Field& field) { field.type->copy(field.In(to), field.In(from)); });
}

namespace {

// Goes down through records, lists and maps until it meets references. The visitor gets the
// address of each one, so it can replace it in place.
void EachReferenceIn(void* value, const ValueType& type,
                     const std::function<void(void*, const ValueType&)>& visit) {
  switch (type.kind) {
    case ValueType::Kind::Reference:
      visit(value, type);
      break;
    case ValueType::Kind::Record:
      if (*type.target) (*type.target)->EachReference(value, visit);
      break;
    case ValueType::Kind::List: {
      const ValueType& element = type.element();
      // Relies on the order of Kind: whatever stands before Reference can hold none, so a long
      // list of numbers is not walked. A new kind that can contain references has to come after
      // it.
      if (element.kind < ValueType::Kind::Reference) break;
      for (size_t i = 0, count = type.count(value); i < count; ++i)
        EachReferenceIn(type.at(value, i), element, visit);
      break;
    }
    case ValueType::Kind::Map: {
      struct Context {
        const ValueType& element;
        const std::function<void(void*, const ValueType&)>& visit;
      } context{type.element(), visit};
      // The callback captures nothing, so the element type and the visitor travel through the
      // context pointer.
      type.visit(value, &context, [](void* at, const std::string&, void* entry) {
        auto& context = *static_cast<Context*>(at);
        EachReferenceIn(entry, context.element, context.visit);
      });
      break;
    }
    default:
      break;
  }
}

}  // namespace

void TypeInfo::EachReference(void* self, const std::function<void(void*, const ValueType&)>& visit) const {
  EachField([&](const Field& field) {
    if (field.type->kind >= ValueType::Kind::Reference) EachReferenceIn(field.In(self), *field.type, visit);
  });
}

// --- ValueType

std::span<const std::pair<std::string, int64_t>> ValueType::EnumNames() const {
  // Each enum is parsed once and found again by the address of its enumText function. The map is
  // never freed and its entries do not move when it grows, so the returned span stays valid.
  static auto* known = new std::unordered_map<const void*, std::vector<std::pair<std::string, int64_t>>>();
  auto [entry, isNew] = known->try_emplace(reinterpret_cast<const void*>(enumText));
  if (isNew) {
    // "… [E = Side, values = <(Side)-1, Side::Left, Side::Right, (Side)2, …>]"
    std::string_view text = enumText();
    // Skips the ten characters of the marker itself; the next line cuts off the closing bracket
    // and all after it.
    text = text.substr(text.find("values = <") + 10);
    text = text.substr(0, text.rfind('>'));
    for (size_t index = 0; !text.empty(); ++index) {
      size_t comma = text.find(", ");
      std::string_view item = text.substr(0, comma);
      // Values without a name read "(Side)2", whatever the type's own name holds.
      const char last = item.back();
      const bool isNamed = item.front() != '(' || !std::isdigit(static_cast<unsigned char>(last)) ||
                           item.rfind(')') == item.npos;
      // Unnamed values are left out but still counted by index. In the example above, index 0 is
      // skipped, Side::Left at index 1 becomes "Left" with 0, and Side::Right at index 2 becomes
      // "Right" with 1.
      if (isNamed)
        entry->second.emplace_back(item.substr(item.rfind("::") == item.npos ? 0 : item.rfind("::") + 2),
                                   EnumNumber(index));
      text = comma == text.npos ? std::string_view() : text.substr(comma + 2);
    }
  }
  return entry->second;
}

// A value without a known name is given as its number, so 300 becomes "300".
std::string ValueType::NameOf(int64_t enumValue) const {
  for (auto& [name, number] : EnumNames()) {
    if (number == enumValue) return name;
  }
  return std::to_string(enumValue);
}

bool ValueType::FindEnum(std::string_view name, int64_t& value) const {
  for (auto& [known, number] : EnumNames()) {
    if (known == name) return value = number, true;
  }
  return false;
}

int64_t ValueType::GetInteger(const void* field) const {
  int64_t value = 0;
  // Fills the low bytes of a zeroed number, which takes a little-endian machine and a size of at
  // most 8.
  std::memcpy(&value, field, size);
  if (isSigned && size < 8) {
    int shift = 64 - int(size) * 8;
    // Moves the sign bit of the field to the top and back down: a signed byte 0xFF is read as 255,
    // shifted by 56 both ways, and becomes -1.
    value = int64_t(uint64_t(value) << shift) >> shift;
  }
  return value;
}

// Writes only the low bytes, so 300 in a field of one byte becomes 44.
void ValueType::SetInteger(void* field, int64_t value) const { std::memcpy(field, &value, size); }

Value ValueType::Get(const void* field) const {
  // The argument serves only to name the type.
  auto as = [field]<class T>(T) -> const T& { return *static_cast<const T*>(field); };
  switch (kind) {
    case Kind::Bool:
      return as(bool());
    case Kind::Int:
      // Whole numbers travel as double, which is exact up to 2^53.
      return double(GetInteger(field));
    case Kind::LayerMask:
      return double(as(LayerMask()).bits);
    case Kind::Float:
      return as(float());
    case Kind::Double:
      return as(double());
    case Kind::Text:
      return as(std::string());
    case Kind::Vector2:
      return Vector3(as(Vector2()));
    case Kind::Vector3:
      return as(Vector3());
    case Kind::Color:
      return as(Color());
    case Kind::Quaternion:
      return as(Quaternion()).Angles();
    case Kind::Enum: {
      Value value(double(GetInteger(field)));
      // The value carries both number and name; ToText prefers the name, and Set accepts either.
      value.text = NameOf(GetInteger(field));
      return value;
    }
    case Kind::Reference:
      return Ref<Referable>(GetReference(field));
    case Kind::List:
    case Kind::Map:
      // Lists and maps answer only with their number of entries.
      return double(count(field));
    case Kind::Vector4:
    case Kind::Rect: {
      Value value(Vector3{});
      // Both kinds are four floats in a row, so one copy fills x, y, z and w.
      std::memcpy(&value.vector, field, sizeof(Vector4));
      return value;
    }
    default:
      return {};
  }
}

// False means that the value does not suit the kind, and the field is then unchanged. Numbers and
// bools stand in for each other. Lists, maps and records cannot be set this way.
bool ValueType::Set(void* field, const Value& value) const {
  auto set = [field](auto result) {
    *static_cast<decltype(result)*>(field) = result;
    return true;
  };
  const bool isNumber = value.kind == Value::Kind::Number || value.kind == Value::Kind::Bool;
  const Vector4& v = value.vector;
  switch (kind) {
    case Kind::Bool:
      return isNumber && set(value.number != 0);
    case Kind::Int:
      return isNumber && (SetInteger(field, int64_t(value.number)), true);
    case Kind::LayerMask:
      return isNumber && set(LayerMask(uint32_t(value.number)));
    case Kind::Float:
      return isNumber && set(float(value.number));
    case Kind::Double:
      return isNumber && set(value.number);
    case Kind::Text:
      return value.kind == Value::Kind::Text && set(value.text);
    case Kind::Vector2:
      return value.kind == Value::Kind::Vector && set(Vector2{v.x, v.y});
    case Kind::Vector3:
      return value.kind == Value::Kind::Vector && set(Vector3{v.x, v.y, v.z});
    case Kind::Vector4:
      return value.kind == Value::Kind::Vector && set(v);
    case Kind::Quaternion:
      // Takes angles in degrees, as Get gives them out.
      return value.kind == Value::Kind::Vector && set(Quaternion::OfAngles({v.x, v.y, v.z}));
    case Kind::Color:
      return value.kind == Value::Kind::Color && set(Color{v.x, v.y, v.z, v.w});
    case Kind::Rect:
      return value.kind == Value::Kind::Vector && set(Rect{{v.x, v.y}, {v.z, v.w}});
    case Kind::Enum: {
      int64_t number = int64_t(value.number);
      // A text must be a known name; a number is written even if no name belongs to it.
      if (value.kind == Value::Kind::Text ? !FindEnum(value.text, number) : !isNumber) return false;
      SetInteger(field, number);
      return true;
    }
    case Kind::Reference:
      return (value.kind == Value::Kind::Reference || value.kind == Value::Kind::None) &&
             SetReference(field, value.reference.Get());
    default:
      return false;
  }
}

Referable* ValueType::GetReference(const void* field) const {
  const auto& ref = *static_cast<const RefBase*>(field);
  // Goes through the slot table, because the pointer in the reference has been fitted to the
  // field's type and need not be the address of the Referable.
  return ref.Alive() ? RefBase::targets[ref.slot] : nullptr;
}

// Looks for something that fits the field's type, starting from what is wanted. An object offers
// itself, its transform or its first fitting component; a transform can stand for its object. A
// component that does not fit leads to its object or transform, but not to another component
// beside it. If nothing fits, the field stays unchanged.
bool ValueType::SetReference(void* field, Referable* wanted) const {
  auto& ref = *static_cast<RefBase*>(field);
  if (!wanted) {
    ref = RefBase();
    return true;
  }
  const TypeInfo* type = *target;
  // The pointer is the address as the field's type sees it; the referable is the thing whose
  // number goes into the reference. Both must end up meaning the same thing.
  void* pointer = nullptr;
  Referable* referable = wanted;
  auto fit = [&](Referable* candidate, const TypeInfo* candidateType) {
    // A target type without a row has no TypeInfo, so nothing can be matched against it.
    if (!type) return false;
    pointer = type->castFrom                              ? type->castFrom(candidate)
              : candidateType && candidateType->Is(*type) ? candidate
                                                          : nullptr;
    if (pointer) referable = candidate;
    return pointer != nullptr;
  };
  // The engine's basic types are recognized by the address of their info slot, which works even
  // when the slot is empty.
  if (target == &TypeOf<Referable>::info) {
    pointer = wanted;
  } else if (auto* object = dynamic_cast<SceneObject*>(wanted)) {
    if (target == &TypeOf<SceneObject>::info) {
      pointer = object;
    } else if (target == &TypeOf<Transform>::info) {
      pointer = referable = &object->GetTransform();
    } else {
      for (auto& component : object->Components()) {
        if (target == &TypeOf<Component>::info) pointer = referable = component.get();
        if (pointer || fit(component.get(), component->type)) break;
      }
    }
  } else if (auto* transform = dynamic_cast<Transform*>(wanted)) {
    if (target == &TypeOf<Transform>::info) {
      pointer = transform;
    } else {
      return SetReference(field, transform->object);
    }
  } else if (auto* component = dynamic_cast<Component*>(wanted)) {
    if (target == &TypeOf<Component>::info) {
      pointer = component;
    } else if (!fit(component, component->type)) {
      if (target == &TypeOf<SceneObject>::info || target == &TypeOf<Transform>::info) {
        return SetReference(field, component->object);
      }
    }
  } else if (auto* asset = dynamic_cast<Asset*>(wanted)) {
    if (target == &TypeOf<Asset>::info) {
      pointer = asset;
    } else {
      fit(asset, asset->type);
    }
  }
  if (!pointer) return false;
  ref.pointer = pointer;
  // The number holds the slot in its low half and the generation in its high half:
  // 0x0000000300000007 is slot 7, generation 3.
  ref.slot = uint32_t(referable->Number());
  ref.generation = uint32_t(referable->Number() >> 32);
  return true;
}

std::string Value::ToText() const {
  char buffer[128];
  switch (kind) {
    case Kind::None:
      return "none";
    case Kind::Bool:
      return number != 0 ? "true" : "false";
    case Kind::Text:
      return "\"" + text + "\"";
    case Kind::Number:
      // An enum value arrives here as a number with its name in the text.
      if (!text.empty()) return text;
      std::snprintf(buffer, sizeof(buffer), "%.6g", number);
      return buffer;
    case Kind::Vector:
      std::snprintf(buffer, sizeof(buffer), "%.6g %.6g %.6g", vector.x, vector.y, vector.z);
      return buffer;
    case Kind::Color:
      std::snprintf(buffer, sizeof(buffer), "%.3g %.3g %.3g %.3g", vector.x, vector.y, vector.z, vector.w);
      return buffer;
    case Kind::Reference: {
      if (!reference) return "none";
      if (auto* object = dynamic_cast<SceneObject*>(reference.Get())) return object->Path();
      if (auto* transform = dynamic_cast<Transform*>(reference.Get())) return transform->object->Path();
      if (auto* component = dynamic_cast<Component*>(reference.Get())) {
        return component->object->Path() + ":" + component->type->name;
      }
      if (auto* asset = dynamic_cast<Asset*>(reference.Get())) return asset->path;
      return "something";
    }
  }
  return "";
}

std::string PathForLog(const Referable& about) {
  const std::string path = Value(Ref<Referable>(const_cast<Referable*>(&about))).ToText();
  return path == "none" || path == "something" ? "" : path;
}

}  // namespace engine
