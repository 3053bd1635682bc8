#include "Game/Units/ZelkLabel.h"

#include "Engine/Core/Rects.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/MainView.h"
#include "Game/Units/ZelkNameRules.h"

namespace Zelk::Game {

namespace {

/// A name as it lies on the screen, in its pixels from the middle.
struct Place {
    ZelkLabel* Label;
    ZelkLabel::Weight Weight;
    float Depth;
    Engine::Rect Area;

    bool Before(const Place& other) const { return Weight != other.Weight ? Weight > other.Weight : Depth < other.Depth; }
};

/// That the ends of two names touch doesn't matter.
bool Overlap(const Engine::Rect& a, const Engine::Rect& b, float least)    // a share of the smaller one
{
    const Engine::Rect both = Common(a, b);
    return both.Width * both.Height > least * std::min(a.Width * a.Height, b.Width * b.Height);
}

/// Of a text, or of a picture such as an honour, as wide as it is and as high as it reaches above its place.
Base::Vec2 SizeOf(const Engine::Node& line)
{
    constexpr float least = 1;    // an em
    if (const auto words = line.Find<Engine::Ui::WorldLabel>())
        return {words->Ink().Width * line.Scale().X, least};
    const auto picture = line.Find<Engine::SpriteRenderer>();
    const Engine::Vec3 size = picture ? picture->LocalBounds().Size() * line.Scale().X : Engine::Vec3();
    return {size.X, std::max(size.Y / 2, least)};
}

/// Around all its lines, which stand above each other's middle.
Engine::Rect Extent(const ZelkLabel& label)
{
    const Engine::Rect ink = label.text->Ink();
    float width = ink.Width, top = ink.Top();
    for (const auto& child : label.MyNode().Children())    // titles, and the like
        if (child->ActiveSelf()) {
            const Base::Vec2 size = SizeOf(*child);
            width = std::max(width, size.X);
            top = std::max(top, child->Position().Y + size.Y);
        }
    return {ink.Center().X - width / 2, ink.Y, width, top - ink.Y};
}

/// Of all its lines. While a crowd moves, dozens of names fade in each frame: no list is made for them.
void SetOpacity(const Engine::Node& name, float opacity)
{
    for (const auto& component : name.Components())
        if (auto* const line = dynamic_cast<Engine::Ui::WorldLabel*>(component.get()))
            line->Opacity = opacity;
    for (const auto& child : name.Children())
        SetOpacity(*child, opacity);
}

}

std::vector<ZelkLabel*>& ZelkLabel::Seen()
{
    static std::vector<ZelkLabel*> seen;
    return seen;
}

/// A few times a second is enough, and whoever comes first in a frame does it for all.
void ZelkLabel::PartCrowd(const MainView& view)
{
    constexpr float every = 0.2f;         // seconds
    constexpr size_t measureEvery = 3;    // passes; what comes to a name is measured at once
    static double last = 0;
    static size_t pass = 0;
    const double now = Engine::Time::Unscaled();
    if (now - last < every && now >= last)
        return;
    last = now;
    pass++;

    static std::vector<Place> places;
    places.clear();
    const bool showsAll = ZelkNameRules::ShowsAll();
    const Engine::Vec3 right = view.Turn * Engine::Vec3{1, 0, 0}, up = view.Turn * Engine::Vec3{0, 1, 0};
    for (ZelkLabel* label : Seen()) {
        if (!label->weight || !label->text || !label->text->Enabled())
            continue;
        const Engine::Vec3 from = label->MyNode().WorldPosition() - view.Eye;
        const float depth = Dot(from, view.Forward);
        const Weight weight = label->weight();
        const bool wasCrowded = std::exchange(label->_crowded, false);
        if (showsAll || depth < MainView::Nearest)
            continue;
        const float pixels = view.Pixels / (view.Spread * depth), em = label->Share(view.Pixels) * view.Pixels;
        const float slack = (wasCrowded ? 0.4f : 0.2f) * em;         // alike, names that walk side by side would flicker
        const float bar = weight == Weight::Host ? 0 : 0.6f * em;    // of life, below the name
        if (!label->_extent || (label->Id() + pass) % measureEvery == 0)
            label->_extent = Extent(*label);
        const Engine::Rect& extent = *label->_extent;
        const Engine::Rect area{Dot(from, right) * pixels + extent.X * em - slack,
                                Dot(from, up) * pixels + extent.Y * em - slack - bar, extent.Width * em + 2 * slack,
                                extent.Height * em + 2 * slack + bar};
        places.push_back({label, weight, depth, area});
    }
    std::sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.Before(b); });
    constexpr float usual = 0.08f, amongComrades = 0.4f;    // whose names one wants to see, though not in one smear
    size_t kept = 0;
    for (const Place& place : places) {
        const float least = place.Weight == Weight::Comrade ? amongComrades : usual;
        place.Label->_crowded = place.Weight != Weight::Chosen
                                && std::any_of(places.begin(), places.begin() + kept,
                                               [&](const Place& other) { return Overlap(place.Area, other.Area, least); });
        if (!place.Label->_crowded)
            places[kept++] = place;
    }
}

bool ZelkLabel::HasGivenWay() const { return _crowded && Active() && text->Enabled() && !ScreenHiddenNow(); }

float ZelkLabel::Top() const { return Extent(*this).Top(); }

void ZelkLabel::Fade()
{
    constexpr float aSecond = 5;
    const float wanted = _crowded ? 0 : 1, step = aSecond * Engine::Time::UnscaledDelta();
    if (_opacity == wanted)
        return;
    _opacity = std::clamp(wanted, _opacity - step, _opacity + step);
    SetOpacity(MyNode(), _opacity);
}

}
