/*
 * Builds the plain panel of an NPC's talk and fits it to each page: a title, a scrolling text, a
 * scrolling grid of answers and a foot line. Build makes the boxes once and subscribes the window
 * to net events. FillPanel then replaces texts and buttons for a page and ends in Relayout, which
 * divides the height between text and answers and places the panel within the band that the HUD
 * leaves free. The flags set at the end of Relayout describe that last layout.
 */
#include "UI/Quests/ZelkDialogWindow.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Grid.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

constexpr float SideRoom = 48;    // half on each side

enum Edge { Bottom, Top };

// The edge's value serves as anchor and pivot height, 0 at the bottom and 1 at the top, so the
// order of the enum matters. The distance counts inwards from either edge, and the inset is the
// total taken off the parent's width.
Ref<Box> Across(std::string_view name, const Ref<Box>& parent, Edge edge, float distance, float inset, float height)
{
    const auto y = float(edge);
    return ZelkUiKit::Rect(name, parent, {0, y}, {1, y}, {0.5f, y}, {0, edge == Top ? -distance : distance}, {-inset, height});
}

Ref<Engine::Ui::ScrollView> Scrolling(const Ref<Box>& view, std::string_view contentName)
{
    view->Add<Engine::Ui::RectMask>();
    view->Add<Image>()->SetColor({0, 0, 0, 0.01f});
    const Ref<Engine::Ui::ScrollView> scroll = view->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(Across(contentName, view, Top, 0, 0, view->Height()));
    scroll->Step = 24;
    return scroll;
}

void Resize(Engine::Ui::ScrollView& scroll, float view, float content)
{
    // The content is at least as high as its view, and its position goes back to the origin, so a
    // new page starts unscrolled wherever the last one was left.
    scroll.Viewport()->SetHeight(view);
    scroll.Content()->SetHeight(std::max(view, content));
    scroll.Content()->SetPosition({});
}

}

const UiPart legacyDialogPart =
    OnCanvas<ZelkDialogWindow>(10, [](ZelkGameUi& ui) { ui.Dialog = ZelkDialogWindow::Build(&ui.canvas->Box(), ui.client); });

Ref<ZelkDialogWindow> ZelkDialogWindow::Build(const Ref<Box>& parent, const Ref<ZelkGameClient>& client)
{
    // On the parent: the panel is off while a skin draws the talk, and the talk must go on.
    const Ref<ZelkDialogWindow> window = parent->Add<ZelkDialogWindow>();
    window->_client = client;
    window->Panel = ZelkUiKit::Rect("DiyalogPenceresi", parent, {0, 0.5f}, {0, 0.5f}, {0, 0.5f}, {60, BaseOffsetY}, {560, 400});
    window->BuildPanel();
    // Without a client no events arrive, and pages come from direct calls of Show or ShowPreview.
    if (client)
        client->NetEventSeen.Subscribe<&ZelkDialogWindow::OnNet>(window.Get());
    return window;
}

void ZelkDialogWindow::BuildPanel()
{
    ZelkUiKit::Panel(Panel, ZelkUiKit::PanelColor, true);
    _title = ZelkUiKit::Text(Across("Baslik", Panel, Top, 8, 80, 40), "", 25, Game::ZelkLabel::NpcGreen, Align::Center);
    Across("Cizgi", Panel, Top, 52, 40, 2)->Add<Image>()->SetColor(ZelkUiKit::FrameColor);

    _bodyScroll = Scrolling(Across("MetinAlani", Panel, Top, Header, SideRoom, 120), "Metin");
    _body = ZelkUiKit::Text(_bodyScroll->Content(), "", 20, {0.95f, 0.93f, 0.88f}, Align::TopLeft);
    _body->SetOverflow(Engine::Ui::Overflow::Show);
    _listScroll = Scrolling(Across("SecenekAlani", Panel, Bottom, Footer, SideRoom, 190), "Secenekler");
    _grid = _listScroll->Content()->Add<Engine::Ui::Grid>();
    _grid->Spacing = {8, RowGap};
    _foot = ZelkUiKit::Text(Across("Alt", Panel, Bottom, 10, SideRoom, 28), "", 15, {0.7f, 0.7f, 0.7f}, Align::Left);

    CloseButton = ZelkUiKit::Button("Kapat", Panel, "X", 22, Color());
    Box::Of(CloseButton->MyNode())->SetPlace({{1, 1}, {1, 1}, {1, 1}, {-8, -8}, {38, 38}});
    CloseButton->Clicked.Add([this] { CloseByUser(); });
    Panel->SetActive(false);
}

