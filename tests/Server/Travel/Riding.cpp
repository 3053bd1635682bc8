/*
 * Handles what a player rides, carries or flies on, all kept in his Seat. Mounting takes two
 * messages: OnPrepare notes the time, and OnState lets him ride if enough of it has passed.
 * SetRiding then takes the horse from the worn whip, sets the speed and tells everyone. Carrying
 * excludes riding, so Lift gets him down first and OnState refuses a horse while he is loaded.
 * TakeOff and Land bracket a flight, and Describe puts mount and flight into his spawn data.
 */
#include "Server/Travel/Riding.h"

#include "Base/Format.h"
#include "GameData/Maps/GameMap.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/RideMessages.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr int32_t WornPanel = 3;
constexpr uint32_t Nothing = 0xFFFFFFFF, SightseeingLine = 4;
constexpr float OnFoot = 5.61f, Walking = 2.04f;
constexpr int64_t QuickestMountMs = 1500;
enum Text : uint32_t { AskMount = 50'020'001, AskFlight = 50'020'003 };

struct Seat {
    uint32_t Whip = 0;    // 0: on foot
    uint32_t Load = 0;    // on his back
    std::optional<int64_t> PreparedAt;
    std::optional<uint32_t> Line;    // that it flies along
};

Seat& SeatOf(const Player& player) { return player.Who.More.Get<Seat>(); }

float SpeedOf(uint32_t whip)
{
    constexpr float perLevel = 0.51f;
    // Gives 12.24 for the winged horse, 11.22 for the black one and 9.18 for the bay one or
    // whatever else is worn as a whip.
    return whip == 0 ? OnFoot : perLevel * (whip == Riding::WingedHorse ? 24 : whip == Riding::BlackHorse ? 22 : 18);
}

void OnPrepare(Player& player, const ObjCmd&)
{
    SeatOf(player).PreparedAt = player.World.Now;
    player.World.ToOthers(player, RideMessages::Mount(player.Crid));
}

void OnState(Player& player, const HPackMessage& request)
{
    const RideState wanted = RideStateRequest::Parse(request);
    // Taken out by whatever state is asked for, so one preparation can't serve two mounts.
    const auto preparedAt = std::exchange(SeatOf(player).PreparedAt, {});
    // Read before Unload sets it to 0, since PutDowns has to tell what was put down.
    const uint32_t load = SeatOf(player).Load;
    if (load != 0 && wanted == RideState::Idle) {
        Riding::Unload(player);
        return Riding::PutDowns().Raise(player, load);
    }
    if (load != 0 && wanted == RideState::Horse)
        return Riding::Lift(player, load);    // nobody rides with that on his back
    // Asking 1400 ms after the preparation, or without one, ends on foot; from 1500 ms on he may
    // ride. SetRiding tells the clients either way, so one that asked too early is set right.
    if (wanted == RideState::Idle || wanted == RideState::Horse)
        Riding::SetRiding(player, wanted == RideState::Horse && preparedAt && player.World.Now - *preparedAt >= QuickestMountMs);
}

// ---- flights

void TellFlight(Player& player, const FlyStateInfo& state)
{
    player.World.ToAll(player, GsMessages::ReceiveCommand(player.Crid, Nucl::NUCL_FLYSTATE, ArchiveExtensions::ToBytes(state)));
}

// Off the horse and at a halt first; Line and Flies are then set together, and Land clears both.
void TakeOff(Player& player, uint32_t line)
{
    Riding::GetDown(player);
    player.StandAt(player.X, player.Z);
    SeatOf(player).Line = line;
    player.Flies = true;
    TellFlight(player, {.State = 1, .ExcelId = Riding::WingedHorse, .Line = line, .Index = -1});
}

/// At that point of the line; at any other number, where it stands.
void Land(Player& player, int32_t index)
{
    // Emptied at once, so a second request to end the same flight takes the branch below.
    const auto line = std::exchange(SeatOf(player).Line, {});
    player.Flies = false;
    if (!line)
        return player.PutAt(player.X, player.Z);    // it was never up there
    SceneStart place{player.Scene, player.X, player.Z};
    // An index of -1, the default of .land, becomes a huge size_t, matches no point and leaves him
    // where he stands.
    if (const auto* map = player.World.Rows.MapOf(player.Scene))
        for (const auto& path : map->FlyPaths())
            if (uint32_t(path.LineId) == *line && size_t(index) < path.Points.size())
                place = {player.Scene, path.Points[size_t(index)].Position.X, path.Points[size_t(index)].Position.Z};
    TellFlight(player, {.State = 0, .Line = *line, .Index = index});
    player.PutAt(place.X, place.Z);
}

void GiveMounts(Player& player, Npc&)
{
    // If he has neither and the place for whips is free, the first one is worn and the second
    // stays in the bag.
    for (const uint32_t whip : {Riding::BayHorse, Riding::BlackHorse})
        if (!Riding::Hand(player, whip, Riding::WhipPlace))
            break;    // he has been told why
    Talks::End(player);
}

