#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <cstdint>

/// What passes by below the middle of the upper edge, and must never lie on something else there: rare finds, a new level, news, notices.
namespace Zelk::UI::TopCentre {

/// Each gives way to those before it, and all to what a player announces across the zones.
enum class Row : uint8_t { Finds, Level, Refusal, GoodNews, Scene, News, Events, Notices };

/// Where a piece of this height stands that wants to begin at `top`: there, or lower, where nothing else is. Asked in each frame
/// as long as it is shown. Both are counted down from the upper edge of `space`.
float Place(Row row, const Box& space, float top, float height);

/// How wide a piece may be there: on phones the quests stand beside it.
float Room(const Box& space, float wanted);

}
