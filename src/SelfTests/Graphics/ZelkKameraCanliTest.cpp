/*
 * Watches the follow camera in the running game: while an automatic walk leads it, while a house
 * stands in its way, with an object on its line of sight, and when a walk is cancelled. Record
 * carries every stage: it lets frames pass, asks a tracker whether to stop, and adds a row of
 * camera values per frame, which Conclude writes out. Steps first settles whether the old or the
 * new camera is under test, as that decides file names and expectations. The house stages run in a
 * fixed order, since each starts from the view the one before has left.
 */
#include "SelfTests/Graphics/ZelkKameraCanliTest.h"

#include "Base/EnumName.h"
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/ZelkGameUi.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkFollowCamera;
using World::AutoPathState;
namespace Time = Engine::Time;

namespace {

const Scenario::Entry<ZelkKameraCanliTest> kameraCanliTest({.Switch = "-zelkKameraCanliTest",
                                                            .Tag = "[KAMERA-CANLI]",
                                                            .Report = "kamera.txt",
                                                            .Form = ReportForm::Lines,
                                                            .Folder = "j45_kamera",
                                                            .Width = 1280,
                                                            .Height = 720,
                                                            .MostSeconds = 600});

// Brings any angle into 0 up to but not including 360. The inner remainder keeps the sign, so -30
// needs the added 360 to become 330; the outer one turns the 360 that comes from 0 back into 0.
float Turned(float degrees) { return std::fmod(std::fmod(degrees, 360.0f) + 360, 360.0f); }

/// From one yaw to another, the short way.
float TurnBetween(float from, float to)
{
    // From 350 to 10 gives 20, from 10 to 350 gives -20. Exactly half a turn stays +180.
    const float turn = Turned(to - from);
    return turn > 180 ? turn - 360 : turn;
}

}

ZelkFollowCamera& ZelkKameraCanliTest::Cam() const { return *client->camRig; }
// Both the systems and the path must exist, so it is called only after the entry into the world.
World::ZelkAutoPath& ZelkKameraCanliTest::Ap() { return *Systems::ZelkSystems::Instance->AutoPath(); }

Routine ZelkKameraCanliTest::Steps()
{
    const Vec2 start = Place::ParseXZ(Engine::Application::Argument("-zelkKameraStart", "529,690"));
    _legacy = ZelkFollowCamera::Legacy();
    _tag = _legacy ? "eski" : "yeni";
    Spec.Report = _report = Format("kamera_{0}.txt", _tag);    // both looks may share a folder
    Step(Format("kamera: {0}, 自动追尾 = {1}", _legacy ? "-zelkKameraEski (eski)" : "R3 (yeni)",
                ZelkFollowCamera::AutoFollowOption()));
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& line) { Step(line); });
    co_await Goto(1, 3);
    Check(client->SceneId == 1 && !client->MapName.empty(),
          Format("Jiangdu: sahne {0} harita {1}", client->SceneId, client->MapName));
    // The spots and yaws below belong to this scene and mean nothing in another one.
    if (!fails.empty())
        co_return;
    // Set before the first recording, because each row gives its time from here.
    _t0 = Time::Now();
    _tsv = {"t\tadim\tx\tz\toyuncu_yon\tkamera_yaw\tpitch\tuzaklik\tsakli\ttakip\tsinirli\tkilit\tgeri\tsaydam\tyol"};
    co_await Walk(start);
    co_await FindHouse();
    // Without a house the three stages have no yaw to turn to. FindHouse has noted the failure by
    // then, and the rest of the round still runs.
    if (_house.Blocked >= 0) {
        co_await MeetHouse();
        co_await LeaveHouse();
        co_await LeaveHouseSoon();
    }
    co_await SeeThroughStep();
    co_await CancelWalk();
    co_await KamStep();
    co_await LeaveToMenu();
    Disconnect();
}

void ZelkKameraCanliTest::Conclude()
{
    // No rows means that the run ended before Steps wrote the heading line; no file is made then.
    if (!_tsv.empty())
        Base::Files::Write(ShotPath("kamera_" + _tag + ".tsv"), Base::Join(_tsv, "\n") + "\n");
}

// ---- the way

