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

bool Tap(const Ref<ZelkGameClient>& client, const Ref<Game::ZelkAvatar>& other);    // true: the click was for this
void Warn(uint32_t id, const char* rule);                                           // a game text

}
