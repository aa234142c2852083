#include "engine/scene/ContentCheck.h"

#include <algorithm>
#include <memory>
#include <set>

#include "engine/base/Log.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/ObjectBuilder.h"
#include "engine/scene/Scene.h"

namespace engine {

namespace {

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

/// The line that sets a field, or the one that names the component.
const TextLine* LineOf(const PlannedComponent& component, std::string_view field) {
  const TextLine* found = component.line;
  const std::string start = std::string(field) + "=";
  for (const PlannedFields& fields : component.fields) {
    std::string_view text = fields.inlineText.empty() ? fields.line->text : fields.inlineText;
    WordReader words(*fields.line, text);
    bool names = !field.empty() && (text.find(start) != text.npos || words.Peek() == field);
    if (names) found = fields.line;
  }
  return found;
}

const TextLine* FindField(const std::vector<TextLine>& lines, std::string_view field) {
  for (const TextLine& line : lines) {
    if (!field.empty() && WordReader(line).Peek() == field) return &line;
    if (const TextLine* found = FindField(line.below, field)) return found;
  }
  return nullptr;
}

}  // namespace

void ContentRuleBase::Register() const { Rules().push_back(*this); }

ContentFileRule::ContentFileRule(const char* ending,
                                 void (*check)(const std::string& path, ContentReport& report)) {
  FileRules().push_back({ending, check});
}

void ContentReport::Add(std::string_view mistake, std::string_view ownField) {
  if (!component) {
    const auto text = TextFile::Read(file);
    const TextLine* line = FindField(text->lines, field.empty() ? ownField : std::string_view(field));
    return AddAt(file, line ? line->number : 0, mistake);
  }
  const TextLine* line = LineOf(*component, field.empty() ? ownField : std::string_view(field));
  mistakes.push_back(
      ContentError(line->file->path, line->number, component->type->name + ": " + std::string(mistake))
          .what());
}

void ContentReport::AddAt(std::string_view path, int line, std::string_view mistake) {
  mistakes.push_back(ContentError(Content::ShownPath(path), line, mistake).what());
}

void ContentReport::NeedOperation(std::string_view operation, std::string_view ownField) {
  for (const TypeInfo* type : Types::All()) {
    if (type->FindOperation(operation)) return;
  }
  Add("no class has an operation \"" + std::string(operation) + "\"", ownField);
}

/// The parts of a run.
struct ContentCheck::Steps {
  ContentReport report;
  const ObjectPlan::MistakeListener listener = [this](const ContentError& error) {
    report.mistakes.push_back(error.what());
  };

  void ApplyRules(const TypeInfo& type, const void* self) {
    for (const ContentRuleBase& rule : Rules()) {
      if (!*rule.type) continue;
      if (type.Is(**rule.type)) rule.call(rule.rule, self, report);
    }
  }

  void ApplyToRecords(const ValueType& type, void* value) {
    switch (type.kind) {
      case ValueType::Kind::Record:
        ApplyRules(**type.target, value);
        (*type.target)->EachField([&](const Field& field) { ApplyToRecords(*field.type, field.In(value)); });
        break;
      case ValueType::Kind::List:
        if (type.element().kind < ValueType::Kind::Record) break;
        for (size_t i = 0, count = type.count(value); i < count; ++i)
          ApplyToRecords(type.element(), type.at(value, i));
        break;
      case ValueType::Kind::Map: {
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
      if (field.type->kind < ValueType::Kind::Record) return;
      std::string outer = report.field;
      if (outer.empty()) report.field = field.name;
      ApplyToRecords(*field.type, field.In(self));
      report.field = outer;
    });
  }

  void CheckObjects(const std::shared_ptr<ObjectPlan>& plan) {
    Scene scene("Checked");
    std::vector<Asset*> uses;
    ObjectBuilder builder(plan, scene, uses, false, listener);
    builder.Finish();
    for (const PlannedObject* object : plan->objects) {
      for (const PlannedComponent& component : object->components) {
        report.component = &component;
        report.field.clear();
        ApplyRules(*component.type, component.built);
        ApplyToFields(*component.type, component.built);
      }
    }
    report.component = nullptr;
  }

  void CheckRecord(const std::string& path, const TypeInfo& type, const std::string& name) {
    std::string mistake;
    Asset* record = Assets::Find(type, name, mistake);
    if (!record) return report.AddAt(path, 0, mistake);
    report.file = path;
    ApplyRules(*record->type, record);
    ApplyToFields(*record->type, record);
  }

  /// Runs one step; what it throws is a mistake too.
  template <class Step>
  void Try(const std::string& path, Step&& step) {
    try {
      step();
    } catch (const ContentError& error) {
      report.mistakes.push_back(error.what());
    } catch (const std::exception& error) {
      report.AddAt(path, 0, error.what());
    }
  }

  void CheckBuildList() {
    if (Content::Find("scenes/build-list").empty()) return;
    const auto list = TextFile::Read("scenes/build-list");
    for (const TextLine& line : list->lines) {
      if (Content::List("/" + std::string(line.text) + ".scene").empty()) {
        report.AddAt("scenes/build-list", line.number,
                     "there is no scene \"" + std::string(line.text) + "\"");
      }
    }
  }

  void Run() {
    for (const std::string& path : Content::List("")) {
      const std::string name = path.substr(0, path.rfind('.'));
      const std::string ending = path.substr(std::min(path.rfind('.'), path.size()));
      report.scene = path;
      Try(path, [&] {
        if (ending == ".scene") CheckObjects(ObjectPlan::ReadScene(path, listener));
        if (ending == ".object") CheckObjects(ObjectPlan::ReadTemplate(name, listener));
        const TypeInfo* type = ending.size() > 1 ? Types::Find(std::string_view(ending).substr(1)) : nullptr;
        if (type && type->createAsset) CheckRecord(path, *type, name);
        if (ending == ".records") {
          const auto file = TextFile::Read(path);
          for (const TextLine& line : file->lines) {
            size_t colon = line.text.find(':');
            if (colon == line.text.npos) line.Fail("expected a record, like \"lamp: KeyVariable\"");
            WordReader words(line, line.text.substr(colon + 1));
            std::string_view typeName = words.Word();
            const TypeInfo* known = Types::Find(typeName);
            if (!known || !known->createAsset)
              line.Fail("there is no class of shared records named " + std::string(typeName));
            CheckRecord(path, *known, name + "/" + std::string(line.text.substr(0, colon)));
          }
        }
        for (const FileRule& rule : FileRules()) {
          if (path.ends_with(rule.ending)) rule.check(path, report);
        }
      });
    }
    Try("scenes/build-list", [&] { CheckBuildList(); });
  }
};

std::vector<std::string> ContentCheck::Run() {
  Types::All();
  Steps steps;
  AssetUse::tellMistake = steps.listener;
  steps.Run();
  AssetUse::tellMistake = {};
  // Templates tell their mistakes in each place where they are used.
  std::set<std::string> sorted(steps.report.mistakes.begin(), steps.report.mistakes.end());
  return {sorted.begin(), sorted.end()};
}

}  // namespace engine
