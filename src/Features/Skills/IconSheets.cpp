/*
 * Finds an icon's row, loads its numbered sheet and keeps the cut sprite for later calls.
 */
#include "Features/Skills/IconSheets.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"

namespace Zelk::Skills {

std::shared_ptr<Engine::Sprite> IconSheets::Get(int32_t iconId)
{
    const ZelkSkillIconRow* row = iconId < 0 ? nullptr : _rows.Find(iconId);
    if (!row)
        return nullptr;
    // A failed load leaves a null entry, so later calls return null without trying the sheet
    // again.
    const auto [icon, isNew] = _cut.try_emplace(iconId);
    if (const auto sheet = isNew ? Engine::Assets::Load<Engine::Texture>(_prefix + std::to_string(row->sheet)) : nullptr)
        icon->second = Engine::Sprite::Of(sheet, {float(row->x), float(row->y), float(row->w), float(row->h)});
    return icon->second;
}

}
