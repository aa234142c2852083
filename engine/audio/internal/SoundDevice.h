#pragma once

namespace engine {

/// Mixes all that plays. The sound card takes the mix in a thread of its own; where there is none, in plays and for
/// tests that listen, it goes exactly as far as the game's clock.
struct SoundDevice {
  static void Open();  ///< on first use
  static bool IsOpen();
  /// Every frame's sound is exactly that frame's, so that nothing may come late from the background.
  static bool IsExact();
  /// By a sound card or a recorder. Otherwise only the length of a sound matters.
  static bool IsHeard();

  struct Reverb {
    float decaySeconds = 1, volume = 1, damping = 0.5f, delaySeconds = 0.01f;
    bool operator==(const Reverb&) const = default;
  };
  /// What voices send into in this frame to sound like that. One that has been silent for long enough is used
  /// again: making one takes milliseconds, and each is mixed for as long as it exists.
  static unsigned UseReverb(const Reverb& reverb);
  /// A filter that lets so much through, 0 to 1, until the next call.
  static unsigned SendFilter(float level);
};

}  // namespace engine
