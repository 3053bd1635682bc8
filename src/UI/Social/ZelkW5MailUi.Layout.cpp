/*
 * Builds the parts of the mail UI: the floating envelope, the window with its inbox and writing
 * tabs, and the separate panel in which a mail is read. Most labels are made empty and noted in
 * _worded together with a text id; Translate then fills them all, so it must run after building.
 * Clicks lead to member functions such as OpenSelected and ClickSend. The heads of the inbox must
 * exist before rows get their cells, because the cells borrow their font.
 */
#include "UI/Social/ZelkW5MailUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"

#include <numbers>

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Protocol::Game::NewMailUnit;
using M = ZelkW5MailUi::M;

namespace {

float RowHeight() { return ZelkW5Mobil::On() ? 48 : ZelkW5MailUi::M::RowH; }    // a finger needs more

// Ids of texts and not the texts themselves. Word looks them up, which lets Translate set all
// labels again at any time.
constexpr uint32_t InboxTab = 25691, WriteTab = 25681, SubjectText = 25678, SenderText = 25694, KindColumn = 25697,
                   TimeColumn = 25667, ReadButton = 25675, ToText = 25696, ContentText = 25671, FeeText = 25689,
                   SendButton = 92179, ViewSubject = 25693, ViewSender = 25680, DeleteButton = 25665, BlockButton = 25699,
                   ReplyButton = 25701;

// Hidden from the start, so nothing flashes up while its contents are still being built.
Ref<Box> FloatingPanel(const Ref<Box>& box)
{
    box->SetActive(false);
    return ZelkW5Pieces::Solid(box);
}

// A line of small text that is cut off where its box ends. It starts empty, and callers that want
// more than one line switch wrapping on themselves.
Ref<Label> Line(const Ref<Box>& box, const Color& color, Align align = Align::MidlineLeft)
{
    return ZelkW5Pieces::Caption(box, "", {.size = M::MinText, .color = color, .align = align, .cut = true});
}

// The margins suit a field of one line; the field for the letter's content sets its own
// afterwards.
Ref<InputField> Input(const Ref<Box>& box, int limit)
{
    const Ref<InputField> field = ZelkW5Input::Create(box)->field;
    field->CharacterLimit = limit;
    field->RestoresOnEscape = false;
    field->TextLabel()->SetFontSize(Th().sizeSecondary);
    field->Viewport()->Stretch(4, 1, 4, 1);
    return field;
}

}

std::string ZelkW5MailUi::Word(uint32_t id) { return ZelkW5Wording::Text(id, TextStretch).Shown(); }

// Makes an empty label and notes its text id in _worded. A label made with Line alone is not noted
// there, so Translate leaves it as it is; that suits lines that show the contents of a mail.
Ref<Label> ZelkW5MailUi::Caption(const Ref<Box>& box, uint32_t textId, const Color& color, Align align)
{
    return _worded.emplace_back(Line(box, color, align), textId).Text;
}

// A button with art from a sheet that changes when the pointer is over it or presses it. The label
// is noted for Translate in capitals and returned, so a caller can treat it like its other labels.
Ref<Label> ZelkW5MailUi::TextButton(const Ref<Box>& parent, const char* name, uint32_t textId, Vec2 at,
                                    void (ZelkW5MailUi::*click)())
{
    constexpr int32_t sheet = 3;
    const auto button =
        ZelkW5Pieces::ButtonAt(parent, name, {at.X, at.Y, 96, 28}, "", [this, click] { (this->*click)(); }, {.size = M::MinText});
    const Ref<Image> art =
        _buttonArt.emplace_back(Img(Stretch("Doku", button->Rect()), ZelkSheets::Named(sheet, "BTN_CORPS_FRESH_UP")));
    // Takes the label's place among the children, so the art lies just below the word instead of
    // covering it.
    art->MyNode().SetSiblingIndex(button->label->MyNode().SiblingIndex());
    const auto swap = button->Rect()->Add<ZelkUiWordButton>();
    swap->word = art;
    swap->up = art->Sprite();
    swap->high = ZelkSheets::Named(sheet, "BTN_CORPS_FRESH_LIGHT");
    swap->down = ZelkSheets::Named(sheet, "BTN_CORPS_FRESH_DOWN");
    return _worded.emplace_back(button->label, textId, /*Capitals*/ true).Text;
}

void ZelkW5MailUi::Translate()
{
    for (const auto& [label, id, capitals] : _worded)
        label->SetText(capitals ? Up(Word(id)) : Word(id));
}

