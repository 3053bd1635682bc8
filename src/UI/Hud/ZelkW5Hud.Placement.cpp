// Where the pieces stand in narrow windows and on phones.
#include <cmath>

#include "Base/Log.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5HudBars.h"
#include "UI/Hud/ZelkW5HudChat.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

// Places the second bar, the cast bar and the menu in a desktop window, and rearranges the HUD for
// phones, where the menu hangs from the top and opens on demand. LayoutMobile sets MobileMenuTop,
// which stops PlaceMenu and lets PlaceMobileTop and ToggleMobileMenu act. Opening and closing go
// through ShowMobileMenu, which records _mMenuOpen and brings the target, the player's frame and
// the tracker into line with it.
constexpr float RowGap = 6;

Ref<Box> guided;        // what a guide has opened the menu for
bool talked = false;    // in the last frame

void SetY(const Ref<Box>& box, float y)
{
    if (box)
        box->SetPosition({box->Position().X, y});
}

}

void ZelkW5Hud::LayoutDesktop()
{
    const float aboveBar = Th().baseline + Th().slotPlateH + Th().slot2Lift;
    ZelkW5Ui::Place(_bar2, BottomCenter, BottomCenter, {0, aboveBar});
    // The second bar's height is counted whether or not that bar is shown, so the cast bar doesn't
    // jump when it is folded.
    ZelkW5Ui::Place(_cast, BottomCenter, BottomCenter, {0, aboveBar + (_bar2 ? _bar2->Height() : 0) + Th().castLift});
}

void ZelkW5Hud::PlaceMenu()
{
    if (!MobileMenuTop && _menu && _bar && _root->Height() > 1)
        MenuRaised = ZelkW5HudMenu::Instance->MakeRoom({_bar, _bar2});
}

bool HudPlaces::StackTop(Vec3& topRight, Vec3& topLeft) const
{
    topRight = topLeft = {};
    if (!_menu)
        return false;
    const auto menu = _menu->WorldCorners();
    // Corner 1 serves as the top left and corner 2 as the top right. The sides are always the main
    // row's; the height is the extra row's while that is seen.
    const Vec3 top = IsSeen(_menuExtra) ? _menuExtra->WorldCorners()[1] : menu[1];
    topLeft = {menu[1].X, top.Y, top.Z};
    topRight = {menu[2].X, top.Y, top.Z};
    return true;
}

void HudPlaces::LiftAboveMenu(const Ref<Box>& rt, float baseY)
{
    if (!rt)
        return;
    Vec3 right, left;
    // The menu's top is turned into a height above the parent's lower edge: a top at -180 in a
    // parent that begins at -300 gives 120, plus Apart. The larger of this and baseY wins, so the
    // piece is never put below baseY.
    if (const Ref<Box> parent = rt->Parent(); parent && Instance && Instance->MenuRaised && Instance->StackTop(right, left))
        baseY = std::max(baseY, parent->MyNode().ToLocal(right).Y - parent->Area().Y + Apart);
    SetY(rt, baseY);
}

// ---- phones

void ZelkW5Hud::LayoutMobile()
{
    MobileSafe();
    MobileMenuTop = true;
    MenuRaised = false;
    const auto isWindow = [](const ZelkW5Esc::Layer& layer) { return layer.order == ZelkW5Esc::Window && layer.IsOpen(); };
    const auto isSeen = [=, this] {    // it isn't while it lies below a talk or a window; at the end of the stay all closes
        return MobileMenuOpen()
               && (_menu->Find<Engine::Ui::Canvas>()->Enabled() || _ui->client->Phase != Net::NetPhase::InWorld
                   || !(ZelkW5DialogUi::Talks() || std::ranges::any_of(ZelkW5Esc::Layers(), isWindow)));
    };
    ZelkW5Esc::Register(this, ZelkW5Esc::Popup, isSeen, [this] { return ToggleMobileMenu(), true; });
    const float below = _menu ? ZelkW5HudMenu::Instance->HangFrom(Th().safeEdge) : 0;
    // Heights are negative below the top edge, so the smaller one is the lower. With 120 taken by
    // the menu, a target at -90 goes down to -120, and one at -150 stays.
    if (_target)
        SetY(_target, std::min(_target->Position().Y, -below));

    if (_chat)
        _chat->SetActive(false);
    ZelkW5HudBars::Instance->PutBar2Away();
    ZelkW5Ui::Place(_tracker, TopLeft, TopLeft, {Th().safeEdge + 40, -(Th().playerPos.Y + Th().playerSize.Y + 14)});
    Base::Log::Info("[W5-HUD] mobil yerleşim: menü üst ortada, hedef {0:F0}, sohbet kapalı, F çubuğu gizli, görev izi solda",
                    _target ? _target->Position().Y : 0.0f);
}

