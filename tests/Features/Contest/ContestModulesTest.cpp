/*
 * Lets the contest modules hear server messages over a test link and checks their state, their
 * refusals and the requests they send. The parsers of the two configuration texts are called on
 * their own. Many steps send something damaged, outdated or meant for another, and the state has
 * to stay as it was. The fixture is itself the link, so tests call Say, Hear and TakeSent
 * directly; it also puts the static clock back, because some tests fix the hour.
 */
#include "Base/Text.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Social/ZelkOccupy.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Contest/ReputeMessages.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Contest;
using namespace Zelk::Protocol::Game;
using Base::DateTime;
using Rank::RankList;

namespace {

struct Contests : testing::Test, TestData::ModuleLink {
    Contests()
    {
        Game::ZelkClientData::Root = TestData::SampleClient();
        Game::ZelkTexts::Init(TestData::SampleClient());
        EnterWorld();
    }
    // LocalNow is static: left as it is, the fixed hour of one test would reach the next.
    ~Contests() override
    {
        Game::ZelkServerClock::LocalNow = &DateTime::Now;
        Game::ZelkServerClock::ResetForTests();
    }
    void Hear(const SPackMessage& m) { Link.Feed(Net::RawGameEvent{m}); }

    std::string why;
};

}

TEST(ArenaParams, AreReadFromTheirSectionOnly)
{
    // A MinScore stands before and after the section, and neither may be taken.
    const auto params =
        ZelkArenaParams::Parse("MinScore=1\n[PKDragonTiger]\nAbidanceTime = 15 ; minutes\nPKSceneID=x\n;PKPlayerLevel=2\n"
                               "PKBonus=(1,2,3)\nPKRoleBonus=(7, 8, 9)\nWorkingDay=(1,2)\n[Other]\nMinScore=2");
    // 15 is read up to the comment, the scene that is no number becomes 0, and the other two keep
    // their defaults.
    EXPECT_EQ(std::tie(params.AbidanceTime, params.SceneId, params.PlayerLevel, params.MinScore), std::tuple(15, 0, 40, 60));
    // Three values where four are needed: the list is dropped whole and its default stays.
    EXPECT_EQ(params.PKBonus, (std::vector{500, 200, 300, 200}));
    EXPECT_EQ(params.PKRoleBonus, (std::vector{7, 8, 9}));
    // The first three times fall on a Saturday, the last on a Wednesday. The closing minute,
    // 15:00, still counts.
    const std::pair<DateTime, bool> times[] = {{{2026, 12, 26, 14, 0}, true},
                                               {{2026, 12, 26, 15, 0}, true},
                                               {{2026, 12, 26, 15, 1}, false},
                                               {{2026, 12, 23, 14, 0}, false}};
    for (const auto& [time, open] : times)
        EXPECT_EQ(params.InWindow(time), open) << Base::Format("{0:ddd HH:mm}", time);
}

TEST_F(Contests, HoursAreThoseOfTheServer)
{
    Game::ZelkServerClock clock(Link);
    ZelkArena arena(Link);
    Rank::ZelkRank rank(Link);
    // Half past midnight is outside the hours. It stays the local time to the end, so what is
    // allowed later can only follow the server's clock.
    Game::ZelkServerClock::LocalNow = [] { return DateTime(2026, 12, 26, 0, 30); };
    EXPECT_FALSE(Taken(arena.RadarClick(), why));
    EXPECT_EQ(UI::ZelkUiNotify::Recent().back().Text, "Arenaya bugün 01:00 ile 23:59 arasında kaydolunur.");
    EXPECT_FALSE(Taken(rank.ClaimPrize(2), why));
    // The year counts from 1900 and the month from 0, as in C's tm; the hour is 14:30.
    Say(13230, {1}, ArchiveExtensions::Pack(126, 11, 26, 14, 30, 0));
    EXPECT_TRUE(Taken(arena.RadarClick(), why)) << why;
    EXPECT_TRUE(Taken(rank.ClaimPrize(2), why));
    // The click on the radar sends nothing by itself, only the claim does.
    EXPECT_EQ(TakeSent(), "4744 {2, 65535, 65535}");
}

