#pragma once

#include "Features/Skills/ZelkSkillDef.h"

#include <memory>

namespace Zelk::Engine {
struct Sprite;
}

/// The states that anybody can be in, read on first use. What is unknown is null.
namespace Zelk::Skills::ZelkStateDb {

constexpr const char* Resource = "Zelk/durum";
constexpr const char* AtlasResource = "Zelk/Icons/durum_atlas_";

void Ensure();
void Reload();
bool Loaded();
int32_t StateCount();
const std::vector<ZelkStateRow>& States();
const ZelkStateRow* State(int32_t stateId);
std::shared_ptr<Engine::Sprite> IconById(int32_t iconId);
std::shared_ptr<Engine::Sprite> Icon(int32_t stateId);

}
