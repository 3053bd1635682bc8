/*
 * Runs the choice of how to come back to life, from death to the request. A death signal leads to
 * ShowOnDeath, which picks the normal or the red panel, starts the clocks and locks the buttons;
 * Update then redraws the open panel until the character lives again. Clicks end in Send, in the
 * use of an item, or in a question whose yes sends. _begin times the lock and _autoBegin the
 * automatic revival, while _told remembers the seconds last written, so texts change only when a
 * number does.
 */
#include "UI/Hud/ZelkW5ReliveUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkRandActivity.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Social/ZelkW5PlayerLockUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Grafik::ZelkOlumGri;
using Items::ZelkInventory;
using Systems::ZelkSystems;
using ZelkNoticeOut::T;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

const UiPart relivePart = OnOwnRoot<ZelkW5ReliveUi>("W5Dirilis");

// Puts the value in place of "&001": a text "Costs &001" with "50" becomes "Costs 50".
std::string With(uint32_t text, std::string_view value) { return Base::Replace(T(text), "&001", value); }

}

// Connects to four modules that may appear later or be replaced; Update asks each follower every
// frame for that reason. A change in the bag merely clears _told, which makes the next redraw look
// for revival items again.
ZelkW5ReliveUi::ZelkW5ReliveUi()
    : _combat([this] { return Combat().Get(); }, [this](Game::ZelkCombat& combat) { return Follow(combat); }),
      _link([] { return ZelkSystems::Modules() ? &ZelkSystems::Modules()->Link : nullptr; },
            [this](Systems::ZelkLink& link) {
                // The activity message may have come before this connection, so a rate already
                // received is taken over here; later ones arrive through OnNet.
                if (ZelkSystems::Modules()->RandActivity->Received)
                    _timeRate = ZelkSystems::Modules()->RandActivity->ReliveTimeRate;
                return link.Event.Subscribe([this](const Net::NetEvent& e) { OnNet(e); });
            }),
      _vip([] { return ZelkSystems::Modules() ? ZelkSystems::Modules()->Vip : nullptr; },
           [this](Vip::ZelkVip& vip) { return vip.BeforeReliveOk.Subscribe([this] { OnVip(); }); }),
      _bag([] { return ZelkInventory::Instance.Get(); },
           [this](ZelkInventory& bag) { return bag.onChanged.Subscribe([this] { _told.reset(); }); })
{}

// ---- what it goes by

double ZelkW5ReliveUi::Now() { return NowHook ? NowHook() : Engine::Time::Real(); }
int32_t ZelkW5ReliveUi::VipLevel() { return VipHook ? VipHook() : Game::ZelkRelive::VipLevel(); }
int32_t ZelkW5ReliveUi::Scene() const { return SceneHook ? SceneHook() : Ui && Ui->client ? Ui->client->SceneId : -1; }
Ref<Game::ZelkCombat> ZelkW5ReliveUi::Combat() const { return Ui && Ui->client ? Ui->client->combat : nullptr; }
bool ZelkW5ReliveUi::PkBoxOpen() { return ZelkW5PlayerLockUi::Instance && ZelkW5PlayerLockUi::Instance->Open(); }
bool ZelkW5ReliveUi::HasReliveItem() { return !Game::ZelkRelive::Find(ZelkInventory::Instance).empty(); }
// False also when there is no combat or no own unit, so "not alive" doesn't prove a death. A
// combat object implies Ui and its client, which makes the second test possible.
bool ZelkW5ReliveUi::IsAlive() const { return Combat() && Ui->client->Self && !Combat()->Dead(); }

std::vector<Base::Subscription> ZelkW5ReliveUi::Follow(Game::ZelkCombat& combat)
{
    std::vector<Base::Subscription> all;
    all.push_back(combat.PlayerDied.Subscribe([this] { OnDied(); }));
    all.push_back(combat.PlayerRelived.Subscribe([this] { HideAlive(); }));
    // The character may have died before anyone subscribed; the panel is then opened as if the
    // signal had just come.
    if (combat.Dead() && !Open() && Ui->client->Self)
        OnDied();
    return all;
}

void ZelkW5ReliveUi::OnNet(const Net::NetEvent& e)
{
    using namespace Protocol::Game::FmiCmd;
    const auto* raw = e.As<Net::RawGameEvent>();
    // The new rate is worked out from the old one and the message, and takes effect at the next
    // normal death, when _lock is computed.
    if (raw && raw->Msg.Cmd == FMI_STOC_SET_RAND_ACTIVITY)
        _timeRate = Game::ZelkRandActivity::NextReliveRate(_timeRate, raw->Msg.Para1);
    else if (raw && raw->Msg.Cmd == FMI_STOC_RELIVE_CLOSE_PANEL)
        ClosePanel();
}

