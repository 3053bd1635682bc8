/*
 * Plays the windows for relics and souls from the first talk to the finished item: awakening and
 * refining in the furnace, hatching in the pet bag, drawing souls and setting them into the star
 * chart. SoulWindows owns the game, and LegacySoulWindows starts it with the older windows. A test
 * sets its stage by a name such as \"arit\", uses items from the bag, clicks through the window
 * and then reads the window, the notices and the item containers. The stage has to exist before
 * its items are used. A few rules of calculation are checked without a game.
 */
#include "Engine/Ui/Button.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "SelfTests/Hands.h"
#include "Server/Items/Bag.h"
#include "Stage/AtTheStargazer.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Character/ZelkW5StarChartUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "UI/Forge/ZelkW5CimeliaUi.h"
#include "UI/Forge/ZelkW5FaBaoGuide.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Services/ZelkW5QianKunUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Key;
using Items::ZelkFaBaoTip;
using JiLian::ZelkJiLian;
using At = AtTheStargazer;

namespace {

// Each test gets a game of its own. Told(), Pointed() and Agree() work on the client's singletons
// and thus need that game to be running.
class SoulWindows : public testing::Test {
protected:
    explicit SoulWindows(PlayOptions options = {}) : Game(std::move(options)) {}

    // Gives an empty text while there has been no notice, so it can be compared at any time
    // without a check of its own.
    static std::string Told() { return ZelkUiNotify::Recent().empty() ? "" : ZelkUiNotify::Recent().back().TextKey; }
    static ZelkFaBaoTip Pointed()
    {
        // The model is asked for its tip only while the tip is on screen. A hidden tip therefore
        // counts as None, even if the model still names one.
        return ZelkW5FaBaoGuide::Instance->TipShown() ? ZelkW5FaBaoGuide::Model()->Tip : ZelkFaBaoTip::None;
    }

    // Answers the open question with yes. The button belongs to the shared message box, so one
    // must be open. The wait lets the answer take effect before the caller looks at it.
    void Agree()
    {
        Game.Click(*Box::Of(ZelkMsgBallUi::BoxButton(true)->MyNode()));
        Game.Settle();
        Game.Wait(0.4f);
    }

    PlayedGame Game;
};

class LegacySoulWindows : public SoulWindows {
protected:
    // Hands the option to the base, because the game is built there and its windows are chosen at
    // the start.
    LegacySoulWindows() : SoulWindows({.LegacyHud = true}) {}
};

TEST_F(SoulWindows, TheStargazerHandsOutCimeliaAndOpensTheFurnace)
{
    const auto choose = [&](std::initializer_list<const char*> answers) {
        std::string why;
        // The assertion returns from the lambda only, not from the test. If no way is found, the
        // test goes on and its later checks fail as well.
        ASSERT_TRUE(Taken(Game.Modules().AutoPath->GoToNpc(20'000'000 + Server::Stargazer::Id, 31, 246, 115), why)) << why;
        Game.Until("the talk", [&] { return Game.Ui->Dialog->IsOpen(); });
        for (const char* answer : answers) {
            // The next answer appears only after the one before has been dealt with, so the text
            // is looked up after a pause and not for the whole list in advance.
            Game.Wait(2);
            Game.Click(Game.SeeText(answer));
            Game.Settle();
        }
        Game.Wait(1);
    };
    choose({"Denemek için malzeme ver.", "Nesne uyandırma"});
    EXPECT_TRUE(ZelkJiLian::IsCimelia(At::InBag(490001)));
    choose({"Nesne arıtma"});
    EXPECT_TRUE(ZelkW5CimeliaUi::Instance->ComposeShown());
}

TEST_F(SoulWindows, TheGuideLeadsFromTheBagToAnAwakenedCimelia)
{
    ZelkW5CimeliaUi& furnace = *ZelkW5CimeliaUi::Instance;
    // Tried before the stage is set, when the furnace still refuses to open. Once the stage
    // exists, using a relic opens it.
    Game.Ui->JiLian->Toggle();
    EXPECT_FALSE(furnace.Shown());
    EXPECT_EQ(Told(), "81113:F2-D1.KAPI");

    At at(Game, "uyandir");
    at.Use(490001);
    at.Use(490002);
    ASSERT_TRUE(furnace.Shown());
    // The clock of the slot has hardly started. Together with the refused click below it shows
    // that the relic can't be taken by that button before its time is over.
    EXPECT_GT(furnace.SlotClock(0), 0.9f);
    EXPECT_TRUE(furnace.SlotLocked(4));
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::Close);
    at.Click("W5Pangu/BN_PUTBACK");
    EXPECT_EQ(Told(), "1244:F2-D1.GERIAL");

