/*
 * Holds the camera test's two stages about the view itself: how far and how steeply the eye
 * stands, and what becomes of an object between eye and player. Both put the player on a spot,
 * probe directions for obstacles, set yaw, pitch and distance on the follow camera, and let Record
 * run frames so that the camera can answer before it is checked. The probe gives the expected
 * result and the camera the actual one. For the old camera, _legacy drops or reverses the
 * expectations.
 */
#include "SelfTests/Graphics/ZelkKameraCanliTest.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Map/ZelkMapObject.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Pixels.h"

#include <cmath>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Node;
using Engine::Ref;
using Engine::Renderer;
using Engine::Routine;
using Engine::Vec3;
using Game::ZelkFollowCamera;

namespace {

// Metres for the first two, degrees for the last.
constexpr float Distance = 12, Slack = 0.05f, PitchSlack = 0.1f;

struct EyeState {    // however the step ends
    ~EyeState() { ZelkFollowCamera::EyeStateOverride.reset(); }
};

}

// ---- the view

Routine ZelkKameraCanliTest::KamStep()
{
    constexpr float step = 15, steep = 50, turnStep = 0.02f;
    co_await TpTo(Place::ParseXZ(Engine::Application::Argument("-zelkKamSpot", "176,728")));
    ZelkFollowCamera& cam = Cam();
    const float pitch = ZelkFollowCamera::LockPitchDeg25D(Distance);
    // Minus one marks a direction not found yet, since yaw 0 is a valid one.
    float blocked = -1, obstacle = 0, open = -1;
    std::vector<std::string> entries;
    // Probes 24 directions, 15° apart, and keeps the first blocked and the first open one. An
    // obstacle distance above 0 means that something is in the way. An open direction must be free
    // at the steep pitch of 50° as well as at the 2.5D pitch.
    for (float yaw = 0; yaw < 360; yaw += step) {
        const float d = cam.ObstacleDistance(yaw, pitch, Distance);
        entries.push_back(d > 0 ? Format("{0:0}:{1:0.0}", yaw, d) : Format("{0:0}:-", yaw));
        if (d > 0 && blocked < 0) {
            blocked = yaw;
            obstacle = d;
        } else if (d <= 0 && open < 0 && cam.ObstacleDistance(yaw, steep, Distance) <= 0) {
            open = yaw;
        }
    }
    Step(Format("KAM 2.5D ({0:0.0}, {1:0.0}) 12 m, {2:0.0}°, yaw:engel {3}", Here().X, Here().Y, pitch, List(entries, " ")));

    // Its destructor drops the forced eye type when the step is left, so the override cannot leak
    // into what runs next.
    const EyeState eyeState;
    ZelkFollowCamera::EyeStateOverride = ZelkFollowCamera::Eye25D;
    if (blocked >= 0) {
        cam.yaw = blocked;
        cam.distance = Distance;
        co_await Record("k1_25d_engel", 0.8f);
        co_await Still("kam_25d_engel");
        Step(Format("KAM 2.5D yaw {0:0}: uzaklık {1:0.00} (sonda {2:0.00}), eğim {3:0.0}°, sınırlı {4}", blocked, cam.distance,
                    obstacle, cam.pitch, cam.Limited()));
        // The camera's own distance is not enough: the place of the real eye is measured too, with
        // half a metre to spare. The pitch must belong to the shortened distance. By the formula
        // in the message 12 m gives 12 / 25 · 35 = 16.8° and 6 m gives 8.4°, so a camera pulled
        // forward looks flatter.
        if (!_legacy)
            Check(cam.Limited() && cam.distance <= obstacle + Slack
                      && (client->cam->MyNode().WorldPosition() - cam.Focus()).Length() <= obstacle + 0.5f
                      && std::abs(cam.pitch - ZelkFollowCamera::LockPitchDeg25D(cam.distance)) <= PitchSlack,
                  Format("2.5D engelde öne çekme orijinal gibi: {0:0.0} m ≤ {1:0.0}, eğim {2:0.0}° = uzaklık / 25 · 35°",
                         cam.distance, obstacle, cam.pitch));
    } else {
        // Whether something stands in the way depends on the spot, which an argument can change;
        // hence a skip here, while a missing open direction fails.
        Skip("2.5D engelde öne çekme", "KAM: bu noktada 2.5D göz çizgisinde engel yok");
    }
    if (open >= 0) {
        cam.yaw = open;
        cam.distance = Distance;
        co_await Record("k2_25d_acik", 0.8f);
        co_await Still("kam_25d_acik");
        Check(std::abs(cam.distance - Distance) <= Slack && !cam.Limited() && std::abs(cam.pitch - pitch) <= PitchSlack,
              Format("2.5D açık yön (yaw {0:0}): uzaklık {1:0.00} m korunur, eğim {2:0.0}° = 12 / 25 · 35°", open, cam.distance,
                     cam.pitch));
    } else {
        Fail("KAM: açık yön bulunamadı");
    }

    ZelkFollowCamera::EyeStateOverride = ZelkFollowCamera::Eye3D;
    cam.pitch = 35;
    cam.distance = Distance;
    // The 3D part also runs without an open direction. The checks on zooming out and on turning
    // therefore accept a camera held by an obstacle.
    cam.yaw = open >= 0 ? open : 90;
    co_await Record("k3_acik", 0.8f);
    co_await Still("kam_3d_acik");
    // Makes an act into a tracker for Record, which asks it once per frame. The answer is always
    // false, so the act repeats for the full time instead of ending the recording.
    const auto always = [](auto&& act) {
        return [act] {
            act();
            return false;
        };
    };
    co_await Record("k4_zoom_max", 2, always([&cam] { cam.ZoomEx(1); }));
    co_await Still("kam_zoom_max");
    Check(std::abs(cam.distance - cam.MaxDist()) <= Slack || cam.Limited(),
          Format("uzaklaştırma tavanı {0:0.00} m (EyeDistanceMaxDis {1:0.#}){2}", cam.distance, cam.MaxDist(),
                 cam.Limited() ? ", engel" : ""));
    co_await Record("k5_zoom_min", 3, always([&cam] { cam.ZoomEx(-1); }));
    co_await Still("kam_zoom_min");
    // The floor of 0.5 m plus the usual slack of 0.05.
    Check(cam.distance <= 0.55f, Format("yakınlaştırma tabanı {0:0.00} m (ZoomTo 0.5)", cam.distance));
    cam.distance = Distance;
    cam.SnapNow();    // the last zooming still glides
    co_await Record("k6_once", 0.5f);
    const float start = cam.yaw;
    co_await Record("k6_dondur", 2, always([&cam] { cam.YawEx(turnStep); }));
    co_await Still("kam_dondur");
    // Brings the difference to the short way round with its sign. From 350 to 30 it is 40; from 30
    // to 350 the remainder is 320, which becomes -40.
    float turn = std::fmod(cam.yaw - start + 360, 360.0f);
    turn = turn > 180 ? turn - 360 : turn;
    Check(std::abs(turn) > 20 && (std::abs(cam.distance - Distance) <= Slack || cam.Limited()),
          Format("döndürme (YawEx, sağ tık sürükleme yolu): {0:0}°, uzaklık {1:0.0} m", turn, cam.distance));
}

