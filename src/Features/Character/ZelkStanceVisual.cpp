/*
 * Turns the records of ZelkStance into what is seen on the avatars: sitting clips or sinking, the
 * arc of a jump, and the animator's pace. Update visits the own avatar in every frame and the
 * others in turns, and Apply writes the height offset and walk mode of each. Jumps come in as
 * events through OnJump, which starts the arc that StepJump then advances. Each avatar's progress
 * lives in a V record, and walk speeds are gathered separately from network events.
 */
#include "Features/Character/ZelkStanceVisual.h"

#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkFormulaCfg.h"

namespace Zelk::Character {

using Engine::Ref;
using Game::ZelkAvatar;
namespace Durus = Game::ZelkDurusData;

namespace {

// A speed up to this counts as not set.
constexpr float SlowestWalk = 0.1f;

/// For a figure that the table of stances doesn't know; empty: it has none.
std::string AnyJumpClip(const Ref<Engine::Animator>& animator)
{
    using Base::Contains;
    for (const auto& clip : animator->Controller()->Clips())
        if (const std::string& name = clip->Name; (Contains(name, "TiaoYue_") || Contains(name, "_Tiao_"))
                                                  && !Contains(name, "ChiDao") && Durus::HasState(animator, name))
            return name;
    return {};
}

}

void ZelkStanceVisual::Start()
{
    jumpHeight = Game::ZelkFormulaCfg::GetFloat("Jump_High"_key, 2.8f);
    // The configured time covers the way up, and the jump takes twice that: 1.4 s up gives 2.8 s
    // in all.
    jumpTime = 2 * Game::ZelkFormulaCfg::GetFloat("Jump_Up_Time"_key, 1.4f);
    Game::FindBeside(*this, client);
    if (client)
        client->NetEventSeen.Subscribe<&ZelkStanceVisual::OnNet>(this);
    if (!MyNode().Find<ZelkWeaponStance>())
        MyNode().Add<ZelkWeaponStance>()->client = client;
}

void ZelkStanceVisual::OnNet(const Net::NetEvent& e)
{
    const auto remember = [this](const auto* created) {
        // Kept apart from the avatars, so that Apply can fill in a walk speed that an avatar
        // lacks.
        if (created && created->Init && created->Init->WalkSpeed > SlowestWalk)
            _walkSpeeds[created->Crid] = created->Init->WalkSpeed;
    };
    remember(e.As<Net::SelfObjectEvent>());
    remember(e.As<Net::PlayerObjectEvent>());
    if (const auto* removed = e.As<Net::ObjRemovedEvent>())
        _walkSpeeds.Remove(removed->Crid);
    else if (e.Is<Net::EnterRoomEvent>())    // nobody tells that the others stay behind
        _walkSpeeds.RemoveIf([&](const auto& speed) { return !client->Self || client->Self->crid != speed.first; });
}

const ZelkStanceVisual::V& ZelkStanceVisual::Of(const ZelkAvatar& avatar) const
{
    static const V standing;
    const V* const found = _avatars.Find(avatar.crid);
    // A record left by an earlier avatar with the same CRID doesn't count, and the caller gets the
    // defaults.
    return found && found->avatar.Get() == &avatar ? *found : standing;
}

ZelkStanceVisual::V& ZelkStanceVisual::RecordOf(ZelkAvatar& avatar)
{
    V& v = _avatars[avatar.crid];
    // A new avatar under a known CRID starts afresh and doesn't inherit a half-finished jump or
    // sink.
    if (v.avatar.Get() != &avatar) {
        v = {};
        v.avatar = &avatar;
    }
    return v;
}

float ZelkStanceVisual::WalkAnimSpeed(const ZelkAvatar& avatar)
{
    // Up to 0.01 means no usable value and gives normal speed. Above that 0.05 becomes 0.1 and 6
    // becomes 4.
    return avatar.walkPlayQ > 0.01f ? std::clamp(avatar.walkPlayQ, 0.1f, 4.0f) : 1;
}

// ---- a frame

void ZelkStanceVisual::Update()
{
    constexpr size_t mostLeftOver = 4;
    auto* stance = Systems::Running<ZelkStance>();
    // Subscribes anew when the module is another one, or when the old subscription has ended
    // although the pointer looks the same.
    if (std::exchange(_hooked, stance) != stance || _jumps.Over())
        _jumps = stance ? stance->Jumped.Subscribe([this](uint32_t crid) { OnJump(crid); }) : Base::Subscription();
    if (!client || !stance)
        return;
    _turns.Next(client->Others.Count());
    if (client->Self)
        Apply(*client->Self, *stance);
    for (const auto& [crid, avatar] : client->Others)
        if (avatar && (_turns.Has(crid) || avatar->visualYOffset != 0))    // who sinks or jumps does so in every frame
            Apply(*avatar, *stance);
    // Cleaning waits for a surplus: with 10 others it starts at the 15th record, and drops those
    // whose avatar is gone.
    if (_avatars.Count() > client->Others.Count() + mostLeftOver)
        _avatars.RemoveIf([](const auto& entry) { return !entry.second.avatar; });
}

void ZelkStanceVisual::Apply(ZelkAvatar& avatar, const ZelkStance& stance)
{
    V& v = RecordOf(avatar);
    const ZelkStance::Info* info = stance.TryGet(avatar.crid);
    // Whoever moves or is dead isn't shown seated, whatever the last report says.
    const bool seated = info && info->State == ZelkStance::Seated && !avatar.Moving() && !avatar.Dead();
    // Must come before the depth is worked out, since it decides whether there is a sitClip.
    PlaySitting(avatar, v, seated);

    const float depth = seated && v.sitClip.empty() ? sitDepth : 0, step = sitSpeed * sitDepth * Engine::Time::Delta();
    // Moves the sink towards its goal by at most one step and can't overshoot. At 2.5 depths a
    // second the full way takes 0.4 s, down or up.
    v.sink = std::clamp(depth, v.sink - step, v.sink + step);
    avatar.stanceSink = v.sink;
    avatar.stanceArc = StepJump(v);
    avatar.visualYOffset = avatar.stanceArc - v.sink;
    avatar.walkMode = info && !info->Run;
    if (const float* const speed = avatar.walkSpeed <= SlowestWalk ? _walkSpeeds.Find(avatar.crid) : nullptr)
        avatar.walkSpeed = *speed;
    if (avatar.animator)
        SetPace(avatar, v, seated);
}

void ZelkStanceVisual::PlaySitting(ZelkAvatar& avatar, V& v, bool seated)
{
    const auto clip = [&](const char* slot) { return Durus::Clip(Durus::FigureOf(&avatar), slot).value_or(""); };
    const auto play = [&](const std::string& name) { return Durus::Play(avatar.animator, name, 0.1f, 0); };
    const Engine::AnimationController* controller = avatar.animator ? avatar.animator->Controller().get() : nullptr;
    // The clip is looked up again only when the controller changes, not in every frame.
    if (std::exchange(v.sitClipOf, controller) != controller)
        v.sitClip = Durus::HasState(avatar.animator, clip("S_BREATH")) ? clip("S_BREATH") : "";
    if (v.sitClip.empty())
        return;

    // The previous value tells sitting down and standing up from staying seated.
    const bool sat = std::exchange(v.sat, seated);
    if (sat && !seated && !avatar.Dead())
        play(clip("S_STAND_UP"));
    else if (seated
             && (sat ? !Durus::IsIn(avatar.animator, v.sitClip) && !Durus::IsIn(avatar.animator, clip("S_SIT_DOWN"))
                     : !play(clip("S_SIT_DOWN"))))
        play(v.sitClip);
}

/// How high the jump is now.
float ZelkStanceVisual::StepJump(V& v) const
{
    if (v.jumpT < 0)
        return 0;
    v.jumpT += Engine::Time::Delta();
    // The lower bound keeps a jump time of 0 from dividing by zero.
    const float share = v.jumpT / std::max(jumpTime, 0.05f);
    // A parabola that is 0 at both ends and highest at half time: with height 2.8, a share of 0.25
    // gives 2.1 and 0.5 gives 2.8.
    if (share < 1)
        return 4 * jumpHeight * share * (1 - share);
    v.jumpT = -1;
    return 0;
}

void ZelkStanceVisual::SetPace(ZelkAvatar& avatar, V& v, bool seated) const
{
    // The figure stops once it has sunk 98% of the way, and not during a jump.
    const bool frozen = seated && v.sitClip.empty() && v.sink >= 0.98f * sitDepth && v.jumpT < 0;
    const bool walks = avatar.walkMode && avatar.Moving() && avatar.walkSpeed > SlowestWalk && avatar.runSpeed > SlowestWalk;
    // The last condition gives one more pass after walking ends, which sets the speed back to 1.
    if (walks || frozen != v.frozen || v.walkAnim)    // else the speed is somebody else's: a skill's
        avatar.animator->Speed = frozen ? 0 : walks ? WalkAnimSpeed(avatar) : 1;
    v.frozen = frozen;
    v.walkAnim = walks;
}

void ZelkStanceVisual::OnJump(uint32_t crid)
{
    const Ref<ZelkAvatar> avatar = client ? Game::UnitInView::Player(*client, crid) : nullptr;
    if (!avatar)
        return;
    V& v = RecordOf(*avatar);
    // Starts the arc, or starts it over if a jump is under way. This happens even if no clip can
    // be played.
    v.jumpT = 0;
    JumpArcs++;
    if (!avatar->animator || !avatar->animator->Controller())
        return;

    const Ref<ZelkWeaponStance> weapons = MyNode().Find<ZelkWeaponStance>();
    const std::string figure = Durus::FigureOf(avatar), slot = avatar->Moving() ? "JUMP" : "STAND_JUMP";
    const auto play = [&](const std::string& clip) {
        if (!Durus::Play(avatar->animator, clip, 0, 0))
            return false;
        // A frozen figure has speed 0 and would hold the clip at its first frame.
        avatar->animator->Speed = 1;
        v.frozen = false;
        LastJumpClip = clip;
        JumpAnims++;
        return true;
    };
    // Tries the clip for the weapon's present hold, then the one for HoldBack. The first that
    // plays ends the search and brings its own effect.
    for (const uint8_t hold : {weapons ? weapons->HoldOf(crid) : ZelkWeaponStance::HoldBack, ZelkWeaponStance::HoldBack}) {
        const std::string clip = ZelkWeaponStance::ClipFor(figure, slot, hold);
        if (play(clip.empty() ? Durus::Clip(figure, "STAND_JUMP").value_or("") : clip)) {
            JumpFx += weapons ? weapons->PlayFx(*avatar, figure, ZelkWeaponStance::WithHold(slot, hold)) : 0;
            return;
        }
    }
    play(AnyJumpClip(avatar->animator));
}

}
