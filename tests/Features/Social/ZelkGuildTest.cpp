/*
 * Tests the player's side of guilds in two layers. The fixture drives a guild object through a
 * link: own guild and rank arrive as a property, answers as messages, and what the object sends is
 * compared as text. The rule tests then call the checks, date and text functions directly, without
 * a link. Guild state depends on order, so most fixture tests join first and then feed messages,
 * some of them belonging to another guild or an outdated batch that must leave no trace.
 */
#include "Features/Social/ZelkGuild.h"

#include "Base/Clock.h"
#include "Base/ConfigKey.h"
#include "Base/Files.h"
#include "Features/Social/ZelkCorpsBillboard.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using Social::ZelkGuild;
using TestData::Hex;
namespace Rules = UI::ZelkW5GuildTexts;

namespace {

// Requests carry the guild id in two halves, high before low: 0x12345 shows up below as 1 and
// 9029, which is 0x2345.
constexpr uint32_t Own = 0x12345, OwnGlobalId = 9;

struct GuildTest : testing::Test {
    // Guild is a member and already listens when the world is entered here.
    GuildTest()
    {
        Server.EnterWorld();
        const_cast<Net::SoldierInitData&>(*Server.Link.SelfInit).IdCard = OwnGlobalId;
    }
    void Say(const SPackMessage& m) { Server.Say(m); }
    // Feeds property 109 of the own character as raw bytes, so that a test can also send a
    // malformed value.
    void Property(std::string bytes)
    {
        Server.Link.Feed(Net::PropUpdateEvent{.Crid = Server.SelfCrid, .Props = {{.Id = 109, .Raw = std::move(bytes)}}});
    }
    // Takes the rank first for short calls, but packs the guild id before the rank, four bytes
    // each.
    void Join(uint32_t rank, uint32_t corps = Own) { Property(ArchiveExtensions::Pack(corps, rank)); }

    TestData::ModuleLink Server;
    ZelkGuild Guild{Server.Link};
    std::string Why;
};

// Takes the place of the text table: the id is in the result, so a test sees which text was
// chosen. Two ids get placeholders to show the values filled in.
std::string Pattern(uint32_t id)
{
    return std::to_string(id) + (id == 91936 ? " %d %d %d %s %d %d" : id == 91871 ? " %s %d" : "");
}

}

TEST_F(GuildTest, AnotherGuildTakesTheRecordsAndCallsOfTheOldOneAway)
{
    // Seven bytes are one short of guild id and rank, so nothing becomes known.
    Property(Hex("00*7"));
    EXPECT_FALSE(Guild.Known);
    Join(9);
    Say(CorpsMessages::Announcements(4, Own, {{.Id = 9, .Text = "late"}, {.Id = 3, .Text = "early"}}));
    // A newer version, but for another guild; it must not replace the list above.
    Say(CorpsMessages::Announcements(5, Own + 1));
    // Of the three calls one remains: the repeated one counts once, and the one for the other
    // guild is dropped.
    for (int twice = 0; twice < 2; twice++)
        Say(LeaderCallMessages::Apply(31, 1, 2, 0, 0, Own));
    Say(LeaderCallMessages::Apply(31, 5, 6, 0, 0, Own + 1));
    // A new rank in the same guild keeps records and calls.
    Join(1);
    EXPECT_EQ(Rules::Bulletin(Guild.Announcements), "early");
    EXPECT_EQ(Guild.LeaderCalls.size(), 1u);

    // A change of guild clears them, and version -1 marks the announcements as not loaded.
    Join(9, Own + 1);
    EXPECT_EQ(Guild.AnnounceVersion, -1);
    EXPECT_TRUE(Guild.Announcements.empty() && Guild.LeaderCalls.empty());
}

