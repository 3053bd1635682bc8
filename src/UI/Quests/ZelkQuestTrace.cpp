/*
 * Lists the traced quests with their present steps, scrolls the list when it is too long, and
 * leads the player to a step's goal on a click. Changes in the quests or the daily circles mark
 * the list dirty, and Tick then rebuilds the whole text and lays it out. Layout decides on the
 * scroll bar and measures the content, and Place turns the scroll offset into positions. Hover and
 * clicks find their quest through the link ids in the text, such as "q12", so Update runs Tick
 * before Hover.
 */
#include "UI/Quests/ZelkQuestTrace.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/Text.h"
#include "Engine/Core/Input.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/CircleTaskParams.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <cmath>

namespace Zelk::UI {

using namespace Quests;
using Base::Format;
using Engine::Ui::TextLayout;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t HeaderOpening = 6500;
constexpr const char* Shade = "Golge";

/// A place stays on one line.
std::string KeepPlaces(const std::string& step)
{
    // Takes both "(120,45)" and "(120, 45)"; $0 puts the match back unchanged between the tags.
    static const Base::Regex place(R"(\(\d+, ?\d+\))");
    return place.Replace(step, "<nobr>$0</nobr>");
}

bool Counts(int32_t taskId, std::string_view name)
{
    // The count is put in by replacing the quest's name in a text, so a quest without a name can't
    // have one.
    return !name.empty() && ZelkDailyTask::KindOf(taskId) == CircleKind::Master;
}
// With 10 a day and 3 remaining this gives 7; a remain of -1 counts as nothing done. The
// subtraction is made in double, where it can't overflow.
int32_t DoneToday(int32_t remain, int32_t everyDayNum) { return remain == -1 ? 0 : Base::ToInt(double(everyDayNum) - remain); }

}

// Both sources are looked up through functions, as they may not exist yet. Finding one marks the
// list dirty as well as subscribing to it, because what it already holds raises no event.
ZelkQuestTrace::ZelkQuestTrace()
    : _quests([] { return ZelkQuests::Instance.Get(); },
              [this](ZelkQuests& quests) {
                  MarkDirty();
                  return quests.ListChanged.Subscribe([this] { MarkDirty(); });
              }),
      _circles(Systems::Running<ZelkDailyTask>, [this](ZelkDailyTask& circles) {
          MarkDirty();
          return circles.MasterInfoChanged.Subscribe([this](int32_t, int32_t) { MarkDirty(); });
      })
{}

Ref<ZelkQuestTrace> ZelkQuestTrace::Build(const Ref<ZelkUiWindow>& tips)
{
    const Ref<Box> box = tips ? tips->Get("Task_Tips_ListBox") : nullptr;
    if (!box)
        return {};
    box->SetActive(true);
    QuestParts::CatchPointer(box);
    box->Get<Engine::Ui::RectMask>();
    if (HudLook::Legacy())    // the newer HUD has one behind all that it tracks
        ZelkW5Ui::Img(ZelkW5Ui::TopStrip(Shade, box, 0, 0, 0, 0), HudParts::TrackerShade(),
                      ZelkW5Ui::Th().inkSoft.WithAlpha(HudParts::TrackerShadeAlpha));
    const auto trace = box->Add<ZelkQuestTrace>();
    // The height from before Layout first changes it: in the legacy HUD the box grows with its
    // text up to this limit.
    trace->_room = box->Height();
    trace->Text = ZelkW5OnWorld::Legible(
        ZelkUiKit::Text(ZelkUiKit::Stretch("Metin", box, Inset, Inset, Pad, Pad), "", 10, Color(), Align::TopLeft));
    trace->Text->SetLineSpacing(-8);
    trace->Bar = QuestParts::MakeBar(
        "Kaydirma", box,
        {.width = BarW, .fromRight = 1, .fromEnds = Pad, .normal = {0.85f, 0.72f, 0.45f}, .lit = {1, 0.88f, 0.6f}});
    // MakeBar sets the opposite direction. Here the value 0 must be at the top, since Scroll is 0
    // at the start of the text.
    trace->Bar->SetDirection(ScrollBar::Direction::TopToBottom);
    trace->Bar->Changed.Subscribe<&ZelkQuestTrace::OnBar>(trace.Get());
    trace->Bar->MyNode().SetActive(false);
    return trace;
}

Box& ZelkQuestTrace::MyBox() const { return *Box::Of(MyNode()); }
const std::string& ZelkQuestTrace::Shown() const { return Text->Text(); }

