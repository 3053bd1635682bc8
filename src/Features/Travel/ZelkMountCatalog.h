#pragma once

#include "Game/Units/ZelkNpcCatalog.h"

#include <string_view>

namespace Zelk::Game {

/// The models of mounts, of their riders, and of pets.
class ZelkMountCatalog {
public:
    static constexpr const char* ResourcePath = "Zelk/MountCatalog";

    struct Figure : ModelSource {
        std::string figure, kind;
        std::string idleClip, runClip;
        float height = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            ModelSource::Fields(visit);
            visit("figure", &Figure::figure);
            visit("kind", &Figure::kind);
            visit("idleClip", &Figure::idleClip);
            visit("runClip", &Figure::runClip);
            visit("height", &Figure::height);
        }
    };

    std::vector<Figure> figures;
    std::vector<ZelkNpcCatalog::Entry> pets;

    static const ZelkMountCatalog* Instance();    // null, as all here: none
    static void ResetCache();

    // The last one of a name, in any case, or of an art model.
    const Figure* Find(std::string_view figure) const;
    const ZelkNpcCatalog::Entry* FindPet(uint32_t art) const;
    static const ZelkNpcCatalog::Entry* FindNpc(uint32_t art) { return Instance() ? Instance()->FindPet(art) : nullptr; }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("figures", &ZelkMountCatalog::figures);
        visit("pets", &ZelkMountCatalog::pets);
    }

private:
    // Places in the lists; made by the first search.
    mutable std::unordered_map<std::string, size_t> _byName;
    mutable std::unordered_map<uint32_t, size_t> _byArt;
};

}
