#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Scenario.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Quests/ZelkW5NpcRank.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkQuickKind;
using UI::ZelkW5Hud;
using UI::ZelkW5SecondBar;

/// The frame of a monster, a blow from the second bar, and the automatic hunt. "-zelkW5Elite "SCENE X Z KIND"" shows an elite first.
class HudTargetTest final : public Scenario {
    Routine Steps() override;
    Routine Elite();
    Routine Find(std::function<bool(const Npc&)> is);
    Routine LookAt(Npc monster);
    Routine Ranks();
    Routine SecondBar();
    Routine Blow(int32_t slot);
    Routine BarLooks(int32_t slot);
    Routine Hunt();

    ZelkW5Hud& Hud() const { return *ZelkW5Hud::Instance; }
    static std::string OrnamentOf(int32_t rank);

    Npc _monster;
};

namespace {

constexpr int32_t NormalAttack = 64, HuntScene = 31;
constexpr Base::Vec2 HuntPlace{186, 119};

const Scenario::Entry<HudTargetTest>
    target({.Switch = "-zelkW5Target", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 6}),
    elite({.Switch = "-zelkW5Elite", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 7});

}

std::string HudTargetTest::OrnamentOf(int32_t rank)
{
    return rank == 1 ? "kanat" : rank == 4 ? "ejder" : rank == 5 ? "büyük kanat" : "düz";
}

Routine HudTargetTest::Steps()
{
    if (Engine::Application::HasArgument("-zelkW5Elite"))
        co_await Elite();
    co_await Goto(HuntScene, 2);
    co_await Tp(HuntPlace);
    co_await Find([](const Npc&) { return true; });
    const std::string found = _monster ? Format("'{0}' sv {1}", _monster->displayName, _monster->level) : "yok";
    if (Engine::Application::HasArgument("-zelkW5Elite"))
        Check(bool(_monster), Format("vuruş için sıradan canavar: {0} (sahne {1})", found, client->SceneId));
    else
        Check(bool(_monster), Format("yakında canavar: {0} (sahne {1})", found, client->SceneId));
    if (!_monster)
        co_return;
    co_await LookAt(_monster);
    Check(!Hud().TargetPortraitContent().empty() && Hud().TargetPortraitContent() != "kafatası",
          "sıradan canavar portresi: '" + Hud().TargetPortraitContent() + "'");
    co_await Shot("hedef_siradan");
    co_await Ranks();
    co_await SecondBar();
    co_await Hunt();
}

Routine HudTargetTest::Find(std::function<bool(const Npc&)> is)
{
    constexpr float near = 45;
    const auto find = [&] {
        for (const Npc& each : NearestFirst(Monsters(), Here()))
            if (DistanceTo(each) < near && is(each))
                return each;
        return Npc();
    };
    co_await Await([&] { return bool(find()); }, 15);
    co_await Seconds(1.5f);
    _monster = find();
}

Routine HudTargetTest::Elite()
{
    const std::string elite = Engine::Application::Argument("-zelkW5Elite");
    const size_t end = elite.find_last_of(' ');
    const uint32_t kind = end == elite.npos ? 0 : Base::ParseUInt(elite.substr(end + 1)).value_or(0);
    const Place place = Place::Parse(elite.substr(0, end));
    co_await Goto(place.Scene, 2);
    co_await Tp(place.At);
    co_await Find([&](const Npc& each) { return each->excelId == kind; });
    const std::string found = _monster ? Format("'{0}' excel {1} rütbe {2} sv {3}", _monster->displayName, kind,
                                                UI::ZelkW5NpcRank::BossType(kind), _monster->level)
                                       : "yok";
    Step(Format("seçkin arama: sahne {0} ({1:0} {2:0}) excel {3} → {4}", client->SceneId, place.At.X, place.At.Y, kind, found));
    if (!_monster)
        co_return Fail("seçkin canavar yok");
    Check(OrnamentOf(UI::ZelkW5NpcRank::BossType(kind)) != "düz", "seçkinin rütbesi var");
    co_await LookAt(_monster);
    client->combat->SelectTarget(nullptr);
}

