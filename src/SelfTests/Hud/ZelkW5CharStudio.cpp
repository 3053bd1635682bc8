/*
 * Takes the pictures of one profession after another on a stage of its own. Steps fixes the time
 * step and builds rig, lights and camera; Portray then clones a model, collects its bones and
 * clips, saves the still and the head, and records the rest pose. Only after that can the jobs
 * read from the arguments be framed together and filmed one by one, since posing and framing rest
 * on those records. Film writes the numbered pictures and starts the effects at the clips'
 * beginnings.
 */
#include "SelfTests/Hud/ZelkW5CharStudio.h"

#include "Base/Files.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Animation/Controller.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Renderer.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxCatalog.h"

#include <filesystem>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Quat;
using Engine::Ref;
using Engine::Routine;
using Engine::Application::Argument;
using Engine::Application::HasArgument;

namespace {

// Far from anything near the world's origin: the camera sees no further than 50, so none of that
// gets into the pictures.
constexpr Engine::Vec3 Origin{0, -5000, 0};

const Scenario::Entry<ZelkW5CharStudio> w5CharStudio({.Switch = "-zelkW5Studio",
                                                      .Tag = "[W5-STUDIO]",
                                                      .Kind = ScenarioKind::Offline,
                                                      .Width = 1920,
                                                      .Height = 1440,
                                                      .LogsInItself = true,
                                                      .IsSurvey = true});

// Compares whole entries, so 1 isn't found in a list that has just 12.
bool Names(const std::string& list, std::string_view name)
{
    const auto names = Base::Split(list, ',');
    return std::ranges::find(names, name) != names.end();
}

}

/// "9:12,5:-3": those for this profession.
std::vector<float> ZelkW5CharStudio::ValuesFor(std::string_view argument, int32_t profession)
{
    std::vector<float> values;
    const std::string all = Argument(argument);
    for (const std::string_view each : Base::Split(all, ',', true)) {
        const auto parts = Base::Split(each, ':');
        // Entries without exactly one colon or with an unreadable number are passed over. Several
        // for one profession are all kept in order: yaw and tilt add them up, while the frame's
        // factor takes the last.
        if (const auto value = parts.size() == 2 ? Base::ParseFloat(parts[1]) : std::nullopt;
            value && parts[0] == std::to_string(profession))
            values.push_back(*value);
    }
    return values;
}

Routine ZelkW5CharStudio::Steps()
{
    // Registered before the step is set, so that the game gets its normal time back however the
    // scenario ends.
    undo.Later([] { Engine::Time::SetCaptureStep(0); });
    // Each frame now counts as 1/30 s however long drawing and saving take, which keeps effects in
    // step with the poses, as those are worked out from the frame's number.
    Engine::Time::SetCaptureStep(1.0f / FramesPerSecond);
    shotFolder = Argument("-zelkW5Out", (std::filesystem::path(shotFolder) / "w5_karakter").string());
    std::filesystem::create_directories(shotFolder);
    BuildStage();
    const std::string professions = Argument("-zelkW5Prof", "9,12,2,5,0");
    for (const std::string_view each : Base::Split(professions, ',', true))
        if (const auto profession = Base::ParseInt(each))
            co_await Portray(*profession);
    Step("bitti");
}

void ZelkW5CharStudio::BuildStage()
{
    constexpr struct {
        const char* Name;
        Engine::Color Colour;
        float Strength;
        Vec3 Turn;
    } lights[] = {{"Ana", {1, 0.95f, 0.88f, 1}, 1.25f, {25, 200, 0}},
                  {"Kenar", {0.75f, 0.85f, 1, 1}, 0.8f, {15, 20, 0}},
                  {"Dolgu", {1, 0.9f, 0.8f, 1}, 0.4f, {-10, 160, 0}}};
    _rig = Node::Create("StudioRig");
    _rig->SetPosition(Origin);
    for (const auto& each : lights) {
        const auto light = _rig->AddChild(each.Name)->Add<Engine::Light>();
        light->Color = each.Colour;
        light->Intensity = each.Strength;
        light->MyNode().SetRotation(Quat::Euler(each.Turn.X, each.Turn.Y, each.Turn.Z));
    }
    _camera = _rig->AddChild("StudioCam")->Add<Engine::Camera>();
    _camera->Target = std::make_shared<Engine::RenderTexture>(width, height, 24, 4);
    _camera->ClearMode = Engine::Camera::Clear::Color;
    if (HasArgument("-zelkW5Debug"))
        _camera->Background = {0.2f, 0.3f, 0.5f, 1};
    _camera->PostProcessing = false;    // it would fill the clear ground
    _camera->Secluded = true;
    _camera->FieldOfView = 24;
    _camera->Near = 0.05f;
    _camera->Far = 50;
    _camera->SetEnabled(false);    // it draws when it is asked to
    // Effects that ask for a camera get the one on the stage while the scenario runs.
    undo.Set(Fx::ZelkFxEffect::CameraProvider, [camera = _camera] { return camera; });
    if (!HasArgument("-zelkW5NoFx")) {
        _effects = Node::Create("StudioFx")->Add<Fx::ZelkCombatFx>();
        _effects->hitFx = _effects->levelFx = false;
    }
}

