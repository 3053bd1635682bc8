#pragma once

#include <optional>

/// Which interface stands around the world: the legacy one, or the one that is built over it.
namespace Zelk::UI::HudLook {

bool Legacy();    // somebody wants the legacy one, or its log-in screens

inline std::optional<bool> LegacyWanted;    // by the command line; none: the next one who asks decides
inline bool J72Eski = false;                // for comparisons: monsters that are friends have enemies' colours

}
