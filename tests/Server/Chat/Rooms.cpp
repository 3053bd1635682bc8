/*
 * Keeps the chat rooms that players create, join, manage and close, and answers for Chat.cpp who
 * may speak and hear in them. All rooms lie in one map in the world's Rooms, reached through
 * RoomsOf. The handlers look a room up by id, check ownership or membership, change it and tell
 * its members. Owning a room and being in it are separate: a creator has to join like anybody
 * else. An empty room stays until its owner closes it.
 */
#include "Protocol/Game/Social/ChatRoomMessages.h"
#include "Server/Chat/Chat.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using namespace ChatRoomMessages;

namespace {

// Numbered from 0 for Fine to 5 for NotAllowed; these numbers go out in the replies, so the order
// matters.
enum Error : uint16_t { Fine, NameTaken, NoSuchRoom, WrongPassword, Full, NotAllowed };

// Members holds who is inside now. Silenced is kept apart by GlobalId, so leaving and coming back
// doesn't lift it.
struct Room {
    ChatRoomCreateInfo Info;
    ChatRoomMember Owner;
    std::vector<ChatRoomMember> Members = {};
    std::set<uint32_t> Silenced = {};
};

struct Rooms {
    std::map<int32_t, Room> ById;
    int32_t LastId = 0;
};

std::map<int32_t, Room>& RoomsOf(Player& player) { return player.World.More.Get<Rooms>().ById; }
ChatRoomMember MemberOf(const Player& player) { return {player.Who.GlobalId, player.Who.Name}; }
// False for a null room, so callers can pass the result of Find straight in and rely on the room
// when it says true.
bool Owns(const Player& player, const Room* room) { return room && room->Owner.GlobalId == player.Who.GlobalId; }

Room* Find(Player& player, int32_t id)
{
    const auto room = RoomsOf(player).find(id);
    return room == RoomsOf(player).end() ? nullptr : &room->second;
}

// Members are found by name among the players present; one who isn't there is passed over.
void TellMembers(const GameWorld& world, const Room& room, RoomEvent event, const ChatRoomMember& about)
{
    for (const ChatRoomMember& member : room.Members)
        if (const Player* const player = Chat::Named(world, member.Name))
            player->Send(Manager(event, true, Fine, room.Info.RoomId, about));
}

bool Remove(Room& room, uint32_t globalId)
{
    return std::erase_if(room.Members, [&](const ChatRoomMember& member) { return member.GlobalId == globalId; }) > 0;
}

void LeaveAll(Player& player)
{
    // He is removed before the others are told, so he doesn't get the Left event about himself.
    for (auto& [id, room] : RoomsOf(player))
        if (Remove(room, player.Who.GlobalId))
            TellMembers(player.World, room, Left, MemberOf(player));
}

void OnCreate(Player& player, const HPackMessage& request)
{
    ChatRoomCreateInfo info = ChatRoomCreateInfo::Parse(request.Data);
    const auto refuse = [&](Error error) { player.Send(CreateReturn(false, error, request.Para1, {})); };
    const bool isNew = request.Para1 == ModeCreate;
    // A mode other than ModeCreate edits a room, which must exist and be his.
    if (!isNew && !Owns(player, Find(player, info.RoomId)))
        return refuse(NotAllowed);
    // When a room is edited, its own entry is left out of the comparison, or it could never keep
    // its name.
    for (const auto& [id, room] : RoomsOf(player))
        if (room.Info.Name == info.Name && (isNew || id != info.RoomId))
            return refuse(NameTaken);
    // The id the client sent is overwritten. Counting starts at 1 and goes on after a room is
    // closed, so an id isn't used twice and -1 can stand for no room. A refused name has used up
    // no id.
    if (isNew)
        info.RoomId = ++player.World.More.Get<Rooms>().LastId;
    // Finds the edited room or makes the new one. Only Info and Owner are replaced, so an edit
    // keeps members and silenced players.
    Room& room = RoomsOf(player)[info.RoomId];
    room.Info = info;
    room.Owner = MemberOf(player);
    player.Send(CreateReturn(true, Fine, request.Para1, info));
}

/// The owner needs no password. Nobody is in two rooms.
void OnJoin(Player& player, const HPackMessage& request)
{
    const auto asked = ParseJoin(request.Data);
    Room* const room = asked ? Find(player, asked->RoomId) : nullptr;
    if (!room)
        return player.Send(JoinReturn({}, NoSuchRoom));
    if (!Owns(player, room) && !ChatRoomCreateInfo::IsNoPassword(room->Info.Password)
        && asked->PasswordHash != room->Info.Password)
        return player.Send(JoinReturn({}, WrongPassword));
    // The owner is spared the password but not this limit.
    if (room->Members.size() >= room->Info.MaxMember)
        return player.Send(JoinReturn({}, Full));
    // Comes after the checks, so a refused player stays in his old room. The room pointer remains
    // valid, because only member lists change and a map doesn't move its elements.
    LeaveAll(player);
    room->Members.push_back(MemberOf(player));
    player.Send(JoinReturn(ChatRoomJoinInfo{{}, room->Info.RoomId, room->Owner.Name, room->Info.Notice}, Fine));
    // He is already a member here, so the Entered event reaches him too, after the answer to his
    // request.
    TellMembers(player.World, *room, Entered, MemberOf(player));
}

void OnLeave(Player& player, const HPackMessage& request)
{
    // An unreadable id becomes -1, which no room has, so both checks below fail and the reply says
    // so.
    const int32_t id = ParseRoomId(request.Data).value_or(-1);
    const bool closes = request.Para1 == ModeClose, ok = closes ? Owns(player, Find(player, id)) : Chat::IsInRoom(player, id);
    if (ok && closes) {
        // The members must be told before the erase, which destroys the list they are found by.
        // Find can't give null here, as Owns was true for the same id.
        TellMembers(player.World, *Find(player, id), Closed, MemberOf(player));
        RoomsOf(player).erase(id);
    } else if (ok) {
        LeaveAll(player);
    }
    player.Send(LeaveReturn(request.Para1, ok, id));
}

void OnManage(Player& player, const HPackMessage& request)
{
    const Target target = ParseManager(request.Data).value_or(Target{-1, 0});
    Room* const room = Find(player, target.RoomId);
    // The range check relies on the manageable events lying together from Expelled to Allowed.
    if (!Owns(player, room) || request.Para1 < Expelled || request.Para1 > Allowed)
        return player.Send(Manager(request.Para1, false, NotAllowed, target.RoomId, {target.GlobalId, ""}));
    const auto member = std::ranges::find(room->Members, target.GlobalId, &ChatRoomMember::GlobalId);
    // Told before the target is taken out, so he learns of it as well. One who isn't a member is
    // reported with an empty name.
    TellMembers(player.World, *room, RoomEvent(request.Para1),
                member == room->Members.end() ? ChatRoomMember(target.GlobalId, "") : *member);
    if (request.Para1 == Silenced)
        room->Silenced.insert(target.GlobalId);
    if (request.Para1 == Allowed)
        room->Silenced.erase(target.GlobalId);
    else
        Remove(*room, target.GlobalId);
}

void OnList(Player& player, const HPackMessage&)
{
    std::vector<ChatRoomBrief> all;
    for (const auto& [id, room] : RoomsOf(player))
        all.push_back({.MasterGlobalId = room.Owner.GlobalId,
                       .RoomId = id,
                       .MaxMember = int16_t(room.Info.MaxMember),
                       .NowMember = int16_t(room.Members.size()),
                       .Name = room.Info.Name});
    player.SendAll(RoomList(all));
}

void OnOwnRooms(Player& player, const HPackMessage&)
{
    std::vector<ChatRoomCreateInfo> own;
    for (const auto& [id, room] : RoomsOf(player))
        if (Owns(player, &room))
            own.push_back(room.Info);
    player.SendAll(OwnRooms(own));
}

void OnMembers(Player& player, const HPackMessage& request)
{
    // An unknown room gets no answer at all, unlike the other requests about a single room.
    if (const Room* const room = Find(player, ParseRoomId(request.Data).value_or(-1)))
        player.SendAll(Members(room->Info.RoomId, room->Members, /*blackList=*/false));
}

// LeaveAll also serves as the Left hook, so a player who goes doesn't stay on as a member.
const Area rooms("ChatRooms", {.Requests = {{FmiCmd::FMI_CTOS_ER_CHAT_ROOM_CREATE, OnCreate},
                                            {FmiCmd::FMI_CTOS_ER_CHAT_ROOM_ADD, OnJoin},
                                            {FmiCmd::FMI_CTOS_ER_CHAT_ROOM_LEAVE, OnLeave},
                                            {FmiCmd::FMI_CTOS_ER_CHAT_ROOM_MANAGER, OnManage},
                                            {FmiCmd::FMI_CTOS_ER_CHAT_ROOM_GET_ROOM_LIST, OnList},
                                            {FmiCmd::FMI_CTOS_ER_CHAT_ROOM_GET_ROOM_INFO, OnOwnRooms},
                                            {FmiCmd::FMI_CTOS_ER_LIST_CHAT_ROOM_MEMBER, OnMembers}},
                               .Left = LeaveAll});

}

// Doesn't look at Silenced, so a silenced member still hears the room.
bool Chat::IsInRoom(Player& player, int32_t roomId)
{
    const Room* const room = Find(player, roomId);
    return room && std::ranges::count(room->Members, player.Who.GlobalId, &ChatRoomMember::GlobalId) > 0;
}

int32_t Chat::RoomOf(Player& player)
{
    // At most one room can match, since OnJoin leaves the others first. A silenced member gets -1
    // and so can't be heard by Hears.
    for (const auto& [id, room] : RoomsOf(player))
        if (IsInRoom(player, id) && !room.Silenced.contains(player.Who.GlobalId))
            return id;
    return -1;
}

}
