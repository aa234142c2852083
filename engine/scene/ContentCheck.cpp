/*
 * Builds the scenes and templates it is given, loads shared records, and shows them to the rules
 * that static objects have registered. While it goes from file to file, Steps keeps the place it
 * looks at in the ContentReport: scene, component, field, or file and entry. A rule only says what
 * is wrong, and the report finds the line from that place. Values that cannot be read are noted
 * before the rules run, so that rules do not complain about the same line again. At the end
 * InOrder sorts the mistakes and merges those that come from one template.
 */
#include "engine/scene/ContentCheck.h"

#include <algorithm>
#include <memory>
#include <set>
#include <tuple>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ContentNames.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

// Made at the first call, so static objects in other source files can register in whatever order
// they are constructed. It is not deleted, so it outlasts them as well.
std::vector<ContentRuleBase>& Rules() {
  static auto* rules = new std::vector<ContentRuleBase>();
  return *rules;
}

struct FileRule {
  std::string ending;
  void (*check)(const std::string& path, ContentReport& report);
};
std::vector<FileRule>& FileRules() {
  static auto* rules = new std::vector<FileRule>();
  return *rules;
}

std::vector<void (*)(const Scene&, ContentReport&)>& SceneRules() {
  static auto* rules = new std::vector<void (*)(const Scene&, ContentReport&)>();
  return *rules;
}

std::vector<const char*>& RequiredFiles() {
  static auto* paths = new std::vector<const char*>();
  return *paths;
}

/// A mistake, and the lines that use its template, the nearest first.
struct Told {
  std::string text;
  std::vector<std::string> uses;

  // The part before the first usedAt is the mistake, and each part after one is a use. Without a
  // usedAt the text is the whole mistake and there are no uses.
  explicit Told(std::string_view mistake) {
    constexpr std::string_view usedAt = TemplateUse::usedAt;
    size_t end = mistake.find(usedAt);
    text = mistake.substr(0, end);
    while (end != mistake.npos) {
      mistake.remove_prefix(end + usedAt.size());
      end = mistake.find(usedAt);
      uses.emplace_back(mistake.substr(0, end));
    }
  }
  // "content/scenes/Yard.scene:12: …" gives "content/scenes/Yard.scene:12", because the colon
  // before the line number has no space behind it.
  std::string Place() const { return text.substr(0, text.find(": ")); }
  /// Its place as the first of these uses have it.
  std::string PlaceIn(size_t count) const {
    std::string place = Place();
    for (size_t i = 0; i < count; ++i) place += TemplateUse::usedAt + uses[i];
    return place;
  }
};

/// By file and line, each once. What a template has wrong by itself is not repeated for each use.
std::vector<std::string> InOrder(const std::vector<std::string>& mistakes) {
  std::vector<Told> all(mistakes.begin(), mistakes.end());
  std::ranges::sort(all, {}, &Told::text);
  std::set<std::string> places;
  // The whole chain of uses belongs to a place here, so the same template line is a different
  // place for each use.
  for (const Told& one : all) places.insert(one.PlaceIn(one.uses.size()));
  std::set<std::string> reasons;  // a wrong setting can stand in several lines of a template
  std::map<std::tuple<std::string, int, std::string>, std::set<std::string>> usesOfMistakes;
  for (const Told& one : all) {
    // Say a template line T is wrong by itself and is told again through a scene line S. The set
    // then holds T and T with S. For the second, the place with 0 uses is T, which is known, so it
    // is dropped. Only places are compared, not what the mistakes say.
    bool isRepeated = false;
    for (size_t count = 0; count < one.uses.size(); ++count)
      isRepeated |= places.contains(one.PlaceIn(count));
    if (isRepeated) continue;
    const bool isUsed = !one.uses.empty();
    // The same reason, reached through the same outermost line, is told once, even if it stands at
    // several lines of the template. The place is cut off before comparing for that purpose.
    if (isUsed && !reasons.insert(one.text.substr(one.Place().size()) + one.uses.back()).second) continue;
    const size_t colon = one.text.find(':');
    auto& uses =
        usesOfMistakes[{one.text.substr(0, colon), std::atoi(one.text.c_str() + colon + 1), one.text}];
    if (isUsed) uses.insert(one.uses.back());
  }
  std::vector<std::string> texts;
  for (const auto& [key, uses] : usesOfMistakes) {
    std::string& text = texts.emplace_back(std::get<2>(key));
    // Of three uses the first is written out, followed by ", and 2 more".
    if (!uses.empty()) text += TemplateUse::usedAt + *uses.begin();
    if (uses.size() > 1) text += ", and " + std::to_string(uses.size() - 1) + " more";
  }
  return texts;
}

