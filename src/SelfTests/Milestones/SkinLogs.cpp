/*
 * Plays two test pages, one for the quest log and one for the map, by toggling the older UI
 * objects and checking that the kit windows show the same state. The quest page first injects a
 * made-up task list and fixes the level used for offers, then walks through the offered quests, a
 * story quest and one that can be given up. The map page checks the region view with its side
 * panels, visits the world view and returns. Both fetch their windows at the start of Play and
 * fail early without them, and what the helpers read depends on the tab and selection made just
 * before.
 */
#include "Features/Quests/ZelkQuestCue.h"
#include "Features/Quests/ZelkQuestReward.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Milestones/SkinPage.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Map/ZelkW5MapNpcs.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Rect;
using Engine::Routine;
using Engine::Seconds;
using Quests::ZelkQuests;

namespace {

/// The quest log: what the player could take, what he has, and what he may give up.
class SkinQuests final : public SkinPage {
    // FirstMain is the border: ids from 20000 up count as story quests in this page, ids below it
    // as quests that can be dropped.
    static constexpr int32_t MainQuest = 20237, FirstMain = 20000;    // quests of the story can't be given up
    // The ids have to be distinct, as Play expects exactly as many active quests as there are
    // entries. The list needs both kinds: 20237 and 20233 lie above the border, and the other six
    // below it give Droppable something to select.
    static constexpr int32_t Ids[] = {MainQuest, 20233, 8048, 3805, 3806, 8041, 8055, 8059};

    Routine Play() override;
    void Take();
    int32_t OfferedForThings() const;
    void CheckList(const std::string& step);
    Routine Rewards(std::string step);
    Routine Droppable();

    // The kit window and the older log behind it. Selections go through _log and tabs through
    // _window, and both are checked by Play before any helper that uses them is called.
    UI::ZelkW5QuestWin* _window = nullptr;
    Ref<UI::ZelkQuestUi> _log;
};

/// The map with its finder, its filters, and the page of the world.
class SkinMap final : public SkinPage {
    Routine Play() override;
    void CheckPanels();
    Routine World();

