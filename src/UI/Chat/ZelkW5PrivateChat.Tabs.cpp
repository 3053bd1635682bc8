/*
 * Keeps private talks within reach while their windows are not in front. Lines that found no open
 * window wait in _queue behind a blinking tip, and a click on it moves one partner's lines into
 * that partner's window. Minimised talks become tabs stacked up the right edge, which flash when a
 * line comes in. The third part moves the talks' container out of the HUD, above other windows,
 * and puts it back later. The three Tick methods are called from Update and work on unscaled time
 * or on the present layout, so what they place follows the HUD from frame to frame.
 */
#include "UI/Chat/ZelkW5PrivateChat.h"

#include "Engine/Core/Rects.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Chat/ChatKit.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudSigns.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5BoostIcons.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using Mini = ZelkW5PrivateChat::Mini;
namespace Time = Engine::Time;

namespace {

constexpr uint32_t TooManyTabsText = 25399;

// A negative flashUntil means a steady tab. While flashing, the picture swaps every 0.4 seconds:
// at flashT 0.5 the quotient is 1, which is odd and therefore dark; at 0.9 it is 2 and the tab is
// lit again.
void PaintMini(const Mini& mini)
{
    constexpr float FlashStep = 0.4f;
    const bool flashing = mini.flashUntil >= 0, dark = flashing && int(mini.flashT / FlashStep) % 2 == 1;
    mini.w->Show("PIC_ACTIVE", !dark);
    mini.w->Show("PIC_INACTIVE", dark);
    if (const Ref<Label> name = mini.w->Text("LABEL_NAME"))
        name->SetColor(flashing ? ZelkW5PrivateChat::MiniFlash : mini.kit ? ZelkW5Skin::GoldHi : Color{0, 0, 0, 1});
}

}

// ---- the tip

bool ZelkW5PrivateChat::TipShown() const { return _tip && _tip->MyNode().ActiveSelf(); }

// Does nothing while the tip is visible, so further lines don't restart its blinking. Otherwise it
// is painted and placed at once rather than at the next tick, where it would show its old place
// first.
void ZelkW5PrivateChat::ShowTip()
{
    if (!_tip || TipShown())
        return;
    _tipTime = 0;
    _tip->MyNode().SetActive(true);
    _tip->MyNode().SetLastSibling();
    PaintTip();
    PlaceTip();
    StandClear();
}

void ZelkW5PrivateChat::TickTip()
{
    if (!TipShown())
        return;
    _tipTime += Time::UnscaledDelta();
    PaintTip();
    // StandClear merely shifts the tip from where it stands, so its regular place must be set
    // first. Without that the tip would not come back once the piece that pushed it has gone.
    PlaceTip();
    StandClear();
}

void ZelkW5PrivateChat::PaintTip()
{
    constexpr std::array Dots = {"POINT_0", "POINT_1", "POINT_2", "POINT_3", "POINT_4", "POINT_5"};
    // Both pictures hang on the same step count. At step 9 the light background shows (9 % 2 = 1)
    // and the first two points are lit (9 % 7 = 2); the remainder 0 gives a moment without points.
    const size_t steps = size_t(_tipTime / TipStep);
    _tip->Show("BACK_NORMAL", steps % 2 == 0);
    _tip->Show("BACK_LIGHT", steps % 2 == 1);
    for (size_t i = 0; i < Dots.size(); i++)
        _tip->Show(Dots[i], i < steps % (Dots.size() + 1));
}

