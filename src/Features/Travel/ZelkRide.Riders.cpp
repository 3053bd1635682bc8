/*
 * Follows the server's word on who rides what and shows it on the avatars. OnNet sorts the events:
 * creation data and ride commands both end in ApplyState, which stores the state, updates the own
 * character's fields, and hands the look to ApplyVisual. That builds the mount at once or waits in
 * _bekleyen until its models are loaded. _states holds players without an avatar too, so state and
 * look are kept apart. Speeds and equipment take paths of their own.
 */
#include "Features/Travel/ZelkRide.h"
#include "Base/Log.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/World/RideMessages.h"
#include "Protocol/Game/World/SoldierInitData.h"

// What the server says of riders, and how they are shown.

namespace Zelk::Game {

using namespace Protocol::Game;
using namespace ZelkK7Logic;
using Base::Format;
using Character::ZelkWeaponStance;
using Engine::Ref;

namespace {

constexpr std::string_view Command = "NUCL_RIDE";    // rather than the data of an object that comes into view
// Values at or below these are not passed on to the avatar.
constexpr float SlowestStep = 0.1f, SlowestPlay = 0.01f;

const ZelkMountCatalog::Figure* FigureNamed(std::string_view name)
{
    return ZelkMountCatalog::Instance() ? ZelkMountCatalog::Instance()->Find(name) : nullptr;
}

}

// A player of whom nothing is known counts as not riding.
int32_t ZelkRide::RideStateOf(uint32_t crid) const
{
    const State* const state = _states.Find(crid);
    return state ? state->Code : RideIdle;
}
uint32_t ZelkRide::RideWhipOf(uint32_t crid) const
{
    const State* const state = _states.Find(crid);
    return state ? state->Item : NoItem;
}
bool ZelkRide::IsSelf(uint32_t crid) const { return client && client->Self && client->Self->crid == crid; }

ZelkRide::Avatar ZelkRide::AvatarOf(uint32_t crid) const { return client ? UnitInView::Player(*client, crid) : nullptr; }

// ---- the server

void ZelkRide::OnNet(const Net::NetEvent& e)
{
    if (const auto* raw = e.As<Net::RawGameEvent>()) {
        // The size is checked before the id is read from the front of the data.
        if (raw->Msg.Cmd != FmiCmd::FMI_STOC_HORSE_GUIDE || raw->Msg.Data.size() < sizeof(HorseGuideItem))
            return;
        HorseGuideItem = ArchiveReader(raw->Msg.Data).U32();
        HorseGuideStep = 1;
        Note(Format("13871 binek rehberi: kamçı {0}", HorseGuideItem));
        HorseGuideStarted.Raise(HorseGuideItem);
    } else if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init && !self->Requery) {
        // Answers to a requery are left out, so they don't apply the creation state again.
        OnCreated(self->Crid, *self->Init, "CREATE_OBJ (kendisi)");
    } else if (const auto* player = e.As<Net::PlayerObjectEvent>(); player && player->Init) {
        OnCreated(player->Crid, *player->Init, "CREATE_OBJ");
    } else if (const auto* equip = e.As<Net::RideEquipEvent>()) {
        RideEquip(equip->Pos, equip->ShapeId);
    } else if (const auto* ride = e.As<Net::RideEvent>()) {
        if (IsSelf(ride->Crid)) {
            // Only ride commands for the own character count as answers; its creation data does
            // not.
            RideAcks++;
            ServerAnswers = true;
        }
        ApplyState(ride->Crid, {ride->State, ride->RideExcelId}, Command);
    } else if (const auto* mount = e.As<Net::MountEvent>()) {
        Note(Format("CRID {0} binmeye hazırlanıyor (NUCL_MOUNT)", mount->Crid));
        OtherMountStarted.Raise(mount->Crid);
        if (!IsSelf(mount->Crid))
            PlayMounting(AvatarOf(mount->Crid));
    } else if (const auto* properties = e.As<Net::PropUpdateEvent>()) {
        OnProperties(*properties);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>()) {
        _states.Remove(removed->Crid);
    } else if (e.Is<Net::EnterRoomEvent>()) {
        // Others are forgotten with the old room, while the own state stays, so the character
        // still counts as riding in the new one.
        _states.RemoveIf([this](const auto& state) { return !IsSelf(state.first); });
        if (IsMounting)
            Fail("sahne değişti");
    } else if (e.Is<Net::LeftWorldEvent>()) {
        OnLeftGame();
    }
}