// Gives the whole root the kit's look and hides the sheet art of the buttons, which would
// otherwise cover it.
void ZelkW5MailUi::Dress()
{
    ZelkW5KitDress::Root(Scaled);
    for (const Ref<Image>& art : _buttonArt)
        art->Box().SetActive(false);
}

// The envelope is drawn from plain boxes: a gold one, a dark one 2 units further in, and two thin
// bars as the flap. _envelope gathers the gold parts but not the dark inside. The glow starts
// fully transparent.
void ZelkW5MailUi::BuildTip()
{
    _tip = FloatingPanel(R("UI_NEWMAIL_TIP", Scaled, Middle, {}, M::Tip, {1, 0}));
    ZelkW5OnWorld::KeepBelowWindows(_tip);
    MakeClickable(_tip, [this] { ClickTip(); });
    _tipGlow = Img(Stretch("BACK_LIGHT", _tip, 3, 4, 3, 4), Th().goldHi.WithAlpha(0));
    const Ref<Box> envelope = R("Zarf", _tip, Middle, {}, M::Envelope);
    _envelope.push_back(Img(envelope, Th().gold));
    Img(Stretch("Ic", envelope, 2, 2, 2, 2), Th().ink);
    // Each bar starts in an upper corner, 2 units in, and runs to the middle at 0.58 of the
    // height. An envelope of 44 by 30 would give 20 across and 17.4 down, so a bar about 26.5
    // long, turned by about 41 degrees.
    const float across = M::Envelope.X / 2 - 2, down = 0.58f * M::Envelope.Y;
    for (const bool left : {true, false}) {
        const float edge = left ? 0 : 1, inward = left ? 1 : -1;
        const Ref<Box> flap =
            R(left ? "KapakSol" : "KapakSag", envelope, {edge, 1}, {2 * inward, -2}, {std::hypot(across, down), 2}, {edge, 0.5f});
        // The pivot sits at the bar's outer end, so turning swings the inner end. The signs are
        // opposite on the two sides, which makes both bars slope down to the middle.
        flap->Turn(-inward * std::atan2(down, across) * 180 / std::numbers::pi_v<float>);
        _envelope.push_back(Img(flap, Th().gold));
    }
}

// The curtain is made before the window so that it lies behind it, and it stays hidden until it is
// needed.
void ZelkW5MailUi::BuildWindow()
{
    _catcher = ZelkW5Pieces::Curtain(Scaled, "W5PostaModal", 0);
    _catcher->SetActive(false);
    _win = ZelkW5Window::Create(Scaled, "W5Posta_Pencere", "W5.WIN.POSTA", M::Win);
    _win->CloseRequest = [this] { Close(); };
    if (const Ref<Node> frame = _win->MyNode().FindChild("Cerceve"))
        ZelkW5Pieces::LayGround(Box::Of(*frame));
    _content = _win->Whole();

    const Ref<Box> strip = TL("Sekmeler", _content, M::TabX, M::TabY, M::TabW, M::TabH);
    _tabs = ZelkW5TabBar::Create(strip, {Word(InboxTab), Word(WriteTab)}, M::TabH);
    // Tab 0 is the inbox and tab 1 the writing page, in the order in which the captions are passed
    // above.
    _tabChanged = _tabs->Changed.Subscribe([this](int tab) { ShowTab(tab == 1); });
    // The tab bar makes its own captions, so they have to be noted here by hand for Translate to
    // reach them.
    _worded.insert(_worded.end(), {{_tabs->Caption(0), InboxTab}, {_tabs->Caption(1), WriteTab}});
    BuildReceiveBox();
    BuildSendBox();
}

