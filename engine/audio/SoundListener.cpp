/*
 * Keeps the enabled listeners in the order of enabling, so that when the newest is disabled the
 * one before it counts again.
 */
#include "engine/audio/SoundListener.h"

#include <vector>

#include "engine/object/TypeTable.h"

namespace engine {

COMPONENT(SoundListener, Component) {}

static std::vector<SoundListener*> listeners;

Ref<SoundListener> SoundListener::Current() { return listeners.empty() ? nullptr : listeners.back(); }
void SoundListener::OnEnabled() { listeners.push_back(this); }
void SoundListener::OnDisabled() { std::erase(listeners, this); }

}  // namespace engine
