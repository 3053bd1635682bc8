/*
 * Holds the chat state of one connection and the events that tell of its changes. A ZelkChatLine
 * is one heard line together with its raw packet, and its ZelkChatLinks pair the attachments with
 * the labels in the text. Packets come in through OnEvent, while speaking and asking only send;
 * what the server makes of it arrives later as an event. Lines are kept as shared pointers to
 * const, once in All and once by channel, so a holder may keep a line after the history has
 * dropped it.
 */
#pragma once

#include "Base/DateTime.h"
#include "Base/Refusal.h"
#include "Engine/Core/Math.h"
#include "Features/Chat/ZelkChatRoomState.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/Game/Social/ChatStoC.h"

#include <set>

namespace Zelk::Engine {
struct Sprite;
}
namespace Zelk::Items {
// Named here only through a shared_ptr, which may hold an incomplete type. Code that uses its
// members needs the full header.
class ZelkItem;
}
namespace Zelk::Social {
class ZelkFriends;
}

namespace Zelk::Chat {

using Protocol::Game::ChatChannel;
using Protocol::Game::ChatItemLink;
using ItemRef = std::shared_ptr<Items::ZelkItem>;

/// What hangs on a line, and the label that its text has for it.
struct ZelkChatLink {
    int32_t Index = 0;    // from 1
    // Stays empty if no token in the text has this link's number.
    std::string Label = {};
    Protocol::Game::ChatAttachmentType Type = Protocol::Game::ChatAttachmentType::Invalid;
    // Null for an attachment that is no item.
    std::optional<ChatItemLink> Item = {};
    // The bytes of the attachment as they came, kept for every type.
    std::string Data = {};

    // A link record can be there and still name no item: an ExcelId with all bits set counts as
    // none.
    bool HasItem() const { return Item && Item->ExcelId != 0xFFFFFFFF; }
    std::string ItemName() const;
    std::shared_ptr<Engine::Sprite> ItemIcon() const;
    // Without a link record this is the colour of star level 0.
    Engine::Color ItemColor() const;
};

/// A line that somebody has said.
struct ZelkChatLine {
    ChatChannel Channel = ChatChannel(0);
    // An Error other than 0 marks a line that is shown but teaches no names. Position is the third
    // parameter of the packet.
    uint16_t Error = 0, Position = 0;
    // Text is the unpacked form for a player's line. Listener may be the target of an action if
    // the server named nobody.
    std::string Speaker = {}, Listener = {}, Text = {};
    uint32_t SpeakerCrid = 0, SpeakerGlobalId = 0, ListenerGlobalId = 0;
    uint8_t Level = 0, Profession = 0;
    int32_t RoomId = -1;
    int64_t Time = 0;    // when a line was said that has waited for the player
    // Taken when the packet was parsed, so a whisper that waited for the black list keeps its time
    // of arrival.
    Base::DateTime ReceivedUtc = {};
    std::vector<Protocol::Game::ChatAttachment> Attachments = {};
    // In the order of Attachments, so the link with Index 2 belongs to the second one. Empty until
    // the line has been heard.
    std::vector<ZelkChatLink> Links = {};
    // Never rewritten by the steps that explain the line, so its text is still packed and its
    // listener is the one the server sent.
    Protocol::Game::ChatStoC Raw = {};

    // Lines of these channels aren't checked against the black list.
    bool IsSystem() const { return Channel == ChatChannel::System || Channel == ChatChannel::Gm; }
    bool IsOffline() const { return Channel == ChatChannel::Offline; }
    bool IsOfServer() const;    // no player has said it
    // Worked out anew at each call, so a caller that draws often should keep the result.
    std::string DisplayText() const;
    std::string ToString() const;
};

/// All chat of a connection: channels, rooms and announcements.
class ZelkChatChannels : public Systems::ZelkModule {
public:
    using Lines = std::deque<std::shared_ptr<const ZelkChatLine>>;
    using ChatRoomBrief = Protocol::Game::ChatRoomBrief;
    using ChatRoomCreateInfo = Protocol::Game::ChatRoomCreateInfo;
    using ChatRoomJoinInfo = Protocol::Game::ChatRoomJoinInfo;
    using ChatRoomMember = Protocol::Game::ChatRoomMember;

