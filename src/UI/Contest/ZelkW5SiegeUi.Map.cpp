/*
 * Ties the power page to the map window and keeps it current. AttachMap builds the page and
 * subscribes to the window's events, after which RedrawPower writes owners and battle icons
 * whenever _pdirty is set. Pointer positions become a scene number through CityAt, and SetHover
 * turns that number into a lit plate, a name tag and a glow. A click merely sends a request, and
 * the city window opens later, when the answer marks the info as changed. The last methods read
 * back as text what the widgets show.
 */
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "Base/Log.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/RawImage.h"
#include "Features/Contest/ZelkSiege.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Contest/SiegeTexts.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Contest::ZelkSiege;
using ZelkW5Ui::Th;

namespace {

// Defending has to equal the word SiegeTexts::BattleWord gives for a defence, since RedrawPower
// compares the two; another non-empty word is drawn as a clash.
constexpr std::string_view Defending = "savunma", Clashing = "çatışma";

// City arrays are indexed from 0 and scenes from FirstScene; SetHover and PointOf subtract it
// again to get back to the index.
int32_t SceneOf(size_t city) { return ZelkSiege::FirstScene + int32_t(city); }

std::string SizeText(int32_t scene) { return Game::ZelkTexts::Format(ZelkSiege::ScaleText(ZelkSiege::TypeOf(scene))).Shown(); }

/// Of letters, once their plate gives them room.
float Growth() { return ZelkW5Mobil::On() ? 1.2f : 1; }

/// The left edge of something that is centred on `x`, and stays so far inside the map.
float LeftOf(float x, float width, float margin)
{
    // The left margin is applied last and wins if both can't be kept. For x 50, width 120 and
    // margin 4, the centred edge of -10 is lifted to 4.
    return std::max(margin, std::min(x - width / 2, ZelkW5SiegeUi::MapW - margin - width));
}

}

// _map is a raw pointer, so it is handed out only while the first subscription, the one to Closed,
// isn't over. Use this instead of _map, and keep that subscription first in the list.
ZelkW5MapWin* ZelkW5SiegeUi::Map() const { return PowerPage && !_mapEvents.empty() && !_mapEvents[0].Over() ? _map : nullptr; }

void ZelkW5SiegeUi::AttachMap(ZelkW5MapWin& map)
{
    _map = &map;
    // Drops the handlers on the former window first; until the new ones are in place, Map()
    // returns null.
    _mapEvents.clear();
    BuildPage(map.Win->Rect());
    map.PowerPage = PowerPage;
    _mapEvents.push_back(map.Closed.Subscribe([this] { LeaveMap(); }));
    _mapEvents.push_back(map.PowerChanged.Subscribe([this](bool on) {
        if (!on)
            return LeaveMap();
        // Fresh ownership is requested each time the tab is switched on; the redraw meanwhile
        // shows what is already known.
        if (ZelkSiege* siege = _siege.Now())
            ZelkNotice::Tell("W5-KUSATMA", siege->RequestOccupyInfo());
        _pdirty = true;
    }));
    // The new page starts with unlit plates and a glow without texture. A kept _glowFor would make
    // DrawGlow skip painting when the same city is hovered again.
    HoverScene = _glowFor = -1;
    _pdirty = true;
}

void ZelkW5SiegeUi::LeaveMap()
{
    // Runs both when the map closes and when the power tab is left. The city window isn't a child
    // of the map, so it has to be closed separately.
    SetHover(-1);
    CloseInfo();
}

bool ZelkW5SiegeUi::PowerOpen() const { return Map() && Map()->PowerOpen; }

void ZelkW5SiegeUi::OpenPowerTab()
{
    // Attaches at once instead of waiting for the next Update, so the tab can open within this
    // call; with no map window to be found, nothing happens.
    if (ZelkW5MapWin* map = !Map() && ZelkW5Windows::Instance ? ZelkW5Windows::Instance->Find<ZelkW5MapWin>() : nullptr)
        AttachMap(*map);
    if (!Map())
        return;
    // Toggle would close a map that is already open, hence the test.
    if (!Map()->Legacy->Open())
        Map()->Legacy->Toggle();
    Map()->ShowPower(true);
}

void ZelkW5SiegeUi::ClosePowerWindows()
{
    CloseInfo();
    if (Map() && Map()->Legacy->Open())
        Map()->Legacy->Toggle();
}

void ZelkW5SiegeUi::RedrawPower()
{
    const ZelkSiege* siege = _siege.Now();
    // Cleared even when there is no page to draw on, which loses nothing because AttachMap sets it
    // again.
    _pdirty = false;
    for (size_t i = 0; PowerPage && i < _cities.size(); i++) {
        const City& city = _cities[i];
        // The text goes in first, since the plate's width is measured from it. With Growth at 1.2,
        // a text of 80 needs 96 + 38 = 134 pixels, then clamped between PlateW and PlateMaxW.
        city.Owner->SetText(SiegeTexts::Owner(siege, SceneOf(i)));
        const float width = std::clamp(std::ceil(city.Owner->PreferredWidth() * Growth()) + 38, PlateW, PlateMaxW);
        ZelkW5Ui::PlaceTL(&city.Plate->Box(), LeftOf(PlateAt[i].X, width, 2), PlateAt[i].Y - PlateH / 2, width, PlateH);
        const std::string_view battle = SiegeTexts::BattleWord(siege, SceneOf(i));
        SetDrawn(city.Icon, battle.empty() ? nullptr : battle == Defending ? SiegeTexts::Defend() : SiegeTexts::Battle());
    }
}

