/*
 * Measures and stacks the cards of the tracker column. Stack gathers each card's height, 0 meaning
 * hidden, and lays the column out only if a height or the room has changed. Without the mobile
 * menu, EndAboveMenu shortens the quests and drops low cards to end above the menu. On phones the
 * column keeps its full height and is scrolled instead: MobileTrackerFit sets the room,
 * MobileTrackerScroll chooses whole lines and ShiftTracker moves the cards. _stack carries the
 * result from one step to the next, in order from the top.
 */
#include <cmath>

#include "Base/Guard.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RectMask.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Running.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5HudMenu.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Kit/ZelkTouchModule.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

// May give null, so callers check it before use.
constexpr auto Hunt = &Systems::Running<AutoKill::ZelkAutoKill>;

// Distances from the top of the unscrolled column, growing downwards.
struct Span {
    float Top, Bottom;
};

/// What of these lines a room shows from there on: none is cut through.
Span WholeLines(std::span<const Span> lines, float from, float room)
{
    // Lines of 0 to 20, 20 to 40 and 40 to 60 with from 15 and room 45 give 20 to 60: the first
    // line is already cut and left out. `hair` absorbs rounding.
    constexpr float hair = 0.5f;
    const auto first = std::ranges::find_if(lines, [&](const Span& line) { return line.Top >= from - hair; });
    // Scrolled past the beginning of the last line, there is no whole one left to start with.
    if (first == lines.end())
        return {from, from + room};
    Span shown{first->Top, first->Top};
    for (auto line = first; line != lines.end() && line->Bottom <= shown.Top + room + hair; ++line)
        shown.Bottom = line->Bottom;
    // If even the first line is higher than the room, it is shown from its top and cut after all.
    return shown.Bottom > shown.Top ? shown : Span{shown.Top, shown.Top + room};
}

/// A card that is higher than the room is cut below its lines of text; where it has none, anywhere.
void Cut(const Box& card, Span all, float room, std::vector<Span>& lines)
{
    constexpr float piece = 20, touching = 4;
    static std::vector<Span> texts;
    texts.clear();
    // Turns a height inside a label into a distance down the column, by way of the card's own
    // coordinates.
    const auto down = [&](const Label& label, float y) {
        return all.Top + card.Area().Top() - card.MyNode().ToLocal(label.MyNode().ToWorld({0, y, 0})).Y;
    };
    for (const Ref<Label>& label : card.MyNode().All<Label>())
        for (size_t i = 0; i < label->Layout().Lines.size(); i++) {
            const Engine::Rect line = label->BoxOfLine(int(i));
            texts.push_back({down(*label, line.Top()), down(*label, line.Y)});
        }
    std::ranges::sort(texts, {}, &Span::Bottom);
    // Closes the last piece at the card's lower edge, also for a card without text.
    texts.push_back({all.Bottom, all.Bottom});

    float top = all.Top;
    for (const Span& text : texts) {
        const float end = text.Bottom;
        // With labels side by side, the end of one may run through the middle of another; such an
        // end is no place to cut. An overlap of up to 4 is allowed.
        const bool isWithinAnother = std::ranges::any_of(
            texts, [end](const Span& other) { return other.Top + touching < end && end < other.Bottom - touching; });
        if (end <= top || isWithinAnother)
            continue;
        // A gap higher than the room could not be scrolled through as one piece. With a room of
        // 100, a gap of 130 becomes six pieces of 20 and a rest of 10; a gap of 90 stays whole.
        for (const bool isTall = end - top > room; isTall && end - top > piece; top += piece)
            lines.push_back({top, top + piece});
        lines.push_back({std::exchange(top, end), end});
    }
}

}

bool ZelkW5HudTracker::QuestTraceOn() { return ZelkQuestUi::TraceSectionOn; }

