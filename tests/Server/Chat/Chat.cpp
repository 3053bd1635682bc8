/*
 * Carries what players say to those who may hear it, along with whispers, the announcement board,
 * mutes and notices. A line comes in at OnChat, which branches off game master commands, stops the
 * muted and lets Heard turn the request into a ChatStoC. Whispers then go their own way; other
 * lines pass PayForLine and reach each player for whom Hears says yes. Mutes and open channels are
 * kept with the character, waiting whispers and the board with the world. OnEntered must have run
 * for a character before a whisper can wait for him, because it creates his entry in Waiting.
 */
#include "Server/Chat/Chat.h"

#include "Base/DateTime.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/Game/Social/ChatMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "Server/Core/GateLine.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"
#include "Server/Social/People.h"
#include "Server/Voice/VoiceServer.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

// OpenChannels holds one bit per channel, all set at first, so nothing is closed until the player
// switches it off. MutedUntil is a moment of World.Now in milliseconds; 0 or a past moment means
// he may speak.
struct Voice {    // of a character
    uint32_t OpenChannels = 0xFFFFFFFF;
    int64_t MutedUntil = 0;
};

// Being a key of Waiting means something by itself: a name with an empty list has been here, a
// name without an entry is unknown to Whisper. Lists are therefore emptied, but their keys stay.
struct Post {                                                // of the world
    std::map<std::string, std::vector<ChatStoC>> Waiting;    // whispers, for everybody who has ever been here
    std::vector<std::string> Board;
};

// A static inside the function exists from its first use on. Group objects at namespace scope in
// other sources may be built before this source's own globals, so a plain global map might not be
// ready for them.
std::map<ChatChannel, Chat::Group::Hears>& Groups()
{
    static std::map<ChatChannel, Chat::Group::Hears> groups;
    return groups;
}

// Goes past Hears, so a channel that a player has closed doesn't keep these messages from him.
void ToEverybody(const GameWorld& world, const SPackMessage& message)
{
    for (const Player* const player : world.Players())
        player->Send(message);
}

// ---- lines

/// "." opens a game master's command, which nobody else hears.
void Command(Player& player, std::string_view text)
{
    std::vector<std::string> words;
    for (const std::string_view word : Zelk::Base::Split(text, ' ', true))
        words.emplace_back(word);
    // There is a first word, since OnChat comes here only with text that starts with '.'. Taking
    // it off makes index 0 of GmWords the first argument: ".mute NAME 5" gives NAME at 0 and 5 at
    // 1.
    const std::string name = words.front();
    words.erase(words.begin());
    // The first match ends the search, which is also why the words may be moved away inside the
    // loop.
    for (const auto& [_, area] : Area::All())
        for (const auto& [each, run] : area.GmCommands)
            if (each == name)
                return run(player, GmWords(std::move(words)));
    player.World.Log(Format("{0}: no such command: ignored", name));
    player.Tell(Format(
        Spoken("'{0}' diye bir komut yok; .help hepsini sayar.", "There is no command '{0}'; .help lists them all."), name));
}

/// The speaker names an item of his by its number, or passes a link on.
ChatAttachment Linked(Player& speaker, const ChatAttachment& said)
{
    // A link that can't be parsed becomes an empty one, so the line still goes out.
    if (said.Type == ChatAttachmentType::CtosOtherItem)
        return ChatItemLink::Parse(said.Data).value_or(ChatItemLink()).ToAttachment();
    // The number is looked up in the speaker's own bag, so he can't link an item this way that he
    // doesn't carry. An unknown number or another attachment type gives an empty link.
    const Item* const item =
        said.Type == ChatAttachmentType::CtosItem ? Bag::Find(speaker.Who, ArchiveReader(said.Data).U32()) : nullptr;
    return (item ? ChatItemLink{.Erid = item->Erid, .ExcelId = item->ExcelId, .Owner = speaker.Who.GlobalId} : ChatItemLink())
        .ToAttachment();
}

