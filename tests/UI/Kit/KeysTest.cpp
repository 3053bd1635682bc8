/*
 * Checks the rules behind the keyboard with plain values: which way and how far a key walks, which
 * action a key sets off, and which item on the ground is picked up. The rules are static functions
 * that get the ground, the pressed key or the allies as callbacks, so no client is needed.
 */
#include "Engine/Core/Time.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "UI/W5Kit/Stage.h"
#include "UI/ZelkKeyControls.h"
#include "UI/ZelkShortcutKeys.h"
#include "UI/ZelkStanceKeys.h"

namespace Zelk::UI {

// Yaw turns the keys clockwise: forward (0, 1) at 90 degrees becomes (1, 0). Diagonals are brought
// to length 1, and no key at all stays zero.
TEST(ZelkKeyControls, WalksAsTheCameraSeesIt)
{
    const struct {
        float X, Z, Yaw;
        Vec2 Way;
    } cases[] = {
        {0, 1, 0, {0, 1}}, {0, 1, 90, {1, 0}}, {1, 0, 90, {0, -1}}, {1, 1, 0, {0.70711f, 0.70711f}}, {0, 0, 30, {0, 0}},
    };
    for (const auto& c : cases) {
        const Vec2 way = ZelkKeyControls::KeyDirection(c.X, c.Z, c.Yaw);
        EXPECT_NEAR(way.X, c.Way.X, 1e-4f) << c.X << " " << c.Z << " " << c.Yaw;
        EXPECT_NEAR(way.Y, c.Way.Y, 1e-4f) << c.X << " " << c.Z << " " << c.Yaw;
    }
}

TEST(ZelkKeyControls, GoesAsFarAsTheGroundAllows)
{
    const struct {
        const char* What;
        float From, WallFrom, WallTo, Most;
        std::optional<float> Target;
    } cases[] = {
        {"free", 0.2f, 99, 99, 4, 3.7f},          {"a wall ahead", 0.2f, 2.1f, 2.3f, 4, 1.7f},
        {"a wall at once", 0.2f, 0.5f, 1, 4, {}}, {"not out of this place", 0.1f, 1, 9, 4, {}},
        {"far", 0.2f, 99, 99, 40, 16.2f},         {"too slow", 0.9f, 99, 99, 0.5f, {}},
    };
    for (const auto& c : cases) {
        const auto target = ZelkKeyControls::TryGetMovePos([&](float x, float) { return x < c.WallFrom || x > c.WallTo; },
                                                           {c.From, 5}, {1, 0}, c.Most);
        EXPECT_EQ(target.has_value(), c.Target.has_value()) << c.What;
        if (target && c.Target)
            EXPECT_NEAR(target->X, *c.Target, 1e-4f) << c.What;
    }
}

TEST(ZelkStanceKeys, OnlyTheFirstOfTwoOnOneKeyActs)
{
    using Action = ZelkStanceKeys::KeyAction;
    constexpr int32_t vkX = 0x58, vkC = 0x43;
    // Only X is ever held. The cases move it between the bindings, and values of 0 or -1 must
    // match no key.
    const auto down = [](Engine::Key key) { return key == Engine::Key::X; };
    EXPECT_EQ(ZelkStanceKeys::RouteKeys(down, 0, false, vkX, vkX, vkC), Action::TradeCursor);
    EXPECT_EQ(ZelkStanceKeys::RouteKeys(down, 0, false, vkC, vkC, vkX), Action::Run);
    EXPECT_EQ(ZelkStanceKeys::RouteKeys(down, 0, true, vkX, vkX, vkX), Action::None);
    EXPECT_EQ(ZelkStanceKeys::RouteKeys(down, Settings::ZelkKeyBindings::FlagShift, false, vkX, vkX, vkX), Action::None);
    EXPECT_EQ(ZelkStanceKeys::RouteKeys(down, 0, false, 0, -1, 0), Action::None);
}

TEST(ZelkShortcutKeys, PicksUpTheNearestThatIsAllowed)
{
    // Must exist before the nodes that are created below.
    const TestData::CleanWorld clean;
    constexpr uint32_t me = 7, mate = 8, stranger = 9;
    const auto put = [](float x, uint32_t owner, float protectedFor) {
        const auto item = Engine::Node::Create("Item")->Add<Items::ZelkGroundItem>();
        item->MyNode().SetPosition({x, 0, 0});
        item->ownerGlobalId = owner;
        item->protectUntil = Engine::Time::Now() + protectedFor;
        return item;
    };
    std::map<uint32_t, ZelkShortcutKeys::GroundItem> items{
        {1, put(1, stranger, 5)}, {2, put(4, mate, 5)}, {3, put(6, me, 5)}, {4, put(33, Items::ZelkGroundItem::Nobody, 0)}};
    const auto nearest = [&](int32_t& found) {
        return ZelkShortcutKeys::Nearest(items, {}, me, [](uint32_t gid) { return gid == mate; }, found);
    };
    int32_t found = 0;
    // The stranger's item is nearer but still protected, so the ally's at 4 wins over the own one
    // at 6. Once the protection has run out, the nearest is free to take.
    EXPECT_EQ(nearest(found), items[2]);
    items[1]->protectUntil = 0;
    EXPECT_EQ(nearest(found), items[1]);
    // One item is protected again and the other lies 33 away, so nothing may be returned. The 2
    // can only come from this call, as found is reset first.
    items = {{1, put(1, stranger, 5)}, {4, items[4]}};
    found = 0;
    EXPECT_FALSE(nearest(found));
    EXPECT_EQ(found, 2);
}

}
