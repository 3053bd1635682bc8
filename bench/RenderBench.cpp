/*
 * Times drawing a frame for scenes that stress different things: many still props, software
 * shading, skinned people, canvas ranges and the start of the device. Each benchmark resets the
 * world and builds its own scene before the loop, so nothing carries over from the one before.
 * Those that need a picture open Graphics off screen and close it again; the others call DrawFrame
 * without opening it here. Counters are read after the loop and so describe frames already drawn.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

#include <benchmark/benchmark.h>

using namespace Zelk::Engine;

namespace {

/// A town: many still things in a few materials, all in view.
void BuildTown()
{
    World::Reset();
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 10, -60});
    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->MyNode().SetRotation(Quat::Euler(50, 30, 0));
    std::vector<std::shared_ptr<Material>> materials;
    for (int i = 0; i < 100; i++)
        materials.push_back(std::make_shared<Material>(Shader::Find("ZELK/Ortam")));
    const std::shared_ptr<Mesh> meshes[] = {Mesh::Cube(), Mesh::Sphere(), Mesh::Cylinder(), Mesh::Capsule()};
    // 7 and 100 share no factor, so the materials are used evenly, 30 props each, and neighbours
    // differ: prop 15 gets material 105 % 100 = 5. As 4 divides 100, a material also meets just
    // one of the four meshes, which makes 100 pairs of mesh and material. The props stand in 50
    // rows of 60, with x from -30 to 29 and z from 0 to 49.
    for (int i = 0; i < 3000; i++) {
        const auto prop = MeshRenderer::Create("", meshes[i % 4], materials[size_t(i) * 7 % 100]);
        prop->MyNode().SetPosition({float(i % 60) - 30, 0, float(i / 60)});
    }
}

void StillProps(benchmark::State& state)
{
    BuildTown();
    for (auto _ : state)
        Graphics::DrawFrame();
    state.counters["instances"] = Graphics::Counted().Instances;
    state.counters["draws"] = Graphics::Counted().DrawCalls;
    World::Reset();
}
BENCHMARK(StillProps)->Name("3,000 still props in 100 materials")->Unit(benchmark::kMicrosecond);

/// The same town in software: with and without the sun's shadows.
void SoftwareTown(benchmark::State& state)
{
    BuildTown();
    for (const Ref<MeshRenderer>& prop : FindAll<MeshRenderer>())    // it shades vertices on one thread
        prop->SetMesh(Mesh::Cube());
    // The argument picks the case: 0 draws without shadows, 1 with soft ones. BuildTown has made
    // the one light that is found here.
    FindAny<Light>()->ShadowMode = state.range(0) ? Light::Shadows::Soft : Light::Shadows::None;
    const auto ground = MeshRenderer::Create("Ground", Mesh::Square(), std::make_shared<Material>(Shader::Find("ZELK/Ortam")));
    // A quarter turn about x lays the square flat under the props.
    ground->MyNode().SetRotation(Quat::Euler(90, 0, 0));
    ground->MyNode().SetScale(200);
    // The size is set before Graphics opens, so that the off-screen picture is made with it.
    Screen::PutSize(1280, 720);
    Graphics::Open(Graphics::Kind::OffScreen);
    for (auto _ : state) {
        Graphics::DrawFrame();
        // Reading one pixel makes use of the finished frame at little cost, and DoNotOptimize
        // keeps the read from being dropped.
        benchmark::DoNotOptimize(Graphics::WindowPicture()->Read(0, 0, 1, 1));
    }
    Graphics::Close();
    World::Reset();
}
// Process CPU time adds up the work of all threads, so work moved to other threads still counts.
BENCHMARK(SoftwareTown)
    ->Name("town drawn in software")
    ->ArgName("shadows")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();

/// People on a market place: each of six parts that share 60 bones, all of which move in every frame.
void Crowd(benchmark::State& state)
{
    constexpr int Parts = 6, BoneCount = 60;
    World::Reset();
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 10, -60});
    Node::Create("Sun")->Add<Light>();
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    MeshData data = Mesh::Capsule()->Data();
    // The mesh needs one bind pose for each bone and one weight entry for each vertex. Every
    // vertex hangs with full weight on a single bone, and the vertices go round the 60 bones in
    // turn.
    data.BindPoses.assign(BoneCount, {});
    for (size_t i = 0; i < data.Vertices.size(); i++)
        data.Weights.push_back({{uint16_t(i % BoneCount), 0, 0, 0}, {1, 0, 0, 0}});
    const auto mesh = std::make_shared<Mesh>(data);
    std::vector<Ref<Node>> bones;
    for (int i = 0; i < state.range(0); i++) {
        const Ref<Node> root = Node::Create("");
        root->SetPosition({float(i % 40) - 20, 0, float(i / 40)});
        std::vector<Ref<Node>> own;
        // Bone 0 hangs on the root and bone n on bone n / 3: bones 3, 4 and 5 on bone 1, bone 59
        // on bone 19. The parent's index is lower than the child's, so the parent is already in
        // `own`.
        for (int bone = 0; bone < BoneCount; bone++)
            own.push_back(own.empty() ? root->AddChild("") : own[size_t(bone) / 3]->AddChild(""));
        for (int part = 0; part < Parts; part++) {
            const auto renderer = root->AddChild("")->Add<SkinnedMeshRenderer>();
            renderer->SetMesh(mesh);
            renderer->SetMaterial(material);
            renderer->SetBones(own);
        }
        bones.insert(bones.end(), own.begin(), own.end());
    }
    float turn = 0;
    for (auto _ : state) {
        turn += 0.1f;
        // Turning the bones and asking for their world transforms happens outside the time, which
        // leaves the drawing to be measured. The second pass starts when all bones have turned, so
        // no transform is asked for halfway. For 150 people that is 9,000 bones and 900 renderers.
        state.PauseTiming();
        for (const Ref<Node>& bone : bones)
            bone->SetRotation(Quat::Euler(0, turn, 0));
        for (const Ref<Node>& bone : bones)
            bone->World();
        state.ResumeTiming();
        Graphics::DrawFrame();
    }
    state.counters["draws"] = Graphics::Counted().DrawCalls;
    World::Reset();
}
BENCHMARK(Crowd)->Name("people of six skinned parts")->Arg(150)->Unit(benchmark::kMicrosecond);

/// Open windows that don't change.
void StillWindows(benchmark::State& state)
{
    World::Reset();
    CanvasDrawing canvas;
    std::vector<std::shared_ptr<Texture>> sheets;
    for (int i = 0; i < 20; i++)
        sheets.push_back(std::make_shared<Texture>(4, 4));
    canvas.SetQuads(std::vector<CanvasVertex>(4000));
    // Neighbouring ranges differ in both texture and clip, so they can't simply be joined into one
    // draw. They lie end to end: 0 to 2, 3 to 5, and the last from 897 to 899.
    for (uint32_t i = 0; i < 300; i++)
        canvas.Ranges.push_back({.First = i * 3, .Count = 3, .Texture = sheets[i % 20], .Clip = Rect{0, 0, float(i), 10}});
    canvas.Shown = true;
    for (auto _ : state)
        Graphics::DrawFrame();
    state.counters["draws"] = Graphics::Counted().DrawCalls;
}
BENCHMARK(StillWindows)->Name("still windows of 300 ranges")->Unit(benchmark::kMicrosecond);

/// What a run without a display waits for: the device, its shaders and one picture.
void FirstFrame(benchmark::State& state)
{
    World::Reset();
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 1, -5});
    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->ShadowMode = Light::Shadows::Soft;
    Environment::Active().Sky = std::make_shared<Material>(Shader::Find("ZELK/Gokyuzu"));
    MeshRenderer::Create("Ball", Mesh::Sphere(), std::make_shared<Material>(Shader::Find("ZELK/Ortam")));
    // Opening and closing are inside the loop, so every round pays for the start again. The sky
    // and the soft shadows are set up before, which makes them part of that first picture.
    for (auto _ : state) {
        Graphics::Open(Graphics::Kind::OffScreen);
        Graphics::DrawFrame();
        benchmark::DoNotOptimize(Graphics::WindowPicture()->Read());
        Graphics::Close();
    }
    World::Reset();
}
// Real time also counts the waiting, which CPU time would leave out.
BENCHMARK(FirstFrame)->Name("first frame without a display")->Unit(benchmark::kMillisecond)->UseRealTime();

BENCHMARK(StillProps)->Name("3,000 still props in 100 materials")->Unit(benchmark::kMicrosecond);

}
