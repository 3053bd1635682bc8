/*
 * Plays the server for friends, mail, kindred and player lock: a test feeds messages in with Say,
 * calls a module and compares the commands that come out, written as text. The fixtures build on
 * one another, from Connected, which enters the world with a known id, to MailTest, which gives
 * the mail module a friends module for its black list. Settings that are shared by the whole
 * program, such as the mail clock and the kindred switch, are put back by the fixtures'
 * destructors.
 */
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkKindred.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Social/ZelkPlayerLock.h"

#include "Base/Clock.h"
#include "Base/Text.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Start/ZelkFeatures.h"
#include "Protocol/Game/Items/DepotKeyMap.h"
#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "Protocol/Game/Social/PlayerLockMessages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using namespace Zelk::Social;
using TestData::Hex;
namespace List = FriendListType;

namespace {

constexpr uint32_t Self = 9;

FriendInfo Player(uint32_t gid) { return {.GlobalId = gid, .Name = "P" + std::to_string(gid)}; }

struct Connected : testing::Test {
    Connected() { Enter(); }
    void Enter()
    {
        Server.EnterWorld();
        // Set after entering, on the data the link holds, because the modules compare ids with it
        // to refuse adding or kicking oneself.
        const_cast<Net::SoldierInitData&>(*Server.Link.SelfInit).IdCard = Self;
    }
    void Say(const SPackMessage& m) { Server.Say(m); }

    TestData::ModuleLink Server;
    std::string Why;
};

struct FriendsTest : Connected {
    ZelkFriends Friends{Server.Link};
};

struct MailTest : FriendsTest {
    static constexpr int64_t Now = 1000;
    MailTest()
    {
        ZelkMail::Now = [] { return Now; };
        // The friends module lives in the base fixture, so it is destroyed after Mail and this
        // pointer stays valid for as long as Mail exists.
        Mail.Friends = &Friends;
    }
    // Now is static: left in place, it would hold the clock at 1000 for whatever runs afterwards.
    ~MailTest() override { ZelkMail::Now = {}; }
    void Deliver(const std::vector<MailListItem>& letters) { Say(MailList{.Items = letters}.ToSPack()); }

    ZelkMail Mail{Server.Link};
};

struct KindredTest : Connected {
    // The switch is global, and it is turned on after the Kindred member has been built, so the
    // module has to look at it when it is used.
    KindredTest() { Game::ZelkFeatures::SetKindred(true); }
    ~KindredTest() override { Game::ZelkFeatures::SetKindred(false); }
    ZelkKindred Kindred{Server.Link};
};

struct LockTest : Connected {
    // A password is sent as key codes and cannot leave before there is a key map. The Tick
    // afterwards is what lets a waiting request go out.
    void GiveKeypad()
    {
        Economy::ZelkEcoItems::For(Server.Link).KeyMap = DepotKeyMap::Identity();
        Lock.Tick(0);
    }
    std::string TakePassword()    // of the one request that was sent
    {
        const auto sent = std::exchange(Server.Sent, {});
        // Passwords are joined without a separator, so a request sent twice shows up as a doubled
        // text. The suffix marks those that the module sent on its own.
        std::string passwords;
        for (const auto& command : sent)
            if (const auto* raw = command.As<Net::CmdRaw>(); raw && raw->Cmd == 4733) {
                bool suspicious = false;
                int32_t bad = 0;
                passwords += DepotKeyMap::DecodeString(DepotKeyMap::Identity(),
                                                       PlayerLockRequests::ParseCodes(raw->Data, suspicious).value(), bad);
                passwords += raw->P2 == 1 ? " by itself" : "";
            }
        return passwords;
    }
    // Comes back with fresh character data. The keypad is given last, so the flags have been heard
    // by the time the Tick can send a kept password.
    void ComeBack()
    {
        Server.LeaveWorld();
        const auto init = std::make_shared<Net::SoldierInitData>();
        init->IdCard = Self;
        Server.Link.Feed(Net::EnterRoomEvent());
        Server.Link.Feed(Net::SelfObjectEvent{.Crid = 1, .Init = init});
        Say(PlayerLockMessages::SpecialFlagOnEnter(1 << 24));
        Say(PlayerLockMessages::PkConfirm(false, true));
        GiveKeypad();
    }

    ZelkPlayerLock Lock{Server.Link};
    std::vector<uint32_t> Boxes;
    // Declared after Lock and Boxes on purpose: members are built in this order, so both exist
    // when the subscription is made, and it is destroyed before them.
    Base::Subscription Shown = Lock.PkConfirmRequested.Subscribe([this](bool, bool, uint32_t text) { Boxes.push_back(text); });
};

}

