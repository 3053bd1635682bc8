/*
 * Reads and writes item records with one set of functions: Fields and its helpers run the same
 * lines both ways, and ArchiveFields decides whether a member is filled or stored. A record begins
 * with a version and a flag word; the flags tell which members are present and how wide they are,
 * the version which later parts follow. When writing, the flags are computed from the members, so
 * a reader takes the same branches. Effects has to run before HiddenAdvance, which looks at the
 * effect ids. ItemWholeInfo puts its gems behind the item as further records of the same form.
 */
#include "Protocol/Game/Items/ItemWholeInfo.h"

#include "Base/Format.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::AddIf;
using ArchiveExtensions::Has;
using ArchiveExtensions::NoId;

namespace {
constexpr int32_t NoEffect = -1;
}

void ItemZhenFaAttr::Fields(ArchiveFields& f)
{
    // A zero of four bytes stands before the two members, so an attribute takes 12 bytes, not 8.
    f.Constant(int32_t(0));
    f(EffectId, Value);
}

uint16_t ItemBoxInfo::ComputeFlag() const
{
    // The low four bits are set whatever the values are, so the four counters go out even at 255.
    // The expend members go out when they differ from their defaults: with just FreeExpendType
    // set, the flag is 0x0F + 0x10 = 0x1F.
    uint16_t flag = 0x0F;
    AddIf(flag, 0x10, FreeExpendType != NoExpend);
    AddIf(flag, 0x20, FreeExpendParam != -1);
    AddIf(flag, 0x40, ChargeExpendType != NoExpend);
    AddIf(flag, 0x80, ChargeExpendParam != -1);
    return flag;
}

void ItemBoxInfo::Fields(ArchiveFields& f)
{
    // When reading, the computed value is overwritten by the one in the bytes, and the tests below
    // then follow that. A member whose bit is off keeps what it had, so reading needs a new
    // ItemBoxInfo, which ItemChildInfo::Fields provides.
    uint16_t flag = ComputeFlag();
    f(flag);
    const auto present = [&](uint16_t bit, auto& field) {
        if (Has(flag, bit))
            f(field);
    };
    present(0x01, Level);
    present(0x02, UsedNum);
    present(0x04, FreeNum);
    present(0x08, OverCount);
    present(0x10, FreeExpendType);
    present(0x20, FreeExpendParam);
    present(0x40, ChargeExpendType);
    present(0x80, ChargeExpendParam);
    // Comes last on the wire although it is declared first, and has no flag bit.
    f(IsOpen);
}

uint16_t ItemChildInfo::ComputeFlag() const
{
    uint16_t flag = 0;
    AddIf(flag, FLAG_GEM_ZERO, GemNumber == 0);
    // Count 1 sets both count bits and takes no bytes, 200 sets the byte bit alone and takes one,
    // 300 sets neither and takes four. Point works the same way around zero.
    AddIf(flag, FLAG_CONTAIN_ONE, Count == 1);
    AddIf(flag, FLAG_CONTAIN_BYTE, Count >= 0 && Count <= 255);
    AddIf(flag, FLAG_PRICE_ZERO, Price == 0);
    AddIf(flag, FLAG_POINT_ZERO, Point == 0);
    AddIf(flag, FLAG_POINT_BYTE, Point < 256);
    // One width serves all the effect ids of a record, chosen by the largest. Up to 254 it is one
    // byte, up to 65534 two, above that four; an item without effects has -1 as its largest and
    // counts as bytes.
    AddIf(flag, FLAG_EFFECTID_BYTE, MaxEffectId() <= 254);
    AddIf(flag, FLAG_EFFECTID_WORD, MaxEffectId() >= 255 && MaxEffectId() <= 65534);
    AddIf(flag, FLAG_HIRE, Hire.has_value());
    // CompoundStarCount alone decides for the whole compound group: while it is zero, the other
    // three compound members are not written.
    AddIf(flag, FLAG_COMPOUND, CompoundStarCount != 0);
    AddIf(flag, FLAG_MATCHING, MatchingLevel != 0);
    AddIf(flag, FLAG_BOX, Box.has_value());
    AddIf(flag, FLAG_ACTIVE, Active != 0);
    AddIf(flag, FLAG_REPAIR_ZERO, RepairIntensity == 0);
    AddIf(flag, FLAG_HIDE_DEF, HideLevel == -1);
    AddIf(flag, FLAG_GHOST, GhostNpcId != NoId);
    return flag;
}