void ZelkW5MailUi::BuildReceiveBox()
{
    constexpr struct {
        const char* Name;
        uint32_t Text;
        float X, Width;
    } columns[] = {{"LB_SUBJECT", SubjectText, 38, 131},
                   {"LB_SENDER", SenderText, 189, 55},
                   {"LB_TYPE", KindColumn, 270, 50},
                   {"LB_TIME", TimeColumn, 342, 81}};
    _receiveBox = TL("MailDlgReceBox", _content, M::FrameX, M::FrameY, M::FrameW, 271);
    ZelkW5Pieces::Framed(TL("LIST_CAP", _receiveBox, 3, 3, 443, 22), Th().line.WithAlpha(0.8f), {0, 0, 0, M::PlateAlpha});
    for (const auto& column : columns) {
        // Narrow columns get a head at least 76 wide, centred over the column. The sender column
        // of 55 at 189 gets its head at 189 + (55 - 76) / 2 = 178.5.
        const float width = std::max(column.Width, 76.0f);
        _heads.push_back(Caption(TL(column.Name, _receiveBox, column.X + (column.Width - width) / 2, 4, width, 20), column.Text,
                                 M::Head, Align::Center));
    }
    _list = ZelkW5List::Create(TL("LB_LIST", _receiveBox, 3, 26, 443, 243), RowHeight());
    _list->Bind = [this](ZelkW5List::Row& row, int index) { BindRow(row, index); };
    // ListOrder turns the position in the list into the mail it stands for. A position outside it
    // sets Selected to 0.
    _rowChosen =
        _list->Changed.Subscribe([this](int i) { Selected = i >= 0 && i < std::ssize(ListOrder) ? ListOrder[size_t(i)] : 0; });
    TextButton(_receiveBox, "BTN_VIEW", ReadButton, {299.5f, 272.5f}, &ZelkW5MailUi::OpenSelected);
}

// Call this once for a new row: each call appends a set of cells and adds another click handler.
// It needs _heads to be filled, since the font comes from the first head.
void ZelkW5MailUi::AddCells(ZelkW5List::Row& row)
{
    auto& cells = _cells.emplace_back();
    for (size_t i = 0; i < cells.size(); i++) {
        // Phones have taller rows, and the cells move down by half of the extra height to stay in
        // the middle. Elsewhere the shift is 0.
        cells[i] = Line(TL(Cells[i], row.rect, CellRect[i].first, (RowHeight() - M::RowH) / 2, CellRect[i].second, 19), M::Unread,
                        i == 0 ? Align::MidlineLeft : Align::Center);
        cells[i]->SetFont(_heads.front()->Style().Font);
    }
    // A double click with the left button opens a mail. The row is selected first, because
    // OpenSelected takes no argument and has to find the right mail chosen.
    row.rect->Add<ZelkClickRelay>()->onAny = [this, index = row.index](const PointerEvent& e) {
        if (e.Button != Engine::Ui::PointerButton::Left || e.Clicks < 2)
            return;
        _list->Select(index);
        OpenSelected();
    };
}

// The limits of subject and content come from NewMailUnit, so the fields accept no more than its
// own maximum. The box starts hidden, as the inbox is the tab shown first.
void ZelkW5MailUi::BuildSendBox()
{
    _sendBox = TL("MailDlgSendBox", _content, M::FrameX, M::FrameY, M::FrameW, M::FrameH);
    _sendLabels = {Caption(TL("LABEL_SUBJECT", _sendBox, 10, 12, 84, 20), SubjectText, M::Label),
                   Caption(TL("LABEL_SENDTO", _sendBox, 10, 48, 84, 20), ToText, M::Label),
                   Caption(TL("LABEL_CONTENT", _sendBox, 10, 85, 84, 40), ContentText, M::Label, Align::TopLeft),
                   Caption(TL("Tip", _sendBox, 16, 270, 300, 20), FeeText, M::Label),
                   TextButton(_sendBox, "BTN_OK", SendButton, {314, 266.5f}, &ZelkW5MailUi::ClickSend)};
    _sendBox->MyNode()
        .FindDeep("BTN_OK")
        ->Add<Engine::Ui::FirstPressOnly>();    // a second press would call the emptied letter faulty
    // Index 2 is the caption of the content field, so the order of the list above matters. It is
    // the only one here with room for two lines.
    _sendLabels[2]->SetWrap(true);
    _draft.Subject = Input(TL("EDIT_SUBJECT", _sendBox, 97, 11, 287, 22), NewMailUnit::MaxSubject);
    _draft.To = Input(TL("EDIT_SENDTO", _sendBox, 97, 46, 135, 23), 14);

    const Ref<Box> body = TL("EDIT_CONTENT", _sendBox, 97, 86, 334, 164);
    _draft.Content = Input(body, NewMailUnit::MaxContent);
    _draft.Content->LineMode = InputField::Lines::ManyReturnBreaks;
    _draft.Content->SelectsAllOnFocus = false;    // what was written must outlive a look elsewhere
    // More space above and below than Input gives, as this field holds several lines that start at
    // the top.
    _draft.Content->Viewport()->Stretch(4, 3, 4, 3);
    _draft.Content->TextLabel()->SetWrap(true);
    _draft.Content->TextLabel()->SetAlign(Align::TopLeft);
    Edges(body, Th().line.WithAlpha(0.9f), 1, {"KenarU", "KenarA", "KenarL", "KenarR"});
    BuildDrop();
    _sendBox->SetActive(false);
}

