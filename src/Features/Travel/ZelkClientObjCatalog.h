/*
 * Describes the catalogue's data and how it is read: each Fields passes the stored names and their
 * members to a visitor, so one list serves whatever walks over them. A member missing from that
 * list isn't visited.
 */
#pragma once

#include "Game/Units/ModelSource.h"

#include <string>
#include <vector>

namespace Zelk::Game {

/// The figures that the server may show to one player alone.
class ZelkClientObjCatalog {
public:
    static constexpr const char* ResourcePath = "Zelk/ClientObjCatalog";

    struct Entry : ModelSource {
        uint32_t actorId = 0;
        std::string actorType;
        uint32_t actorFlags = 0;
        std::string figure;
        float height = 1.8f;
        std::vector<int32_t> slotAttack;
        std::vector<std::string> slotClips;    // for each action: "clip:seconds+clip"

        // The cast also covers negative slots: -1 becomes a huge number, fails the comparison and
        // gives an empty text.
        std::string SlotClips(int32_t slot) const { return size_t(slot) < slotClips.size() ? slotClips[size_t(slot)] : ""; }

        template <typename Visit>
        static void Fields(Visit visit)
        {
            // The base's members come first; without this call they would be left out.
            ModelSource::Fields(visit);
            visit("actorId", &Entry::actorId);
            visit("actorType", &Entry::actorType);
            visit("actorFlags", &Entry::actorFlags);
            visit("figure", &Entry::figure);
            visit("height", &Entry::height);
            visit("slotAttack", &Entry::slotAttack);
            visit("slotClips", &Entry::slotClips);
        }
    };

    std::vector<Entry> entries;

    static const ZelkClientObjCatalog* Instance();    // null while it is missing
    const Entry* Find(uint32_t actorId) const;        // the first one; null: none

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkClientObjCatalog::entries);
    }
};

}
