/*
 * The frame's Moment becomes marks in three places: circles and pictures on the radar disc, the
 * same kind on the world map, and a wall and a carrier's flag in the world. Radar and map work
 * alike, turning world positions and radii into their own units with an offset and one scale, then
 * handing the current and next circle to a zone graphic. Map layer, wall and head flag come into
 * being when first needed and are kept for later frames. UpdateHead has to call SetHead first,
 * since that picks the name plate on which the flag is then sized and placed.
 */
#include "UI/Season/ZelkW5LastStandUi.h"

#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Features/Season/ZelkLastStandWall.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Hud/ZelkW5RadarLayer.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Season/LastStandTexts.h"
#include "UI/Season/ZelkW5ZoneGraphic.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

// Where the zone and the flag are shown: on the radar, on the map and in the world.
namespace Zelk::UI {

using namespace Talvor;
using Engine::Time::Unscaled;

namespace {

/// What lies beyond the radar's reach stands paler on its rim.
void PlaceRadar(const Ref<Box>& mark, const RadarDisc& disc, std::optional<Vec2> world)
{
    constexpr float fromRim = 9;
    mark->SetActive(world.has_value());
    if (!world)
        return;
    const Vec2 offset = disc.Offset(*world);
    mark->SetPosition(disc.Within(offset, fromRim));
    // The test takes the offset before Within has changed it. On a disc 150 wide the limit is 75 -
    // 9 = 66, so a mark 70 from the centre is drawn at 0.6 and one 60 away at full strength.
    mark->Get<Group>()->SetAlpha(offset.Length() > disc.Diameter / 2 - fromRim ? 0.6f : 1);
}

/// How high a name plate reaches with all that hangs on it.
float TopOf(const Game::ZelkLabel& plate, const Node& without)
{
    float top = plate.text ? plate.text->LocalBounds().Max().Y : 0;
    for (const std::unique_ptr<Node>& child : plate.MyNode().Children()) {
        // The flag itself is left out. It hangs on the same plate, so counting it would lift it a
        // little higher with each frame.
        const Ref<Engine::Renderer> drawn =
            child.get() != &without && child->ActiveSelf() ? child->Find<Engine::Renderer>() : nullptr;
        // Bounds are in the child's own units, hence the scale: a child at height 1.5 whose bounds
        // end at 2, scaled by 0.5, reaches 1.5 + 1 = 2.5.
        if (drawn && drawn->LocalBounds().Size().Y > 0)
            top = std::max(top, child->Position().Y + drawn->LocalBounds().Max().Y * child->Scale().Y);
    }
    return top;
}

}

void ZelkW5LastStandUi::FlagMark::Show(const LastStandState& state, int32_t px)
{
    const bool carried = state.Flag == FlagState::Carried;
    // The picture is changed only when the carried state or the camp differs from what was drawn
    // last. The size is not part of that comparison, so each mark has to keep asking for the same
    // px.
    if (Drawn.Changed({carried, state.CarrierCamp}))
        ZelkW5Pieces::SetDrawn(Picture, carried ? LastStandTexts::CampFlag(state.CarrierCamp, px) : LastStandTexts::FlagMedal());
    // The absolute sine swings the alpha between 0.55 and 1, about once in 0.9 seconds.
    Picture->SetAlpha(carried ? 0.55f + 0.45f * std::abs(std::sin(3.5f * Unscaled())) : 1);
}

void ZelkW5LastStandUi::UpdateRadar(const Moment& moment)
{
    constexpr float pulseSeconds = 1.2f;
    if (!_radarMarks)
        return;
    const std::optional<RadarDisc> disc = RadarDisc::Of();
    const bool usable = disc && disc->Diameter > 1;
    RadarZone->Box().SetActive(usable && moment.Running);
    _radarMarks->SetActive(usable);
    if (!usable)
        return;
    if (moment.Running) {
        // Units per metre: a Diameter of 160 and Meters of 80 give 2, so a zone radius of 30 is
        // drawn as 60. The floor of 1 keeps a zero from becoming the divisor.
        const float scale = disc->Diameter / std::max(1.0f, disc->Meters);
        const Vec2 center = disc->Offset(moment.Zone.Center);
        RadarZone->Outer = 2 * disc->Diameter + center.Length();    // the centre may lie far outside the radar
        // Without a next circle the radius goes over as a plain -1, not scaled.
        RadarZone->Set(center, moment.Zone.Radius * scale, disc->Offset(moment.Next.Center),
                       moment.Next.Radius > 0 ? moment.Next.Radius * scale : -1);
    }

    const LastStandState& state = moment.State;
    // The two marks take turns. While the player has the flag its mark is hidden, and the camp of
    // the carrier, which is his own, is shown instead.
    PlaceRadar(RadarFlag, *disc, moment.FlagIsMine ? std::nullopt : LastStandRules::FlagPos(&state));
    _radarFlagPicture.Show(state, 16);
    const LastStandCamp* const home = moment.FlagIsMine ? state.CampOf(state.CarrierCamp) : nullptr;
    PlaceRadar(RadarHome, *disc, home ? std::optional(Vec2{home->X, home->Z}) : std::nullopt);
    if (home) {
        // The remainder climbs from 0 to 1.2 seconds, so the ring's mark grows from 0.9 to nearly
        // 1.15 and then starts over.
        RadarHome->SetScale(0.9f + 0.25f * std::fmod(Unscaled(), pulseSeconds) / pulseSeconds);
        _radarHomeRing->SetColor(LastStandTexts::CampColor(home->Camp));
    }
}

void ZelkW5LastStandUi::UpdateMap(const Moment& moment)
{
    const Ref<ZelkWorldMapUi> map = WorldMap();
    if (!map || !map->MapRect)
        return;
    // The exchange stores the present map before BuildMap runs. A layer is built again when the
    // map is another object than last time, or when the layer is gone.
    if (std::exchange(_map, map) != map || !_mapLayer)
        BuildMap();
    const MapProjection projection = map->Projection();
    const bool shown = map->Open() && projection.Valid() && map->OwnScene();
    _mapLayer->SetActive(shown);
    if (!shown)
        return;
    // Positions count from the middle of the map: where ToMap gives 300 on a map 500 wide, the
    // mark goes to 50.
    const auto place = [&](Vec2 world) { return projection.ToMap(world) - projection.Size / 2; };

    MapZone->Box().SetActive(moment.Running);
    if (moment.Running) {
        const float scale = projection.Size.X / projection.Coverage;
        MapZone->Outer = 2 * projection.Size.X;
        MapZone->Set(place(moment.Zone.Center), moment.Zone.Radius * scale, place(moment.Next.Center),
                     moment.Next.Radius > 0 ? moment.Next.Radius * scale : -1);
    }
    // Camp numbers begin at 1. The count moves on past a missing camp too, so each mark keeps its
    // own number.
    for (uint8_t number = 1; const Ref<Box>& mark : _mapCamps) {
        const LastStandCamp* const camp = moment.State.CampOf(number++);
        mark->SetActive(camp);
        if (camp)
            mark->SetPosition(place({camp->X, camp->Z}));
    }
    const std::optional<Vec2> flag = LastStandRules::FlagPos(&moment.State);
    MapFlag->SetActive(flag.has_value());
    if (flag) {
        MapFlag->SetPosition(place(*flag));
        _mapFlagPicture.Show(moment.State, 24);
    }
}

std::string ZelkW5LastStandUi::FlagTip()
{
    // The tip reads the battle at the moment of the call and stays empty without a battle or its
    // state.
    const LastStandState* const state = _battle.Now() ? _battle.Now()->State.get() : nullptr;
    if (!state)
        return {};
    if (state->Flag == FlagState::Carried)
        return LastStandTexts::T("TIP_CARRIED", LastStandTexts::Safe(state->CarrierName),
                                 LastStandTexts::Camp(state->CarrierCamp));
    return LastStandTexts::T(state->Flag == FlagState::Dropped ? "TIP_GROUND" : "TIP_CENTER");
}

void ZelkW5LastStandUi::UpdateWall(const Moment& moment)
{
    // Made once, in the first frame that has both a running zone and a client, then only shown or
    // hidden. The callback tests its client at each call and answers height 0 without one.
    if (const Ref<ZelkGameClient> client = Client(); !Wall && moment.Running && client)
        Wall = ZelkLastStandWall::Create([client](float x, float z) { return client ? client->HeightAt(x, z) : 0; });
    if (!Wall)
        return;
    Wall->Show(moment.Running);
    if (moment.Running)
        Wall->Set(moment.Zone.Center, moment.Zone.Radius);
}

void ZelkW5LastStandUi::UpdateHead(const LastStandState& state)
{
    constexpr float pixelsPerLine = 13, heightPx = 32, gapPx = 2, bob = 0.12f;
    SetHead(state.Flag == FlagState::Carried ? state.Carrier : 0, state.CarrierCamp);
    if (!_headPlate || !HeadFlag || !HeadFlag->Sprite)
        return;
    Node& flag = HeadFlag->MyNode();
    // Scales the sprite to 32 / 13 units high, whatever its own size. One of 64 pixels at 100 per
    // unit is 0.64 high, and 32 / 64 * 100 / 13 = 3.85 makes it 2.46.
    const float scale = heightPx / HeadFlag->Sprite->Area.Height * HeadFlag->Sprite->PixelsPerUnit / pixelsPerLine;
    flag.SetScale({scale, scale, 1});
    // The centre goes half the flag's height and the gap above the plate's top, (2 + 16) / 13 =
    // 1.38, and sways by 0.12 around that.
    flag.SetPosition(
        {0, TopOf(*_headPlate, flag) + (gapPx + heightPx / 2) / pixelsPerLine + bob * std::sin(2.2f * Unscaled()), -0.01f});
}

void ZelkW5LastStandUi::SetHead(uint32_t crid, int32_t camp)
{
    // An unchanged carrier needs no work unless the plate or the flag has vanished meanwhile; then
    // both are looked up again.
    if (crid == HeadCarrier && camp == _headCamp && (crid == 0 || (_headPlate && HeadFlag)))
        return;
    Ref<Game::ZelkAvatar> avatar;
    if (const Ref<ZelkGameClient> client = Client(); client && crid != 0) {
        const auto* const other = client->Others.Find(crid);
        avatar = client->Self && client->Self->crid == crid ? client->Self : other ? *other : nullptr;
    }
    // A carrier whose avatar is not found is stored as 0, so the test above fails and the search
    // is repeated next frame until he appears.
    HeadCarrier = avatar ? crid : 0;
    _headCamp = camp;
    _headPlate = avatar ? avatar->MyNode().FindBelow<Game::ZelkLabel>(/*withInactive*/ true) : nullptr;
    if (!_headPlate) {
        if (HeadFlag)
            HeadFlag->MyNode().SetActive(false);
        return;
    }

    Node& plate = _headPlate->MyNode();
    if (!HeadFlag)    // it went with the plate of a carrier who left
        HeadFlag = plate.AddChild("ZaferBayragi")->Add<Engine::SpriteRenderer>();
    Node& flag = HeadFlag->MyNode();
    // A flag kept from an earlier carrier moves to the new plate, and so takes its layer and
    // sorting from there. One order above the text, it is drawn over it.
    flag.SetParent(&plate);
    flag.SetRotation({});
    flag.Layer = plate.Layer;
    flag.SetActive(true);
    HeadFlag->Sprite = LastStandTexts::CampFlag(camp, 64);
    HeadFlag->SortingLayer = _headPlate->text->SortingLayer;
    HeadFlag->SortingOrder = _headPlate->text->SortingOrder + 1;
}

}
