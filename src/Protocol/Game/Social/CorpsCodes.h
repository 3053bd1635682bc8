/*
 * Holds the numeric codes of guild messages as plain enums, each in a namespace, so that names
 * such as Leader or NoCorps can recur and values convert to integers without a cast. The codes go
 * into messages as they are, so renumbering one changes the protocol. Two helpers work on them:
 * OfRank turns a rank into its default rights, and IsConsume picks out the money operations that
 * count as spending.
 */
#pragma once

#include <cstdint>

// The numbers in the messages of guilds (corps).
namespace Zelk::Protocol::Game {

// Code inside CorpsErr that writes NoCorps unqualified gets the error code 2, not this id.
constexpr uint32_t NoCorps = 0xFFFFFFFF;    // in place of a guild's id

/// What a request asks for, and what a reply tells.
namespace CorpsOp {
// The numbers have gaps, such as 10, 11, 21 and 22, so check the value of an entry added in the
// middle. Three long lists have codes of their own for begin, rows and end: names from 36, guilds
// from 40 and the money log from 54.
enum : uint16_t {
    Create = 0,
    Delete = 1,
    ApplyJoin = 2,
    CancelJoin = 3,
    RefuseJoin = 4,
    Join = 5,
    DeleteMember = 6,
    DelMemberInfo = 7,
    Leave = 8,
    SetRights = 9,
    LevelUp = 12,
    SetMinister = 13,
    SetPresbyter = 14,
    AddHallMember = 15,
    DropMember = 16,
    LeaveHall = 17,
    SetProclamation = 18,
    AddAnnouncement = 19,
    DelAnnouncement = 20,
    ApplyFriend = 23,
    AddFriend = 24,
    DelFriend = 25,
    RefreshBillboard = 26,
    PointChange = 27,
    PointChangeAll = 28,
    PointClearAll = 29,
    MoneyChange = 30,
    GiveLeader = 31,
    AddNewHall = 32,
    SetHallLeader = 33,
    DelHallMember = 35,
    AllId2NameBegin = 36,
    AllId2Name = 37,
    AllId2NameEnd = 38,
    SingleId2Name = 39,
    AllCorpsBegin = 40,
    AllCorps = 41,
    AllCorpsEnd = 42,
    SingleCorpsList = 43,
    AllCorpsPage = 44,
    QueryInfo = 45,
    QueryMembers = 46,
    QueryRank = 48,
    QueryApply = 49,
    QueryHall = 50,
    QueryHalls = 51,
    QueryStructure = 52,
    QueryAnnouncement = 53,
    MoneyLogBegin = 54,
    MoneyLog = 55,
    MoneyLogMore = 56,
    MoneyLogEnd = 57,
    MemberOnline = 58,
    NoticeFlagStart = 59,
    NoticeFlagOver = 60,
    NoticePoint = 61,
    NoticeMoney = 62,
    NoticeLevelUpItem = 63,
    TextMsg = 64,
};
}

/// Why the server refuses.
namespace CorpsErr {
// CorpsMessages::Error sends one of these in the parameter where a success has its CorpsOp, so 2
// means NoCorps in a failure and ApplyJoin in a success.
enum : uint16_t {
    NoDo = 1,
    NoCorps = 2,
    NameSame = 3,
    AlreadyInCorps = 4,
    NameDirty = 5,
    NameEmpty = 6,
    NoApply = 7,
    NoRights = 9,
    CannotDelSelf = 12,
    TargetInCorps = 13,
    TargetNotHere = 14,
    CreateLowLevel = 15,
    CreateNoItem = 17,
    NameExists = 18,
    AddMemberInCorps = 19,
    AddMemberNoApply = 20,
    AlreadyMaxLevel = 21,
    LevelUpNoMoney = 22,
    AlreadyDropped = 23,
    NotInCorps = 24,
    TargetNotInCorps = 25,
    Sql = 26,
    WrongHallType = 27,
    FullHalls = 29,
    AlreadyHallHead = 30,
    HallHeadExists = 31,
    NoHall = 34,
    NotExistHall = 35,
    ProclamationNoMoney = 36,
    AnnouncementFull = 37,
    AnnouncementTooLong = 38,
    HaveOtherPosition = 39,
    GiveLeaderOffline = 40,
    MemberFull = 41,
    ApplyFull = 42,
    JoinLowLevel = 43,
    MaxMinisters = 44,
    MaxPresbyters = 45,
    MaxHallMembers = 46,
    CreateCooldown = 47,
    JoinCooldown = 48,
    JoinCooldownLeader = 51,
    JoinLowLevelLeader = 52,
    GiveLeaderCooldown = 53,
    MaxFriends = 54,
    SameFriend = 55,
    InvalidCorps = 56,
    FriendSelf = 57,
    FriendNotLeader = 58,
    FriendLeaderOffline = 59,
    FriendNoMoney = 60,
    FriendRefused = 61,
    DelFriendNotLeader = 62,
    NotFriend = 63,
    DelFriendSelf = 64,
    DelFriendNoMoney = 65,
    NotEnoughMoney = 66,
    TooMuchMoney = 67,
    NoMoreMoneyLog = 68,
    NotEnoughLevelUpItem = 69,
    TooMuchLevelUpItem = 70,
    PlayerNotEnoughLevelUpItem = 71,
    NewMemberCannot = 72,
    LevelUpNoItem = 73,
    LevelUpNoActivity = 74,
    ChangeLeaderInEscort = 75,
    FriendOtherNoMoney = 77,
    ChangeLeaderInSiege = 78,
    DeleteCorpsInSiege = 79,
    DeleteMemberInSiege = 80,
    Unknown = 81,
};
}

/// The smaller number is the higher rank.
namespace CorpsRank {
// The numbers 4 to 8 have no name, and Member and NotMember lie above them, so the test rank <=
// HallHead leaves out both.
enum : uint16_t { Leader = 0, Minister = 1, Presbyter = 2, HallHead = 3, Member = 9, NotMember = 1000 };
}

namespace CorpsHallType {
// Count is one above the highest value, not the number of names: 2 and 3 have none here.
enum : uint32_t { Command = 0, QingLong = 1, XuanWu = 4, Common = 5, CrossBattle = 6, Count = 7 };
}

namespace CorpsRights {
// Grant to Proclamation are single bits to be combined with a bitwise or; the entries named after
// ranks are ready-made combinations of them.
enum : uint32_t {
    Grant = 0x1,
    Disband = 0x2,
    Recruit = 0x10,
    Dismiss = 0x20,
    HallCreate = 0x200,
    HallSetLeader = 0x800,
    HallAddMember = 0x2000,
    HallDelMember = 0x4000,
    CancelApplyJoin = 0x8000,
    AddAnnouncement = 0x10000,
    DelAnnouncement = 0x20000,
    LevelUp = 0x40000,
    SetMinister = 0x80000,
    SetPresbyter = 0x100000,
    DropMember = 0x200000,
    Proclamation = 0x400000,

