/*
 * Plays a first visit to the world through scripted taps and checks each stage against the
 * client's own counters and positions. It compares the spawn with what the server announced, walks
 * to three places, taps on one where walking is impossible, then leaves, connects again and
 * expects the character where it stood last. The places are searched for on the spot: a candidate
 * cell is projected onto the screen, and Seen accepts it only if a tap there would reach the
 * ground. Positions are flat Vec2 values whose Y holds the world's z. Failures are mostly noted
 * and the run goes on, so one report can hold several.
 */
#include "SelfTests/Gameplay/ZelkK1AutoTest.h"

#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Base::Vec2;
using Engine::RealSeconds;
using Engine::Routine;
using Engine::Vec3;

namespace {

// In metres: SamePlace is the tolerance for standing on the spawn point, Arrived the one for the
// end of a walk and for the place after coming back.
constexpr float SamePlace = 0.05f;
constexpr float Arrived = 0.6f;

const Scenario::Entry<ZelkK1AutoTest> k1AutoTest({.Switch = "-zelkK1Test",
                                                  .Tag = "[ZELK-K1]",
                                                  .Report = "nuvar_k1_sonuc.json",
                                                  .LogInNamesSlot = true,
                                                  .TimeoutNamesPhase = true,
                                                  .HasWarnings = false});

/// The centre of the cell so far off in that direction, from +z towards +x.
Vec2 CellAt(Vec2 from, float degrees, float distance)
{
    // Rounding down and adding a half gives the centre, also below zero: from (10.2, 20.7) at 90
    // degrees and distance 3 the point (13.2, 20.7) becomes (13.5, 20.5), and -0.3 becomes -0.5.
    const Vec2 point = from + Scenario::Heading(degrees) * distance;
    return {std::floor(point.X) + 0.5f, std::floor(point.Y) + 0.5f};
}

}

Routine ZelkK1AutoTest::Steps()
{
    // Taken before the first walk, since ComeBack needs it to tell the spawn point from the last
    // position.
    const Vec2 spawn = Here();
    CheckSpawn(spawn);
    co_await RealSeconds(2);
    co_await Shot("nuvar_k1_dogum.png");

    co_await WalkAround();
    AddJson("walks", _walks);
    // Asked after all walks and before the blocked tap, so a correction sent by the server during
    // any walk fails the run once, with the total.
    if (client->ServerSetPosCount > 0)
        Fail(Format("sunucu {0} kez SETPOS (ret/düzeltme) gönderdi", client->ServerSetPosCount));
    co_await TapBlocked();
    co_await RealSeconds(2.5);

    co_await ComeBack(spawn);
    AddCounters();
    Disconnect();
}

void ZelkK1AutoTest::CheckSpawn(Vec2 spawn)
{
    // Needs a character in the world: the room, SelfInit and Self are read here without asking
    // whether they are set.
    const Protocol::Game::EnterRoomInfo room = client->LastEnterRoom.value();
    const Net::SoldierInitData& self = *client->SelfInit;
    Step(Format("oyunda: '{0}' CRID {1} sahne {2} → {3} ({4}); "
                "ENTERROOM ({5:F2}, {6:F2}), CREATE_OBJ ({7:F2}, {8:F2}), avatar ({9:F2}, {10:F2})",
                client->Self->displayName, client->Self->crid, client->SceneId, client->MapName, client->MapSource, room.PlayerX,
                room.PlayerZ, self.PosX, self.PosZ, spawn.X, spawn.Y));
    // Only the position of ENTERROOM is compared; that of CREATE_OBJ is reported but not judged.
    if ((spawn - Vec2{room.PlayerX, room.PlayerZ}).Length() > SamePlace)
        Fail("doğum konumu ENTERROOM ile uyuşmuyor");
    // Without a walk grid the step reports -1 as the cell.
    const int32_t cell = client->Walk ? client->Walk->CellAt({spawn.X, 0, spawn.Y}) : -1;
    Step(Format("doğum hücresi walk baytı {0}; arazi y {1:F2}", cell, client->HeightAt(spawn.X, spawn.Y)));
    AddJson("enter1", Json::MakeObject()
                          .Set("scene", client->SceneId)
                          .Set("map", client->MapName)
                          .Set("mapSource", client->MapSource)
                          .Set("crid", client->Self->crid)
                          .Set("name", client->Self->displayName)
                          .Set("enterRoom", Point({room.PlayerX, room.PlayerZ}))
                          .Set("createObj", Point({self.PosX, self.PosZ}))
                          .Set("utc", UtcTime()));
}

