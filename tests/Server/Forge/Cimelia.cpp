// Cimelia wake in the furnace when the client says that their time is up, and gain a star with every few refinings.

#include "Base/Format.h"
#include "GameData/Items/ItemDef.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/Items/HousecarlMessages.h"
#include "Protocol/Game/Items/JiLianMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/SpecialFlags.h"
#include "Server/Forge/Smith.h"
#include "Server/Forge/Stargazer.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Items/WorkPanel.h"

namespace Server {

using Zelk::Base::Format;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;
using Zelk::GameData::Items::ItemDealFlags;

namespace {

constexpr uint8_t FurnacePanel = 46, WornPanel = 29;
// Numbers of bits in the character's special flags, not masks.
constexpr int32_t MayWake = 11, MayRefine = 13, MayWear = 14;
constexpr size_t FirstCimeliaEffect = 16;
constexpr float Grace = 120;    // seconds that a roll may come early
// Unbound marks a piece that belongs to nobody yet; BindWorn and Refine put the player's id in its
// place.
constexpr uint32_t Unbound = UINT32_MAX, Noble = 490001, FreeRefinings = 50;
enum PetGuide : uint16_t { WakeGuide = 1, RefineGuide, WearGuide };
enum Refusal : uint16_t { NotAwake = 103, SideTooHigh = 110, NoExperience = 114, NoPoints = 115, HighestStar = 134 };

const KeptPanels cimeliaFurnace(FurnacePanel, FurnacePanel, 8), wornCimelia(WornPanel, WornPanel, HousecarlRules::EquipMax);
// Cell 0 holds the piece that gains, cell 1 the one that is used up.
const WorkPanel cimeliaRefining(31, 2, 26);

// By star: the side piece's highest star, refinings, level, the master's level, experience, a text, its worth.
const std::vector<HousecarlMatchRow> StarRows = {
    {0, 0, 2, 1, 20, 100, 0, 20}, {1, 1, 3, 2, 30, 300, 0, 50}, {2, 2, 4, 3, 35, 600, 0, 90}, {3, 3, 6, 4, 40, 1200, 0, 150}};
// Each effect with the size of one step. Awaken rolls a number of steps, and RaiseStar adds up to
// one more step and a tenth of the value.
constexpr std::pair<int32_t, float> Effects[] = {{801, 3}, {802, 2}, {803, 10}, {804, 3},
                                                 {805, 2}, {806, 6}, {807, 2}};    // a step of each

// What the character keeps for his cimelia. The times in WakesAt are the world's, in milliseconds,
// under the item's Erid.
struct Keeping {
    std::string Numbers = PetNumType::Defaults();
    std::map<uint32_t, int64_t> WakesAt;    // by item
    uint64_t Experience = 0;
    uint32_t Today = 0;    // refinings
    Zelk::Base::DateTime Day;
    std::set<uint16_t> Guided;
};

Keeping& KeepingOf(const Player& player)
{
    // Reach the record through here and not through the store: the daily count is set back on the
    // first access of a new day, so no timer is needed for it.
    Keeping& keeping = player.Who.More.Get<Keeping>();
    if (player.World.IsNewDay(keeping.Day))
        keeping.Today = 0;
    return keeping;
}

// Other areas have bits in the same number, so change single bits and leave the rest.
uint64_t& Flags(Player& player) { return player.Who.More.Get<SpecialFlags>().Bits; }
bool Has(Player& player, int32_t flag) { return Flags(player) >> flag & 1; }
void SendFlags(Player& player) { player.Send(EquipStoveMessages::SpecialFlag(Flags(player), /*cimelia*/ false)); }
// The stored experience and today's refinings get into the sheet through Describe at the end of
// the file.
void SendSheet(Player& player) { player.Send(GsMessages::InitPlayerData(PlayerObjectBuilder::BuildPlayerData(player.Spawn()))); }

void GuideOnce(Player& player, PetGuide guide, uint32_t value)
{
    // The insertion succeeds just the first time, so a character sees each guide once.
    if (KeepingOf(player).Guided.insert(guide).second)
        player.Send({.Cmd = FmiCmd::FMI_STOC_FABAO_GUIDE, .Para1 = guide, .Data = Pack(value)});
}

float SecondsLeft(Player& player, const Item& item)    // negative: its time wasn't started
{
    const auto timer = KeepingOf(player).WakesAt.find(item.Erid);
    // A time that has run out gives 0 and never less, which keeps -1 free for "not started". With
    // 30000 milliseconds to go the answer is 30.
    return timer == KeepingOf(player).WakesAt.end() ? -1 : std::max(0.0f, float(timer->second - player.World.Now) / 1000);
}

void BeginSuck(Player& player, uint32_t x)
{
    // Only a sleeping piece in the first row of the furnace starts its time. Asking again starts
    // it over, since the entry is overwritten.
    if (const Item* item = Bag::At(player.Who, FurnacePanel, int32_t(x), 0); item && item->Hire && !item->Hire->RandAdEffect)
        KeepingOf(player).WakesAt[item->Erid] = player.World.Now + int64_t(1000 * Stargazer::SecondsToWake(item->ExcelId));
}

void Roll(Player& player, uint32_t erid)
{
    Item* const item = Bag::Find(player.Who, erid);
    if (!item || item->Panel != FurnacePanel || !Has(player, MayWake))
        return;
    // Refuses a piece whose time wasn't started and one with more than two minutes left. A wait of
    // 20 minutes must therefore have run for 18.
    if (const float left = SecondsLeft(player, *item); left < 0 || left > Grace)
        return;
    // With the entry gone, a repeated request finds no time and ends above, so a piece can't be
    // rolled again this way.
    KeepingOf(player).WakesAt.erase(erid);
    Stargazer::Awaken(player, *item);
    Bag::Show(player, *item);
    player.Send(JiLianMessages::RandEffectDone(erid));
}

// Returns 0 once the price is taken, or the reason for refusing. Nothing is taken until the last
// check has passed, so a refusal costs nothing.
uint16_t PayForRefining(Player& player, const Item& main, const Item& side)
{
    if (!main.Hire->RandAdEffect || !side.Hire->RandAdEffect)
        return NotAwake;
    // There are four rows, so stars 0 to 3 can be refined and a piece with star 4 is finished.
    // This check also guards the index below.
    if (size_t(main.Hire->StarLevel) >= StarRows.size())
        return HighestStar;
    const HousecarlMatchRow& rule = StarRows[size_t(main.Hire->StarLevel)];
    if (side.Hire->StarLevel > rule[1])
        return SideTooHigh;

    Keeping& keeping = KeepingOf(player);
    // The stored experience goes first and the rest comes from the level's. At star 0 the price is
    // 100: with 30 stored, 70 are left to pay.
    const uint64_t own = std::min<uint64_t>(keeping.Experience, uint64_t(rule[5]));
    const int64_t ofLevel = rule[5] - int64_t(own);
    const auto reached = player.World.Rows.ExpToReach.find(player.Who.Level);
    // Only experience beyond the start of the present level may be spent, so refining can't cost a
    // level. If the level began at 1000 and the player has 1050, he can give 50 and is refused for
    // 70.
    if (ofLevel > 0 && (reached == player.World.Rows.ExpToReach.end() || player.Who.Exp - reached->second < ofLevel))
        return NoExperience;
    // The first 50 refinings of a day need no points. The 51st costs 20 * 1.13 = 22.6, cut to 22,
    // the 52nd 25, and so on upwards.
    if (keeping.Today >= FreeRefinings && !Points::Pay(player, int64_t(20 * std::pow(1.13, keeping.Today - FreeRefinings + 1))))
        return NoPoints;
    keeping.Experience -= own;
    if (ofLevel > 0)
        player.Gain(-ofLevel);
    return 0;
}

// Takes the side piece by value because it strikes out effects as they are matched, and the
// caller's copy has to stay whole.
void CountMatches(Item& main, Item side)
{
    // Such a kind matches each filled slot of the main piece, whatever its own effects are. 490090
    // is one, with a remainder of 90; 490201, with 1, isn't.
    const bool matchesAll = side.ExcelId < 493000 && side.ExcelId % 200 >= 90;
    for (size_t i = 0; i < main.Hire->EfMatchNum.size(); i++) {
        const int32_t effect = main.EffectId[FirstCimeliaEffect + i];
        const auto same = std::find(side.EffectId.begin() + FirstCimeliaEffect, side.EffectId.end(), effect);
        if (effect == -1 || (same == side.EffectId.end() && !matchesAll))
            continue;
        // An effect of the side piece counts once. If the main piece has 801 twice and the side
        // piece once, just the first slot gains.
        if (same != side.EffectId.end())
            *same = -1;
        main.Hire->EfMatchNum[i]++;
        main.Hire->PiPeiNum++;
    }
}

// The client counts the star up by itself, so it gets the new values with the old star.
void RaiseStar(Player& player, Item& item, int32_t refinings)
{
    for (size_t i = 0; i < item.Hire->EfMatchNum.size(); i++)
        if (const auto* effect =
                std::ranges::find(Effects, item.EffectId[FirstCimeliaEffect + i], &std::pair<int32_t, float>::first);
            effect != std::end(Effects)) {
            float& value = item.EffectValue[FirstCimeliaEffect + i];
            // The gain is scaled by the share of refinings that matched. Effect 801 has a step of
            // 3: at value 15 with 2 matches in 2 refinings it gains 3 + 1.5 and becomes 19.5, with
            // 1 match 17.25.
            value += (effect->second + value * 0.1f) * (float(item.Hire->EfMatchNum[i]) / float(refinings));
        }
    Bag::Show(player, item);
    player.Send(JiLianMessages::Return(HousecarlOp::ChangeStarLevel, 1, 0, Pack(item.Erid)));
    item.Hire->StarLevel++;
    // These counts belong to one star and start over with the next; the totals run on.
    item.Hire->ComposeSucNumb = 0;
    item.Hire->EfMatchNum = {};
    GuideOnce(player, WearGuide, 1);
}

void Refine(Player& player, uint32_t mainId, uint32_t sideId)
{
    // The ids in the request must be those that lie on the bench now, so a request that has fallen
    // behind can't use up another piece.
    const Item *first = cimeliaRefining.At(player, 0), *second = cimeliaRefining.At(player, 1);
    if (!first || !second || first->Erid != mainId || second->Erid != sideId || !first->Hire || !second->Hire
        || !Has(player, MayRefine))
        return;
    if (const uint16_t refusal = PayForRefining(player, *first, *second))
        return player.Send(JiLianMessages::Return(JiLianOp::Compose, 0, refusal));

    // Copied because the item is gone after the next line, while its effects are still to be
    // matched.
    const Item side = *second;
    Bag::Remove(player, side, 1, Bag::Reason::Other);
    // Looked up again, since removing the side piece may have moved the player's items.
    Item& main = *cimeliaRefining.At(player, 0);
    ItemHireInfo& pet = *main.Hire;
    CountMatches(main, side);
    // The first refining ties the piece to this player and ends its trading.
    pet.LockPlayerGid = player.Who.GlobalId;
    main.DealType |= ItemDealFlags::NoTrade;
    pet.ComposeSucNumb++;
    pet.ComposeTotalNumb++;
    KeepingOf(player).Today++;
    Bag::Show(player, main);
    // Filled before the star may rise, because that sets the counts back to 0 and the client needs
    // those just reached.
    const JiLianMessages::Refined result{{}, main.Erid, pet.ComposeSucNumb, pet.ComposeTotalNumb, pet.PiPeiNum, pet.EfMatchNum};
    player.Send(JiLianMessages::Return(JiLianOp::Compose, 1, 0, result.ToArray()));
    // PayForRefining has already refused stars without a row, so the index is in range. At star 0
    // the second refining raises it.
    if (const int32_t refinings = StarRows[size_t(pet.StarLevel)][2]; pet.ComposeSucNumb >= refinings)
        RaiseStar(player, main, refinings);
    // Experience and the day's count have changed, and the client learns both from the sheet.
    SendSheet(player);
}

void OnCimeliaRequest(Player& player, const HPackMessage& message)
{
    const JiLianRequest request = *JiLianRequest::Parse(message);
    uint32_t first = 0, second = 0;
    if (player.Dead)
        player.Send(JiLianMessages::Return(request.Op, 0, JiLianError::DisInPlayerDeath));
    else if (request.Op == JiLianOp::BeginSuck && request.TryD0(first))
        BeginSuck(player, first);
    else if (request.Op == JiLianOp::RandEffect && request.Para2 == 0 && request.TryD0(first))
        Roll(player, first);
    else if (request.Op == JiLianOp::Compose && request.TryCompose(first, second))
        Refine(player, first, second);
    else
        Stargazer::OnPetBagRequest(player, request.Op);
}

void BindWorn(Player& player, const HPackMessage&)
{
    for (Item& item : player.Who.Items)
        if (item.Panel == WornPanel && item.Hire && item.Hire->LockPlayerGid == Unbound) {
            item.Hire->LockPlayerGid = player.Who.GlobalId;
            item.DealType |= ItemDealFlags::NoTrade;
            Bag::Show(player, item);
            player.Send(JiLianMessages::Return(HousecarlOp::Equip, 1, 0));
        }
}

void SetWornSlots(Player& player, int32_t count)
{
    // The count is kept as one byte of the string that goes to the client, limited to what the
    // panel holds.
    KeepingOf(player).Numbers[PetNumType::Equip] = char(std::clamp(count, 0, HousecarlRules::EquipMax));
    player.Send(HousecarlMessages::PetNums(KeepingOf(player).Numbers));
}

void OnCimeliaCommand(Player& player, const GmWords& words)    // nothing, "flag BIT 0|1" or "ff SECONDS"
{
    if (words.Text(0) == "flag") {
        // Keeps the bit within 0 to 63, as a wider shift of a 64-bit number is undefined. Without
        // a third word the bit is set.
        const int32_t bit = words.Int(1) & 63, on = words.Int(2, 1) != 0;
        // Clears the bit first and then puts in the wanted value, so the command can switch it
        // either way.
        Flags(player) = (Flags(player) & ~(uint64_t(1) << bit)) | uint64_t(on) << bit;
        SendFlags(player);
        return player.Tell(Format("özel bayrak {0} = {1}", bit, on));
    }
    // Going forward moves the wake times back: "ff 60" takes 60000 milliseconds from each. With
    // other words nothing moves and the state below is simply told.
    for (auto& [erid, at] : KeepingOf(player).WakesAt)
        at -= words.Text(0) == "ff" ? int64_t(words.Int(1)) * 1000 : 0;
    std::string state =
        Format("唤醒: sv {0}, bayrak 11={1} 13={2}", player.Who.Level, int(Has(player, MayWake)), int(Has(player, MayRefine)));
    for (const Item& item : Bag::In(player.Who, FurnacePanel))
        state += Format("; (46,{0}) #{1} {2} {3}", item.X, item.Erid, item.ExcelId,
                        SecondsLeft(player, item) < 0 ? "-" : Format("{0:0} sn", SecondsLeft(player, item)));
    player.Tell(state);
}

void GiveSleeping(Player& player)
{
    // Comes first, as without the level and the flags the pieces would be of no use to him.
    Stargazer::Teach(player);
    for (const uint32_t kind : {Noble, Noble, 490003u, 490002u, 495001u})
        Smith::Give(player, kind);
    GuideOnce(player, WakeGuide, Noble);
}

void GiveAwakened(Player& player)
{
    Stargazer::Teach(player);
    for (const uint32_t kind : {490003u, 490003u, 490002u, 490090u, 490201u}) {
        Item item = Bag::New(player.World.Rows, kind);
        // Woken before it enters the bag, so the player gets it with its effects in place.
        Stargazer::Awaken(player, item);
        Bag::Add(player, item);
    }
    // Stored experience is spent before the level's, so this pays for the first refinings even of
    // a player who has just reached his level.
    KeepingOf(player).Experience += 1000;
    SendSheet(player);
    GuideOnce(player, RefineGuide, 490003);
}

void Open(Player& player, uint16_t panel)
{
    // Ends the talk with the stargazer before the panel opens.
    Talks::End(player);
    player.Send(FeatureWire::OpenPanel(panel, 0));
}

const Smith::Craft
    sleeping({.Word = "uyandir", .Name = Stargazer::AskAwaken, .NpcId = Stargazer::Id, .GiveSamples = GiveSleeping});
const Smith::Craft awakened({.Word = "arit", .Name = Stargazer::AskRefine, .NpcId = Stargazer::Id, .GiveSamples = GiveAwakened});

// Ties the functions above to messages, commands, the stargazer's choices and the moments when a
// player enters or is described.
const Area
    cimelia("Cimelia",
            {.Requests = {{FmiCmd::FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, OnCimeliaRequest},
                          {FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS, BindWorn}},
             .GmCommands = {{".jilian", OnCimeliaCommand},
                            {".petequip", [](Player& player, const GmWords& words) { SetWornSlots(player, words.Int(0, 1)); }}},
             .Choices = {{Stargazer::Id, Stargazer::AskAwaken, [](Player& player, Npc&) { Open(player, FurnacePanel); }},
                         {Stargazer::Id, Stargazer::AskRefine,
                          [](Player& player, Npc&) {
                              SendSheet(player);    // with today's refinings: once there are none left, the client asks no more
                              cimeliaRefining.Open(player);
                          }}},
             .Entered =
                 [](Player& player) {
                     player.Send(HousecarlMessages::PetNums(KeepingOf(player).Numbers));
                     // The client gets the table of stars from here, the same rows by which
                     // PayForRefining and Refine judge.
                     player.Send(HousecarlMessages::MatchTable(StarRows, {}));
                 },
             .Describe =
                 [](const Player& player, PlayerSpawn& spawn) {
                     spawn.HunQiExp = KeepingOf(player).Experience;
                     spawn.HunQiUpLevelNum = KeepingOf(player).Today;
                 }});

}

// Only ever raises. The experience is lifted to the least of the new level first, since
// PayForRefining counts what lies above that mark; a player who has more keeps it.
void Stargazer::RaiseTo(Player& player, int32_t level)
{
    if (player.Who.Level >= level)
        return;
    player.Who.Exp = std::max(player.Who.Exp, player.World.Rows.LeastExp(level));
    player.SetLevel(level);
    player.Gain(0);    // tells it
}

void Stargazer::Teach(Player& player)
{
    RaiseTo(player, 30);
    // The bits are added to what is there, and one message after the loop sends them all.
    for (const int32_t flag : {MayWake, MayRefine, MayWear})
        Flags(player) |= uint64_t(1) << flag;
    SendFlags(player);
    SetWornSlots(player, 2);
}

int32_t Stargazer::WornSlots(const Player& player) { return KeepingOf(player).Numbers[PetNumType::Equip]; }

// The item must have its Hire part. Each slot is rolled on its own, so an effect can come up more
// than once.
void Stargazer::Awaken(Player& player, Item& item)
{
    const size_t count = item.ExcelId < 493000 ? 5 : 3;
    for (size_t i = 0; i < count; i++) {
        const auto& [effect, step] = Effects[player.World.Dice.Range(0, int32_t(std::size(Effects)))];
        // The value is a whole number of steps, so 5 steps of effect 803 make 50. It is stored in
        // the piece's BkEffect as well as in the effect itself.
        item.SetEffect(FirstCimeliaEffect + i, effect, item.Hire->BkEffect[i] = step * float(player.World.Dice.Range(3, 9)), 0,
                       1);
    }
    // One bit for each rolled slot, from slot 16 on: three effects give 0x70000, five give
    // 0x1F0000. Older bits are dropped.
    item.SubEffectFlag = ((1u << count) - 1) << FirstCimeliaEffect;
    item.Hire->RandAdEffect = true;
}

float Stargazer::SecondsToWake(uint32_t kind)    // as the client's parameters have it
{
    constexpr std::pair<uint32_t, float> quick[] = {{490001, 30}, {490003, 60}, {495001, 15}, {495002, 30}};
    const auto* found = std::ranges::find(quick, kind, &std::pair<uint32_t, float>::first);
    // Kinds that aren't listed take 20 minutes, thus 1200 seconds.
    return found == std::end(quick) ? 20 * 60 : found->second;
}

// Hands out the very rows used here, so others that show the stars can't differ from the refining
// itself.
const std::vector<std::array<int32_t, 8>>& Smith::RelicStars() { return StarRows; }

}
