/*
 * Shows the ready question with a draining ring, the seconds left, the cost of entry and a warning
 * about declining. Build lays everything out once and leaves the box hidden. Sync then decides
 * whether it is seen, moves the ring on each call while it is, and hands over to Fill when
 * something in the texts may have changed. The buttons pass the answer to the host's model; the
 * box changes its look when a later Sync finds that answer in the module.
 */
#include "UI/Season/ZelkW5ReadyBox.h"

#include "Base/Numbers.h"
#include "Features/Season/TalvorRules.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;

namespace {

constexpr float QuestionX = 112, QuestionW = 290, BodyY = 78, WarningX = 22, WarningY = 138, WarningW = 380;
constexpr float ButtonW = 120, ButtonGap = 16, AnswerY = ZelkW5ReadyBox::Size.Y - 44;
// Both buttons are centred as a pair: (420 - 240 - 16) / 2 = 82 for the left one. Once answered,
// the first stands alone at (420 - 120) / 2 = 150.
constexpr float OkX = (ZelkW5ReadyBox::Size.X - 2 * ButtonW - ButtonGap) / 2, OkAloneX = (ZelkW5ReadyBox::Size.X - ButtonW) / 2;
constexpr float HurrySeconds = 5;

}

Ref<ZelkW5ReadyBox> ZelkW5ReadyBox::Build(const Ref<Box>& scaledRoot, const Ref<ZelkW5TalvorUi>& host)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> root = Square("W5HazirKontrolu", scaledRoot, 0, {0, -20});
    root->SetSize(Size);
    ZelkW5OverlayLayer::Make(root, 5, /*blocksWorld*/ true);
    const Ref<ZelkW5ReadyBox> box = root->Add<ZelkW5ReadyBox>();

    const Ref<Box> frame = SolidPlate(Stretch("Cerceve", root));
    Catch(frame);
    ZelkW5Ui::Header(frame, TalvorTexts::T("READY_TITLE"), 34);
    ArtIcon(Pinned("Simge", frame, TopRight, {-12, -5}, {26, 26}), "ikon_kuyruk_hazir");

    const Ref<Box> ring = Area(frame, "Halka", {22, 52, 76, 76});
    Hoop(ring, 82, look.goldLo.WithAlpha(0.6f));
    box->_ring = Hoop(Stretch("Dolum", ring), 82, look.goldHi);
    box->_ring->SetFill({.From = Image::Side::Top, .Radial = true, .Clockwise = false});
    box->_seconds =
        Caption(ring, "Sn", {0, 0, 76, 76}, "", {.size = 24, .color = look.goldHi, .align = Align::Midline, .spacing = 1});

    box->_name =
        Caption(frame, "Ad", {QuestionX, 50, QuestionW, 24}, "", {.size = 16, .color = look.goldHi, .spacing = 2, .minSize = 11});
    box->_body = Caption(frame, "Govde", {QuestionX, BodyY, QuestionW, 20}, "",
                         {.color = look.txt, .align = Align::TopLeft, .wraps = true});
    box->_ticket = Caption(frame, "Bilet", {QuestionX, 100, QuestionW, 20}, "",
                           {.color = look.txt2, .align = Align::TopLeft, .wraps = true});
    box->_warning = Caption(frame, "Uyari", {WarningX, WarningY, WarningW, AnswerY - WarningY}, "",
                            {.size = 12, .color = look.txt2, .align = Align::TopLeft, .wraps = true});

    // Both buttons share this function. It asks for the model at the click, so an answer without
    // one is dropped.
    const auto answer = [host](bool ready) {
        if (host && host->Model())
            host->Model()->Answer(ready);
    };
    box->_ok = PrimaryButton(frame, "Hazirim", TalvorTexts::T("READY_OK"), {OkX, AnswerY}, [=] { answer(true); }, ButtonW);
    box->_no = GhostButton(
        frame, "Reddet", TalvorTexts::T("READY_NO"), {OkX + ButtonW + ButtonGap, AnswerY}, [=] { answer(false); }, ButtonW);
    root->SetActive(false);
    return box;
}

