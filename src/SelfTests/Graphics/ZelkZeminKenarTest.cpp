/*
 * Films the edge of a carpet during a slight turn of the camera and counts the near-white and
 * near-black pixels along it, once for each changed look. FindCarpet picks the mesh, Steps sets up
 * the view, Variants prepares pairs of change and restore, and Measure applies one pair, takes its
 * frames and judges them. Only the dark count decides; the bright one is merely told. The looks
 * alter things that the whole scene shares, such as shader globals, lights and volumes, so each
 * must be undone before the next begins.
 */
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Physics/Physics.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Shader.h"
#include "Engine/Render/Volume.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkMalzeme.h"
#include "SelfTests/Pixels.h"
#include "SelfTests/Scenario.h"

#include <cmath>
#include <numeric>
#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::MeshRenderer;
using Engine::Ref;
using Engine::Routine;
using Engine::Vec3;
using Grafik::ZelkMalzeme;

/// Carpets on the ground have no dark fringe. One look after the other is changed; a fault that is put in proves that the check
/// would see one.
class ZelkZeminKenarTest final : public Scenario {
public:
    static constexpr float KoyuEsik = 5;    // dark pixels along the edge of a frame of 1080 lines, on average

    /// Near-white pixels, or near-black ones, in a band along a closed outline.
    static int32_t EdgeBright(const Engine::Picture& picture, const std::vector<Vec2>& outline, bool dark);

private:
    // Clean must stay below the threshold, ShowsFault must reach it, and Told is written down
    // without a judgement.
    enum class Verdict { Clean, ShowsFault, Told };
    struct Variant {
        std::string Name;
        Verdict Wanted;
        // Restore can run twice, at the end of Measure and again through undo. It must therefore
        // set fixed values and not toggle anything.
        std::function<void()> Change, Restore;
    };
    Routine Steps() override;
    void FindCarpet();
    void TellSurroundings(const Engine::Bounds& bounds);
    std::vector<Variant> Variants();
    Routine Measure(Variant variant);
    std::vector<Vec2> Outline() const;

    Ref<MeshRenderer> _carpet;
};

namespace {

const Scenario::Entry<ZelkZeminKenarTest>
    zeminKenarTest({.Switch = "-zelkZeminKenarTest", .Kind = ScenarioKind::Hosted, .MostSeconds = 300, .Host = "-zelkW5Offline"});

constexpr std::string_view Carpet = "DiHua";
// Where each look starts its turn, so that all of them are measured from the same angles.
constexpr float Yaw = 35;

}

int32_t ZelkZeminKenarTest::EdgeBright(const Engine::Picture& picture, const std::vector<Vec2>& outline, bool dark)
{
    // A reach of 3 gives a square of 7 x 7 pixels around each point of the outline, which allows
    // for an edge that isn't exactly where the outline runs.
    constexpr int reach = 3, bright = 200, black = 45;
    // The squares of neighbouring points overlap widely; this keeps a pixel from being counted
    // more than once.
    std::set<std::pair<int, int>> seen;
    int32_t count = 0;
    for (size_t i = 0; i < outline.size(); i++) {
        // The remainder leads from the last corner back to the first and so closes the outline.
        const Vec2 from = outline[i], way = outline[(i + 1) % outline.size()] - from;
        // Steps are at most a pixel apart: a side of 10.2 pixels gets 11. The lower limit of 1
        // keeps two equal corners from dividing by zero.
        const int steps = std::max(int(std::ceil(way.Length())), 1);
        for (int step = 0; step <= steps; step++) {
            const Vec2 at = from + way * (float(step) / float(steps));
            for (int y = int(at.Y) - reach; y <= int(at.Y) + reach; y++)
                for (int x = int(at.X) - reach; x <= int(at.X) + reach; x++) {
                    // The insertion stands last, so only pixels inside the picture are remembered;
                    // it fails for one that was looked at before.
                    if (x < 0 || y < 0 || x >= picture.Width || y >= picture.Height || !seen.emplace(x, y).second)
                        continue;
                    const auto [r, g, b, a] = picture.At(x, y);
                    // Dark means that even the strongest channel is below 45, bright that even the
                    // weakest is above 200. A strong red such as (220, 30, 30) is neither.
                    count += dark ? std::max({r, g, b}) < black : std::min({r, g, b}) > bright;
                }
        }
    }
    return count;
}

