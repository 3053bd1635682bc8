/*
 * Shows a letter from the server on a sheet of paper and lets the player turn its pages. OnLetter
 * stores the text ids and opens page 1, while OnNet opens the window for a message that carries no
 * letter. The arrows and the close button go through Click, and SetPage brings text, page label,
 * arrows and scroll position into line. The sheet closes itself when the client is no longer in
 * the world.
 */
#include "UI/Social/ZelkW5LetterUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Game::ZelkScreenMsgs;

namespace {

const UiPart letterPart = OnOwnRoot<ZelkW5LetterUi>("W5Mektup");

// Text as it stands on the paper: wrapped, and with the underlay removed, which the caption would
// otherwise bring along.
Ref<Label> Written(const Ref<Box>& box, std::string_view text, const Color& color, Align align, bool bold)
{
    const Ref<Label> label =
        ZelkW5Pieces::Caption(box, text, {.size = Th().sizeTarget, .color = color, .bold = bold, .align = align});
    label->SetUnderlay({});
    label->SetWrap(true);
    return label;
}

// Locks an arrow and fades it to 0.45. The arrow's box must have a Group, which is used unchecked.
void Allow(const Ref<ZelkW5Button>& arrow, bool on)
{
    arrow->button->SetInteractable(on);
    arrow->Rect()->Get<Group>()->SetAlpha(on ? 1 : 0.45f);
}

}

ZelkW5LetterUi::ZelkW5LetterUi()
    : _messages(Systems::Running<ZelkScreenMsgs>, [this](ZelkScreenMsgs& messages) {
          return messages.LetterRequested.Subscribe([this](uint32_t title, const auto& pages) { OnLetter(title, pages); });
      })
{}

// Needs Ui and its client to be set, as both are used unchecked here. The window is hidden as soon
// as it is built and waits for a letter.
void ZelkW5LetterUi::Build()
{
    _win = &ZelkW5KitYapi::Window(Scaled, "MessageDlg", Size, {0.5f, 0.5f}, {0.5f, 0.5f})->Rect();
    BuildPaper();
    _win->SetActive(false);
    KeepDressed();
    CloseOnEscape([this] { return Shown(); }, [this] { Hide(); });
    Ui->client->NetEventSeen.Subscribe<&ZelkW5LetterUi::OnNet>(this);
    _messages.Now();
    Base::Log::Info("[W5-MEKTUP] kuruldu");
}

void ZelkW5LetterUi::BuildPaper()
{
    const Ref<Box> paper = TL("ChildWin0", _win, P, P, Paper.X, Paper.Y);
    const auto art = ZelkSheets::Named(44, "LetterBK");
    // Without the art the sheet gets a plain paper colour, so that the dark writing still has a
    // light ground.
    _paper = Img(paper, art, art ? Color() : Color{0.86f, 0.78f, 0.62f, 1});
    _paper->SetKind(Engine::Ui::ImageKind::Simple);
    _paper->PointerTarget = true;

    _titleGround = Img(TL("Lable_YeMei_Zemin", paper, 30, 6, 262, 34), Color{0.95f, 0.89f, 0.76f, 0.85f});
    // Off until a title with text arrives, or an empty strip would lie on the paper.
    _titleGround->SetEnabled(false);
    _title = Written(TL("Lable_YeMei", paper, 38, 6, 250, 34), "", TitleCol, Align::Center, /*bold*/ true);
    _title->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    _title->SetLineSpacing(-18);
    // A long title shrinks down to size 12, and what still does not fit ends in an ellipsis.
    _title->SetAutoSize(12, Th().sizeTarget);
    _content = ZelkW5Ui::ScrollView(TL("Label_Msg", paper, 16, 43, 308, 407), _scroll, 20, /*fromTop*/ true);
    _text = Written(Stretch("Metin", _content), "", Ink, Align::TopLeft, /*bold*/ false);
    _text->SetLineSpacing(4);
    _page = Written(TL("Page", paper, 127, 449, 80, 23), "0 / 0", Ink, Align::Center, /*bold*/ true);

    const auto button = [&](const char* name, const char* glyph, Vec2 at, const char* word) {
        const auto made =
            ZelkW5Pieces::ButtonAt(paper, name, {at.X, at.Y, S, S}, glyph, [this, word] { Click(word); }, {.fills = true});
        // Allow does the fading of the arrows, so the button's own dimming is switched off and the
        // two do not add up.
        made->dimWhenDisabled = false;
        return made;
    };
    _left = button("Page_LEFT", "◄", {104, 446.5f}, "left");
    _right = button("Page_RIGHT", "►", {204, 446.5f}, "right");
    ZelkW5Pieces::SetLetters(*button("BN_CLOSE", "×", {295, 11}, "close"), {.size = 18});
}

