/*
 * Presses an archer's heal and revive skills against the server and checks whom they reached. The
 * cases run in a fixed order and lean on each other: Prepare finds both slots and leaves A
 * wounded, the cases without B come next, B is met as a stranger before he joins the team, and the
 * last heal needs the B whom ReviveMate brought back. Press leaves its outcome in `_cast` for the
 * checks; ReviveMate presses for itself, because it has to look at the walk that comes before the
 * cast. A heal counts when life rises above a value read before the press.
 */
#include "Base/Clock.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Combat/ZelkReliveAsk.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "SelfTests/Fights/PairScenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;

/// Whom an archer's friendly skills find: without a target, and with a monster, a stranger, a dead and a living team mate.
class ZelkW5J52DostBeceriCanliTest final : public PairScenario {
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override;
    Routine Prepare();
    Routine Rise();
    Routine Alone();
    Routine BesideMonster();
    Routine BesideStranger();
    Routine ReviveMate();
    Routine HealMate();
    Vec2 FarPlace() const;    // with a free way there

    Routine Press(const ZelkSkillSlot* slot, std::string when);
    // Press clears it before filling it in, so that a press that sends nothing cannot show the
    // target of an earlier one. ReviveMate does not touch it.
    struct {                    // of the last press
        uint32_t Target = 0;    // 0: nothing was sent
        bool Accepted = false;
    } _cast;

    static ZelkSkills& Own() { return *ZelkSkills::Instance; }
    float Hp() const { return client->combat->Hp; }
    const ZelkSkillSlot *_heal = nullptr, *_revive = nullptr;
    const double _began = Base::Clock::Seconds();
    std::vector<std::string> _lives;    // as the server told them
};

namespace {

constexpr Base::Vec2 Sheltered{601.5f, 681.5f}, Unsheltered{601.5f, 605.5f};
constexpr uint32_t CannotAimAt = 26774, ReviveSkill = 1001309;

const Scenario::Entry<ZelkW5J52DostBeceriCanliTest> w5J52DostBeceriCanliTest({.Switch = "-zelkW5J52Canli",
                                                                              .Tag = "[W5-J52-CANLI]",
                                                                              .Report = "j52canli.txt",
                                                                              .Form = ReportForm::Lines,
                                                                              .SaysItRan = true,
                                                                              .Files = "j52canli_",
                                                                              .Pictures = "j52canli_{0:00}_{1}.png",
                                                                              .Folder = "j52_dost",
                                                                              .Width = 1920,
                                                                              .Height = 1080,
                                                                              .Who = "A ",
                                                                              .MostSeconds = 600,
                                                                              .Profession = 2});

}

Routine ZelkW5J52DostBeceriCanliTest::Steps()
{
    co_await Prepare();
    // The cases below dereference both slots, so the run ends here when either was not found.
    if (!_heal || !_revive)
        co_return;
    co_await Alone();
    co_await BesideMonster();
    co_await BringB(Fighter);
    if (!b->InWorld())
        co_return;
    // This has to come before TeamUp: the same heal that falls back to A beside a stranger is
    // expected to reach B once he is a mate.
    co_await BesideStranger();
    co_await TeamUp();
    co_await ReviveMate();
    co_await HealMate();
    co_await LeaveTeam();
}

void ZelkW5J52DostBeceriCanliTest::OnNet(const Net::NetEvent& event)
{
    // The key under which life comes in a property update. Updates without it are passed over; the
    // others are noted whichever unit they are about, so the report can hold A, B and the monster
    // side by side. Life 50 for unit 17 after 3.4 seconds reads `3.4s#17=50`.
    constexpr uint32_t life = 14;
    PairScenario::OnNet(event);
    if (const auto* const update = event.As<Net::PropUpdateEvent>())
        if (const auto* const value = update->TryGet(life))
            _lives.push_back(Format("{0:0.0}s#{1}={2}", Base::Clock::Seconds() - _began, update->Crid, value->F));
}