TEST_F(Contests, TheArenaKeepsItsStateThroughBadMessages)
{
    ZelkArena arena(Link);
    Hear(ArenaMessages::EnterCount(0));
    // Number 999 is somebody else. The count must not fall below 0 and the box stays open.
    Hear(ArenaMessages::Cancel(999, 1));
    EXPECT_EQ(std::tie(arena.RegisteredCount, arena.WaitBoxOpen), std::tuple(0, true));
    EXPECT_FALSE(Taken(arena.WaitBoxClick(), why));
    EXPECT_EQ(why, "VIP değil");

    Hear(ArenaMessages::Begin(5));
    // Five bytes cannot hold the four totals a match's end begins with, so neither a result opens
    // nor an end is counted.
    Say(13263, {}, "short");
    EXPECT_EQ(std::tie(arena.InMatch, arena.ResultOpen, arena.Ends), std::tuple(false, false, 0));

    Hear(ArenaMessages::TodayScore(5, 700));
    // Only the first of these brings a total: the 700 survive the message with 6 and the block of
    // 15 bytes, though the messages themselves are counted.
    Hear(ArenaMessages::TodayScore(6, 1));
    Say(13881, {4}, std::string(15, '\1'));
    Say(13882, {2, 0}, "four");
    EXPECT_EQ(std::tie(arena.TotalScore, arena.TodayMoney, arena.TodayMessages, arena.LastExchangeResult),
              std::tuple(700, 0, 3, 0));
}

TEST_F(Contests, CampsFollowPropertiesAndGoWithTheScene)
{
    ZelkBattlefield field(Link);
    // Feeds one property of player 5 and gives back the camp that follows from it.
    const auto camp = [&](Net::PropValue value) {
        Link.Feed(Net::PropUpdateEvent{.Crid = 5, .Props = {value}});
        return field.Camps.Of(5);
    };
    // The byte FF is -1, no camp. Next, Raw wins over the number 7, and without Raw the low byte
    // of the number counts: 258 - 256 = 2.
    EXPECT_EQ(camp({.Id = 132, .Raw = "\xFF"}), -1);
    EXPECT_EQ(camp({.Id = 132, .I = 7, .Raw = "\1"}), 1);
    EXPECT_EQ(camp({.Id = 132, .I = 258}), 2);
    // 255 as a first value is turned down and leaves the camp known so far.
    EXPECT_FALSE(field.Camps.Init(5, 255));
    EXPECT_EQ(field.Camps.Of(5), 2);
    Hear(BattlefieldMessages::Info(BattlefieldInfo::EnterSuccess));
    EnterWorld(1);
    EXPECT_EQ(field.Camps.Of(5), -1);
    EXPECT_FALSE(field.RankingButton);
}

TEST_F(Contests, AnOpenReportIsNotAskedForEveryFrame)
{
    ZelkBattlefield field(Link);
    field.ShowReport(true);
    // Opening the report has already asked; a frame straight after must not ask again.
    field.Tick(Link.Now());
    EXPECT_EQ(TakeSent(), "4703 {3, 65535, 65535}");
}

TEST_F(Contests, TheNewestResultOfASiegeIsKept)
{
    ZelkSiege siege(Link);
    // Reports the siege of city 83. The result lives only inside this lambda, long enough for Hear
    // to take the message in.
    const auto wonBy = [&](uint32_t victor, int32_t version) {
        const SiegeResultInfo result{.VictoryCorps = victor, .DefenceCorps = 1};
        Hear(SiegeMessages::Result(83, version, &result));
    };
    wonBy(5, 5);
    // The older version is shown because it just came, but version 5 stays the kept one. The
    // message without a body then brings 5 back, and the next request names version 5.
    wonBy(3, 3);
    EXPECT_EQ(siege.ShownResult->VictoryCorps, 3u);
    Hear(SiegeMessages::Result(83, 5, nullptr));
    EXPECT_EQ(siege.ShownResult->VictoryCorps, 5u);
    EXPECT_TRUE(Taken(siege.RequestResult(83), why)) << why;
    EXPECT_EQ(TakeSent(), "4781 {7, 83, 5}");

    // Nothing is kept for city 84, so a message without a body leaves nothing to show.
    Hear(SiegeMessages::Result(84, 0, nullptr));
    EXPECT_FALSE(siege.ShownResult);
    EXPECT_EQ(TakeSent(), "4215 {168, 0, 65535}");

    Hear(SiegeMessages::OccupyInfo({{83}}));
    EXPECT_EQ(siege.BattleIcon(siege.City(83)), "çatışma") << "having no guild is not being the defender";
}

