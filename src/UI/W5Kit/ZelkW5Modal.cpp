/*
 * Puts questions to the player one at a time in a dialog over the windows, and drops small menus
 * from a control. Show queues a question together with a flag that its ticket shares; Next takes
 * the first one that still makes sense, and Put builds it. Buttons and Enter lead to Finish, a
 * withdrawal or a closed window to Dismiss, and both go through End, which frees Current before
 * Next goes on. Menus don't queue: a new one replaces the old.
 */
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

#include "Base/Guard.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

namespace {

constexpr uint32_t OkText = 1333, CancelText = 1334;

}

// Only lowers the shared flag. A question on the screen dismisses itself in its next Update, a
// waiting one is dropped when Next reaches it, and neither callback runs.
void ZelkW5Ticket::Withdraw()
{
    if (_open)
        *_open = false;
}

Ref<ZelkW5Modal> ZelkW5Ticket::Box() const
{
    const Ref<ZelkW5Modal> shown = ZelkW5Modal::Current;
    return Open() && shown && shown->_request.Open == _open ? shown : nullptr;
}

// ---- one after the other

ZelkW5Modal::Answers ZelkW5Modal::OkOrCancel() { return {ZelkNoticeOut::T(OkText), ZelkNoticeOut::T(CancelText)}; }
ZelkW5Modal::Answers ZelkW5Modal::OrCancel(std::string_view yesKey)
{
    return {ZelkUiText::T(yesKey), ZelkNoticeOut::T(CancelText)};
}

ZelkW5Modal::Answers ZelkW5Modal::AcceptOrRefuse() { return {ZelkUiText::T("W5.ASK.ACCEPT"), ZelkUiText::T("W5.ASK.REFUSE")}; }

// `yes` must hold a function: the lambda around it is set in any case, so the check in Finish
// can't notice an empty one. `no` is passed on as it is and may be empty.
ZelkW5Modal::Question ZelkW5Modal::YesOrNo(Markup message, Answers answers, std::function<void()> yes, std::function<void()> no)
{
    return {.message = std::move(message),
            .okText = std::move(answers.yes),
            .cancelText = std::move(answers.no),
            .onOk = [yes = std::move(yes)](const std::string&) { yes(); },
            .onCancel = std::move(no)};
}

ZelkW5Modal::Question ZelkW5Modal::FromOthers(Markup message, std::function<void()> yes, std::function<void()> no)
{
    Question question = YesOrNo(std::move(message), AcceptOrRefuse(), std::move(yes), std::move(no));
    question.enterAnswers = false;
    return question;
}

ZelkW5Ticket ZelkW5Modal::Show(const Ref<Box>& root, Question question)
{
    ZelkW5Ticket ticket;
    ticket._open = std::make_shared<bool>(true);
    _queue.push_back({root, std::move(question), ticket._open});
    // With nothing else shown or waiting, the question is built in here, so the ticket can be
    // shown, or already over, when Show returns.
    Next();
    return ticket;
}

void ZelkW5Modal::Next()
{
    while (!Current && !_queue.empty()) {
        Request request = std::move(_queue.front());
        // Taken out before valid() and Put run, since both reach foreign code that may call Show
        // and so change the queue and enter Next again.
        _queue.erase(_queue.begin());
        // Checked only now, at its turn, because much can change while a question waits. What
        // fails gets no answer, and its lowered flag tells the ticket so.
        if (request.Root && request.Root->MyNode().Active() && *request.Open
            && (!request.Question.valid || request.Question.valid()))
            Put(std::move(request));
        else
            *request.Open = false;
    }
}

void ZelkW5Modal::ClearQueue()
{
    for (const Request& request : _queue)
        *request.Open = false;
    _queue.clear();
}

void ZelkW5Modal::Put(Request request)
{
    constexpr int32_t aboveWindows = 10;
    const Ref<Box> overlay = ZelkW5Ui::Stretch("W5Modal", request.Root);
    ZelkW5OverlayLayer::Make(overlay, aboveWindows);
    ZelkW5Ui::Img(overlay, Color{0, 0, 0, ZelkW5Ui::Th().dimAlpha})->PointerTarget = true;
    const Ref<ZelkW5Modal> modal = overlay->Add<ZelkW5Modal>();
    modal->_request = std::move(request);
    Current = modal;
    modal->Build(overlay);
    overlay->MyNode().SetLastSibling();
    ZelkW5UiFx::Open(modal->Card);
    Shown.Raise(modal);
}