void ZelkW5J52DostBeceriCanliTest::Conclude()
{
    PairScenario::Conclude();
    Step("can güncellemeleri (12109 HP): " + Base::Join(_lives, " "));
    // Own() dereferences the instance, which a run that ended early may not have.
    if (ZelkSkills::Instance)
        AddLines("beceri olayları", Own().Events);
}

Routine ZelkW5J52DostBeceriCanliTest::Prepare()
{
    constexpr int32_t level = 18;
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    Check(client->SelfProfession() == Archer, "Şifacı (meslek 2) karakter: " + client->Self->displayName);
    co_await Goto(IntArg("-zelkSahne", City), 3);
    co_await EnsureLevel(level);
    Check(client->combat->Level >= level, Format("A seviye {0}", client->combat->Level));
    Chat(".skills");
    // Tried again until both slots are there, since the skills asked for by the chat command
    // arrive later. The revive skill is known by its id and tested first, so it cannot be taken
    // for the heal even if its caps fit. The heal is a skill that may aim at friendly players but
    // not at neutral ones; that is what the stranger's case rests on. If several fit, the last one
    // in the list stays.
    const auto find = [this] {
        using Skills::ZelkSkillDef;
        for (const ZelkSkillSlot* const slot : Own().LearnedSlots())
            if (slot->SkillId == ReviveSkill)
                _revive = slot;
            else if ((slot->Def->caps & ZelkSkillDef::CapFriendPlayer) && !(slot->Def->caps & ZelkSkillDef::CapNeutralPlayer))
                _heal = slot;
        return _heal && _revive;
    };
    co_await Await(find, 10);
    // The wait above carries no message of its own; a slot that did not come is reported here, one
    // check for each.
    for (const ZelkSkillSlot* const slot : {_heal, _revive})
        Check(slot, slot
                        ? Format("{0} '{1}' öğrenilmiş (sv {2}, yuva {3})", slot->SkillId, slot->Name(), slot->Level, slot->Index)
                        : "iyileştirme ya da diriltme yuvası yok");
    if (!_heal || !_revive)
        co_return;
    co_await Shot("0_hazir");
    co_await Rise();
}

/// Back from the dead, and with little life, so that a heal shows.
Routine ZelkW5J52DostBeceriCanliTest::Rise()
{
    // Held as a local because the waits below capture it by value.
    const auto combat = client->combat;
    Chat(".die");
    co_await WaitFor([=] { return combat->Dead(); }, 10, "A öldü");
    co_await Seconds(1.5);
    combat->RequestRelive(Game::ZelkRelive::AtSpot);
    co_await WaitFor([=, this] { return !combat->Dead() && InWorld(); }, 30, "A dirildi");
    co_await Tp(Sheltered, 1.5);
    // With 12109 as the full life this asks for 3633. The check below lets anything under 0.6 of
    // the full life pass, here 7265, so that life gained during the second's wait does not fail
    // it.
    Chat(Format(".pk hp {0:0}", 0.3f * combat->MaxHp));
    co_await Seconds(1);
    Check(Hp() > 0 && Hp() < 0.6f * combat->MaxHp,
          Format("A dirildi, can {0:0}/{1:0} sahne {2} ({3:0.0},{4:0.0}) güvenli {5}", Hp(), combat->MaxHp, client->SceneId,
                 Here().X, Here().Y, IsSafe(Here())));
}

