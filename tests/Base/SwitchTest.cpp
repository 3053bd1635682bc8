/*
 * Checks command line switches against the arguments that Program::SetArguments set last. The two
 * switches below exist before a test runs, which is how the static UnknownAmong and NearestTo know
 * them.
 */
#include "Base/Program.h"
#include "Base/Switch.h"

#include <gtest/gtest.h>

using Zelk::Base::Switch;
namespace Program = Zelk::Base::Program;
using Texts = std::vector<std::string>;

static const Switch slow("-denemeYavas", "everything takes its time");
static const Switch gate("-denemeKapi", "the number of a gate", "NUMBER");

TEST(Switch, IsReadAfreshEachTime)
{
    Program::SetArguments({"-denemeYavas", "-denemeKapi", "7"});
    EXPECT_TRUE(slow.IsGiven());
    EXPECT_EQ(gate.Value("1"), "7");
    Program::SetArguments({"-denemeKapi"});
    EXPECT_FALSE(slow.IsGiven());
    // The switch is given but no value follows, so the caller's default is returned.
    EXPECT_EQ(gate.Value("1"), "1");
    // The arguments belong to the whole process, so they are cleared for the tests that follow.
    Program::SetArguments({});
}

TEST(Switch, AMisspeltOneIsNoticed)
{
    // Letter case counts. Words without a dash, negative numbers and a lone dash are not taken for
    // switches.
    const struct {
        Texts Arguments, Unknown;
    } cases[] = {
        {{"-denemeYavas", "-denemeKapi", "7"}, {}},
        {{"-denemeyavas"}, {"-denemeyavas"}},
        {{"-denemeKapi", "-denemeYavs"}, {}},    // a value, whatever it looks like
        {{"-denemeYavas", "-denemeYavs"}, {"-denemeYavs"}},
        {{"zelk", "-5", "-.5", "-", "--help"}, {"--help"}},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Switch::UnknownAmong(each.Arguments), each.Unknown) << testing::PrintToString(each.Arguments);
}

TEST(Switch, TheOneThatWasMeantIsFound)
{
    const std::pair<const char*, const char*> cases[] = {
        {"-denemeYavs", "-denemeYavas"}, {"-denemeKpai", "-denemeKapi"}, {"-denemeYavas2", "-denemeYavas"}, {"-baskaBirSey", ""}};
    for (const auto& [given, meant] : cases)
        EXPECT_EQ(Switch::NearestTo(given), meant) << given;
}
