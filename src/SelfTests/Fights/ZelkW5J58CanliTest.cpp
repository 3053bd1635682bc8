/*
 * Plays a live session through real taps on units and checks what each one does, by comparing
 * client counters and sent commands before and after. The route matters: Steps waits for the skill
 * list, goes to the city for a friendly NPC, then to a field in the village for two monsters and
 * the automatic hunt. The monster parts hang together through _monster, which ChooseMonster fills
 * and the next part reads to leave out the one already fought. Tap reports through _isHit whether
 * a tap was sent, and _since holds the sent commands, so a part marks it before the taps whose
 * commands it counts.
 */
#include "Base/Clock.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "SelfTests/Fights/Aim.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkills;

/// Taps on people and monsters, where they stand in the picture: one selects, and talks to a friend; the next attacks; a double
/// one uses the profession's skill for it. The automatic hunt needs none.
class ZelkW5J58CanliTest final : public Scenario {
    Routine Steps() override;
    Routine MeetPeople();
    Routine TalkTo(Npc npc);
    Routine SelectThenAttack();
    Routine DoubleTap();
    Routine Hunt();

    Routine ChooseMonster(uint32_t but, std::string what);
    Routine Tap(Npc npc, bool twice = false);
    Routine AwaitDeath(Npc monster);
    static std::string NameOf(const Npc& npc) { return npc ? npc->displayName : "yok"; }
    int32_t Uses(uint32_t target) const;    // asked for since the mark

    // Made in Steps, because it needs the running scenario; Mark, Uses and the command checks
    // depend on it being there.
    std::unique_ptr<Records> _since;
    // Empty when the last search found nothing. SelectThenAttack leaves its monster here so that
    // DoubleTap can exclude it by crid.
    Npc _monster;           // the chosen one
    bool _isHit = false;    // the last tap went to its unit
    // Set once a dialog has opened; it ends the round of visits in MeetPeople and is the result
    // that part is judged by.
    bool _hasTalked = false;
};

namespace {

// A place in the HomeVillage scene, so Goto has to come first. Each monster part starts with a Tp
// back here, which gives their searches the same centre.
constexpr Base::Vec2 Field{174, 119};
constexpr int32_t HomeVillage = 31, City = 1;

const Scenario::Entry<ZelkW5J58CanliTest> w5J58CanliTest({.Switch = "-zelkW5J58Canli",
                                                          .Tag = "[W5-J58-CANLI]",
                                                          .Report = "j58canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .SaysItRan = true,
                                                          .Files = "j58canli_",
                                                          .Pictures = "j58canli_{0:00}_{1}.png",
                                                          .Folder = "j58_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900,
                                                          .PlaysHighest = true});

}

Routine ZelkW5J58CanliTest::Steps()
{
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    _since = std::make_unique<Records>(*this);
    client->camRig->distance = 12;
    const auto skills = ZelkSkills::Instance;
    // Both later fights rest on the skill list: a tap on a selected monster must lead to a skill
    // use, and DoubleTap reads a slot from it.
    co_await WaitFor([&] { return client->combat->SkillsKnown() && skills->NormalAttack(); }, 15, "beceri listesi");
    // Ends a fight that is still going when the scenario is undone, even if a step stopped
    // halfway. The handle is captured by value and tested, because it may be empty by then.
    undo.Later([combat = client->combat] {
        if (combat)
            combat->CancelEngage();
    });
    co_await Goto(City, 3);
    co_await MeetPeople();
    co_await Goto(HomeVillage, 3);
    co_await Tp(Field, 4);
    co_await SelectThenAttack();
    co_await Tp(Field, 4);
    co_await DoubleTap();
    co_await Tp(Field, 2);
    co_await Hunt();
}

// ---- taps

/// Whoever walks or stands behind something is waited for.
Routine ZelkW5J58CanliTest::Tap(Npc npc, bool twice)
{
    constexpr double patience = 6;
    constexpr int32_t handled = 3;
    // The tap point depends on the camera, so the camera is snapped into place and given two
    // frames before a point is looked for.
    client->camRig->SnapNow();
    co_await Frames(2);
    // Running out of patience is no failure here. The unit is tested inside the wait as well, so
    // one that disappears ends it early instead of using up the six seconds.
    co_await Await([&] { return !npc || TapPoint(npc); }, patience);
    // Worked out anew after the wait, since the unit may have moved or gone. Without a point no
    // tap is sent, _isHit becomes false and the caller decides what that means.
    const auto point = npc ? TapPoint(npc) : std::nullopt;
    _isHit = point.has_value();
    if (point)
        twice ? input->DoubleTap(*point) : input->Tap(*point);
    // Gives the client a few frames to handle the tap, so that the line below reports the target
    // and engagement after it. Slower effects, such as a dialog or a skill command, are awaited by
    // the callers.
    co_await Frames(handled);
    Step(Format("  dünya {0}tıkı '{1}'{2} → hedef {3}, zincir {4}", twice ? "çift " : "", NameOf(npc),
                _isHit ? "" : " — PickNpc tutmadı", NameOf(client->combat->Target()), client->combat->Engaged()));
}

