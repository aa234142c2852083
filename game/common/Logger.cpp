/*
 * Builds the text of a log line and hands it to engine::Log. The overloads without a context pass
 * nullptr to those with one, and these call GetMessage and then Info, Warning or Error. The three
 * severities differ only in that last call, so a change to the format belongs in GetMessage.
 */
#include "game/common/Logger.h"

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace VesperinYsra {

// The value of the category is the index into the names, so their order has to follow LogCategory,
// and a new category needs its name at the same place. The index is not checked: only declared
// values may come in.
static std::string NameOf(LogCategory category) {
  constexpr const char* names[] = {"Save", "Animation", "Audio", "Gameplay", "Rendering", "XboxOne", "PS4"};
  return names[int(category)];
}

std::string Logger::GetString(Message message) { return std::string(message.value_or("Null")); }

// Audio without a message gives "Audio: Null".
std::string Logger::GetMessage(Message message, LogCategory category) {
  return NameOf(category) + std::string(messageSeparator) + GetString(message);
}

// Save with the headers A and B and the message "done" gives "Save::A->B: done". A missing message
// leaves the line empty after the separator here, where the form without headers writes "Null".
std::string Logger::GetMessage(Message message, LogCategory category, Headers headers) {
  std::string line = NameOf(category) + std::string(categorySeparator);
  for (const std::string_view& header : headers) {
    // Compares addresses and not texts, so a header that equals the first one still gets its
    // separator.
    if (&header != headers.begin()) line += headerSeperator;
    line += header;
  }
  return line + std::string(messageSeparator) + std::string(message.value_or(""));
}

void Logger::Log(Message message, const engine::Referable* context, LogCategory category) {
  engine::Log::Info(GetMessage(message, category), context);
}
void Logger::Log(Message message, LogCategory category) { Log(message, nullptr, category); }
void Logger::Log(Message message, const engine::Referable* context, LogCategory category, Headers headers) {
  engine::Log::Info(GetMessage(message, category, headers), context);
}
void Logger::Log(Message message, LogCategory category, Headers headers) {
  Log(message, nullptr, category, headers);
}

void Logger::LogWarning(Message message, const engine::Referable* context, LogCategory category) {
  engine::Log::Warning(GetMessage(message, category), context);
}
void Logger::LogWarning(Message message, LogCategory category) { LogWarning(message, nullptr, category); }
void Logger::LogWarning(Message message, const engine::Referable* context, LogCategory category,
                        Headers headers) {
  engine::Log::Warning(GetMessage(message, category, headers), context);
}
void Logger::LogWarning(Message message, LogCategory category, Headers headers) {
  LogWarning(message, nullptr, category, headers);
}

void Logger::LogError(Message message, const engine::Referable* context, LogCategory category) {
  engine::Log::Error(GetMessage(message, category), context);
}
void Logger::LogError(Message message, LogCategory category) { LogError(message, nullptr, category); }
void Logger::LogError(Message message, const engine::Referable* context, LogCategory category,
                      Headers headers) {
  engine::Log::Error(GetMessage(message, category, headers), context);
}
void Logger::LogError(Message message, LogCategory category, Headers headers) {
  LogError(message, nullptr, category, headers);
}

// A loaded scene Main that is not the active one gives the line "Main (isLoaded = True, isActive =
// False)". Which scene is active is decided by identity, so two scenes of the same name are told
// apart.
std::string Logger::GetSceneSetupString() {
  std::string text = "Scene Setup: \n";
  for (const engine::Ref<engine::Scene>& scene : engine::Scenes::All()) {
    text += scene->name + " (isLoaded = " + (scene->isLoaded ? "True" : "False") +
            ", isActive = " + (scene.Get() == &engine::Scenes::Active() ? "True" : "False") + ") \n";
  }
  return text;
}

}  // namespace VesperinYsra
