/*
 * Remembers for each player whether the weapon is in hand or on the back, and makes standing and
 * running look accordingly. Net events reach Inject, which stores the hold by crid through SetHold
 * and, for a change seen live, plays a draw or put-away clip. Independently, Update brings avatars
 * to Apply, which compares the wanted hold, fight and walk with those last shown and swaps clips
 * in a private copy of the avatar's controller. Bind must have made that copy before Swap can work
 * on it. The clip names recorded by SetHold and PassTime let BreakToMove cut those actions short
 * when the player sets off.
 */
#include "Features/Character/ZelkWeaponStance.h"

#include "Base/Random.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkStanceVisual.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Features/Travel/ZelkRideVisual.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"
#include "Presentation/Fx/ZelkCombatFx.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Character {

using Engine::Animator;
using Engine::NameHash;
using Engine::Ref;
using Game::ZelkAvatar;
namespace Durus = Game::ZelkDurusData;

namespace {

constexpr int BekleHash = NameHash("Bekle"), KosHash = NameHash("Kos");

// Gives 0 when the systems, the stance feature or a record for this crid is missing, so such a
// player counts as whatever state 0 is.
int8_t StateOf(const ZelkAvatar& avatar)
{
    const auto& systems = Systems::ZelkSystems::Instance;
    const ZelkStance::Info* info = systems && systems->Stance() ? systems->Stance()->TryGet(avatar.crid) : nullptr;
    return info ? info->State : int8_t(0);
}

/// Another controller for the same figure, which goes on with what it shows.
void Install(Animator& animator, const std::shared_ptr<Engine::AnimationController>& controller)
{
    // During a fade the target state is taken, since that is where the figure is heading. A
    // looping state keeps only the fraction of its time: 3.4 loops go on at 0.4, while a clip that
    // plays once keeps its full time and so stays finished if it was.
    const Animator::StateInfo playing = animator.Fading() ? animator.Next() : animator.Current();
    animator.SetController(controller);
    animator.Play(playing.Hash, playing.Loops ? playing.Time - std::floor(playing.Time) : playing.Time);
}

}

// ---- which clip

std::string ZelkWeaponStance::ClipFor(const std::string& figure, const std::string& slot, uint8_t hold)
{
    // With the weapon in hand "N_RUN" is first sought as "N_RUN_S", then as plain "N_RUN", and
    // only then is the result empty. With the weapon on the back both lookups ask for the same
    // slot.
    const auto held = Durus::Clip(figure, WithHold(slot, hold));
    return held ? *held : Durus::Clip(figure, slot).value_or("");
}

std::string ZelkWeaponStance::BaseSlot(bool moving, bool walk, bool fight)
{
    // Standing ignores the other two flags. Moving joins two parts: fight and walk give "F_WALK",
    // neither gives "N_RUN".
    return !moving ? "N_BREATH" : std::string(fight ? "F_" : "N_") + (walk ? "WALK" : "RUN");
}

std::string ZelkWeaponStance::MoveClip(const std::string& figure, bool walk, bool fight, uint8_t hold)
{
    // A figure without a walk clip runs instead. The inner call passes walk as false, so it goes
    // one level deep at most, and fight and hold stay as they were.
    const std::string clip = ClipFor(figure, BaseSlot(true, walk, fight), hold);
    return clip.empty() && walk ? MoveClip(figure, false, fight, hold) : clip;
}

std::string ZelkWeaponStance::WindupClip(const std::string& figure, uint8_t oldHold)
{
    // The hold before the change picks the clip: drawing from the back asks for "WINDUP", putting
    // away asks for "WINDUP_S". Unlike ClipFor this does not fall back to the plain slot, so a
    // missing put-away clip is not replaced by the drawing one.
    return Durus::Clip(figure, WithHold("WINDUP", oldHold)).value_or("");
}

// Of the rolls 0 to 100, 0 to 7 give the first variant, 8 to 15 the second, and the other 85 none.
std::string ZelkWeaponStance::IdleVariantSlot(int32_t roll) { return roll < 8 ? "N_BREATH01" : roll < 16 ? "N_BREATH02" : ""; }

