#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object/TypeTable.h"

namespace engine {

class Scene;
struct PlannedComponent;

/// What the level checker found so far, and the place that it looks at.
class ContentReport {
 public:
  /// "content/scenes/Yard.scene:12: …", sorted.
  std::vector<std::string> mistakes;

  /// About the component or record that a rule was given; with a field, about the line that sets it.
  void Add(std::string_view mistake, std::string_view field = "");
  /// The same about any component of the scene or template.
  void AddFor(const Component& other, std::string_view mistake, std::string_view field = "");
  /// About the whole scene or template in which the component was found.
  void AddToScene(std::string_view mistake) { AddAt(scene, 0, mistake); }
  /// About a line of a file below content/; 0 for all of it.
  void AddAt(std::string_view path, int line, std::string_view mistake);
  /// The component does nothing without this field. Those who use a template must set what it leaves open.
  void Need(std::string_view field);
  /// Complains about each line of a file that begins with the same words as an earlier one: "event Play_Bell".
  void NeedUniqueNames(std::string_view path, int words);
  /// Complains when no class has an operation of this name.
  void NeedOperation(std::string_view operation, std::string_view field = "");
  void NeedOperationAt(std::string_view path, int line, std::string_view operation);

  /// A scene is looked at. In a template, what is missing may come from those who use it.
  bool IsInScene() const { return scene.ends_with(".scene"); }

 private:
  friend struct ContentCheck;
  void AddFor(const PlannedComponent& planned, std::string_view mistake, std::string_view field);

  std::set<std::string> misread;  ///< "file:line" of what could not be read; nothing that follows is told
  std::map<const Component*, const PlannedComponent*> plans;  ///< of all components of the scene or template
  const PlannedComponent* component = nullptr;
  std::string field;  ///< the one that holds the record
  std::string file;   ///< of a shared record
  std::string entry;  ///< its name in a file of several
  std::string scene;  ///< or template
};

/// What the type table alone cannot know, said once beside the code of a class. All components of the class
/// and its descendants are shown to it, not started, with every field set;
/// so are records in fields and shared records.
///     static ContentRule<Interactable> reachable([](const Interactable& self, ContentReport& report) {
///       if (!self.GetComponent<Collider2D>()) report.Add("nobody can reach it without a collider");
///     });
struct ContentRuleBase {
  TypeInfo* const* type;
  void (*rule)();
  void (*call)(void (*rule)(), const void* self, ContentReport& report);

 protected:
  void Register() const;
};
template <class T>
struct ContentRule : ContentRuleBase {
  using Rule = void (*)(const T& self, ContentReport& report);
  ContentRule(Rule rule)
      : ContentRuleBase{&TypeOf<T>::info, reinterpret_cast<void (*)()>(rule),
                        [](void (*rule)(), const void* self, ContentReport& report) {
                          reinterpret_cast<Rule>(rule)(*static_cast<const T*>(self), report);
                        }} {
    Register();
  }
};

/// A rule for each whole scene, not started, with every field set: for what no single component can tell.
struct ContentSceneRule {
  explicit ContentSceneRule(void (*check)(const Scene& scene, ContentReport& report));
};

/// A file without which the game cannot be played.
struct RequiredContent {
  explicit RequiredContent(const char* path);
};

/// A rule for each file with an ending, for files that have a format of their own.
///     static ContentFileRule animators(".animator", CheckAnimator);
struct ContentFileRule {
  ContentFileRule(const char* ending, void (*check)(const std::string& path, ContentReport& report));
};

/// The level checker: reads all of the content, and names each mistake with file and line.
struct ContentCheck {
  static std::vector<std::string> Run();
  /// Only these files, by their paths below content/.
  static std::vector<std::string> Run(const std::vector<std::string>& paths);

  struct Steps;
};

}  // namespace engine
