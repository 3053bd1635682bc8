/*
 * Loads and caches the normal and gray pictures of skill icons, and picks an icon for a skill
 * level. Prepare loads in the background, while Normal and Gray load at once if nothing is cached
 * yet; both ways fill the same maps, and the first result for an id stays until ClearCache.
 */
#include "Features/Skills/ZelkSkillIconArt.h"

#include "Base/Switch.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Features/Skills/ZelkSkillDef.h"

#include <unordered_map>

namespace Zelk::Skills::ZelkSkillIconArt {

namespace {

using Pictures = std::unordered_map<int32_t, std::shared_ptr<Engine::Sprite>>;    // null for one that is missing
// Never freed, so a background load that finishes late still has a map to write to.
Pictures &normal = *new Pictures, &gray = *new Pictures;
std::unordered_map<const ZelkSkillLevel*, int32_t> iconOfLevel;
std::optional<bool> isOff;

std::string Path(int32_t iconId, const char* suffix) { return Dir + std::to_string(iconId) + suffix; }

std::shared_ptr<Engine::Sprite> Get(Pictures& cache, int32_t iconId, const char* suffix)
{
    if (iconId < 0 || Disabled())
        return nullptr;
    const auto [picture, isNew] = cache.try_emplace(iconId);
    // The null entry goes in first and stays if the load finds nothing, so a missing picture is
    // not tried again on each call.
    if (isNew)
        picture->second = Engine::Assets::Load<Engine::Sprite>(Path(iconId, suffix));
    return picture->second;
}

void GetLater(Pictures& cache, int32_t iconId, const char* suffix)
{
    if (iconId < 0 || Disabled() || cache.contains(iconId))
        return;
    Engine::Assets::LoadLater<Engine::Sprite>(Path(iconId, suffix))->Then([&cache, iconId](const auto& load) {
        // Keeps what Get may have stored while this load was running.
        cache.try_emplace(iconId, load.Result());
    });
}

int32_t Nearest(const ZelkSkillDef* skill, const ZelkSkillLevel& level)
{
    if (Has(level.icon))
        return level.icon;
    for (int32_t own = 0; skill && own < skill->LevelCount(); own++) {
        if (skill->Level(own) != &level)
            continue;
        // Lower levels are tried first, down to 0, then higher ones: with icons at levels 1 and 4,
        // level 3 gets that of level 1.
        for (const int32_t step : {-1, 1})
            for (int32_t n = own + step; skill->Level(n); n += step)
                if (Has(skill->Level(n)->icon))
                    return skill->Level(n)->icon;
    }
    return -1;
}

}

const Base::Switch oldSkillIcons("-zelkBeceriEskiSimge", "with the older icons of skills");

bool Disabled()
{
    if (!isOff)
        isOff = oldSkillIcons.IsGiven();
    return *isOff;
}

void SetDisabled(bool off) { isOff = off; }

std::shared_ptr<Engine::Sprite> Normal(int32_t iconId) { return Get(normal, iconId, ""); }
std::shared_ptr<Engine::Sprite> Gray(int32_t iconId) { return Get(gray, iconId, GraySuffix); }

void Prepare(int32_t iconId)
{
    GetLater(normal, iconId, "");
    GetLater(gray, iconId, GraySuffix);
}

int32_t IconFor(const ZelkSkillDef* skill, const ZelkSkillLevel* level)
{
    if (!level || Disabled())
        return -1;
    // The key is the level's address, so an entry holds only while that level stays where it is. A
    // result of -1 is remembered too.
    const auto [icon, isNew] = iconOfLevel.try_emplace(level);
    if (isNew)
        icon->second = Nearest(skill, *level);
    return icon->second;
}

void ClearCache()
{
    normal.clear();
    gray.clear();
    ClearLevelCache();
}

void ClearLevelCache() { iconOfLevel.clear(); }
int32_t LevelCacheCount() { return int32_t(iconOfLevel.size()); }

}
