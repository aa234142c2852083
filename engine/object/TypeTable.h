#pragma once

#include <cstring>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/math/Curve.h"
#include "engine/math/Rect.h"
#include "engine/object/Component.h"
#include "engine/object/ContentName.h"
#include "engine/object/Layers.h"
#include "engine/object/Value.h"

/// The type table: each component and record class names itself once, beside its code.
///
///     COMPONENT(Lever, Interactable_Actuator) {  // class and its base (Component for the first of a family)
///       FIELD(pullTime);                         // what scene files set, templates copy and clips animate
///       OPERATION(Pull);                         // what clip events and designers call by name
///       STATE(IsPulled);                         // a running value or getter, for plays and the debug menu
///     }
///     RECORD(SoundEvent) { FIELD(name); }        // a plain record inside fields, or in JSON
///     RECORD(KeyVariable, Asset) { … }           // a shared record with a file of its own
///     INTERFACE(IZuviTarget);                    // so that fields and lookups can ask for the interface
///
/// Enumerations (values -1 to 255, and powers of two) are known by their names without any row.

namespace engine {

struct TypeInfo;

/// A record or file that is shared by all who name its path (engine/scene/Assets.h).
class Asset : public Referable {
 public:
  std::string path;  ///< below content/
  const TypeInfo* type = nullptr;
  std::vector<Asset*> uses;  ///< kept ready as long as this one is used

  /// Reads ahead what would otherwise be read on first use, so that no frame waits for it. Runs on another
  /// thread and touches nothing but itself.
  virtual void ReadAhead() {}
  /// Nobody refers to it any more: gives up what it read, and reads it again if it is used after all.
  virtual void Unload() {}
};

template <class T>
struct TypeOf {
  static inline constinit TypeInfo* info = nullptr;
};

/// How a field of one C++ type is copied, and what it is made of.
struct ValueType {
  enum class Kind : uint8_t {
    Bool,
    Int,
    Float,
    Double,
    Text,
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
    Rect,
    Enum,
    LayerMask,
    Reference,
    Record,
    List,
    Map,
    Curve,
    Gradient
  };
  Kind kind;
  bool isSigned = false;
  uint32_t size = 0;
  void (*copy)(void* to, const void* from) = nullptr;
  bool (*equal)(const void* a, const void* b) = nullptr;  ///< null for records and lists: compare their parts
  TypeInfo* const* target = nullptr;                      ///< of a reference or record
  const ValueType& (*element)() = nullptr;  ///< of a list; of a map, its values (the keys are texts)
  size_t (*count)(const void* list) = nullptr;
  void (*resize)(void* list, size_t count) = nullptr;
  void* (*at)(void* list, size_t index) = nullptr;
  void* (*atKey)(void* map, const std::string& key) = nullptr;  ///< adds what is missing
  void (*clear)(void* map) = nullptr;
  void (*visit)(void* map, void* context,
                void (*each)(void* context, const std::string& key, void* value)) = nullptr;
  const char* (*enumText)() = nullptr;  ///< the compiler's own list of the values
  const char* nameKind = nullptr;       ///< of a text that is a ContentName

  /// The names of an enumeration with their numbers, in order.
  std::span<const std::pair<std::string, int64_t>> EnumNames() const;
  /// Numbers without a name answer as digits.
  std::string NameOf(int64_t enumValue) const;
  bool FindEnum(std::string_view name, int64_t& value) const;

  /// Reads a whole number, truth value or enumeration of any size.
  int64_t GetInteger(const void* field) const;
  void SetInteger(void* field, int64_t value) const;

  Value Get(const void* field) const;
  /// False when a value of that kind does not fit here.
  bool Set(void* field, const Value& value) const;

  /// Points a reference field at an object, component or record; false when the target is not of its type.
  /// An object answers with its first component of the type.
  bool SetReference(void* field, Referable* target) const;
  Referable* GetReference(const void* field) const;
};

struct Field {
  const char* name;
  uint32_t offset;
  const ValueType* type;

