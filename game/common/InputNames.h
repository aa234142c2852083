#pragma once

#include <string_view>

/// The actions of content/input/controls. The level checker holds them against that file.
namespace VesperinYsra::InputNames {

inline constexpr std::string_view horizontal = "Horizontal";
inline constexpr std::string_view vertical = "Vertical";
inline constexpr std::string_view interact = "Interact";
inline constexpr std::string_view jump = "Jump";
inline constexpr std::string_view zuvi = "Zuvi";
inline constexpr std::string_view sprint = "Sprint";
inline constexpr std::string_view walk = "Walk";
inline constexpr std::string_view wingsMode = "WingsMode";
inline constexpr std::string_view wingsToggle = "WingsToggle";
inline constexpr std::string_view instillDistill = "InstillDistill";
inline constexpr std::string_view zuviCursorHorizontal = "ZuviCursorHorizontal";
inline constexpr std::string_view zuviCursorVertical = "ZuviCursorVertical";
inline constexpr std::string_view controllInteract = "ControllInteract";
inline constexpr std::string_view lookVertical = "LookVertical";
inline constexpr std::string_view cameraControlHorizontal = "CameraControlHorizontal";
inline constexpr std::string_view cameraControlVertical = "CameraControlVertical";
inline constexpr std::string_view menu = "Menu";
inline constexpr std::string_view menuUp = "MenuUp";
inline constexpr std::string_view menuDown = "MenuDown";
inline constexpr std::string_view menuLeft = "MenuLeft";
inline constexpr std::string_view menuRight = "MenuRight";
inline constexpr std::string_view exitMenu = "ExitMenu";
inline constexpr std::string_view back = "Return";
inline constexpr std::string_view settings = "Settings";
inline constexpr std::string_view pause = "Pause";
inline constexpr std::string_view resumeGame = "ResumeGame";
inline constexpr std::string_view toggleDiaryTab = "ToggleDiaryTab";
inline constexpr std::string_view debugMenu = "DebugMenu";
inline constexpr std::string_view debugLiftUp = "DebugLiftUp";
inline constexpr std::string_view debugPuppetMode = "DebugPuppetMode";
inline constexpr std::string_view debugCode1 = "DebugCode1";
inline constexpr std::string_view debugCode2 = "DebugCode2";
inline constexpr std::string_view debugCode3 = "DebugCode3";
inline constexpr std::string_view debugCode4 = "DebugCode4";

inline constexpr std::string_view all[] = {horizontal,
                                           vertical,
                                           interact,
                                           jump,
                                           zuvi,
                                           sprint,
                                           walk,
                                           wingsMode,
                                           wingsToggle,
                                           instillDistill,
                                           zuviCursorHorizontal,
                                           zuviCursorVertical,
                                           controllInteract,
                                           lookVertical,
                                           cameraControlHorizontal,
                                           cameraControlVertical,
                                           menu,
                                           menuUp,
                                           menuDown,
                                           menuLeft,
                                           menuRight,
                                           exitMenu,
                                           back,
                                           settings,
                                           pause,
                                           resumeGame,
                                           toggleDiaryTab,
                                           debugMenu,
                                           debugLiftUp,
                                           debugPuppetMode,
                                           debugCode1,
                                           debugCode2,
                                           debugCode3,
                                           debugCode4};

}  // namespace VesperinYsra::InputNames