Routine ZelkZeminKenarTest::Steps()
{
    // The check lives on rendered pixels, so without drawing it fails outright and doesn't pass
    // unmeasured.
    if (Engine::Application::IsBatch())
        co_return Fail("zemin kenarı: çizim kapalı");
    FindCarpet();
    if (!_carpet)
        co_return Fail("halı: yok");
    const Engine::Bounds bounds = _carpet->WorldBounds();
    // A box with separate corners for its six faces has 24 vertices, so more than that shows a
    // real floor mesh. The mesh itself must bear the name here, although FindCarpet also accepts
    // it on the parent.
    Check(Base::Contains(_carpet->MyNode().Name, Carpet) && _carpet->Mesh()->Data().Vertices.size() > 24,
          Format("ölçülen nesne gerçek döşeme: {0}, {1} köşe, malzeme {2}", _carpet->MyNode().Name,
                 _carpet->Mesh()->Data().Vertices.size(), _carpet->Material() ? _carpet->Material()->Name : ""));
    TellSurroundings(bounds);
    const auto& rig = client->camRig;
    // The rig gets a node of its own to look at, so the view stands still by the carpet and
    // doesn't follow the former target; undo gives that one back.
    undo.Set(rig, &Game::ZelkFollowCamera::target, Engine::Node::Create("ZeminKenarHedef"));
    rig->target->SetPosition({bounds.Center.X - 4, bounds.Max().Y, bounds.Center.Z - 4});
    rig->distance = 16;
    rig->yaw = Yaw;
    rig->SnapNow();
    co_await Frames(10);
    co_await DrawnFrame();
    // The list is built once, before the first change, so the values it remembers for restoring
    // are those of the untouched scene.
    for (const Variant& variant : Variants()) {
        undo.Later(variant.Restore);    // also when it breaks off
        co_await Measure(variant);
    }
}

/// What lies beside the carpet and below its edge, and how it is drawn.
void ZelkZeminKenarTest::TellSurroundings(const Engine::Bounds& bounds)
{
    constexpr float near = 0.5f, beyond = 0.3f, height = 50, way = 200;
    constexpr int32_t most = 30;
    int32_t told = 0;
    for (const Ref<MeshRenderer>& renderer : Engine::FindAll<MeshRenderer>()) {
        const Engine::Bounds other = renderer->WorldBounds();
        // Two boxes touch on an axis if their centres are no further apart than the sum of their
        // half sizes. With half sizes 6 and 1 and the margin of 0.5, a neighbour is told up to 7.5
        // away.
        const Vec3 gap = other.Center - bounds.Center, reach = other.Extents + bounds.Extents;
        // The counter stands last in the condition, so only real neighbours use up the limit of
        // 30.
        if (renderer == _carpet || std::abs(gap.X) > reach.X + near || std::abs(gap.Y) > reach.Y + near
            || std::abs(gap.Z) > reach.Z + near || ++told > most)
            continue;
        Step(Format("# komşu {0} y {1:0.000}..{2:0.000} malzeme {3}", renderer->MyNode().Name, other.Min().Y, other.Max().Y,
                    renderer->Material() ? renderer->Material()->Name : "-"));
    }
    // A ray straight down, 0.3 beyond the carpet's side, finds the height of the ground there.
    // Compared with the carpet's own heights it shows how far the edge stands above the ground or
    // lies in it.
    const auto hit =
        Engine::Physics::RayFirst({{bounds.Max().X + beyond, bounds.Max().Y + height, bounds.Center.Z}, {0, -1, 0}}, way);
    Step(Format("# halı y {0:0.000}..{1:0.000}, kenar dışı zemin (ışın) y {2} ({3})", bounds.Min().Y, bounds.Max().Y,
                hit ? Format("{0:0.000}", hit->Point.Y) : "-", hit ? hit->Collider->MyNode().Name : "-"));
    Step(Format("# kademe {0}, MSAA {1}, post {2}, AA {3}, malzeme yükseltme {4}", Grafik::ZelkGrafik::CurrentIndex,
                client->cam->Multisampling, client->cam->PostProcessing, client->cam->Antialiasing, ZelkMalzeme::Enabled));
}