TEST_F(GuildTest, WhoGetsAnotherOfficeIsTold)
{
    int told = 0;
    // Posted is shared beyond this fixture and the handler refers to a local counter, so the
    // subscription is declared after it and ends before it.
    const Base::Subscription notices =
        UI::ZelkUiNotify::Posted.Subscribe([&told](const auto& notice) { told += notice.TextKey == "W5.GUILD.OFFICE"; });
    Join(9);
    Join(9);
    EXPECT_EQ(told, 0) << "nothing new at entering";
    Join(2);
    EXPECT_EQ(told, 1);
    Join(5, Own + 1);
    EXPECT_EQ(told, 1) << "another guild welcomes him itself";
}

TEST_F(GuildTest, RequestsGoOutOnlyWithTheRankForThem)
{
    // The number sent first is the operation, and an empty text means that the rank or a rule
    // forbids the request. Rank 0 may disband but not leave, and can't kick himself; rank 3 may
    // approve but not refuse. Two invitations to the same player in a row send one message, with
    // 0x10002 split low half first into 2 and 1. Two names asked for in a row also make one query.
    const struct {
        uint32_t Rank;
        std::function<void()> Ask;
        const char* Sent;
    } cases[] = {
        // what is refused isn't sent
        {0, [&] { Guild.Disband().Drop(); }, "4685 {1, 1, 9029}"},
        {1, [&] { Guild.Disband().Drop(); }, ""},
        {0, [&] { Guild.Leave().Drop(); }, ""},
        {9, [&] { Guild.Leave().Drop(); }, "4685 {8, 1, 9029} 09000000"},
        {3, [&] { Guild.Approve(7).Drop(); }, "4685 {5, 1, 9029} 0500000007000000"},
        {3, [&] { Guild.Refuse(7).Drop(); }, ""},
        {9, [&] { Guild.Approve(7).Drop(); }, ""},
        {0, [&] { Guild.Kick(OwnGlobalId).Drop(); }, ""},
        {0, [&] { Guild.Kick(7).Drop(); }, "4685 {35, 1, 9029} 0700000005000000"},
        {2, [&] { Guild.Invite(0x10002).Drop(); }, ""},
        {1, [&] { Guild.Invite(0x10002).Drop(), Guild.Invite(0x10002).Drop(); }, "4798 {2, 1, 65535}"},
        {0, [&] { Guild.RankOp(18, {}, ""); }, ""},
        {0, [&] { Guild.TypedOp(27, 1, {}, ""); }, "4685 {27, 1, 65535}"},
        {0, [&] { Guild.CorpsNameOf(5), Guild.CorpsNameOf(6); }, "4685 {37, 65535, 65535}"},
    };
    // The cases run on one guild object, so what a case leaves behind is still there for the next.
    for (const auto& each : cases) {
        Join(each.Rank);
        each.Ask();
        // The loop variable refers into the array, so the difference of addresses is the index of
        // the case.
        EXPECT_EQ(Server.TakeSent(), each.Sent) << "case " << &each - cases;
    }
}

TEST_F(GuildTest, ItsNextLevelIsPaidOnceHoweverOftenThatIsPressed)
{
    const auto raise = [this] {
        Guild.RankOp(CorpsOp::LevelUp, {}, "");
        return Server.TakeSent();
    };
    // Plays the server's answer to an info query, the one way in which the client here learns the
    // level.
    const auto show = [this](uint16_t level) {
        CorpsInfo info{.CorpsId = Own, .Level = level};
        Say({FmiCmd::FMI_STOC_CORPS_OP_MSG, 0, CorpsOp::QueryInfo, NoPara, info.ToArray()});
    };
    constexpr const char* sent = "4685 {12, 1, 9029}";
    Join(0);
    // The level must be known before the first request, or the later answer with level 1 couldn't
    // be told from a rise.
    show(1);
    EXPECT_EQ(raise(), sent);
    // An answer with the old level may have been under way before the payment, so it must not free
    // the button.
    show(1);    // as it was before
    EXPECT_EQ(raise(), "");
    // A higher level proves the rise and allows the next one.
    show(2);
    EXPECT_EQ(raise(), sent);
    EXPECT_EQ(raise(), "");
    // A refusal by the server ends the wait as well, since no new level will come.
    Say(CorpsMessages::Error(CorpsErr::LevelUpNoMoney));
    EXPECT_EQ(raise(), sent);
}

