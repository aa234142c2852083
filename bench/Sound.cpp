#include "engine/audio/Sound.h"
#include "bench/Bench.h"
#include "engine/audio/SoundRecorder.h"
#include "engine/time/FrameLoop.h"

using namespace engine;

// A lively moment: the music with its three moods, wind, water, five machines in a hall, and steps. Mixing is
// measured with it, though a sound card's own thread does that when the game is played.
BENCH(sound) {
  SoundRecorder::Start();
  SceneObject& world = SceneObject::Create("World");
  for (const char* event : {"Music_start_ALL", "Play_Wind_Loop", "Play_Water_Loop"})
    Sound::Post(event, &world);
  std::vector<SceneObject*> machines;
  for (int i = 0; i < 5; ++i) {
    machines.push_back(&SceneObject::Create("Machine"));
    Sound::ReverbSend hall{"Hall", 0.5f};
    Sound::SetReverbSends(machines.back(), {&hall, 1});
    Sound::Post("Play_Anima_Hum_Loop", machines.back());
  }
  int frame = 0;
  const double seconds = MedianSeconds(600, [&] {
    if (++frame % 20 == 0) Sound::Post("Play_Step", &world);
    for (SceneObject* machine : machines)
      Sound::SetParameter("rtpc_scene_object_volume", float(frame % 100), machine);
    FrameLoop::Run(1.0 / 60);
  });
  Require(Sound::IsPlaying("Music_start_ALL", &world), "the music plays on");
  Require(SoundRecorder::Heard().Loudness(1, 5) > 0.01f, "something is heard");
  Print({.name = "sound", .value = seconds * 1e3, .unit = "ms", .atMost = 0.3});
}
