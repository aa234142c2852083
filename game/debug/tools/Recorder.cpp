/*
 * Recording starts with the first frame and runs until "Pause" is pressed in a strip as wide as
 * the screen. The strip then offers a timeline to step or drag through, and "Play" starts a new
 * recording. The flag isRecording decides which of the two is shown.
 */
#include "engine/animation/AnimatorRecording.h"
#include "engine/object/TypeTable.h"
#include "engine/render/Screen.h"
#include "engine/ui/DebugWindow.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Beside an animator: records it, and shows any recorded moment again on a timeline.
class Recorder : public Component {
 public:
  // At 60 frames a second, 500 frames are a little over eight seconds.
  static constexpr size_t FrameCount = 500;

  bool isRecording = false;

  void StartRecord() {
    isRecording = true;
    // The animator has to be on the same object, since it is used untested.
    recording.StartRecording(*GetComponent<Animator>(), FrameCount);
  }
  void StopRecord() {
    isRecording = false;
    recording.StartPlayback();
  }

  void OnFirstFrame() override { StartRecord(); }
  void OnLateFrame() override {
    // Called in playback as well; isRecording does not guard it.
    recording.Record();
    const float top = float(Screen::Height());
    DebugWindow window("Recorder", {{0, top - windowHeight}, {float(Screen::Width()), top}});
    if (!isRecording) {
      ShowTimeline(window);
    } else if (window.Button("Pause")) {
      StopRecord();
    }
  }

 private:
  static constexpr float stepTime = 0.03f;                         // seconds
  static constexpr float timelineMargin = 10, windowHeight = 100;  // pixels

  void ShowTimeline(DebugWindow& window) {
    float time = recording.PlaybackTime();
    if (window.Button("Prev")) time -= stepTime;
    window.SameRow();
    // Leaves at once: the time read above belongs to the old playback and must not be set on the
    // new recording.
    if (window.Button("Play")) return StartRecord();
    window.SameRow();
    if (window.Button("Next")) time += stepTime;
    window.Slider("##time", time, recording.StartTime(), recording.StopTime(),
                  float(Screen::Width()) - timelineMargin);
    recording.SetPlaybackTime(time);
  }

  AnimatorRecording recording;
};

COMPONENT(Recorder, Component) {
  OPERATION(StartRecord);
  OPERATION(StopRecord);
  STATE(isRecording);
}

}  // namespace VesperinYsra
