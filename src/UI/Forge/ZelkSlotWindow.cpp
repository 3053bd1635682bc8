/*
 * Runs a window of item slots over a panel service that the derived class supplies. BuildFrame has
 * to come before AddSlot, since it makes the body the slots hang on, and the order of the AddSlot
 * calls decides which cell of the service each slot shows. A click moves an item back to the bag
 * through the service and then asks for a redraw, which reads the cells anew.
 */
#include "UI/Forge/ZelkSlotWindow.h"

#include "Engine/Core/Rest.h"
#include "Features/Forge/ZelkPanelService.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

namespace PanelKit = ZelkPanelWindowKit;

void ZelkSlotWindow::BuildFrame(std::string_view title)
{
    constexpr float onPhones = 1.5f;
    // Taken before LateUpdate can move the window, since this is the place it goes back to.
    _home = Win->Position();
    if (ZelkW5Mobil::On())
        Win->SetScale(onPhones);
    Title = PanelKit::Label(Win, title, 17, ZelkUiKit::OptionColor, Align::Center, 0, -10, Win->Width(), 24);
    _close = PanelKit::Btn(Win, "X", {1, 1}, {-8, -8}, {26, 22}, [this] { CloseWindow(); }, 13);
    _body = ZelkUiKit::Stretch("Govde", Win, 14, 14, 44, 50);
}

void ZelkSlotWindow::AddSlot(float x, std::string_view caption)
{
    // The index is taken before the push, so the first slot gets 0; the click handler keeps its
    // own copy, and Redraw relies on the same numbering.
    const auto cell = int32_t(_slots.size());
    _slots.push_back(PanelKit::Slot(_body, x, -4, [this, cell](bool left) { CellClicked(cell, left); }));
    PanelKit::Label(_body, caption, 10, {0.7f, 0.7f, 0.7f, 1}, Align::Center, x - 8, -52, 62, 14);
}

Ref<Button> ZelkSlotWindow::AddAction(std::string_view caption, float x, std::function<void()> action)
{
    return PanelKit::Btn(Win, caption, {0.5f, 0}, {x, 14}, {110, 26}, std::move(action), 13);
}

void ZelkSlotWindow::ShowWindow()
{
    ShowWin(true);
    if (_bag)
        _bag->OpenBag();
}

void ZelkSlotWindow::CloseWindow()
{
    // Closing a window that is not open must not reach the service's Close.
    if (!Open())
        return;
    ShowWin(false);
    if (Service())
        Service()->Close();
}

/// The bag of a phone reaches so far that the panel would cover its first cells: it gives way to the left.
void ZelkSlotWindow::LateUpdate()
{
    const ZelkW5BagWin* const bag = Open() && ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5BagWin>() : nullptr;
    if (!bag || !bag->Win->IsShown())
        return Engine::Rest();
    constexpr size_t left = 0, right = 3;    // of the lower corners
    const auto own = Win->WorldCorners();
    // World length of one unit of the parent, the unit Position counts in. A window 300 wide at
    // scale 1.5 covers 450 such units; if its corners are 900 apart, unit is 2.
    const float unit = (own[right].X - own[left].X) / (Win->Width() * Win->MyNode().Scale().X);
    const float room = (bag->Win->Rect()->WorldCorners()[left].X - own[right].X) / unit - ZelkW5BagWin::PairGap;
    const float leftmost = Win->Position().X + (Win->Parent()->WorldCorners()[left].X - own[left].X) / unit;
    const float touching = Win->Position().X + room;
    // With home at 100 and leftmost at 20, touching 60 puts the window at 60, and touching 150
    // leaves it at 100, as it never goes right of home. Touching 10 would push it past the
    // parent's left edge, so it stays at home and lets the bag overlap.
    Win->SetPosition({std::round(touching < leftmost ? _home.X : std::min(touching, _home.X)), _home.Y});
}

void ZelkSlotWindow::Redraw()
{
    if (const Ztl::ZelkPanelService* const service = Service())
        for (size_t x = 0; x < _slots.size(); x++)
            PanelKit::SetCell(_slots[x], service->Cell(int32_t(x)));
}

void ZelkSlotWindow::CellClicked(int32_t x, bool left)
{
    Ztl::ZelkPanelService* const service = Service();
    // Only a right click on a filled cell goes on; a left click, an empty cell or a missing
    // service ends here without a word.
    if (left || !service || !service->Cell(x))
        return;
    const auto free = Items::ZelkWorkPanel::FreeBagCell(service->Items, Items::ZelkPanels::Bag);
    if (!free)
        return Say(Game::ZelkTexts::ByKey("ROLLINGHELP_BEIBAO_0825_001"));
    ZelkNotice::Tell("canta", service->Items.Move(service->Cell(x), free->Panel, free->X, free->Y));
    Dirty();
}

bool ZelkSlotWindow::Takes(const ZelkItemCell& cell) const { return Open() && cell.panel == Items::ZelkPanels::Bag; }

void ZelkSlotWindow::Say(std::string_view text)
{
    if (!text.empty() && ZelkChatBox::Current)
        ZelkChatBox::Current->Answer(PanelKit::Fmt(ZelkUiText::T(text)));
}

}
