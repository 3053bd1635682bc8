/*
 * Keeps the points a character has spent and works out its fighting numbers from them, its level
 * and what it wears. Nothing derived is stored: OfAllWorn sums the effects of equipment, suits,
 * soul pages and titles anew each time, and DescribeAttributes, Strength, Life and Mana build on
 * that sum. The request handlers change only Allot or the level. Show sends the fresh numbers
 * after a change, so code that alters worn things or points has to call it. Power is a separate
 * reckoning with its own tables.
 */
#include "Server/Character/Attributes.h"

#include "Base/TextTable.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkBattleAbility.h"
#include "Features/Forge/ZelkCardParams.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/Items/ZelkItem.h"
#include "GameData/Items/ItemEffects.h"
#include "GameData/Tables/SkillTables.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Character/Titles.h"
#include "Server/Core/Area.h"
#include "Server/Forge/Smith.h"
#include "Server/Items/Bag.h"
#include "Server/Skills/SkillPanel.h"

/// Each level brings points for the four attributes; one that was spent can be taken back.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace AttribMessages;
using Attributes::Show;
using namespace Zelk::GameData::Tables;
using Zelk::Base::ConfigText;
using Zelk::Character::ZelkAttrib;
using Zelk::GameData::Items::ItemEffects;
using Zelk::GameData::Items::SubEffectDef;
using Souls = Zelk::XingHun::ZelkXingHun;
namespace Terms = Zelk::Character::ZelkBattleAbility;

namespace {

// The first is what each attribute starts from before points are spent, the second what a level
// after the first brings, the third how much attack one point of Str or Wisdom is worth.
constexpr int32_t AtBirth = 10, PointsALevel = 4, AttackOfAPoint = 2;

struct Granted {    // beside those of the levels
    int32_t Points = 0;
};

Allot& SpentBy(const Player& player) { return player.Who.More.Get<Allot>(); }
// Level 1 brings nothing: at level 10 with 5 granted points this gives 4 * 9 + 5 = 41. It is the
// total earned, including what is already spent.
int32_t EarnedBy(const Player& player) { return PointsALevel * (player.Who.Level - 1) + player.Who.More.Get<Granted>().Points; }

/// What all that is worn adds.
struct Gains {
    float Attack = 0, Defence = 0, Life = 0, Magic = 0, Accuracy = 0, Mana = 0, Dodge = 0;

    /// Pieces, cards, relics with souls, and titles have numbers of their own for the same.
    void Add(int32_t effect, float value)
    {
        switch (effect) {
        case 1:
        case 73:
        case 801:
        case 901: Attack += value; break;
        case 3:
        case 74:
        case 802:
        case 903: Defence += value; break;
        case 4:
        case 75:
        case 803:
        case 904: Life += value; break;
        case 5:
        case 804: Magic += value; break;
        case 7:
        case 805:
        case 907: Accuracy += value; break;
        case 806: Mana += value; break;
        case 807: Dodge += value; break;
        // Effects without a case add nothing to these sums.
        default: break;
        }
    }
};

struct Suit {
    struct Member {
        int32_t ItemId = -1, Effect = -1, Level = 0;
    };
    int32_t Id = -1;
    std::vector<Member> Members;

    static Suit Read(const ExcelBinTable& table, int32_t row)
    {
        // Members start at column 2 and take four columns each, of which the second is not read.
        // The third member thus has its item in column 10, its effect in 12 and its level in 13.
        // Reading ends at the first item of -1 or after eight members.
        constexpr int32_t first = 2, columns = 4, most = 8;
        Suit suit{table.GetInt(row, 0, -1), {}};
        for (int32_t at = first; at < first + most * columns && table.GetInt(row, at, -1) != -1; at += columns)
            suit.Members.push_back({table.GetInt(row, at, -1), table.GetInt(row, at + 2, -1), table.GetInt(row, at + 3, 0)});
        return suit;
    }
};

struct SuitTable : KeyedTable<SuitTable, Suit, &Suit::Id> {
    static constexpr const char* FileName = "SuitItemInfo.bin";
    using KeyedTable::KeyedTable;
};

/// What belongs together and adds more when it is worn together: suits, and the souls of a page.
struct Sets {
    SuitTable Suits;
    XingPanDataTable Pages;
    XingHunUpdateTable Souls;
    std::optional<ItemEffects> Effects;