// ---- what is seen

void ZelkW5Modal::Build(const Ref<Box>& overlay)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Question& question = _request.Question;
    const float buttonRow = 48, inputRow = question.inputDefault ? look.inputH + 10 : 0, side = 18;
    // The strip of Plate ends 3 + 6 = 9 below the card's upper edge, or 3 + 24 = 27 with a title.
    // 19 and 37 leave 10 more before the content.
    const float iconRow = question.iconSprite ? 48 : 0, strip = question.title.empty() ? 19 : 37;
    const float above = iconRow + strip, below = inputRow + buttonRow, width = look.dialogSize.X;

    Card = ZelkW5Ui::R("Kart", overlay, {0.5f, 0.5f}, {}, look.dialogSize);
    Strip = Plate(Card, question.title, &title);
    if (question.iconSprite) {
        icon = ZelkW5Ui::Img(ZelkW5Ui::R("Simge", Card, {0.5f, 1}, {0, -strip}, {40, 40}, {0.5f, 1}), question.iconSprite);
        icon->SetKeepsAspect(true);
    }
    text = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Metin", Card, side, above, side, below), question.message, look.sizeBody, look.txt,
                          Align::Center);
    text->SetWrap(true);
    // The card grows with its message but is never lower than the theme's dialog. The text is
    // measured at the width it really has, the card's less both sides, or its lines would break
    // elsewhere.
    Card->SetSize({width, std::max(look.dialogSize.Y, above + below + text->PreferredHeight(width - 2 * side) + 10)});

    if (question.inputDefault) {
        const Ref<Box> room = ZelkW5Ui::R("Giris", Card, {0.5f, 0}, {0, buttonRow}, {width - 60, look.inputH}, {0.5f, 0});
        input = ZelkW5Input::Create(room, "", question.numeric, question.min, question.max);
        input->field->CharacterLimit = question.inputLimit;
        input->field->SelectsAllOnPress = question.numeric;    // else the digit typed next joins the 1 that was there
        input->SetText(*question.inputDefault);
        input->field->Activate();
    }

    const auto button = [&](const char* name, const std::string& label, ZelkW5Button::Kind kind, bool okPressed) {
        const auto made = ZelkW5Button::Create(Card, name, label, kind, [this, okPressed] { Finish(okPressed); });
        // Half of its own width and 8 more, so the gap between two buttons is 16 whatever their
        // labels: one 120 wide is centred 68 from the middle. A single button stays in the middle.
        const float aside = question.cancelText ? made->Rect()->Width() / 2 + 8 : 0;
        ZelkW5Ui::Place(made->Rect(), {0.5f, 0}, {0.5f, 0}, {okPressed ? -aside : aside, 10});
        return made;
    };
    ok = button("Tamam", question.okText.empty() ? ZelkNoticeOut::T(OkText) : question.okText, ZelkW5Button::Kind::Primary, true);
    ok->MyNode().Add<Engine::Ui::FirstPressOnly>();
    if (question.cancelText)
        cancel = button("Iptal", *question.cancelText, ZelkW5Button::Kind::Ghost, false);
    SetOkEnabled(question.okEnabled);
    ZelkW5Mobil::GrowMenu(Card);    // it is answered by a thumb, too
    if (!question.enterAnswers)
        ZelkW5NoEnterOk::On(this);
}

Ref<Box> ZelkW5Modal::Plate(const Ref<Box>& card, std::string_view title, Ref<Label>* titleText)
{
    constexpr float thinStripH = 6, titledStripH = 24;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    ZelkW5Ui::Panel(card, true, true);
    const Ref<Box> ground = ZelkW5Ui::Stretch("W5Taban", card, 2, 2, 2, 2);
    ground->MyNode().SetSiblingIndex(2);
    ZelkW5Ui::Img(ground, look.inkSolid)->PointerTarget = true;    // what lies below isn't meant
    ModalFrame(card);
    const Ref<Box> strip = ZelkW5Ui::TopStrip("Baslik", card, 3, 3, 3, title.empty() ? thinStripH : titledStripH);
    ZelkW5Ui::Img(strip, look.hud ? look.hud->windowHeader : nullptr, {1, 1, 1, 0.9f});
    if (title.empty())
        return strip;
    const Ref<Label> text =
        ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", strip, 8, 0, 8, 0), title, look.sizeBody, look.gold, Align::Center);
    if (titleText)
        *titleText = text;
    return strip;
}

