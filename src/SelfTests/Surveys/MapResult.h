#pragma once

#include "Base/Json.h"
#include "Engine/Core/Ref.h"

#include <limits>
#include <string>
#include <vector>

namespace Zelk::Engine {
class Node;
class Scene;
struct Picture;
}

namespace Zelk::SelfTests {

/// What the sweep has found on one map.
struct MapResult {
    static constexpr bool Broken = true;    // of an issue: nobody can play there

    int32_t scene = -1, sceneType = -1;
    std::string map, name;
    std::string mode = "sunucu";     // how it was reached
    std::string status = "TAMAM";    // or "SORUNLU", or "KIRIK"
    float loadSec = -1;
    bool terrain = false, walkGrid = false, spawnWalkable = false, onGround = false, radar = false;
    float groundDy = std::numeric_limits<float>::quiet_NaN();    // of the character above the ground, on arrival
    float walked = 0;
    int32_t walks = 0, setPos = 0;
    int32_t npcEvents = 0, npcs = 0, monsters = 0, capsules = 0;
    std::string missingModels;
    int32_t renderers = 0, noMaterial = 0, errorShader = 0, noTexture = 0, placeholders = 0;
    std::string badMaterials;
    float pinkPct = 0, meanLum = 0;
    int32_t errors = 0, exceptions = 0;
    std::string errorLines;
    std::string shot;
    std::string notes;    // remarks that are no issues
    std::vector<std::string> issues;

    void Issue(std::string text, bool broken = false);

    /// Looks at all that is drawn in the scenes and below `extra`.
    void Materials(const std::vector<Engine::Ref<Engine::Scene>>& scenes, const Engine::Ref<Engine::Node>& extra = {});
    void Pixels(const Engine::Picture& picture);    // whether it is pink, or black

    Base::Json ToJson() const;
    std::string Summary() const;
};

}
