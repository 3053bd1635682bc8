/*
 * Checks riding in three ways: A mounts through the server, A mounts through injected messages
 * when the server gives no mount, and B mounts while A watches. RideTest chooses between the first
 * two by asking ride->IsRiding() after the attempt, and both share RideVisualChecks. A's speed
 * from before the mount is handed down as the mark that later speeds are compared with. OtherRide
 * is called from PkTest instead, because it needs the connected peer and B's avatar.
 */
#include "SelfTests/Gameplay/ZelkK7AutoTest.h"

#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkRideDef;
using Game::ZelkRideVisual;
namespace Logic = Game::ZelkK7Logic;
namespace Panels = Items::ZelkPanels;

namespace {

constexpr int32_t OnFoot = 1, OnMount = 2;    // move modes
// Levels, not speeds: Logic::PropSpeed turns them into metres per second, and the simulation
// expects 5.61 from level 11.
constexpr int32_t FootRunLevel = 11, FootWalkLevel = 4;

// A whip without a table row gets the fallback time. The extra half second leaves room for the
// answer after the mount time has run out.
float MountSeconds(const ZelkRideDef* def) { return (def ? def->mountTime : Logic::MissingRowMountTime) + 0.5f; }

// Also false for an avatar whose node has no ride visual at all, so the checks after a dismount
// accept both a visual that is gone and one that is idle.
bool LooksMounted(const ZelkK7AutoTest::Avatar& avatar)
{
    const auto visual = avatar->MyNode().Find<ZelkRideVisual>();
    return visual && visual->Mounted();
}

}

// Builds the property update that tells the client about a changed speed and move mode, so that
// RideSimulation can inject it.
Net::PropUpdateEvent ZelkK7AutoTest::SpeedProps(uint32_t crid, float run, float walk, int32_t moveMode)
{
    using Protocol::Game::ArchiveExtensions::Pack;
    constexpr uint16_t walkSpeed = 24, runSpeed = 22, mode = 26;
    // The mode travels as a bit: 1 becomes 1, 2 becomes 2, 3 would become 4. moveMode has to lie
    // between 1 and 8, or the shift is undefined or the bit is lost in the uint8_t.
    const uint8_t modeBit = uint8_t(1 << (moveMode - 1));
    return {.Crid = crid,
            .Props = {{.Id = walkSpeed, .Raw = Pack(walk, 1.0f)},
                      {.Id = runSpeed, .Raw = Pack(run, 1.0f)},
                      {.Id = mode, .I = modeBit, .Raw = Pack(modeBit)}}};
}

Routine ZelkK7AutoTest::RideTest()
{
    BeginPart("binek", "BİNEK");
    co_await Goto(rideScene);
    // Null when the table has no row for the whip. The check below then fails, but the part goes
    // on, so every later use of def has to allow for null.
    const ZelkRideDef* const def = Logic::Ride(testWhip);
    const int32_t profession = client->SelfProfession();
    Check(def && def->CanRide(profession),
          Format("binek tablosu: {0} meslek {1} binici {2} at {3}", def ? def->ToString() : "", profession,
                 def ? def->riderFigure.at(size_t(profession)) : "", def ? def->horseFigure.at(size_t(profession)) : ""));

    co_await WearWhip();
    Step(Format("kuşanılı kamçı: {0} ({1})", ride->SelfWhip(), Items::ZelkItemDb::Name(ride->SelfWhip())));
    _part.Set("whip", ride->SelfWhip());
    // Read before mounting; both the rise in speed and the return to walking pace are measured
    // against it.
    const float speed0 = client->Self->runSpeed;
    Frame(8, 22, 150);
    co_await Seconds(0.5);
    co_await Shot("nuvar_k7_binek_once.png");

    co_await MountOnServer(def);
    // Tells a reader of the report which branch was played, and so where the speeds and figures
    // after it come from.
    _part.Set("server", ride->IsRiding());
    if (ride->IsRiding()) {
        co_await RideAndDismount(def, speed0);
    } else {
        Fail("binek: sunucu 137/4322'ye NUCL_RIDE {1} göndermedi (test sunucusunda binek çalışır); görsel katman ayrıca yerel "
             "benzetimle sınanıyor");
        co_await RideSimulation(def, speed0);
    }
    EndPart();
}

