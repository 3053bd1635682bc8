/*
 * Keeps which titles a character owns, until when, and which one it wears in each of two slots.
 * Give and Take change the ownership, and Wear is the one place that changes a slot and tells
 * everybody. Since worn titles add to the attributes, Wear ends with Attributes::Show, which reads
 * them back through EffectsOfWorn. WatchTitles takes expired titles away at intervals, and clients
 * list, choose or hide theirs through OnGet and OnModify.
 */
#include "Server/Character/Titles.h"

#include "Features/Season/TalvorCollectionData.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/TitleMessages.h"
#include "Server/Character/Attributes.h"
#include "Server/Core/Area.h"

/// Titles are won by achievements. Those with a time run out.
namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::GameData::Tables::TitleRow;
using Zelk::GameData::Tables::TitleTable;

namespace {

// Times are in milliseconds. Never is the largest value there is, so no real time reaches it and a
// title without an end passes the same comparison as the others.
constexpr int64_t Minute = 60'000, Never = INT64_MAX;
constexpr int8_t SystemPraise = 1;

struct Owned {
    std::map<int32_t, int64_t> Until;    // by title
    // By slot; -1 is an empty one.
    std::array<int32_t, 2> Worn{-1, -1};
};

Owned& OwnedBy(const Player& player) { return player.Who.More.Get<Owned>(); }

/// The season's titles have no row and no text. A title is chosen by its name's id, so each gets one that stands for no text.
const TitleRow* RowOf(const Player& player, int32_t id)
{
    if (const TitleRow* const row = player.World.More.Get<TitleTable>().Find(id))
        return row;
    const auto ofSeason = Zelk::Talvor::TalvorCollectionData::FallbackRow(id);
    if (!ofSeason)
        return nullptr;
    // Stored with the world because callers keep the pointer, and entries of a std::map stay where
    // they are when others are added. A title with id 900 gets the NameId -900.
    TitleRow& row = player.World.More.Get<std::map<int32_t, TitleRow>>()[id] = *ofSeason;
    row.NameId = -id;
    return &row;
}

TitleWire WireOf(const Player& player, int32_t id)
{
    // The title has to be owned, or at() throws; Give therefore enters it before calling this.
    const int64_t until = OwnedBy(player).Until.at(id);
    // Rounded up, so a title still running never shows 0: 1 ms left gives 1 minute, 60,001 ms give
    // 2. A title without an end is sent as -1.
    const auto minutes = until == Never ? -1 : int32_t((until - player.World.Now + Minute - 1) / Minute);
    return {id, RowOf(player, id)->NameId, RowOf(player, id)->InfoId, minutes};
}

void DescribeTitle(const Player& player, PlayerSpawn& spawn)
{
    const auto [honor, world] = OwnedBy(player).Worn;
    spawn.PraiseType = honor > 0 || world > 0 ? SystemPraise : -1;
    spawn.PraiseId = uint32_t(honor);
    spawn.JhPraiseId = uint32_t(world);
}

void Wear(Player& player, int32_t slot, int32_t id)    // -1: none
{
    auto& worn = OwnedBy(player).Worn;
    // An id other than -1 has to be owned and to belong in this slot. Ownership is asked first,
    // because only an owned title is sure to have a row to read the type from.
    if (slot < 0 || slot > 1
        || (id != -1 && (!OwnedBy(player).Until.contains(id) || TitleType::SlotOf(RowOf(player, id)->Type) != slot)))
        return;
    worn[size_t(slot)] = id;
    player.Send(id < 0 ? TitleMessages::Hidden(slot) : TitleMessages::Selected(slot, RowOf(player, id)->NameId));
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    player.World.ToAll(player,
                       CombatMessages::UpdateObj({TitleMessages::PraiseDisplayProp(block, SystemPraise, worn[0], worn[1], -1)}));
    Attributes::Show(player);
}

void TakeThoseEndedBy(Player& player, int64_t time)
{
    // Goes through a copy, because Take erases from the map itself.
    for (const auto& [id, until] : std::map(OwnedBy(player).Until))
        if (until <= time)
            Titles::Take(player, id);
}

void WatchTitles(GameWorld& world)
{
    for (Player* const player : world.Players())
        TakeThoseEndedBy(*player, world.Now);
    // A title can thus outlast its time by up to about ten seconds.
    world.After(10, [&world] { WatchTitles(world); });
}

void BeginTitles(GameWorld& world)
{
    const auto folder = world.Rows.Root / "erdata" / "Data";
    if (world.Rows.Root.empty() || !std::filesystem::exists(folder / TitleTable::FileName))
        return;
    world.More.Get<TitleTable>() = TitleTable::Load(folder);
    WatchTitles(world);
}

void OnGet(Player& player, const HPackMessage&)
{
    std::vector<TitleWire> rows;
    for (const auto& [id, _] : OwnedBy(player).Until)
        rows.push_back(WireOf(player, id));
    player.Send(TitleMessages::List(OwnedBy(player).Worn[0], OwnedBy(player).Worn[1], rows));
}

void OnModify(Player& player, const HPackMessage& message)
{
    const auto request = TitleMessages::ParseModify(message);
    if (request->Op == TitleOp::Hide)
        return Wear(player, request->Slot, -1);
    // Wear leaves Until alone, so no copy is needed here. Should two owned titles share a name and
    // a slot, the one with the higher id ends up worn.
    for (const auto& [id, _] : OwnedBy(player).Until)
        if (request->Op == TitleOp::Select && RowOf(player, id)->NameId == request->NameId)
            Wear(player, TitleType::SlotOf(RowOf(player, id)->Type), id);    // whatever slot was asked for
}

void OnGm(Player& player, const GmWords& words)
{
    if (words.Text(0) == "ver")
        Titles::Give(player, words.Int(1));
    else if (words.Text(0) == "sil")
        Titles::Take(player, words.Int(1));
    else if (words.Text(0) == "sec")
        Wear(player, words.Int(2), words.Int(1));
    else if (words.Text(0) == "temizle")
        TakeThoseEndedBy(player, Never);
    else
        return player.Tell("unvan: ver|sil ID, sec ID YUVA, temizle");
    player.Tell(Zelk::Base::Format("unvan: {0} tane, takılı {1} ve {2}", OwnedBy(player).Until.size(), OwnedBy(player).Worn[0],
                                   OwnedBy(player).Worn[1]));
}

const Area titles("Titles",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_GET_CHENG_HAO, OnGet}, {FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO, OnModify}},
                   .GmCommands = {{".unvan", OnGm}},
                   .Begin = BeginTitles,
                   .Describe = DescribeTitle});

}

