#include "engine/scene/internal/ObjectPlan.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>
#include <utility>

#include "engine/base/Strings.h"
#include "engine/scene/Content.h"
#include "engine/scene/internal/FieldText.h"

namespace engine {

namespace {

constexpr size_t mostObjects = 200000;
constexpr int deepestObject = 100;
constexpr int mostRepeats = 10000;

using Constants = std::vector<std::pair<std::string, std::string>>;

const std::string* Find(const Constants& constants, std::string_view name) {
  for (auto constant = constants.rbegin(); constant != constants.rend(); ++constant) {
    if (constant->first == name) return &constant->second;
  }
  return nullptr;
}

/// What stands in braces: a constant, or a sum of numbers and constants with + - * / and brackets, or whether
/// one is smaller or larger than another.
class Calculation {
 public:
  Calculation(std::string_view text, const Constants& constants, const TextLine& line)
      : text(text), constants(constants), line(line) {}

  std::string Result() {
    if (const std::string* whole = engine::Find(constants, text)) return *whole;
    double value = Sum();
    if (const char order = Next(); order == '<' || order == '>') {
      ++at;
      const double other = Sum();
      if (Next() == '\0') return (order == '<' ? value < other : value > other) ? "true" : "false";
    }
    if (Next() != '\0') line.Fail("cannot calculate {" + std::string(text) + "}");
    if (!std::isfinite(value)) line.Fail("{" + std::string(text) + "} is no number");
    char buffer[40];
    std::snprintf(buffer, sizeof(buffer), "%.7g", value);
    return buffer;
  }

 private:
  char Next() {
    while (at < text.size() && text[at] == ' ') ++at;
    return at < text.size() ? text[at] : '\0';
  }
  double Sum() {
    double value = Product();
    for (char c = Next(); c == '+' || c == '-'; c = Next()) {
      ++at;
      value += c == '+' ? Product() : -Product();
    }
    return value;
  }
  double Product() {
    double value = Part();
    for (char c = Next(); c == '*' || c == '/'; c = Next()) {
      ++at;
      double other = Part();
      value = c == '*' ? value * other : value / other;
    }
    return value;
  }
  double Part() {
    if (++depth > 50) line.Fail("this calculation is nested too deeply");
    double value;
    char c = Next();
    if (c == '-') {
      ++at;
      value = -Part();
    } else if (c == '(') {
      ++at;
      value = Sum();
      if (Next() != ')') line.Fail("a bracket is not closed in {" + std::string(text) + "}");
      ++at;
    } else {
      size_t begin = at;
      while (at < text.size() && !std::strchr(" +-*/()<>", text[at])) ++at;
      std::string_view word = text.substr(begin, at - begin);
      const std::string* constant = engine::Find(constants, word);
      WordReader number(line, constant ? std::string_view(*constant) : word);
      if (word.empty() || !number.NextIsNumber()) {
        line.Fail(constant ? Quote(word) + " is no number" : "there is no constant " + Quote(word) + " here");
      }
      value = number.Number();
    }
    --depth;
    return value;
  }

  std::string_view text;
  const Constants& constants;
  const TextLine& line;
  size_t at = 0;
  int depth = 0;
};

/// What can stand behind the name of an object.
struct Placement {
  std::string templatePath;
  std::optional<Vector2> position;
  std::optional<float> depth;
  std::optional<Quaternion> rotation;
  std::optional<Vector3> scale;
  std::optional<std::string> tag;
  std::optional<int> layer;
  std::optional<bool> isActive;
  Constants constants;
  std::string_view component;  ///< "Light range=3", at the end of the line
};

bool IsPlacementWord(std::string_view word) {
  for (std::string_view known : {"at", "turned", "scaled", "tag", "layer", "on", "off", "with"}) {
    if (word == known) return true;
  }
  return false;
}

/// Throws when a class of components is nearly called so.
void FailAsClass(std::string_view name, const TextLine& line) {
  std::vector<std::string> names;
  for (const TypeInfo* known : Types::All()) {
    if (known->createComponent) names.push_back(known->name);
  }
  const std::string hint = DidYouMean(name, names);
  if (!hint.empty()) line.Fail("there is no class of components named " + Quote(name) + hint);
}

bool IsComponent(std::string_view word) {
  const TypeInfo* type = Types::Find(word);
  return type && type->family == TypeInfo::Family::Component;
}

}  // namespace

class PlanReader {
 public:
  using Templates = std::map<std::string, std::shared_ptr<ObjectPlan>>;

