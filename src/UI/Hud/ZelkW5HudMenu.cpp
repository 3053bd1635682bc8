/*
 * Keeps the menu's two rows in step with what the player may do at the moment, and moves them
 * about the screen. Update polls the actions and lays the rows anew when an answer has changed.
 * MakeRoom lifts the rows over bars that reach too far to the side, while HangFrom stacks them
 * downwards for fingers. Both write the same positions, so the later call wins.
 */
#include "UI/Hud/ZelkW5HudMenu.h"

#include "Engine/Core/Rects.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Canvas.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/PlayerAction.h"

#include <cmath>

namespace Zelk::UI {

using namespace HudParts;

/// The server may open or close a feature at any time.
void ZelkW5HudMenu::Update()
{
    bool changed = false;
    for (Row& row : _rows)
        for (Spot& spot : row.Spots)
            if (const bool isOffered = spot.Action->IsOffered(); isOffered != spot.Offered) {
                spot.Offered = isOffered;
                changed = true;
            }
    // Waits until every spot holds its new answer, so that several changes at once cost a single
    // layout.
    if (changed)
        Lay();
    Engine::Rest();
}

bool ZelkW5HudMenu::MakeRoom(const std::vector<Ref<Box>>& bars)
{
    constexpr float apart = HudPlaces::Apart;
    const Ref<Box>&main = _rows[Main].Rect, &extra = _rows[Extra].Rect;
    const auto right = [](const Box& bar) { return bar.Position().X + bar.Area().Right(); };
    const Box& widest = *bars.front();
    // With a parent 1000 wide, an edge of 20 and a row of 300, left is 180: the row is raised once
    // half + apart exceeds that. The list must not be empty, as its first bar is read unasked.
    const float left = main->Parent()->Width() / 2 - Th().safeEdge - main->Width();    // from the middle
    const float half = std::max(std::abs(widest.Position().X + widest.Area().X), std::abs(right(widest)));
    const bool isRaised = half + apart > left;
    float y = Th().baseline;
    // Only shown bars that reach the row lift it, and the highest top wins.
    for (const Ref<Box>& bar : bars)
        if (isRaised && IsOn(bar) && left < right(*bar) + apart)
            y = std::max(y, bar->Position().Y + bar->Area().Top() + apart);
    main->SetPosition({main->Position().X, y});
    extra->SetPosition({extra->Position().X, y + main->Height() + RowGap});
    return isRaised;
}

// ---- for fingers

/// Who opens it wants it above his windows. One that a guide holds open covers none.
void ZelkW5HudMenu::Show(bool open, bool aboveWindows)
{
    for (const Row& row : _rows) {
        ShowAsGroup(row.Rect, open);
        row.Rect->Find<Canvas>()->SetEnabled(aboveWindows);
        if (open)
            row.Rect->MyNode().SetLastSibling();
    }
}

float ZelkW5HudMenu::HangFrom(float y)
{
    _top = y;
    // Heights are unscaled, hence the factor: from y 100, a row 40 high takes 54 and the next
    // starts at 160. The returned end includes the last gap.
    for (const Row& row : _rows) {
        row.Rect->SetPosition({0, -y});
        y += row.Rect->Height() * MobileMenuScale + RowGap;
    }
    return y;
}

bool ZelkW5HudMenu::Covers(const Ref<Box>& piece)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    // The row and the piece may have different parents, so both are measured in the root's space.
    return piece && hud && hud->MobileMenuOpen()
           && std::ranges::any_of(std::array{hud->MenuRect(), hud->MenuExtraRect()}, [&](const Ref<Box>& row) {
                  return row && Overlap(RectIn(*row, *hud->Root()), RectIn(*piece, *hud->Root()));
              });
}

}
