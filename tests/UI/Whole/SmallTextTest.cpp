#include "Engine/Core/Math.h"
#include "SelfTests/Preview/ZelkW5Olcu720.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;

/// On the screen that ./play opens.
TEST(SmallText, EveryWindowCanBeReadOnASmallScreen)
{
    PlayedGame game({.Screen = Engine::Vec2{1280, 720}});
    game.Wait(2);
    std::set<std::string> small;
    WholeGame::ForAllThatOpens(game, [&](const auto&) {
        for (const std::string& row : SelfTests::ZelkW5Olcu720::Look("", "")) {
            const bool isSmall = row.find("kucuk\t") != std::string::npos,
                       isPicture = row.find("W5Rehber\t") != std::string::npos,    // the guide's demos show the game in small
                isHud = row.find("W5HUD\t") != std::string::npos,                  // it is as large as its width allows
                isMark = row.find("/Nokta/") != std::string::npos;    // a digit on a tab of a window that had to shrink
            const bool isName = row.find("/Simgeler/Ad") != std::string::npos;    // a long one shrinks rather than being cut
            if (isSmall && !isName && !isPicture && !isHud && !isMark)
                small.insert(row);
        }
    });
    for (const std::string& row : small)
        ADD_FAILURE() << row;
}