/// Left of the HUD's menu, or above it where that has had to move up; on a phone right of its menu's button.
void ZelkW5PrivateChat::PlaceTip()
{
    const Ref<HudPlaces> hud = HudPlaces::Instance;
    if (!hud || !hud->MenuRect())
        return ZelkW5Ui::Place(&_tip->Rect(), BottomRight, BottomRight, {-560, 8});
    if (const Ref<ZelkMobileHud> touch = hud->Touch()) {    // the mail blinks on the left of its menu
        const Engine::Rect& menu = touch->MenuButton->Area();
        const Vec3 beside = touch->MenuButton->MyNode().ToWorld({menu.Right() + ZelkMobileHud::ClearGap, menu.Y, 0});
        Vec2 at = ChatKit::InBox(*Container, beside);
        if (const Ref<Box> badge = ZelkW5BoostIcons::VipRect(); badge && badge->MyNode().Active()) {
            // Corner 0 is the lower left and corner 2 the upper right. The tip's own size is
            // multiplied by its scale, since the comparison is made in the container's units.
            const auto corners = badge->WorldCorners();
            const Vec2 low = ChatKit::InBox(*Container, corners[0]), high = ChatKit::InBox(*Container, corners[2]),
                       size = _tip->Rect().Size() * _tip->MyNode().Scale().X;
            if (at.X < high.X && at.X + size.X > low.X && at.Y < high.Y && at.Y + size.Y > low.Y)
                at.Y = low.Y - size.Y;    // below it
        }
        return ZelkW5Ui::Place(&_tip->Rect(), {0.5f, 0.5f}, {0, 0}, at);
    }
    Vec2 corner = ChatKit::InBox(*Container, hud->MenuRect()->WorldCorners()[0]) - Vec2{4, 0};
    // A raised menu changes just the height: the tip then sits 8 above the stack's top left
    // corner, while X still comes from the menu itself.
    if (Vec3 topRight, topLeft; hud->MenuRaised && hud->StackTop(topRight, topLeft))
        corner.Y = ChatKit::InBox(*Container, topLeft).Y + 8;
    if (const Ref<Box> bar = hud->BarRect(); bar && bar->MyNode().Active()) {
        const Vec2 end = ChatKit::InBox(*Container, bar->WorldCorners()[2]);
        // The tip reaches left from corner by its scaled width. With corner.X at 100 and a width
        // of 60 its left edge is 40, so a bar that ends at X 50 and Y 30 lifts it to Y 34.
        if (corner.X - _tip->Rect().Width() * _tip->MyNode().Scale().X < end.X && corner.Y < end.Y)
            corner.Y = end.Y + 4;    // on small screens the shortcuts reach up to the menu
    }
    ZelkW5Ui::Place(&_tip->Rect(), {0.5f, 0.5f}, BottomRight, corner);
}

/// Other signs push it to the left, where the upper bar of shortcuts and the prize may stand.
void ZelkW5PrivateChat::StandClear()
{
    constexpr float gap = 4;
    const Ref<Box> tip = &_tip->Rect();
    HudSigns::StandApart(tip);
    const auto stepAbove = [&](const Ref<Box>& piece) {
        if (!HudParts::IsSeen(piece))
            return;
        // Both rectangles are taken in the space of the tip's parent, so their difference can be
        // added to its position. A tip with its bottom at 10 under a piece whose top is 40 moves
        // up by 34 and ends 4 above it.
        const Engine::Rect mine = HudParts::RectIn(*tip, *tip->Parent()), other = HudParts::RectIn(*piece, *tip->Parent());
        if (Overlap(mine, other))
            tip->SetPosition(tip->Position() + Vec2{0, other.Top() + gap - mine.Y});
    };
    stepAbove(HudPlaces::Instance ? HudPlaces::Instance->Bar2Rect() : nullptr);
    stepAbove(ZelkW5OnlinePrizeUi::Instance ? ZelkW5OnlinePrizeUi::Instance->ShownRect() : nullptr);
}

void ZelkW5PrivateChat::ClickTip()
{
    if (!_queue.empty()) {
        // A copy, because the entry it comes from is erased from _queue below while first.Gid is
        // still being compared.
        const Waiting first = _queue.front();
        if (Open(first.Gid, first.Name)) {
            Win& win = *Find(first.Gid);
            for (const Waiting& line : _queue)
                if (line.Gid == first.Gid)
                    AppendWaiting(win, line);
            // AppendWaiting doesn't redraw, so this single call serves all the lines just added.
            Redraw(win);
        }
        // The partner's lines go even if Open refused, for instance because he has been
        // blacklisted meanwhile. Otherwise he would stay at the front and block those behind him.
        std::erase_if(_queue, [&](const Waiting& line) { return line.Gid == first.Gid; });
    }
    if (_tip && _queue.empty())
        _tip->MyNode().SetActive(false);
}

// ---- tabs

void ZelkW5PrivateChat::Minimise(Win& win)
{
    if (_minis.size() >= MaxMini)
        return Tell(TooManyTabsText);
    Hide(win);
    // Marks the talk as alive although its window is hidden: Route still adds lines to it,
    // LetGoOfHidden spares it, and Show keeps its text.
    win.mini = true;
    if (std::optional<Mini> mini = BuildMini(win)) {
        _minis.push_back(*mini);
        AdjustMini();
    }
}

// A gid without a tab is fine, as Open calls this for any talk. It removes the tab but leaves
// win.mini alone, which Show still has to read.
void ZelkW5PrivateChat::RemoveMini(uint32_t gid)
{
    const auto mini = std::ranges::find(_minis, gid, &Mini::gid);
    if (mini == _minis.end())
        return;
    mini->w->MyNode().Dismiss();
    _minis.erase(mini);
    AdjustMini();
}

