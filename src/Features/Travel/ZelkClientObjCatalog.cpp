/*
 * Loads the catalogue on first use and shares it from then on; entries are found by a linear
 * search.
 */
#include "Features/Travel/ZelkClientObjCatalog.h"

#include "Engine/Assets/DataAsset.h"

namespace Zelk::Game {

namespace {

const Engine::Assets::Data<ZelkClientObjCatalog> objectCatalogKind;

}

const ZelkClientObjCatalog* ZelkClientObjCatalog::Instance()
{
    static std::shared_ptr<const ZelkClientObjCatalog> instance;
    // A load that gave nothing is tried again at the next call.
    if (!instance)
        instance = Engine::Assets::Load<ZelkClientObjCatalog>(ResourcePath);
    return instance.get();
}

const ZelkClientObjCatalog::Entry* ZelkClientObjCatalog::Find(uint32_t actorId) const
{
    const auto found = std::ranges::find(entries, actorId, &Entry::actorId);
    return found == entries.end() ? nullptr : &*found;
}

}
