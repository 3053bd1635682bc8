/*
 * Runs the wheel on top of ZelkLottery, which holds the result of a draw. A click checks the draw,
 * asks for it and begins a spin; Update turns the wheel until it lands and then shows the prize or
 * a notice; the Get buttons take the prize and go back to Idle. The phase is not stored: Apply
 * turns it into button states, and later steps go by those, the two spins and _over17At. The
 * thanks dialog runs beside this with its own token.
 */
#include "UI/Services/ZelkW5LotteryUi.h"

#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Game::ZelkTexts::Format;
using Items::ZelkInventory;
using Items::ZelkLottery;
using ZelkNotice::Kind;
using ZelkNoticeOut::T;

namespace {

constexpr const char *LotteryLog = "cekilis", *LotteryRule = "P1-4";

const UiPart lotteryPart = OnOwnRoot<ZelkW5LotteryUi>("W5Cekilis");

}

// The three questions are public functions that can be replaced. Without an inventory the defaults
// answer 0 free cells and no card, and negative points count as 0.
ZelkW5LotteryUi::ZelkW5LotteryUi()
    : FreeCells([] { return ZelkInventory::Instance ? ZelkInventory::Instance->FreeBagCells() : 0; }),
      HasCard([] { return ZelkInventory::Instance && ZelkInventory::Instance->CountInBag(ZelkLottery::CardId()) > 0; }),
      Points([] { return std::max<int64_t>(0, Items::ZelkWorkPanel::MallPoints()); }),
      _lot([this] { return Lottery(); },
           [this](ZelkLottery& lottery) {
               return AllOf(lottery.Shown.Subscribe([this] { Show(); }), lottery.Closed.Subscribe([this] { Hide(); }),
                            lottery.ThanksTableChanged.Subscribe([this] { Lists(); }),
                            lottery.ThanksAsked.Subscribe([this](bool, uint16_t hi, uint16_t lo) { AskThanks(hi, lo, ""); }));
           })
{}

ZelkLottery* ZelkW5LotteryUi::Lottery() const { return _lotOverride ? _lotOverride : Systems::Running<ZelkLottery>(); }

void ZelkW5LotteryUi::Update()
{
    ZelkLottery* lottery = _lot.Now();
    if (!lottery || Ui->client->Phase != Net::NetPhase::InWorld) {
        // Remembers with |= that the window was open, because Hide makes Shown false and a plain
        // assignment would forget it in the next frame.
        _wasCutOff |= Shown();
        if (Shown())
            Hide();
        _thanks.Withdraw();
        ThanksToken.reset();
    } else if (std::exchange(_wasCutOff, false) && lottery->HasShowcase) {
        // The exchange in the condition clears the flag even when there is no showcase, so this is
        // tried once after a cut and not again in every frame.
        lottery->Close();    // takes what was won, and lets the server offer another one
    } else if (Shown()) {
        TickWheel(*lottery);
    }
    if (!Shown())
        Engine::Rest();
}

// Puts all buttons into the state of a phase. During a draw of seventeen Start stays visible but
// disabled, as only Spinning and Won replace it. TickWheel reads an enabled _start as the sign of
// Idle, so a change to that rule changes the handling of late answers too.
void ZelkW5LotteryUi::Apply(Phase phase)
{
    using enum Phase;
    SetButton(_start, phase != Spinning && phase != Won, phase == Idle);
    SetButton(_stop, phase == Spinning, Spin.State != Items::ZelkBoxSpin::Stopping);
    SetButton(_get, phase == Won);
    SetButton(_start2, phase != Won17, phase == Idle);
    SetButton(_get2, phase == Won17);
    _close->SetInteractable(phase != Spinning && phase != Spinning17);
}

void ZelkW5LotteryUi::EmptyCells()
{
    for (ZelkW5F2ItemCell& cell : _ring)
        cell.Set(0);
    Light(-1, {});
    _centre.Set(0);
    _centre.SetMark(false);
    // Drops a pending layout of seventeen prizes, which would otherwise fill the cells just
    // emptied.
    _over17At.reset();
}

void ZelkW5LotteryUi::ClearPanel()
{
    Spin.Reset();
    Spin17.Reset();
    EmptyCells();
    Apply(Phase::Idle);
}