void ZelkW5ReadyBox::Sync(bool want, ZelkTalvorEvents* m)
{
    // The null check has to come first, since the last test reads the module. An activity of 0
    // means that no question is open.
    if (!m || !want || m->ReadyActivity == 0)
        return Hide();
    // On the way from hidden to shown the box moves behind its siblings in order, and the cleared
    // signature forces a Fill, so no text of an earlier question remains.
    if (!Shown()) {
        MyNode().SetActive(true);
        MyNode().SetLastSibling();
        _drawn.Clear();
    }
    const float left = m->ReadyLeft();
    // The divisor is at least 1, so a missing duration can't divide by zero, and the clamp holds
    // the ring between empty and full. With 7.5 of 30 seconds left it is filled to 0.25.
    _ring->SetFillAmount(std::clamp(left / std::max<float>(m->ReadySeconds, 1), 0.0f, 1.0f));
    _ring->SetColor(left <= HurrySeconds ? Th().cinnabar : Th().goldHi);

    // Rounding up keeps the last second visible: 4.2 shows 5, and 0 appears when no time is left.
    const int32_t seconds = Base::ToInt(std::ceil(left));
    const auto* const activity = m->Activity(m->ReadyActivity);
    // Tickets and money belong to the signature because the cost line depends on them and they can
    // change without the module's own counter moving.
    if (!_drawn.Changed(
            {m->Changes, seconds, activity ? ZelkW5TalvorUi::Tickets(activity->TicketItem) : 0, ZelkW5TalvorUi::Money()}))
        return;
    _seconds->SetText(std::to_string(seconds));
    Fill(*m);
}

void ZelkW5ReadyBox::Fill(ZelkTalvorEvents& m)
{
    using enum TalvorRules::Ticket;
    const ZelkW5Theme& look = Th();
    const bool answered = m.ReadyAnswered;
    const std::string name = TalvorTexts::Name(m.ReadyActivity);
    _name->SetText(Up(name));
    _body->SetText(answered && m.ReadyAccepted ? TalvorTexts::T("READY_WAIT") : TalvorTexts::T("READY_BODY", name));

    const auto* const activity = m.Activity(m.ReadyActivity);
    // The price text below reads the activity without a check of its own, so it relies on this
    // plan being None or Item when the activity is null.
    const auto plan =
        TalvorRules::TicketPlan(activity, activity ? ZelkW5TalvorUi::Tickets(activity->TicketItem) : 0, ZelkW5TalvorUi::Money());
    // The price is shown both when the player can pay it and when he can't; NoMoney differs by its
    // colour alone.
    const std::string cost = answered || plan == None ? ""
                             : plan == Item           ? TalvorTexts::T("READY_TICKET")
                                                      : TalvorTexts::T("READY_PRICE", TalvorTexts::Money(activity->TicketPrice));
    Write(_ticket, cost, plan == NoMoney ? look.cinnabar : look.txt2);

    // This is known before the player declines, so the warning can tell him whether the next
    // refusal costs him something.
    const bool penalised = TalvorRules::DeclineWouldPenalise(m.RecentDeclines());
    WriteOrHide(_warning, answered ? "" : TalvorTexts::T(penalised ? "READY_WARN" : "READY_FREE"),
                penalised ? look.cinnabar : look.txt2);

    // Heights are measured after the texts are set, and each block is placed below the one before.
    // A body of 40 puts the cost at 78 + 40 + 4 = 122; a cost of 20 then ends at 142, which pushes
    // the warning from 138 to 142 and leaves it 34 above the buttons.
    const float bodyHeight = std::ceil(_body->PreferredHeight(QuestionW));
    _body->Box().SetHeight(bodyHeight);
    const float costY = BodyY + bodyHeight + 4, costHeight = cost.empty() ? 0 : std::ceil(_ticket->PreferredHeight(QuestionW));
    ZelkW5Ui::PlaceTL(&_ticket->Box(), QuestionX, costY, QuestionW, costHeight);
    const float warningY = std::max(WarningY, costY + costHeight);    // a phone's letters are larger
    ZelkW5Ui::PlaceTL(&_warning->Box(), WarningX, warningY, WarningW, AnswerY - warningY);

    // After an answer the first button stays as a disabled mark in the middle and the other goes,
    // so no second answer can be given by clicking. All three are set on each Fill, which restores
    // them for the next question.
    SetX(_ok->Rect(), answered ? OkAloneX : OkX);
    _ok->button->SetInteractable(!answered);
    _no->Rect()->SetActive(!answered);
}

void ZelkW5ReadyBox::ClickOk() const { PressButton(_ok); }
void ZelkW5ReadyBox::ClickNo() const { PressButton(_no); }
Ref<Box> ZelkW5ReadyBox::Rect() const { return Box::Of(MyNode()); }
std::string ZelkW5ReadyBox::Body() const { return TextOf(_body); }
std::string ZelkW5ReadyBox::Ticket() const { return TextOf(_ticket); }
std::string ZelkW5ReadyBox::Seconds() const { return TextOf(_seconds); }
std::string ZelkW5ReadyBox::Warn() const { return TextOf(_warning); }
bool ZelkW5ReadyBox::OkInteractable() const { return IsUsable(_ok); }
bool ZelkW5ReadyBox::NoShown() const { return IsOn(_no); }

}
