/*
 * Registers the stored fields of three small components and destroys objects that do not belong on
 * the running platform.
 */
#include "game/core/SmallComponents.h"

#include "engine/object/TypeTable.h"
#include "game/core/platforms/GamePlatform.h"

namespace VesperinYsra {

COMPONENT(StartupSelfActiveSetter, Component) { FIELD(startUpState); }

COMPONENT(Line, Component) {
  FIELD(p0);
  FIELD(p1);
}

COMPONENT(MobileOnlyGameobject, Component) { FIELD(destoryIfMobile); }

void MobileOnlyGameobject::OnFirstFrame() {
  // With false, the object goes where the platform is not mobile.
  if (GamePlatform::IsMobilePlatform() == destoryIfMobile) Destroy(Ref<SceneObject>(object));
}

}  // namespace VesperinYsra