// Does nothing if the whip is already worn. Otherwise it makes sure that one is in the bag, moves
// it to the dress position and waits until it is reported there.
Routine ZelkK7AutoTest::WearWhip()
{
    if (Wears(Logic::WhipDressPos, testWhip))
        co_return;
    co_await EnsureItem(testWhip);
    const Items::ItemPtr whip = inventory->FirstInBag(testWhip);
    if (!whip)
        co_return;
    // The condition holds when the move was refused. The wait below runs either way and judges by
    // what is really worn.
    if (const Base::Refusal no = inventory->Move(whip, Panels::Equipment, Logic::WhipDressPos, 0))
        Fail("kamçı kuşanma: " + no.Why());
    co_await WaitFor([this] { return Wears(Logic::WhipDressPos, testWhip); }, 8, "kamçı yuva 9'da (13324)");
}

// Asks first whether mounting is allowed, and sends nothing if it isn't. After the request it
// waits for either outcome; the caller reads the result from ride->IsRiding().
Routine ZelkK7AutoTest::MountOnServer(const ZelkRideDef* def)
{
    std::string why;
    const bool may = Taken(ride->CanMount(false), why);
    Step(Format("binilebilir mi: {0} {1}", may, why));
    if (!may)
        co_return Fail("binme ön denetimi: " + why);

    // Optional, so that a failure with an empty reason still ends the wait. The subscription comes
    // before Mount(), or a failure raised during that call would be missed.
    std::optional<std::string> failure;
    const Base::Subscription heard = ride->MountFailed.Subscribe([&](const std::string& reason) { failure = reason; });
    Try(ride->Mount());
    // Made longer than the ride's own time limit, so that MountFailed can come first: a mount time
    // of 3 and an ack timeout of 5 give 3.5 + 5 + 2 = 10.5 seconds.
    co_await WaitFor([&] { return ride->IsRiding() || failure; }, MountSeconds(def) + ride->rideAckTimeout + 2, "binme sonucu",
                     Soft);
    Step(Format("sunucu: 137 {0}, 4322 {1}, NUCL_RIDE {2}; {3}", ride->MountsSent, ride->RideStateSent, ride->RideAcks,
                ride->IsRiding() ? "binildi" : "binilmedi: " + failure.value_or("")));
}

Routine ZelkK7AutoTest::RideAndDismount(const ZelkRideDef* def, float speed0)
{
    co_await WaitFor([this] { return ride->SelfRunSpeed > 0; }, 3, "12109 RUNSPEED");
    // Asks only for a clear gain of more than 0.5 over the speed on foot. The table's speed is
    // printed beside it but not compared.
    Check(ride->SelfRunSpeed > speed0 + 0.5f,
          Format("hız arttı: {0:0.###} → {1:0.###} m/sn (tablo düzeyi {2} → {3})", speed0, ride->SelfRunSpeed,
                 def ? Format("{0}", def->runLevel) : "", def ? Format("{0:0.###}", def->RunSpeed()) : ""));
    Check(ride->SelfMoveMode == OnMount, Format("MOVEMODE 2 (binek) = {0}", ride->SelfMoveMode));
    co_await RideVisualChecks(true);
    co_await Seconds(2.6);

    if (const Base::Refusal no = ride->Dismount())
        Fail("inme: " + no.Why());
    co_await WaitFor([this] { return !ride->IsRiding(); }, 5, "NUCL_RIDE {0}");
    // Slightly above the old speed still counts as back on foot: with 5.61 before the ride,
    // anything under 5.66 will do.
    co_await WaitFor([&] { return client->Self->runSpeed < speed0 + 0.05f; }, 4, "hız yayaya döndü", Soft);
    Check(!ride->IsRiding() && !LooksMounted(client->Self), Format("inildi, hız {0:0.###}", client->Self->runSpeed));
    co_await Seconds(0.6);
    co_await Shot("nuvar_k7_binek_in.png");
}

