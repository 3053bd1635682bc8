/*
 * Connects the dialog's data to the window and the film page. The dialog calls Redraw through
 * SkinChanged; Redraw picks the page by chat type, opens it and has Fill set the texts, build the
 * rows and measure them. Measuring needs active nodes, so a page filled while hidden is marked
 * pending and retried. Clicks come back through Choose, which locks the page until the next Fill.
 * Update drives fading and closing, and LateUpdate follows changes in width, chat and message box.
 */
#include "UI/Quests/ZelkW5DialogUi.h"

#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5TitleCaps.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Engine;

namespace {

const UiPart dialogPart = OnOwnRoot<ZelkW5DialogUi>("W5Diyalog");

/// Once for all the skins that will ever be built.
const StartHook takeKeys("ZelkW5DialogUi", Wave::Earliest, [] {
    // Wraps the earlier condition instead of replacing it, so both can block the keys. Instance is
    // looked up at call time and no skin is captured, which is why one hook serves later skins
    // too.
    Settings::ZelkKeyBindings::Blocked = [before = Settings::ZelkKeyBindings::Blocked] {
        return (before && before()) || (ZelkW5DialogUi::Instance && ZelkW5DialogUi::Instance->FilmOpen());
    };
});

}

bool ZelkW5DialogUi::Ready(const ZelkGameUi& ui) { return bool(ui.Dialog); }

const Base::Switch oldDialog("-zelkW5DiyalogEski", "talks have the older window");
const Base::Switch modernDialog("-zelkW5DiyalogModern", "talks have the newer window, whatever was chosen");

// The switch for the older window beats the other switch, and both beat the saved preference,
// which counts as modern when unset. The answer is kept in ModernChoice, so a changed preference
// has no effect until that is cleared.
bool ZelkW5DialogUi::Modern()
{
    if (!ModernChoice)
        ModernChoice = !oldDialog.IsGiven() && (modernDialog.IsGiven() || Preferences::Int("zelk.w5.diyalogModern", 1) == 1);
    return *ModernChoice;
}

void ZelkW5DialogUi::Build()
{
    _dialog = Ui->Dialog;
    BuildWindow();
    BuildFilm();
    Skin();
    Game::ZelkLabel::ScreenHidden = [] { return Instance && Instance->MovieScreenOpen(); };
    Fit();
    // A talk may already be open when the skin is built; its own panel is hidden and the current
    // page drawn here.
    if (_dialog->IsOpen()) {
        _dialog->Panel->SetActive(false);
        Redraw();
    }
    Base::Log::Info("[W5-DIYALOG] kuruldu");
}

// These callbacks capture this, so Destroyed has to take them back before the skin is gone.
void ZelkW5DialogUi::Skin()
{
    _dialog->SkinChanged = [this] { Redraw(); };
    _dialog->SkinClose = [this] { return SkinClose(); };
    _dialog->SkinHitPanel = [this] { return FilmOpen() ? FilmRect : WindowRect; };
}

void ZelkW5DialogUi::Destroyed()
{
    _cover.Lift();
    LowerBox();
    // The catcher hangs under the message box, not under this skin, and would outlive it.
    if (_boxCatcher)
        _boxCatcher->MyNode().Destroy();
    // The callbacks on the dialog then belong to the newer skin and must stay.
    if (Instance && Instance != this)    // another skin has taken the talk over
        return;
    Instance = {};
    if (_dialog) {
        _dialog->SkinChanged = {};
        _dialog->SkinClose = {};
        _dialog->SkinHitPanel = {};
    }
}

bool ZelkW5DialogUi::Open() const { return WindowRect && WindowRect->MyNode().ActiveSelf(); }
bool ZelkW5DialogUi::FilmOpen() const { return FilmRect && FilmRect->MyNode().ActiveSelf(); }
bool ZelkW5DialogUi::MovieScreenOpen() const
{
    return FilmOpen() || (ZelkW5MovieScreenUi::Instance && ZelkW5MovieScreenUi::Instance->Shown);
}
std::string ZelkW5DialogUi::NameText() const { return ZelkW5Pieces::TextOf(_window.Name); }
std::string ZelkW5DialogUi::FilmNameText() const { return ZelkW5Pieces::TextOf(_film.Name); }

