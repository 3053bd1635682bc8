/*
 * Taps a person and then a monster in the running game and checks that the target ring appears
 * under each, stays below the monster during a fight and goes when it dies. Steps travels to a
 * fixed place and runs MeetPerson and then HuntMonster; both find an Npc with Nearest and select
 * it through TapOn, which sends a real screen tap. The checks read the outcome from the combat
 * component, the ring and the target frame of the HUD. Fight gathers its distances in _drawn, from
 * callbacks handed to ZelkKareSonu.
 */
#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "SelfTests/Graphics/ZelkKareSonu.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Fx::ZelkHedefHalka;
using Game::ZelkNpc;
using UI::HudPlaces;
using UI::ZelkW5HudTarget;

/// A tap selects a person and a monster. The ring lies below them, also in a fight, and goes when the monster dies.
class ZelkHedefHalkaCanliTest final : public Scenario {
    Routine Steps() override;
    Routine MeetPerson();
    void CheckPerson(const Npc& npc);
    Routine HuntMonster();
    Routine Fight(Npc monster);
    void CheckDeath(const Npc& monster);

    Routine TapOn(Npc npc, std::string what);
    Npc Nearest(float radius, const std::function<bool(const Npc&)>& fits) const;
    bool IsInMiddle(const Npc& npc) const;
    static float Fark(const Npc& npc);    // between the ring's middle and the feet
    // Dereferences the instance without a test, which is why Steps ends early when there is none.
    static const ZelkHedefHalka& H() { return *ZelkHedefHalka::Instance; }

    static constexpr Vec2 Home{174, 119};
    // In metres; the log multiplies by 100 and shows centimetres.
    static constexpr float MostOff = 0.01f;
    struct {    // of the fight, at the moment of each drawing
        int32_t Frames = 0;
        float Most = 0;
    } _drawn;
};

namespace {
const Scenario::Entry<ZelkHedefHalkaCanliTest> hedefHalkaCanliTest({.Switch = "-zelkHedefHalkaCanli",
                                                                    .Tag = "[HALKA-CANLI]",
                                                                    .Report = "hedef_halka_canli.txt",
                                                                    .Form = ReportForm::Lines,
                                                                    .SaysItRan = true,
                                                                    .Folder = "hedef_halka",
                                                                    .Width = 1920,
                                                                    .Height = 1080,
                                                                    .MostSeconds = 400});
}

Routine ZelkHedefHalkaCanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    Check(bool(ZelkHedefHalka::Instance), "halka bileşeni (ZelkCombat) var");
    if (!ZelkHedefHalka::Instance)
        co_return;
    co_await Goto(31);
    co_await Tp(Home);
    co_await Seconds(5);
    co_await MeetPerson();
    co_await HuntMonster();
    // Fight can end at its time limit with the attack still going on.
    client->combat->CancelEngage();
}

// ---- a person

Routine ZelkHedefHalkaCanliTest::MeetPerson()
{
    constexpr float radius = 120, beside = 3.5f;
    client->camRig->distance = 12;
    client->camRig->SnapNow();
    const Npc npc = Nearest(radius, [](const Npc& each) { return each->actorType == "FUNC_NPC" && each->CanTalk(); });
    if (!npc)
        co_return Fail("yakında işlevsel NPC yok");
    Step(Format("NPC: '{0}' D1 {1} taraf {2} ({3:F0},{4:F0})", npc->displayName, npc->excelId, npc->gameSide, npc->Pos2().X,
                npc->Pos2().Y));
    co_await Tp(PlaceBeside(npc, beside));
    client->camRig->SnapNow();
    // TapOn aims at a point on the screen, so the player and the camera have to come to rest
    // first.
    co_await Seconds(3);
    co_await TapOn(npc, "NPC");
    // A tap that missed has already been recorded by TapOn, so the ring and frame checks are just
    // left out.
    if (client->combat->Target() == npc) {
        CheckPerson(npc);
        co_await Seconds(0.4);
        co_await Shot("hedef_halka_canli_npc.png");
    }
    for (int press = 0; press < 2; press++) {    // the talk, then the target
        UI::ZelkW5Esc::PressForTest();
        co_await Engine::NextFrame();
    }
    co_await Seconds(0.5);
    // HuntMonster searches within 25 of the player, while the person may have stood up to 120 away
    // from here.
    co_await Tp(Home);
    client->camRig->SnapNow();
    co_await Seconds(4);
}

