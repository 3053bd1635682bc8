/*
 * Plays the Talvor season, its pass and its collection through the game's own windows, then checks
 * the texts and tables behind them. The fixture starts a game and waits until the season has
 * reached the client. A test then sends chat commands, clicks or presses keys, lets the game
 * settle and compares what the UI objects report, in places also what the server holds. Steps
 * within a test build on each other, so later numbers include the xp, wins and days added earlier.
 * The plain tests at the end need no running game.
 */
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/TalvorCollectionData.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/Season/ZelkTalvorSeason.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Server/Core/Player.h"
#include "Server/Season/Card.h"
#include "Server/Trade/Depot.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/Season/ZelkW5SeasonCard.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Season/ZelkW5TalvorPlatUi.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk::Talvor;
using namespace Zelk::UI;
using TalvorSeasonTexts::T;
using Zelk::Engine::Key;

namespace {

struct PlayedCard : testing::Test {
    PlayedGame game;
    // Members are built in the order they are declared, so game must stay above this line: the
    // lookup may only run once the game exists.
    ZelkTalvorSeason& season = *ZelkTalvorSeason::Get();

    PlayedCard()
    {
        // The order of the conditions matters: Host() dereferences Instance, so the null test has
        // to come before it.
        game.Until("the season", [&] { return season.PlatStage() && ZelkW5TalvorSeasonUi::Instance && Host().Visible; });
    }

    static ZelkW5TalvorSeasonUi& Host() { return *ZelkW5TalvorSeasonUi::Instance; }
    static ZelkW5SeasonWin& Win() { return *Host().Win; }
    // Counts instead of searching, so a message shown twice fails just like one that never came.
    static bool Said(const std::string& text) { return std::ranges::count(Host().Shown, text) == 1; }
    // The second game.Settle() takes in what was set off during the wait, and the last frame lets
    // the UI catch up before a check reads it.
    void Settle(float seconds = 0.3f)
    {
        game.Settle();
        game.Wait(seconds);
        game.Settle();
        game.Frame();
    }
};

}

TEST_F(PlayedCard, TiersAreClaimedOnBothPaths)
{
    game.Command(".kart xp 5500");
    Settle(1);
    EXPECT_TRUE(Said(T("N_READY", "Kademe 5")));
    game.Click("SezonKarti");
    Settle(1);
    ASSERT_TRUE(Win().IsShown());
    EXPECT_TRUE(Win().Lane->CurtainShown());
    EXPECT_TRUE(game.Ui->IsOverUi(game.See("W5SezonKarti/Serit").ToScreen({50, -50}, {})));

    // Both balances are summed, so the check holds whichever of the two the reward of 30000 is
    // paid into.
    int64_t money = 0;
    game.OnServer([&](Server::Player& player) { money = player.Who.Money + player.Who.FreeMoney; });
    game.Click("Hucre5/Al");
    Settle();
    EXPECT_EQ(Win().ResultText(), T("RES_OK", 5));
    EXPECT_TRUE(Win().Lane->Cell(5)->TickShown());
    EXPECT_FALSE(Host().Card->Shown());
    game.OnServer([&](Server::Player& player) { EXPECT_EQ(player.Who.Money + player.Who.FreeMoney - money, 30000); });

    // The free reward of tier 5 is already taken here. With the pass the curtain goes, and the
    // button collects what tiers 1 to 5 still hold.
    game.Command(".plat ver");
    Settle();
    EXPECT_FALSE(Win().Lane->CurtainShown());
    EXPECT_TRUE(ZelkW5TalvorPlatUi::Instance->SelfChipShown());
    game.Click("TumunuAl");
    game.Until("all claimed", [&] { return Win().ResultText() == T("RES_OK_ALL", 5); });

    // Sent after everything was claimed, so no older reward is waiting and tier 6 alone decides
    // which message appears.
    game.Command(".kart xp 1000");
    Settle();
    EXPECT_EQ(Host().Shown.back(), T("N_TIER", 6)) << "only the pass has something there: no tier is named as ready";

    game.Click("KademeYolu/Ileri");
    Settle();
    EXPECT_EQ(Win().RangeText(), "6–14 / 50");
    // Looks for the cells themselves, since a correct range text alone would not show that the
    // lane has moved along.
    EXPECT_TRUE(game.Find("PlatHucre14") && !game.Find("PlatHucre2"));
    game.Click("PlatDurum");
    Settle();
    EXPECT_TRUE(Win().PlatPanel->FrameAnimated());
    EXPECT_EQ(Win().PlatPanel->Perks().at(0), "hiz|+%20 deneyim|Canavarlardan daha çok deneyim kazanırsın.|açık");
}

