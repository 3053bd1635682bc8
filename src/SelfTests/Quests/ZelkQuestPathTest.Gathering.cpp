/*
 * Collects things from the world for a quest: loot on the ground and boxes that take a while to
 * gather. GatherAt chooses the boxes and walks to each, and Gather then works on a single one by
 * its crid. The routines keep crids and copied names, because entries in the shared maps can
 * disappear while a routine is suspended.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Scene.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkGatherVisual.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Hud/ZelkK7Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

/// What a monster has dropped.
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
        if (!Taken(ground->PickUp(found->second), why))
            co_return Fail(Format("'{0}' toplanamadı: {1}", name, why));
        co_await WaitFor([&] { return !ground->Items.contains(crid); }, 10, "yerden alındı: " + name);
        // Still there after the wait: stop, or the search could find the same item again and
        // again.
        if (ground->Items.contains(crid))
            break;
    }
}

/// One box after the other, until the quest moves on; without a quest, the nearest one.
Routine ZelkQuestPathTest::GatherAt(Vec2 place, Quest m)
{
    constexpr float near = 30, reach = 3;
    constexpr size_t most = 6;
    const auto* const gather = Systems::ZelkSystems::Instance->Gather();
    const std::string before = m ? State(m->Id) : "", step = m ? Format("{0}:{1}", m->Id, m->CurrentStep()) : "yok";
    std::set<uint32_t> tried;
    // Two distances: a box has to lie within 30 of place, but among those the one nearest to the
    // player wins. The pointer leads into Boxes, so it shouldn't be used after a wait.
    const auto next = [&]() -> const World::ZelkItemBox* {
        const World::ZelkItemBox* nearest = nullptr;
        for (const auto& [crid, box] : gather->Boxes)
            if (box.CanCollect() && !tried.contains(crid) && (box.Pos() - place).Length() < near
                && (!nearest || (box.Pos() - Here()).Length() < (nearest->Pos() - Here()).Length()))
                nearest = &box;
        return nearest;
    };
    if (!next())    // it may be out of sight
        co_await WalkTo(place, near / 2);
    co_await Await([&] { return next() != nullptr; }, 4);
    if (!next())
        co_return co_await Issue("toplama", step, Format("({0}, {1}) yakınında toplanacak nesne yok", place.X, place.Y));
    while (const World::ZelkItemBox* const box = tried.size() < most ? next() : nullptr) {
        const uint32_t crid = box->Crid;
        const std::string name = box->Name();
        // Marked before the attempt, so a box that fails isn't chosen again; the size of tried
        // also limits the run to 6.
        tried.insert(crid);
        co_await WalkTo(box->Pos(), reach, "kutuya yürü");
        co_await Gather(crid);
        if (!m)
            co_return;
        Step("toplandı '" + name + "' → " + State(m->Id));
        // Any change in the state text ends the run, not only a new step.
        if (State(m->Id) != before)
            co_return;
        if (Game::ZelkRide::Instance->IsCarrying())
            co_return Step("'" + name + "' sırtta (NUCL_RIDE 3) → taşıma adımı");
        co_await Seconds(0.6);
    }
}

/// A tap on what grows or stands there, and some patience while the bar fills.
Routine ZelkQuestPathTest::Gather(uint32_t crid)
{
    const auto* const gather = Systems::ZelkSystems::Instance->Gather();
    const auto* const box = gather->Boxes.Find(crid);
    if (!box)
        co_return;
    const std::string name = box->Name();
    const uint32_t kind = box->ExcelId;
    // Compared below to tell a new collection from an earlier one.
    const int32_t started = gather->CollectionsStarted;
    Frame(12, 50, 0);
    co_await Frames(2);
    // The tap is tried first. If the box can't be hit on screen, the collection is started by
    // code, so a bad view doesn't end the step.
    if (const Npc seen = client->FindNpc(crid); !seen || !TapWorld(seen)) {
        Warn("toplama nesnesi '" + name + "' ekranda seçilemedi → CollectAt()");
        Engine::FindAny<World::ZelkGatherVisual>()->CollectAt(crid).Drop();
    }
    co_await WaitFor([&] { return gather->CollectionsStarted > started; }, 8, "toplama başladı '" + name + "'", Soft);
    if (gather->CollectionsStarted == started)
        co_return co_await Issue("toplama", std::to_string(kind),
                                 Format("'{0}' ({1}) tıklandı ama toplama başlamadı", name, kind));
    co_await Await([this] { return client->ui->K7->GatherShown; }, 2);
    // A missing bar is reported, but the routine goes on waiting for the collection.
    if (!client->ui->K7->GatherShown)
        co_await Issue("toplama_cubugu", "bar", "toplama sürerken ilerleme çubuğu görünmüyor ('" + name + "')");
    // Ends on success, on interruption or when Current is gone; only Last tells below which it
    // was.
    co_await WaitFor([&] { return !gather->Current || gather->Current->Completed || gather->Current->Interrupted; }, 15,
                     "toplama bitti");
    Check(gather->Last && gather->Last->Completed, "toplandı '" + name + "'");
    co_await Seconds(1);
}

}
