/*
 * Keeps a list of running stuns and, while one is left, mixes the picture of the game's camera
 * with a stored sum of earlier ones. Start adds an entry; Begin, called before a camera draws,
 * ages the entries, gives them materials and their share of the mix, and enqueues the pass. Run
 * then handles the entries in turn, the result of one being the source of the next. All of them
 * work on the static list Insts.
 */
#include "Presentation/Grafik/ZelkSceneZonke.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Presentation/Grafik/ZelkOlumGri.h"

namespace Zelk::Grafik {

using namespace Engine;

namespace {

const StartHook sceneZonkeHook("ZelkSceneZonke", Wave::Earliest, &ZelkSceneZonke::Init);
const Property ScaleId("_ZelkZonkeScale"), SumId("_ZelkZonkeSum");

}

std::vector<ZelkSceneZonke::Inst> ZelkSceneZonke::Insts;
int ZelkSceneZonke::Frames = 0;
std::function<double()> ZelkSceneZonke::Clock = &Time::Real;
int64_t ZelkSceneZonke::_frame = -1;
uint32_t ZelkSceneZonke::_debugSeconds = 0;

float ZelkSceneZonke::Inst::Scale() const { return Total > 0 ? Base::Clamp01(Remaining / Total) : 0; }

const Base::Switch blurredFor("-zelkZonke", "begins with the blurred sight of the stunned", "SECONDS");

void ZelkSceneZonke::Init()
{
    Clear();
    Frames = 0;
    _frame = -1;
    Clock = &Time::Real;
    _debugSeconds = Base::ParseUInt(blurredFor.Value()).value_or(0);
    static Base::Subscription begin;
    begin = Camera::BeforeRender.Subscribe(&Begin);
}

void ZelkSceneZonke::Start(uint32_t seconds)
{
    // A full list is aged first, so that stuns that have run out make room; only if it is still
    // full does the one with the least time left give way.
    if (Insts.size() >= MostStuns) {
        Step(Clock());
        if (Insts.size() >= MostStuns)
            Insts.erase(std::ranges::min_element(Insts, {}, &Inst::Remaining));
    }
    Insts.push_back({.Total = float(seconds), .Remaining = float(seconds), .Last = Clock()});
    Base::Log::Info("[ZELK-ZONKE] 13227 sersemleme {0} sn (etkin örnek {1})", seconds, Insts.size());
}

void ZelkSceneZonke::Step(double now)
{
    for (Inst& inst : Insts) {
        // A clock that steps back counts as no time passed, so it can't lengthen a stun.
        inst.Remaining -= std::max(0.0f, float(now - inst.Last));
        inst.Last = now;
        if (inst.Remaining <= 0)
            Free(inst);
    }
    std::erase_if(Insts, [](const Inst& inst) { return inst.Remaining <= 0; });
}

void ZelkSceneZonke::Free(Inst& inst)
{
    inst.Sum = nullptr;
    inst.Mat = nullptr;
}

void ZelkSceneZonke::Clear() { Insts.clear(); }

// Looks the shader up only when an entry lacks a material, and then once for all of them. Each
// entry needs a material of its own, because its share and its sum are set on it.
bool ZelkSceneZonke::EnsureMaterials()
{
    std::shared_ptr<Shader> shader;
    for (Inst& inst : Insts) {
        if (inst.Mat)
            continue;
        if (!shader)
            shader = Shader::Find("Zelk/Shaders/ZelkSceneZonke");
        if (!shader)
            shader = Shader::Find("Hidden/ZELK/SceneZonke");
        if (!shader)
            return false;
        inst.Mat = std::make_shared<Material>(shader);
    }
    return true;
}

void ZelkSceneZonke::Begin(Camera& camera)
{
    // The exchange sets the seconds to zero, so the switch starts one stun only.
    if (const auto client = _debugSeconds ? ZelkOlumGri::Client() : nullptr; client && client->LastEnterRoom)
        Start(std::exchange(_debugSeconds, 0));
    if (Insts.empty() || !ZelkOlumGri::GameCamera(camera))
        return;
    if (!Systems::ZelkSystems::Instance || (ZelkOlumGri::Client() && !ZelkOlumGri::InWorld()))
        return Clear();
    // Several cameras may come by in one frame; only the first finds another frame number here and
    // ages the stuns.
    if (std::exchange(_frame, Time::Frame()) != Time::Frame())
        Step(Clock());
    if (Insts.empty())
        return;
    if (!EnsureMaterials()) {
        Base::Log::Warning("[ZELK-ZONKE] gölgelendirici yok: Zelk/Shaders/ZelkSceneZonke");
        return Clear();
    }
    // A stun of 4 seconds with 1 left gets 0.25.
    for (const Inst& inst : Insts)
        inst.Mat->SetFloat(ScaleId, inst.Scale());
    static ZonkePass pass;
    camera.Enqueue(pass);
    Frames++;
}

Color ZelkSceneZonke::Blend(const Color& scene, const Color& sum, float scale)
{
    return Lerp(scene, sum, Base::Clamp01(scale)).WithAlpha(1);
}

ZelkSceneZonke::ZonkePass::ZonkePass() : Pass(600, "ZELK 13227 Zonke") {}

void ZelkSceneZonke::ZonkePass::Run(CameraFrame& frame)
{
    const RenderTexture::Description look = frame.Like();
    for (Inst& inst : Insts) {
        if (!inst.Mat)
            continue;
        // A sum of another look can't be used further. The new one is marked First, so that its
        // undefined contents are never mixed in.
        if (!inst.Sum || inst.Sum->Look() != look) {
            inst.Sum = std::make_shared<RenderTexture>(look, "_ZelkZonkeSum");
            inst.Sum->Filter = Filter::Point;
            inst.First = true;
        }
        const auto source = frame.Color();
        if (std::exchange(inst.First, false)) {
            frame.DrawInto(inst.Sum);
            frame.Copy(source);
            continue;
        }
        inst.Mat->SetTexture(SumId, inst.Sum);
        // The material reads both the source and the sum, so the mix needs a third picture. It is
        // then copied into the sum, which is how older frames live on, and becomes the frame's
        // colour for the next entry.
        const auto blurred = Graphics::Temporary(look);
        frame.DrawInto(blurred);
        frame.FullScreen(source, *inst.Mat);
        frame.DrawInto(inst.Sum);
        frame.Copy(blurred);
        frame.SetColor(blurred);
    }
}

}
