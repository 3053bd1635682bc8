/*
 * Builds the quest log's window and prepares its parts for drawing. Build places the layout, loads
 * the row patterns, lets Adapt wire the buttons and replace the list, detail and tracker controls
 * with the log's own, then hides the window. The layout's controls are looked up by name, and most
 * steps pass over a missing one. List rows aren't made here at once: NewRoot and NewLeaf run
 * later, when a redraw needs more rows than its pool holds. Clicks on rows and tabs change the
 * log's state and mark it dirty, and the drawing is left to Update.
 */
#include "UI/Quests/ZelkQuestUi.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Engine::Ui::Overflow;
using Quests::ZelkQuestText;

namespace {

constexpr const char* LayoutName = "NUI_TaskList_1";

// The log is tested before use because Build gives back an empty reference when the layout doesn't
// exist.
const PlayerAction questsAction({.Place = 130,
                                 .Menu = ActionMenu::Main,
                                 .Name = "BN_FUNC_5",
                                 .Key = "MISSION1",
                                 .Usual = Engine::Key::Q,
                                 .Listed = KeyHeading::Windows,
                                 .Text = "W5.TIP.QUEST",
                                 .GameText = 4956,
                                 .Do = [](ZelkGameUi& ui) {
                                     if (ui.Quests)
                                         ui.Quests->KeyToggle();
                                 }});

/// Tells the log when the pointer comes to a reward, and when it leaves.
class RewardHover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    // Must be set before the first pointer event, since calling an empty std::function throws.
    // AdaptRewards sets it in the same statement that adds the component.
    std::function<void(bool over)> Tell;
    void PointerEntered(PointerEvent&) override { Tell(true); }
    void PointerLeft(PointerEvent&) override { Tell(false); }
};

// Hands back the label it was given, null included, so a caller can look up, restyle and test a
// control in one expression. Without a size the label keeps the one from its own style.
Ref<Label> Restyle(const Ref<Label>& label, Align align, bool wrap, std::optional<float> size = {})
{
    if (!label)
        return label;
    label->SetColor(Color());
    label->SetAlign(align);
    label->SetWrap(wrap);
    label->SetOverflow(Overflow::Show);
    label->SetFontSize(size.value_or(label->Style().Size));
    label->PointerTarget = false;
    if (ZelkUiKit::Font())
        label->SetFont(ZelkUiKit::Font());
    return label;
}

/// A control of the layout that only lends its place.
Ref<Box> Emptied(const Ref<Box>& area)
{
    if (!area)
        return area;
    area->SetActive(true);
    // The layout's own label goes, and the mask then cuts whatever the log puts into the area to
    // its bounds.
    if (const Ref<Label> own = area->Find<Label>())
        own->DestroyNow();
    area->Get<Engine::Ui::RectMask>();
    return area;
}

// Null when the row has no child of that name, as with a row built in code, which starts out as a
// bare box.
Ref<Box> Part(const Ref<Box>& row, std::string_view name)
{
    const Ref<Node> child = row->MyNode().FindChild(name);
    return child ? Box::Of(*child) : nullptr;
}

// Takes the pattern's own text place if there is one, otherwise adds a box stretched over the row
// that begins at the left inset. A leaf's label is placed anew by AddLeaf at each draw, so the
// inset lasts for group rows only.
Ref<Label> RowLabel(const Ref<Box>& row, bool fromTemplate, float left)
{
    Ref<Box> place = fromTemplate ? Part(row, "PIC_LIST_1") : nullptr;
    if (!place)
        place = ZelkUiKit::Stretch("Ad", row, left, 0, 0, 0);
    place->SetActive(true);
    return Restyle(place->Get<Label>(), Align::MidlineLeft, false, 13);
}

Ref<Box> NewRow(const std::shared_ptr<Engine::Template>& pattern, const char* name, const Ref<Box>& content)
{
    return pattern ? Ref<Box>(Box::Of(*pattern->Clone(&content->MyNode()))) : Box::Create(name, content);
}

}

