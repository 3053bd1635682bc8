/*
 * Works out how much a layout is enlarged to fill a room, and applies that to a root box. Of
 * divides the room's height by RefH and multiplies by a boost for small screens; HudK limits that
 * by width. Fit and FitHud hand the factor to Apply, which scales the node and divides its size by
 * the same number.
 */
#include "UI/W5Kit/ZelkW5Scale.h"

#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::ZelkW5Scale {

namespace {

/// How much larger than the layout everything is drawn on a screen that is so many pixels high.
float Boost(float pixels)
{
    if (ZelkW5Mobil::On())
        return Game::ZelkMobileMode::UiMul();
    // With sizeMin 12 and RefH 1080, a screen of 720 pixels would draw the smallest text 8 pixels
    // high, so the boost is 10 / 8 = 1.25; at 1080 it is 12 and the boost stays 1.
    const float smallest = std::max(1.0f, ZelkW5Theme::Current().sizeMin) * pixels / RefH();
    return std::max(1.0f, MinTextPx / smallest);
}

}

float RefH()
{
    const float height = ZelkW5Theme::Current().refHeight;
    return height > 1 ? height : 1080;
}

float Of(const Rect& r, const Ref<Canvas>& cv)
{
    if (r.Height <= 1)
        return 1;
    const float pixels = cv ? cv->Root()->PixelRect().Height : float(Engine::Screen::Height());
    return r.Height / RefH() * Boost(pixels > 1 ? pixels : r.Height);
}

float HudK(const Rect& r, const Ref<Canvas>& cv, float needRefW)
{
    if (r.Height <= 1)
        return 1;
    float k = Of(r, cv);
    if (needRefW > 1)
        k = std::min(k, r.Width / needRefW);
    // The factor from the height alone is the floor, however wide needRefW is.
    return std::max(k, r.Height / RefH());
}

float Fit(const Ref<Box>& scaled, const Rect& r)
{
    return scaled && r.Height > 1 ? Apply(scaled, r, Of(r, scaled->Canvas()), true) : 1;
}

float FitHud(const Ref<Box>& scaled, const Rect& r, float needRefW)
{
    return scaled && r.Height > 1 ? Apply(scaled, r, HudK(r, scaled->Canvas(), needRefW), false) : 1;
}

float Apply(const Ref<Box>& scaled, const Rect& r, float k, bool cap)
{
    scaled->MyNode().SetScale(Vec3{k, k, 1});
    // A room of 1920 by 1080 at k = 2 leaves 960 by 540 units to lay out.
    scaled->SetSize({r.Width / k, r.Height / k});
    scaled->SetPosition({});
    scaled->Get<ZelkW5LayoutUnits>();
    if (cap)
        scaled->Get<ZelkW5ScaleCap>()->Fitted(r);
    return k;
}

float PxPerRef(float px) { return px <= 1 ? 1 : px / RefH() * Boost(px); }

float PixelHeight(const Ref<Box>& c)
{
    const Ref<Canvas> canvas = c ? c->Canvas() : nullptr;
    return canvas ? canvas->Root()->PixelRect().Height : float(Engine::Screen::Height());
}

float Current(const Ref<Canvas>& cv) { return cv ? Of(cv->Root()->Box().Area(), cv) : 1; }

void RaiseRefitted(const Ref<Box>& scaled) { Refitted.Raise(scaled); }

Ref<Box> Root(std::string_view name, const Ref<Box>& parent)
{
    constexpr float width = 1920;
    const Ref<Box> root = ZelkW5Ui::Stretch(name, parent);
    const Ref<Box> scaled = ZelkW5Ui::R("Olcek", root, {0.5f, 0.5f}, {}, {width, RefH()});
    scaled->Add<ZelkW5ScaledRoot>();
    return scaled;
}

}
