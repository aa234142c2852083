#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/internal/ObjectPlan.h"

namespace engine {

class Scene;

/// Makes the objects of a plan, not started, a piece at a time: first all objects and components, then their
/// fields, so that every reference finds its target.
class ObjectBuilder {
 public:
  /// Without a listener, the first mistake is thrown as a ContentError.
  ObjectBuilder(std::shared_ptr<ObjectPlan> plan, Scene& scene, std::vector<Asset*>& uses, bool inBackground,
                ObjectPlan::MistakeListener onMistake = {});
  ~ObjectBuilder();

  /// Goes on until `isTimeUp` answers true. True when everything is built.
  bool Continue(const std::function<bool()>& isTimeUp);
  void Finish();
  float Progress() const;

 private:
  friend class SceneReferences;
  friend class Template;

  /// A plan on its way: the scene's own, and those of the templates that its fields point at.
  struct Part {
    std::shared_ptr<ObjectPlan> plan;
    Scene* scene;
    std::vector<Asset*>* uses;
    size_t made = 0, filled = 0;
  };
  void Make(Part& part, PlannedObject& planned);
  void Fill(Part& part, PlannedObject& planned);
  void Try(const std::function<void()>& step);
  class Template& FindTemplate(std::string_view path, const TextLine& line);

  std::deque<Part> parts;
  std::map<std::string, std::shared_ptr<ObjectPlan>>& templates;
  const bool inBackground;
  bool hasFailed = false;
  ObjectPlan::MistakeListener onMistake;
};

/// A template that fields point at: a sleeping object to make copies of.
///     Copy(Template::Named("props/lamp"), position);
class Template : public Asset {
 public:
  SceneObject* object = nullptr;
  ~Template() override;

  /// Throws a ContentError when there is none, or a mistake in it.
  static SceneObject& Named(std::string_view path);
  /// Empty for an object that is no template.
  static std::string PathTo(const SceneObject& object);
};

}  // namespace engine
