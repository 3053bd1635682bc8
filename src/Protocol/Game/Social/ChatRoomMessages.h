#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

/// Chat rooms: players make them, list them, join them and manage who may speak there.
namespace Zelk::Protocol::Game {

/// A room as its owner makes or changes it.
struct ChatRoomCreateInfo : FeatureRecord<ChatRoomCreateInfo> {
    static constexpr int32_t MaxName = 10, MaxNotice = 128, PasswordSize = 16;

    int32_t Type = 2;
    int32_t RoomId = -1;
    uint16_t MaxMember = 0;
    std::string Password = EmptyPassword();    // its hash
    std::string Name = {}, Notice = {};
    void Fields(ArchiveFields& f);

    static ChatRoomCreateInfo Parse(std::string_view bytes) { return FromBytes(bytes); }
    static std::string HashPassword(std::string_view password);
    static std::string EmptyPassword() { return HashPassword({}); }
    static bool IsNoPassword(std::string_view hash);
};

/// A room as a player sees it who comes in.
struct ChatRoomJoinInfo : FeatureRecord<ChatRoomJoinInfo> {
    int32_t RoomId = 0;
    std::string MasterName = {}, Notice = {};
    void Fields(ArchiveFields& f);

    static ChatRoomJoinInfo Parse(std::string_view bytes) { return FromBytes(bytes); }
};

/// A room in the list of all.
struct ChatRoomBrief : FeatureRecord<ChatRoomBrief> {
    uint32_t MasterGlobalId = 0xFFFFFFFF;
    int32_t RoomId = -1;
    uint8_t Type = 2, SmallType = 0;
    int16_t MaxMember = 0, NowMember = 0;
    std::string Name = {}, Group = {};
    void Fields(ArchiveFields& f);
};

struct ChatRoomMember : FeatureRecord<ChatRoomMember> {
    static constexpr int32_t NameChars = 20;
    static constexpr size_t WireSize = 44;

    ChatRoomMember() = default;
    ChatRoomMember(uint32_t globalId, std::string name) : GlobalId(globalId), Name(std::move(name)) {}

    uint32_t GlobalId = 0;
    std::string Name;
    void Fields(ArchiveFields& f);
};

namespace ChatRoomMessages {

constexpr size_t ListChunk = 5, MemberChunk = 10;
constexpr uint16_t ModeCreate = 1, ModeModify = 2;
constexpr uint16_t ModeLeave = 1, ModeClose = 2;

/// What happens to a member. The owner can ask for the first three.
enum RoomEvent : uint16_t { Expelled = 1, Silenced = 2, Allowed = 3, Entered = 7, Left = 8, Closed = 9 };

SPackMessage CreateReturn(bool ok, uint16_t error, uint16_t mode, const std::optional<ChatRoomCreateInfo>& room);
SPackMessage JoinReturn(const std::optional<ChatRoomJoinInfo>& room, uint16_t error);
SPackMessage LeaveReturn(uint16_t mode, bool ok, int32_t roomId);
SPackMessage Manager(uint16_t event, bool ok, uint16_t error, int32_t roomId, const ChatRoomMember& member);
std::vector<SPackMessage> OwnRooms(const std::vector<ChatRoomCreateInfo>& rooms);
std::vector<SPackMessage> RoomList(const std::vector<ChatRoomBrief>& rooms);
std::vector<SPackMessage> Members(int32_t roomId, const std::vector<ChatRoomMember>& members, bool blackList);

// Requests, as the server reads them.
struct Join {
    int32_t RoomId = 0;
    std::optional<std::string> PasswordHash;
};
struct Target {
    int32_t RoomId = 0;
    uint32_t GlobalId = 0;
};
std::optional<Join> ParseJoin(std::string_view bytes);
std::optional<int32_t> ParseRoomId(std::string_view bytes);
std::optional<Target> ParseManager(std::string_view bytes);

}

}
