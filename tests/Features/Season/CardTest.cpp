/*
 * Checks the season card, its pass, the rank lists and the collection of titles and frames, from
 * the bytes on the wire to the modules that keep their state. The SeasonCard fixture drives a
 * ZelkTalvorSeason with a clock of its own: Wait moves time and ticks the module, Inject hands it
 * server messages, and Season.Sent records what it asked. Answers are matched to requests by id,
 * so a test has to answer with LastRequestId before anything else is sent. The pure rules and the
 * JSON tables are tested without the fixture.
 */
#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using namespace Zelk::Talvor;
using TestData::Hex;
namespace Messages = TalvorSeasonMessages;
namespace Rules = TalvorSeasonRules;

namespace {

constexpr int64_t Today = 1'800'000'000, Day = 86400;

/// Tier 5 is reached; 3 and 5 have a free reward, 3 one of the pass.
TalvorSeasonInfo Card()
{
    // The reward entries are tier and path, where path 1 is free and 2 belongs to the pass. They
    // are deliberately unsorted, so a claim that starts at tier 3 shows that the module does not
    // simply follow the list.
    TalvorSeasonInfo card;
    card.SeasonId = 1;
    card.State = TalvorSeasonState::Open;
    card.EndUnix = Today + 10 * Day;
    card.ClaimUntilUnix = card.EndUnix + 7 * Day;
    card.Tiers = 50;
    card.XpPerTier = 1000;
    card.Xp = 5450;
    card.Tier = 5;
    card.Rewards = {{5, 1}, {3, 2}, {3, 1}, {6, 1}, {6, 2}};
    return card;
}

TalvorPlatInfo Pass(int64_t until = 0)
{
    TalvorPlatInfo pass;
    pass.Has = pass.CardPlat = true;
    pass.UntilUnix = until;
    return pass;
}

struct SeasonCard : testing::Test {
    TestData::ModuleLink Server;
    ZelkTalvorSeason Season{Server.Link};
    // Both clocks are derived from this value, so time-outs and season dates move together. The
    // longest waits here, a little over 864,000 seconds, are still exact in a float, which holds
    // whole numbers up to 16,777,216.
    float Seconds = 0;

    SeasonCard()
    {
        Season.Clock = [this] { return Seconds; };
        Season.NowUnix = [this] { return Today + int64_t(Seconds); };
        Server.EnterWorld();
    }
    ~SeasonCard() override { TalvorPlatRules::SetVisible(false); }

    void Wait(float seconds)
    {
        Seconds += seconds;
        Season.Tick(Seconds);
    }
    void Answer(const TalvorSeasonInfo& card, uint16_t result = 0)
    {
        Season.Inject(Messages::Info(result, Season.LastRequestId(), 0, card));
    }
    // Goes through the opening exchange in its fixed order: four seconds bring the first request,
    // the card as its answer brings the request for the pass, and only then is LastRequestId the
    // id that the pass must carry. TakeSent empties the link's log but not Season.Sent, so the
    // counts in Requests include these opening requests.
    void Begin(const TalvorPlatInfo& pass)
    {
        Wait(4);
        Answer(Card());
        Season.Inject(Messages::Plat(0, Season.LastRequestId(), pass));
        Server.TakeSent();
    }
    std::string Asked() const { return Season.Sent.back().Data; }
    int64_t Requests(uint16_t op) const { return std::ranges::count(Season.Sent, op, &ZelkTalvorSeason::SentRequest::Op); }
};

}

