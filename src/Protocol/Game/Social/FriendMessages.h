/*
 * Declares the friend messages that the server sends, the readers for what players ask, and the
 * entry record they share. Wherever a message names a list, its type travels in Para3, in both
 * directions, and the same number selects the list's limit.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

#include <array>

/// A player's lists of other players.
namespace Zelk::Protocol::Game {

namespace FriendListType {

// Count must stay last: it is the bound that Limit checks against.
enum : uint8_t { Friend, Enemy, Common, Black, Count };

// The numbers follow the order of the enum, so Enemy (1) gives 20 and Common (2) gives 30. A new
// type needs its own number here, or the index would run past the array; Count and above give 0.
constexpr int32_t Limit(uint8_t type) { return type < Count ? std::array{50, 20, 30, 20}[type] : 0; }

}

/// The answer to a friend request.
namespace FriendReply {
enum : uint16_t { Refuse, Accept, Closed, AcceptMutual };
}

struct FriendInfo : FeatureRecord<FriendInfo> {
    static constexpr uint8_t NoProfession = 255;

    uint32_t GlobalId = 0;
    bool Online = false;
    uint8_t Forbid = 0;
    uint8_t Profession = NoProfession;
    uint32_t Level = 0;    // 0: unknown
    uint32_t Friendliness = 0xFFFFFFFF;
    std::string Name = {};

    void Fields(ArchiveFields& f);
    bool operator==(const FriendInfo&) const = default;
};

namespace FriendMessages {

constexpr uint16_t N = NoPara;
constexpr int32_t NameChars = 20;    // of a fixed field

SPackMessage Request(const FriendInfo& requester, uint8_t type);
SPackMessage Added(const FriendInfo& player, uint8_t type);
SPackMessage Failed(uint16_t error, const FriendInfo& player, uint8_t type);
SPackMessage List(uint8_t type, const std::vector<FriendInfo>& entries);
SPackMessage Online(bool online, uint32_t globalId, std::string_view name);
SPackMessage Deleted(uint8_t type, uint32_t globalId);
SPackMessage FriendLevel(uint32_t globalId, uint16_t level);
SPackMessage PlayerNotOnline(std::string_view name);

struct Listed {
    uint8_t Type;
    std::vector<FriendInfo> Entries;
};
Listed ParseList(const SPackMessage& m);

struct Presence {
    bool Online;
    uint32_t GlobalId;
    std::string Name;
};
Presence ParseOnline(const SPackMessage& m);

}

/// The readers are the server's. A payload that breaks their rules gives nothing.
namespace FriendRequests {

constexpr uint16_t ByName = 1;

std::string NameData(std::string_view name);

struct Wanted {
    // MakeFriend fills exactly one of GlobalId and Name, depending on Para1.
    std::optional<uint32_t> GlobalId;
    std::optional<std::string> Name;
    uint8_t Type;
};
std::optional<Wanted> MakeFriend(const HPackMessage& m);

struct Answered {
    // Para1 as it came, so it may hold a number outside FriendReply.
    uint16_t Answer;
    uint32_t GlobalId;
    uint8_t Type;
};
std::optional<Answered> MakeFriendReturn(const HPackMessage& m);

struct Unwanted {
    uint32_t GlobalId;
    uint8_t Type;
};
std::optional<Unwanted> Delete(const HPackMessage& m);

}

}
