/*
 * Turns an ObjectPlan into sleeping objects in a scene, in steps small enough to spread over
 * frames. Each plan becomes a part with two passes: Make creates objects and components, then Fill
 * reads their fields, with SceneReferences turning paths into targets. A path to a template not
 * yet known adds another part, which the same loop completes later. Templates stay in a map shared
 * by all builders until the reset, except those that a builder's destructor takes out as
 * incomplete.
 */
#include "engine/scene/ObjectBuilder.h"

#include <algorithm>
#include <utility>

#include "engine/base/Strings.h"
#include "engine/object/internal/Lifecycle.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "engine/scene/internal/FieldText.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

/// Where templates sleep.
std::unique_ptr<Scene> templateScene;
std::map<std::string, std::unique_ptr<Template>, std::less<>> templatesByPath;

const AtStage reset(
    Stage::Reset,
    [] {
      // Templates go before their scene: ~Template deletes its object, which the scene would
      // otherwise have deleted first.
      templatesByPath.clear();
      templateScene.reset();
    },
    50);

Scene& TemplateScene() {
  if (!templateScene) templateScene = std::make_unique<Scene>("Templates");
  return *templateScene;
}

}  // namespace

/// Paths lead from the object whose field they fill: "Bulb", "../Door", "/Yard/Door" from the top of the
/// file, each with ":Type" for a certain component; "@props/lamp" is a template. Everything else is a shared
/// record or file.
class SceneReferences : public References {
 public:
  SceneReferences(ObjectBuilder& builder, ObjectBuilder::Part& part, SceneObject& from,
                  const PlannedObject* home)
      : builder(builder),
        part(part),
        from(from),
        home(home ? home->built : nullptr),
        isIncomplete(home && home->hasLostParts) {}

  // For a field from a template copy that lost parts, a path that leads nowhere or to the wrong
  // type gives null instead of a mistake. `fits` is a throwaway reference for that type test.
  Referable* Find(std::string_view path, const ValueType& type, const TextLine& line) override {
    const TypeInfo* wanted = *type.target;
    if (wanted && wanted->family == TypeInfo::Family::Asset) return References::Find(path, type, line);
    if (!isIncomplete) return FindPart(path, line);
    // What a template pointed at may have been removed from this copy.
    try {
      Referable* found = FindPart(path, line);
      Ref<Referable> fits;
      return type.SetReference(&fits, found) ? found : nullptr;
    } catch (const ContentError&) {
      return nullptr;
    }
  }

 private:
  // Splits at the first colon: "../Door:Lever:2" gives the place "../Door" and the component
  // "Lever:2". An empty place, as in ":Lever", is the object that holds the field.
  Referable* FindPart(std::string_view path, const TextLine& line) {
    size_t colon = path.find(':');
    std::string_view place = path.substr(0, colon);
    SceneObject* object;
    if (place.starts_with('@')) {
      Template& found = builder.FindTemplate(place.substr(1), line);
      part.uses->push_back(&found);
      object = found.object;
    } else {
      object = Walk(place, line);
    }
    if (colon == path.npos) return object;
    return &ComponentOf(*object, path.substr(colon + 1), line);
  }

  // In `at`, null stands for the top of the scene, whose children are the roots. From a lamp
  // inside Yard, "../Door" goes up to Yard and then to its child Door. A path that ends at the
  // top, such as "/" in a scene, names no object and fails.
  SceneObject* Walk(std::string_view path, const TextLine& line) {
    SceneObject* at = &from;
    std::string_view rest = path;
    if (rest.starts_with('/')) {
      at = home;
      rest = rest.substr(1);
    }
    while (!rest.empty()) {
      size_t slash = rest.find('/');
      std::string_view step = rest.substr(0, slash);
      rest = slash == rest.npos ? std::string_view() : rest.substr(slash + 1);
      if (step == ".") continue;
      if (step == "..") {
        // Checked before going up, so a path in a template cannot climb out of `home`.
        if (at == home) line.Fail(Quote(path) + " leads out of the " + (home ? "template" : "scene"));
        Transform* parent = at->GetTransform().Parent();
        at = parent ? parent->object : nullptr;
        continue;
      }
      SceneObject* next = nullptr;
      EachBelow(at, [&](SceneObject& object) {
        if (object.name != step) return true;
        if (next) line.Fail(Quote(path) + " is not clear: two objects there are named " + Quote(step));
        next = &object;
        return bool(builder.onMistake);  // only the checker looks for a second one
      });
      if (!next) FailToFind(path, step, at, line);
      at = next;
    }
    if (!at) line.Fail(Quote(path) + " is no object");
    return at;
  }

