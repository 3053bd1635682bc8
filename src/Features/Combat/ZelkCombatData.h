#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace Zelk::Base {
class TextTable;
}
namespace Zelk::Engine {
struct Sprite;
}

/// What the client knows of fights beforehand. Each table is read on first use.
namespace Zelk::Game::ZelkCombatData {

struct NpcStats {
    int32_t Level = 0;
    float MaxHp = 0;
};
NpcStats TryNpc(uint32_t excelId);    // all 0: unknown

int64_t ExpToReach(int32_t level);    // in all; -1: the table doesn't tell
int32_t ExpLevels();

struct SkillIcon {
    uint32_t SkillId = 0, UnitId = 0, NameTextId = 0, IconId = 0;
    std::string Name, Texture;
    std::shared_ptr<Engine::Sprite> Sprite;    // null when it doesn't lie on its sheet
};
const SkillIcon* Skill(uint32_t skillId);    // null: unknown

Base::TextTable Rows(std::string_view resource);    // none when it is missing
void ResetCache();

}