std::vector<std::pair<int32_t, int32_t>> Titles::EffectsOfWorn(const Player& player)
{
    std::vector<std::pair<int32_t, int32_t>> effects;
    for (const int32_t id : OwnedBy(player).Worn)
        if (const TitleRow* const row = player.World.More.Get<TitleTable>().Find(id))    // the season's titles add nothing
            effects.insert(effects.end(), row->Effects.begin(), row->Effects.end());
    return effects;
}

bool Titles::Has(const Player& player, int32_t id) { return OwnedBy(player).Until.contains(id); }

void Titles::Take(Player& player, int32_t id)
{
    // Taking what is not owned ends here without a message. Wear can still empty the slot
    // afterwards, because it does not ask about ownership for -1.
    if (!OwnedBy(player).Until.erase(id))
        return;
    const TitleRow& row = *RowOf(player, id);
    player.Send(TitleMessages::Deleted(row.Type, id, row.InfoId));
    if (std::ranges::count(OwnedBy(player).Worn, id))
        Wear(player, TitleType::SlotOf(row.Type), -1);
}

void Titles::Give(Player& player, int32_t id)
{
    const TitleRow* const row = RowOf(player, id);
    if (!row)
        return;
    const int32_t slot = TitleType::SlotOf(row->Type);
    // Giving a title again sets a new end instead of adding to the old one. A Time of 30 ends
    // 1,800,000 ms from now.
    OwnedBy(player).Until[id] = row->Time > 0 ? player.World.Now + row->Time * Minute : Never;
    player.Send(TitleMessages::Added(slot, WireOf(player, id)));
    // A new title is put on at once only if its slot is empty; one already worn stays.
    if (slot >= 0 && OwnedBy(player).Worn[size_t(slot)] < 0)
        Wear(player, slot, id);
}

}