// Judges the mounted look, the seat and a run. A missing visual is carried along as empty names
// and a seat error of -1, so the checks fail while the report still gets its fields.
Routine ZelkK7AutoTest::RideVisualChecks(bool server)
{
    constexpr float seatTolerance = 0.05f;
    const Avatar self = client->Self;
    const auto visual = self->MyNode().Find<ZelkRideVisual>();
    const std::string horse = visual ? visual->horseFigure : "", rider = visual ? visual->riderFigure : "";
    Check(LooksMounted(self), "binek görseli: at " + horse + ", binici " + rider);
    co_await Seconds(0.8);

    const float seatError = visual ? visual->SeatError() : -1;
    Check(visual && visual->rider && seatError >= 0 && seatError < seatTolerance,
          Format("binici eyerde (P18: kök − (at kökü + HorseOffset) farkı {0:0.###} m; leğen sırt kemiğinin {1} m üstünde; "
                 "binme eylemi {2})",
                 seatError, visual ? Format("{0:0.###}", visual->PelvisAboveSpine()) : "",
                 visual ? visual->MountClip.value_or("-") : "-"));
    const auto parts = self->MyNode().All<Engine::SkinnedMeshRenderer>(true);
    // Counted for the log only; no check depends on it.
    Step(Format("oyuncunun kendi modeli gizli: {0} parça",
                std::ranges::count_if(parts, [](const auto& part) { return !part->Enabled(); })));
    _part.Set("horse", horse).Set("rider", rider).Set("seatError", F(seatError)).Set("speed", F(self->runSpeed));
    Frame(9, 18, 120);
    co_await Seconds(0.4);
    co_await Shot("nuvar_k7_binek.png");

    // Place and time are taken before the run starts, since the distance and the average speed are
    // worked out from them at the end.
    const Vec2 start = Here();
    const double startedAt = Engine::Time::Now();
    RunTo(RunTarget(18), server);
    co_await Seconds(0.45);
    // Has to be read while A is still running, so it comes before the wait for the stop; the
    // verdict follows later.
    const bool gallops = visual && visual->riderAnim && visual->riderAnim->Bool(ZelkRideVisual::KosHash);
    Frame(8, 16, 100);
    co_await Shot("nuvar_k7_binek_kos.png");
    co_await WaitFor([&] { return !self->Moving(); }, 10, "binekli koşu bitti", Soft);

    // The distance is the straight line between start and end, so a detour lowers the speed shown:
    // 18 m in 2.25 s reads as 8.00. The time also covers the screenshot.
    const float seconds = float(Engine::Time::Now() - startedAt), metres = (Here() - start).Length();
    Check(gallops, "binekli koşu eylemi (Kos) oynadı");
    Step(Format("binekli koşu: {0:0.0} m / {1:0.00} sn = {2:0.00} m/sn (yaya 5,61)", metres, seconds,
                seconds > 0 ? metres / seconds : 0));
    _part.Set("runMeters", F(metres, 1)).Set("runSeconds", F(seconds, 2));
    // A run without the server was played on the avatar alone, so A goes back to its start to keep
    // both sides agreed on where it stands.
    if (!server)
        self->Place(start.X, start.Y, Facing());
}

Routine ZelkK7AutoTest::RideSimulation(const ZelkRideDef* def, float speed0)
{
    _part.Set("simulation", true);
    // The injected speeds come from the table row, so there is nothing to simulate without it.
    if (!def)
        co_return Fail("benzetim: binek tablosu yok");
    const Avatar self = client->Self;
    client->InjectNet(Net::RideEvent{self->crid, uint32_t(testWhip), Logic::RideHorse});
    client->InjectNet(SpeedProps(self->crid, def->RunSpeed(), def->WalkSpeed(), OnMount));
    // Gives the injected messages a frame to take effect before their results are checked.
    co_await NextFrame();
    Check(ride->IsRiding(), "benzetim: kendisi binekte (NUCL_RIDE {1})");
    // The client has to take over exactly the injected value, hence the narrow tolerance, unlike
    // the check of a real mount.
    Check(std::abs(self->runSpeed - def->RunSpeed()) < 0.001f && self->runSpeed > speed0,
          Format("benzetim: hız arttı {0:0.###} → {1:0.###} (12109 RUNSPEED; tablo koşu düzeyi {2})", speed0, self->runSpeed,
                 def->runLevel));
    co_await RideVisualChecks(false);

    // Read before the dismount is injected, so that the check below proves the client sent a ride
    // state of its own in answer.
    const int32_t sent = ride->RideStateSent;
    client->InjectNet(Net::RideEvent{self->crid, Game::ZelkRide::NoItem, Logic::RideIdle});
    client->InjectNet(SpeedProps(self->crid, Logic::PropSpeed(FootRunLevel), Logic::PropSpeed(FootWalkLevel), OnFoot));
    co_await NextFrame();
    Check(!ride->IsRiding() && !LooksMounted(self), "benzetim: inildi, görsel kalktı");
    Check(ride->RideStateSent > sent, "inişte 4322 {2} (GETEQUIPINFO) yollandı");
    Check(std::abs(self->runSpeed - 5.61f) < 0.01f, Format("hız yayaya döndü: {0:0.###}", self->runSpeed));
    co_await Seconds(0.5);
    co_await Shot("nuvar_k7_binek_in.png");

    std::string why;
    const bool isRefused = !Taken(ride->AreaAllowsRide({-50, -50}), why);
    // Without a walk grid the area check can't know what lies outside the map, so its consent is
    // accepted in that case.
    Check(isRefused || !client->Walk, "yasak hücre (harita dışı) binişe kapalı: " + why);
    const Logic::MapK7* const rules = Logic::Map("32_bossfangjian_001");
    // Only logged. A map without a row gives nullopt, which Tell prints as an empty text.
    Step("harita 32_bossfangjian_001 binek yasak bayrağı: " + Tell(rules ? std::optional(rules->rideForbidden) : std::nullopt));
}