TEST_F(PlayedCard, TheDayAndTheSeasonTurn)
{
    game.Command(".sayac ekle BgWin 20");
    game.Press(Key::U);
    Settle(1);
    EXPECT_EQ(Win().TodayText(), T("TODAY_CAP", "3.000"));
    // 86400 seconds are one day. The win must follow the jump: it then counts for the new day and
    // shows 180 of 3.000, while before the jump it would fall on a day already at its limit.
    game.Command(".talvor ileri 86400");
    game.Command(".sayac ekle BgWin 1");
    game.Until("the new day", [&] { return Win().TodayText() == T("TODAY", "180", "3.000"); });

    Win().ShowTab(ZelkW5SeasonWin::TabRank);
    Settle();
    ZelkW5SeasonRankPanel& ranks = *Win().RankPanel;
    EXPECT_EQ(ranks.MyText(), T("MY", 10, "630"));
    // Rows are counted from 0, so place 10 is row 9.
    EXPECT_TRUE(ranks.RowMine(9));
    EXPECT_EQ(std::pair(ranks.RowMedal(0), ranks.MyMedal()), (std::pair<std::string, std::string>("sira_1_32", "sira_ilk10_32")));
    game.Click("SonrakiSayfa");
    Settle();
    EXPECT_EQ(ranks.PageText(), "2/3");

    // 3801600 seconds are 44 days; with the day skipped above that makes 45, past the end of the
    // season. The reward message must repeat the place and points that the ranking showed before
    // the jump.
    game.Command(".talvor ileri 3801600");
    Settle(2);
    EXPECT_TRUE(Said(T("N_ENDED")) && Said(T("N_END_REWARD", "Savaş Alanı", 10, "630")));
    EXPECT_TRUE(game.Modules().Title->Has(2102));
    game.Command(".talvor ileri 604800");
    Settle(2);
    EXPECT_EQ(std::pair(Win().NameText(), Win().TierText()), (std::pair<std::string, std::string>("Kış Ayazı", "0")));

    game.Command(".talvor kapat");
    // Asks for the tab after the season was switched off: even a direct request must not bring the
    // window back.
    Win().ShowTab(ZelkW5SeasonWin::TabRank);
    Settle();
    EXPECT_FALSE(Host().Visible || Win().IsShown() || game.Find("Sezon/SezonNabiz"));
}

TEST_F(PlayedCard, ThePassMarksItsDepotTabEvenAfterItsEnd)
{
    ZelkW5TalvorPlatUi& plat = *ZelkW5TalvorPlatUi::Instance;
    game.Command(".plat dene");
    game.OnServer(Server::Depot::Open);
    Settle(1);
    EXPECT_TRUE(plat.DepotMarkShown() && !plat.DepotEnded);
    // Taking the pass away must keep the mark on the depot tab and just turn it to ended, while
    // the player's own chip disappears.
    game.Command(".plat al");
    Settle();
    EXPECT_TRUE(plat.DepotMarkShown() && plat.DepotEnded && !plat.SelfChipShown());
    EXPECT_EQ(plat.Shown.back(), "PLAT üyeliğin kapatıldı.");
    // The checks above are EXPECT and not ASSERT, so the test reaches this call even when one of
    // them fails.
    ZelkW5TalvorPlatUi::ForgetDepot(season.SelfRole());
}

