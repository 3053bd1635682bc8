/*
 * Drives one character through a fighter's round against a running server and reports what
 * happened. Steps runs the stages one after another as coroutines; a typical stage notes a
 * counter, sends a chat command or a tap, and waits for the counter to move. Meanwhile OnNet
 * counts NPC events and level-limit notices and records the HP of the chosen monster. The stages
 * share _target and _prey: Approach has to choose the target before Hunt copies it, and the copy
 * stays readable once the monster is gone. CheckStart comes first, because later stages use the
 * combat state and the HUD without testing for them.
 */
#include "Base/Clock.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFloatText.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;

/// The round of a fighter: a monster is hunted, a level gained, and the character dies and comes back.
class ZelkK3AutoTest final : public Scenario {
public:
    static int32_t PlayerLevelLimit();

private:
    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    void Conclude() override;

    Routine CheckStart();
    Routine FindMonsters();
    void TellNpcCount();
    void Survey();
    Routine CallPrey();
    Routine Approach();
    Routine Hunt();
    Routine Attack();
    Routine TakeABlow();
    Routine Fight();
    Routine AwaitSpoils();
    Routine LevelUp();
    Routine RiseOneLevel(int64_t threshold);
    Routine StayAtLimit(int64_t threshold);
    Routine DieAndRelive();
    Routine TapRelive();

    // Dereferences without a test, as Hud() does. Code that may run before the character is in the
    // world has to look at the pointers itself, as Conclude and the first wait of CheckStart do.
    Game::ZelkCombat& Combat() const { return *client->combat; }
    UI::ZelkCombatUi& Hud() const { return *client->ui->Combat; }
    // The damage dealt since Attack set _dealtBefore. It is a fresh vector at each call, so a size
    // kept from an earlier call can be compared with a later one to notice a new hit.
    std::vector<float> Dealt() const { return Since(Combat().DamageDealt, _dealtBefore); }
    // HP is a float, so a difference of up to 0.01 still counts as full: 99.995 of 100 passes,
    // 99.9 does not.
    bool HpIsFull() const { return std::abs(Combat().Hp - Combat().MaxHp) <= 0.01f; }

    // Both are raised by OnNet alone. _capRolls is compared with an earlier reading of itself, so
    // notices from before a stage do not count for it.
    int32_t _creates = 0, _capRolls = 0;
    // Experience when the test began. AwaitSpoils and the fight report measure the gain from here.
    int64_t _firstExp = 0;

    Npc _target;
    // A copy rather than a reference, because AwaitSpoils still needs the CRID, the kind and the
    // place after the corpse has been removed. A Crid of 0 means that nothing has been chosen yet,
    // and OnNet then records no HP.
    struct {    // as it was when it was chosen
        uint32_t Crid = 0, ExcelId = 0;
        std::string Name;
        Vec2 Pos;
        float Hp = 0, MaxHp = 0;
    } _prey;
    // HP values of the prey in the order the server sent them, starting with the first update
    // after Hunt filled _prey.
    std::vector<float> _monsterHp;
    size_t _dealtBefore = 0;
    bool _killed = false;
    // Stays 0 in the report when no successor of the prey was seen in time.
    uint32_t _respawnCrid = 0;
};

namespace {

// Ties the class to its command-line switch, the tag of its log lines and the name of its report.
const Scenario::Entry<ZelkK3AutoTest> k3AutoTest({.Switch = "-zelkK3Test", .Tag = "[ZELK-K3]", .Report = "nuvar_k3_sonuc.json"});

Json Numbers(const auto& values)
{
    Json all = Json::MakeArray();
    for (const float value : values)
        all.Add(Scenario::F(value));
    return all;
}

}

