/*
 * Holds the rules for pet counts, control and star matching, and the encoding of the pet messages.
 * HousecarlRules computes on plain values and knows nothing of packets; HousecarlMessages wraps
 * results, mostly through Return, which puts operation, success and error into the three
 * parameters. MatchTable and ParseMatchRows are the two halves of one format and have to change
 * together. CompLevel and MatchTable both stop after MaxSpirits spirits, so the computed level
 * rests on entries that are also sent.
 */
#include "Protocol/Game/Items/HousecarlMessages.h"

#include "Base/Bytes.h"
#include "Protocol/Game/Core/IntList.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

bool HousecarlOp::IsDead(uint16_t op)
{
    constexpr uint16_t others[] = {SetName,      SetNameEx,          Active,     GetHpMp,
                                   GetExp,       LockPlayer,         GetHcSkill, ChangeStarLevel,
                                   CimeliaTrain, CimeliaCancelTrain, SceneTask};
    // The comparison covers the first eight operations, Call 0 to Capture 7; an operation inserted
    // before Capture would join them. Look and Compose, 8 and 9, are in neither group.
    return op <= Capture || std::ranges::count(others, op) > 0;
}

namespace HousecarlRules {

static int32_t SpiritValue(std::span<const std::pair<int32_t, int32_t>> spirits, int32_t excelId)
{
    // With duplicate ids the first one wins. An unknown id gives 0, which callers cannot tell from
    // a stored 0.
    const auto found = std::ranges::find(spirits, excelId, &std::pair<int32_t, int32_t>::first);
    return found == spirits.end() ? 0 : found->second;
}

// Raises one count in nums within the limits of its type and the level. The caller has to look at
// both results: an unknown type returns true with send false, and a refusal returns false with
// send true.
bool Add(std::string& nums, int32_t type, int32_t add, int32_t level, int32_t equipFirstLv, int32_t equipSecondLv, bool& send)
{
    constexpr int32_t toteMax = 20, grown = 24, senior = 45;
    // Rows are indexed by type, so they must keep the order of PetNumType. Below MinLevel the
    // addition is refused; below FullFrom the count is held to MostBefore, from there on to Most.
    // INT32_MIN switches a level test off, which leaves MostBefore without effect.
    const struct {
        int32_t Most, MinLevel, FullFrom, MostBefore;
    } rules[PetNumType::Count] = {
        {toteMax, INT32_MIN, INT32_MIN, 0}, {TrainMax, grown, senior, 3}, {EquipMax, equipFirstLv, equipSecondLv, 1},
        {CallMax, INT32_MIN, INT32_MIN, 0}, {HatchMax, grown, senior, 4}, {BossHatchMax, INT32_MIN, INT32_MIN, 0}};
    send = type >= 0 && type < PetNumType::Count;
    if (!send)
        return true;
    const auto& rule = rules[type];
    // Only the low byte of add counts: -1 becomes 255 and is refused.
    if (uint8_t(add) > rule.Most || level < rule.MinLevel)
        return false;
    char& number = nums.at(size_t(type));
    // The limit applies to the sum, not just to the addition. Train at 2 plus 5 gives 7, which
    // becomes 3 at level 30 and stays 7 at level 45. Adding 0 can therefore lower a count that is
    // above its limit.
    number = char(std::min<int32_t>(uint8_t(number + uint8_t(add)), level < rule.FullFrom ? rule.MostBefore : rule.Most));
    return true;
}

bool CanControl(int32_t level, int32_t excelId, int32_t advancedLv, int32_t primaryLv)
{
    // Each range spans 3000 ids: 495000 to 497999 need advancedLv, 490000 to 492999 need
    // primaryLv. Ids outside both are refused at every level.
    const auto from = [excelId](int32_t first) { return excelId >= first && excelId < first + 3000; };
    return (from(495000) && level >= advancedLv) || (from(490000) && level >= primaryLv);
}

std::array<int32_t, 6> MatchingInfo(int32_t excelId, int32_t mainStar, const HousecarlSpirits& spirits)
{
    return {mainStar, 0, 0, mainStar == 0 ? SpiritValue(spirits, excelId) : 0, 0, 0};
}

// Finds the composite level for starLv and fills the four outputs from the first row whose
// FromStar is not below it. With rows for 1, 3 and 5, a starLv of 2 takes the row for 3, so the
// rows have to be in ascending order.
int32_t CompLevel(const std::vector<HousecarlMatchRow>& rows, const HousecarlSpirits& spirits, int32_t excelId, int32_t starLv,
                  int32_t& assStarLv, int32_t& compNum, int32_t& masterLv, int32_t& useExp)
{
    enum { FromStar, HelperStar, Number, Level, Master, Exp };
    assStarLv = compNum = masterLv = useExp = 0;
    int32_t level = starLv == 0 ? SpiritValue(std::span(spirits).first(std::min(spirits.size(), MaxSpirits)), excelId) : 0;
    if (const auto row = std::ranges::find_if(rows, [starLv](const auto& each) { return each[FromStar] >= starLv; });
        row != rows.end()) {
        std::tie(assStarLv, compNum, masterLv, useExp) =
            std::tie((*row)[HelperStar], (*row)[Number], (*row)[Master], (*row)[Exp]);
        // A spirit value, looked up only at star level 0, takes precedence over the level of the
        // row; the other outputs still come from the row.
        level = level != 0 ? level : (*row)[Level];
    }
    if (level != 0)
        return level;
    // Fallback when neither spirit nor row gave a level: the last row supplies level and number,
    // or 100 serves as both. The remaining outputs keep what the matched row set, or 0.
    if (rows.empty() || rows.back()[Level] == 0)
        return compNum = 100;
    compNum = rows.back()[Number];
    return rows.back()[Level];
}

}

