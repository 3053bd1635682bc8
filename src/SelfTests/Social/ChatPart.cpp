/*
 * Lets A and B talk over the chat channels and checks what arrives at the other end. A line goes
 * out through one player's chat module, comes back as a Received event at the listener, is
 * collected by an Ear and is looked up by Expect(), which notes the result under its label. The
 * Ear or subscription has to exist before the sending, or a quick answer is lost. Play() runs the
 * parts in a fixed order: the room's id is shared in _room, and the whisper to an absent player
 * comes last because it takes somebody out of the world.
 */
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Modules/ZelkServerClock.h"
#include "SelfTests/Social/SocialPart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Chat::ZelkChatChannels;
using Chat::ZelkChatLine;
using Engine::Routine;
using Engine::Seconds;
using Protocol::Game::ChatChannel;
using Protocol::Game::ChatRoomMember;
using Protocol::Game::ChatShowPos;
namespace ChatRoomMessages = Protocol::Game::ChatRoomMessages;

namespace {

constexpr const char *RoomName = "K7SOda", *RoomPassword = "4711";
constexpr int32_t LinkItem = 440513;

using Wanted = std::function<bool(const ZelkChatLine&)>;

// An empty speaker fits anybody. Txt(Near, "x") accepts the line from A or B, while Txt(Near, "x",
// NameA()) accepts it from A alone. The arguments are captured by value, so the test may outlive
// the call.
Wanted Txt(ChatChannel channel, std::string text, std::string speaker = {})
{
    return [=](const ZelkChatLine& line) {
        return line.Channel == channel && line.Text == text && (speaker.empty() || line.Speaker == speaker);
    };
}

/// What somebody hears while it lives.
class Ear {
public:
    // The handler holds this, so an Ear has to stay where it was made and mustn't be copied or
    // moved.
    explicit Ear(ZelkChatChannels& chat)
        : _heard(chat.Received.Subscribe([this](const ZelkChatLine& line) { _lines.push_back(line); }))
    {}
    // The pointer leads into _lines and may dangle as soon as another line is heard, so don't keep
    // it across a wait. Null means that nothing fitted yet.
    const ZelkChatLine* Got(const Wanted& wanted) const
    {
        const auto line = std::ranges::find_if(_lines, wanted);
        return line == _lines.end() ? nullptr : &*line;
    }

private:
    std::vector<ZelkChatLine> _lines;
    // Declared after _lines and therefore destroyed before it: the subscription ends while the
    // vector it fills still exists.
    Base::Subscription _heard;
};

/// Every channel, a room with a password, the mute, and a whisper to somebody who is away.
class ChatTest final : public SocialPart {
    Routine Play() override;
    Routine CloseChannel();
    Routine Speak();
    Routine SpeakToGroups();
    Routine Announce();
    Routine Room();
    Routine OpenRoom();
    Routine JoinRoom();
    Routine ShowItem();
    Routine CloseRoom();
    Routine Mute();
    Routine WriteToAbsent();
    Routine Expect(const Ear& ear, Wanted wanted, std::string what);