/// What the frame says of a monster.
Routine HudTargetTest::LookAt(Npc monster)
{
    client->combat->SelectTarget(monster);
    co_await Seconds(0.6f);
    if (!monster)
        co_return Fail("canavar gitti");
    const auto& combat = *client->combat;
    Check(Hud().TargetShown() && Base::Contains(Hud().TargetText(), ZelkW5Hud::NpcName(monster->displayName))
              && Base::Contains(client->ui->MainHud->TargetText(), monster->displayName),
          Format("hedef çerçevesi: '{0}' %{1:0}", Hud().TargetText(), Hud().TargetFill() * 100));
    const int32_t rank = UI::ZelkW5NpcRank::BossType(monster->excelId);
    Check(Hud().TargetOrnament() == OrnamentOf(rank) && Hud().TargetRedRingShown(),
          Format("hedef rütbesi: NPC tablosu sütun 100 = {0} → çerçeve süsü '{1}' (beklenen '{2}'), düşman kırmızı halka {3}",
                 rank, Hud().TargetOrnament(), OrnamentOf(rank), Hud().TargetRedRingShown()));
    Check((Hud().TargetRect()->Size() - UI::ZelkW5Theme::Current().targetSize).Length() < 0.01f && !Hud().TargetMpShown(),
          Format("hedef çerçevesi ({0}, {1}) = tema; ince MP barı yalnız MP bilinirken (canavar MP'si gelmiyor)",
                 Hud().TargetRect()->Width(), Hud().TargetRect()->Height()));
    const auto percent = int32_t(monster->HpFrac() * 100 + 0.0001f);
    Check(Hud().TargetLevelText() == std::to_string(monster->level)
              && Hud().TargetPercentText() == UI::ZelkUiText::T("W5.HUD.PERCENT", percent),
          "hedef: seviye yalnız sayı '" + Hud().TargetLevelText() + "', yüzde \"%d%%\" '" + Hud().TargetPercentText()
              + "' (katalog ③ #4, #6)");
    const bool isFarAbove = monster->level - ZelkW5Hud::SkullLevelGap >= combat.Level;
    Check(isFarAbove ? Hud().TargetPortraitContent() == "kafatası"
                     : !Hud().TargetPortraitContent().empty() && Hud().TargetPortraitContent() != "kafatası",
          "hedef portresi boş değil: '" + Hud().TargetPortraitContent() + "' (QA tur 3 P1-2)");
    co_await Shot(Format("hedef_{0}", monster->excelId));
}

Routine HudTargetTest::Ranks()
{
    undo.Later([hud = ZelkW5Hud::Instance] {
        hud->TestRank.reset();
        hud->TestSkull.reset();
    });
    for (const int32_t rank : {-1, 1, 4, 5}) {
        Hud().TestRank = rank;
        co_await Frames(2);
        Check(Hud().TargetOrnament() == OrnamentOf(rank),
              Format("rütbe {0} çerçevesi: '{1}' (yalnız görüntü)", rank, Hud().TargetOrnament()));
        co_await Shot(Format("rutbe_{0}", rank));
    }
    Hud().TestRank.reset();
    Hud().TestSkull = true;
    co_await Frames(2);
    Check(Hud().TargetPortraitContent() == "kafatası", Format("≥{0} sv üstü hedefte portre kafatası ('{1}', yalnız görüntü)",
                                                              ZelkW5Hud::SkullLevelGap, Hud().TargetPortraitContent()));
    co_await Shot("hedef_kafatasi");
    Hud().TestSkull.reset();
    co_await Frames(1);
}

// ---- the second bar

/// What is put there stands on the server, and works.
Routine HudTargetTest::SecondBar()
{
    ZelkW5SecondBar& bar = ZelkW5SecondBar::Get();
    int32_t slot = 0;
    while (slot < ZelkW5SecondBar::Count && bar.KindAt(slot) != ZelkQuickKind::Empty)
        slot++;
    std::string why;
    if (slot == ZelkW5SecondBar::Count || !bar.Assign(slot, ZelkQuickKind::Skill, NormalAttack, why))
        co_return Fail("Bar2'ye yerleştirilecek normal saldırı yok: " + why);
    co_await Seconds(1);
    Check(bar.KindAt(slot) == ZelkQuickKind::Skill && bar.IconAt(slot),
          Format("Bar2 kayıtları sunucuda (4302 → 13363), simgeler çizildi: {0}={1} simge {2}", ZelkW5SecondBar::KeyLabel(slot),
                 Hud().Bar2State(slot), bar.IconAt(slot) ? "var" : "yok"));
    co_await Shot("ikinci_cubuk");
    co_await Blow(slot);
    co_await BarLooks(slot);
    bar.Clear(slot);
    co_await Seconds(1);
    Check(bar.KindAt(slot) == ZelkQuickKind::Empty, Format("Bar2 kanıt yuvaları geri boşaltıldı ({0})", slot));
}

