#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Routine.h"

#include <string>
#include <vector>

namespace Zelk::Game {
class ZelkGameClient;
}

/// What the player sees of the gates between scenes.
namespace Zelk::SelfTests::GateEyes {

constexpr Engine::Vec2 Aside{5, 5};    // of the picture: nothing there has a tooltip

std::string Tooltip();                // that is shown now; empty: none
std::string Leads(int32_t scene);     // what it says of a gate to there, by the texts of the game
std::string NameOf(int32_t scene);    // by the client's list of scenes
Engine::Vec2 OnScreen(const Game::ZelkGameClient& client, Engine::Vec2 place);    // a point on the ground

/// What the effects of all gates cost: the main thread's work on frames with them and without.
struct Cost {
    std::vector<float> On, Off;    // milliseconds

    static float Mean(const std::vector<float>& frames);
    static float Median(std::vector<float> frames);           // what else runs on the machine hardly moves it
    static std::string Summary(std::vector<float> frames);    // "ort 4.21 ms, p95 6.02 ms"; "-" for none
};
Engine::Routine Measure(Engine::Ref<Engine::Node> effects, Cost& cost);

}