// ---- walks

Routine ZelkK1AutoTest::WalkAround()
{
    constexpr float angles[] = {35, 160, 280};
    // The character is asked for before each walk, as it may be lost in the one before; the
    // remaining walks are then left out.
    for (int i = 0; i < 3 && client->Self; i++)
        co_await Walk(i + 1, angles[i]);
}

Routine ZelkK1AutoTest::Walk(int number, float angleDeg)
{
    constexpr double longest = 30;
    constexpr float halfWay = 0.45f;
    const std::optional<Place> target = PickTarget(angleDeg);
    if (!target) {
        Fail(Format("hedef {0}: uygun yürünebilir nokta bulunamadı", number));
        co_return;
    }
    // Taken before the tap, because the number of points sent is the difference: 12 before and 15
    // after mean 3.
    const size_t before = client->SentMoves.size();
    const Vec2 from = Here(), expect{target->Ground.X, target->Ground.Z};
    input->Tap(target->Screen);
    // The tap gets two frames to turn into moves; if the count is the same after them, it is held
    // to have sent nothing.
    co_await Engine::NextFrame();
    co_await Engine::NextFrame();
    if (client->SentMoves.size() == before) {
        Fail(Format("hedef {0}: dokunuş hareket göndermedi ({1})", number, client->Log.empty() ? "" : client->Log.back()));
        co_return;
    }
    Step(Format(
        "hedef {0}: dokunuş ({1:F0}, {2:F0}) px → zemin ({3:F1}, {4:F1}); gönderilen {5} ara nokta; ({6:F1}, {7:F1}) → yol",
        number, target->Screen.X, target->Screen.Y, expect.X, expect.Y, client->SentMoves.size() - before, from.X, from.Y));

    const Base::Clock::Stopwatch watch;
    // One picture under way is enough, so only the first walk takes it, once the straight distance
    // from the start passes 45 percent: after 4.5 m on a walk of 10 m.
    bool midShot = number == 1;
    // The character is asked for at each turn, since it can vanish while a frame or the picture is
    // awaited. Running out of the 30 seconds isn't a failure in itself; the distance measured
    // below decides.
    while (client->Self && client->Self->Moving() && watch.Elapsed() < longest) {
        if (midShot && (Here() - from).Length() > halfWay * (expect - from).Length()) {
            midShot = false;
            co_await Shot("nuvar_k1_yurume.png");
        }
        co_await Engine::NextFrame();
    }
    if (!client->Self) {
        Fail("yürürken karakter kayboldu");
        co_return;
    }
    const Vec2 arrival = Here();
    // Measured to the ground under the tap, not to the centre of the cell that PickTarget started
    // from, as the two may lie up to half a metre apart.
    const float missed = (arrival - expect).Length();
    Step(Format("hedef {0}: varış ({1:F2}, {2:F2}), hedeften sapma {3:F2} m, süre {4:F1} sn, SETPOS {5}", number, arrival.X,
                arrival.Y, missed, watch.Elapsed(), client->ServerSetPosCount));
    if (missed > Arrived)
        Fail(Format("hedef {0}: varış noktası hedeften {1:F2} m uzak", number, missed));
    // A walk that ended too far off is recorded too, but one that returned early isn't, so the
    // count of this array is that of the walks carried through.
    _walks.Add(Json::MakeObject()
                   .Set("tap", Point(target->Screen))
                   .Set("ground", Point(expect))
                   .Set("arrive", Point(arrival))
                   .Set("utc", UtcTime()));
    co_await RealSeconds(0.8);
    if (number == 3)
        co_await Shot("nuvar_k1_varis.png");
}