// ---- what is seen through

Routine ZelkKameraCanliTest::SeeThroughStep()
{
    // The expected alpha is 0x3F of 255, thus 63 / 255 = 0.247. The two shares are parts of the
    // object's box on the screen: 1.5 % at least for the new camera, under 0.3 % for the old one.
    constexpr float seeThrough = 0.24705882f, slack = 0.02f, whole = 0.9f, leastShare = 0.015f, none = 0.003f;
    constexpr float radians = 0.017453292f;
    const auto boxes = Game::ZelkCameraBoxes::Load(client->MapName);
    if (!boxes)
        co_return Fail("KameraKutu/" + client->MapName + " yok");
    ZelkFollowCamera& cam = Cam();

    // A look back that meets a tree and no wall.
    std::set<int32_t> hits;
    // The spots are worked out once, before the first teleport. All the loops end at the first
    // look that meets an object, because each of them tests hits.
    for (const Vec2 spot : SpotsByTrees()) {
        co_await TpTo(spot);
        const Vec3 look = client->Self->MyNode().WorldPosition() + Vec3{0, cam.LookAtHeight(), 0};
        for (float pitch = 10; pitch <= 40 && hits.empty(); pitch += 5)
            for (float yaw = 0; yaw < 360 && hits.empty(); yaw += 5) {
                const float up = pitch * radians, around = yaw * radians;
                // A vector of length 1 from the player's head to the eye, opposite to the look. At
                // yaw 0 the eye lies towards -z, at yaw 90 towards -x, and a larger pitch raises
                // it.
                const Vec3 toEye{-std::cos(up) * std::sin(around), std::sin(up), -std::cos(up) * std::cos(around)};
                // A wall on the line would pull the camera in front of it, and the object behind
                // might then not be between eye and player at all.
                if (boxes->FrontHit(look, toEye, Far) > 0)
                    continue;
                boxes->AlphaObjects(look, toEye, Far, hits);
                if (hits.empty())
                    continue;
                cam.distance = Far;
                cam.yaw = yaw;
                cam.pitch = pitch;
            }
        if (!hits.empty())
            break;
    }
    if (hits.empty())
        co_return Fail("rotada göz çizgisine giren saydam nesne bulunamadı");
    co_await Record("8_saydam", 2);

    // The set is ordered, so this is the lowest id. The camera must name the same object among
    // those it sees through.
    const int32_t wanted = *hits.begin();
    const Ref<Node> object = cam.MapObject(wanted);
    const float alpha = MinAlpha(object);
    Step(Format(
        "saydam: ({0:0}, {1:0}) yaw {2:0} pitch {3:0}: kutu taraması {4}, kamera {5}; nesne {6} «{7}» en düşük alfa {8:0.00}",
        Here().X, Here().Y, cam.yaw, cam.pitch, List(hits, ","), List(cam.SeeThroughNow(), ","), wanted,
        object ? object->Name : "", alpha));
    if (_legacy)
        Check(alpha > whole && cam.SeeThroughNow().empty(), Format("eski kamera: saydamlık yok (alfa {0:0.00})", alpha));
    else
        Check(cam.SeeThroughNow().contains(wanted) && object && std::abs(alpha - seeThrough) <= slack,
              Format("göz çizgisindeki nesne alfa 0x3F ile çizildi ({0:0.000}, beklenen {1:0.000})", alpha, seeThrough));

    // The alpha above is read from the materials and needs no picture; only the comparison of
    // pixels does.
    if (Engine::Application::IsBatch()) {
        Skip("saydam nesnenin pikselleri", "çizim kapalı");
    } else {
        co_await DrawnFrame();
        const Difference difference = PixelDiff(object);
        Step(Format("saydam piksel farkı (soluk / kendi malzemesi) {0}: ortalama {1:0.0} / 255, > 20 olan pay %{2:0.0}",
                    difference.Where, difference.Mean, difference.Share * 100));
        if (_legacy)
            Check(difference.Mean >= 0 && difference.Share < none,
                  Format("eski kamera: ekranda fark yok (%{0:0.0})", difference.Share * 100));
        else
            Check(difference.Share > leastShare,
                  Format("ağaç ekranda yarı saydam: nesnenin ekran kutusunda soluk / kendi malzemesi farkı > 20 olan pikseller "
                         "%{0:0.0} (> %1.5)",
                         difference.Share * 100));
    }
    // Looks the other way, so that the object leaves the line; the remainder keeps the yaw under
    // 360, as 270 becomes 90. The new camera must then have given the object its own material
    // back.
    cam.yaw = std::fmod(cam.yaw + 180, 360.0f);
    co_await Record("9_saydam_sonra", 1);
    if (!_legacy)
        Check(MinAlpha(object) > whole, Format("çizgiden çıkınca malzeme geri yüklendi (alfa {0:0.00})", MinAlpha(object)));
}