TEST(SeasonCardMessages, LieOnTheWireAsAgreed)
{
    const std::string info =
        Hex("8403 01 01 | 0100000000000000 0200000000000000 0300000000000000 | 32 E8030000 34300000 0C B0040000 B80B0000"
            "| 0100000000000200 0400000000000000 01 | 02 0A0101 0B0200");
    const TalvorSeasonInfo card = *Messages::ParseInfo({14960, 0, 0, 0, info});
    EXPECT_EQ(std::tuple(card.SeasonId, card.Test, card.ClaimUntilUnix, card.Xp, card.Tier, card.TodayXp, card.DailyCap),
              std::tuple(900, true, 3, 12340u, 12, 1200u, 3000u));
    // Tier n is bit n - 1. The byte 02 in seventh place is bit 49 and so tier 50; the 04 of the
    // pass is bit 2 and so tier 3.
    EXPECT_TRUE(Rules::Bit(card.FreeClaimed, 1) && Rules::Bit(card.FreeClaimed, 50) && Rules::Bit(card.PlatClaimed, 3));
    EXPECT_EQ(card.Rewards, (std::vector<TalvorCardEntry>{{10, 1, true}, {11, 2, false}}));
    EXPECT_EQ(card.ToArray(), info);
    // The fixed part with the reward count takes 64 bytes, and each reward 3 more. At 63 bytes the
    // count is missing and the result is empty; at 68 the count promises two rewards but the
    // second is cut off, which throws.
    EXPECT_FALSE(Messages::ParseInfo({14960, 0, 0, 0, info.substr(0, 63)}));
    EXPECT_ANY_THROW(Messages::ParseInfo({14960, 0, 0, 0, info.substr(0, 68)}));

    const std::string ranks = Hex("01 2D00 1700 3C000000 0900000000000000 01 | 1500 07000000 0200 4179 64000000 09 0000");
    // The list number 3 comes from the last parameter of the message, not from its data, which
    // begin with the page.
    const TalvorRankPage page = *Messages::ParseRanking({14962, 0, 5, 3, ranks});
    EXPECT_EQ(std::tuple(page.List, page.Page, page.Total, page.MyRank, page.MyScore), std::tuple(3, 1, 45, 23, 60u));
    EXPECT_EQ(std::tuple(page.Rows.at(0).Rank, page.Rows[0].Name, page.Rows[0].Score, page.Rows[0].Profession),
              std::tuple(21, "Ay", 100u, 9));
    EXPECT_EQ(Messages::Ranking(0, 5, page).Data, ranks);

    const std::string plat = Hex("01 00 0200 0100000000000000 0200000000000000 14 0A 01 02 32 03 0400 0A00 01 00");
    const TalvorPlatInfo pass = *Messages::ParsePlat({14963, 0, 0, 0, plat});
    EXPECT_EQ(
        TalvorPlatRules::Describe(&pass),
        "platVar 1 sezon 2 1→2 deneyim %20 altın %10 zindan +1 depo 2 ışınlanma %50 yenileme 3 çerçeve 4 rozet 10 kartPlat 1");
    EXPECT_EQ(pass.ToArray(), plat);

    const std::string things = Hex("0200 0100 00 | 0100 D107 00 09000000 14000000 | 01 020001 | 01 010001 | 0300");
    const TalvorCollectionInfo catalog = *TalvorProfileMessages::ParseCollection({14950, 0, 0, 0, things});
    EXPECT_EQ(
        std::tuple(catalog.Frame, catalog.Titles.at(0).Id, catalog.Titles[0].Target, catalog.Frames.at(0).Id, catalog.Collection),
        std::tuple(2, 2001, 20u, 2, 3));
    EXPECT_EQ(catalog.ToArray(), things);
    EXPECT_EQ(TalvorProfileMessages::Look(0x01020304, 5, 10, true).Data, Hex("04030201 0500 0A00 01"));
    // A look is nine bytes long, as the line above shows, so ten are refused.
    EXPECT_FALSE(TalvorProfileMessages::ParseLook({14952, 0, 0, 0, Hex("00*10")}));
}