TEST_F(PlayedCard, WhatIsCollectedIsWornAndSeenByOthers)
{
    ZelkW5TalvorCollectionUi& looks = *ZelkW5TalvorCollectionUi::Instance;
    const uint32_t self = season.Link.SelfCrid;
    game.Command(".sayac ekle BgFlagCapture 20");
    game.Command(".sayac ekle BgWin 25");
    Settle(1);
    EXPECT_EQ(std::ranges::count(looks.Shown, "Yeni unvan: Bayraktar"), 1);
    EXPECT_GT(looks.Unseen, 2);

    game.Press(Key::C);
    Settle(1);
    game.Click(game.SeeText("Koleksiyon"));
    Settle();
    ZelkW5CollectionPanel& panel = *ZelkW5CharWin::Current()->Collection;
    // Opening the collection is what resets the counter that the unlocks above had raised.
    EXPECT_EQ(looks.Unseen, 0);
    game.Click("Unvanlar/Satir1");
    EXPECT_EQ(panel.PreviewCond(), "Koşul: 25 kez savaş alanında kazan");
    game.Click("Onizleme/Tak");
    Settle(1);
    EXPECT_EQ(game.Modules().Title->Visual->DrawnIcon(self), 2003);
    EXPECT_TRUE(panel.UnequipOn());
    for (const std::string_view category : TalvorCollectionData::Categories) {
        panel.SelectCategory(category);
        EXPECT_EQ(panel.Truncated(), std::vector<std::string>()) << category;
    }
    EXPECT_EQ(ZelkW5CollectionPanel::TitleBonus(254), "Nitelik: Saldırı +12");

    panel.ShowSub(ZelkW5CollectionPanel::TabFrames);
    game.Frame();
    game.Click("Izgara/Hucre0");
    game.Click("Onizleme/Tak");
    Settle();
    EXPECT_EQ(std::pair(looks.PlayerFrame->FrameId, looks.RingOf(self)), (std::pair<uint16_t, uint16_t>(1, 1)));

    auto& other = game.Join("Banu");
    other.TalvorCollection->RequestInfo();
    // GivePass comes before ShowLook so that the look shown to others already includes the pass,
    // which the wait below expects as ring 4.
    game.OnServer([](Server::Player& banu) { Server::Season::GivePass(banu.World, banu.Who), Server::Season::ShowLook(banu); },
                  "Banu");
    game.Until("both see each other's look",
               [&] { return other.TalvorCollection->Look(self).Frame == 1 && looks.RingOf(other.Link.SelfCrid) == 4; });
    ZelkW5PlayerMenuUi::Instance->Select(other.Link.SelfCrid);
    Settle();
    EXPECT_TRUE(ZelkW5TalvorPlatUi::Instance->TargetChipShown());

    ZelkW5TalvorCollectionUi::CampSceneOverride = [] { return true; };
    Settle();
    // The override is static, so it is cleared here to keep it out of later tests. No frame runs
    // before the checks, so they still see what the camp scene left: the own ring stays 1, the
    // other player's drops to 0.
    ZelkW5TalvorCollectionUi::CampSceneOverride = {};
    EXPECT_EQ(std::pair(looks.RingOf(self), looks.RingOf(other.Link.SelfCrid)), (std::pair<uint16_t, uint16_t>(1, 0)));
    EXPECT_FALSE(ZelkW5TalvorPlatUi::Instance->TargetChipShown());
}