Routine ZelkKameraCanliTest::Walk(Vec2 start)
{
    constexpr uint32_t apothecaryName = 64375, apothecary = 649742;
    constexpr float across = 100, longest = 120, nearEnough = 8;
    co_await TpTo(start);
    const float way = Turned(Degrees(Apothecary - Here()));
    Cam().distance = Far;
    // Starts the camera 100° off the way, so that following has something to turn. For a way of
    // 80° it begins at 180°.
    Cam().yaw = Turned(way + across);
    Step(
        Format("başlangıç ({0:0.0}, {1:0.0}); kamera yaw {2:0} (yürüyüş yönü {3:0} + 100°)", Here().X, Here().Y, Cam().yaw, way));
    co_await Record("0_hazir", 1.5f);

    std::string why;
    const bool goes = Taken(Ap().GoTo({.Scene = 1,
                                       .X = Apothecary.X,
                                       .Z = Apothecary.Y,
                                       .NpcNameTextId = apothecaryName,
                                       .NpcExcelId = apothecary,
                                       .Label = "Eczacı Yao"}),
                            why);
    Check(goes, "otomatik yol → Eczacı Yao (676, 771) [" + why + "]");
    // Clears the measures of the walk, with the present yaw as the base of the next turn.
    _walk = {.LastYaw = Cam().yaw};
    const double begun = Time::Now();
    // Ends when TrackWalk sees the path finished, after two minutes at the latest. A path that was
    // refused also comes here and is ended by the rule for Idle.
    co_await Record("1_yol", longest, [this, begun] { return TrackWalk(begun); });
    Step(Format("yol sonu: durum {0} ({1:0.0}, {2:0.0}), {3:0.0} sn; en büyük takip dönüşü {4:0.0}°/sn; ",
                Base::EnumName(Ap().State), Here().X, Here().Y, Time::Now() - begun, LargestTurn())
         + Format("saydam en çok {0}; sınırlı kare {1}; en kısa uzaklık {2:0.0}", _walk.MostSeeThrough, _walk.Limited,
                  _walk.Shortest));
    const float left = (Here() - Apothecary).Length();
    Check(left < nearEnough, Format("Eczacı Yao'ya varıldı (uzaklık {0:0.0} m)", left));
    CheckWalk();
    co_await Record("2_varis", 2.5f);
    Check(!Cam().FollowMode, Format("varınca kamera serbest (takip {0})", Cam().FollowMode));
    if (const auto dialog = client->ui->Dialog; dialog && dialog->IsOpen()) {
        dialog->CloseNow();
        Step("Eczacı Yao penceresi kapatıldı");
        co_await Seconds(0.5);
    }
}

bool ZelkKameraCanliTest::TrackWalk(double start)
{
    constexpr float afterNudge = 1.6f, begins = 3;
    const double now = Time::Now();
    const float yaw = Cam().yaw;
    const bool isNudged = _walk.NudgedAt >= 0 && now - _walk.NudgedAt < afterNudge;
    // Adds up the short turns, so that the stored yaw runs on past 360: after 358, a camera at 3
    // is stored as 363. Without this a window across north would look like a turn of nearly a full
    // circle.
    const float unwrapped =
        _walk.Samples.empty() ? yaw : _walk.Samples.back().Yaw + TurnBetween(std::exchange(_walk.LastYaw, yaw), yaw);
    // Needed for the first sample, where the exchange above does not run.
    _walk.LastYaw = yaw;
    _walk.HasFollowed |= Cam().FollowMode;
    if (Cam().FollowMode)
        _walk.FollowPitch = Cam().pitch;    // afterwards the player's own comes back
    // Frames in the 1.6 s after the nudge count as not following, because the turn made by the
    // player must not enter the largest turn of the following camera.
    _walk.Samples.push_back({now, unwrapped, Cam().FollowMode && !isNudged});
    _walk.MostSeeThrough = std::max(_walk.MostSeeThrough, Cam().SeeThroughNow().size());
    _walk.Limited += Cam().Limited();
    _walk.Shortest = std::min(_walk.Shortest, Cam().distance);
    TrackNudge(now, start);
    const AutoPathState state = Ap().State;
    // Idle ends the walk only after 3 s, since the path may not have begun in the first frames.
    return state == AutoPathState::Talking || state == AutoPathState::Arrived || state == AutoPathState::Failed
           || (state == AutoPathState::Idle && now - start > begins);
}