    UI::ZelkW5MapWin* _window = nullptr;
    Ref<UI::ZelkWorldMapUi> _map;
};

const TezgahStep::Entry<SkinQuests> questEntry(SkinPage::First + 18, "gorev");
const TezgahStep::Entry<SkinMap> mapEntry(SkinPage::First + 19, "harita");

// Builds one event that carries all the sample quests and injects it as if the server had sent it.
// The log is then filled by the same event type that a real task list uses, without a server
// taking part.
void SkinQuests::Take()
{
    constexpr int32_t scene = 64175;
    Net::TaskListEvent list;
    for (const int32_t id : Ids) {
        Protocol::Game::TaskListEntry& quest = list.Tasks.emplace_back(QuestSamples::Followed(id));
        // For 20237 this is false and for 3805 it is true. TaskType below takes the same value as
        // a number, so it becomes 0 or 1.
        quest.CanDel = id < FirstMain;
        quest.SceneType = scene;
        quest.TaskType = quest.CanDel;
        // Info can return null for an id it doesn't know. The entry then keeps the values that
        // QuestSamples::Followed gave it.
        if (const auto* const known = Quests::ZelkQuestCue::Info(id)) {
            quest.Money = known->Money;
            quest.Exp = known->Exp;
            quest.Groups = known->Groups;
            quest.Counts = known->Counts;
        }
    }
    Inject(list);
    // Registered right after the injection, so the samples are taken out again even if a later
    // step ends the page early. The lambda holds this, so it must run while the page still exists.
    undo.Later([this] {
        for (const int32_t id : Ids)
            QuestSamples::Forget(*this, id);
    });
    // The level is fixed so that the offers don't depend on the character the test runs with. It
    // has to be in place before Refresh, which works out the offers anew.
    undo.Set(modules->QuestCue->Level, [] { return 49; });
    modules->QuestCue->Refresh();
}

/// The first that pays with things; 0: none.
int32_t SkinQuests::OfferedForThings() const
{
    // Goes through the scenes in the order of the container and stops at the first match. Rewards
    // are looked up for the player's own profession, so a quest that has things only for another
    // one is passed over, as are quests that didn't come from the task info.
    for (const auto& [scene, quests] : modules->QuestCue->ActiveByScene)
        for (const int32_t id : quests)
            if (const auto* const known = Quests::ZelkQuestCue::Info(id);
                known && known->FromTaskInfo
                && !Quests::ZelkQuestReward::Items(known->Groups, known->Counts, client->SelfProfession()).empty())
                return id;
    return 0;
}

Routine SkinQuests::Play()
{
    _window = Hosted<UI::ZelkW5QuestWin>();
    _log = client->ui->Quests;
    if (!_window || !_log)
        co_return Fail("görev penceresi yok");
    CloseOthers();
    Take();
    co_await Frames(10);
    const size_t active = ZelkQuests::Instance->Active().size();
    // The count has to match exactly: a sample that was not taken in fails here, and so does a
    // quest that was active beforehand.
    Check(active == std::size(Ids), Format("13364: {0} süren görev", active));
    _log->Toggle();
    co_await Settle();
    Check(_window->IsOpen() && _log->Open(), "görev: pencere açık (eski pencere durumu izliyor)");
    CheckLook("görev", {.Window = _window->Rect(), .IsDressed = _window->Dressed(), .Size = Medium, .Legacy = _log->Win});

    _window->Tabs->Select(0);
    co_await Seconds(0.4);
    // Asked only after Take has refreshed the offers. With 0 nothing is selected here, and the
    // check below still wants some quest and its details to be shown.
    const int32_t paying = OfferedForThings();
    if (paying)
        _log->Select(paying);
    co_await Frames(6);
    Check(_log->AvailableTab && _window->Tabs->Selected == 0 && _log->RowCount() > 0 && !_log->DetailText().empty(),
          Format("g1 Alınabilir: {0} görev, seçili {1} ({2})", _log->RowCount(), _log->SelectedAvailable,
                 paying ? "ödüllü" : "ödülsüz"));
    Check(!_window->Abandon->MyNode().Active(), "g1 Alınabilir sekmesinde bırak düğmesi yok");
    CheckList("g1");
    // A missing reward is a skip here, because the offers come from game data. In g2 and g3 it is
    // a failure, since those quests were injected by this page.
    if (paying)
        co_await Rewards("g1");
    else
        Skip("g1 ödül yuvası", "eşya veren alınabilir görev yok");

    // The tab changes before the selection, because MainQuest belongs to the active quests and not
    // to the offered ones.
    _window->Tabs->Select(1);
    _log->Select(MainQuest);
    co_await Seconds(0.4);
    Check(!_log->AvailableTab && _window->Tabs->Selected == 1 && _log->Selected == MainQuest && !_log->DetailText().empty(),
          Format("g2 Mevcut: {0} görev, seçili {1}", _log->RowCount(), _log->Selected));
    // Asks both sides: the older log must not offer giving up, and the button in the kit window
    // must be inactive too.
    Check(!_log->AbandonVisible() && !_window->Abandon->MyNode().Active(), "g2 ana görevde bırak düğmesi yok");
    CheckList("g2");
    co_await Rewards("g2");
    co_await Droppable();
    _log->Toggle();
    co_await Settle();
    Check(!_log->Open() && !_window->IsOpen(), "görev: kapandı");
}

void SkinQuests::CheckList(const std::string& step)
{
    // Both helpers return text that is empty when all is well. It is appended to the message, so a
    // failure also says which rows are to blame.
    Check(_log->RowOverlaps().empty(), step + " satırlar üst üste değil " + _log->RowOverlaps());
    Check(_log->CutRows().empty(), step + " kesilen görev adı yok " + _log->CutRows());
    CheckReading(step, _window->Rect());
}

// Needs a quest to be selected already. The step is taken by value so that the coroutine keeps its
// own copy while it is suspended.
Routine SkinQuests::Rewards(std::string step)
{
    // Looks for the first slot with an item; an id below 1 means an empty one. With ids 0, 0, 512
    // it stops at slot 2, and if every slot is empty it reaches RewardSlots and fails before the
    // array is indexed.
    size_t slot = 0;
    while (slot < _window->RewardSlots && _log->RewardItem(slot) < 1)
        slot++;
    if (slot == _window->RewardSlots)
        co_return Fail(step + ": eşya ödülü yok");
    const Ref<UI::ZelkW5Slot>& shown = _window->RewardSlotsShown[slot];
    co_await Hands::Point(shown->Rect());
    co_await Frames(10);
    // The tip may be shown by the general tip or by the log's own one, so the second is asked when
    // the first is empty.
    const std::string tip = ShownTip().empty() ? _log->TipShown() : ShownTip();
    Check(!tip.empty(), Format("{0} ödül yuvası {1}: eşya {2}, ipucu «{3}»", step, slot, _log->RewardItem(slot), Short(tip, 60)));
    co_await Shot(step + "_gorev");
}

Routine SkinQuests::Droppable()
{
    // Takes only the first id below the border: 20237 and 20233 are passed over, 8048 is selected,
    // and the co_return ends the loop there.
    for (const int32_t id : Ids)
        if (id < FirstMain) {
            _log->Select(id);
            co_await Frames(6);
            Check(_log->AbandonVisible() && _window->Abandon->MyNode().Active(),
                  Format("g3 {0}: «Görevi Bırak» (tehlikeli) görünür", id));
            co_return co_await Rewards("g3");
        }
}

// ---- the map

Routine SkinMap::Play()
{
    _window = Hosted<UI::ZelkW5MapWin>();
    _map = client->ui->WorldMap;
    if (!_window || !_map)
        co_return Fail("harita penceresi yok");
    CloseOthers();
    _map->Toggle();
    co_await Settle();
    Check(_window->Win->IsOpen() && _map->Open(), "harita: pencere açık (eski pencere durumu izliyor)");
    CheckLook("harita", {.Window = _window->Rect(), .IsDressed = _window->Dressed(), .Size = Large, .Legacy = _map->Win});
    CheckPanels();
    Check(_window->Tabs->Selected == _window->TabRegion && !_window->ListRows.empty(),
          Format("h1 Mevcut: bulucu {0} satır (sahne {1}), başlık «{2}»", _window->ListRows.size(),
                 _window->ListScene.value_or(-1), _window->Title->ShownText()));
    // Every filter must have its own box, and at least one NPC icon must be on the map, or the
    // filters would have nothing to act on.
    const UI::ZelkW5MapNpcs& npcs = *_window->Npcs;
    Check(npcs.FilterBoxes.size() == npcs.Filters.size() && npcs.Shown > 0,
          Format("h1 {0} süzgeç anahtarı; NPC simgesi {1}", npcs.FilterBoxes.size(), npcs.Shown));
    CheckReading("h1", _window->Rect());
    // Prefers the third row and falls back to the last one in a shorter list: 5 rows give index 2,
    // 2 rows give index 1.
    const size_t row = std::min<size_t>(_window->ListRows.size() - 1, 2);
    co_await Hands::Point(_window->RowRect(row));
    co_await Frames(4);
    Check(_window->RowHovered(row), "h1 satır üstünde vurgusu «" + _window->RowText(row) + "»");
    co_await Shot("h1_harita");
    co_await World();
    _map->Toggle();
    co_await Settle();
    Check(!_map->Open() && !_window->Win->IsOpen(), "harita: kapandı");
}

void SkinMap::CheckPanels()
{
    // The picture belongs to the older map, while the window is the new one. The first check makes
    // sure that the picture hangs below the window's node, so that it moves and hides with it.
    const Ref<Box> window = _window->Rect(), picture = _map->MapRect;
    Check(picture && picture->MyNode().IsBelow(window->MyNode()) && _map->HasMap(),
          Format("harita: harita resmi kit pencerede (sahne {0})", _map->ShownScene()));
    CheckInside("harita", window, {{"bulucu", _window->ListPanel}, {"yan panel", _window->SidePanel}, {"harita", picture}});
    const Rect map = Judges::ScreenRect(picture);
    // Being inside the window isn't enough, as a panel could still cover part of the map. Each
    // side panel is therefore compared with the picture on its own.
    Check(Judges::AreClear(Judges::ScreenRect(_window->ListPanel), map)
              && Judges::AreClear(Judges::ScreenRect(_window->SidePanel), map),
          "harita: yan paneller haritanın üstüne binmiyor");
}

Routine SkinMap::World()
{
    // The world page takes the place of the finder and the side panel, so their nodes must be
    // inactive while it is open.
    _window->Tabs->Select(_window->TabWorld);
    co_await Seconds(0.4);
    Check(_window->WorldOpen && _window->WorldPage->MyNode().Active() && _window->WorldButtons.size() == 8
              && !_window->ListPanel->MyNode().Active() && !_window->SidePanel->MyNode().Active(),
          "h2 Dünya: sayfa açık, 8 bölge, yan paneller gizli");
    CheckInside("h2", _window->Rect(), {{"dünya sayfası", _window->WorldPage}});
    CheckReading("h2", _window->Rect());
    co_await Shot("h2_harita");
    // Goes back to the region tab before Play closes the map, and checks that the map shows the
    // player's own scene again.
    _window->Tabs->Select(_window->TabRegion);
    co_await Seconds(0.2);
    Check(_map->OwnScene() && !_window->WorldOpen, "harita: «Mevcut» sekmesine dönüş");
}

}

}
