/*
 * Turns what the stage's camera sees into PNG files with a clear ground. Save is the way in:
 * without effects it takes one shot of the body's layer; with them it adds a second shot that also
 * holds the effects' layer, and Blend works out colour and alpha from the two. Blend also counts
 * the shining pixels beside the body into _lit, by which Film decides when a tail has gone dark.
 */
#include "SelfTests/Hud/ZelkW5CharStudio.h"
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "UI/W5Kit/ZelkW5Motion.h"

#include <cmath>
#include <filesystem>

namespace Zelk::SelfTests {

using Engine::Pixel;

namespace {

enum : uint32_t { BodyLayer = 0, EffectLayer = 1 };
constexpr float EdgeBand = 0.08f, GlowBand = 0.22f;    // shares of a side over which pictures fade

// Distance to the nearer border as a share of the band: with size 100 and band 0.08, pixel 0 gives
// 0 and pixel 4 gives 4 / 8 = 0.5.
float Ramp(int at, int size, float band)
{
    return UI::ZelkW5Motion::Smooth(float(std::min(at, size - 1 - at)) / (float(size) * band));
}

float Edge(const Engine::Picture& picture, int x, int y, float band)
{
    return Ramp(x, picture.Width, band) * Ramp(y, picture.Height, band);
}

bool HasHardEdges() { return Engine::Application::HasArgument("-zelkW5NoFeather"); }

}

Engine::Picture ZelkW5CharStudio::Shot(uint32_t layers) const
{
    _camera->LayerMask = layers;
    _camera->Render();
    return _camera->Target->Read();
}

void ZelkW5CharStudio::Feather(Picture& picture)
{
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            const float share = Edge(picture, x, y, EdgeBand);
            Pixel& pixel = picture.At(x, y);
            for (uint8_t* const channel : {&pixel.R, &pixel.G, &pixel.B, &pixel.A})
                *channel = uint8_t(float(*channel) * share);
        }
}

/// Effects add light, so their alpha says nothing: how bright they are is how much they cover.
void ZelkW5CharStudio::Blend(Picture& both, const Picture& body, float fade, int32_t& lit)
{
    constexpr float unseen = 1 / 255.0f, glowing = 0.03f, empty = 0.01f;
    const float overBody = FloatArg("-zelkW5FxOverBody", 0.4f);
    const bool hard = HasHardEdges();
    lit = 0;
    for (int y = 0; y < both.Height; y++)
        for (int x = 0; x < both.Width; x++) {
            Engine::Color colour = both.At(x, y).ToColor();
            const Engine::Color own = body.At(x, y).ToColor();
            // Effects are toned down over the body: at overBody 0.4 an opaque body pixel takes 40%
            // of the change they make, a half clear one 1 - 0.6 * 0.5 = 70%.
            if (own.A > 0 && overBody < 1)
                colour = Lerp(own, colour, 1 - (1 - overBody) * own.A);
            const float brightness = std::max({colour.R, colour.G, colour.B});
            const float bodyEdge = hard ? 1 : Edge(both, x, y, EdgeBand),
                        glowEdge = (hard ? 1 : Edge(both, x, y, GlowBand)) * fade;
            // Counted before edges and fade weigh in, so a fading tail isn't taken for a dark one.
            lit += brightness > glowing && own.A < empty;
            const float alpha = std::max(own.A * bodyEdge, brightness * glowEdge);
            // Divided by alpha, so that colour times alpha gives the wanted light again: beside
            // the body, brightness 0.5 with glowEdge 1 gives alpha 0.5 and gain 2. The test for
            // unseen pixels also keeps alpha 0 out of the division.
            const float gain = alpha < unseen ? 0 : (glowEdge + own.A * (bodyEdge - glowEdge)) / alpha;
            both.At(x, y) = alpha < unseen ? Pixel() : Pixel::Of({colour.R * gain, colour.G * gain, colour.B * gain, alpha});
        }
}

void ZelkW5CharStudio::Save(const std::string& file, bool withEffects, float fade)
{
    Picture picture;
    if (withEffects) {
        // Run for each picture, since effects may have appeared after the last one; a node still
        // on the body's layer would get into the body's shot.
        const auto raise = [](const auto& self, Node& node) -> void {
            node.Layer = EffectLayer;
            node.EachChild([&](Node& child) { self(self, child); });
        };
        for (const auto& effect : Engine::FindAll<Fx::ZelkFxEffect>())
            raise(raise, effect->MyNode());
        const Picture body = Shot(1u << BodyLayer);
        picture = Shot(1u << BodyLayer | 1u << EffectLayer);
        Blend(picture, body, fade, _lit);
    } else {
        picture = Shot(1u << BodyLayer);
        if (_effects && !HasHardEdges())
            Feather(picture);
    }
    const std::string path = std::filesystem::path(file).is_absolute() ? file : ShotPath(file);
    Base::Files::Write(path, picture.Png());
}

}
