/*
 * Checks which table column the typed rows take their fields from, and what they hold when a cell
 * is missing. A generated table has two rows: in the first, a cell holds the number of its own
 * column, and the second has no cells. An entry of Cases pairs a reader with the texts expected
 * for both rows, so a number read from a wrong column shows as a wrong number and a changed
 * default shows in the second text. Readers go through Show, which uses the row's own ToString, or
 * list their members through Members and Flat. The test at the end builds one table per entry and
 * compares both texts.
 */
#include "GameData/Items/ItemDef.h"
#include "GameData/Items/ItemEffects.h"
#include "GameData/Items/MallTable.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "GameData/Items/RideTable.h"
#include "GameData/Items/ShopTable.h"
#include "GameData/Tables/ActivityTable.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "GameData/Tables/ExchangeTable.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "GameData/Tables/NpcTable.h"
#include "GameData/Tables/PlayerAttribTable.h"
#include "GameData/Tables/PromotionGiftTable.h"
#include "GameData/Tables/QuestionTable.h"
#include "GameData/Tables/ReputeMedalTable.h"
#include "GameData/Tables/RoleSkillTable.h"
#include "GameData/Tables/SkillFigureTable.h"
#include "GameData/Tables/SkillRelateEffectTable.h"
#include "GameData/Tables/StateListTable.h"
#include "GameData/Tables/SubEffectTable.h"
#include "GameData/Tables/TitleTable.h"
#include "GameData/Tables/VipPetTables.h"
#include "GameData/Tables/XingHunUpdateTable.h"
#include "GameData/Tables/XingPanDataTable.h"

#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

#include <set>

using namespace Zelk;
using namespace GameData::Tables;
using namespace GameData::Items;
using TestData::RuleTable;