// Builds only the closed field beside the recipient; a click calls OpenDrop. Its arrow is made of
// two bars 7 long, turned by 40 degrees in opposite directions, so that they meet below as a V.
void ZelkW5MailUi::BuildDrop()
{
    _drop = TL("FRIEND_DROP", _sendBox, 261, 47, M::DropW, 23);
    Img(_drop, Color{0, 0, 0, 0.45f});
    MakeClickable(_drop, [this] { OpenDrop(); });
    Img(BL("Cizgi", _drop, 0, 0, M::DropW, 1), Th().goldLo);
    _dropText = Line(TL("Yazi", _drop, 6, 0, 144, 23), Th().txt);
    const Ref<Box> arrow = R("Ok", _drop, {1, 0.5f}, {-11, 0}, {12, 12});
    for (const float side : {-1.0f, 1.0f})
        Img(R(side < 0 ? "Sol" : "Sag", arrow, Middle, {2.4f * side, 0}, {7, 1.6f}), Th().gold)->Box().Turn(40 * side);
}

// The reading panel has its own curtain, made first so that it lies behind the panel. Both start
// hidden.
void ZelkW5MailUi::BuildView()
{
    _viewCatcher = ZelkW5Pieces::Curtain(Scaled, "W5PostaOkuModal", 0);
    _viewCatcher->SetActive(false);
    _view = FloatingPanel(R("MailDlgViewMail", Scaled, Middle, {}, M::View));
    _view->Add<ZelkW5ScaleCapGrows>();
    const Ref<Box> grip = TopStrip("Tutamak", _view, 0, 30, 0, 22);
    // Invisible, but it must be a pointer target, or the strip could not be gripped to drag the
    // panel.
    Img(grip, Color{0, 0, 0, 0})->PointerTarget = true;
    grip->Add<ZelkW5WindowDragAny>()->target = _view;

    // The plates are made before the texts and so lie behind them. Each text starts 4 units inside
    // its plate: 113 against 109, and 183 wide against 191.
    ZelkW5Pieces::Framed(TL("BACK_TITLE", _view, 109, 25, 191, 22), Th().line.WithAlpha(0.8f), {0, 0, 0, M::PlateAlpha});
    ZelkW5Pieces::Framed(TL("BACK_NAME", _view, 109, 57, 191, 22), Th().line.WithAlpha(0.8f), {0, 0, 0, M::PlateAlpha});
    ZelkW5Pieces::Framed(TL("BACK_CONTENT", _view, 27, 96, 308, 168), Th().line.WithAlpha(0.8f), {0, 0, 0, M::PlateAlpha});
    _viewTitle = Line(TL("EDIT_TITLE", _view, 113, 25, 183, 22), M::ViewText);
    _viewName = Line(TL("EDIT_NAME", _view, 113, 57, 183, 22), M::ViewText);
    _viewHead = {Caption(TL("LABEL_TITLE", _view, 20, 25, 86, 20), ViewSubject, M::ViewText), _viewTitle,
                 Caption(TL("LABEL_NAME", _view, 20, 58, 86, 20), ViewSender, M::ViewText), _viewName};
    // The text takes the heights 100 to 236 and the tip below it 236 to 262, so both stay on the
    // plate, which ends at 96 + 168 = 264.
    _viewContent = Line(TL("EDIT_CONTENT", _view, 32, 100, 298, 136), M::ViewText, Align::TopLeft);
    _viewContent->SetWrap(true);
    _viewTip = ZelkW5Pieces::Caption(_view, "TIP", {30, 236, 300, 26}, "", {.size = 11, .align = Align::Center, .wraps = true});
    // The three buttons are 96 wide and stand 112 apart, which leaves gaps of 16.
    TextButton(_view, "BTN_DEL", DeleteButton, {17, 286}, &ZelkW5MailUi::ClickDelete);
    TextButton(_view, "BTN_BLACKLIST", BlockButton, {129, 286}, &ZelkW5MailUi::ClickBlacklist);
    TextButton(_view, "BTN_REPLY", ReplyButton, {241, 286}, &ZelkW5MailUi::ClickReply);

    ZelkW5Pieces::Close(TR("BN_CLOSE", _view, 2, 2, 22, 22), [this] { HideView(); });
}

}
