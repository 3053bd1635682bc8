/*
 * Builds small effects by hand and follows them through their runs: parts that wait, fade, loop,
 * are cut off or shake the camera. Part adds a node to the effect, Play begins a run with a
 * generation of its own, and Wait moves the world in frames of 0.05 seconds. Tracks and morph
 * frames are plain functions of time and are checked without a run. Bounds on times leave room for
 * whole frames.
 */
#include "Presentation/Fx/ZelkFxEffect.h"

#include "Engine/Core/Scene.h"
#include "Engine/Core/World.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Presentation/Fx/ZelkCameraShake.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

namespace Zelk::Fx {

struct FxEffect : testing::Test {
    // Comes before Top, which puts its root into the scene that this one prepares.
    TestData::CleanWorld Clean;
    Ref<Node> Top = Engine::Scene::Active()->AddRoot("Effect");
    Ref<ZelkFxEffect> Effect = Top->Add<ZelkFxEffect>();

    // Adds a node, with particles if a lifetime is given: 0.2 seconds at 50 a second. The
    // reference points into the list of nodes, and another call may move them, so finish with it
    // first.
    ZelkFxNode& Part(float lifetime = 0, bool looping = false)
    {
        ZelkFxNode& node = Effect->nodes.emplace_back();
        node.refTr = node.content = Top->AddChild("Part" + std::to_string(Effect->nodes.size()));
        if (lifetime > 0) {
            node.ps = node.content->Add<Engine::ParticleSystem>();
            node.ps->EditSettings() = {.Duration = 0.2f, .Looping = looping, .RateOverTime = 50, .Lifetime = lifetime};
        }
        return node;
    }
    void Wait(float seconds) const
    {
        for (float t = 0; t < seconds - 0.001f; t += 0.05f)
            Engine::World::Frame(0.05f);
    }
    bool Shows(size_t i) const { return Effect->nodes[i].content->ActiveSelf(); }
};

TEST_F(FxEffect, TracksGoStraightFromKeyToKey)
{
    // Two keys at 2 make a jump from 10 to 20. At 1.5 the value is halfway to 10, at 3 halfway
    // from 20 to 40, and outside the keys the nearest one holds.
    const ZelkFxTrack track{.t = {1, 2, 2, 4}, .v = {{0}, {10}, {20}, {40}}};
    for (const auto& [at, value] : std::vector<std::pair<float, float>>{{0, 0}, {1.5f, 5}, {3, 30}, {9, 40}})
        EXPECT_EQ(track.Eval(at).X, value) << at;
    // Time wraps around the length of 2, below zero as well: 5 becomes 1 and gives 5, -0.5 becomes
    // 1.5 and gives 7.5.
    const ZelkFxTrack loop{.loop = true, .t = {0, 2}, .v = {{0}, {10}}};
    EXPECT_EQ(loop.Eval(5).X, 5);
    EXPECT_EQ(loop.Eval(-0.5f).X, 7.5f);
    EXPECT_EQ(ZelkFxTrack().Eval(1).X, 0);
}

TEST_F(FxEffect, MorphsPlayInFourWays)
{
    ZelkFxNode node;
    node.frames = 4;
    node.frameDur = 1;
    // One row for each mode: stay on the last frame, start over, go there and back once, go there
    // and back without end. The last has a period of 6, so second 7 shows frame 1.
    const int32_t expected[][9] = {
        {0, 1, 2, 3, 3, 3, 3, 3, 3}, {0, 1, 2, 3, 0, 1, 2, 3, 0}, {0, 1, 2, 3, 2, 1, 0, 0, 0}, {0, 1, 2, 3, 2, 1, 0, 1, 2}};
    for (node.playMode = 0; node.playMode < 4; node.playMode++)
        for (int second = 0; second < 9; second++)
            EXPECT_EQ(ZelkFxEffect::FrameAt(node, float(second)), expected[node.playMode][second])
                << node.playMode << " at " << second;
}

TEST_F(FxEffect, EndsWhenItsLastParticleIsGone)
{
    Part(0.5f);
    Part(0.5f).delay = 0.3f;
    Effect->nodes[1].parent = 0;
    // The later part decides: 0.3 of delay, 0.2 of emission and 0.5 of life make 1.
    EXPECT_NEAR(Effect->NaturalEnd(), 1, 0.001f);
    int finished = 0;
    const auto heard = Effect->Finished.Subscribe([&](ZelkFxEffect&) { finished++; });
    Effect->Play();
    const int32_t run = Effect->Generation;
    EXPECT_TRUE(Shows(0));
    EXPECT_FALSE(Shows(1));
    Wait(0.4f);
    EXPECT_TRUE(Shows(1));
    EXPECT_GT(Effect->AliveParticles(), 0);
    Wait(1.5f);
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(Effect->Alive(run));
    EXPECT_FALSE(Shows(0));
}

TEST_F(FxEffect, ItBeginsAgainInItsFirstColour)
{
    ZelkFxNode& node = Part();
    const auto quad = Engine::MeshRenderer::Create("Quad", Engine::Mesh::Square(), nullptr, node.content);
    node.renderers = {quad};
    node.selfDuration = 1;
    // Full until 0.5, then down to nothing at 1. A run is watched for 1.2 seconds, so the second
    // begins after the quad has faded out and must bring the colour back.
    node.alpha = {.t = {0, 0.5f, 1}, .v = {{1}, {1}, {0}}};
    for (int run = 0; run < 2; run++) {
        Effect->Play();
        Wait(0.3f);
        // Without a colour of its own in the block the quad shows its material unchanged, which
        // counts as 1.
        const float alpha = quad->Block().Has(ZelkFxEffect::BaseColorId) ? quad->Block().Vector(ZelkFxEffect::BaseColorId).W : 1;
        EXPECT_EQ(alpha, 1) << "run " << run;
        Wait(0.9f);
    }
}

TEST_F(FxEffect, ACopyPlaysItself)
{
    Part(0.5f);
    const auto copy = Top->Clone()->Find<ZelkFxEffect>();
    copy->Play();
    // The copied nodes must point at the copy's own children, or playing it would move the
    // original's parts.
    EXPECT_EQ(copy->nodes[0].content, copy->MyNode().FindChild("Part1"));
    EXPECT_EQ(&copy->nodes[0].ps->MyNode(), copy->nodes[0].content.Get());
    EXPECT_FALSE(Effect->Playing());
}

TEST_F(FxEffect, LoopsUntilItIsStoppedAndThenDiesOut)
{
    Part(0.4f, true);
    Effect->Play();
    Wait(2);
    EXPECT_EQ(Effect->NaturalEnd(), -1);
    // An older generation means the caller's run is over, so this must not stop the present one.
    Effect->StopIf(Effect->Generation - 1);
    EXPECT_FALSE(Effect->Stopping());
    Effect->Stop();
    // Stopping ends the emission, but particles live for 0.4 seconds: at 0.1 some are left, at 0.7
    // none.
    Wait(0.1f);
    EXPECT_TRUE(Effect->Playing());
    Wait(0.6f);
    EXPECT_FALSE(Effect->Playing());
}

TEST_F(FxEffect, ACutPartGoesAtOnce)
{
    ZelkFxNode& node = Part(5, true);
    // The cut comes at 0.3, though the part loops and its particles would live for 5 seconds. At
    // 0.2 the track has moved it to 2, and at 0.4 it is hidden.
    node.forceStop = 0.3f;
    node.pos = {.t = {0, 1}, .v = {{0}, {10}}};
    Effect->Play();
    Wait(0.2f);
    EXPECT_NEAR(node.refTr->Position().X, 2, 0.01f);
    Wait(0.2f);
    EXPECT_FALSE(Shows(0));
}

TEST_F(FxEffect, ShakesTheCameraAndPutsItBack)
{
    const Ref<Node> camera = Engine::Scene::Active()->AddRoot("Camera");
    camera->SetPosition({1, 2, 3});
    camera->Add<ZelkCameraShake>();
    // The part loops on, so the camera's return after 0.5 seconds comes from the shake's own
    // length and not from the end of the effect.
    ZelkFxNode& node = Part(2, true);
    node.shake = true;
    node.shakeDur = 0.5f;
    node.shakeFreq = 3;
    node.shakeAmp = {1, 1, 1};
    // Counted over all tests, so the value from before is needed.
    const int32_t before = ZelkCameraShake::Fired;
    Effect->Play();
    Wait(0.1f);
    EXPECT_EQ(ZelkCameraShake::Fired, before + 1);
    EXPECT_GT((camera->Position() - Vec3{1, 2, 3}).Length(), 0.1f);
    Wait(0.6f);
    EXPECT_LT((camera->Position() - Vec3{1, 2, 3}).Length(), 0.001f);
}

}
