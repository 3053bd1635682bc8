/*
 * Taps B and presses bar keys at him in three settings, and counts what goes out to the server.
 * Peace and SameCamp share Refusals, where nothing may be sent and the right text has to appear;
 * OtherCamp then plays one fight through, from the first tap to B's leaving. The parts of the
 * fight build on one another: TakeShelter stops the chain that BeginToStrike started, and Kill
 * brings B back to life for Escape. `_since` is marked before an action so that older messages do
 * not count, and Asked is compared before and after.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Fights/PairScenario.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Records.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkW5Hovers.h"
#include "UI/Kit/ZelkLinkCursor.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkills;
using UI::ZelkW5AttackHover;
namespace Cursor = UI::ZelkLinkCursor;

/// Attacks on another player: refused in peace and against the own camp; in the arena, from the first tap to his death.
class ZelkW5J56PvpCanliTest final : public PairScenario {
    Routine Steps() override;
    Routine Prepare();
    Routine Peace();
    Routine SameCamp();
    Routine Refusals(std::string when, uint32_t refusal);

    Routine OtherCamp();
    Routine NoTarget();
    Routine BeginToStrike();
    Routine TakeShelter();
    Routine Skill();
    Routine Kill();
    Routine Escape();

    Routine Hover(Avatar other);
    int32_t NormalSlot() const { return Game::ZelkCombat::NormalAttackSlot(client->SelfProfession()); }
    int32_t Asked() const { return ZelkSkills::Instance->UsesSent + client->combat->AttacksSent; }    // for attacks of any kind
    // Both tests are needed: with nobody engaged and B out of view, two unset references would
    // compare equal.
    bool Fights() const { return client->combat->EngagedPlayer() && client->combat->EngagedPlayer() == B(); }

    // Stays -1 until Prepare finds one.
    int32_t _skill = -1;    // the slot of one against players
    std::unique_ptr<Records> _since;
};

namespace {

// Two entries, so that putting the skill on the bar does not push the normal attack off it.
constexpr int32_t NormalEntry = 9, SkillEntry = 8;
// The texts expected, in this order: in peace, against the own camp, without a target, and for the
// kill.
constexpr uint32_t NotHim = 25719, NotThisOne = 26774, ChooseFirst = 15324, KillNews = 94770;

const Scenario::Entry<ZelkW5J56PvpCanliTest> w5J56PvpCanliTest({.Switch = "-zelkW5J56Canli",
                                                                .Tag = "[W5-J56-CANLI]",
                                                                .Report = "j56canli.txt",
                                                                .Form = ReportForm::Lines,
                                                                .SaysItRan = true,
                                                                .Files = "j56canli_",
                                                                .Pictures = "j56canli_{0:00}_{1}.png",
                                                                .Folder = "j56_canli",
                                                                .Width = 1920,
                                                                .Height = 1080,
                                                                .Who = "A ",
                                                                .PlaysHighest = true});

}

Routine ZelkW5J56PvpCanliTest::Steps()
{
    co_await Prepare();
    co_await BringB(Fighter);
    if (!b->InWorld())
        co_return;
    // Hover and BeginToStrike write to this static, so it is handed to `undo` before the first of
    // them runs.
    undo.Set(ZelkW5AttackHover::PointerOverride, std::nullopt);
    _since = std::make_unique<Records>(*this);
    co_await Peace();
    co_await SameCamp();
    co_await OtherCamp();
}

Routine ZelkW5J56PvpCanliTest::Prepare()
{
    constexpr int32_t level = 30;
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Goto(City, 3);
    co_await EnsureLevel(level);
    for (const char* const command : {".god 0", ".itibar reputation 1000", ".skills"})
        Chat(command);
    const auto* const repute = Systems::ZelkSystems::Modules()->Repute;
    // The command is answered later; the client's own copy has to show the value before the arena
    // can be entered with it.
    co_await WaitFor([=] { return repute->Reputation == 1000; }, 10, "A 声誉 1000");
    // Skill() sends it with a single key press while B is selected, so a skill that is cast by a
    // click or on the ground does not fit, nor does the normal attack.
    const auto fits = [](const Skills::ZelkSkillSlot* slot) {
        return !slot->IsNormalAttack() && !slot->IsClick() && !slot->IsGround()
               && (slot->Def->caps & Skills::ZelkSkillDef::CapEnemyPlayer);
    };
    // Takes the fitting skill with the longest range; with ranges 8, 20 and 20 it is the first of
    // the two 20s. A range of 0 is never chosen, as the search starts from there. What is kept is
    // the slot's index, not its place in the list.
    const auto find = [&] {
        float farthest = 0;
        for (const auto* const slot : ZelkSkills::Instance->LearnedSlots())
            if (fits(slot) && slot->Current() && slot->Current()->range > farthest)
                std::tie(_skill, farthest) = std::tuple(slot->Index, slot->Current()->range);
        return _skill >= 0;
    };
    co_await Await(find, 10);
    std::vector<std::string> learned;
    for (const auto* const slot : ZelkSkills::Instance->LearnedSlots())
        if (!slot->IsNormalAttack())
            learned.push_back(Format("{0}:{1} '{2}' caps 0x{3:X}", slot->Index, slot->SkillId, slot->Name(), slot->Def->caps));
    Step("A öğrenilmiş beceriler: " + Base::Join(learned, " | "));
    Check(_skill >= 0, _skill >= 0 ? "hasar becerisi: " + ZelkSkills::Instance->Slot(_skill)->ToString()
                                   : "hasar becerisi: öğrenilmiş ENEMYPLAYER becerisi yok");
    // Tested as a bit of the mode. The refusals of the first case are due to peace, so another
    // mode would make them meaningless.
    Check(Game::ZelkPk::Instance->SelfMode() & Game::PkMode::Peace,
          Format("A barış kipinde (ön koşul) — PK {0}", Game::ZelkPk::Instance->SelfMode()));
}

// ---- refused

Routine ZelkW5J56PvpCanliTest::Peace()
{
    // An open place is needed because B has to stand beside A, 3 units away, where she can tap
    // him.
    const auto place = OpenPlace(Here());
    if (!place)
        co_return Fail("1) açık yer yok");
    co_await Tp(*place, 1.5);
    co_await PutB(*place + Vec2{3, 0});
    co_await Refusals("1) barış", NotHim);
}

Routine ZelkW5J56PvpCanliTest::SameCamp()
{
    Deselect();
    co_await TeamUp();
    Check(Systems::ZelkSystems::Modules()->Team->InTeam(), "2) B daveti → A kabul, aynı takım");
    // B leads the team, so his entry takes A along, and both land in his camp. A entering by
    // herself would not ensure that.
    b->Modules->Repute->EnterBattlefield(Blue);    // he leads
    // Answer clicks nothing when no question is up, so the question has to be there first.
    co_await WaitFor([] { return !Questions::Asked().empty(); }, 8, "2) liderin girişi A'ya sorulur");
    co_await Questions::Answer(true);
    co_await WaitFor([this] { return client->SceneId == Arena && InWorld() && b->Scene == Arena; }, 40, "2) ikisi de 147'de");
    co_await Settled();
    Check(CampOf(ACrid()) == Blue, Format("2) takımla ikisi de 147'de aynı kampta (A kamp {0}, PK {1})", CampOf(ACrid()),
                                          Game::ZelkPk::Instance->SelfMode()));
    co_await MeetInArena(3);
    Check(CampOf(BCrid()) == Blue, Format("2) B de mavi kampta ({0})", CampOf(BCrid())));
    // The refusal differs from the one in peace: here it is the camp that protects B.
    co_await Refusals("2 ayni kamp", NotThisOne);

    co_await b->Goto(City);
    co_await Goto(City);
    const auto* const team = Systems::ZelkSystems::Modules()->Team;
    co_await Await([&] { return !team->InTeam(); }, 10);
    // The next part sends A in alone and for the other camp, so the team has to be gone and the
    // camp, negative when there is none, has to be cleared.
    Check(!team->InTeam() && CampOf(ACrid()) < 0,
          Format("2) çıkış: sahne {0}, takım {1}", client->SceneId, team->InTeam() ? "var" : "yok"));
}

/// Nothing goes out, whatever A tries, and it is told why.
Routine ZelkW5J56PvpCanliTest::Refusals(std::string when, uint32_t refusal)
{
    const Avatar other = B();
    Check(bool(other), when + ": B görüş alanında");
    if (!other)
        co_return;
    // The taps below count from no selection: the first selects, and the second is the one that
    // would strike.
    Deselect();
    co_await Hover(other);
    Check(Cursor::Current != Cursor::Kind::Attack,
          Format("{0}: imleç B üzerinde normal (CURSOR_NORMAL) — {1}", when, Cursor::Current));
    // Not renewed further down, so the taps and both keys together must leave it unchanged.
    const int32_t before = Asked();
    co_await Tap(other);
    Check(client->SelectedPlayerCrid == BCrid(), when + ": 1. tık B'yi seçer");
    co_await Tap(other);
    // Gives an attack that goes out late the time to show.
    co_await Seconds(1);
    Check(Asked() == before && !client->combat->EngagedPlayer(),
          Format("{0}: seçili B'ye 2. tık → hiçbir şey (212 yok: {1})", when, Asked() - before));
    for (const auto& [entry, slot, what] :
         {std::tuple(NormalEntry, NormalSlot(), "normal saldırı"), std::tuple(SkillEntry, _skill, "hasar becerisi")}) {
        // Marked anew for each key, since both are refused with the same text and the first
        // message would otherwise do for the second key.
        _since->Mark();
        co_await PressBar(entry, slot);
        co_await Seconds(0.8);
        Check(Asked() == before && _since->ToldKey(Format("{0}:", refusal)),
              Format("{0}: {1} tuşu → {2} «{3}», 212 yok", when, what, refusal, Game::ZelkTexts::Get(refusal)));
    }
    // The first character of the label numbers the picture: `1) barış` gives `1_ret`, and `2 ayni
    // kamp` gives `2_ret`.
    co_await Shot(Format("{0}_ret", when.substr(0, 1)));
}

Routine ZelkW5J56PvpCanliTest::Hover(Avatar other)
{
    constexpr int32_t fresh = 2;
    // The place on the screen depends on the camera, so it has to be at rest before B is looked
    // up.
    client->camRig->SnapNow();
    co_await Frames(2);
    // Worked out anew on each call, because B or the camera may move while the wait goes on.
    const auto place = [=, this] {
        const Base::Vec3 chest = ChestPoint(*other);
        return Vec2{chest.X, chest.Y};
    };
    co_await Await([=, this] { return other && client->PickPlayer(place()) == other; }, 5);
    // B can leave the view during the wait, and `place` dereferences him.
    if (!other)
        co_return Fail("B görüşte değil");
    Check(client->PickPlayer(place()) == other, "işaretçi B'nin üzerinde");
    ZelkW5AttackHover::PointerOverride = place();
    // The cursor is judged by a check that repeats. The one that comes next may have begun with
    // the old pointer, so two more are awaited before anyone reads the cursor.
    const int32_t checks = ZelkW5AttackHover::Instance->Checks;
    co_await WaitFor([=] { return ZelkW5AttackHover::Instance->Checks >= checks + fresh; }, 3, "saldırı imleci bakıyor");
    co_await Frames(2);
}

// ---- allowed

Routine ZelkW5J56PvpCanliTest::OtherCamp()
{
    co_await EnterArena();
    Check(client->SceneId == Arena && CampOf(ACrid()) == Red,
          Format("3) A 147'de, kamp {0}, PK {1}", CampOf(ACrid()), Game::ZelkPk::Instance->SelfMode()));
    co_await BEntersArena(Blue);
    Check(b->Scene == Arena, Format("3) B mavi kampta 147'de ({0})", b->Scene));
    co_await MeetInArena(7);
    // The parts below tap B and read his place, which needs him in view.
    if (!B())
        co_return;
    Check(CampOf(BCrid()) == Blue, Format("3) B 7 m ötede, kamp {0}", CampOf(BCrid())));
    // Has to come before BeginToStrike, whose first tap selects B.
    co_await NoTarget();
    co_await BeginToStrike();
    co_await TakeShelter();
    co_await Skill();
    co_await Kill();
    co_await Escape();
    co_await Goto(City);
}

Routine ZelkW5J56PvpCanliTest::NoTarget()
{
    Deselect();
    _since->Mark();
    const int32_t before = Asked();
    co_await PressBar(NormalEntry, NormalSlot());
    co_await Seconds(0.6);
    Check(Asked() == before && _since->ToldKey(Format("{0}:", ChooseFirst)),
          "3) seçili yokken normal saldırı tuşu → 15324 «" + Game::ZelkTexts::Get(ChooseFirst) + "», 212 yok");
}

Routine ZelkW5J56PvpCanliTest::BeginToStrike()
{
    const auto combat = client->combat;
    const Avatar other = B();
    co_await Hover(other);
    Check(Cursor::Current == Cursor::Kind::Attack && ZelkW5AttackHover::Instance->HoveredCrid == BCrid(),
          Format("3) imleç karşı kamptaki B üzerinde SALDIRI (Attack.ani) — {0}", Cursor::Current));
    co_await Shot("3_saldiri_imleci", ZelkW5AttackHover::PointerOverride);
    // Puts the pointer outside the screen, so that the hover ends once the cursor has been seen
    // and pictured.
    ZelkW5AttackHover::PointerOverride = Vec2{-50, -50};

    // Taken before the first tap. Blows are counted as growth of the damage list: 4 entries now
    // and 7 later are 3 blows.
    const int32_t before = Asked(), attacks = combat->PlayerAttacksSent;
    const size_t damages = combat->DamageDealt.size();
    const auto blows = [&] { return combat->DamageDealt.size() - damages; };
    co_await Tap(other);
    co_await Seconds(0.6);
    // The tap that selects must not strike as well: no send, and no one engaged.
    Check(client->SelectedPlayerCrid == BCrid() && Asked() == before && !combat->EngagedPlayer(),
          "3) 1. tık yalnız seçer (212 yok)");
    co_await Tap(other);
    Check(Fights(), "3) seçili düşmana 2. tık → normal saldırı zinciri (ZelkCombat.AttackPlayer)");
    // B stands about 7 units off, so this covers the walk, the first send and two blows that the
    // server has answered with damage.
    co_await WaitFor([&] { return combat->PlayerAttacksSent > attacks && blows() >= 2; }, 15, "3) yürüdü, vurdu, yeniden vurdu");
    Check(combat->PlayerAttacksSent > attacks && blows() > 0,
          Format("3) yürüdü + 212 B'ye ({0}), sunucu hasarı {1}, A–B {2:0.0} m", combat->PlayerAttacksSent - attacks, blows(),
                 B() ? (B()->Pos2() - Here()).Length() : 0));
    co_await Seconds(2.5);
    // A third blow without another tap shows that the chain repeats by itself.
    Check(Fights() && blows() > 2, Format("3) otomatik tekrar: {0} vuruş, zincir sürüyor", blows()));
    co_await Shot("3_normal_saldiri");
}

Routine ZelkW5J56PvpCanliTest::TakeShelter()
{
    const auto combat = client->combat;
    // `shelter` is set by MeetInArena. It has to be near enough for A to go on seeing B there, or
    // else the chain would stop because he is gone, which is the case that Escape tests.
    Check((shelter - Here()).Length() < 30,
          Format("3) görüş içinde güvenli alan noktası ({0:0.0}, {1:0.0})", shelter.X, shelter.Y));
    co_await PutB(shelter);
    co_await Await([&] { return !combat->EngagedPlayer(); }, 10);
    Check(!combat->EngagedPlayer(),
          Format("3) B güvenli alana ({0:0.0}, {1:0.0}) → tarafsız → zincir durdu", shelter.X, shelter.Y));
    // Read after the chain has stopped, so that an attack sent while B was on his way does not
    // count.
    const int32_t attacks = combat->PlayerAttacksSent;
    co_await Seconds(2);
    Check(combat->PlayerAttacksSent == attacks, "3) güvenli alandaki B'ye 212 gitmiyor");
    // Brings both back into the open, 3 units apart, as Skill and Kill need them.
    co_await Tp(meeting);
    co_await PutB(meeting + Vec2{3, 0});
}

Routine ZelkW5J56PvpCanliTest::Skill()
{
    const auto skills = ZelkSkills::Instance;
    const int32_t uses = skills->UsesSent;
    // Tapped only when he is not selected: a tap on a selected enemy starts the normal attack, and
    // its blows would mix with those of the skill.
    if (client->SelectedPlayerCrid != BCrid())
        co_await Tap(B());
    co_await PressBar(SkillEntry, _skill);
    // The order matters: `LastCast` is read only after a new use is certain, as it may be unset
    // before. The damage comes later than the send, which is why this is awaited.
    const auto hits = [&] {
        return skills->UsesSent > uses && skills->LastCast->TargetCrid == BCrid() && !skills->LastCast->Damages.empty();
    };
    co_await Await(hits, 10);
    const auto cast = skills->LastCast;
    Check(hits(), Format("3) hasar becerisi B'ye: 212 hedef {0}, hasar {1}", cast ? cast->TargetCrid : 0,
                         cast ? cast->Damages.size() : 0));
    co_await Shot("3_hasar_becerisi");
}

Routine ZelkW5J56PvpCanliTest::Kill()
{
    const auto combat = client->combat;
    if (!B())
        co_return Fail("3) B görüşte değil");
    // Put together while B is still in view, because his name is read from the avatar that A sees.
    const std::string news = Base::Replace(Base::Replace(Game::ZelkTexts::Get(KillNews), "&name1", client->Self->displayName),
                                           "&name2", B()->displayName);
    b->Command(".pk hp 10");
    // Asks for 10 and lets up to 50 pass. The value is read from B's own client, and he must still
    // be alive for the normal attack to kill him.
    co_await PeerWait([this] { return b->Hp > 0 && b->Hp <= 50; }, 6, "B'nin canı az");
    _since->Mark();
    const int32_t kills = combat->PlayerKills;
    // The first tap selects and the second strikes. If Skill left him selected, one tap is enough,
    // and if the chain runs already, none is needed.
    if (client->SelectedPlayerCrid != BCrid())
        co_await Tap(B());
    if (!Fights())
        co_await Tap(B());
    // Also ends when B goes out of view, so as not to wait 90 seconds for someone who is gone; the
    // check below then fails, since it needs him there.
    co_await WaitFor([&] { return !B() || B()->Dead(); }, 90, "3) B'nin ölümü");
    Check(B() && combat->PlayerKills == kills + 1,
          Format("3) A, B'yi normal saldırıyla öldürdü (öldürme {0})", combat->PlayerKills - kills));
    // Counted from the death on: in the 3 seconds that follow nothing more may go out at the body.
    const int32_t attacks = combat->PlayerAttacksSent;
    co_await Seconds(3);
    Check(!combat->EngagedPlayer() && combat->PlayerAttacksSent == attacks,
          Format("3) ölümle zincir bitti (sonra 212 {0})", combat->PlayerAttacksSent - attacks));
    Check(client->SelectedPlayerCrid == 0 && !UI::ZelkW5PlayerMenuUi::Instance->FrameShown(),
          "3) ölümle seçim düştü, hedef çerçevesi kapandı");
    co_await Await([&] { return _since->Told(news) != nullptr; }, 4);
    Check(_since->Told(news) != nullptr, "3) öldürme duyurusu 94770 «" + news + "»");
    co_await Shot("3_oldurdu");

    // Sent through B's own connection. Escape needs him alive and still in the arena, so both are
    // awaited.
    b->Send(Net::CmdRelive{1});
    co_await PeerWait([this] { return b->Hp > 0 && b->InWorld() && b->Scene == Arena; }, 15, "B dirildi");
    co_await Seconds(1.5);
}

Routine ZelkW5J56PvpCanliTest::Escape()
{
    const auto combat = client->combat;
    co_await Tp(meeting);
    co_await PutB(meeting + Vec2{3, 0});
    // From no selection this takes two rounds: the first tap selects, and the second, finding him
    // selected, strikes and leaves the loop. If he was selected before, one round is enough.
    // Leaving after the striking tap keeps further taps from piling up while the chain begins.
    while (B() && !Fights()) {
        const bool wasSelected = client->SelectedPlayerCrid == BCrid();
        co_await Tap(B());
        if (wasSelected)
            break;
    }
    co_await WaitFor([this] { return Fights(); }, 6, "4) yeni zincir");
    // He changes the scene instead of walking into shelter, so that the chain has to end because
    // its target is gone from view.
    co_await b->Goto(City);
    co_await Await([&] { return !combat->EngagedPlayer() && !B(); }, 15);
    Check(!combat->EngagedPlayer() && !B(), "4) B sahneden çıktı (görüş dışı) → zincir durdu");
}

}
