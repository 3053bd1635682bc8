/*
 * Renders the same camera twice in a row, with the grey of death suspended and then active, and
 * compares the two results pixel by pixel. The constructor takes all four pictures: the world
 * alone through a render pass, and the whole screen with the interface. The const methods then
 * measure areas of the world pictures. Check combines them with the screen pictures to judge the
 * world, the player's own character, the HUD and the revival panel.
 */
#include "SelfTests/Fights/GreyPictures.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Pass.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkW5ReliveUi.h"

namespace Zelk::SelfTests {

using Engine::Picture;
using Engine::Pixel;
using Engine::Rect;
using Grafik::ZelkOlumGri;

namespace {

// Shrinks the area on all four sides, so that pixels on the border don't count.
Rect Within(const Rect& rect, float margin)
{
    return {rect.X + margin, rect.Y + margin, rect.Width - 2 * margin, rect.Height - 2 * margin};
}

/// Where no units stand.
std::pair<Rect, Rect> World(const Picture& picture)
{
    // Two strips at the sides: in a picture of 1920 x 1080 they span x 77 to 538 and x 1382 to
    // 1843, both at y 324 to 756.
    const float width = float(picture.Width), height = float(picture.Height);
    return {{0.04f * width, 0.3f * height, 0.24f * width, 0.4f * height},
            {0.72f * width, 0.3f * height, 0.24f * width, 0.4f * height}};
}

bool IsAlike(Pixel a, Pixel b)
{
    // Each channel may differ by 6 of 255, so that rounding in the shader or the texture doesn't
    // count as another colour.
    constexpr int rounding = 6;
    return std::abs(a.R - b.R) <= rounding && std::abs(a.G - b.G) <= rounding && std::abs(a.B - b.B) <= rounding;
}

/// Keeps the world as it is when all its colours are done, right before the interface comes over it.
class WorldPass : public Engine::Pass {
public:
    explicit WorldPass(std::shared_ptr<Engine::RenderTexture> world)
        : Pass(601, "world without the interface"), World(std::move(world))
    {}
    void Run(Engine::CameraFrame& frame) override
    {
        // The copy goes to World, not to the screen; the colours are then taken from the frame as
        // they stand when this pass runs.
        frame.DrawInto(World);
        frame.Copy(frame.Color());
    }
    std::shared_ptr<Engine::RenderTexture> World;
};

}

GreyPictures::GreyPictures(const Scenario& by) : Value(ZelkOlumGri::State.Value)
{
    Engine::Camera& camera = *by.client->cam;
    const Engine::Vec2 size = camera.PixelRect().Size();
    WorldPass pass(std::make_shared<Engine::RenderTexture>(int(size.X), int(size.Y), 0));
    // The callback holds pass by reference. hook is declared after pass and so is destroyed before
    // it. Other cameras that render meanwhile must not enqueue the pass, hence the comparison of
    // addresses.
    const auto hook = Engine::Camera::BeforeRender.Subscribe([&](Engine::Camera& drawn) {
        if (&drawn == &camera)
            camera.Enqueue(pass);    // after the grey, which was there before
    });
    const auto draw = [&](bool grey, Picture& world, Picture& screen) {
        ZelkOlumGri::TestSuspend = !grey;
        camera.Render();
        // Both draws share one render texture, so it has to be read before the next draw
        // overwrites it.
        world = pass.World->Read();
        screen = Pixels::SeenBy(camera);
    };
    // Colour first, grey second: this order also leaves TestSuspend at false, with the grey
    // switched on again.
    draw(false, Colour, _colourScreen);
    draw(true, Grey, _greyScreen);
}

double GreyPictures::AsWanted(const Rect& area, bool grey) const
{
    // The area is cut to the picture. If nothing is left of it, the share is 0, which also avoids
    // a division by zero.
    int64_t count = 0, alike = 0;
    for (int y = std::max(int(area.Y), 0); y < std::min(int(area.Top()), Colour.Height); y++)
        for (int x = std::max(int(area.X), 0); x < std::min(int(area.Right()), Colour.Width); x++, count++) {
            const Pixel before = Colour.At(x, y);
            // With grey set, the colour picture is put through the formula on the CPU and compared
            // with what was rendered; otherwise the pixel has to be unchanged.
            alike += IsAlike(grey ? Pixel::Of(ZelkOlumGri::Apply(before.ToColor(), Value)) : before, Grey.At(x, y));
        }
    return count == 0 ? 0 : double(alike) / double(count);
}

bool GreyPictures::Keeps(const Rect& area) const
{
    // Colourfulness is the gap between a pixel's highest and lowest channel: (200, 120, 80) has
    // 120, a pure grey has 0.
    const auto strongest = [&](const Picture& picture) {
        int most = 0;
        for (int y = std::max(int(area.Y), 0); y < std::min(int(area.Top()), picture.Height); y++)
            for (int x = std::max(int(area.X), 0); x < std::min(int(area.Right()), picture.Width); x++) {
                const Pixel& pixel = picture.At(x, y);
                most = std::max(most, std::max({pixel.R, pixel.G, pixel.B}) - std::min({pixel.R, pixel.G, pixel.B}));
            }
        return most;
    };
    const int before = strongest(Colour);
    // Three fifths of the strongest colour must remain: of 120 at least 72. An area that had no
    // colour to begin with gives false.
    return before > 0 && 5 * strongest(Grey) >= 3 * before;    // half grey is grey, too
}

bool GreyPictures::KeepsLetters(const Rect& area) const
{
    const float size = float(Colour.Height) / 1080;
    // The number of pixels grows with the area of the picture: 30 at a height of 1080, 120 at
    // 2160. Below a height of about 197 it comes to 0, and the result is false.
    const size_t letters = size_t(30 * size * size);
    std::vector<std::pair<int, bool>> pixels;
    for (int y = std::max(int(area.Y), 0); y < std::min(int(area.Top()), Colour.Height); y++)
        for (int x = std::max(int(area.X), 0); x < std::min(int(area.Right()), Colour.Width); x++) {
            const Pixel pixel = Colour.At(x, y);
            pixels.emplace_back(pixel.R + pixel.G + pixel.B, IsAlike(pixel, Grey.At(x, y)));
        }
    // Brightest first; the letters are taken to be the brightest pixels of the area, and each one
    // that is kept has to be unchanged.
    std::ranges::sort(pixels, std::greater());
    pixels.resize(std::min(pixels.size(), letters));
    return !pixels.empty() && std::ranges::all_of(pixels, &std::pair<int, bool>::second);
}

double GreyPictures::WorldIsGrey() const
{
    const auto [left, right] = World(Colour);
    return (AsWanted(left, true) + AsWanted(right, true)) / 2;
}

double GreyPictures::WorldAlike(const Picture& a, const Picture& b)
{
    const auto [left, right] = World(a);
    // The mean over both strips: if 0.1 and 0.3 of them changed, 0.8 is alike.
    return 1 - (Pixels::Compare(a, b, left).Changed + Pixels::Compare(a, b, right).Changed) / 2;
}

void GreyPictures::Check(Scenario& by, const std::string& what) const
{
    constexpr double mostOfIt = 0.85, untouched = 3;
    by.Check(WorldIsGrey() >= mostOfIt,
             Base::Format(
                 "{0}: dünya pikselleri = orijinal formül (v {1:0.000}): %{2:0} eşleşiyor (≥ %85; hareketli pikseller dışında)",
                 what, Value, 100 * WorldIsGrey()));
    // Keeps asks for three fifths of the colour. While Value is 0.6 or more, even a greyed
    // character could pass it, so the check would tell nothing.
    if (const auto& self = by.client->Self; self && Value < 0.6f) {
        constexpr float belt = 0.9f, half = 6;
        const Engine::Vec3 at = by.client->cam->WorldToScreen(self->MyNode().WorldPosition() + Engine::Vec3{0, belt, 0});
        // In death mode the player's own character has to lose its colour; otherwise it has to
        // keep it while the world around it is grey.
        const bool isDead = ZelkOlumGri::State.DeathMode;
        by.Check(Keeps({at.X - half, at.Y - half, 2 * half, 2 * half}) != isDead,
                 what + (isDead ? ": kendi karakterim de gri" : ": kendi karakterim renkli (maskeli)"));
    }
    const auto stays = [&](const Engine::Ref<Engine::Ui::Box>& box, const char* text) {
        const double change = Pixels::Compare(_colourScreen, _greyScreen, Within(Judges::ScreenRect(box), 2)).Mean;
        by.Check(box && change < untouched, Base::Format(text, what, change));
    };
    stays(Eyes::Find("Oyuncu/Maske"), "{0}: W5 portre (HUD) griden etkilenmiyor (ort. fark {1:0.0}/255)");
    // The panel is judged only while it is open, by the rectangle of whichever of its two forms is
    // shown.
    const auto panel = UI::ZelkW5ReliveUi::Instance;
    if (panel->Open())
        stays(panel->NormalOpen() ? panel->NormalRect() : panel->RedRect(),
              "{0}: diriliş penceresi renkli (ort. fark {1:0.0}/255)");
}

}