/// With the lines that use the template: for others it may be right.
std::string PlaceOf(const ContentError& error) {
  const Told told(error.what());
  return told.PlaceIn(told.uses.size());
}

/// The lines that set a field.
const PlannedFields* FindFields(const PlannedComponent& component, std::string_view field) {
  // The search does not stop at a match, so the last line that sets the field is the one found. An
  // empty field finds nothing, and the mistake then goes to the component's own line.
  const PlannedFields* found = nullptr;
  const std::string start = std::string(field) + "=";
  for (const PlannedFields& fields : component.fields) {
    std::string_view text = fields.inlineText.empty() ? fields.line->text : fields.inlineText;
    WordReader words(*fields.line, text);
    if (!field.empty() && (text.find(start) != text.npos || words.Peek() == field)) found = &fields;
  }
  return found;
}

// Looks at a line, then at everything below it, then at the next line, so the first match in the
// order of the file wins.
const TextLine* FindField(const std::vector<TextLine>& lines, std::string_view field) {
  for (const TextLine& line : lines) {
    if (!field.empty() && WordReader(line).Peek() == field) return &line;
    if (const TextLine* found = FindField(line.below, field)) return found;
  }
  return nullptr;
}

/// Of a field that takes several lines, the one with the value that a mistake quotes first.
const TextLine& LineWithValue(const TextLine& field, std::string_view mistake) {
  // Without a quote `open` is npos, and adding 1 wraps round to 0. The second search then finds no
  // quote either, and the line of the field itself is kept.
  const size_t open = mistake.find('"'), close = mistake.find('"', open + 1);
  if (close == mistake.npos) return field;
  const std::string_view value = mistake.substr(open + 1, close - open - 1);
  for (const TextLine& below : field.below) {
    // The deepest lines are tried first. Where nothing deeper matches, the call gives back `below`
    // itself, and the test after it decides whether that line has the value.
    const TextLine& line = LineWithValue(below, mistake);
    if (line.text.find(value) != line.text.npos) return line;
  }
  return field;
}

}  // namespace

// Stores a copy of the base part. That is enough, as ContentRule adds no members and `call` knows
// the type to cast back to.
void ContentRuleBase::Register() const { Rules().push_back(*this); }

ContentFileRule::ContentFileRule(const char* ending,
                                 void (*check)(const std::string& path, ContentReport& report)) {
  FileRules().push_back({ending, check});
}

ContentSceneRule::ContentSceneRule(void (*check)(const Scene& scene, ContentReport& report)) {
  SceneRules().push_back(check);
}

RequiredContent::RequiredContent(const char* path) { RequiredFiles().push_back(path); }

void ContentReport::Add(std::string_view mistake, std::string_view ownField) {
  // While a field is walked through, its name goes before the one that a rule gives, which may
  // belong to a record deep inside that field.
  const std::string_view named = field.empty() ? ownField : std::string_view(field);
  if (component) return AddFor(*component, mistake, named);
  const auto text = TextFile::Read(file);
  // In a file of several records the search begins below the line of this entry, since the others
  // may have fields of the same name.
  const TextLine* start = entry.empty() ? nullptr : FindField(text->lines, entry + ":");
  const TextLine* line = FindField(start ? start->below : text->lines, named);
  if (line) line = &LineWithValue(*line, mistake);
  // Falls back from the line of the field to that of the entry, and then to 0, which means the
  // whole file.
  AddAt(file, line ? line->number : start ? start->number : 0, mistake);
}

