#include "Game/Units/ZelkWorldModels.h"

#include "Engine/Assets/DataAsset.h"

#include <ranges>

namespace Zelk::Game {

namespace {
const Engine::Assets::Data<ZelkWorldModels> kind;
std::shared_ptr<const ZelkWorldModels> instance;
}

const ZelkWorldModels* ZelkWorldModels::Instance()
{
    if (!instance)
        instance = Engine::Assets::Load<ZelkWorldModels>(ResourcePath);
    return instance.get();
}

void ZelkWorldModels::ResetCache() { instance = nullptr; }

const ZelkWorldModels::Entry* ZelkWorldModels::Find(std::string_view kind, uint32_t id) const
{
    for (const Entry& entry : entries | std::views::reverse)
        if (entry.id == id && entry.kind == kind && entry.HasModel())
            return &entry;
    return nullptr;
}

}