  /// The children of an object, or the roots of the scene, until `visit` answers false.
  template <class Visit>
  void EachBelow(const SceneObject* at, Visit visit) const {
    if (at) {
      std::ranges::find_if_not(at->GetTransform().Children(),
                               [&](Transform* child) { return visit(*child->object); });
    } else {
      std::ranges::find_if_not(part.scene->Roots(), [&](SceneObject* root) { return visit(*root); });
    }
  }

  [[noreturn]] void FailToFind(std::string_view path, std::string_view step, SceneObject* at,
                               const TextLine& line) {
    std::vector<std::string> names;
    EachBelow(at, [&](const SceneObject& object) { return names.push_back(object.name), true; });
    line.Fail(Quote(path) + " leads nowhere: " + (at ? Quote(at->Path()) : "the scene") + " has no " +
              Quote(step) + DidYouMean(step, names));
  }

  /// "Lever", or "Lever:2" for the second one.
  static Component& ComponentOf(SceneObject& object, std::string_view what, const TextLine& line) {
    size_t colon = what.find(':');
    std::string_view name = what.substr(0, colon);
    int which = colon == what.npos ? 1 : WordReader(line, what.substr(colon + 1)).WholeNumber();
    const TypeInfo* type = Types::Find(name);
    if (!type) line.Fail("there is no class named " + Quote(name));
    for (auto& component : object.Components()) {
      const bool matches =
          type->castFrom ? type->castFrom(component.get()) != nullptr : component->type->Is(*type);
      // Counts down over the matching components: for "Lever:2", the first match lowers `which` to
      // 1 and the second to 0. Without a number, the first match is taken.
      if (matches && --which <= 0) return *component;
    }
    line.Fail(Quote(object.Path()) + " has no such " + std::string(name));
  }

  ObjectBuilder& builder;
  ObjectBuilder::Part& part;
  SceneObject& from;
  SceneObject* home;
  const bool isIncomplete;
};

ObjectBuilder::ObjectBuilder(std::shared_ptr<ObjectPlan> plan, Scene& scene, std::vector<Asset*>& uses,
                             bool inBackground, ObjectPlan::MistakeListener onMistake)
    : templates(plan->templates), inBackground(inBackground), onMistake(std::move(onMistake)) {
  scene.origin = plan->origin;
  // The first part keeps the plan alive, and with it the map that `templates` refers to.
  parts.push_back({std::move(plan), &scene, &uses});
}

// Without a listener, `hasFailed` is raised before the step and lowered after it, so a throw
// leaves it up for the destructor to see. With a listener, the mistake is reported and the build
// goes on with the next fields.
void ObjectBuilder::Try(const std::function<void()>& step) {
  if (!onMistake) {
    hasFailed = true;
    step();
    hasFailed = false;
    return;
  }
  try {
    step();
  } catch (const ContentError& error) {
    onMistake(error);
  }
}

// Resumes at the counts kept in each part. The clock is asked after every 16th object, so a pass
// over 40 objects can stop after 16 or 32.
bool ObjectBuilder::Continue(const std::function<bool()>& isTimeUp) {
  // Filling fields can add templates behind the part that is being filled.
  for (size_t i = 0; i < parts.size(); ++i) {
    // Fill may append to `parts`; in a deque this reference stays valid, and so does the one in
    // SceneReferences.
    Part& part = parts[i];
    const std::vector<PlannedObject*>& objects = part.plan->objects;
    while (part.made < objects.size()) {
      Make(part, *objects[part.made++]);
      if (part.made % 16 == 0 && isTimeUp()) return false;
    }
    while (part.filled < objects.size()) {
      Fill(part, *objects[part.filled++]);
      if (part.filled % 16 == 0 && isTimeUp()) return false;
    }
  }
  return true;
}

void ObjectBuilder::Finish() {
  Continue([] { return false; });
}

// The 1 in `all` avoids a division by zero and keeps the result below 1. It can also go back: 10
// objects made and 5 filled give 15/21, about 0.71; once a template of 20 objects is made as well,
// it is 35/61, about 0.57.
float ObjectBuilder::Progress() const {
  size_t done = 0, all = 1;
  for (const Part& part : parts) {
    done += part.made + part.filled;
    all += part.plan->objects.size() * 2;
  }
  return float(done) / float(all);
}