void ZelkW5Modal::ModalFrame(const Ref<Box>& r) { ZelkW5Ui::Edges(r, ZelkW5Ui::Th().gold.WithAlpha(0.7f)); }

// ---- the answer

bool ZelkW5Modal::OkEnabled() const { return !ok || ok->button->Interactable(); }

void ZelkW5Modal::SetOkEnabled(bool enabled)
{
    if (ok)
        ok->button->SetInteractable(enabled);
}

bool ZelkW5Modal::OtherFieldFocused() const
{
    const Ref<InputField> field = InputField::Current();
    return field && !(input && input->field == field);
}

// One group with alpha 0 hides all below it, so every parent is asked. A half faded question still
// counts as seen.
bool ZelkW5Modal::Seen() const
{
    for (Ref<Node> node = &MyNode(); node; node = node->Parent())
        if (const Ref<Group> group = node->Find<Group>(); group && group->Alpha() == 0)
            return false;
    return MyNode().Active();
}

void ZelkW5Modal::Update()
{
    using Engine::Key;
    if (!(Current == this))
        return;
    const Question& question = _request.Question;
    // Comes before Seen, so that a question which is over ends even while it is hidden and doesn't
    // hold up the queue.
    if (!*_request.Open || (question.valid && !question.valid()))
        Dismiss();
    else if (!Seen())
        return;
    else if ((Engine::Input::KeyDown(Key::Return) || Engine::Input::KeyDown(Key::PadEnter)) && !OtherFieldFocused()) {
        // Noted even when no answer follows, because the message ball takes the key or OK is
        // disabled.
        EnterFrame = Engine::Time::Frame();
        if (!ZelkMsgBallUi::TakesEnter())
            Finish(true);
    } else if (Settings::ZelkKeyBindings::EscDown())
        ZelkW5Esc::Press();
    else if (input)
        KeepKeyboard(input->field);
}

// Both buttons and Enter come through here. A disabled OK stops only a yes, and _done keeps a
// second press from answering twice.
void ZelkW5Modal::Finish(bool okPressed)
{
    if (_done || (okPressed && !OkEnabled()))
        return;
    // A copy, and the entered text is read before End as well: End dismisses the node, and the
    // callbacks must not depend on what goes with it.
    const Question question = _request.Question;
    std::string entered;
    if (input) {
        input->Clamp();
        entered = input->Text();
    }
    const bool stillAsked = !question.valid || question.valid();
    // Ends before the callbacks, so that one of them which asks a further question finds Current
    // free. When stillAsked is false, the dialog closes all the same.
    End();
    Base::Guard::Run("ZelkW5Modal", [&] {
        if (!stillAsked)
            return;
        if (okPressed && question.onOk)
            question.onOk(entered);
        else if (!okPressed && question.onCancel)
            question.onCancel();
    });
    Next();
}

void ZelkW5Modal::Dismiss()
{
    if (End())
        Next();
}

// Only the first call has an effect. _done is set before the node is dismissed, because Disable
// may run during that and would otherwise end the question a second time.
bool ZelkW5Modal::End()
{
    if (std::exchange(_done, true))
        return false;
    *_request.Open = false;
    if (Current == this)
        Current = {};
    MyNode().Dismiss();
    return true;
}

/// Its window was closed around it.
void ZelkW5Modal::Disable()
{
    if (Current == this && !_done)
        Dismiss();
}

/// Its root has gone, with it.
void ZelkW5Modal::Destroyed()
{
    if (std::exchange(_done, true))
        return;
    *_request.Open = false;
    // While another question is shown, Current belongs to that one and has to stay.
    if (!Current || Current == this) {
        Current = {};
        Next();
    }
}

// ---- the menu