  void* In(void* owner) const { return static_cast<char*>(owner) + offset; }
  const void* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

struct Operation {
  const char* name;
  const ValueType* argument;  ///< null without one
  unsigned char method[16];
  void (*call)(Component& self, const unsigned char* method, const Value& argument);
};

struct RunningState {
  const char* name;
  const ValueType* type;
  unsigned char member[16];
  Value (*read)(const void* self, const unsigned char* member);
};

struct TypeInfo {
  enum class Family : uint8_t { Component, Record, Asset, Interface, Object };

  std::string name;
  std::string baseName;
  const TypeInfo* base = nullptr;
  Family family = Family::Record;
  uint32_t index = 0;
  uint32_t size = 0;
  uint32_t callbacks = 0;                     ///< a bit for each Callback that the class overrides
  Component* (*createComponent)() = nullptr;  ///< null for abstract classes
  Asset* (*createAsset)() = nullptr;
  void* (*castFrom)(Referable*) = nullptr;         ///< for interfaces
  bool (*isInstance)(const Component&) = nullptr;  ///< asks the compiler, not the rows
  void (*beforeWrite)(void*) = nullptr;            ///< steps around the JSON of records that have them
  void (*afterRead)(void*) = nullptr;
  std::vector<Field> fields;  ///< the own ones; bases hold theirs
  std::vector<Operation> operations;
  std::vector<RunningState> states;

  bool Is(const TypeInfo& other) const;
  /// Also those of the bases.
  const Field* FindField(std::string_view fieldName) const;
  const Operation* FindOperation(std::string_view operationName) const;
  const RunningState* FindState(std::string_view stateName) const;
  /// A field, or a state row.
  bool Read(const void* self, std::string_view fieldOrState, Value& value) const;
  /// Base fields first, in the order of their rows.
  template <class Visit>
  void EachField(Visit&& visit) const {
    if (base) base->EachField(visit);
    for (const Field& field : fields) visit(field);
  }
  void CopyFields(void* to, const void* from) const;
  /// Visits every reference in the fields, also those in lists, maps and records.
  void EachReference(void* self,
                     const std::function<void(void* reference, const ValueType& type)>& visit) const;
};

struct Types {
  /// Null for a name that no class has.
  static const TypeInfo* Find(std::string_view name);
  static std::span<TypeInfo* const> All();
};

enum class Callback : uint8_t {
  Created,
  Enabled,
  FirstFrame,
  PhysicsStep,
  Frame,
  LateFrame,
  Disabled,
  Destroyed,
  TriggerEnter,
  TriggerStay,
  TriggerExit,
  CollisionEnter,
  CollisionStay,
  CollisionExit,
  BecameVisible,
  BecameInvisible,
  WillDraw,
  BeforeVisibility,
  BeforeDrawing,
  AfterDrawing,
  Picture,
  FocusChanged,
  Quit
};
inline bool Has(const TypeInfo& type, Callback callback) { return type.callbacks >> unsigned(callback) & 1; }

// ---------------------------------------------------------------------------------------------------------------
// From here on: what the rows expand to.

template <class T>
const ValueType& ValueTypeOf();

class TypeBuilder {
 public:
  explicit TypeBuilder(TypeInfo& info) : info(info) {}

  void Field(const char* name, size_t offset, const ValueType& type);

  template <class Class, class Result, class... Args>
  void Operation(const char* name, Result (Class::*method)(Args...)) {
    static_assert(sizeof...(Args) <= 1, "an operation takes one argument at most");
    auto base = static_cast<Result (Component::*)(Args...)>(method);
    const ValueType* argument = nullptr;
    if constexpr (sizeof...(Args) == 1) argument = &ValueTypeOf<std::remove_cvref_t<Args>...>();
    AddOperation(name, argument, &base, sizeof(base), &CallOperation<Result, Args...>);
  }

  template <class Class, class Type>
  void State(const char* name, Type Class::*member) {
    if constexpr (std::is_function_v<Type>) {
      using Result = std::remove_cvref_t<std::invoke_result_t<Type Class::*, Class&>>;
      AddState(name, ValueTypeOf<Result>(), &member, sizeof(member), &ReadGetter<Class, Type Class::*>);
    } else {
      AddState(name, ValueTypeOf<std::remove_cv_t<Type>>(), &member, sizeof(member),
               &ReadMember<Class, Type>);
    }
  }
  template <class Type>
  void State(const char* name, Type (*getter)()) {
    AddState(name, ValueTypeOf<std::remove_cvref_t<Type>>(), &getter, sizeof(getter),
             [](const void*, const unsigned char* bytes) {
               Type (*function)();
               std::memcpy(&function, bytes, sizeof(function));
               std::remove_cvref_t<Type> value = function();
               return ValueTypeOf<std::remove_cvref_t<Type>>().Get(&value);
             });
  }

