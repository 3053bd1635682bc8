/*
 * Runs the season card: the XP that a player earns, the tiers it opens and the rewards he claims
 * on a free and a paid path. Deeds pass through AddXp, which applies the daily cap, into Earn,
 * which raises the card and tells the client. The season is one Running record in the world; Start
 * replaces it, Finish ends it, and Watch calls both as time goes by.
 */
#include "Server/Season/Card.h"

#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/TalvorSeasonRules.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Server/Character/Titles.h"
#include "Server/Core/Player.h"

namespace Server::Season {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Talvor;
using Zelk::Base::Format;
namespace Messages = TalvorSeasonMessages;
namespace Result = TalvorSeasonResult;

namespace {

// The claimed fields hold one bit for each tier, with tier 1 in bit 0, so there is room for 64
// tiers.
struct Card {
    uint32_t Xp = 0, TodayXp = 0;
    int64_t TodayEnds = 0;
    uint64_t FreeClaimed = 0, PlatClaimed = 0;
};

const TalvorCardDef& Table() { return TalvorSeasonData::File().card; }
// Rounds down and stops at the last tier: at 1000 XP per tier, 2999 XP are tier 2. A table value
// of 0 counts as 1, to avoid a division by zero.
uint8_t TierOf(const Card& card)
{
    return uint8_t(std::min(int64_t(card.Xp) / std::max(1, Table().xpPerTier), int64_t(Table().tiers)));
}

Card& CardOf(Player& player)
{
    Card& card = ThisSeason<Card>(player.World, player.Who.More);
    if (std::exchange(card.TodayEnds, DayEnd(player.World)) != card.TodayEnds)
        card.TodayXp = 0;
    return card;
}

TalvorSeasonInfo InfoOf(Player& player)
{
    const Running& season = RunningOf(player.World);
    const Card& card = CardOf(player);
    TalvorSeasonInfo info{.SeasonId = season.Id,
                          .State = season.State,
                          .Test = season.IsTest(),
                          .StartUnix = season.Start,
                          .EndUnix = season.End,
                          .ClaimUntilUnix = season.ClaimUntil,
                          .Tiers = uint8_t(Table().tiers),
                          .XpPerTier = uint32_t(Table().xpPerTier),
                          .Xp = card.Xp,
                          .TodayXp = card.TodayXp,
                          .DailyCap = uint32_t(Table().dailyXpCap),
                          .Tier = TierOf(card),
                          .FreeClaimed = card.FreeClaimed,
                          .PlatClaimed = card.PlatClaimed,
                          .Plat = PassOf(player).Has};
    for (const TalvorCardRewardDef& row : Table().rewards)
        info.Rewards.push_back(
            {uint8_t(row.tier), row.path == "plat" ? TalvorCardPath::Plat : TalvorCardPath::Free, row.showcase});
    return info;
}

// Looks at neither the daily cap nor whether the season is open; AddXp does. The tier is taken
// before and after, so the message shows whether one was crossed.
void Earn(Player& player, uint32_t xp)
{
    Card& card = CardOf(player);
    const uint8_t before = TierOf(card);
    card.Xp += xp;
    if (xp > 0 && IsOn(player.World))
        player.Send(Messages::Progress(TalvorSeasonProgressKind::Xp, before, TierOf(card), card.Xp));
}

uint16_t Claim(Player& player, Messages::ClaimRequest asked)
{
    const TalvorSeasonInfo info = InfoOf(player);
    const bool paid = asked.Path == TalvorCardPath::Plat;
    // Only Claimable gets past the switch, and the shift and the row below rest on that, as they
    // check nothing themselves. The right to the paid path comes from CardPlat, not from the Has
    // that InfoOf reports.
    switch (TalvorSeasonRules::TierState(&info, asked.Tier, Now(player.World), asked.Path, PassOf(player).CardPlat)) {
    case TalvorCardTierState::None: return Result::NoReward;
    case TalvorCardTierState::Locked: return Result::NotReached;
    case TalvorCardTierState::Claimed: return Result::AlreadyClaimed;
    case TalvorCardTierState::Expired: return Result::ClaimOver;
    case TalvorCardTierState::PlatLocked: return Result::NoPlat;
    case TalvorCardTierState::Claimable: break;
    }
    (paid ? CardOf(player).PlatClaimed : CardOf(player).FreeClaimed) |= uint64_t(1) << (asked.Tier - 1);
    const auto row = TalvorSeasonData::Reward(asked.Tier, paid ? "plat" : "free", info.SeasonId);
    Grant(player, Format("kart:{0}:{1}:{2}:{3}", player.Who.GlobalId, info.SeasonId, asked.Path, asked.Tier), row->reward,
          uint16_t(row->title));
    Titles::Give(player, row->title);
    GiveLook(player, TalvorLookKind::Frame, row->frame);
    GiveLook(player, TalvorLookKind::Badge, row->badge);
    return Result::Ok;
}

void OnRequest(Player& player, const HPackMessage& request)
{
    const uint16_t req = request.Para2;
    if (request.Para1 == TalvorSeasonOp::Info) {
        player.Send(Messages::Info(Result::Ok, req, 0, InfoOf(player)));
    } else if (request.Para1 == TalvorSeasonOp::Plat) {
        SendPass(player, req);
    } else if (const auto place = Messages::ClaimArg(request); place && request.Para1 == TalvorSeasonOp::Claim) {
        // Claimed before InfoOf is called for the answer, which thus carries the new bit. Path and
        // tier share one number: path 1 and tier 5 give 1 << 8 | 5 = 261.
        const uint16_t result = Claim(player, *place);
        player.Send(Messages::Info(result, req, uint16_t(place->Path << 8 | place->Tier), InfoOf(player)));
    } else if (const auto page = Messages::RankingArg(request); page && request.Para1 == TalvorSeasonOp::Ranking) {
        SendRanking(player, req, *page);
    }
}

// ---- The turn of the seasons

void TellState(GameWorld& world)
{
    if (IsOn(world))
        for (Player* const player : world.Players())
            player->Send(Messages::Progress(TalvorSeasonProgressKind::State, RunningOf(world).State, RunningOf(world).Id, 0));
}

void Start(GameWorld& world, uint16_t id, int64_t at)
{
    Running& season = world.More.Get<Running>();
    const int64_t end = at + TalvorSeasonData::File().lengthDays * DaySeconds;
    // Serial rises even if the id stays the same, which tells two runs of one season apart.
    // TellState reads this record, so it comes after.
    season = {id, TalvorSeasonState::Open, at, end, end + TalvorSeasonData::File().claimDays * DaySeconds, season.Serial + 1};
    TellState(world);
    if (IsOn(world))
        for (Player* const player : world.Players()) {
            SendPass(*player);
            ShowLook(*player);
        }
}

void StartFirst(GameWorld& world)
{
    // The start lies twelve days before the end of this day, which makes today the season's
    // twelfth day.
    constexpr int64_t DaysGone = 12;
    Start(world, 1, DayEnd(world) - DaysGone * DaySeconds);
}

void Finish(GameWorld& world)
{
    Running& season = world.More.Get<Running>();
    // Watch calls this at each pass once End is reached. Only the first call gets through, or the
    // end rewards would be given again and again.
    if (std::exchange(season.State, TalvorSeasonState::Ended) == TalvorSeasonState::Ended)
        return;
    season.End = std::min(season.End, Now(world));
    season.ClaimUntil = season.End + TalvorSeasonData::File().claimDays * DaySeconds;
    TellState(world);
    if (IsOn(world))
        for (Player* const player : world.Players())
            GiveEndRewards(*player);
}

void Watch(GameWorld& world)
{
    // A reference to the live record, so the second test already sees the ClaimUntil that Finish
    // has set. Finish comes first, because Start replaces the season whose end rewards it gives.
    const Running& season = RunningOf(world);
    if (Now(world) >= season.End)
        Finish(world);
    if (Now(world) >= season.ClaimUntil)
        Start(world, season.IsTest() ? 1 : uint16_t(season.Id + 1), Now(world));
    world.After(1, [&world] { Watch(world); });
}

void OnSeasonCommand(Player& player, const GmWords& words)
{
    GameWorld& world = player.World;
    const std::string what = words.Text(0);
    if (what == "sifirla")
        StartFirst(world);
    else if (what == "basla")
        Start(world, uint16_t(words.Int(1, 1)), Now(world));
    else if (what == "bitir")
        Finish(world);
    else if (what == "siralama")
        player.Tell("Sunucu: sezon sıralaması güncel");    // the lists are worked out whenever somebody asks
    else if (const Running& season = RunningOf(world); what == "durum")
        player.Tell(Format("Sunucu: sezon {0}, durum {1}, bitişe {2} sn, kart {3} XP", season.Id, season.State,
                           season.End - Now(world), XpOf(player)));
    else
        player.Tell(".sezon durum | sifirla | basla ID | bitir | siralama yenile");
}

void OnCardCommand(Player& player, const GmWords& words)
{
    // Goes to Earn directly, past the daily cap and even outside an open season. A negative number
    // becomes 0, which sends nothing.
    if (words.Text(0) == "xp")
        Earn(player, uint32_t(std::max(0, words.Int(1))));
    else
        player.Tell(".kart xp MİKTAR");
}

// The product is worked out in 64 bits, so a large count can't overflow it. A deed without a label
// in the table earns nothing.
const Zelk::Base::Subscription deeds = Deeds().Subscribe([](Player& player, std::string_view deed, int32_t times) {
    for (const auto& [label, xp] : TalvorSeasonData::Xp())
        if (label == deed)
            AddXp(player, int64_t(xp) * times);
});

const Area card("SeasonCard", {.Requests = {{TalvorCmd::ZELK_CTOS_SEASON, OnRequest}},
                               .GmCommands = {{".sezon", OnSeasonCommand}, {".kart", OnCardCommand}},
                               .Begin = [](GameWorld& world) {
                                   // The season must stand before the first Watch, which compares
                                   // the clock with its End.
                                   StartFirst(world);
                                   world.After(1, [&world] { Watch(world); });
                               }});

}

const Running& RunningOf(GameWorld& world) { return world.More.Get<Running>(); }
uint32_t XpOf(Player& player) { return CardOf(player).Xp; }

void AddXp(Player& player, int64_t xp)
{
    if (RunningOf(player.World).State != TalvorSeasonState::Open)
        return;
    // Allows what is left under the cap: with a cap of 500 and TodayXp at 450, 80 become 50. A
    // negative xp or a spent cap gives 0, and Earn then stays silent.
    const auto allowed = uint32_t(std::max<int64_t>(0, std::min(xp, int64_t(Table().dailyXpCap) - CardOf(player).TodayXp)));
    CardOf(player).TodayXp += allowed;
    Earn(player, allowed);
}

// Has only a Character and no Player, so it writes to the card directly instead of going through
// Earn.
void SeedCard(GameWorld& world, Character& who)
{
    ThisSeason<Card>(world, who.More).Xp = 12'340;
    GivePass(world, who);
}

}