// ---- what is shown

ZelkW5ReliveUi::Which ZelkW5ReliveUi::Named(std::string_view name)
{
    // An unknown name falls to Red, so the result can be used as an index without a check.
    return name == "here" ? Here : name == "spot" ? Spot : name == "city" ? City : Red;
}
Ref<Box> ZelkW5ReliveUi::NormalRect() const { return &_n->Rect(); }
Ref<Box> ZelkW5ReliveUi::RedRect() const { return &_r->Rect(); }
bool ZelkW5ReliveUi::NormalOpen() const { return _n && _n->MyNode().ActiveSelf(); }
bool ZelkW5ReliveUi::RedOpen() const { return _r && _r->MyNode().ActiveSelf(); }
std::vector<Ref<Box>> ZelkW5ReliveUi::HitPanels() const
{
    return Open() ? std::vector{RedOpen() ? RedRect() : NormalRect()} : std::vector<Ref<Box>>();
}
// One button speaks for the normal panel, as its three are locked and unlocked together. The red
// panel goes by _reliving, since its button can be grey for other reasons.
bool ZelkW5ReliveUi::Unlocked() const { return NormalOpen() ? ButtonOf("here")->Interactable() : RedOpen() && !_reliving; }
// A lock of 10 begun 3 seconds ago leaves 7. A negative _begin means that no death is being timed
// and gives 0.
float ZelkW5ReliveUi::LockLeft() const { return _begin < 0 ? 0 : std::max(float(_lock - (Now() - _begin)), 0.0f); }
std::string ZelkW5ReliveUi::Title() const
{
    const Ref<Label>& title = NormalOpen() ? _title : _rTitle;
    return title->Active() ? title->ShownText() : "";
}
std::string ZelkW5ReliveUi::Desc() const { return RedOpen() ? _rDesc->ShownText() : ""; }
std::string ZelkW5ReliveUi::CountText() const { return _count->ShownText(); }
Ref<Button> ZelkW5ReliveUi::ButtonOf(std::string_view name) const { return _choices[Named(name)].Button->button; }
std::string ZelkW5ReliveUi::CaptionOf(int32_t i) const
{
    // A negative index becomes huge through the cast and, like one that is too large, ends at Red.
    return _choices[std::min<size_t>(size_t(i), Red)].Button->label->ShownText();
}

float ZelkW5ReliveUi::ClockFill(std::string_view name) const
{
    const Image& clock = *_choices[Named(name)].Clock;
    return clock.Enabled() ? clock.Fill().Amount : 0;
}

std::string ZelkW5ReliveUi::TipOf(std::string_view name) const
{
    // Made from the present state, so the tip for Here changes with the items that were last
    // found.
    switch (Named(name)) {
    case Here: return T(_items.empty() ? Game::ZelkRelive::TxtNoSupport : Game::ZelkRelive::TxtWaterTip);
    case Spot: return With(Game::ZelkRelive::TxtSpotTip, _costStr);
    case City: return T(Game::ZelkRelive::TxtCityTip);
    default: return T(Game::ZelkRelive::RedTip(_kind));
    }
}

void ZelkW5ReliveUi::TipTest(std::string_view name) const
{
    if (name.empty())
        ZelkW5Tooltip::Of(Scaled)->Hide();
    else
        ZelkW5Tooltip::Of(Scaled)->Show(&_choices[Named(name)].Picture->Box(), ZelkTexts::Format(TipOf(name)));
}

// ---- death, and life again

void ZelkW5ReliveUi::OnDied()
{
    // Kept apart from _autoBegin, which HideAlive resets; AutoRelive falls back on this time.
    _deathAt = Now();
    ShowOnDeath();
}

void ZelkW5ReliveUi::ShowOnDeath()
{
    KeepDressed();
    const int32_t scene = Scene(), arena = Game::ZelkBattleScenes::PkScene();
    const bool isRed = Game::ZelkRelive::Pick(PkLevelHook ? PkLevelHook() : Game::ZelkRelive::PkLevel(), scene, arena,
                                              Game::ZelkRelive::IsBattle(scene))
                       == Game::ZelkRelive::Window::Red;
    _begin = _autoBegin = Now();
    // Makes the first redraw write its texts even if the seconds equal those of the last death.
    _told.reset();
    _n->MyNode().SetActive(!isRed);
    _r->MyNode().SetActive(isRed);
    // Must be known before BeginRed, which takes lock, picture, caption and texts from it.
    if (isRed)
        _kind = Game::ZelkRelive::KindOf(scene, arena, Game::ZelkRelive::IsBattle(scene));
    isRed ? BeginRed() : BeginNormal();
    ZelkOlumGri::ReliveBegin();
    ZelkW5Front::RaiseFeature(&MyNode());
}