/// As the key does it: who is selected counts, but need not be the one that the skill finds.
Routine ZelkW5J52DostBeceriCanliTest::Press(const ZelkSkillSlot* slot, std::string when)
{
    // A press during a cooldown, or while the last cast still runs, would be refused for that
    // reason and tell nothing about the target. The skill's own cooldown, the common one and the
    // cast all have to be over.
    const auto isReady = [=] {
        return Own().CooldownRemaining(slot->Index) <= 0 && Own().CommonCooldownRemaining() <= 0
               && (!Own().CurrentCast || Own().CurrentCast->Ended);
    };
    co_await WaitFor(isReady, 100, slot->Name() + " hazır");
    // The outcome is read from how far these counters grow, so they have to be taken before the
    // press.
    const int32_t sent = Own().UsesSent, accepted = Own().Accepted, rejects = Own().ServerRejects;
    std::string why;
    why = Skills::ZelkSkillInput::Use(&Own(), slot->Index).Why();
    _cast = {};
    // Looks just once, directly after the press. A skill that first walks up to its target has
    // sent nothing yet and leaves the target at 0, so callers keep the target within reach or
    // expect A herself.
    if (Own().UsesSent > sent) {
        _cast.Target = Own().LastCast->TargetCrid;
        // Either answer ends the wait. Only a grown `Accepted` counts as success, so silence for 6
        // seconds leaves it false.
        co_await WaitFor([=] { return Own().Accepted > accepted || Own().ServerRejects > rejects; }, 6, when + ": sunucu yanıtı");
        _cast.Accepted = Own().Accepted > accepted;
    }
    Step(Format("{0}: bas {1} → {2}; karar {3}; 212 {4}", when, slot->SkillId, why.empty() ? "kabul" : "ret: " + why,
                Own().LastResolve.ToString(), _cast.Target ? Format("hedef CRID {0}", _cast.Target) : "gönderilmedi"));
    if (_cast.Target)
        Step(_cast.Accepted ? "  sunucu: NUCL_USE_ER_ITEM kabul" : "  sunucu: 13798 ret");
}

// ---- on A

Routine ZelkW5J52DostBeceriCanliTest::Alone()
{
    // A selection left over from before would make this another case.
    Deselect();
    const float before = Hp();
    co_await Press(_heal, "1) " + _heal->Name() + ", seçili yok");
    Check(_cast.Accepted && _cast.Target == ACrid(),
          Format("1) hedef = A'nın kendi CRID'i ({0} / {1}), sunucu kabul {2}", _cast.Target, ACrid(), _cast.Accepted));
    co_await Shot("1_hedefsiz_kendine");
    // More than one point is asked for, so that a mere fraction does not pass as a heal.
    co_await Await([=, this] { return Hp() > before + 1; }, 8);
    Check(Hp() > before + 1, Format("1) A'nın canı arttı {0:0} → {1:0}", before, Hp()));

    co_await Press(_revive, "3) " + _revive->Name() + ", seçili yok");
    // Unlike the heal, reviving does not fall back to A: the press ends in the client with a text,
    // and no target is recorded.
    Check(_cast.Target == 0 && Own().LastResolve.textId == CannotAimAt,
          Format("3) 212 gönderilmedi, ileti {0}", Own().LastResolve.textId));
    co_await Shot("3_diriltme_hedefsiz");
}

