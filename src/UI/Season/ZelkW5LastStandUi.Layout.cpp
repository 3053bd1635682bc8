/*
 * Builds what the last stand adds to other parts of the screen: marks on the radar, a layer on the
 * world map, and a warning and a banner under the HUD's root. The Build methods leave their parts
 * hidden and keep the ones that change later in members; the order of creation matters, as later
 * siblings are drawn on top. PlaceBanner needs BuildBanner first, and leaves the size in
 * BannerScale without applying it.
 */
#include "UI/Season/ZelkW5LastStandUi.h"

#include "Engine/Ui/Group.h"
#include "Engine/Ui/RectMask.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using ZelkW5Ui::TopStrip;

namespace {

constexpr Vec2 WarnSize{560, 62};

// Taking the sibling's index moves the sibling up by one: with it at 3 the layer gets 3 and the
// sibling 4, so the layer is drawn right beneath it. Without a sibling it stays on top.
Ref<Box> LayerBelow(std::string_view name, const Ref<Box>& parent, const Ref<Node>& sibling)    // hidden
{
    const Ref<Box> layer = Stretch(name, parent);
    if (sibling)
        layer->MyNode().SetSiblingIndex(sibling->SiblingIndex());
    layer->SetActive(false);
    return layer;
}

Ref<Image> FlagPicture(const Ref<Box>& mark)
{
    // The disc is made first and reaches 2 past the mark, which leaves a dark rim around the flag.
    Disc(Inset("Gölge", mark, -2), {0, 0, 0, 0.55f});
    return ArtIcon(Stretch("Resim", mark), "ikon_zafer_bayragi");
}

Ref<Image> CampRing(const Ref<Box>& mark, int edgeHole, int ringHole, const Color& color)
{
    Hoop(Inset("Kenar", mark, -1.5f), edgeHole, Th().ink);
    return Hoop(Stretch("Halka", mark), ringHole, color);
}

Ref<Label> Centred(const Ref<Box>& box, float size, const Color& color)
{
    return Caption(box, "", {.size = size, .color = color, .align = Align::Midline});
}

}

void ZelkW5LastStandUi::BuildRadar()
{
    constexpr float markSize = 18;
    const Ref<Box> flash = ZelkW5HudRadar::Instance->TeamFlashRect(), area = flash ? flash->Parent() : nullptr;
    if (!area)
        return;
    const Ref<Node> vips = area->MyNode().FindChild("RadarVip");
    RadarZone = LayerBelow("SonCatismaAlani", area, vips ? vips : Ref<Node>(&flash->MyNode()))->Add<ZelkW5ZoneGraphic>();
    RadarZone->LineWidth = 2;
    RadarZone->NextWidth = 1.2f;
    RadarZone->DashPx = 6;
    RadarZone->GapPx = 4;

    // Made after the zone: when there is no RadarVip both go right before the flash, and the later
    // one ends up above the other.
    const Ref<Box> marks = LayerBelow("SonCatismaIsaret", area, &flash->MyNode());
    RadarHome = Square("Kamp", marks, markSize);
    _radarHomeRing = CampRing(RadarHome, 55, 62, Th().goldHi);
    Disc(Square("Cekirdek", RadarHome, markSize * 0.3f), Th().goldHi);
    RadarFlag = Square("Bayrak", marks, markSize);
    _radarFlagPicture = {FlagPicture(RadarFlag)};
    for (const Ref<Box>& mark : {RadarHome, RadarFlag}) {
        mark->Add<Group>()->SetBlocksPointer(false);
        mark->SetActive(false);
    }
    _radarMarks = marks;
}

void ZelkW5LastStandUi::BuildMap()
{
    // Makes a second call replace the layer; otherwise two sets of marks would lie on the map.
    if (_mapLayer)
        _mapLayer->MyNode().Destroy();
    _mapLayer = LayerBelow("SonCatisma", _map->MapRect, _map->PlayerMarker ? &_map->PlayerMarker->MyNode() : nullptr);
    _mapLayer->Add<Engine::Ui::RectMask>();
    MapZone = Stretch("Alan", _mapLayer)->Add<ZelkW5ZoneGraphic>();
    MapZone->Segments = 144;
    MapZone->LineWidth = 2.6f;
    MapZone->NextWidth = 1.6f;
    MapZone->DashPx = 9;
    MapZone->GapPx = 6;

    // Camps count from 1 while the array counts from 0. The tip takes camp by value, since the
    // variable moves on and is gone after the loop.
    for (int32_t camp = 1; Ref<Box> & mark : _mapCamps) {
        mark = Square("Teslim_" + std::to_string(camp), _mapLayer, 22);
        Explain(CampRing(mark, 58, 64, LastStandTexts::CampColor(camp)),
                [camp] { return LastStandTexts::T("TIP_HOME", LastStandTexts::Camp(camp)); });
        Icon(Square("Bayrak", mark, 14, {0, 1}), LastStandTexts::CampFlag(camp, 24));
        camp++;
    }
    MapFlag = Square("Bayrak", _mapLayer, 26);
    _mapFlagPicture = {FlagPicture(MapFlag)};
    Explain(_mapFlagPicture.Picture, [ui = Ref<ZelkW5LastStandUi>(this)] { return ui ? ui->FlagTip() : ""; });
}