/// Some in the town, then a few steps from the nearest trees.
std::vector<Scenario::Vec2> ZelkKameraCanliTest::SpotsByTrees() const
{
    constexpr size_t most = 12;
    constexpr float steps = 7;
    // The fixed spots come first, so at most seven of the twelve are found by trees.
    std::vector<Vec2> spots = {{674, 758}, {640, 771.5f}, {600, 771.6f}, {560, 725}, {676, 771}}, trees;
    for (const auto& object : Engine::FindAll<Map::ZelkMapObject>())
        if (const Vec3 at = object->MyNode().WorldPosition(); object->kind == Map::ZelkMapObjectKind::Tree)
            trees.push_back({at.X, at.Z});
    std::ranges::sort(trees, {}, [here = Here()](Vec2 tree) { return (tree - here).Length(); });
    // Takes the nearest trees first and for each the first walkable place 7 m away in one of four
    // directions. A tree with no such place adds nothing.
    for (const Vec2 tree : trees)
        for (float yaw = 0; yaw < 360 && spots.size() < most; yaw += 90)
            if (const Vec2 spot = tree + Heading(yaw) * steps; client->IsWalkable(spot.X, spot.Y)) {
                spots.push_back(spot);
                break;
            }
    return spots;
}

float ZelkKameraCanliTest::MinAlpha(const Ref<Node>& object)
{
    static const Engine::Property tints[] = {Engine::Property("_BaseColor"), Engine::Property("_Color")};
    if (!object)
        return -1;
    // Starts at fully opaque, so an object without a tinted material gives 1, while a missing
    // object gives -1. Each material counts once, by the first of the two properties that it has.
    float least = 1;
    for (const Ref<Renderer>& renderer : object->All<Renderer>(true))
        for (const auto& material : renderer->Materials())
            for (const Engine::Property& tint : tints)
                if (material && material->Has(tint)) {
                    least = std::min(least, material->Color(tint).A);
                    break;
                }
    return least;
}

ZelkKameraCanliTest::Difference ZelkKameraCanliTest::PixelDiff(const Ref<Node>& object)
{
    const Engine::Rect area = object ? Pixels::AreaOf(*client->cam, *object) : Engine::Rect();
    if (area.Width <= 0 || area.Height <= 0)
        return {};
    // The faded picture has to come first, since ShowWhole puts the object's own look back. No
    // frame is awaited between the two, so the scene stands still and the difference comes from
    // the material alone.
    const Engine::Picture faded = Grab();
    Cam().ShowWhole();
    const Engine::Picture whole = Grab();
    Base::Files::Write(ShotPath("saydam_" + _tag + "_soluk.png"), faded.Png(false));
    Base::Files::Write(ShotPath("saydam_" + _tag + "_kendi.png"), whole.Png(false));
    const auto [mean, changed] = Pixels::Compare(faded, whole, area);
    return {float(mean), float(changed), Format("[{0:0},{1:0}–{2:0},{3:0}]", area.X, area.Y, area.Right(), area.Top())};
}

}