// The order matters throughout: wings go off before _parts is recorded, the rest pose is sampled
// before _rest, _yaw and _hips are read from it, and FrameJobs sets the camera that Film then
// leaves alone.
Routine ZelkW5CharStudio::Portray(int32_t profession)
{
    const auto* const look = Game::ZelkClassCatalog::Get(profession);
    if (look && look->HasModel())
        look->LoadModel([](const auto&) {});
    // An unknown profession ends the wait at once, and a model that doesn't come ends it after 60
    // s; both then have no template and are reported below.
    co_await Await([look] { return !look || look->ModelReady(); }, 60);
    const auto model = look ? look->Template() : nullptr;
    if (!model)
        co_return Step(Format("meslek {0}: katalog kaydı ya da modeli yok", profession));
    _model = model->Clone(_rig);
    _bones.clear();
    // Collects depth first, parents before their children. The lambda is handed to itself because
    // it can't call itself by name.
    const auto collect = [this](const auto& self, Node& node) -> void {
        node.EachChild([&](Node& child) {
            _bones.push_back(&child);
            self(self, child);
        });
    };
    collect(collect, *_model);
    // A running animator would write its own pose over the sampled ones.
    if (const auto animator = _model->FindBelow<Engine::Animator>(true))
        animator->SetEnabled(false);
    FixMaterials(Argument("-zelkW5FaceFix", "0"));
    if (const std::string wingless = Argument("-zelkW5NoWings"); wingless == "all" || Names(wingless, std::to_string(profession)))
        for (const auto& part : _model->All<Engine::Renderer>(true))
            if (IsWing(part->MyNode().Name))
                part->SetEnabled(false);

    _clips.clear();
    // States may share a clip, which is kept once. The order of the states remains, so the first
    // clip can stand in for idle below.
    if (const auto controller = look->Controller())
        for (const auto& state : controller->States())
            if (state.Clip && std::ranges::find(_clips, state.Clip) == _clips.end())
                _clips.push_back(state.Clip);
    ListClips(profession);
    // Idle is the first clip with this in its name, in upper or lower case, else the first clip of
    // all, else none; then the model keeps the pose it came with.
    const auto breath = std::ranges::find_if(
        _clips, [](const ClipPtr& clip) { return Base::FindIgnoreCase(clip->Name, "ZhanDouHuXi") != std::string::npos; });
    const ClipPtr idle = breath != _clips.end() ? *breath : _clips.empty() ? nullptr : _clips.front();
    if (idle)
        Engine::Sample(*idle, 0.2f, *_model);
    co_await Engine::NextFrame();
    const std::string frame = FrameStill();
    if (HasArgument("-zelkW5Debug"))
        Describe();
    Save(Format("still_{0}.png", profession));
    // At 18 degrees and 1.1 m the picture is about 2 * 1.1 * tan 9° ≈ 0.35 m high. The usual angle
    // has to come back afterwards, because Place works out its distance from it.
    if (const auto head = Bone("Head")) {
        const Vec3 at = head->WorldPosition() + Vec3{0, 0.04f, 0};
        const float usual = std::exchange(_camera->FieldOfView, 18);
        _camera->MyNode().SetWorldPosition(at + Vec3{0, 0, 1.1f});
        _camera->MyNode().LookAt(at);
        Save(Format("kafa_{0}.png", profession));
        _camera->FieldOfView = usual;
    }
    Step(Format("meslek {0} {1}: {2} klip, bekleme={3}, sınır={4}, malzeme: {5}", profession, look->figure, _clips.size(),
                idle ? idle->Name : "", frame, Materials()));

    const std::vector<Job> jobs = JobsOf(profession);
    // A job named "bekleme" provides the rest pose, from the start of its first clip, so attacks
    // begin and end in the same stance as the waiting film; without such a job idle does.
    const auto resting = std::ranges::find(jobs, "bekleme", &Job::Name);
    if (const ClipPtr rest = resting != jobs.end() ? resting->Clips.front() : idle)
        Engine::Sample(*rest, 0, *_model);
    Step(Format("meslek {0} dinlenme pozu: {1} (bekleme önizleme: {2})", profession,
                resting != jobs.end() ? resting->Clips.front()->Name
                : idle                ? idle->Name
                                      : "",
                idle ? idle->Name : ""));
    // PoseAt begins each frame with this pose, so it has to be recorded before the first job is
    // framed.
    _rest = Capture();
    _parts.clear();
    // Hidden parts are recorded too, with wings already off, so going back to rest doesn't bring
    // those back.
    for (const auto& part : _model->All<Engine::Renderer>(true))
        _parts.emplace_back(part, part->Enabled());
    // The heading at rest is what Face turns every frame back to; the argument's degrees shift it
    // for all jobs alike.
    _yaw = Yaw();
    for (const float turn : ValuesFor("-zelkW5Yaw", profession))
        _yaw += turn;
    // Without a pelvis the stage's origin stands in, and Face then leaves the position as it is.
    const Vec3 hips = Bone("Pelvis") ? Bone("Pelvis")->WorldPosition() : Origin;
    _hips = {hips.X, hips.Z};
    if (!jobs.empty())
        co_await FrameJobs(profession, jobs);
    for (const Job& job : jobs)
        co_await Film(profession, job);
    _model->Destroy();
    co_await Engine::NextFrame();
}

