/*
 * Holds the season's switch and clock, and hands out rewards. Both live in one State per world:
 * Offer decides whether season requests reach their areas, and SecondsAhead is added to the
 * machine's time, from which the ends of day and week and the world's LocalTime follow. Grant pays
 * a reward and reports it, while Did raises a deed for those who have subscribed to Deeds.
 */
#include "Server/Season/Season.h"

#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/TalvorCorpsData.h"
#include "Features/Season/TalvorModule.h"
#include "Features/Season/TalvorPlatRules.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Prizes.h"

namespace Server::Season {

using namespace Zelk::Protocol::Game;
using namespace TalvorCmd;
using Zelk::Talvor::TalvorModule;

namespace {

struct State {
    Offer Offer = Offer::Offered;
    int64_t SecondsAhead = 0;
};

/// The reply that says "unavailable"; the last stand has none.
std::optional<uint16_t> RefusalOf(const HPackMessage& request)
{
    constexpr std::pair<uint16_t, uint16_t> replies[] = {{ZELK_CTOS_EVENTS, ZELK_STOC_EVENTS},
                                                         {ZELK_CTOS_TASKS, ZELK_STOC_TASKS},
                                                         {ZELK_CTOS_CORPS_TASKS, ZELK_STOC_CORPS_TASKS},
                                                         {ZELK_CTOS_COLLECTION, ZELK_STOC_COLLECTION},
                                                         {ZELK_CTOS_SEASON, ZELK_STOC_SEASON}};
    for (const auto& [asked, reply] : replies)
        if (asked == request.Cmd)
            return reply;
    return std::nullopt;
}

bool TurnsAway(Player& player, const HPackMessage& request)
{
    // The range test needs the season's request numbers to lie between EVENTS and SEASON. Requests
    // outside it, or made while the season is offered, go on to their areas.
    if (request.Cmd < ZELK_CTOS_EVENTS || request.Cmd > ZELK_CTOS_SEASON || IsOn(player.World))
        return false;
    // Only Refused answers, with the request's own Para2; Silent drops the request without a word,
    // though it is turned away just the same.
    if (const auto reply = RefusalOf(request); reply && OfferOf(player.World) == Offer::Refused)
        player.Send({*reply, TalvorResult::Unavailable, request.Para2, 0});
    return true;
}

void OnStageCommand(Player& player, const GmWords& words)
{
    State& state = player.World.More.Get<State>();
    const std::string what = words.Text(0);
    if (what == "ileri")
        state.SecondsAhead += words.Int(1);
    else if (what == "ac" || what == "kapat" || what == "sus")
        state.Offer = what == "ac" ? Offer::Offered : what == "kapat" ? Offer::Refused : Offer::Silent;
    else
        player.Tell(".talvor ac | kapat | sus | ileri SANİYE");
}

/// Its tables are the client's, which reads them when it needs one. In a test it does so beside the server's thread; here there is
/// none yet.
void ReadTables()
{
    using namespace Zelk::Talvor;
    TalvorData::Tasks();
    TalvorData::Login();
    TalvorData::Events();
    TalvorCollectionData::Titles();
    TalvorCollectionData::Frames();
    TalvorCollectionData::Badges();
    TalvorSeasonData::File();
    TalvorCorpsData::File();
    TalvorPlatRules::File();
}

void BeginSeason(GameWorld& world)
{
    ReadTables();
    // Timetables have one clock, wherever this machine stands.
    world.LocalTime = [&world] { return TalvorModule::Wall(Now(world)); };
}

const Area season("Season", {.GmCommands = {{".talvor", OnStageCommand}}, .Begin = BeginSeason, .Drops = TurnsAway});

}

Offer& OfferOf(GameWorld& world) { return world.More.Get<State>().Offer; }

bool IsOn(GameWorld& world) { return OfferOf(world) == Offer::Offered; }

int64_t Now(GameWorld& world) { return Zelk::Base::DateTime::UtcNow().UnixSeconds() + world.More.Get<State>().SecondsAhead; }

// Lies strictly after now: at 22:00 local time the remainder is 79200 and 7200 seconds are added;
// at midnight exactly the remainder is 0 and a full day is added.
int64_t DayEnd(GameWorld& world)
{
    const int64_t now = Now(world);
    return now + DaySeconds - (now + TalvorModule::UtcOffsetMinutes * 60) % DaySeconds;
}

int64_t WeekEnd(GameWorld& world)
{
    const int32_t weekday = int32_t(TalvorModule::Wall(Now(world)).DayOfWeek());
    // Weekday 0 adds nothing, so that week ends tonight; weekday 3 adds (7 - 3) % 7 = 4 days to
    // tonight's midnight.
    return DayEnd(world) + (7 - weekday) % 7 * DaySeconds;
}

void Grant(Player& player, std::string_view source, const Zelk::Talvor::TalvorRewardDef& reward, uint16_t title)
{
    std::vector<TalvorRewardItem> items;
    // Entries with id 0 are skipped. An item that Prizes::Give reports as not given is marked
    // boxed, so the message can only go out after the giving.
    for (const auto& item : reward.items)
        if (item.id != 0)
            items.push_back({item.id, uint16_t(item.count), /*boxed*/ !Prizes::Give(player, item.id, item.count)});
    if (reward.money > 0)
        Bag::Pay(player, reward.money);
    if (reward.exp > 0)
        player.Gain(reward.exp);
    player.Send(TalvorMessages::Reward(source, reward.money, reward.exp, title, items));
}

Zelk::Base::Event<Player&, std::string_view, int32_t>& Deeds()
{
    // Made on the first call, so subscribers at namespace scope in other files can register during
    // start-up, whatever order the files are initialised in.
    static Zelk::Base::Event<Player&, std::string_view, int32_t> deeds;
    return deeds;
}

void Did(Player& player, std::string_view deed)
{
    if (IsOn(player.World))
        Deeds().Raise(player, deed, 1);
}

}
