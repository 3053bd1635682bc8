/*
 * Works on two panels that the soul master's answers open: three stones, with or without an
 * additive, become one product, and a cursed item loses a level for a holy water. Both requests
 * ignore the message and read the cells the server itself holds. They check those cells first,
 * take the materials, and only then roll, so a failed roll still costs them. The crafts and the
 * area at the end connect this to the shared sample menu, the commands and the requests.
 */
#include "Base/Format.h"
#include "Base/Text.h"
#include "Features/Forge/ZelkCurse.h"
#include "Features/Forge/ZelkGemCompose.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Forge/Crafts.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Items/WorkPanel.h"

/// Composing soul stones, and lifting curses. A request whose cells aren't ready gets no answer.
namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;
using Zelk::Curse::ZelkCurse;
using Zelk::GemCompose::ZelkGemCompose;

namespace {

constexpr uint32_t SampleStone = 582540, SampleHelm = 290017;
// Also the number of waters given with the sample helm: level 3 needs three successful tries.
constexpr uint8_t SampleCurse = 3;

const WorkPanel stones(ZelkGemCompose::Panel, ZelkGemCompose::Cells, ZelkGemCompose::CloseKind);
const WorkPanel basin(ZelkCurse::Panel, 2, ZelkCurse::CloseKind);
const Smith::Dice stoneDice("groll", "ruh taşı zarı", Crafts::PastSure), waterDice("lroll", "kutsal su zarı", Crafts::PastSure);

// ---- soul stones

Zelk::GemCompose::CellIds StoneIds(Player& player)
{
    Zelk::GemCompose::CellIds ids;
    // Empty cells become -1. The order of the cells is kept, because OnCompose takes them apart by
    // position.
    for (int32_t cell = 0; cell < stones.Cells; cell++)
        ids[size_t(cell)] = stones.At(player, cell) ? int32_t(stones.At(player, cell)->ExcelId) : -1;
    return ids;
}

void OnCompose(Player& player, const HPackMessage&)
{
    using namespace GemComposeMessages;
    // Only the additive may be missing, and it then goes into the recipe search as -1. The product
    // cell must be empty, since the new stone is put there.
    const auto [first, second, third, additive, product] = StoneIds(player);
    if (player.Dead || first < 0 || second < 0 || third < 0 || product >= 0)
        return;
    const auto& rules = Smith::Rules<Zelk::Ztl::ZelkCrystalParams>(player);
    const auto* const row = rules.FindCompose(first, second, third, additive);
    // The recipe is looked up before any money is taken. An unknown recipe and too little money
    // get the same answer, and both leave the stones where they are.
    if (!row || !Bag::Spend(player, row->Cost()))
        return player.Send(Result(NotFound));
    // Takes one from each filled cell, the additive included. This comes before the roll, so
    // failing costs both stones and money.
    for (const Item& used : Bag::In(player.Who, stones.Panel))
        Bag::Remove(player, used, 1, Bag::Reason::Other);
    if (!stoneDice.Wins(player, float(rules.ComposeRate(*row, additive))))
        return player.Send(Result(Fail));
    stones.Put(player, Bag::New(player.World.Rows, uint32_t(row->Product)), ZelkGemCompose::ProductCell);
    player.Send(CrystalMessages::ItemGot(uint32_t(row->Product)));
    player.Send(Result(GemComposeMessages::Ok));
}

// Cells in order, with a dash for an empty one: three sample stones alone read "83 [582540 582540
// 582540 - -]".
std::string StoneState(Player& player)
{
    std::vector<std::string> cells;
    for (const int32_t id : StoneIds(player))
        cells.push_back(id < 0 ? "-" : std::to_string(id));
    return Format("83 [{0}]", Zelk::Base::Join(cells, " "));
}

/// The client opens the panel by choosing his first answer.
void StonesFirst(Player&, Npc&, TalkPage& page)
{
    // The stable partition moves only the gem answer to the front and keeps the others in their
    // order. A page without that answer stays as it is.
    std::ranges::stable_partition(page.Options,
                                  [](const TalkPage::Option& option) { return option.Text.TextId == Crafts::AskGems; });
}

// ---- curses

void SetCurse(Player& player, Item& item, int32_t level)
{
    // Clamps before narrowing: a level of -1 becomes 0, where a bare cast to uint8_t would make it
    // 255.
    item.CurseLevel = uint8_t(std::clamp(level, 0, ZelkCurse::MaxLevel));
    Bag::Show(player, item);
}

/// Each holy water takes one level.
void OnUndo(Player& player, const HPackMessage&)
{
    const Item *const cursed = basin.At(player, ZelkCurse::EquipCell), *const water = basin.At(player, ZelkCurse::WaterCell);
    if (player.Dead || !cursed || cursed->CurseLevel == 0 || !water || water->ExcelId != ZelkCurse::WaterId)
        return;
    const int32_t level = cursed->CurseLevel;
    // Removing can shift the items that both pointers lead into. So the level is read beforehand,
    // the water is passed as a copy, and the cursed item is looked up again afterwards.
    Bag::Remove(player, Item(*water), 1, Bag::Reason::Other);
    // A free roll is at most 100 and so can't lose here. Only a roll that a game master has fixed,
    // multiplied by PastSure, can go beyond it and show the failure.
    const bool lifted = waterDice.Wins(player, 100);
    if (lifted)
        SetCurse(player, *basin.At(player, ZelkCurse::EquipCell), level - 1);
    player.Send(CurseMessages::UndoReturn(lifted ? CurseMessages::Success : CurseMessages::Fail));
}

/// ".lanet set 5 3" curses what is worn in cell 5 to level 3; ".lanet ver 2" gives two holy waters.
void OnCommand(Player& player, const GmWords& words)
{
    if (words.Text(0) == "ver") {
        const bool given = Smith::Give(player, ZelkCurse::WaterId, words.Int(1, 1));
        return player.Tell(Format("lanet: kutsal su ×{0} {1}", words.Int(1, 1), given ? "verildi" : "için yer yok"));
    }
    if (words.Text(0) != "set")
        return player.Tell("lanet: set HÜCRE SEVİYE, ver ADET");
    // Returns the stored item itself, so SetCurse changes what is worn and not a copy.
    Item* const worn = Bag::At(player.Who, Zelk::Items::ZelkPanels::Equipment, words.Int(1), 0);
    if (!worn)
        return player.Tell("lanet: o hücre boş");
    SetCurse(player, *worn, words.Int(2));
    // Reads the level back from the item, so the answer shows it after clamping.
    player.Tell(Format("lanet: {0} → {1}", worn->ExcelId, int32_t(worn->CurseLevel)));
}

// The helm goes straight into the bag, because Smith::Give builds its own item and couldn't carry
// the curse.
void GiveCursed(Player& player)
{
    Item helm = Bag::New(player.World.Rows, SampleHelm);
    helm.CurseLevel = SampleCurse;
    Bag::Add(player, helm);
    Smith::Give(player, ZelkCurse::WaterId, SampleCurse);
}

// Six stones fill the three stone cells twice.
const Smith::Craft gems({.Word = "gem",
                         .Name = Crafts::AskGems,
                         .NpcId = Crafts::SoulMaster,
                         .GiveSamples = [](Player& player) { Smith::Give(player, SampleStone, 6); },
                         .State = StoneState});
// Has no State, so ".ztl curse" answers with the list of known words.
const Smith::Craft curses({.Word = "curse", .Name = Crafts::AskCurse, .NpcId = Crafts::SoulMaster, .GiveSamples = GiveCursed});

const Area master("SoulMaster",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_GEM_COMPOSE, OnCompose}, {FmiCmd::FMI_CTOS_ER_UNDO_CURSE, OnUndo}},
                   .GmCommands = {{".lanet", OnCommand}},
                   .Choices = {{Crafts::SoulMaster, Crafts::AskGems, [](Player& player, Npc&) { stones.Open(player); }},
                               {Crafts::SoulMaster, Crafts::AskCurse, [](Player& player, Npc&) { basin.Open(player); }}},
                   .Greeted = StonesFirst});

}

}