TEST(SeasonCardRules, ATiersStateFollowsTheSeason)
{
    using enum TalvorCardTierState;
    // The last moment for claiming is exclusive: one second earlier tier 5 can still be claimed,
    // at this very second it has expired.
    const int64_t over = Card().ClaimUntilUnix;
    const struct {
        uint8_t State;
        int64_t Now;
        int32_t Tier;
        uint8_t Path;
        TalvorCardTierState Expected;
    } cases[] = {{1, Today, 4, 1, None},       {1, Today, 5, 1, Claimable}, {1, Today, 6, 1, Locked},
                 {1, Today, 3, 2, PlatLocked}, {0, Today, 5, 1, Expired},   {3, over - 1, 5, 1, Claimable},
                 {3, over, 5, 1, Expired},     {3, over - 1, 6, 2, Locked}, {3, over, 6, 2, Expired},
                 {3, over, 3, 1, Claimed}};
    for (const auto& each : cases) {
        TalvorSeasonInfo card = Card();
        card.State = each.State;
        // Bit 2 stands for tier 3 on the free path, so the same tier on path 2 is still unclaimed.
        card.FreeClaimed = 0b100;
        EXPECT_EQ(Rules::TierState(&card, each.Tier, each.Now, each.Path), each.Expected) << "case " << &each - cases;
    }
}

TEST_F(SeasonCard, ASilentServerIsAskedOnce)
{
    // Forty seconds without an answer and then a change of map must not lead to a second request.
    for (int i = 0; i < 10; i++)
        Wait(4);
    Server.EnterWorld(32);
    Wait(4);
    EXPECT_EQ(Season.Avail, TalvorAvail::Disabled);
    EXPECT_EQ(Season.Sent.size(), 1u);
}

TEST_F(SeasonCard, ABrokenAnswerEndsTheProbe)
{
    Wait(4);
    SPackMessage cut = Messages::Info(0, Season.LastRequestId(), 0, Card());
    cut.Data.pop_back();
    Season.Inject(cut);
    EXPECT_EQ(Season.Avail, TalvorAvail::Disabled);
}

TEST_F(SeasonCard, ClaimingAllGoesOneByOneAndStopsAtARefusal)
{
    Begin(Pass());
    TalvorSeasonInfo card = Card();
    ASSERT_TRUE(Season.ClaimAll());
    // While the run is going on, neither a second run nor a single claim may start, or their
    // answers would mix with those of the run.
    EXPECT_FALSE(Season.ClaimAll() || Season.Claim(5));
    EXPECT_EQ(Asked(), Hex("01 03"));

    card.FreeClaimed = 0b100;
    const SPackMessage first = Messages::Info(0, Season.LastRequestId(), 0, card);
    Season.Inject(first);
    // The first copy already ended the request with this id and sent the next claim. The second
    // copy matches nothing that is waiting.
    Season.Inject(first);
    EXPECT_EQ(Asked(), Hex("02 03"));
    EXPECT_EQ(Requests(TalvorSeasonOp::Claim), 2) << "an answer that comes twice claims nothing more";

    // A refusal ends the whole run. BulkClaimed stays at 1, the one claim that succeeded, and tier
    // 5 is not tried.
    Answer(card, TalvorSeasonResult::Busy);
    EXPECT_EQ(std::tuple(Season.BulkActive(), Season.BulkClaimed, Requests(TalvorSeasonOp::Claim)), std::tuple(false, 1, 2));
}

TEST_F(SeasonCard, ALateAnswerCorrectsTheResultAndGoesNoFurther)
{
    Begin({});
    Season.ClaimAll();
    // Nine seconds are past the time-out, so the claim first counts as unanswered. The late
    // success then replaces that result, but the run is over and tier 5 is not asked for.
    Wait(9);
    EXPECT_EQ(Season.LastResult, (ZelkTalvorSeason::ClaimResult{3, ZelkTalvorSeason::NoAnswer}));
    Answer(Card());
    EXPECT_EQ(Season.LastResult, (ZelkTalvorSeason::ClaimResult{3, 0}));
    EXPECT_EQ(Requests(TalvorSeasonOp::Claim), 1);
}

