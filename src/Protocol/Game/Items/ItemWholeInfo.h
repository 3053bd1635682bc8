/*
 * Holds an item as the program keeps it between reading and writing: a large record with an
 * optional pet and box, and a whole item that adds gems to it. The defaults are part of the
 * format, because a member left out of the bytes for holding its default must get that same value
 * when read. Callers fill the members and call Write or ToArray, or get an item from TryRead;
 * versions and flags are handled inside.
 */
#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"

#include <array>
#include <optional>

namespace Zelk::Protocol::Game {

// An array initialised with {} is filled with zeros, which would not mark a slot as empty. This
// gives another start value to all elements, as in EffectId, where -1 means empty.
template <typename T, size_t count>
constexpr std::array<T, count> FilledWith(T value)
{
    std::array<T, count> filled;
    filled.fill(value);
    return filled;
}

/// Names in item records: a byte counts the units, and no more than fit into a buffer are read or written.
namespace ItemArchive {

std::string ReadShortName(ArchiveReader& reader, int32_t bufLen);
void WriteShortName(ArchiveWriter& writer, std::string_view text, int32_t bufLen);    // ends at its first zero

}

/// A place that a transport item remembers.
struct ItemTransferPos : ArchiveRecord<ItemTransferPos> {
    // Six bytes on the wire, 1 + 1 + 2 + 2, so the seven places of MulTransfer take 42.
    uint8_t Grp = 255;
    uint8_t Phy = 255;
    int16_t X = 0;
    int16_t Z = 0;
    void Fields(ArchiveFields& f) { f(Grp, Phy, X, Z); }
};

struct ItemZhenFaAttr {
    int32_t EffectId = 0;
    float Value = 0;
    void Fields(ArchiveFields& f);
};

struct ItemHireSkill {
    uint32_t SkillItemId = 0xFFFFFFFF;    // none
    int32_t Level = 0;
    bool IsActived = false;
    void Fields(ArchiveFields& f);
};

/// The pet that an item holds.
struct ItemHireInfo {
    // These fix the lengths of the arrays below.
    static constexpr size_t SkillCount = 5, MatchCount = 8;
    static constexpr int32_t NameBuffer = 20;

    uint32_t HousecardCrid = 0xFFFFFFFF;
    int64_t Exp = 0;
    int32_t Level = 1;
    int32_t TotalExp = 0;
    int32_t ComposeSucNumb = 0;
    int32_t ComposeTotalNumb = 0;
    float ComposeRandValue = 0;
    int32_t State = 0;
    bool IsDeath = false;
    bool RandAdEffect = false;
    float PraisePoint = 0;
    int64_t Honor = 0;
    uint32_t Score = 0;
    uint32_t LeaveActiveSeconds = 0;
    int32_t ActivePosX = 0;
    std::string Name = {};
    uint32_t LockPlayerGid = 0xFFFFFFFF;
    float LuckPoint = 0;
    int32_t StarLevel = 0;
    int32_t Kind = 0;
    int32_t ItemType = 0;
    int32_t PetIndex = 0;
    bool IsLocked = false;
    bool CopyItem = false;
    std::array<uint16_t, MatchCount> EfMatchNum = {};
    std::array<float, MatchCount> BkEffect = {};
    std::array<ItemHireSkill, SkillCount> Skills = {};
    int32_t PiPeiNum = 0;

    // The version is that of the item.
    void Fields(ArchiveFields& f, uint8_t version);
    void Read(ArchiveReader& reader, uint8_t version);
    void Write(ArchiveWriter& writer, uint8_t version) const;

private:
    uint16_t ComputeFlags() const;
    uint16_t ComputeMoreFlags() const;
};

/// The state of a box that one opens.
struct ItemBoxInfo : ArchiveRecord<ItemBoxInfo> {
    // Stands for no expense and differs from the 0xFFFFFFFF that marks a missing id elsewhere. A
    // type with this value is left out of the bytes, so an id of 0xFFFFFFFF here would be written
    // as a real one.
    static constexpr uint32_t NoExpend = 0xFFFFFFFE;