void ZelkQuestTrace::Update()
{
    Tick();
    Hover();
}

void ZelkQuestTrace::Tick()
{
    ZelkDailyTask* const circles = _circles.Now();
    const ZelkQuests* const quests = _quests.Now();
    // The quests are tested first, so the dirty mark is kept for as long as there are none.
    if (!quests || !std::exchange(_dirty, false))
        return;
    Markup all;
    _firstItem = {};
    ItemCount = 0;
    for (const auto& quest : quests->Active()) {
        if (!quest->Trace || quest->Complete)
            continue;
        // The first entry is also kept by itself, because FirstHeightAt measures it for the height
        // of a shortened list.
        if (ItemCount++ == 0)
            all = _firstItem = Entry(*quest, circles);
        else
            all += Markup("\n") + Entry(*quest, circles);
    }
    Text->SetText(all);
    Layout(true);
    if (HoverQuest != 0)    // its next step may lead elsewhere
        LinkTip(HoverQuest);
}

Markup ZelkQuestTrace::Entry(const ZelkQuest& quest, ZelkDailyTask* circles)
{
    const std::string name = quest.Name();
    std::string header = ZelkTexts::Get(HeaderOpening) + name + "]&199";
    // Escaped before the tags for count, link and places are added, which would otherwise show as
    // text. Line breaks become blanks, so the step is one paragraph.
    std::string step = Markup::Escape(Base::Replace(quest.CurrentStepTraceText(), "\n", " "));
    if (circles && Counts(quest.Id, name)) {
        const int32_t remain = circles->Master().Remain, aDay = circles->Master().DailyNum();
        const int32_t shown = ZelkDailyTask::Params().ZhuShouEveryDayMasterNum;
        header = MasterCount(header, quest.Id, name, remain, aDay, shown);
        step = MasterCountStep(step, quest.Id, name, remain, aDay, shown);
    }
    // LinkNumber finds no number in "none", so hovering or clicking such a step finds no quest.
    const Markup line = quest.TryGetGoal() ? Markup("\n<link=\"q{1}\"><color=#7FE07F><u>{0}</u></color></link>")
                                           : Markup("\n<link=\"none\"><color=#E8E2D0>{0}</color></link>");    // leads nowhere
    // The header is still raw text of the game and goes through Format; the step is markup by now
    // and goes in as it stands.
    return ZelkTexts::Format(header) + line.With(Markup::Trusted(KeepPlaces(step)), quest.Id);
}

std::string ZelkQuestTrace::MasterCount(std::string_view raw, int32_t taskId, std::string_view name, int32_t remain,
                                        int32_t everyDayNum, int32_t shownNum)
{
    if (!Counts(taskId, name))
        return std::string(raw);
    // Where &199 follows the name directly, the count goes behind it; otherwise the count brings
    // its own. Entry's header has a "]" in between and takes the second form: with 7 of 10 done,
    // the name is followed by &2000255000(7/10)&199.
    const char* counted =
        Base::Contains(raw, std::string(name) + "&199") ? "{0}&199&2000255000({1}/{2})" : "{0}&2000255000({1}/{2})&199";
    return Base::Replace(raw, name, Format(counted, name, DoneToday(remain, everyDayNum), shownNum));
}

std::string ZelkQuestTrace::MasterCountStep(std::string_view step, int32_t taskId, std::string_view name, int32_t remain,
                                            int32_t everyDayNum, int32_t shownNum)
{
    if (!Counts(taskId, name))
        return std::string(step);
    // The step is already markup here, so its count is coloured by a tag and not by the codes of
    // the header.
    return Base::Replace(step, name,
                         Format("{0}<color=#00ff00>({1}/{2})</color>", name, DoneToday(remain, everyDayNum), shownNum));
}

// ---- Heights and scrolling

float ZelkQuestTrace::TextWidth() const { return std::max(1.0f, MyBox().Width() - 2 * Inset); }
float ZelkQuestTrace::ViewHeight() const { return std::max(0.0f, MyBox().Height() - 2 * Pad); }
float ZelkQuestTrace::FullHeight() const { return Shown().empty() ? 0 : Text->PreferredHeight(TextWidth()); }
float ZelkQuestTrace::FirstHeightAt(float width) const
{
    return _firstItem.Empty() ? 0 : QuestParts::HeightOf(_firstItem, *Text, width);
}
// The bar's own switch is the one record of whether the text overflows; Layout sets it.
bool ZelkQuestTrace::Scrollable() const { return Bar && Bar->MyNode().ActiveSelf(); }