bool ZelkWeaponStance::MoveBreaksAction(bool moving, bool dead, bool inVariant, bool inWindup, bool toKos)
{
    // A figure already on its way to the Kos state is left alone; otherwise the crossfade would be
    // started again on each pass while the player moves.
    return moving && !dead && (inVariant || inWindup) && !toKos;
}

ZelkWeaponStance::Clip ZelkWeaponStance::Find(const Engine::AnimationController& controller, std::string_view name)
{
    // Compares the whole name, including case. The projection reads through each pointer, so the
    // controller's list must hold no null clip.
    const auto found = std::ranges::find(controller.Clips(), name, &Engine::AnimationClip::Name);
    return found == controller.Clips().end() ? nullptr : *found;
}

ZelkWeaponStance::Clip ZelkWeaponStance::FindLike(const Engine::AnimationController& controller, std::string_view part)
{
    // The first match in the controller's order wins, so a part that fits several clips depends on
    // that order.
    for (const Clip& clip : controller.Clips())
        if (Base::FindIgnoreCase(clip->Name, part) != std::string::npos)
            return clip;
    return nullptr;
}

// ---- what a player does

bool ZelkWeaponStance::Fight(const ZelkAvatar& avatar) { return StateOf(avatar) == ZelkStance::Fighting; }
bool ZelkWeaponStance::Sitting(const ZelkAvatar& avatar) { return StateOf(avatar) == ZelkStance::Seated; }

bool ZelkWeaponStance::Riding(const ZelkAvatar& avatar)
{
    // A figure without a ride visual counts as being on foot.
    const auto ride = avatar.MyNode().Find<Game::ZelkRideVisual>();
    return ride && ride->Mounted();
}

bool ZelkWeaponStance::Jumping(const ZelkAvatar& avatar) const
{
    // The stance visual is looked for on this component's own node, not on the avatar's; without
    // it nobody counts as jumping.
    const auto stances = MyNode().Find<ZelkStanceVisual>();
    return stances && stances->Jumping(avatar);
}

uint8_t ZelkWeaponStance::HoldOf(uint32_t crid) const
{
    // Players of whom no hold has been heard count as carrying the weapon on the back.
    const uint8_t* const hold = _holds.Find(crid);
    return hold ? *hold : HoldBack;
}

std::string ZelkWeaponStance::IdleClipOf(const ZelkAvatar& avatar) const
{
    const V* const v = _avatars.Find(avatar.crid);
    return v ? v->idleNow : "";
}
std::string ZelkWeaponStance::RunClipOf(const ZelkAvatar& avatar) const
{
    const V* const v = _avatars.Find(avatar.crid);
    return v ? v->runNow : "";
}

ZelkWeaponStance::V& ZelkWeaponStance::RecordOf(ZelkAvatar& avatar)
{
    // A crid can come back with a new avatar object. The record is then emptied, because its
    // controllers, clips and times belong to the former figure.
    V& v = _avatars[avatar.crid];
    if (v.avatar.Get() != &avatar) {
        v = {};
        v.avatar = &avatar;
    }
    return v;
}

// ---- drawing and putting away

void ZelkWeaponStance::Start()
{
    // Without a client nothing is subscribed, and Update returns at once.
    Game::FindBeside(*this, client);
    if (client)
        client->NetEventSeen.Subscribe<&ZelkWeaponStance::Inject>(this);
}

