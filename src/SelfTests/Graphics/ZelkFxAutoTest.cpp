/*
 * Plays a fixed list of effects one after another before a stage camera and checks that each can
 * be seen. Steps prepares the stage and a fixed frame step, then awaits Show for one item at a
 * time, so two effects of the gallery are not on stage together. Show places camera and fighter,
 * spawns the effect, grabs a picture at the item's moments and writes them as one strip. Its
 * measurements gather in _gallery, which Steps puts into the report after the last item.
 */
#include "Base/Files.h"
#include "Engine/Core/Time.h"
#include "Presentation/Fx/ZelkCameraShake.h"
#include "Presentation/Fx/ZelkFx.h"
#include "SelfTests/Graphics/EffectStage.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Picture;
using Engine::Routine;
using Engine::Vec3;
namespace Time = Engine::Time;

/// A gallery of effects: each one plays before a camera, is seen, and leaves a strip of three moments.
class ZelkFxAutoTest final : public Scenario {
    // Times are seconds since the spawn. They must rise, as Show can only wait forward, and there
    // must be at least one, as the last is read with back().
    struct Item {
        const char* File;
        int32_t Id;
        const char* What;
        int32_t Attack;    // of the fighter; 0: it stands by
        Vec3 At;
        std::vector<float> Times;
        float Distance;
        bool High = false;
    };
    Routine Steps() override;
    Routine Show(EffectStage* stage, Item item);

    Json _gallery = Json::MakeArray();
};

namespace {

const Scenario::Entry<ZelkFxAutoTest> fxAutoTest({.Switch = "-zelkFxGaleri",
                                                  .Tag = "[ZELK-FX]",
                                                  .Report = "tovu_fx_sonuc.json",
                                                  .Kind = ScenarioKind::Offline,
                                                  .LogsInItself = true});

constexpr int32_t OnFighter[] = {55118, 40348};    // they belong to the fighter, who stands in the middle for them

}

Routine ZelkFxAutoTest::Steps()
{
    const Item items[] = {
        {"kilic_savurma", 30134, "savaşçı üçlü vuruş 3. (birim 12 → saldırı 10040)", 3, {}, {0.36f, 0.44f, 0.52f}, 9, true},
        {"kilic_isabet", 12324, "savaşçı normal saldırı vuruşu (mermi 0)", 0, {0, 1, 1.2f}, {0.05f, 0.15f, 0.3f}, 4.5f},
        {"ates_topu", 81404, "ateş büyücüsü mermisi (uçuş, yerinde)", 0, {0, 1.2f, 1.5f}, {0.3f, 1, 2}, 4.5f},
        {"kamp_atesi", 100016, "kamp ateşi (ortam, harita nesnesi)", 0, {0, 0, 2.5f}, {0.5f, 1.5f, 3}, 6.5f},
        {"seviye", 40348, "seviye atlama (ana karakter)", 0, {}, {0.3f, 0.9f, 1.8f}, 6},
        {"canavar_vurus", 55118, "canavar vuruşu oyuncuda (mermi 202)", 0, {0, 1, 0}, {0.05f, 0.2f, 0.45f}, 4.5f},
        {"ucluvurus_1", 30135, "üçlü vuruş 1. (birim 10 → 10000)", 1, {}, {0.1f, 0.25f, 0.4f}, 5.5f},
        {"sanlianzhan", 10038, "beceri 1001002 SanLianZhan dökümü", 2, {}, {0.3f, 0.7f, 1.2f}, 7},
        {"hengsao", 55465, "beceri 1001005 HengSaoQianJun", 3, {}, {0.2f, 0.45f, 0.8f}, 7},
        {"fener", 71047, "harita: Scene_huo_deng_001 (ateş feneri)", 0, {0, 0, 2}, {0.5f, 1.5f, 3}, 6},
        {"selale", 85367, "harita: TX_CJ_xinpubu01 (şelale)", 0, {0, 0, 3}, {0.5f, 1.5f, 3}, 14},
        {"isik", 30350, "harita: TX_CJ_GuangDian_002 (ışık noktaları)", 0, {0, 0, 2}, {0.5f, 1.5f, 3}, 8},
        {"yijianzhan", 41508, "beceri 1001000 YiJianZhan (onlyCreate)", 1, {}, {0.15f, 0.35f, 0.6f}, 7},
    };
    EffectStage stage(*this, 640, 480);
    co_await stage.AwaitFighter();
    // Queued before the step is changed, so the change is at no point without its undo.
    undo.Later([] { Time::SetCaptureStep(0); });
    Time::SetCaptureStep(1 / 30.0f);
    co_await DrawnFrame();
    for (const Item& item : items)
        co_await Show(&stage, item);
    AddJson("gallery", std::move(_gallery));
    // These are running totals of the effect classes, read once after the last item; they are not
    // split by item.
    AddJson("counters", Json::MakeObject()
                            .Set("spawned", Fx::ZelkFx::Spawned)
                            .Set("reused", Fx::ZelkFx::Reused)
                            .Set("dropped", Fx::ZelkFx::Dropped)
                            .Set("missing", Fx::ZelkFx::Missing)
                            .Set("shakes", Fx::ZelkCameraShake::Fired));
}

