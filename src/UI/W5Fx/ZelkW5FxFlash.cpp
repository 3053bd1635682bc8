/*
 * Lays short flashes over a box and watches cooldowns for the moment they run out. Play builds an
 * overlay image with a flash material, puts the component on it and starts a routine that sets
 * strength and scale frame by frame, then destroys the overlay's node. StopAll cuts this short
 * when effects are switched off. The cooldown watcher asks its function for the time left each
 * frame and, at the end, requests a ring flash.
 */
#include "UI/W5Fx/ZelkW5FxFlash.h"

#include "Base/Numbers.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Image.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Time.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <cmath>

namespace Zelk::UI {

namespace {

constexpr float ringSeconds = 0.36f, ringRise = 0.06f, ringGrowth = 0.12f;

}

void ZelkW5FxFlash::Play(const Ref<Box>& target, std::shared_ptr<Sprite> sprite, ZelkW5FxFlash::Style style,
                         const Ref<Image>& fill)
{
    const Ref<Graphic> host = fill ? Ref<Graphic>(fill) : target->Find<Graphic>();
    const auto material = ZelkW5Fx::New("W5_Flash");
    if (!material || ZelkW5Fx::Masked(target->MyNode()))
        return;
    // A local static, so StopAll is subscribed once, by the first flash that gets this far,
    // however many follow.
    static const auto off = ZelkW5UiFx::EnabledChanged.Subscribe(&StopAll);
    material->SetColor("_FlashColor", style == Style::Ring ? Color{1, 0.9f, 0.62f, 1} : XpColor);
    Ref<Image> image;
    if (host) {
        image = ZelkW5UiFx::Overlay(host, "Flas", material);
    } else {
        image = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Flas", target), Color());
        image->SetMaterial(material);
    }
    // ShowPiece comes after SetSprite because it copies the texture area of the image's current
    // sprite into the material.
    if (sprite) {
        image->SetKind(Engine::Ui::ImageKind::Simple);
        image->SetSprite(std::move(sprite));
        ZelkW5UiFx::ShowPiece(*image);
    }
    const Ref<ZelkW5FxFlash> flash = image->MyNode().Add<ZelkW5FxFlash>();
    flash->_ov = image;
    flash->_fill = fill;
    Played++;
    flash->Run(flash->Shine(style));
}

Engine::Routine ZelkW5FxFlash::Shine(ZelkW5FxFlash::Style style)
{
    const float length = style == Style::Ring ? ringSeconds : LevelUpSeconds;
    for (float t = 0; t < length; t += ZelkW5Time::Delta()) {
        Show(style, t);
        co_await Engine::NextFrame();
    }
    MyNode().Destroy();
}

void ZelkW5FxFlash::Show(ZelkW5FxFlash::Style style, float t)
{
    float amount, wide = 1, high = 1;
    if (style == Style::Ring) {
        // The ring rises linearly to 0.7 in 0.06 s, so it is at 0.35 after 0.03 s, then eases out
        // to nothing at 0.36 s.
        amount = RingPeak
                 * (t < ringRise ? t / ringRise
                                 : 1 - ZelkW5Motion::OutCubic(Base::Clamp01((t - ringRise) / (ringSeconds - ringRise))));
        wide = high = 1 + ringGrowth * std::min(1.0f, t / ringSeconds);
    } else {
        const float light = std::sin(float(M_PI) * std::min(1.0f, t / LevelUpSeconds));
        amount = light * (style == Style::XpFull ? XpFullPeak : LevelUpPeak);
        high = style == Style::LevelUp ? 1 + LevelUpBump * light : 1;
    }
    _ov->Material()->SetFloat("_Amount", Base::Clamp01(amount));
    MyNode().SetScale(Vec3{wide, high, 1});
    // Read anew for each frame, so the flash keeps to the filled part while the bar moves.
    if (_fill)
        _ov->SetFillAmount(_fill->Fill().Amount);
}

void ZelkW5FxFlash::StopAll()
{
    if (ZelkW5UiFx::Enabled())
        return;
    for (const Ref<ZelkW5FxFlash>& flash : Engine::FindAll<ZelkW5FxFlash>(true))
        flash->MyNode().DestroyNow();
}

int ZelkW5FxFlash::Live() { return int(Engine::FindAll<ZelkW5FxFlash>(true).size()); }

void ZelkW5FxCooldown::LateUpdate()
{
    if (!remaining)
        return;
    const float now = remaining();
    // The exchange stores the new reading and tests the old one: 0.4 then 0 flashes, 0 then 0 does
    // not. Starting at -1 keeps a slot that is ready from the outset quiet.
    if (std::exchange(_last, now) <= 0 || now > 0)
        return;
    Flashes++;
    ZelkW5UiFx::SlotReadyFlash(Box::Of(MyNode()), ring);
}

}