/// The one nearest to the view.
void ZelkZeminKenarTest::FindCarpet()
{
    const Ref<Engine::Node> target = client->camRig->target;
    const Vec3 at = target ? target->WorldPosition() : Vec3();
    float nearest = 0;
    for (const Ref<MeshRenderer>& renderer : Engine::FindAll<MeshRenderer>()) {
        const Ref<Engine::Node> parent = renderer->MyNode().Parent();
        // The name may be on the mesh's own node or on the parent it hangs under.
        if (!Base::Contains(renderer->MyNode().Name, Carpet) && !(parent && Base::Contains(parent->Name, Carpet)))
            continue;
        const float away = (renderer->WorldBounds().Center - at).Length();
        // The first match is taken at any distance. nearest starts at 0, and without this no
        // carpet would ever be nearer.
        if (!_carpet || away < nearest) {
            _carpet = renderer;
            nearest = away;
        }
    }
}

std::vector<ZelkZeminKenarTest::Variant> ZelkZeminKenarTest::Variants()
{
    const auto nothing = [] {};
    // Makes the pair for one shader global: the first function sets the value, the second brings
    // back what is read here and now. A global that nobody has set goes back to 0.
    const auto global = [](const char* name, float value) {
        const float before = Engine::Shader::Globals().Has(name) ? Engine::Shader::Globals().Float(name) : 0;
        return std::pair<std::function<void()>, std::function<void()>>{
            [name, value] { Engine::Shader::Globals().SetFloat(name, value); },
            [name, before] { Engine::Shader::Globals().SetFloat(name, before); }};
    };
    const Ref<Engine::Camera> camera = client->cam;
    const Ref<MeshRenderer> carpet = _carpet;
    const auto [flat, embossed] = global("_ZelkOtoNormal", 0);
    const auto [dull, shiny] = global("_ZelkOtoParlak", 0);
    // The fault that is put in. If the dark count doesn't reach the threshold with it, the
    // measurement is blind and its clean results prove nothing.
    const auto [broken, guarded] = global("_ZelkTurevKorumaYok", 1);

    std::vector<std::pair<Ref<Engine::Light>, Engine::Light::Shadows>> lights;
    for (const Ref<Engine::Light>& light : Engine::FindAll<Engine::Light>())
        if (light->Kind == Engine::Light::Kind::Directional)
            lights.emplace_back(light, light->ShadowMode);
    std::vector<std::pair<Ref<Engine::Volume>, std::shared_ptr<const Engine::VolumeProfile>>> volumes;
    for (const Ref<Engine::Volume>& volume : Engine::FindAll<Engine::Volume>())
        if (volume->Profile)
            volumes.emplace_back(volume, volume->Profile);
    // Works on a copy, as other renderers may use the same material and would turn white along
    // with the carpet.
    const auto white = std::make_shared<Engine::Material>(*carpet->Material()->Copy());
    white->SetTexture("_BaseMap", Engine::Texture::White());
    // The mesh data is copied too, so the new normals leave the original mesh as it was for the
    // restore.
    Engine::MeshData shape = carpet->Mesh()->Data();
    shape.ComputeNormals();
    const auto smooth = std::make_shared<Engine::Mesh>(std::move(shape));

    // The first look changes nothing and gives the figures to compare the others with. The
    // functions outlive this method, so they capture by value, and each was is read here, before
    // any change.
    return {
        {"taban", Verdict::Clean, nothing, nothing},
        {"msaa1", Verdict::Clean, [=] { camera->Multisampling = false; },
         [=, was = camera->Multisampling] { camera->Multisampling = was; }},
        {"postyok", Verdict::Clean, [=] { camera->PostProcessing = false; },
         [=, was = camera->PostProcessing] { camera->PostProcessing = was; }},
        {"aayok", Verdict::Clean, [=] { camera->Antialiasing = 0; },
         [=, was = camera->Antialiasing] { camera->Antialiasing = was; }},
        {"otonormalyok", Verdict::Told, flat, embossed},
        {"parlakyok", Verdict::Told, dull, shiny},
        {"golgeyok", Verdict::Told,
         [=] {
             for (const auto& [light, mode] : lights)
                 light->ShadowMode = Engine::Light::Shadows::None;
         },
         [=] {
             // The restore may run late, through undo, so each light is tested before it is
             // touched.
             for (const auto& [light, mode] : lights)
                 if (light)
                     light->ShadowMode = mode;
         }},
        {"ssaoyok", Verdict::Told,
         [=] {
             for (const auto& [volume, profile] : volumes) {
                 // A profile can be shared between volumes, so a copy gets the changed value and
                 // the volume is pointed at it; the restore only has to put the old profile back.
                 auto open = std::make_shared<Engine::VolumeProfile>(*profile);
                 open->Occlusion = 0;
                 volume->Profile = std::move(open);
             }
         },
         [=] {
             for (const auto& [volume, profile] : volumes)
                 if (volume)
                     volume->Profile = profile;
         }},
        {"beyazdoku", Verdict::Told, [=] { carpet->SetMaterial(white); },
         [=, was = carpet->Material()] {
             if (carpet)
                 carpet->SetMaterial(was);
         }},
        {"normalduz", Verdict::Told, [=] { carpet->SetMesh(smooth); },
         [=, was = carpet->Mesh()] {
             if (carpet)
                 carpet->SetMesh(was);
         }},
        {"yapayhata", Verdict::ShowsFault, broken, guarded},
        {"malzemeyok", Verdict::Told, [] { ZelkMalzeme::SetEnabled(false); },
         [was = ZelkMalzeme::Enabled] { ZelkMalzeme::SetEnabled(was); }},
    };
}