// Ends early when the catalogue lacks the id or nothing spawns; such an item adds no entry to
// _gallery. The item comes by value, so the coroutine holds its own copy across its waits.
Routine ZelkFxAutoTest::Show(EffectStage* stage, Item item)
{
    constexpr float eye = 0.8f, eyeOfAttacks = 1, late = 1.25f, barelySeen = 0.0005f;
    if (!Fx::ZelkFx::Has(item.Id))
        co_return Fail(Format("galeri: {0} katalogda yok", item.Id));
    co_await Await([&] { return Fx::ZelkFx::Hazir(item.Id); }, 20);
    const Vec3 at = EffectStage::Origin + item.At;
    stage->LookAt(at + Vec3{0, item.Attack > 0 ? eyeOfAttacks : eye, 0},
                  item.High ? Vec3{0.4f, 1.3f, -1} : Vec3{0.55f, 0.55f, -1}, item.Distance);
    if (stage->Fighter) {
        // An attack puts the fighter in the middle, where its effect plays; 40348 and 55118 have
        // Attack 0 and get there through OnFighter. For the others it stands 1.6 to the side.
        // Attack 3 becomes the act Saldir3.
        const bool isInMiddle = item.Attack > 0 || std::ranges::find(OnFighter, item.Id) != std::end(OnFighter);
        stage->Fighter->SetPosition({isInMiddle ? 0 : -1.6f, 0, 0});
        stage->Act(item.Attack > 0 ? Format("Saldir{0}", item.Attack) : "Bekle");
    }
    std::vector<Picture> panels;
    float seen = 0;
    const auto effect = Fx::ZelkFx::Spawn(item.Id, at, {});
    if (!effect)
        co_return Fail(Format("galeri: {0} başlatılamadı", item.Id));
    effect->forceStopAt = -1;
    int32_t mostParticles = 0, mostSystems = 0;
    const double start = Time::Now();
    for (const float time : item.Times) {
        // At 1/30 s a frame, a moment of 0.05 is taken on the second frame, at about 0.067, and
        // 0.1 on the third. The 0.0001 accepts a frame that rounding leaves a hair short, instead
        // of waiting for one more.
        while (Time::Now() - start < time - 0.0001f) {
            mostParticles = std::max(mostParticles, effect->AliveParticles());
            if (seen <= barelySeen)    // it may be over before its moments
                seen = stage->ShareOf(effect->MyNode(), stage->Grab());
            co_await Engine::NextFrame();
        }
        panels.push_back(stage->Grab());
        mostSystems = std::max(mostSystems, int32_t(std::ranges::count_if(effect->nodes, [](const Fx::ZelkFxNode& node) {
                                   return node.ps && node.ps->Count() > 0;
                               })));
        seen = std::max(seen, stage->ShareOf(effect->MyNode(), panels.back()));
    }
    const std::string path = ShotPath(Format("tovu_fx_galeri_{0}.png", item.File));
    Base::Files::Write(path, EffectStage::Strip(panels, 2, {90, 90, 90, 255}, item.Times, late * item.Times.back()).Png(false));
    AddShot(path);
    // seen is the largest share found in the pictures measured, so one good moment is enough. The
    // bound of 0.0005 is about 154 pixels of a 640 by 480 picture. The strip is already written by
    // now, so a failing effect can still be looked at.
    Check(seen > barelySeen, Format("galeri {0}: {1} süre {2:0.##}, en çok {3} parçacık → {4}; görüntünün %{5:0.0}'i", item.File,
                                    effect->effectName, effect->duration, mostParticles, path, seen * 100));
    Json times = Json::MakeArray();
    for (const float time : item.Times)
        times.Add(F(time));
    _gallery.Add(Json::MakeObject()
                     .Set("file", path)
                     .Set("id", item.Id)
                     .Set("name", effect->effectName)
                     .Set("what", item.What)
                     .Set("times", std::move(times))
                     .Set("duration", F(effect->duration))
                     .Set("maxAliveParticles", mostParticles)
                     .Set("activeSystems", mostSystems)
                     .Set("nodes", int32_t(effect->nodes.size())));
    // The name, duration and nodes are read above, before the effect is stopped. Hiding its node
    // and waiting one frame keeps it out of the next item's pictures.
    effect->StopImmediate();
    effect->MyNode().SetActive(false);
    co_await Engine::NextFrame();
}

}
