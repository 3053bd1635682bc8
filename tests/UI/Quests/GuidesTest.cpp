/*
 * Checks the hints that teach a new player: tips sent by the server, the first guides with their
 * balloons, and panels that open at a quest or point at an item. Messages are fed to the client
 * with Say or InjectNet, quests and items come through commands, and a short wait lets the guides
 * react before they are read. Each kind of hint must also end on its own occasion, such as a
 * closed bag, an abandoned quest or a newer lesson.
 */
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Server/Core/Player.h"
#include "Server/Quests/Tasks.h"
#include "UI/Hud/HudParts.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Login/ZelkLoginScreens.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/Services/ZelkW5ServerPanels.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5GuideUser.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;
using Protocol::Game::ArchiveExtensions::Pack;

TEST(ServerGuides, TipsComeAndGoAsTheServerSays)
{
    PlayedGame game;
    const ZelkW5SvGuides& guides = Guides(game);
    game.Client->InjectNet(Net::MoveGuideEvent{0, 2});
    game.Client->InjectNet(Net::MoveGuideEvent{1, 0});
    game.Wait(0.5f);
    EXPECT_EQ(guides.AttackCursorFrame(), 1);
    // The attack tip has run out by itself after these 2.5 seconds, while the move tip stays until
    // the event with 2 takes it away.
    game.Wait(2);
    EXPECT_TRUE(guides.MoveShown() && !guides.AttackShown());
    const Engine::Ui::Box& space = *guides.MoveRect()->Parent();
    // Both rects are brought into the space of the same parent, as their own coordinates could not
    // be compared. The band must begin no higher than the words and may end at most one unit below
    // their top.
    const Engine::Rect words = HudParts::RectIn(*guides.MoveRect(), space),
                       band = HudParts::RectIn(game.See("MoveTipDlg_Bant"), space);
    EXPECT_TRUE(band.Y <= words.Y && band.Top() > words.Top() - 1) << "the band is behind all words";
    game.Client->InjectNet(Net::MoveGuideEvent{2, 0});
    EXPECT_FALSE(guides.MoveShown());

    Say(game, {13865, 6});
    EXPECT_EQ(ZelkW5SvGuides::W5View(guides.FirstTipRect), " | first_tip_key_0,first_tip_line,first_tip_key_1");
    Say(game, {13865, 0xFFFF});
    EXPECT_FALSE(guides.FirstTipShown());
}

TEST(ServerGuides, TheLessonOnStrikingEndsWithItsQuest)
{
    PlayedGame game;
    const ZelkW5SvGuides& guides = Guides(game);
    game.Command(".mtask 20022");
    game.Wait(0.5f);
    ASSERT_TRUE(guides.AttackShown());
    std::string why;
    // The quest is given up without a blow being struck, so the lesson has to follow the quest and
    // not the player's success.
    ASSERT_TRUE(Taken(Quests::ZelkQuests::Instance->Abandon(20022), why)) << why;
    game.Wait(1);
    EXPECT_FALSE(guides.AttackShown());
}

TEST(ServerGuides, TheSentenceNamesTheKeyThatIsOffered)
{
    PlayedGame game;
    const ZelkW5SvGuides& guides = Guides(game);
    Say(game, {.Cmd = 13250, .Data = Pack(440001)});
    EXPECT_FALSE(guides.ItemTipShown()) << "a fang is nothing to use";
    // Every slot is filled with another item, so no key is free. The tip must still offer one, and
    // it names F1.
    for (int32_t i = 0; Skills::ZelkSkillBar::Instance && i < Skills::ZelkSkillBar::Count; i++)
        Skills::ZelkSkillBar::Instance->Assign(i, Skills::ZelkQuickKind::Item, 411000);
    Say(game, {.Cmd = 13250, .Data = Pack(412000)});
    EXPECT_EQ(guides.ItemTipText(), "Eşyayı F1 tuşuna koymak için Onayla'ya bas.");
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(guides.ItemTipShown());

    // Now the item lies on a slot already, which must not keep the tip from appearing.
    Skills::ZelkSkillBar::Instance->Assign(3, Skills::ZelkQuickKind::Item, 412000);
    Say(game, {.Cmd = 13250, .Data = Pack(412000)});
    EXPECT_TRUE(guides.ItemTipShown()) << "whether a key has it already or not";
}