    uint8_t IsOpen = 0;
    uint8_t Level = 255;
    uint8_t UsedNum = 255;
    uint8_t FreeNum = 255;
    uint8_t OverCount = 255;
    uint32_t FreeExpendType = NoExpend;
    int32_t FreeExpendParam = -1;
    uint32_t ChargeExpendType = NoExpend;
    int32_t ChargeExpendParam = -1;
    void Fields(ArchiveFields& f);
    uint16_t ComputeFlag() const;
};

/// An item, or a gem in it. Always written in the current version; every older one is read.
struct ItemChildInfo {
    // Goes into each written record and switches on the steps in Later. Raising it needs a step
    // there for the new members, with a test for the new number so that older bytes still read
    // correctly.
    static constexpr uint8_t CurrentVersion = 21;
    // The arrays sized by these go out without a length, so another size shifts all that follows.
    // EffectSlots also fills the 32 bits of the effect mask, and the advance effects are slots 21
    // to 23 of the same arrays.
    static constexpr size_t EffectSlots = 32, HideAdOpLogMax = 5, HideAdEffectIndex = 21, HideAdEffectNumber = 3, CardHoleMax = 8,
                            MulTransferPosMax = 7, ZhenFaPositions = 6, SealEffectNumber = 5, SoulBaseEffectNumber = 8,
                            SoulSkillNumber = 6;

    // The bits do not all point the same way: those for zero, one and HIDE_DEF say that a value is
    // left out, the BYTE and WORD ones how wide it is, and the others that something is present or
    // set. All 16 bits are taken.
    enum ItemFlags : uint16_t {
        FLAG_GEM_ZERO = 0x0001,
        FLAG_CONTAIN_ONE = 0x0002,
        FLAG_CONTAIN_BYTE = 0x0004,
        FLAG_PRICE_ZERO = 0x0008,
        FLAG_POINT_ZERO = 0x0010,
        FLAG_POINT_BYTE = 0x0020,
        FLAG_EFFECTID_BYTE = 0x0040,
        FLAG_EFFECTID_WORD = 0x0080,
        FLAG_HIRE = 0x0100,
        FLAG_COMPOUND = 0x0200,
        FLAG_MATCHING = 0x0400,
        FLAG_BOX = 0x0800,
        FLAG_ACTIVE = 0x1000,
        FLAG_REPAIR_ZERO = 0x2000,
        FLAG_HIDE_DEF = 0x4000,
        FLAG_GHOST = 0x8000,
    };
    // Kept in a byte of its own that follows HideLevel, and present just when there is one.
    enum HideBits : uint8_t { HIDE_STR = 1, HIDE_DEX = 2, HIDE_COM = 4, HIDE_WIS = 8 };

    // These two tell what was read. Writing computes both anew, so changing them has no effect on
    // the bytes.
    uint8_t Version = CurrentVersion;    // as read, with the flags
    uint16_t FlagRead = 0;
    uint32_t Erid = 0xFFFFFFFF;       // this very item
    uint32_t ExcelId = 0xFFFFFFFF;    // its kind
    uint8_t Panel = 0;
    uint8_t X = 0;
    uint8_t Y = 0;
    // ItemWholeInfo::Write takes the number from its gem list instead, so adding a gem does not
    // need a change here.
    uint8_t GemNumber = 0;
    int32_t Count = 1;
    int32_t Wear = 0;
    float RepairIntensity = 0;
    uint32_t Price = 0;
    uint32_t Point = 0;

    // An id other than -1 makes a slot used; the three arrays below are written for used slots
    // alone, so a value without an id is lost.
    std::array<int32_t, EffectSlots> EffectId = FilledWith<int32_t, EffectSlots>(-1);    // -1: an empty slot
    std::array<float, EffectSlots> EffectValue = {};
    std::array<float, EffectSlots> EffectValueUp = {};
    std::array<uint8_t, EffectSlots> EffectValueType = FilledWith<uint8_t, EffectSlots>(1);

    // Travels as a single flag bit, so it reads back as 0 or 1.
    uint8_t Active = 0;
    int32_t LevelupItemLevel = 0;    // 0..255
    int32_t CompoundCount = 0;
    int32_t CompoundScore = 0;
    uint16_t CompoundStarScore = 0;
    // Zero here keeps the whole compound group out of the bytes, whatever the other three hold.
    uint16_t CompoundStarCount = 0;
    uint32_t SubEffectFlag = 0;
    uint8_t DealType = 0;
    // At -1 the four values below are not written and read back as zero. Other values outside
    // 0..126 make writing throw.
    int32_t HideLevel = -1;    // none, or 0..126
    int32_t HideStr = 0;
    int32_t HideDex = 0;
    int32_t HideCom = 0;
    int32_t HideWis = 0;
    uint32_t GhostNpcId = 0xFFFFFFFF;
    int32_t GhostExp = 0;
    // Holding a value is what sets the flag for the pet, and likewise for the box below; there is
    // no separate switch.
    std::optional<ItemHireInfo> Hire = {};
    std::optional<ItemBoxInfo> Box = {};
    int32_t EspItemNum = 0;
    uint8_t MatchingLevel = 0;
    uint16_t ItemOrigin = 0;

