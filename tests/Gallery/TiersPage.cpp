/*
 * Renders the same map views once for each graphics tier, by day and by night, and shows the
 * pictures as one grid. Compared returns the function that a page runs later: it loads a place,
 * sets tier and night, draws into a picture and hands all pictures to Gallery::Show. Tier and
 * night are set through static calls, so they have to be set before each Draw.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Screen.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Stage/MapStage.h"

using namespace Zelk::Engine;
using Zelk::Grafik::ZelkGrafik;
using Zelk::Grafik::ZelkGrafikHooks;

namespace {

using Place = MapStage::Place;

constexpr Place Village{"Pinarbasi", {228, 3.6f, 97}, {238.6f, 2.6f, 117}};
constexpr Place Lake{"28_LianHuaChi", {146, 5.5f, 104}, {126, 3, 66}};
constexpr Place Evening{"68_TaoYuanCun_002", {118, 2.4f, 118}, {150, 6.5f, 117}};
constexpr Place Wood{"38_CuiZhuLin_001", {121, 4, 92}, {121, 5, 122}}, Mountain{"79_JianShan_001", {126, 5, 92}, {129, 8, 132}};
constexpr int Tiers = ZelkGrafik::Names.size();

/// A column for each tier from that one on; for each place a row by day and one by night.
auto Compared(std::vector<Place> places, int lowest = 0)
{
    // Captures by copy, since the parameter places is gone by the time a page runs this.
    return [=] {
        const int columns = Tiers - lowest, rows = int(places.size()) * 2;
        std::vector<std::shared_ptr<Texture>> pictures;
        MapStage stage;
        for (const Place& place : places) {
            stage.Show(place);
            if (place.Map == Village.Map)
                Gallery::SettleVillage();
            for (const bool night : {false, true})
                for (int tier = lowest; tier < Tiers; tier++) {
                    ZelkGrafik::Apply(tier);
                    ZelkGrafikHooks::SetNight(night);
                    // Tiers run inside night, so the pictures are stored row by row. With four
                    // tiers and three places, 2560x2160 gives 2560/4 by 2160/6, or 640x360 each.
                    pictures.push_back(stage.Draw(Screen::Width() / columns, Screen::Height() / rows));
                }
        }
        Gallery::Show(pictures, columns);
    };
}

// Their pictures have a screen's shape at 2560x2160, 3840x1080 and 1280x1440.
const Gallery::Page all("graphics-tiers", Compared({Village, Lake, Evening}));
const Gallery::Page village("graphics-tiers-village", Compared({Village})), lake("graphics-tiers-lake", Compared({Lake})),
    evening("graphics-tiers-evening", Compared({Evening}));
const Gallery::Page others("graphics-tiers-others", Compared({Wood, Mountain}));    // with profiles of their own
const Gallery::Page bestVillage("graphics-best-village", Compared({Village}, Tiers - 1)),
    bestLake("graphics-best-lake", Compared({Lake}, Tiers - 1)),
    bestEvening("graphics-best-evening", Compared({Evening}, Tiers - 1));

}