    static Sets Load(const std::filesystem::path& root)
    {
        const auto folder = root / "erdata" / "Data";
        Sets sets;
        // A table whose file is absent stays as it was constructed, so one missing file does not
        // keep the others from loading.
        const auto read = [&folder]<typename Table>(Table& table) {
            if (std::filesystem::exists(folder / Table::FileName))
                table = Table::Load(folder);
        };
        read(sets.Suits);
        read(sets.Pages);
        read(sets.Souls);
        if (std::filesystem::exists(folder / ItemEffects::FileName))
            sets.Effects = ItemEffects::Load(folder);
        return sets;
    }
    void AddTo(Gains& sum, int32_t effect, int32_t level) const
    {
        SubEffectDef row;
        // Without the effects file, or for an effect it does not know, suits and pages add
        // nothing.
        if (Effects && Effects->TryGet(effect, row))
            sum.Add(effect, ItemEffects::Value(row.Formula, level, 0, row.C0, row.C1));
    }
};

/// An incomplete suit lacks what its last worn member would add.
void AddSuit(const Player& player, int32_t id, Gains& sum)
{
    const Sets& sets = Smith::Rules<Sets>(player);
    const Suit* const suit = sets.Suits.Find(id);
    if (!suit)
        return;
    std::vector<Suit::Member> worn;
    // Goes through the suit's members and not through the items, so the result has the order of
    // the table, and two copies of a piece count once.
    std::ranges::copy_if(suit->Members, std::back_inserter(worn), [&player](const Suit::Member& member) {
        return std::ranges::any_of(player.Who.Items, [&member](const Item& item) {
            return item.Panel == UiPanel::Equipment1 && int32_t(item.ExcelId) == member.ItemId;
        });
    });
    // With three of five members worn, the first two of them in table order count; with one worn,
    // none does; with all five, all five do.
    if (!worn.empty() && worn.size() < suit->Members.size())
        worn.pop_back();
    for (const Suit::Member& member : worn)
        sets.AddTo(sum, member.Effect, member.Level);
}

/// Souls of five kinds on a page add what the lowest of their levels gives.
void AddPage(const Player& player, int32_t panel, Gains& sum)
{
    const Sets& sets = Smith::Rules<Sets>(player);
    std::set<int32_t> kinds;
    int32_t lowest = INT32_MAX;
    // Only the first soul found of each kind is looked at, since insert reports false for a
    // repeated kind. A soul without a row counts as level 0 and pulls the whole page down to that.
    for (const Item& soul : player.Who.Items)
        if (soul.Panel == panel && kinds.insert(Souls::TypeOf(int32_t(soul.ExcelId))).second) {
            const XingHunRow* const row = sets.Souls.Find(int32_t(soul.ExcelId));
            lowest = std::min(lowest, row ? row->Level : 0);
        }
    // Also keeps the INT32_MAX of an empty page from being used as a level.
    if (kinds.size() < size_t(Souls::MaxPageSouls))
        return;
    // The page is passed counted from 1, so Page1 gives 1. Souls of levels 4, 6, 3, 5 and 7 ask
    // for the row of level 3.
    if (const XingPanRow* const row = sets.Pages.Find(sets.Pages.EffectRowId(panel - Souls::Page1 + 1, lowest)))
        for (const auto& [effect, level] : row->Effects)
            sets.AddTo(sum, effect, level);
}

Gains OfAllWorn(const Player& player)
{
    constexpr size_t ownEffects = 8, firstSeal = 16;
    Gains sum;
    // Sets, so that a suit or a page is added once however many of its pieces are met in the loop.
    std::set<int32_t> suits, pages;
    for (const Item& item : player.Who.Items) {
        // What lies in any other panel, such as goods merely carried, adds nothing.
        if (!Zelk::Items::ZelkPanels::IsEquipLockPanel(item.Panel))
            continue;
        const bool isPiece = item.Panel == UiPanel::Equipment1;
        // Only pieces of equipment count with their first eight slots. Slots 8 to 15 are not read
        // here for anything.
        for (size_t slot = 0; isPiece && slot < ownEffects; slot++)
            sum.Add(item.EffectId[slot], item.EffectValue[slot]);
        // The flag's bits are numbered like the slots, so the seal in slot 16 is open when bit 16
        // is set.
        for (size_t slot = firstSeal; slot < firstSeal + Item::SealEffectNumber; slot++)
            if (!isPiece || (item.SubEffectFlag >> slot & 1))    // a piece's seals have to be opened
                sum.Add(item.EffectId[slot], item.EffectValue[slot]);
        for (const auto& card : item.Gems)    // its own value and what the socket adds to it
            sum.Add(card.EffectId[firstSeal], card.EffectValue[firstSeal] + card.EffectValue[firstSeal + 1]);

        if (Souls::IsPage(item.Panel))
            pages.insert(item.Panel);
        else if (const auto kind = player.World.Rows.Items.find(item.ExcelId);
                 isPiece && kind != player.World.Rows.Items.end() && kind->second.Suit > 0)
            suits.insert(kind->second.Suit);
    }
    for (const int32_t suit : suits)
        AddSuit(player, suit, sum);
    for (const int32_t page : pages)
        AddPage(player, page, sum);
    // The world's Titles hold these by effect number too, so they run through the same Add as the
    // pieces.
    for (const auto& [effect, value] : Titles::EffectsOfWorn(player))
        sum.Add(effect, float(value));
    return sum;
}

/// To the power, by level.
int32_t BonusOf(const Player& player)
{
    constexpr int32_t levelColumn = 0, bonusColumn = 26;
    // Looks for the row whose column 0 holds the character's level and takes column 26 of it.
    return player.World.Rows.Number("Role_LevelUpInfo.bin", levelColumn, player.Who.Level, bonusColumn);
}

/// What things add to the power, by the client's own tables.
struct Valuations {
    std::optional<SkillTables::SkillTable> Skills;
    std::optional<SkillTables::UnitTable> Units;
    XingHunUpdateTable Souls;
    Zelk::Ztl::ZelkCardParams Cards;
    std::vector<float> OfFlags;
    float OfASoul = 0;