void ZelkW5Hud::MobileSafe()
{
    if (!_root || !Game::ZelkMobileMode::On())
        return;
    const Engine::Rect safe = ZelkW5Mobil::SafeFrac();
    // The anchors are fractions of the parent, and with zero offsets the root fills just the safe
    // part; what hangs in it moves along.
    _root->SetAnchors({safe.X, safe.Y}, {safe.Right(), safe.Top()});
    _root->SetOffsets({}, {});
}

void ZelkW5Hud::PlaceMobileTop(const Ref<Box>& topBtn)
{
    if (!MobileMenuTop || !topBtn)
        return;
    // The distance from the top of _scaled to the button's lower edge, plus the gap: a top at 400
    // and an edge at 350 give 56.
    const float top = _scaled->Area().Top() - RectIn(*topBtn, *_scaled).Y + RowGap;
    // Changes of less than half a unit are ignored, so the target and the menu aren't placed again
    // for nothing.
    if (std::abs(top - _mTop) < 0.5f)
        return;
    _mTop = top;
    SetY(_target, -top);
    if (_menu)
        ZelkW5HudMenu::Instance->HangFrom(top);
}

void ZelkW5Hud::ToggleMobileMenu()
{
    if (!MobileMenuTop || !_menu)
        return;
    ShowMobileMenu(!_mMenuOpen, /*aboveWindows*/ true);
}

void ZelkW5Hud::ShowMobileMenu(bool on, bool aboveWindows)
{
    _mMenuOpen = on;
    ZelkW5HudMenu::Instance->Show(on, aboveWindows);
    for (const Ref<Box>& piece : {_target, PlayerRect()})
        if (piece)
            ShowAsGroup(piece, !ZelkW5HudMenu::Covers(piece));
    ZelkW5HudTracker::Instance->MobileTrackerChatSync();
}

/// Once for each thing that a guide points at; from then on it points at the menu's button while that is closed.
bool ZelkW5Hud::MobileGuideOpen()
{
    Ref<Box> target;
    // Current is looked at last, so it wins when both balloons point into the rows.
    for (const Ref<ZelkW5GuideBalloon>& balloon : {ZelkW5GuideBalloon::Other, ZelkW5GuideBalloon::Current})
        if (balloon && InRows(balloon->Target()))
            target = balloon->Target();
    // Has to run ahead of the returns below, so that the start of a talk is noticed once, in the
    // first call that sees it.
    const bool talks = ZelkW5DialogUi::Talks(), talkBegins = !std::exchange(talked, talks) && talks;
    if (_mMenuOpen && talkBegins)    // else it would hide the answers
        ShowMobileMenu(true, /*aboveWindows*/ false);
    if (!MobileMenuTop || !target) {
        guided = {};
        return false;
    }
    // The test for a talk stands first so that guided isn't updated during one; the same target
    // can then still open the menu afterwards. If the menu is open already, the target is noted
    // and counts as dealt with.
    if (talks || std::exchange(guided, target) == target || _mMenuOpen)
        return false;
    ShowMobileMenu(true, /*aboveWindows*/ false);
    return true;
}

bool HudPlaces::InRows(const Ref<Box>& t) const
{
    const auto holds = [&](const Ref<Box>& row) { return row && t->MyNode().IsBelow(row->MyNode()); };
    return t && (holds(_menu) || holds(_menuExtra));
}

bool ZelkW5Hud::MenuRowClosed(const Ref<Box>& r) const { return MobileMenuTop && !_mMenuOpen && (r == _menu || r == _menuExtra); }

void ZelkW5Hud::ToggleMobileChat(const Ref<Box>& above)
{
    if (!_chat)
        return;
    // Placed only when it is about to open: above the given piece, but never lower than the
    // baseline.
    if (!ChatOpen() && above)
        SetY(_chat, std::max(Th().baseline, RectIn(*above, *_scaled).Top() - _scaled->Area().Y + Apart));
    ZelkW5HudChat::Instance->ShowChannelMenu(false);    // it would be there again with the chat
    _chat->SetActive(!ChatOpen());
    ZelkW5HudTracker::Instance->MobileTrackerChatSync();
}

}