// Counts the skill commands since the last Mark that were aimed at this crid; commands of another
// kind give null from As and are passed over. With two skill uses at 500, one at 501 and a
// movement sent, Uses(500) is 2.
int32_t ZelkW5J58CanliTest::Uses(uint32_t target) const
{
    return int32_t(std::ranges::count_if(_since->sent, [target](const Net::NetCommand& command) {
        const auto* const use = command.As<Net::CmdUseSkill>();
        return use && use->TargetCrid == target;
    }));
}

// ---- people

Routine ZelkW5J58CanliTest::MeetPeople()
{
    constexpr size_t most = 8;
    constexpr float radius = 150;
    std::vector<Npc> people = NearestFirst(Npcs(), Here());
    // Leaves the talkative ones of the right type within the radius. Erasing keeps the order, so
    // the list still runs from the nearest outwards.
    std::erase_if(
        people, [this](const Npc& npc) { return npc->actorType != "FUNC_NPC" || !npc->CanTalk() || DistanceTo(npc) >= radius; });
    // The min keeps resize from growing the list: 20 people are cut to 8, while 3 stay 3 instead
    // of being filled up with empty handles.
    people.resize(std::min(people.size(), most));
    Check(!people.empty(), "yakında işlevsel NPC var");
    // Each visit takes a teleport and several waits, so a later handle is tested again before use.
    // The first dialog that opens ends the visits.
    for (const Npc& npc : people)
        if (npc && !_hasTalked)
            co_await TalkTo(npc);
    Check(_hasTalked, "1) bir dost NPC tıkla diyalog açtı");
}

// One attempt at a conversation. If no dialog opens it returns without a failed check, so
// MeetPeople can try the next person; only when all attempts fail does the check there report it.
Routine ZelkW5J58CanliTest::TalkTo(Npc npc)
{
    constexpr float beside = 3.5f;
    const auto combat = client->combat;
    co_await Tp(PlaceBeside(npc, beside), 2);
    // With the old target cleared, finding this NPC selected afterwards can only be the work of
    // the tap.
    combat->SelectTarget({});
    _since->Mark();
    // The counters run on through the session, so the values from before the tap are kept and only
    // the differences are judged.
    const int32_t attacks = combat->AttacksSent, touches = client->TouchesSent;
    co_await Tap(npc);
    const auto dialog = client->ui->Dialog;
    if (_isHit)
        co_await Await([&] { return dialog->IsOpen(); }, 6);
    if (!dialog->IsOpen())
        co_return;
    Check(combat->Target() == npc && client->TouchesSent > touches && combat->AttacksSent == attacks,
          Format("1) dost NPC tek tık → seçildi ({0}), 177 dokunma ({1}), diyalog açık, saldırı yok", NameOf(combat->Target()),
                 client->TouchesSent - touches));
    co_await Shot("1_npc_diyalog");
    // A frame passes after each press, so the two are handled separately. If the dialog is still
    // open after the pause, it is closed directly, so that it can't cover the next part.
    for (int press = 0; press < 2; press++) {
        UI::ZelkW5Esc::PressForTest();
        co_await Engine::NextFrame();
    }
    co_await Seconds(0.8);
    if (dialog->IsOpen())
        client->CloseDialog();
    combat->SelectTarget({});
    _hasTalked = true;
}

// ---- monsters

