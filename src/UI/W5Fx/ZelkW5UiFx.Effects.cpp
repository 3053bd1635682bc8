// What makes controls glitter.

#include "UI/W5Kit/ZelkW5UiFx.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Selectable.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Fx/ZelkW5FxHover.h"

namespace Zelk::UI::ZelkW5UiFx {

Ref<ZelkW5FxBar> Bar(const Ref<Image>& fill, BarKind kind)
{
    if (!fill)
        return {};
    const auto effect = Ensure<ZelkW5FxBar>(*fill);
    effect->Init(fill, kind);
    return effect;
}

Ref<ZelkW5FxPulse> Pulse(const Ref<Graphic>& target, std::function<float()> value, float threshold, float intensity,
                         std::optional<Color> color)
{
    if (!target)
        return {};
    // On an effect that has its overlay, Init takes over the value function and threshold but
    // leaves intensity and color as they were.
    const auto effect = Ensure<ZelkW5FxPulse>(*target);
    effect->Init(target, std::move(value), threshold, intensity, color);
    return effect;
}

Ref<ZelkW5FxHover> HoverGlow(const Ref<Selectable>& button, const Ref<Graphic>& shape)
{
    if (!button)
        return {};
    const auto effect = Ensure<ZelkW5FxHover>(*button);
    // Without a shape the glow follows the button's own target graphic.
    effect->Init(button, shape ? shape : button->Target());
    return effect;
}

void SlotReadyFlash(const Ref<Box>& slot, std::shared_ptr<Sprite> ring)
{
    // Play does not look at the setting itself, so it is checked here and in XpBurst.
    if (slot && Enabled())
        ZelkW5FxFlash::Play(slot, std::move(ring), ZelkW5FxFlash::Style::Ring);
}

Ref<ZelkW5FxCooldown> CooldownWatch(const Ref<Box>& slot, std::function<float()> remaining, std::shared_ptr<Sprite> ring)
{
    if (!slot)
        return {};
    const auto watch = slot->Get<ZelkW5FxCooldown>();
    // The watcher calls this every frame, so whatever the function captures must live as long as
    // the watcher or until it is replaced.
    watch->remaining = std::move(remaining);
    watch->ring = std::move(ring);
    return watch;
}

void XpBurst(const Ref<Image>& xpFill, bool levelUp)
{
    // The fill serves twice: its box is where the flash goes, and its fill amount limits how much
    // of that box is covered.
    if (xpFill && Enabled())
        ZelkW5FxFlash::Play(&xpFill->Box(), nullptr, levelUp ? ZelkW5FxFlash::Style::LevelUp : ZelkW5FxFlash::Style::XpFull,
                            xpFill);
}

std::shared_ptr<Engine::Material> Mat(std::string_view name) { return ZelkW5Fx::New(name); }

void ShowPiece(const Image& image)
{
    // The sprite may be one part of a larger texture, so its area goes to the material as x, y,
    // width and height; without a sprite that is the whole, 0, 0, 1, 1. The values are copied, so
    // a later change of sprite needs another call.
    const Engine::Rect uv = image.Sprite() ? image.Sprite()->Uv() : Engine::Rect{0, 0, 1, 1};
    if (image.Material())
        image.Material()->SetVector("_Piece", {uv.X, uv.Y, uv.Width, uv.Height});
}

}
