/*
 * Replaces a character's own look with clones of a horse and, if there is one, a rider, and keeps
 * the two together frame by frame. Build clears what stood before, clones and prepares the models,
 * hides the character's renderers and lifts its name; Clear undoes this. LateUpdate then drives
 * both animators, seats the rider by a table of offsets read at the horse's clip time, and plays
 * effects once per loop. The hidden renderers and the label's old height are remembered in
 * between, so Clear has to run before anything is built anew.
 */
#include "Features/Travel/ZelkRideVisual.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "Presentation/Fx/ZelkCombatFx.h"

namespace Zelk::Game {

using namespace Engine;
using Items::ZelkEquipVisual;

namespace {

constexpr int Bekle = NameHash("Bekle");
constexpr float HideEvery = 0.5f;    // equipment may appear later
constexpr float SlideFrom = 0.6f;

// The whole part counts finished loops and the fraction is the place within the current one;
// ExpectedOffset uses the fraction, RideFx the count.
double LoopsOf(const Ref<Animator>& animator) { return animator ? animator->Current().Time : 0; }

}

// Adds a bare animator if none came from the controller, because LateUpdate and Seat use the
// animators without a null test.
Ref<Animator> ZelkRideVisual::Prepare(const Ref<Node>& model, const std::shared_ptr<AnimationController>& controller)
{
    for (const auto& skinned : model->All<SkinnedMeshRenderer>(true)) {
        skinned->UpdateOffScreen = true;
        ZelkSkinRoot::Fix(skinned, model);
    }
    const Ref<Animator> animator = Animate(*model, controller);
    return animator ? animator : model->Add<Animator>();
}

Ref<Node> ZelkRideVisual::FindBone(const Ref<Node>& root, std::string_view name)
{
    return !root || root->Name == name ? root : root->FindDeep(name);
}

// Cuts the name at the first bar: "Body|0" gives "Body", and a name without a bar stays whole. One
// that starts with a bar is kept, as cutting it would leave nothing.
std::string ZelkRideVisual::PartOf(const SkinnedMeshRenderer& renderer)
{
    const std::string& name = renderer.Mesh() ? renderer.Mesh()->Name : renderer.MyNode().Name;
    return name.starts_with('|') ? name : name.substr(0, name.find('|'));
}

void ZelkRideVisual::Kill(const Ref<Node>& model)
{
    if (model)
        model->Dismiss();
}

// ---- getting on and off

bool ZelkRideVisual::Build(const Figure* h, const Figure* r, bool animateMount)
{
    // Runs even if there turns out to be no horse, so a failed Build leaves the character in its
    // own look.
    Clear();
    const auto pattern = h ? h->Template() : nullptr;
    if (!pattern)
        return false;

    horse = pattern->Clone(&MyNode());
    horse->Name = "Binek_" + h->figure;
    horseAnim = Prepare(horse, h->Controller());
    horseFigure = h->figure;
    // LateUpdate applies the tilt to this rotation and not to the current one; otherwise the tilt
    // would add up from frame to frame.
    _horseRot0 = horse->Rotation();
    _horseFlapsInFlight = Base::FindIgnoreCase(h->runClip, "_FeiXing_") != std::string::npos;
    // The spine is preferred, then the pelvis; with neither, the horse's root serves as saddle.
    for (const char* bone : {"Bip01 Spine", "Bip01 Pelvis"})
        if (!saddle)
            saddle = FindBone(horse, bone);
    if (!saddle)
        saddle = horse;
    if (r && r->Template())
        BuildRider(*r);

    // Needs horse and rider to be set already, as it tells the clones from the character's own
    // renderers by them.
    HideAvatar();
    LiftName();
    MountClip.reset();
    if (animateMount)
        PlayMounting();
    return true;
}

void ZelkRideVisual::BuildRider(const Figure& r)
{
    const Ref<ZelkEquipVisual> worn = MyNode().Find<ZelkEquipVisual>();
    rider = r.Template()->Clone(&MyNode());
    rider->Name = "Binici_" + r.figure;
    riderAnim = Prepare(rider, r.Controller());
    riderFigure = r.figure;
    riderPelvis = FindBone(rider, "Bip01 Pelvis");
    if (!riderPelvis)
        riderPelvis = FindBone(rider, "Bip01");
    // In flight the rider uses the running state just if its run clip is the same as its walk
    // clip; otherwise it stays in the resting one.
    const auto walk = ZelkDurusData::Clip(riderFigure, "N_WALK");
    _riderRunsInFlight = walk && Base::EqualsIgnoreCase(*walk, r.runClip);
    if (worn)
        RiderEquip = ZelkEquipVisual::Mirror(rider, worn);
}

void ZelkRideVisual::LiftName()
{
    const Ref<ZelkLabel> label = MyNode().FindBelow<ZelkLabel>(true);
    if (!label)
        return;
    _label = &label->MyNode();
    Vec3 place = _label->Position();
    // Kept for Clear. Were this read twice without a Clear between, the lifted height would pass
    // for the original. With no riderActor, a label at 2.0 goes to 2.9 by the default lift.
    _labelY0 = place.Y;
    place.Y = riderActor >= 0 ? ZelkHeaderHeight::Of(riderActor) : _labelY0 + labelLift;
    _label->SetPosition(place);
}

void ZelkRideVisual::PlayMounting()
{
    // A rider without the mounting state slides into place instead; _slidesSince and _mountUntil
    // are thus alternatives.
    if (!riderAnim || !riderAnim->HasState(BinHash)) {
        _slidesSince = Time::Now();
        return;
    }
    const ZelkDurusData::Slot* slot = ZelkDurusData::Get(riderFigure, "MOUNT");
    MountClip = slot ? slot->First() : std::nullopt;
    riderAnim->Play(BinHash, 1);    // the mounting itself was shown on foot
    MountsAnimated++;
    // A missing or tiny duration counts as one second: 0.03 becomes 1, while 0.8 stays 0.8.
    _mountUntil = Time::Now() + (slot && slot->seconds > 0.05f ? slot->seconds : 1);
}

void ZelkRideVisual::HideAvatar()
{
    for (const Ref<Renderer>& renderer : MyNode().All<Renderer>(true)) {
        const Node& node = renderer->MyNode();
        // Renderers that are already off are passed over, so Clear does not switch on something
        // that was hidden for another reason. Text, the label and particles stay visible.
        if (!renderer->Enabled() || renderer->RendererKind() == Renderer::Kind::Text || Under(node, horse) || Under(node, rider)
            || node.FindAbove<ZelkLabel>() || node.FindAbove<ParticleSystem>())
            continue;
        renderer->SetEnabled(false);
        _hidden.push_back(renderer);
    }
}

void ZelkRideVisual::Clear()
{
    // A renderer may have gone since it was hidden, for instance with equipment taken off, hence
    // the test.
    for (const Ref<Renderer>& renderer : std::exchange(_hidden, {}))
        if (renderer)
            renderer->SetEnabled(true);
    Kill(horse);
    Kill(rider);
    horse = rider = saddle = riderPelvis = nullptr;
    horseAnim = riderAnim = nullptr;
    RiderEquip = nullptr;
    flyTilt = {};
    _fxSlot = {};
    _slidesSince = _mountUntil = std::nullopt;
    // Puts back the height alone and leaves X and Z as they are now.
    if (const Ref<Node> label = std::exchange(_label, {}))
        label->SetPosition({label->Position().X, _labelY0, label->Position().Z});
}

// Compares the wanted parts with those the horse has. For wanted A and B on a horse with A and C,
// B is reported missing, A is shown, C is hidden and HorseSkinShown is 1. If none of the wanted
// parts exists the horse is left as it is, since hiding the rest would make it vanish.
void ZelkRideVisual::ApplyHorseSkin(const std::optional<ZelkK7Logic::PartSet>& parts)
{
    HorseSkinMissing.clear();
    HorseSkinShown = -1;
    if (!horse || !parts || parts->empty())
        return;
    const auto renderers = horse->All<SkinnedMeshRenderer>(true);
    ZelkK7Logic::PartSet there;
    for (const auto& renderer : renderers)
        there.insert(PartOf(*renderer));
    std::ranges::copy_if(*parts, std::back_inserter(HorseSkinMissing), [&](const auto& part) { return !there.contains(part); });
    if (HorseSkinMissing.size() == parts->size())
        return Base::Log::Warning("[ZELK] binek derisi glb'de yok: {0} ← {1}", horseFigure, Base::Join(HorseSkinMissing, ","));

    HorseSkinShown = 0;
    for (const auto& renderer : renderers) {
        renderer->SetEnabled(parts->contains(PartOf(*renderer)));
        HorseSkinShown += renderer->Enabled();
    }
}

// ---- in the saddle

bool ZelkRideVisual::MountPlaying() const { return _mountUntil && Time::Now() < *_mountUntil; }

// The order matters: mounting outranks movement, and walkMode is asked just for a character that
// moves.
const char* ZelkRideVisual::StanceSlot(bool moving) const
{
    return MountPlaying() ? "MOUNT" : !moving ? "N_BREATH" : avatar && avatar->walkMode ? "N_WALK" : "N_RUN";
}

Vec3 ZelkRideVisual::ExpectedOffset() const
{
    const auto* slot = horse ? ZelkDurusData::Get(riderFigure, StanceSlot(avatar && avatar->Moving())) : nullptr;
    const auto* offsets = slot ? ZelkDurusData::HorseOffset(horseFigure, slot->attack) : nullptr;
    if (!offsets || offsets->empty())
        return {};
    const double loops = LoopsOf(horseAnim);
    const int32_t frames = int32_t(offsets->size());
    // At clip time 3.25 with 40 offsets, 0.25 * 40 picks entry 10. The clamp keeps the index
    // inside the table at the very end of a loop.
    return (*offsets)[size_t(std::clamp(Base::ToInt((loops - std::floor(loops)) * frames), 0, frames - 1))];
}

// Not zero while the rider is still sliding on, because the slide is added to the expected place.
float ZelkRideVisual::SeatError() const
{
    return horse && rider ? Distance(rider->Position(), horse->Position() + ExpectedOffset()) : -1;
}

float ZelkRideVisual::PelvisAboveSpine() const
{
    return riderPelvis && saddle ? riderPelvis->WorldPosition().Y - saddle->WorldPosition().Y : std::nanf("");
}

void ZelkRideVisual::LateUpdate()
{
    if (!horse)
        return;
    const bool goes = avatar && avatar->Moving();
    // In flight the clips depend on what the figures have for it, not on whether the character
    // moves.
    const bool moving = flying ? _horseFlapsInFlight : goes, riderMoving = flying ? _riderRunsInFlight : goes;
    horseAnim->SetBool(KosHash, moving);
    horse->SetRotation(flyTilt * _horseRot0);
    if (rider)
        Seat(moving, riderMoving);
    if (Time::Now() >= _nextHide) {
        _nextHide = Time::Now() + HideEvery;
        // Equipment put on since the last pass is copied to the rider first and then hidden on the
        // character below.
        if (const Ref<ZelkEquipVisual> worn = MyNode().Find<ZelkEquipVisual>(); worn && RiderEquip)
            RiderEquip->SyncFrom(worn);
        HideAvatar();
    }
    if (rider)
        RideFx(moving);
}

void ZelkRideVisual::Seat(bool moving, bool riderMoving)
{
    riderAnim->SetBool(KosHash, riderMoving);
    Vec3 place = flyTilt * ExpectedOffset();
    // Moving off cuts the mounting short. The reset makes the fade happen once; without it every
    // later frame would start it again.
    if (_mountUntil && (moving || !MountPlaying())) {
        _mountUntil.reset();
        if (riderAnim->HasState(Bekle))
            riderAnim->CrossFade(riderMoving ? KosHash : Bekle, 0.1f);
    } else if (_slidesSince) {
        const float done = Base::Clamp01(float((Time::Now() - *_slidesSince) / MountAnimSeconds));
        // Eases the sideways distance out: halfway, done = 0.5 gives 0.6 * (1 - 0.5) = 0.3.
        // Dividing by the scale keeps that distance the same in the world for characters of
        // different size.
        place.X += SlideFrom * (1 - done * done * (3 - 2 * done)) / MyNode().WorldScale().X;
        if (done >= 1)
            _slidesSince.reset();
    }
    rider->SetPosition(place);
    rider->SetRotation(flyTilt);
}

/// Once for each loop of a clip.
void ZelkRideVisual::RideFx(bool moving)
{
    const std::string_view slot = flying && !MountPlaying() ? "N_WALK" : StanceSlot(moving);
    // In flight the horse's clip sets the beat if it has a controller, otherwise the rider's.
    // Mounting counts as one single loop.
    const int32_t loop = MountPlaying() ? 0 : Base::ToInt(LoopsOf(flying && horseAnim->Controller() ? horseAnim : riderAnim));
    if (slot == _fxSlot && loop == _fxLoop)
        return;
    // Remembered before the lookups, so that a stance without effects is not searched for again
    // until the next loop. Keeping a view is enough, as the slot names are literals.
    _fxSlot = slot;
    _fxLoop = loop;

    const ZelkDurusData::Slot* stance = ZelkDurusData::Get(riderFigure, slot);
    const Ref<Fx::ZelkCombatFx> fx = stance && stance->attack >= 0 ? FindAny<Fx::ZelkCombatFx>() : nullptr;
    if (!fx)
        return;
    // This condition concerns the rider alone; the horse's effect is played either way.
    if (stance->Has())
        RideFxPlayed += fx->PlayAttackFx(riderFigure, stance->attack, rider, rider, "binici");
    RideFxPlayed += fx->PlayAttackFx(horseFigure, stance->attack, horse, horse, "binek");
}

}
