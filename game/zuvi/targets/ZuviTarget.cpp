/*
 * Connects finished Zuvi transfers to switching a target on or off, with a variant that drives a
 * grid platform. Content rules report scene objects that lack the references these targets need.
 */
#include "game/zuvi/targets/ZuviTarget.h"

#include "engine/object/TypeTable.h"
#include "engine/scene/ContentCheck.h"
#include "game/scripting/EventAction.h"
#include "game/world/grid/GridPlatform.h"

namespace VesperinYsra::Animavision {

COMPONENT(ZuviTarget, Component) {
  FIELD(transferTime);
  FIELD(transferPoint);
  FIELD(state);
  FIELD(area);
  OPERATION(Activate);
  OPERATION(Deactivate);
}

COMPONENT(ZuviTargetPlatform, ZuviTarget) { FIELD(platform); }

COMPONENT(ZuviTargetTrigger, ZuviTarget) {
  FIELD(onTransferComplete);
  FIELD(onInstill);
  FIELD(onDistill);
}

static const ContentRule<ZuviTarget> hasTransferPoint([](const ZuviTarget& self, ContentReport& report) {
  if (!self.transferPoint) report.Add("it needs a transferPoint");
});

static const ContentRule<ZuviTargetPlatform> movesAPlatform([](const ZuviTargetPlatform&,
                                                               ContentReport& report) {
  // Activate and Deactivate both go straight to the platform, so it has to be assigned.
  report.Need("platform");
});

void ZuviTarget::TransferCompleted(Zuvi&) {
  // Only DistillableWindUp switches the target off; every other state switches it on.
  state == Zuvi::ZuviTargetState::DistillableWindUp ? Deactivate() : Activate();
}

void ZuviTargetPlatform::Activate() {
  Log::Info("Create tether", this);
  platform->Activate(transform);
}

void ZuviTargetPlatform::Deactivate() { platform->Deactivate(); }

}  // namespace VesperinYsra::Animavision
