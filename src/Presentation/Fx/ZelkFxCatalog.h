#pragma once

#include "Game/Icerik/ZelkIcerik.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Zelk::Fx {

/// The effects of the game by their ids, and who shows them. Packaged as Zelk/FxCatalog. Playing them is not built yet.
class ZelkFxCatalog {
public:
    struct Entry {
        int32_t id = 0;
        Icerik::ZelkIcerikRef templateRef;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("id", &Entry::id);
            visit("templateRef", &Entry::templateRef);
        }
    };
    struct AttackFx {
        std::string figure;
        int32_t effectId = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("figure", &AttackFx::figure);
            visit("effectId", &AttackFx::effectId);
        }
    };
    struct MapFx {
        int32_t effectId = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("effectId", &MapFx::effectId);
        }
    };

    std::vector<Entry> entries;
    std::vector<AttackFx> attacks;
    std::vector<MapFx> mapEffects;
    int32_t playerHitFx = 12324, monsterHitFx = 55118, levelUpFx = 40348;

    const Entry* Get(int32_t id) const;    // null: none

    using Figures = std::set<std::string>;
    /// Sorts the effects of attacks: those that only these classes' figures show, with the figures, and those that none of
    /// them shows. General effects and those of maps are in neither.
    void Siniflandir(const Figures& sinifFigurleri, const std::set<int32_t>& genel, std::map<int32_t, Figures>& sinifYalniz,
                     std::set<int32_t>& npcYalniz) const;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("entries", &ZelkFxCatalog::entries);
        visit("attacks", &ZelkFxCatalog::attacks);
        visit("mapEffects", &ZelkFxCatalog::mapEffects);
        visit("playerHitFx", &ZelkFxCatalog::playerHitFx);
        visit("monsterHitFx", &ZelkFxCatalog::monsterHitFx);
        visit("levelUpFx", &ZelkFxCatalog::levelUpFx);
    }

private:
    mutable std::map<int32_t, const Entry*> _byId;    // made anew when entries have come
};

}