// ---- movements

void ZelkW5CharStudio::ListClips(int32_t profession) const
{
    std::string lines;
    for (const ClipPtr& clip : _clips)
        lines += Format("{0}\t{1:0.000}\t{2}\n", clip->Name, clip->Length, clip->Loops ? "dongu" : "");
    Base::Files::Write(ShotPath(Format("klipler_{0}.txt", profession)), lines);
}

// Takes the full name or its end behind an underscore: "GongJi_001" finds "x_GongJi_001", but not
// "xGongJi_001". If several fit, the first in _clips wins.
ZelkW5CharStudio::ClipPtr ZelkW5CharStudio::FindClip(std::string_view name) const
{
    for (const ClipPtr& clip : _clips)
        if (clip->Name == name || clip->Name.ends_with("_" + std::string(name)))
            return clip;
    return {};
}

/// "PROFESSION:NAME=CLIP+CLIP@SECONDS"; without a name the clips name it. A single clip with a time loops.
std::vector<ZelkW5CharStudio::Job> ZelkW5CharStudio::JobsOf(int32_t profession)
{
    std::vector<Job> jobs;
    const std::string all = Argument("-zelkW5Clips"), prefix = Format("{0}:", profession);
    for (const std::string_view each : Base::Split(all, ',', true)) {
        if (!each.starts_with(prefix))
            continue;
        std::string_view rest = each.substr(prefix.size());
        float seconds = 0;
        // An unreadable time counts as 0, and the job then lasts as long as its clips.
        if (const size_t at = rest.find('@'); at != rest.npos && at > 0) {
            seconds = Base::ParseFloat(rest.substr(at + 1)).value_or(0);
            rest = rest.substr(0, at);
        }
        const size_t equals = rest.find('=');
        const bool isNamed = equals != rest.npos && equals > 0;
        // Without a name, the clips' text as far as the '@' serves, made fit for a file name
        // because Film names a folder after it.
        Job job{.Name = Base::SafeFileName(rest.substr(0, isNamed ? equals : rest.npos))};
        float length = 0;
        for (const std::string_view name : Base::Split(rest.substr(isNamed ? equals + 1 : 0), '+')) {
            job.Clips.push_back(FindClip(name));
            length += job.Clips.back() ? job.Clips.back()->Length : 0;
        }
        // One missing clip drops the whole job, as the rest would run together wrongly; the other
        // jobs go on.
        if (std::ranges::find(job.Clips, nullptr) != job.Clips.end()) {
            Step("klip yok: " + std::string(each));
            continue;
        }
        job.Loops = job.Clips.size() == 1 && seconds > 0;
        // "bekleme=ZhanDouHuXi@2" gives 2 * 30 = 60 frames and loops; two clips of 0.8 s and 1 s
        // without a time give 54 and don't. For several clips a given time sets the length
        // instead, cutting them short or holding the last pose. At least one frame is left.
        job.Frames = std::max(1, Base::RoundToInt((seconds > 0 ? seconds : length) * FramesPerSecond));
        jobs.push_back(std::move(job));
    }
    return jobs;
}