void ZelkW5ReliveUi::BeginNormal()
{
    // The rate from the activity stretches or shortens this lock: 10 seconds at a rate of 0.5
    // become 5. The red lock takes no rate.
    _lock = Game::ZelkRelive::PlayerReliveTime() * _timeRate;
    _costStr = Game::ZelkRelive::MoneyStr(Game::ZelkRelive::CostFor(Scene(), &Game::ZelkRelive::SceneMoney), &T);
    // RedrawNormal leaves a button on once it is on, so those still on from the last death have to
    // be switched off first.
    for (const Which which : {Here, Spot, City})
        SetOn(which, false);
    RedrawNormal();
}

void ZelkW5ReliveUi::BeginRed()
{
    _lock = Game::ZelkRelive::PlayerReliveTime();
    // Says whether the red button has to wait; RedrawRed clears it when the time is up.
    _reliving = Game::ZelkRelive::RedLocked(_kind);
    SetOn(Red, !Game::ZelkRelive::RedButtonGrey(_kind, _reliving));
    _choices[Red].Picture->SetSprite(PictureOf(Red, _kind));
    _choices[Red].Button->label->SetText(ZelkW5Ui::UpText(ZelkUiText::T(Game::ZelkRelive::RedButtonKey(_kind))));
    RedrawRed();
}

// Closes both panels and stops the clocks. The grey view ends here if the red panel was open or
// the character lives; a normal panel closed without that leaves it to Update.
void ZelkW5ReliveUi::HideAlive()
{
    if (RedOpen() || (NormalOpen() && IsAlive()))
        ZelkOlumGri::ReliveEnd();
    _n->MyNode().SetActive(false);
    _r->MyNode().SetActive(false);
    _begin = _autoBegin = -1;
}

void ZelkW5ReliveUi::ClosePanel()
{
    // The server's request to close is ignored while the normal panel is open and the character is
    // still dead, as the choice would be lost.
    if (!Open() || (NormalOpen() && Combat() && Combat()->Dead()))
        return;
    ZelkOlumGri::ReliveEnd();
    _n->MyNode().SetActive(false);
    _r->MyNode().SetActive(false);
}

// ---- a frame

void ZelkW5ReliveUi::Update()
{
    // Called for their effect: this is where the followers notice new modules and subscribe to
    // them.
    _link.Now();
    _combat.Now();
    _vip.Now();
    _bag.Now();
    if (!Open()) {
        // Catches a revival that left the grey view on, for example when the panel closed before
        // the character counted as alive.
        if (ZelkOlumGri::State.DeathMode && IsAlive())
            ZelkOlumGri::ReliveEnd();
    } else if (!Ui || !Ui->client || !Ui->client->Self || IsAlive()) {
        // Also taken when the client or the own unit is gone; the redraws are not meant for that
        // state.
        HideAlive();
    } else {
        NormalOpen() ? RedrawNormal() : RedrawRed();
    }
}

// Compares whole seconds, so texts are rebuilt about once a second instead of every frame. With a
// lock of 10, both 3.2 and 3.9 seconds round up to 7 left, and 4.0 gives 6. An empty _told differs
// from any pair and counts as news.
bool ZelkW5ReliveUi::HasNews(float since)
{
    const std::pair now(Game::ZelkRelive::DieSeconds(since, Game::ZelkRelive::AutoReliveTime()),
                        std::max(Base::ToInt(std::ceil(_lock - since)), 0));
    return std::exchange(_told, now) != now;
}

void ZelkW5ReliveUi::RedrawNormal()
{
    const float since = float(Now() - _begin);
    const bool hasNews = HasNews(since);
    if (hasNews) {
        _title->SetText(ZelkTexts::Format(Game::ZelkRelive::ClockText(T(Game::ZelkRelive::TxtClock), _told->first)));
        // The bag is searched only with news; a changed bag counts as such because it clears
        // _told.
        _items = Game::ZelkRelive::Find(ZelkInventory::Instance);
        _count->SetText(std::to_string(ItemTotal()));
    }
    for (const Which which : {Here, Spot, City}) {
        const Choice& choice = _choices[which];
        // Once on, a button stays on. AutoRelive may set _begin anew, and without the first test
        // that would lock the buttons again.
        const bool isOn = choice.Button->button->Interactable() || Game::ZelkRelive::NormalUnlocked(since, _lock);
        // HasNews has just filled _told, so reading it is valid. The seconds stand behind the
        // caption until the button is on or they reach 0.
        if (hasNews)
            choice.Button->label->SetText(
                isOn || _told->second == 0 ? choice.Caption : ZelkUiText::T("W5.DIRILT.LOCKED", choice.Caption, _told->second));
        SetOn(which, isOn);
        SetClock(which, true);
    }
}

