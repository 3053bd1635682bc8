/*
 * Keeps the player's achievement states from server messages and joins them with rows read from
 * two client tables. Feed parses the records, checks each against its row before storing it, and
 * passes newly completed ones to Fulfil, which queues a hint and raises an event. The window's
 * methods then sort, count and describe rows by that state. The tables are shared by all
 * instances, whereas the states belong to one link, whose module For finds or makes.
 */
#include "Features/Character/ZelkAchievements.h"

#include "Base/Log.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "GameData/Tables/KeyedTable.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

#include <filesystem>

namespace Zelk::Achievements {

using namespace Protocol::Game;
using Base::Format;
using GameData::Tables::ExcelBinTable;

namespace {

// 4 for the id, 4 for the state, 5 times 4 for the progress and 8 for the time make 36. Parse and
// Build must change together with it.
constexpr size_t RecordSize = 36;
constexpr uint32_t StateOpen = 1, StateDone = 2;
// Feed stops at a row whose type lies outside 0 to 5.
constexpr int32_t LastType = 5;

struct Tables {
    GameData::Tables::KeyedRows<AchievementRow, &AchievementRow::Id, GameData::Tables::Repeated::Stays> Rows;
    ZelkAchievements::RatingRows Rating;
};

// Tables set by hand win over the ones read from files for as long as they are present.
std::optional<Tables> givenTables;
// Filled and emptied by the constructor and destructor, so For can look up a module by its link
// without owning it.
std::vector<ZelkAchievements*> modules;

// TablesDir, when set, replaces the search in the client data. If that search finds nothing, the
// plain path under the client folder is still tried.
ExcelBinTable Open(const char* file)
{
    if (!ZelkAchievements::TablesDir.empty())
        return ExcelBinTable::Load(Format("{0}/{1}", ZelkAchievements::TablesDir, file));
    const std::string relative = Format("erdata/Data/{0}", file);
    return ExcelBinTable::Load(Game::ZelkClientData::Find(relative).value_or(Game::ZelkClientData::Folder() + "/" + relative));
}

// A failure doesn't reach the caller: it leaves empty tables, a warning and TableError. Lookups
// then find no row.
Tables ReadTables()
{
    try {
        const ExcelBinTable achievements = Open(ZelkAchievements::FileName), ratings = Open(ZelkAchievements::RatingFileName);
        std::vector<AchievementRow> rows;
        for (int32_t row = 0; row < achievements.RowCount(); row++)
            rows.push_back(AchievementRow::Read(achievements, row));
        Tables read{decltype(Tables::Rows)(std::move(rows)), {}};
        // The least points and the text sit in the last two columns: with 3 columns, 1 and 2 are
        // read. The bounds keep the index from going below 0.
        const int32_t last = std::max(ratings.ColumnCount() - 1, 0);
        for (int32_t row = 0; row < ratings.RowCount(); row++)
            read.Rating.emplace_back(ratings.GetInt(row, std::max(last - 1, 0), -1), ratings.GetInt(row, last, -1));
        ZelkAchievements::TableError.reset();
        return read;
    } catch (const std::exception& error) {
        ZelkAchievements::TableError = Format("Achievement.bin okunamadı: {0}", error.what());
        Base::Log::Warning("[ZELK-SYS] {0}", *ZelkAchievements::TableError);
        return {};
    }
}

Game::ZelkClientData::Cached<Tables> readTables(ReadTables);

const Tables& Current() { return givenTables ? *givenTables : *readTables; }

}

AchievementRow AchievementRow::Read(const ExcelBinTable& table, int32_t row)
{
    // Id and points fall back to 0, the other cells to -1, which stands for no text, no condition
    // or no target.
    const auto cell = [&](int32_t column, int32_t otherwise = -1) { return table.GetInt(row, column, otherwise); };
    // Filled by position, so the order of the members in AchievementRow must match these columns;
    // the row's index becomes Order.
    return {cell(0, 0),  cell(1), cell(2), cell(3), cell(4), cell(5), {cell(6), cell(7), cell(8), cell(9), cell(10)},
            cell(11, 0), row};
}

ZelkAchievements::ZelkAchievements(Systems::ZelkLink& link) : ZelkModule(link) { modules.push_back(this); }
ZelkAchievements::~ZelkAchievements() { std::erase(modules, this); }

ZelkAchievements* ZelkAchievements::For(Systems::ZelkLink* link)
{
    if (!link)
        return nullptr;
    // Compares addresses, so two links have two modules even if their contents are alike.
    const auto known = std::ranges::find(modules, link, [](const ZelkAchievements* each) { return &each->Link; });
    if (known != modules.end())
        return *known;
    // The constructor enters the module in the list, so the next call finds it. The handler below
    // does nothing but hold the shared pointer; without that capture the module would end with
    // this function and the returned pointer would dangle.
    const auto made = std::make_shared<ZelkAchievements>(*link);
    link->Keep(link->LeftWorld.Subscribe([made] {}));    // so the link owns it
    return made.get();
}

ZelkAchievements* ZelkAchievements::Main()
{
    Systems::ZelkSystemSet* const set = Systems::ZelkSystems::Modules();
    return set ? For(&set->Link) : nullptr;
}

// ---- the tables

const std::vector<AchievementRow>& ZelkAchievements::Rows() { return Current().Rows.Rows; }
const ZelkAchievements::RatingRows& ZelkAchievements::Rating() { return Current().Rating; }
const AchievementRow* ZelkAchievements::Row(int32_t id) { return Current().Rows.Find(id); }

void ZelkAchievements::SetTables(std::optional<std::vector<AchievementRow>> rows, RatingRows rating)
{
    TableError.reset();
    // Also forgotten when rows are given, so a later return to the files reads them afresh.
    readTables.Forget();
    givenTables.reset();
    if (rows)
        givenTables = {decltype(Tables::Rows)(std::move(*rows)), std::move(rating)};
}

// A row covers the points from its own up to just below the next row's, so the rows need to rise.
// With 0, 100 and 500, 120 takes the second text and 500 or more the third; -5 matches none.
int32_t ZelkAchievements::RatingText(int32_t points)
{
    const RatingRows& rating = Rating();
    for (size_t i = 0; i < rating.size(); i++)
        if (points >= rating[i].first && (i + 1 == rating.size() || points < rating[i + 1].first))
            return rating[i].second;
    return -1;
}

// ---- the wire

std::vector<AchievementState> ZelkAchievements::Parse(std::string_view data)
{
    if (data.size() < sizeof(int32_t))
        return {};
    ArchiveReader r(data);
    // The stated count is held to what the data can contain: 76 bytes have room for (76 - 4) / 36
    // = 2 records, even if 5 are claimed. A cut-off last record is ignored.
    const int64_t count = std::min<int64_t>(r.I32(), int64_t((data.size() - sizeof(int32_t)) / RecordSize));
    // Braces evaluate their parts from left to right, so the reads follow the wire order. Turning
    // this into a call with parentheses would lose that guarantee.
    return FeatureWire::ReadList(r, count, [](ArchiveReader& from) {
        return AchievementState{from.I32(),
                                from.U32() == StateDone,
                                {from.I32(), from.I32(), from.I32(), from.I32(), from.I32()},
                                int64_t(from.U64())};
    });
}

std::string ZelkAchievements::Build(std::span<const AchievementState> records)
{
    std::string data = ArchiveExtensions::Pack(int32_t(records.size()));
    // Names are bound by position, so reordering the members of AchievementState would change what
    // is written.
    for (const auto& [id, done, counts, time] : records)
        data += ArchiveExtensions::Pack(id, done ? StateDone : StateOpen, counts[0], counts[1], counts[2], counts[3], counts[4],
                                        time);
    return data;
}

void ZelkAchievements::OnEvent(const Net::NetEvent& e)
{
    using namespace FmiCmd;
    if (const auto* sheet = Is(e, FMI_STOC_INIT_PLAYERDATA))
        return FeedInitData(sheet->Data);
    for (const uint16_t cmd : {FMI_STOC_ACHIEVEMENT_UPDATE, FMI_STOC_ACHIEVEMENT_FULFILL, FMI_STOC_ACHIEVEMENT_GUIDE})
        if (const auto* m = Is(e, cmd))
            Feed(cmd, m->Para1, m->Data);
}

// An update replaces states quietly, while a fulfil message can complete achievements and carries
// the total in para1. Other commands are ignored.
void ZelkAchievements::Feed(uint16_t cmd, int32_t para1, std::string_view data)
{
    if (cmd == FmiCmd::FMI_STOC_ACHIEVEMENT_GUIDE) {
        Ev("13244 rehber");
        return GuideRequested.Raise();
    }
    const bool fulfils = cmd == FmiCmd::FMI_STOC_ACHIEVEMENT_FULFILL;
    if (!fulfils && cmd != FmiCmd::FMI_STOC_ACHIEVEMENT_UPDATE)
        return;

    const std::vector<AchievementState> records = Parse(data);
    bool isWhole = true;
    Updates++;
    for (const AchievementState& record : records) {
        const AchievementRow* const row = Row(record.Id);
        // An unknown id or type ends the loop. Records before it stay stored, and the rest of the
        // message is skipped.
        if (!row || row->Type < 0 || row->Type > LastType) {
            Ev(Format("{0}: tabloda olmayan kimlik {1} → listenin kalanı işlenmedi (orijinal gibi)", cmd, record.Id), true);
            isWhole = false;
            break;
        }
        // This creates the entry if it is new, and Unlocked takes the mere presence of an entry as
        // open.
        AchievementState& state = _state[record.Id];
        state.Id = record.Id;
        // An open record keeps the time stored before; a done one brings its own.
        if (!fulfils)
            state = {record.Id, record.Done, record.Progress, record.Done ? record.Time : state.Time};
        else if (record.Done)
            Fulfil(*row, record);
    }

    if (!fulfils)
        ListReceived = true;
    else if (isWhole && para1 != None && para1 >= 0)    // the total counts what was left out, too
        ServerPoints = para1;
    Ev(Format("{0} {1} kayıt (puan {2})", cmd, records.size(), Points()));
    Changed.Raise();
}

// Stores the record and lifts every counted target to its full value: with a target of 10 and a
// reported 7, the progress becomes 10.
void ZelkAchievements::Fulfil(const AchievementRow& row, const AchievementState& record)
{
    AchievementState& state = _state[row.Id];
    const bool wasDone = std::exchange(state, record).Done;
    for (size_t i = 0; i < row.Target.size(); i++)
        if (row.Target[i] > 0)
            state.Progress[i] = row.Target[i];
    // A repeated message still refreshes the state above but gives no second hint or event.
    if (wasDone)
        return;
    if (!std::ranges::count(PendingHint, row.Id))
        PendingHint.push_back(row.Id);
    Fulfilled.Raise(row.Id);
}

// Takes just the point total from the player sheet. If reading fails, the former total stays and
// Changed isn't raised.
void ZelkAchievements::FeedInitData(std::string_view data)
{
    try {
        ArchiveReader r(data);
        PlayerDataInitData sheet;
        sheet.Read(r);
        ServerPoints = int32_t(sheet.AchievementNum);
    } catch (const std::exception& error) {
        return Ev(Format("InitData okunamadı: {0}", error.what()), true);
    }
    Ev(Format("InitData başarım puanı {0}", ServerPoints));
    Changed.Raise();
}

void ZelkAchievements::OnLeftWorld()
{
    _state.clear();
    PendingHint.clear();
    ListReceived = false;
    // Back to -1, so Points adds up the done rows until a server total comes again.
    ServerPoints = -1;
    Changed.Raise();
}

// ---- for the window

const AchievementState* ZelkAchievements::State(int32_t id) const
{
    const auto state = _state.find(id);
    return state == _state.end() ? nullptr : &state->second;
}

int32_t ZelkAchievements::Points() const
{
    // The server's total wins, 0 included. The sum below depends on the states received so far.
    if (ServerPoints >= 0)
        return ServerPoints;
    int64_t sum = 0;
    for (const AchievementRow& row : Rows())
        sum += Done(row.Id) ? row.Point : 0;
    return int32_t(sum);
}

std::vector<const AchievementRow*> ZelkAchievements::OfType(int32_t type) const
{
    enum Group { IsDone, IsOpen, IsLocked };
    using Rank = std::tuple<Group, int64_t, int32_t, const AchievementRow*>;
    std::vector<Rank> ranks;
    for (const AchievementRow& row : Rows())
        if (row.Type == type)
            ranks.push_back(Done(row.Id) ? Rank{IsDone, ~State(row.Id)->Time, row.Order, &row}
                                         : Rank{Unlocked(row) ? IsOpen : IsLocked, 0, row.Order, &row});
    std::ranges::sort(ranks);

    std::vector<const AchievementRow*> rows;
    for (const Rank& rank : ranks)
        rows.push_back(std::get<const AchievementRow*>(rank));
    return rows;
}

std::pair<int32_t, int32_t> ZelkAchievements::Count(int32_t type) const
{
    int32_t done = 0, all = 0;
    for (const AchievementRow& row : Rows())
        if (row.Type == type) {
            all++;
            done += Done(row.Id);
        }
    return {done, all};
}

std::vector<const AchievementRow*> ZelkAchievements::Recent(size_t n) const
{
    constexpr size_t ofEachType = 2;
    std::vector<const AchievementRow*> recent;
    for (const int32_t type : OverviewTypes) {
        const auto rows = OfType(type);
        // OfType puts done rows first, so the first one that isn't done ends the loop.
        for (size_t i = 0; i < std::min(rows.size(), ofEachType) && Done(rows[i]->Id); i++)
            recent.push_back(rows[i]);
    }
    // A stable sort leaves equal times in the order of OverviewTypes. With two from each of six
    // types, no more than 12 rows reach this point, whatever n is.
    std::ranges::stable_sort(recent, std::greater(), [this](const AchievementRow* row) { return State(row->Id)->Time; });
    recent.resize(std::min(recent.size(), n));
    return recent;
}

std::string ZelkAchievements::Description(const AchievementRow& row) const
{
    std::string text = row.DescId < 0 ? "" : UI::ZelkNoticeOut::T(uint32_t(row.DescId));
    const AchievementState* const state = State(row.Id);
    for (size_t i = 0; i < row.Target.size(); i++) {
        if (row.Target[i] == -1)
            continue;
        const std::string place = Format("&00{0}", i + 1);
        // Without a state the count shows as 0; a done achievement shows its full target, whatever
        // progress was stored.
        const std::string value = std::to_string(!state ? 0 : state->Done ? row.Target[i] : state->Progress[i]);
        text = Base::Replace(Base::Replace(text, place + "/", value), place, value);
    }
    return text;
}

}
