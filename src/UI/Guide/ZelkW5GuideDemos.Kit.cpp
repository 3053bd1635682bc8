/*
 * Dresses boxes that already stand in place with images, edge lines and labels, and poses those
 * pieces for one moment of a demo. The dressing functions add children on each call, so a box
 * should be dressed once, while the pose functions change just colour, alpha, scale, position or
 * active state and can be called again for each moment. The small curves turn a time into a weight
 * from 0 to 1 that the poses take as their strength. Pieces that get scaled have their pivot moved
 * to the middle first, so that they grow and shrink on the spot.
 */
#include "UI/Guide/ZelkW5GuideDemos.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <numbers>

namespace Zelk::UI::ZelkW5GuideDemos {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr Color KeyFace{0.13f, 0.1f, 0.07f, 1};

// Expects a pivot in the upper left corner: a box of 40 by 20 at (10, -5) moves to (30, -15) and
// so covers the same area as before. Called twice, it would shift the box.
void PivotAtMiddle(const Rect& r)
{
    r->SetPivot(Middle);
    r->SetPosition(r->Position() + Vec2{r->Width() / 2, -r->Height() / 2});
}

Ref<Label> BoldCentered(const Rect& r, std::string_view text, float size, const Color& color)
{
    return Caption(r, text, {.size = size, .color = color, .bold = true, .align = Align::Midline});
}

}

// The least span of 0.0001 keeps a == b from dividing by zero; the result is then a jump from 0 to
// 1 right after a.
float Lin(float t, float a, float b) { return Base::Clamp01((t - a) / std::max(b - a, 0.0001f)); }

float S(float t, float a, float b)
{
    const float left = 1 - Lin(t, a, b);
    return 1 - left * left * left;
}

// Starts in the middle: with hz 1 it is 0.5 at t 0, 1 at 0.25 and 0 at 0.75.
float Wave(float t, float hz) { return 0.5f + 0.5f * std::sin(2 * Pi * hz * t); }

// Half a sine wave: with at 0.2 and len 0.4 it peaks at t 0.4 and is 0 outside 0.2 .. 0.6. The
// length must be above 0, as it is divided by.
float PressAt(float t, float at, float len) { return t >= at && t <= at + len ? std::sin(Pi * (t - at) / len) : 0; }

// ---- pieces

void Plate(const Rect& r)
{
    Img(r, Th().ink.WithAlpha(0.94f));
    Edges(r, Th().goldLo.WithAlpha(0.95f), 1, EdgeNames);
    Img(TopStrip("Isik", r, 2, 2, 1, 1), Th().goldHi.WithAlpha(0.18f));
}

void Head(const Rect& plate, std::string_view title)
{
    const Rect head = TopStrip("Baslik", plate, 1, 1, 1, 24);
    Img(head, Th().lacquer.WithAlpha(0.55f));
    Caption(Stretch("Yazi", head, 10, 0, 10, 0), Up(title), {.size = 12, .color = Th().gold, .spacing = 3});
}

Cap Key(const Rect& r, std::string_view label)
{
    PivotAtMiddle(r);
    Cap cap;
    cap.r = r;
    cap.edge = Img(r, Th().goldLo);
    cap.bg = Img(Stretch("Ic", r, 2, 2, 2, 4), KeyFace);
    // Counted in UTF-16 units and not in bytes, so that a letter outside ASCII still counts as
    // one: "Ş" gets size 17, "Esc" gets 12.
    cap.t = BoldCentered(Stretch("Yazi", r, 2, 0, 2, 3), label, Base::Utf16Length(label) < 3 ? 17 : 12, Th().goldHi);
    return cap;
}

Btn Button(const Rect& r, std::string_view label, bool primary)
{
    PivotAtMiddle(r);
    // This image fills the whole box; the fill inset by 1 leaves a line of it visible as the
    // border.
    Img(r, primary ? Th().gold : Th().line);
    const Color color = primary ? Th().goldHi : Th().txt;
    return {
        .r = r,
        .bg = Img(Stretch("Zemin", r, 1, 1, 1, 1), primary ? Color{0.35f, 0.24f, 0.08f, 1} : Th().ghostFill),
        .glow = Img(Stretch("Isik", r, 1, 1, 1, 1), Th().goldHi.WithAlpha(0)),
        .t = Caption(Stretch("Yazi", r, 4, 0, 4, 0), label, {.size = 12, .color = color, .align = Align::Midline, .spacing = 2})};
}

BarUi Bar(const Rect& r, const Color& c)
{
    const BarUi bar{Img(r, Color{0.04f, 0.03f, 0.02f, 1}), Filled(Stretch("Dolu", r, 1, 1, 1, 1), White(), c)};
    bar.fill->SetFillAmount(0);
    return bar;
}

Ref<Image> Ico(const Rect& r, std::shared_ptr<Sprite> s, const Color& c)
{
    PivotAtMiddle(r);
    const Ref<Image> image = Img(r, std::move(s), c);
    image->SetKeepsAspect(true);
    return image;
}