void ZelkW5LotteryUi::Show()
{
    if (!Lottery())
        return;
    const auto& showcase = Lottery()->Showcase;
    // Cells beyond the end of the showcase are set to 0, so nothing stays from an earlier opening;
    // entries beyond the last cell are not shown.
    for (size_t i = 0; i < _show.size(); i++)
        _show[i].Set(i < showcase.size() ? int32_t(showcase[i].ExcelId) : 0);
    ClearPanel();
    const int64_t price = ZelkLottery::NeedMoney();
    _price->SetText(Format(ZelkNotice::Text(ZelkLottery::PriceText, {price})));
    _price2->SetText(Format(ZelkNotice::Text(ZelkLottery::Price17Text, {price * ZelkLottery::Draws17Price})));
    Lists();
    // Comes last, so the window appears with its cells, prices and lists already filled.
    Present();
}

// Clears only the view. CloseNow is the one that also tells the lottery, and a second Hide through
// the Closed event does no harm.
void ZelkW5LotteryUi::Hide()
{
    _layer->SetActive(false);
    ClearPanel();
}

void ZelkW5LotteryUi::Lists()
{
    if (!Lottery())
        return;
    _awarders->SetText(Base::Replace(Lottery()->Awarders, "\r", ""));
    _records->SetText(Base::Replace(Lottery()->Records, "\r", ""));
}

// Without a lottery, with the window hidden or with a wheel running the answer is a silent no.
// Only a refusal of the draw itself, any code but 0, is told to the player.
bool ZelkW5LotteryUi::MayDraw(uint32_t refusal) const
{
    if (!Lottery() || !Shown() || Spin.Running() || Spin17.Running())
        return false;
    if (refusal)
        ZelkNotice::Tell(Kind::Floating, LotteryLog, refusal, LotteryRule);
    return !refusal;
}

void ZelkW5LotteryUi::ClickStart()
{
    if (!MayDraw(ZelkLottery::DrawCheck(FreeCells(), HasCard(), Points(), ZelkLottery::NeedMoney())))
        return;
    Lottery()->Draw();
    EmptyCells();
    // RingTarget is read after Draw, so keep this order: a target set by the draw must be there
    // before the spin begins. One clock reading serves both the spin and the guard in CloseNow.
    Spin.Begin(Lottery()->RingTarget, _beginAt.emplace(Clock()));
    Apply(Phase::Spinning);
}

void ZelkW5LotteryUi::ClickStart17()
{
    if (!MayDraw(ZelkLottery::Draw17Check(FreeCells(), Points(), ZelkLottery::NeedMoney())))
        return;
    Lottery()->Draw17();
    EmptyCells();
    // Passes 0 where the single draw passes RingTarget, as these prizes are laid over the whole
    // ring afterwards.
    Spin17.Begin(0, _beginAt.emplace(Clock()));
    Apply(Phase::Spinning17);
}

void ZelkW5LotteryUi::ClickStop()
{
    if (!Spin.Running())
        return;
    // The spin goes on until Turn says that it has landed. Apply runs again only to disable Stop.
    Spin.Stop();
    Apply(Phase::Spinning);
}

void ZelkW5LotteryUi::ClickGet()
{
    if (Lottery())
        Lottery()->Take();
    // Runs even when the lottery has gone, so the panel does not stay in Won.
    ClearPanel();
}

void ZelkW5LotteryUi::ClickGet17()
{
    if (Lottery())
        Lottery()->Take17();
    ClearPanel();
}

void ZelkW5LotteryUi::NoPrize()
{
    ZelkNotice::Tell(Kind::Floating, LotteryLog, ZelkLottery::ShowFailedText, LotteryRule);
    ClearPanel();
}

void ZelkW5LotteryUi::TickWheel(const ZelkLottery& lottery)
{
    constexpr float suspense = 0.5f;    // before the seventeen prizes are laid out
    // Laying out the prizes indexes Hits17 by ring cell, so a list of any other length counts as
    // no prize.
    const bool has17 = lottery.GotHit && lottery.Hits17.size() == ZelkLottery::Draws;
    if (Spin.Running()) {
        if (StopKeyDown())
            Spin.Stop();
        // Applied in every turning frame, so Stop is also disabled when a key and not the button
        // has stopped the wheel.
        if (!Turn(Spin))
            return Apply(Phase::Spinning);
        lottery.GotHit&& lottery.Hit ? ShowWon(lottery) : NoPrize();
    } else if (Spin17.Running()) {
        if (!Turn(Spin17))
            return;
        has17 ? ShowWon17() : NoPrize();
    } else if (_over17At && Clock() - *_over17At >= suspense && has17) {
        // The first hits go round the ring and the last one to the centre: sixteen cells and one
        // make seventeen. A wheel that lands at 10.0 on the Clock lays them out in the first frame
        // from 10.5 on, and the reset below makes this happen once.
        for (size_t i = 0; i < _ring.size(); i++)
            _ring[i].Set(int32_t(lottery.Hits17[i]));
        _centre.Set(int32_t(lottery.Hits17.back()));
        _over17At.reset();
    } else if (lottery.GotHit && _start->button->Interactable()) {
        has17 ? ShowWon17() : ShowWon(lottery);    // the answer came after the wheel had stopped
    }
}