// ---- the pointer

void ZelkW5SiegeUi::HoverPx(Vec2 point)
{
    if (MapLive())
        SetHover(CityAt(point));
}

void ZelkW5SiegeUi::ClickPx(Vec2 point)
{
    // Updates the hover first, so the click counts for the city under it even if no move event
    // came before.
    HoverPx(point);
    if (MapLive())
        ClickCity(HoverScene);
}

void ZelkW5SiegeUi::ClickCity(int32_t scene)
{
    if (_siege.Now() && ZelkSiege::IsCity(scene))
        ZelkNotice::Tell("[W5-KUSATMA] şehir bilgisi:", _siege.Now()->RequestCityInfo(scene));
}

void ZelkW5SiegeUi::SetHover(int32_t scene)
{
    constexpr float TagH = 24, Margin = 4, Above = 39, Below = 15;
    // The new scene is stored even without a page. An unchanged scene ends here, so moving about
    // within one city costs no redraw.
    if (std::exchange(HoverScene, scene) == scene || !PowerPage)
        return;
    for (size_t i = 0; i < _cities.size(); i++)
        _cities[i].Plate->SetColor(SceneOf(i) == scene ? Th().goldHi : Th().goldLo);
    _hoverTag->SetActive(ZelkSiege::IsCity(scene));
    if (ZelkSiege::IsCity(scene)) {
        const Vec2 plate = PlateAt[size_t(scene - ZelkSiege::FirstScene)];
        _hoverText->SetText(ZelkSiege::CityName(scene) + " · " + SizeText(scene));
        const float width = std::ceil(_hoverText->PreferredWidth() * Growth()) + 20;
        // The tag keeps 15 pixels from the plate's centre on either side, as 39 less its height of
        // 24 is 15. It goes below when it would come too near the top edge: a plate at Y 40 gives
        // 1, under the margin of 4, so the tag moves to 55.
        ZelkW5Ui::PlaceTL(_hoverTag, LeftOf(plate.X, width, Margin), plate.Y - Above < Margin ? plate.Y + Below : plate.Y - Above,
                          width, TagH);
    }
    DrawGlow(scene);
}

void ZelkW5SiegeUi::DrawGlow(int32_t scene)
{
    if (!_glow)
        return;
    const bool shows = ZelkSiege::IsCity(scene) && LoadBmp();
    _glow->SetEnabled(shows);
    // _glowFor changes only when a glow is shown, so leaving a city and coming back to it reuses
    // the pixels already painted.
    if (!shows || std::exchange(_glowFor, scene) == scene)
        return;
    Engine::Picture glow = _bmp->Glow(scene, Engine::Pixel::Of(Th().goldHi.WithAlpha(235.0f / 255)));
    if (_glow->Texture())
        return _glow->Texture()->SetPixels(std::move(glow));
    _glow->SetTexture(std::make_shared<Engine::Texture>(std::move(glow)));
    _glow->Texture()->Name = "W5GucHaritasiVurgu";
}

bool ZelkW5SiegeUi::LoadBmp()
{
    // The picture is read at the first need and tried once; a failure is remembered, and callers
    // then fall back to the plates.
    if (!std::exchange(_bmpTried, true))
        _bmp = PowerMapImage::Read(ClientRoot.value_or(Game::ZelkClientData::Folder()));
    return _bmp.has_value();
}

int32_t ZelkW5SiegeUi::CityAt(Vec2 point)
{
    if (LoadBmp())
        return _bmp->CityAt(point);
    // Without the picture, a city is hit within PlateW by PlateH around its plate's centre, and
    // the first match wins. -1 stands for no city.
    for (size_t i = 0; i < PlateAt.size(); i++)
        if (std::abs(point.X - PlateAt[i].X) <= PlateW / 2 && std::abs(point.Y - PlateAt[i].Y) <= PlateH / 2)
            return SceneOf(i);
    return -1;
}

Vec2 ZelkW5SiegeUi::PointOf(int32_t scene)
{
    if (!ZelkSiege::IsCity(scene))
        return {-1, -1};
    // Prefers the point from the picture and takes the plate's centre when the picture or the
    // point is lacking.
    return (LoadBmp() ? _bmp->PointOf(scene) : std::nullopt).value_or(PlateAt[size_t(scene - ZelkSiege::FirstScene)]);
}

// ---- what is seen

std::string ZelkW5SiegeUi::Owner(int32_t i) const { return size_t(i) < _cities.size() ? TextOf(_cities[size_t(i)].Owner) : ""; }

std::string ZelkW5SiegeUi::IconState(int32_t i) const
{
    // A negative index turns into a huge size_t and fails the range test. The state is read from
    // the drawn sprite rather than from the siege, so it tells what is on screen.
    const auto icon = size_t(i) < _cities.size() && PowerPage && _cities[size_t(i)].Icon->Active()
                          ? _cities[size_t(i)].Icon->Sprite()
                          : nullptr;
    return std::string(!icon ? "" : icon == SiegeTexts::Defend() ? Defending : Clashing);
}

std::string ZelkW5SiegeUi::PowerRow(int32_t i) const
{
    const int32_t scene = ZelkSiege::FirstScene + i;
    // The bracketed part appears only during a battle; otherwise the shorter pattern leaves the
    // fourth argument unused.
    return Base::Format(IconState(i).empty() ? "{0}  {1}  {2}" : "{0}  {1}  {2}  [{3}]", ZelkSiege::CityName(scene),
                        SizeText(scene), Owner(i), IconState(i));
}

}
