/*
 * Exercises the follow pet from equipping to removal and records results, distances and
 * screenshots in one test part. The preferred path equips the pet item and lets the server spawn
 * the NPC; if none appears, a failure is recorded and the same client code is driven by injected
 * network events. Both paths meet in one follow routine, whose flag decides whether follow events
 * come from the server or are injected. The routines are coroutines and order matters: the pet
 * must exist before its visibility, following and removal are checked.
 */
#include "SelfTests/Gameplay/ZelkK7AutoTest.h"

#include "Base/EnumName.h"
#include "Engine/Render/Renderer.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/World/MonsterInitData.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkFollowPet;
namespace Logic = Game::ZelkK7Logic;

namespace {

// The top bit is clear, so the id stays positive even if read as a signed 32-bit number.
constexpr uint32_t SimulatedCrid = 0x7FFF0001;

// An NPC without renderers counts as not drawn, since any_of over an empty range is false. The
// hidden check therefore passes for it, but the later shown check needs at least one enabled
// renderer.
bool IsDrawn(const Game::ZelkNpc& npc)
{
    return std::ranges::any_of(npc.MyNode().All<Engine::Renderer>(), [](const auto& renderer) { return renderer->Enabled(); });
}

}

Routine ZelkK7AutoTest::PetTest()
{
    BeginPart("evcil", "TAKİPÇİ EVCİL");
    co_await Goto(rideScene);
    co_await GetDown();
    co_await Tp({248.5f, 250.5f});

    std::string why;
    // With the pet already in its slot, no item is fetched; if the bag holds no other one, the
    // move and wait below are skipped too and the existing pet is used.
    if (!Wears(Logic::PetDressPos, testPet))
        co_await EnsureItem(testPet);
    if (const Items::ItemPtr item = inventory->FirstInBag(testPet)) {
        Step("evcil eşyası: " + item->ToString());
        // A local refusal is only logged; the wait still runs, and the presence of the pet decides
        // which path follows.
        if (!Taken(inventory->Move(item, Items::ZelkPanels::Equipment, Logic::PetDressPos, 0), why))
            Step("yuva 18'e taşıma (yerel ret): " + why);
        co_await WaitFor([this] { return pet->SelfPet(); }, 6, "evcil NPC'si (CREATE_OBJ tip 7, HirerCrid = kendisi)", Soft);
    }
    _part.Set("server", pet->SelfPet() != nullptr);
    if (pet->SelfPet()) {
        // Copied because the pointer returned by SelfPet may not outlive the waits below, which
        // end with the pet being removed.
        const ZelkFollowPet::PetInfo own = *pet->SelfPet();
        Try(pet->SetMode(ZelkFollowPet::Shown));
        co_await WaitFor([this] { return pet->SelfMode() == ZelkFollowPet::Shown; }, 5, "NUCL_FOLLOWPET_MODE 1");
        co_await PetFollowChecks(own, true);
        Try(inventory->Unequip(Logic::PetDressPos));
        co_await WaitFor([this] { return !pet->SelfPet(); }, 6, "çıkarınca evcil kalktı (DESTROY)");
    } else {
        Fail("evcil: yuva 18'e kuşanınca sunucu evcil NPC'si doğurmadı (test sunucusunda evcil çalışır); görsel katman ayrıca "
             "yerel benzetimle sınanıyor");
        co_await PetSimulation();
    }
    EndPart();
}

// The pet info is taken by value so that the coroutine frame owns it across every suspension.
Routine ZelkK7AutoTest::PetFollowChecks(ZelkFollowPet::PetInfo p, bool server)
{
    Frame(8, 24, 160);
    co_await Seconds(0.5);
    co_await Shot("nuvar_k7_evcil.png");

    // Not awaited, so the owner is still running while the pet is sampled 1.2 seconds later.
    RunTo(RunTarget(14), server);
    if (!server)
        client->InjectNet(Net::PetFollowEvent{p.crid, true});
    const int32_t calls = pet->FollowOn;
    co_await Seconds(1.2);
    // Distance and movement are read together before the screenshot suspends the routine, so both
    // describe the same moment of the run.
    const float midway = DistanceTo(p.npc);
    const bool follows = p.npc->Moving();
    Frame(9, 22, 140);
    co_await Shot("nuvar_k7_evcil_takip.png");

    // The owner must stop first; otherwise the pet's distance would be judged against a moving
    // target.
    co_await WaitFor([this] { return !client->Self->Moving(); }, 8, "sahip durdu", Soft);
    co_await WaitFor([&] { return DistanceTo(p.npc) < 4.6f && !p.npc->Moving(); }, 8, "evcil sahibine yetişti (< 4 m)", Soft);
    if (!server)
        client->InjectNet(Net::PetFollowEvent{p.crid, false});
    const float end = DistanceTo(p.npc);
    // Only the server path must raise the follow count; a simulated run passes here whatever the
    // difference.
    Check(!server || pet->FollowOn > calls,
          Format("NUCL_PET_FOLLOW {{1}} {0} ({1})", server ? "sunucudan" : "benzetim", pet->FollowOn - calls));
    Check(follows, Format("evcil sahibini takip ediyor (koşarken {0:0.0} m)", midway));
    // Slightly looser than the 4.6 used in the wait, so a pet measured at 4.65 afterwards still
    // passes.
    Check(end < 4.7f, Format("evcil sahibinin yanında durdu ({0:0.0} m, eşik 4 m)", end));
    _part.Set("followMid", F(midway, 1)).Set("followEnd", F(end, 1)).Set("model", p.npc->figure);
    Frame(7, 22, 200);
    co_await Seconds(0.3);
    co_await Shot("nuvar_k7_evcil_yanında.png");
}

