/*
 * Finds the overlay's slots by name, lays an icon and a cooldown shade over them and keeps both
 * current. Update calls BindLegacy in each frame while bindLegacyBar is set; it decorates slots
 * that _legacy lacks, then refreshes those it holds. What they show comes from IconAt and
 * CooldownFractionAt, so nothing about skills or items is stored here.
 */
#include "Features/Skills/ZelkSkillBar.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/ZelkGameUi.h"

// The bar in the slots of the legacy combat overlay, while no HUD draws it.
namespace Zelk::Skills {

using Engine::Ui::Box;
using Engine::Ui::Image;

namespace {

Ref<Image> AddPicture(const char* name, Engine::Node& slot)
{
    constexpr float inset = 3;
    // Stretched over the slot and 3 units smaller on each side: a slot 50 wide gets a picture 44
    // wide.
    const Ref<Image> image =
        Box::Create(name, Box::Of(slot),
                    {.AnchorMin = {0, 0}, .AnchorMax = {1, 1}, .Position = {}, .SizeDelta = {-2 * inset, -2 * inset}})
            ->Add<Image>();
    image->PointerTarget = false;
    return image;
}

}

const ZelkSkillBar::Picture& ZelkSkillBar::WhiteSprite()
{
    // Made at the first call and never freed, so it outlasts whatever still uses it at exit.
    static const Picture& white = *new Picture(Engine::Sprite::Of(Engine::Texture::White()));
    return white;
}

void ZelkSkillBar::BindLegacy()
{
    const Ref<Box> row = client && client->ui && client->ui->Combat ? client->ui->Combat->SkillBar : nullptr;
    if (!row)
        return;
    // Slots are named from 1, so index 0 is "Yuva1". One that is not found stays out of _legacy
    // and is looked for again in the next frame.
    for (int32_t i = 0; i < Count; i++)
        if (!_legacy.contains(i))
            if (const Ref<Engine::Node> slot = row->MyNode().FindChild(Base::Format("Yuva{0}", i + 1)); slot && Box::Of(*slot))
                _legacy[i] = Decorate(*slot, i);

    for (const auto& [index, slot] : _legacy) {
        if (slot.Icon) {
            const Picture icon = IconAt(index);
            slot.Icon->SetSprite(icon);
            slot.Icon->SetEnabled(icon != nullptr);
        }
        if (slot.Cooldown) {
            const float left = CooldownFractionAt(index);
            slot.Cooldown->SetFillAmount(left);
            slot.Cooldown->SetEnabled(left > 0.001f);
        }
    }
}

ZelkSkillBar::LegacySlot ZelkSkillBar::Decorate(Engine::Node& slot, int32_t index)
{
    LegacySlot parts;
    // At index 0 Icon stays null, which is why BindLegacy tests it before drawing.
    if (index > 0) {    // the first one has the overlay's own picture and click
        parts.Icon = AddPicture("K6Simge", slot);
        parts.Icon->SetKeepsAspect(true);
        if (const Ref<Engine::Node> key = slot.FindChild("Tus"))
            key->SetLastSibling();
        Keep(slot.Get<Engine::Ui::Button>()->Clicked.Subscribe([this, index] { Press(index); }));
    }
    parts.Cooldown = AddPicture("K6Bekleme", slot);
    parts.Cooldown->SetSprite(WhiteSprite());
    parts.Cooldown->SetColor({0, 0, 0, 0.62f});
    parts.Cooldown->SetFill({.From = Image::Side::Top, .Radial = true, .Clockwise = false});
    return parts;
}

}