void ZelkWeaponStance::Inject(const Net::NetEvent& e)
{
    // The hold is the byte at index 4 of the message data, so at least five bytes are needed; a
    // shorter message is ignored.
    constexpr size_t holdAt = 4;
    if (const auto* raw = e.As<Net::RawGameEvent>()) {
        if (raw->Nucl == Protocol::Game::Nucl::NUCL_CHANGE_HOLDWEAPONSTATE && raw->Msg.Data.size() > holdAt
            && raw->Msg.Cmd == Protocol::Game::FmiCmd::FMI_STOC_RECEIVECOMMAND)
            SetHold(raw->NuclCrid, uint8_t(raw->Msg.Data[holdAt]), true);
    } else if (const auto* self = e.As<Net::SelfObjectEvent>(); self && self->Init && !self->Requery) {
        // Objects that come with their full data only state how things are, so the hold is set
        // without a draw clip. For the own player a requery is left out.
        SetHold(self->Crid, self->Init->HoldWeaponState, false);
    } else if (const auto* other = e.As<Net::PlayerObjectEvent>(); other && other->Init) {
        SetHold(other->Crid, other->Init->HoldWeaponState, false);
    } else if (const auto* removed = e.As<Net::ObjRemovedEvent>()) {
        // The own hold outlives the removal of the own object; for others the entry goes, so that
        // a later player with the same crid starts from the default.
        if (!client || !client->Self || client->Self->crid != removed->Crid)
            _holds.Remove(removed->Crid);
    } else if (e.Is<Net::EnterRoomEvent>()) {    // nobody tells that the others stay behind
        _holds.RemoveIf([&](const auto& hold) { return !client || !client->Self || client->Self->crid != hold.first; });
    }
}

void ZelkWeaponStance::SetHold(uint32_t crid, uint8_t hold, bool animate)
{
    // Counts each report, including those that change nothing.
    HoldUpdates++;
    // The new hold is stored before any of the returns below. A player who is moving, riding or
    // sitting therefore gets no windup, but Apply still finds the changed hold and swaps the
    // clips.
    const uint8_t before = std::exchange(_holds[crid], hold);
    const Ref<ZelkAvatar> avatar = animate && before != hold && client ? Game::UnitInView::Player(*client, crid) : nullptr;
    if (!avatar || avatar->Dead() || avatar->Moving() || Riding(*avatar) || Sitting(*avatar) || Jumping(*avatar))
        return;
    const std::string figure = Durus::FigureOf(avatar), clip = WindupClip(figure, before);
    // Nothing is recorded or counted unless the clip really started.
    if (!Durus::Play(avatar->animator, clip, 0.1f, 0))
        return;
    // This name is how ToggleOwn and BreakToMove later recognise that the windup is running.
    RecordOf(*avatar).windup = LastWindupClip = clip;
    WindupPlays++;
    PlayFx(*avatar, figure, WithHold("WINDUP", before));
}

bool ZelkWeaponStance::ToggleOwn()
{
    // InTheWorld has to be asked before Self is dereferenced below.
    if (!client || !client->InTheWorld() || Engine::Time::Now() - _lastToggle < ToggleGap)
        return false;
    // Set before the next test, so a press refused there also starts the gap of half a second.
    _lastToggle = Engine::Time::Now();
    ZelkAvatar& self = *client->Self;
    // A state time below 1 means the clip has not yet run through once, so a windup must end
    // before the next toggle. Without an animator an empty state is compared instead.
    const Animator::StateInfo playing = self.animator ? self.animator->Current() : Animator::StateInfo();
    if ((playing.Hash == Game::ZelkNpcAnimData::StateHash(RecordOf(self).windup) && playing.Time < 1) || Jumping(self))
        return false;
    // Whatever is not HoldHand turns into HoldHand, unknown values included.
    const uint8_t hold = HoldOf(self.crid) == HoldHand ? HoldBack : HoldHand;
    // The change shows at once, without waiting for the server. A later report with the same value
    // finds before equal to hold and so plays no second windup.
    SetHold(self.crid, hold, true);
    client->SendNet(
        Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_GS_HOLD_WEAPON_STATE, .P1 = hold, .Note = "silah durumu (Z)"});
    OwnToggles++;
    return true;
}

