/*
 * Checks how entries that name a neighbour before or after them are put in order, and which
 * messages come when that fails. Order runs InOrder and joins the names, so that an expected order
 * is one short word.
 */
#include "Engine/Core/InOrder.h"

#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

namespace {

// InOrder gives back places in `turns`, not entries. With `isChain` the neighbours must settle the
// order completely; without it, names decide what is left open.
std::string Order(const std::vector<Ordered>& turns, bool isChain)
{
    std::string names;
    for (const size_t next : InOrder(turns, isChain))
        names += turns[next].Name;
    return names;
}

}

TEST(InOrder, IsWhatTheTurnsSayOfEachOther)
{
    EXPECT_EQ(Order({{"c", {.After = "z"}}, {"z", {}}, {"a", {.After = "c"}}, {"b", {.After = "z", .Before = "c"}}}, true),
              "zbca");
    // "a" would be first by name but has to wait for "z", so "b", "c" and "z" go before it.
    EXPECT_EQ(Order({{"c", {}}, {"a", {.After = "z"}}, {"z", {}}, {"b", {}}}, false), "bcza") << "what is open goes by name";
}

// Two entries free at the same moment are an error in a chain, and the message names them by name,
// not by place: "b" or "c", although "c" is listed first. A circle leaves nobody free to start.
TEST(InOrder, RefusesWhatSaysNoOrder)
{
    const struct {
        std::vector<Ordered> Turns;
        std::string Error;
    } cases[] = {
        {{{"a", {.After = "renamed"}}}, R"(MissingKey: "a" stands beside "renamed", which isn't there)"},
        {{{"a", {}}, {"b", {.Before = "renamed"}}}, R"(MissingKey: "b" stands beside "renamed", which isn't there)"},
        {{{"a", {}}, {"b", {}}}, R"(InvalidState: "a" or "b": nobody says who is first)"},
        {{{"a", {}}, {"c", {.After = "a"}}, {"b", {.After = "a"}}}, R"(InvalidState: "b" or "c": nobody says who is first)"},
        {{{"a", {.After = "b"}}, {"b", {.After = "a"}}}, R"(InvalidState: "a" waits for itself)"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TestData::ErrorOf([&] { Order(c.Turns, true); }), c.Error);
}