void ZelkW5PrivateChat::AdjustMini()
{
    constexpr float Lowest = 240, TabHeight = 20, ForFingers = 1.3f;
    for (float i = 0; Mini & mini : _minis) {
        const float scale = (mini.kit ? KitScale : 1) * (ZelkW5Mobil::On() ? ForFingers : 1);
        mini.w->Rect().SetScale(scale);
        // The postfix i++ counts the tabs from the bottom. With a scale of 1.3 a tab is 26 high,
        // so the first three stand at 240, 266 and 292.
        ZelkW5Ui::Place(&mini.w->Rect(), BottomRight, BottomRight, {0, Lowest + TabHeight * scale * i++});
        mini.flashUntil = -1;
        PaintMini(mini);
    }
}

// A new line during the flashing starts the five seconds afresh. Without a tab nothing happens,
// which lets Route call this for open windows, too.
void ZelkW5PrivateChat::Flash(uint32_t gid)
{
    constexpr float FlashSeconds = 5;
    if (const auto mini = std::ranges::find(_minis, gid, &Mini::gid); mini != _minis.end()) {
        mini->flashT = 0;
        mini->flashUntil = Time::Unscaled() + FlashSeconds;
    }
}

void ZelkW5PrivateChat::TickMinis()
{
    for (Mini& mini : _minis) {
        ZelkMobileHud::KeepClear(&mini.w->Rect(), 0);
        if (mini.flashUntil < 0)
            continue;
        mini.flashT += Time::UnscaledDelta();
        // Reset before PaintMini runs, so the last paint leaves the tab in its steady look.
        if (Time::Unscaled() > mini.flashUntil)
            mini.flashUntil = -1;
        PaintMini(mini);
    }
}

// ---- above another window

bool ZelkW5PrivateChat::Lifted() const { return _liftScaled && Container->Parent() == _liftScaled; }

void ZelkW5PrivateChat::LiftAbove(const Ref<Box>& layer, std::function<bool()> keep)
{
    if (!layer || !layer->Parent())
        return;
    // The way back is noted on the first lift alone. A second one, made while lifted, would take
    // _liftScaled for the home and the HUD's place would be lost.
    if (!Lifted()) {
        _home = Container->Parent();
        _homeIndex = MyNode().SiblingIndex();
    }
    if (!_liftRoot) {
        _liftRoot = ZelkW5Ui::Stretch("OzelSohbetUst", layer->Parent());
        _liftScaled = Box::Create("Olcek", _liftRoot);
    }
    Node& root = _liftRoot->MyNode();
    root.SetParent(&layer->Parent()->MyNode());
    root.SetActive(true);
    ZelkW5Front::RaiseFeature(&root);    // so that a press brings it up again
    // Going last first means that the layer's index is read when the root no longer stands below
    // it. With the root at 1 and the layer at 3, the layer moves to 2 and the root gets 3,
    // directly above.
    root.SetLastSibling();
    root.SetSiblingIndex(layer->MyNode().SiblingIndex() + 1);
    _liftScaled->SetPlace(_home->Place());
    _liftScaled->MyNode().SetScale(_home->MyNode().Scale());
    MyNode().SetParent(&_liftScaled->MyNode());
    _keepLifted = std::move(keep);
}

/// The talks belong to the HUD, which lies below all windows: one that opens would hide behind those that are open.
void ZelkW5PrivateChat::LiftAboveWindows()
{
    // Decides whether to lift and is then handed on as the condition for staying lifted. The
    // talks' own windows are left out, or they would keep themselves up.
    const auto isAnotherOpen = [this] {
        return std::ranges::any_of(ZelkW5Esc::Layers(), [this](const ZelkW5Esc::Layer& layer) {
            const auto isOwner = [&](const auto& win) { return layer.owner == ZelkW5Esc::Owner(win.get()); };
            return layer.order == ZelkW5Esc::Window && layer.IsOpen() && std::ranges::none_of(_wins, isOwner);
        });
    };
    const Ref<ZelkW5Windows> host = ZelkW5Windows::Instance;
    if (!host || !isAnotherOpen())
        return;
    LiftAbove(host->Root, isAnotherOpen);
    ZelkW5Front::RaiseFeature(&_liftRoot->MyNode());
}

void ZelkW5PrivateChat::TickLift()
{
    if (!Lifted())
        return;
    if (!_home)    // it goes with the HUD
        return _liftRoot->MyNode().Destroy();
    if (AnyOpen() && _keepLifted && _keepLifted()) {
        // Copied again in each lifted frame, so that the talks follow a change of the HUD's size
        // or scale.
        _liftScaled->SetPlace(_home->Place());
        _liftScaled->MyNode().SetScale(_home->MyNode().Scale());
        return;
    }
    Lower();
}

// Needs a living _home, hence the checks in its callers. The container leaves before _liftRoot is
// switched off, and the root is kept for the next lift.
void ZelkW5PrivateChat::Lower()
{
    MyNode().SetParent(&_home->MyNode());
    MyNode().SetSiblingIndex(_homeIndex);
    _liftRoot->SetActive(false);
    _keepLifted = {};
}

}