TEST_F(Contests, RankListsArePacedSortedAndPaged)
{
    Rank::ZelkRank rank(Link);
    EXPECT_TRUE(Taken(rank.Request(RankList::Level), why));
    // The pause between requests is counted for each list apart: the same list is refused, another
    // goes at once.
    EXPECT_FALSE(Taken(rank.Request(RankList::Level), why));
    EXPECT_TRUE(Taken(rank.Request(RankList::Prof2), why));
    EXPECT_EQ(TakeSent(), "4703 {0, 65535, 65535}\n4703 {11, 65535, 65535}");

    std::vector<RankLevelRow> rows;
    // The rows come in reverse, so the order below is the module's own.
    for (uint8_t place = 23; place > 0; place--)
        rows.push_back({.Index = place});
    Hear(RankMessages::Level(0x20003, rows));
    // Unreadable data must not cost the rows already held.
    Say(13863, {0}, "cut");
    // 23 rows make pages of 10, 10 and 3. Pages count from 1, so page 2 begins with place 11 and
    // page 0 is empty.
    EXPECT_EQ(rank.PageCount(RankList::Level, 10), 3);
    EXPECT_EQ(rank.Page(RankList::Level, 2, 10).front().Rank, 11);
    EXPECT_EQ(rank.Page(RankList::Level, 3, 10).size(), 3u);
    EXPECT_TRUE(rank.Page(RankList::Level, 0, 10).empty());
    rank.QueryGapSeconds = 0;
    EXPECT_TRUE(Taken(rank.Request(RankList::Level), why)) << why;
    // The version 0x20003 goes back in two halves, 2 and 3, so the server can tell what is already
    // here.
    EXPECT_EQ(TakeSent(), "4703 {0, 2, 3}");

    std::vector<RankList> silent;
    const auto listening = rank.NoReply.Subscribe([&](RankList list) { silent.push_back(list); });
    // Even an answer without rows answers Prof2, which leaves only the list of levels waiting.
    Hear(RankMessages::ProfUnchanged(2));
    rank.Tick(Link.Now() + 5);
    // The second tick shows that a missing answer is reported once.
    rank.Tick(Link.Now() + 6);
    EXPECT_EQ(silent, std::vector{RankList::Level});
}

TEST_F(Contests, PagesOfGuildsGoWhenTheirNumberChanges)
{
    Rank::ZelkRank rank(Link);
    Hear(RankMessages::CorpsPage(1, 2, {{.Index = 3, .CorpsId = 7}}));
    Hear(RankMessages::CorpsPage(2, 2, {}));
    EXPECT_EQ(rank.MyRankText(RankList::CorpsActivity, 7), "3.");
    // The number of pages went from 2 to 3, so the old pages are thrown away and guild 7 goes with
    // page 1.
    Hear(RankMessages::CorpsPage(2, 3, {}));
    EXPECT_EQ(rank.MyRankText(RankList::CorpsActivity, 7), "listede değil");
}