Routine ZelkW5J58CanliTest::ChooseMonster(uint32_t but, std::string what)
{
    constexpr float radius = 25;
    // Drops what the previous part left engaged or selected; otherwise the next tap could land on
    // an already selected monster and count as an attack.
    client->combat->CancelEngage();
    client->combat->SelectTarget({});
    client->camRig->SnapNow();
    // Each try overwrites _monster, so after a timeout it is empty and not a leftover. A candidate
    // must be alive, hostile, not the excluded crid, near the middle of the picture and have a
    // point to tap.
    const auto find = [=, this] {
        _monster = Aim::Nearest(*this, radius, [&](const Npc& npc) {
            return !npc->dead && npc->crid != but && ZelkSkills::Instance->IsEvilMonster(npc) && Aim::IsInMiddle(*this, npc)
                   && TapPoint(npc);
        });
        return bool(_monster);
    };
    co_await Await(find, 20);
    Check(bool(_monster), what);
    if (_monster)
        Step(Format("canavar: '{0}' D1 {1} sv {2} taraf {3} CRID {4}, {5:0.0} m", _monster->displayName, _monster->excelId,
                    _monster->level, _monster->gameSide, _monster->crid, DistanceTo(_monster)));
}

Routine ZelkW5J58CanliTest::SelectThenAttack()
{
    using Fx::ZelkHedefHalka;
    co_await ChooseMonster(0, "ekranda EVIL canavar var");
    const Npc monster = _monster;
    if (!monster)
        co_return;
    const auto combat = client->combat;
    const uint32_t crid = monster->crid;
    // Snapshots for both taps: the first may raise only the select count, the second must raise
    // the attack count by one.
    const int32_t selects = client->MonsterSelectClicks, attacks = client->MonsterAttackClicks, blows = combat->AttacksSent;
    _since->Mark();
    co_await Tap(monster);
    Check(_isHit, "canavar A ekranda tıklandı (PickNpc)");
    // Two seconds leave time for an unwanted attack to show up, because the check that follows is
    // mostly about what must not happen.
    co_await Seconds(2);
    const auto ring = ZelkHedefHalka::Instance;
    // Any skill command since the mark fails this, whatever its target. That also means the uses
    // counted after the second tap can't stem from the first.
    Check(combat->Target() == monster && client->MonsterSelectClicks == selects + 1 && _since->Sent<Net::CmdUseSkill>() == 0
              && combat->AttacksSent == blows && !combat->Engaged() && client->MonsterAttackClicks == attacks,
          Format("2) ilk tık yalnız seçer: hedef {0}, seçim tıkı +{1}, zincir {2}, 212 {3} (2 sn)", NameOf(combat->Target()),
                 client->MonsterSelectClicks - selects, combat->Engaged(), Uses(crid)));
    Check(ring->Gorunur() && ring->Hedef() == monster && ring->Renk() == ZelkHedefHalka::Dusman,
          Format("2) kırmızı seçim halkası ({0})", ring->Renk()));
    Check(UI::ZelkW5HudTarget::Instance->TargetShown(), "2) hedef çerçevesi açık");
    co_await Shot("2_tek_tik_secildi");

    // Taken between the taps, so that only damage arriving after the attacking tap counts.
    const size_t damages = combat->DamageDealt.size();
    co_await Tap(monster);
    co_await Await([&] { return Uses(crid) > 0; }, 15);
    Check(client->MonsterAttackClicks == attacks + 1 && Uses(crid) > 0,
          Format("3) seçili canavara tık → saldırı: saldırı tıkı +{0}, 212 → {1} ({2})", client->MonsterAttackClicks - attacks,
                 crid, Uses(crid)));
    co_await Shot("3_ikinci_tik_saldiri");
    co_await Await([&] { return combat->DamageDealt.size() > damages; }, 8);
    Check(combat->DamageDealt.size() > damages, Format("3) sunucu hasarı geldi ({0})", combat->DamageDealt.size() - damages));
    co_await AwaitDeath(monster);
}