// ---- what A sees of B's mount

Routine ZelkK7AutoTest::OtherRide(Avatar bAv, uint32_t bCrid)
{
    Step("— başkasının bineği (B gerçek binme)");
    co_await PeerWearsWhip();
    // The notes are counted by their text alone, without regard to who mounts, so only a rise
    // after B's command says anything.
    const auto mountsSeen = [this] {
        return std::ranges::count_if(ride->Events, [](const std::string& note) { return Base::Contains(note, "NUCL_MOUNT"); });
    };
    const auto before = mountsSeen();
    peer->Send(Net::CmdMount{});
    // B's ride is played by hand: the mount command, the full mount time, and only then the ride
    // state.
    co_await Seconds(MountSeconds(Logic::Ride(testWhip)));
    Check(mountsSeen() > before, "A, B'nin binme hazırlığını gördü (NUCL_MOUNT)");
    peer->Send(Net::CmdRideState{Logic::RideHorse});
    co_await WaitFor([&] { return ride->RideStateOf(bCrid) == Logic::RideHorse; }, 5, "A'da B için NUCL_RIDE {1}");
    co_await Seconds(0.8);

    // Looked up only after the ride state has arrived, so that a visual added by it is found.
    const auto visual = bAv->MyNode().Find<ZelkRideVisual>();
    Check(LooksMounted(bAv), Format("başkasının binek görünümü (sunucu NUCL_RIDE): at {0}, binici {1}, hız {2:0.##}",
                                    visual ? visual->horseFigure : "", visual ? visual->riderFigure : "", bAv->runSpeed));
    FrameOn(Here(), bAv->Pos2());
    co_await Seconds(0.5);
    co_await Shot("nuvar_k7_binek_baskasi.png");
    co_await Seconds(2.6);

    peer->Send(Net::CmdRideState{Logic::RideIdle});
    co_await WaitFor([&] { return ride->RideStateOf(bCrid) == Logic::RideIdle; }, 5, "A'da B için NUCL_RIDE {0}");
    Check(!LooksMounted(bAv), "B indi, görsel kalktı");
}

Routine ZelkK7AutoTest::PeerWearsWhip()
{
    using Cell = Game::ZelkRawPeer::ItemCell;
    // Returns a copy of the cell, since the peer's items may change during a wait. Among the
    // equipment only the dress position counts; in the bag any cell will do.
    const auto whipIn = [this](int32_t panel) -> std::optional<Cell> {
        for (const Cell& cell : peer->Items)
            if (cell.Id == testWhip && cell.Panel == panel && (panel != Panels::Equipment || cell.X == Logic::WhipDressPos))
                return cell;
        return std::nullopt;
    };
    if (whipIn(Panels::Equipment))
        co_return;
    if (!whipIn(Panels::Bag)) {
        peer->Chat(Format(".item {0}", testWhip));
        co_await PeerWait([&] { return whipIn(Panels::Bag).has_value(); }, 8, "B kamçı (13324)");
    }
    // Asked again because the whip may have arrived just now; the move command needs its exact
    // cell.
    if (const std::optional<Cell> cell = whipIn(Panels::Bag)) {
        peer->Send(Net::CmdMoveItems{{{cell->Panel, cell->X, cell->Y, Panels::Equipment, Logic::WhipDressPos, 0}}});
        co_await PeerWait([&] { return whipIn(Panels::Equipment).has_value(); }, 6, "B kamçı yuva 9", Soft);
    }
}

}