// The first PlayerLevelLimit line in section GLB with a value from 1 to 200 wins. Lines with
// another value are passed over, and when none fits the answer is 49. The file is read again at
// each call.
int32_t ZelkK3AutoTest::PlayerLevelLimit()
{
    constexpr int32_t usual = 49, highest = 200;
    const Base::ConfigText formulas = Game::ZelkClientData::Config("erdata/FormulaParameter.cfg");
    // An empty optional compares as less than any number, so a value that is not a number fails
    // "limit >= 1" just as 0 does. A value of 250 fails the upper bound, and the search goes on to
    // the next line.
    for (const Base::ConfigText::Line& line : formulas.Lines())
        if (line.Section == "GLB" && line.Key == "PlayerLevelLimit")
            if (const auto limit = Base::ConfigText::Int(line.Value); limit >= 1 && limit <= highest)
                return *limit;
    return usual;
}

// Sees network events while the stages are waiting, which lets them wait on what it counts. It
// changes nothing but the three records _creates, _capRolls and _monsterHp.
void ZelkK3AutoTest::OnNet(const Net::NetEvent& event)
{
    constexpr uint16_t rollingNotice = 13372, levelLimit[] = {19, 8}, hpProperty = 14;
    _creates += event.Is<Net::NpcObjectEvent>();
    // A notice counts if its command and both parameters match; the conditions are joined first,
    // so the sum grows by 1 or 0. Other rolling notices share the command 13372 and must not be
    // taken for the level limit.
    if (const auto* const raw = event.As<Net::RawGameEvent>())
        _capRolls += raw->Msg.Cmd == rollingNotice && raw->Msg.Para1 == levelLimit[0] && raw->Msg.Para2 == levelLimit[1];
    // An update may carry other properties than HP, hence the second test. Without the check for
    // 0, updates could be matched against a prey that has not been chosen.
    if (const auto* const update = event.As<Net::PropUpdateEvent>(); update && _prey.Crid != 0 && update->Crid == _prey.Crid)
        if (const Net::PropValue* const hp = update->TryGet(hpProperty))
            _monsterHp.push_back(hp->F);
}

// Tests both pointers before Combat() is used, so a run without a client or a combat state simply
// adds no event lines.
void ZelkK3AutoTest::Conclude()
{
    if (client && client->combat)
        AddLines("combatEvents", Combat().Events);
}

Routine ZelkK3AutoTest::Steps()
{
    // Scene 31 unless the command line names another one.
    const int32_t scene = Base::ParseInt(Engine::Application::Argument("-zelkK3Scene", "31")).value();
    co_await CheckStart();
    // The journey is left out when the character already stands in the right scene. If it fails,
    // the test ends here, since the hunt would otherwise go on in the wrong place.
    if (client->SceneId != scene) {
        co_await Goto(scene, 0);
        if (!fails.empty())
            co_return;
        Step(Format("sahne {0} → {1}, konum ({2:F1}, {3:F1})", client->SceneId, client->MapName, Here().X, Here().Y));
    }
    // Nothing in view is not yet a failure, so the wait is soft: FindMonsters then moves the
    // character and looks a second time with a longer limit.
    co_await WaitFor([this] { return !Monsters().empty(); }, 8, "görünür canavar", Soft);
    TellNpcCount();
    if (Monsters().empty()) {
        co_await FindMonsters();
        if (!fails.empty())
            co_return;
    }
    co_await Seconds(1);
    // The same switch makes Attack call TakeABlow. The called wolf has to be there before Approach
    // picks the nearest monster.
    if (Engine::Application::HasArgument("-zelkFxTest"))
        co_await CallPrey();
    Survey();
    co_await Approach();
    co_await Hunt();
    co_await LevelUp();
    co_await DieAndRelive();
    AddJson("summary", Json::MakeObject()
                           .Set("level", Combat().Level)
                           .Set("exp", Combat().Exp)
                           .Set("expGained", Combat().ExpGainedTotal)
                           .Set("kills", Combat().Kills)
                           .Set("levelUps", Combat().LevelUps)
                           .Set("npcMoves", client->NpcMoves)
                           .Set("setPos", client->ServerSetPosCount)
                           .Set("pingMs", client->PingMs)
                           .Set("utcEnd", UtcTime()));
    co_await LeaveToMenu();
    Disconnect();
}

