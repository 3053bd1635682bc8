/*
 * Sends the requests for chat rooms and keeps the local picture of them from the answers. Longer
 * lists arrive in pages and are gathered until Para1 marks the end, and only then are listeners
 * told. CurrentRoom is set by joining or by the own entry event, follows the events of that room,
 * and is cleared on leaving, closing or being put out. Handlers update this state before they
 * raise their event, so listeners can read it at once.
 */
#include "Features/Chat/ZelkChatChannels.h"

#include "Base/Format.h"
#include "Base/Listed.h"

namespace Zelk::Chat {

using Base::Format;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;
using ArchiveExtensions::Pack;

namespace {

constexpr uint16_t Yes = 1;

}

// Null until a page of that room's members has arrived. The pointer leads into the map, so later
// pages change what it shows.
const ZelkChatRoomState* ZelkChatChannels::Members(int32_t roomId) const
{
    const auto room = _members.find(roomId);
    return room == _members.end() ? nullptr : &room->second;
}

// ---- requests

void ZelkChatChannels::CreateRoom(std::string name, uint16_t maxMember, std::string_view password, std::string notice,
                                  int32_t type)
{
    // A room yet to be made has no id, hence the -1; ModifyRoom sends the same record with the
    // real one.
    SendRoomInfo(ChatRoomMessages::ModeCreate,
                 {{}, type, -1, maxMember, ChatRoomCreateInfo::HashPassword(password), std::move(name), std::move(notice)});
}

void ZelkChatChannels::ModifyRoom(int32_t roomId, std::string name, uint16_t maxMember, std::string_view password,
                                  std::string notice, int32_t type)
{
    SendRoomInfo(ChatRoomMessages::ModeModify,
                 {{}, type, roomId, maxMember, ChatRoomCreateInfo::HashPassword(password), std::move(name), std::move(notice)});
}

void ZelkChatChannels::SendRoomInfo(uint16_t mode, const ChatRoomCreateInfo& info)
{
    Link.Raw(
        FMI_CTOS_ER_CHAT_ROOM_CREATE, mode, None, None, info.ToArray(),
        Format("oda {0} '{1}' {2} kişi", mode == ChatRoomMessages::ModeCreate ? "kur" : "değiştir", info.Name, info.MaxMember));
}

void ZelkChatChannels::ListRooms()
{
    // Drops pages left over from a listing that was never finished, which would otherwise be mixed
    // with the new ones.
    _listAcc.clear();
    Link.Raw(FMI_CTOS_ER_CHAT_ROOM_GET_ROOM_LIST, None, None, None, {}, "oda listesi (4512)");
}

void ZelkChatChannels::QueryOwnRooms()
{
    // Own rooms are gathered directly in the public list, so it is empty or partial until
    // OwnRoomsUpdated is raised.
    OwnRooms.clear();
    Link.Raw(FMI_CTOS_ER_CHAT_ROOM_GET_ROOM_INFO, None, None, None, {}, "kendi odalarım (4513)");
}

void ZelkChatChannels::JoinRoom(int32_t roomId, std::optional<std::string_view> password)
{
    // No password sends the room id alone, while an empty one is still hashed and sent, so the two
    // are different requests.
    Link.Raw(FMI_CTOS_ER_CHAT_ROOM_ADD, None, None, None,
             Pack(roomId) + (password ? ChatRoomCreateInfo::HashPassword(*password) : ""),
             Format("odaya gir #{0}{1}", roomId, password ? " (parolalı)" : ""));
}

void ZelkChatChannels::LeaveRoom(int32_t roomId)
{
    // A negative id stands for the room the player is in; ListMembers does the same, CloseRoom
    // does not.
    Link.Raw(FMI_CTOS_ER_CHAT_ROOM_LEAVE, ChatRoomMessages::ModeLeave, None, None, Pack(roomId < 0 ? CurrentRoomId() : roomId),
             "odadan ayrıl");
}

void ZelkChatChannels::CloseRoom(int32_t roomId)
{
    Link.Raw(FMI_CTOS_ER_CHAT_ROOM_LEAVE, ChatRoomMessages::ModeClose, None, None, Pack(roomId),
             Format("odayı kapat #{0}", roomId));
}

void ZelkChatChannels::ListMembers(int32_t roomId)
{
    Link.Raw(FMI_CTOS_ER_LIST_CHAT_ROOM_MEMBER, None, None, 0, Pack(roomId < 0 ? CurrentRoomId() : roomId), "oda üyeleri");
}

void ZelkChatChannels::ManageRoom(int32_t roomId, uint32_t targetGid, uint16_t op)
{
    Link.Raw(FMI_CTOS_ER_CHAT_ROOM_MANAGER, op, None, None, Pack(roomId, targetGid),
             Format("oda #{0} işlem {1} hedef {2}", roomId, op, targetGid));
}

// ---- answers

void ZelkChatChannels::OnRoomCreated(const SPackMessage& m)
{
    const bool ok = m.Para1 == Yes;
    // Room data is read only from a success that brings some; otherwise listeners get the result
    // without a room.
    const auto room = ok && !m.Data.empty() ? std::optional(ChatRoomCreateInfo::Parse(m.Data)) : std::nullopt;
    Ev(Format("13758 {{{0},{1},{2}}} oda #{3} '{4}'", m.Para1, m.Para2, m.Para3, room ? std::to_string(room->RoomId) : "",
              room ? room->Name : ""));
    RoomCreated.Raise(ok, m.Para2, room);
}

void ZelkChatChannels::OnRoomJoined(const SPackMessage& m)
{
    const bool ok = m.Para1 == Yes;
    const auto room = ok && !m.Data.empty() ? std::optional(ChatRoomJoinInfo::Parse(m.Data)) : std::nullopt;
    if (room) {
        // The name is taken from the last room list and stays empty if the room is not in it. The
        // member list starts out empty and is filled by OnRoomMembers or by entry events.
        const auto listed = std::ranges::find(RoomList, room->RoomId, &ChatRoomBrief::RoomId);
        CurrentRoom = {room->RoomId, listed == RoomList.end() ? "" : listed->Name, room->MasterName, room->Notice};
    }
    Ev(Format("13734 {{{0},{1}}} {2}", m.Para1, m.Para2,
              room ? Format("odaya girildi #{0} sahip '{1}'", room->RoomId, room->MasterName) : "giriş reddedildi"));
    RoomJoined.Raise(ok, m.Para2, room);
}

void ZelkChatChannels::OnRoomLeft(const SPackMessage& m)
{
    // Success stands in Para2 here, not in Para1 as for creating and joining; Para1 is handed on
    // to the listeners.
    const bool ok = m.Para2 == Yes;
    // Data without a readable id gives -1, and listeners are still told.
    const int32_t roomId = ChatRoomMessages::ParseRoomId(m.Data).value_or(-1);
    if (ok && roomId == CurrentRoomId())
        CurrentRoom.reset();
    Ev(Format("13735 {{{0},{1}}} oda #{2}", m.Para1, m.Para2, roomId));
    RoomLeft.Raise(m.Para1, ok, roomId);
}

void ZelkChatChannels::OnRoomEvent(const SPackMessage& m)
{
    // The room id and one whole member must be there before the reader starts; a shorter message
    // is dropped without an event.
    if (m.Data.size() < sizeof(int32_t) + ChatRoomMember::WireSize)
        return;
    ArchiveReader r(m.Data);
    const bool ok = m.Para2 == Yes;
    const int32_t roomId = r.I32();
    const ChatRoomMember member = ChatRoomMember::Read(r);
    // A failed event leaves the room state alone but is still raised, so that listeners can show
    // the failure.
    if (ok)
        FollowRoomEvent(m.Para1, roomId, member);
    Ev(Format("13736 {{{0},{1},{2}}} oda #{3} üye '{4}' ({5})", m.Para1, m.Para2, m.Para3, roomId, member.Name, member.GlobalId));
    RoomEvent.Raise(m.Para1, ok, m.Para3, roomId, member);
}

void ZelkChatChannels::FollowRoomEvent(uint16_t event, int32_t roomId, const ChatRoomMember& member)
{
    const bool isSelf = member.GlobalId == SelfGid();
    // Being silenced is handled like being expelled: the member leaves the list, and for the own
    // player the room is gone.
    const bool putOut = event == ChatRoomMessages::Expelled || event == ChatRoomMessages::Silenced;
    // The own entry may come without a join answer having set the room. It is then opened with its
    // id alone, and the own member is added further down.
    if (event == ChatRoomMessages::Entered && isSelf && !CurrentRoom)
        CurrentRoom = {.RoomId = roomId};
    if (!CurrentRoom || CurrentRoom->RoomId != roomId)
        return;

    // A reference into CurrentRoom, so it must not be used after the reset below; the else chain
    // sees to that.
    auto& members = CurrentRoom->Members;
    const auto isMember = [&](const ChatRoomMember& each) { return each.GlobalId == member.GlobalId; };
    if (event == ChatRoomMessages::Closed || (putOut && isSelf))
        CurrentRoom.reset();
    else if (putOut || event == ChatRoomMessages::Left)
        std::erase_if(members, isMember);
    else if (event == ChatRoomMessages::Entered && std::ranges::none_of(members, isMember))
        members.push_back(member);
}

void ZelkChatChannels::OnRoomMembers(const SPackMessage& m)
{
    if (m.Data.size() < sizeof(int32_t))
        return;
    ArchiveReader r(m.Data);
    const int32_t roomId = r.I32();
    const auto page = FeatureWire::ReadList<ChatRoomMember>(r, m.Para2);
    const bool isBlack = m.Para3 == Yes;

    ZelkChatRoomState& room = _members[roomId];
    room.RoomId = roomId;
    auto& listed = isBlack ? room.Black : room.Members;
    // Only the first page of a listing can insert its mark, and it clears the old list. With Para1
    // of 0, 0 and 1, the first page clears, the next two are added, and the last takes the mark
    // away. Room and Para3 together form the mark, so ordinary members and the black list can
    // arrive interleaved.
    if (_memberFresh.emplace(roomId, m.Para3).second)
        listed.clear();
    listed.insert(listed.end(), page.begin(), page.end());
    if (m.Para1 != Yes)
        return;

    // Without this the next listing would be added to the finished one instead of replacing it.
    _memberFresh.erase({roomId, m.Para3});
    // The black list must not overwrite the members shown for the current room.
    if (CurrentRoom && CurrentRoom->RoomId == roomId && m.Para3 == 0)
        CurrentRoom->Members = listed;
    Ev(Format("13755 oda #{0} {1} {2}: {3}", roomId, isBlack ? "kara liste" : "üyeler", listed.size(),
              Base::Listed(listed, &ChatRoomMember::Name)));
    MembersUpdated.Raise(roomId);
}

void ZelkChatChannels::OnRoomList(const SPackMessage& m)
{
    ArchiveReader r(m.Data);
    // Pages gather apart from RoomList, so the old list stays readable until the new one is
    // complete.
    std::ranges::move(FeatureWire::ReadList<ChatRoomBrief>(r, m.Para2), std::back_inserter(_listAcc));
    if (m.Para1 != Yes)
        return;
    // Hands over the gathered rooms and leaves the store empty for the next listing in one step.
    RoomList = std::exchange(_listAcc, {});
    const auto describe = [](const ChatRoomBrief& room) {
        return Format("#{0} '{1}' {2}/{3}", room.RoomId, room.Name, room.NowMember, room.MaxMember);
    };
    Ev(Format("13756 oda listesi {0}: {1}", RoomList.size(), Base::Listed(RoomList, describe)));
    RoomListUpdated.Raise();
}

void ZelkChatChannels::OnOwnRoom(const SPackMessage& m)
{
    // The last message may carry no room, as for a player who owns none, so adding a room and
    // ending the list are decided separately.
    if (m.Para2 == Yes && !m.Data.empty())
        OwnRooms.push_back(ChatRoomCreateInfo::Parse(m.Data));
    if (m.Para1 != Yes)
        return;
    Ev(Format("13757 kendi odaları {0}", OwnRooms.size()));
    OwnRoomsUpdated.Raise();
}

}
