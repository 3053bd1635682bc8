/*
 * Builds and runs the legacy assistant window, which shows the day's gift and pay, the online
 * prize and the offline experience pool. Four buttons share Request, which calls the ZelkGifts
 * method it is given. Refusals and the module's reward events both pass through Say into
 * LastResult, which marks the window dirty. Refresh reads the whole state from the module again,
 * so the window keeps no copy that could go stale.
 */
#include "UI/Activity/ZelkAssistantUi.h"

#include "Base/Numbers.h"
#include "Engine/Core/Node.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkGifts.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkKeJuUi.h"
#include "UI/Activity/ZelkW5AssistantUi.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::UI {

using Base::Format;
using ZelkUiKit::PlacedButton;

namespace {

constexpr uint32_t GiftReceivedText = 1090;

// The W5 assistant takes the click if it exists; the legacy window is toggled only without it.
const PlayerAction assistantAction(
    {.Place = 270, .Menu = ActionMenu::Extra, .Name = "BN_ZhuShou", .Text = "W5.TIP.HELP", .Do = [](ZelkGameUi& ui) {
         if (ZelkW5AssistantUi::Instance)
             ZelkW5AssistantUi::Instance->RadarClick();
         else if (ui.Assistant)
             ui.Assistant->Toggle();
     }});

// Until the day's state is known, taken carries no meaning, so it is ignored and a question mark
// shown.
Markup DailyState(bool known, bool taken)
{
    return !known  ? Markup("?")
           : taken ? ZelkUiKit::Own(Markup("<color=#888>bugün alındı</color>"))
                   : ZelkUiKit::Own(Markup("<color=#5FE05F>alınabilir</color>"));
}

// Goes from not started through the countdown to ready. Rounding up keeps the countdown from
// showing 0 while time is left: 0.2 seconds reads as 1.
std::string PrizeState(const Gifts::ZelkGifts& gifts)
{
    return !gifts.PrizeWindowOpen         ? ZelkUiText::T("başlatılmadı")
           : gifts.PrizeSecondsLeft() > 0 ? ZelkUiText::T("{0} sn kaldı", std::ceil(gifts.PrizeSecondsLeft()))
                                          : ZelkUiText::T("hazır");
}

}

ZelkAssistantUi::ZelkAssistantUi() : _g(&Gifts, [this](ZelkGifts& gifts) { return Follow(gifts); }) {}

Gifts::ZelkGifts* ZelkAssistantUi::Gifts() { return Systems::Running<ZelkGifts>(); }
std::string ZelkAssistantUi::StateText() const { return _state->Text(); }

const UiPart legacyAssistantPart =
    OnCanvas<ZelkAssistantUi>(380, [](ZelkGameUi& ui) { ui.Assistant = ZelkAssistantUi::Build(ui.canvas, ui.client); });

Ref<ZelkAssistantUi> ZelkAssistantUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const auto window = Hold<ZelkAssistantUi>("Yardimci", canvas, client);
    window->BuildWindow();
    ZelkPanelWindowKit::UseGameFont(&window->MyNode());
    return window;
}

void ZelkAssistantUi::BuildWindow()
{
    // The prize countdown is shown in seconds and Follow subscribes to no event for it, so the
    // window has to refresh by time; a quarter of a second keeps the number from lagging visibly.
    RefreshEvery(0.25f);
    UsePanel("YardimciPenceresi", {0.5f, 0.5f}, {0, 20}, {420, 400});
    Title =
        ZelkUiKit::Text(ZelkW5Ui::TopStrip("Baslik", Win, 0, 0, 10, 24), "YARDIMCI", 18, ZelkUiKit::OptionColor, Align::Center);
    PlacedButton(Win, "Kapat", {{1, 1}, {-8, -8}, {66, 22}}, [this] { Toggle(); });
    _gift =
        PlacedButton(Win, "Günlük hediyeyi al", {{0, 1}, {14, -44}, {190, 28}}, [this] { Request(&ZelkGifts::TakeDailyGift); });
    _pay = PlacedButton(Win, "Günlük maaşı al", {{1, 1}, {-14, -44}, {190, 28}}, [this] { Request(&ZelkGifts::TakeDailyPay); });
    _prizeOpen =
        PlacedButton(Win, "Çevrimiçi ödülü başlat", {{0, 1}, {14, -90}, {190, 28}}, [this] { Request(&ZelkGifts::OpenPrize); });
    _prizeClaim = PlacedButton(Win, "Ödülü al", {{1, 1}, {-14, -90}, {190, 28}}, [this] { Request(&ZelkGifts::ClaimPrize); });
    for (size_t i = 0; i < _prize.size(); i++) {
        // The four cells are centred at -75, -25, 25 and 75 from the middle of the window; at 44
        // wide, a step of 50 leaves gaps of 6. A different number of cells needs a different
        // offset to stay centred.
        const Ref<Box> cell = ZelkW5Ui::R(Format("Odul{0}", i), Win, {0.5f, 1}, {float(i) * 50 - 75, -128}, {44, 44}, {0.5f, 1});
        ZelkW5Ui::Img(cell, Color{0.08f, 0.07f, 0.06f, 0.8f});
        _prize[i] = ZelkW5Ui::Stretch("Simge", cell, 3, 3, 3, 3)->Add<Image>();
        _prize[i]->SetKeepsAspect(true);
        _prize[i]->SetEnabled(false);
    }
    const Ref<Box> pool = ZelkW5Ui::TopStrip("Havuz", Win, 14, 14, 196, 14);
    ZelkW5Ui::Img(pool, Color{0, 0, 0, 0.6f});
    _bar = ZelkW5Ui::Stretch("Dolgu", pool);
    ZelkW5Ui::Img(_bar, Color{0.4f, 0.8f, 0.4f, 0.9f});
    PlacedButton(Win, "Soru jetonu al", {{0, 0}, {14, 14}, {150, 26}}, [this] { FetchToken(); });
    _state = ZelkUiKit::Text(ZelkUiKit::Rect("Durum", Win, {0, 0}, {1, 0}, {0.5f, 0}, {0, 48}, {-28, 130}), "", 12, Color(),
                             Align::TopLeft);
}

