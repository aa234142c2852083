#pragma once

namespace VesperinYsra {

/// Which way the player wants to turn the pages of the diary or a document: -1, 0 or 1.
class PageTurning {
 public:
  /// Who opens it while she runs has not asked for another page: what is held now counts once it was let go.
  void Begin(float deadZone);
  /// Only a gamepad has the dead zone.
  int Direction(float deadZone);

 private:
  int heldBefore = 0;
};

}  // namespace VesperinYsra
