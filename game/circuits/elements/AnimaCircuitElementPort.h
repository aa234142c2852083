#pragma once

#include <vector>

#include "game/common/Engine.h"

namespace VesperinYsra {

class AnimaCircuitElement;
class GameAction;
class SpriteAnimaFlickerPipe;

/// A connection of a circuit element, on a child of it. Each port knows the one at the other end of its wire
/// and that one's element; a level enters the port at one end, the rest follows. The sprites of the wire lie
/// below the port.
class AnimaCircuitElementPort : public Component {
 public:
  using PortPowerEvent = Event<AnimaCircuitElementPort&>;
  enum class CircuitElementPortType { Input = 0, Output = 1, Connector = 2, Unused = 3 };
  enum class PortPosition { Port1 = 1, Port2 = 2, Port3 = 3, Port4 = 4 };  ///< left, top, right, down

  PortPowerEvent PoweredOn, PoweredOff;

  bool isPowerSource = false;
  bool powered = false;
  bool blocked = false;  ///< nothing goes through it
  CircuitElementPortType portType = CircuitElementPortType::Input;
  PortPosition portPosition = PortPosition::Port1;
  Ref<AnimaCircuitElement> connectedElement;
  Ref<AnimaCircuitElementPort> connectedPort;
  PortPosition connectedPortPosition = PortPosition::Port1;

  Ref<GameAction> actionsOnPowerOn, actionsOnPowerOff;
  std::vector<Ref<GameAction>> extraActionsOnPowerOn, extraActionsOnPowerOff;
  std::vector<Ref<SceneObject>> enableObjectsOnPowerOn, disableObjectsOnPowerOn;
  std::vector<Ref<SceneObject>> enableObjectsOnPowerOff, disableObjectsOnPowerOff;
  std::vector<Ref<SpriteAnimaFlickerPipe>> pipes;

  /// Answer whether `powered` changed. Objects and actions follow a change, or each call that is forced.
  bool PowerOn(bool forceUpdateActions);
  bool PowerOff(bool forceUpdateActions);
  /// Also in the middle of a change, whose actions may save the game.
  bool PoweredToSave() const { return switchingOn || (powered && !switchingOff); }
  /// Feeds its circuit from now on, and updates that.
  void BecomePowerSource();
  /// Only the look of the wire.
  void TurnAnimaPipesOn() { FillPipes(1); }
  void TurnAnimaPipesOff() { FillPipes(0); }
  void StopFlicker();
  Ref<AnimaCircuitElement> ParentElement() const;

  void OnCreated() override;

 private:
  bool Switch(bool on, bool forceUpdateActions);
  void RunFollowers(bool on);
  void SwitchObjects(bool on);
  void RunActions(bool on);
  void HideFollowersOfPower();
  void FillPipes(float amount);
  void FindAnimaPipes();
  /// The other end still feeds the wire.
  bool PartnerFeedsWire() const;

  bool switchingOn = false, switchingOff = false;
};

}  // namespace VesperinYsra
