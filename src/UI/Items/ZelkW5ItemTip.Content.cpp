#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/EquipSlots.h"
#include "GameData/Items/ItemRanges.h"
#include "GameData/Items/RideTable.h"
#include "UI/Items/ItemDescription.h"

namespace Zelk::UI::ZelkW5ItemTip {

namespace {

using Base::Replace;
using Items::ZelkItemDb;
using Items::ZelkItemTipData;
using Items::ZelkItemTipRow;
using ZelkNoticeOut::CFormat;
namespace ZelkTexts = Game::ZelkTexts;

constexpr int32_t SevenWayStone = 619002, LordsMount = 450088;
constexpr const char* LevelKey = "MISC_CHENGXU_XIESI_630_2282";

std::string WithNumber(int32_t textId, int64_t number)
{
    return Replace(ItemDescription::Text(textId), "%d", std::to_string(number));
}
std::string WithNumbers(int32_t textId, int32_t first, int32_t second)
{
    return ReplaceFirst(ReplaceFirst(ItemDescription::Text(textId), "%d", std::to_string(first)), "%d", std::to_string(second));
}

std::string MoneyText(int64_t copper)
{
    const int64_t silver = copper / 100 % 100, rest = copper % 100;
    std::string text = copper > 9999 ? WithNumber(3522, copper / 10000) : "";
    if (silver > 0)
        text += WithNumber(3527, silver);
    return rest > 0 || text.empty() ? text + WithNumber(3538, rest) : text;
}

int32_t KindText(int32_t type)
{
    return ItemDescription::Within(type, 2, 20)    ? 24174 + type
           : ItemDescription::Within(type, 21, 27) ? 24196 + type
           : ItemDescription::Within(type, 28, 40) ? 24167 + type
           : type == 45                            ? 24208
           : ItemDescription::Within(type, 49, 55) ? 24160 + type
                                                   : 0;
}

std::string TypeText(const ZelkItemTipRow* row, int32_t id)
{
    static constexpr std::pair<int32_t, int32_t> ownNames[] = {{1, 0},      {41, 68234}, {44, 64449}, {45, 64444},
                                                               {46, 64440}, {47, 64455}, {48, 64454}, {49, 10751}};
    constexpr int32_t blank = 15946, warFlagType = 52;
    if (const std::string own = ItemDescription::Text(row ? row->TooltipsType : -1);
        !own.empty() && own != ItemDescription::Text(blank))
        return own;
    if (row && row->Amulet)
        return ItemDescription::Text(25094);
    const int32_t type = GameData::Items::EquipSlots::GetEquipType(id);
    if (type == warFlagType)
        return ItemDescription::Text(94026);
    for (const auto& [named, text] : ownNames)
        if (named == type && IsEquipTable(id))
            return ItemDescription::Text(text);
    if (KindText(type))
        return ItemDescription::Text(KindText(type));
    if (ItemRanges::Stuff.Has(id))
        return ItemDescription::Text(ItemRanges::RefineStone.Has(id) || ItemRanges::CompoundStone.Has(id) ? 4889 : 10881);
    return {};
}

}

Builder BuilderOf(int32_t id, const ZelkItemTipRow* r)
{
    using enum Builder;
    static constexpr Builder byDisplayType[] = {Equip, Drug,        Gem,       Stuff,     Gem,     Ride,         PetEgg,
                                                Task,  Golden,      Amulet,    Fashion,   LgcPack, UniversalBag, Transfer,
                                                Card,  ReputeMedal, SoulEquip, SoulPearl, VipPet,  XingHun};
    const Builder builder = r && size_t(r->TipDisplayType) < std::size(byDisplayType) ? byDisplayType[r->TipDisplayType] : Task;
    return builder == Transfer && id == SevenWayStone ? MulTransfer : builder;
}

int32_t IconOffset(Builder b)
{
    using enum Builder;
    return b == Gem || b == XingHun ? 16 : b == Stuff || b == LgcPack || b == VipPet ? 5 : b == Task ? 10 : 32;
}

Markup Money(int64_t copper) { return ZelkTexts::Format(MoneyText(copper)); }
Markup TypeLine(const ZelkItemTipRow* r, int32_t id) { return ZelkTexts::Format(TypeText(r, id)); }

int32_t EquipTypeById(int32_t id)
{
    constexpr int32_t soulAnimal = 13;    // has no price of its own
    const bool isSoulAnimal = GameData::Items::ItemIds::GetTableType(id) == Items::ItemTableType::SoulAnimal;
    return isSoulAnimal ? soulAnimal : GameData::Items::ItemIds::GetPriceEquipType(id);
}

bool IsEquipTable(int32_t id) { return GameData::Items::ItemIds::GetTableType(id) == Items::ItemTableType::Equip; }

int32_t EquipScore(const ZelkItemTipRow* r)
{
    static constexpr int32_t byStar[] = {4, 7, 14, 29, 61, 112, 7999, 8999, 9999};
    if (!r)
        return 0;
    const int32_t base = ((ItemDescription::Within(r->Star, 1, 9) ? byStar[r->Star - 1] : 0) + 29) * 2 / 5;
    return r->NeedLevel < 10 ? base : Base::ToInt(base * std::floor(std::pow(1.5, r->NeedLevel / 10)));
}

std::string ColorCode(const Color& color)
{
    return Base::Format("&2{0:000}{1:000}{2:000}", color.R * 255, color.G * 255, color.B * 255);
}

std::string ReplaceFirst(std::string s, std::string_view a, std::string_view b)
{
    if (const size_t at = s.find(a); at != s.npos)
        s.replace(at, a.size(), b);
    return s;
}

std::vector<Line> WaitActiveLines(const Items::ItemPtr& it, int32_t leftSeconds, bool paused)
{
    if (!it)
        return {};
    const Color normal = ItemDescription::Named("Normal");
    const auto line = [&](const Markup& text) { return Line{.Text = text, .Color = normal, .Align = Align::Left}; };
    const ZelkItemTipRow* row = ZelkItemTipData::Get(it->ExcelId);
    const std::string name = ItemDescription::Text(row ? row->NameId : 0);
    std::vector<Line> lines = {{.Text = ZelkTexts::Format(name.empty() ? it->Name() : name),
                                .Color = it->NameColor(),
                                .Right = ZelkTexts::Format(ItemDescription::Text(paused ? 25139 : 25141)),
                                .RightColor = paused ? Color::Of(255, 0, 0) : normal,
                                .Align = Align::Left,
                                .Font = 1},
                               {.Separator = true}};
    if (leftSeconds < 0)
        lines.push_back(line(ZelkTexts::Format(ItemDescription::Text(6825))));
    if (leftSeconds > 0) {
        const std::string time =
            Base::Format("<color=#FF0000>{0,2}:{1,2}:{2,2}</color>", leftSeconds / 3600, leftSeconds / 60 % 60, leftSeconds % 60);
        lines.push_back(line(ZelkTexts::Format(ItemDescription::Text(4100))));
        lines.push_back(line(Markup::Trusted(Replace(ZelkTexts::Format(ItemDescription::Text(4103)).Source(), "%s", time))));
    }
    return lines;
}

std::vector<Line> Build(int32_t id, const Ctx& ctx)
{
    InstanceGaps.clear();
    return ItemDescription(id, ctx).Write();
}

ItemDescription::ItemDescription(int32_t id, const Ctx& ctx)
    : _id(id),
      _ctx(ctx),
      _record(ctx.Instance.get()),
      _row(ZelkItemTipData::Get(id)),
      _def(ZelkItemDb::Get(id)),
      _builder(BuilderOf(id, _row))
{}

std::vector<Line> ItemDescription::Write() &&
{
    using Section = void (ItemDescription::*)();
    constexpr Section name = &ItemDescription::Name, trade = &ItemDescription::Trade, level = &ItemDescription::Level,
                      pile = &ItemDescription::Pile, race = &ItemDescription::Race, pro = &ItemDescription::Pro,
                      sex = &ItemDescription::Sex, deathDrop = &ItemDescription::DeathDrop,
                      effectDesc = &ItemDescription::EffectDesc, effectPlus = &ItemDescription::EffectPlus,
                      price = &ItemDescription::Price, tail = &ItemDescription::Tail, shortTail = &ItemDescription::ShortTail;
    static const std::map<Builder, std::vector<Section>> sections = {
        {Builder::Equip,
         {name, &ItemDescription::Curse, &ItemDescription::Smelt, trade, level, pile, race, pro, sex,
          &ItemDescription::Durability, &ItemDescription::Beset, deathDrop, &ItemDescription::EquipEffects,
          &ItemDescription::Suit, tail, &ItemDescription::Engraved}},
        {Builder::Drug, {name, trade, level, pile, race, pro, sex, deathDrop, &ItemDescription::PlainEffects, tail}},
        {Builder::Gem, {name, pile, trade, &ItemDescription::CompoundGem, deathDrop, &ItemDescription::PlainEffects, tail}},
        {Builder::Stuff, {name, pile, trade, deathDrop, tail}},
        {Builder::Ride,
         {name, trade, level, pile, race, pro, &ItemDescription::StatusLimit, sex, &ItemDescription::Beset, deathDrop,
          &ItemDescription::Amulet, &ItemDescription::Horse, &ItemDescription::RideEffects, tail}},
        {Builder::PetEgg, {&ItemDescription::Pet}},
        {Builder::Task, {name, pile, trade, deathDrop, &ItemDescription::Amulet, tail}},
        {Builder::Golden, {name, pile, effectDesc, price, shortTail}},
        {Builder::Amulet, {name, trade, level, pile, race, pro, sex, deathDrop, tail}},
        {Builder::Fashion, {name, trade, level, pile, pro, sex, &ItemDescription::FashionEffects, tail}},
        {Builder::LgcPack,
         {name, pile, trade, effectDesc, shortTail, price, &ItemDescription::Separator, &ItemDescription::Pack}},
        {Builder::UniversalBag, {name, trade, level, pile, pro, effectDesc, shortTail}},
        {Builder::Transfer,
         {name, trade, level, pile, &ItemDescription::UseTimes, &ItemDescription::TransferLine, effectDesc, shortTail}},
        {Builder::MulTransfer, {name, trade, level, pile, &ItemDescription::UseTimes, effectDesc, shortTail}},
        {Builder::Card, {name, pile, trade, &ItemDescription::CardDesc, effectPlus, effectDesc, price, shortTail}},
        {Builder::ReputeMedal,
         {name, trade, &ItemDescription::Durability, pro, level, pile, &ItemDescription::Medal, effectPlus, effectDesc, price,
          shortTail}},
        {Builder::SoulEquip,
         {pile, &ItemDescription::SoulEquipName, trade, &ItemDescription::SoulEquipLevel, effectPlus, shortTail}},
        {Builder::SoulPearl, {pile, &ItemDescription::SoulPearl, shortTail}},
        {Builder::VipPet, {name, &ItemDescription::VipPetLevel, effectDesc, shortTail}},
        {Builder::XingHun, {name, effectPlus, &ItemDescription::XingHunExp, effectDesc, price, shortTail}}};
    for (const Section section : sections.at(_builder))
        (this->*section)();
    return std::move(_lines);
}

std::string ItemDescription::Text(int32_t id)
{
    std::string text = id > 0 ? ZelkTexts::TryGet(uint32_t(id)).value_or("") : "";
    return text.starts_with('#') ? "" : text;
}

std::string ItemDescription::Keyed(std::string_view key)
{
    std::string text = ZelkTexts::ByKey(key);
    return text.starts_with('#') ? "" : text;
}

Line& ItemDescription::Add(std::string_view text, const Color& color, int32_t font)
{
    return _lines.emplace_back(Line{.Text = ZelkTexts::Format(text), .Color = color, .Align = Align::Left, .Font = font});
}

void ItemDescription::Pair(std::string_view title, std::string_view value, const Color& color, const Color& valueColor)
{
    Add(title, color);
    if (!value.empty())
        MarkLast(value, valueColor);
}

void ItemDescription::MarkLast(std::string_view text, const Color& color)
{
    _lines.back().Right = ZelkTexts::Format(text);
    _lines.back().RightColor = color;
}

std::string ItemDescription::KindName() const
{
    const std::string name = Text(_row ? _row->NameId : 0);
    return name.empty() && _def ? _def->Name : name;
}

std::string ItemDescription::WithPlayerName(std::string text) const
{
    if (text.find("&name") == text.npos)
        return text;
    return Replace(text, "&name", Replace(Text(8971), "%s", ZelkTexts::Literal(_ctx.PlayerName)));
}

std::string ItemDescription::UpgradeText() const
{
    return _ctx.Upgrade > 0 ? CFormat(ZelkTexts::ByKey("DIALOG_ZHENGLIAOSHI_0325_897_5307"), {*_ctx.Upgrade}) : "";
}

Color ItemDescription::StarColor() const
{
    return ZelkItemDb::StarColor(_ctx.Star.value_or(_row ? _row->Star : _def ? _def->IsMatching : 0));
}

std::optional<int32_t> ItemDescription::DealType() const
{
    return _ctx.DealType ? _ctx.DealType : _ctx.FromShop && _row ? std::optional(_row->DealType) : std::nullopt;
}

bool ItemDescription::MaySell() const
{
    return !(_ctx.DealType.value_or(_row ? _row->DealType : 0) & Items::ItemDealFlags::NoNpcSell)
           && !(_ctx.Count >= 2 && Ghost::ZelkGhostPot::IsGhostItem(_id));
}

void ItemDescription::Name()
{
    constexpr size_t leastLength = 12;
    std::string name = WithPlayerName(KindName().empty() ? ZelkItemDb::Name(_id) : KindName());
    if (Within(EquipTypeById(_id), 1, 11)) {
        if (_ctx.Upgrade > 0)
            name += UpgradeText();
        else if (_builder == Builder::Equip && !(_row && _row->NotRepair && IsEquipTable(_id)))
            name += Text(2752);
    }
    name.append(leastLength - std::min<size_t>(leastLength, Base::Utf16Length(name)), ' ');

    const bool petBag = JiLian::ZelkQianKun::IsPetBagItem(_id);
    const bool switchable = _record && (petBag || ItemRanges::Switchable.Has(_id));
    const bool active = switchable && _record->FunItemActiveFlag & (petBag ? 4 : 1);
    Add(name, active ? Color::Of(243, 224, 9) : StarColor(), Large);
    if (const std::string type = TypeText(_row, _id); !type.empty())
        Add(type);
    if (!switchable)
        return;
    constexpr uint8_t expired = 4;
    const auto* bags = Systems::Running<JiLian::ZelkQianKun>();
    const int32_t state = !active                                      ? 25101
                          : !petBag || !bags || bags->State != expired ? 25121
                          : bags->AnyHatchItem()                       ? 25093
                                                                       : 25103;
    Add(Text(state), Unless(active));
}

void ItemDescription::Curse()
{
    if (_record && _record->CurseLevel)
        Add(CFormat(Keyed("MISC_CHENGXU_XIESI_614_2266"), {int32_t(_record->CurseLevel)}), Color::Of(255, 0, 0));
}

void ItemDescription::Smelt()
{
    if (_row && _row->CanSmelt)
        Add(Text(10743), _useless);
}

void ItemDescription::Trade()
{
    static const std::pair<int32_t, std::vector<int32_t>> dealTypesOfText[] = {
        {NoTradeText, {1, 3, 5, 8, 9, 10, 11, 12, 26}}, {10748, {4, 5, 12}}, {10747, {6, 7, 14}}, {10753, {13}}, {10744, {15}}};
    for (const auto& [text, types] : dealTypesOfText)
        if (std::ranges::count(types, DealType().value_or(0)))
            Add(Text(text), _useless);
}

void ItemDescription::Level()
{
    if (!_row || _row->NeedLevel == 0)
        return;
    const int64_t limit = std::abs(int64_t(_row->NeedLevel));
    const bool met = _row->NeedLevel > 0 ? _ctx.PlayerLevel >= limit : _ctx.PlayerLevel < limit;
    Blank();
    Add(Base::Format("{0} {1}", Text(65001), limit), Unless(_ctx.PlayerLevel >= 0 && !met));
}

void ItemDescription::Pile()
{
    if (_row && !Within(_row->WearTimeLost, 1, 3) && !IsPet(_id) && _row->CanSplice == 0)
        Add(WithNumber(79684, _row->FoldNum));
}

void ItemDescription::Race()
{
    static constexpr int32_t races[] = {18542, 18603, 1818};
    if (_row && _row->NeedRace >= 0)
        Add(Text(4513) + Text(_row->NeedRace < 3 ? races[_row->NeedRace] : 0));
}

void ItemDescription::Pro()
{
    static constexpr std::pair<int32_t, int32_t> professions[] = {{0x101, 48356}, {0x202, 48355}, {0x4, 48359},
                                                                  {0x10, 48358},  {0x20, 25508},  {0x40, 92555}};
    if (!_row || _row->NeedPro <= 0)
        return;
    const bool anybody = _row->NeedPro == 0xFFFF;
    std::vector<std::string> names;
    for (const auto& [bits, text] : professions)
        if (_row->NeedPro & bits)
            names.push_back(Text(text));
    Add(Text(82645) + " " + (anybody ? Text(92578) : Base::Join(names, Text(7848))),
        Unless(_ctx.PlayerProBit >= 0 && !anybody && !(_row->NeedPro >> _ctx.PlayerProBit % 32 & 1)));
}

void ItemDescription::Sex()
{
    if (_row && Within(_row->NeedSex, 0, 3))
        Add(Text(13550 + _row->NeedSex), Unless(_row->NeedSex <= 1 && _ctx.PlayerSex >= 0 && _ctx.PlayerSex != _row->NeedSex));
}

void ItemDescription::Durability()
{
    using Items::ZelkWear::Client;
    if (!_row)
        return;
    if (_row->WearMax == -1)
        Add(Text(26801), Named("Lasting"));
    else if (_row->WearMax > 0)
        Add(Base::Format("{0} {1}/{2}", Text(92613), Client(_ctx.Wear >= 0 ? *_ctx.Wear : _row->WearMax), Client(_row->WearMax)));
    if (_row->NotRepair == 1)
        Add(Text(1824), Named("Subordinate"));
}

void ItemDescription::Beset()
{
    if (_row && _row->BesetPoint > 0)
        Centred(WithNumber(3240, _row->BesetPoint), Named("Subordinate"));
}

void ItemDescription::DeathDrop()
{
    if (_row && _row->DropWhenDead == 1)
        Centred(Text(1436), Named("Subordinate"));
    else if (ItemRanges::Gold.Has(_id))
        Centred(Text(34112), _normal);
}

void ItemDescription::CompoundGem()
{
    const auto gem = ZelkItemTipData::GemCompound(_id);
    if (!gem)
        return;
    const auto [level, above, upTo] = *gem;
    Blank();
    Add(WithNumber(10742, level));
    Add(Replace(Text(92259), "[%d-%d]", Base::Format("[{0}-{1}]", int64_t(above) + 1, upTo)));
}

void ItemDescription::StatusLimit() { Add(Text(_id == LordsMount ? 78075 : 78076), Unless(_id == LordsMount && !_ctx.CityLord)); }

void ItemDescription::Amulet()
{
    if (_row && _row->Amulet)
        Centred(Text(18607), _normal);
}

void ItemDescription::Horse()
{
    const auto* ride = ItemRanges::Ride.Has(_id) ? ZelkItemTipData::Ride(_id) : nullptr;
    if (!ride)
        return;
    const std::string speed = std::to_string(int64_t(ride->RunSpeedLevel) * 10);
    Blank();
    Add(Text(2721));
    Add(Replace(Replace(Text(31759), "%d%%", speed + "%"), "%d", speed));
    Add(Replace(Text(92263), "&001", Base::ToText(ride->MountTime, "0.0")));
}

void ItemDescription::UseTimes()
{
    if (!_row)
        return;
    const bool endless = _row->WearMax == -1;
    const std::string color = ColorCode(_normal);
    const std::string text = ReplaceFirst(ReplaceFirst(Text(endless ? 92285 : 92286), "%s", color), "%s", color);
    Add(endless ? ReplaceFirst(text, "%s", Text(25112))
                : Replace(text, "%d /%d", Base::Format("{0} /{1}", _row->WearMax, _row->WearMax)));
}

void ItemDescription::TransferLine() { Add(Replace(Text(92284), "%s", ColorCode(_normal))); }

void ItemDescription::CardDesc()
{
    static constexpr std::pair<const char*, const char*> types[] = {
        {"MISC_CHENGXU_XIESI_637_2289", "MISC_CHENGXU_XIESI_638_2290"},
        {"MISC_CHENGXU_XIESI_639_2291", "MISC_CHENGXU_XIESI_640_2292"},
        {"MISC_CHENGXU_XIESI_641_2293", "MISC_CHENGXU_XIESI_642_2294"},
        {"MISC_CHENGXU_XIESI_643_2295", "MISC_CHENGXU_XIESI_644_2296"}};
    static constexpr const char* holes[] = {"1，2，3，4", "2，3，4", "3，4", "4", "5"};
    const bool typed = _record && Within(_record->CardType, 0, 3);
    const std::pair<int32_t, std::string> facts[] = {
        {25097, typed ? Keyed(types[_record->CardType].first) : ""},
        {25113, typed ? Keyed(types[_record->CardType].second) : ""},
        {25108, _record && Within(_record->CardRank, 1, 5) ? holes[_record->CardRank - 1] : ""}};
    for (const auto& [title, value] : facts) {
        Blank();
        Add(Text(title));
        Add(value);
    }
}

void ItemDescription::Medal()
{
    if (!_record || _record->MedalNeedRepute < 0)
        return;
    Add(CFormat(Keyed("MISC_CHENGXU_XIESI_645_2297"), {_record->MedalNeedRepute}),
        Unless(_ctx.PlayerRepute >= 0 && _ctx.PlayerRepute < _record->MedalNeedRepute));
    Add(CFormat(Keyed("MISC_CHENGXU_XIESI_646_2298"), {_record->MedalExp, _record->MedalNeedExp}));
}

void ItemDescription::SoulEquipName()
{
    if (ItemRanges::WarFlag.Has(_id))
        Add(KindName() + (_ctx.Upgrade > 0 ? UpgradeText() : Keyed("LABEL_CHONGWUMIANGBAN_0901_033_1016"))
                + (_record && _record->ItemFlagEx & 1 ? Keyed("MISC_CHENGXU_XIESI_777_2429") : ""),
            StarColor(), Large);
}

void ItemDescription::SoulEquipLevel()
{
    static constexpr const char* grades[] = {"MISC_CHENGXU_XIESI_865_2517", "MISC_CHENGXU_XIESI_619_2271",
                                             "MISC_CHENGXU_XIESI_620_2272", "MISC_CHENGXU_XIESI_621_2273",
                                             "MISC_CHENGXU_XIESI_622_2274"};
    if (!ItemRanges::WarFlag.Has(_id))
        return;
    const int32_t level = _row ? _row->NeedLevel : 0;
    Add(CFormat(Keyed(LevelKey), {Keyed("MISC_CHENGXU_XIESI_617_2269"), level}), Unless(Within(_ctx.PlayerLevel, 0, level - 1)));
    Blank();
    Add(Keyed("MISC_CHENGXU_XIESI_618_2270") + (_id <= 720999 ? Keyed(grades[(_id - ItemRanges::WarFlag.First) / 200]) : ""),
        _useless);
    Blank();
}

void ItemDescription::SoulPearl()
{
    static constexpr const char* grades[] = {"MISC_CHENGXU_XIESI_625_2277", "MISC_CHENGXU_XIESI_626_2278",
                                             "MISC_CHENGXU_XIESI_627_2279", "MISC_CHENGXU_XIESI_628_2280",
                                             "MISC_CHENGXU_XIESI_629_2281"};
    const int32_t level = _row ? _row->NeedLevel : 0;
    const Color color = Unless(Within(_ctx.PlayerLevel, 0, level - 1));
    Add(KindName(), _normal, Large);
    Blank();
    Add(Keyed("MISC_CHENGXU_XIESI_623_2275"));
    Add(Keyed("MISC_CHENGXU_XIESI_624_2276")
        + Keyed(grades[ItemRanges::SoulPearl.Has(_id) ? (_id - ItemRanges::SoulPearl.First) / 200 : 0]));
    Add(CFormat(Keyed(LevelKey), {Keyed("MISC_CHENGXU_XIESI_631_2283"), level}), color);
    Blank();
    Add(Keyed("MISC_CHENGXU_XIESI_632_2284"), color);
    Blank();
}

void ItemDescription::VipPetLevel() { Add(Text(92300) + std::to_string(_row ? _row->NeedLevel : 0)); }

void ItemDescription::XingHunExp()
{
    if (const auto* row = XingHun::ZelkXingHun::Params().Update.Find(_id))
        Add(CFormat(Keyed("MISC_CHENGXU_XIESI_647_2299"), {_record ? _record->XingHunExp : 0, row->UpdateExp}));
}

void ItemDescription::Pack()
{
    constexpr int32_t end = -1, money = -2, experience = -3;
    const ZelkItemTipData::Pack* pack = ZelkItemTipData::LgcPack(_id);
    if (!pack)
        return;
    for (const auto& [id, count] : *pack) {
        if (id == end)
            break;
        if (count <= 0)
            continue;
        const ZelkItemTipRow* row = ZelkItemTipData::Get(id);
        Add(id == experience ? WithNumber(92299, count)
            : id == money    ? Replace(Text(92298), "%s", MoneyText(count))
                             : Base::Format("{0} :{1}", Text(row ? row->NameId : 0), count));
    }
}

void ItemDescription::EffectDesc()
{
    if (!_row || _row->EffectDesc == -1)
        return;
    Blank();
    Add(Text(25119));
    Add(Text(_row->EffectDesc));
}

void ItemDescription::Remain()
{
    constexpr int32_t whileOnline = 1, always = 2, permanent = 10, hour = 3600, day = 24 * hour;
    if (!_row)
        return;
    const Color color = Named("RemainTime");
    if (_row->WearTimeLost == permanent)
        Centred(Text(25120), color);
    if (!Within(_row->WearTimeLost, 1, 3) || _row->WearMax < 1)
        return;
    const int32_t left = _ctx.Wear >= 0 ? *_ctx.Wear : _row->WearMax;
    Centred(left <= day ? WithNumbers(9388, left / hour, left % hour / 60) : WithNumbers(9387, left / day, left % day / hour),
            color);
    if (_row->WearTimeLost == always || _row->WearTimeLost == whileOnline)
        Centred(Text(_row->WearTimeLost == always ? 9385 : 9376), color);
}

void ItemDescription::Description()
{
    constexpr int32_t descriptionFont = 22;
    if (_row && _row->InfoId > 0)
        Add(WithPlayerName(Text(_row->InfoId)), Desc, descriptionFont);
}

void ItemDescription::Engraved()
{
    if (!_record || !(_record->FunItemActiveFlag & 2))
        return;
    Separator();
    Centred(Text(25118), Color::Of(209, 167, 24));
}

void ItemDescription::Price()
{
    const auto add = [this](const std::string& text) { Centred(text, Named("Price")); };
    const int64_t value = _ctx.PriceValue;
    switch (_ctx.Price) {
    case PriceKind::None: return;
    case PriceKind::MasterExchange: return add(Replace(Text(81378), "&001", std::to_string(value)));
    case PriceKind::Honour: return add(WithNumber(92260, value));
    case PriceKind::Stall: return StallPrice();
    case PriceKind::Sell: return MaySell() ? add(Text(10990) + " " + MoneyText(value)) : void();
    case PriceKind::BuyBack:
        return MaySell() ? add(Replace(Keyed("DIALOG_ZHENGLIAOSHI_0407_524_6646"), "%s", MoneyText(value))) : void();
    case PriceKind::ShopBuy:
        const std::string money = Text(18539) + " " + MoneyText(value);
        if (_ctx.PricePoints < 1)
            return add(money);
        return add(Replace(value < 1 ? Replace(Text(35280), "%s", Text(18539)) : Replace(Text(35279), "%s %s", money), "%d",
                           std::to_string(_ctx.PricePoints)));
    }
}

void ItemDescription::StallPrice()
{
    const Color color = Named("Price");
    const auto total = [count = std::max(1, _ctx.Count)](int64_t each) { return std::min(each, INT64_MAX / count) * count; };
    if (_ctx.PriceValue > 0) {
        Add(Text(UnitPriceText) + ZelkNoticeOut::MoneyJyt(_ctx.PriceValue), color);
        Add(Text(92616) + ZelkNoticeOut::MoneyJyt(total(_ctx.PriceValue)), color);
    }
    if (_ctx.PricePoints > 0) {
        Add(CFormat(Text(UnitPointsText), {_ctx.PricePoints}), color);
        Add(Replace(Text(35256), "%6d", Base::Format("{0,6}", total(_ctx.PricePoints))), color);
    }
}

void ItemDescription::Tail()
{
    EffectDesc();
    Price();
    Remain();
    ShortTail();
}

void ItemDescription::ShortTail()
{
    Separator();
    Description();
}

}