void ZelkW5HudTracker::Stack()
{
    if (!_pill)
        return;
    // Comes before the early return below, since chat and menu can change while the cards stay the
    // same.
    MobileTrackerChatSync();
    const auto addCards = [this](const std::vector<Card>& cards) {
        for (size_t i = 0; i < cards.size(); i++) {    // a card may come or go while another is measured
            const Ref<Box> rect = cards[i].Rect;
            float height = 0;
            // A card that has been moved to another parent is not this column's to place.
            if (!rect || rect->Parent() != _tracker)
                continue;
            // A card without a Height function keeps 0 and is hidden.
            if (cards[i].Height)
                Base::Guard::Run("ZelkW5Hud.Stack", [&] { height = cards[i].Height(); });
            _stack.emplace_back(rect, height);
        }
    };
    const float trace = TraceHeight();
    const std::pair hunt{_pill, UpdatePill() ? _pill->Height() : 0};
    _stack.clear();
    if (_places->MobileMenuTop)    // what ends the hunt is seen without scrolling
        _stack.push_back(hunt);
    addCards(TopCards);
    _stack.emplace_back(_questSec, trace > 0 && QuestTraceOn() ? trace + AroundTrace : 0);
    _stack.emplace_back(_actSec, ActivityTrackOn ? CardHead : 0);
    addCards(ActivityCards);
    if (!_places->MobileMenuTop) {
        // EndAboveMenu counts on the hunt being the last entry.
        _stack.push_back(hunt);
        EndAboveMenu();
    }

    const float room = _places->MobileMenuTop ? TrackerRoom() : 0;
    // The room is stored even if the stack turns out to differ. It counts only on phones, where
    // the visible part depends on it.
    if (std::exchange(_roomWas, room) == room && _stack == _stackWas)
        return;
    // The hunt has just begun: back to the top, where its pill is. This has to be asked before the
    // loop below switches the pill on.
    if (hunt.second > 0 && !IsOn(_pill))
        _mTraceScroll = 0;
    _stackWas = _stack;
    float y = 0;
    for (const auto& [item, height] : _stack) {
        item->SetActive(height > 0);
        if (height > 0) {
            item->SetPosition({item->Position().X, -y});
            item->SetHeight(height);
            y += height + CardGap;
        }
    }
    _tracker->SetSize({Th().trackerWidth, y});
    if (_places->MobileMenuTop)
        MobileTrackerFit(y);
}

/// The quests scroll, so they give way first. Only if one of them still leaves too little room, the lowest cards go.
void ZelkW5HudTracker::EndAboveMenu()
{
    const std::optional<float> room = DownToMenu();
    if (!room)
        return;
    // Begins with the free room as a negative number, so that what is left after adding the cards
    // is the excess. A stack of 340 in a room of 300 gives 40.
    float over = -*room;
    for (const auto& [_, height] : _stack)
        over += height > 0 ? height + CardGap : 0;
    float& quests = std::ranges::find(_stack, _questSec, &std::pair<Ref<Box>, float>::first)->second;
    const float least = AroundTrace + std::max(LeastTrace, _traceComp ? _traceComp->LeastHeight + 4 : 0);
    // With an excess of 40 and 60 to spare, no card goes and the quests lose 40. With 10 to spare,
    // cards go from the bottom up until the rest is at most 10.
    const float spare = std::max(0.0f, quests - least);
    // Stops at the activity section, so only the cards below it can be dropped.
    for (auto card = _stack.end() - 2; over > spare && card->first != _actSec; --card)    // the last one is the hunt
        if (card->second > 0) {
            over -= std::exchange(card->second, 0) + CardGap;
            card->first->SetHeight(0);    // a card that still has its height may show itself again
        }
    // The excess may be negative after a card has gone; the clamp then leaves the quests as they
    // are.
    quests -= std::clamp(over, 0.0f, spare);
}

float ZelkW5HudTracker::TraceHeight()
{
    constexpr float keptForOthers = 92;
    if (!_trace)
        return 0;
    if (!_traceComp->Active())
        _traceComp->Tick();
    if (_trace->Text() == LegacyNoQuest)
        _trace->SetText("");
    if (_trace->Text().empty())
        return 0;
    // Measured again only if the text or the width has changed, as Stack asks for this height on
    // each call.
    if (const float width = Box::Of(_traceComp->MyNode())->Width(); _traceTxt != _trace->Text() || _traceW != width) {
        _traceTxt = _trace->Text();
        _traceW = width;
        _traceWanted = std::ceil(_traceComp->WantedHeight()) + 4;
        _traceFull = std::ceil(_traceComp->FullHeight()) + 4;
    }
    // On phones the whole column scrolls, so the full text counts; elsewhere the text scrolls in
    // itself and leaves 92 for the other cards.
    return std::max(LeastTrace, _places->MobileMenuTop ? _traceFull : std::min(_traceWanted, TrackerRoom() - keptForOthers));
}

