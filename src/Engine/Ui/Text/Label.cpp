/*
 * Draws a text block as a graphic and answers pointer questions about its links; a drawn label
 * with moving sprites puts itself on a list, and a frame step empties that list and has each label
 * on it redrawn, which brings it back for the next round.
 */
#include "Engine/Ui/Text/Label.h"

#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Quads.h"
#include "Engine/Ui/Text/TextQuads.h"

namespace Zelk::Engine::Ui {

namespace {

std::vector<Ref<Label>>& Animated()
{
    static auto& labels = *new std::vector<Ref<Label>>;
    return labels;
}

/// Those whose sprites move say so again each time they are drawn.
const FrameStep step("Layout", "Animated texts", {.After = "A new atlas of letters"}, [] {
    // The list is swapped for an empty one first, so labels added meanwhile wait for the next run,
    // and those that are gone or inactive drop out.
    for (const Ref<Label>& label : std::exchange(Animated(), {}))
        if (label && label->Active())
            label->Redraw();
});

}

void Label::Draw(Quads& quads)
{
    const TextLayout& layout = Layout();
    const Rect area = TextArea();
    DrawText(quads, layout, Style(), Effects(), Color(), {area.X, area.Top()}, Time::Unscaled());
    if (std::any_of(layout.Sprites.begin(), layout.Sprites.end(),
                    [](const auto& use) { return use.ASecond > 0 && use.Last > use.First; }))
        Animated().emplace_back(this);
}

bool Label::Hits(const Vec2& point) const { return !OnlyLinksCatchPointer || LinkAt(point); }

const TextLayout::Link* Label::LinkAtScreen(const Vec2& screen) const
{
    const std::optional<Vec2> point = Box().FromScreen(screen, Box().CanvasCamera());
    return point ? LinkAt(*point) : nullptr;
}

}