const UiPart legacyQuestPart =
    OnCanvas<ZelkQuestUi>(120, [](ZelkGameUi& ui) { ui.Quests = ZelkQuestUi::Build(ui.canvas, ui.client, ui.MainHud); });

Ref<ZelkQuestUi> ZelkQuestUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkMainHud>& hud)
{
    // Tested before the holder is created, so a missing layout leaves nothing behind on the
    // canvas.
    if (!ZelkLayouts::Exists(LayoutName))
        return {};
    const Ref<Box> holder = ZelkUiKit::Stretch("GorevPenceresi", &canvas->Box(), 0, 0, 0, 0);
    const auto log = holder->Add<ZelkQuestUi>();
    log->_client = client;
    log->Win = ZelkLayouts::Place(holder, LayoutName, {0.5f, 0.5f}, {-20, 0});
    // With the pivot in the middle of its right edge, the window extends leftwards from its
    // position, whatever its width.
    log->Win->Rect().SetPivot({1, 0.5f});
    log->_roots.Pattern = Engine::Assets::Load<Engine::Template>("ZelkUI/Win/TaskNameRootUnit");
    log->_leaves.Pattern = Engine::Assets::Load<Engine::Template>("ZelkUI/Win/TaskNameLeafUnit");
    log->Adapt();
    if (hud)
        log->_trace = hud->QuestTrace;
    // Both hooks are static members of ZelkQuestText, so a second Build would replace them. Until
    // the player's avatar or the inventory exists they answer with an empty name and with 0.
    ZelkQuestText::PlayerName = [client] { return client && client->Self ? client->Self->displayName : ""; };
    ZelkQuestText::BagCount = [](int32_t item) {
        return Items::ZelkInventory::Instance ? Items::ZelkInventory::Instance->CountInBag(item) : 0;
    };
    // Switches off the window's node and not the holder, which carries the log itself and the tip.
    log->Win->MyNode().SetActive(false);
    return log;
}

void ZelkQuestUi::Adapt()
{
    for (const char* unused : {"LB_LISTBOX", "TaskIntroListScroll", "VscollBar", "CB_RADAR", "BN_LEVLEUP"})
        Win->Show(unused, false);
    ZelkLayouts::OnClick(Win, "BN_CLOSE", [this] { Hide(); });
    ZelkLayouts::OnClick(Win, "RB_TASKINTRO", [this] { AskAbandon(); });
    ZelkLayouts::OnClick(Win, "deltaskpic", [this] { AskAbandon(); });
    // TaskActiveList shows the quests the player has, RB_TASK those that could be taken.
    ZelkLayouts::OnClick(Win, "TaskActiveList", [this] { ShowAvailable(false); });
    ZelkLayouts::OnClick(Win, "RB_TASK", [this] { ShowAvailable(true); });
    AdaptList();
    AdaptDetail();
    AdaptRewards();
    AdaptTraceBox();
    BuildTip();
    // Comes after the Adapt steps so that the labels they add inside the window get the font too.
    // Rows made later get it from Restyle.
    if (ZelkUiKit::Font())
        for (const Ref<Label>& label : Win->MyNode().All<Label>(true))
            label->SetFont(ZelkUiKit::Font());
}

void ZelkQuestUi::AdaptList()
{
    _empty = Restyle(Win->Text("LABEL_NO_DAILY_TASK"), Align::Top, true);
    // Without this area _list stays unset, and Redraw then draws nothing and merely clears the
    // dirty flag.
    const Ref<Box> area = Emptied(Win->Get("LB_NAMEOPENUPLIST"));
    if (!area)
        return;
    QuestParts::CatchPointer(area);
    _list = area->Get<Engine::Ui::ScrollView>();
    // Anchored to the top edge over the full width, so rows are placed at negative heights
    // downwards. EndRows sets the height.
    _list->SetContent(Box::Create("Icerik", area, {{0, 1}, {1, 1}, {0, 1}, {}, {}}));
    _list->Step = 20;
}

