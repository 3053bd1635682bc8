/*
 * Runs an offline scenario that feeds made-up network events into the client and checks what comes
 * out: the numbers shown for mana hits, the casts sent for skills aimed at the ground, and the
 * quest texts and goals that take their place from a bag item. The skill cases share one pattern:
 * choose a target, use a slot, then read the outcome from members that the next use overwrites.
 * Ground must fill the skill slots and find the monster before Blink, Unreachable and Strike run,
 * since these rely on both.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFloatText.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5RadarTasks.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkFloatText;
using Quests::ZelkQuests;
using Quests::ZelkQuestText;
using Skills::ZelkSkillDef;
using Skills::ZelkSkills;

/// The numbers of mana, skills for a place on the ground, and a quest whose place a map in the bag tells.
class ZelkW5Q226Test final : public TezgahStep {
    Routine Play() override;
    Routine Mana();
    // Takes the set of float texts that exist before the hit and, one frame after it, joins the
    // text of those that are new. Two new numbers would therefore run together and fail an exact
    // comparison, and a number in another colour adds a marker text instead of its digits.
    Routine ManaHit(uint32_t by, float value);

    Routine Ground();
    Routine Blink();
    Routine Strike();
    Routine Unreachable();
    Routine Use(int32_t slot, Vec2 at);
    // Keeps the address of the skill in the slot, so the argument must be an entry that outlives
    // the test step, such as one in the skill table, and not a temporary.
    void Teach(int32_t slot, const ZelkSkillDef& skill);
    void Choose(bool monster, bool dead = false);
    void CheckAtPlace(Vec2 place, const std::string& what);    // "…:" the skill goes there, without a target
    Vec2 PlaceAt(float distance) const;
    static ZelkSkills& Own() { return *ZelkSkills::Instance; }

    Routine Treasure();

    std::string _number;    // that has appeared over somebody; empty: none
    // Written together with _sent and _why by Use, and by hand in Strike for the shortcut bar, so
    // that CheckAtPlace can judge both ways of casting.
    bool _isUsed = false;
    int32_t _sent = 0;            // by the last use
    std::string _why, _strike;    // the last answer; the id of the skill that strikes a place
    // Set by Ground. Choose and Strike write through it without a test, so they may run only once
    // it is found.
    Npc _monster;
};

namespace {

constexpr uint32_t Aggressor = 0x7EED2261, Victim = 962001, Passer = 962002, Monster = 962201;
// The three slots are overwritten by Teach. LastEntry is a zero-based index into the shortcut bar;
// the check in Strike calls that entry shortcut 0.
constexpr int32_t BlinkSlot = 61, StrikeSlot = 62, PlainSlot = 63, LastEntry = 9, SkillTypeWink = 10,
                  BlinkSkill = ZelkSkills::DunJiaTianShuSkill;

// The world's Crid is Aggressor, so the client's own player is the attacker in the mana hits that
// name Aggressor, while a hit by Passer on Victim concerns two others.
const Scenario::Entry<ZelkW5Q226Test>
    w5Q226Test({.Switch = "-zelkW5Q226Test",
                .Tag = "[W5-Q226-TEST]",
                .Report = "q226.txt",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Crid = Aggressor, .CameraDistance = 14, .Detail = "çevrimdışı Q226 testi"},
                .Form = ReportForm::Lines,
                .Files = "q226_",
                .Folder = "w5-melez"});

}

Routine ZelkW5Q226Test::Play()
{
    client->camRig->target = &client->Self->MyNode();
    co_await Mana();
    co_await Ground();
    co_await Treasure();
}

// ---- mana

Routine ZelkW5Q226Test::ManaHit(uint32_t by, float value)
{
    std::set<ZelkFloatText*> before;
    for (const auto& number : Engine::FindAll<ZelkFloatText>())
        before.insert(number.Get());
    Net::DamageEvent hit{.TargetCrid = Victim};
    hit.Info.AttackerCrid = by;
    hit.Info.Value = value;
    hit.Info.BeHitState = Game::BeHit::Normal;
    hit.Info.HurtType = Game::ZelkCombat::HurtTypeMp;
    Inject(hit);
    co_await Frames(1);
    _number.clear();
    for (const auto& number : Engine::FindAll<ZelkFloatText>())
        if (!before.contains(number.Get()))
            _number += number->text->Color() == ZelkFloatText::ManaColor ? number->text->ShownText() : "başka renk";
}

// Puts another player three units away and hits it with mana values from the own player and from a
// stranger. The Victim has to be in view before the first hit, hence the wait after its event.
Routine ZelkW5Q226Test::Mana()
{
    const auto combat = client->combat;
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = "Tuğrul";
    init->PosX = init->DestX = Here().X + 3;
    init->PosZ = init->DestZ = Here().Y;
    Inject(Net::PlayerObjectEvent{.Crid = Victim, .Init = init});
    co_await Seconds(1.5);
    // Both counts are taken before the first hit, so the check sees just what that hit added:
    // nothing to the damage list and one entry to the mana list.
    const size_t damages = combat->DamageDealt.size(), manas = combat->ManaDealt.size();
    co_await ManaHit(Aggressor, 37);
    Check(combat->DamageDealt.size() == damages && combat->ManaDealt.size() == manas + 1,
          "HP hasar sayımına girmedi, MP sayımına girdi");
    Check(_number == "+37",
          "benim vuruşum, +37 MP → mavi «+37» (SUCKM_ADD, gölgesiz: QX_PIC_mp+ + TEXT_PIC_BLUE) — «" + _number + "»");
    co_await Shot("mp_hasar_arti");
    co_await ManaHit(Aggressor, -12);
    Check(_number == "-12", "benim vuruşum, −12 MP → mavi «-12» (SUCKM_LESSEN, QX_PIC_mp-) — «" + _number + "»");
    co_await Shot("mp_hasar_eksi");
    co_await ManaHit(Passer, 50);
    Check(_number.empty(), "başkasının başkasına vuruşu → sayı yok (yalnız benim vuruşum / bana vuruş)");
    // Hits on the own player are checked by calling the text function directly, without an event.
    // A gain of 50 gives an empty text and a loss of 50 gives "50" with no sign, unlike the signed
    // "+37" and "-12" above.
    Check(!Game::ZelkCombat::ManaBillboard(50, false, 1) && Game::ZelkCombat::ManaBillboard(-50, false, 1) == "50",
          "bana gelen: +MP çizilmez (gölgeli SUCKM_ADD boş), −MP yalnız rakam");
    Inject(Net::ObjRemovedEvent{.Crid = Victim});
}

// ---- skills for the ground

void ZelkW5Q226Test::Teach(int32_t slot, const ZelkSkillDef& skill)
{
    auto& place = *Own().Slot(slot);
    // The old slot has to be handed to undo before the next line overwrites it, or there would be
    // nothing left to restore.
    undo.Keep(place);
    place = {.Index = slot, .Erid = 32256 + slot, .Level = 0, .SkillId = skill.id, .Def = &skill};
}

Routine ZelkW5Q226Test::Ground()
{
    using Skills::ZelkSkillDb::DataFor;
    // Returns a pointer into the table of the profession, or null when there is no table or no
    // entry fits. The default iterator is never compared, because data is tested first.
    const auto find = [](int32_t profession, const std::function<bool(const ZelkSkillDef&)>& fits) -> const ZelkSkillDef* {
        const auto* const data = DataFor(profession);
        const auto found = data ? std::ranges::find_if(data->skills, fits) : std::vector<ZelkSkillDef>::const_iterator();
        return data && found != data->skills.end() ? &*found : nullptr;
    };
    const auto* const blink = find(5, [](const ZelkSkillDef& skill) { return skill.id == BlinkSkill; });
    // Picked by its properties and not by id: the first ground skill of the table that also needs
    // an enemy. The plain skill below is its counterpart, needing an enemy but not aimed at the
    // ground.
    const auto* const strike = find(9, [](const ZelkSkillDef& skill) { return skill.IsGround() && skill.NeedsEnemy(); });
    const auto* const plain =
        find(9, [](const ZelkSkillDef& skill) { return !skill.IsGround() && skill.NeedsEnemy() && skill.LevelCount() > 0; });
    if (!blink || !strike || !plain)
        co_return Fail(
            "ZelkSkills + ZelkCombat + kısayol çubuğu + tablo: 1000091 (p5), 1001005 ve yer becerisi olmayan bir beceri (p9)");
    Check(blink->IsGround() && !blink->NeedsEnemy() && blink->skillType == SkillTypeWink,
          "1000091: GROUND / GROUND_STAND, düşman bayrağı yok, SKILL_TYPE_WINK");
    Check(strike->IsGround() && strike->NeedsEnemy(), std::to_string(strike->id) + ": GROUND_STAND + düşman bayrağı");
    _strike = std::to_string(strike->id);
    Teach(BlinkSlot, *blink);
    Teach(StrikeSlot, *strike);
    Teach(PlainSlot, *plain);

    const auto init = std::make_shared<Protocol::Game::MonsterInitData>();
    init->HP = 100;
    init->PosX = init->DestX = Here().X + 1;
    init->PosZ = init->DestZ = Here().Y;
    init->GameSide = -1;
    Net::NpcObjectEvent event{.Init = init};
    event.Payload.Crid = Monster;
    event.Payload.ExcelId = 12001;
    Inject(event);
    co_await Frames(2);
    _monster = client->FindNpc(Monster);
    Check(bool(_monster), "canavar görüşte");
    // Without the monster the steps below cannot go on, since even Choose(false) writes to its
    // dead flag.
    if (!_monster)
        co_return;
    co_await Blink();
    co_await Unreachable();
    co_await Strike();

    // A skill that needs an enemy and is not for the ground must be refused without a target, even
    // though a valid place is passed along; nothing may be sent.
    Choose(false);
    co_await Use(PlainSlot, PlaceAt(4));
    Check(!_isUsed && _sent == 0,
          Format("yer becerisi olmayan {0} hedefsiz → eskisi gibi ret, 212 yok («{1}»)", plain->id, _why));
    Inject(Net::ObjRemovedEvent{.Crid = Monster});
}

// Fires one slot at a place and stores the outcome. The wait lets an earlier cast run out and the
// cooldown is cleared, so the same slot can be used twice in a row, as Strike does.
Routine ZelkW5Q226Test::Use(int32_t slot, Vec2 at)
{
    constexpr double wholeCast = 2.5;
    co_await Seconds(wholeCast);
    Own().Slot(slot)->CooldownEnd = -1;
    // UsesSent is a running total, so the difference after the call is what this use alone sent: 1
    // for an accepted cast, 0 for a refused one.
    const int32_t sent = Own().UsesSent;
    Mark();
    _isUsed = Taken(Skills::ZelkSkillInput::Use(&Own(), slot, at), _why);
    _sent = Own().UsesSent - sent;
}

// Selects the monster or clears the target. The monster is made alive first and marked dead only
// after the selection, so SelectTarget sees a living monster even in the dead case.
void ZelkW5Q226Test::Choose(bool monster, bool dead)
{
    _monster->dead = false;
    client->combat->SelectTarget(monster ? _monster : Npc());
    _monster->dead = dead;
}

// Passes only if the last use was accepted, sent exactly one cast, carried no target and aimed
// within 0.01 of the place. The cast is tested before it is read, as there may be none.
void ZelkW5Q226Test::CheckAtPlace(Vec2 place, const std::string& what)
{
    const auto cast = Own().LastCast;
    Check(_isUsed && _sent == 1 && cast && cast->TargetCrid == Skills::ZelkSkillCast::NoTarget
              && (cast->TargetPos - place).Length() < 0.01f,
          Format("{0} ({1:0.0}, {2:0.0}) [{3}]", what, place.X, place.Y, _why));
}

// Tries 24 directions, 15 degrees apart, at the given distance and returns the first spot that is
// walkable and has a way to it. If none fits, it returns the player's own place.
Base::Vec2 ZelkW5Q226Test::PlaceAt(float distance) const
{
    for (float turn = 0; turn < 360; turn += 15)
        if (const Vec2 place = Here() + Heading(turn) * distance;
            client->IsWalkable(place.X, place.Y) && Skills::ZelkSkillInput::HasWay(client, Here(), place))
            return place;
    return Here();
}

Routine ZelkW5Q226Test::Blink()
{
    Choose(false);
    const Vec2 first = PlaceAt(6);
    // Read before the use, because the check compares it with the count after the jump.
    const int32_t blinks = Skills::ZelkSkillInput::Blinks;
    co_await Use(BlinkSlot, first);
    CheckAtPlace(first, "1000091 hedefsiz → 212 hedef −1 + nokta");
    Check(!Own().ApproachPending(), "imleç kipi yok: basınca hemen gider, bekleyen bir şey (ESC / sağ tık iptali) kalmaz");
    co_await Seconds(1.5);
    Check(Skills::ZelkSkillInput::Blinks == blinks + 1 && (Here() - first).Length() < 0.05f,
          Format("vuruş anında (213) kendi oyuncum noktaya ışınlandı (SetWinkSkillPos → JumpToPos) — ({0:0.0}, {1:0.0})",
                 Here().X, Here().Y));
    // The skill has no enemy flag, so a living target must not change the cast: it still goes to
    // the place. The new place is measured from where the first blink has put the player.
    Choose(true);
    const Vec2 second = PlaceAt(4);
    co_await Use(BlinkSlot, second);
    CheckAtPlace(second, "1000091 canlı canavar seçili → yine hedefsiz + nokta (düşman bayrağı yok)");
}

Routine ZelkW5Q226Test::Unreachable()
{
    std::optional<Vec2> wall;
    // Searches rings 3 units apart, nearest first, with 18 directions on each. Both loops test
    // wall, so the search ends at the first spot that is not walkable.
    for (float radius = 3; radius < 120 && !wall; radius += 3)
        for (float turn = 0; turn < 360 && !wall; turn += 20)
            if (const Vec2 place = Here() + Heading(turn) * radius; !client->IsWalkable(place.X, place.Y))
                wall = place;
    if (!wall)
        co_return Fail("yürünemez nokta bulundu");
    Choose(false);
    co_await Use(BlinkSlot, *wall);
    Check(!_isUsed && _sent == 0 && Told("9315:"), "1000091 ulaşılamaz nokta → 9315 «" + Tx(9315) + "», 212 yok [" + _why + "]");
}

// Runs the same skill with a living target, with none and with a dead one. Only the living monster
// becomes the target of the cast; in the other two cases the skill falls back to the place.
Routine ZelkW5Q226Test::Strike()
{
    const Vec2 place = PlaceAt(4);
    // The blinks have moved the player away from where the monster appeared, so it is put back one
    // unit beside the player.
    _monster->SetPos(Here() + Vec2{1, 0});
    Choose(true);
    co_await Use(StrikeSlot, place);
    Check(_isUsed && _sent == 1 && Own().LastCast->TargetCrid == Monster,
          Format("{0} canlı canavar seçili → hedefli kullanım (CRID {1}) [{2}]", _strike, Own().LastCast->TargetCrid, _why));
    Choose(false);
    co_await Use(StrikeSlot, place);
    CheckAtPlace(place, _strike + " hedefsiz → hedef −1 + nokta");
    Choose(true, /*dead*/ true);
    co_await Use(StrikeSlot, place);
    CheckAtPlace(place, _strike + " ölü canavar seçili → hedef −1 + nokta");

    Choose(false);
    const auto bar = Skills::ZelkSkillBar::Instance;
    undo.Keep(bar->Entries);
    bar->Entries[LastEntry] = {.kind = Skills::ZelkQuickKind::Skill, .skillSlot = StrikeSlot};
    const Base::Vec3 onGround = ChestPoint(*client->Self);
    // Moves the pointer off the player's chest by 60 each way, so that the shortcut has a spot
    // beside the player to aim at.
    co_await Hands::Point(Vec2{onGround.X + 60, onGround.Y - 60});
    // Repeats the steps of Use, because the bar takes no place and gives its answer through
    // LastResult. The members are filled by hand for CheckAtPlace.
    co_await Seconds(2.5);
    Own().Slot(StrikeSlot)->CooldownEnd = -1;
    const int32_t sent = Own().UsesSent;
    _isUsed = bar->Press(LastEntry);
    _sent = Own().UsesSent - sent;
    _why = bar->LastResult;
    // The expected place is worked out after the press, so the pointer must still be where it was
    // when the skill was fired.
    CheckAtPlace(Skills::ZelkSkillInput::MouseOnPos(client), "kısayol 0 (ZelkSkillBar.Press) → imlecin altındaki zemin");
}

