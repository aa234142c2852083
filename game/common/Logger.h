/*
 * Declares a logger of static functions only, in three severities with four overloads each: with
 * or without a context object, and with or without headers. Message and Headers only view
 * characters that belong to the caller, which have to live until the call returns. No message is
 * std::nullopt; a null character pointer must not be passed, since a string_view cannot be made
 * from one.
 */
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

#include "engine/object/Ref.h"

namespace VesperinYsra {

// The numbers serve as indices into the table of names in Logger.cpp, so they have to run from 0
// without gaps and in the same order as that table.
enum class LogCategory {
  Save = 0,
  Animation = 1,
  Audio = 2,
  Gameplay = 3,
  Rendering = 4,
  XboxOne = 5,
  PS4 = 6
};

/// Who heads the lines that it logs with a text of its own.
class IHasLoggingHeader {
 public:
  // Virtual, so that deleting an object through a pointer to this interface runs the destructor of
  // its own class.
  virtual ~IHasLoggingHeader() = default;
  // Comes back by value. A view of the result lasts to the end of the full expression, which is
  // enough for a header passed straight into a log call; to keep the view longer, keep the string.
  virtual std::string LoggingHeader() const = 0;
};

/// Lines of the platform's log that begin with a category: "Save: text", or "Save::Header->Header: text".
class Logger {
 public:
  using Message = std::optional<std::string_view>;
  using Headers = std::initializer_list<std::string_view>;

  static constexpr std::string_view categorySeparator = "::";
  static constexpr std::string_view headerSeperator = "->";
  static constexpr std::string_view messageSeparator = ": ";

  static std::string GetString(Message message);  ///< "Null" for none
  static std::string GetMessage(Message message, LogCategory category);
  static std::string GetMessage(Message message, LogCategory category, Headers headers);

  // The context goes on to the engine's log as it is; the overloads without one pass null.
  static void Log(Message message, const engine::Referable* context, LogCategory category);
  static void Log(Message message, LogCategory category);
  static void Log(Message message, const engine::Referable* context, LogCategory category, Headers headers);
  static void Log(Message message, LogCategory category, Headers headers);
  static void LogWarning(Message message, const engine::Referable* context, LogCategory category);
  static void LogWarning(Message message, LogCategory category);
  static void LogWarning(Message message, const engine::Referable* context, LogCategory category,
                         Headers headers);
  static void LogWarning(Message message, LogCategory category, Headers headers);
  static void LogError(Message message, const engine::Referable* context, LogCategory category);
  static void LogError(Message message, LogCategory category);
  static void LogError(Message message, const engine::Referable* context, LogCategory category,
                       Headers headers);
  static void LogError(Message message, LogCategory category, Headers headers);

  /// All scenes with their state, a line each.
  static std::string GetSceneSetupString();
};

}  // namespace VesperinYsra