ChatStoC Heard(Player& speaker, const ChatCtoS& said)
{
    // Who speaks is filled in from the server's own character, not from the request; text,
    // listener, room and notice type are taken as said. ListenerGlobalId and Time are left for
    // Whisper to set.
    ChatStoC heard{.Channel = said.Channel == ChatChannel::GmEnounce ? ChatChannel::Enounce : said.Channel,
                   .Text = said.Text,
                   .SpeakerCrid = speaker.Crid,
                   .SpeakerGlobalId = speaker.Who.GlobalId,
                   .SpeakerName = speaker.Who.Name,
                   .ListenerName = said.ListenerName,
                   .RoomId = said.RoomId,
                   .GateName =
                       said.GateName.empty() ? "" : Spoken(GateLine::Name, "Channel 1"),    // no player writes where he is
                   .Level = uint8_t(speaker.Who.Level),
                   .Profession = uint8_t(speaker.Who.Profession),
                   .NoticeType = said.NoticeType};
    for (const ChatAttachment& attachment : said.Attachments)
        heard.Attachments.push_back(Linked(speaker, attachment));
    return heard;
}

bool Hears(Player& other, Player& speaker, const ChatStoC& line)
{
    // The remainder keeps the shift below the 32 bits of the mask, beyond which it would be
    // undefined. Channel 3 tests bit 3, and a channel 35 would share it.
    if (!(other.Who.More.Get<Voice>().OpenChannels >> (uint32_t(line.Channel) % 32) & 1))
        return false;
    switch (line.Channel) {
    // The speaker is tested apart, so that he hears himself without having to be in his own Seen.
    case ChatChannel::Near: return &other == &speaker || other.Seen.contains(speaker.Crid);
    case ChatChannel::Scene: return other.Scene == speaker.Scene;
    // RoomOf gives -1 for a speaker who is in no room or is silenced. Even if the line names room
    // -1 too, nobody hears it, since IsInRoom finds no such room.
    case ChatChannel::Room: return Chat::RoomOf(speaker) == line.RoomId && Chat::IsInRoom(other, line.RoomId);
    case ChatChannel::Team:
    case ChatChannel::Corps:
    // The contains test comes first because operator[] would insert a null function for an
    // unregistered channel, and calling that would crash.
    case ChatChannel::Kindred: return Groups().contains(line.Channel) && Groups()[line.Channel](speaker, other);
    case ChatChannel::World:
    case ChatChannel::Country:
    case ChatChannel::GateShout:
    case ChatChannel::ZoneShout:
    case ChatChannel::Enounce:
    case ChatChannel::Super:
    case ChatChannel::SpanZone: return true;
    default: return false;    // no player speaks there
    }
}

void Whisper(Player& speaker, ChatStoC line);

void AnswerLater(Player& company, const std::string& to)
{
    const std::array Answers = {Spoken("Selam! Nasılsın?", "Hello! How are you?"),
                                Spoken("Ben de köyde dolaşıyordum.", "I was just strolling through the village."),
                                Spoken("Kurtlara dikkat et, sürüyle geziyorlar.", "Beware of the wolves, they roam in packs."),
                                Spoken("Olur, sonra görüşürüz!", "All right, see you later!")};
    constexpr float TypingSeconds = 1.5f;
    // Said counts on across answers and the remainder wraps it: with four answers, Said 5 picks
    // index 1.
    const ChatCtoS answer{.Channel = ChatChannel::Private,
                          .ListenerName = to,
                          .Text = Answers[company.Who.More.Get<Chat::Talkative>().Said++ % Answers.size()]};
    // The timer keeps the Crid and not the player, who may be gone when it runs; Find then gives
    // null and no answer is sent.
    company.World.After(TypingSeconds, [&world = company.World, crid = company.Crid, answer] {
        if (Player* const still = world.Find<Player>(crid))
            Whisper(*still, Heard(*still, answer));
    });
}