    // Awakening runs in real time of the game, so this waits for the guide's tip with a limit of
    // 40 instead of a fixed pause.
    Game.Until("the first wakes", [] { return Pointed() == ZelkFaBaoTip::WakePutBack; }, 40);
    at.Click("W5Pangu/BN_PUTBACK");
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::None);
    EXPECT_EQ(ZelkJiLian::EffectsOf(At::InBag(490001)).size(), 5u);

    at.Click("W5Pangu/Birth_Icon_1", 1);
    // Cell 1 of container 46 must still be filled, since the question has not been answered. After
    // Agree() the relic is in the bag, but not awakened.
    EXPECT_TRUE(At::At(46, 1)) << "one whose time runs is only taken after a question";
    Agree();
    EXPECT_FALSE(ZelkJiLian::IsAwakened(At::InBag(490002)));
    EXPECT_EQ(At::CountIn(46), 0u);
    Game.Press(Key::Escape);
    EXPECT_FALSE(furnace.Shown());
}

TEST_F(SoulWindows, TheGuideToRefiningCanBeClosed)
{
    At at(Game, "arit");
    Game.Wait(5);
    at.OpenPanel(31);
    ASSERT_EQ(Pointed(), ZelkFaBaoTip::Main);
    // The button is searched for inside the balloon, because the name \"Kapat\" alone could also
    // be found in other windows.
    Game.Click(*Box::Of(*ZelkW5GuideBalloon::Current->BoxRect()->MyNode().FindChild("Kapat")));
    Game.Wait(0.3f);
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::None);
}

TEST_F(SoulWindows, TwoRefiningsRaiseAStarWithTheGuide)
{
    ZelkW5CimeliaUi& furnace = *ZelkW5CimeliaUi::Instance;
    At at(Game, "arit");
    Game.OnServer([](Server::Player& player) {
        // These checks run on the server's record. Level and experience are kept apart, so a stage
        // that set just the level would leave the player below its least experience.
        EXPECT_EQ(player.Who.Level, 30);
        EXPECT_GE(player.Who.Exp, player.World.Rows.LeastExp(30)) << "a level without its experience";
    });
    Game.Wait(5);
    at.OpenPanel(31);
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::Main);
    // The guide goes on with what lies in the furnace: the first relic moves it to Second, the
    // other one to Begin. Each tip is checked at once, because the next use changes it.
    at.Use(490003);
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::Second);
    at.Use(490201);
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::Begin);
    at.Click("Bn_OK");
    EXPECT_EQ(Told(), "7050:F2-D2.ARIT") << "another element";
    EXPECT_EQ(Pointed(), ZelkFaBaoTip::GetBack);

    // Takes the unsuitable second piece out again. The main relic stays, so a piece of its own
    // kind can follow.
    at.Click("ICON_ASS", 1);
    at.Use(490003);
    at.Click("Bn_OK");
    Agree();
    // A star needs two refinings with these pieces: the first brings half of the way, the second
    // completes it.
    EXPECT_EQ(furnace.ExplainText, "Arıtma ilerlemesi: %50");
    EXPECT_EQ(furnace.CountText(), "1/80");
    EXPECT_EQ(furnace.AllExpText(), "900");

    at.Use(490090);
    EXPECT_EQ(furnace.MatchCount, 5) << "a top-grade piece matches everything";
    at.Click("Bn_OK");
    ASSERT_TRUE(furnace.StarShown()) << "a bound piece needs no question";
    EXPECT_EQ(furnace.StarNumber(), "2");
    // Columns 1 and 3 hold the value before and after the star. They must differ, or the star
    // would have changed nothing.
    EXPECT_NE(furnace.StarRow(0)[1], furnace.StarRow(0)[3]);
    Game.Press(Key::Escape);
    EXPECT_FALSE(furnace.StarShown());

    at.Click("W5Pangu/BN_CLOSE");
    EXPECT_EQ(At::CountIn(31), 0u);
    const auto refined = At::InBag(490003);
    ASSERT_TRUE(refined);
    // The item keeps 1 where the star window showed 2, so the number shown is one higher than the
    // stored level.
    EXPECT_EQ(refined->Raw->Hire->StarLevel, 1);

    EXPECT_TRUE(ZelkW5FaBaoGuide::Instance->AddressShown()) << "where to wear it";
    at.Use(490003);
    // Using the refined relic from the bag puts it on. Container 29 holds it afterwards.
    EXPECT_EQ(At::CountIn(29), 1u);
}

