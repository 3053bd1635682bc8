/*
 * Runs NumberMap and std::map through the same 5,000 random steps and compares them after each
 * one. The seed is fixed, so a failure comes back in the same turn.
 */
#include "Base/NumberMap.h"

#include "Base/Random.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

using namespace Zelk::Base;

/// Numbers that share their low digits, as ids of one server do, come and go.
TEST(NumberMap, FindsWhatAnyOtherMapWould)
{
    NumberMap<std::string> map;
    std::map<uint32_t, std::string> same;
    Random random(7);
    for (int turn = 0; turn < 5000; turn++) {
        // The shift leaves the low 16 bits zero, so a table that places entries by those bits
        // alone would crowd them together. With 300 possible numbers, the same ones return often.
        const uint32_t number = uint32_t(random.Range(0, 300)) << 16;
        if (random.Range(0, 3) == 0) {
            EXPECT_EQ(map.Remove(number), same.erase(number) > 0);
        } else {
            map[number] += "x";
            same[number] += "x";
        }
        // Both sides must also agree on how many entries went.
        if (turn % 1000 == 999) {
            EXPECT_EQ(map.RemoveIf([](const auto& entry) { return entry.second.size() > 5; }),
                      std::erase_if(same, [](const auto& entry) { return entry.second.size() > 5; }));
        }
        ASSERT_EQ(map.Count(), same.size());
        const auto wanted = same.find(number);
        const std::string* const found = map.Find(number);
        ASSERT_EQ(found != nullptr, wanted != same.end()) << number << " in turn " << turn;
        if (found) {
            ASSERT_EQ(*found, wanted->second);
        }
    }
    for (const auto& [number, value] : map)
        EXPECT_EQ(value, same.at(number));
    map.Clear();
    EXPECT_FALSE(map.Has(0));
}