    ZelkChatChannels& A() const { return *SA->Chat; }
    ZelkChatChannels& B() const { return *SB->Chat; }
    Base::Json _checks = Base::Json::MakeObject();
    // Negative as long as there is no room. Room() stops on that.
    int32_t _room = -1;
};

const SocialPart::Entry<ChatTest> chatTest("sohbet");

Routine ChatTest::Play()
{
    co_await SocialPlace();
    co_await CcNearA(PB, 2);
    co_await CloseChannel();
    co_await Speak();
    co_await SpeakToGroups();
    co_await Announce();
    co_await Room();
    co_await Mute();
    co_await WriteToAbsent();
    json.Set("room", _room).Set("checks", _checks).Set("sentA", A().Sent);
}

// The ear is held by reference through the wait, so callers must await this at once and keep the
// ear alive. The test and the label are copies.
Routine ChatTest::Expect(const Ear& ear, Wanted wanted, std::string what)
{
    co_await PeerWait([&] { return ear.Got(wanted) != nullptr; }, 4, what);
    // Looked up again after the wait, so a line that didn't come in time is noted as false.
    _checks.Set(what, ear.Got(wanted) != nullptr);
    if (ear.Got(wanted))
        Step("✓ " + what);
}

// ---- channels

Routine ChatTest::CloseChannel()
{
    constexpr int32_t near = int32_t(ChatChannel::Near), scene = int32_t(ChatChannel::Scene);
    A().QueryChannels();
    co_await WaitFor([this] { return A().MaskKnown; }, 4, "4255 → 13342 maske");
    Check(A().IsChannelOpen(near), Format("maske {0:X8}", A().ChannelMask));
    A().SetChannel(scene, false);
    co_await Seconds(0.3);

    // Starts with all bits set, so channel 12 counts as open and the wait can't end before an
    // answer. A mask of 0xFFFFEFFF shifted right by 12 ends in 0, which means closed.
    uint32_t told = 0xFFFFFFFF;    // by the server, not by what the client believes
    {
        const Base::Subscription heard = A().MaskChanged.Subscribe([&](uint32_t mask) { told = mask; });
        A().QueryChannels();
        co_await WaitFor([&] { return !(told >> scene & 1); }, 4, "kanal 12 kapandı (sunucu maskesi)");
    }
    json.Set("mask", Format("{0:X8}", told));
    // Opened again because Speak() uses this channel later.
    A().SetChannel(scene, true);
    co_await Seconds(0.3);
}

Routine ChatTest::Speak()
{
    constexpr float pause = 2.1f;    // the client lets nobody speak faster
    // One pair of ears serves the whole method. This works because the texts all differ, so an
    // earlier line can't satisfy a later test.
    const Ear a(A()), b(B());
    A().Near("k7s-yakin").Drop();
    co_await Expect(b, Txt(ChatChannel::Near, "k7s-yakin", NameA()), "yakın: B aldı");
    co_await Seconds(pause);
    A().Private(NameB(), "k7s-ozel-a").Drop();
    co_await Expect(b, Txt(ChatChannel::Private, "k7s-ozel-a"), "özel A→B");
    // No pause is needed before this one: the limit concerns a single speaker, and B hasn't spoken
    // yet.
    B().Private(NameA(), "k7s-ozel-b").Drop();
    co_await Expect(a, Txt(ChatChannel::Private, "k7s-ozel-b", NameB()), "özel B→A");
    co_await Seconds(pause);
    A().World("k7s-dunya").Drop();
    co_await Expect(b, Txt(ChatChannel::World, "k7s-dunya"), "dünya: B aldı");
    co_await Seconds(pause);
    A().Scene("k7s-sahne").Drop();
    co_await Expect(b, Txt(ChatChannel::Scene, "k7s-sahne"), "sahne (12): B aldı");
}

/// Who is in no group is heard by nobody there.
Routine ChatTest::SpeakToGroups()
{
    const Ear a(A()), b(B());
    A().Team("k7s-takim").Drop();
    A().Corps("k7s-lonca").Drop();
    A().Kindred("k7s-aile").Drop();
    // A fixed wait instead of Expect(), since silence is a valid result here and can't be awaited.
    co_await Seconds(1.5);
    const struct {
        ChatChannel Channel;
        const char *Text, *Label;
    } groups[] = {{ChatChannel::Team, "k7s-takim", "takım"},
                  {ChatChannel::Corps, "k7s-lonca", "lonca"},
                  {ChatChannel::Kindred, "k7s-aile", "aile"}};
    for (const auto& [channel, text, label] : groups) {
        // A's own echo shows whether he is in the group. If it came, B's hearing is merely
        // reported, as he may belong to another group or none. Without an echo, B must not have
        // heard the line either.
        const bool echoes = a.Got(Txt(channel, text)), isSeen = b.Got(Txt(channel, text));
        if (echoes)
            Step(Format("{0} kanalı: A grupta (yankı geldi), B {1}", label, isSeen ? "de aldı (aynı grup)" : "almadı"));
        else
            Check(!isSeen, std::string(label) + " kanalı: A grupta değil, kimseye gitmedi");
    }
}

Routine ChatTest::Announce()
{
    constexpr int32_t done = 27;
    // Adds the place of display to a test, for lines whose channel and text alone don't say where
    // they appear.
    const auto at = [](Wanted wanted, ChatShowPos position) {
        return [=](const ZelkChatLine& line) { return wanted(line) && line.Position == uint16_t(position); };
    };
    const Ear b(B());
    A().Shout("k7s-bagiris", false).Drop();
    co_await Expect(b, at(Txt(ChatChannel::GateShout, "k7s-bagiris"), ChatShowPos(ChatChannel::GateShout)),
                    "bağırış (14, para3 = 14): B aldı");
    // The codes are unsigned 16-bit values, so -1 can't be one of them and stands for no answer
    // yet.
    int32_t result = -1;
    {
        const Base::Subscription heard = A().EnounceResult.Subscribe([&](uint16_t code) { result = code; });
        A().Enounce("k7s-ilan", false).Drop();
        co_await Expect(b, Txt(ChatChannel::Enounce, "k7s-ilan"), "ilan (16): B aldı");
        // The result may have come during the wait for B's line. Then this one ends at once.
        co_await WaitFor([&] { return result >= 0; }, 3, "13372 ilan sonucu", Soft);
    }
    Check(result == done, Format("13372 {{{0}}} (27 = ilan tamam)", result));
    // Sent by a different call than the announcement above, yet expected on the same channel. The
    // different text keeps the two apart.
    A().GmEnounce("k7s-gm-ilan").Drop();
    co_await Expect(b, Txt(ChatChannel::Enounce, "k7s-gm-ilan"), "GM ilanı (17 → kanal 16): B aldı");
    Chat(".notice 1 k7s-duyuru");
    co_await Expect(b, at(Txt(ChatChannel::System, "k7s-duyuru"), ChatShowPos::Scroll), "GM .notice → B kanal 8 kayan bant");
}

// ---- a room

Routine ChatTest::Room()
{
    co_await OpenRoom();
    if (_room < 0)
        co_return;
    co_await JoinRoom();
    co_await ShowItem();

    const Ear a(A());
    B().Room("oda-B").Drop();
    co_await Expect(a, Txt(ChatChannel::Room, "oda-B", NameB()), "A, B'nin oda mesajını aldı");
    int32_t lists = 0;
    {
        // Adds 1 for an update of this room and 0 for another one, so a foreign list doesn't end
        // the wait.
        const Base::Subscription heard = B().MembersUpdated.Subscribe([&](int32_t room) { lists += room == _room; });
        B().ListMembers(_room);
        co_await PeerWait([&] { return lists > 0; }, 4, "4538 → 13755");
    }
    std::vector<std::string> names;
    // If B knows no such room, the names stay empty and the check for two members fails.
    if (const auto* const room = B().Members(_room))
        for (const ChatRoomMember& member : room->Members)
            names.push_back(member.Name);
    Check(names.size() == 2, "üyeler: " + Base::Join(names, ", "));
    co_await CloseRoom();
}

Routine ChatTest::OpenRoom()
{
    constexpr uint16_t mostMembers = 10, nameTaken = 1;
    // Kept apart, because a refusal is an answer too: the wait ends on isAnswered, and isMade then
    // tells which kind it was.
    bool isAnswered = false, isMade = false;
    uint16_t error = 0;
    {
        const Base::Subscription heard = A().RoomCreated.Subscribe([&](bool ok, uint16_t code, const auto& room) {
            isAnswered = true;
            isMade = ok;
            error = code;
            // A refusal can come without a room, so the pointer is tested and the id stays
            // negative.
            _room = room ? room->RoomId : -1;
        });
        A().CreateRoom(RoomName, mostMembers, RoomPassword, "P17 sinama");
        co_await WaitFor([&] { return isAnswered; }, 4, "4536 → 13758");
    }
    // The name is still in use after a run that didn't reach CloseRoom(). The room is then looked
    // up by name in a fresh list and used again. If it isn't listed, _room stays -1 and the check
    // below fails.
    if (!isMade && error == nameTaken) {
        Step("önceki koşudan kalmış oda (13758 {0, 1}) → listeden bulunuyor");
        bool isListed = false;
        const Base::Subscription heard = A().RoomListUpdated.Subscribe([&] { isListed = true; });
        A().ListRooms();
        co_await WaitFor([&] { return isListed; }, 4, "13756");
        for (const auto& room : A().RoomList)
            if (room.Name == RoomName)
                _room = room.RoomId;
    }
    Check(_room >= 0, Format("oda #{0} '{1}' (13758 {{{2},{3}}})", _room, RoomName, int32_t(isMade), error));
}

Routine ChatTest::JoinRoom()
{
    constexpr uint16_t wrongPassword = 3;
    // A enters without giving the password, though the room was made with one. He has to be inside
    // before B comes, to be told of B's entry.
    A().JoinRoom(_room);
    co_await WaitFor([this] { return A().CurrentRoomId() == _room; }, 4, "A odaya girdi (13734)");
    bool isListed = false;
    {
        const Base::Subscription heard = B().RoomListUpdated.Subscribe([&] { isListed = true; });
        B().ListRooms();
        co_await PeerWait([&] { return isListed; }, 4, "B 4512 → 13756");
    }
    // Compares ids, not names, so a room of the same name wouldn't pass.
    Check(std::ranges::count(B().RoomList, _room, &Protocol::Game::ChatRoomBrief::RoomId) > 0,
          Format("B listede odayı buldu ({0} oda)", B().RoomList.size()));

    int32_t replies = 0, entered = 0;
    uint16_t error = 0;
    const Base::Subscription replied = B().RoomJoined.Subscribe([&](bool ok, uint16_t code, const auto&) {
        replies++;
        // Keeps the code of the last refusal. A successful answer leaves it alone, so the later
        // entry with the password doesn't erase it.
        error = ok ? error : code;
    });
    const Base::Subscription seen =
        A().RoomEvent.Subscribe([&](uint16_t event, bool ok, uint16_t, int32_t, const ChatRoomMember& member) {
            entered += event == ChatRoomMessages::Entered && ok && member.Name == NameB();
        });
    // Tried without the password on purpose. A refusal changes nothing in B's state, so the wait
    // counts replies instead of looking at CurrentRoom.
    B().JoinRoom(_room);
    co_await PeerWait([&] { return replies > 0; }, 4, "B parolasız giriş cevabı");
    Check(!B().CurrentRoom && error == wrongPassword, Format("parolasız giriş reddedildi (13734 {{0, {0}}})", error));
    B().JoinRoom(_room, RoomPassword);
    co_await PeerWait([this] { return B().CurrentRoomId() == _room; }, 4, "B parolayla girdi");
    // CurrentRoom may be missing if the entry failed, and the message then shows empty texts
    // instead of reading through it.
    Check(B().CurrentRoom && B().CurrentRoom->Master == NameA(),
          Format("oda sahibi '{0}', duyuru '{1}'", B().CurrentRoom ? B().CurrentRoom->Master : "",
                 B().CurrentRoom ? B().CurrentRoom->Notice : ""));
    co_await WaitFor([&] { return entered > 0; }, 4, "A'ya 13736 {7} B girdi");
}

/// A shows an item to the room, and B looks at it.
Routine ChatTest::ShowItem()
{
    co_await EnsureItem(LinkItem);
    const Items::ItemPtr item = inventory->FirstInBag(LinkItem);
    Check(item != nullptr, "bağlantı eşyası " + (item ? item->ToString() : ""));
    if (!item)
        co_return;
    const Ear b(B());
    // Compares the beginning only, because the {0} in the sent text stands for the item and what
    // replaces it depends on that item.
    const Wanted isShown = [](const ZelkChatLine& line) {
        return line.Channel == ChatChannel::Room && line.Text.starts_with("oda-A");
    };
    std::string why;
    why = A().SayWithItems(ChatChannel::Room, "oda-A {0}", {item}).Why();
    co_await PeerWait([&] { return b.Got(isShown) != nullptr; }, 4, "B oda mesajını aldı " + why);
    const ZelkChatLine* const line = b.Got(isShown);
    // Falls back to an empty link when the line or its links are missing, so the check below fails
    // in an orderly way. The copy also stays valid when later lines make the ear's vector grow.
    const Chat::ZelkChatLink link = line && !line->Links.empty() ? line->Links[0] : Chat::ZelkChatLink();
    // The Erid proves that it is this very item and not another of its kind. The ExcelId confirms
    // the kind.
    Check(link.Type == Protocol::Game::ChatAttachmentType::StocOtherItem && link.Item && link.Item->Erid == item->Erid
              && int32_t(link.Item->ExcelId) == item->ExcelId,
          Format("eşya bağlantısı 203: ERID {0} Excel {1} ad '{2}' → \"{3}\"", link.Item ? link.Item->Erid : 0,
                 link.Item ? link.Item->ExcelId : 0, link.ItemName(), line ? line->DisplayText() : ""));
    if (!link.HasItem())
        co_return;

    Chat::ItemRef whole;
    const Base::Subscription heard =
        B().ItemInfo.Subscribe([&](const Protocol::Game::ChatItemLink&, const Chat::ItemRef& answer) { whole = answer; });
    // The link holds just a part of the item's data, so B asks for the whole, and the answer comes
    // through the subscription made before.
    B().QueryItem(*link.Item);
    co_await PeerWait([&] { return whole != nullptr; }, 4, "B 4704 → 13864");
    Check(whole && whole->ExcelId == item->ExcelId, "13864 tam eşya: " + (whole ? whole->ToString() : ""));
}

Routine ChatTest::CloseRoom()
{
    bool hasLeft = false, isClosed = false;
    const Base::Subscription seen =
        A().RoomEvent.Subscribe([&](uint16_t event, bool, uint16_t, int32_t, const ChatRoomMember& member) {
            // The comparison and the && are worked out before the |=, so the flag is set by B's
            // leaving and isn't cleared by later events.
            hasLeft |= event == ChatRoomMessages::Left && member.Name == NameB();
        });
    // RoomLeft reports with a mode, and a successful closing is the one awaited here.
    const Base::Subscription closed =
        A().RoomLeft.Subscribe([&](uint16_t mode, bool ok, int32_t) { isClosed |= mode == ChatRoomMessages::ModeClose && ok; });
    // B leaves before A closes the room. In the other order, A couldn't be told that B left of his
    // own accord.
    B().LeaveRoom();
    co_await PeerWait([this] { return !B().CurrentRoom; }, 4, "B ayrıldı (13735 {1, 1})");
    co_await WaitFor([&] { return hasLeft; }, 4, "A'ya 13736 {8}");
    A().CloseRoom(_room);
    co_await WaitFor([&] { return isClosed; }, 4, "oda kapatıldı (13735 {2, 1})");
}

// ---- the mute, and whispers that wait

Routine ChatTest::Mute()
{
    const Ear b(B());
    {
        int32_t notices = 0;
        const Base::Subscription heard = A().Muted.Subscribe([&](const std::string&) { notices++; });
        Chat(".mute " + NameA() + " 1 test");
        // Gives the mute time to take effect. A line sent too early could still reach B.
        co_await Seconds(0.9);
        A().Near("k7s-susturulmus").Drop();
        co_await WaitFor([&] { return notices > 0; }, 4, "A'ya 'Susturuldunuz' bildirimi");
        co_await Seconds(1);
    }
    // Names no channel or speaker, so the muted text counts as heard wherever it turns up.
    const auto isSaid = [](const ZelkChatLine& line) { return line.Text == "k7s-susturulmus"; };
    Check(A().MutedNow && !b.Got(isSaid), "susturulunca mesaj B'ye gitmedi");
    Chat(".unmute " + NameA());
    // Longer than the 2.1 s that Speak() leaves between lines, so a missing line can't be blamed
    // on the speed limit.
    co_await Seconds(2.3);
    A().Near("k7s-serbest").Drop();
    co_await Expect(b, Txt(ChatChannel::Near, "k7s-serbest"), ".unmute sonrası B aldı");
}

Routine ChatTest::WriteToAbsent()
{
    constexpr const char* text = "k7s-cevrimdisi";
    // A lower bound in Unix seconds. It catches a stored line whose time is zero or isn't a Unix
    // time.
    constexpr int64_t longAgo = 1600000000;
    // Prefers the third player, so B can stay in the world, and falls back to B when there is
    // none.
    OtherPlayer& absent = HasC() ? *PC : *PB;
    const std::string name = HasC() ? NameC() : NameB();
    // The message can count as offline only once the character is out of the world, so the wait
    // looks for the character selection.
    absent.Leave();
    co_await PeerWait([&] { return absent.Phase == Net::NetPhase::CharSelect; }, 15, absent.user + " menüye döndü");
    co_await Seconds(1.5);

    int32_t stored = 0, delivered = 0;
    ZelkChatLine line;
    {
        const Base::Subscription heard = A().OfflineStored.Subscribe([&](const std::string&) { stored++; });
        A().Private(name, text).Drop();
        co_await WaitFor([&] { return stored > 0; }, 2.5, "çevrimdışı saklama bildirimi");
    }
    Check(stored > 0, "'" + name + "' çevrimdışı: özel mesaj saklandı (sunucu sistem satırı)");
    // Subscribed before the player enters again, since the delivery comes with the entry. Stored
    // whispers with another text are passed over.
    const Base::Subscription heard = absent.Modules->Chat->OfflineDelivered.Subscribe([&](const ZelkChatLine& late) {
        if (late.Text != text)
            return;
        delivered++;
        line = late;
    });
    co_await absent.EnterWorld("yeniden girdi");
    co_await PeerWait([&] { return delivered > 0; }, 6, "girişte kanal 6 teslimi");
    // Stored once must mean delivered once: 1 and 1 pass, while 1 and 2 would be a duplicate.
    Check(delivered == stored && line.Speaker == NameA() && line.Time > longAgo,
          Format("kanal 6: '{0}' → \"{1}\" zaman {2:u}, {3} kez", line.Speaker, line.Text,
                 Game::ZelkServerClock::FromUnix(line.Time), delivered));
    json.Set("offline", delivered);
}

}

}