Routine ZelkK3AutoTest::CheckStart()
{
    Step(Format("oyunda: '{0}' CRID {1} sahne {2} → {3} ({4:F1}, {5:F1})", client->Self->displayName, client->Self->crid,
                client->SceneId, client->MapName, Here().X, Here().Y));
    co_await WaitFor([this] { return Combat().SkillsKnown() && client->ui && client->ui->Combat; }, 10,
                     "beceri listesi (4278 → 13360)");
    co_await Frames(2);    // the bar shows them after that
    Step(Format("beceri listesi: {0} yuva, yuva 64 ERID 0x{1:X}; beceri çubuğu: '{2}' simge {3}", Combat().SkillErids.size(),
                Combat().NormalAttackErid(), Hud().SkillSlotText, Hud().SkillIconShown ? "var" : "YOK"));
    // The experience has to be known before _firstExp is taken, or the gains reported later would
    // be measured from a wrong start.
    co_await WaitFor([this] { return Combat().ExpKnown && Combat().MaxHp > 0; }, 5, "INIT_PLAYERDATA deneyimi / HP");
    const Game::ZelkCombat& self = Combat();
    _firstExp = self.Exp;
    Step(Format("başlangıç: seviye {0}, deneyim {1}, HP {2:0.##}/{3:0.##}, MP {4:0.##}/{5:0.##}", self.Level, self.Exp, self.Hp,
                self.MaxHp, self.Mp, self.MaxMp));
    AddJson("start", Json::MakeObject()
                         .Set("scene", client->SceneId)
                         .Set("level", self.Level)
                         .Set("exp", self.Exp)
                         .Set("hp", F(self.Hp))
                         .Set("maxHp", F(self.MaxHp))
                         .Set("mp", F(self.Mp))
                         .Set("maxMp", F(self.MaxMp))
                         .Set("skillSlots", int32_t(self.SkillErids.size()))
                         .Set("attackErid", self.NormalAttackErid())
                         .Set("skillName", Hud().SkillSlotText)
                         .Set("skillIcon", Hud().SkillIconShown));
}

// ---- finding a monster

Routine ZelkK3AutoTest::FindMonsters()
{
    // Noted before the command is sent, so the wait ends with the answer to this jump and not with
    // an earlier one.
    const int32_t before = setPos;
    Chat(".tp 192 120");
    co_await WaitFor([&] { return setPos > before; }, 6, ".tp cevabı (SETPOS)");
    co_await WaitFor([this] { return !Monsters().empty(); }, 30, "görünür canavar");
    TellNpcCount();
    // Lists NPCs of all kinds, not just monsters, so the report shows what was there even if
    // Monsters() left it out.
    for (const Npc& npc : Npcs())
        Step(Format("  NPC CRID {0} D1 {1} D2 {2} {3} canavar={4} ölü={5} '{6}' ({7:F1}, {8:F1})", npc->crid, npc->excelId,
                    npc->artModelId, npc->actorType, npc->isMonster, npc->dead, npc->displayName, npc->Pos2().X, npc->Pos2().Y));
}

void ZelkK3AutoTest::TellNpcCount()
{
    Step(Format("NPC nesneleri: {0} (canavar {1}), NPC olayları {2}", client->Npcs.Count(), Monsters().size(), _creates));
}

