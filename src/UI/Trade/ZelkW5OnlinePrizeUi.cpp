/*
 * Runs the countdown to the online prize and shows it on one of two faces, the panel or the badge.
 * The gift system's timer event goes through OpenTier, which turns minutes into a deadline, and
 * ShowFace, which switches the faces. While one is open, Update places it above the action bar
 * again and rewrites the time each frame. Many methods ask which face is active, so that must be
 * settled before they are called.
 */
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"

#include "Base/Text.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkGifts.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Gifts::ZelkGifts;

static constexpr int32_t MinutesADay = 24 * 60;

ZelkW5OnlinePrizeUi::ZelkW5OnlinePrizeUi()
    : _gifts(Systems::Running<ZelkGifts>, [this](ZelkGifts& gifts) {
          // Leaving the world also forgets the level, so that the first one read after coming back
          // isn't taken for a level gained.
          return AllOf(gifts.PrizeTimerStarted.Subscribe([this](int32_t minutes) { OnTimer(minutes); }),
                       gifts.PrizeClosed.Subscribe([this] { OnClosed(); }),
                       gifts.Link.LeftWorld.Subscribe([this] { OnClosed(), _lastLevel = -1; }));
      })
{}

double ZelkW5OnlinePrizeUi::Clock() { return ClockHook ? ClockHook() : Engine::Time::Real(); }
bool ZelkW5OnlinePrizeUi::ItemOpen() const { return _item.Rect->MyNode().ActiveSelf(); }
bool ZelkW5OnlinePrizeUi::BarOpen() const { return _badge->MyNode().ActiveSelf(); }
bool ZelkW5OnlinePrizeUi::BadgeGlowing() const { return BarOpen() && _glow->Enabled(); }
bool ZelkW5OnlinePrizeUi::Moved() const { return _item.Drag->Moved; }
bool ZelkW5OnlinePrizeUi::PreferCompact() { return Engine::Preferences::Int(CompactPref, 1) != 0; }
std::string ZelkW5OnlinePrizeUi::ClaimLabel() const { return (ItemOpen() ? _item : _bar).Claim->label->Text(); }

Vec2 ZelkW5OnlinePrizeUi::ChestSize() const
{
    const Ref<Image> chest = (ItemOpen() ? _item : _bar).Chest;
    return chest ? chest->Box().Size() : Vec2{};
}

bool ZelkW5OnlinePrizeUi::Covers(const Engine::Rect& piece, const Box& space)
{
    // Only the open panel counts as covering; the badge doesn't. The panel's rectangle is first
    // brought into the caller's space, as the two can only be compared there.
    return Instance && Instance->ItemOpen() && Overlap(piece, HudParts::RectIn(*Instance->ItemRect(), space));
}

int32_t ZelkW5OnlinePrizeUi::CellIcons() const
{
    return int32_t(std::ranges::count_if(_cells, [](const auto& cell) { return cell->icon->Enabled() && cell->icon->Sprite(); }));
}

std::pair<int32_t, int32_t> ZelkW5OnlinePrizeUi::LayerIndex() const
{
    return {MyNode().SiblingIndex(), Ui->Chat ? Ui->Chat->MyNode().SiblingIndex() : -1};
}

std::string ZelkW5OnlinePrizeUi::TimeLabel() const
{
    return ItemOpen() ? _item.Time->Text() : BarOpen() ? _badgeTime->Text() : "";
}

std::string ZelkW5OnlinePrizeUi::CellView() const
{
    std::vector<std::string> shown;
    for (const Ref<ZelkItemCell>& cell : _cells)
        shown.push_back(cell->Item() ? Base::Format("{0}×{1}", cell->Item()->ExcelId, cell->Item()->Count) : "-");
    return Base::Join(shown, ",");
}

/// The panel takes half of a phone's screen: there it folds once its prize has been taken.
void ZelkW5OnlinePrizeUi::OnTimer(int32_t minutes) { OpenTier(minutes, ZelkMobileHud::Wanted() || !ItemOpen()); }

void ZelkW5OnlinePrizeUi::OpenTier(int32_t minutes, bool compact)
{
    // 5 minutes make a deadline 300 seconds away, and 1440 a whole day. From 1441 on the number
    // isn't taken as a wait, and the prize is due at once.
    _dueAt = Clock() + (minutes > MinutesADay ? 0 : float(minutes) * 60);
    ShowFace(compact);
}

void ZelkW5OnlinePrizeUi::SetPreferCompact(bool compact)
{
    Engine::Preferences::Set(CompactPref, int32_t(compact));
    Engine::Preferences::Save();
}

void ZelkW5OnlinePrizeUi::Swap(bool toBar)
{
    // The player's own choice is saved here; a face opened by the timer goes through OpenTier and
    // leaves the preference alone.
    SetPreferCompact(toBar);
    ShowFace(toBar);
}

void ZelkW5OnlinePrizeUi::ShowFace(bool compact)
{
    // The faces are switched first, since Place and ShowTime ask which one is open. Clearing Moved
    // sends a dragged face back above the bar, and clearing _shownTime makes ShowTime write its
    // texts even if the second is the same.
    _item.Rect->SetActive(!compact);
    _badge->SetActive(compact);
    _item.Drag->Moved = false;
    _shownTime.reset();
    Lower();
    Place();
    ShowTime();
    std::ranges::for_each(_cells, [](const Ref<ZelkItemCell>& cell) { cell->Refresh(); });
}

