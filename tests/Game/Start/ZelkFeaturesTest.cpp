/*
 * Checks that a feature is on by its switch or by "1" or "TRUE" in its variable, and not by other
 * values.
 */
#include "Game/Start/ZelkFeatures.h"

#include "Base/Program.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace Zelk;

TEST(ZelkFeatures, ASwitchOrAVariableTurnsThemOn)
{
    for (const auto& [value, on] :
         std::map<const char*, bool>{{"TRUE", true}, {"1", true}, {"yes", false}, {"0", false}, {"", false}}) {
        setenv("ZELK_FEATURE_TEST", value, 1);
        EXPECT_EQ(Game::ZelkFeatures::Read("-zelkFeature", "ZELK_FEATURE_TEST"), on) << value;
    }
    // Removed first, so that the switch alone has to turn the feature on.
    unsetenv("ZELK_FEATURE_TEST");
    Base::Program::SetArguments({"-zelkFeature"});
    EXPECT_TRUE(Game::ZelkFeatures::Read("-zelkFeature", "ZELK_FEATURE_TEST"));
    Base::Program::SetArguments({});
}
