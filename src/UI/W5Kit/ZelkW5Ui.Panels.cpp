// What is put together from several boxes.

#include "UI/W5Kit/ZelkW5Ui.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI::ZelkW5Ui {

// Adds its parts as children of `r`, which itself carries the background, and returns the same
// box. Content already in `r` stays above shadow and ground, because both are moved to the front
// of the child order.
Ref<Box> Panel(const Ref<Box>& r, bool shadow, bool opaque)
{
    const ZelkW5Theme& look = Th();
    if (shadow) {
        // Negative insets reach beyond the panel: 14 at the sides, 10 above and 18 below, so the
        // shadow seems to fall downwards.
        const Ref<Box> under = Stretch(r->MyNode().Name + "_Golge", r, -14, -10, -14, -18);
        under->MyNode().SetFirstSibling();
        Img(under, SoftShadow(), {1, 1, 1, 0.55f}, 1)->SetFillsCenter(!opaque);    // it lies over the panel's own picture
    }
    if (opaque) {
        const Ref<Box> ground = Stretch("Taban", r, 2, 2, 2, 2);
        // Right after the shadow if there is one, else first.
        ground->MyNode().SetSiblingIndex(shadow ? 1 : 0);
        Img(ground, look.ink.WithAlpha(look.windowAlpha));
    }
    Img(r, look.hud ? look.hud->tooltipBackground : nullptr, look.inkTint);
    Img(TopStrip("UstCizgi", r, 4, 4, 2, 1), look.goldHi.WithAlpha(0.12f));
    return r;
}

std::array<Ref<Image>, 4> Edges(const Ref<Box>& r, const Color& c, float w, const std::array<const char*, 4>& names)
{
    // The pivot is the middle of the two anchors, which keeps the line inside the box: the top
    // line gets pivot (0.5, 1) and grows downwards by `w`.
    const auto edge = [&](const char* name, Vec2 min, Vec2 max, Vec2 size) {
        return Img(Box::Create(name, r, {min, max, (min + max) / 2, {}, size}), c);
    };
    return {edge(names[0], {0, 1}, {1, 1}, {0, w}), edge(names[1], {0, 0}, {1, 0}, {0, w}),
            edge(names[2], {0, 0}, {0, 1}, {w, 0}), edge(names[3], {1, 0}, {1, 1}, {w, 0})};
}

Ref<Label> Section(const Ref<Box>& r, std::string_view title, float y, float h)
{
    constexpr float size = 13;
    const Ref<Label> text = Text(TopStrip("Baslik", r, 10, 10, y, h - 6), Up(title), size, Th().gold);
    Title(text, size, Th().gold, 6);
    Img(TopStrip("Cizgi", r, 10, 10, y + h - 5, 1), Fade(), Th().goldLo);
    return text;
}

Ref<Label> Header(const Ref<Box>& r, std::string_view title, float h)
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> strip = TopStrip("Baslik", r, 3, 3, 3, h);
    Img(strip, look.hud ? look.hud->windowHeader : nullptr, {1, 1, 1, 0.9f});
    constexpr float closeButton = 44;
    const Ref<Label> text = Text(Stretch("Yazi", strip, 14, 0, closeButton, 1), Up(title), look.sizeTitle, look.gold);
    return Title(text, look.sizeTitle, look.gold, 3);
}

void ScrollMin(const Ref<ScrollBar>& bar) { bar->SmallestHandle = 0.12f; }

Ref<Box> ScrollView(const Ref<Box>& parent, Ref<Engine::Ui::ScrollView>& scroll, float scrollStep, bool fromTop)
{
    const Ref<Box> viewport = Stretch("Gorunum", parent, 10, 6, 14, 6);
    viewport->Add<Engine::Ui::RectMask>();
    Img(Stretch("Zemin", viewport), Color{0, 0, 0, 0})->PointerTarget = true;    // rows that are no buttons move, too
    const float edge = fromTop ? 1 : 0;
    // Anchors and pivot lie on the same edge, so a new height moves the other end. The 10 is a
    // start until the caller sets the height.
    const Ref<Box> content = Box::Create("Icerik", viewport, {{0, edge}, {1, edge}, {0, edge}, {}, {0, 10}});

    // The bar covers 3 to 10 units from the right edge; the viewport ends at 14, which leaves a
    // gap of 4.
    const Ref<Box> way = Box::Create("Kaydirma", parent, {{1, 0}, {1, 1}, {1, 0}, {-3, 6}, {7, -12}});
    scroll = viewport->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(content);
    scroll->SetViewport(viewport);
    scroll->Step = scrollStep;
    scroll->SetVerticalBar(ZelkW5Pieces::Bar(way, /*upright*/ true));
    return content;
}

}
