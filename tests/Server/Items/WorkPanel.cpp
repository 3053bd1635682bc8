/*
 * Keeps track of the panels outside the bag in which items may lie, and returns items from those
 * meant only for work. WorkPanel and KeptPanels objects enter themselves in two lists when
 * constructed, and the handlers and both IsCell checks search these lists. Items in a panel stay
 * in player.Who.Items and are told apart by panel and cell. Nothing leaves the lists, so a
 * registered object must live as long as the program.
 */
#include "Server/Items/WorkPanel.h"

#include "Protocol/Game/Core/FeatureWire.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

// A static inside a function is made at the first call, so panels that are globals of other source
// files can register whatever the order of initialization.
std::vector<const WorkPanel*>& All()
{
    static std::vector<const WorkPanel*> all;
    return all;
}

std::vector<const KeptPanels*>& AllKept()
{
    static std::vector<const KeptPanels*> all;
    return all;
}

void OnClose(Player& player, const HPackMessage& request)
{
    // No early exit: several panels may share one dialog number.
    for (const WorkPanel* panel : All())
        if (panel->CloseDlg == request.Para1)
            panel->GiveBack(player);
}

void ReturnLeftovers(Player& player)    // a change of the map closes the window without a word
{
    for (const WorkPanel* panel : All())
        panel->GiveBack(player);
}

void ShowKept(Player& player)
{
    for (const Item& item : player.Who.Items)
        if (KeptPanels::IsCell(item.Panel, item.X, item.Y))
            Bag::Show(player, item);
}

const Area panels("WorkPanels",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_CLOSEDLG, OnClose}}, .Entered = ShowKept, .Arrived = ReturnLeftovers});

}

WorkPanel::WorkPanel(uint8_t panel, int32_t cells, uint16_t closeDlg) : Panel(panel), Cells(cells), CloseDlg(closeDlg)
{
    All().push_back(this);
}

Item* WorkPanel::At(Player& player, int32_t cell) const { return Bag::At(player.Who, Panel, cell, 0); }

// Doesn't look whether the cell is free or within Cells; the caller must see to that.
void WorkPanel::Put(Player& player, Item item, int32_t cell) const
{
    item.Erid = player.World.NewErid();
    item.Panel = Panel;
    item.X = uint8_t(cell);
    item.Y = 0;
    Bag::Show(player, player.Who.Items.emplace_back(item));
}

void WorkPanel::Open(Player& player) const
{
    Talks::End(player);
    player.Send(FeatureWire::OpenPanel(Panel, 0));
}

void WorkPanel::GiveBack(Player& player) const
{
    bool hasRoom = true;
    for (int32_t cell = 0; cell < Cells; cell++)
        if (Item* const item = At(player, cell))
            hasRoom &= Bag::PutBack(player, item->Erid);
    if (!hasRoom)
        player.Call(Spoken("Çantanda yer yok: eşyaların koyduğun yerde kaldı.",
                           "Your bag has no room: your things stay where you have put them."));
}

KeptPanels::KeptPanels(int32_t first, int32_t last, int32_t width, int32_t height)
    : First(first), Last(last), Width(width), Height(height)
{
    AllKept().push_back(this);
}

bool KeptPanels::IsCell(int32_t panel, int32_t x, int32_t y)
{
    // First and Last both belong to the range, while Width and Height are counts: with width 4 and
    // height 1 the cells are x 0 to 3 at y 0.
    return x >= 0 && y >= 0 && std::ranges::any_of(AllKept(), [&](const KeptPanels* kept) {
               return panel >= kept->First && panel <= kept->Last && x < kept->Width && y < kept->Height;
           });
}

bool WorkPanel::IsCell(int32_t panel, int32_t x, int32_t y)
{
    // A work panel is a single row, so y must be 0; with 3 cells, x runs from 0 to 2.
    return y == 0 && x >= 0 && std::ranges::any_of(All(), [&](const WorkPanel* p) { return p->Panel == panel && x < p->Cells; });
}

}
