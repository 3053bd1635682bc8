/*
 * Scales a node by its profession's factor from a fixed table; numbers outside it count as 1, so
 * profession 1 gives 1.32, but -1 and 16 give 1.
 */
#pragma once

#include "Engine/Core/Node.h"

#include <cstdint>

/// How much larger than their models the classes are.
namespace Zelk::Game::ZelkPlayerScale {

constexpr float Table[] = {1.3f, 1.32f, 1.3f, 1.3f, 1.3f, 1.3f, 1.3f, 1.3f, 1.3f, 1.33f, 1.3f, 1.3f, 1.3f, 1.3f, 1.3f, 1.3f};

inline float Of(int32_t profession) { return profession >= 0 && profession < int32_t(std::size(Table)) ? Table[profession] : 1; }

inline void Apply(const Engine::Ref<Engine::Node>& root, int32_t profession)
{
    if (root)
        root->SetScale(Of(profession));
}

}
