#include "Base/Regex.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Skills/ZelkSkills.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Engine::Time::Unscaled;
using Skills::ZelkSkillBar;

Routine ZelkQuestPathTest::WalkTo(Vec2 place, float within)
{
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    co_await FastTravel(client->SceneId, place, within + 20);
    if ((Here() - place).Length() <= within)
        co_return;
    std::string why;
    const auto walk = [=, this, &why] { return path->GoToPos(client->SceneId, place.X, place.Y, why); };
    if (!walk())
        co_return Fail(Format("({0}, {1}) için otomatik yol başlamadı: {2}", place.X, place.Y, why));
    co_await OnTheWay([=] { return path->State != World::AutoPathState::Walking; }, walk, 120,
                      Format("({0}, {1})'e yürü", place.X, place.Y));
}

/// Who lives around the place, one after the other, until the step is done.
Routine ZelkQuestPathTest::Kill(Quest m, Vec2 camp)
{
    constexpr int32_t mostPrey = 20;
    constexpr float territory = 25, within = 3;
    const int32_t step = m->CurrentStep(), kills = client->combat->Kills;
    const auto isOver = [&] { return m->Complete || m->CurrentStep() != step || client->combat->Dead() || !InWorld(); };
    const auto prey = [&]() -> Npc {
        for (const Npc& monster : NearestFirst(Monsters(), camp))
            if ((monster->Pos2() - camp).Length() < territory && TapPoint(monster))
                return monster;
        return nullptr;
    };
    co_await WalkTo(camp, within);
    Frame(24, 60, 0);    // from above, nobody stands before another
    for (int32_t i = 0; i < mostPrey && !isOver(); i++) {
        co_await WaitFor([&] { return prey() || isOver(); }, 40, Format("({0:0}, {1:0}) yakınında canavar", camp.X, camp.Y));
        if (!prey() || isOver())
            break;
        if (KillAllNow(kills))
            co_await Seconds(1.5);
        else
            co_await FightOne(prey());
        co_await GatherLoot();
        co_await Seconds(1.2);    // for the quest's count
    }
    const auto& combat = *client->combat;
    Step(Format("savaş bitti: {0} öldürme, sv {1}, HP {2:0}/{3:0} → {4}", combat.Kills - kills, combat.Level, combat.Hp,
                combat.MaxHp, State(m->Id)));
}

std::vector<Base::Vec2> ZelkQuestPathTest::Regions(const Quests::ZelkQuest& quest)
{
    using Quests::ZelkQuestText;
    std::vector<Vec2> places;
    for (const Base::Regex::Match& code : Quests::ZelkQuest::GoalLoc().FindAll(quest.CurrentRawStep()))
        if (const auto link = ZelkQuestText::ReadPosition(code); link && link->Type == ZelkQuestText::LinkTypeMonster)
            places.push_back({link->X, link->Z});
    return places;
}

/// Whom the step names walks about in one of them.
Routine ZelkQuestPathTest::KillInRegions(Quest m, std::vector<Vec2> regions)
{
    constexpr float near = 10, seenWithin = 35;
    static const Base::Regex bracketed(R"(\[([^\]]+)\])");
    const std::string text = m->CurrentStepText();
    const auto name = bracketed.Find(text);
    const std::string wanted(name ? name->Groups[1] : "");
    for (const Vec2 region : regions) {
        co_await WalkTo(region, near);
        co_await Seconds(1.5);
        const bool isSeen = std::ranges::any_of(Monsters(), [&](const Npc& each) {
            return each->displayName == wanted && (each->Pos2() - region).Length() <= seenWithin;
        });
        Step(Format("bölge ({0}, {1}): '{2}' {3}", region.X, region.Y, wanted, isSeen ? "görüldü → dövüş" : "yok"));
        if (isSeen)
            co_return co_await Kill(m, region);
    }
    co_await Kill(m, regions.front());
}

/// Whoever waits in the dream.
Routine ZelkQuestPathTest::DreamBoss(Quest m)
{
    constexpr float room = 80;
    const auto find = [this] {
        const Npc nearest = NearestMonster();
        return nearest && DistanceTo(nearest) <= room ? nearest : nullptr;
    };
    co_await WaitFor([&] { return bool(find()); }, 20, "rüya odasında rakip", Soft);
    const Npc rival = find();
    if (!rival)
        co_return co_await Issue("ruya_odasi", std::to_string(m->Id),
                                 "sahne 68 rüya odasında rakip yok (oda yeniden kurulmuş olabilir)");
    const Vec2 place = rival->Pos2();
    Step(Format("rüya odası: rakip '{0}' (D1 {1}) ({2:F0}, {3:F0})", rival->displayName, rival->excelId, place.X, place.Y));
    co_await Kill(m, place);
}

