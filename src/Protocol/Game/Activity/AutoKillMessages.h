/*
 * Holds the numbers, settings and message builders for automatic hunting. AutoKillSetInfo is the
 * record that both sides exchange as a block of fixed size; AutoKillVipReturn is a reply taken
 * apart, with that block when it came along. The enums go into the first parameter of a message,
 * except AutoKillBits, which numbers bits inside the settings. All these values and the order of
 * fields are wire format.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/HPackChainWriter.h"

#include <array>

namespace Zelk::Protocol::Game {

namespace AutoKillOp {
// Counts from 0 without gaps, so BuyAdvance is 7. Insert nothing in between, or later numbers
// shift.
enum : uint16_t { Query, ApplyVip, CancelVip, Begin, End, QueryPearl, SaveSet, BuyAdvance };
}
namespace AutoKillReturn {
// 3 and 4 are left out, and counting goes on from 5: SceneForbidden is 8.
enum : uint16_t { Query, Started, PearlOut, NewPearl = 5, AdvanceInfo, GmTime, SceneForbidden };
}
namespace AutoKillAdvanceOp {
enum : uint16_t { Repair, Decompose, RewardTask };
}

/// The numbers of the bits of AutoKillSetInfo::PickFlags. Classes that name them derive from this.
struct AutoKillBits {
    enum : int32_t {
        PisMoney,
        PisEquip,
        PisGem,
        PisAll,
        PisMedic,
        PisOther,
        PisUpdate,
        // Bit 7 is left out. From here the count runs on to PisExp, bit 16.
        PisShort = 8,
        PisMid,
        PisLong,
        PisSmart,
        PisParty,
        PisRevive,
        PisRepair,
        PisDecompose,
        PisExp
    };
};

/// How a player wants to hunt. The server keeps it.
struct AutoKillSetInfo : FeatureRecord<AutoKillSetInfo> {
    // Size must match what Fields writes, or Parse refuses the server's own settings. Changing a
    // count changes Size too.
    static constexpr size_t Size = 105, SkillCount = 16, MedicCount = 4;
    static constexpr uint8_t NoSkill = 255;

    AutoKillSetInfo();

    uint32_t PickFlags = 0;
    std::array<uint8_t, 4> StarLv{1, 1, 0, 0};    // equipment, gems, upgrade items, what is decomposed
    uint8_t IsSet = 0;                            // the player has saved it
    // Not initialized here; this and SkillInterval are filled by the constructor. The two belong
    // together by index.
    std::array<uint8_t, SkillCount> SkillPos;
    std::array<int32_t, SkillCount> SkillInterval;    // seconds
    std::array<int32_t, MedicCount> MedicInterval{};

    static std::optional<AutoKillSetInfo> Parse(std::string_view b);
    // The mask keeps the shift within 32 bits, so 33 is read as bit 1.
    bool Has(int32_t pis) const { return PickFlags >> (pis & 31) & 1; }
    // Clears the bit first, then puts it in when `on`. From flags 5, Set(1, true) gives 7 and
    // Set(0, false) gives 4.
    void Set(int32_t pis, bool on) { PickFlags = (PickFlags & ~(1u << (pis & 31))) | uint32_t(on) << (pis & 31); }
    bool Equals(const AutoKillSetInfo& o) const { return *this == o; }
    bool operator==(const AutoKillSetInfo&) const = default;
    void Fields(ArchiveFields& f);
};

// ParseVipReturn fills this by position, so a field put in between would shift the values after
// it.
struct AutoKillVipReturn {
    uint16_t Type = 0;
    uint16_t IsVip = 0;    // the hunt is allowed; of a refusal, its code
    uint16_t PearlSeconds = 0;
    uint32_t LeftSeconds = 0, AdvanceSeconds = 0, Result = 0;
    // None when the data held no complete settings.
    std::optional<AutoKillSetInfo> Set = {};

    std::string ToString() const;
};

namespace AutoKillMessages {

constexpr uint16_t N = NoPara;
// Three uint32_t. The settings begin at this offset.
constexpr size_t TimesSize = 12;    // of the three numbers before the settings

// Parameters that are not given go out as N, and data as empty.
void AddQuery(HPackChainWriter& w, uint16_t op, uint16_t para2 = N, std::string_view data = {});
void AddAdvance(HPackChainWriter& w, uint16_t op, uint16_t para2, std::optional<uint32_t> d0 = {});
std::optional<uint32_t> AdvanceData(const HPackMessage& m);

SPackMessage VipReturn(uint16_t type, uint16_t isVip, uint16_t pearlSeconds, uint32_t left, uint32_t advance, uint32_t result,
                       const std::optional<AutoKillSetInfo>& set = {});
SPackMessage QueryReturn(uint16_t pearlSeconds, uint32_t left, const std::optional<AutoKillSetInfo>& set);
SPackMessage SceneForbidden(uint16_t err);
SPackMessage RepairReturn(int32_t result);
SPackMessage Tip();
std::optional<AutoKillVipReturn> ParseVipReturn(const SPackMessage& m);

}

}
