#include "engine/platform/Preferences.h"

#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/platform/JsonFile.h"
#include "engine/platform/Platform.h"

namespace engine {

using Json = nlohmann::json;

static std::filesystem::path File() { return Folders::Data() / "preferences.json"; }

// Read anew each time: it is small, seldom asked, and always what is on disk.
static Json Read() { return JsonFile::Read(File()).value_or(Json::object()); }

template <class Change>
static void Write(Change change) {
  std::optional<Json> json = JsonFile::Read(File());
  if (!json) return;
  change(*json);
  JsonFile::Write(File(), *json);
}

template <class T>
static T Get(std::string_view key, T otherwise) {
  Json json = Read();
  auto found = json.find(key);
  if (found == json.end()) return otherwise;
  if constexpr (std::is_arithmetic_v<T>) {
    if (found->is_number() && std::abs(found->get<double>()) > double(std::numeric_limits<T>::max())) {
      return otherwise;
    }
  }
  try {
    return found->get<T>();
  } catch (const Json::exception&) {
    return otherwise;
  }
}

bool Preferences::Has(std::string_view key) { return Read().contains(key); }
int Preferences::GetInt(std::string_view key, int otherwise) { return Get(key, otherwise); }
float Preferences::GetFloat(std::string_view key, float otherwise) { return Get(key, otherwise); }
std::string Preferences::GetText(std::string_view key, std::string_view otherwise) {
  return Get(key, std::string(otherwise));
}

void Preferences::Set(std::string_view key, int value) {
  Write([&](Json& json) { json[std::string(key)] = value; });
}
void Preferences::Set(std::string_view key, float value) {
  Write([&](Json& json) { json[std::string(key)] = value; });
}
void Preferences::Set(std::string_view key, std::string_view value) {
  Write([&](Json& json) { json[std::string(key)] = value; });
}
void Preferences::Remove(std::string_view key) {
  Write([&](Json& json) { json.erase(std::string(key)); });
}

}  // namespace engine
