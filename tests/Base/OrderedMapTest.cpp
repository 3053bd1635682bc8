/*
 * Checks that OrderedMap walks its keys in the order they came, through changes, removals, copies
 * and moves.
 */
#include "Base/OrderedMap.h"

#include <gtest/gtest.h>

#include <string>

using namespace Zelk::Base;

namespace {

// Flattens the map into one text, so a single comparison covers keys, values and order.
std::string Walk(const OrderedMap<std::string, int>& map)
{
    std::string walked;
    for (const auto& [key, value] : map)
        walked += key + std::to_string(value) + ' ';
    return walked;
}

}

TEST(OrderedMap, KeepsTheOrderInWhichKeysCame)
{
    OrderedMap<std::string, int> map = {{"z", 1}, {"a", 2}};
    map["m"] = 3;
    // Set changes the value of a known key but not its place; Add leaves both alone and returns
    // false.
    map.Set("z", 4);
    EXPECT_FALSE(map.Add("a", 9));
    EXPECT_EQ(Walk(map), "z4 a2 m3 ");

    // The reference must stay valid while another key is removed and added again, as the write
    // through it below proves.
    int& kept = *map.Find("m");
    EXPECT_TRUE(map.Remove(std::string_view("z")));
    EXPECT_FALSE(map.Remove("z"));
    map["z"] = 5;
    kept = 6;
    EXPECT_EQ(Walk(map), "a2 m6 z5 ") << "who comes back stands last";
    EXPECT_EQ(map.At("a"), 2);
    EXPECT_THROW(map.At("b"), MissingKey);
    EXPECT_EQ(map.Find("b"), nullptr);
}

TEST(OrderedMap, CopiesStandAlone)
{
    OrderedMap<std::string, int> first = {{"b", 1}, {"a", 2}};
    OrderedMap<std::string, int> copy = first;
    copy["b"] = 7;
    copy.Remove("a");
    EXPECT_EQ(Walk(first), "b1 a2 ");

    const OrderedMap<std::string, int> moved = std::move(first);
    EXPECT_EQ(*moved.Find("a"), 2);
    EXPECT_EQ(Walk(moved), "b1 a2 ");
    // A map that was moved from must still accept a new value.
    first = copy;
    EXPECT_EQ(Walk(first), "b7 ");
}
