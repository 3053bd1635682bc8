/*
 * Shows a scene's map with the player and the gates on it, writes their coordinates and turns
 * clicks into walks. Update calls Refresh, which renews picture, coverage, title and gates when
 * the shown map or scene has changed, then projects the marks onto MapRect and writes the texts.
 * ViewScene decides which scene is shown; Toggle sets it back to the player's, ShowScene changes
 * it. A click runs through OnPointerClick and MouseWorld to GoTo or, with Alt held, to the radar's
 * team mark.
 */
#include "UI/Map/ZelkWorldMapUi.h"

#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Texture.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkSceneMaps.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5RadarGates.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Base::Format;
using Base::ToInt;
using Engine::Key;
using Zelk::World::AutoPathState;
namespace Keys = Settings::ZelkKeyBindings;

namespace {

enum Text : uint32_t { NewTarget = 4181, NoWayThere = 4182, CursorAt = 10974, Coordinates = 10975, PlayerAt = 92014 };

constexpr float GateSide = 12, ClickEvery = 0.2f;

const PlayerAction mapAction({.Place = 200,
                              .Menu = ActionMenu::Radar,
                              .Name = "Harita",
                              .OtherButtons = {"Bn_Open_big_map", "BN_FIND_PATH"},
                              .Picture = [] { return ZelkLayouts::SpriteOf("SmallRadarDlg", "RadarDlgHelpBn"); },
                              .Key = "RADAR_NAME_POS1",
                              .Usual = Key::M,
                              .Listed = KeyHeading::Windows,
                              .Text = "W5.TIP.BIGMAP",
                              .GameText = 18304,
                              .Do = PlayerAction::Toggles(&ZelkGameUi::WorldMap)});

// With no hook set, chat counts as not typing.
bool ChatIsTyping() { return Keys::ChatTyping && Keys::ChatTyping(); }

}

// ---- the window

bool ZelkWorldMapUi::Open() const { return Win && Win->MyNode().ActiveSelf(); }

void ZelkWorldMapUi::Toggle()
{
    // Open reads the active state, so the check below already sees the new one, and closing ends
    // there.
    Win->SetActive(!Open());
    if (!Open())
        return;
    ViewScene = -1;
    ZelkWindowKinds::Opened(ZelkGameUi::Bul(), ZelkWindowKinds::Kind::Single, &Win->MyNode());
    Win->MyNode().SetLastSibling();
    // A screen 700 high gives 700 / 770, about 0.91; from 770 upwards the scale stays 1. A parent
    // without height yet leaves the scale alone.
    if (const float room = Win->Parent()->Height(); room > 0)    // its buttons must not lie above the screen
        Win->SetScale(std::min(1.0f, room / Win->Height()));
    Refresh();
}

void ZelkWorldMapUi::OpenPowerMap()
{
    if (const Ref<ZelkGameUi> ui = ZelkGameUi::Bul(); ui && ui->Contest)
        ui->Contest->OpenPowerMap();
    else if (_client)
        _client->AddLog("[harita] güç haritası: kuşatma modülü yok");
}

std::vector<Ref<Box>> ZelkWorldMapUi::HitPanels() const
{
    if (!Open())
        return {};
    // When another window draws the map, its box stands in for Win. Extra boxes are added just
    // while they are active.
    const Ref<Box> skin = SkinRect ? SkinRect() : nullptr;
    std::vector<Ref<Box>> panels{skin ? skin : Win};
    std::ranges::copy_if(ExtraHitPanels, std::back_inserter(panels),
                         [](const auto& box) { return box && box->MyNode().Active(); });
    return panels;
}

// TipRoot is read at the first call and the tooltip is kept, so it must be set before RebuildGates
// first asks for the tip of a gate.
Ref<ZelkW5Tooltip> ZelkWorldMapUi::Tip()
{
    if (!_tip && (TipRoot || Win))
        _tip = ZelkW5Tooltip::Create(TipRoot ? TipRoot : Win);
    return _tip;
}

void ZelkWorldMapUi::Update()
{
    ZelkW5Esc::Track(this, !ChatIsTyping(), ZelkW5Esc::Window);
    // Without a client, a character or a map area there is nothing to place, so the window closes
    // just as it does for Esc.
    if (!_client || !_client->Self || !MapRect || ZelkW5Esc::Take(this))
        return Win->SetActive(false);
    // Has to come before Projection, which uses the coverage that Refresh sets.
    Refresh();

    const MapProjection map = Projection();
    const Vec2 self = map.ToMap(_client->Self->Pos2());
    PlayerMarker->SetPosition(self);
    PlayerMarker->SetActive(OwnScene() && map.Contains(self));
    PlaceGates(map);
    if (map.Valid())
        WriteTexts();
}