TEST(FirstJourney, IsPointedOutAtALineThatLeadsSomewhere)
{
    constexpr int32_t forge = 20027, wolves = 20030;
    PlayedGame game;
    game.Command(".mtask 20027");
    // Two steps further the quest has no place to walk to, so its line in the tracker cannot serve
    // as an example of a link. Settle lets the client hear of the steps before the goal is asked
    // for.
    game.OnServer([](Server::Player& player) {
        for (int step = 0; step < 2; step++)
            Server::Tasks::Advance(player, forge);
    });
    game.Settle();
    ASSERT_FALSE(Quest(forge)->TryGetGoal()) << "three crystals are fused in a window";
    ZelkW5FirstGuides& guides = *ZelkW5FirstGuides::Instance;
    // Raised before the second quest arrives, so that the tip finds a line with a goal as soon as
    // there is one.
    guides.StartFindPathTip = true;
    game.Command(".mtask 20030");
    game.Wait(0.5f);
    ASSERT_TRUE(guides.PathShown());
    const auto trace = ZelkW5FirstGuides::Tracker()->MyNode().FindBelow<ZelkQuestTrace>(true);
    // The anchor must sit at the height of the wolves' link, within 3 units. Had the guide taken
    // the first line it found, it would point at the forge.
    EXPECT_NEAR(game.Ui->ScreenCenter(guides.LinkAnchor).Y, trace->LinkPoint(wolves).value().Y, 3);
}

TEST(ChatLesson, EndsWhenItsBalloonIsClosed)
{
    PlayedGame game;
    ZelkW5FirstGuides::Instance->StartChatGuide();
    game.Wait(0.5f);
    // A reference and not a copy, so the check after the click sees whatever Current holds by
    // then.
    const auto& balloon = ZelkW5GuideBalloon::Current;
    ASSERT_TRUE(balloon && balloon->IsShown());
    game.Click(*Box::Of(*balloon->BoxRect()->MyNode().FindChild("Kapat")));
    game.Wait(1);
    EXPECT_FALSE(balloon->IsShown());
    EXPECT_EQ(ZelkW5FirstGuides::Instance->ChatStep, 0);
}

TEST(ChatLesson, MakesRoomForANewerOne)
{
    PlayedGame game;
    ZelkW5FirstGuides::Instance->StartChatGuide();
    game.Wait(0.5f);
    Say(game, {13865, 8});
    game.Wait(0.5f);
    // Asked by its user and not through Current, as both lessons show balloons and only the newer
    // one may remain.
    EXPECT_TRUE(ZelkW5GuideUser{ZelkW5SvGuides::TipZtl}.Shown());
    EXPECT_EQ(ZelkW5FirstGuides::Instance->ChatStep, 0);
}

TEST(Balloons, AreNotSeenOverTheLoadingPicture)
{
    PlayedGame game;
    const auto balloon = ZelkW5GuideBalloon::ShowAt(game.Ui->canvas, {0, 0, 10, 10}, {.text = "?"});
    game.Wait(0.3f);
    EXPECT_TRUE(balloon->IsSeen());
    game.Command(".goto 1");
    game.Until("the picture", [] { return ZelkLoginScreens::Loading(); });
    game.Wait(0.3f);
    // Asserted again after the wait: had the picture gone in the meantime, the check below would
    // say nothing. A balloon that no longer exists passes as well.
    ASSERT_TRUE(ZelkLoginScreens::Loading());
    EXPECT_FALSE(balloon && balloon->IsSeen());
}

TEST(ServerPanels, TheLogOpensAtTheQuestThatIsNamed)
{
    PlayedGame game;
    game.Command(".mtask 3001");
    // The second quest makes sure that 3001 is selected because it was named, and not because it
    // came last.
    game.Command(".mtask 3002");
    Say(game, {.Cmd = 13523, .Para1 = 131, .Data = Pack(3001)});
    EXPECT_TRUE(game.Ui->Quests->Open());
    EXPECT_EQ(game.Ui->Quests->Selected, 3001);
}

TEST(ServerPanels, ABagGuidePointsAtItsItemUntilTheBagCloses)
{
    constexpr ZelkW5GuideUser guide{ZelkW5ServerPanels::DataSkillBook};
    PlayedGame game;
    game.Command(".item 440001 1");
    Items::ZelkInventory::Instance->StartSkillBookGuide(440001);
    game.Wait(0.5f);
    EXPECT_TRUE(guide.Shown()) << ZelkW5Windows::Instance->Find<ZelkW5ServerPanels>()->LastGuide;
    // Starting the guide has opened the bag, so this toggle closes it, and the guide's step must
    // fall back to 0 with it.
    game.Ui->Items->ToggleBag();
    game.Wait(0.1f);
    EXPECT_FALSE(guide.Shown());
    EXPECT_EQ(Items::ZelkInventory::Instance->SkillBookGuideStep, 0);
}

}
