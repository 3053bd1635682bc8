/*
 * Loads the catalog of classes on first use, keeps it and answers lookups from it. Lookups by
 * profession and the list of playable classes go through Instance, and the pointers they return
 * lead into the cached object. ResetCache lets go of that object, so pointers fetched earlier must
 * not be used after it.
 */
#include "Game/Units/ZelkClassCatalog.h"

#include "Engine/Assets/DataAsset.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Game {

namespace {
const Engine::Assets::Data<ZelkClassCatalog> classCatalogKind;
std::shared_ptr<const ZelkClassCatalog> classCatalog;
}

const ZelkClassCatalog* ZelkClassCatalog::Instance()
{
    // A load that gives null leaves the cache empty, so the next call tries again instead of
    // remembering the failure.
    if (!classCatalog)
        classCatalog = ZelkLoopTimer::Load<ZelkClassCatalog>(ResourcePath);
    return classCatalog.get();
}

void ZelkClassCatalog::ResetCache() { classCatalog = nullptr; }

// A plain scan: if two entries share a profession, the first one wins.
const ZelkClassCatalog::Entry* ZelkClassCatalog::Get(int32_t profession)
{
    if (const ZelkClassCatalog* catalog = Instance())
        for (const Entry& entry : catalog->entries)
            if (entry.profession == profession)
                return &entry;
    return nullptr;
}

std::vector<const ZelkClassCatalog::Entry*> ZelkClassCatalog::Playable()
{
    std::vector<const Entry*> playable;
    if (const ZelkClassCatalog* catalog = Instance())
        for (const Entry& entry : catalog->entries)
            if (entry.playable)
                playable.push_back(&entry);
    return playable;
}

const std::string* ZelkClassCatalog::FigureOf(int32_t profession)
{
    const Entry* entry = Get(profession);
    return entry ? &entry->figure : nullptr;
}

int32_t ZelkClassCatalog::IndexOfUnitIn(const Entry* entry, int32_t unit)
{
    if (!entry)
        return -1;
    const auto found = std::find(entry->attackUnits.begin(), entry->attackUnits.end(), unit);
    return found == entry->attackUnits.end() ? -1 : int32_t(found - entry->attackUnits.begin());
}

}
