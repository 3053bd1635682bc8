#pragma once

#include "Game/Units/ModelSource.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Game {

/// The models of what stands in the world and is nobody: stalls, and boxes with items.
class ZelkWorldModels {
public:
    static constexpr const char* ResourcePath = "Zelk/WorldModels";

    struct Entry : ModelSource {
        std::string kind;    // "stallHox", "itembox"
        uint32_t id = 0;
        std::string name;
        float height = 1;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            ModelSource::Fields(visit);
            visit("kind", &Entry::kind);
            visit("id", &Entry::id);
            visit("name", &Entry::name);
            visit("height", &Entry::height);
        }
    };

    std::vector<Entry> entries;

    static const ZelkWorldModels* Instance();    // null while it is missing
    static void ResetCache();

    const Entry* Find(std::string_view kind, uint32_t id) const;    // the last one with a model; null: none
    const Entry* Stall(uint32_t id) const { return Find("stallHox", id); }
    const Entry* ItemBox(uint32_t artModelId) const { return Find("itembox", artModelId); }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkWorldModels::entries);
    }
};

}