// ---- a place that an item tells

Routine ZelkW5Q226Test::Treasure()
{
    // Follows one dig spot from the bag item through the tracker, the goal, the quest window and
    // the radar, then takes the item away and expects the spot and the goal to be gone.
    constexpr int32_t quest = ZelkQuestText::TreasureQuestId, questBag = 2;
    // The common start of the placeholders &001, &002 and &003; a text that still contains it has
    // not been filled in.
    constexpr const char* unfilled = "&00";
    const auto quests = ZelkQuests::Instance;
    const auto trace = client->ui->MainHud->QuestTrace;
    const auto* const def = ZelkQuests::Def(quest);
    Check(def && Base::Contains(def->Cue, "&<0014(&001, &002, &003, 2)&>"),
          "gorev.txt 8058 ipucu yer tutuculu («" + (def ? def->Cue : "") + "»)");
    Protocol::Game::ItemWholeInfo map;
    map.Erid = 963001;
    map.ExcelId = ZelkQuestText::TreasureSpadeId;
    map.Panel = questBag;
    map.Count = 1;
    // These three fields become the spot: 1 is the scene, 233 the X and 411 the Z that the checks
    // below look for.
    map.TreasurePhy = 1;
    map.TreasureX = 233;
    map.TreasureZ = 411;
    Inject(Net::ItemUpdateEvent{.Panel = questBag, .Items = {map}});
    co_await Frames(1);
    const auto spot = ZelkQuestText::BagTreasureSpot();
    Check(spot && spot->Scene == 1 && spot->X == 233 && spot->Z == 411, "441001 görev çantasında → kazı noktası");
    auto entry = QuestSamples::Followed(quest);
    entry.Flow = 3;    // two steps are open, the first one is done
    entry.Done = 1;
    Inject(Net::TaskListEvent{.Tasks = {entry}});
    co_await Seconds(0.6);
    // The list is kept in a local because found points into it.
    const auto active = quests->Active();
    const auto found = std::ranges::find_if(active, [](const auto& each) { return each->Id == quest; });
    // Steps count from zero. Flow 3 is binary 11 and Done 1 is binary 01, so step 0 is finished
    // and step 1 is current, which the message calls step 2.
    Check(found != active.end() && (*found)->CurrentStep() == 1,
          "8058 alındı, adım 2 açık (" + (found != active.end() ? (*found)->ToString() : "") + ")");
    if (found == active.end())
        co_return;
    const auto treasure = *found;
    // The quest window writes the spot as [233,411], without a space, while the tracker writes
    // (233, 411), so the tracker has its own check.
    const auto isFilled = [&](const std::string& text) {
        return Base::Contains(text, "[233,411]") && !Base::Contains(text, unfilled);
    };
    Check(Base::Contains(trace->Shown(), "(233, 411)") && !Base::Contains(trace->Shown(), unfilled),
          "izleyici: kazı noktası «(233, 411)» (ConvertStringNew) — «" + Line(trace->Shown()) + "»");
    const auto goal = treasure->TryGetGoal();
    Check(goal && goal->Scene == 1 && goal->X == 233 && goal->Z == 411,
          "yol hedefi sahne 1 (233, 411) — " + (goal ? Format("{0} ({1}, {2})", goal->Scene, goal->X, goal->Z) : "yok"));
    std::vector<ZelkQuestText::Link> links;
    const auto linked = ZelkQuestText::FormatLinked(treasure->RawSteps().at(1), treasure.get(), links,
                                                    [](int32_t scene) { return UI::ZelkMainHud::SceneName(scene, ""); });
    Check(links.size() == 1 && links[0].Scene == 1 && links[0].X == 233 && links[0].Z == 411 && isFilled(linked.Shown()),
          "görev penceresi bağlantısı sahne 1 [233,411] (ConvertString) — «" + Line(linked.Shown()) + "»");
    // The radar works on the raw text, so it is expected to read the digits of the placeholders
    // themselves, giving (1, 2, 3) and not (1, 233, 411).
    const auto marks = UI::ZelkW5RadarTasks::Analyze(UI::ZelkW5RadarTasks::InfoText(*treasure), treasure->Done, 1);
    Check(marks == UI::ZelkW5RadarTasks::Points{{1, 2, 3}},
          "radar ham metni okur (FastAnalyzeHyperlinkBase Tfx_GetStringW, özel durum yok) → (1, 2, 3)");
    co_await Shot("hazine_8058_iz");

    const auto window = client->ui->Quests;
    // The first Toggle opens the window and the one after the screenshot closes it, so the two
    // calls must stay paired.
    window->Toggle();
    co_await Seconds(0.4);
    window->Select(quest);
    co_await Frames(2);
    Check(isFilled(window->DetailText()), "görev penceresi ayrıntısı kazı noktasıyla — «" + Line(window->DetailText()) + "»");
    co_await Shot("hazine_8058_pencere");
    window->Toggle();
    // Clears the quest bag while the quest is still held, so what disappears from the goal is due
    // to the item alone. The quest is forgotten only after that check.
    Inject(Net::ItemUpdateEvent{.Panel = questBag, .Clear = true});
    co_await Seconds(0.3);
    Check(!ZelkQuestText::BagTreasureSpot() && !treasure->TryGetGoal(), "kürek yokken yer tutucular kalır, yol hedefi yok");
    QuestSamples::Forget(*this, quest);
}

}
