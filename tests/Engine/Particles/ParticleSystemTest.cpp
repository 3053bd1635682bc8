/*
 * Checks particle systems from their settings to the picture: how many particles are emitted and
 * when, where they lie, when a system may rest, and how it is drawn. Systems are made from
 * settings in text form and driven by frames of fixed length, so the expected counts can be worked
 * out by hand. Unless told otherwise they simulate without a camera. The last test covers Amount,
 * the type behind values that are constant, random or change over time.
 */
#include "Engine/Particles/ParticleSystem.h"

#include "Engine/Assets/ReadFields.h"
#include "Engine/Assets/WriteFields.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct Particles : testing::Test {
    TestData::CleanWorld World;

    /// A system that nobody sees, with these settings on top of none at all.
    static Ref<ParticleSystem> Make(std::string_view settings)
    {
        // Added disabled, so that it first runs with its settings complete.
        const auto system = Node::Create("Fire")->AddDisabled<ParticleSystem>();
        // Without this the default rate would mix with bursts or rates by distance. Fields that
        // the text doesn't name keep the value they have.
        system->EditSettings().RateOverTime = 0;
        FieldReader in(settings, "settings");
        ReadField(in, system->EditSettings());
        system->AlwaysSimulate = true;
        system->SetEnabled(true);
        return system;
    }
    static void Run(float seconds, float step = 0.05f)
    {
        // Rounded, since a division of floats may end just below a whole number and would lose a
        // frame.
        for (int i = 0; i < int(std::lround(seconds / step)); i++)
            World::Frame(step);
    }
};

}

TEST_F(Particles, AreEmittedAsTheSettingsSay)
{
    // For a steady rate the count is rate times time, less what has died: 20 per second living 0.5
    // seconds leave 10. The rising rate from 0 to 40 averages 20 over its 2 seconds and gives 40.
    // A looping burst of 7 comes at 0, 1 and 2 seconds, making 21 by 2.5. The one with cycles
    // comes at 0.5 and 0.75, so 14 by 0.8. The last burst reads its count halfway through the
    // duration: 20.
    const struct {
        const char* Settings;
        float Seconds;
        int Count;
    } cases[] = {
        {"lifetime 100, rateOverTime 20", 2, 40},
        {"lifetime 100, rateOverTime 20, startDelay 1", 2, 20},
        {"lifetime 100, rateOverTime 20, duration 1, looping false", 3, 20},
        {"lifetime 0.5, rateOverTime 20", 2, 10},
        {"lifetime 100, rateOverTime [0 0, 1 40], duration 2", 2, 40},
        {"lifetime 100, rateOverTime 20, maxParticles 15", 2, 15},
        {"lifetime 100, bursts [{ count 7 }]", 0.05f, 7},
        {"lifetime 100, bursts [{ count 7 }], duration 1", 2.5f, 21},
        {"lifetime 100, bursts [{ count 7, time 0.5, cycles 3, interval 0.25 }], looping false", 0.8f, 14},
        {"lifetime 100, bursts [{ count 7, time 0.5 }], duration 1, startDelay 1", 1.4f, 0},
        {"lifetime 100, bursts [{ count [0 10, 1 30], time 1 }], duration 2", 1.1f, 20},
    };
    for (const auto& c : cases) {
        const Ref<ParticleSystem> system = Make(c.Settings);
        Run(c.Seconds);
        // Larger counts may be off by one, as a particle due at the edge of a frame can fall on
        // either side.
        EXPECT_NEAR(system->Count(), c.Count, c.Count > 15 ? 1 : 0) << c.Settings;
        system->MyNode().DestroyNow();
    }
}

TEST_F(Particles, FollowTheWayOfTheNodeWhenTheyLiveInTheWorld)
{
    const Ref<ParticleSystem> system = Make("lifetime 100, speed 0, rateOverDistance 4, inWorld true, shape { kind Point }");
    // The first frame fixes where the way begins; without movement there is nothing to emit.
    World::Frame(0.1f);
    EXPECT_EQ(system->Count(), 0);
    for (int i = 1; i <= 5; i++) {
        system->MyNode().SetPosition({float(i), 0, 0});
        World::Frame(0.1f);
    }
    // Five units with 4 particles each.
    ASSERT_EQ(system->Count(), 20);
    std::vector<float> places;
    for (const Particle& particle : system->Particles())
        places.push_back(particle.Position.X);
    // Sorted by place, so the gaps can be checked whatever order the system keeps them in. They
    // must be 0.25 throughout, also between the four particles of one frame, and not heaped where
    // the node stood.
    std::sort(places.begin(), places.end());
    for (size_t i = 1; i < places.size(); i++)
        EXPECT_NEAR(places[i] - places[i - 1], 0.25f, 0.01f) << i;
}