  /// `templates` takes those that fields point at; one list serves all that are read along.
  PlanReader(ObjectPlan& plan, const ObjectPlan::MistakeListener& onMistake, Templates& templates)
      : plan(plan), onMistake(onMistake), templates(templates) {}

  void ReadScene(const TextFile& file) {
    Context scene;
    ReadLines(file.lines, scene);
    CollectObjects();
  }

  void ReadTemplate(const TextFile& file) {
    plan.roots.push_back(std::make_unique<PlannedObject>());
    Try([&] { ReadTemplateInto(file, *plan.roots.back(), {}, nullptr); });
    CollectObjects();
  }

 private:
  /// Where lines stand.
  struct Context {
    PlannedObject* object = nullptr;  ///< they belong to it; null at the top of a scene
    const PlannedObject* home = nullptr;
    Constants constants;
    Vector3 shift;          ///< of repeated objects
    bool isChange = false;  ///< the object is a copy of a template, and they change it
    int depth = 0;
  };

  template <class Function>
  void Try(Function&& function) {
    if (!onMistake) return function();
    try {
      function();
    } catch (const ContentError& error) {
      ++mistakes;
      onMistake(TemplateUse::Named(error, use));
    }
  }

  /// Reads a template for the line that uses it, which its mistakes name.
  template <class Function>
  void AsUsedBy(const TextLine& line, Function&& read) {
    const TemplateUse* outer = std::exchange(use, &plan.uses.emplace_back(&line, use));
    try {
      read();
    } catch (const ContentError& error) {
      use = outer;
      const TemplateUse here{&line, nullptr};
      throw TemplateUse::Named(error, &here);
    }
    use = outer;
  }

  void CollectObjects() {
    plan.objects.clear();
    for (auto& root : plan.roots) Collect(*root);
  }
  void Collect(PlannedObject& object) {
    plan.objects.push_back(&object);
    for (auto& child : object.children) Collect(*child);
  }

  // --- constants

  /// The text of a line with everything in braces filled in. Quoted texts stay as they are.
  std::string_view Computed(const TextLine& line, const Constants& constants) {
    const std::string_view text = line.text;
    if (text.find('{') == text.npos) return text;
    std::string result;
    bool inQuotes = false;
    for (size_t i = 0; i < text.size(); ++i) {
      if (text[i] == '"') inQuotes = !inQuotes;
      if (inQuotes && text[i] == '\\' && i + 1 < text.size()) result += text[i++];
      if (text[i] != '{' || inQuotes) {
        result += text[i];
        continue;
      }
      size_t end = text.find('}', i);
      if (end == text.npos) line.Fail("a brace is not closed");
      result += Calculation(text.substr(i + 1, end - i - 1), constants, line).Result();
      i = end;
    }
    return plan.texts.emplace_back(std::move(result));
  }

  /// A line with all that lies below it.
  const TextLine& ComputedTree(const TextLine& line, const Constants& constants) {
    if (!line.isComputed) return line;
    TextLine& copy =
        plan.lines.emplace_back(TextLine{Computed(line, constants), line.number, line.file, {}, false});
    for (const TextLine& below : line.below) copy.below.push_back(ComputedTree(below, constants));
    return copy;
  }

  // --- objects

  void ReadLines(const std::vector<TextLine>& lines, Context& around) {
    const size_t constantsBefore = around.constants.size();
    for (const TextLine& line : lines) Try([&] { ReadLine(line, around); });
    around.constants.resize(constantsBefore);
  }

  void ReadLine(const TextLine& line, Context& around) {
    std::string_view text = Computed(line, around.constants);
    WordReader words(line, text);
    if (words.Take("let")) return ReadConstant(words, around.constants);
    if (words.Take("repeat")) return Repeat(words, around);
    if (!around.object && words.Take("origin")) return ReadOrigin(words, around);

    const bool adds = words.Take("+"), removes = !adds && words.Take("-");
    if ((adds || removes) && !around.isChange)
      line.Fail("only what belongs to a template's copy is added with + and removed with -");
    std::string name;
    if (TakeObjectName(words, name)) {
      if (removes) return RemoveObject(words, name, around);
      if (around.isChange && !adds) return ChangeObject(words, name, around);
      return AddObject(words, name, around);
    }
    if (!around.object)
      line.Fail(IsField(line) ? "a field belongs to a component, below an object"
                              : "expected an object, like \"Lamp: at 2 0\"");
    ReadComponent(words, line.below, around, adds, removes);
  }