float ZelkQuestTrace::WantedHeight() const
{
    return ItemCount > MaxShowTaskCount ? ListHeight(ItemCount, FirstHeightAt(TextWidth()), FullHeight()) : FullHeight();
}

float ZelkQuestTrace::ListHeight(int32_t count, float firstItem, float total)
{
    // A longer list asks for the room of MaxShowTaskCount entries as high as the first, or for its
    // full height if that is less.
    return count > MaxShowTaskCount ? std::min(total, firstItem * MaxShowTaskCount) : total;
}

void ZelkQuestTrace::Layout(bool force)
{
    // Measuring is skipped while neither the size nor the text has changed since the last layout.
    if (!Text || (!force && MyBox().Size() == _laidSize && Shown() == _laidText))
        return;
    if (HudLook::Legacy())    // what it leaves free takes clicks on the world
        MyBox().SetHeight(Shown().empty() ? 0 : std::min(std::ceil(FullHeight()) + 2 * Pad, _room));
    // Stored after the height has been set, so this method's own change of size doesn't call for
    // another layout.
    _laidSize = MyBox().Size();
    _laidText = Shown();
    Text->SetOverflow(Engine::Ui::Overflow::Show);
    // Judged at the full width. If a bar is needed the text gets narrower and may wrap into more
    // lines, so its height is measured again below.
    const bool overflows = std::ceil(FullHeight()) > ViewHeight() + 0.5f;
    const float bar = overflows ? BarW + BarGap : 0, width = TextWidth() - bar;
    ContentHeight = Shown().empty() ? 0 : std::ceil(Text->PreferredHeight(width));
    FirstItemHeight = std::ceil(FirstHeightAt(width));
    // Measured as if the bar were there, whether it is or not.
    LeastHeight = std::ceil(FirstHeightAt(TextWidth() - BarW - BarGap));
    // Moving the middle left by half the bar while taking the whole bar off the width keeps the
    // left edge at Inset, and just the right edge gives way.
    Text->Box().SetPlace({{0, 1}, {1, 1}, {0.5f, 1}, {-bar / 2, 0}, {-2 * Inset - bar, std::max(ViewHeight(), ContentHeight)}});
    Bar->MyNode().SetActive(overflows);
    // Build makes the shade for the legacy HUD alone. It reaches as far as the text, but not
    // beyond the view.
    if (const Ref<Engine::Node> shade = MyNode().FindChild(Shade))
        Box::Of(*shade)->SetSizeDelta({0, std::min(ContentHeight, ViewHeight())});
    Place();
}

void ZelkQuestTrace::Place()
{
    constexpr float SmallestHandle = 0.12f;
    // Clamped on every call, as a shorter text or a higher box may have left the old offset out of
    // range.
    Scroll = std::clamp(Scroll, 0.0f, Range());
    // At Scroll 0 the text starts Pad below the box's top, and a greater offset moves it up.
    Text->Box().SetPosition({Text->Box().Position().X, Scroll - Pad});
    if (!Scrollable())
        return;
    // A view of 100 on a content of 400 gives a handle of 0.25; on 2000 it would be 0.05 and is
    // raised to 0.12.
    Bar->SetHandleSize(ContentHeight > 0 ? std::clamp(ViewHeight() / ContentHeight, SmallestHandle, 1.0f) : 1);
    Bar->SetValue(Range() > 0 ? Scroll / Range() : 0, false);
}

void ZelkQuestTrace::ScrollTo(float y)
{
    Scroll = y;
    Place();
}

void ZelkQuestTrace::DragBy(float dy)
{
    if (Scrollable())
        ScrollTo(Scroll + dy);
}

void ZelkQuestTrace::PointerScrolled(PointerEvent& e)
{
    const Engine::Ui::TextStyle& style = Text->Style();
    // A scroll of 1 moves the list back by about a line: size 10 with a spacing of -8 gives 10 *
    // (1.2 - 0.08) = 11.2, and it is at least 4.
    DragBy(-e.Scroll.Y * std::max(4.0f, style.Size * (1.2f + style.LineSpacing / 100)));
}

// ---- Links

std::shared_ptr<ZelkQuest> ZelkQuestTrace::QuestOfLink(int32_t link) const
{
    const auto id = QuestParts::LinkNumber(*Text, link, 'q');
    // Null also for a link of -1 and for a quest that has left the list since the text was made.
    return id && ZelkQuests::Instance ? ZelkQuests::Instance->Find(*id) : nullptr;
}