    static Valuations Load(const std::filesystem::path& root)
    {
        const auto folder = root / "erdata" / "Data";
        if (root.empty())
            return {};
        const auto formulas = root / "erdata" / "FormulaParameter.cfg";
        const auto ofFlags = ConfigText::Load(formulas.string());
        std::vector<float> flagPairs;
        // An entry that is no number becomes 0 instead of being left out, so those after it keep
        // their positions.
        if (const std::string* const pairs = ofFlags.Find("CHAT_ITEM_BACKFLAG_SCORE"))
            for (const std::string_view each : ConfigText::List(*pairs))
                flagPairs.push_back(ConfigText::Float(each).value_or(0));
        // The values are given in the order of the fields above; a new field has to be put at the
        // same place in both.
        return {SkillTables::LoadSkills(folder / SkillTables::SkillFile),
                SkillTables::LoadUnits(folder / SkillTables::UnitFile),
                XingHunUpdateTable::Load(folder),
                Zelk::Ztl::ZelkCardParams::Load(root.string()),
                flagPairs,
                XingHunConfig::Load(formulas).AuguryPoint};
    }
    int32_t OfSkill(const SkillPanel::Entry& entry) const
    {
        // Units is only used when a skill was found, which needs Skills, and Load fills the two
        // together. A skill that is not found has no units to give.
        const auto* const skill = Skills ? Skills->Find(entry.Skill->id) : nullptr;
        return Terms::SkillTerm(entry.Level->level + 1, [&](int32_t index) {
            // The cast turns a negative index into a huge one, so this one comparison refuses both
            // ends.
            const auto* const unit =
                skill && size_t(index) < skill->UnitIds.size() ? Units->Find(skill->UnitIds[size_t(index)]) : nullptr;
            return unit ? std::optional(int32_t(unit->FightAbility)) : std::nullopt;
        });
    }
    std::vector<int32_t> OfCards(const Item& item) const
    {
        std::vector<Terms::Gem> gems;
        for (const auto& gem : item.Gems)
            gems.push_back({gem.HoleIndex, int32_t(gem.ExcelId)});
        std::vector<int32_t> values;
        // A card without a row is passed over and has no value in the list.
        for (const int32_t card : Terms::StoneIds(item.CardHoleCount, gems))
            if (const auto* const row = Cards.Row(card))
                values.push_back(row->Valuation);
        return values;
    }
};

void DescribeAttributes(const Player& player, PlayerSpawn& spawn)
{
    const Allot& spent = SpentBy(player);
    const Gains worn = OfAllWorn(player);
    spawn.Str = AtBirth + spent.Str;
    spawn.Wisdom = AtBirth + spent.Wisdom;
    spawn.Dex = AtBirth + spent.Dex;
    spawn.Con = AtBirth + spent.Con;
    // At level 10 with 6 points spent on Str and 5 on Dex, Str is 16 and Dex 15. Bare of gear,
    // Patk is 2 * 16 + 10 = 42 and PatkUp is 42 + 15 = 57.
    spawn.Patk = float(AttackOfAPoint * spawn.Str + player.Who.Level) + worn.Attack;
    spawn.PatkUp = spawn.Patk + float(spawn.Dex);
    spawn.Pdef = float(spawn.Con + player.Who.Level) + worn.Defence;
    spawn.Matk = float(AttackOfAPoint * spawn.Wisdom + player.Who.Level) + worn.Magic;
    spawn.MatkUp = spawn.Matk + float(spawn.Dex);
    spawn.Mdef = float(spawn.Wisdom + player.Who.Level);
    spawn.RateHit = int32_t(worn.Accuracy);
    spawn.RateDog = int32_t(worn.Dodge);
    spawn.Luck = 127;    // by the client's formula one blow in eight
    // What is left to spend. It is held at 0 because a negative grant can bring the earned points
    // below the spent ones.
    spawn.AttribPoint = std::max(EarnedBy(player) - spent.Str - spent.Wisdom - spent.Dex - spent.Con, 0);
}

void TellWhatCanBeTakenBack(Player& player)
{
    const Allot& spent = SpentBy(player);
    // The places follow the type numbers of OnWash: 1 Str, 2 Dex, 3 Con, 4 Wisdom. Place 0 belongs
    // to no type and stays false.
    player.Send(WashPointList({false, spent.Str > 0, spent.Dex > 0, spent.Con > 0, spent.Wisdom > 0}, false));
}

void OnAllot(Player& player, const HPackMessage& request)
{
    const auto more = ParseAllot(request);
    // Every number has to be at least 0, or a negative one would pay for another. The sum is made
    // in 64 bits, since four large numbers could overflow 32 and seem affordable. All four are
    // taken or none.
    if (more && std::min({more->Str, more->Wisdom, more->Dex, more->Con}) >= 0
        && int64_t(more->Str) + more->Wisdom + more->Dex + more->Con <= player.Spawn().AttribPoint) {
        Allot& spent = SpentBy(player);
        spent = {spent.Str + more->Str, spent.Wisdom + more->Wisdom, spent.Dex + more->Dex, spent.Con + more->Con};
    }
    // Sent after a refusal too, so the client shows what the server holds.
    Show(player);
}

void OnWash(Player& player, const HPackMessage& request)
{
    // The type counts from 1 and this array from 0, hence the range check and the - 1 below. The
    // order has to match TellWhatCanBeTakenBack.
    constexpr int32_t Allot::* byType[] = {&Allot::Str, &Allot::Dex, &Allot::Con, &Allot::Wisdom};
    if (const auto wash = ParseWash(request);
        wash && wash->Type >= 1 && wash->Type <= 4 && SpentBy(player).*byType[wash->Type - 1] > 0)
        (SpentBy(player).*byType[wash->Type - 1])--;
    Show(player);
}

void OnLevelUp(Player& player, const HPackMessage&)
{
    // The table is keyed by the level to be reached: at level 9 the row for 10 is looked up. The
    // last level finds no row, and the request does nothing. One request raises one level at most.
    const auto needed = player.World.Rows.ExpToReach.find(player.Who.Level + 1);
    if (needed != player.World.Rows.ExpToReach.end() && player.Who.Exp >= needed->second) {
        player.SetLevel(player.Who.Level + 1);
        player.Gain(0);    // what is too much for the last level goes
    }
}

void GmGrant(Player& player, const GmWords& words)
{
    // The number may be negative and then takes points away.
    player.Who.More.Get<Granted>().Points += words.Int(0);
    Show(player);
}

/// As at birth, without a point.
void GmReset(Player& player, const GmWords&)
{
    SpentBy(player) = {};
    // The granted points go below zero to cancel those of the levels. At level 10 with 5 granted,
    // 41 are earned, so 5 becomes -36 and EarnedBy gives 36 - 36 = 0. Each later level brings its
    // four again.
    player.Who.More.Get<Granted>().Points -= EarnedBy(player);
    Show(player);
}

const Area attributes("Attributes", {.Requests = {{FmiCmd::FMI_CTOS_ER_ALLOT_ATTRIBPOINT, OnAllot},
                                                  {FmiCmd::FMI_CTOS_ER_WASH_POINT, OnWash},
                                                  {FmiCmd::FMI_CTOS_ER_LEVEL_UP, OnLevelUp}},
                                     .GmCommands = {{".attrpoint", GmGrant}, {".attrreset", GmReset}},
                                     .Entered = TellWhatCanBeTakenBack,
                                     .Describe = DescribeAttributes,
                                     .LevelChanged = Show});

}

