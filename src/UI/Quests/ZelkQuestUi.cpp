/*
 * Keeps the state of the quest log and draws its list. Clicks and changes in the quest systems
 * mark the log dirty, and Update redraws it while the window is open in the world; Select and
 * ClickRoot redraw at once. A redraw starts the row pools from the beginning, chooses a valid
 * selection, adds the groups and their quests from top to bottom, and hides the rows left over.
 * The file also sends requests to give up a quest, switches the tracker section, and reports what
 * is drawn.
 */
#include "UI/Quests/ZelkQuestUi.h"

#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Quests/QuestParts.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

#include <map>

namespace Zelk::UI {

using namespace Quests;
using Base::Format;
using ZelkW5Pieces::SetShown;
namespace ZelkTexts = Game::ZelkTexts;

namespace {

constexpr uint32_t RewardTitle = 6951, NothingAvailable = 53584, UnnamedGroup = 53439, NewMark = 9545, AbandonQuestion = 26757;

}

// Both followers get a way to find their system and a callback that marks the log dirty and
// returns the subscription. A changed quest list dirties either tab, while a refreshed cue goes
// through CueDirty and matters to the available tab alone.
ZelkQuestUi::ZelkQuestUi()
    : _quests([] { return ZelkQuests::Instance.Get(); },
              [this](ZelkQuests& quests) {
                  Dirty();
                  return quests.ListChanged.Subscribe([this] { Dirty(); });
              }),
      _cue([this] { return Cue(); },
           [this](ZelkQuestCue& cue) {
               Dirty();
               return cue.Refreshed.Subscribe([this](int32_t count) { CueDirty(count); });
           })
{}

ZelkQuestCue* ZelkQuestUi::Cue() const { return Systems::Running<ZelkQuestCue>(); }
// The node's own active flag is the state, so the log also notices when another window has
// switched it off.
bool ZelkQuestUi::Open() const { return Win && Win->MyNode().ActiveSelf(); }

void ZelkQuestUi::Update()
{
    _quests.Now();
    _cue.Now();
    if (_client && _client->Phase == Net::NetPhase::InWorld) {
        const bool typing = _client->ui && _client->ui->Chat && _client->ui->Chat->Typing();
        ZelkW5Esc::Track(this, Open() && !typing);
        // When Take answers true the log is to close, and control falls through to Hide below.
        // While the player types in the chat, Track is told false, so the log doesn't claim the
        // key.
        if (!ZelkW5Esc::Take(this) && Open()) {
            // Redraws before HoverLink, so that the pointer is compared with the present text and
            // not with that of the previous quest.
            if (_dirty)
                Redraw();
            return HoverLink();
        }
    }
    Hide();    // also after another window has closed it: its tip goes too
    Engine::Rest();
}

void ZelkQuestUi::Hide()
{
    Win->MyNode().SetActive(false);
    ShowTip({});
    ZelkLinkCursor::Set(this, false);
    // The exchange leaves -1 behind. Hide runs again on updates with the window closed, and must
    // not withdraw the same question twice.
    ZelkMsgBallUi::Withdraw(std::exchange(_question, -1));
}

void ZelkQuestUi::Toggle()
{
    if (Open())
        return Hide();
    Win->MyNode().SetActive(true);
    ShowAvailable(false);
    // No quest has this number, so the quest changed last counts as new again and is selected when
    // the window opens.
    _appliedChange = -2;
    ZelkWindowKinds::Opened(_client ? _client->ui : nullptr, ZelkWindowKinds::Kind::Left, &Win->MyNode());
    Win->MyNode().SetLastSibling();
}

void ZelkQuestUi::KeyToggle()
{
    // Closing needs no permission: DeadRefused is asked only when the key would open the window.
    if (Open() || !ZelkWindowKinds::DeadRefused(_client))
        Toggle();
}

std::vector<Ref<Box>> ZelkQuestUi::HitPanels() const
{
    if (!Open())
        return {};
    // A skin's box takes the place of the layout's window, if the skin gives one.
    const Ref<Box> skin = SkinRect ? SkinRect() : nullptr;
    return {skin ? skin : Ref<Box>(&Win->Rect())};
}

void ZelkQuestUi::ShowAvailable(bool available)
{
    AvailableTab = available;
    Dirty();
}

void ZelkQuestUi::Select(int32_t id)
{
    SelectLeaf(id);
    Redraw();
}

// Writes the selection of the tab in view, so each tab remembers its own. Choosing one of the
// player's quests also takes away its new mark.
void ZelkQuestUi::SelectLeaf(int32_t id)
{
    (AvailableTab ? SelectedAvailable : Selected) = id;
    if (const auto quest = !AvailableTab && ZelkQuests::Instance ? ZelkQuests::Instance->Find(id) : nullptr)
        quest->IsNew = false;
    Dirty();
}

void ZelkQuestUi::ClickRoot(int32_t sceneType)
{
    ToggleRoot(sceneType);
    Redraw();
}

void ZelkQuestUi::ToggleRoot(int32_t sceneType)
{
    // Holds the folded groups of each tab, so a group not seen before is open. The first click on
    // group 12 erases nothing and inserts it, which folds it; the second erases it and opens it
    // again.
    if (!_closed[AvailableTab].erase(sceneType))
        _closed[AvailableTab].insert(sceneType);
    Dirty();
}

void ZelkQuestUi::ScrollList(float position)
{
    if (_list)
        _list->SetVerticalPosition(position);
}

// ---- The list

void ZelkQuestUi::Redraw()
{
    if (_list) {
        if (_traceLabel)
            _traceLabel->SetText(ZelkW5Wording::Text(TraceCaption));
        if (const Markup title = ZelkW5Wording::Text(RewardTitle); _award && !title.Empty())
            _award->SetText(title);
        _rows.clear();
        // Resets the counters but keeps the pooled rows, which Take then hands out again from the
        // first.
        _roots.Used = _leaves.Used = 0;
        _listEnd = 0;
        AvailableTab ? RedrawAvailable() : RedrawActive();
        EndRows();
    }
    // Cleared last, because RedrawActive calls SelectLeaf, which sets it again. Cleared earlier,
    // it would cause a redraw at every update.
    _dirty = false;
}

void ZelkQuestUi::RedrawActive()
{
    const Ref<ZelkQuests> quests = ZelkQuests::Instance;
    const auto active = quests ? quests->Active() : std::vector<ZelkQuests::Quest>();
    const auto isActive = [&](int32_t id) { return !active.empty() && quests->Find(id) && !quests->Find(id)->Complete; };
    int32_t wanted = Selected;
    // A change moves the selection once. If quest 7 changed last, it is selected and noted in
    // _appliedChange, and the player can then choose another without being pulled back to 7.
    if (quests && quests->LastChangedId >= 0 && quests->LastChangedId != _appliedChange && isActive(quests->LastChangedId))
        wanted = _appliedChange = quests->LastChangedId;
    if (!isActive(wanted))
        wanted = active.empty() ? -1 : active.front()->Id;
    // Comes before the leaf texts are built, so the selected quest is already drawn without its
    // new mark.
    SelectLeaf(wanted);

    // The map puts the groups in order of their numbers. The bare pointers hold because the active
    // list keeps the quests until the end of the method.
    std::map<int32_t, std::vector<const ZelkQuest*>> groups;
    for (const auto& quest : active)
        groups[quest->SceneType()].push_back(quest.get());
    const Markup mark = ZelkW5Wording::Text(NewMark);
    for (const auto& [sceneType, members] : groups) {
        // A folded group gets its heading and no quest rows. The selected quest may be among those
        // left out, and its details are still shown.
        if (!AddRoot(sceneType))
            continue;
        for (const ZelkQuest* quest : members) {
            const Markup text = Markup::Plain(quest->Name()) + (quest->IsNew ? mark : Markup());
            const PoolRow& row = AddLeaf("Gorev_", quest->Id, text, quest->Id == Selected);
            SetShown(row.Main, quest->TaskType() == 0);
            SetShown(row.Side, quest->TaskType() != 0);
        }
    }
    if (_empty) {
        _empty->SetText("");
        _empty->MyNode().SetActive(false);
    }
    Show(quests ? quests->Find(Selected).get() : nullptr);
}

void ZelkQuestUi::RedrawAvailable()
{
    std::map<int32_t, std::vector<int32_t>> groups;
    if (const ZelkQuestCue* cue = Cue())
        for (const auto& [sceneName, ids] : cue->ActiveByScene)
            if (!ids.empty())
                groups[int32_t(sceneName)] = ids;
    const auto holdsSelected = [this](const auto& group) {
        return std::count(group.second.begin(), group.second.end(), SelectedAvailable) > 0;
    };
    // Keeps the selection while it is still on offer. With groups 12 (301, 305) and 40 (77), a
    // selected 99 gives way to 301; with no groups it becomes -1.
    if (std::none_of(groups.begin(), groups.end(), holdsSelected))
        SelectedAvailable = groups.empty() ? -1 : groups.begin()->second.front();

    for (const auto& [sceneName, ids] : groups) {
        if (!AddRoot(sceneName))
            continue;
        for (const int32_t id : ids) {
            const PoolRow& row = AddLeaf("Alinabilir_", id, AvailableLeafText(id), id == SelectedAvailable);
            SetShown(row.Main, false);
            SetShown(row.Side, false);
        }
    }
    if (_empty) {
        _empty->SetText(groups.empty() ? ZelkW5Wording::Text(NothingAvailable) : Markup());
        _empty->MyNode().SetActive(groups.empty());
    }
    ShowAvailableDetail(SelectedAvailable);
}

// Reuses the next pooled row and makes a new one only when they have run out. The reference holds
// until the pool grows, so a caller must be done with one row before it takes the next of the same
// kind.
ZelkQuestUi::PoolRow& ZelkQuestUi::Take(Pool& pool)
{
    if (pool.Used == pool.Rows.size())
        pool.Rows.push_back(&pool == &_leaves ? NewLeaf() : NewRoot());
    return pool.Rows[pool.Used++];
}

bool ZelkQuestUi::AddRoot(int32_t sceneType)
{
    const bool open = !_closed[AvailableTab].contains(sceneType);
    Markup caption =
        sceneType > 0 ? ZelkW5Wording::Text(uint32_t(sceneType)) : Markup();    // the number of a group is the id of its name
    // Reached by a group number of 0 or less and by one that has no text of its own.
    if (caption.Empty())
        caption = ZelkTexts::Format(ZelkNotice::Text(UnnamedGroup, {sceneType}));
    PoolRow& row = Take(_roots);
    row.Scene = sceneType;
    row.Rect->MyNode().Name = Format("Kok_{0}", sceneType);
    row.Text->SetText(caption);
    SetShown(row.Closed, !open);
    SetShown(row.Opened, open);
    AddRow(row, (open ? "- " : "+ ") + caption.Source(), RootH);
    return open;
}

ZelkQuestUi::PoolRow& ZelkQuestUi::AddLeaf(std::string name, int32_t id, const Markup& text, bool selected)
{
    constexpr float OneLine = 18;
    PoolRow& row = Take(_leaves);
    row.Id = id;
    row.Rect->MyNode().Name = std::move(name) + std::to_string(id);
    const float width = _list->Content()->Width() - LabelLeft - LabelRight;
    // The exchange stands first so that the new width is stored in any case. A row is measured
    // again only if its width or text differs from what it had at the last draw.
    if (std::exchange(row.MeasuredAt, width) != width || row.Text->Text() != text.Source()) {
        row.Text->SetText(text);
        // A width of 1 or less can't hold text, so one line is assumed. Once the list has a real
        // width, the next redraw sees the difference and measures.
        row.TextHeight = width > 1 ? row.Text->PreferredHeight(width) : OneLine;
    }
    // With LeafH 20, a text 16.4 high gives 17 + 2 = 19 and the row stays at 20; one of 31.2 gives
    // 32 + 2 = 34, plus LeafPad because it is higher than LeafH. The 2 leaves a margin of 1 above
    // and below the label.
    const float height = std::max(LeafH, std::ceil(row.TextHeight) + 2 + (row.TextHeight > LeafH ? LeafPad : 0));
    row.Text->Box().SetPlace({{0, 1}, {1, 1}, {0, 1}, {LabelLeft, -1}, {-LabelLeft - LabelRight, height - 2}});
    AddRow(row, text.Source(), height);
    SetShown(row.Selection, selected);
    if (row.Selection && selected)
        row.Selection->SetHeight(height);
    return row;
}

void ZelkQuestUi::AddRow(const PoolRow& row, std::string text, float height)
{
    // Rows go down from the top: heights of 22, 20 and 34 are placed at 0, -22 and -42, and
    // _listEnd reaches 76.
    row.Rect->SetPlace({{0, 1}, {1, 1}, {0, 1}, {0, -_listEnd}, {0, height}});
    row.Rect->SetActive(true);
    _rows.push_back({row.Rect, row.Id, std::move(text)});
    _listEnd += height;
}

void ZelkQuestUi::EndRows()
{
    for (Pool* pool : {&_roots, &_leaves})
        for (PoolRow& row : std::span(pool->Rows).subspan(pool->Used)) {
            // A hidden row forgets its quest and group, so it can't act for one that is no longer
            // drawn.
            row.Id = -1;
            row.Scene = 0;
            row.Rect->SetActive(false);
        }
    _list->Content()->SetHeight(_listEnd);
}

// ---- Giving up, and the tracker

void ZelkQuestUi::AskAbandon()
{
    const auto quest = ZelkQuests::Instance ? ZelkQuests::Instance->Find(Selected) : nullptr;
    // The id is captured now, so a later change of selection doesn't alter which quest the answer
    // gives up. The question's number is kept for Hide to withdraw.
    if (quest && quest->CanDel && !quest->Complete)
        _question = ZelkNotice::Ask("gorev", AbandonQuestion, "G.43", {}, [self = Ref<ZelkQuestUi>(this), id = quest->Id] {
            if (self)
                self->Abandon(id);
        });
}

void ZelkQuestUi::AbandonSelected()
{
    if (Selected >= 0)
        Abandon(Selected);
}

void ZelkQuestUi::Abandon(int32_t id)
{
    auto* const circles = Systems::Running<ZelkDailyTask>();
    const ZelkCircleTask* const circle = circles ? circles->ByTask(id) : nullptr;
    // A task known to ZelkDailyTask is given up there by its kind, others in ZelkQuests by their
    // id.
    if (circle)
        ZelkNotice::Tell("[görev] bırakılamadı:", circles->Abandon(circle->Kind));
    else if (ZelkQuests::Instance)
        ZelkNotice::Tell("[görev] bırakılamadı:", ZelkQuests::Instance->Abandon(id));
}

void ZelkQuestUi::ClickTrace()
{
    if (_traceBox)
        _traceBox->SetOn(!_traceBox->On());
}

void ZelkQuestUi::SetTraceSection(bool on)
{
    TraceSectionOn = on;
    if (_traceBox)
        _traceBox->SetOn(on, false);
    if (_trace)
        _trace->MyNode().SetActive(on);
    TraceSectionChanged.Raise(on);
}

// ---- What is seen

bool ZelkQuestUi::TraceChecked() const { return _traceBox && _traceBox->On(); }
// Asks whether the tick can really be seen, where TraceChecked asks for the toggle's state alone.
bool ZelkQuestUi::TraceTickShown() const
{
    return _traceBox && _traceBox->Check() && _traceBox->Check()->Enabled() && _traceBox->Check()->RenderAlpha() > 0.5f;
}
bool ZelkQuestUi::AbandonVisible() const { return Win->Get("RB_TASKINTRO") && Win->Get("RB_TASKINTRO")->MyNode().ActiveSelf(); }
std::string ZelkQuestUi::EmptyText() const { return _empty ? _empty->Text() : ""; }

// Searches the rows drawn last, so a quest in a folded group gives null. Headings carry the id -1,
// which finds the first of them.
Ref<Box> ZelkQuestUi::RowRect(int32_t id) const
{
    const auto row = std::find_if(_rows.begin(), _rows.end(), [id](const DrawnRow& each) { return each.Id == id; });
    return row == _rows.end() ? nullptr : row->Rect;
}

std::string ZelkQuestUi::RowsText() const
{
    std::vector<std::string> texts;
    for (const DrawnRow& row : _rows)
        texts.push_back(row.Text);
    return Base::Join(texts, "\n");
}

std::string ZelkQuestUi::CutRows() const
{
    std::vector<std::string> texts;
    for (const PoolRow& row : std::span(_leaves.Rows).first(_leaves.Used))
        if (row.Text->CutOff())
            texts.push_back(row.Text->Text());
    return Base::Join(texts, ", ");
}

// Checks the drawn list against its own rules and returns an empty string if they hold: leaves at
// least LeafH high, headings exactly RootH, no two rows overlapping, and the content ending where
// the lowest row ends. Slack allows for rounding.
std::string ZelkQuestUi::RowOverlaps() const
{
    constexpr float Slack = 0.5f;
    std::vector<std::string> faults;
    const auto areaOf = [this](const DrawnRow& row) { return ZelkW5GuideBalloon::RectIn(*row.Rect, *_list->Content()); };
    float end = 0;
    for (auto row = _rows.begin(); row != _rows.end(); ++row) {
        const float height = row->Rect->Height();
        // Positions are negative downwards, so a row at -42 with a height of 34 ends at 76.
        end = std::max(end, height - row->Rect->Position().Y);
        if (row->Id >= 0 ? height < LeafH - Slack : std::abs(height - RootH) > Slack)
            faults.push_back(Format("yükseklik {0:0.#} '{1}'", height, row->Text));
        for (auto other = row + 1; other != _rows.end(); ++other)
            if (const Engine::Rect a = areaOf(*row), b = areaOf(*other); std::min(a.Top(), b.Top()) - std::max(a.Y, b.Y) > Slack)
                faults.push_back(Format("'{0}' × '{1}'", row->Text, other->Text));
    }
    if (_list && std::abs(_list->Content()->Height() - end) > Slack)
        faults.push_back(Format("içerik yüksekliği {0:0.#} ≠ {1:0.#}", _list->Content()->Height(), end));
    return Base::Join(faults, "; ");
}

}