// Counts models and fighting motions over all monsters in view, and only then cuts the list down
// to the nearest eight for printing. With 20 in view the counts cover 20 and eight lines follow.
void ZelkK3AutoTest::Survey()
{
    constexpr size_t mostListed = 8;
    std::vector<Npc> monsters = NearestFirst(Monsters(), Here());
    const auto models = std::ranges::count_if(monsters, [](const Npc& npc) { return npc->hasModel; });
    const auto fighting = std::ranges::count_if(monsters, [](const Npc& npc) {
        return npc->animator && (npc->UsesUnitMotions() || npc->animator->HasState(Engine::NameHash("Saldir")));
    });
    Step(Format("canavar: {0} görünür (model {1}, savaş animasyonlu {2}), NPC toplam {3}", monsters.size(), models, fighting,
                client->Npcs.Count()));
    // The minimum keeps resize from growing the list: with three monsters it stays at three, where
    // a plain resize to eight would add five empty references for the loop below to dereference.
    monsters.resize(std::min(monsters.size(), mostListed));
    for (const Npc& npc : monsters)
        Step(Format("  CRID {0} D1 {1} D2 {2} '{3}' Sv {4} HP {5:0.#}/{6:0.#} {7} ({8:F1}, {9:F1}) {10:F1} m", npc->crid,
                    npc->excelId, npc->artModelId, npc->displayName, npc->level, npc->hp, npc->maxHp,
                    npc->hasModel ? npc->figure : "KAPSÜL", npc->Pos2().X, npc->Pos2().Y, DistanceTo(npc)));
    if (models == 0)
        Warn("canavar modeli yok (kapsül)");
}

/// A wolf of the meadow may fall to a lucky blow before there was an effect to look at. This one outlives it.
Routine ZelkK3AutoTest::CallPrey()
{
    constexpr uint32_t greyWolf = 18011;
    const Vec2 at = Here() + Vec2{5, 0};
    Chat(Format(".mob {0} 1 0 {1:0.0} {2:0.0}", greyWolf, at.X, at.Y));
    // Looks for the kind and not for a certain CRID, so a grey wolf that was already in view ends
    // the wait as well.
    const auto hasCome = [this] {
        return std::ranges::any_of(Monsters(), [](const Npc& npc) { return npc->excelId == greyWolf; });
    };
    co_await WaitFor(hasCome, 8, "boz kurt");
}

// A target within 8 m is kept as it is. Otherwise the character is put 7 m from it, which is
// inside the limit, and the nearest monster is chosen anew, since another one may stand closer to
// the new place. With none in view the first choice stays.
Routine ZelkK3AutoTest::Approach()
{
    constexpr float nearEnough = 8, standOff = 7;
    _target = NearestMonster();
    if (DistanceTo(_target) <= nearEnough)
        co_return;
    co_await Tp(PlaceBeside(_target, standOff), 1.2);
    if (const Npc nearest = NearestMonster())
        _target = nearest;
}

// ---- the hunt