/// Who is better at magic fights with that.
float Attributes::Strength(Player& player)
{
    constexpr float bare = 20, aLevel = 6;
    const Allot& spent = SpentBy(player);
    const Gains worn = OfAllWorn(player);
    const float byHand = float(AttackOfAPoint * spent.Str) + worn.Attack,
                byMagic = float(AttackOfAPoint * spent.Wisdom) + worn.Magic;
    // At level 10 with 6 points on Str, none on Wisdom, 5 on Dex and no gear this is 20 + 60 + 12
    // = 92, and the dice add from the range 0 to 15. Only the better of the two ways counts, so
    // points split between Str and Wisdom do not add up.
    return bare + aLevel * float(player.Who.Level) + std::max(byHand, byMagic)
           + float(player.World.Dice.Range(0, AtBirth + spent.Dex));
}

float Attributes::Life(const Player& player)
{
    constexpr float aPoint = 8;
    // Only the share of points and gear; the 10 that Con starts with are not in it.
    return aPoint * float(SpentBy(player).Con) + OfAllWorn(player).Life;
}

float Attributes::Mana(const Player& player) { return OfAllWorn(player).Mana; }

/// As the client reckons its own.
int32_t Attributes::Power(Player& player)
{
    constexpr int32_t valueOfAPoint = 8, wornCells = 21, warSoul = 10;
    const Valuations& rules = Smith::Rules<Valuations>(player);
    const auto valueOfSoul = [&](int32_t id) {
        const auto* const row = rules.Souls.Find(id);
        return row ? std::optional<int64_t>(row->Valuation) : std::nullopt;
    };
    int32_t worn = 0, flag = 0, skills = 0;
    for (const Item& item : Bag::In(player.Who, UiPanel::Equipment1)) {
        const std::vector<int32_t> effects(item.EffectId.begin(), item.EffectId.end());
        // This cell has to be asked for first, because 10 is also below wornCells. What lies there
        // is judged by its flag and not as a piece; cells from 21 on add nothing.
        if (item.X == warSoul)
            flag = Terms::ZhanHun(effects, {item.EffectValue.begin(), item.EffectValue.end()}, rules.OfFlags);
        else if (item.X < wornCells)
            worn += Terms::EquipValuation(item.MatchingLevel, item.LevelupItemLevel, Terms::SonLevel(effects, item.SubEffectFlag),
                                          player.World.Rows.ItemOf(item.ExcelId).NeedLevel, rules.OfCards(item));
    }
    for (const SkillPanel::Entry& entry : SkillPanel::All(player))
        skills += rules.OfSkill(entry);
    int64_t souls = 0;
    // All the pages from Page1 to Page7 are scored, each from its own cells. An empty cell and a
    // soul without a row both give nullopt.
    for (int32_t page = Souls::Page1; page <= Souls::Page7; page++)
        souls += Terms::StarScore(
            [&](int32_t x, int32_t y) {
                const Item* const soul = Bag::At(player.Who, page, x, y);
                return soul ? std::optional(int32_t(soul->ExcelId)) : std::nullopt;
            },
            valueOfSoul);
    std::vector<Terms::Pet> relics;
    for (const Item& item : Bag::In(player.Who, Zelk::Items::ZelkPanels::HousecarlEquip))
        if (item.Hire)
            relics.push_back({int32_t(item.ExcelId), item.Hire->PiPeiNum});
    return Terms::Sum(worn, valueOfAPoint, flag, Terms::Housecarl(relics, Smith::RelicStars(), valueOfAPoint), skills,
                      BonusOf(player), rules.OfASoul, souls);
}