void ZelkW5DialogUi::Redraw()
{
    if (!_dialog || !WindowRect)
        return;
    Redraws++;
    if (!_dialog->IsOpen()) {
        WindowRect->SetActive(false);
        // Offline, the film goes at once without a fade; otherwise it fades out, unless it is
        // doing so already.
        if (FilmOpen() && Offline())
            DropFilm();
        else if (FilmOpen() && Phase != FilmPhase::Closing)
            StartClose(true);
        return;
    }
    if (!_isLeft)
        _closeAfterFade = false;    // a film that the server has ended must not take this page with it
    if (_dialog->ChatType() == ZelkDialogWindow::FilmPage) {
        OpenFilm();
        Fill(_film);
        RefitFirstTalkTip();
    } else {
        OpenWindow();
        NpcBust();
        Fill(_window);
    }
}

void ZelkW5DialogUi::OpenWindow()
{
    if (!Open()) {
        // The place is reset only on opening, so the next page of the same talk stays where the
        // window was dragged.
        WindowRect->SetPosition({});
        if (!Modern() && ZelkW5Mobil::On()) {    // it is larger there, and the figure's head stands out of it
            const Engine::Rect& root = Scaled->Area();
            // Stands the window on the bottom of the free room, counted from the root's centre:
            // room from 40, height 300 and centre 360 give 40 + 150 - 360 = -170.
            const float height = WindowRect->Height() * ZelkW5ScaleCap::CapOf(WindowRect);
            WindowRect->SetPosition({0, ZelkW5Mobil::PanelRoom(root).Y + height / 2 - root.Center().Y});
        }
        WindowRect->SetActive(true);
        _freshlyOpened = true;
        ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Single, &WindowRect->MyNode());
    }
    WindowRect->MyNode().SetLastSibling();
}

void ZelkW5DialogUi::NpcBust()
{
    // Without a current page, a picture set by PreviewNpc is kept.
    if (!_dialog->Current && PreviewNpcId != 0)
        return;
    if (const Ref<Game::ZelkNpc> npc = _dialog->Speaker())
        NpcPicture(npc->excelId, npc->artModelId, npc->hasModel);
    else
        NpcPicture(0, 0, false);
}

void ZelkW5DialogUi::Fill(View& view)
{
    // A new page accepts an answer again; Choose locks it after a selection that counted.
    view.Locked = false;
    view.Two = _dialog->Current && _dialog->Current->DispMode == 1;
    view.Name->SetText(_dialog->CurrentTitle());
    if (const auto caps = view.Name->MyNode().Find<ZelkW5TitleCaps>())    // else the first frame shows small letters
        caps->Apply();
    view.Reply->SetText(Markup::Trusted(_dialog->CurrentText()));
    FillRows(view);
    Measure(view);
}

void ZelkW5DialogUi::FillRows(View& view)
{
    constexpr size_t MostRows = 20;
    view.ListScroll->Content()->MyNode().ClearChildren();
    view.Rows.clear();
    // Options after the twentieth get no row.
    const auto count = int32_t(std::min(_dialog->OptionTexts.size(), MostRows));
    for (int32_t index = 0; index < count; index++) {
        Row row = PortraitWell && !view.Film ? ModernRow(index) : PlainRow(view, index);
        row.label->SetText(_dialog->OptionTexts[size_t(index)]);
        row.label->SetWrap(true);
        row.label->SetOverflow(Ui::Overflow::Show);
        // The row remembers which page it was made for, so Choose can ignore it when the dialog
        // has moved on to the other kind.
        row.button = MakeClickable(row.rect, [this, index, film = view.Film] { Choose(index, film); });
        row.rect->Add<Ui::FirstPressOnly>();    // else the next page's answer is chosen unread
        view.Rows.push_back(row);
    }
    // A provisional height for a page that cannot be measured yet; LayoutRows replaces it.
    view.ListScroll->Content()->SetHeight(float(count) * view.RowH);
}

void ZelkW5DialogUi::LayoutRows(View& view)
{
    const float width = view.Two ? view.Width / 2 : view.Width, textWidth = std::max(1.0f, width - view.TextPad);
    float top = 0, bottom = 0;
    for (size_t i = 0; i < view.Rows.size(); i++) {
        const Row& row = view.Rows[i];
        const bool right = view.Two && i % 2 == 1;
        // Only the height beyond one line is added to RowH: a label of 46 with a line of 22 makes
        // a row of 30 into 54. The 0.01 keeps rounding noise from adding a unit.
        const float moreLines = row.label->PreferredHeight(textWidth) - QuestParts::HeightOf(Markup("Ag"), *row.label, textWidth);
        const float height = std::max(0.0f, std::ceil(moreLines - 0.01f)) + view.RowH;
        // A left row starts below the taller of the pair before it: after heights of 30 and 54 the
        // next pair begins at 54. A right row keeps the top of its left neighbour.
        if (!right)
            top = bottom;
        ZelkW5Ui::PlaceTL(row.rect, right ? width : 0, top, width, height);
        bottom = std::max(bottom, top + height);
        // The inset keeps the hover line at the first line of a row that has grown.
        if (row.line)
            row.line->Box().Parent()->Stretch(0, 0, 0, height - view.RowH);
    }
    view.ListScroll->Content()->SetHeight(bottom);
}