/// One to a player who has left waits for him.
void Whisper(Player& speaker, ChatStoC line)
{
    // Named and Waiting both compare names exactly, so the known spelling has to be put in before
    // either is asked.
    if (const auto known = People::ByName(speaker.World, line.ListenerName)) {
        line.ListenerName = known->Name;    // however it was typed
        line.ListenerGlobalId = known->GlobalId;
    }
    auto& waiting = speaker.World.More.Get<Post>().Waiting;
    if (Player* const listener = Chat::Named(speaker.World, line.ListenerName)) {
        line.ListenerGlobalId = listener->Who.GlobalId;
        // The set holds a player once, so someone who whispers to himself gets the line once and
        // not twice.
        for (const Player* const each : std::set{&speaker, listener})
            each->Send(line.ToSPack(ChatShowPos::Chat));
        // Only characters marked as Talkative answer, and a text that starts with "&autoreply"
        // gets no answer from them.
        if (listener->Who.More.Get<Chat::Talkative>().Answers && !line.Text.starts_with("&autoreply"))
            AnswerLater(*listener, speaker.Who.Name);
    } else if (waiting.contains(line.ListenerName)) {
        // Must be sent before the next lines change the channel to Offline and stamp the time;
        // those are meant for the copy that waits.
        speaker.Send(line.ToSPack(ChatShowPos::Chat));    // his own talk shows it
        line.Channel = ChatChannel::Offline;
        line.Time = Zelk::Base::DateTime::UtcNow().UnixSeconds();
        waiting[line.ListenerName].push_back(line);
        speaker.Tell(Format(Spoken("'{0}' çevrimdışı; mesajın oyuna girince iletilecek.",
                                   "'{0}' is offline and will get your message when back online."),
                            line.ListenerName));
    } else {
        speaker.Tell(Format(Spoken("'{0}' adında bir oyuncu yok.", "There is no player named '{0}'."), line.ListenerName));
    }
}

/// Roses must be in the bag. A horn is used up when there is one: here every player is a game master, who needs none.
bool PayForLine(Player& speaker, const ChatCtoS& said, uint32_t erid)
{
    using namespace Chat2Messages;
    // The item has to exist and its type has to match the notice type that was asked for. Only
    // then is one used up, and false stops the line in OnChat. The speaker gets a result either
    // way.
    if (said.Channel == ChatChannel::Super) {
        const Item* const item = Bag::Find(speaker.Who, erid);
        const bool ok = item && EnounceExType(int32_t(item->ExcelId)) == said.NoticeType;
        if (ok)
            Bag::Remove(speaker, *item, 1, Bag::Reason::Used);
        speaker.Send(RollResult(ok ? RollSuperOk : RollSuperFail));
        return ok;
    }
    constexpr struct {
        ChatChannel Channel;
        uint32_t Horn;
        uint16_t Result;
    } horns[] = {{ChatChannel::GateShout, 440513, 0},
                 {ChatChannel::ZoneShout, 440514, 0},
                 {ChatChannel::Enounce, 440515, RollEnounceOk},
                 {ChatChannel::SpanZone, 440600, RollSpanZoneOk}};
    // Asks for the channel as it was said, not as Heard changed it, so GmEnounce matches no row
    // and takes no horn though it is heard as Enounce.
    for (const auto& [channel, horn, result] : horns)
        if (channel == said.Channel) {
            // The outcome isn't looked at, because a missing horn doesn't stop the line. A result
            // of 0 in the table means that no RollResult is sent.
            Bag::Take(speaker, horn, 1);
            if (result != 0)
                speaker.Send(RollResult(result));
        }
    return true;
}

