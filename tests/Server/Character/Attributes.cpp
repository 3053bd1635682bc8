#include "Server/Character/Attributes.h"

#include "Base/TextTable.h"
#include "Features/Character/ZelkAttrib.h"
#include "Features/Character/ZelkBattleAbility.h"
#include "Features/Forge/ZelkCardParams.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "GameData/Tables/SkillTables.h"
#include "Protocol/Game/World/AttribMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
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
using Souls = Zelk::XingHun::ZelkXingHun;
namespace Terms = Zelk::Character::ZelkBattleAbility;

namespace {

constexpr int32_t AtBirth = 10, PointsALevel = 4, AttackOfAPoint = 2;
enum class Effect : int32_t { Attack = 1, Defence = 3, Life = 4, Magic = 5 };

struct Granted {    // beside those of the levels
    int32_t Points = 0;
};

Allot& SpentBy(const Player& player) { return player.Who.More.Get<Allot>(); }
int32_t EarnedBy(const Player& player) { return PointsALevel * (player.Who.Level - 1) + player.Who.More.Get<Granted>().Points; }

/// What the worn pieces add.
float OfEquipment(const Player& player, Effect effect)
{
    float sum = 0;
    for (const Item& item : player.Who.Items)
        if (item.Panel == UiPanel::Equipment1 && int32_t(item.EffectId[0]) == int32_t(effect))
            sum += item.EffectValue[0];
    return sum;
}

/// To the power, by level.
int32_t BonusOf(const Player& player)
{
    constexpr int32_t levelColumn = 0, bonusColumn = 26;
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
        if (const std::string* const pairs = ofFlags.Find("CHAT_ITEM_BACKFLAG_SCORE"))
            for (const std::string_view each : ConfigText::List(*pairs))
                flagPairs.push_back(ConfigText::Float(each).value_or(0));
        return {SkillTables::LoadSkills(folder / SkillTables::SkillFile),
                SkillTables::LoadUnits(folder / SkillTables::UnitFile),
                XingHunUpdateTable::Load(folder),
                Zelk::Ztl::ZelkCardParams::Load(root.string()),
                flagPairs,
                XingHunConfig::Load(formulas).AuguryPoint};
    }
    int32_t OfSkill(const SkillPanel::Entry& entry) const
    {
        const auto* const skill = Skills ? Skills->Find(entry.Skill->id) : nullptr;
        return Terms::SkillTerm(entry.Level->level + 1, [&](int32_t index) {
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
        for (const int32_t card : Terms::StoneIds(item.CardHoleCount, gems))
            if (const auto* const row = Cards.Row(card))
                values.push_back(row->Valuation);
        return values;
    }
};

void DescribeAttributes(const Player& player, PlayerSpawn& spawn)
{
    const Allot& spent = SpentBy(player);
    spawn.Str = AtBirth + spent.Str;
    spawn.Wisdom = AtBirth + spent.Wisdom;
    spawn.Dex = AtBirth + spent.Dex;
    spawn.Con = AtBirth + spent.Con;
    spawn.Patk = float(AttackOfAPoint * spawn.Str + player.Who.Level) + OfEquipment(player, Effect::Attack);
    spawn.PatkUp = spawn.Patk + float(spawn.Dex);
    spawn.Pdef = float(spawn.Con + player.Who.Level) + OfEquipment(player, Effect::Defence);
    spawn.Matk = float(AttackOfAPoint * spawn.Wisdom + player.Who.Level) + OfEquipment(player, Effect::Magic);
    spawn.MatkUp = spawn.Matk + float(spawn.Dex);
    spawn.Mdef = float(spawn.Wisdom + player.Who.Level);
    spawn.AttribPoint = std::max(EarnedBy(player) - spent.Str - spent.Wisdom - spent.Dex - spent.Con, 0);
}

void TellWhatCanBeTakenBack(Player& player)
{
    const Allot& spent = SpentBy(player);
    player.Send(WashPointList({false, spent.Str > 0, spent.Dex > 0, spent.Con > 0, spent.Wisdom > 0}, false));
}

void OnAllot(Player& player, const HPackMessage& request)
{
    const auto more = ParseAllot(request);
    if (more && std::min({more->Str, more->Wisdom, more->Dex, more->Con}) >= 0
        && int64_t(more->Str) + more->Wisdom + more->Dex + more->Con <= player.Spawn().AttribPoint) {
        Allot& spent = SpentBy(player);
        spent = {spent.Str + more->Str, spent.Wisdom + more->Wisdom, spent.Dex + more->Dex, spent.Con + more->Con};
    }
    Show(player);
}

void OnWash(Player& player, const HPackMessage& request)
{
    constexpr int32_t Allot::* byType[] = {&Allot::Str, &Allot::Dex, &Allot::Con, &Allot::Wisdom};
    if (const auto wash = ParseWash(request);
        wash && wash->Type >= 1 && wash->Type <= 4 && SpentBy(player).*byType[wash->Type - 1] > 0)
        (SpentBy(player).*byType[wash->Type - 1])--;
    Show(player);
}

void OnLevelUp(Player& player, const HPackMessage&)
{
    const auto needed = player.World.Rows.ExpToReach.find(player.Who.Level + 1);
    if (needed != player.World.Rows.ExpToReach.end() && player.Who.Exp >= needed->second)
        player.SetLevel(player.Who.Level + 1);
}

void GmGrant(Player& player, const GmWords& words)
{
    player.Who.More.Get<Granted>().Points += words.Int(0);
    Show(player);
}

/// As at birth, without a point.
void GmReset(Player& player, const GmWords&)
{
    SpentBy(player) = {};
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
    const float byHand = float(AttackOfAPoint * spent.Str) + OfEquipment(player, Effect::Attack),
                byMagic = float(AttackOfAPoint * spent.Wisdom) + OfEquipment(player, Effect::Magic);
    return bare + aLevel * float(player.Who.Level) + std::max(byHand, byMagic)
           + float(player.World.Dice.Range(0, AtBirth + spent.Dex));
}

float Attributes::Life(const Player& player)
{
    constexpr float aPoint = 8;
    return aPoint * float(SpentBy(player).Con) + OfEquipment(player, Effect::Life);
}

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
        if (item.X == warSoul)
            flag = Terms::ZhanHun(effects, {item.EffectValue.begin(), item.EffectValue.end()}, rules.OfFlags);
        else if (item.X < wornCells)
            worn += Terms::EquipValuation(item.MatchingLevel, item.LevelupItemLevel, Terms::SonLevel(effects, item.SubEffectFlag),
                                          player.World.Rows.ItemOf(item.ExcelId).NeedLevel, rules.OfCards(item));
    }
    for (const SkillPanel::Entry& entry : SkillPanel::All(player))
        skills += rules.OfSkill(entry);
    int64_t souls = 0;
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
    const PlayerSpawn now = player.Spawn();
    PropBlock block{player.ActorId(), player.Crid, player.SceneId().Raw};
    block.I32(NuplStr, now.Str).I32(NuplWisdom, now.Wisdom).I32(NuplDex, now.Dex).I32(NuplCon, now.Con);
    block.F32(Nupl::MAXHP, now.MaxHP)
        .F32(ZelkAttrib::NuplPatk, now.Patk)
        .F32(ZelkAttrib::NuplPatkUp, now.PatkUp)
        .F32(ZelkAttrib::NuplPdef, now.Pdef)
        .F32(ZelkAttrib::NuplMatk, now.Matk)
        .F32(ZelkAttrib::NuplMatkUp, now.MatkUp)
        .F32(ZelkAttrib::NuplMdef, now.Mdef);
    player.Send(CombatMessages::UpdateObj({block.I32(NuplAttPoint, now.AttribPoint)}));
    if (player.Hp > now.MaxHP)
        player.SetHp(now.MaxHP);
    TellWhatCanBeTakenBack(player);
}

}
