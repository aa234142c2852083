#pragma once

#include "engine/object/ContentName.h"

namespace VesperinYsra {

inline constexpr const char* movieKind = "film";
/// A film of content/Movies, without folder and ending.
using MovieName = engine::ContentName<&movieKind>;

}  // namespace VesperinYsra