TEST_F(SoulWindows, OnlyThePairThatWasAskedAboutIsRefinedAndPreviewed)
{
    ZelkW5CimeliaUi& furnace = *ZelkW5CimeliaUi::Instance;
    At at(Game, "arit");
    at.OpenPanel(31);
    const auto explanation = furnace.ComposeRect->MyNode().FindDeep("comp_explain")->Find<Engine::Ui::Label>();
    // A set drops equal values. Four frames give four entries only if the alpha differs in each of
    // them; a hard on and off would give two.
    std::set<float> alphas;
    for (int frame = 0; frame < 4; frame++) {
        Game.Frame();
        alphas.insert(explanation->Color().A);
    }
    EXPECT_EQ(alphas.size(), 4u) << "a new explanation blinks smoothly";

    at.Use(490003);
    at.Use(490003);
    at.Click("Bn_OK");
    // The second piece is exchanged while the question is still open. The answer was meant for the
    // old pair, so agreeing must refine nothing and Composes stays 0.
    furnace.ClickComposeSlot(1, true);
    furnace.BagToCompose(At::InBag(490002));
    Agree();
    EXPECT_EQ(furnace.Composes, 0);

    at.Click("Bn_OK");
    Agree();
    at.Click("BN_SHENGXINGYULAN");
    // One refining is done, so the next completes a star and the preview has a value for it. The
    // fresh relic put in below has its first refining still ahead, which leaves the column empty.
    EXPECT_NE(furnace.PreviewRow(0)[3], "");
    furnace.ClickComposePutBack();
    furnace.BagToCompose(At::InBag(490201));
    furnace.ClickPreview();
    EXPECT_EQ(furnace.PreviewRow(0)[3], "") << "its next refining raises no star";

    EXPECT_TRUE(furnace.PreviewShown());
    furnace.Hide();
    EXPECT_TRUE(furnace.PreviewShown()) << "it has a close button of its own";
    at.OpenPanel(31);
    at.Click("BN_JingYan");
    EXPECT_EQ(Told(), "91859:F2-D1.JINGYAN") << "the study isn't open";

    furnace.BagToCompose(At::InBag(490003));
    // Leaves the game with a relic in the furnace. The container has to be empty after the return.
    Game.Leave();
    Game.Enter();
    EXPECT_EQ(At::CountIn(31), 0u);
    EXPECT_TRUE(At::InBag(490201));
}

TEST_F(SoulWindows, ARefinedRelicIsUsedUpOnlyAfterAQuestion)
{
    const ZelkW5CimeliaUi& furnace = *ZelkW5CimeliaUi::Instance;
    At at(Game, "arit");
    at.OpenPanel(31);
    at.Use(490003);
    at.Use(490003);
    // The refined pair comes first because Escape declines its question and leaves both pieces
    // where they are. The second round can then use the same two and really uses one up.
    for (const bool isRefined : {true, false}) {
        Game.Wait(0.6f);
        for (const int32_t cell : {0, 1}) {
            // Both pieces are given the player as their owner, so that binding is no reason to
            // ask. What remains to decide about the question is ComposeSucNumb, which becomes 1 or
            // 0 from the bool.
            ZelkJiLian::HireOf(At::At(31, cell))->LockPlayerGid = Game.Modules().Chat->SelfGid();
            ZelkJiLian::HireOf(At::At(31, cell))->ComposeSucNumb = isRefined;
        }
        at.Click("Bn_OK");
        EXPECT_EQ(ZelkMsgBallUi::ModalOpen(), isRefined);
        EXPECT_EQ(furnace.Composes, isRefined ? 0 : 1);
        Game.Press(Key::Escape);
    }
}