void ZelkW5ReliveUi::RedrawRed()
{
    const float since = float(Now() - _begin);
    // Runs once for each lock, since _reliving is cleared at once; otherwise the arena request
    // would be sent again every frame.
    if (_reliving && since >= _lock) {
        _reliving = false;
        SetOn(Red, true);
        if (_kind == RedKind::Arena) {    // nobody stays lying there
            LeaveTheFight();
            Send(Game::ZelkRelive::AtSpot);
        }
    }
    if (HasNews(since)) {
        _rTitle->SetText(ZelkTexts::Format(With(Game::ZelkRelive::RedTitle(_kind), std::to_string(_told->first))));
        _rDesc->SetText(ZelkTexts::Format(T(Game::ZelkRelive::RedDesc(_kind))));
    }
    SetClock(Red, _reliving);
}

void ZelkW5ReliveUi::SetOn(Which which, bool on) const
{
    const ZelkW5Button& button = *_choices[which].Button;
    button.button->SetInteractable(on);
    // Disabled buttons don't dim by themselves here, so the colour is what shows the lock.
    button.label->SetColor(!on ? ZelkW5Skin::Text : ZelkW5Skin::On() ? ZelkW5Skin::DarkText : ZelkW5Ui::Th().goldHi);
}

void ZelkW5ReliveUi::SetClock(Which which, bool runs) const
{
    // The share of the lock still to run: 7 of 10 seconds give 0.7. The test for a positive _lock
    // prevents a division by zero.
    const float left = runs && _lock > 0 ? Base::Clamp01(LockLeft() / _lock) : 0;
    _choices[which].Clock->SetFillAmount(left);
    _choices[which].Clock->SetEnabled(left > 0);
}

// ---- the ways back

bool ZelkW5ReliveUi::TakesClick(Which which)
{
    // The button is asked again because the methods behind it can be called without a real press.
    if (!_choices[which].Button->button->Interactable())
        return false;
    // Adds one if the lock box is open; such a click is counted and otherwise dropped.
    Blocked += PkBoxOpen();
    return !PkBoxOpen();
}

void ZelkW5ReliveUi::ClickHere()
{
    if (!TakesClick(Here))
        return;
    // Looked up afresh, as the step depends on whether there is an item and HereItemOrPoints takes
    // the first of this list.
    _items = Game::ZelkRelive::Find(ZelkInventory::Instance);
    const Game::ZelkRelive::HereStep step = Game::ZelkRelive::Here(VipLevel(), float(Now() - _lastVipAsk), !_items.empty());
    if (step != Game::ZelkRelive::HereStep::VipAsk)
        return HereItemOrPoints(step);
    // Noted before asking, so that the next click is judged by the time since this request. The
    // way goes on in OnVip when the answer comes.
    _lastVipAsk = Now();
    AskVip();
}

void ZelkW5ReliveUi::OnVip()
{
    _items = Game::ZelkRelive::Find(ZelkInventory::Instance);
    const Game::ZelkRelive::HereStep step = Game::ZelkRelive::AfterVipOk(VipLevel(), !_items.empty());
    // If the answer again points to the VIP way, points are paid directly instead of asking a
    // second time.
    step == Game::ZelkRelive::HereStep::VipAsk ? PayPoints() : HereItemOrPoints(step);
}

// Any step but AskPoints takes the front of _items, so the caller must have filled the list and
// must not pass such a step when it is empty.
void ZelkW5ReliveUi::HereItemOrPoints(Game::ZelkRelive::HereStep step)
{
    if (step == Game::ZelkRelive::HereStep::AskPoints)
        return Ask(With(Game::ZelkRelive::TxtNoWater, std::to_string(Game::ZelkRelive::InPlacePoints)), [this] { PayPoints(); });
    UseItem(_items.front().ExcelId);
    if (Combat()) {
        Combat()->SelectTarget(nullptr);
        Combat()->CancelEngage();
    }
}