    // The limits work apart: after 600 newer lines in World, a line in Team is gone from All but
    // still stands in History(Team).
    static constexpr size_t HistoryPerChannel = 200, HistoryOfAll = 600;
    // The first two count UTF-16 units and cut the text. The last counts the bytes of the finished
    // request and refuses it.
    static constexpr size_t MaxTextChars = 140, MaxPrivateChars = 160, MaxPacketBytes = 476;
    // Differs from the 0 by which SelfGid says that the own id isn't known.
    static constexpr uint32_t NoGlobalId = 0xFFFFFFFF;
    static constexpr const char* ServerSpeaker = "Sunucu";
    static constexpr const char* NosayTextKey = "DIALOG_BEIYONG_WENBEN_1139_255_3772";

    using ZelkModule::ZelkModule;

    // While it is null, stored whispers don't wait for the black list and whisper partners don't
    // become contacts.
    Social::ZelkFriends* Friends = nullptr;
    uint32_t SelfGid() const;    // 0: not known

    // ---- Hearing: ZelkChatChannels.cpp
    Base::Event<const ZelkChatLine&> Received, SystemLine, ServerLine, OfflineDelivered;
    Base::Event<const std::string&> Muted, Unmuted, OfflineStored;    // with the server's words
    // Raised for the server's mask and for a switch by SetChannel, even if the value stays the
    // same.
    Base::Event<uint32_t> MaskChanged;
    Base::Event<const ChatItemLink&, const ItemRef&> ItemInfo;    // null: it is gone
    Base::Event<> HistoryCleared;

    Lines All;    // the oldest first
    const Lines& History(ChatChannel channel) const;
    // Counts the lines whose action word was replaced, not the words.
    int32_t ActionWordLines = 0;
    // Can be true while NosayMinutes is -1, because a mute told in words brings no number.
    bool MutedNow = false;
    // Only the 13228 packet sets a number; -1 means no mute.
    int32_t NosayMinutes = -1;

    // All bits are set at first, so every channel counts as open until the server says otherwise.
    uint32_t ChannelMask = 0xFFFFFFFF;    // a bit for each open channel
    bool MaskKnown = false;
    // The shift stays within 32 bits, so channel 33 reads the bit of channel 1. With the mask
    // 0xFFFFFFF7, channel 3 is closed and channel 2 open.
    bool IsChannelOpen(int32_t channel) const { return ChannelMask >> (channel & 31) & 1; }
    // False if the channel can't be switched; then nothing is sent and the mask stays.
    bool SetChannel(int32_t channel, bool open);
    void QueryChannels();
    // The question isn't remembered. ItemInfo hands the link back, and the caller has to match the
    // answer by it.
    void QueryItem(const ChatItemLink& link);

    void RememberName(const std::string& name, uint32_t globalId);
    uint32_t GlobalIdByName(const std::string& name) const;
    static std::string RenderLinks(std::string_view text, const std::vector<ZelkChatLink>& links);

    // ---- Speaking: ZelkChatChannels.Speaking.cpp
    int32_t Sent = 0;
    static size_t MaxCharsOf(ChatChannel channel) { return channel == ChatChannel::Private ? MaxPrivateChars : MaxTextChars; }
    // Takes the request by value because it fills in the server name, the packed text and the
    // room. The two parameters go into the packet unchanged.
    Base::Refusal Send(Protocol::Game::ChatCtoS request, uint16_t para2 = None, uint16_t para3 = None);
    Base::Refusal Say(ChatChannel channel, std::string_view text);
    Base::Refusal Near(std::string_view text) { return Say(ChatChannel::Near, text); }
    Base::Refusal Team(std::string_view text) { return Say(ChatChannel::Team, text); }
    Base::Refusal World(std::string_view text) { return Say(ChatChannel::World, text); }
    Base::Refusal Scene(std::string_view text) { return Say(ChatChannel::Scene, text); }
    Base::Refusal Corps(std::string_view text) { return Say(ChatChannel::Corps, text); }
    Base::Refusal Kindred(std::string_view text) { return Say(ChatChannel::Kindred, text); }
    Base::Refusal Room(std::string_view text) { return Say(ChatChannel::Room, text); }
    Base::Refusal Shout(std::string_view text, bool zone)
    {
        return Say(zone ? ChatChannel::ZoneShout : ChatChannel::GateShout, text);
    }
    Base::Refusal Private(std::string_view toName, std::string_view text);
    // Send doesn't ask this, so it has to be called before speaking. True means that the text must
    // not be sent.
    bool NosayRefused(std::string_view text);    // and tells the player for how long

