// What scenes of other editions put beside a film.

#include <string>

#include "engine/object/TypeTable.h"
#include "game/common/Engine.h"

namespace VesperinYsra {

/// Names a film's sound where that is a file of its own. Here each film carries its sound.
class MovieSoundtrack : public Component {
 public:
  std::string movieSound;  ///< below content/sound
};

COMPONENT(MovieSoundtrack, Component) { FIELD(movieSound); }

/// Marks an image whose film player depends on the platform. This edition has only one player, so there is no other to
/// remove from the object.
class PlatformSpecificMovieGraphic : public Component {};

COMPONENT(PlatformSpecificMovieGraphic, Component) {}

}  // namespace VesperinYsra
