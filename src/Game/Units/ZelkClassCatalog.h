#pragma once

#include "Game/Units/ModelSource.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Zelk::Game {

/// The classes of players' characters: how they look, and their normal attack.
class ZelkClassCatalog {
public:
    static constexpr const char* ResourcePath = "Zelk/ClassCatalog";

    struct Entry : ModelSource {
        int32_t profession = 0;
        int32_t sex = 0;                  // of the model. 1: female
        std::string key, name, button;    // for the art
        bool playable = false;            // a new character may be one
        int32_t artModelId = 0;
        std::string figure;                       // whose animations it has
        std::vector<std::string> defaultParts;    // of its equipment

        int32_t closeSkill = -1, castSkill = -1, normalSkill = -1;
        std::vector<int32_t> attackUnits;        // skill units, in their order
        std::vector<int32_t> attackGraphs;       // of each unit,
        std::vector<std::string> attackAnims;    // and its animation
        float attackRange = 1;
        float attackCreatePct = 0.3f;    // share of the attack after which it hits
        int32_t normalHitFx = -1;
        std::string normalHitBone = "Bip01";
        std::string skillResource;
        int32_t skillCount = 0, actionCount = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            ModelSource::Fields(visit);
            visit("profession", &Entry::profession);
            visit("sex", &Entry::sex);
            visit("key", &Entry::key);
            visit("name", &Entry::name);
            visit("button", &Entry::button);
            visit("playable", &Entry::playable);
            visit("artModelId", &Entry::artModelId);
            visit("figure", &Entry::figure);
            visit("defaultParts", &Entry::defaultParts);
            visit("closeSkill", &Entry::closeSkill);
            visit("castSkill", &Entry::castSkill);
            visit("normalSkill", &Entry::normalSkill);
            visit("attackUnits", &Entry::attackUnits);
            visit("attackGraphs", &Entry::attackGraphs);
            visit("attackAnims", &Entry::attackAnims);
            visit("attackRange", &Entry::attackRange);
            visit("attackCreatePct", &Entry::attackCreatePct);
            visit("normalHitFx", &Entry::normalHitFx);
            visit("normalHitBone", &Entry::normalHitBone);
            visit("skillResource", &Entry::skillResource);
            visit("skillCount", &Entry::skillCount);
            visit("actionCount", &Entry::actionCount);
        }
    };

    std::vector<Entry> entries;

    static const ZelkClassCatalog* Instance();    // null, as all here: none
    static void ResetCache();
    static const Entry* Get(int32_t profession);
    static std::vector<const Entry*> Playable();
    static const std::string* FigureOf(int32_t profession);
    static uint8_t SexOf(int32_t profession) { return profession < 8 ? 1 : 0; }    // as the server's rules have it. 1: female
    static int32_t IndexOfUnitIn(const Entry* entry, int32_t unit);                // -1: none

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkClassCatalog::entries);
    }
};

}