std::vector<Base::Subscription> ZelkAssistantUi::Follow(ZelkGifts& gifts)
{
    // The rewards arrive as events, apart from the request that asked for them, and each replaces
    // the text of the last result.
    return AllOf(gifts.DailyGiftReceived.Subscribe([this] { Say(Game::ZelkTexts::Get(GiftReceivedText)); }),
                 gifts.DailyPayReceived.Subscribe([this](int64_t amount) { Say(ZelkGifts::DailyPayText(amount)); }),
                 gifts.PrizeClaimed.Subscribe([this](int32_t rate) { Say(ZelkGifts::PrizeRateText(rate)); }));
}

void ZelkAssistantUi::Say(std::string result)
{
    LastResult = std::move(result);
    MarkDirty();
}

void ZelkAssistantUi::Update()
{
    // Called for its effect: the follower can find the module and subscribe even while the window
    // is closed.
    _g.Now();
    ZelkLegacyWindow::Update();
}

void ZelkAssistantUi::Refresh()
{
    if (!_g.Now())
        return;
    const ZelkGifts& gifts = *_g.Now();
    _gift->SetInteractable(gifts.CanTakeDailyGift());
    _pay->SetInteractable(gifts.CanTakeDailyPay());
    _prizeOpen->SetInteractable(!gifts.PrizeWindowOpen);
    _prizeClaim->SetInteractable(gifts.CanClaimPrize());
    const Items::ItemList prizes = gifts.PrizeItems();
    for (size_t i = 0; i < _prize.size(); i++) {
        // Cells beyond the list get no sprite and are hidden, as is one whose prize has no icon.
        // With two prizes, cells 0 and 1 can show and 2 and 3 are hidden; from a longer list the
        // first four are taken.
        _prize[i]->SetSprite(i < prizes.size() ? prizes[i]->Icon() : nullptr);
        _prize[i]->SetEnabled(_prize[i]->Sprite() != nullptr);
    }
    // The right anchor is the fill: 0.25 covers a quarter of the track, and the clamp keeps the
    // bar inside it.
    _bar->SetAnchors({0, 0}, {Base::Clamp01(gifts.OfflineFill()), 1});
    Markup state = ZelkUiKit::Own(Markup("Günlük hediye: {0}   Günlük maaş: {1}\nÇevrimiçi ödül: {2}\n"))
                       .With(DailyState(gifts.PerDayKnown, gifts.DailyGiftTaken),
                             DailyState(gifts.PerDayKnown, gifts.DailyPayTaken), PrizeState(gifts));
    // A negative number of minutes means there is no estimate, and the bracket is left out.
    state += ZelkUiKit::Own(Markup("Çevrimdışı deneyim havuzu: {0} / {1}{2} — usta görevi ödülünde harcanır"))
                 .With(gifts.OfflinePool, gifts.OfflineMax,
                       gifts.OfflinePoolMinutes() < 0 ? "" : " " + ZelkUiText::T("(≈ {0} dk)", gifts.OfflinePoolMinutes()));
    if (!LastResult.empty())
        state += Markup("\n<color=#9FD7FF>{0}</color>").With(Game::ZelkTexts::Format(LastResult));
    _state->SetText(state);
}

void ZelkAssistantUi::Toggle()
{
    ShowWin(!Open());
    // Open is asked again after the switch, so the queries go out on opening and not on closing.
    if (Open() && Gifts()) {
        ZelkNotice::Tell("yardımcı", Gifts()->QueryPerDay());
        ZelkNotice::Tell("yardımcı", Gifts()->QueryOffline());
    }
}

void ZelkAssistantUi::Press(std::string_view label)
{
    // Raises the click directly, without a hit test or a look at whether the button is enabled. A
    // label that is not found, or a node without a button, does nothing.
    if (const Ref<Node> button = Win->MyNode().FindDeep(label); button && button->Find<Button>())
        button->Find<Button>()->Clicked.Raise();
}

void ZelkAssistantUi::Request(Op op)
{
    if (!Gifts())
        return;
    const Base::Refusal refusal = (Gifts()->*op)();
    // A request that is not refused clears the line, so an old refusal does not stand beside it
    // until the reward event brings its own text.
    Say(ZelkNotice::Tell("yardımcı", refusal) ? refusal.Why() : "");
}

void ZelkAssistantUi::FetchToken()
{
    // The token comes from the exam module and not from ZelkGifts, so this cannot go through
    // Request. Here a request that is not refused leaves LastResult as it was.
    if (!ZelkKeJuUi::Mod())
        return;
    if (const Base::Refusal refusal = ZelkKeJuUi::Mod()->FetchToken(); ZelkNotice::Tell("yardımcı", refusal))
        Say(refusal.Why());
}

}