  void ReadConstant(WordReader& words, Constants& constants) {
    std::string name(words.Word());
    words.Expect("=");
    // It exists also when something is wrong with it, so that only this line is told and not those that use it.
    std::string& value = constants.emplace_back(std::move(name), words.Rest()).second;
    if (value.empty()) {
      value = "0";
      words.Fail("a value is missing");
    }
    words.line.NeedNothingBelow();
    WordReader numbers(words.line, value);
    if (!numbers.NextIsNumber()) return;
    const std::string first(numbers.Peek());
    while (numbers.NextIsNumber()) numbers.Word();
    if (numbers.AtEnd()) return;
    const std::string wrong = std::exchange(value, first);
    words.Fail(Quote(wrong) + " is no number; write it like 4.5, with nothing behind it");
  }

  /// "origin 120 4" moves all that the scene has.
  void ReadOrigin(WordReader& words, Context& around) {
    if (!plan.roots.empty()) words.Fail("the origin stands above the first object");
    plan.origin = around.shift = ReadVector3(words);
    words.EndAll();
  }

  /// "repeat 12 by 0.35 0.25", or "repeat 3 as floor by 0 4.5" for a number with another name than n.
  void Repeat(WordReader& words, Context& around) {
    const int count = words.WholeNumber();
    if (count < 0 || count > mostRepeats)
      words.Fail("this cannot be repeated " + std::to_string(count) + " times");
    std::string name = words.Take("as") ? std::string(words.Word()) : "n";
    Vector3 step;
    if (words.Take("by")) {
      step.x = float(words.Number());
      if (words.NextIsNumber()) step.y = float(words.Number());
      if (words.NextIsNumber()) step.z = float(words.Number());
    }
    words.End();
    const Vector3 before = around.shift;
    for (int i = 0; i < count; ++i) {
      around.constants.emplace_back(name, std::to_string(i + 1));
      around.shift = before + step * float(i);
      // A mistake is told once, not once a round.
      const size_t told = mistakes;
      ReadLines(words.line.below, around);
      around.constants.pop_back();
      if (mistakes > told) break;
    }
    around.shift = before;
  }

  /// "Lamp:" or "Left lamp" in quotes with a colon.
  static bool TakeObjectName(WordReader& words, std::string& name) {
    WordReader ahead = words;
    std::string_view word = ahead.Peek();
    if (word == "\"") {
      name = ahead.Text();
      if (!ahead.Take(":")) return false;
    } else {
      if (word.size() < 2 || word.back() != ':') return false;
      ahead.Word();
      name = word.substr(0, word.size() - 1);
    }
    words.Follow(ahead);
    return true;
  }

  Placement ReadPlacement(WordReader& words) {
    Placement place;
    if (!words.AtEnd() && !IsPlacementWord(words.Peek()) && !IsComponent(words.Peek()))
      place.templatePath = words.Text();
    while (!words.AtEnd()) {
      if (words.Take("at")) {
        place.position = Vector2(float(words.Number()), 0);
        if (words.NextIsNumber()) place.position->y = float(words.Number());
        if (words.NextIsNumber()) place.depth = float(words.Number());
      } else if (words.Take("turned")) {
        place.rotation = ReadRotation(words);
      } else if (words.Take("scaled")) {
        float x = float(words.Number());
        Vector3 scale{x, x, 1};
        if (words.NextIsNumber()) scale.y = float(words.Number());
        if (words.NextIsNumber()) scale.z = float(words.Number());
        place.scale = scale;
      } else if (words.Take("tag")) {
        place.tag = words.Text();
        const std::vector<std::string> tags = Content::Tags();
        if (std::find(tags.begin(), tags.end(), *place.tag) == tags.end()) {
          words.Fail("content/tags has no tag " + Quote(*place.tag) + DidYouMean(*place.tag, tags));
        }
      } else if (words.Take("layer")) {
        place.layer = ReadLayer(words, words.Text());
      } else if (words.Take("on")) {
        place.isActive = true;
      } else if (words.Take("off")) {
        place.isActive = false;
      } else if (words.Take("with")) {
        while (!words.AtEnd() && !IsComponent(words.Peek())) {
          std::string name(words.Word());
          words.Expect("=");
          place.constants.emplace_back(std::move(name), TextWriter::Quoted(words.Text()));
        }
      } else if (IsComponent(words.Peek())) {
        place.component = words.Rest();
      } else {
        const std::string_view word = words.Word();
        if (words.Peek() == "=") {
          if (place.templatePath.find('/') == std::string::npos) FailAsClass(place.templatePath, words.line);
          words.Fail("a setting of the template stands behind with: with " + std::string(word) + "=…");
        }
        FailAsClass(word, words.line);
        words.Fail(
            Quote(word) +
            " cannot stand here; an object has its template first, then at, turned, scaled, tag, layer, "
            "off, with, and a component at the end");
      }
    }
    return place;
  }