Routine ZelkK1AutoTest::TapBlocked()
{
    // The search starts from where the character stands, so it is made only while there is one. A
    // place found also means that the walk grid exists, on which the step below relies.
    const std::optional<Place> blocked = client->Self ? PickBlocked() : std::nullopt;
    if (!blocked) {
        Step("yürünemez nokta ekranda bulunamadı (atlandı)");
        co_return;
    }
    const size_t sent = client->SentMoves.size();
    const int32_t rejected = client->RejectedLocally;
    input->Tap(blocked->Screen);
    co_await Engine::NextFrame();
    co_await Engine::NextFrame();
    // Both halves are needed: exactly one more local refusal, and nothing sent. With 0 refusals
    // and 12 moves before, only 1 and 12 will do.
    const bool isRefused = client->RejectedLocally == rejected + 1 && client->SentMoves.size() == sent;
    Step(Format("yürünemez dokunuş ({0:F1}, {1:F1}) walk={2}: {3}", blocked->Ground.X, blocked->Ground.Z,
                client->Walk->CellAt(blocked->Ground), isRefused ? "yerelde reddedildi, gönderilmedi" : "BEKLENMEDİK"));
    if (!isRefused)
        Fail("yürünemez hedef yerelde reddedilmedi");
    co_await Shot("nuvar_k1_yurunemez.png");
}

// ---- out, and in again

Routine ZelkK1AutoTest::ComeBack(Vec2 spawn)
{
    // Remembered before leaving, as the character can't be asked afterwards; if it is already
    // lost, the spawn point takes its place.
    const Vec2 last = client->Self ? Here() : spawn;
    Step(Format("son konum ({0:F2}, {1:F2}); ping {2} ms; menüye dönülüyor", last.X, last.Y, client->PingMs));
    co_await LeaveToMenu();
    Disconnect();
    co_await RealSeconds(1.5);

    Step("yeniden bağlan");
    client->Connect();
    co_await WaitFor([this] { return InWorld(); }, 120, "yeniden giriş");
    // With no character there is no position to compare, so the entry "reenter" is left out of the
    // report.
    if (!client->Self)
        co_return;
    const Vec2 back = Here();
    const float distance = (back - last).Length();
    Step(Format("yeniden giriş: ({0:F2}, {1:F2}), son konuma uzaklık {2:F2} m", back.X, back.Y, distance));
    if (distance > Arrived) {
        // With this switch, standing within 0.05 m of the spawn point is only noted as a step.
        // Anywhere else too far from the last position fails even then: 8 m from it and 3 m from
        // the spawn point is a failure.
        if (Engine::Application::HasArgument("-zelkForcedSpawn") && (back - spawn).Length() < SamePlace)
            Step("⚠ yeniden giriş doğum noktasında: sunucu ForceSceneId ile kayıtlı konumu yok sayıyor (konum kaydı sunucu "
                 "günlüğünden doğrulanmalı)");
        else
            Fail(Format("yeniden girişte son konumda değil ({0:F2} m)", distance));
    }
    AddJson(
        "reenter",
        Json::MakeObject().Set("last", Point(last)).Set("spawn2", Point(back)).Set("dist", F(distance)).Set("utc", UtcTime()));
    co_await RealSeconds(1.5);
    co_await Shot("nuvar_k1_yeniden.png");
    client->LeaveGame();
    co_await WaitFor([this] { return AtMenu(); }, 15, "ikinci çıkış");
}

void ZelkK1AutoTest::AddCounters()
{
    AddJson("moves", Json::MakeObject()
                         .Set("sent", int32_t(client->SentMoves.size()))
                         .Set("targetsWalked", int32_t(_walks.Count()))
                         .Set("rejectedLocally", client->RejectedLocally)
                         .Set("serverSetPos", client->ServerSetPosCount)
                         .Set("pingMs", client->PingMs)
                         .Set("others", int32_t(client->Others.Count()))
                         .Set("npcs", int32_t(client->Npcs.Count())));
}

// ---- places to tap on