void ZelkQuestUi::AdaptDetail()
{
    const Ref<Box> area = Emptied(Win->Get("taskInfo_list"));
    if (!area)
        return;
    DetailLabel = ZelkUiKit::Text(ZelkUiKit::Stretch("Ayrinti", area, 6, 6, 4, 4), "", 13, Color::Of(58, 38, 18), Align::TopLeft);
    constexpr Color brown{0.12f, 0.08f, 0.03f, 0.8f};
    DetailLabel->SetUnderlay(Engine::Ui::TextShade{brown, {}, 0.1f, 0.5f});    // links are light green, on light paper
    // The text has to take the pointer itself, or ZelkQuestLinkClick would get no clicks to pass
    // on.
    DetailLabel->PointerTarget = true;
    DetailLabel->MyNode().Add<ZelkQuestLinkClick>()->owner = this;
}

void ZelkQuestUi::AdaptRewards()
{
    // This caption stands until Redraw finds a text for RewardTitle that isn't empty.
    if ((_award = Restyle(Win->Text("award_title"), Align::MidlineLeft, false)))
        _award->SetText(ZelkUiText::T("Ödül:"));
    // Index n of both name tables belongs to slot n. A slot without a picture keeps its count
    // label but gets no icon and no hover.
    for (size_t slot = 0; slot < _rewards.size(); slot++) {
        RewardSlot& reward = _rewards[slot];
        reward.Count = Win->Text(RewardCounts[slot]);
        const Ref<Box> picture = Win->Get(RewardPictures[slot]);
        if (!picture)
            continue;
        reward.Icon = picture->Get<Image>();
        reward.Icon->PointerTarget = true;
        picture->Add<RewardHover>()->Tell = [self = Ref<ZelkQuestUi>(this), slot](bool over) {
            if (self)    // a skin may have taken the picture away from under the log
                over ? self->SlotTip(slot) : self->ShowTip({});
        };
        if (Restyle(reward.Count, Align::BottomRight, false, 12))
            reward.Count->SetOutline(0.2f, {0, 0, 0});
    }
}

void ZelkQuestUi::AdaptTraceBox()
{
    _traceLabel = Restyle(Win->Text("LABEL_XIANSUO"), Align::MidlineRight, false, 12);
    const Ref<Box> box = Win->Get("IsTraceTask");
    if (!box)
        return;
    std::shared_ptr<Sprite> tick;
    if (const Ref<Button> button = box->Find<Button>()) {
        // The pressed picture has to be fetched before the button that holds it is destroyed. If
        // neither the button nor the sheet has one, the toggle works without a check mark and
        // TraceTickShown stays false.
        tick = button->Pictures().Pressed;
        button->DestroyNow();
    }
    if (!tick)
        tick = ZelkSheets::Named(67, "QX_Checkbox_1_down");
    _traceBox = box->Add<Engine::Ui::Toggle>();
    _traceBox->SetTransition(Selectable::Transition::None);
    // Set silently and before the subscription, so taking over the shared TraceSectionOn doesn't
    // announce a change.
    _traceBox->SetOn(TraceSectionOn, false);
    if (tick) {
        const Ref<Image> mark = ZelkUiKit::Stretch("Isaret", box, 0, 0, 0, 0)->Add<Image>();
        mark->SetSprite(tick);
        mark->PointerTarget = false;
        _traceBox->SetCheck(mark);
    }
    _traceBox->Changed.Subscribe<&ZelkQuestUi::SetTraceSection>(this);
}

