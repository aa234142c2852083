#pragma once

#include <cstdio>
#include <string>

namespace VesperinYsra {

// How values are written in the debug menu and its counters.

inline std::string TrueOrFalse(bool value) { return value ? "True" : "False"; }
inline std::string OnOrOff(bool value) { return value ? "ON" : "OFF"; }

inline std::string Printed(const char* format, double value) {
  char text[64];
  std::snprintf(text, sizeof(text), format, value);
  return text;
}
inline std::string ShortNumber(double value) { return Printed("%g", value); }
inline std::string TwoDecimals(double value) { return Printed("%.2f", value); }

}  // namespace VesperinYsra