void ZelkRide::OnCreated(uint32_t crid, const SoldierInitData& init, std::string_view source)
{
    // The source is not Command here, so a rider who comes into view already mounted is shown
    // without the mounting animation.
    ApplyState(crid, {init.RideState, init.RideExcelId}, source);
    for (size_t pos = 0; pos < init.EquipRideShapeIds.size(); pos++)
        RideEquip(int32_t(pos), init.EquipRideShapeIds[pos]);
}

// The state is a copy, because a missing whip is filled in below before it is stored.
void ZelkRide::ApplyState(uint32_t crid, State state, std::string_view source)
{
    const bool isOwn = IsSelf(crid), isCommand = source == Command;
    const bool riding = state.Code == RideHorse || state.Code == RideLiftItem;
    // Has to be read before the new state is stored, or nothing would ever look changed.
    const int32_t before = RideStateOf(crid);
    const bool hasChanged = state.Code != before;
    // A riding state without an item keeps the whip known so far: if whip 7 is stored and the
    // server sends only the state, 7 remains. This also has to precede the store.
    if (state.Code == RideHorse && state.Item == NoItem)
        state.Item = RideWhipOf(crid);
    _states[crid] = state;
    if (isOwn) {
        SelfState = state.Code;
        if (riding)
            SelfRideExcelId = state.Item;
        // Asked only after SelfState has the new code, so the wait for mounting ends with the
        // message that confirms it.
        if (IsRiding())
            IsMounting = false;
    }

    const Avatar avatar = AvatarOf(crid);
    const Ref<ZelkRideVisual> visual = avatar ? avatar->MyNode().Find<ZelkRideVisual>() : nullptr;
    if (avatar && !(visual && visual->flying))    // a flight has a mount of its own
        ApplyVisual(avatar, riding, state.Item, isCommand && hasChanged);
    // A repeated command is not noted, but a rider who is created in the saddle is, even if the
    // state was known.
    if (hasChanged || (!isCommand && riding))
        Note(Format("{0} {1}: durum {2} → {3}, kamçı {4}", isOwn ? "kendisi" : Format("CRID {0}", crid), source, before,
                    state.Code, state.Item == NoItem ? "-" : std::to_string(state.Item)));
    // Raised after the state is stored, so a listener that asks RideStateOf gets the new code. The
    // models may still be loading then.
    if (hasChanged)
        RideChanged.Raise(crid, riding);
    // The equipment is asked for only when a command ends the own ride, not when creation data
    // shows the character on foot.
    if (isOwn && isCommand && hasChanged && state.Code == RideIdle)
        SendState(RideGetEquipInfo);
}