void ZelkQuestUi::BuildTip()
{
    // The tip hangs on the log's node, beside the window and not inside it. Closing the window
    // therefore doesn't hide it, and Hide has to do so.
    TipBox = ZelkUiKit::Rect("Ipucu", Box::Of(MyNode()), {}, {}, {0, 1}, {}, {220, 30});
    ZelkUiKit::Panel(TipBox, ZelkUiKit::PanelColor, true);
    _tipText = ZelkUiKit::Text(ZelkUiKit::Stretch("Metin", TipBox, 6, 6, 4, 4), "", 12, Color(), Align::Center);
    // A tip that took the pointer would pull it off the picture or link beneath, which would hide
    // the tip again. The loop must follow the panel and the text to reach both.
    for (const Ref<Graphic>& graphic : TipBox->MyNode().All<Graphic>(true))
        graphic->PointerTarget = false;
    TipBox->SetActive(false);
}

ZelkQuestUi::PoolRow ZelkQuestUi::NewRoot()
{
    const Ref<Box> box = NewRow(_roots.Pattern, "Kok", _list->Content());
    const PoolRow row{.Rect = box,
                      .Text = RowLabel(box, bool(_roots.Pattern), 27),
                      .Closed = Part(box, "add_bn"),
                      .Opened = Part(box, "del_bn")};
    // Keeps an index and not a reference, because the vector moves its rows when it grows. The
    // size before the push is the new row's place: with three rows the index is 3. The scene is
    // read at the click, since a redraw may give the row to another group.
    FinishRow(row, false, [this, index = _roots.Rows.size()] { ToggleRoot(_roots.Rows[index].Scene); });
    return row;
}

ZelkQuestUi::PoolRow ZelkQuestUi::NewLeaf()
{
    const Ref<Box> box = NewRow(_leaves.Pattern, "Gorev", _list->Content());
    // Hides the part and returns it only if it has a picture to show, so an empty marker counts as
    // absent. The loop below uses it for the hiding alone.
    const auto mark = [&box](const char* name) {
        const Ref<Box> part = Part(box, name);
        if (part)
            part->SetActive(false);
        return part && part->Find<Image>() && part->Find<Image>()->Sprite() ? part : nullptr;
    };
    for (const char* unused : {"L_RenWu", "L_RenWu_gou", "Text_No_Pic", "right_text", "PIC_XUAN", "PIC_SUI"})
        mark(unused);
    PoolRow row{.Rect = box, .Selection = Part(box, "back_pic"), .Main = mark("PIC_ZHU"), .Side = mark("PIC_ZHI")};
    if (!_leaves.Pattern) {
        row.Selection = ZelkUiKit::Stretch("Secim", box, 0, 0, 0, 0);
        ZelkUiKit::Panel(row.Selection, {0.55f, 0.4f, 0.15f, 0.6f}, false)->PointerTarget = false;
    }
    row.Text = RowLabel(box, bool(_leaves.Pattern), 24);
    // Quest names may take several lines, unlike group names. AddLeaf measures the wrapped text to
    // find the row's height, and CutRows reports what was still cut.
    row.Text->SetWrap(true);
    row.Text->SetOverflow(Overflow::Ellipsis);
    FinishRow(row, true, [this, index = _leaves.Rows.size()] {
        // An unused row has the id -1 and ignores the click. SelectLeaf just marks the log dirty,
        // so the rows aren't rebuilt while one of them is handling its click.
        if (const int32_t id = _leaves.Rows[index].Id; id >= 0)
            SelectLeaf(id);
    });
    return row;
}

void ZelkQuestUi::FinishRow(const PoolRow& row, bool leaf, std::function<void()> click)
{
    if (!row.Rect->Find<Image>())
        QuestParts::CatchPointer(row.Rect);
    // Gives the row itself a button before the loop gathers them, so the row and any buttons
    // within it, such as a group's plus and minus, do the same thing.
    row.Rect->Get<Button>()->SetTransition(Selectable::Transition::None);
    for (const Ref<Button>& button : row.Rect->MyNode().All<Button>(true))
        button->Clicked.Add(click);
    // Runs once for a new row and not at each redraw, so a skin that sets it late misses the rows
    // already in the pool.
    if (RowCreated)
        RowCreated(row.Rect, row.Text, leaf);
}

}
