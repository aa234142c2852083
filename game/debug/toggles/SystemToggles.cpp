// Entries of the debug menu for time, physics, the log, sound and memory.

#include <memory>

#include "engine/audio/Sound.h"
#include "engine/base/Log.h"
#include "engine/base/LogFilter.h"
#include "engine/object/TypeTable.h"
#include "engine/physics/PhysicsStep.h"
#include "engine/render/Texture.h"
#include "engine/scene/Scene.h"
#include "game/core/GameManager.h"
#include "game/debug/DebugText.h"
#include "game/debug/menu/DebugViewItem.h"

namespace VesperinYsra {

class DebugViewItemToggleSpeed : public DebugToggle {
 public:
  int maxSpeed = 3;
  int speed = 1;

 private:
  // Runs 1, 2, 3 and back to 1 with the default maximum. It never gives 0, so this entry cannot
  // stop time.
  void Toggle() override { speed = speed < maxSpeed ? speed + 1 : 1; }
  void ShowState() override {
    // The time scale is set here and not in Toggle, so showing the state also puts this entry's
    // speed back in force.
    GameManager::SetTimeScale(float(speed));
    SetLabel("Speed: " + std::to_string(speed));
  }
};
COMPONENT(DebugViewItemToggleSpeed, DebugToggle) { FIELD(maxSpeed); }

class DebugViewItemTogglePhysicsSimulation : public DebugToggle {
  // The switch belongs to PhysicsStep and not to this entry, so it keeps its value when the menu
  // goes away.
  void Toggle() override { PhysicsStep::runsSolver = !PhysicsStep::runsSolver; }
  void ShowState() override { SetLabel("Physics Auto Simulation: " + TrueOrFalse(PhysicsStep::runsSolver)); }
};
COMPONENT(DebugViewItemTogglePhysicsSimulation, DebugToggle) {}

class DebugViewItemTogglePhysicsMultithreaded : public DebugToggle {
  static inline Global<bool> usesJobs;  ///< only stored: the solver has one thread

  void Toggle() override { usesJobs = !usesJobs; }
  void ShowState() override { SetLabel("Physics Jobs: " + TrueOrFalse(usesJobs)); }
};
COMPONENT(DebugViewItemTogglePhysicsMultithreaded, DebugToggle) {}

class DebugViewItemToggleLogging : public DebugToggle {
  void Toggle() override { LogFilter::PrintInfo(!LogFilter::IsInfoPrinted()); }
  void ShowState() override { SetLabel("Logging " + OnOrOff(LogFilter::IsInfoPrinted())); }
};
COMPONENT(DebugViewItemToggleLogging, DebugToggle) {}

class DebugViewItemToggleMusic : public DebugToggle {
 public:
  // The entry's own idea of the music, not read from the sound engine. It assumes that the music
  // is audible at the start.
  bool active = true;

 private:
  static constexpr float fullVolume = 100;

  void Toggle() override {
    active = !active;
    // Sets the volume parameter to 0 and does not stop the music, so switching it on again needs
    // no restart.
    Sound::SetParameter("rtpc_mixer_music_volume", active ? fullVolume : 0);
  }
  void ShowState() override { SetLabel(active ? "Deactivate Music" : "Activate Music"); }
};
COMPONENT(DebugViewItemToggleMusic, DebugToggle) {}

class DebugViewItemToggleSoundBank : public DebugToggle {
 public:
  SoundBankName soundbankName;

 private:
  // Asks the sound engine at each call instead of remembering, so a bank that other code loaded or
  // unloaded is seen as it is.
  bool IsLoaded() const { return Sound::LoadedBanks().contains(soundbankName); }
  void Toggle() override {
    if (IsLoaded()) {
      Sound::UnloadBank(soundbankName);
    } else {
      Sound::LoadBank(soundbankName);
    }
  }
  void ShowState() override { SetLabel(soundbankName + " -isLoaded: " + TrueOrFalse(IsLoaded())); }
};
COMPONENT(DebugViewItemToggleSoundBank, DebugToggle) { FIELD(soundbankName); }

// Needs runtimeInspector to be set, since Activate uses it untested. The label is left alone,
// because this is a plain item and not a toggle with a state to show.
class DebugViewItemToggleRuntimeInspector : public DebugViewItem {
 public:
  Ref<SceneObject> runtimeInspector;

  void Activate() override {
    DebugViewItem::Activate();
    runtimeInspector->SetActive(!runtimeInspector->IsActiveSelf());
  }
};
COMPONENT(DebugViewItemToggleRuntimeInspector, DebugViewItem) { FIELD(runtimeInspector); }

/// There is no garbage to collect: while it shows, it releases unused assets again and again.
class DebugViewItemToggleGCLoop : public DebugViewItem {
 public:
  // Static, so all entries of this type share one switch, and it outlives the single entry.
  static inline Global<bool> isGCLoopOn;