Routine ZelkK3AutoTest::Hunt()
{
    // Has to be filled before the attack, because OnNet records HP updates by this CRID from now
    // on and the first blow already causes one.
    _prey = {_target->crid, _target->excelId, _target->displayName, _target->Pos2(), _target->hp, _target->maxHp};
    Step(Format("hedef: '{0}' CRID {1} Sv {2} HP {3:0.#}/{4:0.#} ({5:F1}, {6:F1}), uzaklık {7:F1} m", _prey.Name, _prey.Crid,
                _target->level, _prey.Hp, _prey.MaxHp, _prey.Pos.X, _prey.Pos.Y, DistanceTo(_target)));
    const auto rig = client->camRig;
    // Puts the camera at distance 12 and keeps the old value, which is set back after the spoils.
    // Leaving this method between the two would leave the camera changed.
    const float usualDistance = rig ? std::exchange(rig->distance, 12) : 0;
    co_await Seconds(0.5);

    co_await Attack();
    co_await Fight();
    if (Combat().SelfAttackAnims == 0)
        Warn("sunucudan zincir vuruşu (NUCL_DO_ATTACK kendisine) gelmedi");
    if (Combat().MonsterSwings == 0)
        Warn("canavar karşılık vermedi");
    co_await AwaitSpoils();
    if (rig)
        rig->distance = usualDistance;

    // A reference to the live state, so the report below holds the counters as they stand after
    // the fight and the spoils.
    const Game::ZelkCombat& self = Combat();
    const Json target = Json::MakeObject()
                            .Set("crid", _prey.Crid)
                            .Set("d1", _prey.ExcelId)
                            .Set("name", _prey.Name)
                            .Set("hp0", F(_prey.Hp))
                            .Set("maxHp", F(_prey.MaxHp));
    AddJson("fight", Json::MakeObject()
                         .Set("target", target)
                         .Set("killed", _killed)
                         .Set("hits", int32_t(Dealt().size()))
                         .Set("damage", Numbers(Dealt()))
                         .Set("monsterHp", Numbers(_monsterHp))
                         .Set("crits", self.Crits)
                         .Set("misses", self.Misses)
                         .Set("attacks212", self.AttacksSent)
                         .Set("hits213", self.HitsSent)
                         .Set("acks", self.Acks)
                         .Set("chainAnims", self.SelfAttackAnims)
                         .Set("rejected", self.Rejected)
                         .Set("monsterSwings", self.MonsterSwings)
                         .Set("taken", Numbers(self.DamageTaken))
                         .Set("exp0", _firstExp)
                         .Set("exp1", self.Exp)
                         .Set("respawnCrid", _respawnCrid));
}

// The counters are read before the tap, so that nothing the tap causes can be missed. The wait for
// the request is long because the character may have to walk into range first; the number of moves
// sent meanwhile goes into the log.
Routine ZelkK3AutoTest::Attack()
{
    const int32_t attacks = Combat().AttacksSent;
    const size_t moves = client->SentMoves.size();
    // From here Dealt() covers this fight alone. It has to be set before the tap, or the first
    // damage would fall outside.
    _dealtBefore = Combat().DamageDealt.size();
    TapToAttack(_target);
    co_await WaitFor([&] { return Combat().AttacksSent > attacks; }, 15, "212 gönderimi (menzile yürüme)");
    Step(Format("212 gönderildi; yürüme ara noktası {0}, uzaklık {1:F1} m", client->SentMoves.size() - moves,
                DistanceTo(_target)));
    co_await WaitFor([this] { return !Dealt().empty(); }, 8, "ilk hasar (NUCL_DAMAGE)");
    if (Engine::Application::HasArgument("-zelkFxTest"))
        co_await TakeABlow();
}

/// What its blow looks like counts too, so it may live until it has struck.
Routine ZelkK3AutoTest::TakeABlow()
{
    // The character stops attacking so that the monster lives long enough to strike. The wait ends
    // as well when the target dies or disappears, and the attack is taken up again only if it is
    // still alive.
    Combat().CancelEngage();
    // Entries of 0 do not count as a hit, and the whole list is searched, including blows from
    // before this call.
    const auto hasHit = [this] { return std::ranges::any_of(Combat().DamageTaken, [](float damage) { return damage > 0; }); };
    co_await WaitFor([&] { return hasHit() || !_target || _target->dead; }, 30, "canavarın isabeti");
    co_await Seconds(0.5);
    if (_target && !_target->dead)
        TapToAttack(_target);
}

