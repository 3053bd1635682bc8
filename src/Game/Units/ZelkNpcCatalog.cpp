/*
 * Loads the catalog of NPC models on first use, tries again while there is none, and finds entries
 * by art model.
 */
#include "Game/Units/ZelkNpcCatalog.h"

#include "Engine/Assets/DataAsset.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Game {

namespace {
const Engine::Assets::Data<ZelkNpcCatalog> npcCatalogKind;
std::shared_ptr<const ZelkNpcCatalog> npcCatalog;
}

const ZelkNpcCatalog* ZelkNpcCatalog::Instance()
{
    if (!npcCatalog)
        npcCatalog = ZelkLoopTimer::Load<ZelkNpcCatalog>(ResourcePath);
    return npcCatalog.get();
}

void ZelkNpcCatalog::ResetCache() { npcCatalog = nullptr; }

const ZelkNpcCatalog::Entry* ZelkNpcCatalog::Find(uint32_t art) const
{
    // The index keeps positions in entries, so the list mustn't change after the first search.
    if (_byArt.empty())
        for (size_t i = 0; i < entries.size(); i++)
            _byArt[entries[i].artModelId] = i;
    const auto found = _byArt.find(art);
    return found == _byArt.end() ? nullptr : &entries[found->second];
}

}