void ZelkW5LetterUi::Update()
{
    // Asked before the early return, since a letter comes in while the sheet is hidden.
    _messages.Now();
    if (!Shown())
        return Engine::Rest();
    if (!Ui || !Ui->client || Ui->client->Phase != Net::NetPhase::InWorld)
        return Hide();
    // The skin may change the letters, and shades them.
    for (const Ref<Label>& label : {_title, _text, _page})
        label->SetUnderlay({});
    // Measured again each frame, because a change of the letters changes the height of the text,
    // and the scrolled area has to follow.
    _content->SetHeight(_text->PreferredHeight());
}

// The title goes in front of the pages, so page n stands at _ids[n] without an offset. A title and
// three pages give four ids and a _pageNum of 3. The ids must be in place before SetPage looks one
// up.
void ZelkW5LetterUi::OnLetter(uint32_t title, const std::vector<uint32_t>& pages)
{
    _ids = pages;
    _ids.insert(_ids.begin(), title);
    _pageNum = int32_t(pages.size());
    _title->SetText(ZelkW5Wording::Text(title));
    _titleGround->SetEnabled(!_title->Text().empty());
    Present();
    SetPage(1);
}

// Looks for the command that opens the letter panel with fewer than the 4 bytes one text id takes.
// Other events and commands with more data are ignored here. The window is opened without touching
// the ids or the page.
void ZelkW5LetterUi::OnNet(const Net::NetEvent& e)
{
    const auto* const raw = e.As<Net::RawGameEvent>();
    if (!raw || raw->Msg.Cmd != Protocol::Game::FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL
        || raw->Msg.Para1 != ZelkScreenMsgs::LetterPanel || raw->Msg.Data.size() >= sizeof(uint32_t))
        return;
    EmptyOpens++;
    Present();
}

void ZelkW5LetterUi::Present()
{
    _win->SetActive(true);
    _win->MyNode().SetLastSibling();
}

// Turning past either end is harmless, as SetPage clamps the number; other names do nothing.
void ZelkW5LetterUi::Click(std::string_view name)
{
    if (name == "close")
        Hide();
    else if (name == "left" || name == "right")
        SetPage(_current + (name == "left" ? -1 : 1));
}

// Keeps n between 1 and _pageNum, or at 0 if there are no pages. With three pages, 4 becomes 3:
// the label reads "3 / 3", the right arrow locks and the left one stays open. A letter that has
// only a title gets empty text, no label and two locked arrows.
void ZelkW5LetterUi::SetPage(int32_t n)
{
    _current = _pageNum < 1 ? 0 : std::clamp(n, 1, _pageNum);
    Allow(_left, _current > 1);
    Allow(_right, _current < _pageNum);
    if (_ids.empty())
        return;
    _page->SetText(_current == 0 ? "" : Base::Format("{0} / {1}", _current, _pageNum));
    _text->SetText(_current == 0 ? Markup() : ZelkW5Wording::Text(_ids[size_t(_current)]));
    _content->SetHeight(_text->PreferredHeight());
    // Ends the movement left over from the last page before the new one is set to its start.
    _scroll->Stop();
    _scroll->SetVerticalPosition(1);
}

void ZelkW5LetterUi::Hide()
{
    // Calls while the sheet is already hidden return here, so they change nothing.
    if (!Shown())
        return;
    _title->SetText("");
    _titleGround->SetEnabled(false);
    _ids.clear();
    _pageNum = _current = -1;
    _win->SetActive(false);
}

// Can be asked before Build, when there is no window yet and the answer is no.
bool ZelkW5LetterUi::Shown() const { return _win && _win->MyNode().ActiveSelf(); }
Ref<Box> ZelkW5LetterUi::PaperRect() const { return &_paper->Box(); }
std::string ZelkW5LetterUi::TitleText() const { return ZelkW5Pieces::TextOf(_title); }
std::string ZelkW5LetterUi::PageText() const { return ZelkW5Pieces::TextOf(_text); }
std::string ZelkW5LetterUi::PageLabel() const { return ZelkW5Pieces::TextOf(_page); }
bool ZelkW5LetterUi::LeftActive() const { return _left->button->Interactable(); }
bool ZelkW5LetterUi::RightActive() const { return _right->button->Interactable(); }
bool ZelkW5LetterUi::ArtLoaded() const { return bool(_paper->Sprite()); }
// Half a unit is allowed for rounding, so text that just fits does not count as too long.
bool ZelkW5LetterUi::Overflows() const { return _text->PreferredHeight() > _scroll->Viewport()->Height() + 0.5f; }

}