void ContentReport::AddFor(const Component& other, std::string_view mistake, std::string_view ownField) {
  // Throws for a component that is not in the scene or template being looked at.
  AddFor(*plans.at(&other), mistake, ownField);
}

void ContentReport::AddFor(const PlannedComponent& planned, std::string_view mistake,
                           std::string_view named) {
  const PlannedFields* fields = FindFields(planned, named);
  const TextLine& line = fields ? LineWithValue(*fields->line, mistake) : *planned.line;
  const ContentError error(line.file->path, line.number, planned.type->name + ": " + std::string(mistake));
  const ContentError told = TemplateUse::Named(error, fields ? fields->use : planned.use);
  // A place in `misread` has been told already, and what a rule finds there would only follow from
  // it. If no line sets the field, nothing is held back.
  if (!fields || !misread.contains(PlaceOf(told))) mistakes.push_back(told.what());
}

void ContentReport::Need(std::string_view needed) {
  if (!IsInScene() || FindFields(*component, needed)) return;  // what is set wrongly has been told
  const TemplateUse* use = component->use;
  // A component from a template is told at the outermost use, because the advice is to set the
  // field below that line and not in the template.
  if (!use) return AddFor(*component, "it needs its " + std::string(needed), "");
  while (use->outer) use = use->outer;
  // The way to the component from the object of that line.
  std::string path;
  // Climbs from the object of the component and puts each name in front: "Handle", then
  // "Door/Handle". The object of the line itself is not named, because the advice goes below it;
  // for its own components the path stays empty.
  for (const PlannedObject* object = component->object; object && object->line != use->line;
       object = object->parent)
    path = object->name + (path.empty() ? "" : "/") + path;
  const std::string& type = component->type->name;
  const std::string missing = (path.empty() ? "" : path + ": ") + type + " " + std::string(needed) + "=…";
  const std::string mistake =
      type + ": it needs its " + std::string(needed) + "; write " + Quote(missing) + " below this line";
  mistakes.push_back(ContentError(use->line->file->path, use->line->number, mistake).what());
}

void ContentReport::NeedUniqueNames(std::string_view path, int count) {
  std::set<std::string> names;
  const auto file = TextFile::Read(path);
  // Only the outermost lines are compared, not those below them.
  for (const TextLine& line : file->lines) {
    WordReader words(line);
    std::string name;
    // Joins the first words with single spaces, or fewer where the line ends early. With a count
    // of 2, "event Play_Bell 3" gives "event Play_Bell".
    for (int i = 0; i < count && !words.AtEnd(); ++i) name += (i ? " " : "") + std::string(words.Word());
    if (name.ends_with(':')) name.pop_back();
    // Names that differ only in upper and lower case count as the same.
    if (!names.insert(ToLower(name)).second)
      AddAt(path, line.number, Quote(name) + " stands here a second time");
  }
}

void ContentReport::AddAt(std::string_view path, int line, std::string_view mistake) {
  mistakes.push_back(ContentError(Content::ShownPath(path), line, mistake).what());
}

static bool IsOperation(std::string_view name) {
  return std::ranges::any_of(Types::All(), [&](const TypeInfo* type) { return type->FindOperation(name); });
}

void ContentReport::NeedOperation(std::string_view operation, std::string_view ownField) {
  if (!IsOperation(operation)) Add("no class has an operation " + Quote(operation), ownField);
}

void ContentReport::NeedOperationAt(std::string_view path, int line, std::string_view operation) {
  if (!IsOperation(operation)) AddAt(path, line, "no class has an operation " + Quote(operation));
}

/// The parts of a run.
struct ContentCheck::Steps {
  ContentReport report;
  // Captures `this`, so Steps must stay where it is while the listener is in use. The place is
  // noted with its uses, so a value misread through one use does not silence rules for another.
  const ObjectPlan::MistakeListener listener = [this](const ContentError& error) {
    report.mistakes.push_back(error.what());
    report.misread.insert(PlaceOf(error));
  };

