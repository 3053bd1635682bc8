/*
 * Paints maps as flat pictures, the land first and what stands on it afterwards. MapPicture has
 * Land work out the colour of each pixel from heights, roads and lakes, lets Objects stamp crowns
 * and roofs over it, and sets the marks last so that nothing covers them. WorldPicture needs no
 * ground: its coast follows from a list of places on the page. Positions on the paint are shares
 * of the picture from 0 to 1 with y upwards, so metres and page units are divided before they are
 * drawn.
 */
#include "MapPictures.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

const Color Paper = Color::Of(224, 206, 160), Ink = Color::Of(70, 52, 36);
const Color Shallows = Color::Of(138, 188, 190), Deep = Color::Of(62, 118, 154), Stone = Color::Of(150, 134, 110);

// Matches the first ground layer of a plan. A name that fits none of the cases counts as grass and
// turns green.
Color CoverOf(const std::string& layer)
{
    return layer == "kar"             ? Color::Of(232, 234, 236)
           : layer == "kaya"          ? Color::Of(164, 152, 138)
           : layer.starts_with("kum") ? Color::Of(222, 200, 142)
                                      : Color::Of(146, 170, 96);
}

/// Lit from the north-west, with a line every few metres of height.
Color Land(const Ground& ground, Vec2 at, float pixel)
{
    constexpr float contourEvery = 4;
    const float height = ground.Height(at);
    // Height differences over two metres, halved: the rise per metre towards the east in X and
    // towards the north in Y.
    const Vec2 slope{(ground.Height(at + Vec2{1, 0}) - ground.Height(at - Vec2{1, 0})) / 2,
                     (ground.Height(at + Vec2{0, 1}) - ground.Height(at - Vec2{0, 1})) / 2};
    Color color = Lerp(CoverOf(ground.Plan.Layers[Ground::Grass]), Paper, 0.55f * Clouds(at.X / 26, at.Y / 26, 4096, 3));
    color = Lerp(color, Stone, Smooth(0.35f, 0.8f, slope.Length()));

    // The height left to the nearest multiple of four, divided by the slope, is the distance to
    // the contour on the map. At height 9 and slope 0.5 that is 1 / 0.5 = 2 metres. The lower
    // limit keeps level ground from dividing by zero.
    const float toContour = std::abs(std::remainder(height, contourEvery)) / std::max(slope.Length(), 0.02f);
    color = Lerp(color, Ink, 0.12f * Smooth(pixel, 0, toContour));
    // Distances below zero lie within the road. The dark edge reaches two pixels outwards, and the
    // light surface is mixed in over the first pixel inwards.
    if (const float toRoad = ground.ToRoad(at); toRoad < 2 * pixel)
        color = Lerp(Lerp(color, Ink, 0.35f * Smooth(2 * pixel, 0, toRoad)), Color::Of(236, 216, 168), Smooth(0, -pixel, toRoad));
    // Ground that rises to the east or falls to the north faces the light. A slope of 0.2 and -0.2
    // gives 1 + 0.55 * 0.4 = 1.22; the clamp keeps cliffs from turning black or white.
    color = Shade(color, std::clamp(1 + 0.55f * (slope.X - slope.Y), 0.62f, 1.25f));

    const float shore = height + 1.6f * (Clouds(at.X / 9, at.Y / 9, 4096, 3, 5) - 0.5f);    // waves as a pen would draw them
    // A lake's corners only bound it; within them the water ends where the wavering shore height
    // reaches the surface. The colour fades in over the first 0.2 of depth and is darkest from 3.5
    // on.
    for (const Lake& lake : ground.Lakes)
        if (at.X > lake.From.X && at.Y > lake.From.Y && at.X < lake.To.X && at.Y < lake.To.Y && shore < lake.Surface)
            color =
                Lerp(color, Lerp(Shallows, Deep, Smooth(0, 3.5f, lake.Surface - shore)), Smooth(0, 0.2f, lake.Surface - shore));
    return color.WithAlpha(1);
}

void Crown(Paint& paint, Vec2 at, Vec2 radius, const Color& color)
{
    // The shadow goes first and is shifted to the south-east, away from the light, so that the
    // crown covers most of it.
    paint.Spot(at + radius * Vec2{0.35f, -0.35f}, radius, 0, Ink.WithAlpha(0.3f));
    paint.Spot(at, radius, 0, [&](float u, float v) { return Shade(color, 1 + 0.25f * (v - u)).WithAlpha(1); });
}