// Every typed row is read from a table whose cells hold the numbers of their columns, and from a row without cells.
namespace {

// Must stay above the highest column a reader uses, or that field would find no cell and show its
// default. The highest column in the expected texts is 103, the LawmanType of NpcRow.
constexpr int32_t Columns = 110;

// Columns named in neither set get whole numbers. The cells are written to bytes and parsed again,
// so the readers work on a table that went through ExcelBinTable::Parse.
ExcelBinTable NumberedColumns(const std::set<int32_t>& reals, const std::set<int32_t>& texts)
{
    RuleTable::Row numbered;
    for (int32_t column = 0; column < Columns; column++) {
        // The sets decide how a cell is stored, not which number it shows: 13.0 prints as 13, so
        // EnterX of FubenSceneRow still names column 13. A column in both sets would become a
        // real.
        if (reals.contains(column))
            numbered[column] = float(column);
        else if (texts.contains(column))
            numbered[column] = Base::Format("text{0}", column);
        else
            numbered[column] = column;
    }
    // The order matters, because the test compares row 0 with Case::Numbered and row 1 with
    // Case::Empty.
    return ExcelBinTable::Parse(RuleTable(std::vector<RuleTable::Row>{numbered, {}}).Bytes());
}

// A Flat ends its text with one space. The range version turns the last of these into the closing
// bracket and Members cuts it off, so an overload without the space would lose its bracket or its
// last character. The overloads for single values must stand above the range template: for int32_t
// or std::pair it can't find one that is declared later.
std::string Flat(float value) { return Base::ToText(value) + " "; }
std::string Flat(int32_t value) { return Base::ToText(value) + " "; }
// Printed as signed, so a missing unsigned id, 0xFFFFFFFF, shows as -1. Rows that go through Show
// print the same value as 4294967295.
std::string Flat(uint32_t value) { return Base::ToText(int32_t(value)) + " "; }
std::string Flat(bool value) { return value ? "yes " : "no "; }
std::string Flat(const ItemSubEffect& effect) { return effect.ToString() + " "; }
std::string Flat(const ComposeMaterial& material) { return Base::Format("{0}x{1} ", material.ExcelId, material.Count); }
std::string Flat(const std::pair<int32_t, int32_t>& pair) { return Base::Format("{0}/{1} ", pair.first, pair.second); }
// The values 1 and 2 grow from "(" to "(1 2 ", the last space becomes the bracket, and "(1 2)" is
// returned with a new space behind it, so that a list can stand between other members.
template <std::ranges::range Values>
std::string Flat(const Values& values)
{
    std::string text = "(";
    for (const auto& value : values)
        text += Flat(value);
    // Without values the last character is still the opening bracket and stays. The return then
    // adds the closing one, which gives "() ".
    text.back() = text.back() == ' ' ? ')' : text.back();
    return text + (text == "(" ? ") " : " ");
}

// Joins the members in the order of the arguments, which must be the order of the numbers in the
// expected texts.
template <typename... Values>
std::string Members(const Values&... values)
{
    // The fold needs at least one argument, as + has no result for an empty pack.
    std::string text = (Flat(values) + ...);
    text.pop_back();
    return text;
}

// With a row type filled in, this has the signature of Case::Read, so it can be put in the table
// by name. The type needs a static Read and a ToString.
template <typename Row>
std::string Show(const ExcelBinTable& table, int32_t row)
{
    return Row::Read(table, row).ToString();
}

struct Case {
    // A plain function pointer. The lambdas below convert to it only because they capture nothing.
    std::string (*Read)(const ExcelBinTable& table, int32_t row);
    std::set<int32_t> Reals, Texts;    // the columns that hold no whole numbers
    // The expected text of row 0, where a number names the column it came from.
    const char* Numbered;
    // The expected text of row 1, which shows the defaults of the fields.
    const char* Empty;
};

// DayMask = 9 says that ActivityRow reads DayMask from column 9. Some members have no column of
// their own: RowIndex is the position of the row, so it is 0 and then 1, and AllDay and Dated
// follow from the times and dates beside them. Defaults differ from field to field and belong to
// what is checked: a missing TeamMode is 1, a missing Scaling is 1, and a missing BaseC3 is 1.04.
// Where a field is unsigned, a default of -1 appears as 4294967295.
const Case Cases[] = {
    {Show<ActivityRow>, {}, {},
     "ActivityRow { Id = 0, NameTextId = 1, DescTextId = 2, DayMask = 9, StartTime = 10, EndTime = 11, TipId = 12, "
     "NpcTextId = 16, MaxDegree = 32, OpenStartDate = 33, OpenEndDate = 34, MinLevel = 36, MaxLevel = 37, Importance = 41, "
     "AllDay = False, Dated = True }",
     "ActivityRow { Id = -1, NameTextId = -1, DescTextId = -1, DayMask = -1, StartTime = -1, EndTime = -1, TipId = -1, "
     "NpcTextId = -1, MaxDegree = -1, OpenStartDate = -1, OpenEndDate = -1, MinLevel = -1, MaxLevel = -1, Importance = -1, "
     "AllDay = True, Dated = False }"},
    {Show<SpecialTipRow>, {}, {},
     "SpecialTipRow { Id = 0, TooltipTextId = 3, GotoScene = 17, GotoX = 18, GotoZ = 19 }",
     "SpecialTipRow { Id = -1, TooltipTextId = -1, GotoScene = -1, GotoX = -1, GotoZ = -1 }"},
    {Show<FubenSceneRow>, {13, 14, 15}, {},
     "FubenSceneRow { TableIndex = 0, SceneId = 1, Group = 2, NameTextId = 3, MinLevel = 6, MaxLevel = 11, TeamMode = 12, "
     "EnterX = 13, EnterZ = 14, EnterDir = 15, NeedItem = 16, NeedMission = 17, DailyCount = 18, ShareGroup = 19, "
     "TransportType = 20, Money = 21, FubenLevel = 22, LiveSeconds = 23 }",
     "FubenSceneRow { TableIndex = -1, SceneId = -1, Group = -1, NameTextId = -1, MinLevel = -1, MaxLevel = -1, TeamMode = 1, "
     "EnterX = 0, EnterZ = 0, EnterDir = 0, NeedItem = -1, NeedMission = -1, DailyCount = -1, ShareGroup = -1, "
     "TransportType = -1, Money = -1, FubenLevel = -1, LiveSeconds = -1 }"},
    {Show<NpcRow>, {15, 33, 88, 91}, {1},
     "NpcRow { Id = 0, Key = text1, NameTextId = 2, ArtModelId = 8, Level = 9, MaxHp = 15, MaxMp = 91, WalkSpeedLevel = 33, "
     "RunSpeedLevel = 34, MoveMode = 48, TurnSpeed = 49, Scaling = 88, RadarIcon = 94, BossType = 100, LawmanType = 103, "
     "RowIndex = 0 }",
     "NpcRow { Id = 4294967295, Key = -1, NameTextId = 0, ArtModelId = 4294967295, Level = 0, MaxHp = 0, MaxMp = 0, "
     "WalkSpeedLevel = 0, RunSpeedLevel = 0, MoveMode = 0, TurnSpeed = -1, Scaling = 1, RadarIcon = 0, BossType = -1, "
     "LawmanType = 0, RowIndex = 1 }"},
    {Show<PlayerAttribRow>, {}, {0},
     "PlayerAttribRow { Id = 0, Key = text0, NameTextId = 1, ArtModelId = 9, RowIndex = 0 }",
     "PlayerAttribRow { Id = 0, Key = , NameTextId = 4294967295, ArtModelId = 0, RowIndex = 1 }"},
    {[](const ExcelBinTable& table, int32_t row) {
         // Groups and Counts alternate in the file: pair i stands in columns 7 + 2i and 8 + 2i, so
         // the last pair is 13 and 14. A missing group is -1, but a missing count is 0.
         const MissionDef d = MissionTable::ReadRow(table, row);
         return Members(d.Id, d.NameId, d.StoryId, d.CueId, d.Money, d.Exp, d.SelectItem, d.Groups, d.Counts, d.SceneType,
                        d.TaskType, d.DelItemStart, d.DelItemEnd, d.Repute);
     }, {}, {},
     "0 1 2 3 4 5 6 (7 9 11 13) (8 10 12 14) 15 16 17 18 19",
     "-1 -1 -1 -1 0 0 0 (-1 -1 -1 -1) (0 0 0 0) -1 -1 -1 -1 0"},
    {[](const ExcelBinTable& table, int32_t row) {
         // Two interleaved blocks: ChanceItems with Chances from column 9, then NpcTalk with
         // PlayerTalk from column 15. The chances are reals and fall back to 0, while the other
         // fields fall back to -1.
         const CircleTaskRow r = CircleTaskTable::ReadRow(table, row);
         return Members(r.Id, r.LevelMin, r.LevelMax, r.NameId, r.StoryId, r.CueId, r.Exp, r.Money, r.Ring10Item, r.ChanceItems,
                        r.Chances, r.NpcTalk, r.PlayerTalk, r.QuestItem, r.DelItem0, r.DelItem1);
     }, {10, 12, 14}, {},
     "0 1 2 3 4 5 6 7 8 (9 11 13) (10 12 14) (15 17 19) (16 18 20) 21 22 23",
     "-1 -1 -1 -1 -1 -1 -1 -1 -1 (-1 -1 -1) (0 0 0) (-1 -1 -1) (-1 -1 -1) -1 -1 -1"},
    {Show<StateRow>, {}, {3, 5, 7, 9, 11, 13},
     "StateRow { StateId = 0, IsAvail = True, Type = 2, BeUserEffect1 = text3, BeUserPlace1 = 4, BeUserEffect2 = text5, "
     "BeUserPlace2 = 6, DieEffect1 = text7, DiePlace1 = 8, DieEffect2 = text9, DiePlace2 = 10, UserEffect1 = text11, "
     "UserPlace1 = 12, UserEffect2 = text13, UserPlace2 = 14, IconId = 15, IconId2 = 16, TooltipId = 17, InceptYaw = 18, "
     "TooltipNameId = 19, RowIndex = 0 }",
     "StateRow { StateId = -1, IsAvail = True, Type = -1, BeUserEffect1 = -1, BeUserPlace1 = -1, BeUserEffect2 = -1, "
     "BeUserPlace2 = -1, DieEffect1 = -1, DiePlace1 = -1, DieEffect2 = -1, DiePlace2 = -1, UserEffect1 = -1, "
     "UserPlace1 = -1, UserEffect2 = -1, UserPlace2 = -1, IconId = -1, IconId2 = -1, TooltipId = -1, InceptYaw = 0, "
     "TooltipNameId = -1, RowIndex = 1 }"},
    {Show<SubEffectRow>, {4, 5, 7, 8, 9, 10, 11}, {},
     "SubEffectRow { Id = 0, CalcLayer = 1, FormulaType = 2, LevelMax = 3, Param1 = 4, Param2 = 5, Type = 6, BaseC1 = 7, "
     "BaseC2 = 8, BaseC3 = 9, MultiC1 = 10, MultiC2 = 11, TypeEx = 12, CalcType = 13, RowIndex = 0 }",
     "SubEffectRow { Id = -1, CalcLayer = 0, FormulaType = 0, LevelMax = -1, Param1 = 0, Param2 = 0, Type = 0, BaseC1 = 0.5, "
     "BaseC2 = 0.003, BaseC3 = 1.04, MultiC1 = 0.5, MultiC2 = 0.002, TypeEx = 0, CalcType = 1, RowIndex = 1 }"},
    {Show<SkillFigureRow>, {}, {},
     "SkillFigureRow { DataAttackId = 0, Default = 1, HorseUp = 2, HorseDown = 3, HorseShootFront = 4, HorseShootLeft = 5, "
     "HorseShootRight = 6 }",
     "SkillFigureRow { DataAttackId = 4294967295, Default = 4294967295, HorseUp = 4294967295, HorseDown = 4294967295, "
     "HorseShootFront = 4294967295, HorseShootLeft = 4294967295, HorseShootRight = 4294967295 }"},
    {Show<SkillRelateEffectRow>, {}, {},
     "SkillRelateEffectRow { EffectId = 0, SkillId = 1, SkillLevel = 2 }",
     "SkillRelateEffectRow { EffectId = -1, SkillId = -1, SkillLevel = -1 }"},
    {Show<RoleSkillRow>, {}, {},
     "RoleSkillRow { SkillId = 0, Role = 1, NeedLevel = 2, NeedSkillId = 3, NeedSkillLevel = 4, Page = 5, Line = 6, "
     "MaxLevel = 7 }",
     "RoleSkillRow { SkillId = 4294967295, Role = -1, NeedLevel = -1, NeedSkillId = 4294967295, NeedSkillLevel = 0, Page = 0, "
     "Line = 0, MaxLevel = 0 }"},
    {[](const ExcelBinTable& table, int32_t row) {
         // The reader is told which item file the table is, and this case covers the columns of
         // Medic only. Flags show as yes or no and carry no column number. Stackable runs the
         // other way round from its neighbours: a filled cell gives no and a missing one gives
         // yes.
         const ItemDef d = ItemDef::Read(table, row, ItemTableFile::Medic);
         // SubEffects pair i stands in columns 56 + 2i and 57 + 2i, and AdEffectGroups follows
         // from column 72. Without cells the first list is empty, but the second keeps its eight
         // entries as -1/0, so code that walks it meets entries without a group.
         return Members(d.Id, d.NameTextId, d.DescTextId, d.Level, d.NeedLevel, d.NeedStr, d.NeedWisdom, d.NeedCon, d.NeedDex,
                        d.NeedProfession, d.NeedSex, d.AttackParam, d.AttackRange, d.UseCooldown, d.SuitId, d.WearMax, d.ShapeId,
                        d.PlaceType, d.DealFlags, d.NoDecompose, d.CanForge, d.CanWearDie, d.Stackable, d.WearTimeLost,
                        d.EffectTime, d.Price, d.ContainNum, d.FoldNum, d.PickUse, d.TouchPick, d.NotRepair, d.SkillId,
                        d.SkillLevel, d.CanInDepot, d.MustDropWhenDead, d.SubEffects, d.AdEffectGroups, d.PreciousValue,
                        d.IsMatching, d.InstantImbibeRate);
     }, {30, 31}, {},
     "1 2 3 4 5 6 7 8 9 10 12 13 14 15 17 18 19 20 21 yes 24 yes no 29 30 31 32 33 yes yes yes 43 44 yes yes "
     "(56/57 58/59 60/61 62/63 64/65 66/67 68/69 70/71) (72/73 74/75 76/77 78/79 80/81 82/83 84/85 86/87) 88 96 98",
     "0 0 0 0 0 0 0 0 0 0 -1 -1 -1 -1 -1 1 -1 0 0 no 0 no yes 0 0 1 1 0 no no no -1 -1 no no "
     "() (-1/0 -1/0 -1/0 -1/0 -1/0 -1/0 -1/0 -1/0) 0 -1 0"},
    {[](const ExcelBinTable& table, int32_t row) {
         // Takes its values from the same columns as Id, CalcLayer, FormulaType, Param1, Param2
         // and Type of SubEffectRow above, with the same defaults. Column 3 is left out here.
         const SubEffectDef d = SubEffectDef::Read(table, row);
         return Members(d.Id, d.Layer, d.Formula, d.C0, d.C1, d.EffectType);
     }, {4, 5}, {}, "0 1 2 4 5 6", "-1 0 0 0 0 0"},
    {[](const ExcelBinTable& table, int32_t row) {
         // The first number is the position of the row and not a cell, so the two leading zeros
         // have different sources: RowIndex 0, then GroupId from column 0. A missing PricePara is
         // 1, not -1.
         const ShopRow r = ShopRow::Read(table, row);
         return Members(r.RowIndex, r.GroupId, r.Page, r.ItemId, r.PricePara, r.ItemType, r.Nation, r.BuyCooldown);
     }, {19}, {}, "0 0 1 2 19 21 23 24", "1 -1 -1 -1 1 0 -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         // CanFly is a real and shows its column, 51, instead of yes or no. Missing speed levels
         // become 2 and a missing MountTime becomes 5. RideFigure takes the sixteen columns from
         // 17 to 32 and keeps that length without cells.
         const RideDef d = RideDef::Read(table, row);
         return Members(d.ExcelId, d.WalkSpeedLevel, d.RunSpeedLevel, d.TurnSpeedLevel, d.Kind, d.CanFly, d.MountTime, d.RideFigure);
     }, {51, 53}, {},
     "0 41 42 43 45 51 53 (17 18 19 20 21 22 23 24 25 26 27 28 29 30 31 32)",
     "-1 2 2 2 0 0 5 (-1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1)"},
    {[](const ExcelBinTable& table, int32_t row) {
         // The five members stand in columns 0 to 4 without a gap.
         const MallRow r = MallRow::Read(table, row);
         return Members(r.Serial, r.ItemId, r.PageMask, r.Point, r.Score);
     }, {}, {}, "0 1 2 3 4", "-1 -1 -1 -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         // The 3 of ComposeTime in both texts has two sources: column 3 in the first row, the
         // default in the second. Material i takes columns 16 + 2i and 17 + 2i, and a missing one
         // stays in the list as 0x0.
         const MaterialComposeRecipe r = MaterialComposeRecipe::Read(table, row);
         return Members(r.Key, r.ProductId, r.ProductType, r.ComposeTime, r.Product1Rate, r.NameTextId, r.PlayerLevelRequire,
                        r.FamiliarRequire, r.FamiliarParam1, r.FamiliarParam2, r.SkillLevelRequire, r.ToolId, r.ToolAbrasion,
                        r.ReduceType, r.ReduceValue, r.MoneyRequire, r.Materials, r.Product2Id, r.Product2Rate);
     }, {3, 7, 8, 9}, {},
     "0 1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 (16x17 18x19 20x21 22x23 24x25 26x27) 28 29",
     "-1 -1 -1 3 0 0 0 0 0 0 0 0 0 0 0 0 (0x0 0x0 0x0 0x0 0x0 0x0) 0 0"},
    {[](const ExcelBinTable& table, int32_t row) {
         // Items fills columns 6 to 9, so PrestigeId and PraiseId come after it at 10 and 11.
         const PromotionGiftRow r = PromotionGiftRow::Read(table, row);
         return Members(r.Id, r.TextId, r.IconId, r.Type, r.Money, r.Exp, r.Items, r.PrestigeId, r.PraiseId);
     }, {}, {}, "0 1 2 3 4 5 (6 7 8 9) 10 11", "-1 -1 -1 -1 -1 -1 (-1 -1 -1 -1) -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         // The six options keep their places when cells are missing, so the list doesn't shrink to
         // the options in use.
         const QuestionRow r = QuestionRow::Read(table, row);
         return Members(r.Id, r.TextId, r.Options, r.Exp, r.Money, r.Pearl, r.Prestige, r.Item);
     }, {}, {}, "0 1 (2 3 4 5 6 7) 8 9 10 11 12", "-1 -1 (-1 -1 -1 -1 -1 -1) -1 -1 -1 -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         const ExchangeRow r = ExchangeRow::Read(table, row);
         return Members(r.Id, r.ItemId, r.Value);
     }, {}, {}, "0 1 2", "-1 -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         const ReputeMedalRow r = ReputeMedalRow::Read(table, row);
         return Members(r.ItemId, r.Type, r.Level, r.NeedRepute, r.NeedExp);
     }, {}, {}, "0 1 2 3 4", "-1 -1 -1 -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         const XingHunRow r = XingHunRow::Read(table, row);
         return Members(r.Id, r.Level, r.UpdateExp, r.NextId, r.Valuation, r.Exp);
     }, {}, {}, "0 1 2 3 4 5", "-1 -1 -1 -1 -1 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         // Effect i stands in columns 3 + 2i and 4 + 2i. The eight entries remain as -1/-1 without
         // cells, unlike the effects of TitleRow below.
         const XingPanRow r = XingPanRow::Read(table, row);
         return Members(r.Id, r.Type, r.Level, r.Effects);
     }, {}, {},
     "0 1 2 (3/4 5/6 7/8 9/10 11/12 13/14 15/16 17/18)",
     "-1 -1 -1 (-1/-1 -1/-1 -1/-1 -1/-1 -1/-1 -1/-1 -1/-1 -1/-1)"},
    {[](const ExcelBinTable& table, int32_t row) {
         // Five effects from column 7 on, which disappear from the list when their cells are
         // missing. A missing Id is 0 here, where many other rows use -1.
         const TitleRow r = TitleRow::Read(table, row);
         return Members(r.Id, r.NameId, r.InfoId, r.ChatNameId, r.ChatChannelType, r.IconId, r.StarLevel, r.Effects, r.Time,
                        r.Type, r.SmallType);
     }, {}, {}, "0 1 2 3 4 5 6 (7/8 9/10 11/12 13/14 15/16) 22 23 24", "0 -1 -1 -1 -1 -1 0 () 0 0 -1"},
    {[](const ExcelBinTable& table, int32_t row) {
         // LevelSets takes the twenty columns from 5 to 24.
         const VipPetRow r = VipPetRow::Read(table, row);
         return Members(r.Id, r.MaxLevel, r.ModelId, r.SkillId, r.DamageId, r.LevelSets);
     }, {}, {},
     "0 1 2 3 4 (5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24)",
     "-1 -1 -1 -1 -1 (-1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1 -1)"},
    {[](const ExcelBinTable& table, int32_t row) {
         const VipPetFunSet r = VipPetFunSet::Read(table, row);
         return Members(r.Id, r.InfoIds);
     }, {}, {}, "0 (1 2 3 4 5 6)", "-1 (-1 -1 -1 -1 -1 -1)"},
    {[](const ExcelBinTable& table, int32_t row) {
         // PosX and PosY are the reals of this row and fall back to 0, so a missing position can't
         // be told from the origin.
         const VipPetFunInfo r = VipPetFunInfo::Read(table, row);
         return Members(r.Id, r.FunType, r.TextId, r.ItemId, r.ItemCount, r.SceneId, r.ConfineLevel, r.PosX, r.PosY, r.Cost,
                        r.GetMoney, r.UiId, r.TipTextId);
     }, {7, 8}, {}, "0 1 2 3 4 5 6 7 8 9 10 11 12", "-1 -1 -1 -1 -1 -1 -1 0 0 -1 -1 -1 -1"},
};

}

TEST(TypedRows, ComeFromTheirColumns)
{
    for (const Case& c : Cases) {
        // Built anew for each entry, because the columns that hold reals and texts differ between
        // row types.
        const ExcelBinTable table = NumberedColumns(c.Reals, c.Texts);
        // Read returns a std::string, so this compares the characters and not two pointers.
        EXPECT_EQ(c.Read(table, 0), c.Numbered);
        EXPECT_EQ(c.Read(table, 1), c.Empty);
    }
}