 private:
  template <class Result, class... Args>
  static void CallOperation(Component& self, const unsigned char* bytes, const Value& given) {
    Result (Component::*method)(Args...);
    std::memcpy(&method, bytes, sizeof(method));
    std::tuple<std::remove_cvref_t<Args>...> arguments;
    std::apply(
        [&](auto&... argument) { (ValueTypeOf<std::remove_cvref_t<Args>>().Set(&argument, given), ...); },
        arguments);
    std::apply(
        [&](auto&... argument) {
          if constexpr (std::is_same_v<Result, Routine>) {
            self.StartRoutine((self.*method)(argument...));
          } else {
            (self.*method)(argument...);
          }
        },
        arguments);
  }
  template <class Class, class Getter>
  static Value ReadGetter(const void* self, const unsigned char* bytes) {
    Getter getter;
    std::memcpy(&getter, bytes, sizeof(getter));
    auto value = (const_cast<Class*>(static_cast<const Class*>(self))->*getter)();
    return ValueTypeOf<decltype(value)>().Get(&value);
  }
  template <class Class, class Type>
  static Value ReadMember(const void* self, const unsigned char* bytes) {
    Type Class::*member;
    std::memcpy(&member, bytes, sizeof(member));
    return ValueTypeOf<std::remove_cv_t<Type>>().Get(&(static_cast<const Class*>(self)->*member));
  }
  void AddOperation(const char* name, const ValueType* argument, const void* method, size_t size,
                    void (*call)(Component&, const unsigned char*, const Value&));
  void AddState(const char* name, const ValueType& type, const void* member, size_t size,
                Value (*read)(const void*, const unsigned char*));