TEST_F(FriendsTest, AnAddIsCheckedBeforeItIsSent)
{
    std::vector<FriendInfo> enemies;
    // Twenty enemies fill that list, which is why player 3 is refused there but accepted as a
    // friend below.
    for (uint32_t gid = 100; gid < 120; gid++)
        enemies.push_back(Player(gid));
    Say(FriendMessages::List(List::Enemy, enemies));
    Say(FriendMessages::List(List::Friend, {Player(1)}));
    Say(FriendMessages::List(List::Black, {Player(2)}));
    // The rows run in order on the same lists. Type 4 is no list, a player on the black list can't
    // become a friend, but a friend can be put on the black list.
    const struct {
        uint32_t Gid;
        uint8_t Type;
        const char* Sent;
    } cases[] = {{Self, List::Friend, ""},
                 {1, List::Friend, ""},
                 {2, List::Friend, ""},
                 {2, List::Black, ""},
                 {3, List::Enemy, ""},
                 {3, 4, ""},
                 {3, List::Friend, "4251 {65535, 65535, 0} 03000000"},
                 {3, List::Friend, ""},    // at once again
                 {1, List::Black, "4251 {65535, 65535, 3} 01000000"}};
    for (const auto& [gid, type, sent] : cases) {
        EXPECT_EQ(Taken(Friends.AddById(gid, type), Why), *sent != '\0') << gid << " to " << int(type);
        EXPECT_EQ(Server.TakeSent(), sent) << gid << " to " << int(type);
    }
    // The name is trimmed and sent as UTF-16 with a closing zero: 4100 6c00 7000 0000.
    EXPECT_TRUE(Taken(Friends.AddByName(" Alp ", List::Friend), Why)) << Why;
    EXPECT_EQ(Server.TakeSent(), "4251 {1, 65535, 0} 41006c0070000000");
}

TEST_F(FriendsTest, APlayerStandsInOneListAndFollowsTheServer)
{
    Say(FriendMessages::List(List::Enemy, {Player(0x12345), Player(2)}));
    Say(FriendMessages::Added(Player(0x12345), List::Friend));
    EXPECT_FALSE(Friends.Find(0x12345, List::Enemy));
    // The id arrives in two halves of 16 bits, 0x2345 and 1, which make 0x12345. A smaller id
    // would not show whether the upper half is used.
    Server.Say(13819, {0x2345, 1, 40});
    Say(FriendMessages::Online(true, 0x12345, "x"));
    ASSERT_EQ(Friends.OnlineFriends().size(), 1u);
    EXPECT_EQ(Friends.FriendList()[0].Level, 40u);

    Server.Say(13347, {1, 1, List::Enemy}, Hex("01 00 00 00 00"));
    EXPECT_TRUE(Friends.Find(2, List::Enemy)) << "a damaged list changes nothing";
    // There is no list 200, so this must be ignored rather than used as an index. The enemy list
    // becomes empty with the next message because 0x12345 has already moved to the friends.
    Say(FriendMessages::Deleted(200, 2));
    Say(FriendMessages::Deleted(List::Enemy, 2));
    EXPECT_TRUE(Friends.Lists[List::Enemy].empty());
}

TEST_F(FriendsTest, ARequestWaitsOnceOrIsRefusedAtOnce)
{
    Say(FriendMessages::Request(Player(5), List::Friend));
    Say(FriendMessages::Request(Player(5), List::Friend));
    ASSERT_EQ(Friends.Requests.size(), 1u);
    EXPECT_TRUE(Taken(Friends.Answer(Friends.Requests[0], true, true, List::Friend), Why));
    // The request was removed by the first answer, so there is nothing left to answer.
    EXPECT_FALSE(Taken(Friends.Answer(Player(5), true, true, List::Friend), Why));
    EXPECT_EQ(Server.TakeSent(), "4256 {3, 0, 0} 05000000");
    // With this set the module sends the refusal itself, {2, 0, 0}, and queues nothing.
    Friends.RejectRequests = true;
    Say(FriendMessages::Request(Player(6), List::Friend));
    EXPECT_EQ(Server.TakeSent(), "4256 {2, 0, 0} 06000000");
    EXPECT_TRUE(Friends.Requests.empty());
}