// Finds the item by its id at this moment, since it may be gone since the choice was made; false
// then means that nothing was used.
bool ZelkW5ReliveUi::UseItem(int32_t excelId)
{
    const Items::ItemPtr item = Game::ZelkRelive::FindById(ZelkInventory::Instance, excelId);
    if (!item)
        return false;
    ItemUses++;
    ZelkNotice::Tell("diriltme", ZelkInventory::Instance->Use(item));
    return true;
}

void ZelkW5ReliveUi::PayPoints()
{
    // Too few points lead to a message without a yes, and nothing is sent.
    if (Game::ZelkRelive::PointsOk(VipLevel(), BindPointsHook ? BindPointsHook() : Game::ZelkRelive::BindPoints(),
                                   PointsHook ? PointsHook() : Game::ZelkRelive::Points()))
        Send(Game::ZelkRelive::InPlace);
    else
        Ask(T(Game::ZelkRelive::TxtNoPoints), nullptr);
}

void ZelkW5ReliveUi::AskVip()
{
    VipAsks++;
    // Without the module the request is counted but not made, and no answer will follow.
    if (Vip::ZelkVip* vip = _vip.Now())
        vip->RequestBeforeRelive().Drop();    // the window asks it when it opens
}

void ZelkW5ReliveUi::ClickSpot()
{
    if (!TakesClick(Spot))
        return;
    // The request waits for a yes to the price, whereas the fight is left right away, whatever the
    // answer.
    Ask(With(Game::ZelkRelive::TxtSpotConfirm, _costStr), [this] { Send(Game::ZelkRelive::AtSpot); });
    LeaveTheFight();
}

void ZelkW5ReliveUi::ClickCity()
{
    if (!TakesClick(City))
        return;
    // Target and automatic fighting are dropped before the request, so they don't carry on after
    // the revival.
    LeaveTheFight();
    Send(Game::ZelkRelive::InCity);
}

void ZelkW5ReliveUi::ClickRed()
{
    // An enabled button is not enough: for some kinds a click sends nothing, which the rule for
    // the kind decides.
    if (!TakesClick(Red) || !Game::ZelkRelive::RedClickSends(_kind, _reliving))
        return;
    LeaveTheFight();
    Send(Game::ZelkRelive::AtSpot);
}

// Does the step that is due by itself and returns whether it did something. For a use of an item,
// that is whether the item was still there.
bool ZelkW5ReliveUi::AutoRelive()
{
    int32_t item;
    // The output item is read just for the UseItem step; the test on the left of the "and" sees to
    // that.
    const Game::ZelkRelive::AutoStep step =
        Game::ZelkRelive::Auto(VipLevel(), float(Now() - (_autoBegin < 0 ? _deathAt : _autoBegin)),
                               Game::ZelkRelive::Find(ZelkInventory::Instance), item);
    if (step != Game::ZelkRelive::AutoStep::VipAsk)
        return step == Game::ZelkRelive::AutoStep::UseItem && UseItem(item);
    // Starts the wait anew, so the next call doesn't ask again at once. The normal panel's
    // countdown restarts along with it, while the red one keeps its lock.
    _autoBegin = Now();
    if (NormalOpen())
        _begin = _autoBegin;
    AskVip();
    return true;
}

// Counts by way back: Sent1 at the spot, Sent2 in the city, Sent3 for the rest. The count goes up
// even when there is no combat object to carry the request.
void ZelkW5ReliveUi::Send(uint16_t type)
{
    (type == Game::ZelkRelive::AtSpot ? Sent1 : type == Game::ZelkRelive::InCity ? Sent2 : Sent3)++;
    if (Combat())
        Combat()->RequestRelive(type);
}

void ZelkW5ReliveUi::LeaveTheFight() const
{
    if (ZelkSystems::Modules())
        ZelkSystems::Modules()->AutoKill->Stop().Drop();    // one that isn't on need not end
    if (Combat()) {
        Combat()->SelectTarget(nullptr);
        Combat()->CancelEngage();
    }
}

void ZelkW5ReliveUi::Ask(const std::string& text, std::function<void()> yes)
{
    Boxes++;
    // Without a yes function the box is a plain message with nothing to confirm.
    auto question = yes ? ZelkW5Modal::YesOrNo(ZelkTexts::Format(text), ZelkW5Modal::OrCancel("W5.ASK.REVIVE"), yes)
                        : ZelkW5Modal::Question{.message = ZelkTexts::Format(text)};
    // Ties the question to the open panel: once the character lives or the panel closes, a late
    // yes must not send a request.
    question.valid = [me = Ref<ZelkW5ReliveUi>(this)] { return me && me->Open(); };
    ZelkW5Modal::Show(Scaled, std::move(question));
}

}
