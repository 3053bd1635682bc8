#pragma once

#include <cstdint>
#include <optional>

/// The scenes of the arena and of the two battles, from `erdata/SysBattleParam.cfg`.
namespace Zelk::Game::ZelkBattleScenes {

int32_t PkScene();
int32_t ABattleScene();
int32_t BBattleScene();
bool IsMasked(int32_t scene);    // players' names are hidden there

// None: read from the file again.
void Set(std::optional<int32_t> pk, std::optional<int32_t> a);
void SetB(std::optional<int32_t> b);

}