TEST_F(Contests, ReputationChangesByItsKind)
{
    Repute::ZelkRepute repute(Link);
    std::vector<int64_t> steps;
    const auto listening = repute.ReputeChanged.Subscribe([&](int64_t, int64_t, int64_t by, int32_t) { steps.push_back(by); });
    for (const SPackMessage& m :
         {ReputeMessages::Changed(2, 50, 100), ReputeMessages::Changed(2, 50, 120), ReputeMessages::Changed(1, 5, 115),
          ReputeMessages::Value(115), ReputeMessages::ExchangeResultMsg(3, 1, 1), ReputeMessages::ExchangeResultMsg(5, 15, 100)})
        Hear(m);
    // A step is the difference between totals and not the amount the message names: the first has
    // nothing to compare with, the second is 120 - 100 = 20 although it says 50. Six messages make
    // five steps.
    EXPECT_EQ(steps, (std::vector<int64_t>{0, 20, -5, 0, -15}));

    EXPECT_FALSE(Taken(repute.Exchange(Repute::ReputeShopKind::Master, 1), why));
    EXPECT_EQ(why, "usta katkısı değeri gelmedi");
    EXPECT_FALSE(Taken(repute.Exchange(Repute::ReputeShopKind::Repute, 6), why));
    // Six pieces cost 150, and the last total heard was 100.
    EXPECT_EQ(why, "itibar yetmez (100 < 150)");
    repute.ExchangeUnchecked(Repute::ReputeShopKind::Master, 70000);
    // 4464 is 70000 - 65536, the low 16 bits of the count.
    EXPECT_EQ(TakeSent(), "4778 {0, 1, 4464}");
    LeaveWorld();
    EXPECT_FALSE(repute.ReputeKnown());
}

TEST(ReputeConfig, TakesNumbersInAnyCase)
{
    const auto config = Repute::ReputeConfig::Parse(
        "[A]\neditpraiseprestigelevel = 5f\nSceneCallCoolDown1 = x\nSceneCallCoolDown3=1\n[B]\nSceneCallCoolDown3=7.9");
    EXPECT_EQ(config.EditPraiseLevel, 5);
    EXPECT_EQ(config.SceneCooldown(1), 18);
    EXPECT_EQ(config.SceneCooldown(6), 7);
    EXPECT_FALSE(config.SceneCooldown(-1));
}

TEST_F(Contests, AnOccupationIsPutIntoWords)
{
    Social::ZelkOccupy occupy(Link);
    occupy.Text = [](uint32_t id) { return Base::Format("{0}(&001)", id); };
    occupy.Key = [](std::string_view key) {
        return std::string(key.substr(key.size() - 4))
               + (key.ends_with("2440")   ? "(%s %d)"
                  : key.ends_with("2331") ? "(&001)"
                                          : "(%s)");
    };
    occupy.CorpsName = [](uint32_t id) { return Base::Format("G{0}", id); };
    occupy.NpcName = [](uint32_t id) { return Base::Format("N{0}", id); };
    constexpr uint32_t No = UINT32_MAX;
    const std::pair<SPackMessage, const char*> cases[] = {
        {OccupyMessages::Msg(0, 9, 30), "19181(30)"},
        {OccupyMessages::Msg(0, 13, 0, "abc"), ""},
        {OccupyMessages::Msg(1, 7, 0), ""},
        {OccupyMessages::Public(1, 1, {1, 2, No, 4, 5, 0}), "2331(N5)【&2255255000G2&199】【&2255255000G4&199】2332(G1)"},
        {OccupyMessages::Public(7, 1, {5, 6}), "83773(N5)|59475(6)"},
        {OccupyMessages::Public(8, 0, {1, No, No, 0, 3, 7, No, 0, 5, 6}), "25710(&001)2440(G1 -1)2440(G3 7)2335(N5)|59475(6)"},
        {OccupyMessages::Public(8, 0, {1, 2}), ""},
    };
    for (const auto& [message, expected] : cases) {
        occupy.Lines.clear();
        Hear(message);
        std::vector<std::string> lines;
        for (const auto& [kind, text] : occupy.Lines)
            lines.push_back(text);
        EXPECT_EQ(Base::Join(lines, "|"), expected) << message.ToString();
    }
    // 300 lines against a bound of 200.
    for (int i = 0; i < 300; i++)
        Hear(cases[0].first);
    EXPECT_EQ(occupy.Lines.size(), 200u);
}
