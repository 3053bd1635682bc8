/*
 * Builds the mail window from named dialog layouts: a frame with two tabs, an inbox and a send box
 * inside it, and a separate view for one letter. BuildWin sets the order: the parts are placed
 * first, then stripped of their pictures, and the font comes last. Layouts and controls may be
 * absent, so the helpers pass on empty references and the parts that depend on them are left out.
 * Inbox rows are not built here in advance; MakeRow makes them on demand for the row pool, while
 * the texts and actions come from the class's other methods.
 */
#include "UI/Social/ZelkMailUi.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Protocol::Game::NewMailUnit;
using ZelkUiKit::OptionColor;

namespace {

constexpr std::array Columns{"LB_SUBJECT", "LB_SENDER", "LB_TYPE", "LB_TIME"};

// Shows the control before writing to it. The result is empty when the layout gives no label, so
// callers that go on to change it must test it.
Ref<Label> Write(const Ref<ZelkUiWindow>& window, const char* control, std::string_view text, float size = 12,
                 const Color& color = OptionColor)
{
    window->Show(control, true);
    const Ref<Label> label = ZelkLayouts::SetText(window, control, text, size);
    if (label) {
        label->SetColor(color);
        label->SetAlign(Align::MidlineLeft);
    }
    return label;
}

void AddAction(const Ref<ZelkUiWindow>& window, const char* control, std::string_view text, std::function<void()> click)
{
    // Without the control's box there is no caption, yet the click is still handed on to the
    // layout helper.
    if (const Ref<Box> box = window->Get(control))
        ZelkUiKit::Text(ZelkW5Ui::Stretch("Yazi", box), text, 12, OptionColor, Align::Center)->SetOutline(0.2f, {0, 0, 0, 1});
    ZelkLayouts::OnClick(window, control, std::move(click));
}

// Turns a control into an empty container. The text it came with is destroyed at once, so that it
// cannot show behind what is put inside. A missing control gives an empty box, for which BuildWin
// uses Win instead.
Ref<Box> Area(const Ref<ZelkUiWindow>& window, const char* control)
{
    const Ref<Box> box = window->Get(control);
    if (const Ref<Label> text = box ? box->Find<Label>() : nullptr)
        text->DestroyNow();
    window->Show(control, true);
    return box;
}

// Gives an empty reference when the layout lacks the field. With manyLines the return key breaks
// the line, and the text wraps from the top left.
Ref<InputField> Input(const Ref<ZelkUiWindow>& window, const char* control, int limit, bool manyLines = false)
{
    const Ref<InputField> field = ZelkLayouts::Input(window, control, /*password*/ false, limit);
    if (!field)
        return {};
    field->Viewport()->Stretch(4, 2, 4, 2);
    field->TextLabel()->SetFontSize(13);
    ZelkW5Ui::Edges(Box::Of(field->MyNode()), ZelkUiKit::FrameColor.WithAlpha(0.4f));    // its ground is hidden
    if (manyLines) {
        field->LineMode = InputField::Lines::ManyReturnBreaks;
        field->SelectsAllOnFocus = false;    // what was written must outlive a look elsewhere
        field->TextLabel()->SetAlign(Align::TopLeft);
        field->TextLabel()->SetWrap(true);
    }
    return field;
}

// Three exact names and five prefixes count as decoration. The prefixes are case-sensitive, which
// is why both BACK_ and Back_ are listed.
bool IsDecoration(std::string_view name)
{
    constexpr std::array prefixes{"BK_", "BACK_", "Back_", "Frame", "LIST_CAP"};
    return name == "ChildWin2" || name == "ChildWin8" || name == "ChildWin9"
           || std::ranges::any_of(prefixes, [name](const char* prefix) { return name.starts_with(prefix); });
}

/// A plain look in place of the dialog's pictures.
void Sanitize(const Ref<ZelkUiWindow>& window)
{
    enum : int32_t { PushButton = 1, Tab = 4, Ground = 16 };
    for (const Ref<ZelkUiControl>& control : window->MyNode().All<ZelkUiControl>(true)) {
        Node& node = control->MyNode();
        // Hiding does not end the pass: a hidden control that is also a tab or a BTN_ button would
        // still be restyled below.
        if (control->modelType == Ground || IsDecoration(node.Name))
            node.SetActive(false);
        // Tabs pass whatever their name, push buttons just with the BTN_ prefix. A push button
        // named BN_CLOSE thus keeps its own picture.
        if (control->modelType != Tab && (control->modelType != PushButton || !node.Name.starts_with("BTN_")))
            continue;
        if (const Ref<Image> image = node.Find<Image>()) {
            image->SetSprite(nullptr);
            image->SetColor(Color::Of(74, 46, 20, 240));
            ZelkUiKit::Ornament(Box::Of(node), "rim");
        }
        if (const Ref<Button> button = node.Find<Button>()) {
            // The tints are read, changed and set back as a whole, so the other states keep their
            // colours.
            Selectable::Tints tints = button->Colors();
            tints.Highlighted = {1, 0.85f, 0.55f, 1};
            button->SetColors(tints);
        }
    }
    const Ref<Box> ground = ZelkW5Ui::Stretch("Zemin", &window->Rect());
    ZelkUiKit::Panel(ground, ZelkUiKit::PanelColor, /*frame*/ true);
    // First among its siblings, so that the panel lies behind the controls and does not cover
    // them.
    ground->MyNode().SetFirstSibling();
}

}