int32_t ZelkWeaponStance::PlayFx(ZelkAvatar& avatar, const std::string& figure, const std::string& slot)
{
    // An entry that is missing or empty under "WINDUP_S" is replaced by that of "WINDUP", by
    // cutting the last two characters. A negative attack means the slot has no effect to play.
    const Durus::Slot* entry = Durus::Get(figure, slot);
    if ((!entry || !entry->Has()) && slot.ends_with("_S"))
        entry = Durus::Get(figure, slot.substr(0, slot.size() - 2));
    if (!entry || !entry->Has() || entry->attack < 0)
        return 0;
    Game::FindBeside(*this, _effects);
    const Ref<Engine::Node> owner = &avatar.MyNode();
    // The effect is tied to the animator's node when there is one, else to the avatar's node,
    // which is the owner in both cases.
    const int32_t started = _effects ? _effects->PlayAttackFx(figure, entry->attack, owner,
                                                              avatar.animator ? &avatar.animator->MyNode() : owner, "durus")
                                     : 0;
    FxPlayed += started;
    return started;
}

// ---- a frame

void ZelkWeaponStance::Update()
{
    constexpr size_t mostLeftOver = 8;
    if (!client)
        return;
    // The turns must be advanced before Has and Seconds are asked. The own player is updated each
    // frame with the frame's time, the others only on their turn with the time that belongs to it.
    _turns.Next(client->Others.Count());
    if (client->Self)
        Apply(*client->Self, Engine::Time::Delta());
    for (const auto& [crid, avatar] : client->Others)
        if (_turns.Has(crid) && avatar && !avatar->isUnseen)
            Apply(*avatar, _turns.Seconds());
    // Dead records are tolerated up to a margin, so that the map is not searched each frame: with
    // 20 others the sweep starts at 29 records and drops those whose avatar is gone.
    if (_avatars.Count() > client->Others.Count() + mostLeftOver)
        _avatars.RemoveIf([](const auto& entry) { return !entry.second.avatar; });
}

void ZelkWeaponStance::Apply(ZelkAvatar& avatar, float seconds)
{
    if (!avatar.animator || !avatar.animator->Controller())
        return;
    // The record must be fetched before the controller is compared, since a new avatar empties it
    // and thereby forces a fresh Bind.
    V& v = RecordOf(avatar);
    // A rider has another controller, so that only then it must be asked whether the player rides.
    if (avatar.animator->Controller() != v.ovr && (Riding(avatar) || !Bind(avatar, v)))
        return;

    const int8_t state = StateOf(avatar);
    // Walk counts only while moving, so stopping changes the wish too and puts the run clip back
    // in its place.
    const Wanted wanted{HoldOf(avatar.crid), state == ZelkStance::Fighting, avatar.walkMode && avatar.Moving()};
    // Clip names are worked out only when the wish differs from the last one. After Bind shown is
    // empty, which differs from any wish, so the first pass sets both places.
    if (std::exchange(v.shown, wanted) != wanted) {
        Swap(v, v.baseIdle, v.idleNow, ClipFor(v.figure, "N_BREATH", wanted.Hold));
        Swap(v, v.baseRun, v.runNow, MoveClip(v.figure, wanted.Walk, wanted.Fight, wanted.Hold));
    }
    BreakToMove(avatar, v);
    PassTime(avatar, v, state == ZelkStance::Seated, seconds);
}