  void Place(PlannedObject& object, const Placement& place, Vector3 shift) {
    if (place.position) object.position = {*place.position, object.position.z};
    if (place.depth) object.position.z = *place.depth;
    object.position += shift;
    if (place.rotation) object.rotation = *place.rotation;
    if (place.scale) object.scale = *place.scale;
    if (place.tag) object.tag = *place.tag;
    if (place.layer) object.layer = *place.layer;
    if (place.isActive) object.isActive = *place.isActive;
  }

  void AddObject(WordReader& words, const std::string& name, Context& around) {
    if (name.find('/') != name.npos) words.Fail("the name of an object has no /");
    auto added = std::make_unique<PlannedObject>();
    added->name = name;
    added->parent = around.object;
    PlannedObject& object = *added;
    // It stays also when something below it is wrong, so that others can refer to it.
    (around.object ? around.object->children : plan.roots).push_back(std::move(added));
    ReadObject(words, object, around);
  }

  /// What stands behind the name, and below it.
  void ReadObject(WordReader& words, PlannedObject& object, Context& around) {
    const TextLine& line = words.line;
    if (++count > mostObjects) line.Fail("these are more than " + std::to_string(mostObjects) + " objects");
    if (around.depth >= deepestObject) line.Fail("these objects are nested too deeply");
    object.line = &line;
    Placement place = ReadPlacement(words);
    const bool isCopy = !place.templatePath.empty();
    if (isCopy) {
      const std::shared_ptr<const TextFile> file = Template(place.templatePath, line);
      AsUsedBy(line, [&] { ReadTemplateInto(*file, object, place.constants, &line, around.depth); });
      object.line = &line;
    } else if (!place.constants.empty()) {
      line.Fail("only a template is given constants");
    }
    Place(object, place, around.shift);
    ReadBelow(line, object, place, around, isCopy);
  }

  /// What belongs to an object: the component on its line, and the lines below.
  void ReadBelow(const TextLine& line, PlannedObject& object, const Placement& place, Context& around,
                 bool isChange) {
    Context inside{&object, around.home, {}, {}, isChange, around.depth + 1};
    inside.constants.swap(around.constants);
    if (!place.component.empty()) {
      Try([&] {
        WordReader words(line, place.component);
        ReadComponent(words, {}, inside, false, false);
      });
    }
    ReadLines(line.below, inside);
    inside.constants.swap(around.constants);
  }

  PlannedObject& FindExisting(const TextLine& line, std::string_view path, PlannedObject& from) {
    PlannedObject* at = &from;
    for (std::string_view rest = path; !rest.empty();) {
      size_t slash = rest.find('/');
      std::string_view name = rest.substr(0, slash);
      rest = slash == rest.npos ? std::string_view() : rest.substr(slash + 1);
      PlannedObject* next = nullptr;
      std::vector<std::string> names;
      for (auto& child : at->children) {
        names.push_back(child->name);
        if (child->name == name && !next) next = child.get();
      }
      if (!next)
        line.Fail("the template has no " + Quote(path) + DidYouMean(name, names) +
                  "; + before it adds an object");
      at = next;
    }
    return *at;
  }