/// The effects of an attack, by the skill that has this movement, else by the class; -1: none.
int32_t ZelkW5CharStudio::GraphOf(int32_t profession, const std::string& clip) const
{
    const auto& look = *Game::ZelkClassCatalog::Get(profession);
    // Sorted and without duplicates, so the choice doesn't hang on the order of the skills: the
    // lowest graph for which the catalog has effects wins, else the lowest of all.
    std::set<int32_t> graphs;
    if (const auto* const skills = Skills::ZelkSkillDb::DataFor(profession))
        for (const auto& skill : skills->skills)
            for (const auto& level : skill.levels)
                if (level.anim == clip && level.graph >= 0)
                    graphs.insert(level.graph);
    const auto& catalog = Fx::ZelkFx::Catalog();
    for (const int32_t graph : graphs)
        if (catalog && !catalog->AttackEffects(look.figure, graph).empty())
            return graph;
    if (!graphs.empty())
        return *graphs.begin();
    // A clip that isn't among the attacks gets the list's size as its index, which fails the test
    // below and gives -1. Taking the smaller size also covers attacks without a graph.
    const auto attack = size_t(std::ranges::find(look.attackAnims, clip) - look.attackAnims.begin());
    return attack < std::min(look.attackAnims.size(), look.attackGraphs.size()) ? look.attackGraphs[attack] : -1;
}

Routine ZelkW5CharStudio::Film(int32_t profession, Job job)
{
    constexpr int32_t blendOut = 7, mostTail = 36, fadeOut = 12, faint = 40;
    const auto folder = std::filesystem::path(shotFolder) / Format("{0}_{1}", profession, job.Name);
    std::error_code none;
    // The error code keeps a folder that isn't there yet from throwing.
    std::filesystem::remove_all(folder, none);    // pictures of an earlier run
    std::filesystem::create_directories(folder);

    std::map<int32_t, int32_t> begins;    // effects, by the frame
    // Loops and jobs whose name isn't in the list go without effects; their pictures are saved
    // from the body's layer alone.
    const bool hasEffects = _effects && !job.Loops && Names(Argument("-zelkW5FxClips", "saldiri,beceri"), job.Name);
    // Each clip's effects begin where the clip does: after a clip of 0.8 s, those of the second
    // start at frame 24.
    for (float at = 0; const ClipPtr& clip : job.Clips) {
        if (const int32_t graph = hasEffects ? GraphOf(profession, clip->Name) : -1; graph >= 0)
            begins[Base::RoundToInt(at * FramesPerSecond)] = graph;
        at += clip->Length;
    }
    std::vector<std::string> graphs;
    for (const auto& [frame, graph] : begins)
        graphs.push_back(Format("kare {0} → {1}", frame, graph));
    if (hasEffects)
        Step(Format("klip {0}:{1} efekt grafları: {2}", profession, job.Name, graphs.empty() ? "yok" : Base::Join(graphs, ", ")));
    // A job of 54 frames has 54 + 7 = 61 with the way back to rest, and up to 61 + 36 = 97 if
    // effects have to die away.
    const int32_t body = job.Frames + (job.Loops ? 0 : blendOut), all = body + (begins.empty() ? 0 : mostTail);
    int32_t written = 0;
    for (bool shines = true; written < all && shines; written++) {
        if (const auto graph = begins.find(written); graph != begins.end()) {
            const std::string& figure = Game::ZelkClassCatalog::Get(profession)->figure;
            const int32_t played = _effects->PlayAttackFx(figure, graph->second, _model, _model, "studio");
            Step(Format("  kare {0}: figür saldırısı {1} → {2} efekt", written, graph->second, played));
        }
        PoseAt(job, written);
        co_await Engine::NextFrame();
        PoseAt(job, written);
        // Full until the last 12 frames, then down evenly: 6 before the end gives 0.5, the last
        // one 1/12.
        const float fade = written < body ? 1 : std::min(1.0f, float(all - written) / fadeOut);
        Save((folder / Format("f_{0:00000}.png", written)).string(), hasEffects, fade);
        // Frames of the body are all written. In the tail, the first picture with fewer than 40
        // shining pixels is still saved and then ends the film; _lit comes from the Save just
        // above.
        shines = written < body || _lit >= faint;
    }
    if (_effects) {
        Step(Format("klip {0}:{1} efektler: döküm {2}, atlanan {3}", profession, job.Name, _effects->CastSpawned,
                    _effects->Skipped));
        // Leftover effects would otherwise shine into the next job's film, and the counts would
        // run on.
        Fx::ZelkFx::Clear();
        _effects->CastSpawned = _effects->Skipped = 0;
    }
    std::vector<std::string> clips;
    for (const ClipPtr& clip : job.Clips)
        clips.push_back(clip->Name);
    Step(Format("klip {0}:{1} {2} kare ({3}) → {4}", profession, job.Name, written, Base::Join(clips, "+"), folder.string()));
}

}
