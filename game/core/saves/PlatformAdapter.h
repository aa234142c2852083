#pragma once

#include <functional>
#include <optional>
#include <string>

#include "game/common/Logger.h"

namespace VesperinYsra {

/// Where saves are kept. A platform has one.
class PlatformAdapter : public IHasLoggingHeader {
 public:
  enum class Storage { Local = 0, Cloud = 1 };

  bool IsInitialized = false;

  virtual void OnApplicationFocus(bool focus) = 0;
  virtual void Initialize(std::function<void()> DoneInitializing,
                          std::function<void()> FailedInitializing) = 0;
  virtual void Terminate() = 0;
  virtual void Update() = 0;
  virtual bool SavedGameDataExists() = 0;
  /// Hands the stored text over, deciphered; an empty one if there is none. When that throws, an earlier text
  /// is tried. Throws when none can be used.
  virtual void LoadGameData(std::function<void(const std::string& json)> GameDataLoaded) = 0;
  /// As it is stored, or none.
  virtual std::optional<std::string> GetGameDataString(Storage fromStorage) = 0;
  virtual void DeleteGameData() = 0;

  /// Writes the text and tells everyone, at once.
  void SaveGameData(const std::string& gameData) { GameDataWritten(WriteGameData(gameData)); }
  /// The slow half, safe on the save worker: enciphers the text and writes it as a whole, or throws and
  /// leaves what was there. Answers what it wrote.
  virtual std::string WriteGameData(const std::string& gameData) = 0;
  /// The quick half, on the main thread: the indicator and the copy in the cloud.
  virtual void GameDataWritten(const std::string& storedText) = 0;
};

}  // namespace VesperinYsra