Routine ZelkQuestPathTest::FightOne(Npc monster)
{
    constexpr double longest = 60, tick = 1.6, idle = 6;
    const std::string name = monster->displayName;
    const uint32_t kind = monster->excelId;
    const auto isOver = [&] { return !monster || monster->dead || client->combat->Dead(); };
    double lost = idle;    // since it was attacked last
    for (double fought = 0; fought < longest && !isOver(); fought += tick) {
        lost = client->combat->Engaged() ? 0 : lost + tick;
        if (std::string why; lost > idle && !TapPoint(monster))    // it has run behind something
            client->combat->Attack(monster, why);
        else if (lost > idle)
            TapToAttack(monster);
        lost = lost > idle ? 0 : lost;
        co_await Await(isOver, tick);
        if (isOver())
            break;
        FastHit(monster, fought + tick);
        if (client->combat->Target() == monster)
            co_await PressSkill();
        co_await Heal();
        co_await ManaIfLow();
    }
    if (!isOver())
        co_await Issue("savas", std::to_string(kind),
                       Format("'{0}' (D1 {1}) {2} sn'de ölmedi{3} (HP {4:0}/{5:0}, saldırı {6}, ret {7})", name, kind, longest,
                              FastMode() ? " (hızlı mod: .npchp/.kill sonrası)" : "", monster->hp, monster->maxHp,
                              client->combat->AttacksSent, client->combat->Rejected));
    client->combat->CancelEngage();
}

/// The next one of the bar that is ready. The first two entries are the attack and the potion.
Routine ZelkQuestPathTest::PressSkill()
{
    constexpr size_t first = 2, count = ZelkSkillBar::Count - first;
    const auto bar = ZelkSkillBar::Instance;
    for (size_t tries = 0; tries < count; tries++) {
        _skillKey = first + (_skillKey - first + 1) % count;
        const auto* const skill = bar->SkillAt(int32_t(_skillKey));
        if (skill && skill->Learned() && !skill->IsNormalAttack() && bar->CooldownFractionAt(int32_t(_skillKey)) <= 0)
            co_return co_await Hands::Press(ZelkSkillBar::Keys[_skillKey]);
    }
}

Routine ZelkQuestPathTest::GatherLoot()
{
    constexpr float near = 12;
    const auto ground = Items::ZelkGroundItems::Instance;
    co_await Seconds(1);
    while (!client->combat->Dead()) {
        const auto found = std::ranges::find_if(ground->Items, [&](const auto& each) {
            return each.second && each.second->excelId > 0 && (each.second->Pos2() - Here()).Length() < near;
        });
        if (found == ground->Items.end())
            break;
        const uint32_t crid = found->first;
        const std::string name = found->second->displayName;
        std::string why;
        if (!ground->PickUp(found->second, why))
            co_return Fail(Format("'{0}' toplanamadı: {1}", name, why));
        co_await WaitFor([&] { return !ground->Items.contains(crid); }, 10, "yerden alındı: " + name);
        if (ground->Items.contains(crid))
            break;
    }
}

/// A tap on what grows or stands there, and some patience while the bar fills.
Routine ZelkQuestPathTest::GatherAt(Vec2 place)
{
    constexpr float near = 30;
    const auto* const gather = Systems::ZelkSystems::Instance->Gather();
    co_await WalkTo(place + Vec2{-3, 0}, 1);
    co_await Await([&] { return gather->Nearest(place, 0, near) != nullptr; }, 10);
    const World::ZelkItemBox* const box = gather->Nearest(place, 0, near);
    if (!box)
        co_return co_await Issue("toplama", "yok", Format("({0}, {1}) yakınında toplanacak nesne yok", place.X, place.Y));
    const std::string name = box->Name();
    const uint32_t kind = box->ExcelId;
    const Npc seen = client->FindNpc(box->Crid);
    Frame(12, 50, 0);
    co_await Frames(2);
    const std::optional<Vec2> point = seen ? TapPoint(seen) : std::nullopt;
    if (!point)
        co_return Fail("toplama nesnesi '" + name + "' ekranda seçilemedi");
    const int32_t started = gather->CollectionsStarted;
    input->Tap(*point);
    co_await Await([&] { return gather->CollectionsStarted > started; }, 8);
    if (gather->CollectionsStarted == started)
        co_return co_await Issue("toplama", std::to_string(kind),
                                 Format("'{0}' ({1}) tıklandı ama toplama başlamadı", name, kind));
    co_await Await([this] { return client->ui->K7->GatherShown; }, 2);
    if (!client->ui->K7->GatherShown)
        co_await Issue("toplama_cubugu", "bar", "toplama sürerken ilerleme çubuğu görünmüyor ('" + name + "')");
    co_await WaitFor([&] { return !gather->Current || gather->Current->Completed || gather->Current->Interrupted; }, 15,
                     "toplama bitti");
    Check(gather->Last && gather->Last->Completed, "toplandı '" + name + "'");
}

}
