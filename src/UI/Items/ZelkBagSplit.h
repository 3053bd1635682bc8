#pragma once

namespace Zelk::UI::ZelkBagSplit {

/// The next click divides a pile of the bag. Not built yet.
inline bool Active = false;

}
