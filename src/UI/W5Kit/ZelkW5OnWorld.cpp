/*
 * Gives HUD pieces a nested canvas ordered by -1 plus `extra`, and puts a dark shade behind
 * letters.
 */
#include "UI/W5Kit/ZelkW5OnWorld.h"

#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5UiPost.h"

namespace Zelk::UI::ZelkW5OnWorld {

void KeepBelowWindows(const Ref<Box>& piece, int32_t extra)
{
    const Ref<Canvas> canvas = piece->Get<Canvas>();
    // An `extra` of 1 gives 0, level with the game's canvas, so it has to stay below 1.
    canvas->SetSortingOrder(SortingOrder + extra);
    canvas->SetCatchesPointer(true);
    ZelkW5UiPost::Nested(canvas);
}

Ref<Label> Legible(const Ref<Label>& label)
{
    constexpr float dilate = 0.55f, softness = 0.9f;    // so that it fades within the font's reach
    label->SetUnderlay(Engine::Ui::TextShade{{0, 0, 0, 1}, {}, dilate, softness});
    return label;
}

}
