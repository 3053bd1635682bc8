/*
 * Builds an animation controller from a list of clip names and lengths, making one clip and one
 * state per pair, so that a test needs no animation files.
 */
#pragma once

#include "Engine/Animation/Controller.h"

#include <initializer_list>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace TestData {

/// A controller with a state for each clip of so many seconds. Nothing leads from one to another.
inline std::shared_ptr<Zelk::Engine::AnimationController> Moves(std::initializer_list<std::pair<const char*, float>> clips,
                                                                std::vector<std::string> bools = {})
{
    std::vector<Zelk::Engine::AnimationController::State> states;
    for (const auto& [name, seconds] : clips) {
        const auto clip = std::make_shared<Zelk::Engine::AnimationClip>();
        clip->Name = name;
        clip->Length = seconds;
        std::string state = name;
        // Only the state's name loses its dots: "Run.Fast" gives a state "Run_Fast", whose clip is
        // still called "Run.Fast".
        std::replace(state.begin(), state.end(), '.', '_');
        states.push_back({.Name = state, .Clip = clip, .Next = {}});
    }
    return std::make_shared<Zelk::Engine::AnimationController>(std::move(states), std::move(bools));
}

}
