/*
 * Draws places on the maps through a MapStage, without a played game. The roadside is drawn at
 * tiers 0 to 3 from the same spot, so the four pictures can be compared; the other places use tier
 * 3.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Screen.h"
#include "Stage/MapStage.h"

using namespace Zelk::Engine;

namespace {

auto Seen(MapStage::Place place, int tier = 3)
{
    // Captures place and tier by value, since the page runs later than this call. The stage is
    // made inside, so a map is loaded only for a page that is shown.
    return [=] {
        MapStage stage({"-zelkGrafik", std::to_string(tier)});
        stage.Show(place);
        Gallery::Show({stage.Draw(Screen::Width(), Screen::Height())}, 1);
    };
}

// Where the village's square ends in a road between meadows.
constexpr MapStage::Place Roadside{"Pinarbasi", {231, 2.4f, 112.5f}, {220, 0, 118.5f}};

const Gallery::Page pages[] = {
    {"ground-0", Seen(Roadside, 0)},
    {"ground-1", Seen(Roadside, 1)},
    {"ground-2", Seen(Roadside, 2)},
    {"ground-3", Seen(Roadside, 3)},
    {"ground-meadow", Seen({"Pinarbasi", {250, 6, 76}, {244, 1, 98}})},
    {"ground-carpet", Seen({"01_ZhuCheng_003", {519, 7, 678}, {529, 0, 690}})},
    {"ground-snow", Seen({"79_JianShan_001", {124, 4, 98}, {128, 1, 114}})},
};

}