void ZelkW5LotteryUi::ShowWon(const ZelkLottery& lottery)
{
    _centre.SetMark(true, ZelkW5Ui::Th().cinnabar);
    _centre.Set(int32_t(lottery.Hit->ExcelId));
    Apply(Phase::Won);
}

// Only marks the centre and notes the time; TickWheel lays out the prizes after the pause. Until
// then the cells stay empty.
void ZelkW5LotteryUi::ShowWon17()
{
    _centre.SetMark(true, ZelkW5Ui::Th().cinnabar);
    Light(-1, {});
    _over17At = Clock();
    Apply(Phase::Won17);
}

void ZelkW5LotteryUi::ClickClose()
{
    if (_close->Interactable())
        CloseNow();
}

void ZelkW5LotteryUi::CloseNow()
{
    // The Clock counts seconds and the guard milliseconds: a spin begun at 20.0 is 400 ms old at
    // 20.4. Both kinds of spin set _beginAt, and an age equal to the guard still refuses.
    if (!Shown() || (_beginAt && (Clock() - *_beginAt) * 1000 <= ZelkLottery::CloseGuardMs))
        return;
    if (Lottery())
        Lottery()->Close();
    Hide();
}

void ZelkW5LotteryUi::AskThanks(uint16_t hi, uint16_t lo, const std::string& text)
{
    constexpr uint32_t okText = 1333, cancelText = 1334;
    // Serves both buttons of the dialog: OK passes the typed text and Cancel passes nullopt. The
    // answer comes later than this call, so self is tested first.
    const auto submit = [self = Ref<ZelkW5LotteryUi>(this), hi, lo](const std::optional<std::string>& typed) {
        if (self)
            self->SubmitThanks(hi, lo, typed);
    };
    ThanksToken = {hi, lo};
    // The ticket is kept so that Update can withdraw the dialog when the player leaves the world.
    _thanks = ZelkW5Modal::Show(ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Scaled : Scaled,
                                {.message = Format(T(ZelkLottery::WordsCaption)),
                                 .okText = T(okText),
                                 .cancelText = T(cancelText),
                                 .onOk = submit,
                                 .onCancel = [submit] { submit(std::nullopt); },
                                 .inputDefault = text,
                                 .title = T(ZelkLottery::WordsTitle)});
}

uint32_t ZelkW5LotteryUi::SubmitThanks(uint16_t hi, uint16_t lo, const std::optional<std::string>& text)
{
    if (!Lottery())
        return 0;
    const auto isDirty = [](std::string_view words) { return Game::ZelkWordFilter::IsHaveDirtyWords(words, LotteryLog, true); };
    // Cancelling skips the check and still sends an answer, an empty one. Typed text, even when
    // empty, has to pass.
    if (const uint32_t refusal = text ? ZelkLottery::ThanksCheck(*text, isDirty) : 0) {
        ZelkNotice::Tell(Kind::Modal, LotteryLog, refusal, LotteryRule);
        // Asks again with the same token values. Refused words are wiped, while text refused for
        // another reason comes back for editing.
        AskThanks(hi, lo, refusal == ZelkLottery::DirtyText ? "" : *text);
        return refusal;
    }
    Lottery()->SendThanks(hi, lo, text.value_or(""));
    ThanksToken.reset();
    return 0;
}

std::string ZelkW5LotteryUi::ButtonState() const
{
    // A single draw that is spinning gives "S- T+ G- S2o G2- Co": Start is hidden, Stop usable,
    // and the second Start and Close are disabled.
    std::string state;
    for (const auto& [letter, button] : {std::pair("S", _start), {"T", _stop}, {"G", _get}, {"S2", _start2}, {"G2", _get2}})
        state += std::string(letter) + (!button->MyNode().ActiveSelf() ? "- " : button->button->Interactable() ? "+ " : "o ");
    return state + (_close->Interactable() ? "C+" : "Co");
}

std::string ZelkW5LotteryUi::PriceText() const { return _price->Text(); }
std::string ZelkW5LotteryUi::Price17Text() const { return _price2->Text(); }
std::string ZelkW5LotteryUi::AwardersText() const { return _awarders->Text(); }
std::string ZelkW5LotteryUi::RecordsText() const { return _records->Text(); }

}