// ---- what it shows

int32_t ZelkWorldMapUi::PlayerScene() const { return SceneHook ? SceneHook() : _client ? _client->SceneId : -1; }
bool ZelkWorldMapUi::HasMap() const { return _picture && _picture->Texture(); }
// Made anew on each call, so a change in the size of MapRect takes effect at once. Without MapRect
// the size is zero.
MapProjection ZelkWorldMapUi::Projection() const { return {MapCoverage, MapRect ? MapRect->Size() : Vec2()}; }

std::string ZelkWorldMapUi::ShownMapName() const
{
    if (!_client)
        return "";
    if (ViewScene < 0)
        return _client->MapName;
    // Refresh asks for this name on each Update. While the viewed scene is the one last refreshed,
    // the kept name spares looking the map up again; a scene without a map gives an empty name.
    return _gateScene == ViewScene && _shownMap ? *_shownMap
                                                : Game::ZelkSceneMaps::MapFor(ViewScene, _client->clientRoot).Map.value_or("");
}

void ZelkWorldMapUi::ShowScene(int32_t scene)
{
    // The player's own scene is stored as -1, so that the map follows the player into the next
    // scene. With the player in scene 5, asking for 5 stores -1 and asking for 8 stores 8.
    const int32_t chosen = scene < 0 || scene == PlayerScene() ? -1 : scene;
    if (std::exchange(ViewScene, chosen) == chosen)
        return;
    // The text still names a place in the scene shown before.
    CursorText.clear();
    Refresh();
    // Raised after Refresh, so listeners find the new title and gates in place.
    ShownSceneChanged.Raise(ShownScene());
}

void ZelkWorldMapUi::Refresh()
{
    const std::string name = ShownMapName();
    // Both are compared because two scenes can share a map name: then the picture stays, but title
    // and gates change. On the first call both notes are empty, so even an empty name gets
    // through.
    if (!MapRect || (name == _shownMap && ShownScene() == _gateScene))
        return;
    if (std::exchange(_shownMap, name) != name) {
        _picture->SetTexture(name.empty() ? nullptr : Engine::Assets::Load<Engine::Texture>("ZelkUI/Radar/" + name));
        // Without a texture the picture is made transparent, which leaves the dark ground of
        // MapRect.
        _picture->SetAlpha(HasMap() ? 1 : 0);
        MapCoverage = ZelkRadarView::Coverage(name);
    }
    _title->SetText(_sceneName = ZelkMainHud::SceneName(ShownScene(), name));
    if (std::exchange(_gateScene, ShownScene()) != ShownScene())
        RebuildGates();
}

void ZelkWorldMapUi::RebuildGates()
{
    // The list is emptied before the old boxes are dismissed, so no mark in it points to a
    // dismissed box.
    for (const GateMark& mark : std::exchange(GateMarks, {}))
        if (mark.rect)
            mark.rect->MyNode().Dismiss();
    // The size is fixed here, at a scale of 1.5 as 12 * 1.5 = 18. PlaceGates moves the marks later
    // but doesn't resize them.
    const float side = GateSide * Projection().MarkScale();
    for (const auto& gate : Zelk::World::ZelkGates::ForScene(ShownScene())) {
        const Ref<Box> rect = ZelkW5Ui::R(Format("Gecit_{0}", gate.Pin), MapRect, {}, {}, {side, side}, {0, 1});
        const std::string tip = ZelkW5RadarGates::TipOf(gate);
        ZelkW5RadarGates::MakeDoorIcon(rect);
        ZelkW5TipOn::Add(rect, Tip(), [tip] { return tip; });
        GateMarks.push_back({gate, rect, tip});
    }
    // The new gates were added behind the marker in the order of siblings; moving it last keeps
    // the player above them.
    PlayerMarker->MyNode().SetLastSibling();
}

void ZelkWorldMapUi::PlaceGates(const MapProjection& map)
{
    // Read on each call, so a change of the setting shows at the next Update.
    const bool areHidden = Settings::ZelkSettings::GetBool("ui_HideRadarMark");
    for (const GateMark& mark : GateMarks) {
        const Vec2 point = map.ToMap(mark.gate.Centre());
        mark.rect->SetPosition(point);
        mark.rect->SetActive(!areHidden && map.Contains(point));
    }
}

std::string ZelkWorldMapUi::PlayerCoordText(float x, float z)
{
    return Game::ZelkTexts::Format(ZelkNoticeOut::T(Coordinates), {std::to_string(ToInt(x)), std::to_string(ToInt(z))}).Shown();
}

