/*
 * Turns the chat packets of a connection into lines, keeps them and tells the subscribers. OnEvent
 * picks a handler by command; OnChat parses a line and either holds it in _early until the friend
 * lists are there or passes it to Hear, which drops blocked speakers, explains the text, pairs the
 * links, stores the line and raises the events. The mute state is shared by OnNosay,
 * ReadServerLine and Hear, the channel mask by OnMask and SetChannel. Leaving the world ends rooms
 * and mutes but keeps the history, which only another character clears.
 */
#include "Features/Chat/ZelkChatChannels.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Base/Guard.h"
#include "Base/Text.h"
#include "Features/Chat/ChatCodes.h"
#include "Features/Chat/ZelkChatGfxCodes.h"
#include "Features/Items/ZelkItem.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Social/Stranger.h"
#include "Features/Social/ZelkFriends.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Net/ZelkDevLog.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"
#include "Protocol/Game/Social/Chat2Messages.h"

namespace Zelk::Chat {

using Base::Contains;
using Base::Format;
using Items::ZelkItemDb;
using Net::ZelkDevLog::ChatText;
using namespace Protocol::Game;
using namespace Protocol::Game::FmiCmd;

namespace {

constexpr size_t MostNames = 4096;    // then they are learnt anew

std::vector<ZelkChatLink> LinksOf(const ZelkChatLine& line)
{
    // An attachment that is no item still takes its number, or the tokens after it would point to
    // the wrong one.
    std::vector<ZelkChatLink> links;
    for (const ChatAttachment& attachment : line.Attachments) {
        const bool isItem =
            attachment.Type == ChatAttachmentType::StocItem || attachment.Type == ChatAttachmentType::StocOtherItem;
        links.push_back({.Index = int32_t(links.size()) + 1,
                         .Type = attachment.Type,
                         .Item = isItem ? ChatItemLink::Parse(attachment.Data) : std::nullopt,
                         .Data = attachment.Data});
    }
    // The numbers come from the text and may fit nothing: token 3 on a line with two attachments
    // is passed over. If a number appears twice, the later label stays.
    for (auto token = ChatCodes::FindLink(line.Text); token; token = ChatCodes::FindLink(line.Text, token->End))
        if (token->Index >= 1 && size_t(token->Index) <= links.size())
            links[size_t(token->Index - 1)].Label = token->Label;
    return links;
}

// The text is still in its wire form here, and Links is empty; Hear completes both. Raw keeps the
// packet as it came, since ExplainText unpacks from it.
ZelkChatLine LineOf(const ChatStoC& heard, uint16_t position)
{
    return {.Channel = heard.Channel,
            .Error = heard.Error,
            .Position = position,
            .Speaker = heard.SpeakerName,
            .Listener = heard.ListenerName,
            .Text = heard.Text,
            .SpeakerCrid = heard.SpeakerCrid,
            .SpeakerGlobalId = heard.SpeakerGlobalId,
            .ListenerGlobalId = heard.ListenerGlobalId,
            .Level = heard.Level,
            .Profession = heard.Profession,
            .RoomId = heard.RoomId,
            .Time = heard.Time,
            .ReceivedUtc = Base::DateTime::UtcNow(),
            .Attachments = heard.Attachments,
            .Raw = heard};
}

}

// Without a usable item, the label from the text serves as the name.
std::string ZelkChatLink::ItemName() const { return HasItem() ? ZelkItemDb::Name(int32_t(Item->ExcelId)) : Label; }
std::shared_ptr<Engine::Sprite> ZelkChatLink::ItemIcon() const
{
    return Item ? ZelkItemDb::Icon(int32_t(Item->ExcelId), /*equipView=*/true) : nullptr;
}
Engine::Color ZelkChatLink::ItemColor() const { return ZelkItemDb::StarColor(Item ? Item->StarLevel : 0); }

bool ZelkChatLine::IsOfServer() const
{
    // The name alone isn't enough; the global id must be one of the server too.
    const bool isNamedSo = Speaker == ZelkChatChannels::ServerSpeaker && Social::Stranger::IsServer(SpeakerGlobalId);
    return IsSystem() || Speaker.empty() || isNamedSo;
}

std::string ZelkChatLine::DisplayText() const { return ZelkChatChannels::RenderLinks(Text, Links); }

std::string ZelkChatLine::ToString() const
{
    return Format("[{0}] {1}{2}", uint16_t(Channel), Speaker.empty() ? "" : Speaker + ": ", DisplayText());
}

uint32_t ZelkChatChannels::SelfGid() const { return Link.SelfInit ? Link.SelfInit->IdCard : 0; }

const ZelkChatChannels::Lines& ZelkChatChannels::History(ChatChannel channel) const
{
    // A shared empty list lets a silent channel return a reference without getting an entry in the
    // map. A reference to a real list ends when OnOtherCharacter clears the map.
    static const Lines none;
    const auto lines = _hist.find(channel);
    return lines == _hist.end() ? none : lines->second;
}

bool ZelkChatChannels::SetChannel(int32_t channel, bool open)
{
    if (!Chat2Messages::IsSwitchable(channel))
        return false;
    Link.Raw(FMI_CTOS_ER_CHAT_CHANNEL_STATE, uint16_t(channel), 1, open, {},
             Format("kanal {0} {1}", channel, open ? "aç" : "kapat"));
    // The mask changes at once, without waiting for an answer; a later 13342 overwrites it.
    // Closing channel 3 clears bit 0x8, so 0xFFFFFFFF becomes 0xFFFFFFF7. A shift by 32 or more
    // would be undefined, so the check above must come first.
    const uint32_t bit = 1u << channel;
    ChannelMask = open ? ChannelMask | bit : ChannelMask & ~bit;
    MaskChanged.Raise(ChannelMask);
    return true;
}

// The same command as in SetChannel, but with 0 instead of 1 as its second parameter, which makes
// it a question.
void ZelkChatChannels::QueryChannels() { Link.Raw(FMI_CTOS_ER_CHAT_CHANNEL_STATE, 0, 0, 0, {}, "kanal durumu sorgusu (4255)"); }

void ZelkChatChannels::QueryItem(const ChatItemLink& link)
{
    Link.Raw(FMI_CTOS_ER_QUERY_ITEM_INFO, None, None, None, link.ToArray(),
             Format("eşya bağlantısı sorgusu ERID {0} Excel {1}", link.Erid, link.ExcelId));
}

void ZelkChatChannels::RememberName(const std::string& name, uint32_t globalId)
{
    if (name.empty())
        return;
    // The whole map goes at the limit, so an id learnt earlier is unknown until its name is heard
    // again.
    if (_chatNames.size() >= MostNames)
        _chatNames.clear();
    // The first real id stays. A name heard without one is entered with NoGlobalId, and the next
    // line that brings an id fills it in; a different id later on is ignored.
    uint32_t& known = _chatNames.try_emplace(name, NoGlobalId).first->second;
    if (known == NoGlobalId)
        known = globalId;
}

// NoGlobalId stands both for a name never heard and for one heard without an id.
uint32_t ZelkChatChannels::GlobalIdByName(const std::string& name) const
{
    const auto known = _chatNames.find(name);
    return known == _chatNames.end() ? NoGlobalId : known->second;
}

std::string ZelkChatChannels::RenderLinks(std::string_view text, const std::vector<ZelkChatLink>& links)
{
    std::string shown;
    size_t at = 0;
    // The text between tokens is copied as it is and each token replaced: "al &<0001[X]&> ucuz"
    // becomes "al [Y] ucuz" if the item table calls link 1 Y. So the speaker's label doesn't
    // decide what an item is called; it shows only where no item is found.
    while (const auto token = ChatCodes::FindLink(text, at)) {
        const auto link = std::ranges::find(links, token->Index, &ZelkChatLink::Index);
        shown += text.substr(at, token->At - at);
        shown += link != links.end() && link->HasItem() ? "[" + link->ItemName() + "]" : std::string(token->Label);
        at = token->End;
    }
    return shown.append(text.substr(at));
}

void ZelkChatChannels::OnEvent(const Net::NetEvent& e)
{
    // Other kinds of event are passed over, and so is a command without a case below.
    const auto* const raw = e.As<Net::RawGameEvent>();
    if (!raw)
        return;
    switch (const SPackMessage& m = raw->Msg; m.Cmd) {
    case FMI_STOC_CHAT: return OnChat(m);
    case FMI_STOC_ER_GM_NOSAY: return OnNosay(m);
    case FMI_STOC_CHAT_CHANNEL_STATE: return OnMask(m);
    case FMI_STOC_QUERY_ITEM_INFO_RETURN: return OnItemInfo(m);
    case FMI_STOC_ER_CHAT_ROOM_CREATE_RETURN: return OnRoomCreated(m);
    case FMI_STOC_ER_CHAT_ROOM_ADD_R: return OnRoomJoined(m);
    case FMI_STOC_ER_CHAT_ROOM_LEAVE_R: return OnRoomLeft(m);
    case FMI_STOC_ER_CHAT_ROOM_MANAGER_R: return OnRoomEvent(m);
    case FMI_STOC_ER_CHAT_ROOM_MEMBER: return OnRoomMembers(m);
    case FMI_STOC_ER_CHAT_ROOM_GET_ROOM_LIST_R: return OnRoomList(m);
    case FMI_STOC_ER_CHAT_ROOM_GET_ROOM_INFO_R: return OnOwnRoom(m);
    case FMI_STOC_ITEM_ROLLMSG: return OnEnounceResult(m);
    case FMI_STOC_GS_SYSCALLCLEAR: return OnBoardCleared(m);
    case FMI_STOC_GS_ADDSYSCALL: return OnBoardLine(m);
    case FMI_STOC_GS_UPDATESYSCALLTIME: return OnBoardTime(m);
    }
}

void ZelkChatChannels::OnEnteredWorld()
{
    CurrentRoom.reset();
    // A mute may have been told before the world was entered. OnLeftWorld sets the minutes to -1,
    // so a number found here is not from the last visit.
    MutedNow = NosayMinutes >= 0;
    // Whispers kept from an earlier visit get their full waiting time again, since the lists have
    // to come anew.
    _earlyAt = Link.Now();
}

void ZelkChatChannels::OnLeftWorld()
{
    MutedNow = false;
    // Without this, OnEnteredWorld would take the old number for a new mute.
    NosayMinutes = -1;
    _members.clear();
    OwnRooms.clear();
    RoomList.clear();
    _listAcc.clear();
    CurrentRoom.reset();
}

/// A lost line takes no talk with it: what was said while the player was away is still to be read.
void ZelkChatChannels::OnOtherCharacter()
{
    All.clear();
    _hist.clear();
    _early.clear();
    // An exception from a subscriber is logged here.
    HistoryCleared.RaiseEach([this](std::string_view, const std::exception_ptr& error) {
        Ev("HistoryCleared abonesi fırlattı: " + Base::Message(error), true);
    });
}

void ZelkChatChannels::OnChat(const SPackMessage& m)
{
    const auto line = std::make_shared<ZelkChatLine>();
    // A packet that can't be parsed is logged and dropped, so one bad line doesn't stop the chat.
    try {
        *line = LineOf(ChatStoC::Parse(m.Data), m.Para3);
    } catch (const Base::Error& error) {
        return Ev(Format("13311 okunamadı ({0} B): {1}", m.Data.size(), error.what()), true);
    }
    // Only stored whispers wait, and only while there are lists to wait for. The clock starts with
    // the first of them, so later ones don't prolong the wait.
    if (line->IsOffline() && Friends && Friends->ListsReceived < FriendListType::Count) {
        if (_early.empty())
            _earlyAt = Link.Now();
        return _early.push_back(line);
    }
    Hear(line);
}

/// A server may deliver what was said to the player while he was away before it tells whom he has blocked. If he leaves
/// meanwhile, it waits for his next visit: the server won't say it again.
void ZelkChatChannels::Tick(double now)
{
    constexpr double LongestWait = 5;    // then there is no such list
    // A whisper held at 100.0 is heard at the first tick after 105.0, even if the lists never
    // came. OnChat fills _early only while Friends is set, so Friends must not become null while
    // lines wait. The exchange empties the member first: a line added during Hear goes into the
    // new list and doesn't disturb the loop.
    if (Link.InWorld && !_early.empty() && (Friends->ListsReceived >= FriendListType::Count || now - _earlyAt > LongestWait))
        for (const auto& line : std::exchange(_early, {}))
            Hear(line);
}

void ZelkChatChannels::Hear(const std::shared_ptr<ZelkChatLine>& line)
{
    // This comes first so that a blocked speaker leaves no trace in the history, the names or the
    // events.
    if (!line->IsSystem() && Social::Stranger(Link, line->SpeakerGlobalId).IsBlocked())
        return Ev(Format("13311 kara listeden, kanal {0} (sessiz)", uint16_t(line->Channel)));
    // Must run before LinksOf, which looks for tokens in the unpacked text.
    if (!line->IsOfServer())
        ExplainText(*line);
    line->Links = LinksOf(*line);
    // From here on the line is shared as const, so text and links have to be complete.
    Store(line);
    // A failed line is still stored and raised, but it teaches no names and makes no contact.
    if (line->Error != 0) {
        Ev(Format("13311 hata {0} kanal {1}", line->Error, uint16_t(line->Channel)), true);
    } else {
        RememberName(line->Speaker, line->SpeakerGlobalId);
        // The raw name is used because ExplainText may have put the target of an action into
        // Listener, and the id doesn't belong to that name.
        RememberName(line->Raw.ListenerName, line->ListenerGlobalId);
        KeepInTouch(*line);
    }

    Received.Raise(*line);
    if (line->IsSystem())
        SystemLine.Raise(*line);
    // A player's line under the own name shows that the mute is over. Subscribers of Received
    // still see the old state, since they were told before.
    if (line->IsOfServer())
        ReadServerLine(*line);
    else if (MutedNow && line->Speaker == Link.SelfName())
        MutedNow = false;
    if (line->IsOffline()) {
        Ev(Format("çevrimdışı mesaj: '{0}' → \"{1}\" ({2:yyyy-MM-dd HH:mm:ss}Z)", line->Speaker, ChatText(line->Text),
                  Game::ZelkServerClock::FromUnix(line->Time)));
        OfflineDelivered.Raise(*line);
    }
}

/// Unpacks the emoticons of a player's line, and puts an action in place of its word.
void ZelkChatChannels::ExplainText(ZelkChatLine& line)
{
    // A failed unpack only brings a warning; the line goes on to be shown. Without a wire header
    // the text stays as it was received.
    if (ZelkChatGfx::WireHeader && !ZelkChatGfx::Unpack(line.Raw.Text, ZelkChatGfx::CodeOf, line.Text))
        Tell(UI::ZelkUiNotify::Kind::Warning, "sohbet", UI::ZelkNoticeOut::T(ZelkChatGfx::BadHeaderText), "395:I.SOHBET.IFADE");
    std::string target;
    if (!ZelkChatGfx::Explain(line.Text, target))
        return;
    ActionWordLines++;
    // A listener named by the server takes precedence over the target found in the text.
    if (line.Listener.empty())
        line.Listener = target;
}

void ZelkChatChannels::Store(const std::shared_ptr<const ZelkChatLine>& line)
{
    // One line is added at a time, so dropping one is enough to keep the limit. Both lists share
    // the same object, which lives on while either holds it.
    const auto append = [&](Lines& lines, size_t most) {
        lines.push_back(line);
        if (lines.size() > most)
            lines.pop_front();
    };
    append(_hist[line->Channel], HistoryPerChannel);
    append(All, HistoryOfAll);
}

/// The partner of a whisper becomes a contact. A player stands in one list only, so a black-listed one must not: it would free him.
void ZelkChatChannels::KeepInTouch(const ZelkChatLine& line)
{
    if (!Friends || line.Channel != ChatChannel::Private || line.IsOfServer())
        return;
    // The partner is whichever side isn't the player: for own id 7, both 7 to 9 and 9 to 7 give 9.
    // If the own id fits neither side, as when it is still 0, there is no partner.
    const uint32_t partner = SelfGid() == line.SpeakerGlobalId    ? line.ListenerGlobalId
                             : SelfGid() == line.ListenerGlobalId ? line.SpeakerGlobalId
                                                                  : NoGlobalId;
    if (partner != NoGlobalId && !Friends->Find(partner, FriendListType::Black))
        Friends->AutoContact(partner);
}

/// The server tells of mutes and of stored whispers in plain words only.
void ZelkChatChannels::ReadServerLine(const ZelkChatLine& line)
{
    ServerLine.Raise(line);
    const std::string& text = line.Text;
    // The exact wording decides. The opening word counts on any server line, the verb inside a
    // text only on a system channel. The end of a mute must name the player in quotes, as the line
    // may speak of somebody else.
    if (text.starts_with("Susturuldunuz") || (line.IsSystem() && Contains(text, "susturdu"))) {
        MutedNow = true;
        Ev("susturma bildirimi: " + ChatText(text));
        Muted.Raise(text);
    } else if (Contains(text, "susturması kalktı") && Contains(text, "'" + Link.SelfName() + "'")) {
        MutedNow = false;
        Ev("susturma kalktı: " + ChatText(text));
        Unmuted.Raise(text);
    }
    // Asked apart from the mutes, and both words are needed: one of them alone doesn't tell that a
    // whisper was stored.
    if (Contains(text, "çevrimdışı") && Contains(text, "iletilecek")) {
        Ev("çevrimdışı saklandı: " + ChatText(text));
        OfflineStored.Raise(text);
    }
}

void ZelkChatChannels::OnNosay(const SPackMessage& m)
{
    // {1, 30} mutes for 30 minutes; any other first number lifts the mute, whatever the second
    // says.
    MutedNow = m.Para1 == 1;
    NosayMinutes = MutedNow ? m.Para2 : -1;
    Ev(Format("13228 {{{0}, {1}}} {2}", m.Para1, m.Para2, MutedNow ? Format("susturuldu {0} dk", m.Para2) : "susturma kalktı"));
}

void ZelkChatChannels::OnMask(const SPackMessage& m)
{
    if (m.Para1 != 0 || m.Para2 != 1 || m.Data.size() < sizeof(uint32_t))    // the number also carries a player's attributes
        return;
    ChannelMask = Base::Load<uint32_t>(m.Data);
    // Tells the server's own mask from the default and from what SetChannel has assumed.
    MaskKnown = true;
    Ev(Format("13342 maske {0:X8}", ChannelMask));
    MaskChanged.Raise(ChannelMask);
}

void ZelkChatChannels::OnItemInfo(const SPackMessage& m)
{
    // One leading byte, the link and a length of two bytes must be there before they are read. A
    // shorter packet raises no event.
    if (m.Data.size() < 1 + ChatItemLink::WireSize + sizeof(uint16_t))
        return;
    ArchiveReader r(std::string_view(m.Data).substr(1));
    ChatItemLink link;
    link.Read(r);
    ItemRef item;
    int32_t consumed = 0;
    // A length of 0, or one beyond the end of the packet, leaves the item null. The event is
    // raised all the same, so that whoever asked learns that nothing was found.
    if (const int32_t length = r.U16(); length != 0 && length <= r.Remaining())
        if (const auto whole = ItemWholeInfo::TryRead(r.View(length), consumed))
            item = Items::ZelkItem::From(*whole);
    Ev(Format("13864 eşya bağlantısı ERID {0} → {1}", link.Erid, item ? item->ToString() : "bulunamadı"));
    ItemInfo.Raise(link, item);
}

}
