/*
 * Holds one list of pairs, an identifier and a text, and expands it twice: first into a
 * string_view constant for each pair, then into the array `all`, which names those constants in
 * list order. A new row therefore gives both the constant and its place in the array. The text is
 * what gets looked up in the configuration and has to match it, while the identifier matters only
 * to code; the two may differ, as in back and "Return".
 */
#pragma once

#include <string_view>

/// The actions of content/input/controls, by the names that the code uses.
#define INPUT_ACTIONS(ACTION)                                \
  ACTION(horizontal, "Horizontal")                           \
  ACTION(vertical, "Vertical")                               \
  ACTION(interact, "Interact")                               \
  ACTION(jump, "Jump")                                       \
  ACTION(zuvi, "Zuvi")                                       \
  ACTION(sprint, "Sprint")                                   \
  ACTION(walk, "Walk")                                       \
  ACTION(wingsMode, "WingsMode")                             \
  ACTION(wingsToggle, "WingsToggle")                         \
  ACTION(instillDistill, "InstillDistill")                   \
  ACTION(zuviCursorHorizontal, "ZuviCursorHorizontal")       \
  ACTION(zuviCursorVertical, "ZuviCursorVertical")           \
  ACTION(controllInteract, "ControllInteract")               \
  ACTION(lookVertical, "LookVertical")                       \
  ACTION(cameraControlHorizontal, "CameraControlHorizontal") \
  ACTION(cameraControlVertical, "CameraControlVertical")     \
  ACTION(menu, "Menu")                                       \
  ACTION(menuUp, "MenuUp")                                   \
  ACTION(menuDown, "MenuDown")                               \
  ACTION(menuLeft, "MenuLeft")                               \
  ACTION(menuRight, "MenuRight")                             \
  ACTION(exitMenu, "ExitMenu")                               \
  ACTION(back, "Return")                                     \
  ACTION(settings, "Settings")                               \
  ACTION(pause, "Pause")                                     \
  ACTION(resumeGame, "ResumeGame")                           \
  ACTION(toggleDiaryTab, "ToggleDiaryTab")                   \
  ACTION(debugMenu, "DebugMenu")                             \
  ACTION(debugLiftUp, "DebugLiftUp")                         \
  ACTION(debugPuppetMode, "DebugPuppetMode")                 \
  ACTION(debugCode1, "DebugCode1")                           \
  ACTION(debugCode2, "DebugCode2")                           \
  ACTION(debugCode3, "DebugCode3")                           \
  ACTION(debugCode4, "DebugCode4")

namespace VesperinYsra::InputNames {

// The row for jump becomes: inline constexpr std::string_view jump = "Jump"; and inline lets many
// source files include the header and still share one constant. The semicolon belongs to the
// macro's body because the rows have nothing between them.
#define ACTION(name, text) inline constexpr std::string_view name = text;
// This expansion has to come before the array, which refers to the constants by name. ACTION is
// undefined after it so that the second expansion can give it another body.
INPUT_ACTIONS(ACTION)
#undef ACTION

/// The level checker holds these against the file.
#define ACTION(name, text) name,
inline constexpr std::string_view all[] = {INPUT_ACTIONS(ACTION)};
#undef ACTION
#undef INPUT_ACTIONS

}  // namespace VesperinYsra::InputNames