void ZelkWorldMapUi::WriteTexts()
{
    const Vec2 self = _client->Self->Pos2();
    const std::optional<Vec2> cursor = MouseWorld(Engine::Input::Mouse());
    // These six numbers are all that the texts depend on besides names. A move within the same
    // whole coordinates leaves the labels untouched; a cursor beside the picture counts as -1, -1.
    const std::array told{PlayerScene(),
                          ToInt(self.X),
                          ToInt(self.Y),
                          ShownScene(),
                          cursor ? ToInt(cursor->X) : -1,
                          cursor ? ToInt(cursor->Y) : -1};
    if (std::exchange(_written, told) == told)
        return;
    // When the cursor leaves the picture, the last place it pointed at stays in the text.
    if (cursor)
        CursorText = Format("{0}{1} ({2},{3})", ZelkNoticeOut::T(CursorAt), _sceneName, ToInt(cursor->X), ToInt(cursor->Y));
    PlaceText = Format("{0}{1} {2}", ZelkNoticeOut::T(PlayerAt), ZelkMainHud::SceneName(PlayerScene(), _client->MapName),
                       PlayerCoordText(self.X, self.Y));
    _coordinates->SetText(CursorText.empty() ? PlaceText : PlaceText + "      " + CursorText);
}

// ---- walking

std::optional<Vec2> ZelkWorldMapUi::MouseWorld(Vec2 screen) const
{
    const std::optional<Vec2> share = MapRect ? MapRect->ShareAt(screen) : std::nullopt;
    if (!share || share->X < 0 || share->X > 1 || share->Y < 0 || share->Y > 1)
        return std::nullopt;
    // The share runs from 0 to 1 on each axis: (0.5, 0.25) with a coverage of 512 is the place
    // (256, 128). The coverage is -1 until a map is loaded, and the lower bound turns that into 0
    // so no negative place comes out.
    return *share * std::max(MapCoverage, 0.0f);
}

void ZelkWorldMapUi::OnPointerClick(const PointerEvent& e)
{
    // Shared by all maps and starting at -10, so that the very first click isn't taken for a
    // repeat.
    static double lastClick = -10;
    // GoTo walks in the player's scene, so a click on the picture of another scene would lead to
    // the wrong place. Without coverage a point on the picture has no place in the world.
    if (e.Button != Engine::Ui::PointerButton::Left || Engine::Ui::HasSwiped(e) || MapCoverage <= 0 || !OwnScene())
        return;
    if (e.Over.Node && ClickBlocked && ClickBlocked(e.Over.Node))
        return;
    const std::optional<Vec2> there = MouseWorld(e.Position);
    // After a click at 5.0 one at 5.1 is dropped, and one at 5.25 counts, because dropped clicks
    // don't move lastClick.
    if (!there || std::abs(Engine::Time::Real() - lastClick) < ClickEvery)
        return;
    lastClick = Engine::Time::Real();
    // Without a radar, a click with Alt held walks like any other.
    if (const auto& radar = ZelkW5HudRadar::Instance;
        radar && (Engine::Input::KeyHeld(Key::LeftAlt) || Engine::Input::KeyHeld(Key::RightAlt)))
        radar->MarkTeamWhither(there->X, there->Y);
    else
        GoTo(there->X, there->Y);
}

bool ZelkWorldMapUi::GoTo(float x, float z)
{
    auto* const path = Systems::Running<World::ZelkAutoPath>();
    if (!path || !_client)
        return false;
    if (Items::ZelkInventory::SelfFlying && Items::ZelkInventory::SelfFlying()) {
        // No notice is shown while flying; LastGo alone tells why nothing happened.
        LastGo = "uçuyor (sessiz)";
        return false;
    }
    // Read before GoToPos, as the state afterwards would belong to the new walk. It decides
    // whether the player is told that the target was replaced.
    const bool wasOnItsWay = path->State == AutoPathState::Walking || path->State == AutoPathState::ChangingScene;
    if (const Base::Refusal refusal = path->GoToPos(_client->SceneId, x, z)) {
        // The precise reason is kept in LastGo, while the player gets the general notice that
        // there is no way.
        LastGo = refusal.Why();
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "harita", ZelkNoticeOut::T(NoWayThere), "4182:H.36");
        return false;
    }
    LastGo = Format("yürünüyor → ({0:0}, {1:0})", x, z);
    if (wasOnItsWay)
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "harita", ZelkNoticeOut::T(NewTarget), "4181:H.36");
    return true;
}

}