Routine ZelkW5J52DostBeceriCanliTest::BesideMonster()
{
    constexpr float away = 14;
    // Monsters may stand around already. Whatever is not in this set after the command is taken
    // for the one just made, so the set has to be filled before the command goes out.
    std::set<uint32_t> known;
    for (const Npc& npc : Npcs())
        known.insert(npc->crid);
    const Vec2 place = Here() + Vec2{0, away};
    Chat(Format(".mob HuoWu 1 0 {0:0.0} {1:0.0}", place.X, place.Y));
    Npc monster;
    const auto find = [&] {
        for (const Npc& npc : Monsters())
            if (!known.contains(npc->crid))
                monster = npc;
        return bool(monster);
    };
    co_await Await(find, 15);
    Check(bool(monster),
          "2) canavar doğdu: " + (monster ? Format("CRID {0} «{1}»", monster->crid, monster->displayName) : "yok"));
    if (!monster)
        co_return;
    Deselect();
    client->combat->SelectTarget(monster);
    Check(client->combat->Target() == monster,
          Format("2) seçili canavar {0} (ilişki {1})", monster->crid, Fx::ZelkHedefHalka::IliskiOf(monster, ACrid())));
    // The monster's life is compared for equality afterwards; any change would mean that the heal,
    // or something else, had touched it.
    const float life = monster->hp;
    // The heal of the first case raised A's life, so it is lowered again to leave room for this
    // one.
    Chat(Format(".pk hp {0:0}", 0.3f * client->combat->MaxHp));
    co_await Seconds(1);
    const float before = Hp();
    co_await Press(_heal, "2) " + _heal->Name() + ", canavar seçili");
    // The selection has to outlast the cast: the skill passes over the monster and finds A,
    // without taking the monster from her.
    Check(
        _cast.Accepted && _cast.Target == ACrid() && client->combat->Target() == monster,
        Format("2) hedef yine A'nın kendisi ({0}), canavar değil ({1}); kabul {2}", _cast.Target, monster->crid, _cast.Accepted));
    co_await Shot("2_canavar_secili_kendine");
    co_await Await([=, this] { return Hp() > before + 1; }, 8);
    Check(Hp() > before + 1 && monster && monster->hp == life,
          Format("2) A'nın canı arttı {0:0} → {1:0}; canavarın canı beceriden etkilenmedi {2:0}", before, Hp(), life));
    Chat(Format(".kill #{0}", monster->crid));
    co_await Seconds(1);
}

// ---- on B

Routine ZelkW5J52DostBeceriCanliTest::BesideStranger()
{
    // At 20 units B is far enough for a wrong choice to show: a skill that took him for its target
    // would leave an approach pending, which the check below rules out.
    co_await PutB(FarPlace());
    Deselect();
    UI::ZelkW5PlayerMenuUi::Instance->Select(BCrid());
    co_await Press(_heal, "4) " + _heal->Name() + ", takım dışı B seçili (güvenli alan)");
    Check(_cast.Accepted && _cast.Target == ACrid() && !Own().ApproachPending(),
          Format("4) takım dışı / güvenli alandaki oyuncu TARAFSIZ → hedef A'nın kendisi ({0}), yürüme yok", _cast.Target));
    co_await Shot("4_takimdisi_kendine");
}

// Tries eight headings, 45 degrees apart, and takes the first whose straight line from A can be
// walked. If none is free, the last one tried, 315 degrees, is returned all the same.
Base::Vec2 ZelkW5J52DostBeceriCanliTest::FarPlace() const
{
    constexpr float far = 20;
    Vec2 place;
    for (float turn = 0; turn < 360; turn += 45) {
        place = Here() + Heading(turn) * far;
        bool isFree = true;
        // Tests the line at steps of one unit, from 1 to 20: with an offset of (20, 0), step 5
        // tests the point 5 to the right of A. One blocked point rules out the heading, since A
        // has to walk this way in ReviveMate.
        for (float way = 1; way <= far; way++)
            isFree &= client->IsWalkable(Here().X + (place - Here()).X * way / far, Here().Y + (place - Here()).Y * way / far);
        if (isFree)
            break;
    }
    return place;
}