Routine HudTargetTest::Blow(int32_t slot)
{
    if (!_monster)
        co_return Fail("Bar2 vuruşu: hedef kalmadı");
    client->combat->SelectTarget(_monster);
    co_await Frames(1);
    const float before = _monster ? _monster->HpFrac() : 0;
    const auto isHit = [&] { return !_monster || _monster->dead || _monster->HpFrac() < before - 0.005f; };
    co_await Hands::Click(Hud().Bar2SlotRect(slot));
    co_await WaitFor(isHit, 10, "Bar2 vuruşu (" + ZelkW5SecondBar::Get().LastResult + ")");
    client->combat->CancelEngage();
    co_await Seconds(0.4f);
    const auto legacy = client->ui->MainHud->Target->Bar("PB_HP");
    const bool isDead = !_monster || _monster->dead;
    if (isDead)
        Check(!Hud().TargetGhostShown(), "öldürdükten 2 kare sonra hedef HP hayaleti yok (QA tur 2 Y2, tur 3 P2-3)");
    else
        Step("Y2: hedef bu kayıtta ölmedi, hayalet kontrolü yok");
    Step(Format("Bar2 vuruş ({0}): {1}; saldırı zinciri durduruldu", ZelkW5SecondBar::KeyLabel(slot),
                ZelkW5SecondBar::Get().LastResult));
    Check(isHit(), Format("hedef HP düştü: {0:0.00} → {1:0.00}{2}, W5 dolgu {3:0.00}", before, isDead ? 0 : _monster->HpFrac(),
                          isDead ? " (öldü)" : "", Hud().TargetFill()));
    Check(isDead || std::abs(legacy->value - Hud().TargetFill()) < 0.01f,
          Format("hedef dolgusu W5 {0:0.00} = eski {1:0.00}", Hud().TargetFill(), legacy->value));
    co_await Shot("vurus");
}

Routine HudTargetTest::BarLooks(int32_t slot)
{
    Skills::ZelkSkillSlot* const skill = ZelkW5SecondBar::Get().SkillAt(slot);
    if (!skill)
        co_return Fail("Bar2 yuvasında beceri yok");
    undo.Keep(skill->CooldownEnd);
    undo.Keep(skill->CooldownTotal);
    skill->CooldownTotal = 6;
    skill->CooldownEnd = Engine::Time::Now() + 4.6f;
    co_await Frames(2);
    Check(Hud().Bar2SlotState(slot).starts_with("bekleme"), "Bar2 " + ZelkW5SecondBar::KeyLabel(slot)
                                                                + " bekleme: dairesel karartma + sarı sayı ("
                                                                + Hud().Bar2SlotState(slot) + "; yalnız görüntü kopyası)");
    co_await Shot("ikinci_cubuk_bekleme");
    const int32_t flashes = UI::ZelkW5FxFlash::Played;
    skill->CooldownEnd = Engine::Time::Now() + 0.5f;
    co_await Seconds(0.8f);
    Check(UI::ZelkW5FxFlash::Played > flashes,
          Format("Bar2 hazır parlaması (efekt kütüphanesi, oynatılan {0})", UI::ZelkW5FxFlash::Played - flashes));
    constexpr struct {
        int32_t Mode;
        const char *State, *Picture;
    } looks[] = {{3, "menzil dışı", "menzil_disi"}, {4, "ortak bekleme", "ortak_bekleme"}};
    for (const auto& [mode, state, picture] : looks) {
        Hud().TestBar2State(slot, mode);
        co_await Frames(2);
        Check(Hud().Bar2SlotState(slot) == state,
              Format("Bar2 {0} {1}: '{2}' (yalnız görüntü)", ZelkW5SecondBar::KeyLabel(slot), state, Hud().Bar2SlotState(slot)));
        co_await Shot(std::string("ikinci_cubuk_") + picture);
    }
    Hud().TestBar2State(slot, 0);
}

// ---- the hunt

Routine HudTargetTest::Hunt()
{
    auto& hunt = *client->ui->AutoKill;
    hunt.Toggle();
    co_await WaitFor([&] { return hunt.LoopActive; }, 5, "oto av başladı");
    co_await Seconds(4);
    Check(hunt.LoopActive && Hud().AutoStatusText().empty() && Hud().PillShown()
              && !Base::Contains(Hud().PillLabel(), "öldürüldü"),
          "oto av: hap görünür, uydurma durum yok ('" + Hud().PillLabel() + "')");
    co_await Shot("otoav");
    if (hunt.LoopActive)
        hunt.Toggle();
    co_await Seconds(1);
    Check(!hunt.LoopActive && !Hud().PillShown(), "oto av durduruldu");
}

}