std::optional<Vec2> ZelkQuestTrace::LinkPoint(int32_t id) const { return QuestParts::LinkPoint(*Text, Format("q{0}", id), 0); }

/// Fingers miss: a quest's name counts as its link does, and half a line around both.
int32_t ZelkQuestTrace::NearestRowLink(Vec2 screen) const
{
    // Tap and line boxes are compared in the text's own coordinates, where Y grows upwards.
    const auto tap = Text->Box().FromScreen(screen, Text->Box().CanvasCamera());
    const TextLayout& layout = Text->Layout();
    const auto lineOf = [&](int character) {
        return int(layout.Characters[size_t(std::min<int>(character, int(layout.Characters.size()) - 1))].Line);
    };
    int32_t nearest = -1;
    // Starts as the greatest distance that still counts, 6 for a size of 10, and shrinks with each
    // nearer link.
    float least = 0.6f * Text->Style().Size;
    int first = 0;
    for (size_t i = 0; tap && i < layout.Links.size(); i++) {
        const TextLayout::Link& link = layout.Links[i];
        if (link.End <= link.First || link.First >= std::ssize(layout.Characters))
            continue;
        const int last = lineOf(link.End - 1);
        // Zero anywhere between the top of the name's line and the bottom of the link's last line,
        // otherwise the distance to the nearer of the two.
        const float away = std::max({0.0f, tap->Y - Text->BoxOfLine(first).Top(), Text->BoxOfLine(last).Y - tap->Y});
        first = last + 1;    // the next quest's name stands above its link
        // Between two quests at equal distance the upper one wins; the second test lets in a tap
        // exactly at the limit.
        if (away < least || (nearest < 0 && away == least)) {
            nearest = int32_t(i);
            least = away;
        }
    }
    return nearest;
}

void ZelkQuestTrace::PointerClicked(PointerEvent& e)
{
    int32_t link = ZelkLinkCursor::LinkAt(Text, e.Position);
    // An exact hit goes first; the wider search is for phones and made only when nothing was hit.
    if (link < 0 && Game::ZelkMobileMode::On())
        link = NearestRowLink(e.Position);
    if (const auto quest = QuestOfLink(link)) {
        ZelkQuestUi::GoToQuest(quest.get(), LastGo);
        // What leads to no quest, be it a step without a goal or the space beside the links, goes
        // to the box's own click handler below.
        LinkClicked.Raise(quest->Id);
    } else if (onClick) {
        onClick();
    }
}

void ZelkQuestTrace::Hover()
{
    // A PointerOverride counts as pointing even while the pointer is outside, and its position
    // replaces the mouse's.
    const bool pointed = PointerOverride || _inside;
    const auto quest =
        pointed ? QuestOfLink(ZelkLinkCursor::LinkAt(Text, PointerOverride.value_or(Engine::Input::Mouse()))) : nullptr;
    const int32_t hovered = quest ? quest->Id : 0;
    // Tip and cursor are touched when the hovered quest changes, not on every frame.
    if (std::exchange(HoverQuest, hovered) == hovered)
        return;
    LinkTip(hovered);
    ZelkLinkCursor::Set(this, hovered != 0);
}

void ZelkQuestTrace::LinkTip(int32_t id)
{
    const auto quest = id != 0 && ZelkQuests::Instance ? ZelkQuests::Instance->Find(id) : nullptr;
    const auto goal = quest ? quest->TryGetGoal() : std::nullopt;
    // The place is cut to whole numbers towards zero: 12.7 becomes 12 and -3.7 becomes -3.
    const Markup tip = goal ? ZelkQuestUi::PlaceTip(goal->Scene, std::trunc(goal->X), std::trunc(goal->Z)) : Markup();
    if (!tip.Empty())
        HudTips::ShowTip(&MyBox(), tip);
    else if (!TipText.empty())
        HudTips::HideTip();
    TipText = tip.Source();
}

void ZelkQuestTrace::PointerLeft(PointerEvent&)
{
    _inside = false;
    // Called at once, so the tip goes without waiting for the next Update.
    Hover();
}

void ZelkQuestTrace::Disable()
{
    _inside = false;
    // HoverQuest is cleared together with its tip, so that pointing at the same quest later counts
    // as a change and shows the tip again.
    if (std::exchange(HoverQuest, 0) != 0)
        LinkTip(0);
    ZelkLinkCursor::Set(this, false);
}

}
