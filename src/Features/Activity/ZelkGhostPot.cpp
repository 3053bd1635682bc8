/*
 * Finds the soul pots among the player's items and reports what the server says about filling
 * them. The pot table is read from the client's data and decides which items count as pots and how
 * much they hold. Roll messages come in through OnEvent, which raises the game text through Say
 * and then the event for the outcome. JarsChanged has two sources: a soul taken in, and a change
 * in the panel that holds the pots.
 */
#include "Features/Activity/ZelkGhostPot.h"

#include "Base/Text.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Modules/ZelkModule.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Activity/GhostPotMessages.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Ghost {

using namespace Protocol::Game;
using Base::Format;
using Game::ZelkTexts::ByKey;

namespace {

// Jars reads this panel and OnPanelChanged listens for it; the two must agree, or JarsChanged
// would miss changes.
constexpr int32_t PotPanel = Items::ZelkPanels::Special;

struct Pots {
    std::map<int32_t, ZelkGhostPotRow> Rows;
    // Stays in place when the file cannot be found, as nothing then overwrites it.
    std::string Source = "Ghost_Pot.bin yok (varsayılan 570000 → 1001)";
};

Pots LoadPots()
{
    Pots pots;
    try {
        if (const auto file = Game::ZelkClientData::Read("erdata/Data/Ghost_Pot.bin")) {
            const auto table = GameData::Tables::ExcelBinTable::Parse(*file);
            for (int32_t row = 0; row < table.RowCount(); row++) {
                const auto cell = [&](int32_t column) { return table.GetInt(row, column, 0); };
                // Rows without a positive id are skipped. With a duplicate id the first row wins,
                // since emplace does not overwrite.
                if (cell(0) > 0)
                    pots.Rows.emplace(cell(0), ZelkGhostPotRow{cell(0), cell(1), cell(2), cell(3), cell(4), cell(5)});
            }
            pots.Source = Format("Ghost_Pot.bin {0} satır", pots.Rows.size());
        }
    } catch (const Base::Error& error) {
        pots.Source = Format("okuma hatası: {0}", error.what());
    }
    // Runs after a failed read too, so JarId is in the table in every case. A row that the file
    // gave for it is kept. The count in Source was taken before and leaves this row out.
    pots.Rows.emplace(ZelkGhostPot::JarId,
                      ZelkGhostPotRow{.Id = ZelkGhostPot::JarId, .Capacity = ZelkGhostPot::DefaultCapacity, .FullFlag = 1000});
    return pots;
}

const Pots& KnownPots()
{
    static Game::ZelkClientData::Cached<Pots> pots(&LoadPots);
    return *pots;
}

}

ZelkGhostPot::ZelkGhostPot(Systems::ZelkLink& link) : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link))
{
    Items.PanelChanged.Subscribe<&ZelkGhostPot::OnPanelChanged>(this);
}

const std::map<int32_t, ZelkGhostPotRow>& ZelkGhostPot::Table() { return KnownPots().Rows; }
const std::string& ZelkGhostPot::Source() { return KnownPots().Source; }

int32_t ZelkGhostPot::Capacity(int32_t itemId)
{
    // An unknown id or a capacity below 1 falls back to 1001. IsFull compares it with Count, which
    // includes the pot itself: 1001 is not yet full, 1002 is.
    const auto row = Table().find(itemId);
    return row == Table().end() || row->second.Capacity < 1 ? DefaultCapacity : row->second.Capacity;
}

std::string ZelkGhostPot::Fmt(std::string_view format, int32_t value)
{
    // A text without a place for the number gets it at the end: "Souls" and 5 give "Souls 5".
    return Base::Contains(format, "%d") ? Base::Replace(format, "%d", std::to_string(value)) : Format("{0} {1}", format, value);
}

std::vector<std::string> ZelkGhostPot::TooltipLines(const ItemPtr& item)
{
    if (!item || !IsGhostItem(item->ExcelId))
        return {};
    return {Fmt(ByKey("MISC_CHENGXU_XIESI_615_2267"), Souls(item)), Fmt(ByKey("MISC_CHENGXU_XIESI_616_2268"), Exp(item))};
}

Economy::ItemList ZelkGhostPot::Jars() const
{
    Economy::ItemList jars = Items.InPanel(PotPanel);
    std::erase_if(jars, [](const ItemPtr& item) { return !IsGhostItem(item->ExcelId); });
    // Row before column: an item at Y 0, X 5 comes before one at Y 1, X 0. Jar takes the first, so
    // this order decides which pot it returns.
    std::ranges::sort(jars, {}, [](const ItemPtr& item) { return std::pair(item->Y, item->X); });
    return jars;
}

ItemPtr ZelkGhostPot::Jar() const
{
    const Economy::ItemList jars = Jars();
    return jars.empty() ? nullptr : jars.front();
}

void ZelkGhostPot::Say(std::string_view key)
{
    const std::string text = ByKey(key);
    // Remembered before the event, so a subscriber to Roll finds the text in RollTexts.
    Systems::Remember(RollTexts, text);
    Roll.Raise(text);
}

void ZelkGhostPot::OnEvent(const Net::NetEvent& e)
{
    const SPackMessage* const m = Is(e, FmiCmd::FMI_STOC_ITEM_ROLLMSG);
    // The command is shared with other systems, so Para2 must name this one before Para1 means
    // anything here.
    if (!m || m->Para2 != GhostPotMessages::BallSystem)
        return;
    switch (m->Para1) {
    case GhostPotMessages::MsgSuckSucceed: return OnSucked(*m);
    case GhostPotMessages::MsgSuckFull: return Say("LABEL_CHEGNXU_XITONG_RENWU_0605_001_1033");
    case GhostPotMessages::MsgSuckFailed:    // whatever its name says, this is the one for a pot that has become full
        Say("LABEL_JIEMIAN_795_111");
        FullCount++;
        Ev("13372 {18} çömlek doldu");
        return JarFull.Raise();
    }
}

void ZelkGhostPot::OnSucked(const SPackMessage& m)
{
    // The text comes even when the body proves too short; the counter, the fields and both events
    // need a readable body.
    Say("LABEL_JIEMIAN_794_110");
    const auto sucked = GhostPotMessages::ReadSuckSucceed(m.Para1, m.Data);
    if (!sucked)
        return Ev("13372 {16} gövdesi kısa", true);
    SuckCount++;
    LastJarErid = sucked->JarErid;
    // Clamped at 0, so that -1 is left to mean that no soul has been taken in since entering the
    // world.
    LastExp = std::max(0, sucked->GhostExp);
    const ItemPtr pot = Items.Find(LastJarErid);
    // Written into the item before the events, so that Exp and the tooltip already give the new
    // value. Count is not touched here. If the pot is not found, SoulSucked still goes out, with
    // null.
    if (pot && pot->Raw)
        pot->Raw->GhostExp = LastExp;
    Ev(Format("13372 {{16}} ruh emildi: çömlek #{0} adet {1} deneyim {2}", LastJarErid, pot ? std::to_string(pot->Count) : "",
              LastExp));
    SoulSucked.Raise(pot, LastExp);
    JarsChanged.Raise();
}

void ZelkGhostPot::OnPanelChanged(int32_t panel)
{
    if (panel == PotPanel)
        JarsChanged.Raise();
}

void ZelkGhostPot::OnEnteredWorld()
{
    // Only the last result is forgotten; SuckCount, FullCount and RollTexts run on from one world
    // to the next.
    LastExp = -1;
    LastJarErid = 0;
}

}
