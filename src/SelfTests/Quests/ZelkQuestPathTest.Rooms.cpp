/*
 * Plays story rooms that the general way of doing a quest step does not cover. The shorter
 * routines go to a fixed place or find a foe, fight or talk, and note an Issue when the expected
 * foe, person or change of scene does not come. The bruiser's room is a small state machine:
 * Bruiser48 calls Round again and again, each round deals with the first thing it finds, and the
 * flags in Bruiser remember what has been tried and what has fallen. Its end is read from the
 * quest, not from an empty room.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"

/// Rooms of the story that are played by rules of their own.
namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Unscaled;

/// Whoever waits in the dream.
Routine ZelkQuestPathTest::DreamBoss(Quest m)
{
    constexpr float room = 80;
    // Looks anew at each call, and a monster more than 80 away counts as none, so one outside the
    // room is not taken for the rival.
    const auto find = [this] {
        const Npc nearest = NearestMonster();
        return nearest && DistanceTo(nearest) <= room ? nearest : nullptr;
    };
    co_await WaitFor([&] { return bool(find()); }, 20, "rüya odasında rakip", Soft);
    // The wait may have run out, and it hands over no rival in any case, so he is looked up again
    // and may be missing.
    const Npc rival = find();
    if (!rival)
        co_return co_await Issue("ruya_odasi", std::to_string(m->Id),
                                 "sahne 68 rüya odasında rakip yok (oda yeniden kurulmuş olabilir)");
    // Copied before the walk, so Kill gets the place where he was first seen even if he moves or
    // vanishes.
    const Vec2 place = rival->Pos2();
    Step(Format("rüya odası: rakip '{0}' (D1 {1}) ({2:F0}, {3:F0})", rival->displayName, rival->excelId, place.X, place.Y));
    co_await WalkTo(place, 3, "rakibe yürü");
    co_await Kill(m, client->SceneId, place);
}

/// He hides by the road until somebody makes him sneeze.
Routine ZelkQuestPathTest::PepperTheThief(Quest m)
{
    constexpr int32_t pepper = 610302;
    constexpr uint32_t thief = 20038;
    constexpr Vec2 place{290, 82};
    constexpr double longest = 180;
    const auto& combat = *client->combat;
    const std::string before = State(m->Id);
    const auto isOver = [&] { return State(m->Id) != before; };
    // If the thief is out already, perhaps from an earlier try, no pepper is used up.
    if (!AliveNpc(thief)) {
        co_await WalkTo(place, 3);
        if (combat.Dead())
            co_return;
        const Items::ItemPtr item = Held(pepper);
        if (!item)
            co_return co_await Issue("esya", "610302", "Toz Biber (610302) çantada yok");
        co_await UseFromBag(item);
        co_await WaitFor([&] { return bool(AliveNpc(thief)); }, 6, "神秘刺客 20038 doğdu", Soft);
        if (!AliveNpc(thief))
            co_return co_await Issue("esya", "610302k",
                                     "Toz Biber (290, 82) çevresinde kullanıldı ama gizemli adam (20038) çıkmadı");
        Step("Toz Biber → gizemli adam '" + AliveNpc(thief)->displayName + "' doğdu");
    }
    // The thief is looked up before every fight, since a fight may end without his death. While he
    // is missing, a second passes and the quest is checked again. The limit is tested only between
    // fights, so one begun at 179 seconds may run past 180.
    for (const double end = Unscaled() + longest; !isOver() && !combat.Dead() && InWorld() && Unscaled() < end;)
        if (const Npc found = AliveNpc(thief))
            co_await FightOne(found, 60, isOver);
        else
            co_await Seconds(1);
    Step(Format("gizemli adam dövüşü bitti: sv {0}, HP {1:0}/{2:0} → {3}", combat.Level, combat.Hp, combat.MaxHp, State(m->Id)));
}

// ---- under the ground

Routine ZelkQuestPathTest::SecretTunnel(Quest m)
{
    constexpr Vec2 place{924, 758};
    constexpr float near = 8;
    co_await WalkTo(place, 3);
    if (client->combat->Dead())
        co_return;
    // Takes the nearest thing within 8 of the place that is no monster; its kind is not checked,
    // only reported.
    const Npc tunnel =
        NearestOf(place, [&](const Npc& npc) { return !npc->isMonster && (npc->Pos2() - place).Length() <= near; });
    if (!tunnel)
        co_return co_await Issue("gizli_tunel", "yok",
                                 Format("(924, 758) yakınında Gizli Tünel nesnesi görünmüyor (görünen NPC {0})", Npcs().size()));
    // Copied before the talk, because the object may be gone once the scene changes.
    const std::string name = tunnel->displayName;
    const uint32_t kind = tunnel->excelId;
    // Used for the report alone: it shows whether a room was entered although the wait for the
    // scene failed.
    const int32_t entered = enterRooms;
    const auto isThere = [this] { return client->SceneId == Cave && InWorld(); };
    co_await TalkToNpc(m, tunnel);
    co_await WaitFor(isThere, 15, "Gizli Tünel → sahne 49", Soft);
    if (!isThere())
        co_return co_await Issue(
            "gizli_tunel", "gecis",
            Format("'{0}' (D1 {1}) kullanıldı, sahne 49'a geçilmedi (giriş {2})", name, kind, enterRooms - entered));
    co_await Seconds(2);
    Step(Format("sahne 49 → {0}: ({1:F1}, {2:F1})", client->MapName, Here().X, Here().Y));
}

/// Somebody else gets him in the end: the trainer of the player's own class, who then leads back to the city.
Routine ZelkQuestPathTest::CatchTheThief(Quest m)
{
    constexpr uint32_t thief = 14058, otherwise = 14063;
    constexpr Vec2 room{65, 61};
    constexpr float radius = 25;
    constexpr int32_t rounds = 4, town = 1;
    const auto trainer = [this] {
        return NearestOf(Here(),
                         [](const Npc& npc) { return std::ranges::find(ClassTrainers, npc->excelId) != ClassTrainers.end(); });
    };
    // Both are needed: a trainer who is there while the thief still lives is not spoken to yet.
    const auto isReady = [&] { return trainer() && !AliveNpc(thief); };
    for (int32_t i = 0; i < rounds && !isReady() && !client->combat->Dead(); i++) {
        // The thief goes first, then the other kind, then any monster within 25 of the middle of
        // the room.
        Npc foe = AliveNpc(thief);
        if (!foe)
            foe = AliveNpc(otherwise);
        if (!foe)
            foe = NearestOf(Here(), [&](const Npc& npc) { return npc->isMonster && (npc->Pos2() - room).Length() <= radius; });
        co_await FightOne(foe, 60, isReady);
        // Gives the trainer up to 20 seconds to finish the thief before the next round begins.
        co_await WaitFor(isReady, 20, "sınıf hocası hırsızı bitirdi", Soft);
    }
    if (client->combat->Dead())
        co_return;
    if (!isReady())
        co_return co_await Issue(
            "hirsiz", "hoca", Format("sınıf hocası çıkmadı / hırsızı bitirmedi (hırsız {0})", AliveNpc(thief) ? "canlı" : "yok"));
    const Npc helper = trainer();
    Step(Format("sınıf hocası '{0}' (D1 {1}) hırsızı bitirdi (NPC–NPC)", helper->displayName, helper->excelId));
    co_await TalkToNpc(m, helper);
    const auto isBack = [&] { return client->SceneId == town && InWorld(); };
    co_await WaitFor(isBack, 15, "hoca → sahne 1", Soft);
    if (isBack())
        co_await Seconds(2);
}

// ---- the bruiser

/// He comes to pieces, and each has its own weakness. Some show themselves only when the one before has fallen.
struct ZelkQuestPathTest::Bruiser {
    // Nose, Ear and Mouth count on from Eye: 34029, 34030 and 34031.
    enum : uint32_t { Guard = 14063, Eye = 34028, Nose, Ear, Mouth, Gong = 12064, Worm = 12066 };
    // Gong and Worm are left out, so neither of them alone makes the room count as active.
    static constexpr uint32_t Parts[] = {Guard, Eye, Nose, Ear, Mouth};

    ZelkQuestPathTest& Play;
    // May be null only where nothing but Living() is asked; IsDone() reads its id without a check.
    const Quest Goal;
    bool Salted = false, Baited = false, Struck = false;    // what has been tried on the eye, the nose and the ear
    // A part that has fallen is missing from Living() just like one that has not come yet. These
    // flags tell the two apart from round to round.
    bool NoseKilled = false, EarKilled = false, EarSought = false, Gathered = false, Stuck = false;

    std::vector<uint32_t> Living() const
    {
        std::vector<uint32_t> living;
        for (const uint32_t part : Parts)
            if (Play.AliveNpc(part))
                living.push_back(part);
        return living;
    }
    // The pointer leads into the Boxes of the gather system, so ask for it anew after each wait
    // instead of keeping it.
    const World::ZelkItemBox* Material() const    // null: none
    {
        constexpr uint32_t shining = 146;
        for (const auto& [_, box] : Systems::ZelkSystems::Instance->Gather()->Boxes)
            if (box.ExcelId == shining && box.CanCollect())
                return &box;
        return nullptr;
    }
    bool IsActive() const { return Material() || !Living().empty(); }
    // A quest that can no longer be found counts as done, so the loop does not go on for one that
    // has been handed in or dropped.
    bool IsDone() const
    {
        const Quest now = Find(Goal->Id);
        return !now || now->Complete || now->Value == 100;
    }

    Routine Round();
    Routine FightEye(Npc eye);
    Routine FightNose(Npc nose);
    Routine FightEar(Npc ear);
    Routine GatherMaterial();
    Routine GoOn();
};

// Living() does not use Goal, which is why a null quest will do here.
bool ZelkQuestPathTest::Bruiser48Alive() { return !Bruiser{*this, nullptr}.Living().empty(); }

Routine ZelkQuestPathTest::Bruiser48(Quest m)
{
    constexpr double longest = 360;
    Bruiser room{*this, m};
    co_await WaitFor([&] { return room.IsActive(); }, 8, "易鹰 odası başladı", Soft);
    const double end = Unscaled() + longest;
    // All the limits are tested between rounds only, so a round that has begun is played to its
    // end.
    while (!room.IsDone() && !room.Stuck && !client->combat->Dead() && InWorld() && Unscaled() < end) {
        co_await Heal();
        co_await room.Round();
    }
    Step(Format("易鹰 odası: {0} → {1}", room.IsDone() ? "bitti" : "BİTMEDİ", State(m->Id)));
    // Death has its own reason and is not reported as a room that got stuck.
    if (!room.IsDone() && !client->combat->Dead())
        co_await Issue("camis_odasi", Format("{0}:{1}", m->Id, m->CurrentStep()),
                       Format("20089 Camış odası ilerlemedi ({0}; canlı: {1})", State(m->Id), List(room.Living(), ",")));
}

// The order of the tests is the order of the fight, and a round ends after one part, so the room
// is looked at afresh each time. With nose and ear both alive, the nose is fought first.
Routine ZelkQuestPathTest::Bruiser::Round()
{
    constexpr Vec2 materialPlace{33, 17};
    if (const Npc guard = Play.AliveNpc(Guard))
        co_return co_await Play.FightOne(guard, 40);
    if (const Npc eye = Play.AliveNpc(Eye))
        co_return co_await FightEye(eye);
    if (const Npc nose = Play.AliveNpc(Nose))
        co_return co_await FightNose(nose);
    if (const Npc ear = Play.AliveNpc(Ear))
        co_return co_await FightEar(ear);
    // Once the ear has fallen the material may lie out of sight, so he goes there to look. Within
    // 6 of the spot he does not walk again.
    if (EarKilled && !Gathered && !Material() && (Play.Here() - materialPlace).Length() > 6) {
        co_await Play.WalkTo(materialPlace, 3);
        co_await Play.WaitFor([this] { return Material() != nullptr; }, 4, "Parlayan Malzeme (146)", Soft);
    }
    if (Material())
        co_await GatherMaterial();
    else if (const Npc mouth = Play.AliveNpc(Mouth))
        co_await Play.FightOne(mouth, 90, [this] { return IsDone(); });
    else
        co_await GoOn();
}

Routine ZelkQuestPathTest::Bruiser::FightEye(Npc eye)
{
    constexpr int32_t salt = 600001;
    // The exchange returns the old value: the salt is used in the first round with the eye, and
    // later rounds only fight.
    if (!std::exchange(Salted, true))
        co_await Play.ItemSkillOn(salt, eye);
    co_await Play.FightOne(eye, 45);
}

Routine ZelkQuestPathTest::Bruiser::FightNose(Npc nose)
{
    constexpr int32_t stinkBug = 610341;
    // Marked as tried before the item is looked for, so a missing bait is reported once and not in
    // every round.
    if (!std::exchange(Baited, true)) {
        co_await Play.WalkTo(nose->Pos2(), 4);
        const Items::ItemPtr bait = Held(stinkBug);
        if (bait) {
            co_await Play.UseFromBag(bait);
            co_await Play.WaitFor([this] { return bool(Play.AliveNpc(Worm)); }, 5, "腐臭尸虫 12066 doğdu", Soft);
        }
        if (!bait) {
            co_await Play.Issue("esya", "610341", "Akrep Yumurtası / Stink Bug (610341) çantada yok");
        } else if (Play.AliveNpc(Worm)) {
            Play.Step("610341 → 腐臭尸虫 doğdu, burna saldırıyor");
            // Leaves the worm four seconds with the nose before he joins in.
            co_await Seconds(4);
        } else {
            co_await Play.Issue("esya", "610341k", "610341 易鹰鼻 yanında kullanıldı ama 腐臭尸虫 (12066) çıkmadı");
        }
    }
    co_await Play.FightOne(nose, 45);
    // An empty handle counts as killed, as the nose may have vanished already. If it outlives the
    // 45 seconds the flag stays false, and the next round comes back to it.
    NoseKilled = !nose || nose->dead;
}

Routine ZelkQuestPathTest::Bruiser::FightEar(Npc ear)
{
    // Struck is set only when a gong was found, so later rounds keep looking for it until it has
    // been hit once.
    if (const Npc gong = Struck ? nullptr : Play.AliveNpc(Gong)) {
        Struck = true;
        co_await Play.FightOne(gong, 3);
        Play.Step("Gong ve Davul (12064) vuruldu");
    }
    co_await Play.FightOne(ear, 45);
    // A fallen ear is what lets Round go and look for the material.
    EarKilled = !ear || ear->dead;
}

/// What brings the mouth out.
Routine ZelkQuestPathTest::Bruiser::GatherMaterial()
{
    constexpr Vec2 mouthPlace{56, 74};
    // Set before the attempt, so a failed one does not send Round back to the place; material that
    // is in sight is still gathered.
    Gathered = true;
    // Needs material to be there: Round has just tested it, with no wait in between.
    co_await Play.GatherAt(Material()->Pos(), Goal);
    co_await Play.WalkTo(mouthPlace, 4);
    co_await Play.WaitFor([this] { return bool(Play.AliveNpc(Mouth)); }, 8, "易鹰口 34031", Soft);
}

/// Nobody is here: the ear may wait elsewhere, or the next one is still to come.
Routine ZelkQuestPathTest::Bruiser::GoOn()
{
    constexpr Vec2 earPlace{44, 76};
    // Goes to the ear's place a single time, and only between the fall of the nose and that of the
    // ear; the next round then looks around again.
    if (NoseKilled && !EarKilled && !std::exchange(EarSought, true))
        co_return co_await Play.WalkTo(earPlace, 3);
    // Waits up to ten seconds for the next part. If nothing has come by then and the quest is not
    // done, Stuck ends the loop in Bruiser48.
    co_await Play.WaitFor([this] { return IsDone() || IsActive(); }, 10, "易鹰 odası sıradaki", Soft);
    Stuck = !IsDone() && !IsActive();
}

}