void ZelkDialogWindow::FillPanel(const std::string& title, const Markup& text, const Markup& bullet, bool twoColumns,
                                 const std::string& foot)
{
    _title->SetText(title);
    _body->SetText(text);
    _foot->SetText(foot);
    _grid->MyNode().ClearChildren();
    _grid->Columns = twoColumns ? 2 : 1;
    // Both widths fill the list: 560 of the panel less 48 of SideRoom is 512, and two cells of 252
    // with 8 between them make the same.
    _grid->Cell = {twoColumns ? 252.0f : 512.0f, Row};
    OptionButtons.clear();
    const auto count = int32_t(OptionTexts.size());
    for (int32_t index = 0; index < count; index++) {
        Ref<Label> label;
        OptionButtons.push_back(
            ZelkUiKit::Button(Base::Format("Secenek{0}", index), _listScroll->Content(), "", 19, ZelkUiKit::OptionColor, &label));
        // The index is also the option's place in the page, since Show makes one text for every
        // option, and Select sends it as the answer.
        OptionButtons.back()->Clicked.Add([this, index] { Select(index); });
        OptionButtons.back()->MyNode().Add<Engine::Ui::FirstPressOnly>();    // else the next page's answer is chosen unread
        label->SetText(bullet + OptionTexts[size_t(index)]);
        label->SetAutoSize(13, 19);
    }
    // An odd last option takes a row of its own: 5 options in two columns make 3 rows.
    Relayout(twoColumns ? (count + 1) / 2 : count);
}

float ZelkDialogWindow::PanelHeight() const { return Panel ? Panel->Height() : 0; }

void ZelkDialogWindow::Relayout(int32_t rows)
{
    // For example, a band of 900 is cut to MaxPanel, 820, which less 116 for header, gap and
    // footer leaves 704. Eight rows need 8 * 39 - 5 = 307 and get it; a text of 500 gets the other
    // 397 and scrolls.
    const auto [top, bottom] = Band();
    const float space = std::min(top - bottom, MaxPanel) - Header - Gap - Footer;
    const float list = rows < 1 ? 0 : float(rows) * (Row + RowGap) - RowGap;
    // The answers may take all but MinBody of the space. Below 120 of space that would be less
    // than half, and they may take half instead.
    const float listView = std::min(list, std::max(space - MinBody, space / 2));
    const float body = _body->Text().empty() ? 0 : std::ceil(_body->PreferredHeight(Panel->Width() - SideRoom)) + 4;
    const float bodyView = body < MinBody ? MinBody : std::min(body, space - listView);
    Panel->SetHeight(listView + bodyView + Header + Gap + Footer);
    Resize(*_bodyScroll, bodyView, body);
    Resize(*_listScroll, listView, list);
    _grid->Arrange();

    const float centre = Panel->Parent() ? Panel->Parent()->Area().Center().Y : 0, half = Panel->Height() / 2;
    // The lower limit is applied last, so a panel too high for the band keeps to its bottom and
    // sticks out at the top.
    const float y = std::max(std::min(centre + BaseOffsetY, top - half), bottom + half);
    // The panel is anchored to the middle of its parent, hence the offset from the centre.
    Panel->SetPosition({Panel->Position().X, y - centre});
    OverlapsHudFrames = y - half < bottom - 0.5f || y + half > top + 0.5f;
    BodyScrolls = body > bodyView + 0.5f;
    TextOverlapsOptions = bodyView + Header > Panel->Height() - Footer - listView + 0.5f;
}

std::pair<float, float> ZelkDialogWindow::Band() const
{
    const Ref<Box> parent = Panel->Parent();
    // Without a parent the room runs from -500 to 500, which makes a band from 492 to -492.
    const Engine::Rect room = parent ? parent->Area() : Engine::Rect{0, -500, 0, 1000};
    const std::pair whole{room.Top() - BandMargin, room.Y + BandMargin};
    const Ref<ZelkMainHud> hud = parent && _client && _client->ui ? _client->ui->MainHud : nullptr;
    auto [top, bottom] = whole;
    // The free band ends under the lower edge of the player's frame and, below, over the upper
    // edge of the quick bar. Frames that are switched off take nothing from it.
    if (hud && hud->PlayerState && hud->PlayerState->MyNode().Active())
        top = std::min(top, LocalMinMaxY(*parent, hud->PlayerState->Rect(), true) - BandMargin);
    if (hud && hud->QuickBar && hud->QuickBar->MyNode().Active())
        bottom = std::max(bottom, LocalMinMaxY(*parent, hud->QuickBar->Rect(), false) + BandMargin);
    // Where the frames leave less than MinPanel between them, they are ignored and the panel may
    // cover them.
    return top - bottom < MinPanel ? whole : std::pair{top, bottom};
}

float ZelkDialogWindow::LocalMinMaxY(const Box& parent, const Box& rect, bool minimum)
{
    const Engine::Rect covered = ZelkW5GuideBalloon::RectIn(rect, parent);
    return minimum ? covered.Y : covered.Top();
}

}
