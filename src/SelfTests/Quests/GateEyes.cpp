/*
 * Finds the text of the gate tooltip in the live node tree, builds the line that names a gate's
 * target from the game's own texts, and turns a ground place into a point on the picture. Apart
 * from that it times frames: Measure switches a node on and off by turns and fills a Cost, whose
 * static helpers boil the samples down to a mean, a median or a short line of text.
 */
#include "SelfTests/Quests/GateEyes.h"

#include "App/FastClock.h"
#include "Base/Format.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Scenes/SceneLibrary.h"

#include <algorithm>
#include <numeric>

namespace Zelk::SelfTests::GateEyes {

std::string Tooltip()
{
    // The label may sit at some depth below the tooltip's node, so the search climbs from each
    // label through its parents. An empty label doesn't end it.
    for (const auto& label : Engine::FindAll<Engine::Ui::Label>())
        for (Engine::Ref<Engine::Node> node = &label->MyNode(); node; node = node->Parent())
            if (node->Name == "W5Ipucu" && !label->ShownText().empty())
                return label->ShownText();
    return {};
}

std::string NameOf(int32_t scene)
{
    const auto* const scenes = Game::ZelkSceneMaps::Library(Game::ZelkClientData::Root);
    const auto* const found = scenes ? scenes->Find(uint32_t(scene)) : nullptr;
    return found ? Game::ZelkTexts::Format(Game::ZelkTexts::Get(found->NameTextId)).Shown() : "";
}

// For a scene that isn't in the library the name is empty and the text ends with the arrow.
std::string Leads(int32_t scene)
{
    constexpr uint32_t exit = 18252;
    return UI::ZelkNoticeOut::T(exit) + "->" + NameOf(scene);
}

// The place's second coordinate becomes the world's Z. Test for -1, -1 before using the result as
// a point.
Engine::Vec2 OnScreen(const Game::ZelkGameClient& client, Engine::Vec2 place)
{
    const Engine::Vec3 at = client.cam->WorldToScreen({place.X, client.HeightAt(place.X, place.Y), place.Y});
    return at.Z > 0 ? Engine::Vec2{at.X, at.Y} : Engine::Vec2{-1, -1};    // behind the camera nothing is seen
}

float Cost::Mean(const std::vector<float>& frames)
{
    return frames.empty() ? 0 : std::accumulate(frames.begin(), frames.end(), 0.0f) / float(frames.size());
}

float Cost::Median(std::vector<float> frames)
{
    // Of an even number the upper middle one counts: index 100 of 200.
    std::ranges::sort(frames);
    return frames.empty() ? 0 : frames[frames.size() / 2];
}

std::string Cost::Summary(std::vector<float> frames)
{
    if (frames.empty())
        return "-";
    std::ranges::sort(frames);
    // With 200 frames this reads index 190 of the sorted list; one frame gives index 0.
    return Base::Format("ort {0:0.00} ms, p95 {1:0.00} ms", Mean(frames), frames[frames.size() * 95 / 100]);
}

Engine::Routine Measure(Engine::Ref<Engine::Node> effects, Cost& cost)
{
    // On, off, on, off: slow drift of the machine falls on both sides. The first 30 frames after a
    // switch are dropped, which leaves 200 samples a side.
    constexpr int32_t passes = 4, settling = 30, measured = 100;
    for (int32_t pass = 0; pass < passes; pass++) {
        const bool isOn = pass % 2 == 0;
        effects->SetActive(isOn);
        for (int32_t frame = 0; frame < settling + measured; frame++) {
            const double before = App::FastClock::WorkMs();
            co_await Engine::NextFrame();
            if (frame >= settling)
                (isOn ? cost.On : cost.Off).push_back(float(App::FastClock::WorkMs() - before));
        }
    }
    // The effects stay on for whatever runs next, with three frames to take hold.
    effects->SetActive(true);
    for (int32_t frame = 0; frame < 3; frame++)
        co_await Engine::NextFrame();
}

}