void ZelkW5DialogUi::Measure(View& view)
{
    // An inactive list has no usable sizes. Update tries again on each frame, and SetPhase does so
    // as soon as a film page is shown.
    view.MeasurePending = !view.ListScroll->MyNode().Active();
    if (view.MeasurePending)
        return;
    LayoutRows(view);
    MeasureReply(view);
    view.ReplyScroll->SetVerticalPosition(1);
    view.ListScroll->SetVerticalPosition(1);
}

void ZelkW5DialogUi::MeasureReply(View& view)
{
    const Ref<Box> content = view.ReplyScroll->Content();
    // Remembered so that LateUpdate can notice when the width changes and the text wraps
    // differently.
    view.ReplyWidth = content->Width();
    // Until the content has a real width, 300 stands in for it, so the text isn't wrapped at
    // almost nothing.
    const float width = view.ReplyWidth > 1 ? view.ReplyWidth : 300;
    content->SetHeight(view.Reply->Text().empty() ? 0 : std::ceil(view.Reply->PreferredHeight(width)) + 2);
    if (!view.Film)
        ModernLayout();
}

void ZelkW5DialogUi::Fit()
{
    _lastSize = Root->Size();
    // The root has no height yet; Update calls again once its size changes.
    if (_lastSize.Y <= 1)
        return;
    if (Open())
        ModernLayout();
    // The height sets the scale and the width is divided by it, so the stage still spans the
    // screen: at 1.5 a root 1920 wide gets a stage of 1280.
    const float scale = _lastSize.Y / FilmRefH;
    FilmStage->SetScale(scale);
    FilmStage->SetSize({_lastSize.X / scale, FilmRefH});
}

void ZelkW5DialogUi::Choose(int32_t index) { Choose(index, FilmOpen() && Phase == FilmPhase::Shown); }

void ZelkW5DialogUi::Choose(int32_t index, bool filmRow)
{
    View& view = filmRow ? _film : _window;
    if (!_dialog || !_dialog->Current || (_dialog->ChatType() == ZelkDialogWindow::FilmPage) != filmRow || view.Locked)
        return;
    if (filmRow) {
        if (!FilmOpen() || Phase != FilmPhase::Shown)
            return;
        HideFirstTalkTip();
    }
    const int32_t before = _dialog->Selections;
    _dialog->Select(index);
    // Locks only if Select has counted a selection, so a refused choice leaves the rows usable and
    // a second click can't answer twice.
    view.Locked = _dialog->Selections != before;
}

void ZelkW5DialogUi::Update()
{
    if (!Ui || !_dialog)
        return MyNode().Destroy();
    if (Root->Size() != _lastSize)
        Fit();
    BalloonsUnderCurtain();
    // Runs before Fade, so a page that has just become active is measured first.
    for (View* view : {&_window, &_film})
        if (view->MeasurePending)
            Measure(*view);
    if (Open() && _dialog->SpeakerGone()) {
        NpcGoneCloses++;
        _dialog->CloseNow();
    }
    if (FilmOpen() && Offline())
        DropFilm();
    else if (FilmOpen())
        Fade();
}

void ZelkW5DialogUi::LateUpdate()
{
    BoxLayer();
    // Rewrapping here keeps the scroll position, unlike Measure, which puts both views back to
    // position 1.
    for (View* const view : {&_window, &_film})    // a scroll bar has come or gone
        if (view->ReplyScroll->MyNode().Active() && std::abs(view->ReplyScroll->Content()->Width() - view->ReplyWidth) > 0.5f)
            MeasureReply(*view);
    LateUpdateModern();
}

void ZelkW5DialogUi::Hover::Light(bool on)
{
    label->SetColor(on ? hover : normal);
    // Only film rows have a line; for rows of the classic window it is null.
    if (line)
        line->SetActive(on);
}

}
