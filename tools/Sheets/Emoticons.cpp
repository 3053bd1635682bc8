// The round faces of the chat.
#include "Look.h"

#include <algorithm>
#include <cmath>

namespace Sheets {

namespace {

constexpr Color Skin{1, 0.86f, 0.32f, 1}, SkinLow{0.96f, 0.62f, 0.13f, 1}, Flushed{1, 0.5f, 0.3f, 1},
    FlushedLow{0.8f, 0.2f, 0.12f, 1}, Stroke{0.3f, 0.15f, 0.05f, 1}, Red{0.92f, 0.18f, 0.25f, 1}, Tear{0.35f, 0.72f, 1, 1},
    White{1, 1, 1, 1};
// Nothing here is scaled, and some parts are placed around brush.Middle() and others around {24,
// 24}. They only meet on a brush of 48 by 48.
constexpr float Side = 48;    // that all places are given for
constexpr Vec2 LeftEye{16.5f, 20}, RightEye{31.5f, 20};

/// A piece of a ring: its lower half, or with `bend` -1 its upper one.
Shape Arc(const Vec2& middle, float radius, float bend, float width = 2.6f)
{
    // Keeps only what lies more than 0.3 radii from the middle, so that the ends turn up less. The
    // smile, at 25 with radius 12.5, starts at 28.75.
    const float cut = radius * 0.3f;
    return Common(Rim(Disc(middle, radius), width), Box({0, bend > 0 ? middle.Y + cut : middle.Y - cut - Side, Side, Side}));
}

Shape Heart(const Vec2& middle, float size)
{
    const auto at = [&](float x, float y) { return middle + Vec2{x, y} * size; };
    // Two discs make the lobes and a four-cornered piece the point. The heart reaches about 1.03
    // sizes to each side of its middle.
    return Both(Both(Disc(at(-0.48f, -0.3f), size * 0.55f), Disc(at(0.48f, -0.3f), size * 0.55f)),
                Polygon({at(-0.92f, 0.03f), at(0, -0.2f), at(0.92f, 0.03f), at(0, 0.98f)}));
}

Shape Drop(const Vec2& middle)
{
    // `middle` is that of the round part; the tip is 7.5 above it.
    return Both(Disc(middle, 3.4f), Polygon({middle + Vec2{-3, -1.5f}, middle + Vec2{0, -7.5f}, middle + Vec2{3, -1.5f}}));
}

void Face(Brush& brush, const Color& high, const Color& low)
{
    // The darker disc is 1.2 larger than the face over it, and that rim is the outline.
    brush.Fill(Disc(brush.Middle(), 22.5f), Shade(low, 0.6f));
    brush.Fill(Disc(brush.Middle(), 21.3f), Down(8, high, 46, low));
    brush.Fill(Oval({24, 10}, {11, 5}), Down(5, White.WithAlpha(0.55f), 15, White.WithAlpha(0)));
}

// `eye` is a plain function pointer, so a lambda passed here can't capture anything.
void Eyes(Brush& brush, Shape (*eye)(const Vec2& at), const Color& color = Stroke)
{
    brush.Fill(Both(eye(LeftEye), eye(RightEye)), color);
}
Shape OpenEye(const Vec2& at) { return Oval(at, {2.7f, 4}); }
// The visible piece of an upper arc lies above its middle, so the middle is moved down to bring
// the piece back to the eye's place.
Shape GladEye(const Vec2& at) { return Arc(at + Vec2{0, 3.5f}, 5.5f, -1); }

void Laugh(Brush& brush, float depth)
{
    // The lower half of an oval, cut level at 28; a depth of 9 reaches down to 37 and one of 13 to
    // 41.
    const Shape mouth = Common(Oval({24, 28}, {12, depth}), Box({0, 28, Side, Side}));
    brush.Fill(mouth, Stroke);
    // The teeth: the mouth made smaller by 1.2, down to 32, so a dark edge stays around them.
    brush.Fill(Common(Grown(mouth, -1.2f), Box({0, 0, Side, 32})), White);
}

// Found by name, so the order of the rows has no effect on what is painted over what.
const std::pair<std::string_view, void (*)(Brush&)> Features[] = {
    {"face", [](Brush& brush) { Face(brush, Skin, SkinLow); }},
    {"redface", [](Brush& brush) { Face(brush, Flushed, FlushedLow); }},
    {"eyes", [](Brush& brush) { Eyes(brush, OpenEye); }},
    {"glad", [](Brush& brush) { Eyes(brush, GladEye); }},
    {"shut", [](Brush& brush) { Eyes(brush, [](const Vec2& at) { return Arc(at - Vec2{0, 2}, 5.5f, 1); }); }},
    {"wink", [](Brush& brush) { brush.Fill(Both(OpenEye(LeftEye), GladEye(RightEye)), Stroke); }},
    {"wide",
     [](Brush& brush) {
         // The white must come before the pupils, which would vanish beneath it.
         Eyes(brush, [](const Vec2& at) { return Disc(at, 6); }, White);
         Eyes(brush, [](const Vec2& at) { return Disc(at, 2.8f); });
     }},
    {"hearts", [](Brush& brush) { Eyes(brush, [](const Vec2& at) { return Heart(at, 6); }, Red); }},
    {"glasses",
     [](Brush& brush) {
         // The box cuts off the ovals above 16, which gives the lenses a flat top where the bar
         // joins them.
         Eyes(brush, [](const Vec2& at) { return Common(Oval(at - Vec2{0, 1}, {7, 7}), Box({0, 16, Side, Side})); }, Black);
         brush.Fill(Line({5, 17}, {43, 17}, 2.6f), Black);
     }},
    {"frown", [](Brush& brush) { brush.Fill(Both(Line({11, 12}, {21, 17}, 3), Line({37, 12}, {27, 17}, 3)), Stroke); }},
    {"blush", [](Brush& brush) { brush.Fill(Both(Oval({11, 28}, {5, 3.5f}), Oval({37, 28}, {5, 3.5f})), Red.WithAlpha(0.55f)); }},
    {"smile", [](Brush& brush) { brush.Fill(Arc({24, 25}, 12.5f, 1), Stroke); }},
    {"sad", [](Brush& brush) { brush.Fill(Arc({24, 40}, 10, -1), Stroke); }},
    {"flat", [](Brush& brush) { brush.Fill(Line({17, 34}, {31, 32}, 2.8f), Stroke); }},
    {"oh", [](Brush& brush) { brush.Fill(Oval({24, 35}, {4.2f, 5}), Stroke); }},
    {"grin", [](Brush& brush) { Laugh(brush, 9); }},
    {"laugh", [](Brush& brush) { Laugh(brush, 13); }},
    {"tongue", [](Brush& brush) { brush.Fill(Box({19.5f, 33, 9, 10.5f}, 4), Red); }},
    {"tears", [](Brush& brush) { brush.Fill(Both(Drop({12, 31}), Drop({36, 31})), Tear); }},
    {"fallen", [](Brush& brush) { brush.Fill(Both(Drop({10, 39}), Drop({38, 39})), Tear); }},
    {"sweat", [](Brush& brush) { brush.Fill(Drop({40, 14}), Tear); }},
    {"snore",
     [](Brush& brush) {
         brush.Fill(Both(Both(Line({34, 3}, {44, 3}, 3), Line({44, 3}, {34, 13}, 3)), Line({34, 13}, {44, 13}, 3)), Water);
     }},
    {"heart", [](Brush& brush) { brush.Fill(Heart(brush.Middle(), 18), Down(6, {1, 0.42f, 0.45f, 1}, 42, Shade(Red, 0.8f))); }},
    {"beat", [](Brush& brush) { brush.Fill(Heart(brush.Middle(), 22), Down(2, {1, 0.42f, 0.45f, 1}, 46, Shade(Red, 0.8f))); }},
    {"star", [](Brush& brush) { brush.Fill(Star({24, 26}, 23), Down(4, Skin, 44, SkinLow)); }},
};

/// "emoticon face eyes smile": its features, one over the other.
const Look emoticon("emoticon", [](Brush& brush, std::string_view features) {
    // The loop ends because FirstWord takes each word off `features`. Words are painted in the
    // order given, so a face must come before its eyes and mouth or it would cover them.
    while (!features.empty()) {
        const std::string_view name = FirstWord(features);
        const auto feature = std::ranges::find(Features, name, [](const auto& each) { return each.first; });
        // A name that isn't in the table is drawn as a look of its own on the same brush, so other
        // looks can be mixed in with the features.
        if (feature == std::end(Features))
            Look::Draw(name, brush);
        else
            feature->second(brush);
    }
});

}

}
