#pragma once

#include <string>
#include <string_view>
#include <utility>

namespace engine {

/// A text field that names something of the content. To code it is a plain text; the level checker holds it
/// against all names of its kind (engine/scene/ContentNames.h). An empty one names nothing.
template <const char* const* kindOfName>
struct ContentName : std::string {
  static constexpr const char* kind = *kindOfName;

  using std::string::string;
  ContentName() = default;
  ContentName(std::string name) : std::string(std::move(name)) {}
};

/// As messages call them.
namespace nameKinds {
inline constexpr const char *scene = "scene", *text = "text", *soundEvent = "sound event",
                            *soundName = "sound parameter, switch, state or reverb",
                            *soundBank = "sound bank", *inputAction = "input action",
                            *animatorState = "animator state", *animatorParameter = "animator parameter";
}

using SceneName = ContentName<&nameKinds::scene>;
using TextId = ContentName<&nameKinds::text>;
using SoundEventName = ContentName<&nameKinds::soundEvent>;
using SoundName = ContentName<&nameKinds::soundName>;  ///< also a value of a switch or state
using SoundBankName = ContentName<&nameKinds::soundBank>;
using InputActionName = ContentName<&nameKinds::inputAction>;
/// Of the animator that a field of the same component refers to; without one, of any animator.
using AnimatorStateName = ContentName<&nameKinds::animatorState>;
using AnimatorParameterName = ContentName<&nameKinds::animatorParameter>;

}  // namespace engine
