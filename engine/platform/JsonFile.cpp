#include "engine/platform/JsonFile.h"

#include <nlohmann/json.hpp>

#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/platform/Platform.h"

namespace engine {

using Json = nlohmann::json;

static std::string Dump(const Json& values, int indent) {
  return values.dump(indent, ' ', false, Json::error_handler_t::replace);
}

std::optional<Json> JsonFile::Read(const std::filesystem::path& file) {
  if (IsFileMissing(file)) return Json::object();
  try {
    Json values = Json::parse(ToValidUtf8(ReadWholeFile(file)), nullptr, false);
    if (values.is_object()) return values;
    Log::Error(file.string() + " is damaged and counts as empty");
    return Json::object();
  } catch (const FileError& error) {
    Log::Error(error.what());
    return {};
  }
}

bool JsonFile::Write(const std::filesystem::path& file, const Json& values) {
  try {
    WriteFileSafely(file, Dump(values, 2));
    return true;
  } catch (const FileError& error) {
    Log::Error(error.what());
    return false;
  }
}

std::string JsonFile::Text(const Json& values) { return Dump(values, -1); }

}  // namespace engine
