/*
 * Keeps a character's shortcut bar and serves it to the client. On first entry the bar gets one
 * shortcut; after that a query is answered with the entries as they stand, and an update adds or
 * removes one.
 */
#include "Protocol/Game/World/ShortcutRules.h"
#include "Server/Core/Area.h"

/// The shortcuts of a character outlast its stay.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

/// A new character strikes with the right button.
void OnEntered(Player& player)
{
    constexpr ShortcutEntry strike{.ShortPanel = 111, .Panel = ShortcutPanel::Skill1, .X = 64};
    struct Seeded {
        bool Done = false;
    };
    // Tests and marks in one step, so the strike is given once and does not return after he has
    // removed it.
    if (!std::exchange(player.Who.More.Get<Seeded>().Done, true))
        player.Who.More.Get<ShortcutBar>().Add(strike);
}

void OnQuery(Player& player, const HPackMessage&)
{
    player.SendAll(ShortcutMessages::List(player.Who.More.Get<ShortcutBar>().Entries()));
}

void OnUpdate(Player& player, const HPackMessage& request)
{
    // Changes that can't be parsed, and additions that Validate objects to, are passed over
    // without an answer.
    const auto change = ShortcutMessages::ParseUpdate(request);
    if (change && change->Delete)
        player.Who.More.Get<ShortcutBar>().Remove(change->Entry);
    else if (change && !ShortcutRules::Validate(change->Entry))
        player.Who.More.Get<ShortcutBar>().Add(change->Entry);
}

const Area shortcuts("Shortcuts",
                     {.Requests = {{FmiCmd::FMI_CTOS_QUERY_SHORTCUT, OnQuery}, {FmiCmd::FMI_CTOS_UPDATE_SHORTCUT, OnUpdate}},
                      .Entered = OnEntered});

}

}