  TypeInfo& info;
};

struct TypeRegistration {
  TypeRegistration(TypeInfo*& slot, TypeInfo info, void (*describe)(TypeBuilder&));
};

namespace detail {

// A callback is overridden when the class names a function of another class than Component; one that cannot
// be reached from here was overridden too.
#define ENGINE_OVERRIDES(Name)                                                                              \
  (uint32_t(!requires { requires std::is_same_v<decltype(&T::On##Name), decltype(&Component::On##Name)>; }) \
   << unsigned(Callback::Name))
template <class T>
constexpr uint32_t OverriddenCallbacks() {
  return ENGINE_OVERRIDES(Created) | ENGINE_OVERRIDES(Enabled) | ENGINE_OVERRIDES(FirstFrame) |
         ENGINE_OVERRIDES(PhysicsStep) | ENGINE_OVERRIDES(Frame) | ENGINE_OVERRIDES(LateFrame) |
         ENGINE_OVERRIDES(Disabled) | ENGINE_OVERRIDES(Destroyed) | ENGINE_OVERRIDES(TriggerEnter) |
         ENGINE_OVERRIDES(TriggerStay) | ENGINE_OVERRIDES(TriggerExit) | ENGINE_OVERRIDES(CollisionEnter) |
         ENGINE_OVERRIDES(CollisionStay) | ENGINE_OVERRIDES(CollisionExit) | ENGINE_OVERRIDES(BecameVisible) |
         ENGINE_OVERRIDES(BecameInvisible) | ENGINE_OVERRIDES(WillDraw) | ENGINE_OVERRIDES(BeforeVisibility) |
         ENGINE_OVERRIDES(BeforeDrawing) | ENGINE_OVERRIDES(AfterDrawing) | ENGINE_OVERRIDES(Picture) |
         ENGINE_OVERRIDES(FocusChanged) | ENGINE_OVERRIDES(Quit);
}
#undef ENGINE_OVERRIDES

[[noreturn]] void ThrowComponentNotFirst(const char* typeName);
/// Fields are found from the component's address, so the component family comes first among the bases.
template <class T>
Component* CheckFirstBase(T* made) {
  Component* component = made;
  if (static_cast<void*>(component) != static_cast<void*>(made)) ThrowComponentNotFirst(__PRETTY_FUNCTION__);
  return component;
}

template <class T>
TypeInfo DescribeClass(const char* name, const char* baseName) {
  TypeInfo info;
  info.name = name;
  info.baseName = baseName;
  info.size = sizeof(T);
  if constexpr (std::is_base_of_v<Component, T>) {
    info.family = TypeInfo::Family::Component;
    info.callbacks = OverriddenCallbacks<T>();
    info.isInstance = [](const Component& component) {
      return dynamic_cast<const T*>(&component) != nullptr;
    };
    if constexpr (!std::is_abstract_v<T>)
      info.createComponent = []() -> Component* { return CheckFirstBase(new T()); };
  } else if constexpr (std::is_base_of_v<Asset, T>) {
    info.family = TypeInfo::Family::Asset;
    if constexpr (!std::is_abstract_v<T>) info.createAsset = []() -> Asset* { return new T(); };
  }
  if constexpr (requires(T & record) { record.BeforeWrite(); }) {
    info.beforeWrite = [](void* record) { static_cast<T*>(record)->BeforeWrite(); };
  }
  if constexpr (requires(T & record) { record.AfterRead(); }) {
    info.afterRead = [](void* record) { static_cast<T*>(record)->AfterRead(); };
  }
  return info;
}

template <class T>
TypeInfo DescribeInterface(const char* name) {
  TypeInfo info;
  info.name = name;
  info.family = TypeInfo::Family::Interface;
  info.castFrom = [](Referable* target) -> void* { return dynamic_cast<T*>(target); };
  return info;
}

template <class E, E... values>
const char* EnumText() {
  return __PRETTY_FUNCTION__;
}
template <class E, int... I>
constexpr auto EnumTextOf(std::integer_sequence<int, I...>) {
  // -1 to 255 first, then the powers of two above.
  return &EnumText<E, static_cast<E>(I < 257 ? int64_t(I) - 1 : int64_t(1) << (I - 249))...>;
}

template <class T>
struct IsRef : std::false_type {};
template <class T>
struct IsRef<Ref<T>> : std::true_type {
  using Target = std::remove_const_t<T>;
};
template <class T>
struct IsName : std::false_type {};
template <const char* const* kind>
struct IsName<ContentName<kind>> : std::true_type {};
template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<std::vector<T>> : std::true_type {
  using Element = T;
};
template <class T>
struct IsMap : std::false_type {};
template <class T>
struct IsMap<std::map<std::string, T>> : std::true_type {
  using Element = T;
};

template <class T>
constexpr ValueType MakeValueType() {
  using Kind = ValueType::Kind;
  ValueType type{};
  type.size = sizeof(T);
  type.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
  if constexpr (std::is_same_v<T, bool>) {
    type.kind = Kind::Bool;
  } else if constexpr (std::is_enum_v<T>) {
    type.kind = Kind::Enum;
    type.isSigned = std::is_signed_v<std::underlying_type_t<T>>;
    type.enumText = EnumTextOf<T>(std::make_integer_sequence<int, 257 + (sizeof(T) >= 4 ? 22 : 0)>());
  } else if constexpr (std::is_integral_v<T>) {
    type.kind = Kind::Int;
    type.isSigned = std::is_signed_v<T>;
  } else if constexpr (std::is_same_v<T, float>) {
    type.kind = Kind::Float;
  } else if constexpr (std::is_same_v<T, double>) {
    type.kind = Kind::Double;
  } else if constexpr (std::is_same_v<T, std::string>) {
    type.kind = Kind::Text;
  } else if constexpr (IsName<T>::value) {
    type.kind = Kind::Text;
    type.nameKind = T::kind;
  } else if constexpr (std::is_same_v<T, Vector2>) {
    type.kind = Kind::Vector2;
  } else if constexpr (std::is_same_v<T, Vector3>) {
    type.kind = Kind::Vector3;
  } else if constexpr (std::is_same_v<T, Vector4>) {
    type.kind = Kind::Vector4;
  } else if constexpr (std::is_same_v<T, Quaternion>) {
    type.kind = Kind::Quaternion;
  } else if constexpr (std::is_same_v<T, Color>) {
    type.kind = Kind::Color;
  } else if constexpr (std::is_same_v<T, Rect>) {
    type.kind = Kind::Rect;
  } else if constexpr (std::is_same_v<T, LayerMask>) {
    type.kind = Kind::LayerMask;
  } else if constexpr (std::is_same_v<T, Curve>) {
    type.kind = Kind::Curve;
  } else if constexpr (std::is_same_v<T, Gradient>) {
    type.kind = Kind::Gradient;
  } else if constexpr (IsRef<T>::value) {
    type.kind = Kind::Reference;
    type.target = &TypeOf<typename IsRef<T>::Target>::info;
  } else if constexpr (IsList<T>::value) {
    static_assert(!std::is_same_v<T, std::vector<bool>>,
                  "a list of truth values has no addresses; use char or int");
    type.kind = Kind::List;
    type.element = &ValueTypeOf<typename IsList<T>::Element>;
    type.count = [](const void* list) { return static_cast<const T*>(list)->size(); };
    type.resize = [](void* list, size_t count) { static_cast<T*>(list)->resize(count); };
    type.at = [](void* list, size_t index) -> void* { return &(*static_cast<T*>(list))[index]; };
  } else if constexpr (IsMap<T>::value) {
    type.kind = Kind::Map;
    type.element = &ValueTypeOf<typename IsMap<T>::Element>;
    type.count = [](const void* map) { return static_cast<const T*>(map)->size(); };
    type.atKey = [](void* map, const std::string& key) -> void* { return &(*static_cast<T*>(map))[key]; };
    type.clear = [](void* map) { static_cast<T*>(map)->clear(); };
    type.visit = [](void* map, void* context, void (*each)(void*, const std::string&, void*)) {
      for (auto& [key, value] : *static_cast<T*>(map)) each(context, key, &value);
    };
  } else {
    static_assert(std::is_class_v<T>, "this type cannot be a field");
    type.kind = Kind::Record;
    type.target = &TypeOf<T>::info;
  }
  if constexpr (!std::is_class_v<T> || std::is_same_v<T, std::string> || IsName<T>::value ||
                std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3> || std::is_same_v<T, Color>) {
    type.equal = [](const void* a, const void* b) {
      return *static_cast<const T*>(a) == *static_cast<const T*>(b);
    };
  }
  return type;
}

}  // namespace detail

template <class T>
const ValueType& ValueTypeOf() {
  static constexpr ValueType type = detail::MakeValueType<T>();
  return type;
}

}  // namespace engine

#define ENGINE_JOIN2(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN2(a, b)

// The rows run once, at the start: not optimising them keeps a thousand classes cheap to compile.
#define ENGINE_TYPE(Class, baseName)                                                           \
  static void DescribeType(::engine::TypeBuilder&, Class*);                                    \
  static const ::engine::TypeRegistration ENGINE_JOIN(typeRegistration, __COUNTER__)(          \
      ::engine::TypeOf<Class>::info, ::engine::detail::DescribeClass<Class>(#Class, baseName), \
      [](::engine::TypeBuilder& type) { DescribeType(type, static_cast<Class*>(nullptr)); });  \
  [[clang::optnone]] static void DescribeType([[maybe_unused]] ::engine::TypeBuilder& type,    \
                                              [[maybe_unused]] Class* self)

#define COMPONENT(Class, Base)                                                  \
  static_assert(std::is_base_of_v<Base, Class> && !std::is_same_v<Base, Class>, \
                #Base " is no base of " #Class);                                \
  ENGINE_TYPE(Class, #Base)
#define RECORD(Class, ...) ENGINE_TYPE(Class, #__VA_ARGS__)
#define INTERFACE(Class)                                                              \
  static const ::engine::TypeRegistration ENGINE_JOIN(typeRegistration, __COUNTER__)( \
      ::engine::TypeOf<Class>::info, ::engine::detail::DescribeInterface<Class>(#Class), nullptr)

#define ENGINE_SELF std::remove_pointer_t<decltype(self)>
#define FIELD(name)                                        \
  type.Field(#name, __builtin_offsetof(ENGINE_SELF, name), \
             ::engine::ValueTypeOf<decltype(ENGINE_SELF::name)>())
#define OPERATION(name) type.Operation(#name, &ENGINE_SELF::name)
#define STATE(name) type.State(#name, &ENGINE_SELF::name)