Routine ZelkK3AutoTest::Fight()
{
    constexpr double longest = 60;
    bool hasPicture = false;
    // Attack has already waited for the first damage, so the picture needs a further hit. Suppose
    // one hit was counted: the picture is taken in the pass that finds two while a floating text
    // is still alive. A monster that dies of the first blow leaves no picture, which ends in a
    // warning.
    size_t hits = Dealt().size();
    // Passes once per frame; the await in the loop header is what lets the game go on between two
    // looks. It ends with the death of the target, with the loss of the reference or after 60
    // seconds.
    for (const Base::Clock::Stopwatch watch; _target && !_target->dead && watch.Elapsed() < longest; co_await NextFrame()) {
        if (!hasPicture && Dealt().size() > hits && Game::ZelkFloatText::Alive > 0) {
            hasPicture = true;
            co_await Seconds(0.25);
            co_await Shot("nuvar_k3_savas.png");
        }
        // Brought up to date at the end of a pass, so the comparison above is with the pass before
        // and not with the start of the fight.
        hits = Dealt().size();
    }
    _killed = _target && _target->dead;
    // Leaves this method alone: Hunt goes on to the spoils and still writes the fight into the
    // report, with "killed" as false.
    if (!_killed)
        co_return Fail(Format("canavar 60 sn'de ölmedi (hasar {0})", Dealt().size()));

    const Game::ZelkCombat& self = Combat();
    Step(Format("canavar öldü: {0} vuruş, hasarlar [{1}], kritik {2}, ıska {3}", Dealt().size(), List(Dealt(), ", ", "{0:0.###}"),
                self.Crits, self.Misses));
    Step(Format("canavar HP (UPDATE_OBJ): {0:0.###} → {1}", _prey.Hp, List(_monsterHp, " → ", "{0:0.###}")));
    Step(Format("canavar karşılığı: {0} saldırı animasyonu, aldığım hasar [{1}], HP {2:0.##}/{3:0.##}", self.MonsterSwings,
                List(self.DamageTaken, ", ", "{0:0.###}"), self.Hp, self.MaxHp));
    co_await Seconds(0.9);
    co_await Shot("nuvar_k3_canavar_olum.png");
    if (!hasPicture)
        Warn("savaş anı görüntüsü alınamadı");
}

Routine ZelkK3AutoTest::AwaitSpoils()
{
    constexpr float samePlace = 12;
    co_await WaitFor([this] { return Combat().ExpGainedTotal > 0; }, 5, "deneyim (NUPL_EXP)");
    Step(Format("deneyim: {0} → {1} (+{2})", _firstExp, Combat().Exp, Combat().Exp - _firstExp));

    const auto isGone = [this] { return !client->Npcs.Has(_prey.Crid); };
    co_await WaitFor(isGone, 12, "ceset kaldırma (DESTROY_OBJ)");
    Step(Format("ceset kalktı: {0} (DESTROY_OBJ sayısı {1})", isGone() ? "evet" : "HAYIR", client->RemovedMonsters));

    // The successor is a monster of the same kind with another CRID, less than 12 m from where the
    // prey stood when it was chosen. That place is the one from before the fight, not the one
    // where it fell.
    const auto successor = [this]() -> Npc {
        for (const Npc& npc : Monsters())
            if (npc->excelId == _prey.ExcelId && npc->crid != _prey.Crid && (npc->Pos2() - _prey.Pos).Length() < samePlace)
                return npc;
        return {};
    };
    co_await WaitFor([&] { return bool(successor()); }, 20, "yeniden doğma (CREATE_OBJ)", Soft);
    // Asked again after the wait, because the wait tells that there was a successor but does not
    // hand it over.
    const Npc npc = successor();
    if (!npc)
        co_return Warn("aynı canavarın yeniden doğması 20 sn'de görülmedi");
    _respawnCrid = npc->crid;
    Step(Format("yeniden doğdu: CRID {0} ({1:F1}, {2:F1}) HP {3:0.#}/{4:0.#}", npc->crid, npc->Pos2().X, npc->Pos2().Y, npc->hp,
                npc->maxHp));
}

// ---- the next level