void OnChat(Player& player, const HPackMessage& request)
{
    ChatCtoS said;
    try {
        said = ChatCtoS::Parse(request.Data);
    } catch (const Zelk::Protocol::ProtocolException&) {    // the longest whisper of the client is one letter too long
        return player.Tell(Spoken("Mesaj çok uzun.", "The message is too long."));
    }
    // Comes before the mute check, so commands still work for a muted player. On other channels a
    // leading '.' is ordinary text.
    if (said.Channel == ChatChannel::Near && said.Text.starts_with('.'))
        return Command(player, said.Text);
    if (player.World.Now < player.Who.More.Get<Voice>().MutedUntil)
        return player.Tell(Spoken("Susturuldunuz; bir süre konuşamazsınız.", "You are muted and can't speak for a while."));
    const ChatStoC line = Heard(player, said);
    if (said.Channel == ChatChannel::Private)
        return Whisper(player, line);
    // Whispers have returned by now, so they cost nothing. The item's number arrives in two
    // halves, which Join puts together.
    if (!PayForLine(player, said, FeatureWire::Join(request.Para2, request.Para3)))
        return;
    const bool isShout = said.Channel == ChatChannel::GateShout || said.Channel == ChatChannel::ZoneShout;
    // Built once and shared by all hearers. For the two shouts the channel's own number serves as
    // the place where the line is shown.
    const SPackMessage message = line.ToSPack(isShout ? ChatShowPos(said.Channel) : ChatShowPos::Chat);
    for (Player* const other : player.World.Players())
        if (Hears(*other, player, line))
            other->Send(message);
}

void OnChannelState(Player& player, const HPackMessage& request)
{
    // Para2 of 0 asks for the whole mask; otherwise Para1 names the channel and Para3 of 1 opens
    // it, while another value closes it. Closing channel 3 clears the bit of value 8. IsSwitchable
    // has to pass before Para1 is used as a shift.
    uint32_t& open = player.Who.More.Get<Voice>().OpenChannels;
    if (request.Para2 == 0)
        player.Send(Chat2Messages::ChannelState(open));
    else if (Chat2Messages::IsSwitchable(request.Para1))
        open = request.Para3 == 1 ? open | 1u << request.Para1 : open & ~(1u << request.Para1);
}

void OnQueryItem(Player& player, const HPackMessage& request)
{
    const auto link = ChatItemLink::Parse(request.Data);
    if (!link)
        return;
    ArchiveWriter whole;
    Player* const owner = People::Here(player.World, link->Owner);
    // The answer goes out even when the owner isn't here or no longer has the item; its item part
    // is then empty.
    if (const Item* const item = owner ? Bag::Find(owner->Who, link->Erid) : nullptr)
        item->Write(whole);
    player.Send(Chat2Messages::QueryItemInfoReturn(*link, whole.WrittenSpan()));
}

void OnEntered(Player& player)
{
    player.Send(ChatMessages::UserVipLevel(1));    // the client lets nobody speak whose account is not activated
    // Taking the list by exchange empties it, so each whisper is delivered once. The operator[]
    // also creates the entry of a newcomer, which is what lets Whisper keep messages for him
    // later.
    for (const ChatStoC& line : std::exchange(player.World.More.Get<Post>().Waiting[player.Who.Name], {}))
        player.Send(line.ToSPack(ChatShowPos::Chat));
}

// ---- the board

void OnBoardAdd(Player& player, const HPackMessage& request)
{
    // Lines arrive one by one and pile up in the world's board; nobody is told until the one
    // marked SysCallLast has come.
    auto& board = player.World.More.Get<Post>().Board;
    board.push_back(Chat2Messages::ParseSysCallText(request.Data));
    if (request.Para1 != Chat2Messages::SysCallLast)
        return;
    // The board is cleared at the clients and then sent whole, as it also holds the lines of
    // earlier rounds. The last line is known by its address, so an equal text further up isn't
    // taken for it.
    ToEverybody(player.World, Chat2Messages::SysCallClear());
    for (const std::string& line : board)
        ToEverybody(player.World, Chat2Messages::SysCallAdd(line, &line == &board.back()));
}