namespace HousecarlMessages {

constexpr size_t Packable = 5;    // the first values of a row go as one byte where they fit

HPackMessage AddOperate(HPackChainWriter& w, uint16_t op, uint16_t p2, uint16_t p3, std::string_view data)
{
    return w.Add(FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR, op, p2, p3, data);
}

std::optional<Operate> ParseOperate(const HPackMessage& m)
{
    return m.Cmd == FMI_CTOS_ER_HOUSECARL_BASE_OPERATOR ? std::optional(Operate{m.Para1, m.Para2, m.Para3, m.Data})
                                                        : std::nullopt;
}

std::optional<uint32_t> U32At(std::string_view d, int32_t i)
{
    // A negative index turns into a huge size_t and fails the test. The division drops an
    // incomplete last word: 7 bytes hold only index 0.
    return size_t(i) < d.size() / 4 ? std::optional(Base::Load<uint32_t>(d, size_t(i) * 4)) : std::nullopt;
}

std::string Ints(const std::vector<int32_t>& v) { return IntList::Write(v); }

SPackMessage Return(uint16_t op, bool ok, uint16_t error, std::string data)
{
    return {FMI_STOC_HOUSECARL_BASE_OPERATOR_RETURN, op, ok, error, std::move(data)};
}
SPackMessage CurId(int32_t activeNumbMax, int32_t activeErid)
{
    return Return(HousecarlOp::GetCurId, true, 0, Pack(activeNumbMax, activeErid));
}
SPackMessage IsEquip(int32_t equipNumb, int32_t callNumb, bool display)
{
    return Return(HousecarlOp::IsEquipHc, true, 0, Ints({equipNumb, callNumb, display}));
}
SPackMessage MatchingInfo(const std::array<int32_t, 6>& six)
{
    return Return(HousecarlOp::GetMatchingInfo, true, 0, IntList::Write(six));
}
SPackMessage PetNum(int32_t type, uint8_t value) { return {FMI_STOC_CALL_HOUSECARL_NUM, uint16_t(type), value, N}; }

// Without hire data a default record is written, so the erid still comes after a complete record.
// Version 255 passes the version test in ItemHireInfo::Fields, which makes PraisePoint part of
// every such answer.
SPackMessage Look(uint32_t erid, const ItemHireInfo* hire)
{
    ArchiveWriter w;
    (hire ? *hire : ItemHireInfo()).Write(w, 255);
    w.U32(erid);
    return Return(HousecarlOp::Look, true, 0, std::move(w).ToArray());
}

SPackMessage PetNums(std::string_view nums)
{
    if (nums.size() != PetNumType::Count)
        throw Base::ArgumentError("6 bayt olmalı");
    return {FMI_STOC_CALL_HOUSECARL_NUM, N, N, N, std::string(nums)};
}

SPackMessage MatchTable(const std::vector<HousecarlMatchRow>& rows, const HousecarlSpirits& spirits)
{
    // The first byte tells the width of the row count: 1 for a single byte, 0 for an int32. So 300
    // rows start with 0 and a four-byte 300.
    std::string data = rows.size() <= UINT8_MAX ? Pack(uint8_t(1), uint8_t(rows.size())) : Pack(uint8_t(0), int32_t(rows.size()));
    for (const HousecarlMatchRow& row : rows) {
        uint8_t mask = 0;
        std::string values;
        for (size_t i = 0; i < row.size(); i++) {
            // The cast turns negative values into large ones, so they take four bytes. For the row
            // 1, 2, 300, 4, 5, 6, 7, 8 bits 0, 1, 3 and 4 are set: the mask is 27 and the row
            // takes 21 bytes with it.
            const bool small = i < Packable && uint32_t(row[i]) <= UINT8_MAX;
            mask = uint8_t(mask | small << i);
            values += small ? Pack(uint8_t(row[i])) : Pack(row[i]);
        }
        data += Pack(mask) + values;
    }
    const size_t count = std::min(spirits.size(), HousecarlRules::MaxSpirits);
    data += char(count);
    // Only the low byte of a value is sent, so values have to lie between 0 and 255 to survive the
    // trip.
    for (const auto& [id, value] : std::span(spirits).first(count))
        data += Pack(id, uint8_t(value));
    return {FMI_STOC_HOUSECARL_MATCHING_DATA, N, N, N, data};
}

std::pair<std::vector<HousecarlMatchRow>, HousecarlSpirits> ParseMatchRows(std::string_view d)
{
    ArchiveReader r(d);
    // The condition reads the width byte first, and then just one of the two branches reads the
    // count.
    auto rows = FeatureWire::ReadList(r, r.U8() ? r.U8() : r.I32(), [](ArchiveReader& from) {
        HousecarlMatchRow row;
        const uint8_t mask = from.U8();
        for (size_t i = 0; i < row.size(); i++)
            row[i] = i < Packable && mask >> i & 1 ? from.U8() : from.I32();
        return row;
    });
    return {std::move(rows),
            FeatureWire::ReadList(r, r.U8(), [](ArchiveReader& from) { return std::pair{from.I32(), int32_t(from.U8())}; })};
}

std::pair<int32_t, HousecarlSpirits> ParseMatchTable(std::string_view d)
{
    // Rows differ in length, so they must be decoded in full to reach the spirits behind them,
    // even though only their number is kept.
    auto [rows, spirits] = ParseMatchRows(d);
    return {int32_t(rows.size()), std::move(spirits)};
}

}

}
