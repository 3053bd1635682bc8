/*
 * Counts the quests the player could take up now, by scene. The tables are kept for one data
 * folder and shared by the static methods; States turns the quest lists into a state for each id,
 * ShowLevel weighs one cue row against it, and Count gathers the rows that pass. Events only mark
 * the count as stale, and Tick does the recount, after Bind has caught up with quest, inventory
 * and combat objects that were replaced.
 */
#include "Features/Quests/ZelkQuestCue.h"

#include "Base/Log.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Quests/ZelkQuests.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Tables/CircleTaskTable.h"

namespace Zelk::Quests {

using namespace GameData::Tables;
using CueRow = ZelkQuestCue::CueRow;
using InfoNode = ZelkQuestCue::InfoNode;

namespace {

// What -1 in the level cell becomes in eight bits; ShowLevel then asks for no level.
constexpr uint8_t NoLevel = 255;
constexpr int32_t FirstRepeatable = 4000, LastRepeatable = 4999;

struct Tables {
    std::string Root;
    std::vector<CueRow> Rows = {};
    std::unordered_map<int32_t, InfoNode> Info = {};
    std::unordered_map<int32_t, uint32_t> SceneNames = {};
};
std::optional<Tables> tables;

CueRow ReadCue(const ExcelBinTable& table, int32_t row)
{
    const auto cell = [&](int32_t column, int32_t otherwise = -1) { return table.GetInt(row, column, otherwise); };
    return {.TaskId = cell(0),
            .Scene = cell(1),
            .NpcNameId = cell(2),
            .X = cell(3, 0),
            .Z = cell(4, 0),
            .NeedDoing = cell(6),
            .NeedComplete = cell(7),
            .NeedLevel = uint8_t(cell(5)),
            .NeedLevelRaw = cell(5),
            .NeedItems = {cell(8), cell(9), cell(10), cell(11)}};
}

InfoNode ReadInfo(const ExcelBinTable& table, int32_t row)
{
    const MissionDef def = MissionDef::Read(table, row);
    return {def.Id, def.NameId, def.Exp, def.Money, true, def.Groups, def.Counts};
}

InfoNode ReadCircleInfo(const ExcelBinTable& table, int32_t row)
{
    return {table.GetInt(row, 0, -1), table.GetInt(row, 3, -1), table.GetInt(row, 6, 0), table.GetInt(row, 7, 0)};
}

void Read(Tables& into)
{
    const auto eachRow = [&](const char* name, auto take) {
        const auto file = Formats::IO::InAnyCase(into.Root, Base::Format("erdata/Data/{0}", name));
        // A folder without this table isn't an error: the tables that are there still load.
        if (!std::filesystem::exists(file))
            return;
        const ExcelBinTable table = ExcelBinTable::Load(file);
        for (int32_t row = 0; row < table.RowCount(); row++)
            take(table, row);
    };
    // emplace keeps the first node of an id, so a mission holds over a circle task with the same
    // id, as missions are read first.
    const auto add = [&](const InfoNode& node) { into.Info.emplace(node.TaskId, node); };
    eachRow("taskcue_table.bin", [&](const ExcelBinTable& table, int32_t row) { into.Rows.push_back(ReadCue(table, row)); });
    eachRow(MissionTable::FileName, [&](const ExcelBinTable& table, int32_t row) { add(ReadInfo(table, row)); });
    for (const char* name : CircleTaskTable::FileNames)
        eachRow(name, [&](const ExcelBinTable& table, int32_t row) { add(ReadCircleInfo(table, row)); });
    if (const auto* library = Game::ZelkSceneMaps::Library(into.Root))
        for (const auto& scene : library->Scenes())
            into.SceneNames.emplace(int32_t(scene.Id), scene.NameTextId);
}

Engine::Ref<Game::ZelkCombat> Combat()
{
    return ZelkQuests::Instance && ZelkQuests::Instance->client ? ZelkQuests::Instance->client->combat : nullptr;
}

const Tables& Current()
{
    if (tables && tables->Root == ZelkQuestCue::Root())
        return *tables;
    // Stored before reading, so a failure leaves what was read so far and isn't tried again on
    // every call, which would repeat the warning each time.
    tables = Tables{ZelkQuestCue::Root()};
    try {
        Read(*tables);
    } catch (const std::exception& error) {
        Base::Log::Warning("[GOREV.IPUCU] tablolar: {0}", error.what());
    }
    return *tables;
}

}

std::string ZelkQuestCue::Root() { return Game::ZelkClientData::Folder(); }

bool ZelkQuestCue::TablesLoaded() { return !Rows().empty() && !Current().Info.empty(); }
const std::vector<CueRow>& ZelkQuestCue::Rows() { return Current().Rows; }

const InfoNode* ZelkQuestCue::Info(int32_t id)
{
    const auto& info = Current().Info;
    const auto node = info.find(id);
    return node == info.end() ? nullptr : &node->second;
}

const CueRow* ZelkQuestCue::FirstRow(int32_t id)
{
    const auto& rows = Rows();
    const auto row = std::find_if(rows.begin(), rows.end(), [id](const CueRow& each) { return each.TaskId == id; });
    return row == rows.end() ? nullptr : &*row;
}

void ZelkQuestCue::SetTablesForTest(std::optional<std::vector<CueRow>> rows, std::optional<std::vector<InfoNode>> info)
{
    tables.reset();
    if (!rows && !info)
        return;
    // Carries the present folder, so Current takes these as valid and doesn't read the files over
    // them; with neither argument the next call reads from disk.
    tables = Tables{Root(), rows.value_or(std::vector<CueRow>())};
    for (const InfoNode& node : info.value_or(std::vector<InfoNode>()))
        tables->Info.emplace(node.TaskId, node);
}

bool ZelkQuestCue::IsGoingStep(uint8_t flow, uint8_t done, int32_t n)
{
    // Open and not done is the test: flow 7 with done 3 leaves only bit 2, so n = 2 is going and n
    // = 1 isn't. An n below 0 is answered by bit 7 of done.
    return n < 0 ? done >> 7 : n < ZelkQuest::MaxSteps && ((flow & ~done) >> n & 1);
}

int32_t ZelkQuestCue::ShowLevel(const CueRow& row, const Lookup& stateOf, int32_t level, const Lookup& itemStacks)
{
    if (const int32_t state = stateOf(row.TaskId); state == StateOver || state == StateIsGoing || state == StateComplete)
        return state;
    // Each demand is skipped when unset. With NeedLevel 30, level 29 fails and 30 passes;
    // NeedDoing wants exactly StateIsGoing, so a quest whose last step is under way, which States
    // gives as StateComplete, no longer fulfils it.
    if ((row.NeedLevel != NoLevel && level < row.NeedLevel) || (row.NeedDoing != -1 && stateOf(row.NeedDoing) != StateIsGoing)
        || (row.NeedComplete != -1 && stateOf(row.NeedComplete) != StateOver))
        return StateInvalid;
    for (const int32_t item : row.NeedItems)
        if (item != -1 && itemStacks(item) < 1)
            return StateInvalid;
    // Ids 4000 to 4999 get a state of their own, which Count leaves out.
    return row.TaskId >= FirstRepeatable && row.TaskId <= LastRepeatable ? StateLoopCanAccept : StateCanAccept;
}

int32_t ZelkQuestCue::Count(const std::vector<CueRow>& rows, const Lookup& stateOf, int32_t level, const Lookup& itemStacks,
                            const std::function<bool(int32_t)>& infoHas, const SceneNames& sceneName, ByScene* byScene)
{
    if (byScene)
        byScene->Clear();
    int32_t count = 0;
    for (const CueRow& row : rows) {
        if (ShowLevel(row, stateOf, level, itemStacks) != StateCanAccept || !infoHas(row.TaskId))
            continue;
        // A row whose scene has no name is left out of the number too, so the total agrees with
        // the lists in byScene.
        if (const auto name = sceneName(row.Scene)) {
            count++;
            if (byScene)
                (*byScene)[*name].push_back(row.TaskId);
        }
    }
    return count;
}

ZelkQuestCue::ZelkQuestCue(Systems::ZelkLink& link) : ZelkModule(link)
{
    // The sources are functions that look the instances up at each call, so the module can be
    // built before they exist and gets 0 or empty lists meanwhile.
    Level = [] { return Combat() ? Combat()->Level : 0; };
    Active = [] { return ZelkQuests::Instance ? ZelkQuests::Instance->Active() : std::vector<ZelkQuests::Quest>(); };
    Finished = [] { return ZelkQuests::Instance ? ZelkQuests::Instance->Finished() : std::vector<ZelkQuests::Quest>(); };
    ItemStacks = [](int32_t item) {
        // Counts stacks, not pieces: 20 in one slot add 1, which is enough for ShowLevel's test
        // for at least one.
        int32_t stacks = 0;
        if (const auto& bag = Items::ZelkInventory::Instance)
            for (const int32_t panel : ItemPanels)
                for (const auto& each : bag->InPanel(panel))
                    stacks += each->ExcelId == item;
        return stacks;
    };
    SceneName = [](int32_t scene) {
        const auto& names = Current().SceneNames;
        const auto name = names.find(scene);
        return name == names.end() ? std::nullopt : std::optional(name->second);
    };
    InfoHas = [](int32_t id) { return Info(id) != nullptr; };
}

std::unordered_map<int32_t, int32_t> ZelkQuestCue::States() const
{
    std::unordered_map<int32_t, int32_t> states;
    // A quest on its last step counts as StateComplete: with 3 steps, that is step 2 open and not
    // done.
    for (const auto& quest : Active())
        if (!quest->Complete)
            states[quest->Id] = IsGoingStep(quest->Flow, quest->Done, quest->StepCount() - 1) ? StateComplete : StateIsGoing;
    // Runs last, so an id in both lists ends up as StateOver.
    for (const auto& quest : Finished())
        states[quest->Id] = StateOver;
    return states;
}

int32_t ZelkQuestCue::Refresh()
{
    const auto states = States();
    const auto stateOf = [&states](int32_t id) {
        const auto state = states.find(id);
        return state == states.end() ? StateInvalid : state->second;
    };
    ActiveCount = Count(Rows(), stateOf, Level(), ItemStacks, InfoHas, SceneName, &ActiveByScene);
    Refreshes++;
    Refreshed.Raise(ActiveCount);
    return ActiveCount;
}

void ZelkQuestCue::Tick(double)
{
    Bind();
    const bool hasMoved = Link.InWorld && Link.Scene != _lastScene;
    if (hasMoved)
        _lastScene = Link.Scene;
    // The flag is taken first, so a move on the same tick clears it too; the other way round the
    // short circuit would leave it for a second recount.
    if (std::exchange(_isStale, false) || hasMoved)
        Refresh();
}

void ZelkQuestCue::Bind()
{
    const auto quests = ZelkQuests::Instance;
    const auto combat = Combat();
    // Bind runs on every tick, so it ends here unless one of the three objects was replaced.
    if (quests == _quests && Items::ZelkInventory::Instance == _inventory && combat == _combat)
        return;
    _quests = quests;
    _inventory = Items::ZelkInventory::Instance;
    _combat = combat;
    // Emptied before subscribing, so that _heard holds just the subscriptions to the present
    // objects.
    _heard.clear();
    const auto hear = [this](auto&... events) {    // one message is many of these
        (_heard.push_back(events.Subscribe([this](auto&&...) { _isStale = true; })), ...);
    };
    if (_quests)
        hear(_quests->ListChanged, _quests->Accepted, _quests->Completed, _quests->StepChanged, _quests->Removed);
    if (_inventory)
        hear(_inventory->ItemAdded, _inventory->ItemRemoved, _inventory->ItemChanged);
    if (_combat)
        hear(_combat->LeveledUp);
}

void ZelkQuestCue::OnLeftWorld()
{
    ActiveCount = 0;
    // Forgotten so that entering the same scene again counts as a move and brings a recount.
    _lastScene = -1;
    ActiveByScene.Clear();
}

}
