/*
 * Writes the objects of a scene as text, parents before children, leaving out placement and
 * settings that equal the defaults. ObjectWriter goes down the tree and writes a line for each
 * object and component, while WriteFields gets a PathWriter that turns references into the paths
 * SceneReferences can walk. One ObjectWriter serves all roots, so they share the indentation and
 * the fresh components used for comparison.
 */
#include "engine/scene/ObjectWriter.h"

#include <map>
#include <memory>

#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/internal/FieldText.h"

namespace engine {

namespace {

class PathWriter : public References {
 public:
  explicit PathWriter(const SceneObject& from) : from(from) {}

  std::string PathTo(Referable& target, const ValueType& type) override {
    if (dynamic_cast<Asset*>(&target)) return References::PathTo(target, type);
    if (auto* transform = dynamic_cast<Transform*>(&target)) return PathOf(*transform->object);
    auto* component = dynamic_cast<Component*>(&target);
    if (!component) {
      auto* object = dynamic_cast<SceneObject*>(&target);
      return object ? PathOf(*object) : "";
    }
    // Tells apart several components of one type: the second Lever on a door becomes
    // "/Yard/Door:Lever:2", while the first gets no number. ComponentOf counts in the same order
    // when it reads the path.
    int place = 0;
    for (auto& other : component->object->Components()) {
      if (other->type->Is(*component->type)) ++place;
      if (other.get() == component) break;
    }
    return PathOf(*component->object) + ":" + component->type->name +
           (place > 1 ? ":" + std::to_string(place) : "");
  }

 private:
  // For a field on Yard, the door in its shed is "Shed/Door"; an object not below Yard is written
  // from the top, as "/Gate/Door". Each name on the way up is checked, but not that of the
  // referring object, which is not part of the path.
  std::string PathOf(const SceneObject& object) const {
    std::string inTemplate = Template::PathTo(object);
    if (!inTemplate.empty()) return "@" + inTemplate;
    if (&object == &from) return ".";
    // Below the object that refers to it, or from the top.
    std::string path;
    for (const SceneObject* at = &object;;) {
      NeedFirstOfItsName(*at);
      path = at->name + (path.empty() ? "" : "/" + path);
      const Transform* parent = at->GetTransform().Parent();
      if (!parent) break;
      if (parent->object == &from) return path;
      at = parent->object;
    }
    return "/" + path;
  }

  // Goes through the siblings in order and stops at the object itself. One of the same name before
  // it would be found in its place when the path is read, so that throws.
  static void NeedFirstOfItsName(const SceneObject& object) {
    auto need = [&](const SceneObject& sibling) {
      if (&sibling == &object) return true;
      if (sibling.name != object.name) return false;
      throw std::runtime_error(object.Path() +
                               " cannot be written as a reference: a sibling has the same name");
    };
    if (const Transform* parent = object.GetTransform().Parent()) {
      for (const Transform* child : parent->Children()) {
        if (need(*child->object)) return;
      }
    } else {
      for (const SceneObject* root : object.GetScene()->Roots()) {
        if (need(*root)) return;
      }
    }
  }

  const SceneObject& from;
};

class ObjectWriter {
 public:
  void Write(const SceneObject& object) {
    const Transform& transform = object.GetTransform();
    std::string line = TextWriter::Quoted(object.name) + ":";
    auto number = [](float value) { return " " + TextWriter::Number(value); };
    const Vector3 at = transform.LocalPosition(), scale = transform.LocalScale(),
                  angles = transform.LocalAngles();
    if (at != Vector3()) line += " at" + number(at.x) + number(at.y) + (at.z != 0 ? number(at.z) : "");
    if (transform.LocalRotation() != Quaternion()) {
      line += " turned";
      // A turn about z alone is one number, as in "turned 90"; otherwise all three angles are
      // written.
      if (angles.x != 0 || angles.y != 0) line += number(angles.x) + number(angles.y);
      line += number(angles.z);
    }
    if (scale != Vector3(1, 1, 1)) line += " scaled" + number(scale.x) + number(scale.y) + number(scale.z);
    if (!object.Tag().empty()) line += " tag " + TextWriter::Quoted(object.Tag());
    // ObjectBuilder::Make gives a child its parent's layer and a root layer 0, so just a different
    // one needs writing.
    const bool hasOwnLayer =
        transform.Parent() ? transform.Parent()->object->Layer() != object.Layer() : object.Layer() != 0;
    if (hasOwnLayer) line += " layer " + Layers::Name(object.Layer());
    if (!object.IsActiveSelf()) line += " off";
    writer.Line(line);
    ++writer.depth;
    PathWriter references(object);
    for (const auto& component : object.Components()) {
      if (component->IsDestroyed()) continue;
      // One untouched component per type, made at first need and reused for later objects.
      std::unique_ptr<Component>& fresh = freshOnes[component->type];
      if (!fresh) fresh.reset(component->type->createComponent());
      writer.Line(component->type->name + (component->IsEnabled() ? "" : " off"));
      ++writer.depth;
      WriteFields(writer, *component->type, component.get(), fresh.get(), references);
      --writer.depth;
    }
    for (const Transform* child : transform.Children()) {
      if (!child->object->IsDestroyed()) Write(*child->object);
    }
    --writer.depth;
  }

  TextWriter writer;

 private:
  std::map<const TypeInfo*, std::unique_ptr<Component>> freshOnes;
};

}  // namespace

std::string WriteObjects(const Scene& scene) {
  ObjectWriter writer;
  for (const SceneObject* root : scene.Roots()) {
    if (!root->IsDestroyed()) writer.Write(*root);
  }
  return writer.writer.text;
}

}  // namespace engine