/// The player turns the camera once; then it must leave that alone for a while.
void ZelkKameraCanliTest::TrackNudge(double now, double start)
{
    constexpr float nudgeAfter = 12, nudge = 0.6f, held = 0.5f;
    if (_walk.NudgedAt < 0) {
        // Waits until the camera has been following and 12 s have gone by, then turns it once.
        // NudgedAt also keeps this from happening a second time.
        if (Cam().FollowMode && now - start > nudgeAfter) {
            _walk.NudgedAt = now;
            Cam().YawEx(nudge);
        }
        return;
    }
    const float since = float(now - _walk.NudgedAt);
    // The yaw is judged from 0.35 s to 0.95 s after the nudge, so the turn of the nudge itself can
    // settle first and the allowed pause has not yet run out.
    if (since <= 0.35f || since >= 0.95f)
        return;
    // Zero means that no yaw has been taken yet; the first one in the span becomes the measure. A
    // later one more than half a degree away shows that the camera turned back too early.
    if (_walk.NudgeYaw == 0)
        _walk.NudgeYaw = Cam().yaw;
    else if (std::abs(TurnBetween(_walk.NudgeYaw, Cam().yaw)) > held)
        _walk.HeldNudge = false;
}

float ZelkKameraCanliTest::LargestTurn() const
{
    constexpr float window = 2;
    const auto& samples = _walk.Samples;
    float largest = 0;
    // Slides a window of 2 s over the samples. For each start i, j is the first sample at least 2
    // s later; it only moves forward, so the whole is one pass. The turn is divided by the true
    // time between the two: 10° at 1.0 s and 21° at 3.0 s give 5.5° per second.
    for (size_t i = 0, j = 0, broken = 0; i < samples.size(); i++) {
        for (; j < samples.size() && samples[j].Time < samples[i].Time + window; j++)
            if (!samples[j].Follows)
                broken = j + 1;    // windows with this one begin behind it
        // No sample lies 2 s behind this start, so none does for the later ones either. A walk
        // without one whole window gives 0.
        if (j == samples.size())
            break;
        // The loop above stops before j, so the last sample has to be asked for itself.
        if (i >= broken && samples[j].Follows)
            largest = std::max(largest, std::abs(samples[j].Yaw - samples[i].Yaw) / float(samples[j].Time - samples[i].Time));
    }
    return largest;
}

void ZelkKameraCanliTest::CheckWalk()
{
    // The limit leaves about a tenth above the 5.7° per second of the message, for the unevenness
    // of single frames.
    constexpr float fastest = 6.302536f, followPitch = 14.324f, slack = 0.6f;
    // The old camera has no follow mode, so the other expectations do not apply to it.
    if (_legacy)
        return Check(!_walk.HasFollowed, "eski kamera: takip kipi hiç açılmadı");
    Check(_walk.HasFollowed, "otomatik yolda takip kipi açıldı (SetEyeTypeFollow)");
    const float turn = LargestTurn();
    Check(turn <= fastest, Format("takip dönüşü ≤ 5.7°/sn, 2 sn pencerede (en çok {0:0.00}°/sn)", turn));
    Check(std::abs(_walk.FollowPitch - followPitch) <= slack,
          Format("takipte pitch 14.3°'ye indi ({0:0.0}°)", _walk.FollowPitch));
    const bool isNudged = _walk.NudgedAt >= 0;
    // Both are asked, since a walk that ended before the nudge has shown nothing about the pause.
    Check(isNudged && _walk.HeldNudge,
          std::string("YawEx sonrası takip 1 sn bekledi (kaydırma ") + (isNudged ? "yapıldı" : "yapılmadı") + ")");
}

// ---- a house in the way