    /// "{0}" in the text stands for the first item. One without a place comes at the end.
    Base::Refusal SayWithItems(ChatChannel channel, std::string_view text, const std::vector<ItemRef>& items,
                               std::string_view toName = {});
    static std::string WithLinkTokens(std::string_view text, const std::vector<ItemRef>& items);
    // The text must already hold its tokens: number 1 for the first item, 2 for the second.
    // SayWithItems sets them itself.
    Base::Refusal SayLinked(ChatChannel channel, std::string_view textWithTokens, const std::vector<ItemRef>& items,
                            std::string_view toName = {});
    // For an item known only by its link, which is why it takes the link and not an ItemRef.
    Base::Refusal ShareLink(ChatChannel channel, std::string_view text, const ChatItemLink& link);
    static std::string LinkToken(int32_t index, std::string_view label);

    // ---- Rooms: ZelkChatChannels.Rooms.cpp. A negative id means the current room.
    Base::Event<bool, uint16_t, const std::optional<ChatRoomCreateInfo>&> RoomCreated;    // ok, error
    Base::Event<bool, uint16_t, const std::optional<ChatRoomJoinInfo>&> RoomJoined;
    Base::Event<uint16_t, bool, int32_t> RoomLeft;                                      // left or closed, ok, room
    Base::Event<uint16_t, bool, uint16_t, int32_t, const ChatRoomMember&> RoomEvent;    // what, ok, error, room
    Base::Event<> RoomListUpdated, OwnRoomsUpdated;
    Base::Event<int32_t> MembersUpdated;

    // Emptied both on entering and on leaving the world, so a room doesn't carry over to the next
    // visit.
    std::optional<ZelkChatRoomState> CurrentRoom;
    std::vector<ChatRoomBrief> RoomList;
    std::vector<ChatRoomCreateInfo> OwnRooms;
    // With no room this gives -1, and Send then refuses a line for the Room channel.
    int32_t CurrentRoomId() const { return CurrentRoom ? CurrentRoom->RoomId : -1; }
    const ZelkChatRoomState* Members(int32_t roomId) const;    // null until they were listed

    void CreateRoom(std::string name, uint16_t maxMember, std::string_view password, std::string notice, int32_t type = 2);
    void ModifyRoom(int32_t roomId, std::string name, uint16_t maxMember, std::string_view password, std::string notice,
                    int32_t type = 2);
    void SendRoomInfo(uint16_t mode, const ChatRoomCreateInfo& info);
    void ListRooms();
    void QueryOwnRooms();
    void JoinRoom(int32_t roomId, std::optional<std::string_view> password = {});
    void LeaveRoom(int32_t roomId = -1);
    void CloseRoom(int32_t roomId);
    void ListMembers(int32_t roomId = -1);
    void ManageRoom(int32_t roomId, uint32_t targetGid, uint16_t op);
    // This and the next two differ only in the operation that they pass to ManageRoom.
    void Kick(int32_t roomId, uint32_t gid) { ManageRoom(roomId, gid, Protocol::Game::ChatRoomMessages::Expelled); }
    void Forbid(int32_t roomId, uint32_t gid) { ManageRoom(roomId, gid, Protocol::Game::ChatRoomMessages::Silenced); }
    void Allow(int32_t roomId, uint32_t gid) { ManageRoom(roomId, gid, Protocol::Game::ChatRoomMessages::Allowed); }

