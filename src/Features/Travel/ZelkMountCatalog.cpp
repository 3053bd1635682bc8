/*
 * Loads the catalogue of mount and pet models on demand and finds entries by figure name or art
 * id. Each index is built by its first search and holds positions in the lists, so the lists must
 * not change after that.
 */
#include "Features/Travel/ZelkMountCatalog.h"

#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Game {

namespace {

const Engine::Assets::Data<ZelkMountCatalog> mountCatalogKind;
std::shared_ptr<const ZelkMountCatalog> mountCatalog;

}

const ZelkMountCatalog* ZelkMountCatalog::Instance()
{
    // A load that gave nothing is tried again on the next call.
    if (!mountCatalog)
        mountCatalog = ZelkLoopTimer::Load<ZelkMountCatalog>(ResourcePath);
    return mountCatalog.get();
}

// Pointers from earlier lookups must not be used after this.
void ZelkMountCatalog::ResetCache() { mountCatalog = nullptr; }

const ZelkMountCatalog::Figure* ZelkMountCatalog::Find(std::string_view figure) const
{
    if (_byName.empty())
        for (size_t i = 0; i < figures.size(); i++)
            _byName[Base::ToLower(figures[i].figure)] = i;
    const auto found = figure.empty() ? _byName.end() : _byName.find(Base::ToLower(figure));
    return found == _byName.end() ? nullptr : &figures[found->second];
}

const ZelkNpcCatalog::Entry* ZelkMountCatalog::FindPet(uint32_t art) const
{
    if (_byArt.empty())
        for (size_t i = 0; i < pets.size(); i++)
            _byArt[pets[i].artModelId] = i;
    const auto found = _byArt.find(art);
    return found == _byArt.end() ? nullptr : &pets[found->second];
}

}
