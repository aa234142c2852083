#pragma once

#include <string>
#include <vector>

#include "game/scripting/EventAction.h"

namespace VesperinYsra {
class PlayingDialogEvent;
}

/// Scripted actions beside the lines of a talk. There is no clock: a chunk starts when the actions that it
/// waits for are done.
namespace VesperinYsra::CutsceneDirector {

template <class Chunk>
class CutsceneTrack : public Component {
 public:
  std::string name;
  std::vector<Ref<Chunk>> timeChunks;
};

template <class Chunk>
class CutsceneTimeChunk : public Component {
 public:
  virtual Ref<CutsceneTrack<Chunk>> Track() const = 0;
  virtual void SetTrack(Ref<CutsceneTrack<Chunk>> newTrack) = 0;
};

template <class Chunk>
class IPlayableCutscene {
 public:
  using TrackOfChunks = typename Chunk::OwningTrack;
  using Tracks = std::vector<Ref<TrackOfChunks>>;

  virtual ~IPlayableCutscene() = default;
  virtual const Tracks& CutsceneTracks() const = 0;
  virtual void AddTrack(Ref<TrackOfChunks> track) = 0;
  virtual void RemoveTrack(Ref<TrackOfChunks> track) = 0;
  virtual void PlayCutscene() = 0;
};

class EventActionTrack;

/// Actions that start together, and a line that waits for them to start.
class EventActionTimeChunk : public CutsceneTimeChunk<EventActionTimeChunk> {
 public:
  using OwningTrack = EventActionTrack;

  struct ActivationConnection {
    bool isCompleted = false;
    Ref<EventActionTimeChunk> activatorTimeChunk;
    Ref<EventActionTimeChunk> targetTimeChunck;  ///< none: the chunk that lists it
    std::vector<Ref<EventAction>> completingEventActions;
    std::vector<Ref<EventAction>> completedEventActions;  ///< counted, not matched

    void GameActionIsDone(GameAction& action);
    void Reset();
  };
  struct DialogueLineActivator {
    Ref<PlayingDialogEvent> dialogueEvent;
    std::string lineID;

    void Activate() const;
  };

  std::string name = "New Chunk";
  Ref<EventActionTrack> track;
  std::vector<Ref<EventAction>> eventActions;
  std::vector<ActivationConnection> incomingConnections;  ///< it starts when all are completed
  DialogueLineActivator dialogueLineActivator;

  Ref<CutsceneTrack<EventActionTimeChunk>> Track() const override;
  void SetTrack(Ref<CutsceneTrack<EventActionTimeChunk>> newTrack) override;
  void Activate();
  void ActivationConnectionCompleted();
  void SetDialogueLineActivation(Ref<PlayingDialogEvent> dialogueEvent, const std::string& lineID);
  /// Once: at its first frame, or when its track plays before that.
  void SubscribeToGameActionDone();

  void OnFirstFrame() override { SubscribeToGameActionDone(); }

 private:
  bool isSubscribed = false;
};

class EventActionTrack : public CutsceneTrack<EventActionTimeChunk> {
 public:
  /// Starts the first chunk, unless that waits for a connection.
  void Play();
  void CancelActions();
};

}  // namespace VesperinYsra::CutsceneDirector