  void Activate() override {
    isGCLoopOn = !isGCLoopOn;
    SetLabel("GC Loop: " + OnOrOff(isGCLoopOn));
  }
  void OnFrame() override {
    constexpr uint64_t framesBetween = 30;
    // Runs on the frames whose number is a multiple of 30, about twice a second at 60 frames a
    // second. Doing it on every frame would leave little time for anything else.
    if (isGCLoopOn && Time::FrameCount() % framesBetween == 0) Scenes::ReleaseUnusedAssets();
  }
};
COMPONENT(DebugViewItemToggleGCLoop, DebugViewItem) {}

// The single-shot counterpart of the loop above: one release for one activation.
class DebugViewItemUnloadUnusedAssets : public DebugViewItem {
 public:
  void Activate() override {
    DebugViewItem::Activate();
    Scenes::ReleaseUnusedAssets();
  }
};
COMPONENT(DebugViewItemUnloadUnusedAssets, DebugViewItem) {}

/// Puts pressure on the memory: each activation takes more, and keeps it.
class DebugViewItemAllocateMemory : public DebugViewItem {
 public:
  enum class MemoryType { Native, Managed };

  // Chooses which of the two amounts below counts; the other one is ignored.
  MemoryType memoryType = MemoryType::Native;
  int numberOf2KTextures = 1;
  int numberOfManagedMegabytes = 16;

  void OnInitialized() override { SetLabel("Allocate " + std::to_string(Megabytes()) + " MB " + Kind()); }
  void Activate() override {
    DebugViewItem::Activate();
    if (memoryType == MemoryType::Managed) {
      // The size is widened before the multiplication, because 2048 megabytes would already
      // overflow an int. The vector fills its bytes with zeros, so the memory is written to and
      // not merely reserved.
      m_Allocs.emplace_back(size_t(numberOfManagedMegabytes) * megabyte);
    } else {
      // Several textures make up the amount, and they stay alive because m_TextureAllocs owns
      // them.
      for (int i = 0; i < numberOf2KTextures; ++i)
        m_TextureAllocs.push_back(std::make_unique<Texture>(textureSize, textureSize));
    }
    Log::Error("Alloc'ed " + TwoDecimals(Megabytes()) + "mb " + Kind());
  }

 private:
  static constexpr int megabyte = 1024 * 1024;
  static constexpr int textureSize = 2048;
  // The size of one texture in whole megabytes. If a Color32 takes four bytes, this is 2048 * 2048
  // * 4 / 1048576 = 16, so three textures are announced as 48 MB.
  static constexpr int textureMegabytes = textureSize * textureSize * sizeof(Color32) / megabyte;

  // Gives the amount of one activation, not the total so far. The label and the log line both use
  // it.
  int Megabytes() const {
    return memoryType == MemoryType::Managed ? numberOfManagedMegabytes
                                             : numberOf2KTextures * textureMegabytes;
  }
  const char* Kind() const { return memoryType == MemoryType::Managed ? "managed memory" : "native memory"; }

  // Nothing in this class takes an element out of these two lists. The memory is given back when
  // the entry itself is destroyed.
  std::vector<std::vector<std::byte>> m_Allocs;
  std::vector<std::unique_ptr<Texture>> m_TextureAllocs;
};
COMPONENT(DebugViewItemAllocateMemory, DebugViewItem) {
  FIELD(memoryType);
  FIELD(numberOf2KTextures);
  FIELD(numberOfManagedMegabytes);
}

// Entries of other editions. Here they only flash.
class DebugViewItemToggleMovieGUI : public DebugViewItem {};
class DebugViewItemToggleSwitchGUI : public DebugViewItem {};
class DebugViewItemToggleXboxGUI : public DebugViewItem {};
class DebugViewItemToggleDebugJoystickButtons : public DebugViewItem {};
class DebugViewItemUnlockDoubleJump : public DebugViewItem {};
COMPONENT(DebugViewItemToggleMovieGUI, DebugViewItem) {}
COMPONENT(DebugViewItemToggleSwitchGUI, DebugViewItem) {}
COMPONENT(DebugViewItemToggleXboxGUI, DebugViewItem) {}
COMPONENT(DebugViewItemToggleDebugJoystickButtons, DebugViewItem) {}
COMPONENT(DebugViewItemUnlockDoubleJump, DebugViewItem) {}

}  // namespace VesperinYsra
