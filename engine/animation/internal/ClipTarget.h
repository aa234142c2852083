#pragma once

#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/animation/internal/Clip.h"
#include "engine/object/TypeTable.h"

namespace engine {

/// The fields of an object and of its children that clips write, with the values that the scene gave them.
class ClipTarget {
 public:
  /// What a path of a clip leads to.
  struct Place {
    enum class Kind : uint8_t { None, Position, X, Y, Z, Rotation, Angles, Scale, Active, Field };
    Kind kind = Kind::None;
    Ref<SceneObject> object;
    Ref<Component> component;
    void* field = nullptr;
    const ValueType* type = nullptr;
  };

  explicit ClipTarget(Component& owner) : owner(owner) {}

  /// Finds the fields of these clips and keeps their present values. Missing ones are logged.
  void Bind(const Clip& clip);
  /// What Bind or Write would log.
  std::vector<std::string> MistakesIn(const Clip& clip) const;
  /// Complains about a path whose field no object and no class has.
  static std::string MistakeInName(const std::string& path);
  /// Each clip's speed goes to this field as well. Objects without it are as good.
  void BindSpeed(const std::string& path);

  /// A clip at a time. Later ones lie over the earlier ones with their weight.
  struct Moment {
    const Clip* clip = nullptr;
    float time = 0;
    float weight = 1;
    bool fillsGaps = true;  ///< what the clip leaves out gets the scene's value; otherwise it stays
  };
  /// Writes every field.
  void Write(std::span<const Moment> moments);
  /// Calls an operation of the object with the argument that it wants.
  static void Call(SceneObject& object, const Clip::Event& event);

 private:
  struct BoundField {
    std::string path;
    Place place;
    int parts = 0;  ///< numbers in a value; 0 for words
    float start[4] = {};
    Value startValue;
  };

  Place Find(const std::string& path) const;
  int Add(const std::string& path, const Place& place);
  void Read(BoundField& field) const;
  void Write(const BoundField& field, const float (&value)[4], const std::string* word) const;

  static constexpr int none = -1, speedTrack = -2;

  Component& owner;
  std::vector<BoundField> fields;
  int speedField = -1;
  std::unordered_map<const Clip*, std::vector<int>> tracks;  ///< by field: the clip's track for it
};

}  // namespace engine
