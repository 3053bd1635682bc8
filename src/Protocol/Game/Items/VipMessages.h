/*
 * Declares the messages of the VIP cards and VIP pets: their numbers, the records in their
 * payloads, and the functions that build and read them. What the cards offer travels as a
 * VipCardInfo and what the player holds as a VipCardStateMsg, both of which turn themselves into
 * messages. Pets go through VipPetMessages instead, alone or as a list, and ReadInfo gives them
 * back as a vector. Requests are added to an HPackChainWriter and read back by parsers that return
 * an optional.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

// Only references to it are used here, so a declaration is enough. Code that touches its members
// needs the full definition.
struct PropBlock;

namespace VipLevel {
enum : int32_t { Expired = 0, Normal = 1, Max = 4 };
}
namespace VipCardType {
// Count sizes the arrays of both card records, so a new card goes before it and lengthens Flags,
// Price and Minutes.
enum : int32_t { Tian, Deity, King, Count };
}
namespace VipCardInfoMsg {
enum : uint16_t { SetParam, PlayerState, FunItemState };
}
namespace VipCardResult {
enum : uint16_t {
    GetOk,
    GetFail,
    GetAlready,
    BagFull,
    GoldShort,
    BuyCardSuccess,
    TimeSpill,
    DelCard,
    TransportInvalid,
    OpenTrade,
    NameSign
};
}

/// What a card can do: a bit each.
namespace VipFun {
// The values are consecutive bit positions, not masks: PetBagItem is 3, so its mask is 1 << 3. Buy
// comes after End and has no entry in CfgKeys.
enum : int32_t {
    DoubleExpItem,
    PetExpItem,
    FiveTaskExpItem,
    PetBagItem,
    ShoutItem,
    AskQuItem,
    AnytimeRepair,
    BackToCity,
    AutoKillNoPearl,
    AnywhereBuyMed,
    AnywhereOpenDepot,
    AnytimeToAnywhere,
    DiffNameShow,
    TeamExtraExp,
    TeamExpPrize,
    FreeAdvAutoKill,
    VipOnlineServer,
    LeaveExp,
    FreeTrain,
    WorldShout,
    BuyPrice,
    SellPrice,
    LongTengKill,
    PkValueFall,
    Vip24Hour,
    End,
    Buy
};
// Found by position, because several keys are spelled unlike their enumerators: LeaveExp is 17,
// and CfgKeys[17] is "LeaveExpPre". A forgotten string would still compile and leave a null
// pointer at the end.
constexpr std::array<const char*, End> CfgKeys = {
    "DoubleExpItem",     "PetExpItem",        "FiveTaskExpItem",   "PetBagItem",         "ShoutItem",
    "AskQuItem",         "AnyTimeRepairItem", "AnytimeTOBackCity", "AutoKillNoUsePearl", "AnywhereBuyMed",
    "AnywhereOpenDepot", "AnytimeToAnywhere", "DiffNameShow",      "TeamExtraExp",       "TeamExpPrize",
    "FreeAdvAutoKill",   "VipOnlineServer",   "LeaveExpPre",       "FreeTrainState",     "WorldShoutSplit",
    "RepairPriceFall",   "SellNpcPrice",      "LongTengZhanKill",  "PkValueFall",        "Vip24HourServer"};
}

namespace VipCardParam {
enum : int32_t { Load, ExtraExp, SayShort, NpcBuyDes, NpcSellAsc, DragonShort, CrimeFallFast, Count = 8 };
// Load has no key, so the keys are shifted by one: ExtraExp is 1 but its key is CfgKeys[0], and
// CrimeFallFast is 6 with CfgKeys[5].
constexpr std::array<const char*, 6> CfgKeys = {"ExtraExpInTeamParam", "SayInWorldShortParam", "BuyItemInNpcParam",
                                                "SellItemToNpcParam",  "DragonSkillSpeedUp",   "CrimeFallSpeedUp"};
}

/// What the three cards do and cost.
struct VipCardInfo : FeatureRecord<VipCardInfo> {
    // ParamCount repeats VipCardParam::Count, and the two must change together. The last named
    // parameter is 6, so Params[7] has no name.
    static constexpr size_t GiveItemCount = 38, ParamCount = 8;

    // Indexed by card type, like Price: Flags[VipCardType::King] is the third entry. 64 bits leave
    // room beyond the 25 positions before VipFun::End.
    std::array<uint64_t, VipCardType::Count> Flags = {};
    std::array<int32_t, GiveItemCount> GiveItem = {};
    std::array<uint32_t, VipCardType::Count> Price = {};
    std::array<float, ParamCount> Params = {};

    void Fields(ArchiveFields& f);
    SPackMessage ToSPack() const;
    static VipCardInfo Parse(std::string_view data) { return FromBytes(data); }
};

/// The cards of the player.
struct VipCardStateMsg : FeatureRecord<VipCardStateMsg> {
    uint32_t OwnCard = 0;
    // One entry for each card type, in the order of VipCardType.
    std::array<uint32_t, VipCardType::Count> Minutes = {};
    uint64_t FunState = 0;

    void Fields(ArchiveFields& f);
    SPackMessage ToSPack() const;
    static VipCardStateMsg Parse(std::string_view data) { return FromBytes(data); }
};

namespace VipMessages {

constexpr uint16_t N = NoPara, NuplVipCardName = 176;

SPackMessage Level(int32_t level);
SPackMessage EndTime(uint64_t unixSeconds);
SPackMessage BeforeReliveOk();
SPackMessage CardResult(uint16_t code, uint16_t p2, uint16_t p3, const std::vector<int32_t>& data = {});
std::vector<int32_t> CardResultData(const SPackMessage& m);
PropBlock& VipCardNameProp(PropBlock& b, bool shown);

struct Operate {
    uint16_t Fun = 0;
    std::optional<int32_t> Scene;
};
HPackMessage AddBeforeRelive(HPackChainWriter& w);
HPackMessage AddOperate(HPackChainWriter& w, uint16_t fun, std::optional<int32_t> scene = {});
// The two optionals differ: an empty result means no operation was read, while an Operate with an
// empty Scene is an operation that came without one.
std::optional<Operate> ParseOperate(const HPackMessage& m);

}

namespace VipPetFun {
enum : uint16_t {
    Begin,
    Passivity,
    GetItem,
    GetMoney,
    OpenUi,
    GotoPos,
    AddVipPet,
    AddFood,
    Delete,
    Show,
    NoShow,
    DrawAllItem,
    End
};
}
namespace VipPetReturn {
// Not interchangeable with VipCardResult, though the first five values line up: TransportInvalid
// is 8 there and 9 here.
enum : uint16_t {
    GetOk,
    GetFail,
    GetAlready,
    GetBagFull,
    GoldShort,
    FoodSpill,
    DelPet,
    NoFood,
    EatOk,
    TransportInvalid,
    OpenUi,
    VipNameSign,
    DeleteOk,
    SkillNoUnlock,
    SkillUse,
    MaxFood,
    LevelUp,
    LevelDown
};
}
namespace VipPetInfoKind {
enum : uint16_t { AllPets = 1, OnePet = 2, PetAdded = 3 };
}

struct VipPetInfo : FeatureRecord<VipPetInfo> {
    int32_t Id = 0, TypeId = 0, Level = 0, Growth = 0, Food = 0, IsShow = 0;
    std::vector<int32_t> Used;    // functions, today

    void Fields(ArchiveFields& f);
};

struct VipPetRequest {
    uint16_t Fun = 0, Para2 = 0, InfoId = 0;
    uint32_t PetId = 0;

    // Takes no value for Para2, which a request has besides its function, pet and info id.
    static HPackMessage Add(HPackChainWriter& w, uint16_t fun, uint32_t petId, uint16_t infoId);
    static std::optional<VipPetRequest> Parse(const HPackMessage& m);
};

namespace VipPetMessages {
// The caller chooses the kind, since a single pet can be sent for more than one reason; All needs
// no such argument.
SPackMessage One(uint16_t kind, const VipPetInfo& pet);
SPackMessage All(const std::vector<VipPetInfo>& pets);
SPackMessage Result(uint16_t code);
SPackMessage LevelUp(int32_t petId, int32_t level);
std::pair<uint16_t, std::vector<VipPetInfo>> ReadInfo(const SPackMessage& m);    // throws ArchiveUnderflowException
}

}