TEST_F(GuildTest, TheFundLogTakesPagesOnlyWithinTheirBatch)
{
    const auto page = [&](uint16_t op, int32_t version, int64_t time) {
        Say(CorpsMessages::MoneyLogs(op, version, Own, {{.Time = time}}));
    };
    Join(0);
    // No batch has begun, so this page is ignored and the query after it has no entry to go on
    // from.
    page(55, 4, 10);
    EXPECT_FALSE(Guild.QueryMoneyLog(true));
    Say(CorpsMessages::MoneyLogBegin(4));
    // This time is above 32 bits to show both halves in the query, high half first: 01000000
    // 02000000.
    page(55, 4, 0x100000002);
    // Version 3 inside batch 4 is dropped.
    page(55, 3, 20);
    page(55, 4, 30);
    Say(CorpsMessages::Ok(57));
    // The beginning of an older version must not replace batch 4; the page after it still joins
    // the log, which then holds the times 0x100000002, 30 and 5.
    Say(CorpsMessages::MoneyLogBegin(3));
    page(56, 4, 5);
    ASSERT_EQ(Guild.MoneyLog.size(), 3u);
    // Asking for newer entries sends the latest time held, asking for older ones the earliest, 5.
    // Both name version 4.
    Guild.QueryMoneyLog(false);
    Guild.QueryMoneyLog(true);
    EXPECT_EQ(Server.TakeSent(), "4685 {55, 1, 9029} 040000000100000002000000\n4685 {56, 1, 9029} 040000000000000005000000");
}

TEST_F(GuildTest, ACallIsFollowedOnlyByThoseWhoCan)
{
    // The first case can follow and each other one spoils a single condition: dead, scene 5, a
    // minimum level above the own 10, a minimum of -1, or no minimum known.
    const struct {
        bool Dead;
        int32_t Scene;
        std::optional<int32_t> Least;
        bool Comes;
    } cases[] = {{false, 31, 10, true},  {true, 31, 10, false},  {false, 5, 10, false},
                 {false, 31, 11, false}, {false, 31, -1, false}, {false, 31, {}, false}};
    Guild.SelfLevel = [] { return 10; };
    for (const auto& each : cases) {
        Server.Link.Scene = each.Scene;
        Guild.SelfDead = [&] { return each.Dead; };
        Guild.TransmitMinLevel = [&](uint32_t) { return each.Least; };
        // The player agrees in every case. When he can't follow, the call is still answered, with
        // 0 and without the place.
        Guild.AnswerLeaderCall({{}, 1, 2, 3, 1, 2, Own}, true);
        EXPECT_EQ(Server.TakeSent(), each.Comes ? "4800 {1, 0, 0} 01000000020000000000803f00000040" : "4800 {0, 0, 0}")
            << &each - cases;
    }
}

TEST_F(GuildTest, NamesBeforeAFaultAreKept)
{
    // Two names are announced, but the second claims two characters and brings one. The first must
    // stay, and the second must leave no half entry.
    Say(CorpsMessages::Ok(39, Hex("00 0200 | 05000000 01 4100 | 06000000 02 4200")));
    EXPECT_EQ(Guild.CorpsNameOf(5), "A");
    EXPECT_EQ(Guild.CorpsNames.size(), 1u);
}

