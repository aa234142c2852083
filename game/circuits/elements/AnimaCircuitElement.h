#pragma once

#include <vector>

#include "game/circuits/elements/AnimaCircuitElementPort.h"
#include "game/scripting/GameAction.h"

namespace VesperinYsra {

class CircuitManager;
class Zuvi;

/// A part of an anima circuit. It is fed when a way leads from it, against the flow and through nothing that
/// is blocked, to a port that is a source and has power.
class AnimaCircuitElement : public GameAction {
 public:
  using Port = AnimaCircuitElementPort;

  std::vector<Ref<Port>> ports;        ///< in the order in which they are brought up to date
  Ref<CircuitManager> circuitManager;  ///< none until that ran
  bool highlightDepth = false;         ///< the preview of a turned diverter ends after `searchDepth` elements
  int searchDepth = 0;

  virtual bool Powered() const = 0;
  bool EverCompletes() const override { return false; }
  /// Switches each port as the circuit wants it now.
  virtual void UpdatePorts(bool forceUpdateActions);
  /// Through its manager, once that ran: its first pass catches up.
  void UpdateCircuit();

  bool IsConnectedToPowerSource() const;
  /// Itself and everything that could feed it.
  std::vector<const AnimaCircuitElement*> GetPowerChainElements(bool useDepth) const;
  std::vector<const AnimaCircuitElement*> GetPowerConnectedElements() const;
  /// Adds what would carry power, and empties the pipes of the rest.
  void GetPortsToHighlight(std::vector<Ref<Port>>& highlighted) const;

  void OnFirstFrame() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void GraphSearch(std::vector<const AnimaCircuitElement*>& visited, int depthLeft) const;
  void StopFlicker(Zuvi& zuvi);
};

}  // namespace VesperinYsra
