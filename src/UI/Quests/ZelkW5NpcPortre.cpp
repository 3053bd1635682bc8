/*
 * Turns an NPC's table id into a painted portrait: the id goes through a map read on first use,
 * and the result names a texture below Dir. Loaded textures wait in a short list ordered by use,
 * and each one is handed to Assets::Release when it drops out. Map and list are globals without a
 * lock, so callers must share one thread.
 */
#include "UI/Quests/ZelkW5NpcPortre.h"

#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Texture.h"

namespace Zelk::UI::ZelkW5NpcPortre {

using namespace Engine;

namespace {

std::optional<std::unordered_map<uint32_t, uint32_t>> portraitOf;
std::vector<std::pair<uint32_t, std::shared_ptr<Texture>>> textures;    // the one used last at the end

const std::unordered_map<uint32_t, uint32_t>& Map()
{
    if (portraitOf)
        return *portraitOf;
    // Filled in before the file is tried, so a missing file leaves an empty map and is not looked
    // for again until Reset.
    portraitOf.emplace();
    if (const auto file = Assets::Load<Assets::TextFile>(MapResource)) {
        for (const Base::TextRow& row : Base::TextTable(file->Text))
            if (const auto npc = row.UInt(0))
                (*portraitOf)[*npc] = row.UInt(1, 0);
        Assets::Release(file);
    }
    return *portraitOf;
}

void KeepAtMost(size_t count)
{
    for (; textures.size() > count; textures.erase(textures.begin()))
        Assets::Release(textures.front().second);
}

}

std::optional<uint32_t> TryMap(uint32_t excelId)
{
    const auto entry = Map().find(excelId);
    return entry == Map().end() ? std::nullopt : std::optional(entry->second);
}

uint32_t PortraitId(uint32_t excelId) { return TryMap(excelId).value_or(excelId); }

std::shared_ptr<Texture> Load(uint32_t excelId)
{
    // An id that the map lacks stands for itself, while one mapped to 0 ends here without a load.
    const uint32_t id = Disabled || excelId == 0 || excelId == UINT32_MAX ? 0 : PortraitId(excelId);
    if (id == 0)
        return nullptr;
    const auto kept = std::find_if(textures.begin(), textures.end(), [id](const auto& each) { return each.first == id; });
    if (kept != textures.end()) {
        // A hit moves to the end: with a, b, c kept, asking for a leaves b, c, a, and b is the
        // next to go.
        std::rotate(kept, kept + 1, textures.end());
        return textures.back().second;
    }
    auto texture = Assets::Load<Texture>(Dir + std::to_string(id));    // which remembers what is missing
    if (texture) {
        textures.emplace_back(id, texture);
        KeepAtMost(CacheSize);
    }
    return texture;
}

Rect Cover(const std::shared_ptr<Texture>& texture, float frameAspect)
{
    if (!texture || texture->Height() == 0 || frameAspect <= 0)
        return {0, 0, 1, 1};
    const float aspect = texture->Size().X / texture->Size().Y;
    // A texture of aspect 0.5 in a square frame keeps its full width and half its height, giving
    // {0, 0.25, 1, 0.5}.
    const float width = std::min(1.0f, frameAspect / aspect), height = std::min(1.0f, aspect / frameAspect);
    return {(1 - width) / 2, (1 - height) / 2, width, height};
}

void Reset()
{
    portraitOf.reset();
    KeepAtMost(0);
}

size_t Cached() { return textures.size(); }
size_t MapRows() { return Map().size(); }

}