Routine ZelkK3AutoTest::LevelUp()
{
    const int32_t level = Combat().Level;
    // Three cases follow. At the limit with a known threshold the level must not change; below the
    // threshold the missing experience is given; anything else fails. An unknown threshold of 0
    // ends there, as no experience from 0 upwards is less than 0.
    const int64_t threshold = Game::ZelkCombatData::ExpToReach(level + 1);
    if (level >= PlayerLevelLimit() && threshold >= 1)
        co_await StayAtLimit(threshold);
    else if (Combat().Exp < threshold)
        co_await RiseOneLevel(threshold);
    else
        Fail(Format("deneyim tablosu eşiği bilinmiyor (sv {0}: {1})", level + 1, threshold));
    AddJson("levelUp", Json::MakeObject()
                           .Set("from", level)
                           .Set("to", Combat().Level)
                           .Set("exp", Combat().Exp)
                           .Set("threshold", threshold)
                           .Set("maxHp", F(Combat().MaxHp))
                           .Set("maxMp", F(Combat().MaxMp))
                           .Set("banner", Hud().BannerText()));
    co_await Seconds(1);
}

// Asks for exactly the missing experience, so that one level is crossed and no more. With 3000 of
// 5000 points it sends ".exp 2000". The result must be the old level plus one; HP that is not full
// gives just a warning.
Routine ZelkK3AutoTest::RiseOneLevel(int64_t threshold)
{
    const int32_t level = Combat().Level, levelUps = Combat().LevelUps;
    Chat(Format(".exp {0}", threshold - Combat().Exp));
    co_await WaitFor([&] { return Combat().LevelUps > levelUps; }, 8, "seviye atlama (NUPL_LEVEL)");
    co_await Seconds(0.6);
    Step(Format("seviye {0} → {1}; deneyim {2} (eşik {3}); HP {4:0.##}/{5:0.##}, MP {6:0.##}/{7:0.##}; bildirim '{8}'", level,
                Combat().Level, Combat().Exp, threshold, Combat().Hp, Combat().MaxHp, Combat().Mp, Combat().MaxMp,
                Hud().BannerText()));
    co_await Shot("nuvar_k3_seviye.png");
    if (Combat().Level != level + 1)
        Fail(Format("seviye {0} beklendi, {1} geldi", level + 1, Combat().Level));
    if (!HpIsFull())
        Warn("seviye atlamada HP dolmadı");
}

Routine ZelkK3AutoTest::StayAtLimit(int64_t threshold)
{
    const int32_t level = Combat().Level, levelUps = Combat().LevelUps, notices = _capRolls;
    // Enough to pass the threshold by far, whatever the character has. With 4500 of 5000 it adds
    // 500 + 1000 = 1500; at 5000 or above the difference is 0 or less, so it adds 1 + 1000 = 1001.
    const int64_t exp = Combat().Exp, added = std::max<int64_t>(1, threshold - exp) + 1000;
    Chat(Format(".exp {0}", added));
    co_await WaitFor([&] { return _capRolls > notices; }, 8, "seviye sınırı uyarısı (13372)", Soft);
    co_await Seconds(0.6);
    Step(Format("seviye sınırı {0}: sv {1} → {2}; deneyim {3} + {4} → {5} (kırpma eşiği {6}); uyarı {7}", PlayerLevelLimit(),
                level, Combat().Level, exp, added, Combat().Exp, threshold, _capRolls - notices));
    if (Combat().Level != level || Combat().LevelUps != levelUps)
        Fail(Format("sınırda (sv {0}) seviye atlamamalıydı: {1} → {2}", PlayerLevelLimit(), level, Combat().Level));
    // Experience equal to the threshold is allowed, as the server may cut it off right there;
    // anything above it means that nothing was cut.
    if (Combat().Exp > threshold)
        Fail(Format("sınırda deneyim kırpılmadı: {0} > {1}", Combat().Exp, threshold));
    if (_capRolls == notices)
        Warn("seviye sınırı kayan uyarısı (13372) gelmedi");
}

// ---- death