  void ChangeObject(WordReader& words, const std::string& path, Context& around) {
    PlannedObject& object = FindExisting(words.line, path, *around.object);
    Placement place = ReadPlacement(words);
    if (!place.templatePath.empty())
      words.Fail("\"" + path + "\" is there already; + before it adds another");
    Place(object, place, around.shift);
    ReadBelow(words.line, object, place, around, true);
  }

  void RemoveObject(WordReader& words, const std::string& path, Context& around) {
    words.End();
    PlannedObject& object = FindExisting(words.line, path, *around.object);
    NoteLoss(object.parent);
    std::erase_if(object.parent->children, [&](auto& child) { return child.get() == &object; });
    words.line.NeedNothingBelow();
  }

  static void NoteLoss(PlannedObject* object) {
    for (; object; object = object->parent) object->hasLostParts = true;
  }

  // --- templates

  std::shared_ptr<const TextFile> Template(const std::string& path, const TextLine& line) {
    std::string file = ObjectPlan::TemplateFile(path);
    auto& known = plan.files[file];
    if (!known) {
      if (Content::Find(file).empty()) {
        if (path.find('/') == path.npos) FailAsClass(path, line);
        line.Fail("there is no template " + Quote(path) + " (" + Content::ShownPath(file) + ")" +
                  DidYouMean(path, Content::Names("", ".object")));
      }
      known = TextFile::Read(file);
    }
    return known;
  }

  /// A template file has constants and one object.
  void ReadTemplateInto(const TextFile& file, PlannedObject& object, const Constants& given,
                        const TextLine* user, int depth = 0) {
    if (std::find(openTemplates.begin(), openTemplates.end(), &file) != openTemplates.end()) {
      throw ContentError(file.path, 1, "this template contains itself");
    }
    openTemplates.push_back(&file);
    struct Close {
      std::vector<const TextFile*>& open;
      ~Close() { open.pop_back(); }
    } close{openTemplates};
    Context around;
    around.home = &object;
    around.depth = depth;
    size_t known = 0;
    const TextLine* top = nullptr;
    std::string name;
    for (const TextLine& line : file.lines) {
      WordReader words(line, Computed(line, around.constants));
      if (words.Take("let")) {
        const size_t before = around.constants.size();
        Try([&] { ReadConstant(words, around.constants); });
        if (around.constants.size() == before) continue;
        auto& [name, value] = around.constants.back();
        for (auto& [givenName, givenValue] : given) {
          if (givenName == name) value = givenValue, ++known;
        }
      } else if (top) {
        line.Fail("a template is one object; put the others below it");
      } else {
        if (!TakeObjectName(words, name)) line.Fail("a template begins with its object, like \"Lamp:\"");
        top = &line;
      }
    }
    if (!top) throw ContentError(file.path, 1, "there is no object in this template");
    if (known < given.size() && user) {
      for (auto& [name, value] : given) {
        if (Find(around.constants, name)) continue;
        std::vector<std::string> names;
        for (const auto& [known, value] : around.constants) names.push_back(known);
        user->Fail("the template has no constant " + Quote(name) + DidYouMean(name, names));
      }
    }
    WordReader words(*top, Computed(*top, around.constants));
    TakeObjectName(words, name);
    if (object.name.empty()) object.name = name;  // a copy has its own
    ReadObject(words, object, around);
  }

  // --- components