uint32_t ItemChildInfo::EffectMask() const
{
    // Bit i stands for slot i: effects in slots 0 and 21 give 0x00200001.
    uint32_t mask = 0;
    for (size_t i = 0; i < EffectSlots; i++)
        AddIf(mask, 1u << i, EffectId[i] != NoEffect);
    return mask;
}

int32_t ItemChildInfo::MaxEffectId() const { return *std::ranges::max_element(EffectId); }

void ItemChildInfo::SetEffect(size_t slot, int32_t id, float value, float upper, uint8_t type)
{
    // The checked access comes first, so a slot of 32 or more throws before anything is changed,
    // and the plain indexing below can rely on the range.
    EffectId.at(slot) = id;
    EffectValue[slot] = value;
    EffectValueUp[slot] = upper;
    EffectValueType[slot] = type;
}

bool ItemChildInfo::ReadChild(ArchiveReader& reader)
{
    ArchiveFields f(reader);
    Fields(f);
    return Version != 0;
}

void ItemChildInfo::WriteChild(ArchiveWriter& writer, uint8_t panel) const
{
    // Fields takes its members by reference and is not const, so a copy is written. It also lets
    // the panel differ in the bytes while this item keeps its own.
    ItemChildInfo placed = *this;
    placed.Panel = panel;
    ArchiveFields f(writer);
    placed.Fields(f);
}

void ItemChildInfo::Fields(ArchiveFields& f)
{
    const uint8_t version = f.Stamp(CurrentVersion, Version);
    const uint16_t flags = f.Stamp(ComputeFlag(), FlagRead);
    f(Erid, ExcelId, Panel, X, Y);
    f.Optional(!Has(flags, FLAG_GEM_ZERO), GemNumber, 0);
    // A count of 1 has the byte bit as well, so the one bit must be tested too, or a byte would be
    // read that was not written.
    if (Has(flags, FLAG_CONTAIN_BYTE) && !Has(flags, FLAG_CONTAIN_ONE))
        f.As<uint8_t>(Count);
    else
        f.Optional(!Has(flags, FLAG_CONTAIN_ONE), Count, 1);
    f(Wear);
    f.Optional(!Has(flags, FLAG_PRICE_ZERO), Price, 0);
    if (Has(flags, FLAG_POINT_BYTE) && !Has(flags, FLAG_POINT_ZERO))
        f.As<uint8_t>(Point);
    else
        f.Optional(!Has(flags, FLAG_POINT_ZERO), Point, 0);
    // The oldest version ends here; the members below keep the values they had.
    if (version == 0)
        return;

    f.Optional(!Has(flags, FLAG_REPAIR_ZERO), RepairIntensity, 0);
    Hidden(f, flags);
    f.Optional(Has(flags, FLAG_GHOST), GhostNpcId, NoId);
    // Active has no bytes of its own, just its flag bit, so a value of 5 comes back as 1.
    // LevelupItemLevel is checked when writing because it goes out as one byte, where 300 would
    // not fit.
    if (f.Reading())
        Active = Has(flags, FLAG_ACTIVE) ? 1 : 0;
    else if (LevelupItemLevel < 0 || LevelupItemLevel > 255)
        throw Base::ArgumentOutOfRange("LevelupItemLevel");
    f.As<uint8_t>(LevelupItemLevel);
    if (Has(flags, FLAG_COMPOUND))
        f(CompoundCount, CompoundScore, CompoundStarScore, CompoundStarCount);
    if (version >= 3)
        f(DealType);
    f.Optional(Has(flags, FLAG_MATCHING), MatchingLevel, 0);
    Effects(f, flags);
    // The parts must exist before their members can be read into them, and starting from new ones
    // gives absent members their defaults. When writing, the flags came from has_value, so the
    // tests below agree with them.
    if (f.Reading()) {
        Hire = Has(flags, FLAG_HIRE) ? std::optional(ItemHireInfo()) : std::nullopt;
        Box = Has(flags, FLAG_BOX) ? std::optional(ItemBoxInfo()) : std::nullopt;
    }
    if (Hire)
        Hire->Fields(f, version);
    if (Box)
        Box->Fields(f);
    f(EspItemNum, ItemOrigin);
    HiddenAdvance(f, version);
    Later(f, version);
}

