/*
 * Declares the fields of both particle property records from one list, which fits both because
 * they are the same template with another type of target.
 */
#include "game/rendering/effects/ParticleAnimationProperty.h"

#include "engine/object/TypeTable.h"

namespace VesperinYsra {

#define PARTICLE_PROPERTY(Property) \
  RECORD(Property) {                \
    FIELD(enabled);                 \
    FIELD(instant);                 \
    FIELD(useSmoothing);            \
    FIELD(smoothingCurve);          \
    FIELD(lerpTime);                \
    FIELD(target);                  \
  }

PARTICLE_PROPERTY(ParticleColorProperty)
PARTICLE_PROPERTY(ParticleFloatProperty)

}  // namespace VesperinYsra