void OnBoardClear(Player& player, const HPackMessage&)
{
    player.World.More.Get<Post>().Board.clear();
    ToEverybody(player.World, Chat2Messages::SysCallClear());
}

// Only passed on: the time isn't stored with the board.
void OnBoardTime(Player& player, const HPackMessage& request)
{
    ToEverybody(player.World, Chat2Messages::SysCallTime(request.Para1));
}

// ---- game masters

/// ".notice PLACE TEXT"
void Notice(Player& master, const GmWords& words)
{
    ToEverybody(master.World, ChatStoC{.Channel = ChatChannel::System, .Text = words.Rest(1)}.ToSPack(ChatShowPos(words.Int(0))));
}

void SetMute(Player& master, const std::string& name, int32_t minutes)
{
    constexpr int64_t Minute = 60'000;
    Player* const player = Chat::Named(master.World, name);
    if (!player)
        return master.Tell(Format("'{0}' oyunda değil.", name));
    // Minutes become milliseconds here: 5 minutes set the end to Now + 300000. With 0 the end is
    // Now itself, which OnChat no longer counts as muted.
    player->Who.More.Get<Voice>().MutedUntil = master.World.Now + minutes * Minute;
    player->Send({FmiCmd::FMI_STOC_ER_GM_NOSAY, minutes > 0, uint16_t(minutes), NoPara});
    if (minutes <= 0)
        return player->Tell(Format(Spoken("'{0}' oyuncusunun susturması kalktı.", "'{0}' may speak again."), name));
    VoiceRooms::Bar(master.World, player->Who.GlobalId, Zelk::Protocol::Game::VoiceMessages::WasMuted);
    // The timer looks the player up again by name, as he may have left meanwhile. If a later mute
    // has moved MutedUntil beyond Now, this timer does nothing and leaves the lifting to the later
    // one.
    master.World.After(float(minutes) * 60, [&world = master.World, name] {
        if (Player* const still = Chat::Named(world, name); still && still->Who.More.Get<Voice>().MutedUntil <= world.Now)
            SetMute(*still, name, 0);
    });
}

void Mute(Player& master, const GmWords& words) { SetMute(master, words.Text(0), words.Int(1, 1)); }    // ".mute NAME MINUTES"
void Unmute(Player& master, const GmWords& words) { SetMute(master, words.Text(0), 0); }

// The command names keep their dot, because Command compares them with the first word as it was
// typed.
const Area chat("Chat", {.Requests = {{FmiCmd::FMI_CTOS_ER_CHAT, OnChat},
                                      {FmiCmd::FMI_CTOS_ER_CHAT_CHANNEL_STATE, OnChannelState},
                                      {FmiCmd::FMI_CTOS_ER_QUERY_ITEM_INFO, OnQueryItem},
                                      {FmiCmd::FMI_CTOS_GS_ADDSYSCALL, OnBoardAdd},
                                      {FmiCmd::FMI_CTOS_GS_SYSCALLCLEAR, OnBoardClear},
                                      {FmiCmd::FMI_CTOS_GS_UPDATESYSCALLTIME, OnBoardTime}},
                         .GmCommands = {{".notice", Notice}, {".mute", Mute}, {".unmute", Unmute}},
                         .Entered = OnEntered});

}

// Registering a channel a second time replaces the earlier function.
Chat::Group::Group(ChatChannel channel, Hears hears) { Groups()[channel] = hears; }

int64_t Chat::MutedUntil(Player& player) { return player.Who.More.Get<Voice>().MutedUntil; }

// Compares exactly, upper and lower case included, and walks through all players present.
Player* Chat::Named(const GameWorld& world, std::string_view name)
{
    for (Player* const player : world.Players())
        if (player->Who.Name == name)
            return player;
    return nullptr;
}

}