void ItemChildInfo::Hidden(ArchiveFields& f, uint32_t flags)
{
    // Cleared first because the early return for a missing HideLevel would otherwise leave old
    // values in place.
    if (f.Reading())
        HideStr = HideDex = HideCom = HideWis = 0;
    if (Has(flags, FLAG_HIDE_DEF)) {
        if (f.Reading())
            HideLevel = -1;
        return;
    }
    if (!f.Reading() && (HideLevel < 0 || HideLevel > 126))
        throw Base::ArgumentOutOfRange("HideLevel");
    f.As<int8_t>(HideLevel);
    // A second mask, computed for writing and replaced by the one in the bytes when reading.
    // HideStr 5 and HideCom 2 give 1 + 4 = 5, and just these two values follow.
    uint8_t values = 0;
    AddIf(values, HIDE_STR, HideStr != 0);
    AddIf(values, HIDE_DEX, HideDex != 0);
    AddIf(values, HIDE_COM, HideCom != 0);
    AddIf(values, HIDE_WIS, HideWis != 0);
    f(values);
    f.Optional(Has(values, HIDE_STR), HideStr, 0);
    f.Optional(Has(values, HIDE_DEX), HideDex, 0);
    f.Optional(Has(values, HIDE_COM), HideCom, 0);
    f.Optional(Has(values, HIDE_WIS), HideWis, 0);
}

void ItemChildInfo::Effects(ArchiveFields& f, uint32_t flags)
{
    uint32_t mask = EffectMask();
    f(mask);
    const auto used = [&](size_t slot) { return (mask >> slot & 1) != 0; };
    // The record goes column by column: the ids of all used slots, then their values, upper values
    // and types. A slot that is not used takes no bytes and reads back as -1, -1, -1 and 255,
    // unlike the 0, 0 and 1 of a new item.
    for (size_t i = 0; i < EffectSlots; i++)
        if (used(i) && Has(flags, FLAG_EFFECTID_BYTE))
            f.As<uint8_t>(EffectId[i]);
        else if (used(i) && Has(flags, FLAG_EFFECTID_WORD))
            f.As<uint16_t>(EffectId[i]);
        else
            f.Optional(used(i), EffectId[i], NoEffect);
    for (size_t i = 0; i < EffectSlots; i++)
        f.Optional(used(i), EffectValue[i], -1);
    for (size_t i = 0; i < EffectSlots; i++)
        f.Optional(used(i), EffectValueUp[i], -1);
    for (size_t i = 0; i < EffectSlots; i++)
        f.Optional(used(i), EffectValueType[i], 255);
}

void ItemChildInfo::HiddenAdvance(ArchiveFields& f, uint8_t version)
{
    if (version >= 5) {
        f(HideAdOpCount, HideAdFlag);
        // The arrays hold five entries. If the bytes say 7, five indexes and five values are read
        // and the count becomes 5, so later loops over it stay inside the arrays.
        const size_t kept = std::min(size_t(HideAdOpCount), HideAdOpLogMax);
        if (f.Reading())
            HideAdOpCount = uint8_t(kept);
        for (size_t i = 0; i < kept; i++)
            f(HideAdOpIndex[i]);
        for (size_t i = 0; i < kept; i++)
            f(HideAdOpValue[i]);
        // Slots 21 to 23 are looked at, and an initial value is present just for those in use;
        // this is why the ids must be known by now.
        for (size_t i = 0; i < HideAdEffectNumber; i++)
            if (EffectId[HideAdEffectIndex + i] != NoEffect)
                f(HideAdInitValue[i]);
    } else {
        HideAdOpCount = 0;
    }
    // Without logged operations the current effect values count as the initial ones and replace
    // those just read. This also fills them for versions below 5.
    if (f.Reading() && HideAdOpCount == 0)
        std::copy_n(EffectValue.begin() + HideAdEffectIndex, HideAdEffectNumber, HideAdInitValue.begin());
}

