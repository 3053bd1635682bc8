/*
 * Loads the model list from its asset on first use, keeps it in one shared pointer and searches it
 * by kind and id.
 */
#include "Game/Units/ZelkWorldModels.h"

#include "Engine/Assets/DataAsset.h"

#include <ranges>

namespace Zelk::Game {

namespace {
const Engine::Assets::Data<ZelkWorldModels> worldModelsKind;
std::shared_ptr<const ZelkWorldModels> worldModels;
}

const ZelkWorldModels* ZelkWorldModels::Instance()
{
    if (!worldModels)
        worldModels = Engine::Assets::Load<ZelkWorldModels>(ResourcePath);
    return worldModels.get();
}

void ZelkWorldModels::ResetCache() { worldModels = nullptr; }

const ZelkWorldModels::Entry* ZelkWorldModels::Find(std::string_view kind, uint32_t id) const
{
    // Searching from the back lets a later entry replace an earlier one with the same kind and id.
    for (const Entry& entry : entries | std::views::reverse)
        if (entry.id == id && entry.kind == kind && entry.HasModel())
            return &entry;
    return nullptr;
}

}
