/*
 * Judges whether a guide effect's highlight lies on its target control, once by the frame computed
 * for the effect and once by the pixels read back from its texture. Both ways go from effect units
 * through InHost to the host's local units, and through HostToScreen to screen pixels, where they
 * are compared with the target's rectangle. Check runs the sequence: it waits, compares the frame
 * by Fits, and goes on to PixelScreen and Covers only where drawing is on. The set of sampled
 * effect ids outlives a single call and decides how long that call waits.
 */
#include "SelfTests/Windows/ZelkW5VurguCheck.h"

#include "Base/Format.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/Box.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

namespace Zelk::SelfTests::ZelkW5VurguCheck {

using Base::Format;
using Engine::Picture;
using Engine::Pixel;
using Engine::Routine;
using Engine::Vec2;
using UI::ZelkW5GuideBalloon;

namespace {

std::set<int32_t> Sampled;    // effects whose course has been told

Rect Padded(const Rect& rect, float by) { return {rect.X - by, rect.Y - by, rect.Width + 2 * by, rect.Height + 2 * by}; }

/// How far the second one's sides lie outside of the first one's: left, right, below, above.
std::array<float, 4> Beyond(const Rect& inner, const Rect& outer)
{
    // Positive where the outer rectangle sticks out, negative where it falls short: 10…20 against
    // 8…19 gives left 2 and right -1. Fits uses only the size of these numbers, Covers needs their
    // sign.
    return {inner.X - outer.X, outer.Right() - inner.Right(), inner.Y - outer.Y, outer.Top() - inner.Top()};
}

/// A rectangle of the effect's units in those of its host: how it is laid over it.
Rect InHost(const ZelkW5UiHox& fx, const Rect& units)
{
    constexpr Vec2 stage{1024, 768};    // effect pixels
    const Rect& host = fx.Host->Area();
    // The stage's 1024×768 pixels are spread over NW × NH units, so a smaller NW enlarges the
    // result: with NW 512 and one local unit per pixel, an effect unit covers 2 host units.
    const float unit = ZelkW5UiHox::LocalPerPx(fx.Host);
    const Vec2 scale{stage.X * unit / fx.NW, stage.Y * unit / fx.NH};
    // Px.Y counts downwards from the host's top edge while rectangles count upwards, hence the
    // subtraction from Top().
    const Vec2 origin{host.X + unit * (fx.Px.X - fx.NW / 2), host.Top() - unit * (fx.Px.Y - fx.NH / 2)};
    return {origin.X + scale.X * units.X, origin.Y + scale.Y * units.Y, scale.X * units.Width, scale.Y * units.Height};
}

/// Around all pixels that are seen; none of an empty picture.
std::optional<Rect> DrawnPixels(const Picture& picture)
{
    constexpr uint8_t faint = 30;    // 0.12 of full
    // The bounds start inside out, so the first visible pixel sets all four, and a right side
    // still at -1 means that none was found.
    int left = picture.Width, right = -1, bottom = picture.Height, top = -1;
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            const Pixel& pixel = picture.Pixels[size_t(y) * size_t(picture.Width) + size_t(x)];
            // One channel above the limit is enough, so a glow that writes colour but no alpha
            // counts as drawn.
            if (std::max({pixel.R, pixel.G, pixel.B, pixel.A}) <= faint)
                continue;
            left = std::min(left, x);
            right = std::max(right, x);
            bottom = std::min(bottom, y);
            top = std::max(top, y);
        }
    if (right < 0)
        return {};
    // Both end pixels belong to the area, hence the + 1: a single lit column has left equal to
    // right and a width of 1.
    return Rect{float(left), float(bottom), float(right - left + 1), float(top - bottom + 1)};
}

/// Its drawn area over two seconds: a frame that pulses is judged by its pulse.
Routine TellCourse(Ref<Scenario> scenario, std::string what, Ref<ZelkW5UiHox> fx)
{
    constexpr int samples = 9;
    constexpr float pause = 0.25f;
    // Copied before the waits, because the effect can vanish during the loop and the closing line
    // still names it.
    const int32_t id = fx->EffectId;
    std::string course;
    for (int i = 0; i < samples && fx; i++) {
        co_await Scenario::DrawnFrame();
        if (const auto drawn = PixelScreen(fx))
            course += Format(" t{0:0.00}: {1:0.###}…{2:0.###}×{3:0.###}…{4:0.###};", float(i) * pause, drawn->Units.X,
                             drawn->Units.Right(), drawn->Units.Y, drawn->Units.Top());
        co_await Engine::RealSeconds(pause);
    }
    scenario->Step(Format("{0}: {1} ölçüm (birim, zamanla):{2}", what, id, course));
}

}

