#pragma once

#include "Game/Icerik/ZelkIcerik.h"

#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
class Template;
}

namespace Zelk::Items {

/// Models of what characters wear, and of items on the ground. Names differ by more than case; null means that there is none.
class ZelkEquipCatalog {
public:
    static constexpr const char* ResourcePath = "Zelk/EquipCatalog";
    using Model = std::shared_ptr<Engine::Template>;

    struct Entry {
        std::string name;
        Icerik::ZelkIcerikRef templateRef;

        bool HasModel() const { return Icerik::ZelkIcerik::IsSet(templateRef); }
        bool ModelReady() const;
        Model Template() const;    // asking for it starts the download
        void LoadModel(std::function<void(Model)> done) const;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("name", &Entry::name);
            visit("templateRef", &Entry::templateRef);
        }
    };
    std::vector<Entry> parts, ground;

    static std::shared_ptr<ZelkEquipCatalog> Instance();
    const Entry* PartEntry(std::string_view name) const { return Find(parts, name); }
    const Entry* PartEntry(const std::string& name,
                           const std::string& figure) const    // the figure's own cut of it, if there is one
    {
        const Entry* const own = PartEntry(name + "__" + figure);
        return own ? own : PartEntry(name);
    }
    const Entry* GroundEntry(std::string_view name) const { return Find(ground, name); }
    Model Part(std::string_view name) const { return PartEntry(name) ? PartEntry(name)->Template() : nullptr; }
    Model Ground(std::string_view name) const { return GroundEntry(name) ? GroundEntry(name)->Template() : nullptr; }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("parts", &ZelkEquipCatalog::parts);
        visit("ground", &ZelkEquipCatalog::ground);
    }

private:
    static const Entry* Find(const std::vector<Entry>& entries, std::string_view name);
};

}