TEST_F(PlayedCard, ARerollIsFollowedUpOnlyWhenTheServerSaysNothing)
{
    ZelkTalvorTasks& tasks = *ZelkTalvorTasks::Get();
    game.Command(".plat ver");
    Settle();
    // Picks the first daily task in state 0 that was not rerolled yet. The answer has to follow
    // Reroll, which raises the question it confirms.
    const auto reroll = [&] {
        const auto daily = tasks.Tasks(1);
        ZelkW5TalvorPlatUi::Reroll(
            std::ranges::find_if(daily, [](const auto& task) { return task.State == 0 && !task.Rerolled; })->Id);
        ZelkMsgBallUi::AnswerPending(true);
    };
    // The counter is static and may already be above 0, so the checks compare with its value at
    // this point.
    const int32_t before = ZelkW5TalvorPlatUi::RerollFallbacks;
    reroll();
    // One second longer than the delay of the fallback, so a follow-up would have shown by now.
    Settle(ZelkW5TalvorPlatUi::RerollPushWait + 1);
    EXPECT_EQ(std::tuple(tasks.TaskResult->Result, season.Plat->RerollsLeft), std::tuple(0, 0));
    EXPECT_EQ(ZelkW5TalvorPlatUi::RerollFallbacks, before);

    game.Command(".talvor ileri 86400");
    tasks.RequestBoard();
    Settle();
    EXPECT_EQ(season.Plat->RerollsLeft, 1) << "a new day's";
    reroll();
    // Must come right after reroll(), before the wait lets the push arrive: a count of 5 becomes
    // 4, the push brings it back to 5, and so no change is noticed.
    season.PlatPushes--;    // as if the push that is on its way got lost
    Settle(ZelkW5TalvorPlatUi::RerollPushWait + 1);
    EXPECT_EQ(ZelkW5TalvorPlatUi::RerollFallbacks, before + 1);
}

TEST(SeasonTexts, SpansShowTheirTwoLargestUnits)
{
    // Negative spans become 0 seconds, and a unit that is zero is left out without a smaller one
    // taking its place: 3659 is 1 hour, 0 minutes and 59 seconds and shows just the hour. 89999 is
    // one second short of a day and an hour, so it shows just the day.
    const std::pair<int64_t, const char*> cases[] = {{-5, "0 saniye"},       {59, "59 saniye"},         {60, "1 dakika"},
                                                     {3659, "1 saat"},       {3660, "1 saat 1 dakika"}, {89999, "1 gün"},
                                                     {90000, "1 gün 1 saat"}};
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(TalvorSeasonTexts::Span(seconds), text);
}

TEST(SeasonTables, EverythingInThemHasANameAndAPicture)
{
    namespace Data = TalvorCollectionData;
    // Empty tables would let the loops below pass without checking anything, so the test stops
    // here.
    ASSERT_FALSE(Data::Frames().frames.empty() || Data::Badges().badges.empty() || Data::Titles().titles.empty()
                 || TalvorSeasonData::Xp().empty());
    for (const TalvorFrameDef& frame : Data::Frames().frames) {
        // A name that starts with '#' counts as missing.
        EXPECT_TRUE(TalvorLookArt::FrameSprite(&frame) && !TalvorCollectionTexts::FrameName(frame.id).starts_with('#'))
            << frame.art;
        EXPECT_EQ(TalvorLookArt::RingColors(&frame).Animated, bool(Data::SheetOf(&frame))) << frame.art;
    }
    for (const TalvorBadgeDef& badge : Data::Badges().badges)
        EXPECT_TRUE(TalvorLookArt::BadgeSprite(&badge, true) && TalvorLookArt::BadgeSprite(&badge, false)
                    && !TalvorCollectionTexts::BadgeName(badge.id).starts_with('#'))
            << badge.art;
    // Just the titles in slot "onur" need an icon; for the others the first half of the condition
    // is already true and no load is tried.
    for (const TalvorTitleDef& title : Data::Titles().titles)
        EXPECT_TRUE(title.slot != "onur" || Zelk::Engine::Assets::Load<Sprite>("Zelk/Icons/unvan_" + std::to_string(title.id)))
            << title.id;
    // A label handed back unchanged counts as a missing name.
    for (const auto& [label, xp] : TalvorSeasonData::Xp())
        EXPECT_TRUE(TalvorSeasonTexts::EventIcon(label) && TalvorSeasonTexts::EventName(label) != label) << label;
}
