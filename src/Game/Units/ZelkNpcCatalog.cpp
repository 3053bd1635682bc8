#include "Game/Units/ZelkNpcCatalog.h"

#include "Engine/Assets/DataAsset.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Game {

namespace {
const Engine::Assets::Data<ZelkNpcCatalog> kind;
std::shared_ptr<const ZelkNpcCatalog> instance;
}

const ZelkNpcCatalog* ZelkNpcCatalog::Instance()
{
    if (!instance)
        instance = ZelkLoopTimer::Load<ZelkNpcCatalog>(ResourcePath);
    return instance.get();
}

void ZelkNpcCatalog::ResetCache() { instance = nullptr; }

const ZelkNpcCatalog::Entry* ZelkNpcCatalog::Find(uint32_t art) const
{
    if (_byArt.empty())
        for (size_t i = 0; i < entries.size(); i++)
            _byArt[entries[i].artModelId] = i;
    const auto found = _byArt.find(art);
    return found == _byArt.end() ? nullptr : &entries[found->second];
}

}