    // What a rank has unless the server says otherwise.
    Leader = 0xFFFFFFFF,
    // All bits but 0x2, so everything except Disband.
    Minister = 0xFFFFFFFD,
    // The cleared bits are 0x31E02: besides Disband a presbyter lacks HallCreate, HallSetLeader,
    // AddAnnouncement and DelAnnouncement, and two bits that have no name here.
    Presbyter = 0xFFFCE1FD,
    // This is 0x200000 + 0x4000 + 0x2000 + 0x20 + 0x10: DropMember, HallDelMember, HallAddMember,
    // Dismiss and Recruit.
    HallHead = 0x00206030,
    None = 0,
};

constexpr uint32_t OfRank(uint32_t rank)
{
    // The rank is the index, so the order must follow CorpsRank from 0 to 3. The bound check keeps
    // Member (9) and NotMember (1000) out of the table and gives them None.
    constexpr uint32_t byRank[] = {Leader, Minister, Presbyter, HallHead};
    return rank <= CorpsRank::HallHead ? byRank[rank] : None;
}
}

/// Why the guild's money changed.
namespace CorpsMoneyOp {
enum : int32_t {
    Push = 0,
    Pop = 1,
    ConsumeLevelUp = 2,
    ConsumeOccupyNpc = 3,
    ConsumeCityOccupy = 4,
    ConsumeFriendCorps = 5,
    ConsumeCorpsScene = 6,
    ConsumeCrossBattle = 7,
    ConsumeHousecarl = 8,
    ConsumeEnd = 9,
    ConsumeUndo = 10,
    PushQxCityOccupy = 11,
};

// A half-open range: 2 to 8 count, while ConsumeEnd (9) only marks the border. ConsumeUndo (10) is
// outside in spite of its name, and so is Pop (1).
constexpr bool IsConsume(int32_t op) { return op >= ConsumeLevelUp && op < ConsumeEnd; }
}

}
