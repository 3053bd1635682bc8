/*
 * Turns names, bars and interface graphics into rectangles in the pixels of the camera's picture,
 * and counts the pixels of a colour inside them. Names are projected through the camera, while
 * boxes on a canvas are scaled from canvas units; both end in the same coordinates, so that
 * Overlap can compare them. The measurement uses these rectangles to decide which names can be
 * judged and what hides them. Nothing is kept between calls.
 */
#include "SelfTests/Graphics/ZelkPlakaTitremeTest.h"

#include "Base/Numbers.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Client/ZelkHud.h"
#include "Game/Units/ZelkLabel.h"
#include "SelfTests/Pixels.h"

#include <array>

namespace Zelk::SelfTests {

using Engine::Node;
using Engine::Ref;
using Engine::Vec3;
using Engine::Ui::Box;
using Engine::Ui::Canvas;
using Engine::Ui::Graphic;

namespace {

constexpr std::string_view MonsterBars = "CanavarCubuklari", BarPrefix = "HP_";

// Corners 0 and 2 are taken as opposite ones, lower left and upper right. The margin is added on
// both sides: from 10 to 50 with a margin of 1 gives X 9 and width 42.
Engine::Rect Around(const Box& box, const Engine::Camera& camera, float margin = 0)
{
    const std::array<Vec3, 4> corners = box.WorldCorners();
    const Canvas& canvas = *box.Canvas();
    const Base::Vec2 a = ZelkPlakaTitremeTest::CanvasToPixel(canvas, camera, corners[0]);
    const Base::Vec2 b = ZelkPlakaTitremeTest::CanvasToPixel(canvas, camera, corners[2]);
    return {a.X - margin, a.Y - margin, b.X - a.X + 2 * margin, b.Y - a.Y + 2 * margin};
}

float InheritedAlpha(const Node& of)
{
    float alpha = 1;
    // The walk starts at the parent, so a group on the node itself is not included. Nested groups
    // multiply: 0.5 within 0.5 leaves 0.25.
    for (Ref<Node> node = of.Parent(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>())
            alpha *= group->Alpha();
    return alpha;
}

bool IsMonsterBar(const Node& of)
{
    for (Ref<Node> node = of.Parent(); node; node = node->Parent())
        if (node->Name == MonsterBars)
            return true;
    return false;
}

/// The developers' panel, else whose ancestor lies directly on the canvas.
std::string OwnerOf(const Graphic& graphic)
{
    const Node& own = graphic.MyNode();
    if (const auto hud = own.FindAbove<Game::ZelkHud>(); hud && hud->status)
        if (own.IsBelow(hud->status->MyNode()) || (hud->hint && own.IsBelow(hud->hint->MyNode())))
            return "hata ayıklama paneli";
    const Node& root = graphic.Canvas()->Root()->MyNode();
    const Node* top = &own;
    // Climbs until the next step would be the canvas itself. A graphic that lies directly on the
    // canvas is its own owner.
    while (top->Parent() && top->Parent().Get() != &root)
        top = top->Parent().Get();
    return top->Name;
}

}

Scenario::Vec2 ZelkPlakaTitremeTest::CanvasToPixel(const Canvas& canvas, const Engine::Camera& camera, const Vec3& p)
{
    const Box& root = canvas.Root()->Box();
    const Rect units = root.Area(), pixels = camera.PixelRect();
    // In the root's own space the step to pixels is a plain scale and shift. With units from -960
    // and 1920 wide on a picture 1280 wide, 0 becomes 1280 / 1920 * 960 = 640.
    const Vec3 q = root.MyNode().ToLocal(p);
    return {pixels.X + pixels.Width / units.Width * (q.X - units.X), pixels.Y + pixels.Height / units.Height * (q.Y - units.Y)};
}

ZelkPlakaTitremeTest::TextPlace ZelkPlakaTitremeTest::TextRect(const Engine::Camera& camera, const Engine::Ui::WorldLabel& text,
                                                               int32_t w, int32_t h)
{
    constexpr float margin = 2;
    const auto [c, e] = text.LocalBounds();
    // Text without extent has no place; the empty rectangle that comes back overlaps nothing.
    if (e.X <= 0 || e.Y <= 0)
        return {};
    // Both start far beyond the picture on the wrong side, so the first corner replaces them.
    Vec2 least{float(w) * 1000, float(h) * 1000}, most = least * -1;
    // The four corners are projected one by one because perspective and tilt can make any of them
    // the outermost.
    for (const float y : {c.Y - e.Y, c.Y + e.Y})
        for (const float x : {c.X - e.X, c.X + e.X}) {
            const Vec3 at = camera.WorldToScreen(text.MyNode().ToWorld({x, y, 0}));
            // A corner outside the near and far planes has no usable position on the picture, so
            // the whole name is given up.
            if (at.Z <= camera.Near || at.Z >= camera.Far)
                return {};
            least = {std::min(least.X, at.X), std::min(least.Y, at.Y)};
            most = {std::max(most.X, at.X), std::max(most.Y, at.Y)};
        }
    // The rectangle is returned even when it sticks out of the picture. The second value says
    // whether it lies wholly inside with 2 pixels to spare.
    return {{least.X, least.Y, most.X - least.X, most.Y - least.Y},
            least.X >= margin && least.Y >= margin && most.X <= float(w) - margin && most.Y <= float(h) - margin};
}

std::vector<std::pair<std::string, Engine::Rect>> ZelkPlakaTitremeTest::BarRects(const Engine::Camera& camera)
{
    std::vector<std::pair<std::string, Rect>> bars;
    for (const Ref<Canvas>& canvas : Canvas::Roots())
        for (const Ref<Box>& box : canvas->MyNode().All<Box>())
            if (box->MyNode().Name.starts_with(BarPrefix))
                bars.emplace_back(box->MyNode().Name, Around(*box, camera, 1));
    return bars;
}

std::vector<ZelkPlakaTitremeTest::HudRect> ZelkPlakaTitremeTest::HudRectsNamed(const Engine::Camera& camera, int32_t w, int32_t h)
{
    constexpr float faintest = 0.2f, smallest = 1;
    std::vector<HudRect> rects;
    for (const Ref<Canvas>& canvas : Canvas::Roots())
        for (const Ref<Graphic>& graphic : canvas->MyNode().All<Graphic>()) {
            // Alpha is the graphic's own times that of the groups above: 0.5 * 0.3 = 0.15 is too
            // faint to hide a name. Monster bars are left out because BarRects delivers them and
            // they would be counted twice.
            if (graphic->Color().A * InheritedAlpha(graphic->MyNode()) < faintest || IsMonsterBar(graphic->MyNode()))
                continue;
            const Rect rect = Around(graphic->Box(), camera);
            // What takes up more than half of the picture is left out, or a graphic laid over the
            // whole screen would rule out the names beneath it.
            if (rect.Width * rect.Height <= float(w * h) / 2 && rect.Width >= smallest && rect.Height >= smallest)
                rects.push_back({rect, OwnerOf(*graphic)});
        }
    return rects;
}

float ZelkPlakaTitremeTest::Overlap(const Rect& a, const Rect& b)
{
    // Callers read anything above zero as contact, so rectangles that lie apart must come back
    // from Common without an area.
    const Rect both = Engine::Common(a, b);
    return both.Width * both.Height;
}

int32_t ZelkPlakaTitremeTest::RedIn(const Engine::Picture& frame, const Rect& r, Pixel col, const std::vector<Rect>& skip)
{
    if (r.Width <= 0)
        return 0;
    // Cuts off the fraction, widens by one pixel and stays within the picture: a left edge at 10.7
    // starts at 9, a right edge at 20.2 ends at 21.
    const auto edge = [](float at, int by, int size) { return std::clamp(int(at) + by, 0, size - 1); };
    int32_t count = 0;
    for (int y = edge(r.Y, -1, frame.Height); y <= edge(r.Top(), 1, frame.Height); y++)
        for (int x = edge(r.X, -1, frame.Width); x <= edge(r.Right(), 1, frame.Width); x++) {
            const Vec2 middle{float(x) + 0.5f, float(y) + 0.5f};
            // The colour is whatever the caller passes, red or not. A pixel belongs to a covering
            // rectangle if its middle does, and is then not counted.
            if (Pixels::Distance(frame.At(x, y), col) < Pixels::Alike
                && std::ranges::none_of(skip, [&](const Rect& each) { return each.Contains(middle); }))
                count++;
        }
    return count;
}

/// Names bring their colour along in a tag.
Engine::Pixel ZelkPlakaTitremeTest::NameColor(const Game::ZelkLabel& label)
{
    constexpr std::string_view tag = "<color=#";
    constexpr size_t digits = 6;
    if (!label.text)
        return Pixel::Of(Game::ZelkLabel::MonsterRed);
    const std::string& text = label.text->Text();
    // A tag whose digits cannot be read, or that the text cuts short, is passed over and the next
    // one tried. "FF8000" gives 255, 128, 0.
    for (size_t at = text.find(tag); at != text.npos; at = text.find(tag, at + 1))
        if (const auto hex = Base::ParseHex(text.substr(at + tag.size(), digits)); hex && text.size() >= at + tag.size() + digits)
            return {uint8_t(*hex >> 16), uint8_t(*hex >> 8), uint8_t(*hex), 255};
    return Pixel::Of(label.text->Color());
}

bool ZelkPlakaTitremeTest::Gone(const std::vector<std::string>& st, size_t f)
{
    constexpr size_t soon = 3;
    // Looks at frame f and up to three after it, less at the end of the series. A plate that is
    // about to vanish may thus change its state without being blamed for it.
    const auto last = st.begin() + ptrdiff_t(std::min(f + soon + 1, st.size()));
    return std::any_of(st.begin() + ptrdiff_t(f), last,
                       [](const std::string& state) { return state == "yok" || state == "olu"; });
}

}
