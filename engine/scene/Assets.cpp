/*
 * Turns paths into assets, creates each at most once and keeps it at the same address until the
 * reset. Assets::Find resolves a path to a Source, gets its Entry and lets Prepare read it, at
 * once or in the background. Fill then parses a record's text on the caller's side, never in the
 * background job. Meanwhile the innermost AssetUse, held in currentUse, collects what is found, so
 * that each record knows its `uses`. AreReady and ReleaseAllBut follow these lists from asset to
 * asset.
 */
#include "engine/scene/Assets.h"

#include <algorithm>
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "engine/base/Background.h"
#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/scene/Content.h"
#include "engine/scene/internal/FieldText.h"
#include "engine/time/FrameLoop.h"

namespace engine {

namespace {

constexpr std::string_view catalogueEnding = ".records";

// Made at first use, so that a Register call during static initialisation already finds it.
std::vector<const AssetKind*>& Kinds() {
  static auto* kinds = new std::vector<const AssetKind*>();
  return *kinds;
}

/// Where an asset comes from.
struct Source {
  const TypeInfo* type = nullptr;
  std::string file;   ///< below content/
  std::string entry;  ///< its name in a catalogue
};

// `task` is set from the start of a background read until someone collects the result. Releasing
// an asset takes back isPrepared but not isFilled: a record keeps its text and fields, and only
// ReadAhead runs again.
struct Entry {
  Source source;
  std::unique_ptr<Asset> asset;
  bool isRecord = false;
  bool isFilled = false;  ///< a record whose fields are read
  bool isPrepared = false;
  bool isNamed = false;  ///< loaded by name and not released
  std::shared_ptr<BackgroundTask> task;
  std::shared_ptr<const TextFile> text;
  std::string mistake;  ///< why the text could not be read
};

std::map<std::string, std::unique_ptr<Entry>> entries;  ///< by file, and entry of a catalogue
std::unordered_map<const Asset*, Entry*> entryOf;
std::map<std::string, std::shared_ptr<const TextFile>> catalogues;
// Kept for each type, since the same path can mean different files to different types. The entries
// are not owned here.
std::unordered_map<const TypeInfo*, std::map<std::string, Entry*, std::less<>>> foundBefore;
AssetUse* currentUse = nullptr;

std::shared_ptr<const TextFile> Catalogue(const std::string& file) {
  auto& known = catalogues[file];
  if (!known) known = TextFile::Read(file);
  return known;
}

/// "lamp: KeyVariable"
const TextLine* FindInCatalogue(const TextFile& file, std::string_view name) {
  for (const TextLine& line : file.lines) {
    // The colon must follow at once, so that "lamp" does not find "lampshade: KeyVariable".
    if (line.text.size() > name.size() && line.text.starts_with(name) && line.text[name.size()] == ':')
      return &line;
  }
  return nullptr;
}

const TypeInfo* TypeOfEntry(const TextLine& line) {
  WordReader words(line, std::string_view(line.text).substr(line.text.find(':') + 1));
  std::string_view name = words.Word();
  const TypeInfo* type = Types::Find(name);
  if (!type || !type->createAsset)
    line.Fail("there is no class of shared records named \"" + std::string(name) + "\"");
  return type;
}

bool Fits(const TypeInfo& found, const TypeInfo& wanted) { return found.Is(wanted) || wanted.Is(found); }

bool FindInCatalogues(std::string_view path, Source& source) {
  // "props/lamp" is looked up as the entry "lamp" of props.records.
  size_t slash = path.rfind('/');
  if (slash == path.npos) return false;
  std::string file = std::string(path.substr(0, slash)) + std::string(catalogueEnding);
  if (Content::Find(file).empty()) return false;
  const TextLine* line = FindInCatalogue(*Catalogue(file), path.substr(slash + 1));
  if (!line) return false;
  source = {TypeOfEntry(*line), file, std::string(path.substr(slash + 1))};
  return true;
}

/// The file that a path means to a field of this type.
bool FindSource(const TypeInfo& type, std::string_view path, Source& source) {
  // The first hit wins, so files come before entries of catalogues. With folder "sounds/" and
  // ending ".ogg", "door" is tried as sounds/door.ogg, then door.ogg; the bare path counts only if
  // it already has the ending. Kinds with a `find` of their own are asked in Assets::Find instead.
  for (const AssetKind* kind : Kinds()) {
    if (kind->find || !*kind->type || !Fits(**kind->type, type)) continue;
    for (const std::string& ending : kind->endings) {
      for (const std::string& file :
           {kind->folder + std::string(path) + ending, std::string(path) + ending, std::string(path)}) {
        if (file.ends_with(ending) && !Content::Find(file).empty())
          return source = {*kind->type, file, ""}, true;
      }
    }
  }
  // The ending of a record's file is the name of its class.
  for (const std::string& file : Content::WithAnyEnding(path)) {
    const TypeInfo* found = Types::Find(std::string_view(file).substr(file.rfind('.') + 1));
    if (found && found->createAsset && found->Is(type)) return source = {found, file, ""}, true;
  }
  return FindInCatalogues(path, source);
}

/// All that a field of this type could name.
std::vector<std::string> NamesOf(const TypeInfo& type) {
  std::vector<std::string> names;
  const auto add = [&](std::string_view folder, std::string_view ending) {
    std::ranges::move(Content::Names(folder, ending), std::back_inserter(names));
  };
  for (const AssetKind* kind : Kinds()) {
    if (!*kind->type || !Fits(**kind->type, type)) continue;
    if (kind->find) add("art/", ".svg");
    for (const std::string& ending : kind->endings) add(kind->folder, ending);
  }
  for (const TypeInfo* known : Types::All()) {
    if (known->createAsset && known->Is(type)) add("", "." + known->name);
  }
  for (const std::string& file : Content::List(catalogueEnding)) {
    for (const TextLine& line : Catalogue(file)->lines) {
      const size_t colon = line.text.find(':');
      const TypeInfo* known = colon == line.text.npos
                                  ? nullptr
                                  : Types::Find(WordReader(line, line.text.substr(colon + 1)).Peek());
      if (known && known->Is(type))
        names.push_back(file.substr(0, file.rfind('.')) + "/" + std::string(line.text.substr(0, colon)));
    }
  }
  return names;
}

void Fill(Entry& entry);

// The key is the file, not the path asked for, so several spellings share one asset. A record's
// path loses its ending: lamp in props.records becomes "props/lamp", while other assets keep
// theirs.
Entry& EntryFor(const Source& source) {
  std::unique_ptr<Entry>& entry =
      entries[source.entry.empty() ? source.file : source.file + ":" + source.entry];
  if (!entry) {
    entry = std::make_unique<Entry>();
    entry->source = source;
    entry->asset.reset(source.type->createAsset());
    entry->asset->type = source.type;
    std::string path = source.file;
    entry->isRecord = !source.entry.empty() || path.ends_with("." + source.type->name);
    if (entry->isRecord) path.resize(path.rfind('.'));
    if (!source.entry.empty()) path += "/" + source.entry;
    entry->asset->path = path;
    entryOf[entry->asset.get()] = entry.get();
  }
  return *entry;
}

/// Reads what the asset needs. In the background it is only asked for.
void Prepare(Entry& entry, bool inBackground) {
  if (!entry.isPrepared) {
    entry.isPrepared = true;
    Entry* self = &entry;
    // The job holds a bare pointer to the entry, which lives on the heap and stays put while the
    // map grows.
    auto read = [self] {
      if (self->isRecord && !self->text) {
        try {
          self->text = TextFile::Read(self->source.file);
        } catch (const ContentError& error) {
          // Kept as text, to be logged by Fill once the job is over.
          self->mistake = error.what();
        }
      }
      self->asset->ReadAhead();
    };
    if (inBackground) {
      entry.task = Background::Run(read);
    } else {
      read();
    }
  }
  if (!inBackground) {
    if (entry.task) entry.task->Wait();
    entry.task.reset();
    Fill(entry);
  }
}

/// In a catalogue, names of other records of the same file come first.
class RecordReferences : public References {
 public:
  explicit RecordReferences(const Source& source) : source(source) {}
  Referable* Find(std::string_view path, const ValueType& type, const TextLine& line) override {
    if (!source.entry.empty()) {
      const TextLine* neighbour = FindInCatalogue(*line.file, path);
      if (neighbour) {
        std::string full = source.file.substr(0, source.file.rfind('.')) + "/" + std::string(path);
        return References::Find(full, type, line);
      }
    }
    return References::Find(path, type, line);
  }