    // How many entries of the two log arrays count, at most five after reading.
    uint8_t HideAdOpCount = 0;
    uint8_t HideAdFlag = 0;
    std::array<uint8_t, HideAdOpLogMax> HideAdOpIndex = {};
    std::array<float, HideAdOpLogMax> HideAdOpValue = {};
    // The values of effect slots 21 to 23 before the logged operations; after reading with an
    // empty log they equal the current ones.
    std::array<float, HideAdEffectNumber> HideAdInitValue = {};

    uint8_t FunItemActiveFlag = 0;
    uint8_t ItemFlagEx = 0;
    ItemTransferPos Transfer = {};
    int32_t CardRank = -1;
    int32_t CardType = -1;
    int32_t CardHoleCount = 0;
    std::array<int32_t, CardHoleMax> CardHoleIndex = {};
    uint8_t ShowStyle = 0;
    int32_t MedalType = 0;
    int32_t MedalLevel = 0;
    int32_t MedalNeedRepute = -1;
    int32_t MedalNeedExp = -1;
    int32_t MedalExp = -1;
    std::array<ItemTransferPos, MulTransferPosMax> MulTransfer = {};
    uint8_t HoleIndex = 0;
    // Has to be true for the lists below to be written; filling them is not enough.
    bool HasZhenFa = false;
    std::array<std::vector<ItemZhenFaAttr>, ZhenFaPositions> ZhenFa = {};
    uint8_t CurseLevel = 0;
    uint8_t TreasurePhy = 255;
    int16_t TreasureX = 0;
    int16_t TreasureZ = 0;
    int64_t XingHunExp = 0;
    std::array<uint32_t, SealEffectNumber> SealEffectId = FilledWith<uint32_t, SealEffectNumber>(0xFFFFFFFF);
    std::array<int32_t, SealEffectNumber> SealEffectValue = {};
    bool SoulLockFood = false;
    uint16_t SoulSwallowDegree = 0;
    uint32_t SoulLevel = 0;
    std::array<uint32_t, SoulBaseEffectNumber> SoulBaseAttrLevel = {};
    std::array<uint32_t, SoulBaseEffectNumber> SoulBaseAttrExp = {};
    std::array<uint32_t, SoulSkillNumber> SoulSkillId = FilledWith<uint32_t, SoulSkillNumber>(0xFFFFFFFF);

    bool ReadChild(ArchiveReader& reader);    // false for the oldest version, which says little
    void WriteChild(ArchiveWriter& writer) const { WriteChild(writer, Panel); }
    void WriteChild(ArchiveWriter& writer, uint8_t panel) const;    // throws ArgumentOutOfRange

    uint16_t ComputeFlag() const;
    uint32_t EffectMask() const;
    int32_t MaxEffectId() const;
    void SetEffect(size_t slot, int32_t id, float value, float upper, uint8_t type);

private:
    // One function for both directions, which is why it is not const: reading changes the members
    // through it. The four below are parts of it and work at its position in the bytes, so they
    // cannot be called on their own.
    void Fields(ArchiveFields& f);
    void Hidden(ArchiveFields& f, uint32_t flags);
    void Effects(ArchiveFields& f, uint32_t flags);
    void HiddenAdvance(ArchiveFields& f, uint8_t version);
    void Later(ArchiveFields& f, uint8_t version);
};

/// An item with its gems.
struct ItemWholeInfo : ItemChildInfo {
    static constexpr size_t MaxGems = 4;
    // The size of an item in the current version with no gems, effects, pet or box and the other
    // optional members left out: 32 bytes up to the advance flag and 274 for what Later adds.
    // Older versions are shorter, version 0 as little as 18, so this is no lower limit for
    // TryRead.
    static constexpr size_t MinWireSize = 306;

    std::vector<ItemChildInfo> Gems = {};

    /// None when the bytes end early or tell of too many gems; `consumed` is then -1.
    static std::optional<ItemWholeInfo> TryRead(std::string_view bytes, int32_t& consumed);
    // The panel, if given, replaces that of the item in the bytes alone. An out-of-range level in
    // the item or a gem throws ArgumentOutOfRange.
    void Write(ArchiveWriter& writer, std::optional<uint8_t> panel = {}) const;    // throws InvalidState for too many gems
    std::string ToArray() const;
};

}