void ZelkW5Popup::Show(const Ref<Box>& root, const Ref<Box>& at, const std::vector<Option>& options, float width)
{
    constexpr int32_t aboveQuestions = 20;
    constexpr float margin = 4;
    Close();
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const float rowHeight = ZelkW5Mobil::On() ? 28 : look.rowH, height = rowHeight * float(options.size()) + 2 * margin;
    const Ref<Box> overlay = ZelkW5Ui::Stretch("W5Menu", root);
    ZelkW5OverlayLayer::Make(overlay, aboveQuestions);
    ZelkW5Ui::Img(overlay, Color{0, 0, 0, 0})->PointerTarget = true;
    Current = overlay->Add<ZelkW5Popup>();

    const Ref<Box> box = ZelkW5Ui::Panel(ZelkW5Ui::TL("Kutu", overlay, 0, 0, width, rowHeight), false, true);
    box->Add<ZelkW5LettersExempt>();    // all rows have letters of one size
    const Engine::Rect& room = overlay->Area();
    // The box is one row high here, so the height from GrowMenu divided by a row is the scale: 42
    // for a row of 28 gives 1.5. Sizes of the room are divided by it to get the box's own units.
    const float scale = ZelkW5Mobil::GrowMenu(box).Y / rowHeight;
    const float most = room.Height * ZelkW5Mobil::SafeFrac().Height * ZelkW5Mobil::PageShare / scale;
    const float letters = std::min(ZelkW5Mobil::LegibleIn(room.Height / scale, look.sizeSecondary), rowHeight * 0.8f);
    Ref<Box> list = box;
    // A room 720 high, all of it safe, at scale 1.5 gives 720 * 0.97 / 1.5 = 465.6. 16 rows of 28
    // with both margins take 456 and fit; 17 take 484, so they scroll behind a mask.
    if (height > most) {
        list = ZelkW5Ui::TopStrip("Liste", box, 0, 0, 0, height);
        box->Add<Engine::Ui::RectMask>();
        box->Add<Engine::Ui::ScrollView>()->SetContent(list);
    }

    for (size_t i = 0; i < options.size(); i++) {
        const Ref<Box> row =
            ZelkW5Ui::TopStrip("Secenek" + std::to_string(i), list, margin, margin, rowHeight * float(i) + margin, rowHeight);
        const Ref<Image> ground = ZelkW5Ui::Img(row, Color());
        ground->PointerTarget = true;
        const Ref<Label> text = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", row, 8, 0, 4, 0), options[i].Text, letters, look.txt);
        // The widest row decides. To its letters come 8 and 4 inside the row and a margin of 4 on
        // each side of it.
        width = std::max(width, std::ceil(text->PreferredWidth()) + 12 + 2 * margin);
        const Ref<Button> button = row->Add<Button>();
        Selectable::Tints tints;
        tints.Normal = tints.Selected = tints.Disabled = {1, 1, 1, 0};
        tints.Highlighted = tints.Pressed = look.gold.WithAlpha(0.3f);
        button->SetColors(tints);
        // `run` is copied, since `options` belongs to the caller. Closing comes first, or an
        // option that opens another menu would have that one closed at once.
        button->Clicked.Add([run = options[i].Run] {
            Close();
            if (run)
                run();
        });
        row->Add<ZelkW5HoverRelay>();
    }

    const Vec2 size{std::min(width, room.Width / scale), std::min(height, most)};
    const Vec3 corner = overlay->MyNode().ToLocal(at->WorldCorners()[0]);
    // Pushed back as far as the menu needs: at 1200 in a room of 1280, one that takes 170 starts
    // at 1110. The inner max keeps the upper limit from falling below 0, which std::clamp doesn't
    // allow.
    const float x = std::clamp(corner.X - room.X, 0.0f, std::max(0.0f, room.Width - size.X * scale));
    const float y = std::clamp(room.Top() - corner.Y, 0.0f, std::max(0.0f, room.Height - size.Y * scale));
    ZelkW5Ui::PlaceTL(box, x, y, size.X, size.Y);
    overlay->MyNode().SetLastSibling();
}

void ZelkW5Popup::Close()
{
    if (const Ref<ZelkW5Popup> popup = std::exchange(Current, {}))
        popup->MyNode().Dismiss();
}

void ZelkW5Popup::Update()
{
    if (Settings::ZelkKeyBindings::EscDown())
        ZelkW5Esc::Press();
}

void ZelkW5Popup::PointerClicked(PointerEvent&) { Close(); }

}
