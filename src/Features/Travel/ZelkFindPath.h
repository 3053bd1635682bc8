#pragma once

#include "Engine/Ui/Text/Markup.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// The places that the player can be led to: where monsters live and NPCs stand, by the legacy client's tables.
namespace Zelk::World::ZelkFindPath {

using Engine::Ui::Markup;

enum class Kind : int32_t { Monster, Npc, QuestNpc, EventNpc };

struct Row {
    ZelkFindPath::Kind Kind = Kind::Monster;
    int32_t Scene = -1;
    int32_t NameId = -1;
    int32_t X = -1, Z = -1;
    int32_t Level = -1;       // of a monster
    int32_t IconType = -1;    // of an NPC

    Markup Name() const;    // empty: unknown
};

// Texts, by kind.
constexpr std::array<uint32_t, 4> Caption{25190, 25189, 9431, 91850}, Tip{8890, 8891, 8892, 91851};
constexpr uint32_t LevelText = 3490, GoToSceneText = 11546;
constexpr int32_t MaxCoord = 1024;

const std::string& Root();
void Load();                                              // unless they are those of this root
const std::shared_ptr<const std::vector<Row>>& Rows();    // another list after each load; never null
bool Loaded();                                            // there are some
void SetRowsForTest(std::optional<std::vector<Row>> rows);

std::vector<Row> List(Kind kind, int32_t scene, bool sortNpcs);
std::pair<Markup, Markup> RadarText(const Row& r);    // name and level
Markup MapText(const Row& r);
inline bool InRange(const Row& r) { return r.X >= 0 && r.X <= MaxCoord && r.Z >= 0 && r.Z <= MaxCoord; }

}
