/*
 * Checks ray casts against colliders, first on single shapes through Entry and then through
 * Physics, which searches the whole world. The fixture puts each collider on a node of its own,
 * and the tests move, scale or switch off these nodes between casts, so the answers have to follow
 * the present state of the node. Expected distances are worked out in world units, after position
 * and scale have been applied.
 */
#include "Engine/Physics/Physics.h"
#include "Engine/Core/Node.h"
#include "Engine/Physics/TerrainCollider.h"
#include "Engine/Terrain/TerrainData.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

#include <array>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

class PhysicsTest : public testing::Test {
protected:
    template <typename T>
    Ref<T> Put(const Vec3& at, float scale = 1)
    {
        const Ref<Node> node = Node::Create("Thing");
        node->SetPosition(at);
        node->SetScale(scale);
        return node->Add<T>();
    }

    TestData::CleanWorld Clean;
};

const Ray Forward{{0, 0, 0}, {0, 0, 1}};

}

TEST_F(PhysicsTest, RaysEnterShapesWhereTheyBegin)
{
    // The scale of 2 also moves Center, so the middle lies at (0, 2, 10) and the radius is 0.75 *
    // 2 = 1.5. A ray at height 2 enters at 10 - 1.5 = 8.5, while one at 3.6 passes above the top
    // at 3.5.
    const auto sphere = Put<SphereCollider>({0, 0, 10}, 2);
    sphere->Center = {0, 1, 0};
    sphere->Radius = 0.75f;
    const auto capsule = Put<CapsuleCollider>({0, 0, 0}, 1);
    // Uneven scale: the height follows Y, 2 * 2 = 4, and the radius follows the larger of X and Z,
    // 0.5 * 3 = 1.5. The caps are therefore centred at heights 1.5 and 2.5.
    capsule->MyNode().SetScale(Vec3{1, 2, 3});
    capsule->MyNode().SetPosition({5, 0, 0});
    capsule->Center = {0, 1, 0};    // stands on the ground, 4 high, 1.5 thick
    capsule->Height = 2;
    capsule->Radius = 0.5f;

    // Stands for an empty result, which a real distance along a ray can't be mistaken for.
    const float none = -1, slope = std::sqrt(0.5f);
    const struct {
        const char* What;
        Ray Way;
        Collider* Hit;
        // For the ray 1.4 beside the axis, the cap is sqrt(2.25 - 1.96) = 0.5385 above its centre
        // at 2.5, which gives 2000 - 2.5 - 0.5385.
        float Distance;
    } cases[] = {
        {"the sphere, through its middle", {{0, 2, 0}, {0, 0, 1}}, sphere.Get(), 8.5f},
        {"over the sphere", {{0, 3.6f, 0}, {0, 0, 1}}, sphere.Get(), none},
        {"the sphere lies behind", {{0, 2, 20}, {0, 0, 1}}, sphere.Get(), none},
        {"from inside the sphere", {{0, 2, 10}, {0, 0, 1}}, sphere.Get(), none},
        {"the side of the capsule", {{0, 2, 0}, {1, 0, 0}}, capsule.Get(), 3.5f},
        {"its upper cap from far above", {{5, 2000, 0}, {0, -1, 0}}, capsule.Get(), 1996},
        {"its lower cap from below", {{5, -7, 0}, {0, 1, 0}}, capsule.Get(), 7},
        {"past the cap, through the endless cylinder", {{5 - 1.4f, 2000, 0}, {0, -1, 0}}, capsule.Get(), 1997.5f - 0.5385f},
        {"over the cap", {{0, 4.1f, 0}, {1, 0, 0}}, capsule.Get(), none},
        {"the cap, aslant", {{5 - 100, 2.5f + 100, 0}, {slope, -slope, 0}}, capsule.Get(), 100 / slope - 1.5f},
        {"from inside the capsule", {{5, 2, 0}, {1, 0, 0}}, capsule.Get(), none},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(c.Hit->Entry(c.Way).value_or(none), c.Distance, 0.001f) << c.What;

    capsule->Height = 0.2f;    // lower than it is thick: a sphere
    EXPECT_NEAR(capsule->Entry({{5, 10, 0}, {0, -1, 0}}).value_or(none), 10 - 2 - 1.5f, 0.001f);
}

TEST_F(PhysicsTest, ARayFindsWhatStandsInItsWay)
{
    const auto near = Put<SphereCollider>({0, 0, 10}), far = Put<SphereCollider>({0, 0, 300}),
               beyond = Put<SphereCollider>({0, 0, 500});
    near->Trigger = true;
    far->MyNode().Layer = 31;
    std::array<RayHit, 256> hits;
    const auto count = [&](float length = 400, uint32_t layers = Physics::EveryLayer, bool triggers = true) {
        return Physics::RayAll(Forward, length, hits, layers, triggers);
    };
    EXPECT_EQ(count(), 2);
    // Mask 1 holds layer 0 only, so the sphere on layer 31 drops out.
    EXPECT_EQ(count(400, 1), 1);
    EXPECT_EQ(hits[0].Collider, near);
    EXPECT_EQ(hits[0].Point, Vec3(0, 0, 9.5f));
    EXPECT_EQ(count(400, Physics::EveryLayer, false), 1);
    EXPECT_EQ(hits[0].Collider, far);
    EXPECT_EQ(count(1000), 3);
    EXPECT_EQ(Physics::RayAll(Forward, 1000, std::span(hits).first(2)), 2) << "no more than fit";

    // Its surface now begins at 399.5, just within the length of 400 but behind the other sphere.
    near->MyNode().SetPosition({0, 0, 400});    // seen by the next ray
    EXPECT_EQ(Physics::RayFirst(Forward, 400)->Collider, far);
    far->SetEnabled(false);
    EXPECT_EQ(Physics::RayFirst(Forward, 400)->Collider, near);
    near->MyNode().SetActive(false);
    EXPECT_EQ(Physics::RayFirst(Forward, 400), std::nullopt);
    // The other two are already switched off, so a count of 0 over 1000 units shows that this one
    // has gone too.
    beyond->MyNode().Destroy();
    World::Frame(0.1f);
    EXPECT_EQ(count(1000), 0);
}

TEST_F(PhysicsTest, RaysFromAboveHitTheGround)
{
    // 65 samples over 64 units make cells one unit wide.
    const auto data = std::make_shared<TerrainData>(Vec3{64, 10, 64}, 65);
    std::vector<uint16_t> heights;    // rises along x from 0 to 10, with a dip at the far end
    for (int z = 0; z < 65; z++)
        for (int x = 0; x < 65; x++)
            heights.push_back(x == 64 ? 0 : uint16_t(TerrainData::Top * x / 64));
    data->SetHeights(heights);
    std::vector<bool> holes(64 * 64);
    // Row 20 along z, cell 10 along x: with the node at (100, 5, 100) the hole spans x 110 to 111
    // and z 120 to 121.
    holes[20 * 64 + 10] = true;
    data->SetHoles(64, holes);
    const auto ground = Put<TerrainCollider>({100, 5, 100});
    ground->Data = data;

    const float slope = std::sqrt(0.5f);
    const struct {
        const char* What;
        Ray Way;
        // The slanting ray starts 16 above ground of height 7.5 that climbs 10 / 64 a unit. They
        // meet after 16 / 1.15625 = 13.838 units along x, at 23.5 - 13.838 = 9.662.
        float Height;    // of the point that is hit; below 0: none
    } cases[] = {
        {"straight down from far above", {{132, 2000, 130}, {0, -1, 0}}, 10},
        {"at the edge", {{100, 2000, 100}, {0, -1, 0}}, 5},
        {"beside it", {{99, 2000, 130}, {0, -1, 0}}, -1},
        {"through the hole", {{110.5f, 2000, 120.5f}, {0, -1, 0}}, -1},
        {"along the slope, against the rise", {{116, 23.5f, 130}, {slope, -slope, 0}}, 9.662f},
        {"level, into the rise", {{90, 10, 130}, {1, 0, 0}}, 10},
        {"over it", {{90, 16, 130}, {1, 0, 0}}, -1},
        {"from below", {{132, -50, 130}, {0, 1, 0}}, -1},
    };
    for (const auto& c : cases) {
        const auto hit = Physics::RayFirst(c.Way, 4000);
        EXPECT_NEAR(hit ? hit->Point.Y : -1, c.Height, 0.002f) << c.What;
    }
}