  void ReadComponent(WordReader& words, const std::vector<TextLine>& fields, Context& around, bool adds,
                     bool removes) {
    const TextLine& line = words.line;
    std::string_view name = words.Word();
    const TypeInfo* type = Types::Find(name);
    if (!type || type->family != TypeInfo::Family::Component) {
      if (words.Peek() == "=") line.Fail("a field belongs to a component, and none stands above it");
      FailAsClass(name, line);
      line.Fail("there is no class of components named " + Quote(name));
    }
    if (!type->createComponent) line.Fail(type->name + " is only a base of other classes");

    std::vector<PlannedComponent>& components = around.object->components;
    size_t index = components.size();
    if (around.isChange && !adds) {
      int which = words.NextIsNumber() ? words.WholeNumber() : 1;
      for (index = 0; index < components.size(); ++index) {
        if (components[index].type == type && --which <= 0) break;
      }
      if (index == components.size()) {
        line.Fail("the template has no such " + type->name + " on " + Quote(around.object->name) +
                  "; + before it adds one");
      }
      if (removes) {
        words.End();
        NoteLoss(around.object);
        components.erase(components.begin() + ptrdiff_t(index));
        return line.NeedNothingBelow();
      }
    } else {
      components.push_back({type, &line, use});
    }
    PlannedComponent& component = components[index];
    if (words.Take("off")) component.isEnabled = false;
    if (words.Take("on")) component.isEnabled = true;
    if (!words.AtEnd()) AddFields(component, {&line, words.Rest(), around.home, use});
    for (const TextLine& field : fields) {
      Try([&] {
        const TextLine& computed = ComputedTree(field, around.constants);
        if (!IsField(computed))
          field.Fail(
              "expected a field, like \"name = value\"; objects and components are indented like the " +
              type->name + " above");
        AddFields(component, {&computed, {}, around.home, use});
      });
    }
  }

  void AddFields(PlannedComponent& component, const PlannedFields& fields) {
    component.fields.push_back(fields);
    PrepareTemplates(fields.inlineText.empty() ? fields.line->text : fields.inlineText, *fields.line);
    if (fields.inlineText.empty()) PrepareTemplatesBelow(*fields.line);
  }
  void PrepareTemplatesBelow(const TextLine& line) {
    for (const TextLine& below : line.below) {
      PrepareTemplates(below.text, below);
      PrepareTemplatesBelow(below);
    }
  }

  /// Templates that fields point at are read along, so that the builder has them at hand.
  void PrepareTemplates(std::string_view text, const TextLine& line) {
    for (size_t at = text.find('@'); at != text.npos; at = text.find('@', at + 1)) {
      std::string path(WordReader(line, text.substr(at + 1)).Peek());
      path = path.substr(0, path.find(':'));
      if (path.empty() || Content::Find(ObjectPlan::TemplateFile(path)).empty()) continue;
      auto [known, isNew] = templates.try_emplace(path);
      if (!isNew) continue;
      // Its own mistakes are told where it is used.
      try {
        auto other = std::make_shared<ObjectPlan>();
        auto file = other->files[ObjectPlan::TemplateFile(path)] =
            TextFile::Read(ObjectPlan::TemplateFile(path));
        PlanReader(*other, {}, templates).ReadTemplate(*file);
        known->second = other;
      } catch (const ContentError&) {
      }
    }
  }

  ObjectPlan& plan;
  const ObjectPlan::MistakeListener& onMistake;
  Templates& templates;
  std::vector<const TextFile*> openTemplates;
  const TemplateUse* use = nullptr;  ///< of the template that is being read
  size_t count = 0;
  size_t mistakes = 0;
};

ContentError TemplateUse::Named(const ContentError& error, const TemplateUse* use) {
  std::string mistake = error.mistake;
  for (; use; use = use->outer) {
    const TextLine& line = *use->line;
    const bool isItself = line.file->path == error.file && line.number == error.line;
    if (!isItself) mistake += usedAt + line.file->path + ":" + std::to_string(line.number);
  }
  return {error.file, error.line, mistake};
}

std::string ObjectPlan::TemplateFile(std::string_view path) { return std::string(path) + ".object"; }

std::shared_ptr<ObjectPlan> ObjectPlan::OfText(std::shared_ptr<const TextFile> file,
                                               const MistakeListener& onMistake) {
  auto plan = std::make_shared<ObjectPlan>();
  plan->files[""] = file;
  PlanReader(*plan, onMistake, plan->templates).ReadScene(*file);
  return plan;
}

std::shared_ptr<ObjectPlan> ObjectPlan::ReadScene(const std::string& path, const MistakeListener& onMistake) {
  return OfText(TextFile::Read(path), onMistake);
}

std::shared_ptr<ObjectPlan> ObjectPlan::ReadTemplate(const std::string& path,
                                                     const MistakeListener& onMistake) {
  auto plan = std::make_shared<ObjectPlan>();
  auto file = plan->files[TemplateFile(path)] = TextFile::Read(TemplateFile(path));
  PlanReader(*plan, onMistake, plan->templates).ReadTemplate(*file);
  return plan;
}

}  // namespace engine