void Attributes::Show(Player& player)
{
    // Taken before Mp is cut to the new maximum, so now.MP may still be the old amount. That is
    // why it is cut once more where it is put into the block.
    const PlayerSpawn now = player.Spawn();
    player.Who.Mp = std::min(player.Who.Mp, now.MaxMP);
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    block.I32(NuplStr, now.Str).I32(NuplWisdom, now.Wisdom).I32(NuplDex, now.Dex).I32(NuplCon, now.Con);
    block.F32(Nupl::MAXHP, now.MaxHP)
        .F32(ZelkAttrib::NuplPatk, now.Patk)
        .F32(ZelkAttrib::NuplPatkUp, now.PatkUp)
        .F32(ZelkAttrib::NuplPdef, now.Pdef)
        .F32(ZelkAttrib::NuplMatk, now.Matk)
        .F32(ZelkAttrib::NuplMatkUp, now.MatkUp)
        .F32(ZelkAttrib::NuplMdef, now.Mdef)
        .F32(Nupl::MAXMP, now.MaxMP)
        .F32(Nupl::MP, std::min(now.MP, now.MaxMP))
        .I32(ZelkAttrib::NuplRateHit, now.RateHit)
        .I32(ZelkAttrib::NuplRateDog, now.RateDog);
    player.Send(CombatMessages::UpdateObj({block.I32(NuplAttPoint, now.AttribPoint)}));
    PropBlock lifeBar{player.ActorId(), player.Crid, player.SceneId().Raw};
    // The others get only the new maximum of life, in a block of their own; the rest is for the
    // player alone.
    player.World.ToOthers(player, CombatMessages::UpdateObj({lifeBar.F32(Nupl::MAXHP, now.MaxHP)}));
    // After both messages, so that the lower maximum is known before the life is brought down to
    // it.
    if (player.Hp > now.MaxHP)
        player.SetHp(now.MaxHP);
    TellWhatCanBeTakenBack(player);
}

}
