/*
 * Declares the numbers, records and helpers of the family messages. A payload from a player goes
 * through KindredRequests; the answer is a record turned into bytes, which KindredMessages puts
 * into a packet with its paras. The order on the wire is set by each record's Fields function, not
 * by the order of the members here.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

/// Families. The answer to a query may say that nothing has changed (`IsOld`); it then ends behind its head.
namespace Zelk::Protocol::Game {

// A forward declaration is enough, since the type is used here only by reference.
struct PropBlock;

namespace KindredOp {
// Entries without a number go on from the one before: CancelApply is 8, and then comes a jump to
// 11. An entry put into a run would shift those behind it.
enum : uint16_t {
    Create,
    CreateIcon,
    ModifyIcon,
    AddMember,
    DelMember,
    Leave,
    Discard,
    Apply,
    CancelApply,
    Announce = 11,
    RefuseApply = 12,
    SetRights = 19,
    Contribute = 20
};
}
namespace KindredQuery {
enum : uint16_t { NameList, Info, Members, Items, Icon, Applies, Announce, SelfInfo };
}
namespace KindredNotice {
// Some names also appear in KindredOp with other numbers: Leave is 2 here and 5 there, so the two
// sets must not be mixed.
enum : uint16_t {
    ApplyIn = 1,
    Leave,
    MemberLess,
    Discard,
    AddMember,
    JoinKindred = 12,
    CancelJoin,
    BeDiscard,
    RightsChange = 16,
    RefuseJoin = 19
};
}
namespace KindredPro {
enum : uint8_t { Member, Shaikh, ShaikhAssistant };    // the second is the head
}
namespace KindredRights {
// Single bits that can be combined. Shaikh is all six together: 1 + 2 + 4 + 8 + 16 + 32 = 63.
enum : uint16_t { Recruit = 1, AgreePk = 2, Delete = 4, Announce = 8, SendPk = 16, GiveUpNpc = 32, Shaikh = 63 };
}
namespace KindredErr {
// The numbers have gaps, so a run restarts at each explicit value: NotInKindred is 12,
// InvalidMember 16, AddHasKindred 38.
enum : uint16_t {
    SameName = 1,
    LowLevel,
    NoMoney,
    NameDirty,
    AnnounceDirty,
    NameTooLong,
    NoCreateItem = 8,
    NoKindred = 11,
    NotInKindred,
    NoRights,
    NoCountry = 15,
    InvalidMember,
    MemberFull = 21,
    DbModify = 24,
    RepeatAdd = 31,
    DelTooSoon = 36,
    AddNoApply,
    AddHasKindred,
    ApplyFull = 51,
    ApplyRepeat,
    ApplyHasKindred,
    AnnounceTooLong = 71
};
}

namespace KindredWire {

// In UTF-16 units, without a terminator.
constexpr size_t MaxShortName = 19;
// Marks an absent id. Zero does not: KindredInfo::Fields would take an NpcId of 0 for an NPC that
// the family holds.
constexpr uint32_t NoId = 0xFFFFFFFF;

void Name(ArchiveWriter& w, std::string name);
inline std::string Name(ArchiveReader& r) { return r.Utf16(r.U8()); }
inline void Text(ArchiveWriter& w, std::string_view text) { FeatureWire::LongText(w, text); }
inline std::string Text(ArchiveReader& r) { return FeatureWire::LongText(r); }
// The casts keep the bits, so a negative value comes back unchanged: -1 travels as 64 set bits.
inline void I64(ArchiveWriter& w, int64_t value) { w.U64(uint64_t(value)); }
inline int64_t I64(ArchiveReader& r) { return int64_t(r.U64()); }

struct Named {    // a player or a family
    uint32_t Id = NoId;
    std::string Name = {};

    void Fields(ArchiveFields& f);
    bool operator==(const Named&) const = default;
};
std::string PlayerName(uint32_t roleId, std::string_view name);
std::optional<Named> ParsePlayerName(std::string_view data);

}

// The defaults matter in reading: an unchanged answer fills nothing behind KindredId, and an older
// layout leaves the last members as they are here.
struct KindredInfo : FeatureRecord<KindredInfo> {
    bool IsOld = false;
    uint32_t KindredId = KindredWire::NoId, CreatorId = KindredWire::NoId;
    int32_t Country = 0;
    uint32_t IconId = KindredWire::NoId;
    int64_t Activity = 0, Cachet = 0;
    uint32_t NpcId = KindredWire::NoId;    // that the family holds; such a record can be read, but not written
    std::string Name = {}, CreatorName = {};
    int64_t CreateTime = 0;
    // Part of the body, so an unchanged answer does not bring it.
    uint16_t Version = 0;
    std::string NpcIntro = {};
    uint16_t Level = 1;
    int64_t Money = 0;
    uint16_t BussyLevel = 1, FightLevel = 1, ExpShareLevel = 1;
    int32_t WorldLevel = 0;

    void Fields(ArchiveFields& f);
};

struct KindredMemberInfo : FeatureRecord<KindredMemberInfo> {
    uint32_t RoleId = 0;
    int32_t CurActivity = 0;
    uint8_t KindredPro = 0, Profession = 0, Level = 0;
    std::string Name = {};
    uint16_t Rights = 0;

    void Fields(ArchiveFields& f);
};

// The head holds the family's id, and the version comes only in the body. An unchanged answer
// therefore leaves Version at 0 in a fresh record.
struct KindredMemberList : FeatureRecord<KindredMemberList> {
    bool IsOld = false;
    uint32_t KindredId = KindredWire::NoId;
    uint16_t Version = 0;
    std::vector<KindredMemberInfo> Members = {};

    void Fields(ArchiveFields& f);
};

// Covers no single family, so its head has the version in place of an id, and that version has 32
// bits where the other records have 16.
struct KindredNameList : FeatureRecord<KindredNameList> {
    bool IsOld = false;
    uint32_t Version = 0;
    std::vector<KindredWire::Named> Items = {};

    void Fields(ArchiveFields& f);
};

struct KindredItemList : FeatureRecord<KindredItemList> {
    bool IsOld = false;
    uint32_t KindredId = KindredWire::NoId;
    uint16_t Version = 0;
    std::vector<uint32_t> ExcelIds = {};

    void Fields(ArchiveFields& f);
};

// Has no Fields function, unlike the other records here: it can only be written.
struct KindredIcon {
    uint32_t KindredId = KindredWire::NoId, IconId = KindredWire::NoId;
    std::string Data = {};

    std::string ToArray() const;
};

struct KindredApplyInfo : FeatureRecord<KindredApplyInfo> {
    uint32_t RoleId = 0;
    int64_t ApplyTime = 0;
    uint8_t Level = 0, Profession = 0;
    std::string Name = {};

    void Fields(ArchiveFields& f);
};

struct KindredApplyList : FeatureRecord<KindredApplyList> {
    bool IsOld = false;
    uint16_t Version = 0;
    std::vector<KindredApplyInfo> Items = {};

    void Fields(ArchiveFields& f);
};

// As in the list of applications, the version is in the head and arrives even when the text does
// not.
struct KindredAnnounce : FeatureRecord<KindredAnnounce> {
    bool IsOld = false;
    uint16_t Version = 0;
    std::string Text = {};

    void Fields(ArchiveFields& f);
};

namespace KindredMessages {

constexpr uint16_t N = NoPara;
constexpr uint16_t IdProp = 126, PostProp = 127, IconProp = 128;    // properties of a member's character

SPackMessage Base(uint16_t op, bool ok, uint16_t error, std::string payload = {});
// For answers whose Para2 is some other number than the 1 or 0 that Base puts there.
SPackMessage BaseRaw(uint16_t para1, uint16_t para2, uint16_t para3, std::string payload = {});
SPackMessage Query(uint16_t type, uint16_t error, std::string payload = {});
SPackMessage Notice(uint16_t type, std::string payload = {}, uint16_t para2 = N, uint16_t para3 = N);
// Adds all three properties to the given block and hands back a reference, so that calls can be
// chained.
PropBlock& Kindred(PropBlock& block, uint32_t kindredId, uint8_t post, uint32_t iconId);
std::string U32Pair(uint32_t a, uint32_t b);

}

namespace KindredRequests {

// NameBufferChars counts the terminator, so a family's name has at most nine units.
constexpr size_t NameBufferChars = 10, MaxAnnounceChars = 1024;

std::string NameData(std::string_view name);
std::string U32Data(std::initializer_list<uint32_t> values);

// As the server reads them.
enum class NameCheck : uint8_t { Ok, Malformed, TooLong, Empty };
// The string has text only with Ok; with the other results it is empty.
std::pair<NameCheck, std::string> CreateName(std::string_view payload);
// Gives nothing unless the payload is exactly n numbers long.
std::optional<std::vector<uint32_t>> U32s(std::string_view payload, size_t n);
std::string AnnounceText(std::string_view payload);
std::optional<std::pair<uint32_t, uint16_t>> Query(std::string_view payload);    // id and version

}

}