Rect ScreenRect(const Ref<Box>& rect) { return Judges::ScreenRect(rect); }

Rect HostToScreen(const Ref<Box>& host, const Rect& local)
{
    const Ref<Engine::Camera> camera = host->CanvasCamera();
    // Two opposite corners are converted, then sorted by min and abs, so the size stays positive
    // even if the conversion flips an axis.
    const Vec2 a = host->ToScreen({local.X, local.Y}, camera), b = host->ToScreen({local.Right(), local.Top()}, camera);
    return {std::min(a.X, b.X), std::min(a.Y, b.Y), std::abs(b.X - a.X), std::abs(b.Y - a.Y)};
}

float PxPerUnit(const Ref<Box>& host)
{
    // A missing or nearly zero-width host yields a factor of 1 instead of a division by zero. A
    // host of 200 units shown 300 px wide yields 1.5.
    constexpr float none = 0.01f;
    return host && host->Width() > none ? ScreenRect(host).Width / host->Width() : 1;
}

std::optional<Rect> FrameScreen(const Ref<ZelkW5UiHox>& fx)
{
    const std::optional<Rect> frame = fx && fx->Host ? ZelkW5GuideBalloon::FrameUnits(fx->EffectId) : std::nullopt;
    return frame ? std::optional(HostToScreen(fx->Host, InHost(*fx, *frame))) : std::nullopt;
}

std::string R(const Rect& rect)
{
    return Format("({0:0.#}, {1:0.#}) – ({2:0.#}, {3:0.#}) {4:0.#}×{5:0.#}", rect.X, rect.Y, rect.Right(), rect.Top(), rect.Width,
                  rect.Height);
}

Fit Fits(const Rect& frame, const Rect& target, float padPx, float tolerance)
{
    // The worst side decides, and too small counts as much as too large. With a target starting at
    // 100 and 3 px of padding, a frame starting at 95 is 2 px off its wanted 97.
    float gap = 0;
    for (const float side : Beyond(Padded(target, padPx), frame))
        gap = std::max(gap, std::abs(side));
    return {gap <= tolerance, Format("vurgu {0}, hedef {1}{2}, en büyük kenar farkı {3:0.##} px", R(frame), R(target),
                                     padPx > 0 ? Format(" + {0:0.#} px", padPx) : "", gap)};
}

std::optional<Drawn> PixelScreen(const Ref<ZelkW5UiHox>& fx)
{
    if (!fx || !fx->Host || !fx->Texture() || fx->Half() <= 0)
        return {};
    const Picture picture = fx->Texture()->Read();
    const std::optional<Rect> pixels = DrawnPixels(picture);
    if (!pixels)
        return {};
    const Rect view = fx->ViewUnits();
    // Units per texel: a view 4 units wide on a 256-texel picture gives 1/64, so pixel column 64
    // lies 1 unit right of the view's left edge. Picture row 0 is taken as the view's lower edge.
    const float x = view.Width / float(picture.Width), y = view.Height / float(picture.Height);
    const Rect units{view.X + pixels->X * x, view.Y + pixels->Y * y, pixels->Width * x, pixels->Height * y};
    // One texel sent through the same conversion as the drawn area, so that Covers can scale its
    // tolerance to the texture's real resolution on the screen.
    const Rect texel = HostToScreen(fx->Host, InHost(*fx, {0, 0, x, y}));
    return Drawn{units, HostToScreen(fx->Host, InHost(*fx, units)), texel.Width};
}

