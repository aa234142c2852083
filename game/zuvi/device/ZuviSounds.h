/*
 * Keeps the event names in one place, as constants that the including files share.
 */
#pragma once

/// The sound events that the Zuvi posts on the player.
namespace VesperinYsra::ZuviSounds {

inline constexpr const char* enter = "Play_Enter_Anima_Vision";
inline constexpr const char* exit = "Play_Exit_Anima_Vision";
inline constexpr const char* cursorLoop = "Play_UI_Anima_Cursor_Loop";
inline constexpr const char* touchEdge = "Play_UI_Anima_Cursor_TouchEdge";
inline constexpr const char* hover = "Play_Anima_HoverOver";
inline constexpr const char* hoverLoop = "Play_Anima_HoverOver_Selected";
inline constexpr const char* select = "Play_Anima_Select";
// This loop has its own stop event, whereas hoverLoop is stopped through its play name.
inline constexpr const char* startControlLoop = "Play_UI_Anima_Concentration_Loop";
inline constexpr const char* stopControlLoop = "Stop_UI_Anima_Concentration_Loop";

}  // namespace VesperinYsra::ZuviSounds
