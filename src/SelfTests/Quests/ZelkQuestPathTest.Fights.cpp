#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Skills/ZelkSkillBar.h"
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
using Items::ZelkInventory;

/// Who lives around the place, one after the other, until the step is done.
Routine ZelkQuestPathTest::Hunt(Quest quest, Vec2 camp)
{
    constexpr int32_t mostPrey = 20;
    constexpr float territory = 25;
    const int32_t step = quest->CurrentStep();
    const auto isOver = [&] { return quest->Complete || quest->CurrentStep() != step || client->combat->Dead() || !InWorld(); };
    const auto prey = [&]() -> Npc {
        for (const Npc& monster : NearestFirst(Monsters(), camp))
            if ((monster->Pos2() - camp).Length() < territory && TapPoint(monster))
                return monster;
        return nullptr;
    };
    co_await GoTo(camp);
    Frame(24, 60, 0);    // from above, nobody stands before another
    for (int32_t i = 0; i < mostPrey && !isOver(); i++) {
        co_await WaitFor([&] { return prey() || isOver(); }, 40, Format("({0:0}, {1:0}) yakınında canavar", camp.X, camp.Y));
        if (!prey() || isOver())
            break;
        co_await Kill(prey());
        co_await GatherLoot();
        co_await Seconds(1.2);    // for the quest's count
    }
}

Routine ZelkQuestPathTest::GoTo(Vec2 place)
{
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    if (std::string why; !path->GoToPos(client->SceneId, place.X, place.Y, why))
        co_return Fail(Format("({0:0}, {1:0}) için yol başlamadı: {2}", place.X, place.Y, why));
    co_await WaitFor([&] { return path->State != World::AutoPathState::Walking || client->combat->Dead(); }, 120, "yürüyüş");
}

Routine ZelkQuestPathTest::Kill(Npc monster)
{
    constexpr double longest = 60, again = 6;
    const std::string name = monster->displayName;
    const auto isOver = [&] { return !monster || monster->dead || client->combat->Dead(); };
    for (double spent = 0; spent < longest && !isOver(); spent += again) {
        if (std::string why; !client->combat->Engaged() && !TapPoint(monster))    // it has run behind something
            client->combat->Attack(monster, why);
        else if (!client->combat->Engaged())
            TapToAttack(monster);
        co_await Await(isOver, again);
        if (monster)
            Weaken(monster, spent + again);
        co_await Heal();
    }
    if (!isOver())
        Fail(Format("'{0}' {1} saniyede ölmedi", name, longest));
    client->combat->CancelEngage();
}

/// By its key, as a player would.
Routine ZelkQuestPathTest::Heal()
{
    constexpr size_t potions = 1;    // its place on the bar
    const auto& combat = *client->combat;
    const auto inventory = ZelkInventory::Instance;
    if (combat.Dead() || combat.Hp * 2 >= combat.MaxHp)
        co_return;
    const float before = combat.Hp;
    const int32_t sent = inventory->UsesSent;
    co_await Hands::Press(Skills::ZelkSkillBar::Keys[potions]);
    co_await Seconds(1.2);
    Step(Format("iksir (2 tuşu): can {0:0} → {1:0}/{2:0}, gönderilen {3}", before, combat.Hp, combat.MaxHp,
                inventory->UsesSent - sent));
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

/// Beside the road: a tap, and some patience while the bar fills.
Routine ZelkQuestPathTest::PickHerb()
{
    constexpr Vec2 herb{243, 138};
    constexpr float near = 30;
    const auto* const gather = Systems::ZelkSystems::Instance->Gather();
    co_await GoTo(herb + Vec2{-3, 0});
    co_await WaitFor([&] { return gather->Nearest(herb, 0, near) != nullptr; }, 10, "toplanacak nesne");
    const World::ZelkItemBox* const box = gather->Nearest(herb, 0, near);
    if (!box)
        co_return;
    const std::string name = box->Name();
    const Npc seen = client->FindNpc(box->Crid);
    Frame(12, 50, 0);
    co_await Frames(2);
    const std::optional<Vec2> point = seen ? TapPoint(seen) : std::nullopt;
    if (!point)
        co_return Fail("toplama nesnesi '" + name + "' ekranda seçilemedi");
    const int32_t started = gather->CollectionsStarted;
    input->Tap(*point);
    co_await WaitFor([&] { return gather->CollectionsStarted > started; }, 8, "toplama başladı '" + name + "'");
    co_await WaitFor([this] { return client->ui->K7->GatherShown; }, 2, "toplama çubuğu");
    co_await WaitFor([&] { return !gather->Current || gather->Current->Completed || gather->Current->Interrupted; }, 15,
                     "toplama bitti");
    Check(gather->Last && gather->Last->Completed, "toplandı '" + name + "'");
}

Routine ZelkQuestPathTest::Relive()
{
    constexpr uint16_t atRelivePoint = 1;
    client->combat->RequestRelive(atRelivePoint);
    co_await WaitFor([this] { return !client->combat->Dead() && InWorld(); }, 30, "diriliş");
    co_await Seconds(2);
}

}
