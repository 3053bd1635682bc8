#pragma once

#include <cstdint>
#include <memory>

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Skills {

struct ZelkSkillDef;
struct ZelkSkillLevel;

/// The client's own pictures of skills, which go before those on the icon sheets.
namespace ZelkSkillIconArt {

constexpr const char* Dir = "ZelkUI/Beceri/";
constexpr const char* GraySuffix = "_GRAY";

bool Disabled();    // "-zelkBeceriEskiSimge"
void SetDisabled(bool off);

std::shared_ptr<Engine::Sprite> Normal(int32_t iconId);
std::shared_ptr<Engine::Sprite> Gray(int32_t iconId);
void Prepare(int32_t iconId);    // reads both in the background
inline bool Has(int32_t iconId) { return Normal(iconId) != nullptr; }
int32_t IconFor(const ZelkSkillDef* skill, const ZelkSkillLevel* level);    // of the nearest level that has art; -1: none

void ClearCache();
void ClearLevelCache();
int32_t LevelCacheCount();

}

}
