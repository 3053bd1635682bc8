/*
 * Reads and writes the record of a hired pet in compact form. ItemHireInfo::Fields serves both
 * directions through ArchiveFields, so the layout is stated once. Two flag words, one at the start
 * and one in the middle, tell which fields are present and how wide they are. Writing derives them
 * from the values; reading replaces them with the words from the archive. The order of the fields
 * and the flag bits are therefore part of the format.
 */
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::AddIf;
using ArchiveExtensions::Has;
using ArchiveExtensions::NoId;

namespace {

// Each limit is one below the largest value of its width, so the value with all bits set goes out
// in the next wider form: 254 fits a byte, 255 takes a word.
constexpr int64_t Most32 = 4294967294;
constexpr int32_t MostByte = 254, MostWord = 65534;

// Width bits overlap: a count of 100 sets both the byte and the word bit, so code that uses them
// must test the narrower one first.
enum Flags : uint16_t {
    F_CRID = 0x0001,
    F_EXP32 = 0x0002,
    F_LEVEL1 = 0x0004,
    F_COMPOSED = 0x0008,
    F_SUC_B = 0x0010,
    F_SUC_W = 0x0020,
    F_TOT_B = 0x0040,
    F_TOT_W = 0x0080,
    F_DEATH = 0x0100,
    F_HONOR0 = 0x0200,
    F_HONOR32 = 0x0400,
    F_LEAVE0 = 0x0800,
    F_LEAVE_W = 0x1000,
    F_SCORE_W = 0x2000,
    F_RANDAD = 0x4000,
};

/// The lowest bits tell which skills there are.
enum MoreFlags : uint16_t {
    // Bits 0 to 4 belong to the skills, which leaves room for five; a sixth would collide with
    // this bit.
    X_LOCK = 0x0020,
    X_LUCK_W = 0x0040,
    X_STAR_B = 0x0080,
    X_STAR_W = 0x0100,
    X_KIND_B = 0x0200,
    X_KIND_W = 0x0400,
    X_TYPE_B = 0x0800,
    X_TYPE_W = 0x1000,
    X_TEXP_B = 0x2000,
    X_TEXP_W = 0x4000,
    X_PIPEI = 0x8000,
};

// The byte form is tested first because a small value has both bits set. With neither bit the full
// int32 is used.
void ZipInt(ArchiveFields& f, int32_t& value, bool asByte, bool asWord)
{
    if (asByte)
        f.As<uint8_t>(value);
    else if (asWord)
        f.As<uint16_t>(value);
    else
        f(value);
}

// Three forms: nothing for 0, 32 bits, or the full 64. Zero also sets F_HONOR32, so F_HONOR0 has
// to be ruled out before the 32-bit form is chosen.
void Honor(ArchiveFields& f, int64_t& honor, uint16_t flags)
{
    if (!Has(flags, F_HONOR0) && Has(flags, F_HONOR32))
        f.As<uint32_t>(honor);
    else
        f.Optional(!Has(flags, F_HONOR0), honor, 0);
}

// The same scheme one size down: nothing for 0, a word up to 65534, otherwise 32 bits.
void Leave(ArchiveFields& f, uint32_t& seconds, uint16_t flags)
{
    if (!Has(flags, F_LEAVE0) && Has(flags, F_LEAVE_W))
        f.As<uint16_t>(seconds);
    else
        f.Optional(!Has(flags, F_LEAVE0), seconds, 0);
}

void Luck(ArchiveFields& f, float& luck, bool asHundredths)
{
    if (!asHundredths) {
        f(luck);
        return;
    }
    // When reading, this first value comes from the old luck and is replaced by the next line. The
    // short form keeps two decimals: 1.25 travels as 125.
    uint16_t hundredths = uint16_t(Base::ToInt(luck * 100));
    f(hundredths);
    if (f.Reading())
        luck = float(hundredths) * 0.01f;
}

}

std::string ItemArchive::ReadShortName(ArchiveReader& reader, int32_t bufLen)
{
    // Caps the length at bufLen - 1, the same limit that WriteShortName applies.
    return reader.Utf16(std::min(int32_t(reader.U8()), bufLen - 1));
}

void ItemArchive::WriteShortName(ArchiveWriter& writer, std::string_view text, int32_t bufLen)
{
    // Cuts at the first NUL; without one, find gives npos and the whole text is kept.
    std::string name(text.substr(0, text.find('\0')));
    ArchiveFields(writer).ShortText(name, size_t(bufLen) - 1);
}

void ItemHireSkill::Fields(ArchiveFields& f)
{
    f(SkillItemId, Level);
    f.Bool32(IsActived);
}