// Parents must stand before their children in the plan, because the parent's `built` is read here.
// The plan itself remembers what was made from each entry, and Fill relies on that.
void ObjectBuilder::Make(Part& part, PlannedObject& planned) {
  Transform* parent = planned.parent ? &planned.parent->built->GetTransform() : nullptr;
  SceneObject& object = Lifecycle::NewObject(planned.name, *part.scene, parent);
  planned.built = &object;
  // A negative layer means none of its own: the parent's is used, or 0 at the top.
  object.SetLayer(planned.layer >= 0 ? planned.layer : parent ? parent->object->Layer() : 0);
  if (!planned.tag.empty()) object.SetTag(planned.tag);
  if (!planned.isActive) object.SetActive(false);
  Transform& transform = object.GetTransform();
  transform.SetLocalPosition(planned.position);
  transform.SetLocalRotation(planned.rotation);
  transform.SetLocalScale(planned.scale);
  for (PlannedComponent& component : planned.components) {
    component.object = &planned;
    component.built = &Lifecycle::NewComponent(object, *component.type);
    if (!component.isEnabled) component.built->SetEnabled(false);
  }
}

void ObjectBuilder::Fill(Part& part, PlannedObject& planned) {
  AssetUse use(*part.uses, inBackground);
  for (PlannedComponent& component : planned.components) {
    for (const PlannedFields& fields : component.fields) {
      Try([&] {
        // Made anew for each set of fields, because `home`, where "/" paths start, can differ from
        // one set to the next.
        SceneReferences references(*this, part, *planned.built, fields.home);
        try {
          if (fields.inlineText.empty()) {
            ReadField(*fields.line, *component.type, component.built, references);
          } else {
            WordReader words(*fields.line, fields.inlineText);
            ReadInlineFields(words, *component.type, component.built, references);
          }
        } catch (const ContentError& error) {
          throw TemplateUse::Named(error, fields.use);
        }
      });
    }
  }
}

// The template enters the map before its fields are filled, so templates that point at each other,
// or at themselves, find the entry instead of building without end. A plan that came with the
// scene's plan is used first; otherwise the file is read on the spot.
Template& ObjectBuilder::FindTemplate(std::string_view path, const TextLine& line) {
  auto known = templatesByPath.find(path);
  if (known != templatesByPath.end()) return *known->second;

  auto prepared = templates.find(std::string(path));
  std::shared_ptr<ObjectPlan> plan = prepared == templates.end() ? nullptr : prepared->second;
  if (!plan) {
    if (Content::Find(ObjectPlan::TemplateFile(path)).empty())
      line.Fail("there is no template " + Quote(path));
    plan = ObjectPlan::ReadTemplate(std::string(path));
  }
  auto& added = templatesByPath[std::string(path)] = std::make_unique<Template>();
  added->path = path;
  // Its objects and components exist at once, so that references find them; its fields follow.
  Part& part = parts.emplace_back(Part{plan, &TemplateScene(), &added->uses});
  for (; part.made < plan->objects.size(); ++part.made) Make(part, *plan->objects[part.made]);
  added->object = plan->roots.front()->built;
  return *added;
}

// Drops templates whose fields were not all read, so that a later request builds them afresh.
// After a throw, even the filled ones that this builder added go, since `filled` is counted before
// Fill runs and cannot show the failure.
ObjectBuilder::~ObjectBuilder() {
  // A template with a mistake is no template.
  for (size_t i = 0; i < parts.size(); ++i) {
    if (parts[i].filled == parts[i].plan->objects.size() && !hasFailed) continue;
    std::erase_if(templatesByPath, [&](auto& known) { return &known.second->uses == parts[i].uses; });
  }
}

Template::~Template() { delete object; }

// Compares top objects, so a child inside a template gives an empty path.
std::string Template::PathTo(const SceneObject& object) {
  for (auto& [path, known] : templatesByPath) {
    if (known->object == &object) return path;
  }
  return {};
}

SceneObject& Template::Named(std::string_view path) {
  // As if a field pointed at it.
  auto line = TextFile::Parse("template", "@" + std::string(path));
  std::vector<Asset*> uses;
  // With an empty plan the first part has nothing to do. FindTemplate adds the real part if the
  // template is not known yet, and Finish fills it along with the templates it leads to.
  ObjectBuilder builder(std::make_shared<ObjectPlan>(), TemplateScene(), uses, false);
  Template& found = builder.FindTemplate(path, line->lines.front());
  builder.Finish();
  return *found.object;
}

}  // namespace engine