 private:
  const Source& source;
};

void ReadRecord(Entry& entry) {
  // Restore reads a record again, and old uses would otherwise pile up.
  entry.asset->uses.clear();
  // From here on, what the fields name is noted in this record's own list. It is read in the
  // background if the record itself was asked for that way.
  AssetUse use(entry.asset->uses, currentUse && currentUse->inBackground);
  RecordReferences references(entry.source);
  const std::vector<TextLine>* lines = &entry.text->lines;
  if (!entry.source.entry.empty()) {
    const TextLine* line = FindInCatalogue(*entry.text, entry.source.entry);
    if (!line) return;
    lines = &line->below;
  }
  for (const TextLine& line : *lines) {
    // Caught for each line, so that one bad field does not cost the others.
    try {
      ReadField(line, *entry.source.type, entry.asset.get(), references);
    } catch (const ContentError& error) {
      if (AssetUse::tellMistake) {
        AssetUse::tellMistake(error);
      } else {
        Log::Error(error.what());
      }
    }
  }
  if (entry.source.type->afterRead) entry.source.type->afterRead(entry.asset.get());
}

void Fill(Entry& entry) {
  if (entry.isFilled) return;
  // Set before reading: a record that leads back to itself gets here again and must return at
  // once.
  entry.isFilled = true;
  if (!entry.mistake.empty()) Log::Error(entry.mistake);
  if (entry.isRecord && entry.text) ReadRecord(entry);
}

bool IsReadyNow(Entry& entry) {
  if (entry.task && !entry.task->IsDone()) return false;
  entry.task.reset();
  Fill(entry);
  return true;
}

const AtStage reset(
    Stage::Reset,
    [] {
      // Running jobs still point into the entries, so they have to end before these are destroyed.
      Background::WaitForAll();
      foundBefore.clear();
      entryOf.clear();
      entries.clear();
      catalogues.clear();
    },
    100);

}  // namespace

void AssetKind::Register() const { Kinds().push_back(this); }

// --- Assets

Asset* Assets::Find(const TypeInfo& type, std::string_view path, std::string& mistake) {
  auto note = [](Asset* asset) {
    if (currentUse) currentUse->found.push_back(asset);
    return asset;
  };
  // A kind with its own `find` goes first, for exactly this type. If it has nothing but a file or
  // catalogue entry fits, the search goes on below.
  for (const AssetKind* kind : Kinds()) {
    if (!kind->find || *kind->type != &type) continue;
    if (Asset* asset = kind->find(path)) return note(asset);
    if (Source record; FindSource(type, path, record)) break;
    const bool isDrawn = !Content::Find("art/" + std::string(path) + ".svg").empty();
    mistake = "there is no " + type.name + " " + Quote(path) +
              (isDrawn ? " yet: the next build packs it" : DidYouMean(path, NamesOf(type)));
    return nullptr;
  }
  try {
    // Only hits are remembered; a path that failed is searched for again.
    auto& known = foundBefore[&type];
    auto place = known.find(path);
    if (place == known.end()) {
      Source source;
      if (!FindSource(type, path, source)) {
        mistake = "content has no " + type.name + " " + Quote(path) + DidYouMean(path, NamesOf(type));
        return nullptr;
      }
      place = known.emplace(path, &EntryFor(source)).first;
    }
    Entry& entry = *place->second;
    Asset* asset = note(entry.asset.get());
    // A record that is being filled may lead back to itself.
    Prepare(entry, currentUse && currentUse->inBackground);
    return asset;
  } catch (const ContentError& error) {
    mistake = error.what();
    return nullptr;
  }
}

Asset* Assets::FindOrLog(const TypeInfo* type, std::string_view path) {
  Types::All();
  std::string mistake = "this class of assets is not in the type table";
  Asset* found = type ? Find(*type, path, mistake) : nullptr;
  if (!found) Log::Error(mistake);
  return found;
}

Asset* Assets::LoadOrLog(const TypeInfo* type, std::string_view path) {
  std::vector<Asset*> found;
  // Makes this a background request and keeps the asset out of the list of an outer use. The
  // caller may get it before it is read, and asks IsReady. Instead, isNamed holds it until
  // Release.
  AssetUse use(found, true);
  Asset* asset = FindOrLog(type, path);
  auto entry = entryOf.find(asset);
  if (entry != entryOf.end()) entry->second->isNamed = true;
  return asset;
}

bool Assets::IsReady(const Asset& asset) { return AssetUse::AreReady({const_cast<Asset*>(&asset)}); }

// Unloads nothing yet; the next ReleaseAllBut may. The mark is no counter, so one Release undoes
// several loads.
void Assets::Release(Asset& asset) {
  auto entry = entryOf.find(&asset);
  if (entry != entryOf.end()) entry->second->isNamed = false;
}

void Assets::Restore(Asset& record) {
  auto found = entryOf.find(&record);
  if (found == entryOf.end() || !found->second->isRecord) return;
  Entry& entry = *found->second;
  Prepare(entry, false);
  if (!entry.text) return;
  // Fields that the text does not mention go back to the values of a new object. Then the kept
  // text is applied again, in place, so pointers to the record stay valid.
  std::unique_ptr<Asset> fresh(entry.source.type->createAsset());
  entry.source.type->CopyFields(&record, fresh.get());
  ReadRecord(entry);
}

void Assets::RestoreAll() {
  // Gathered first, since reading records may add entries to the map.
  std::vector<Asset*> records;
  for (auto& [file, entry] : entries) records.push_back(entry->asset.get());
  for (Asset* record : records) Restore(*record);
}

// --- AssetUse

std::function<void(const ContentError&)> AssetUse::tellMistake;

// Uses nest like scopes: each remembers the outer one and puts it back at its end. The list must
// outlive the use.
AssetUse::AssetUse(std::vector<Asset*>& found, bool inBackground)
    : found(found), inBackground(inBackground), outer(currentUse) {
  currentUse = this;
}

AssetUse::~AssetUse() { currentUse = outer; }

// Never waits, so it is called again until it answers true. It does not stop at the first asset
// that is unfinished: the others whose text has arrived are filled meanwhile and ask for what they
// use. `seen` ends cycles.
bool AssetUse::AreReady(const std::vector<Asset*>& assets) {
  std::unordered_set<const Asset*> seen;
  std::vector<Asset*> open = assets;
  bool areReady = true;
  while (!open.empty()) {
    Asset* asset = open.back();
    open.pop_back();
    if (!seen.insert(asset).second) continue;
    auto entry = entryOf.find(asset);
    // Filling a record in here asks for what it uses in the background.
    std::vector<Asset*> unused;
    AssetUse use(unused, true);
    if (entry != entryOf.end() && !IsReadyNow(*entry->second)) {
      areReady = false;
    } else {
      open.insert(open.end(), asset->uses.begin(), asset->uses.end());
    }
  }
  return areReady;
}

// Marks what can be reached from the given lists and from assets loaded by name, then unloads the
// rest. The entries stay, so pointers remain valid and a later Find prepares the asset again.
void AssetUse::ReleaseAllBut(const std::vector<const std::vector<Asset*>*>& used) {
  std::unordered_set<const Asset*> seen;
  std::vector<Asset*> open;
  for (const std::vector<Asset*>* list : used) open.insert(open.end(), list->begin(), list->end());
  for (auto& [file, entry] : entries) {
    if (entry->isNamed) open.push_back(entry->asset.get());
  }
  while (!open.empty()) {
    Asset* asset = open.back();
    open.pop_back();
    if (seen.insert(asset).second) open.insert(open.end(), asset->uses.begin(), asset->uses.end());
  }
  for (auto& [file, entry] : entries) {
    // An entry with a task is passed over, as its job may still be reading into the asset.
    if (!entry->isPrepared || entry->task || seen.contains(entry->asset.get())) continue;
    entry->isPrepared = false;
    entry->asset->Unload();
  }
}

}  // namespace engine