TEST_F(Particles, StopEmittingAndLiveOnWithoutTheSystemsBelow)
{
    const Ref<ParticleSystem> system = Make("lifetime 1, rateOverTime 100"), below = Make("lifetime 1, rateOverTime 100");
    // The parent's StopEmitting must not reach this one, although it hangs below.
    below->MyNode().SetParent(&system->MyNode());
    Run(0.5f);
    system->StopEmitting();
    EXPECT_FALSE(system->Emitting());
    EXPECT_TRUE(below->Emitting());
    // At 1.0 seconds those emitted shortly before the stop at 0.5 still live. By 1.6 the youngest
    // has passed its lifetime of 1.
    Run(0.5f);
    EXPECT_GT(system->Count(), 0);
    Run(0.6f);
    EXPECT_EQ(system->Count(), 0);
    EXPECT_FALSE(system->Alive());
    EXPECT_GT(below->Count(), 80);

    system->Play();
    Run(0.5f);
    EXPECT_NEAR(system->Count(), 50, 1);
    // Takes away the particles but lets the emission go on, the opposite of StopEmitting.
    system->Clear();
    EXPECT_EQ(system->Count(), 0);
    EXPECT_TRUE(system->Emitting());
}

TEST_F(Particles, RestWhileNoCameraSeesThemUnlessToldOtherwise)
{
    const Ref<ParticleSystem> resting = Make("lifetime 1, rateOverTime 10"), busy = Make("lifetime 1, rateOverTime 10");
    resting->AlwaysSimulate = false;
    Run(2);
    // Copies, as the particles themselves change while the frames run.
    const Particle before = resting->Particles()[0], beforeBusy = busy->Particles()[0];
    Run(0.5f);
    EXPECT_EQ(resting->Particles()[0].Age, before.Age);
    EXPECT_NE(busy->Particles()[0].Position, beforeBusy.Position);

    const auto eye = Node::Create("Eye")->Add<Camera>();
    // Ten units back and looking along z, it has the system at the origin in view, which is enough
    // to wake it.
    eye->MyNode().SetPosition({0, 0, -10});
    Run(0.5f);
    EXPECT_NE(resting->Particles()[0].Age, before.Age);
}

/// Who runs out of the picture and comes back elsewhere still leaves dust behind him.
TEST_F(Particles, ThatLiveInTheWorldDontRestWhileTheSystemMoves)
{
    constexpr float speed = 10, lifetime = 1, step = 0.05f;
    const auto system = Make("lifetime 1, speed 0, rateOverDistance 4, inWorld true, shape { kind Point }");
    system->AlwaysSimulate = false;
    Vec3 place;
    for (int i = 0; i < 100; i++) {
        // Half a unit per frame, so it ends 50 units from where it began, unseen all the way.
        system->MyNode().SetPosition(place += Vec3{speed * step, 0, 0});
        World::Frame(step);
    }
    const auto eye = Node::Create("Eye")->Add<Camera>();
    eye->MyNode().SetPosition(place - Vec3{0, 0, 10});
    Run(0.2f);
    EXPECT_TRUE(system->Visible());
    // On the move about 40 are alive: 4 per unit at 10 units per second for 1 second. Standing
    // still for 0.2 seconds costs some 8 of them.
    EXPECT_GT(system->Count(), 20);
    // Whatever still lives was left within the last second, so it lies at most 10 units back.
    for (const Particle& particle : system->Particles())
        EXPECT_LE(Distance(particle.Position, place), speed * lifetime);
}

TEST_F(Particles, OfOneSystemAreDrawnAtOnce)
{
    const auto eye = Node::Create("Eye")->Add<Camera>();
    eye->MyNode().SetPosition({0, 0, -10});
    for (const char* look : {"Billboard", "Stretched", "Flat", "Upright"}) {
        const auto system = Make(Base::Format("lifetime 9, bursts [{{ count 500 }}], looping false, drawn {0}", look));
        World::Frame(0.1f);
        // One call for all 500 particles, each made of two triangles.
        EXPECT_EQ(Graphics::Counted().DrawCalls, 1) << look;
        EXPECT_EQ(Graphics::Counted().Triangles, 1000) << look;
        EXPECT_TRUE(system->Visible());
        system->MyNode().DestroyNow();
    }
    const auto shards = Make("lifetime 9, bursts [{ count 10 }], looping false, drawn Mesh");
    // Set before the frame that draws it. A cube has 12 triangles, so 10 shards make 120.
    shards->EditSettings().Mesh = Mesh::Cube();
    World::Frame(0.1f);
    EXPECT_EQ(Graphics::Counted().Triangles, 120);
}