    // ---- Announcements, and the board of lines that the server shows in turn: ZelkChatChannels.Announcing.cpp
    static constexpr int32_t RoseSmallType = 6;
    static constexpr uint32_t SmallRoseText = 21215;
    static constexpr size_t EnounceNameMax = 14, EnounceTextMax = 120;

    Base::Event<int32_t> EnounceSent;    // its type
    Base::Event<uint16_t> EnounceResult;
    Base::Event<> BoardChanged;
    std::vector<std::string> Board;
    int32_t BoardIntervalSeconds = 0;

    // Goes the way of an ordinary line, so Send cuts it at MaxTextChars; EnounceTextMax isn't
    // looked at here.
    Base::Refusal Enounce(std::string_view text, bool spanZone)
    {
        return Say(spanZone ? ChatChannel::SpanZone : ChatChannel::Enounce, text);
    }
    Base::Refusal GmEnounce(std::string_view text) { return Say(ChatChannel::GmEnounce, text); }
    Base::Refusal SuperEnounce(const ItemRef& item, std::string sendTo, std::string text, bool nameEntered = true,
                               bool textEntered = true);
    /// The id of the text that refuses it, or 0. A small rose brings its own text.
    static uint32_t EnounceRefusal(const ItemRef& item, const std::string& sendTo, std::string& text, bool nameEntered,
                                   bool textEntered, int32_t& type);
    static bool Sensitive(std::string_view text);
    void BoardClear();
    void BoardAdd(std::string_view text, bool sendAll);
    void BoardTime(uint16_t seconds);

    // Has to be called again and again: a held whisper is in no history and raises no event until
    // a tick lets it through. The time must come from the same clock as Link.Now.
    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;
    void OnOtherCharacter() override;

private:
    using SPackMessage = Protocol::Game::SPackMessage;

    void OnChat(const SPackMessage& m);
    // Takes a line that can still be changed, because text, listener and links are completed
    // before it is stored as const.
    void Hear(const std::shared_ptr<ZelkChatLine>& line);
    void OnNosay(const SPackMessage& m);
    void OnMask(const SPackMessage& m);
    void OnItemInfo(const SPackMessage& m);
    void ExplainText(ZelkChatLine& line);
    void Store(const std::shared_ptr<const ZelkChatLine>& line);
    void KeepInTouch(const ZelkChatLine& line);
    void ReadServerLine(const ZelkChatLine& line);
    // On false the player has already been told, so Send adds no notice of its own.
    bool PackEmoticons(std::string& text);

    void OnRoomCreated(const SPackMessage& m);
    void OnRoomJoined(const SPackMessage& m);
    void OnRoomLeft(const SPackMessage& m);
    void OnRoomEvent(const SPackMessage& m);
    void OnRoomMembers(const SPackMessage& m);
    void OnRoomList(const SPackMessage& m);
    void OnOwnRoom(const SPackMessage& m);
    void FollowRoomEvent(uint16_t event, int32_t roomId, const ChatRoomMember& member);

    void OnEnounceResult(const SPackMessage& m);
    void OnBoardCleared(const SPackMessage& m);
    void OnBoardLine(const SPackMessage& m);
    void OnBoardTime(const SPackMessage& m);

    // A channel gets its list with its first line.
    std::map<ChatChannel, Lines> _hist;
    // Outlasts OnLeftWorld, so that unread whispers reach the next visit, but not a change of
    // character.
    std::vector<std::shared_ptr<ZelkChatLine>> _early;    // whispers that came before the black list
    // When the first of them came or the world was entered, whichever is later; the wait in Tick
    // counts from here.
    double _earlyAt = 0;
    // Bounded by a full clearing, not by age. OnOtherCharacter leaves it as it is, since the names
    // of others don't depend on who is playing.
    std::unordered_map<std::string, uint32_t> _chatNames;
    // Dropped on leaving the world, so that half a listing can't mix with the pages of the next
    // one.
    std::vector<ChatRoomBrief> _listAcc;    // the pages of a listing so far
    std::map<int32_t, ZelkChatRoomState> _members;
    std::set<std::pair<int32_t, uint16_t>> _memberFresh;    // room and kind of the listings under way
};

}
