#include "UI/Trade/ZelkW5OnlinePrizeUi.h"

#include "Base/Text.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Items/GiftMessages.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkGameUi.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkNoticeOut.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiText.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using Gifts::ZelkGifts;
using Protocol::Game::GiftMessages::OnlinePrizePanel;
using ZelkW5Ui::Img;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::Th;
namespace Kit = ZelkW5KitYapi;

namespace {

const ZelkW5FeatureHook<ZelkW5OnlinePrizeUi> hook("W5CevrimiciOdul");

constexpr const char* Dialog = "ui_onlinePrizeDlg_withitem";
constexpr Vec2 BottomCentre{0.5f, 0};
constexpr int32_t MinutesADay = 24 * 60;

}

ZelkW5OnlinePrizeUi::ZelkW5OnlinePrizeUi()
    : _gifts([] { return Systems::ZelkSystems::Instance ? Systems::ZelkSystems::Instance->Gift() : nullptr; },
             [this](ZelkGifts& gifts) {
                 std::vector<Base::Subscription> heard;
                 heard.push_back(gifts.PrizeTimerStarted.Subscribe([this](int32_t minutes) { OnTimer(minutes); }));
                 heard.push_back(gifts.PrizeClosed.Subscribe([this] { OnClosed(); }));
                 heard.push_back(gifts.Link.LeftWorld.Subscribe([this] { OnClosed(), _lastLevel = -1; }));
                 return heard;
             })
{}

bool ZelkW5OnlinePrizeUi::Ready(const ZelkGameUi& ui) { return ui.Items && ZelkLayouts::Exists(Dialog); }

void ZelkW5OnlinePrizeUi::Build()
{
    BuildPanel();
    BuildBadge();
    KeepDressed();
    if (Ui->Chat)
        StandAbove(&Ui->Chat->MyNode());
    OnClosed();
}

void ZelkW5OnlinePrizeUi::BuildPanel()
{
    _panel = &Kit::Window(Scaled, Dialog, {PanelW, ItemH}, BottomCentre, BottomCentre)->Rect();
    _panel->Add<ZelkW5WindowDragAny>()->target = _panel;
    Kit::Drawing(_panel, "pic_baoxiang", Kit::VavozoSprite(Dialog, "pic_baoxiang"), 10, 10);
    _panelTime = Kit::Label(_panel, "lb_getPrizeTime", 69, 20.5f, 181, 28);
    _claim = Kit::Button(_panel, "bn_lingqu", ZelkNoticeOut::T(ClaimText), true, [this] { Claim(); }, 258, 20.5f);
    ZelkW5Ui::PlaceTL(Kit::SmallButton(_panel, "bn_up", "−", false, [this] { Swap(true); }, 0, 0)->Rect(), 362, 20.5f, 28, 28);
    for (int32_t i = 0; i < 4; i++) {
        const Ref<Box> frame = Kit::CellFrame(_panel, Base::Format("PIC_L{0}", i + 1), 91 + 59 * float(i), 69);
        _cells.push_back(ZelkItemCell::Build(frame, Base::Format("Hucre{0}", i), 0, 0, Kit::Slot, OnlinePrizePanel, i, 0,
                                             Ui->Items, /*slotBg*/ false));
        _cells.back()->viewOnly = true;
    }
}

void ZelkW5OnlinePrizeUi::BuildBadge()
{
    _badge = ZelkW5Ui::R("U5OdulRozet", Scaled, BottomCentre, {}, {88, 88}, BottomCentre);
    _glow = Img(ZelkW5Ui::R("Parilti", _badge, {0.5f, 1}, {0, -BadgeD / 2}, {BadgeD + 28, BadgeD + 28}), ZelkW5Ui::Circle());
    const Ref<Box> disc = ZelkW5Ui::TL("Daire", _badge, 12, 0, BadgeD, BadgeD);
    ZelkUiKit::Panel(disc, {0.07f, 0.05f, 0.03f, 0.92f}, /*frame*/ false)->SetSprite(ZelkW5Ui::Circle());
    disc->Add<ZelkClickRelay>()->onLeft = [this] { Swap(false); };
    Img(Stretch("Kenar", disc, -2, -2, -2, -2), ZelkW5Ui::Ring(88), Th().gold);
    Img(Stretch("Sandik", disc, 8, 8, 8, 8), Kit::VavozoSprite(Dialog, "pic_baoxiang"))->SetKeepsAspect(true);
    _dot = Img(ZelkW5Ui::TR("Nokta", disc, 2, 2, 16, 16), ZelkW5Ui::Circle(), {0.9f, 0.2f, 0.15f});
    const Ref<Box> time = ZelkW5Ui::BL("Sure", _badge, 2, 0, 84, 22);
    Img(time, Color{0, 0, 0, 0.65f});
    _badgeTime = ZelkW5Ui::Text(Stretch("Yazi", time, 2, 0, 2, 0), "", 15, Th().goldHi, Align::Center);
}

