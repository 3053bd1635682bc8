#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkills.h"
#include "SelfTests/Hands.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Server/Items/Bag.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;
namespace Hands = SelfTests::Hands;

namespace {

void Walk(int32_t quest)
{
    std::string message;
    ASSERT_TRUE(Quest(quest)) << quest;
    ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(quest).get(), message)) << message;
}

/// On foot, by the quest's own goal.
void Report(PlayedGame& game, int32_t quest)
{
    Walk(quest);
    AwaitPage(game);
    HearOut(game);
    EXPECT_TRUE(Quest(quest)->Complete) << Quest(quest)->ToString();
}

void Kill(PlayedGame& game, uint32_t kind)
{
    game.OnServer([kind](Server::Player& player) {
        auto* const monster = player.World.Nearest<Server::Monster>(
            player, [kind](const auto& each) { return each.What.ExcelId == kind && !each.Dead; });
        ASSERT_TRUE(monster);
        player.Hit(*monster, monster->Hp);
    });
    game.Settle();
    game.Wait(0.1f);
}

/// On the tracker's first quest.
void TapLink(PlayedGame& game, size_t link = 0)
{
    const Label& text = *Tracker(game).Text;
    ASSERT_GT(text.Layout().Links.size(), link) << text.ShownText();
    const Engine::Vec2 letter = text.BoxOf(text.Layout().Links[link].First).Center();
    game.Play(Hands::Tap(text.Box().ToScreen(letter, text.Box().CanvasCamera())));
}

}

TEST(Story, TheFirstTalkIsFollowedByABalloonAtTheNextGoal)
{
    PlayedGame game({.Level = 1});
    game.Until("the guides", [] { return bool(ZelkW5FirstGuides::Instance); });
    const ZelkW5FirstGuides& guides = *ZelkW5FirstGuides::Instance;
    EXPECT_FALSE(guides.PathShown());
    Report(game, 20020);
    EXPECT_TRUE(guides.PathShown());
    ASSERT_TRUE(guides.LinkAnchor);
    game.Click(*guides.LinkAnchor);
    game.Wait(0.2f);
    EXPECT_FALSE(guides.PathShown());
}

TEST(Story, LeadsABeginnerFromTheVillageToTheTown)
{
    PlayedGame game({.Level = 1});
    const auto bag = Items::ZelkInventory::Instance;
    const auto reachStep = [&](int32_t quest, int32_t step) {
        game.Until("the next step", [&] { return Quest(quest)->CurrentStep() == step; }, 120);
    };
    Report(game, 20020);
    EXPECT_EQ(bag->CountInBag(412000), 5);
    Report(game, 20021);
    Kill(game, 12047);
    EXPECT_EQ(Quest(20022)->Value, 1);
    Report(game, 20022);

    game.Command(".item 440001 2");
    game.Wait(1);
    EXPECT_EQ(Quest(20030)->CurrentStepText(), "[Bozkır Kurdu] dişi topla: 2/3 (192, 120)");
    game.Command(".item 440001 2");
    reachStep(20030, 1);
    Report(game, 20030);
    EXPECT_EQ(bag->CountInBag(440001), 1);

    std::string why;
    ASSERT_TRUE(Taken(bag->Equip(bag->FirstInBag(280001)), why)) << why;
    reachStep(20031, 1);
    ASSERT_TRUE(Taken(Skills::ZelkSkills::Instance->Learn(0), why)) << why;
    reachStep(20031, 2);
    game.Command(".item 411000 2");
    reachStep(20031, 3);
    Report(game, 20031);

    Kill(game, 12003);
    Kill(game, 12003);
    EXPECT_FALSE(ZelkW5MovieScreenUi::Instance->Shown) << "the others still strike";
    Report(game, 20032);
    EXPECT_TRUE(ZelkW5MovieScreenUi::Instance->Shown);
    game.Until("the bars are gone", [] { return !ZelkW5MovieScreenUi::Instance->Shown; });
    Walk(20033);
    reachStep(20033, 1);
}

TEST(Story, ItsFirstQuestsArePlayedByFingersAlone)
{
    const struct {
        Engine::Vec2 Screen;
        std::vector<std::string> Notch;
    } phones[] = {{{1600, 720}, {}}, {{1280, 576}, {"-zelkGuvenliAlan", "66,0,0,30"}}};
    for (const auto& [screen, notch] : phones) {
        SCOPED_TRACE(screen.X);
        PlayedGame game({.Level = 1, .Phone = true, .Arguments = notch, .Screen = screen});
        const auto report = [&](int32_t quest, size_t link = 0) {
            game.Until("the tracker's quest", [&] { return bool(Quest(quest)); });
            TapLink(game, link);
            AwaitPage(game);
            for (int page = 0; page < 8 && game.Ui->Dialog->IsOpen(); page++) {
                game.Play(Hands::Tap("Secenek0"));
                game.Settle();
                game.Wait(0.1f);
            }
            game.Wait(0.6f);
            game.Settle();
            EXPECT_TRUE(Quest(quest)->Complete) << Quest(quest)->ToString();
        };
        report(20020);
        report(20021);
        ASSERT_FALSE(HudPlaces::Instance->MobileMenuOpen()) << "the guide has opened it once, before the talk";
        for (const char* button : {"MenuDugmesi", "Menu_BN_FUNC_2", "W5Canta/Kapat"}) {
            game.Play(Hands::Tap(button));
            game.Wait(1);
        }
        TapLink(game);    // to the students
        game.Wait(20);
        for (int blow = 0; blow < 60 && Quest(20022)->Value == 0; blow++) {
            game.Play(Hands::Tap("Saldiri"));
            game.Wait(1);
        }
        EXPECT_EQ(Quest(20022)->Value, 1);
        report(20022);
    }
}

}