  void ApplyRules(const TypeInfo& type, const void* self) {
    for (const ContentRuleBase& rule : Rules()) {
      // The rule holds the address of the type pointer, so a type set after the rule was
      // registered is seen here. One that is still null is passed over.
      if (!*rule.type) continue;
      if (type.Is(**rule.type)) rule.call(rule.rule, self, report);
    }
  }

  void CheckName(const char* kind, const std::string& name) {
    // An empty name means that nothing was chosen, which is no mistake here; rules that need one
    // use Need.
    if (name.empty()) return;
    // Null for shared records, which belong to no component.
    const Component* owner = report.component ? report.component->built : nullptr;
    if (const std::string mistake = ContentNames::MistakeIn(kind, name, owner); !mistake.empty())
      report.Add(mistake);
  }

  // Goes down through records, lists and maps, however they are nested. Every record on the way is
  // shown to the rules, and every text that has a kind of name is checked against that kind.
  void ApplyToRecords(const ValueType& type, void* value) {
    switch (type.kind) {
      case ValueType::Kind::Text:
        if (type.nameKind) CheckName(type.nameKind, *static_cast<const std::string*>(value));
        break;
      case ValueType::Kind::Record:
        ApplyRules(**type.target, value);
        (*type.target)->EachField([&](const Field& field) { ApplyToRecords(*field.type, field.In(value)); });
        break;
      case ValueType::Kind::List:
        for (size_t i = 0, count = type.count(value); i < count; ++i)
          ApplyToRecords(type.element(), type.at(value, i));
        break;
      case ValueType::Kind::Map: {
        // `visit` takes a plain function, which cannot capture anything, so the object and the
        // type of the entries travel through the context pointer.
        std::pair<Steps*, const ValueType*> context(this, &type.element());
        type.visit(value, &context, [](void* at, const std::string&, void* entry) {
          auto& [steps, element] = *static_cast<std::pair<Steps*, const ValueType*>*>(at);
          steps->ApplyToRecords(*element, entry);
        });
        break;
      }
      default:
        break;
    }
  }

  void ApplyToFields(const TypeInfo& type, void* self) {
    type.EachField([&](const Field& field) {
      std::string outer = report.field;
      // Records deeper inside keep this name, because the report looks for the line that sets the
      // outermost field.
      if (outer.empty()) report.field = field.name;
      ApplyToRecords(*field.type, field.In(self));
      report.field = outer;
    });
  }

  void CheckObjects(const std::shared_ptr<ObjectPlan>& plan) {
    Scene scene(std::filesystem::path(report.scene).stem(), report.scene);
    std::vector<Asset*> uses;
    ObjectBuilder builder(plan, scene, uses, false, listener);
    builder.Finish();
    for (const PlannedObject* object : plan->objects) {
      // Filled after Finish, when `built` points to the component made from each plan.
      for (const PlannedComponent& component : object->components) report.plans[component.built] = &component;
    }
    for (const auto& [built, component] : report.plans) {
      report.component = component;
      report.field.clear();
      // Each component has its own Try, so a rule that throws does not keep the others from being
      // checked.
      Try(report.scene, [&, component = component] {
        ApplyRules(*component->type, component->built);
        ApplyToFields(*component->type, component->built);
      });
    }
    // Scene rules speak of no single component, but the plans are still there, so they can use
    // AddFor.
    report.component = nullptr;
    report.field.clear();
    if (report.IsInScene()) {
      for (const auto rule : SceneRules()) Try(report.scene, [&] { rule(scene, report); });
    }
    // The keys point to components of the local scene, which ends with this function.
    report.plans.clear();
  }