/// It belongs to the HUD: every window is drawn over it.
void ZelkW5OnlinePrizeUi::Lower()
{
    if (Ui->Chat)
        StandAbove(&Ui->Chat->MyNode());
}

void ZelkW5OnlinePrizeUi::DragBy(Vec2 by)
{
    // With both faces closed ShownRect is null, so nothing below may run.
    if (!Open())
        return;
    // The panel's flag serves for the badge too, because Moved reads no other.
    _item.Drag->Moved = true;
    ShownRect()->SetPosition(ShownRect()->Position() + by);
    ZelkW5WindowDrag::KeepInside(ShownRect());
}

void ZelkW5OnlinePrizeUi::OnClosed()
{
    // The deadline stays in _dueAt, but ClaimActive also asks for an open face and so turns false.
    _item.Rect->SetActive(false);
    _badge->SetActive(false);
}

void ZelkW5OnlinePrizeUi::Claim()
{
    // The wait is checked here against the local clock, before the request is made.
    if (SecondsLeft() <= 0 && _gifts.Now())
        _gifts.Now()->ClaimPrizeUnchecked();
}

void ZelkW5OnlinePrizeUi::FirstOpen()
{
    if (_gifts.Now())
        ZelkNotice::Tell("odul", _gifts.Now()->OpenPrize());
}

void ZelkW5OnlinePrizeUi::Place()
{
    constexpr float aboveBar = 8;
    const bool isPhone = ZelkMobileHud::Wanted();
    const float rightOfCentre = isPhone ? 0 : 50;    // a phone's pad stands there
    const auto& hud = HudPlaces::Instance;
    const bool onSecond = hud && ZelkW5Pieces::IsShown(hud->Bar2Rect());
    const Ref<Box> face = ShownRect(), bar = onSecond ? hud->Bar2Rect() : hud ? hud->BarRect() : nullptr;
    // With no bar to stand on, or once the player has dragged it, the face keeps its position and
    // is only held inside.
    if (!bar || Moved())
        return ZelkW5WindowDrag::KeepInside(face);
    const Engine::Vec3 corner = Scaled->MyNode().ToLocal(bar->WorldCorners()[2]);
    // Turns the bar's top into a height above the lower edge of the area, from which both faces
    // are placed. The second bar's padding is taken off.
    float top = corner.Y - Scaled->Area().Y - (onSecond ? ZelkW5Ui::Th().slot2Pad : 0);
    // Also while nothing is cast: it doesn't jump. A phone has no room for both, and the hero and the chat stand above.
    if (const Ref<Box> cast = hud->CastRect(); cast && ItemOpen() && !isPhone)
        top = std::max(top, Scaled->MyNode().ToLocal(cast->WorldCorners()[2]).Y - Scaled->Area().Y);
    // The panel is centred, or 50 to the right of it off phones. The badge lines up its right side
    // with the bar's: a corner at 300 puts the middle of its 88 at 256.
    face->SetPosition({ItemOpen() ? rightOfCentre : corner.X - face->Width() / 2, top + aboveBar});
}

void ZelkW5OnlinePrizeUi::ShowTime()
{
    constexpr float pulseSeconds = 1.2f;
    const int32_t left = int32_t(SecondsLeft());
    const bool due = ClaimActive();
    // The pair is needed because the seconds are cut off: with 0.4 left it is (0, false), and a
    // moment later (0, true). The number alone wouldn't show that the prize has become due.
    if (const std::pair now(left, due); std::exchange(_shownTime, now) != now) {
        const auto [minutes, seconds] = std::div(left, 60);
        _item.Time->SetText(Game::ZelkTexts::Format(ZelkNoticeOut::CFormat(ZelkNoticeOut::T(TimeText), {minutes, seconds})));
        _badgeTime->SetText(due ? ZelkW5Ui::Capitals("W5.SM.TAKE") : Base::Format("{0:00}:{1:00}", minutes, seconds));
        _item.Claim->button->SetInteractable(due);
        _dot->SetEnabled(due);
        _glow->SetEnabled(due);
    }
    if (!due)
        return;
    // Runs from 0 to 1 every 1.2 seconds, so the glow grows from 0.85 to 1.2 while it fades.
    // Halfway its alpha is 0.325 and its scale 1.025.
    const float phase = float(std::fmod(Engine::Time::Real(), pulseSeconds) / pulseSeconds);
    _glow->SetColor({1, 0.8f, 0.35f, 0.65f * (1 - phase)});
    Box::Of(_glow->MyNode())->SetScale(0.85f + 0.35f * phase);
}

void ZelkW5OnlinePrizeUi::Update()
{
    const bool inWorld = _gifts.Now() && Ui->client->SelfReady && Ui->client->combat;
    // The level is stored every frame, or -1 outside the world, so a first reading never counts:
    // -1 to 40 does nothing, 40 to 41 calls FirstOpen. A change while a face is open is noted but
    // asks for nothing.
    if (const int32_t before = std::exchange(_lastLevel, inWorld ? Ui->client->combat->Level : -1);
        inWorld && before > 0 && before != _lastLevel && !Open())
        FirstOpen();
    // The level check above has to come before this exit, because it acts only when nothing is
    // open.
    if (!Open())
        return Engine::Rest();
    if (Engine::Time::Frame() % 30 == 0)
        Lower();
    Place();
    ShowTime();
    if (ItemOpen())
        std::ranges::for_each(_cells, [](const Ref<ZelkItemCell>& cell) { cell->Refresh(); });
}

}