/// Gives the animator a controller of its own, in which other clips can take the places of standing and running.
bool ZelkWeaponStance::Bind(ZelkAvatar& avatar, V& v)
{
    // Reached when the animator runs something other than the copy. If it is back on the known
    // base controller, the old copy with its swaps is installed again; a new one has everything
    // worked out afresh. The base is remembered even when no copy could be made, so a fruitless
    // search is not repeated on each pass.
    if (const auto& controller = avatar.animator->Controller(); controller != v.baseCtrl) {
        v.baseCtrl = controller;
        v.figure = Durus::FigureOf(&avatar);
        const auto named = [&](const char* slot) { return Find(*controller, Durus::Clip(v.figure, slot).value_or("")); };
        v.baseIdle = v.baseRun = nullptr;
        // The first clip found stays: the armed breath, then any name containing the given part,
        // then the plain breath.
        for (const Clip& clip : {named("N_BREATH_S"), FindLike(*controller, "ZhanDouHuXi"), named("N_BREATH")})
            v.baseIdle = v.baseIdle ? v.baseIdle : clip;
        v.baseRun = named("N_RUN") ? named("N_RUN") : FindLike(*controller, "_Pao_");
        // The controller's own clips are what is shown at first, so Swap has nothing to do when
        // the same names are wanted.
        v.idleNow = v.baseIdle ? v.baseIdle->Name : "";
        v.runNow = v.baseRun ? v.baseRun->Name : "";
        v.shown.reset();
        // Replace works on this copy, so the base keeps its clips and can still be searched by
        // name. Without a standing or running clip there is no place to fill, and Bind answers
        // false.
        v.ovr = v.baseIdle || v.baseRun ? controller->Copy(controller->Name + " (P44 silah)") : nullptr;
    }
    if (v.ovr)
        Install(*avatar.animator, v.ovr);
    return v.ovr != nullptr;
}

void ZelkWeaponStance::Swap(V& v, const Clip& place, std::string& now, const std::string& wanted)
{
    // The wanted name is noted before the clip is searched, so a name the base lacks is sought
    // once per wish and the place keeps what it had. An empty wish or a missing place leaves the
    // note alone.
    if (!place || wanted.empty() || std::exchange(now, wanted) == wanted)
        return;
    if (const Clip clip = Find(*v.baseCtrl, wanted)) {
        // The place is named by the base's original clip, whatever stands in it now; passing the
        // current clip instead would name the wrong place.
        v.ovr->Replace(*place, clip);
        OverrideSwaps++;
    }
}

void ZelkWeaponStance::BreakToMove(ZelkAvatar& avatar, V& v)
{
    if (!avatar.Moving())
        return;
    Animator& animator = *avatar.animator;
    // In a fade the target counts, so a change to Kos already begun is not started twice.
    const bool toKos = (animator.Fading() ? animator.Next() : animator.Current()).Hash == KosHash;
    if (!MoveBreaksAction(true, avatar.Dead(), avatar.IsPlaying(v.variantNow), avatar.IsPlaying(v.windup), toKos)
        || !animator.HasState(KosHash))
        return;
    animator.CrossFade(KosHash, 0.12f);
    v.variantNow.clear();
    MoveBreaks++;
}

void ZelkWeaponStance::PassTime(ZelkAvatar& avatar, V& v, bool seated, float seconds)
{
    static Base::Random dice;
    // Only moving, death or sitting clears the standing time. A windup or a variant merely resets
    // the loop, so after a variant the dice may fall again at the next full loop.
    const bool isBusy = avatar.Moving() || avatar.Dead() || seated;
    const Animator::StateInfo playing = avatar.animator->Current();
    if (isBusy)
        v.idleTime = 0;
    if (isBusy || playing.Hash != BekleHash || avatar.animator->Fading()) {
        v.idleLoop = -1;
        return;
    }
    v.idleTime += seconds;
    // The whole part of the time counts finished loops, so the dice fall once per loop, not per
    // frame. Going from 2.9 to 3.1 turns 2 into 3 and allows a roll if more than 7 seconds have
    // passed; a stored -1 means the first sight of this idle, which only sets the count.
    const int32_t before = std::exchange(v.idleLoop, int32_t(playing.Time));
    if (before < 0 || before == v.idleLoop || v.idleTime <= IdleVariantAfter)
        return;

    const std::string slot = IdleVariantSlot(dice.Range(0, 101));
    // Reading shown needs a value in it, which Apply sets before it calls this method.
    const std::string clip = slot.empty() ? "" : ClipFor(v.figure, slot, v.shown->Hold);
    // A variant with the same clip as the current idle would only restart it, so it is skipped.
    if (clip == v.idleNow || !Durus::Play(avatar.animator, clip, 0.15f, 0))
        return;
    v.variantNow = LastIdleVariant = clip;
    IdleVariantPlays++;
    PlayFx(avatar, v.figure, WithHold(slot, v.shown->Hold));
}

}