/// A place from where one look back meets a house, and another one nothing.
Routine ZelkKameraCanliTest::FindHouse()
{
    constexpr float pitch = 35, closest = 3, close = 12, step = 15;
    constexpr Vec2 spots[] = {{674, 758}, {680, 752}, {678, 748}, {630, 712}, {600, 712}, {520, 750}, {440, 745}};
    for (const Vec2 spot : spots) {
        co_await TpTo(spot);
        // Cleared at each spot, so that both yaws belong to the same one. The player stays on the
        // spot that is found, and the next three stages rely on it.
        _house = {};
        for (float yaw = 0; yaw < 360; yaw += step) {
            const float obstacle = Cam().ObstacleDistance(yaw, pitch, Far);
            // Nearer than 3 m is too close and beyond 12 m too far for a clear pull from the full
            // distance. Such a direction is neither blocked nor open.
            if (obstacle > closest && obstacle < close && _house.Blocked < 0)
                _house.Blocked = yaw;
            else if (obstacle <= 0 && _house.Open < 0)
                _house.Open = yaw;
        }
        if (_house.Blocked >= 0 && _house.Open >= 0)
            co_return Step(Format("bina: ({0:0}, {1:0}) yaw {2:0}, açık yön {3:0}", spot.X, spot.Y, _house.Blocked, _house.Open));
    }
    // Forgets a half result of the last spot, so that Steps skips the house stages.
    _house = {};
    Fail("kamerayı çeken bina bulunamadı");
}

Routine ZelkKameraCanliTest::MeetHouse()
{
    constexpr float near = 12, atOnce = 0.3f;
    Cam().distance = Far;
    // Starts in the open direction at full distance, so that the pull can only come from the turn
    // towards the house.
    Cam().yaw = _house.Open;
    Cam().pitch = 35;
    co_await Record("3_sokak", 1.5f);
    Step(Format("sokak: yaw {0:0} uzaklık {1:0.0} sınırlı {2}", Cam().yaw, Cam().distance, Cam().Limited()));
    Cam().yaw = _house.Blocked;
    float pulledAfter = -1;
    // The start time is taken as the tracker is made, right after the turn. It returns false
    // throughout and merely notes the first frame in which the camera is limited.
    co_await Record("4_bina", 2.5f, [&, begun = Time::Now()] {
        if (pulledAfter < 0 && Cam().Limited())
            pulledAfter = float(Time::Now() - begun);
        return false;
    });
    Step(Format("yaw {0:0}: uzaklık {1:0.0}, sınırlı {2}, ilk çekme {3:0.00} sn sonra", Cam().yaw, Cam().distance,
                Cam().Limited(), pulledAfter));
    co_await Still("kam_3d_bina");
    if (_legacy)
        Check(Cam().distance > Far - 0.5f, Format("eski kamera: bina çekmiyor ({0:0.0} m)", Cam().distance));
    else
        Check(Cam().distance < near && (client->cam->MyNode().WorldPosition() - Cam().Focus()).Length() < near + 0.5f
                  && pulledAfter >= 0 && pulledAfter < atOnce,
              Format("pazar binası kamerayı hemen öne çekti: {0:0.0} m", Cam().distance));
}

Routine ZelkKameraCanliTest::LeaveHouse()
{
    constexpr float grown = 0.05f;
    Cam().yaw = _house.Open;
    float growsAfter = -1, backAfter = -1;
    // The distance at the start is kept in the tracker, and growth counts from 5 cm on. Seven
    // seconds leave room for the whole way back, which should take about 4.5.
    co_await Record("5_geri", 7, [&, begun = Time::Now(), base = Cam().distance] {
        const float since = float(Time::Now() - begun);
        if (growsAfter < 0 && Cam().distance > base + grown)
            growsAfter = since;
        if (backAfter < 0 && Cam().distance > Far - grown)
            backAfter = since;
        return false;
    });
    Step(Format("yaw {0:0}: uzaklık {1:0.0}; büyümeye başlama {2:0.00} sn, 20 m {3:0.00} sn", Cam().yaw, Cam().distance,
                growsAfter, backAfter));
    if (!_legacy)
        Check(growsAfter >= 0 && growsAfter < 0.3f && backAfter >= 4.4f && backAfter < 5,
              Format("yol açılınca 4.5 sn'de 20 m'ye döndü (son çekme 2.5 sn önce; başlama {0:0.00}, varış {1:0.00} sn)",
                     growsAfter, backAfter));
}