TEST_F(SeasonCard, ANewTierCountsWhatItOpens)
{
    Begin(Pass());
    std::tuple<int, int, int> told;
    const auto listening = Season.TierUp.Subscribe([&](uint8_t old, uint8_t tier, int32_t fresh) { told = {old, tier, fresh}; });
    // The 200 is held to the card's 50 tiers. Two rewards become claimable on the way, both on
    // tier 6, because the pass is active. The rise from 5450 to 5700 gives the 250 of TodayXp.
    Season.Inject(Messages::Progress(TalvorSeasonProgressKind::Xp, 0, 200, 5700));
    EXPECT_EQ(told, std::tuple(5, 50, 2));
    EXPECT_EQ(Season.Info->TodayXp, 250u);
}

TEST_F(SeasonCard, ThePassRunsOutAndIsAskedForOnce)
{
    using enum TalvorPlatPhase;
    Begin(Pass(Today + 4 * Day));
    std::vector<TalvorPlatPhase> phases{Season.PlatPhase()};
    const auto listening = Season.PlatChanged.Subscribe([&](TalvorPlatPhase, TalvorPlatPhase now) { phases.push_back(now); });
    // After the first step 259,196 seconds are left, just under three days, and the phase turns to
    // Ending. The second step passes the end and asks the server; the extra second checks that it
    // does not ask again. The cast gives the list a single element type.
    for (const int64_t seconds : {Day, 3 * Day + 5, int64_t(1)})
        Wait(float(seconds));
    Season.Inject(Messages::Plat(0, Season.LastRequestId(), {}));
    EXPECT_EQ(phases, (std::vector{Active, Ending, Ended}));
    EXPECT_TRUE(Season.PlatEndNatural);
    EXPECT_EQ(Requests(TalvorSeasonOp::Plat), 2);
}

TEST_F(SeasonCard, TheSeasonsEndIsAskedAboutOnce)
{
    Begin({});
    Wait(10 * Day + 5);
    // The server still sends the old card, whose end has passed. Another minute must not bring a
    // third request, or a slow server would be asked without end.
    Answer(Card());
    Wait(60);
    EXPECT_EQ(Requests(TalvorSeasonOp::Info), 2);
}

TEST_F(SeasonCard, ThePassIsAskedForAgainAfterAVisitToTheCharacterScreen)
{
    Begin({});
    Server.LeaveWorld();
    Server.EnterWorld();
    Begin({});
    EXPECT_EQ(Requests(TalvorSeasonOp::Plat), 2);
    EXPECT_EQ(Season.PlatPhase(), TalvorPlatPhase::None);
}

TEST_F(SeasonCard, OnlyTheLastRankRequestCounts)
{
    Begin({});
    Season.RequestRank(1, 0);
    // The id has to be kept before the next call, which replaces the request and its id.
    const uint16_t replaced = Season.RankRequestId();
    Season.RequestRank(2, 1);
    EXPECT_EQ(Asked(), Hex("02 01 00"));
    // This answer belongs to list 1, which was given up for list 2. It must not fill the page, nor
    // may list 1 still be shown as loading.
    Season.Inject(Messages::Ranking(0, replaced, {{}, 1}));
    EXPECT_FALSE(Season.Rank(1).Page || Season.Rank(1).Loading);
    Wait(9);
    EXPECT_TRUE(Season.Rank(2).Failed);

    Season.RequestRank(3, 0);
    // The id is the right one, but the page carries a 4 where list 3 was asked for. The wait has
    // to end all the same.
    Season.Inject(Messages::Ranking(0, Season.RankRequestId(), {{}, 4}));
    EXPECT_FALSE(Season.Rank(3).Loading) << "no time-out would end its wait";
}