uint16_t ItemHireInfo::ComputeFlags() const
{
    uint16_t flags = 0;
    AddIf(flags, F_CRID, HousecardCrid != NoId);
    AddIf(flags, F_EXP32, Exp <= Most32);
    AddIf(flags, F_LEVEL1, Level == 1);
    AddIf(flags, F_COMPOSED, ComposeTotalNumb >= 1);
    AddIf(flags, F_SUC_B, ComposeSucNumb <= MostByte);
    AddIf(flags, F_SUC_W, ComposeSucNumb <= MostWord);
    AddIf(flags, F_TOT_B, ComposeTotalNumb <= MostByte);
    AddIf(flags, F_TOT_W, ComposeTotalNumb <= MostWord);
    AddIf(flags, F_DEATH, IsDeath);
    AddIf(flags, F_HONOR0, Honor == 0);
    AddIf(flags, F_HONOR32, Honor <= Most32);
    AddIf(flags, F_LEAVE0, LeaveActiveSeconds == 0);
    AddIf(flags, F_LEAVE_W, LeaveActiveSeconds < 65535);
    AddIf(flags, F_SCORE_W, Score < 65535);
    AddIf(flags, F_RANDAD, RandAdEffect);
    return flags;
}

uint16_t ItemHireInfo::ComputeMoreFlags() const
{
    uint16_t flags = 0;
    // Skill i owns bit i, which Fields tests again by shifting the word.
    for (size_t i = 0; i < Skills.size(); i++)
        AddIf(flags, 1u << i, Skills[i].SkillItemId != NoId);
    AddIf(flags, X_LOCK, LockPlayerGid != NoId);
    AddIf(flags, X_LUCK_W, LuckPoint * 100 < 65530.0f);
    AddIf(flags, X_STAR_B, StarLevel <= MostByte);
    AddIf(flags, X_STAR_W, StarLevel <= MostWord);
    AddIf(flags, X_KIND_B, Kind <= MostByte);
    AddIf(flags, X_KIND_W, Kind <= MostWord);
    AddIf(flags, X_TYPE_B, ItemType <= MostByte);
    AddIf(flags, X_TYPE_W, ItemType <= MostWord);
    AddIf(flags, X_TEXP_B, TotalExp <= MostByte);
    AddIf(flags, X_TEXP_W, TotalExp <= MostWord);
    AddIf(flags, X_PIPEI, PiPeiNum <= MostByte);
    return flags;
}

void ItemHireInfo::Fields(ArchiveFields& f, uint8_t version)
{
    // Computed when reading too, but then the next line overwrites it, so the old contents of the
    // object don't affect the layout.
    uint16_t flags = ComputeFlags();
    f(flags);
    f.Optional(Has(flags, F_CRID), HousecardCrid, NoId);
    if (Has(flags, F_EXP32))
        f.As<uint32_t>(Exp);
    else
        f(Exp);
    // Level 1 takes no byte; the reader restores it from the flag alone.
    if (!Has(flags, F_LEVEL1))
        f.As<uint8_t>(Level);
    else if (f.Reading())
        Level = 1;
    f.Bool8(RandAdEffect);
    f.Bit(flags, F_DEATH, IsDeath);
    // When reading a record without this flag, the three compose fields keep what the object held
    // before, so read into a fresh one.
    if (Has(flags, F_COMPOSED)) {
        ZipInt(f, ComposeSucNumb, Has(flags, F_SUC_B), Has(flags, F_SUC_W));
        ZipInt(f, ComposeTotalNumb, Has(flags, F_TOT_B), Has(flags, F_TOT_W));
        f(ComposeRandValue);
    }
    // Below version 2 PraisePoint exists only for composed pets. Reader and writer must use the
    // same version, or the fields after it shift.
    if (Has(flags, F_COMPOSED) || version >= 2)
        f(PraisePoint);
    // The qualifier is needed because the member Honor hides the free function of that name.
    Game::Honor(f, Honor, flags);
    if (Has(flags, F_SCORE_W))
        f.As<uint16_t>(Score);
    else
        f(Score);
    Leave(f, LeaveActiveSeconds, flags);
    f.As<int8_t>(State);
    if (f.Reading())
        Name = ItemArchive::ReadShortName(f.Reader(), NameBuffer);
    else
        ItemArchive::WriteShortName(f.Writer(), Name, NameBuffer);
    if (Has(flags, F_RANDAD))
        f.As<uint8_t>(ActivePosX);

    uint16_t more = ComputeMoreFlags();
    f(more);
    for (size_t i = 0; i < Skills.size(); i++)
        f.Optional(more >> i & 1, Skills[i], {});
    f.Optional(Has(more, X_LOCK), LockPlayerGid, NoId);
    Luck(f, LuckPoint, Has(more, X_LUCK_W));
    ZipInt(f, StarLevel, Has(more, X_STAR_B), Has(more, X_STAR_W));
    ZipInt(f, Kind, Has(more, X_KIND_B), Has(more, X_KIND_W));
    ZipInt(f, ItemType, Has(more, X_TYPE_B), Has(more, X_TYPE_W));
    ZipInt(f, TotalExp, Has(more, X_TEXP_B), Has(more, X_TEXP_W));
    f(PetIndex);
    f.Bool8(IsLocked);
    f(EfMatchNum, BkEffect);
    f.Bool8(CopyItem);
    f(PiPeiNum);
}

void ItemHireInfo::Read(ArchiveReader& reader, uint8_t version)
{
    ArchiveFields f(reader);
    Fields(f, version);
}

void ItemHireInfo::Write(ArchiveWriter& writer, uint8_t version) const
{
    ArchiveFields f(writer);
    const_cast<ItemHireInfo*>(this)->Fields(f, version);    // writing changes nothing
}

}
