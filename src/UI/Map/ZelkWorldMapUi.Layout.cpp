/*
 * Builds the legacy world map window and hands it to ZelkGameUi as WorldMap, hidden until Toggle
 * opens it. Build makes the boxes and sets Win and _client before BuildWindow, which attaches its
 * title, buttons, map area and coordinates to Win. The player marker and, later, the gates are
 * children of the map area, so their positions are counted within it.
 */
#include "UI/Map/ZelkWorldMapUi.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

constexpr Vec2 WindowSize{720, 770}, WorldSize{690, 690}, MarkerSize{12, 12};

}

const UiPart legacyWorldMapPart =
    OnCanvas<ZelkWorldMapUi>(360, [](ZelkGameUi& ui) { ui.WorldMap = ZelkWorldMapUi::Build(ui.canvas, ui.client); });

Ref<ZelkWorldMapUi> ZelkWorldMapUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("DunyaHaritasi", &canvas->Box());
    const Ref<Box> window = ZelkW5Ui::R("HaritaPenceresi", root, Middle, {}, WindowSize);
    const Ref<ZelkWorldMapUi> map = window->Add<ZelkWorldMapUi>();
    map->Win = window;
    map->_client = client;
    map->BuildWindow();
    window->SetActive(false);

    return map;
}

void ZelkWorldMapUi::BuildWindow()
{
    ZelkUiKit::Panel(Win, ZelkUiKit::PanelColor, /*frame*/ true);
    _title = ZelkUiKit::Text(ZelkUiKit::Rect("Baslik", Win, TopLeft, TopRight, TopCenter, {0, -10}, {0, 24}), "", 18,
                             ZelkUiKit::OptionColor, Align::Center);
    ZelkUiKit::PlacedButton(Win, "Kapat", {TopRight, {-8, -8}, {66, 22}}, [this] { Toggle(); });
    PowerMapButton = ZelkUiKit::PlacedButton(Win, "Güç Haritası", {TopLeft, {8, -8}, {110, 22}, 13, "GucHaritasi"});
    PowerMapButton->Clicked.Add([this] { OpenPowerMap(); });

    // The 690 wide map leaves 15 on either side of the 720 wide window. It starts 42 below the top
    // and ends at 732 of 770, which leaves 38 below it for the coordinates.
    MapRect = ZelkW5Ui::R("Harita", Win, TopCenter, {0, -42}, WorldSize, TopCenter);
    ZelkW5Ui::Img(MapRect, Color{0, 0, 0, 0.6f});
    _picture = ZelkW5Ui::Stretch("Resim", MapRect)->Add<Engine::Ui::RawImage>();
    // Anchored at the lower left corner of the map area, so Update can set the projected point as
    // its position. It is made after the picture to lie above it.
    PlayerMarker = ZelkW5Ui::R("Ben", MapRect, {}, {}, MarkerSize);
    ZelkW5Ui::Img(PlayerMarker, Color{1, 0.85f, 0.2f, 1});
    ZelkW5Ui::Edges(PlayerMarker, Color{0.2f, 0.1f, 0, 1}, 1.5f);

    _coordinates = ZelkUiKit::Text(ZelkUiKit::Rect("Koordinat", Win, {0, 0}, {1, 0}, {0.5f, 0}, {0, 8}, {-24, 20}), "", 12,
                                   Color{0.75f, 0.75f, 0.75f, 1}, Align::MidlineLeft);
}

}