/// From afar: A walks up before it casts.
Routine ZelkW5J52DostBeceriCanliTest::ReviveMate()
{
    co_await PutB(FarPlace());
    b->Command(".die");
    // Waits for A's view of B, not for B's own state, because it is A's client that picks the
    // target.
    co_await WaitFor([this] { return B() && B()->Dead(); }, 10, "5) B öldü (A'nın ekranında)");
    co_await Seconds(1.5);
    Deselect();
    UI::ZelkW5PlayerMenuUi::Instance->Select(BCrid());
    auto& offers = *b->Modules->ReliveAsk;
    // Taken before the press, so that the offer, the send and the answer can be told from earlier
    // ones.
    const int32_t asks = offers.Asks, sent = Own().UsesSent, accepted = Own().Accepted;
    std::string why;
    // Accepted, walking and nothing sent have to hold together. B lies beyond the reach of the
    // skill, so a send at this moment would mean that the walk had been skipped.
    Check(Taken(Skills::ZelkSkillInput::Use(&Own(), _revive->Index), why) && Own().ApproachPending() && Own().UsesSent == sent,
          Format("5) {0}, ölü takım arkadaşı B {1:0.0} m uzakta: bas → {2}, karar {3}, önce yürüyüş (212 henüz yok)",
                 _revive->Name(), (B()->Pos2() - Here()).Length(), why.empty() ? "kabul" : why, Own().LastResolve.ToString()));
    co_await Shot("5_B_ye_yuruyor");
    co_await WaitFor([=] { return Own().UsesSent > sent; }, 15, "5) vardı, 212");
    // Measured as soon as the send is seen, which is where A stopped. The 0.3 allows for movement
    // between the two: with a reach of 10, a distance of 10.2 passes and 10.4 does not.
    const float away = (B()->Pos2() - Here()).Length(), reach = ZelkSkills::PlayerApproachRange(_revive->Current());
    co_await WaitFor([=] { return Own().Accepted > accepted; }, 6, "5) sunucu kabul");
    const uint32_t target = Own().LastCast->TargetCrid;
    Check(target == BCrid() && away <= reach + 0.3f,
          Format("5) vardı ({0:0.0} m ≤ {1:0.0}) → 212 hedef {2} = B ({3}), sunucu kabul {4}", away, reach, target, BCrid(),
                 Own().Accepted > accepted));
    co_await Shot("5b_diriltme_B");
    co_await Await([&] { return offers.Asks > asks; }, 8);
    // Without a pending offer the caster counts as 0, so the check fails instead of reading
    // through an unset offer.
    const uint32_t healer = offers.Pending ? offers.Pending->Caster : 0;
    Check(offers.Asks > asks && healer == ACrid(), Format("5) B'ye 13200 diriltme teklifi geldi (veren CRID {0})", healer));
    // The revive skill merely makes an offer; B stays dead until he takes it.
    why = offers.Accept().Why();
    Step("B teklifi kabul (4741): " + (why.empty() ? "gönderildi" : why));
    // Asks both sides: A has to see him on his feet, and B's own client has to know of his life.
    co_await Await([this] { return B() && !B()->Dead() && b->Hp > 0; }, 10);
    Check(B() && !B()->Dead() && b->Hp > 0, Format("5) B dirildi (A'nın ekranında ayakta), can {0:0}", b->Hp));
    co_await Shot("5c_B_dirildi");
}

Routine ZelkW5J52DostBeceriCanliTest::HealMate()
{
    co_await Tp(PointArg("-zelkNokta", Unsheltered), 1.5);
    const auto place = OpenPlace(Here());
    // B stands 3 units from A's open place, or from A herself if there is none. So near, the heal
    // can go out at once, which Press needs in order to record a target.
    co_await PutB(place.value_or(Here()) + Vec2{3, 0});
    Check(!IsSafe(Here()) && !IsSafe(B()->Pos2()), "6) ikisi de güvenli alanın dışında");
    b->Command(".pk hp 50");
    // Asks for 50 and lets up to 60 pass, as life may grow again before it is read.
    co_await PeerWait([this] { return b->Hp > 0 && b->Hp <= 60; }, 6, "6) B'nin canı az");
    Deselect();
    UI::ZelkW5PlayerMenuUi::Instance->Select(BCrid());
    const float before = b->Hp;
    co_await Press(_heal, "6) " + _heal->Name() + ", canlı takım arkadaşı B seçili (güvenli alan dışı)");
    Check(_cast.Accepted && _cast.Target == BCrid(), Format("6) hedef = B ({0}), kabul {1}", _cast.Target, _cast.Accepted));
    co_await Shot("6_B_iyilestir");
    co_await Await([=, this] { return b->Hp > before + 1; }, 8);
    Check(b->Hp > before + 1, Format("6) B'nin canı arttı {0:0} → {1:0}", before, b->Hp));
    co_await Shot("6b_B_can_artti");
}

}
