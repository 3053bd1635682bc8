#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkAvatar;
}

/// The next player who is clicked is invited to the team, or asked to be a friend.
namespace Zelk::UI::ZelkPlayerCursor {

enum class Kind : int32_t { None, Team, Friend };
inline Kind Active = Kind::None;

bool BeginTeam();    // false, and the player is told why
bool BeginFriend();
void Arm(Kind kind);
void Cancel();
bool IsWaiting();    // for a player to be chosen, also for a trade

/// Fingers have no right click to call it off: a tap beside all players does, or a window that opens, or ten seconds. The prompt
/// stays until then. This holds for all that waits for a player to be chosen.
void Prompted(uint32_t text);
void Watch();
inline int32_t WorldTaps = 0;

bool Tap(const Ref<ZelkGameClient>& client, const Ref<Game::ZelkAvatar>& other);    // true: the click was for this
void Warn(uint32_t id, const char* rule);                                           // a game text

}
