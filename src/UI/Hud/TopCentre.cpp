/*
 * Finds a free height for pieces that hang below the middle of the upper edge. Place starts at the
 * wanted height, moves below the HUD's fixed pieces, then below earlier rows and players'
 * announcements, and notes the result in `rows` for the rows after it. Those notes are world
 * heights, because callers may measure in different boxes. Room limits the width where the quest
 * tracker is seen on phones.
 */
#include "UI/Hud/TopCentre.h"

#include "Engine/Core/Time.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"

namespace Zelk::UI {

namespace {

/// What a row covers, in the world.
struct Taken {
    int64_t Frame = -1;
    float Top = 0, Bottom = 0;
};
std::array<Taken, size_t(TopCentre::Row::Notices) + 1> rows;

// Local Y grows upwards while callers count downwards: with the area's top at 360, a local Y of
// 300 is 60 down. WorldOf is the inverse.
float DownIn(const Box& space, float worldY) { return space.Area().Top() - space.MyNode().ToLocal({0, worldY, 0}).Y; }
float WorldOf(const Box& space, float down) { return space.MyNode().ToWorld({0, space.Area().Top() - down, 0}).Y; }

/// Below the target's frame and what else hangs from the upper edge there.
float FirstFree(const Box& space)
{
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    if (!hud)
        return 0;
    const Ref<ZelkMobileHud> touch = hud->Touch();
    const auto& player = ZelkW5PlayerMenuUi::Instance;
    const bool isMenuOpen = touch && hud->MobileMenuOpen();
    const auto& revival = touch ? ZelkW5ReliveUi::Instance : nullptr;    // on phones these reach up there
    const auto& contest = touch ? ZelkW5ContestUi::Instance : nullptr;
    float free = 0;
    for (const Ref<Box>& piece : {hud->TargetRect(), player ? player->FrameRect() : nullptr, touch ? touch->MenuButton : nullptr,
                                  revival ? revival->NormalRect() : nullptr, revival ? revival->RedRect() : nullptr,
                                  isMenuOpen ? hud->MenuRect() : nullptr, isMenuOpen ? hud->MenuExtraRect() : nullptr,
                                  contest ? contest->WaitRect : nullptr, contest ? contest->TipRect : nullptr})
        if (HudParts::IsSeen(piece))
            free = std::max(free, space.Area().Top() - HudParts::RectIn(*piece, space).Y + HudPlaces::Apart);
    return free;
}

}

float TopCentre::Place(Row row, const Box& space, float top, float height)
{
    constexpr float same = 0.01f;
    const int64_t now = Engine::Time::Frame();
    top = std::max(top, FirstFree(space));
    bool moved = true;
    // Moves the piece to the end of a span that it overlaps. At top 50 with height 30 it meets a
    // span from 60 to 100 and goes to 100. The tolerance keeps rounding in the world conversion
    // from counting touching edges as an overlap.
    const auto giveWay = [&](float from, float to) {
        if (top + height <= from + same || to <= top + same)
            return;
        top = to;
        moved = true;
    };
    // Giving way to one span can push the piece onto another that was checked before, so all are
    // checked again until nothing moves. This ends because `top` only grows and a span once passed
    // no longer overlaps.
    while (std::exchange(moved, false)) {
        for (size_t i = 0; i < size_t(row); i++)
            if (std::abs(now - rows[i].Frame) <= 1)    // else it is gone
                giveWay(DownIn(space, rows[i].Top), DownIn(space, rows[i].Bottom));
        if (const auto& players = ZelkW5TianyinUi::Instance)
            for (const auto& [isShown, window] :
                 {std::pair{players->SuperCount() > 0, players->SuperWindow()}, {players->RoseShown(), players->RoseWindow()}})
                if (isShown) {
                    const Engine::Rect announced = HudParts::RectIn(*window, space);
                    giveWay(space.Area().Top() - announced.Top(), space.Area().Top() - announced.Y);
                }
    }
    rows[size_t(row)] = {now, WorldOf(space, top), WorldOf(space, top + height)};
    return top;
}

float TopCentre::Room(const Box& space, float wanted)
{
    constexpr float shade = 16;    // of the quests, beside their lines
    const Ref<HudPlaces>& hud = HudPlaces::Instance;
    if (!hud || !hud->Touch() || !HudParts::IsSeen(hud->TrackerRect()))
        return wanted;
    const float aside = space.Area().Center().X - HudParts::RectIn(*hud->TrackerRect(), space).Right() - shade - HudPlaces::Apart;
    // The piece is centred, so the free half beside the tracker counts twice.
    return std::min(wanted, 2 * aside);
}

}
