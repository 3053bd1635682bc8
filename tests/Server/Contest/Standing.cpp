/*
 * Keeps a record of points and title on each character, and changes the points through small
 * helpers that store a value and send it out in one go. Client requests, GM commands and the
 * herald's choices come in through the Area at the end and lead to these helpers. Both shops share
 * Sell, which works on whichever balance it is given by reference. On entering, a player is sent
 * his repute and renown, while prestige and master contribution go into his spawn description.
 */
#include "Base/Format.h"
#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/PrestigeLevelTable.h"
#include "Protocol/Game/Contest/ReputeMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Contest/Contests.h"
#include "Server/Items/Bag.h"
#include "Server/Quests/Circle.h"
#include "Server/Season/Season.h"

// Reputation points, prestige and renown, and the shops for reputation and master contribution.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;
using namespace Zelk::GameData::Tables;

namespace {

constexpr uint16_t MasterPanel = 84;
constexpr uint32_t FirstMedal = 660400, LastMedal = 660402, MedalCosts = 200;

struct Standing {
    uint32_t Repute = 0;
    double Prestige = 0;
    int32_t Renown = 0;
    std::string Title;
};

Standing& StandingOf(const Player& player) { return player.Who.More.Get<Standing>(); }

void ChangeRepute(Player& player, uint16_t how, uint32_t amount)
{
    uint32_t& total = StandingOf(player).Repute;
    // Any other value of how subtracts. The total is unsigned and has no floor here, so the caller
    // first makes sure that it covers the amount, as Practise does.
    total = how == ReputeChange::Set ? amount : how == ReputeChange::Add ? total + amount : total - amount;
    player.Send(ReputeMessages::Changed(how, amount, total));
}

void SetPrestige(Player& player, double value)
{
    PropBlock block{.Crid = player.Crid, .SceneRaw = player.SceneId().Raw};
    // The assignment inside the call stores the full double, and the cast sends only its whole
    // part: 900.7 is kept, 900 is sent.
    player.World.ToAll(
        player, CombatMessages::UpdateObj({ReputeMessages::PrestigeProp(block, int32_t(StandingOf(player).Prestige = value))}));
}

void Sell(Player& player, uint32_t id, const char* table, uint32_t& points, SPackMessage (*result)(uint16_t, uint32_t, uint32_t))
{
    enum : uint16_t { BagIsFull = 1, TooFewPoints = 2 };
    const auto offer = OfferOf(player, table, id);
    // An id without an offer gets no reply at all.
    if (!offer)
        return;
    if (uint32_t(offer->Price) > points)
        return player.Send(result(TooFewPoints, 0, 0));
    if (!Bag::GiveAll(player, uint32_t(offer->Item), 1))
        return player.Send(result(BagIsFull, 0, 0));
    // Points go only after the item is in the bag, so a full bag costs nothing. With 1000 points
    // and a price of 300 the reply carries 300 and the 700 that remain, already written to the
    // caller's balance.
    player.Send(result(ReputeMessages::Exchanged, uint32_t(offer->Price), points -= uint32_t(offer->Price)));
}

/// The lowest medal in the bag becomes the next one.
uint16_t Practise(Player& player)
{
    enum : uint16_t { Practised = 2, IsHighest = 3, NoMedal = 4, TooFewPoints = 5 };
    // Relies on the medal ids being consecutive: 660400 becomes 660401, and 660401 becomes 660402.
    // The last is left out because nothing follows it.
    for (uint32_t medal = FirstMedal; medal < LastMedal; medal++) {
        if (Bag::Count(player.Who, medal) == 0)
            continue;
        // Ends the search at the first medal found; a higher one would cost the same.
        if (StandingOf(player).Repute < MedalCosts)
            return TooFewPoints;
        ChangeRepute(player, ReputeChange::Sub, MedalCosts);
        Bag::Take(player, medal, 1);
        Bag::Give(player, medal + 1, 1);
        return Practised;
    }
    // Reached only when the bag holds none of the lower medals.
    return Bag::Count(player.Who, LastMedal) ? IsHighest : NoMedal;
}

void OnRepute(Player& player, const HPackMessage& request)
{
    if (const auto [op, id] = ReputeMessages::ParseOperate(request); op == ReputeOp::Exchange)
        Sell(player, id, ExchangeTable::ReputeFile, StandingOf(player).Repute, ReputeMessages::ExchangeResultMsg);
    else if (op == ReputeOp::PractiseMedal)
        player.Send(ReputeMessages::PractiseResult(Practise(player)));
}

void OnMaster(Player& player, const HPackMessage& request)
{
    // The operation in the request is not looked at: each one counts as a purchase. Contribution
    // yields a reference, so Sell deducts straight from what Circle keeps.
    Sell(player, ReputeMessages::ParseOperate(request).Id, ExchangeTable::MasterFile, Circle::Contribution(player.Who),
         ReputeMessages::MasterExchangeResult);
}

void OnTitle(Player& player, const HPackMessage& request)
{
    // A request with another Para1, or a title that doesn't parse, changes nothing and gets no
    // answer.
    if (const auto title = request.Para1 == ReputeMessages::UserTitleOp ? ReputeMessages::ParseUserTitle(request) : std::nullopt)
        player.Send(ReputeMessages::UserTitleSet(StandingOf(player).Title = *title));
}

void OpenMasterShop(Player& player) { player.Send({FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, MasterPanel, NoPara, NoPara}); }

/// Something of everything, so that there is something to spend.
void Reward(Player& player)
{
    // Each call adds on top of what is there, whether it comes from the herald or from the command
    // word "odul".
    ChangeRepute(player, ReputeChange::Add, 500);
    SetPrestige(player, StandingOf(player).Prestige + 900);
    SetRenown(player, Renown(player) + 750);
    GainHonour(player, 2000);
    Circle::Contribute(player, 300);
}

void OnStandingCommand(Player& player, const GmWords& words)
{
    Standing& own = StandingOf(player);
    const std::string what = words.Text(0);
    // Negative numbers become 0 before the cast, which would otherwise turn -5 into more than four
    // billion.
    if (what == "set" || what == "add")
        ChangeRepute(player, what == "set" ? ReputeChange::Set : ReputeChange::Add, uint32_t(std::max(words.Int(1), 0)));
    else if (what == "prestige")
        SetPrestige(player, words.Float(1));
    else if (what == "reputation")
        SetRenown(player, words.Int(1));
    else if (what == "temizle")
        own.Title.clear();
    else if (what == "odul")
        Reward(player);
    else if (what == "usta")
        OpenMasterShop(player);
    // Sent after every command, so an unknown word or none simply shows the standing. As own is a
    // reference, the values are those after the change.
    player.Tell(Zelk::Base::Format("itibar 声望={0} 威望={1:0.#} (sv {2}) 声誉={3} 师门={4} unvan={5}{6}", own.Repute,
                                   own.Prestige, PrestigeLevelTable::Default.LevelOf(int32_t(own.Prestige)), own.Renown,
                                   Circle::Contribution(player.Who), own.Title.empty() ? "-" : own.Title,
                                   what == "set" ? " (change repute ok)" : ""));
}

void OnGmRepute(Player& player, const GmWords& words)
{
    // The fallback of -1 makes a missing number fail like a negative one, while 0 is a valid
    // value.
    const int32_t value = words.Int(0, -1);
    if (value >= 0)
        ChangeRepute(player, ReputeChange::Set, uint32_t(value));
    player.Tell(value >= 0 ? "change repute ok" : "change repute fail");
}

void DescribeStanding(const Player& player, PlayerSpawn& spawn)
{
    // Prestige can be set below zero by command, but Cachet is unsigned, so others are shown 0
    // then.
    spawn.Cachet = uint32_t(std::max(StandingOf(player).Prestige, 0.0));
    spawn.MasterVal = Circle::Contribution(player.Who);
}

const Area standing("Standing",
                    {.Requests = {{FmiCmd::FMI_CTOS_ER_REPUTE_OPERATE, OnRepute},
                                  {FmiCmd::FMI_CTOS_ER_MASTERVAL_OPERATE, OnMaster},
                                  {FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO, OnTitle}},
                     .GmCommands = {{".itibar", OnStandingCommand}, {".repute", OnGmRepute}},
                     .Choices = {{Herald, Asks::MasterShop, Chosen<OpenMasterShop>}, {Herald, Asks::Reward, Chosen<Reward>}},
                     .Entered =
                         [](Player& player) {
                             player.Send(ReputeMessages::Value(StandingOf(player).Repute));
                             player.Send(ReputeMessages::ReputationNum(Renown(player)));
                         },
                     .Describe = DescribeStanding});

}

// Writing through this reference changes the value without telling the client; SetRenown does
// both.
int32_t& Contests::Renown(Player& player) { return StandingOf(player).Renown; }
void Contests::SetRenown(Player& player, int32_t value) { player.Send(ReputeMessages::ReputationNum(Renown(player) = value)); }

}
