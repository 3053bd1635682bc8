#include "Engine/Animation/Animator.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"

#include <benchmark/benchmark.h>

#include <ctime>

using namespace Zelk::Engine;

namespace {

constexpr int BoneCount = 32;

/// Every bone turns, the lowest one moves too.
std::shared_ptr<AnimationClip> Walk()
{
    AnimationClip clip{.Name = "Walk", .Length = 1, .Loops = true, .FrameCount = 31, .Targets = {}, .BlendShapes = {}};
    for (uint16_t bone = 0; bone < BoneCount; bone++) {
        clip.Targets.push_back("Bone" + std::to_string(bone));
        clip.Rotations.Moving.push_back(bone);
    }
    clip.Positions.Moving = {0};
    for (uint32_t frame = 0; frame < clip.FrameCount; frame++) {
        const float phase = float(frame) / 30;
        for (int bone = 0; bone < BoneCount; bone++)
            clip.Rotations.Frames.push_back(Quat::Euler(20 * std::sin(phase * 6.2832f + float(bone)), 0, 0));
        clip.Positions.Frames.push_back({0, 1 + 0.05f * std::sin(phase * 6.2832f), 0});
    }
    return std::make_shared<AnimationClip>(std::move(clip));
}

Ref<Node> Figure()
{
    const Ref<Node> figure = Scene::Templates().AddRoot("Figure");
    std::vector<Ref<Node>> bones;
    MeshData data = Mesh::Capsule()->Data();
    for (int i = 0; i < BoneCount; i++) {
        bones.push_back((i ? bones[size_t(i - 1) / 2] : figure)->AddChild("Bone" + std::to_string(i)));
        bones.back()->SetPosition({0, 0.1f, 0});
        data.BindPoses.push_back(bones.back()->World().Inverse());
    }
    for (size_t i = 0; i < data.Vertices.size(); i++)
        data.Weights.push_back({{uint16_t(i % BoneCount), 0, 0, 0}, {1, 0, 0, 0}});
    const auto renderer = figure->AddChild("Body")->Add<SkinnedMeshRenderer>();
    renderer->SetMesh(std::make_shared<Mesh>(std::move(data)));
    renderer->SetMaterial(std::make_shared<Material>(Shader::Find("ZELK/Model")));
    renderer->SetBones(bones);
    return figure;
}

double Spent(clockid_t clock)    // ms
{
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

/// A frame on the null device: figures in different phases, and a UI of 4,000 changing quads. Terrain and 2,000 particles
/// belong to it too, and are not built yet.
void Crowd(benchmark::State& state)
{
    World::Reset();
    Screen::PutSize(1920, 1080);
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 10, -60});
    Node::Create("Sun")->Add<Light>();

    const auto controller = std::make_shared<AnimationController>(
        std::vector<AnimationController::State>{{.Name = "Walk", .Clip = Walk(), .Next = {}}});
    const Ref<Node> pattern = Figure();
    for (int i = 0; i < state.range(0); i++) {
        const Ref<Node> figure = pattern->Clone();
        figure->SetPosition({float(i % 40) - 20, 0, float(i / 40)});
        const auto animator = figure->Add<Animator>();
        animator->SetController(controller);
        animator->Play(NameHash("Walk"), float(i) * 0.37f);
    }

    const Ref<Ui::Canvas> canvas = Ui::Canvas::Create("Canvas");
    std::vector<Ref<Ui::Image>> images;
    for (int i = 0; i < 4000; i++)
        images.push_back(
            Ui::Box::Create("Image", &canvas->Box(), {{}, {}, {}, {float(i % 80), float(i / 80)}, {8, 8}})->Add<Ui::Image>());
    float shade = 0;
    for (int i = 0; i < 3; i++)
        World::Frame(0.016f);
    const double main = Spent(CLOCK_THREAD_CPUTIME_ID), all = Spent(CLOCK_PROCESS_CPUTIME_ID);
    for (auto _ : state) {
        shade = shade < 1 ? shade + 0.01f : 0;
        for (const Ref<Ui::Image>& image : images)
            image->SetColor({shade, 1, 1, 1});
        World::Frame(0.016f);
    }
    using Counter = benchmark::Counter;
    state.counters["main thread ms"] = Counter(Spent(CLOCK_THREAD_CPUTIME_ID) - main, Counter::kAvgIterations);
    state.counters["all threads ms"] = Counter(Spent(CLOCK_PROCESS_CPUTIME_ID) - all, Counter::kAvgIterations);
    state.counters["draws"] = Graphics::Counted().DrawCalls;
    World::Reset();
}
BENCHMARK(Crowd)->Arg(150)->Arg(1000)->Unit(benchmark::kMicrosecond);

}