Token Hero(const Rect& r, const Color& c, bool monster, std::string_view label)
{
    PivotAtMiddle(r);
    const auto& hud = Th().hud;
    Token token;
    token.r = r;
    token.shadow = Img(R("Golge", r, Middle, {0, -22}, {40, 12}), Circle(), {0, 0, 0, 0.45f});
    token.body = Img(Stretch("Govde", r, 2, 2, 2, 2), Circle(), c.WithAlpha(0.9f));
    token.ring = Img(Stretch("Halka", r), Ring(86), monster ? Th().cinnabar : Th().goldHi);
    // Without a HUD theme there is no sprite, and the glyph is switched off below.
    token.glyph = Img(Stretch("Simge", r, 10, 10, 10, 10),
                      !hud      ? nullptr
                      : monster ? hud->targetMonsterIcon
                                : hud->targetPlayerIcon,
                      Color().WithAlpha(0.9f));
    token.glyph->SetKeepsAspect(true);
    token.glyph->SetEnabled(bool(token.glyph->Sprite()));
    // With an empty label, no name is made and token.name stays empty.
    if (!label.empty())
        token.name = BoldCentered(R("Ad", r, {0.5f, 1}, {0, 18}, {140, 18}, {0.5f, 0}), label, 13, Th().nameCol);
    return token;
}

Ref<Image> QBtn(const Rect& r)
{
    const Ref<Image> disc = Ico(r, Circle(), KeyFace);
    Img(Stretch("Halka", r), Ring(84), Th().gold);
    BoldCentered(Stretch("Glif", r, 0, 0, 0, 0.06f * r->Width()), "?", 0.55f * r->Width(), Th().goldHi);
    return disc;
}

Ref<Image> Hand(const Rect& r)
{
    // The pivot lies outside the image, so the placed point is up and to the left of it: for a box
    // of 40 by 40 the hand begins 18 to the right of the point and 22 below it, and does not cover
    // what it points at.
    r->SetPivot({-0.45f, 1.55f});
    const Ref<Image> hand = Img(r, Engine::Assets::Load<Sprite>("Zelk/Imlec/el_0"));
    hand->SetKeepsAspect(true);
    hand->SetEnabled(bool(hand->Sprite()));
    return hand;
}

void Screen(const Rect& r)
{
    Img(r, Color{0.09f, 0.11f, 0.08f, 1});
    Img(Stretch("Zemin", r, 0, 0.45f * r->Height(), 0, 0), Fade(), {0.16f, 0.2f, 0.12f, 0.8f})->Box().Turn(180);
    Edges(r, Th().goldLo, 2, EdgeNames);
}

/// Lines around it: an outline effect would fill it, and hide what it points at.
Ref<Image> Frame(const Rect& r)
{
    Edges(Stretch("Cerceve", r, -2, -2, -2, -2), Th().goldHi, 2, EdgeNames);
    return Img(r, Th().goldHi.WithAlpha(0.12f));
}

// ---- poses

void At(const Rect& r, Vec2 point) { r->SetPosition({point.X, -point.Y}); }

// Up to 0.001 the box is switched off altogether; a later call with a greater value switches it on
// again.
void FadeR(const Rect& r, float a)
{
    r->Get<Group>()->SetAlpha(a);
    r->SetActive(a > 0.001f);
}

// At 1 the cap has the colours of gold and a scale of 0.92. Only the colours clamp a, the scale
// follows it as given.
void Press(const Cap& cap, float a)
{
    cap.bg->SetColor(Engine::Lerp(KeyFace, Th().gold.WithAlpha(1), Base::Clamp01(a)));
    cap.t->SetColor(Engine::Lerp(Th().goldHi, InkOnGold, Base::Clamp01(a)));
    cap.r->SetScale(1 - 0.08f * a);
}

void Glow(const Btn& btn, float a)
{
    btn.glow->SetAlpha(0.35f * a);
    btn.r->SetScale(1 - 0.05f * a);
}

// Hidden at both ends of t and beyond them. Halfway, the scale is 1.45 and the alpha 0.4.
void RippleAt(const Ref<Image>& ripple, Vec2 middle, float t)
{
    if (t <= 0 || t >= 1)
        return ripple->SetAlpha(0);
    At(&ripple->Box(), middle);
    ripple->Box().SetScale(0.9f + 1.1f * t);
    ripple->SetAlpha(0.8f * (1 - t));
}

// Rises by 34 over its life, as a smaller y is higher here. It fades in until k 0.15, holds until
// 0.6 and fades out until 1, while the scale goes from 0.8 to 1.2 by k 0.25.
void PopAt(const Ref<Label>& text, Vec2 middle, float k)
{
    if (k <= 0 || k >= 1)
        return text->SetAlpha(0);
    At(&text->Box(), middle - Vec2{0, 34 * k});
    text->SetAlpha(k < 0.15f ? k / 0.15f : 1 - Lin(k, 0.6f, 1));
    text->Box().SetScale(0.8f + 0.4f * std::min(1.0f, 4 * k));
}

// Cuts off earlier than FadeR does, so a frame at 0.01 or less is switched off.
void LightFrame(const Ref<Image>& frame, float a) { FadeR(&frame->Box(), a > 0.01f ? a : 0); }

}