/// What each version added.
void ItemChildInfo::Later(ArchiveFields& f, uint8_t version)
{
    // The steps follow the byte order, so a new version belongs at the end. Reading version 9, for
    // example, stops after Transfer and leaves the rest as it was; writing runs through all of
    // them.
    if (version >= 6)
        f(SubEffectFlag);
    if (version >= 7)
        f(FunItemActiveFlag);
    if (version >= 8)
        f(ItemFlagEx);
    if (version >= 9)
        f(Transfer);
    if (version >= 10)
        f(CardRank, CardType, CardHoleCount, CardHoleIndex);
    if (version >= 11)
        f(ShowStyle);
    if (version >= 12)
        f(MedalType, MedalLevel, MedalNeedRepute, MedalNeedExp, MedalExp);
    if (version >= 13)
        f(MulTransfer);
    if (version >= 14)
        f(HoleIndex);
    if (version >= 15) {
        f.Bool8(HasZhenFa);
        // The flag just read or written decides whether the lists follow: a zero of four bytes,
        // then one list for each of the six positions.
        if (HasZhenFa) {
            f.Constant(int32_t(0));
            for (auto& attributes : ZhenFa)
                f.List<int32_t>(attributes);
        }
    }
    if (version >= 16)
        f(CurseLevel);
    if (version >= 17)
        f(GhostExp);
    if (version >= 18)
        f(TreasurePhy, TreasureX, TreasureZ);
    if (version >= 19)
        f(XingHunExp);
    if (version >= 20)
        f(SealEffectId, SealEffectValue);
    if (version >= 21) {
        f.Bool8(SoulLockFood);
        f(SoulSwallowDegree, SoulLevel, SoulBaseAttrLevel, SoulBaseAttrExp, SoulSkillId);
    }
}

std::optional<ItemWholeInfo> ItemWholeInfo::TryRead(std::string_view bytes, int32_t& consumed)
{
    // Set before anything can fail, so each early return leaves -1.
    consumed = -1;
    if (bytes.empty())
        return std::nullopt;
    ArchiveReader reader(bytes);
    std::optional<ItemWholeInfo> info(std::in_place);
    try {
        // The result of ReadChild is not used: an item of version 0 is accepted too.
        info->ReadChild(reader);
        // Checked before the first gem is read, so a count such as 200 makes no gems. Five is
        // already too many.
        if (info->GemNumber > MaxGems)
            return std::nullopt;
        for (uint8_t i = 0; i < info->GemNumber; i++)
            info->Gems.emplace_back().ReadChild(reader);
    } catch (const ArchiveUnderflowException&) {
        return std::nullopt;
    }
    // Bytes behind the last gem are allowed; the position tells a caller where the next record
    // starts.
    consumed = reader.Position();
    return info;
}

void ItemWholeInfo::Write(ArchiveWriter& writer, std::optional<uint8_t> panel) const
{
    if (Gems.size() > MaxGems)
        throw Base::InvalidState(Base::Format("at most {0} gems (istemci {1} taşta tüm mesajı atar)", MaxGems, Gems.size()));
    // The copy takes the item part without the gem list. GemNumber is set from the list before
    // WriteChild, because the flag for no gems is computed from it. A given panel applies to the
    // item, while each gem keeps its own.
    ItemChildInfo item = *this;
    item.GemNumber = uint8_t(Gems.size());
    item.WriteChild(writer, panel.value_or(Panel));
    for (const ItemChildInfo& gem : Gems)
        gem.WriteChild(writer);
}

std::string ItemWholeInfo::ToArray() const
{
    // Counts 320 bytes for the item and for each gem, so two gems give 960.
    ArchiveWriter writer(int32_t(320 * (1 + Gems.size())));
    Write(writer);
    return std::move(writer).ToArray();
}

}