TEST(CimeliaRules, AStarRaisesAValueByItsRule)
{
    const struct {
        float Old;
        bool Multi;
        std::vector<float> Base;
        int32_t Level;
        float Expected;
    } cases[] = {{0.2f, true, {-0.1f, 0, 0}, 1, 0.3f},    {-0.2f, true, {-0.1f, 0, 0}, 1, -0.3f},
                 {0.2f, true, {0.5f, 0, 0}, 1, 0.00001f}, {10, true, {1, 0.1f, 0}, 1, 12},
                 {10, false, {1, 0.1f, 0}, 51, 10},       {10, false, {1, 0.1f}, 1, 10}};
    for (const auto& c : cases)
        EXPECT_NEAR(ZelkW5CimeliaUi::LevelupPropValue(c.Old, c.Old, c.Level, c.Multi, c.Base, 1, 0, 50), c.Expected, 1e-6)
            << c.Old;
    // Both results fit 17 + 5 × n: 17 + 5 is 22 and 17 + 50 is 67.
    EXPECT_EQ(ZelkW5CimeliaUi::OverstepMoney(1), 22);
    EXPECT_EQ(ZelkW5CimeliaUi::OverstepMoney(10), 67);
}

TEST(CimeliaRules, ASideEffectMatchesOnlyOnce)
{
    const auto piece = [](std::vector<int32_t> effects) {
        Items::ItemWholeInfo record;
        record.ExcelId = 490001;
        // These effects start at index 16 of the record, and the places before it keep their
        // defaults. A list must be short enough to fit behind that index.
        std::ranges::copy(effects, record.EffectId.begin() + 16);
        return Items::ZelkItem::From(record);
    };
    // The first 5 takes the first 5 of the other piece, 7 finds nothing and the next 5 takes the
    // second one. The last 5 is left without a partner. That makes 2 matches out of the 4 effects
    // of the first piece.
    const auto match = ZelkW5CimeliaUi::Matching(piece({5, 7, 5, 5}), piece({5, 9, 5}));
    EXPECT_EQ(match.At, (std::array<bool, 8>{true, false, true, false}));
    EXPECT_EQ(std::pair(match.Same, match.Total), std::pair(2, 4));
}

TEST_F(SoulWindows, APetBagHatchesABatchWithTheCopiedEffectsAndIsUsedUp)
{
    ZelkW5QianKunUi& window = *ZelkW5QianKunUi::Instance;
    At at(Game, "torba");
    at.Use(660200);
    Agree();
    ASSERT_TRUE(window.Shown());
    at.Use(495001);
    EXPECT_EQ(Told(), "25577:F2-D4.KOY55") << "nothing is copied yet";
    // Remembered before the relic goes into the pet bag, so that the hatched ones can be compared
    // with it later.
    const auto model = ZelkJiLian::EffectsOf(At::InBag(495002));
    at.Use(495002);
    at.Click("bn_copy");
    EXPECT_NE(window.CopyRowText(2), "");
    // Seven relics aren't enough: the start is refused. The eighth one below completes the batch.
    for (int i = 0; i < 7; i++)
        at.Use(495001);
    at.Click("BN_Start_hatch");
    EXPECT_EQ(Told(), "91836:F2-D4.BASLAT");
    at.Use(495001);
    at.Click("BN_Start_hatch");
    Game.Until("hatched", [&] { return window.Model()->State == JiLian::ZelkQianKun::StateHatchEnd; });

    at.Click("W5QianKun/BN_CLOSE");
    ASSERT_TRUE(At::InBag(660200)) << "it still holds the batch";
    // Carries the pet bag to the world as if to drop it there. Afterwards the question is
    // cancelled and the item put back, since the test goes on with it.
    ZelkCursorItem::TakeUp(At::InBag(660200)).Drop();
    ZelkCursorItem::WorldClick({}, false);
    EXPECT_EQ(Told(), "24934:IM.AT") << "thrown away, it would take the relics along";
    ZelkMsgBallUi::EscCancel();
    ZelkCursorItem::PutBack().Drop();
    at.Use(660200);
    at.Click("bn_back_bag");
    // The hatched relic has the value of the copied model and not one rolled for itself.
    EXPECT_EQ(ZelkJiLian::EffectsOf(At::InBag(495001)).at(2).Value, model.at(2).Value);
    at.Click("W5QianKun/BN_CLOSE");
    at.Wait();
    // Once the batch is out and the window closed, the pet bag is gone. While it still held the
    // batch, closing had left it in place.
    EXPECT_FALSE(At::InBag(660200));
}

