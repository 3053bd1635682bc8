/*
 * Checks how much larger the interface is drawn, by command-line switch and by the size of the
 * screen in inches. Arguments, screen size and the forced mode outlive a test, so the first test
 * puts them back at its end.
 */
#include "Game/Start/ZelkMobileMode.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Screen.h"

#include <gtest/gtest.h>

using namespace Zelk;
namespace MobileMode = Game::ZelkMobileMode;

TEST(ZelkMobileMode, TheSwitchSetsTheFactorWithinReason)
{
    Engine::Screen::PutSize(1920, 1080);
    // The factor is kept between 1 and 3, and the one for the login stops at 1.6: 4 becomes 3 and
    // 1.6.
    const struct {
        std::vector<std::string> arguments;
        float factor, login;
    } cases[] = {{{"-zelkMobileMul", "1.25"}, 1.25f, 1.25f},
                 {{"-zelkMobileMul", "4"}, 3, 1.6f},
                 {{"-zelkMobileMul", "0.5"}, 1, 1},
                 {{"-zelkMobile"}, 1.7f, 1.6f},
                 {{"-zelkMobileMul"}, 1, 1}};    // a desktop that tells no density is a monitor
    for (const auto& c : cases) {
        Engine::Application::SetArguments(c.arguments);
        MobileMode::ForTests({}, 0);
        EXPECT_EQ(MobileMode::UiMul(), c.factor);
        EXPECT_EQ(MobileMode::LoginMul(), c.login);
    }
    // The last case gave the switch without a number: the mode is on although its factor is 1.
    EXPECT_TRUE(MobileMode::On());
    MobileMode::ForTests(false, 2);
    EXPECT_EQ(MobileMode::UiMul(), 1);
    EXPECT_EQ(MobileMode::LoginMul(), 1);
    MobileMode::ForTests({}, 0);
    Engine::Application::SetArguments({});
    Engine::Screen::PutSize(1280, 720);
}

TEST(ZelkMobileMode, SmallScreensGetALargerInterface)
{
    // The factor is 5 over the side in inches: 1440 / 400 = 3.6 gives 1.39, while 1080 / 420 =
    // 2.57 would give 1.94 and stops at 1.9. Without a density, or with a side of 0.99 inch, it is
    // 1.7.
    const struct {
        int side;
        float dpi, factor;
    } cases[] = {{1080, 420, 1.9f}, {1600, 320, 1}, {1440, 400, 5 / 3.6f}, {1080, 0, 1.7f}, {99, 100, 1.7f}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(MobileMode::FactorFor(c.side, c.dpi), c.factor) << c.side << " " << c.dpi;
}
