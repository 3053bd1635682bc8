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
    EXPECT_EQ((EnumName<Loose, 0, 3>(Bag)), "Bag");
}