TEST_F(FriendsTest, EachSearchGetsItsOwnAnswer)
{
    std::vector<std::string> found;
    const auto heard =
        Friends.LookupResult.Subscribe([&] { found.push_back(Friends.LookupName + " " + std::to_string(Friends.LookupGid)); });
    // The results carry an id but no name, so they are matched to the searches in the order of
    // asking. Both failures, by name and by an empty return, must remove their search, or 6 would
    // be reported for "Nobody".
    for (const char* name : {"Cem", "Nobody", "Nobody else", "Bora"})
        Friends.Lookup(name);
    Say(PlayerInfoMessages::LookupResult(5, 1, 30));
    Say(FriendMessages::PlayerNotOnline("Nobody"));
    Say({.Cmd = FmiCmd::FMI_STOC_LOOKUP_PLAYER_RETURN});
    Say(PlayerInfoMessages::LookupResult(6, 2, 40));
    Friends.Lookup("Unanswered");
    // After six seconds without an answer the search is given up; otherwise the next result would
    // be credited to "Unanswered".
    Base::Clock::Skip(6);
    Friends.Lookup("Deniz");
    Say(PlayerInfoMessages::LookupResult(7, 2, 40));
    EXPECT_EQ(found, (std::vector<std::string>{"Cem 5", "Bora 6", "Deniz 7"}));
}

TEST_F(MailTest, TheBoxIsFetchedOnceThenOnlyWhatIsNew)
{
    Say(FriendMessages::List(List::Black, {Player(66)}));
    Mail.ShowInbox();
    // UntilTime equal to Now already counts as expired. The id 0x10002 doesn't fit 16 bits and is
    // sent as its halves, 1 and 2.
    Deliver({{.Id = 0x10002, .SenderId = 5, .SendTime = 32, .UntilTime = 2000},
             {.Id = 3, .SenderId = 66, .SendTime = 48, .UntilTime = 2000},
             {.Id = 1, .SenderId = 5, .SendTime = 16, .UntilTime = Now}});
    ASSERT_EQ(Mail.Inbox.size(), 1u) << "one has expired, and one is from somebody on the black list";
    EXPECT_TRUE(Taken(Mail.Open(0x10002), Why)) << Why;
    // Opening gives the letter three days from now in place of its former end at 2000.
    EXPECT_EQ(Mail.Inbox[0].UntilTime, Now + 3 * 86400);
    // News from somebody on the black list doesn't make the box stale, so the ShowInbox after it
    // sends nothing.
    Say(MailMessages::NewMail(66));
    Mail.ShowInbox();
    // This fetch asks from 32 on (0x20 in the bytes), the newest letter that was kept, and not
    // from 48, which belongs to the hidden one.
    Say(MailMessages::NewMail(5));
    Mail.ShowInbox();
    // After a damaged list it can't be known what was missed, so the next fetch starts from 0
    // again.
    Server.Say(13909, {0}, "damaged");
    Mail.ShowInbox();
    EXPECT_EQ(
        Server.TakeSent(),
        "4731 {0, 0, 0} 0000000000000000\n4731 {1, 1, 2}\n4731 {0, 0, 0} 2000000000000000\n4731 {0, 0, 0} 0000000000000000");
}

TEST_F(MailTest, AFullBoxDeletesOnlyWhatWasRead)
{
    std::vector<MailListItem> letters;
    // Three letters too many, and two have been read. Deleting 5 and 6 leaves 101, so the oldest,
    // 1, just leaves the shown list without a deletion being sent: nobody has read it.
    for (uint32_t id = 1; id <= 103; id++)
        letters.push_back({.Id = id, .State = id == 5 || id == 6, .SendTime = id, .UntilTime = 2000});
    Deliver(letters);
    EXPECT_EQ(Server.TakeSent(), "4731 {3, 0, 5}\n4731 {3, 0, 6}");
    EXPECT_EQ(Mail.Inbox.size(), 100u);
    EXPECT_EQ(Mail.Inbox.front().Id, 2u);
}

TEST_F(MailTest, ALetterIsCheckedBeforeItIsSent)
{
    // The first row sits on the limits and the others break one rule at a time. Ten "ğ" are 20
    // bytes in UTF-8, so the subject is measured in characters.
    const struct {
        std::string To, Subject, Content;
        int32_t Level, Money;
        bool Sent;
    } cases[] = {{"A", "ğğğğğğğğğğ", std::string(100, 'x'), 30, 10000, true},
                 {"A", "s", "", 29, 10000, false},
                 {"A", "s", "", 30, 9999, false},
                 {"A", "", "", 30, 10000, false},
                 {"A", "12345678901", "", 30, 10000, false},
                 {"A", "s", std::string(101, 'x'), 30, 10000, false},
                 {"A", "s", "a'b", 30, 10000, false},
                 {" ", "s", "", 30, 10000, false}};
    for (const auto& each : cases) {
        Mail.LevelProvider = [&] { return each.Level; };
        Mail.MoneyProvider = [&] { return each.Money; };
        EXPECT_EQ(Taken(Mail.Send(each.To, each.Subject, each.Content), Why), each.Sent) << &each - cases;
        EXPECT_EQ(Server.TakeSent().empty(), !each.Sent) << &each - cases;
    }
    // Uses the providers of the last row, which must therefore keep a sufficient level and money.
    EXPECT_TRUE(Taken(Mail.Send("A", "B", "C", 7), Why)) << Why;
    // The 7 comes as 07000000, then subject, content and recipient, in that order, each with its
    // length in front.
    EXPECT_EQ(Server.TakeSent(), "4731 {2, 0, 0} 000007000000014200014300014100");
}