float ZelkW5OnlinePrizeUi::Clock() { return ClockHook ? ClockHook() : Engine::Time::Real(); }
bool ZelkW5OnlinePrizeUi::ItemOpen() const { return _panel->MyNode().ActiveSelf(); }
bool ZelkW5OnlinePrizeUi::BarOpen() const { return _badge->MyNode().ActiveSelf(); }
std::string ZelkW5OnlinePrizeUi::TimeLabel() const
{
    return ItemOpen() ? _panelTime->Text() : BarOpen() ? _badgeTime->Text() : "";
}

std::string ZelkW5OnlinePrizeUi::CellView() const
{
    std::vector<std::string> shown;
    for (const Ref<ZelkItemCell>& cell : _cells)
        shown.push_back(cell->Item() ? Base::Format("{0}×{1}", cell->Item()->ExcelId, cell->Item()->Count) : "-");
    return Base::Join(shown, ",");
}

void ZelkW5OnlinePrizeUi::OpenTier(int32_t minutes, bool compact)
{
    _dueAt = Clock() + (minutes > MinutesADay ? 0 : float(minutes) * 60);
    ShowFace(compact);
}

void ZelkW5OnlinePrizeUi::Swap(bool toBar)
{
    Engine::Preferences::Set(CompactPref, int32_t(toBar));
    Engine::Preferences::Save();
    ShowFace(toBar);
}

void ZelkW5OnlinePrizeUi::ShowFace(bool compact)
{
    _panel->SetActive(!compact);
    _badge->SetActive(compact);
    _placedAt.reset();
    Place();
    ShowTime();
}

void ZelkW5OnlinePrizeUi::OnClosed()
{
    _panel->SetActive(false);
    _badge->SetActive(false);
}

void ZelkW5OnlinePrizeUi::Claim()
{
    if (SecondsLeft() <= 0 && _gifts.Now())
        _gifts.Now()->ClaimPrizeUnchecked();
}

void ZelkW5OnlinePrizeUi::FirstOpen()
{
    if (std::string why; _gifts.Now())
        _gifts.Now()->OpenPrize(why);
}

void ZelkW5OnlinePrizeUi::Place()
{
    const auto& hud = ZelkW5Hud::Instance;
    const Ref<Box> face = ShownRect(), bar = !hud                                                    ? nullptr
                                             : hud->Bar2Rect() && hud->Bar2Rect()->MyNode().Active() ? hud->Bar2Rect()
                                                                                                     : hud->BarRect();
    if (!bar || (_placedAt && *_placedAt != face->Position()))
        return ZelkW5WindowDrag::KeepInside(face);
    const Engine::Rect& area = bar->Area();
    if (const auto corner = Scaled->FromScreen(bar->ToScreen({area.X + area.Width, area.Y + area.Height}, bar->CanvasCamera()),
                                               Scaled->CanvasCamera()))
        face->SetPosition(*(_placedAt = Vec2{ItemOpen() ? 50 : corner->X - face->Width() / 2, corner->Y - Scaled->Area().Y + 8}));
}

void ZelkW5OnlinePrizeUi::ShowTime()
{
    constexpr float pulseSeconds = 1.2f;
    const auto [minutes, seconds] = std::div(int(SecondsLeft()), 60);
    const bool due = ClaimActive();
    _panelTime->SetText(Game::ZelkTexts::Format(ZelkNoticeOut::CFormat(ZelkNoticeOut::T(TimeText), {minutes, seconds})));
    _badgeTime->SetText(due ? ZelkW5Ui::Up(ZelkUiText::T("W5.SM.TAKE")) : Base::Format("{0:00}:{1:00}", minutes, seconds));
    _claim->button->SetInteractable(due);
    _dot->SetEnabled(due);
    _glow->SetEnabled(due);
    if (!due)
        return;
    const float phase = std::fmod(Engine::Time::Real(), pulseSeconds) / pulseSeconds;
    _glow->SetColor({1, 0.8f, 0.35f, 0.65f * (1 - phase)});
    Box::Of(_glow->MyNode())->SetScale(0.85f + 0.35f * phase);
}

void ZelkW5OnlinePrizeUi::Update()
{
    const bool inWorld = _gifts.Now() && Ui->client->SelfReady && Ui->client->combat;
    if (const int32_t before = std::exchange(_lastLevel, inWorld ? Ui->client->combat->Level : -1);
        inWorld && before > 0 && before != _lastLevel && !Open())
        FirstOpen();
    if (!Open())
        return;
    Place();
    ShowTime();
    if (ItemOpen())
        std::ranges::for_each(_cells, [](const Ref<ZelkItemCell>& cell) { cell->Refresh(); });
}

}