void ZelkRide::OnProperties(const Net::PropUpdateEvent& e)
{
    const bool isOwn = IsSelf(e.Crid);
    const Avatar avatar = AvatarOf(e.Crid);
    float speed = 0, quotiety = 0;
    // Writes both variables above, so each use has to follow its own successful call. The sum
    // tests the two at once: NaN or infinity in either makes it non-finite. Without an avatar the
    // values are ignored, for the own character too.
    const auto hasSpeed = [&](uint16_t id) {
        const Net::PropValue* value = e.TryGet(id);
        return avatar && value && TrySpeed(value->Raw, speed, quotiety) && std::isfinite(speed + quotiety);
    };
    if (hasSpeed(RideNupl::RUNSPEED)) {
        // A speed of 0.05 still goes into SelfRunSpeed below, but the avatar keeps its previous
        // one.
        if (speed > SlowestStep)
            avatar->runSpeed = speed;
        if (isOwn) {
            SelfRunSpeed = speed;
            Note(Format("12109 RUNSPEED {0:0.###} m/sn (katsayı {1:0.##})", speed, quotiety));
        }
    }
    if (hasSpeed(RideNupl::WALKSPEED)) {
        if (isOwn)
            SelfWalkSpeed = speed;
        // Walking passes on the factor, not the speed, unlike running above.
        if (quotiety > SlowestPlay)
            avatar->walkPlayQ = quotiety;
    }
    // Only the own character's mode is read, and it needs no avatar.
    if (const Net::PropValue* mode = isOwn ? e.TryGet(RideNupl::MOVEMODE) : nullptr) {
        SelfMoveMode = int32_t(mode->I);
        Note(Format("12109 MOVEMODE {0} ({1})", SelfMoveMode, SelfMoveMode == int32_t(RideMoveMode::Ride) ? "binek" : "yürüme"));
    }
}

/// A mount's equipment is not drawn.
void ZelkRide::RideEquip(int32_t pos, uint32_t shape)
{
    if (pos == HorseDressPosBody || shape == NoItem)
        return;
    // Counts repeats as well, while the text below comes only once for each piece.
    RideEquipIgnored++;
    if (const auto note = RideEquipNote(pos, shape)) {
        Base::Log::Warning(*note);
        Note(*note);
    }
}

// ---- looks

void ZelkRide::PlayMounting(const Avatar& avatar)
{
    // The avatar may be null, as AvatarOf gives for a player who isn't in view.
    if (!avatar || avatar->Dead())
        return;
    const auto& stance = ZelkWeaponStance::Instance;
    const uint8_t hold = stance ? stance->HoldOf(avatar->crid) : 0;
    const std::string figure = ZelkDurusData::FigureOf(avatar);
    const std::string clip = ZelkWeaponStance::ClipFor(figure, "MOUNT", hold);
    // If the clip can't be played, neither the counters nor the effects below are touched.
    if (!ZelkDurusData::Play(avatar->animator, clip, 0.1f, 0))
        return;
    LastMountFrontClip = clip;
    MountFrontPlays++;
    if (stance)
        stance->PlayFx(*avatar, figure, ZelkWeaponStance::WithHold("MOUNT", hold));
}

bool ZelkRide::MountPending(const Avatar& a) const
{
    return a && std::ranges::any_of(_bekleyen, [&](const auto& waiting) { return waiting.first == a; });
}

void ZelkRide::MarkPendingForTest(const Avatar& a, uint32_t whip) { _bekleyen.emplace_back(a, whip); }