const UiPart legacyMailPart =
    OnCanvas<ZelkMailUi>(160, [](ZelkGameUi& ui) { ui.Mail = ZelkMailUi::Build(ui.canvas, ui.client); });

Ref<ZelkMailUi> ZelkMailUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    // Without the main layout there is no mail window. The game UI then holds an empty reference,
    // which the button's callbacks test for.
    if (!ZelkLayouts::Exists("MailDlg"))
        return {};
    const auto window = Hold<ZelkMailUi>("PostaPenceresi", canvas, client);
    window->BuildWin();
    return window;
}

// Sanitize has to come after the four windows are placed, because it walks the controls they have
// at that moment. The font pass is last so that it reaches the captions added on the way; rows are
// made later and get the font in MakeRow.
void ZelkMailUi::BuildWin()
{
    UseLayout("MailDlg", Middle, {0, 30});
    Wire("POSTA");
    if (Title) {
        Title->SetFontSize(15);
        Title->SetColor(OptionColor);
    }
    AddAction(Layout, "TAB_RECE_BOX", "Gelen", [this] { ShowTab(/*send*/ false); });
    AddAction(Layout, "TAB_SEND_BOX", "Gönder", [this] { ShowTab(/*send*/ true); });
    const Ref<Box> frame = Area(Layout, "SUB_FRAME");
    BuildInbox(frame ? frame : Win);
    BuildSendBox(frame ? frame : Win);
    BuildView();
    for (const Ref<ZelkUiWindow>& window : {Layout, _view, _rece, _send})
        if (window)
            Sanitize(window);
    ZelkPanelWindowKit::UseGameFont(&MyNode());
}

void ZelkMailUi::BuildInbox(const Ref<Box>& parent)
{
    // If this layout is missing, _list stays empty too, and Redraw then does nothing.
    if (!(_rece = ZelkLayouts::Place(parent, "MailDlgReceBox", TopLeft, {})))
        return;
    constexpr std::array headings{"Konu", "Gönderen", "Tür", "Tarih"};
    for (size_t i = 0; i < Columns.size(); i++)
        Write(_rece, Columns[i], headings[i]);
    if (const Ref<Box> frame = Area(_rece, "LB_LIST")) {
        frame->Add<Engine::Ui::RectMask>();
        // Starts with no height. Redraw sets it from the number of letters, and the mask cuts off
        // what reaches beyond the frame.
        _list = ZelkW5Ui::TopStrip("Icerik", frame, 0, 0, 0, 0);
        const Ref<Engine::Ui::ScrollView> scroll = frame->Add<Engine::Ui::ScrollView>();
        scroll->SetContent(_list);
        // One scroll step moves the list by exactly one row.
        scroll->Step = RowHeight;
    }
    _rece->Show("BN_SCROLL", false);
    AddAction(_rece, "BTN_VIEW", "Oku", [this] { OpenSelected(); });
}