TEST(SeasonTables, ALookOfAnotherSeasonGivesWayToItsFallback)
{
    TalvorSeasonData::Parse(R"({"xp": {"BgJoin": 5, "BgWin": -2}, "lists": [{"id": 1, "key": "bg", "points": {"BgWin": 30}}],
        "card": {"rewards": [{"tier": 50, "path": "free", "frame": 5, "reward": {"money": 1, "items": [{"id": 7, "count": 2}]},
                              "seasonFallback": {"money": 2, "items": [{"id": 0, "count": 1}, {"id": 7, "count": 2}]}}]}})");
    EXPECT_EQ(TalvorSeasonData::Xp(), (TalvorSeasonData::PointsTable{{"BgJoin", 5}, {"BgWin", -2}}));
    EXPECT_EQ(TalvorSeasonData::Points(1).at(0).second, 30);
    EXPECT_EQ(TalvorSeasonData::Reward(50, "free", 1)->frame, 5);
    EXPECT_EQ(TalvorSeasonData::Reward(50, "free", 2)->frame, 0);
    // In another season the frame is dropped and the fallback is added to the ordinary reward:
    // money 1 + 2 = 3, item 7 2 + 2 = 4. The item with id 0 is left out.
    EXPECT_EQ(TalvorSeasonData::Reward(50, "free", 2)->reward, (TalvorRewardDef{3, 0, {{7, 4}}}));

    // The text has a wrong type and lacks a comma, yet the readable part is kept. A size of 1 also
    // shows that BgWin from the previous table is gone.
    TalvorSeasonData::Parse(R"({"lengthDays": "x" "xp": {"BgJoin": 5})");
    EXPECT_EQ(std::pair(TalvorSeasonData::File().lengthDays, TalvorSeasonData::Xp().size()), std::pair(0, size_t(1)));
    // The tables are static, so they are loaded afresh for whatever test runs next.
    TalvorSeasonData::Load();
}

TEST(Collection, TellsWhatIsNewButNotWhatIsHidden)
{
    TestData::ModuleLink server;
    ZelkTalvorCollection collection(server.Link);
    server.EnterWorld();
    std::vector<int> unlocked;
    const auto titles = collection.TitleUnlocked.Subscribe([&](uint16_t id) { unlocked.push_back(id); });
    const auto looks = collection.ItemUnlocked.Subscribe([&](uint8_t, uint16_t id) { unlocked.push_back(id); });

    TalvorCollectionInfo catalog{{}, 1, 0, false, {{2003, false, 9, 25}, {2002, false, 40, 50}, {2011}}, {{1, true}, {2}, {4}}};
    // The first catalog only sets the starting point: frame 1 is already owned, but nothing is
    // told as unlocked.
    collection.Inject(TalvorProfileMessages::Collection(0, 0, catalog));
    EXPECT_EQ(TalvorCollectionRules::TitlesOf(&catalog, "bg").at(0).Title.Id, 2002);
    EXPECT_EQ(TalvorCollectionRules::NextReward(&catalog), (TalvorCollectionRules::Reward{5, 0, 2011}));

    catalog.Titles[0].Owned = catalog.Frames[1].Owned = catalog.Frames[2].Owned = true;
    collection.Inject(TalvorProfileMessages::Collection(0, 0, catalog));
    // Frame 4 became owned too but is hidden, so only title 2003 and frame 2 are told.
    EXPECT_EQ(unlocked, (std::vector{2003, 2}));
    EXPECT_EQ(std::tuple(collection.CanSelect(1, 1), collection.CanSelect(1, 4), collection.CanSelect(2, 0)),
              std::tuple(2, 3, 2));
    // The first selection is still waiting for its answer, which is why the second is refused.
    EXPECT_TRUE(collection.Select(1, 2) && !collection.Select(1, 0));
    EXPECT_EQ(collection.Sent.back().Data, Hex("01 0200"));

    collection.Inject(TalvorProfileMessages::Look(77, 4, 1, true));
    // The 4 of the message is not kept but read as 0, while the title and the flag stay. The entry
    // lasts only until the object is removed.
    EXPECT_EQ(collection.Look(77), (TalvorLook{0, 1, true}));
    collection.InjectEvent(Zelk::Net::ObjRemovedEvent{77});
    EXPECT_EQ(collection.Look(77), TalvorLook::None);
}