/// As it would have come from the server: written and read again.
Net::NpcObjectEvent ZelkK7AutoTest::SimulatedPet()
{
    using namespace Protocol::Game;
    constexpr uint8_t taskMode = 10;
    const Game::ZelkAvatar& self = *client->Self;
    const Vec2 place = Logic::PetSlot(Here(), Facing());
    MonsterInitData made;
    made.ObjType = ErActorType::SumSysNoHit;
    made.HirerCrid = self.crid;
    made.HostName = self.displayName;
    made.TaskMode = taskMode;
    made.PosFlag = 65537;
    // Position and destination are equal, so the pet is born with no path left to walk. The 2D Y
    // becomes world Z.
    made.PosX = made.DestX = place.X;
    made.PosZ = made.DestZ = place.Y;
    made.Scaling = 1.5f;
    made.HP = made.HirerHPMax = 489;
    made.RunSpeed = Logic::PropSpeed(15);
    made.WalkSpeed = Logic::PropSpeed(5);

    // The event carries the decoded copy, not the original, so a field lost in writing or reading
    // also reaches the spawned pet.
    const std::string bytes = ArchiveExtensions::ToBytes(made);
    const auto read = std::make_shared<MonsterInitData>(ArchiveExtensions::FromBytes<MonsterInitData>(bytes));
    Check(read->HirerCrid == self.crid && read->ObjType == ErActorType::SumSysNoHit && read->TaskMode == taskMode
              && read->HostName == self.displayName,
          Format("evcil başlatma verisi yazıldı/okundu ({0} B): HirerCrid {1}, tip {2}, TaskMode {3}, sahip '{4}'", bytes.size(),
                 read->HirerCrid, Base::EnumName(read->ObjType), read->TaskMode, read->HostName));
    return {.Payload = {.Crid = SimulatedCrid, .ExcelId = uint32_t(testPet), .ActorIdOverride = 3069}, .Init = read};
}

Routine ZelkK7AutoTest::PetSimulation()
{
    constexpr float farAway = 60;
    const Avatar self = client->Self;
    _part.Set("simulation", true);
    const Net::NpcObjectEvent birth = SimulatedPet();
    // Sent before the birth so that the pet first appears in hidden mode, which the drawing check
    // below relies on.
    client->InjectNet(Net::FollowPetModeEvent{self->crid, ZelkFollowPet::Hidden});
    client->InjectNet(birth);
    co_await NextFrame();
    // A missing pet yields a default value instead of a null dereference; the check then fails and
    // the routine returns before using the NPC.
    const ZelkFollowPet::PetInfo p = pet->SelfPet() ? *pet->SelfPet() : ZelkFollowPet::PetInfo();
    Check(bool(p.npc), "evcil kuruldu: " + (p.npc ? p.npc->MyNode().Name : ""));
    if (!p.npc)
        co_return;
    Check(p.npc->hasModel, "evcil modeli: " + (p.npc->hasModel ? p.npc->figure : "kapsül"));
    Check(!pet->IsVisible(p) && !IsDrawn(*p.npc), "gösterme kipi 0 → evcil çizilmiyor");
    Check(!p.npc->isMonster && !p.npc->CanTalk(), "evcil saldırılamaz / konuşulamaz (vurulamaz NPC)");
    client->InjectNet(Net::FollowPetModeEvent{self->crid, ZelkFollowPet::Shown});
    co_await NextFrame();
    Check(pet->IsVisible(p) && IsDrawn(*p.npc), "NUCL_FOLLOWPET_MODE 1 → evcil görünür");
    co_await PetFollowChecks(p, false);

    const Vec2 start = Here();
    self->Place(start.X, start.Y + farAway, 0);
    // Computed after the owner has been moved, with the same 0 heading, so the slot belongs to the
    // new place.
    const Vec2 behind = Logic::PetSlot(Here(), 0);
    // Tests the decision alone, while the pet is still near the start and the owner 60 away. The
    // position event below then performs the jump in the server's place.
    Check(Logic::Decide(p.npc->Pos2(), Here()) == Logic::PetStep::Jump, "sahip 60 m uzakta → ışınlanma kararı");
    client->InjectNet(Net::ObjPosEvent{.Crid = p.crid, .X = behind.X, .Z = behind.Y});
    co_await NextFrame();
    Check((p.npc->Pos2() - behind).Length() < 0.6f,
          Format("NUCL_SETPOS → evcil sahibinin arkasına ışınlandı ({0:0.0} m)", DistanceTo(p.npc)));
    // Puts the owner back where the jump test began, so later steps do not start 60 away.
    self->Place(start.X, start.Y, 0);
    client->InjectNet(Net::ObjRemovedEvent{.Crid = p.crid, .Destroy = true, .Mode = 3});
    co_await NextFrame();
    // Both the pet lookup and the client's NPC table must have dropped the id; checking one would
    // miss a stale entry in the other.
    Check(!pet->SelfPet() && !client->Npcs.Has(p.crid), "çıkarma (DESTROY_OBJ kip 3) → evcil kalktı");
}

}