TEST_F(KindredTest, RepliesAreSuccessesOrErrors)
{
    std::string heard;
    const auto errors = Kindred.Error.Subscribe([&](uint16_t, uint16_t, const std::string& text) { heard = text; });
    const auto successes = Kindred.OpOk.Subscribe([&](uint16_t, const std::string&) { heard = "ok"; });
    // A first value of 1 or a second of 0 is success. Otherwise the error code may stand in either
    // place, and an unknown one such as 24 is shown as its number. Neighbouring rows expect
    // different texts, so a reply that raises no event is noticed.
    const std::tuple<uint16_t, uint16_t, const char*> cases[] = {
        {1, 13, "ok"}, {0, 13, "yetkin yok"}, {0, 0, "ok"}, {21, 0xFFFF, "aile dolu"}, {0, 24, "aile hatası 24"}};
    for (const auto& [para2, para3, text] : cases) {
        Say(KindredMessages::BaseRaw(KindredOp::CancelApply, para2, para3));
        EXPECT_EQ(heard, text) << para2 << ", " << para3;
    }
}

TEST_F(KindredTest, NothingPretendsToBeSentAndNothingOutlivesTheCharacter)
{
    Say(KindredMessages::Base(KindredOp::Create, true, 0, Hex("05 00 00 00")));
    EXPECT_EQ(Server.TakeSent(), "4555 {7, 65535, 65535} 00000000\n4555 {2, 65535, 65535} 0500000000000000");
    Say(KindredMessages::Query(KindredQuery::Announce, 0xFFFF, KindredAnnounce{.Text = "hi"}.ToArray()));
    // An old announcement must not replace the current one, "hi".
    Say(KindredMessages::Query(KindredQuery::Announce, 0, KindredAnnounce{.IsOld = true}.ToArray()));
    EXPECT_EQ(Kindred.Announce, "hi");
    EXPECT_FALSE(Taken(Kindred.Kick(Self), Why));
    EXPECT_FALSE(Taken(Kindred.SetAnnounce(std::string(231, 'a')), Why));
    // From here on a call has to report failure instead of quietly sending nothing.
    Game::ZelkFeatures::SetKindred(false);
    EXPECT_FALSE(Taken(Kindred.Leave(), Why));
    EXPECT_EQ(Server.TakeSent(), "");
    Server.LeaveWorld();
    EXPECT_EQ(Kindred.Announce, "");
}

TEST_F(LockTest, OnlyTheLastRequestWaitsForTheKeypad)
{
    // Both calls succeed, though nothing can be sent yet; the second replaces the first as the
    // waiting request.
    EXPECT_TRUE(Lock.SetLock("first") && Lock.SetLock("Second#2"));
    EXPECT_FALSE(Lock.SetLock("") || Lock.SetLock(std::string(17, 'a')));
    EXPECT_EQ(TakePassword(), "");
    GiveKeypad();
    // A second Tick, to show that the request was forgotten once sent.
    Lock.Tick(0);
    EXPECT_EQ(TakePassword(), "Second#2");
    EXPECT_FALSE(std::ranges::any_of(Server.Link.Log, [](const std::string& line) { return Base::Contains(line, "Second"); }));
}

TEST_F(LockTest, AWrongPasswordIsNotKeptAndALockedPlayerIsTold)
{
    using namespace PlayerLockRules;
    GiveKeypad();
    Lock.Unlock("right");
    Say(PlayerLockMessages::Return(OpUnlock, ResUnlock, false));
    // The refused password must not replace "right", which the server accepted before.
    Lock.Unlock("wrong");
    Say(PlayerLockMessages::Return(OpUnlock, ResWrongPwd, false));
    TakePassword();

    ComeBack();
    EXPECT_EQ(TakePassword(), "right by itself");
    EXPECT_TRUE(Boxes.empty());
    // The kept password has failed, so it is dropped and the player is told by a box; the next
    // return must not try it again.
    Say(PlayerLockMessages::Return(OpUnlock, ResWrongPwd, true));    // it was changed elsewhere
    EXPECT_EQ(Boxes, std::vector{ZelkPlayerLock::LockText});
    ComeBack();
    EXPECT_EQ(TakePassword(), "");
}
