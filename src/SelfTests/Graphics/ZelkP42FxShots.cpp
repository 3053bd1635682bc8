/*
 * Photographs status effects and unit-bound effects on one fighter and checks that they can be
 * seen at all. Steps sets up the stage, holds the fighter still and runs Show once per entry of
 * its table. Show waits for the effects, takes a picture of the bare fighter, lets Begin start the
 * look, grabs more pictures at the listed times and writes them as one strip. Begin and End have
 * to stay balanced, because the entries share the same fighter and leftovers would appear in the
 * next entry's first picture.
 */
#include "Base/Files.h"
#include "Engine/Core/Time.h"
#include "Presentation/Fx/ZelkFx.h"
#include "Presentation/Fx/ZelkFxTables.h"
#include "Presentation/Fx/ZelkRenderTint.h"
#include "SelfTests/Graphics/EffectStage.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Picture;
using Engine::Ref;
using Engine::Routine;
using Engine::Vec3;
using Fx::ZelkFxEffect;
using Fx::ZelkRenderTint;
namespace ZelkFx = Fx::ZelkFx;
namespace ZelkFxTables = Fx::ZelkFxTables;
namespace Time = Engine::Time;

/// What states look like on somebody, and effects that belong to a unit: each is seen, and leaves a strip with a picture from
/// before.
class ZelkP42FxShots final : public Scenario {
    // Times are seconds since the look began and have to ascend, as Show can only wait forward.
    // Three times give a strip of four panels, counting the one from before.
    struct Item {
        const char *File, *What;
        int32_t State, Effect;    // one of them; -1: none
        std::vector<float> Times;
        float Distance;
    };
    // Whatever Begin started, kept so that End can undo it. Tints holds the values that
    // ZelkRenderTint::Begin returned, which End needs to take back the same tints.
    struct Look {    // on the fighter
        std::vector<Ref<ZelkFxEffect>> Effects;
        std::vector<int32_t> Tints;
    };
    Routine Steps() override;
    Routine Show(EffectStage* stage, Item item);
    static Routine AwaitEffects(const Item& item);
    static Look Begin(const EffectStage& stage, const Item& item);
    static void End(const EffectStage& stage, const Look& look);

    Json _cases = Json::MakeArray();
};

namespace {

const Scenario::Entry<ZelkP42FxShots> p42FxShots({.Switch = "-zelkFxDurum",
                                                  .Tag = "[ZELK-FX]",
                                                  .Report = "p42_sonuc.json",
                                                  .Kind = ScenarioKind::Offline,
                                                  .LogsInItself = true});

/// Those that somebody else has put on the unit.
std::vector<ZelkFxTables::StateFx> RowsOf(int32_t state)
{
    // A negative state, or one without a table, yields an empty list, so entries that name an
    // effect go through the same loops and find nothing.
    std::vector<ZelkFxTables::StateFx> rows;
    if (const auto* const all = state >= 0 ? ZelkFxTables::State(state) : nullptr)
        std::ranges::copy_if(*all, std::back_inserter(rows),
                             [](const auto& row) { return ZelkFxTables::StatePlays(row, false); });
    return rows;
}

}

Routine ZelkP42FxShots::Steps()
{
    const Item items[] = {
        {"durum_sersemleme",
         "durum 4 Stun: 13128 TX_tongyong_xuanyun_final (overhead) + 21136 sarı render",
         4,
         -1,
         {0.3f, 0.8f, 1.5f},
         4.2f},
        {"durum_zehir", "durum 0 Purple Poison: 21146 TX_XuanRanTeXiao_Lv_PS_001 yeşil render", 0, -1, {0.3f, 0.8f, 1.5f}, 4.2f},
        {"durum_yavaslama",
         "durum 3 Slow Down: 21137 mavi render + 13129 TX_tongyong_jiansu_Final (ayak)",
         3,
         -1,
         {0.3f, 0.8f, 1.5f},
         4.2f},
        {"boss_wanrenshan", "boss saldırısı 86901 TX_Boss_WanRenShan_ZiShenTeXiao_Final", -1, 86901, {0.3f, 1, 2}, 9},
        {"boss_xuanzhuan", "boss saldırısı 40323 TX_BOSS_XuanZhuan_Pre_JH_Final", -1, 40323, {0.2f, 0.6f, 1.2f}, 8},
        {"npc_bagli", "NPC bağlı efekt 110077 TX_BingQiuShu_XingGuang_002_Final", -1, 110077, {0.3f, 1, 2}, 4.5f},
        {"binici_feng", "binek: 45685 TX_ZuoJi_FengHuang_ShangMa_JH_Final (binme)", -1, 45685, {0.2f, 0.6f, 1.2f}, 6},
        {"oyuncu_inis", "oyuncu: 64308 TX_LuoDiChenTu_Final (zıplama inişi)", -1, 64308, {0.1f, 0.3f, 0.6f}, 4},
    };
    EffectStage stage(*this, 560, 480);
    co_await stage.AwaitFighter();
    Check(bool(stage.Fighter), "sahnede bir savaşçı var");
    if (!stage.Fighter)
        co_return;
    stage.Act("Bekle");
    stage.Freeze();    // what changes is the effect's doing
    undo.Later([] { Time::SetCaptureStep(0); });
    Time::SetCaptureStep(1 / 30.0f);
    co_await DrawnFrame();
    for (const Item& item : items)
        co_await Show(&stage, item);
    AddJson("cases", std::move(_cases));
}

