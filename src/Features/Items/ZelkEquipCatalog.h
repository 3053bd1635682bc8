#pragma once

#include "Game/Icerik/ZelkIcerik.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Items {

/// Models of what characters wear, and of items on the ground. Packaged as Zelk/EquipCatalog. Loading and placing them is not
/// built yet.
class ZelkEquipCatalog {
public:
    struct Entry {
        std::string name;
        Icerik::ZelkIcerikRef templateRef;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("name", &Entry::name);
            visit("templateRef", &Entry::templateRef);
        }
    };
    std::vector<Entry> parts, ground;

    const Entry* PartEntry(std::string_view name) const;    // but for case, and only with a model; null: none

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("parts", &ZelkEquipCatalog::parts);
        visit("ground", &ZelkEquipCatalog::ground);
    }
};

}
