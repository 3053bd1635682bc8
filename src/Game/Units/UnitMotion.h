#pragma once

#include "Engine/Animation/Controller.h"

#include <numbers>

/// How players and NPCs turn and move alike.
namespace Zelk::Game::UnitMotion {

constexpr float Degrees = 180 / std::numbers::pi_v<float>;
constexpr float TurnSpeed = 720;    // degrees a second
constexpr float ShortestLeg = 0.01f;
constexpr float ActionFade = 0.05f, DeathFade = 0.08f;    // seconds

constexpr int WalkState = Engine::NameHash("Kos"), DeathState = Engine::NameHash("Olum");

}