void ZelkW5LastStandUi::BuildWarning()
{
    const Ref<Box> root = _hud->Root();
    _vignette = Img(Stretch("SonCatismaVinyet", root), Vignette(), Th().cinnabar.WithAlpha(0));
    _vignette->MyNode().SetFirstSibling();
    _vignette->Box().SetActive(false);

    WarnRect = ZelkW5Ui::R("SonCatismaUyari", root, {0.5f, 0.69f}, {}, WarnSize, TopCenter);
    WarnRect->SetActive(false);
    constexpr float half = WarnSize.X / 2;    // dark below the words, and gone where it meets others
    constexpr Color ground{0.04f, 0.01f, 0.01f, 0.8f};
    // Two halves of 280 each, the left one the same fade mirrored by a scale of -1, so the dark
    // runs out toward both ends.
    Img(Stretch("Taban", WarnRect, half), ZelkW5Ui::Fade(), ground);
    Img(Stretch("TabanSol", WarnRect, 0, 0, half), ZelkW5Ui::Fade(), ground)->MyNode().SetScale({-1, 1, 1});
    constexpr Color alarm{1, 0.549f, 0.447f};
    _warnTitle = ZelkW5Ui::Title(Centred(TopStrip("Baslik", WarnRect, 8, 8, 4, 30), 22, alarm), 22, alarm, 4);
    _warnTitle->SetOutline(0.15f, {0, 0, 0, 200 / 255.0f});
    _warnBody = ZelkW5Ui::Soft(Centred(TopStrip("Govde", WarnRect, 8, 8, 34, 22), ZelkW5Mobil::Grown(14), Th().txt), 1);

    _pop = Centred(Pinned("Hasar", WarnRect, TopCenter, {0, PopY}, {200, 26}), 20, {1, 0.416f, 0.333f});
    _pop->SetOutline(0.2f, {0, 0, 0, 220 / 255.0f});
    _pop->Box().SetActive(false);
}

const std::shared_ptr<Sprite>& ZelkW5LastStandUi::Vignette()
{
    constexpr int side = 128;
    static const std::shared_ptr<Sprite> sprite = Painted("W5Vinyet", side, side, [](int column, int row) {
        const float x = (float(column) + 0.5f) / side * 2 - 1, y = (float(row) + 0.5f) / side * 2 - 1;
        // Distance from the middle, with y weighing a little more: the alpha starts at 0.72 and is
        // full at 1.30. The middle of the right edge lies at about 0.955, so 0.41 goes into
        // Smooth; the top edge's 1.035 gives 0.54.
        return Color{1, 1, 1, Smooth((std::sqrt(1.08f * y * y + 0.92f * x * x) - 0.72f) / 0.58f)};
    });
    return sprite;
}

void ZelkW5LastStandUi::BuildBanner()
{
    const ZelkW5Theme& look = Th();
    BannerRect = Pinned("SonCatismaSeridi", _hud->Root(), TopCenter, {0, -122}, BannerSize);
    BannerRect->SetActive(false);
    BannerRect->Add<Group>()->SetBlocksPointer(false);
    ZelkW5Pieces::Drawn(Stretch("Resim", BannerRect), LastStandTexts::Art("son_catisma_serit"));
    Img(Stretch("Koyu", BannerRect), ZelkW5Ui::Fade(), {0, 0, 0, 0.45f});
    Img(TopStrip("UstCizgi", BannerRect, 0, 0, 0, 1), look.gold);
    Img(ZelkW5Ui::BL("AltCizgi", BannerRect, 0, 0, BannerSize.X, 1), look.gold);
    const bool isPhone = ZelkW5Mobil::On();    // it shrinks there to what the HUD leaves
    const float smallLetters = isPhone ? 35 : 16;
    const Ref<Box> title = TopStrip("Baslik", BannerRect, 20, 20, isPhone ? 10 : 26, 46),
                   sub = TopStrip("Alt", BannerRect, 20, 20, isPhone ? 66 : 76, isPhone ? 44 : 24);
    _bannerTitle = ZelkW5Ui::Title(Centred(title, 38, look.goldHi), 38, look.goldHi, 8);
    _bannerSub = ZelkW5Ui::Soft(Centred(sub, smallLetters, look.txt), 1);
    // Off phones both limits are 16 and the size is fixed; on phones a long text may shrink from
    // 35 to 16.
    _bannerSub->SetAutoSize(16, smallLetters);
}

void ZelkW5LastStandUi::PlaceBanner()
{
    constexpr float besideFrames = 940, belowBands = 118;    // what the HUD takes of the width and from the top
    const Vec2 room = _hud->Root()->Size();
    // Before the HUD has a size there is nothing to fit into, so the last place stays.
    if (room.Y <= 1)
        return;
    const float fit = std::clamp((room.X - besideFrames) / BannerSize.X, 0.5f, 1.0f), bottom = room.Y / 4 - 8;
    // At a height of 720 bottom is 172. With a fit of 0.5 the banner may start no higher than 59;
    // if it were 300 high, 172 - 150 = 22 becomes 59, and the remaining 113 lower the scale from
    // 0.5 to about 0.38.
    const float top = std::max(belowBands * fit, bottom - BannerSize.Y * fit);
    BannerScale = std::min(fit, (bottom - top) / BannerSize.Y);
    BannerRect->SetPosition({0, -top});
}

}
