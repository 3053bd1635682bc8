/*
 * Follows a flight from take-off to landing and records it in screenshots and log steps. FlyAround
 * starts one by talking to an NPC and gives way to FlightWatch once the player is in the air;
 * FlightWatch expects a flight that is already running. CameraOccluders supplies the text on what
 * stands between the camera and the player, worked out from the renderers' bounding boxes.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Features/Travel/ZelkFlight.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/NpcTalk.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

/// The groom lends his winged horse for a look at the village.
Routine ZelkQuestPathTest::FlyAround()
{
    constexpr uint32_t groom = 30601;
    const Vec2 from = Here();
    co_await NpcTalk::Choose(*this, {groom}, "uç");
    co_await WaitFor([] { return Game::ZelkFlight::Instance->SelfFlying(); }, 10, "uçuş");
    // The wait can end without a take-off, and FlightWatch would then count and judge a flight
    // that never was.
    if (!Game::ZelkFlight::Instance->SelfFlying())
        co_return;
    co_await FlightWatch();
    Check((Here() - from).Length() > 20, Format("uçuş başka yere götürdü ({0:0} m)", (Here() - from).Length()));
}

/// From the take-off to the landing.
Routine ZelkQuestPathTest::FlightWatch()
{
    constexpr double longest = 180, between = 8;
    constexpr int32_t most = 6;
    const auto flight = Game::ZelkFlight::Instance;
    const double start = Engine::Time::Unscaled();
    // The number of end reports is taken before the landing, so the check at the end can demand
    // exactly one more.
    const int32_t n = ++_flights, ends = flight->EndFlySent;
    Step(Format("★ uçuş {0} başladı: hat {1}, sahne {2} ({3:F0}, {4:F0})", n, flight->LastLine, client->SceneId, Here().X,
                Here().Y));
    co_await Shot(Format("p50_ucus{0}_1_kalkis.png", n));
    Step(Format("uçuş {0} kalkış kamera: {1}", n, CameraOccluders()));
    co_await Seconds(1);
    co_await Shot(Format("p51_ucus{0}_1b_kalkis_1sn.png", n));
    Step(Format("uçuş {0} kalkış +1 sn kamera: {1}", n, CameraOccluders()));
    Check(OnScreen(ChestPoint(*client->Self)), "uçuş: kalkıştan 1 sn sonra oyuncu ekranda");
    for (int32_t k = 1; k <= most && flight->SelfFlying(); k++) {
        // Waits until a fixed moment after the start, so time spent on screenshots doesn't add up:
        // for k = 3 at 17.5 s that leaves 24 - 17.5 = 6.5 s. A landing ends the wait early, and
        // then no shot is taken.
        co_await Await([&] { return !flight->SelfFlying(); }, start + between * k - Engine::Time::Unscaled());
        if (flight->SelfFlying())
            co_await Shot(Format("p50_ucus{0}_2_orta{1}.png", n, k));
    }
    co_await WaitFor([&] { return !flight->SelfFlying(); }, longest, "uçuş inişi");
    Step(Format("★ uçuş {0} bitti: {1:F1} sn, iniş noktası {2}, 4686 sayısı {3}, ({4:F0}, {5:F0})", n,
                Engine::Time::Unscaled() - start, flight->LastEndIndex, flight->EndFlySent, Here().X, Here().Y));
    co_await Shot(Format("p50_ucus{0}_3_inis.png", n));
    co_await Seconds(2);
    co_await Shot(Format("p50_ucus{0}_4_inis2.png", n));
    Check(flight->EndFlySent == ends + 1 && flight->LastEndIndex >= 0, "uçuşun sonu sunucuya bir kez bildirildi");
}

/// What lies between the camera and the player, the nearest first.
std::string ZelkQuestPathTest::CameraOccluders() const
{
    constexpr float chest = 1.2f;
    constexpr size_t most = 8;
    if (!client->cam || !client->Self)
        return "kamera/oyuncu yok";
    const Engine::Vec3 eye = client->cam->MyNode().WorldPosition();
    const Engine::Vec3 player = client->Self->MyNode().WorldPosition() + Engine::Vec3{0, chest, 0};
    const float distance = (player - eye).Length();
    // The floor of 0.01 avoids a division by zero when the camera sits right at the chest.
    // Otherwise way has length 1, so what entry returns is a distance.
    const Engine::Vec3 way = (player - eye) * (1 / std::max(distance, 0.01f));
    // Cuts the line from eye to player with the box one axis at a time and keeps the shared
    // stretch. With 2 to 4 on X and 5 to 6 on Y, from = 5 exceeds to = 4: a miss. A camera inside
    // the box gives 0, which counts.
    const auto entry = [&](const Engine::Bounds& box) {    // how far ahead; none: the line misses it
        float from = 0, to = distance;
        for (const auto axis : {&Engine::Vec3::X, &Engine::Vec3::Y, &Engine::Vec3::Z}) {
            const float step = way.*axis, low = box.Min().*axis - eye.*axis, high = box.Max().*axis - eye.*axis;
            // Parallel to this axis there is nothing to divide by; the line misses if the eye lies
            // outside the box's two faces.
            if (std::abs(step) < 0.00001f && (low > 0 || high < 0))
                return -1.0f;
            if (std::abs(step) >= 0.00001f) {
                // A negative step swaps near and far, hence min and max: low -4 and high -2 with
                // step -0.5 give 8 and 4, so the line enters at 4.
                from = std::max(from, std::min(low / step, high / step));
                to = std::min(to, std::max(low / step, high / step));
            }
        }
        return from <= to ? from : -1.0f;
    };
    std::vector<std::pair<float, std::string>> between;
    for (const auto& renderer : Engine::FindAll<Engine::Renderer>()) {
        const Engine::Node& node = renderer->MyNode();
        const bool counts = renderer->Enabled() && !node.IsBelow(client->Self->MyNode())
                            && !dynamic_cast<const Engine::ParticleSystem*>(renderer.Get());
        const float at = counts ? entry(renderer->WorldBounds()) : -1;
        if (at < 0)
            continue;
        const auto material = renderer->Material();
        between.emplace_back(at, Format("{0} ({1}, {2}, {3:F1} m)", node.Name, node.Parent() ? node.Parent()->Name : "-",
                                        material ? material->Name + "/" + material->Shader()->Name() : "malzeme yok", at));
    }
    std::ranges::stable_sort(between, {}, &std::pair<float, std::string>::first);
    // Counted before the cut to 8, so the text gives the full number even when it lists fewer.
    const size_t count = between.size();
    between.resize(std::min(most, count));
    std::vector<std::string> texts;
    for (const auto& [_, text] : between)
        texts.push_back(text);
    return Format("kamera ({0:F1}, {1:F1}, {2:F1}) oyuncu ({3:F1}, {4:F1}, {5:F1}) uzaklık {6:F1} m; arada {7}: {8}", eye.X,
                  eye.Y, eye.Z, player.X, player.Y, player.Z, distance, count, Base::Join(texts, "; "));
}

}