void ZelkMailUi::BuildSendBox(const Ref<Box>& parent)
{
    if (!(_send = ZelkLayouts::Place(parent, "MailDlgSendBox", TopLeft, {})))
        return;
    Write(_send, "LABEL_SUBJECT", "Konu");
    Write(_send, "LABEL_SENDTO", "Alıcı");
    Write(_send, "LABEL_CONTENT", "İçerik");
    for (const char* unused : {"FRIEND_DROP", "CHECK_SM", "LABEL_SM"})
        _send->Show(unused, false);
    _draft.To = Input(_send, "EDIT_SENDTO", 16);
    // Reply cuts its subject to this same limit, so a prepared subject fits what can be typed
    // here.
    _draft.Subject = Input(_send, "EDIT_SUBJECT", NewMailUnit::MaxSubject);
    _draft.Content = Input(_send, "EDIT_CONTENT", NewMailUnit::MaxContent, /*manyLines*/ true);
    Write(_send, "Tip", "Ücret: 1 altın · seviye ≥ 30 · içerik ≤ 100", 11, {0.85f, 0.8f, 0.7f, 1});
    AddAction(_send, "BTN_OK", "Gönder", [this] { SendNow(); });
    if (const Ref<Engine::Ui::Button> send = _send->Button("BTN_OK"))
        send->MyNode().Add<Engine::Ui::FirstPressOnly>();    // a second press would call the emptied letter faulty
    // Starts hidden, because both boxes lie in the same frame and the inbox is the tab shown on
    // opening.
    _send->Rect().SetActive(false);
}

void ZelkMailUi::BuildView()
{
    // Hangs on the window's own node and not in the tab frame, so a change of tab leaves it alone.
    // It also lies beside the main panel, which is why HitPanels adds it separately.
    if (!(_view = ZelkLayouts::Place(Box::Of(MyNode()), "MailDlgViewMail", Middle, {300, 30})))
        return;
    Write(_view, "LABEL_TITLE", "Konu");
    Write(_view, "LABEL_NAME", "Gönderen");
    // These three labels start empty and are filled by OnOpened. Each may be missing, so they are
    // tested there.
    _vTitle = Write(_view, "EDIT_TITLE", "", 13, Color());
    _vName = Write(_view, "EDIT_NAME", "", 13, Color());
    if ((_vContent = Write(_view, "EDIT_CONTENT", "", 13, Color()))) {
        _vContent->SetAlign(Align::TopLeft);
        _vContent->SetWrap(true);
        _vContent->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    }
    _view->Show("TIP", false);
    _view->Show("BTN_BLACKLIST", false);
    // The buttons mean the letter beside them, also when another row was clicked meanwhile.
    const auto ofShown = [this](void (ZelkMailUi::*action)()) {
        // With letter 7 in view and row 9 clicked since, Selected is 9; the button first puts it
        // back to 7 and then acts. The action is captured by value, since the parameter is gone by
        // the time of the click.
        return [this, action] {
            Selected = _viewId;
            (this->*action)();
        };
    };
    AddAction(_view, "BTN_DEL", "Sil", ofShown(&ZelkMailUi::DeleteSelected));
    AddAction(_view, "BTN_REPLY", "Yanıtla", ofShown(&ZelkMailUi::Reply));
    ZelkLayouts::OnClick(_view, "BN_CLOSE", [this] { HideView(); });
    HideView();
}

// Makes the row for one position, not for one letter: index 3 lies at 3 * 20 = 60 below the top.
// If the item layout is missing, a bare strip of the same height takes its place, with no cells
// but still clickable.
ZelkMailUi::Row ZelkMailUi::MakeRow(size_t index)
{
    const float y = RowHeight * float(index);
    const Ref<ZelkUiWindow> layout = ZelkLayouts::Place(_list, "MailDlgReceBoxItem", TopLeft, {-35, -y});
    const Ref<Box> box = layout ? &layout->Rect() : ZelkW5Ui::TopStrip("Satir", _list, 0, 0, y, RowHeight);
    // The index is captured and the id looked up at the click, because Redraw may give the same
    // row another letter.
    MakeClickable(box, [this, index] { ClickRow(_rows[index].Id); });
    // Redraw colours Ground without a test, so the box must carry an Image by now.
    Row row{box->Find<Image>()};
    if (layout)
        layout->Show("SELECTED_BACK", false);
    for (size_t i = 0; layout && i < Columns.size(); i++)
        if ((row.Cells[i] = Write(layout, Columns[i], ""))) {
            row.Cells[i]->SetWrap(false);
            row.Cells[i]->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        }
    // BuildWin's font pass is over before rows are made, so each new one needs its own.
    ZelkPanelWindowKit::UseGameFont(&box->MyNode());
    return row;
}

}