/// As windows show them: a camera of their own, transparent behind.
TEST_F(Particles, GatherCoverInAPictureUnlessTheyOnlyAddLight)
{
    const TestData::OffScreen device;
    // Disabled, so the frame doesn't draw through it; take() calls Render itself.
    const auto eye = Node::Create("Eye")->AddDisabled<Camera>();
    eye->MyNode().SetPosition({0, 0, 10});
    // It stands at z 10 and has to turn round to face the origin.
    eye->MyNode().SetRotation(Quat::Euler(0, 180, 0));
    eye->Orthographic = true;
    eye->OrthographicSize = 1;
    eye->ClearMode = Camera::Clear::Color;
    // Sees nothing but layer 31, the one take() puts each system on.
    eye->LayerMask = 1u << 31;
    eye->Target = std::make_shared<RenderTexture>(16, 16);
    const auto take = [&](Ref<ParticleSystem> system, Blend target) {
        system->MyNode().Layer = 31;
        // A copy, since the blend factors set below would otherwise change the default material
        // for others.
        system->SetMaterial(ParticleSystem::DefaultMaterial()->Copy());
        system->Material()->SetFloat("_DstBlend", float(target));
        // Added light leaves the alpha of the picture alone, so it stays 0; any other blend lets
        // the particle's cover gather there, up to 255.
        system->Material()->SetFloat("_SrcBlendAlpha", float(target == Blend::One ? Blend::Zero : Blend::One));
        system->Material()->SetFloat("_DstBlendAlpha", float(target == Blend::One ? Blend::One : Blend::OneMinusSrcAlpha));
        World::Frame(0.01f);
        eye->Render();
        // The picture is already in the target, and the next system must not share it with this
        // one.
        system->MyNode().DestroyNow();
        return eye->Target->Read().At(8, 8);
    };
    // A size of 4 more than fills a view of this size, so the pixel in the middle is surely
    // covered.
    constexpr auto settings = "bursts [{ count 1 }], looping false, speed 0, size 4, shape { kind Point }, colors #FF8000";
    EXPECT_EQ(take(Make(settings), Blend::One), (Pixel{255, 128, 0, 0}));
    EXPECT_EQ(take(Make(settings), Blend::OneMinusSrcAlpha), (Pixel{255, 128, 0, 255}));
}

TEST(Amount, IsWrittenAsItIsRead)
{
    // At takes a place along the curve and a share between low and high. In the last row the high
    // curve is 5 at 0.25, and a quarter of the way from 0 gives 1.25; at 0.75 it is 7, giving
    // 1.75.
    const struct {
        const char* Text;
        float Early, Late, Largest;
    } cases[] = {
        {"3", 3, 3, 3},
        {"1 3", 1.5f, 1.5f, 3},
        {"[0 0, 1 4]", 1, 3, 4},
        {"{ high [0 0, 1 4], times 0.5 }", 0.5f, 1.5f, 2},
        {"{ low [0 0], high [0 4, 1 8], times 1 }", 1.25f, 1.75f, 8},
    };
    for (const auto& c : cases) {
        const auto amount = ReadText<Amount>(c.Text, "amount");
        EXPECT_EQ(FieldText(amount), c.Text);
        EXPECT_FLOAT_EQ(amount.At(0.25f, 0.25f), c.Early) << c.Text;
        EXPECT_FLOAT_EQ(amount.At(0.75f, 0.25f), c.Late) << c.Text;
        EXPECT_FLOAT_EQ(amount.Largest(), c.Largest) << c.Text;
        // Scales a copy, as the values of the original have just been checked against the same
        // row.
        Amount half = amount;
        half.Scale(0.5f);
        EXPECT_FLOAT_EQ(half.At(0.25f, 0.25f), c.Early / 2) << c.Text;
    }
    // The points of a curve must come in rising order.
    EXPECT_THROW(ReadText<Amount>("[1 0, 0 1]", "amount"), Base::DataFormatError);
}