/// It may swell outwards while it pulses, but leaves no part of the target uncovered.
Fit Covers(const Drawn& drawn, const Rect& padded)
{
    constexpr float pulse = 0.25f, smallest = 3, texels = 1.5f;
    // Texels of 4 px allow 6 px inwards; texels of 1 px would allow only 1.5, so the floor of 3 px
    // applies.
    const float inwards = std::max(smallest, texels * drawn.TexelPx);
    const auto [left, right, below, above] = Beyond(padded, drawn.Screen);
    // The side that falls shortest becomes the inward gap: sides of 5, -4, 2 and 1 give 4. It is
    // negative when the drawing reaches past the target on all sides.
    const float in = -std::min({left, right, below, above}), outX = std::max(left, right), outY = std::max(below, above);
    // Outward room grows with the target on each axis: 200 px of width and 3 px inwards allow 53
    // px on either side.
    const bool covers = in <= inwards && outX <= pulse * padded.Width + inwards && outY <= pulse * padded.Height + inwards;
    return {covers, Format("çizilen piksel kutusu hedefi kapsıyor (içe ≤ {0:0.#} px, nabız payı) — çizilen {1}, hedef {2}, "
                           "içe {3:0.#} px, dışa {4:0.#} / {5:0.#} px; ölçülen birim {6:0.###}…{7:0.###} × {8:0.###}…{9:0.###}",
                           inwards, R(drawn.Screen), R(padded), in, outX, outY, drawn.Units.X, drawn.Units.Right(), drawn.Units.Y,
                           drawn.Units.Top())};
}

Routine Check(Ref<Scenario> scenario, std::string what, Ref<ZelkW5UiHox> fx, Ref<Box> target, float padUnits)
{
    constexpr float frameTolerance = 2, settle = 0.6f;
    co_await Scenario::Frames(2);
    if (!fx || !target)
        co_return scenario->Fail(Format("{0}: efekt {1} / hedef {2} yok", what, bool(fx), bool(target)));
    const bool isDrawn = !Engine::Application::IsBatch();
    // The order of the two tests matters: without drawing the id is not inserted, so an effect is
    // marked only when its course is really sampled.
    if (isDrawn && Sampled.insert(fx->EffectId).second)
        co_await TellCourse(scenario, what, fx);
    else
        co_await Engine::RealSeconds(settle);
    // Tested again because the effect or the target may have gone during the wait, and both are
    // dereferenced below.
    if (!fx || !target)
        co_return scenario->Fail(what + ": efekt ölçüm sırasında gitti");

    const Rect area = ScreenRect(target);
    const float padPx = padUnits * PxPerUnit(fx->Host);
    const std::optional<Rect> frame = FrameScreen(fx);
    // The empty rectangle only lets the message be built when there is no frame; the check below
    // still fails through its own test of `frame`.
    const Fit fit = Fits(frame.value_or(Rect()), area, padPx, frameTolerance);
    scenario->Check(frame && fit.Passes,
                    Format("{0}: {1} vurgu çerçevesi hedefin dünya dikdörtgeninde ±2 px — {2} (nW {3:0.##} × nH {4:0.##})", what,
                           fx->EffectId, fit.Why, fx->NW, fx->NH));
    if (!isDrawn)
        co_return scenario->Skip(what + ": çizilen piksel kutusu", "çizim kapalı");

    co_await Scenario::DrawnFrame();
    const std::optional<Drawn> drawn = PixelScreen(fx);
    if (!drawn)
        co_return scenario->Fail(what + ": efekt dokusunda çizim yok");
    const Fit covers = Covers(*drawn, Padded(area, padPx));
    scenario->Check(covers.Passes, what + ": " + covers.Why);
}

}
