/*
 * Builds the one box that shows messages and questions, and keeps the queue of those that can't be
 * shown yet. Ask numbers a question and hands it to Bring, which shows it, queues it or puts it in
 * the place of an equal one; ShowWaiting later brings up what had to wait. Buttons end in
 * Answered, while code can answer or withdraw through Take. The box's visibility and _shown belong
 * together: a question counts as being asked only while the box is visible and _shown holds its
 * number. Before there is a box, a single question is kept in PendingYes and PendingNo.
 */
#include "UI/Kit/ZelkMsgBallUi.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

// The box for messages and questions.
namespace Zelk::UI {

using Game::ZelkTexts::Format;
using Kind = ZelkUiNotify::Kind;

namespace {

constexpr float TextSide = 18, TextTop = 19, TextBottom = 48, PairX = 56;    // of the box
constexpr uint32_t OkText = 1333, CancelText = 1334;

bool FilmRuns() { return ZelkW5DialogUi::Instance && ZelkW5DialogUi::Instance->MovieScreenOpen(); }

/// A question of the windows has come up since the last frame.
bool WindowsHaveAsked()
{
    // The exchange returns the old state and stores the new one, which the right side then reads,
    // so this is true only in the call where a window's question has just appeared. Each call uses
    // that change up, so a second one in the same frame would get false.
    static bool asks = false;
    return !std::exchange(asks, ZelkW5Modal::IsOpen()) && asks;
}

}

// ---- how it is built

void ZelkMsgBallUi::BuildLegacyBox()
{
    constexpr Vec2 buttonSize{120, 30};
    _modal = ZelkUiKit::Rect("MesajKutusu", _root, Middle, Middle, Middle, {0, 60}, {420, 150});
    ZelkUiKit::Panel(_modal, ZelkUiKit::PanelColor, true);
    _modalText = ZelkUiKit::Text(ZelkUiKit::Rect("Metin", _modal, {0, 1}, {1, 1}, {0.5f, 1}, {0, -14}, {-28, 84}), "", 17, {},
                                 Align::Center);
    const auto button = [&](const char* name, uint32_t label, const char* fallback, bool yes) {
        return ZelkUiKit::PlacedButton(_modal, BoxText(label, fallback), {BottomCenter, {0, 12}, buttonSize, 15, name},
                                       [this, yes] { Answered(yes); });
    };
    _ok = button("Tamam", OkText, "Tamam", true);
    _cancel = button("Iptal", CancelText, "İptal", false);
}

void ZelkMsgBallUi::BuildBox()
{
    const auto& look = ZelkW5Ui::Th();
    const Ref<UI::Box> scaled = ZelkW5Ui::R("W5Olcek", _root, Middle, {}, {1920, 1080});
    // The box lies one level deeper here than the legacy one, which is why BringBoxToFront has to
    // climb.
    scaled->Add<ZelkW5ScaledRoot>();
    _modal = ZelkW5Ui::R("MesajKutusu", scaled, Middle, {0, 60}, look.dialogSize);
    ZelkW5Modal::Plate(_modal, "");
    _modalText = ZelkW5Pieces::Caption(ZelkW5Ui::Stretch("Metin", _modal, TextSide, TextTop, TextSide, TextBottom), "",
                                       {.size = look.sizeBody, .color = look.txt, .align = Align::Center, .wraps = true});
    const auto button = [&](const char* name, uint32_t label, const char* fallback, ZelkW5Button::Kind kind, bool yes) {
        const auto made =
            ZelkW5Button::Create(_modal, name, BoxText(label, fallback), kind, [this, yes] { Answered(yes); }, 96, 28);
        // Both buttons start at the same place; ShowBox sets them apart whenever it fills the box.
        ZelkW5Ui::Place(made->Rect(), BottomCenter, BottomCenter, {PairX, 10});
        return made->button;
    };
    _ok = button("Tamam", OkText, "Tamam", ZelkW5Button::Kind::Primary, true);
    _cancel = button("Iptal", CancelText, "İptal", ZelkW5Button::Kind::Ghost, false);
}

std::string ZelkMsgBallUi::BoxText(uint32_t id, std::string_view fallback)
{
    const std::string text = ZelkNoticeOut::T(id);
    return text.empty() ? std::string(fallback) : text;
}

// ---- what it shows

bool ZelkMsgBallUi::IsAsking() const { return _modal->MyNode().ActiveSelf() && _shown.Question != 0; }

/// A message gives way to what comes after it, a question to nothing. Nobody answers a question that a film hides.
void ZelkMsgBallUi::Bring(Message message)
{
    const bool isQuestion = message.Question != 0;
    // A message that comes while a window asks may be about that very question, so ShowWaiting
    // won't move it out of the way.
    message.IsAboutQuestion = !isQuestion && ZelkW5Modal::IsOpen();
    const auto isSame = [&](const Message& other) {
        return isQuestion && other.Question && other.Source == message.Source && other.Text.Shown() == message.Text.Shown();
    };
    // A question asked again, with the same source and shown text, takes the place of the earlier
    // one. The box needs no redrawing, but the new number and answers count from then on, and the
    // old number is no longer pending.
    const auto same = std::ranges::find_if(_waiting, isSame);
    if (IsAsking() && isSame(_shown))
        _shown = std::move(message);
    else if (same != _waiting.end())
        *same = std::move(message);
    else if (IsAsking() || (ModalOpen() && !_waiting.empty()) || (isQuestion && FilmRuns()))
        _waiting.push_back(std::move(message));
    else
        ShowBox(std::move(message));
}

void ZelkMsgBallUi::ShowWaiting()
{
    // A film hides questions. An older message would hide the question of a window, all but its buttons.
    const bool isFilm = FilmRuns(), isInTheWay = WindowsHaveAsked() && !_shown.IsAboutQuestion;
    // What is taken down goes to the front of the queue, so it is the first to be considered
    // again. The box must be hidden here, or the check for ModalOpen below would let nothing else
    // up.
    if (ModalOpen() && (IsAsking() ? isFilm : isInTheWay)) {
        _waiting.push_front(std::exchange(_shown, {}));
        HideBox();
    }
    // Questions wait for the end of a film, messages for the end of a window's question. The
    // search passes over those that may not come, so a message can overtake a question during a
    // film.
    const auto mayCome = [&](const Message& m) { return m.Question ? !isFilm : !ZelkW5Modal::IsOpen(); };
    const auto next = std::ranges::find_if(_waiting, mayCome);
    if (ModalOpen() || next == _waiting.end())
        return;
    // Moved out before the erase, which would destroy it and invalidate the iterator.
    Message message = std::move(*next);
    _waiting.erase(next);
    ShowBox(std::move(message));
}

void ZelkMsgBallUi::ShowBox(Message message)
{
    _shown = std::move(message);
    const bool withCancel = _shown.Question != 0;
    _modalText->SetText(_shown.Text);
    _cancel->MyNode().SetActive(withCancel);
    _ok->MyNode().Get<Engine::Ui::FirstPressOnly>()->SetEnabled(withCancel);    // what only tells may go at once
    const Ref<UI::Box> ok = UI::Box::Of(_ok->MyNode()), cancel = UI::Box::Of(_cancel->MyNode());
    // The distance is from the middle of the box to the middle of a button. A button 96 wide gets
    // 96 / 2 + 8 = 56, which is PairX, and leaves a gap of 16 between the two; wider ones move out
    // and keep that gap. The legacy buttons, 120 wide at 70, leave 20.
    const bool byWidth = ZelkW5Mobil::On() && !LegacyBox;    // a phone's larger letters make them wider
    const auto aside = [&](const UI::Box& button) { return byWidth ? button.Width() / 2 + 8 : LegacyBox ? 70 : PairX; };
    const float above = LegacyBox ? 12 : 10;
    ok->SetPosition({withCancel ? -aside(*ok) : 0, above});
    cancel->SetPosition({aside(*cancel), above});
    const bool wasHidden = !_modal->MyNode().ActiveSelf();
    if (!LegacyBox) {
        const Vec2 size = ZelkW5Ui::Th().dialogSize;
        // The text is measured at the width left between the side margins. To its height come 19 +
        // 10 + 48 = 77, so a text 100 high needs a box of 177; a short one keeps the height of the
        // dialog size.
        const float needed = _modalText->PreferredHeight(size.X - 2 * TextSide) + TextTop + 10 + TextBottom;
        _modal->SetSize({size.X, std::max(size.Y, needed)});
        ZelkW5Mobil::GrowMenu(_modal);
    }
    _modal->SetActive(true);
    // TakesEnter compares this with the current frame, so that the press that brought the box up
    // doesn't close it too.
    _boxFrame = Engine::Time::Frame();
    BringBoxToFront();
    // The opening effect is only for a box that was hidden, not for one whose text is replaced.
    if (!LegacyBox && wasHidden)
        ZelkW5UiFx::Open(_modal);
}

/// What is to be answered lies above what only passes by.
void ZelkMsgBallUi::BringBoxToFront()
{
    // Sibling order counts only under the same parent, so the ancestor of the box that lies
    // directly under this node is the one to move.
    Ref<Node> front = &_modal->MyNode();
    while (front->Parent() != &MyNode())
        front = front->Parent();
    front->SetLastSibling();
}

// The label keeps its text after the box is hidden, so visibility has to be checked first.
std::string ZelkMsgBallUi::LastModal() const { return _modal->MyNode().ActiveSelf() ? _modalText->Text() : ""; }
bool ZelkMsgBallUi::ModalOpen() { return _inst && _inst->_modal->MyNode().ActiveSelf(); }

void ZelkMsgBallUi::HideBox()
{
    if (_inst)
        _inst->_modal->SetActive(false);
}

/// Several ask about the same press. One that has brought the box up doesn't close it.
bool ZelkMsgBallUi::TakesEnter()
{
    // The first caller closes the box, and later callers in the same frame would find it gone; the
    // remembered frame tells them that the press is used up. A box with a visible Cancel button is
    // left alone, since Enter doesn't answer questions here.
    static int64_t taken = -1;
    const int64_t now = Engine::Time::Frame();
    if (ModalOpen() && !_inst->_cancel->MyNode().Active()) {
        if (_inst->_boxFrame != now)
            HideBox();
        taken = now;
    }
    return taken == now;
}

Ref<Button> ZelkMsgBallUi::BoxButton(bool ok) { return !_inst ? nullptr : ok ? _inst->_ok : _inst->_cancel; }

/// By its buttons.
void ZelkMsgBallUi::Answered(bool yes)
{
    // The box is hidden and _shown emptied before the answer is called. An answer may ask the next
    // question, which would otherwise be queued behind the one just answered.
    HideBox();
    const Message message = std::exchange(_shown, {});
    if (const Answer& answer = yes ? message.Yes : message.No)
        answer();
}

// ---- questions

// Set from the start on: a question may come before there is a box, and waits for it.
static const bool asks = [] {
    ZelkNotice::Asked = [](ZelkNotice::Question q) {
        return ZelkMsgBallUi::Ask(q.Text, std::move(q.Yes), std::move(q.No), q.Source, q.Key);
    };
    return true;
}();

int64_t ZelkMsgBallUi::Ask(std::string_view text, Answer yes, Answer no, std::string_view source, std::string_view key)
{
    // 0 stands for no question, both here and in Message::Question.
    if (text.empty())
        return 0;
    ZelkUiNotify::Post(Kind::Modal, source, text, key);
    AskSource = source;
    _asked++;
    // Without a box there is room for one question only: a later one replaces it, and _unseen
    // remembers whose number the kept answers belong to.
    if (!_inst) {
        _unseen = _asked;
        PendingYes = std::move(yes);
        PendingNo = std::move(no);
        return _asked;
    }
    PendingYes = PendingNo = {};
    _inst->Bring({Format(text), _asked, std::string(source), std::move(yes), std::move(no)});
    return _asked;
}

bool ZelkMsgBallUi::IsPending(int64_t question)
{
    // A question without a Yes answer never counts as pending, even while it is shown.
    const auto isIt = [&](const Message& m) { return m.Question == question && m.Yes; };
    return (question == _unseen && PendingYes) || (_inst && (isIt(_inst->_shown) || std::ranges::any_of(_inst->_waiting, isIt)));
}

bool ZelkMsgBallUi::Asks()
{
    const auto asks = [](const Message& m) { return bool(m.Yes); };
    return PendingYes || (_inst && (asks(_inst->_shown) || std::ranges::any_of(_inst->_waiting, asks)));
}

/// Takes the question away that is to be answered first.
ZelkMsgBallUi::Message ZelkMsgBallUi::Take()
{
    // The question in the box goes first, then the first in the queue that has a Yes, then the one
    // kept from before there was a box. When it comes from the queue, the box stays as it is.
    Message unseen{.Yes = std::exchange(PendingYes, {}), .No = std::exchange(PendingNo, {})};
    if (!_inst)
        return unseen;
    if (const auto first = std::ranges::find_if(_inst->_waiting, [](const Message& m) { return bool(m.Yes); });
        !_inst->_shown.Yes && first != _inst->_waiting.end()) {
        Message next = std::move(*first);
        _inst->_waiting.erase(first);
        return next;
    }
    HideBox();
    Message shown = std::exchange(_inst->_shown, {});
    return shown.Yes ? shown : unseen;
}

bool ZelkMsgBallUi::AnswerPending(bool yes)
{
    if (!Asks())
        return false;
    // Taken away before it is answered, so an answer that asks again finds its place free. The
    // result is true even if the chosen answer is empty.
    const Message question = Take();
    if (const Answer& answer = yes ? question.Yes : question.No)
        answer();
    return true;
}

bool ZelkMsgBallUi::Withdraw(int64_t question)
{
    if (!IsPending(question))
        return false;
    // Neither answer is called. A shown question goes through Take, which also hides the box; one
    // in the queue is erased without touching what is shown.
    if (!_inst || _inst->_shown.Question == question || question == _unseen)
        Take();
    else
        std::erase_if(_inst->_waiting, [&](const Message& m) { return m.Question == question; });
    return true;
}

bool ZelkMsgBallUi::CancelFrom(std::string_view source)
{
    if (source.empty())
        return false;
    const auto isFrom = [&](const Message& m) { return m.Question && m.Source == source; };
    // The queue is cleaned before Take runs, so all waiting questions of this source go, not just
    // the first.
    bool found = _inst && std::erase_if(_inst->_waiting, isFrom) > 0;
    if ((_inst && isFrom(_inst->_shown) && _inst->_shown.Yes) || (PendingYes && source == AskSource)) {
        Take();
        found = true;
    }
    if (found && source == AskSource)
        AskSource.clear();
    return found;
}

bool ZelkMsgBallUi::EscCancel()
{
    if (!ModalOpen())
        return false;
    // Neither answer is called. What waits stays in the queue, and ShowWaiting can bring it up
    // next.
    HideBox();
    _inst->_shown = {};
    return true;
}

void ZelkMsgBallUi::Clear()
{
    PendingYes = PendingNo = {};
    if (!_inst)
        return;
    _inst->_waiting.clear();
    _inst->_shown = {};
    HideBox();
}

}