TEST_F(SoulWindows, TheLargestPetBagTakesACimeliaInItsLastSlot)
{
    ZelkW5QianKunUi& window = *ZelkW5QianKunUi::Instance;
    At at(Game, "torba");
    Game.OnServer([](Server::Player& player) {
        Server::Item own = Server::Bag::New(player.World.Rows, 490003);
        // The relic is finished before it is added to the bag: awakened, and bound to the player
        // by the id.
        Server::Stargazer::Awaken(player, own);
        own.Hire->LockPlayerGid = player.Who.GlobalId;
        Server::Bag::Add(player, own);
    });
    Game.Command(".item 660203");
    Game.Command(".item 490001");
    at.Use(660203);
    Agree();
    at.Use(490003);
    at.Click("bn_copy");
    at.Use(490001, 0);
    at.Click("W5QianKun/Birth_Icon_29");
    Game.Wait(2);
    EXPECT_TRUE(window.SlotHasIcon(29));
}

TEST_F(SoulWindows, AuguryBringsSoulsThatAreSoldCollectedAndMerged)
{
    ZelkW5AuguryUi& augury = *ZelkW5AuguryUi::Instance;
    At at(Game, "yildiz");
    Game.Command(".yildiz temizle");
    Game.Ui->StarChart->Toggle();
    Game.Wait(3);
    at.Click("BTNZhanxin");
    EXPECT_FALSE(ZelkW5StarChartUi::Instance->Open());
    at.Click("BTNHeSold");
    EXPECT_EQ(Told(), "90640:YH.76");

    // Taken after the page has opened, as the basis for two checks: choosing a colour must cost
    // nothing, and the two draws later cost 130'000.
    const int64_t money = augury.Money();
    at.Click("W5RenkListesi");
    // The first click of the two chooses the colour and closes the list, so the second one falls
    // on whatever lies below it.
    Game.Play(SelfTests::Hands::DoubleClick("W5Menu/Secenek1"));
    Game.Wait(1);
    EXPECT_EQ(augury.Colour, 1);
    EXPECT_EQ(augury.Money(), money) << "the button below the list draws souls";

    // Each draw uses three numbers, so these six settle the results of the two clicks that follow.
    Game.Command(".yildiz zar 22 2 30 101 1 41");
    at.Click("BTNYanTian");
    at.Click("BTNJinTian");
    EXPECT_EQ(money - augury.Money(), 130'000);
    EXPECT_FALSE(augury.ButtonNamed("BTNJinTian")->Interactable());
    EXPECT_EQ(augury.NameText(0, 0), "Soluk Kurt 1");
    at.Click("LabelShiQu2");
    EXPECT_EQ(Told(), "92444:YH.73") << "a white one stays";
    // Clicked through Game and then waited for with a limit of 2, because the text of the sale
    // flies by and is gone soon.
    Game.Click("LabelSold2");
    Game.Until("the sale is shown", [&] { return augury.FlyingText() == "1 Altın"; }, 2);
    at.Click("LabelShiQu1");
    EXPECT_EQ(At::At(95, 0)->ExcelId, 800210);

    std::string dice = ".yildiz zar";
    // Sixteen equal draws fill the grid. That makes one more draw fail with a notice and gives
    // equal souls for merging.
    for (int i = 0; i < 16; i++)
        dice += " 1 1 31";
    Game.Command(dice);
    at.Click("BTNHeZhanBu");
    at.Click("BTNYanTian");
    EXPECT_EQ(Told(), "90639:YH.72");
    at.Click("PICIcon1");
    at.Click("PICIconHeCheng");
    // Changed directly in the client's record to reach a case that would otherwise take many
    // steps. The grid shows 15 because one of the 16 souls has moved to the place for merging.
    At::At(97, 1)->Raw->XingHunExp = 20;
    at.Click("BTNHeCheng");
    EXPECT_EQ(augury.GridCount(), 15) << "one that was fed itself is only lost after a question";
    Game.Press(Key::Escape);
    Game.Wait(0.6f);
    At::At(97, 1)->Raw->XingHunExp = 0;
    At::At(97, 1)->Raw->MatchingLevel++;
    at.Click("BTNHeCheng");
    EXPECT_EQ(augury.GridCount(), 15) << "and so is one of a better colour";
    Agree();
    EXPECT_EQ(augury.GridCount(), 0);
    // The 300 points pay for 80 + 160 = 240, and the 60 left over don't reach another level.
    EXPECT_EQ(At::At(98, 0)->ExcelId, 800242) << "15 × 20 experience: 80 and 160 for two levels";

    at.Click("BTNHeShop");
    at.Click("Mal0/Al");
    Agree();
    EXPECT_EQ(Game.Modules().XingHun->LastShopCode, 1) << "too few points";
    at.Click("Mal3/Al");
    Agree();
    EXPECT_TRUE(At::InBag(495001));
    EXPECT_EQ(Game.Modules().XingHun->Score, 19 - 10);
    Game.Press(Key::Escape);    // the bag, which came with the shop
    EXPECT_TRUE(Game.Ui->StarChart->Open());
    Game.Press(Key::Escape);
    EXPECT_FALSE(Game.Ui->StarChart->Open());
}

TEST(AuguryOnAPhone, ADoubleTapThatClosesTheListOfColoursDrawsNoSoul)
{
    // Builds a game of its own instead of using the fixture, since it needs a phone's screen and
    // touch.
    PlayedGame game({.Level = 49, .Phone = true, .Screen = Engine::Vec2{1600, 720}});
    At at(game, "yildiz");
    ZelkW5AuguryUi& augury = *ZelkW5AuguryUi::Instance;
    augury.Show();
    at.Wait();
    const int64_t money = augury.Money();
    const SelfTests::Hands::Spot firstSky("BTNYanTian");
    game.Play(SelfTests::Hands::Tap("W5RenkListesi"));
    game.Wait(1);
    // Both taps are joined into one gesture without a pause. The first closes the list, and the
    // second then meets the button below, which must not draw a soul.
    game.Play(SelfTests::Hands::Tap(firstSky) + SelfTests::Hands::Tap(firstSky));
    at.Wait();
    EXPECT_FALSE(augury.DropOpen());
    EXPECT_EQ(augury.Money(), money);
}

TEST_F(SoulWindows, FiveKindsOfSoulsMakeASetThatOutlastsTheStay)
{
    const auto& chart = ZelkW5StarChartUi::Instance;
    At at(Game, "yildiz");
    Game.Ui->StarChart->Toggle();
    Game.Wait(3);
    at.Click("GRID1_ICON1", 1);
    at.Click("GRID1_ICON6", 1);
    EXPECT_EQ(Told(), "91855:YH.31") << "the same kind";
    // With the first soul these make five different kinds, which is what the set needs. The
    // refused sixth one stays outside and serves for merging below.
    for (const char* cell : {"GRID1_ICON2", "GRID1_ICON3", "GRID1_ICON4", "GRID1_ICON5"})
        at.Click(cell, 1);
    EXPECT_EQ(chart->XingXiuLv(1), "Set Sv. 1");
    EXPECT_TRUE(chart->ScoreText().ends_with("90"));
    EXPECT_EQ(chart->RowPro(0), "Saldırı: +10");
    at.Click("StarBtn2");
    // The click is turned down and the page stays at 1.
    EXPECT_EQ(chart->Page, 1) << "it opens at level 50";

    // The better colour stays, though it is the one that is carried.
    at.Click("GRID1_ICON6");
    at.Click("GRID1_ICON7");
    Agree();
    EXPECT_FALSE(ZelkCursorItem::Carrying());
    EXPECT_EQ(At::At(95, 2, 1)->ExcelId, 800270);
    // The merged soul has gained the 10 points of the one that was used up.
    EXPECT_EQ(At::At(95, 2, 1)->Raw->XingHunExp, 10);
    at.Click("StarBtn8");
    EXPECT_EQ(Told(), "90641:YH.34");
    at.Click("GRID1_ICON7");
    at.Click("PIC_ICON");
    at.Click("StarBtn8");
    EXPECT_EQ(At::CountIn(95), 0u);

    at.Click("GRID2_ICON2");
    EXPECT_TRUE(ZelkCursorItem::Carrying());
    Game.Press(Key::Escape);
    Game.Wait(0.5f);
    EXPECT_FALSE(ZelkCursorItem::Carrying()) << "it is back in the set";

    Game.Leave();
    Game.Enter();
    Game.Wait(1);
    // Asked after a new start of the session, so the bonus has to come from what the server has
    // kept and not from the window.
    EXPECT_EQ(Game.Modules().XingHun->BattleBonus(), 45);
    EXPECT_EQ(Game.Modules().XingHun->Score, 100);
}

TEST_F(LegacySoulWindows, TheFurnaceUsesOnlyTheSlotsThatItShows)
{
    ZelkJiLianUi& furnace = *Game.Ui->JiLian;
    At at(Game, "uyandir");
    Game.OnServer([](Server::Player& player) {
        // The server announces six slots for hatching, more than the four that this window shows.
        // The fifth relic must be refused, although the number would allow it.
        player.Send(Protocol::Game::HousecarlMessages::PetNum(Protocol::Game::PetNumType::Hatch, 6));
    });
    furnace.Toggle();
    at.Wait();
    for (const int32_t kind : {490002, 490003, 490001, 490001, 495001})
        at.Use(kind);
    EXPECT_EQ(furnace.LastReason, "boş uyandırma yuvası yok");

    // Tries the slot chosen at first, whose time isn't over. The second try succeeds because slot
    // 1 is selected before it.
    at.Click("Uyandır");
    EXPECT_TRUE(furnace.LastReason.starts_with("süre dolmadı"));
    at.Click("Yuva1");
    at.Click("Uyandır");
    // Only slot 1 has changed to awakened; the other three go on. It holds 490003, the second
    // relic put in.
    EXPECT_EQ(furnace.SlotsText, "0:uyanıyor\n1:uyandı\n2:uyanıyor\n3:uyanıyor\n");
    at.Click("Yuva1", 1);
    EXPECT_TRUE(ZelkJiLian::IsAwakened(At::InBag(490003)));
}

TEST_F(LegacySoulWindows, ASoulGoesFromTheAuguryToAPage)
{
    ZelkStarChartUi& chart = *Game.Ui->StarChart;
    At at(Game, "yildiz");
    Game.Command(".yildiz temizle");
    // Three numbers are enough, as a single soul is drawn.
    Game.Command(".yildiz zar 22 2 99");
    chart.Toggle();
    at.Wait();
    at.Click("YildizPenceresi/Kehanet");
    at.Click("Kehanete bak");
    // The soul goes from container 97, where it was drawn, to 95, where the collection is kept.
    // The same kind of click on the chart then sets it into the page.
    at.Click("H97_0_0", 1);
    at.Click("YildizPenceresi/Harita");
    at.Click("H95_0_0", 1);
    EXPECT_TRUE(chart.InfoText().starts_with("Sayfa 1: açılış seviyesi 40 · 1 ruh\nSavaş gücü katkısı: 5")) << chart.InfoText();
}

}
