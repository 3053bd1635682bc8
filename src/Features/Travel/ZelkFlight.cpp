/*
 * Moves flying characters along the flight lines of the map, as network events start and end their
 * flights. The own flight is kept in _self and the others in _others by character id. Both kinds
 * start through Lift, are moved by Fly in each Update, and end in Stop, which gives back the mount
 * and the height offset. The server is told of an end when the own character finishes its line or
 * has no line to fly. Landings that come from the server, a room change or a lost character are
 * not reported back.
 */
#include "Features/Travel/ZelkFlight.h"

#include "Base/Files.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkRide.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "GameData/Maps/GameMapReader.h"

#include <numbers>

namespace Zelk::Game {

using namespace Engine;
using Base::Format;

namespace {

constexpr uint32_t InTheAir = 1;
constexpr float NoHeight = 999;    // and more: the server doesn't know it

// Keeps the direction the avatar already faces; Place takes radians, while DirDeg gives degrees.
void PutDown(ZelkAvatar& avatar, float x, float z) { avatar.Place(x, z, avatar.DirDeg() * std::numbers::pi_v<float> / 180); }

// Landing passes no tilt, so the default one replaces the last tilt of the flight. An avatar
// without a ride visual is left as it is.
void SetFlying(const ZelkAvatar& avatar, bool flying, const Quat& tilt = {})
{
    if (const Ref<ZelkRideVisual> visual = avatar.MyNode().Find<ZelkRideVisual>()) {
        visual->flying = flying;
        visual->flyTilt = tilt;
    }
}

}

void ZelkFlight::Wake()
{
    Instance = this;
    // Looks up Instance on each call and doesn't hold this component, so the inventory gets false
    // when there is none.
    Items::ZelkInventory::SelfFlying = [] { return Instance && Instance->SelfFlying(); };
}

void ZelkFlight::Start()
{
    if (!client)
        client = FindAny<ZelkGameClient>();
    if (client)
        client->NetEventSeen.Subscribe<&ZelkFlight::OnNet>(this);
}

bool ZelkFlight::FlyMountShown() const
{
    // mountShown tells how things stood at take-off. The visual is asked as well, because a model
    // that was still loading then can turn up during the flight.
    const Ref<ZelkRideVisual> visual = _self && _self->a ? _self->a->MyNode().Find<ZelkRideVisual>() : nullptr;
    return _self && (_self->mountShown || (visual && visual->Mounted()));
}

ZelkFlightPath::Ground ZelkFlight::Ground() const
{
    return [this](float x, float z) { return client->HeightAt(x, z); };
}

// Reads a map's file on the first request and keeps its lines. A missing or unreadable file leaves
// an empty entry, so it isn't tried again. Entries of a std::map stay where they are when others
// are added, so a returned pointer outlasts requests for other maps.
const ZelkFlightPath::Raw* ZelkFlight::Line(const std::string& map, uint32_t line)
{
    if (map.empty())
        return nullptr;
    const auto [lines, isNew] = _lines.try_emplace(map);
    const auto file = isNew ? ZelkClientData::Find("map/" + map + ".map") : std::nullopt;
    try {
        if (file) {
            const auto parsed = GameData::Maps::GameMapReader::Read(Base::Files::Read(*file), map);
            for (const auto& path : parsed.FlyPaths()) {
                ZelkFlightPath::Raw& raw = lines->second[uint32_t(path.LineId)] = {};
                for (const auto& point : path.Points)
                    raw.push_back({point.Position.X, point.Position.Y, point.Position.Z, point.HSpeed});
            }
        }
    } catch (const std::exception& error) {
        client->AddLog(Format("uçuş hatları okunamadı ({0}): {1}", map, error.what()), true);
    }
    const auto found = lines->second.find(line);
    return found == lines->second.end() ? nullptr : &found->second;
}

// ---- the server

void ZelkFlight::OnNet(const Net::NetEvent& e)
{
    if (!client)
        return;
    if (const auto* state = e.As<Net::FlyStateEvent>(); state && client->Self)
        state->Crid == client->Self->crid ? OnOwnState(*state) : OnOtherState(*state);
    else if (const auto* player = e.As<Net::PlayerObjectEvent>())
        OnPlayerSeen(*player);
    else if (e.Is<Net::EnterRoomEvent>())
        LandAll("sahne değişti");
}

// An end that arrives when no flight is running still matters: TakeOff may have found no line to
// fly, and the character must then be put on the landing point of LastLine.
void ZelkFlight::OnOwnState(const Net::FlyStateEvent& e)
{
    if (e.State == InTheAir)
        TakeOff(e.Line, e.ExcelId);
    else if (_self)
        LandSelf(e.Index, /*send*/ false, "sunucu indirdi");
    else
        PlaceOnPoint(client->Self, LastLine, e.Index);
}

void ZelkFlight::OnOtherState(const Net::FlyStateEvent& e)
{
    const Ref<ZelkAvatar> avatar = UnitInView::OtherPlayer(*client, e.Crid);
    if (!avatar)
        return;
    // For someone already flying, another take-off message changes nothing and any other state
    // ends the flight. The record leaves the map before Stop uses it.
    if (IsFlying(e.Crid)) {
        if (e.State != InTheAir)
            Stop(_others.extract(e.Crid).mapped(), e.Index, /*send*/ false, "sunucu indirdi");
        return;
    }
    // Comes before Begin, which builds the path from where the avatar stands. Without a line or
    // with a negative index the avatar isn't moved.
    PlaceOnPoint(avatar, e.Line, e.Index);
    if (auto flyer = e.State == InTheAir ? Begin(avatar, e.Line, e.ExcelId) : std::nullopt) {
        _others.emplace(e.Crid, std::move(*flyer));
        OtherTakeOffs++;
    }
}

// Picks up players who are already in the air when they come into view, since their take-off
// message isn't what brings them here.
void ZelkFlight::OnPlayerSeen(const Net::PlayerObjectEvent& e)
{
    const Ref<ZelkAvatar> avatar = UnitInView::OtherPlayer(*client, e.Crid);
    if (!avatar || !e.Init || e.Init->IsFlying != InTheAir || e.Init->FlyLine == NoId || e.Init->FlyExcelId == NoId)
        return;
    // The same avatar seen again flies on undisturbed. If the id now belongs to a new avatar, the
    // old record is dropped and a new one is made.
    if (IsFlying(e.Crid) && _others.at(e.Crid).a == avatar)
        return;
    _others.erase(e.Crid);

    const Net::SoldierInitData& init = *e.Init;
    std::optional<Flyer> flyer;
    // Direction 0 gives nothing to resume from, so the path is built from the avatar's place. Any
    // other direction resumes between the two points that the server names.
    if (init.FlyDir == 0) {
        flyer = Begin(avatar, init.FlyLine, init.FlyExcelId);
        client->AddLog(Format("uçuş (CRID {0}): uçarken göründü, yön 0 → hat {1} oyuncunun yerinden kuruldu{2}", e.Crid,
                              init.FlyLine, flyer ? "" : " — hat yok, çizilmedi"));
    } else {
        const auto* raw = Line(client->MapName, init.FlyLine);
        auto path =
            raw ? ZelkFlightPath::Resume(*raw, Ground(), init.FlyDir, init.CurPoint, init.NextPoint, init.Dir) : std::nullopt;
        client->AddLog(Format("uçuş (CRID {0}): uçarken göründü, hat {1} nokta {2} → {3}{4}", e.Crid, init.FlyLine,
                              int(init.CurPoint), int(init.NextPoint), path ? "" : " → hat/nokta uymadı, çizilmedi"));
        // A height of 12.5 is used as it is, while 999 or -999 is replaced by the ground height at
        // that place.
        const float height = std::abs(init.PosY) < NoHeight ? init.PosY : client->HeightAt(init.PosX, init.PosZ);
        if (path)
            flyer = Lift(avatar, std::move(*path), {init.PosX, height, init.PosZ}, init.FlyExcelId);
    }
    if (flyer) {
        _others.emplace(e.Crid, std::move(*flyer));
        OtherTakeOffs++;
    }
}

// ---- taking off

void ZelkFlight::TakeOff(uint32_t line, uint32_t item)
{
    if (_self)
        return;
    // Stored even if Begin fails below, because OnOwnState needs it to find the landing point
    // afterwards.
    LastLine = line;
    TakeOffs++;
    if (const auto& systems = Systems::ZelkSystems::Instance; systems && systems->AutoPath())
        systems->AutoPath()->Cancel("uçuş");
    _self = Begin(client->Self, line, item);
    // The server takes the character to be flying, so it is told at once that the flight is over,
    // with -1 for no landing point.
    if (!_self)
        SendEnd(-1);
}

// Builds the path from the avatar's place and lifts it to the path's current point. Pos2 is flat:
// its Y is the world's Z, hence the swapped places in the start vector. Gives nothing when the map
// lacks the line or no path can be built.
std::optional<ZelkFlight::Flyer> ZelkFlight::Begin(const Ref<ZelkAvatar>& avatar, uint32_t line, uint32_t item)
{
    avatar->Stop();
    const Vec2 here = avatar->Pos2();
    const auto* raw = Line(client->MapName, line);
    auto path = raw ? ZelkFlightPath::Build(*raw, {here.X, client->HeightAt(here.X, here.Y), here.Y}, Ground()) : std::nullopt;
    const std::string who = avatar == client->Self ? "uçuş" : Format("uçuş (CRID {0})", avatar->crid);
    client->AddLog(Format("{0}: hat {1} ({2}) {3} nokta{4}", who, line, client->MapName, raw ? raw->size() : 0,
                          path ? Format(", yön {0}", path->Dir) : " → harita hattı yok, hemen iniş"));
    if (!path)
        return std::nullopt;

    // Copied out first, as the next line moves the path away.
    const Vec3 start = path->Points[size_t(path->Cur)];
    Flyer flyer = Lift(avatar, std::move(*path), start, item);
    client->AddLog(Format("{0} bineği {1}: {2}", who, item,
                          flyer.mountShown   ? "çizildi"
                          : flyer.mountAsked ? "modeli yükleniyor (gelince çizilir)"
                                             : "çizilmedi (binek günlüğüne bakın)"));
    return flyer;
}

ZelkFlight::Flyer ZelkFlight::Lift(const Ref<ZelkAvatar>& avatar, ZelkFlightPath path, Vec3 pos, uint32_t item)
{
    // The present height offset is saved here before Fly overwrites it, so that Stop can restore
    // it.
    Flyer flyer{avatar, avatar->crid, avatar == client->Self, std::move(path), pos, avatar->flightYOffset, item};
    // A resumed flight doesn't pass through Begin, so walking has to be stopped here too.
    avatar->Stop();
    if (const auto& ride = ZelkRide::Instance) {
        flyer.mountShown = ride->ShowFlyMount(avatar, true, item);
        flyer.mountAsked = flyer.mountShown || ride->MountPending(avatar);
    }
    SetFlying(*avatar, true);
    return flyer;
}

// ---- in the air

void ZelkFlight::Update()
{
    if (!client)
        return;
    if (_self && (!_self->a || _self->a != client->Self)) {    // the player has left the game, or lost the connection
        LandSelf(-1, /*send*/ false, "oyundan çıkıldı");
    } else if (_self) {
        Fly(*_self);
        // The one place where a landing is reported with a point of the line; LandSelf empties
        // _self before Stop runs.
        if (_self->path.Finished)
            LandSelf(_self->path.EndIndex(), /*send*/ true, "hattın sonu");
    }

    for (auto other = _others.begin(); other != _others.end();) {
        Flyer& flyer = other->second;
        const bool isSeen = flyer.a && client->Others.Has(flyer.crid);
        if (isSeen)
            Fly(flyer);
        // The iterator steps on before extract takes its node out, since extraction makes
        // iterators to that node unusable in the map.
        if (isSeen && !flyer.path.Finished)
            ++other;
        else
            Stop(_others.extract(other++).mapped(), -1, /*send*/ false, "hattın sonu");
    }
}

// The avatar's place is flat, so height goes in as an offset from the ground: a path at 30 over
// ground at 12 gives 18. It is worked out anew in each step because the ground below changes.
void ZelkFlight::Fly(Flyer& flyer)
{
    flyer.path.Step(flyer.pos, flyer.a->runSpeed, Time::Delta());
    flyer.a->flightYOffset = flyer.pos.Y - client->HeightAt(flyer.pos.X, flyer.pos.Z);
    flyer.a->Place(flyer.pos.X, flyer.pos.Z, flyer.path.Heading);
    SetFlying(*flyer.a, true, flyer.path.Tilt());
}

// ---- landing

void ZelkFlight::LandSelf(int32_t index, bool send, std::string_view why) { Stop(*std::exchange(_self, {}), index, send, why); }

void ZelkFlight::LandAll(std::string_view why)
{
    if (_self)
        LandSelf(-1, /*send*/ false, why);
    // The map is emptied first and the loop runs over the old contents, so IsFlying is already
    // false for all of them while Stop works.
    for (const auto& [crid, flyer] : std::exchange(_others, {}))
        Stop(flyer, -1, /*send*/ false, why);
}

void ZelkFlight::Stop(const Flyer& flyer, int32_t index, bool send, std::string_view why)
{
    if (!flyer.a)
        return;
    SetFlying(*flyer.a, false);
    // A mount that is still loading is called off too, or it could appear under a character who
    // has already landed.
    if (ZelkRide::Instance && LandTakesMountOff(flyer.mountShown, flyer.mountAsked))
        ZelkRide::Instance->ShowFlyMount(flyer.a, false, flyer.item);
    flyer.a->flightYOffset = flyer.yOffset0;
    PutDown(*flyer.a, flyer.a->Pos2().X, flyer.a->Pos2().Y);
    client->AddLog(
        Format("uçuş bitti{0} ({1}), iniş noktası {2}", flyer.self ? "" : Format(" (CRID {0})", flyer.crid), why, index));
    // After a report the character stays where its path ended. Otherwise it moves to the given
    // point, if the path has it; -1 becomes a huge number as size_t and so fails the test.
    if (send)
        SendEnd(index);
    else if (size_t(index) < flyer.path.Points.size())
        PutDown(*flyer.a, flyer.path.Points[size_t(index)].X, flyer.path.Points[size_t(index)].Z);
}

void ZelkFlight::SendEnd(int32_t index)
{
    EndFlySent++;
    LastEndIndex = index;
    client->SendNet(Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_ER_ENDFLY,
                                .Data = ZelkFlightPath::EndFlyPayload(index),
                                .Note = Format("uçuş sonu (ENDFLY), iniş noktası {0}", index)});
}

void ZelkFlight::PlaceOnPoint(const Ref<ZelkAvatar>& avatar, uint32_t line, int32_t index)
{
    const auto* raw = avatar && line != NoId && index >= 0 ? Line(client->MapName, line) : nullptr;
    if (!raw)
        return;
    // The index counts the usable points and not the raw ones, so it is tested against the
    // filtered list.
    if (const auto points = ZelkFlightPath::Usable(*raw); size_t(index) < points.size())
        PutDown(*avatar, points[size_t(index)].X, points[size_t(index)].Z);
}

}