TEST(GuildRules, ChecksRefuseInTheirOrder)
{
    std::string clean;
    uint32_t id = 0;
    const uint32_t allies[] = {12};
    // The order shows where an input breaks several rules: the long name with spaces gets 10842,
    // not the 10841 for 15 plain letters, so characters are checked before length. Pairs that
    // differ in one argument mark a limit, such as KickCheck with 3 and with 4. For allies the
    // first argument turns the rule round: 12 is in the list, so it is refused with true and
    // accepted with false.
    const std::pair<Rules::Verdict, const char*> cases[] = {
        {Rules::CreateCheck(false, "Akin42"), "ok"},
        {Rules::CreateCheck(false, "a name that is too long"), "10842 (modal)"},
        {Rules::CreateCheck(false, std::string(15, 'a')), "10841 (modal)"},
        {Rules::CreateCheck(false, ""), "3085 (modal)"},
        {Rules::CreateCheck(false, "ğabc"), "10842 (modal)"},
        {Rules::CreateCheck(true, "abc"), "9426"},
        {Rules::ProclamationOk(std::string(99, 'a') + "\r\n", 1, clean), "ok"},
        {Rules::ProclamationOk("a", 0, clean), "11563"},
        {Rules::AnnounceOk(std::string(30, 'a') + "\n", clean), "10635"},
        {Rules::AnnounceOk("it's", clean), "91945"},
        {Rules::DeleteCheck(1, 2, -1), "10589"},
        {Rules::AppointCheck(Rules::Minister, 0, 1, 2, Social::NoCorps, 9), "10598"},
        {Rules::AppointCheck(Rules::HallLeaders[1], 1, 1, 2, 0, 1), "11570"},
        {Rules::AppointCheck(Rules::HallMembersAdd[0], 0, 1, 1, 5, 9), "10648"},
        {Rules::AppointCheck(Rules::HallLeaders[0], 0, 1, 1, 5, 9), "10694"},
        {Rules::DismissCheck(0, 1, 1, 0, 9), "11581"},
        {Rules::UpgradeCheck(false, 0, 3, 10), "10608"},
        {Rules::UpgradeCheck(true, 2, 3, 10), "10626"},
        {Rules::UpgradeCheck(true, 1, 3, 10), "ok"},
        {Rules::UpgradeCheck(true, 0, 10, 10), "11562"},
        {Rules::KickCheck(3, 1, 2, 5, 9), "ok"},
        {Rules::KickCheck(4, 1, 2, 5, 9), "11570"},
        {Rules::KickCheck(9, 1, 2, 7, 9), "10598"},
        {Rules::GiveLeaderCheck(0, 1, 2, 0, 1, false), "25646"},
        {Rules::AllyCheck(true, " ", 7, allies, id), "91948"},
        {Rules::AllyCheck(true, "-3", 7, allies, id), "92551"},
        {Rules::AllyCheck(true, "12", 7, allies, id), "25644"},
        {Rules::AllyCheck(false, "13", 7, allies, id), "91952"},
        {Rules::AllyCheck(false, "12", 7, allies, id), "ok"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(each.first.ToString(), each.second) << "case " << &each - cases;
    // From 99,999,990 to 99,999,999 there is room for 9, however much more is at hand.
    EXPECT_EQ(Rules::DonateMax(1'234'567, 99'999'990), 9);
    // Spaces around the number are ignored, and 40 is lowered to the 25 there are.
    EXPECT_EQ(Rules::PointAmount(" 40 ", true, 25), 25);
}

TEST(GuildRules, TheGlobalSectionWinsAmongSettings)
{
    const Base::Files::TemporaryFolder root;
    // Each key tries one rule. For a, the value under [glb] beats the earlier 30, and the key's
    // case doesn't matter. For b, the unreadable x is skipped, 12 is read up to the slash, and the
    // later 13 is too late. For c nothing is readable, so the default -7 remains.
    Base::Files::Write(root.At() / "erdata/FormulaParameter.cfg",
                       "a = 30 ; old\nb = x\nb = 12/ note\nb = 13\nc = x\n[glb]\nA = 15\n");
    for (const auto& [key, value] : {std::pair("a"_key, 15), {"b"_key, 12}, {"c"_key, -7}})
        EXPECT_EQ(Rules::CfgInt(key, -7, root.At().string()), value) << key.Name();
}

TEST(GuildRules, OneMomentIsOneDayEverywhere)
{
    // The clock source is shared by the whole process, so it is set back further down, once the
    // dates are checked.
    Base::Clock::Source = [] { return Base::Clock::Reading{.LocalOffsetMinutes = 180}; };
    // This is 23:00 UTC on 2 January 1970; three hours ahead it is already 02:00 on the 3rd, and
    // both the date and the log line must say so.
    constexpr int64_t lateEvening = 2 * 86400 - 3600;
    EXPECT_EQ(Rules::Date(lateEvening), "1970-01-03");
    EXPECT_EQ(Rules::MoneyLogLine({{}, 1, 110, lateEvening, "A"}, 10, Pattern), "91936 1970 1 3 A 100 10");
    Base::Clock::Source = {};
    // The loss is shown without its sign, and 2147483648 doesn't fit into 32 signed bits, so it
    // has to be negated in a wider type.
    EXPECT_EQ(Rules::NoticeLine(61, 0, CorpsMessages::PointNotice(1, 2, 3, INT32_MIN, "A").Data, Pattern)->Text,
              "91871 A 2147483648");
    EXPECT_EQ(Rules::NoticeLine(61, 1, "", Pattern)->Id, 25637u);
    EXPECT_FALSE(Rules::NoticeLine(62, 0, CorpsMessages::BelongingsNotice(62, 1, 2, 100, 0, "A").Data, Pattern)) << "a deposit";
}

TEST(GuildRules, ANameIsOnlyANameWhateverItLooksLike)
{
    // The name is made of character runs that the text formatter could take for its own codes,
    // including the placeholder &002.
    const std::string name = "&2255000000&002!~1";
    // Offers both kinds of placeholder, so that the name passes through whichever kind a text
    // function fills.
    const auto reads = [](uint32_t) { return std::string("&001 &002 %s %d"); };
    const std::pair<const char*, std::string> texts[] = {
        {"alliance asked for", Rules::AllyRequestText(name, reads)},
        {"alliance made", Rules::AllyConfirm(true, name, 5, "1", reads).Text},
        {"points", Rules::NoticeLine(61, 0, CorpsMessages::PointNotice(1, 2, 3, 4, name).Data, reads)->Text},
        {"deposit", *Rules::MoneyLogLine({{}, 0, 110, 0, name}, 0, [](uint32_t) { return std::string("%d %d %d %s %d"); })}};
    // Looks at the text after formatting: whatever escaping was done must be gone again, with the
    // name whole.
    for (const auto& [what, text] : texts)
        EXPECT_NE(Game::ZelkTexts::Format(text).Shown().find(name), std::string::npos) << what << ": " << text;
}

TEST(GuildRules, TheRosterReadsLikeATurkishDictionary)
{
    // Yaman leads by rank although he is offline, and Veli follows because he is online. The
    // others go by name with Ç before D; compared by bytes, Ç would land behind Z.
    const std::vector<CorpsMemberInfo> members = {
        {.Name = "Zeki"}, {.Name = "Çağrı"}, {.Online = true, .Name = "Veli"}, {.Name = "Deniz"}, {.Rank = 1, .Name = "Yaman"}};
    std::string order;
    for (const CorpsMemberInfo* member : Rules::InRosterOrder(members))
        order += member->Name + " ";
    EXPECT_EQ(order, "Yaman Veli Çağrı Deniz Zeki ");
}

TEST(GuildLine, AlliesAreMarkedAndNamesBringNoTags)
{
    namespace Line = Social::ZelkCorpsBillboard;
    const uint32_t allies[] = {2, 3, 4, 5};
    // Guild 4 is in the list and gets the plus sign. A zero-width space after the bracket keeps
    // the name from being read as a tag while it looks the same.
    EXPECT_EQ(Line::Rich(Line::Text(4, 9, 1, allies, "<b>A", "+", "Üye")).Shown(), "+<\u200Bb>A-Üye");
    // With 0xFFFFFFFF as second argument neither office nor mark appears, though 5 is in the list.
    EXPECT_EQ(Line::Text(5, 0xFFFFFFFF, 1, allies, "A", "+", "Üye"), "A");
    EXPECT_EQ(Line::NpcText(5, true, false, "", "held", "free", "?"), "free");
    EXPECT_EQ(Line::NpcText(5, false, true, "A", "held", "free", "?"), "【A】");
}
