/*
 * Lets two characters take turns on one client and checks that nothing of the one who left is seen
 * or kept when the other enters. The first visit of the second character, before any window has
 * been opened, gives the picture that later visits are held against. After that the first
 * character opens everything and joins a guild, so that there is something to leave behind.
 * Windows and memory are compared with an early round instead of the start.
 */
#include "Base/Text.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Server/Core/GameServer.h"
#include "TestData/HeapInUse.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/Whole/WholeGame.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;

namespace {

// A multiset, so that a second window of the same name shows up as a difference.
std::multiset<std::string> Windows()
{
    std::multiset<std::string> names;
    for (const auto& window : Engine::FindAll<UI::ZelkW5Window>(true))
        names.insert(window->MyNode().Name);
    return names;
}

/// The uppermost boxes below the canvas that show a button: windows, and the pieces of the HUD.
std::set<std::string> OnScreen(const PlayedGame& game)
{
    std::set<std::string> paths;
    for (const auto& button : game.Ui->canvas->MyNode().All<Engine::Ui::Button>()) {
        std::vector<std::string> names;
        // Starts at the button's parent and puts each name in front, so the path reads from the
        // canvas down. A button below A/B/C/D gives "A/B/C", and all buttons of one window fall
        // together.
        for (auto node = button->MyNode().Parent(); node != &game.Ui->canvas->MyNode(); node = node->Parent())
            names.insert(names.begin(), node->Name);
        names.resize(std::min<size_t>(names.size(), 3));
        paths.insert(Base::Join(names, "/"));
    }
    return paths;
}

std::vector<std::string> LabelsThatName(std::string_view who)
{
    std::vector<std::string> paths;
    for (const auto& label : Engine::FindAll<Engine::Ui::Label>())
        if (label->ShownText().find(who) != std::string::npos)
            paths.push_back(label->MyNode().Parent()->Name + "/" + label->MyNode().Name + ": " + label->ShownText());
    return paths;
}

}

TEST(ComingAndGoing, TwentyTimesLeaveNothingOfTheFormerCharacter)
{
    constexpr size_t slack = 1 << 20;
    // Nobody enters yet, so that the second character can be added first. Zeybek is then entered
    // as 0 and Umay as 1.
    PlayedGame game({.Name = "Zeybek", .Level = 49, .Enters = false});
    game.Server().AddCharacter("Zeybek", "Umay", Protocol::Game::Profession(2), 5);
    game.Enter(1);
    const std::set<std::string> atFirst = OnScreen(game);
    game.Leave();
    game.Enter(0);
    WholeGame::OpenEverything(game);
    game.Command(".kusatma lonca Bozkir");

    std::multiset<std::string> windows;
    size_t heap = 0;
    for (int32_t round = 1; round <= 10; round++) {
        SCOPED_TRACE(round);
        game.Leave();
        game.Enter(1);
        // Only what is there in addition counts as a fault; a piece that is missing now isn't
        // reported.
        for (const std::string& path : OnScreen(game))
            EXPECT_TRUE(atFirst.contains(path)) << path << " is still open: " << game.Read(path);
        ASSERT_EQ(LabelsThatName("Zeybek"), std::vector<std::string>());
        EXPECT_FALSE(game.Modules().Guild->InGuild());
        EXPECT_EQ(Items::ZelkInventory::Instance->CountInBag(412000), 0);
        game.Leave();
        game.Enter(0);
        EXPECT_EQ(LabelsThatName("Umay"), std::vector<std::string>());
        EXPECT_TRUE(game.Modules().Guild->InGuild());
        // What is built once and then kept has had two rounds to appear. The eight rounds that
        // follow may add no window and must stay under 1 MiB together, so a loss of 128 KiB a
        // round is enough to fail.
        if (round == 2) {
            windows = Windows();
            heap = TestData::HeapInUse();
        }
    }
    EXPECT_EQ(Windows(), windows);
    EXPECT_LT(TestData::HeapInUse(), heap + slack);
}