// Brings the avatar's look in line with the state. It may be called repeatedly, since a mount of
// the same whip that already stands is left alone.
void ZelkRide::ApplyVisual(const Avatar& avatar, bool riding, uint32_t item, bool animate)
{
    // Drops this avatar's earlier wait, along with those whose avatar is gone. If he changes from
    // whip 7 to 8, or dismounts, while models load, the callbacks for 7 find no entry and build
    // nothing.
    std::erase_if(_bekleyen, [&](const auto& waiting) { return !waiting.first || waiting.first == avatar; });
    if (!riding) {
        if (const auto visual = avatar->MyNode().Find<ZelkRideVisual>()) {
            visual->Clear();
            if (const auto worn = avatar->MyNode().Find<Items::ZelkEquipVisual>())
                worn->Refresh();    // he may have dressed in the saddle
        }
        return;
    }
    const ZelkRideDef* def = Ride(int32_t(item));
    if (!def)
        return Note(Format("kamçı {0}: binek tablosunda satır yok, görsel kurulmadı", item));
    // Also guards the arrays below, which are indexed by profession.
    if (!def->CanRide(avatar->profession))
        return Note(Format("kamçı {0}: meslek {1} için binici/at yok (orijinal de çizmez)", item, avatar->profession));
    const Ref<ZelkRideVisual> visual = avatar->MyNode().Get<ZelkRideVisual>();
    visual->avatar = avatar;
    if (visual->Mounted() && visual->whip == def->excelId)
        return;

    // Holds at most the horse and the rider. A figure that the catalogue lacks is not waited for,
    // as no load could end that wait.
    std::vector<const ZelkMountCatalog::Figure*> missing;
    for (const auto* names : {&def->horseFigure, &def->riderFigure})
        if (const auto* figure = FigureNamed((*names)[size_t(avatar->profession)]); figure && !figure->ModelReady())
            missing.push_back(figure);
    if (missing.empty())
        return BuildVisual(avatar, *def, animate);

    // Entered before the loads start, because a callback builds only if it finds this entry.
    _bekleyen.emplace_back(avatar, item);
    MountWaits++;
    // Shared by the callbacks and set to the full number beforehand: with horse and rider missing
    // it goes from 2 to 1 to 0, and only the last one builds.
    const auto left = std::make_shared<size_t>(missing.size());
    for (const auto* figure : missing)
        figure->LoadModel([self = Ref<ZelkRide>(this), left, avatar, item, animate](const auto&) {
            // Ride and avatar may have gone during the load. The erase both checks that the wait
            // still holds and ends it, so one wait can't build twice. The definition is looked up
            // again because its table may have been reset meanwhile.
            if (--*left == 0 && self && avatar && std::erase(self->_bekleyen, std::pair(avatar, item)) > 0 && Ride(int32_t(item)))
                self->BuildVisual(avatar, *Ride(int32_t(item)), animate);
        });
}

/// While the player whistles, so that the mount is there when the server says so.
void ZelkRide::FetchModels(const ZelkRideDef& def, int32_t profession)
{
    if (!def.CanRide(profession))
        return;
    // The callback is empty on purpose: once the models are ready, ApplyVisual finds nothing
    // missing and builds without waiting.
    for (const auto* names : {&def.horseFigure, &def.riderFigure})
        if (const auto* figure = FigureNamed((*names)[size_t(profession)]))
            figure->LoadModel([](const auto&) {});
}

// The caller must have checked CanRide, as the profession is used as an index without a test.
void ZelkRide::BuildVisual(const Avatar& avatar, const ZelkRideDef& def, bool animate)
{
    const size_t profession = size_t(avatar->profession);
    const std::string &horse = def.horseFigure[profession], &rider = def.riderFigure[profession];
    const Ref<ZelkRideVisual> visual = avatar->MyNode().Get<ZelkRideVisual>();
    visual->whip = def.excelId;
    visual->riderActor = def.riderActor[profession];
    if (!visual->Build(FigureNamed(horse), FigureNamed(rider), animate))
        return Note(Format("binek modeli yok: at '{0}', binici '{1}'", horse, rider));

    // Comes after Build, once there is a horse to dress. A whip without parts of its own passes
    // nullopt.
    visual->ApplyHorseSkin(HorseSkinParts(&def, horse));
    if (!visual->HorseSkinMissing.empty())
        Note(Format("binek derisi eksik ({0}): {1}", horse, Base::Join(visual->HorseSkinMissing, ",")));
    VisualsBuilt++;
    Note(Format("görsel: at {0}, binici {1}", visual->horseFigure, visual->rider ? visual->riderFigure : "(yok, oyuncu gizli)"));
}

// Turning it off reports success whenever there is an avatar. Turning it on reports whether the
// mount stands now, so it gives false while models are still loading, even if the mount appears
// later.
bool ZelkRide::ShowFlyMount(const Avatar& a, bool on, uint32_t item)
{
    if (!a)
        return false;
    ApplyVisual(a, on, item, /*animate*/ false);
    if (!on && RideStateOf(a->crid) == RideHorse)    // who took off from the saddle lands in it
        ApplyVisual(a, true, RideWhipOf(a->crid), /*animate*/ false);
    const Ref<ZelkRideVisual> visual = a->MyNode().Find<ZelkRideVisual>();
    return !on || (visual && visual->Mounted());
}

}