Routine ZelkK3AutoTest::DieAndRelive()
{
    // Counters and place are taken before the command, so that the report can set the place of
    // death against the place of return and count the room entries between them.
    const int32_t deaths = Combat().Deaths, rooms = enterRooms;
    const Vec2 diedAt = Here();
    Chat(".die");
    co_await WaitFor([&] { return Combat().Deaths > deaths; }, 8, "ölüm (NUCL_DEATH)");
    co_await Seconds(2.2);
    Step(Format("öldü: HP {0:0.##}, diriliş penceresi {1}, düğmeler {2}", Combat().Hp, Hud().ReliveOpen() ? "açık" : "KAPALI",
                Hud().ReliveUnlocked() ? "açık" : "kilitli"));
    co_await Shot("nuvar_k3_olum.png");
    if (!Hud().ReliveOpen())
        Fail("diriliş penceresi açılmadı");
    co_await TapRelive();

    // Falls back to the origin when there is no character object, since Here() is asked only if
    // there is one.
    const Vec2 place = client->Self ? Here() : Vec2();
    Step(Format("dirildi: tip {0}, sahne {1}, konum ({2:F1}, {3:F1}) (ölüm yeri ({4:F1}, {5:F1})), HP {6:0.##}/{7:0.##}, "
                "ENTERROOM +{8}, pencere {9}",
                Combat().LastReliveType, client->SceneId, place.X, place.Y, diedAt.X, diedAt.Y, Combat().Hp, Combat().MaxHp,
                enterRooms - rooms, Hud().ReliveOpen() ? "AÇIK" : "kapandı"));
    co_await Shot("nuvar_k3_dirilis.png");
    if (Hud().ReliveOpen())
        Fail("diriliş penceresi kapanmadı");
    // A maximum of 0 would make the comparison meaningless, so it is left out then.
    if (Combat().MaxHp > 0 && !HpIsFull())
        Warn(Format("dirilişte HP dolu değil ({0}/{1})", Combat().Hp, Combat().MaxHp));
    AddJson("relive", Json::MakeObject()
                          .Set("deaths", Combat().Deaths)
                          .Set("requests", Combat().ReliveRequests)
                          .Set("relives", Combat().Relives)
                          .Set("type", int32_t(Combat().LastReliveType))
                          .Set("scene", client->SceneId)
                          .Set("pos", Point(place))
                          .Set("deathPos", Point(diedAt))
                          .Set("hp", F(Combat().Hp))
                          .Set("maxHp", F(Combat().MaxHp))
                          .Set("enterRooms", enterRooms - rooms));
}

Routine ZelkK3AutoTest::TapRelive()
{
    // The order matters: the button is tested for existence before it is asked whether it can be
    // pressed.
    const auto mayRelive = [this] {
        return Hud().ReliveUnlocked() && Hud().ReliveSpotButton() && Hud().ReliveSpotButton()->Interactable();
    };
    co_await WaitFor(mayRelive, 14, "diriliş düğmesi kilidi (10 sn)");
    co_await NextFrame();
    // Read before the tap, so that the wait below notices a request even if it goes out while the
    // question is still being answered.
    const int32_t requests = Combat().ReliveRequests;
    const Vec2 point = CenterOf(*Hud().ReliveSpotButton());
    Step(Format("'Diriliş noktasında diril' düğmesine dokunuş ({0:F0}, {1:F0}) px", point.X, point.Y));
    input->Tap(point);
    co_await Seconds(0.4);
    // The tap may bring up a question first. It is answered with yes, and when none is open the
    // request is expected straight from the tap.
    if (const auto question = UI::ZelkW5Modal::Current)
        question->Finish(true);
    co_await WaitFor([&] { return Combat().ReliveRequests > requests; }, 3, "diriliş isteği (4309)");
    // A relive count alone is not enough: the character must also be no longer dead and be back in
    // the world, because the caller reads scene, position and HP next.
    co_await WaitFor([this] { return Combat().Relives > 0 && !Combat().Dead() && InWorld(); }, 30,
                     "diriliş (NUCL_RELIVE → ENTERROOM → NUCL_IDLE)");
    co_await Seconds(1.2);
}

}