Routine ZelkW5J58CanliTest::DoubleTap()
{
    // The crid is passed by value before ChooseMonster overwrites _monster. An empty handle gives
    // 0, the same value the first search uses when it has nobody to exclude.
    co_await ChooseMonster(_monster ? _monster->crid : 0, "ekranda ikinci EVIL canavar var");
    const Npc monster = _monster;
    if (!monster)
        co_return;
    const auto skills = ZelkSkills::Instance;
    const uint32_t crid = monster->crid;
    constexpr std::array closeFighters{0, 1, 8, 9};
    // Professions in the list expect slot 64, the others 65: profession 8 is counted once and
    // gives 64, profession 3 is counted zero times and gives 65.
    const int32_t profession = client->SelfProfession(), expected = std::ranges::count(closeFighters, profession) ? 64 : 65;
    const auto* const slot = skills->Slot(expected);
    // An empty slot turns the expectation round: success is then that no skill command goes out at
    // all.
    const bool isEmpty = !slot || !slot->HasErid();
    const int32_t selects = client->MonsterSelectClicks, attacks = client->MonsterAttackClicks,
                  doubles = client->MonsterDoubleClicks;
    _since->Mark();
    co_await Tap(monster, true);
    // For an empty slot this is a watch for a command that shouldn't come, so three seconds are
    // enough; a filled slot gets up to fifteen.
    co_await Await([&] { return Uses(crid) > 0; }, isEmpty ? 3 : 15);
    co_await Shot(Format("4_cift_tik_yuva{0}", expected));
    Check(_isHit, "canavar B ekranda çift tıklandı");
    Check(client->MonsterDoubleClicks == doubles + 1 && client->combat->Target() == monster
              && (isEmpty || skills->LastDoubleClickSlot == expected),
          Format("4) çift tık → seçildi ({0}), çift tık +{1}, yuva {2} (meslek {3} → beklenen {4})",
                 NameOf(client->combat->Target()), client->MonsterDoubleClicks - doubles, skills->LastDoubleClickSlot, profession,
                 expected));
    // A double tap counts as one select and one double click. The attack count must stand still,
    // which shows that the second press wasn't taken for a tap on a selected monster.
    Check(client->MonsterSelectClicks == selects + 1 && client->MonsterAttackClicks == attacks,
          Format("4) çift tıkın ilk basışı (WM_LBUTTONDOWN) yalnız seçti (seçim +{0}, saldırı tıkı +{1})",
                 client->MonsterSelectClicks - selects, client->MonsterAttackClicks - attacks));
    const auto use = std::ranges::find_if(_since->sent, [crid](const Net::NetCommand& command) {
        const auto* const each = command.As<Net::CmdUseSkill>();
        return each && each->TargetCrid == crid;
    });
    // The first matching command decides, and -1 stands for none. slot->Erid below is read only
    // when isEmpty is false, which rules out a null slot.
    const int32_t erid = use == _since->sent.end() ? -1 : use->As<Net::CmdUseSkill>()->Erid;
    Check(isEmpty ? use == _since->sent.end() : erid == slot->Erid,
          isEmpty ? Format("4) yuva {0} boş → UseQKItem(NULL): 212 yok (3 sn), {1} gönderim", expected, Uses(crid))
                  : Format("4) 212 → {0}, ERID 0x{1:X} = yuva {2}'in kendi ERID'i 0x{3:X}", crid, erid, expected, slot->Erid));
    co_await AwaitDeath(monster);
}

// Closes both fights. A monster whose handle has become empty counts as dead, so the handle is
// tested before its dead flag; the target is then cleared for whatever comes next.
Routine ZelkW5J58CanliTest::AwaitDeath(Npc monster)
{
    co_await WaitFor([&] { return !monster || monster->dead; }, 40, "canavarın ölümü");
    client->combat->CancelEngage();
    client->combat->SelectTarget({});
    co_await Seconds(2);
}

// ---- by itself

Routine ZelkW5J58CanliTest::Hunt()
{
    const auto hunt = client->ui->AutoKill;
    const auto* const permission = UI::ZelkAutoKillUi::AutoKill();
    if (!hunt || !permission)
        co_return Fail("5) otomatik av bileşeni");
    const int32_t selects = client->MonsterSelectClicks, attacks = client->combat->AttacksSent;
    // The local loop, the running flag and at least one new attack must hold at the same moment; a
    // hunt that is switched on but doesn't strike isn't enough.
    const auto hunts = [&] { return hunt->LoopActive && permission->Running && client->combat->AttacksSent > attacks; };
    hunt->Toggle();
    co_await Await(hunts, 25);
    // An unchanged select count shows that the hunt picks its monsters without going through taps.
    Check(hunts() && client->MonsterSelectClicks == selects,
          Format("5) oto-av kendi saldırıyor: döngü {0}, sunucu {1}, saldırı +{2} «{3}»", hunt->LoopActive, permission->Running,
                 client->combat->AttacksSent - attacks, hunt->StatusText()));
    co_await Seconds(2);
    co_await Shot("5_otoav");
    // Toggle works both ways, so it is called only while the loop is active; on a hunt that had
    // stopped by itself it would start it again.
    if (hunt->LoopActive)
        hunt->Toggle();
    co_await WaitFor([&] { return !hunt->LoopActive && !permission->Running; }, 6, "5) oto-av kapandı");
}

}
