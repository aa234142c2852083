#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/TypeTable.h"
#include "engine/scene/TextFile.h"

namespace engine {

struct PlannedObject;

/// A line that uses a template, and the one that uses the template in which it stands.
struct TemplateUse {
  const TextLine* line;
  const TemplateUse* outer;

  static constexpr const char* usedAt = "; used at ";
  /// A mistake in a line of a template, with the lines that use it, the nearest first.
  static ContentError Named(const ContentError& error, const TemplateUse* use);
};

/// Lines that set fields: one "name = value", or "a=1 b=2" behind the name of the component.
struct PlannedFields {
  const TextLine* line = nullptr;
  std::string_view inlineText;
  const PlannedObject* home = nullptr;  ///< the top of the template that says so; null for the scene itself
  const TemplateUse* use = nullptr;     ///< of that template
};

struct PlannedComponent {
  const TypeInfo* type = nullptr;
  const TextLine* line = nullptr;
  const TemplateUse* use = nullptr;  ///< of the template with that line
  bool isEnabled = true;
  std::vector<PlannedFields> fields;
  Component* built = nullptr;
  const PlannedObject* object = nullptr;  ///< from when it is built
};

struct PlannedObject {
  std::string name;
  const TextLine* line = nullptr;
  PlannedObject* parent = nullptr;
  Vector3 position;
  Quaternion rotation;
  Vector3 scale{1, 1, 1};
  std::string tag;
  int layer = -1;  ///< -1: that of the parent
  bool isActive = true;
  bool hasLostParts = false;  ///< the user of a template removed something from it, here or below
  std::vector<PlannedComponent> components;
  std::vector<std::unique_ptr<PlannedObject>> children;
  SceneObject* built = nullptr;
};

/// Everything that a scene or template file makes, with templates put in place, repeats done and constants
/// filled in. Reading it is safe on every thread; the builder turns it into objects. docs/levels.md describes
/// the format.
class ObjectPlan {
 public:
  /// Told of each mistake; the line is left out then. Without it, the first mistake is thrown.
  using MistakeListener = std::function<void(const ContentError&)>;

  static std::shared_ptr<ObjectPlan> ReadScene(const std::string& path,
                                               const MistakeListener& onMistake = {});
  static std::shared_ptr<ObjectPlan> ReadTemplate(const std::string& path,
                                                  const MistakeListener& onMistake = {});
  static std::shared_ptr<ObjectPlan> OfText(std::shared_ptr<const TextFile> file,
                                            const MistakeListener& onMistake = {});
  /// "props/lamp" for "props/lamp.object"
  static std::string TemplateFile(std::string_view path);

  Vector3 origin;  ///< by which the line "origin" moved all roots
  std::vector<std::unique_ptr<PlannedObject>> roots;
  std::vector<PlannedObject*> objects;  ///< all of them, depth first
  /// Those that fields point at with "@path", by path.
  std::map<std::string, std::shared_ptr<ObjectPlan>> templates;

 private:
  friend class PlanReader;
  std::map<std::string, std::shared_ptr<const TextFile>> files;
  std::deque<std::string> texts;  ///< with constants filled in
  std::deque<TextLine> lines;
  std::deque<TemplateUse> uses;
};

}  // namespace engine