std::optional<ZelkK1AutoTest::Place> ZelkK1AutoTest::PickTarget(float angleDeg) const
{
    constexpr float margin = 80, topMargin = 160, offTarget = 0.5f;
    constexpr int32_t mostCells = 250'000;
    const Vec2 here = Here();
    // Tries one direction from 11 m down to 6 m in steps of one, so the longest walk that fits is
    // preferred.
    const auto tryTo = [&](float degrees) -> std::optional<Place> {
        for (float distance = 11; distance >= 6; distance--) {
            const Vec2 cell = CellAt(here, degrees, distance);
            // With radius 1 the cell and its eight neighbours must be free, which keeps the target
            // off the edge of an obstacle.
            if (!Around(cell.X, cell.Y, 1))
                continue;
            const std::optional<Place> place = Seen(cell.X, cell.Y, margin, topMargin);
            if (!place)
                continue;
            const Vec2 ground{place->Ground.X, place->Ground.Z};
            // A tap lands where the view meets the ground, which on uneven land may be beside the
            // cell, so that point is tested again itself. The path search comes last, after the
            // cheaper tests; without a path finder this test is passed.
            if ((ground - cell).Length() <= offTarget && client->IsWalkable(ground.X, ground.Y)
                && (!client->Paths || client->Paths->Find(here, ground, mostCells)))
                return place;
        }
        return std::nullopt;
    };
    // Fans out from the wanted direction by 15 degrees to either side: for 35 that is 35, then 20
    // and 50, then 5 and 65, until the opposite direction is reached.
    for (float offset = 0; offset <= 180; offset += 15)
        for (const float degrees : {angleDeg - offset, angleDeg + offset})
            if (const auto place = tryTo(degrees))
                return place;
    return std::nullopt;
}

std::optional<ZelkK1AutoTest::Place> ZelkK1AutoTest::PickBlocked() const
{
    constexpr float margin = 40;
    if (!client->Walk)
        return std::nullopt;
    // Goes outwards in rings of 36 directions, so the nearest blocked place that can be tapped is
    // found first.
    for (float distance = 3; distance <= 25; distance++)
        for (float degrees = 0; degrees < 360; degrees += 10) {
            const Vec2 cell = CellAt(Here(), degrees, distance);
            if (client->IsWalkable(cell.X, cell.Y))
                continue;
            const std::optional<Place> place = Seen(cell.X, cell.Y, margin, margin);
            // The cell is blocked, but the tap may land beside it on free ground, which would
            // start a walk; so the point hit must be blocked as well.
            if (place && !client->IsWalkable(place->Ground.X, place->Ground.Z))
                return place;
        }
    return std::nullopt;
}

bool ZelkK1AutoTest::Around(float x, float z, int r) const
{
    // Covers a square of 2r+1 cells a side, with i along z and j along x; radius 0 tests the point
    // alone.
    for (int i = -r; i <= r; i++)
        for (int j = -r; j <= r; j++)
            if (!client->IsWalkable(x + float(j), z + float(i)))
                return false;
    return true;
}

std::optional<ZelkK1AutoTest::Place> ZelkK1AutoTest::Seen(float x, float z, float margin, float topMargin) const
{
    const Engine::Rect picture = client->cam->PixelRect();
    const Vec3 point = client->cam->WorldToScreen({x, client->HeightAt(x, z), z});
    // Z at or below zero lies behind the camera. Y grows upwards, so topMargin is taken off the
    // height: a picture of 1920 by 1080 with margins 80 and 160 leaves X from 80 to 1840 and Y
    // from 80 to 920.
    if (point.Z <= 0 || point.X < margin || point.X > picture.Width - margin || point.Y < margin
        || point.Y > picture.Height - topMargin)
        return std::nullopt;
    const Vec2 screen{point.X, point.Y};
    const std::optional<Vec3> ground = client->TryPickGround(screen);
    if (!ground || client->PickNpc(screen))    // a tap must reach the ground, and nothing before it
        return std::nullopt;
    // Without a UI nothing can cover the ground and the test is passed; a stall is looked for at
    // the ground point, not at the pixel.
    if (const auto& ui = client->ui;
        ui && (ui->IsOverUi(screen) || (ui->StallClick && ui->StallClick->PickAt(ground->X, ground->Z))))
        return std::nullopt;
    return Place{screen, *ground};
}

}