void Roof(Paint& paint, Vec2 at, Vec2 half, const Color& color, float pixel)
{
    // The outline is one pixel wide towards the light and two pixels on the sides away from it,
    // which makes the roof look raised.
    paint.Box(at.X - half.X - pixel, at.Y - half.Y - 2 * pixel, at.X + half.X + 2 * pixel, at.Y + half.Y + pixel, Ink);
    paint.Box(at.X - half.X, at.Y - half.Y, at.X + half.X, at.Y + half.Y, Shade(color, 0.78f));
    // The ridge follows the longer side. A roof of 5 by 4 is lit on its northern half, a bridge of
    // 1.8 by 6 on its western half.
    const Vec2 lit = half.X > half.Y ? Vec2{half.X, 0} : Vec2{0, -half.Y};    // the half towards the light
    paint.Box(at.X - half.X, at.Y + lit.Y, at.X + lit.X, at.Y + half.Y, color);
}

void Objects(Paint& paint, const Ground& ground)
{
    // The values count on, so Bridge is 9104 and Pavilion 9106. They have to agree with the keys
    // of Looks in Maps.cpp; a unit with an id that has no case below is not drawn.
    enum Actor : uint32_t { Tree = 9001, Pine, Rock, House = 9101, Well, Wall, Bridge, Pagoda, Pavilion };
    const bool isBare = ground.Plan.Layers[Ground::Grass] == "kaya";    // what stands there is dead, or stone
    const float metre = 1 / float(ground.Map.Width()), pixel = 1 / float(paint.Width);
    for (const auto& unit : ground.Map.Units()) {
        const Vec2 at = Vec2{unit.Root.M41, unit.Root.M43} * metre, round = Vec2{1, 1} * (unit.Scaling.X * metre);
        // Boxes cannot be turned, so a unit that stands nearer to a quarter turn than to none has
        // its two sides swapped instead.
        const auto turned = [&](float across, float along) {
            return (std::abs(std::sin(unit.Dir)) > 0.7f ? Vec2{along, across} : Vec2{across, along}) * metre;
        };
        switch (unit.ActorId) {
        case Tree: Crown(paint, at, round * (isBare ? 1.2f : 2.4f), isBare ? Stone : Color::Of(92, 134, 68)); break;
        case Pine: Crown(paint, at, round * 2, Color::Of(58, 104, 76)); break;
        case Rock: Crown(paint, at, round * 1.2f, Stone); break;
        case Well: Crown(paint, at, round * 1.5f, Deep); break;
        case House: {
            // The colour hangs on the place alone, so a house keeps it from run to run.
            const bool isBlue = int(unit.Root.M41) % 3 != 0;
            Roof(paint, at, turned(5, 4), isBlue ? Color::Of(92, 138, 186) : Color::Of(198, 118, 78), pixel);
            break;
        }
        case Wall: Roof(paint, at, turned(4, 1), Stone, pixel); break;
        case Bridge: Roof(paint, at, turned(1.8f, 6), Color::Of(186, 136, 88), pixel); break;
        case Pagoda:
        case Pavilion: Roof(paint, at, turned(3.5f, 3.5f), Color::Of(190, 78, 58), pixel); break;
        }
    }
}

}

Paint MapPicture(const Ground& ground)
{
    const float metres = float(ground.Map.Width());
    // A map of 512 metres still gets the smaller picture, at 1.5 pixels per metre.
    const int side = metres > 512 ? 1024 : 768;
    Paint paint(side, side);
    paint.Each([&](float x, float y, const Color&) { return Land(ground, Vec2{x, y} * metres, metres / float(side)); });
    Objects(paint, ground);
    // The marks are measured in metres, so they take up a larger share of the picture on a small
    // map.
    const auto mark = [&](Vec2 at, const Color& core, const Color& rim) {
        paint.Spot(at / metres, Vec2{4.5f, 4.5f} / metres, 0,
                   [&](float u, float v) { return Lerp(core, rim, Smooth(0.2f, 0.8f, std::hypot(u, v))); });
    };
    for (const auto& gate : ground.Map.Links())
        mark({gate.CenterX(), gate.CenterZ()}, Color::Of(226, 248, 255), Color::Of(40, 104, 214));
    for (const auto& life : ground.Map.Territories())    // where the dead come back
        mark({life.X(), life.Z()}, Color::Of(255, 240, 176), Color::Of(196, 48, 40));
    return paint;
}

