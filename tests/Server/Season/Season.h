#pragma once

#include "Base/Event.h"
#include "Features/Season/TalvorData.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "Server/Core/Area.h"

/// What the features of the season share. Each is an Area of its own, and is asked only while the season is offered.
namespace Server::Season {

enum class Offer {
    Offered,
    Refused,    // each feature answers that it is unavailable
    Silent,     // a server that has never heard of it
};
Offer& OfferOf(GameWorld& world);    // ".talvor ac", "kapat", "sus"; a test sets it before the player enters
bool IsOn(GameWorld& world);         // nothing of the season is pushed unless it is

// The season's clock: the machine's, and what ".talvor ileri SECONDS" has added. Days end at midnight of UTC+3, weeks on Sunday.
constexpr int64_t DaySeconds = 24 * 3600;
int64_t Now(GameWorld& world);
int64_t DayEnd(GameWorld& world);
int64_t WeekEnd(GameWorld& world);

/// Hands a reward over and says so.
void Grant(Player& player, std::string_view source, const Zelk::Talvor::TalvorRewardDef& reward, uint16_t title = 0);

/// Somebody has done what tasks, goals and the card count, by its name in the tables ("BgWin"), so many times.
Zelk::Base::Event<Player&, std::string_view, int32_t>& Deeds();
void Did(Player& player, std::string_view deed);    // once; only counted while the season is on

}
