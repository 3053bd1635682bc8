#pragma once

#include "Game/Units/ModelSource.h"

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace Zelk::Game {

/// The models of monsters and other NPCs, by art model.
class ZelkNpcCatalog {
public:
    static constexpr const char* ResourcePath = "Zelk/NpcCatalog";
    static constexpr uint32_t FlagChatHoldDir = 512;    // keeps its direction while it talks
    static constexpr uint32_t FlagCanBeSelected = 16384;
    static constexpr uint32_t FlagHideName = 32768;    // but for monsters

    struct Entry : ModelSource {
        uint32_t artModelId = 0;
        std::string actorType;    // "MONSTER", "FUNC_NPC" ...
        uint32_t actorFlags = 0;
        std::string figure;    // in ZelkNpcAnimData
        std::string idleClip;
        float height = 1.8f;
        bool combatAnims = false;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            ModelSource::Fields(visit);
            visit("artModelId", &Entry::artModelId);
            visit("actorType", &Entry::actorType);
            visit("actorFlags", &Entry::actorFlags);
            visit("figure", &Entry::figure);
            visit("idleClip", &Entry::idleClip);
            visit("height", &Entry::height);
            visit("combatAnims", &Entry::combatAnims);
        }
    };

    std::vector<Entry> entries;

    static const ZelkNpcCatalog* Instance();    // null while it is missing
    static void ResetCache();
    const Entry* Find(uint32_t art) const;    // the last one of an art model; null: none

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkNpcCatalog::entries);
    }

private:
    mutable std::unordered_map<uint32_t, size_t> _byArt;    // places in the list; made by the first search
};

}
