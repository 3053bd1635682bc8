/*
 * Tests how boxes get their rectangle from anchors, pivot, position and size, and how they keep it
 * up to date. The tests share a parent box without a parent of its own, covering x 10 to 410 and y
 * 20 to 320, and the expected numbers follow from that. They read the results straight after each
 * change, with no frame run in between. Later tests cover changes of parent, copies, and screen
 * points under rotation and scale.
 */
#include "Engine/Ui/Box.h"

#include "Engine/Ui/Image.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

struct Boxes : testing::Test {
    TestData::CleanWorld World;
    Ref<Box> Parent = Box::Create("Parent", {}, {{}, {}, {0, 0}, {10, 20}, {400, 300}});
};

// Corner 0 is the lower left and corner 2 the one opposite, so the result describes only boxes
// that aren't turned.
Rect InWorld(const Ref<Box>& box)
{
    const auto corners = box->WorldCorners();
    return {corners[0].X, corners[0].Y, corners[2].X - corners[0].X, corners[2].Y - corners[0].Y};
}

}

TEST_F(Boxes, LieWhereAnchorsPivotAndOffsetsSay)
{
    // In the first case the anchor is the parent's upper left corner at 10, 320. Moved by 10, -20,
    // the pivot lands on 20, 300; as it is the box's own upper left and the box is 30 high, the
    // lower left is 20, 270. Where the anchors lie apart, the size is added to the distance
    // between them: 400 - 20 = 380.
    const struct {
        Placement place;
        Rect lies;
    } cases[] = {
        {{{0, 1}, {0, 1}, {0, 1}, {10, -20}, {100, 30}}, {20, 270, 100, 30}},        // from the upper left corner
        {{{1, 0}, {1, 0}, {1, 0}, {-10, 20}, {100, 30}}, {300, 40, 100, 30}},        // from the lower right one
        {{{0, 0}, {1, 1}, {0.5f, 0.5f}, {0, 0}, {-20, -10}}, {20, 25, 380, 290}},    // stretched, less its insets
        {{{0, 1}, {1, 1}, {0.5f, 1}, {0, -3}, {-6, 38}}, {13, 279, 394, 38}},        // a strip at the top
        {{{0.25f, 0}, {0.75f, 0}, {0, 0}, {0, 0}, {0, 10}}, {110, 20, 200, 10}},
    };
    const Ref<Box> box = Box::Create("Box", Parent);
    for (const auto& c : cases) {
        box->SetPlace(c.place);
        EXPECT_EQ(InWorld(box), c.lies);
        EXPECT_EQ(box->Size(), c.lies.Size());
    }
    // The insets go left, top, right, bottom. Those at the top and right become negative offsets,
    // and the width is 400 - 4 - 6 = 390.
    box->Stretch(4, 5, 6, 7);
    EXPECT_EQ(box->OffsetMin(), (Vec2{4, 7}));
    EXPECT_EQ(box->OffsetMax(), (Vec2{-6, -5}));
    EXPECT_EQ(InWorld(box), (Rect{14, 27, 390, 288}));
}

TEST_F(Boxes, FollowTheirParentAtOnceAndTellOfIt)
{
    const Ref<Box> inner = Box::Create("Inner", Parent), deep = Box::Create("Deep", inner);
    inner->Stretch();
    deep->SetAnchors({0, 0}, {0.5f, 1});
    deep->SetOffsets({}, {});
    int told = 0;
    const Zelk::Base::Subscription resized = deep->Resized.Subscribe([&] { told++; });
    Parent->SetSize({200, 100});
    EXPECT_EQ(deep->Size(), (Vec2{100, 100}));
    Parent->SetPosition({0, 0});
    EXPECT_EQ(InWorld(deep), (Rect{0, 0, 100, 100}));
    // Resizing the parent told once; moving it afterwards changed no size and so told nothing.
    EXPECT_EQ(told, 1);
    inner->SetWidth(150);
    // The stretched box would be 200 wide, so a width of 150 is stored as -50.
    EXPECT_EQ(inner->SizeDelta(), (Vec2{-50, 0})) << "the anchors stay";
}

TEST_F(Boxes, KeepTheirPlaceInsideOrOnTheScreenWhenTheyMove)
{
    const Ref<Box> other = Box::Create("Other", {}, {{}, {}, {0, 0}, {500, 500}, {100, 100}});
    const Ref<Box> box = Box::Create("Box", Parent, {{1, 1}, {1, 1}, {1, 1}, {-5, -5}, {20, 10}});
    const Rect before = InWorld(box);
    // With true the rectangle on the screen is kept, which alters the position relative to the
    // anchors.
    box->MyNode().SetParent(&other->MyNode(), true);
    EXPECT_EQ(InWorld(box), before);
    box->MyNode().SetParent(&Parent->MyNode());
    // Restores the position that the move before had changed. Without true it is kept as it is, so
    // the box then hangs 5 from the other's upper right corner at 600, 600: 600 - 5 - 20 = 575.
    box->SetPosition({-5, -5});
    box->MyNode().SetParent(&other->MyNode());
    EXPECT_EQ(InWorld(box), (Rect{575, 585, 20, 10}));
}

TEST_F(Boxes, AreCopiedWithTheirPlace)
{
    Parent->SetActive(false);
    const Ref<Box> box = Box::Create("Box", Parent, {{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {-10, -10}});
    EXPECT_EQ(box->Size(), (Vec2{390, 290})) << "inactive ones are up to date too";
    const Ref<Node> copy = Parent->MyNode().Clone();
    EXPECT_EQ(Box::Of(*copy->Child(0))->Size(), (Vec2{390, 290}));
}

TEST_F(Boxes, StayTheOnlyOneOfTheirNodeInCopiesOfCopies)
{
    const Ref<Node> node = Node::Create("Picture", &Parent->MyNode());
    node->Add<Image>()->Box().SetSize({40, 30});    // the picture came first
    // The picture stands before the box among the node's parts, so a copied picture that asked for
    // a box too early would leave the node with two.
    const Ref<Node> copy = node->Clone()->Clone();
    EXPECT_EQ(copy->All<Box>().size(), 1u);
    EXPECT_EQ(Box::Of(*copy)->Size(), (Vec2{40, 30}));
}

TEST_F(Boxes, TurnScreenPointsIntoTheirOwn)
{
    const Ref<Box> box = Box::Create("Box", Parent, {{0, 0}, {0, 0}, {0.5f, 0.5f}, {100, 100}, {40, 20}});
    box->Turn(90);
    box->SetScale(2);
    // The pivot is at 110, 120. The point lies 20 above it, which is 10 at scale 2, and turning
    // back by 90 degrees makes up into right: 10, 0.
    const std::optional<Vec2> point = box->FromScreen({110, 140}, {});
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->X, 10, 1e-4f);
    EXPECT_NEAR(point->Y, 0, 1e-4f);
    EXPECT_TRUE(box->ContainsScreen({110, 155}, {}));
    // Turned, the box reaches only from 90 to 130 in x; unturned it would have held this point.
    EXPECT_FALSE(box->ContainsScreen({140, 120}, {}));
    box->SetScale(0);
    // A box of scale 0 has no way back from the screen, so there is no point to return.
    EXPECT_FALSE(box->FromScreen({110, 140}, {}));
}