float ZelkW5HudTracker::RoomOverChat(bool hunts) const
{
    constexpr float withoutChatButton = 220, overChatButton = 30;
    const Ref<ZelkMobileHud> touch = _places->Touch();
    const Ref<Box> chat = touch ? touch->ChatButton : nullptr;
    // Scaled, because the room is measured outside the tracker, whose own units are enlarged on
    // phones.
    const float forHunt = hunts && _pill ? (_pill->Height() + CardGap) * MobileTrackerScale : 0;    // the quests keep their lines
    if (!chat)
        return withoutChatButton + forHunt;
    const float down = _scaled->Area().Top() + _tracker->Position().Y - RectIn(*chat, *_scaled).Top();
    const float room = std::clamp(down - overChatButton, LeastRoom, MostRoom);
    // Only the lower limit can lift the room above `down`: the tracker then reaches past the
    // button's top anyway and the hunt is added in full. Otherwise it is added only as far as the
    // space above the button allows.
    const bool isBeside = room > down;
    return isBeside ? room + forHunt : std::clamp(down - HudPlaces::Apart, room, room + forHunt);
}

float ZelkW5HudTracker::TrackerRoom() const
{
    constexpr float overMenu = 66;
    if (!_tracker)
        return MostRoom;
    if (_places->MobileMenuTop) {
        const float top = _scaled->Area().Top() + _tracker->Position().Y;
        const float room = RoomOverChat(IsOn(_pill));
        const std::optional<float> team = ZelkW5TeamUi::Instance ? ZelkW5TeamUi::Instance->FramesTop() : std::nullopt;
        // The team's frames can make the room smaller but not larger.
        return team ? std::min(room, top - *team - HudPlaces::Apart) : room;
    }
    const std::optional<float> down = DownToMenu();
    return down ? std::clamp(*down - overMenu, LeastRoom, MostRoom) : MostRoom;
}

/// From the tracker's top; unset while there is no menu.
std::optional<float> ZelkW5HudTracker::DownToMenu() const
{
    Vec3 right, left;
    if (!_places->StackTop(right, left))
        return std::nullopt;
    return _scaled->Area().Top() + _tracker->Position().Y - _scaled->MyNode().ToLocal(right).Y;
}

// ---- the hunt

bool ZelkW5HudTracker::UpdatePill()
{
    // False gives the pill a height of 0 in Stack, which hides it; text and width are then left
    // alone.
    if (!_ui->AutoKill || !(_ui->AutoKill->LoopActive || (Hunt() && Hunt()->Running)))
        return false;
    _pillText->SetText(PillText());
    _pill->SetWidth(std::min(Th().trackerWidth, _pillText->PreferredWidth() + 40));
    return true;
}

std::string ZelkW5HudTracker::PillText() const
{
    constexpr int32_t withPearl = 2;    // the high kind of hunting
    const std::string title = ZelkUiText::T("W5.HUD.AUTO");
    const AutoKill::ZelkAutoKill* const hunt = Hunt();
    // The remaining time is added only for the kind with a pearl, while one is in use and its time
    // is known.
    if (!hunt || int32_t(hunt->CurrentKind()) != withPearl || hunt->PearlLeftSeconds < 0 || hunt->RunningWithoutPearl)
        return title;
    const std::string pattern = Game::ZelkTexts::ByKey("DIALOG_ZHENGLIAOSHI_0325_836_5240");
    // Seconds are dropped: 5430 gives 90 minutes, written as 1 and 30.
    const int64_t minutes = int64_t(hunt->PearlLeftSeconds) / 60;
    return pattern.starts_with('#')
               ? title
               : title + "  " + Game::ZelkTexts::Format(CFormat(pattern, {minutes / 60, minutes % 60})).Shown();
}

// Fills each %d in turn, from the left: "%d:%d" with 1 and 30 becomes "1:30". Values left over are
// ignored, and a %d without a value stays.
std::string ZelkW5HudTracker::CFormat(std::string_view format, std::initializer_list<int64_t> args)
{
    std::string text(format);
    for (const int64_t value : args)
        if (const size_t at = text.find("%d"); at != text.npos)
            text.replace(at, 2, Base::ToText(value));
    return text;
}

// ---- on phones it is larger, cut off above the chat's button, and scrolled by a finger