void ZelkHedefHalkaCanliTest::CheckPerson(const Npc& npc)
{
    // Worked out afresh from the person and the player's own id, so the expected colour fits
    // whichever side the person found belongs to.
    const int32_t relation = ZelkHedefHalka::IliskiOf(npc, client->Self->crid);
    Check(H().Gorunur() && H().Hedef() == npc && H().Renk() == relation,
          Format("NPC tık → hedef + halka ({0}, taraf {1} → {2}), merkez farkı {3:0.0} cm", H().Renk(), npc->gameSide, relation,
                 Fark(npc) * 100));
    const auto hud = ZelkW5HudTarget::Instance;
    if (!hud)
        return Skip("NPC hedef çerçevesi", "W5 HUD yok");
    const std::string portrait = hud->TargetPortraitContent();
    const float fill = ZelkW5HudTarget::NpcHpFill(npc);
    // The frame's fill may differ from the person's own health by less than 0.01, and the
    // percentage must be blank.
    Check(hud->TargetShown() && (portrait.starts_with("npc:") || portrait == "siluet")
              && std::abs(hud->TargetFill() - fill) < 0.01f && hud->TargetPercentText().empty(),
          Format("NPC hedef çerçevesi: portre '{0}', can {1:0.00} (tablo HP {2:0}/{3:0} → {4:0.00}), seviye '{5}', yüzde '{6}'",
                 portrait, hud->TargetFill(), npc->hp, npc->maxHp, fill, hud->TargetLevelText(), hud->TargetPercentText()));
}

// ---- a monster

Routine ZelkHedefHalkaCanliTest::HuntMonster()
{
    constexpr float radius = 25;
    // Besides being alive and no pet, the monster must stand well inside the picture, because the
    // tap goes to its place on the screen.
    const Npc monster = Nearest(radius, [this](const Npc& each) {
        return each->isMonster && !each->dead && !each->isPet && !each->TouchOnClick() && IsInMiddle(each);
    });
    if (!monster)
        co_return Fail("ekranda canavar yok");
    Step(Format("canavar: '{0}' D1 {1} sv {2} taraf {3}, {4:0.0} m", monster->displayName, monster->excelId, monster->level,
                monster->gameSide, DistanceTo(monster)));
    co_await TapOn(monster, "canavar");
    Check(client->combat->Target() == monster && H().Gorunur() && H().Hedef() == monster && H().Renk() == ZelkHedefHalka::Dusman,
          Format("canavar tık → hedef + kırmızı halka ({0}), merkez farkı {1:0.0} cm", H().Renk(), Fark(monster) * 100));
    co_await Seconds(0.4);
    co_await Shot("hedef_halka_canli_canavar.png");
    co_await Fight(monster);
    // A monster whose object is already gone counts as dead; only one still alive after the time
    // limit ends the hunt here.
    if (monster && !monster->dead)
        co_return Fail("canavar 60 sn'de ölmedi (ölüm adımı atlandı)");
    // Gives the target, the ring and the frame two frames to react to the death before they are
    // read.
    co_await Frames(2);
    CheckDeath(monster);
    // Looks a second time after a while, to catch a ring that comes back on the corpse.
    co_await Seconds(1);
    Check(!H().Gorunur(), Format("ölü 1 sn: cesette halka yok (görünür {0})", H().Gorunur()));
    co_await Shot("hedef_halka_canli_canavar_olu.png");
}