Paint WorldPicture()
{
    // In the units of the page, from its upper left corner: the feet of its banners, and the roads between them.
    constexpr Vec2 page{686, 516};
    // The page goes on below this line; there the picture stays transparent.
    constexpr float painted = 458;
    constexpr Vec2 mountain{176, 119}, lake{226, 142}, plain{285, 138}, island{390, 151}, capital{431, 233}, grove{405, 320},
        town{485, 320}, garden{556, 355}, jade{129, 217};
    constexpr std::pair<Vec2, Vec2> roads[] = {{town, plain},    {town, capital},  {town, island},   {plain, lake},
                                               {lake, mountain}, {mountain, jade}, {capital, grove}, {island, garden}};
    // The page counts downwards and the paint upwards, hence the flipped Y.
    const auto share = [&](Vec2 at) { return Vec2{at.X / page.X, 1 - at.Y / page.Y}; };
    // Each place gives 1 at its foot and 0 at 150 units away. The logarithm of the summed
    // exponentials follows the largest of these values smoothly; two equal ones add only ln 2 / 8,
    // about 0.09. Below zero is sea.
    const auto height = [&](Vec2 at) {
        float land = 0;
        for (const Vec2& place : {mountain, lake, plain, island, capital, grove, town, garden, jade, Vec2{110, 90},
                                  Vec2{110, 330}, Vec2{230, 280}, Vec2{590, 180}, Vec2{440, 70}})
            land += std::exp(8 * (1 - (at - place).Length() / 150));    // the highest counts, without a crease
        return std::log(land) / 8 - 1.02f + 0.95f * Clouds(at.X / 70, at.Y / 70, 4096, 5, 7);
    };

    Paint paint(int(page.X) * 2, int(page.Y) * 2);
    paint.Each([&](float x, float y, const Color&) {
        const Vec2 at{x * page.X, (1 - y) * page.Y};
        const float toEdge = std::min({at.X, at.Y, page.X - at.X, painted - at.Y});
        if (toEdge < 0)
            return Ink.WithAlpha(0);
        // Compares with the point one unit to the right and down the page, so land that rises that
        // way faces the upper left and gets brighter.
        const float here = height(at), light = (height(at + Vec2{1, 1}) - here) * 14;
        const Color sea = Lerp(Lerp(Shallows, Paper, 0.35f), Deep, 0.7f * Smooth(0, -0.5f, here));
        const Color land =
            Lerp(Lerp(Paper, Color::Of(150, 170, 104), Smooth(0.02f, 0.2f, here)), Stone, Smooth(0.34f, 0.55f, here));
        Color color = here < 0 ? sea : Shade(land, std::clamp(1 + light, 0.75f, 1.2f));
        // The coast is inked on both sides of height zero. The comparison at the end counts as 0
        // or 1, so only the sea darkens towards the edge.
        color = Lerp(color, Ink, 0.7f * Smooth(0.012f, 0, std::abs(here)) + 0.45f * Smooth(26, 0, toEdge) * (here < -0.012f));
        return (toEdge < 3 ? Color::Of(176, 138, 70) : color).WithAlpha(1);
    });
    const Vec2 unit{1 / page.X, 1 / page.X};
    for (const auto& [from, to] : roads) {
        const Vec2 way = to - from;
        for (float done = 0; done < way.Length(); done += 6) {
            const float t = done / way.Length();
            // Bends the road sideways by a tenth of its length at the middle and not at all at its
            // ends. Between town and plain, some 270 units, that makes 27.
            const Vec2 bow = Vec2{way.Y, -way.X} * (0.1f * std::sin(t * std::numbers::pi_v<float>));
            paint.Spot(share(from + way * t + bow), unit * 1.3f, 0, Color::Of(140, 52, 38));
        }
        // Comes after the dots of this road, so that the banner's foot covers where they begin and
        // end.
        for (const Vec2& end : {from, to})
            Crown(paint, share(end + Vec2{0, 3}), unit * 4.5f, Color::Of(176, 58, 42));
    }
    return paint;
}

}