  void CheckRecord(const std::string& path, const TypeInfo& type, const std::string& name) {
    std::string mistake;
    Asset* record = Assets::Find(type, name, mistake);
    if (!record) return report.AddAt(path, 0, mistake);
    report.file = path;
    // "keys/lamp" from "keys.records" has the entry "lamp". A record with a file of its own has
    // none, and the whole file is searched for its fields.
    report.entry = path.ends_with(".records") ? name.substr(name.rfind('/') + 1) : "";
    ApplyRules(*record->type, record);
    ApplyToFields(*record->type, record);
  }

  /// Runs one step; what it throws is a mistake too.
  template <class Step>
  void Try(const std::string& path, Step&& step) {
    try {
      step();
    } catch (const ContentError& error) {
      // A ContentError brings its own place; other exceptions are told for the whole file.
      report.mistakes.push_back(error.what());
    } catch (const std::exception& error) {
      report.AddAt(path, 0, error.what());
    }
  }

  void CheckBuildList() {
    const auto list = TextFile::Read("scenes/build-list");
    for (const TextLine& line : list->lines) {
      line.NeedNothingBelow();
      // The slash makes the whole file name count: "Yard" is not satisfied by
      // "scenes/BackYard.scene".
      if (Content::List("/" + std::string(line.text) + ".scene").empty()) {
        report.AddAt("scenes/build-list", line.number,
                     "there is no scene \"" + std::string(line.text) + "\"");
      }
    }
  }

  void Run(const std::vector<std::string>& paths) {
    for (const std::string& path : paths) {
      const std::string name = path.substr(0, path.rfind('.'));
      // A path without a dot, like "tags", gets an empty ending, since the position is limited to
      // the length of the path.
      const std::string ending = path.substr(std::min(path.rfind('.'), path.size()));
      report.scene = path;
      Try(path, [&] {
        if (ending == ".scene") CheckObjects(ObjectPlan::ReadScene(path, listener));
        if (ending == ".object") CheckObjects(ObjectPlan::ReadTemplate(name, listener));
        // The ending without its dot is the name of a class: "keys/lamp.KeyVariable" is checked as
        // a KeyVariable.
        const TypeInfo* type = ending.size() > 1 ? Types::Find(std::string_view(ending).substr(1)) : nullptr;
        if (type && type->createAsset) CheckRecord(path, *type, name);
        if (ending == ".records") {
          report.NeedUniqueNames(path, 1);
          const auto file = TextFile::Read(path);
          for (const TextLine& line : file->lines) {
            size_t colon = line.text.find(':');
            if (colon == line.text.npos) line.Fail("expected a record, like \"lamp: KeyVariable\"");
            WordReader words(line, line.text.substr(colon + 1));
            std::string_view typeName = words.Word();
            const TypeInfo* known = Types::Find(typeName);
            if (!known || !known->createAsset)
              line.Fail("there is no class of shared records named " + std::string(typeName));
            // The line "lamp: KeyVariable" in "keys.records" is the record "keys/lamp".
            CheckRecord(path, *known, name + "/" + std::string(line.text.substr(0, colon)));
          }
        }
        if (path == "scenes/build-list") CheckBuildList();
        // Shares the Try with the steps above, so a file that made one of them throw does not get
        // this far.
        for (const FileRule& rule : FileRules()) {
          if (path.ends_with(rule.ending)) rule.check(path, report);
        }
      });
    }
    // Looked for in each run, even if only a few paths were given.
    for (const char* path : RequiredFiles()) {
      if (Content::Find(path).empty()) report.AddAt(path, 0, "the game needs this file, and it is missing");
    }
  }
};

// Every path ends with the empty text, so this takes all files.
std::vector<std::string> ContentCheck::Run() { return Run(Content::List("")); }

std::vector<std::string> ContentCheck::Run(const std::vector<std::string>& paths) {
  Types::All();
  Steps steps;
  // Shared by the whole program, so two runs must not overlap. The copy points into `steps` and
  // has to be taken away again before that ends.
  AssetUse::tellMistake = steps.listener;
  steps.Run(paths);
  AssetUse::tellMistake = {};
  return InOrder(steps.report.mistakes);
}

}  // namespace engine