void ZelkW5HudTracker::MobileTrackerFit(float height)
{
    constexpr float leastShown = 52, badges = 16;    // which stand out at the right
    _tracker->SetScale(MobileTrackerScale);
    _tracker->Get<Engine::Ui::RectMask>()->SetInsets({.Right = -badges});
    _tracker->Get<ZelkMobileDragScroll>()->scrollBy = [this](float up) { MobileTrackerScroll(up); };
    _mTraceContent = height;
    // Divided by the scale to get the tracker's own units, in which the cards are measured.
    _mTraceRoom = std::max(leastShown, TrackerRoom() / MobileTrackerScale);
    _mTraceApplied = 0;    // everything has just been put in its place
    // Moves nothing by itself, but limits the old scroll position to the new height and applies it
    // to the cards.
    MobileTrackerScroll(0);
}

void ZelkW5HudTracker::MobileTrackerScroll(float dy)
{
    if (!_places->MobileMenuTop || !_tracker)
        return;
    // Keeps the finger's exact position, not the line it snaps to, so that small drags add up. A
    // content of 500 in a room of 300 allows 0 to 200.
    _mTraceScroll = std::clamp(_mTraceScroll + dy, 0.0f, std::max(0.0f, _mTraceContent - _mTraceRoom));

    constexpr float aboveQuests = 28 + ZelkQuestTrace::Inset;
    static std::vector<Span> lines;    // the quests are a text of many, all else that fits is shown or hidden as a whole
    lines.clear();
    float y = 0;
    for (const auto& [item, height] : _stack) {
        if (height <= 0)
            continue;
        float top = y;
        if (item == _questSec && _trace)
            for (size_t i = 0; i + 1 < _trace->Layout().Lines.size(); i++) {
                const float edge = std::max(_trace->BoxOfLine(int(i)).Y, _trace->BoxOfLine(int(i) + 1).Top());    // they overlap
                const float end = y + aboveQuests + _trace->Box().Area().Top() - edge;
                lines.push_back({std::exchange(top, end), end});
            }
        // `top` is still `y` only if no line has been split off above.
        if (const Span all{y, y + height}; top == y && height > _mTraceRoom)
            Cut(*item, all, _mTraceRoom, lines);
        else
            lines.push_back({top, all.Bottom});
        y += height + CardGap;
    }
    const auto [top, bottom] = WholeLines(lines, _mTraceScroll, _mTraceRoom);
    _tracker->SetHeight(bottom - top);
    ShiftTracker(top);
    y = 0;
    for (const auto& [item, height] : _stack) {    // a card's badge stands out above it
        const bool hasBegun = y < bottom;
        // Cards that were never hidden have no Group and are passed over; one that has it may need
        // to be shown again.
        if (height > 0 && (!hasBegun || item->Find<Group>()))
            ShowAsGroup(item, hasBegun);
        y += height > 0 ? height + CardGap : 0;
    }
}

void ZelkW5HudTracker::ShiftTracker(float to)
{
    // Only the difference to the shift already applied is moved, so repeated calls do not add up.
    // _mTraceApplied must be reset whenever the cards are placed anew.
    const float up = to - _mTraceApplied;
    if (std::abs(up) < 0.01f)
        return;
    _mTraceApplied = to;
    // Children stretched over the tracker's height, such as the shades, follow it by themselves
    // and are left out.
    for (const auto& child : _tracker->MyNode().Children())
        if (Box* const item = Box::Of(*child); item && item->Place().AnchorMin.Y == item->Place().AnchorMax.Y)
            item->SetPosition(item->Position() + Vec2{0, up});
}

/// The open chat stands in its place, and on a narrow screen the menu does.
void ZelkW5HudTracker::MobileTrackerChatSync()
{
    const bool shown = !_places->ChatOpen() && !ZelkW5HudMenu::Covers(_tracker);
    // Once a Group exists it has to be updated also when the tracker is shown again.
    if (_places->MobileMenuTop && _tracker && (!shown || _tracker->Find<Group>()))
        ShowAsGroup(_tracker, shown);
}

// ---- for tests

bool ZelkW5HudTracker::PillShown() const { return IsOn(_pill); }
std::string ZelkW5HudTracker::PillLabel() const { return WrittenIn(_pillText); }
bool ZelkW5HudTracker::QuestSectionShown() const { return IsOn(_questSec); }
float ZelkW5HudTracker::MobileTrackerHeightShown() const
{
    // In the units around the tracker, where its scale counts.
    return _tracker ? _tracker->Height() * _tracker->MyNode().Scale().Y : 0;
}

}
