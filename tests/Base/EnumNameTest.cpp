/*
 * Checks that enum values turn into names and back, with a number standing for a value without a
 * name.
 */
#include "Base/EnumName.h"

#include <gtest/gtest.h>

namespace {
enum class Tea : uint8_t { Black = 1, Green = 5 };
enum Loose { Leaf, Bag = 3 };
}

TEST(EnumName, ValuesWithoutANameAreNumbers)
{
    using Zelk::Base::EnumName;
    EXPECT_EQ(EnumName(Tea::Black), "Black");
    EXPECT_EQ(EnumName(Tea::Green), "Green");
    EXPECT_EQ(EnumName(Tea(2)), "2");
    EXPECT_EQ(EnumName(Tea(200)), "200");
    // Loose has no fixed underlying type, so the range to search is given.
    EXPECT_EQ((EnumName<Loose, 0, 3>(Bag)), "Bag");
}

TEST(EnumName, NamesAndNumbersGiveValues)
{
    using Zelk::Base::EnumValue;
    EXPECT_EQ(EnumValue<Tea>("Green"), Tea::Green);
    EXPECT_EQ(EnumValue<Tea>("7"), Tea(7));
    // Case counts, no prefix is taken, and 300 does not fit uint8_t.
    for (const char* wrong : {"", "green", "300", "Tea::Green"})
        EXPECT_FALSE(EnumValue<Tea>(wrong)) << wrong;
    EXPECT_EQ(Zelk::Base::EnumNames<Tea>(), "Black, Green");
}