Routine ZelkP42FxShots::AwaitEffects(const Item& item)
{
    // Render rows are left out because Begin gives them to ZelkRenderTint and never spawns them
    // through ZelkFx, whose readiness is asked for here.
    std::vector<int32_t> wanted;
    for (const auto& row : RowsOf(item.State))
        if (!ZelkRenderTint::IsRender(row.effectId))
            wanted.push_back(row.effectId);
    if (item.Effect > 0)
        wanted.push_back(item.Effect);
    // The list is captured by value since the condition is asked again in later frames, when this
    // function has long returned. An empty list is satisfied at once.
    return Await([wanted] { return std::ranges::all_of(wanted, [](int32_t id) { return ZelkFx::Hazir(id); }); }, 20);
}

ZelkP42FxShots::Look ZelkP42FxShots::Begin(const EffectStage& stage, const Item& item)
{
    Look look;
    for (const auto& row : RowsOf(item.State)) {
        if (ZelkRenderTint::IsRender(row.effectId)) {
            look.Tints.push_back(ZelkRenderTint::Begin(stage.Fighter, row.effectId, 0));
            continue;
        }
        Vec3 offset;
        const auto anchor = ZelkFxTables::Anchor(stage.Fighter, row.place, row.bone, row.root, offset);
        // A spawn that fails is not kept, so the counts that Show checks and reports are of
        // effects that really started.
        if (const auto effect = ZelkFx::SpawnPersistent(row.effectId, anchor, row.yaw ? stage.Fighter : nullptr, offset)) {
            effect->autoRestart = true;
            look.Effects.push_back(effect);
        }
    }
    if (item.Effect > 0)
        if (const auto effect = ZelkFx::SpawnAt(item.Effect, stage.Fighter, stage.Fighter, false, {})) {
            effect->forceStopAt = -1;
            look.Effects.push_back(effect);
        }
    return look;
}

void ZelkP42FxShots::End(const EffectStage& stage, const Look& look)
{
    for (const Ref<ZelkFxEffect>& effect : look.Effects)
        if (effect) {
            // Restarting is switched off before the stop, since Begin switched it on for state
            // effects and a stopped one could otherwise begin again.
            effect->autoRestart = false;
            effect->StopImmediate();
            effect->MyNode().SetActive(false);
        }
    for (const int32_t tint : look.Tints)
        ZelkRenderTint::End(stage.Fighter, tint);
}

Routine ZelkP42FxShots::Show(EffectStage* stage, Item item)
{
    // The threshold is a share of the picture: 0.0005 of 560 by 480 pixels is about 134 pixels.
    constexpr float chest = 1.1f, barelySeen = 0.0005f;
    co_await AwaitEffects(item);
    stage->LookAt(EffectStage::Origin + Vec3{0, chest, 0}, {0.55f, 0.5f, -1}, item.Distance);
    // This has to be grabbed before Begin, as it is the picture without the look that the later
    // ones are compared with.
    std::vector<Picture> panels = {stage->Grab()};
    // The counter keeps running from entry to entry, so its value from before is subtracted to get
    // this entry's share. That share is reported but does not decide the check.
    const int32_t missing = ZelkFx::Missing;
    const Look look = Begin(*stage, item);
    const double start = Time::Now();
    for (const float time : item.Times) {
        // The small allowance is for rounding: a clock that stands a hair below 0.3 s would
        // otherwise cost one more frame.
        while (Time::Now() - start < time - 0.0001f)
            co_await Engine::NextFrame();
        panels.push_back(stage->Grab());
    }
    const std::string path = ShotPath(Format("p42_{0}.png", item.File));
    Base::Files::Write(path, EffectStage::Strip(panels, 4, {200, 60, 40, 255}).Png(false));
    AddShot(path);
    const float seen = EffectStage::Changed(panels);
    // Both halves are needed: something can start and stay invisible, and a picture can change
    // although nothing was started.
    Check(look.Effects.size() + look.Tints.size() > 0 && seen > barelySeen,
          Format("P42 görüntü {0}: vavozo {1}, render {2} → {3}; katalogda olmayan {4}, görüntünün %{5:0.0}'i", item.File,
                 look.Effects.size(), look.Tints.size(), path, ZelkFx::Missing - missing, seen * 100));
    _cases.Add(Json::MakeObject()
                   .Set("file", path)
                   .Set("what", item.What)
                   .Set("vavozos", int32_t(look.Effects.size()))
                   .Set("tints", int32_t(look.Tints.size()))
                   .Set("missing", ZelkFx::Missing - missing));
    End(*stage, look);
    co_await Frames(3);
}

}