Routine ZelkHedefHalkaCanliTest::Fight(Npc monster)
{
    constexpr double longest = 60, beforeOwnBlow = 3;
    const auto combat = client->combat;
    _drawn = {};
    const Base::Clock::Stopwatch watch;
    while (monster && !monster->dead && watch.Elapsed() < longest) {
        // Asks for one callback in each pass. It tests everything again because the monster may
        // die or the target change before it runs. Frames without a visible ring on this monster
        // are not counted.
        ZelkKareSonu::Once([this, monster] {
            if (!monster || monster->dead || client->combat->Target() != monster || !H().Gorunur())
                return;
            _drawn.Frames++;
            _drawn.Most = std::max(_drawn.Most, Fark(monster));
        });
        // For the first three seconds the tap alone has the chance to start the fight. After that
        // an attack is ordered whenever none is under way.
        if (!combat->Engaged() && watch.Elapsed() > beforeOwnBlow)
            Try(combat->Attack(monster));
        co_await Engine::NextFrame();
    }
    // Requiring at least one frame keeps the check from passing when nothing was measured, as Most
    // would then still be 0. A largest distance of 0.004 passes as 0.40 cm, while 0.02 fails as 2
    // cm.
    Check(_drawn.Frames > 0 && _drawn.Most <= MostOff,
          Format("savaş boyunca halka canavarın altında, çizim anında ({0} kare, en çok {1:0.00} cm ≤ 1 cm)", _drawn.Frames,
                 _drawn.Most * 100));
    if (!monster || monster->dead)
        Step(Format("canavar öldü ({0:0.0} sn)", watch.Elapsed()));
}

void ZelkHedefHalkaCanliTest::CheckDeath(const Npc& monster)
{
    const auto hud = ZelkW5HudTarget::Instance;
    // Without a HUD the frame counts as closed, and the check rests on target and ring alone.
    const bool frameShown = hud && hud->TargetShown();
    Check(client->combat->Target() != monster && !H().Gorunur() && !frameShown,
          Format("ölüm: hedef düştü, halka kalktı (görünür {0}), hedef çerçevesi kapandı ({1})", H().Gorunur(), !frameShown));
}

// ---- helpers

Scenario::Npc ZelkHedefHalkaCanliTest::Nearest(float radius, const std::function<bool(const Npc&)>& fits) const
{
    // The list comes sorted by distance from the player, so the first that fits is the nearest. If
    // none does, the result is empty, and the callers test for that.
    for (const Npc& npc : NearestFirst(Npcs(), Here()))
        if (DistanceTo(npc) < radius && fits(npc))
            return npc;
    return {};
}

bool ZelkHedefHalkaCanliTest::IsInMiddle(const Npc& npc) const
{
    // Measured one unit above the feet, in shares of the screen. A Z of 0 or less means behind the
    // camera, where X and Y would mislead. A point at 0.5, 0.85 fails on its Y.
    const Base::Vec3 at = client->cam->WorldToViewport(npc->MyNode().WorldPosition() + Engine::Vec3{0, 1, 0});
    return at.Z > 0 && at.X > 0.15f && at.X < 0.85f && at.Y > 0.2f && at.Y < 0.8f;
}

Routine ZelkHedefHalkaCanliTest::TapOn(Npc npc, std::string what)
{
    constexpr int32_t handled = 3;
    co_await Engine::NextFrame();
    const Base::Vec3 chest = ChestPoint(*npc);
    Step(Format("{0} tık: ekran ({1:F0},{2:F0}), arayüz üstünde {3}", what, chest.X, chest.Y,
                client->ui->IsOverUi({chest.X, chest.Y})));
    input->Tap({chest.X, chest.Y});
    // The tap needs a few frames to pass through input and combat before the target can be read.
    co_await Frames(handled);
    const Npc target = client->combat->Target();
    Check(target == npc,
          what + " tık → hedef '" + npc->displayName + "' (" + (target ? target->displayName : std::string("yok")) + ")");
}

float ZelkHedefHalkaCanliTest::Fark(const Npc& npc)
{
    // The height is left out, so only a sideways shift counts. Offsets of 0.03 in X and 0.04 in Z
    // give 0.05, which is 5 cm.
    const Engine::Vec3 off = H().Merkez() - npc->MyNode().WorldPosition();
    return Vec2{off.X, off.Z}.Length();
}

}