/// Right after the pull it waits a little before it goes back.
Routine ZelkKameraCanliTest::LeaveHouseSoon()
{
    Cam().yaw = _house.Blocked;
    co_await Record("5b_bina", 0.3f);
    // Read before the turn away, while the house still holds the camera. The check wants it under
    // 12 m, which proves that there was a pull at all.
    const float base = Cam().distance;
    Cam().yaw = _house.Open;
    float growsAfter = -1;
    co_await Record("5c_geri", 6, [&, begun = Time::Now()] {
        if (growsAfter < 0 && Cam().distance > base + 0.05f)
            growsAfter = float(Time::Now() - begun);
        return false;
    });
    Step(Format("çekmeden 0.3 sn sonra yaw {0:0}: büyümeye başlama {1:0.00} sn ({2:0.0} m'den), uzaklık {3:0.0}", Cam().yaw,
                growsAfter, base, Cam().distance));
    if (!_legacy)
        Check(growsAfter >= 0.45f && growsAfter < 0.8f && base < 12,
              Format("geri dönüş son çekmeden 800 ms sonra başladı (dönüşten {0:0.00} sn sonra, çekme dönüşten 0.3 sn önce)",
                     growsAfter));
}

Routine ZelkKameraCanliTest::CancelWalk()
{
    std::string why;
    const bool goes = Taken(Ap().GoToPos(1, 529, 690, "iptal sınaması"), why);
    co_await Record("6_iptal", 3);
    // Read before the cancelling, as the check is about the change: following must have been on
    // and be off a second later.
    const bool followed = Cam().FollowMode;
    Ap().Cancel("test iptali");
    co_await Record("7_iptal_sonra", 1);
    if (!_legacy)
        Check(goes && followed && !Cam().FollowMode, Format("iptal: takip {0} → {1} [{2}]", followed, Cam().FollowMode, why));
}

// ---- the record

Routine ZelkKameraCanliTest::Record(std::string step, float seconds, Tracker enough)
{
    // Ends after the given time, at the tracker's word, or when the client is no longer in the
    // world, where the values could not be read.
    for (const double start = Time::Now(); Time::Now() - start < seconds && client->Phase == Net::NetPhase::InWorld;) {
        co_await Engine::NextFrame();
        // The answer is kept until the row is written, so the frame that ends the recording is in
        // the table too.
        const bool isEnough = enough && enough();
        AddRow(step);
        Film();
        if (isEnough)
            co_return;
    }
}

void ZelkKameraCanliTest::AddRow(std::string_view step)
{
    const ZelkFollowCamera& cam = Cam();
    const Vec2 at = client->Self ? Here() : Vec2();
    // The fields follow the heading line in Steps: eight here and seven in the second part. A
    // change in one needs the same change in the other. Without an avatar, place and direction are
    // written as 0.
    _tsv.push_back(Format("{0:0.000}\t{1}\t{2:0.00}\t{3:0.00}\t{4:0.0}\t{5:0.00}\t{6:0.00}\t{7:0.00}\t", Time::Now() - _t0, step,
                          at.X, at.Y, client->Self ? Turned(client->Self->DirDeg()) : 0, cam.yaw, cam.pitch, cam.distance)
                   + Format("{0:0.00}\t{1}\t{2}\t{3}\t{4}\t{5}\t{6}", cam.SaveDistance(), int(cam.FollowMode), int(cam.Limited()),
                            int(cam.Locked()), int(cam.Recovering()), cam.SeeThroughNow().size(), Base::EnumName(Ap().State)));
}

void ZelkKameraCanliTest::Film()
{
    constexpr float every = 0.1f;
    constexpr int quality = 85;
    static const bool films = Engine::Application::HasArgument("-zelkKameraKare") && !Engine::Application::IsBatch();
    // Pictures are taken only on request and never in batch mode, at most ten a second. The
    // numbers run on over all the stages, so they form one film.
    if (!films || Time::Now() < _nextFrame)
        return;
    // Counted from now and not from the planned time, so a slow stretch is not followed by a burst
    // of pictures.
    _nextFrame = Time::Now() + every;
    Base::Files::Write(ShotPath(Format("kare_{0}/f_{1:00000}.jpg", _tag, _frameNo++)), Grab().Jpeg(quality));
}

Routine ZelkKameraCanliTest::TpTo(Vec2 place)
{
    // Saves the teleport and its wait when the player already stands within half a metre.
    if ((Here() - place).Length() > 0.5f)
        co_await Tp(place, 1.5);
}

Engine::Picture ZelkKameraCanliTest::Grab() const
{
    // Draws at once instead of waiting for the next frame, which lets PixelDiff take two pictures
    // of the same moment.
    client->cam->Render();
    return client->cam->Target->Read();
}

}