// Projects a square of 12 x 12 in the carpet's own coordinates, slightly above its surface. The
// size is fixed and not read from the mesh, so for a carpet of other measures the band would miss
// the edge.
std::vector<Scenario::Vec2> ZelkZeminKenarTest::Outline() const
{
    constexpr float half = 6, above = 0.1f;
    std::vector<Vec2> outline;
    for (const Vec3& corner :
         {Vec3{-half, above, -half}, Vec3{half, above, -half}, Vec3{half, above, half}, Vec3{-half, above, half}}) {
        const Vec3 at = client->cam->WorldToScreen(_carpet->MyNode().ToWorld(corner));
        outline.push_back({at.X, at.Y});
    }
    return outline;
}

Routine ZelkZeminKenarTest::Measure(Variant variant)
{
    constexpr int32_t usual = 24;
    constexpr float turn = 0.15f;
    // Between 1 and 24 frames: the argument can only shorten the run, and the divisions by frames
    // below never meet a zero.
    const int32_t frames = std::clamp(IntArg("-zelkZeminKare", usual), 1, usual);
    // A picture of 540 lines gets half the threshold, 2.5.
    const float most = KoyuEsik * float(height) / 1080;    // the outline is as much shorter
    variant.Change();
    // One frame for the change to take hold, so that the first picture already shows it.
    co_await Engine::NextFrame();
    std::vector<int32_t> bright;
    int32_t dark = 0;
    for (int32_t frame = 0; frame < frames; frame++) {
        // Fewer frames are spread over about the same turn: all 24 go up to 23 * 0.15 = 3.45
        // degrees, while with 6 the frame 1 stands at 1 * 24 / 6 = 4 steps, 0.6 degrees.
        client->camRig->yaw = Yaw + turn * float(frame * usual / frames);
        // The rig must have moved the camera to the new angle before the picture is rendered.
        co_await Engine::NextFrame();
        client->cam->Render();
        const Engine::Picture picture = client->cam->Target->Read();
        // Taken anew for each frame, from the same camera position as the picture, because the
        // turn shifts the corners on the screen.
        const std::vector<Vec2> outline = Outline();
        bright.push_back(EdgeBright(picture, outline, false));
        dark += EdgeBright(picture, outline, true);
        // Frame 12 exists only in runs of 13 frames or more; shorter ones save just the first two
        // pictures at most.
        if (frame == 0 || frame == 1 || frame == 12)
            Base::Files::Write(ShotPath(Format("zemin_{0}_{1:00}.png", variant.Name, frame)), picture.Png(false));
    }
    // Put back before the judgement, so the next look starts from the normal scene however this
    // one turns out.
    variant.Restore();
    const float average = float(dark) / float(frames);
    const std::string line =
        Format("{0}: kenar bandında parlak piksel / kare {1} (ort {2:0.0}); koyu (maks kanal < 45) ort {3:0.0}", variant.Name,
               List(bright, " "), float(std::reduce(bright.begin(), bright.end())) / float(frames), average);
    // Looks that are only told can't fail the test; their line is there to show which setting
    // moves the figures.
    if (variant.Wanted == Verdict::Told)
        Step(line);
    else if (variant.Wanted == Verdict::Clean)
        Check(average < most, line + Format(" — eşik < {0:0.0}", most));
    else
        Check(average >= most,
              line
                  + Format(" — eşik {0:0.0}: yapay hata {1}", most,
                           average >= most ? "eşiği aşıyor (ölçüm kırmızı verirdi)" : "eşiği AŞMIYOR — ölçüm kör"));
}

}