void Describe(const Player& player, PlayerSpawn& spawn)
{
    if (const uint32_t whip = SeatOf(player).Whip) {
        spawn.RideState = int8_t(RideState::Horse);
        spawn.RideExcelId = whip;
        spawn.RunSpeed = SpeedOf(whip);
    }
    if (const auto line = SeatOf(player).Line; line && player.Flies) {
        spawn.FlyLine = line;
        spawn.FlyExcelId = Riding::WingedHorse;
    }
}

void OnGmFly(Player& player, const GmWords& words)
{
    const auto line = uint32_t(words.Int(0, SightseeingLine));
    TakeOff(player, line);
    player.Tell(Zelk::Base::Format("uçuş: hat {0} boyunca uçuyor", line));
}

const Area riding("Riding",
                  {.Requests = {{FmiCmd::FMI_CTOS_ER_RIDESTATE, OnState},
                                {FmiCmd::FMI_CTOS_ER_ENDFLY,
                                 [](Player& p, const HPackMessage& m) { Land(p, ArchiveReader(m.Data).I32()); }}},
                   .Commands = {{CmdUnit::CMD_UNIT_MOUNT, OnPrepare}},
                   .GmCommands = {{".fly", OnGmFly}, {".land", [](Player& p, const GmWords& w) { Land(p, w.Int(0, -1)); }}},
                   .Choices = {{Riding::Groom, AskMount, GiveMounts},
                               {Riding::Groom, AskFlight,
                                [](Player& player, Npc&) {
                                    Talks::End(player);
                                    TakeOff(player, SightseeingLine);
                                }}},
                   .Left = [](Player& player) { SeatOf(player) = {}; },
                   .Describe = Describe,
                   .Died = Riding::GetDown});

}

uint32_t Riding::WornAt(Player& player, int32_t place)
{
    const Item* const item = Bag::At(player.Who, WornPanel, place, 0);
    return item ? item->ExcelId : 0;
}

// Having the thing already counts as success, so asking twice doesn't give it twice.
bool Riding::Hand(Player& player, uint32_t excelId, int32_t place)
{
    // Searched anew at each call, because GiveAll and Remove change the list.
    const auto given = [&] { return std::ranges::find(player.Who.Items, excelId, &Item::ExcelId); };
    if (given() != player.Who.Items.end())
        return true;
    if (!Bag::GiveAll(player, excelId, 1)) {
        Bag::SayFull(player);
        return false;
    }
    if (WornAt(player, place) != 0)
        return true;
    // A copy, as Remove takes the original out; it is then put back as a worn item.
    Item worn = *given();
    Bag::Remove(player, worn, 1, Bag::Reason::Other);
    worn.Panel = WornPanel;
    worn.X = uint8_t(place);
    worn.Y = 0;
    worn.Wear = -1;    // never wears out
    Bag::Show(player, player.Who.Items.emplace_back(worn));
    return true;
}

void Riding::Lift(Player& player, uint32_t thing)
{
    GetDown(player);
    SeatOf(player).Load = thing;
    player.World.ToAll(player, RideMessages::Ride(player.Crid, thing, RideState::LiftItem));
}

// Doesn't raise PutDowns; OnState does that, when the player himself asks to put the thing down.
void Riding::Unload(Player& player)
{
    if (std::exchange(SeatOf(player).Load, 0) != 0)
        player.World.ToAll(player, RideMessages::Ride(player.Crid, Nothing, RideState::Idle));
}

Zelk::Base::Event<Player&, uint32_t>& Riding::PutDowns()
{
    // Made at the first call, so subscribers may come at start-up from other files in whatever
    // order.
    static Zelk::Base::Event<Player&, uint32_t> putDowns;
    return putDowns;
}

void Riding::SetRiding(Player& player, bool riding)
{
    // 0, and so on foot, if he is dead or wears no whip, whatever was asked.
    const uint32_t whip = SeatOf(player).Whip = riding && !player.Dead ? WornAt(player, WhipPlace) : 0;
    player.Speed = SpeedOf(whip);
    player.World.ToAll(player, RideMessages::Ride(player.Crid, whip ? whip : Nothing, whip ? RideState::Horse : RideState::Idle));
    player.World.ToAll(player, CombatMessages::UpdateObj(
                                   {RideMessages::SpeedBlock(player.ActorId(), player.Crid, player.SceneId().Raw, player.Speed,
                                                             Walking, whip ? RideMoveMode::Ride : RideMoveMode::Ambulate)}));
}

// Leaves a load and a flight alone. The check spares everyone the messages about a player who is
// on foot anyway.
void Riding::GetDown(Player& player)
{
    if (SeatOf(player).Whip != 0)
        SetRiding(player, false);
}

}
