/*
 * Poses the figures of gathering players by the clock and draws the progress bar over the own
 * character. Pose is called again and again with the player's gathering or null: PlayClips has the
 * first go, and if it has no clips to play, CrouchTowards moves the figure's node by hand. What is
 * under way is kept by player in _anim and _crouch. A bent figure is put back by StandAtOnce
 * before clips take over, so the two never add up.
 */
#include "Features/Travel/ZelkGatherVisual.h"
#include "Base/Numbers.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Features/Travel/ZelkDurusData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkK7Ui.h"

// Those who gather play their figure's clips for it; a figure without them is lowered and bent.

namespace Zelk::World {

using namespace Engine;
using namespace Game;

namespace {

constexpr int Bekle = NameHash("Bekle");
// The rate is in levels per second: at 4, going from upright to fully down takes at least a
// quarter of a second.
constexpr float CrouchDepth = 0.35f, CrouchDegrees = 20, CrouchRate = 4;

/// 0: upright, 1: down.
float CrouchTarget(const ZelkGather::Collection& c, float now)
{
    constexpr float shortest = 0.05f;
    if (!c || !c->Crouching(now))
        return 0;
    // Started at 10 with 1 s down, 4 s of work and 1 s up, the level is 0.5 at 10.5, 1 from 11 to
    // 15, 0.75 at 15.25 and 0 from 16 on. The shortest time keeps a phase of 0 s from dividing by
    // 0.
    if (now < c->BarStartsAt())
        return Base::Clamp01((now - c->StartedAt) / std::max(c->CrouchSeconds, shortest));
    return 1 - Base::Clamp01((now - c->BarEndsAt()) / std::max(c->StandSeconds, shortest));
}

std::array<std::string, 3> ClipsOf(ZelkAvatar& avatar, uint8_t gatherType)
{
    std::array<std::string, 3> clips;
    // The slots end in 1 to 3, and PlayClips reads the places as phase - 1. A place stays empty if
    // the animator lacks the clip; a gather type beyond the table leaves all three empty.
    for (size_t i = 0; i < clips.size() && gatherType < ZelkDurusData::GatherSlots.size(); i++) {
        const std::string slot = ZelkDurusData::GatherSlots[gatherType] + std::to_string(i + 1);
        const std::string clip = ZelkDurusData::Clip(ZelkDurusData::FigureOf(&avatar), slot).value_or("");
        if (ZelkDurusData::HasState(avatar.animator, clip))
            clips[i] = clip;
    }
    return clips;
}

Ref<Node> AddBlock(const char* name, const Color& color, const Ref<Node>& parent)
{
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
    material->SetColor("_BaseColor", color);
    return &MeshRenderer::Create(name, Mesh::Cube(), material, parent)->MyNode();
}

}

float ZelkGatherVisual::Pose(ZelkAvatar& avatar, const ZelkGather::Collection& c, float now)
{
    const float target = CrouchTarget(c, now);
    // With clips the result comes straight from the times; without them it is the level that the
    // figure has really reached.
    return PlayClips(avatar, c, now) ? target : CrouchTowards(avatar, target);
}

bool ZelkGatherVisual::PlayClips(ZelkAvatar& avatar, const ZelkGather::Collection& c, float now)
{
    if (!c || !c->Crouching(now)) {
        // The entry is taken out, so true is returned once for clips that end, and later calls go
        // on to CrouchTowards.
        const auto ended = _anim.extract(avatar.crid);
        const Phase phase = ended ? ended.mapped().phase : NoPhase;
        // NoPhase has no clip and must be ruled out before the index is formed. The idle state is
        // faded in only if the gathering clip still runs, so that an animation begun meanwhile is
        // not cut off.
        if (phase != NoPhase && !avatar.Dead() && avatar.animator && avatar.animator->HasState(Bekle)
            && ZelkDurusData::IsIn(avatar.animator, ended.mapped().clips[size_t(phase) - 1]))
            avatar.animator->CrossFade(Bekle, 0.15f);
        return phase != NoPhase;
    }

    GatherAnim& anim = _anim[avatar.crid];
    const auto clipOf = [&](Phase phase) -> const std::string& { return anim.clips[size_t(phase) - 1]; };
    // Pointers are compared, so a new gathering at the same box starts over too. The clips are
    // looked up once for each gathering.
    if (anim.c != c) {
        anim = {c, NoPhase, ClipsOf(avatar, c->GatherType)};
        if (!clipOf(Loop).empty()) {
            ClipGathers++;
            StandAtOnce(avatar.crid);
        }
    }
    // The loop clip decides for the whole figure. The entry stays with NoPhase, which spares the
    // search on the next calls.
    if (clipOf(Loop).empty())
        return false;

    Phase phase = now < c->BarStartsAt() ? CrouchDown : now < c->BarEndsAt() ? Loop : StandUp;
    if (clipOf(phase).empty())
        phase = Loop;
    // A new phase starts its clip once. The loop is also started again when the animator has left
    // it, whereas the clips for going down and standing up are not.
    if (std::exchange(anim.phase, phase) != phase)
        ZelkDurusData::Play(avatar.animator, clipOf(phase), 0.1f, 0);
    else if (phase == Loop && !ZelkDurusData::IsIn(avatar.animator, clipOf(Loop)))
        ZelkDurusData::Play(avatar.animator, clipOf(Loop), 0.05f, 0);
    return true;
}

std::optional<std::string> ZelkGatherVisual::ClipOf(const Ref<ZelkAvatar>& a) const
{
    const auto anim = a ? _anim.find(a->crid) : _anim.end();
    if (anim == _anim.end() || anim->second.phase == NoPhase)
        return std::nullopt;
    return anim->second.clips[size_t(anim->second.phase) - 1];
}

float ZelkGatherVisual::CrouchTowards(ZelkAvatar& avatar, float target)
{
    Node& figure = avatar.MyNode();
    // An upright figure that is to stay upright gets no entry, and its node is not touched.
    if (figure.ChildCount() == 0 || (target == 0 && !_crouch.contains(avatar.crid)))
        return 0;
    Crouch& crouch = _crouch[avatar.crid];
    if (!crouch.Posed) {
        // The animator's node is bent if it is not the figure's root, otherwise the first child.
        // The root itself stays where the character stands.
        const bool hasOwnNode = avatar.animator && &avatar.animator->MyNode() != &figure;
        crouch.Posed = hasOwnNode ? Ref<Node>(&avatar.animator->MyNode()) : figure.Child(0);
        crouch.RestPosition = crouch.Posed->Position();
        crouch.RestRotation = crouch.Posed->Rotation();
    }
    const float most = CrouchRate * Time::Delta();
    // From level 0 towards 1, a frame of 0.1 s allows 0.4, which lowers the figure by 0.14 and
    // bends it by 8 degrees. Both are set from the rest pose, so nothing piles up over the frames.
    const float level = crouch.Level = std::clamp(target, crouch.Level - most, crouch.Level + most);
    crouch.Posed->SetPosition(crouch.RestPosition - Vec3{0, level * CrouchDepth, 0});
    crouch.Posed->SetRotation(crouch.RestRotation * Quat::Euler(level * CrouchDegrees, 0, 0));
    // The clamp yields the target itself at the end, so exactly 0 is reached. StandAtOnce removes
    // the entry that `crouch` refers to, hence the copy in `level`.
    if (level == 0)
        StandAtOnce(avatar.crid);
    return level;
}

void ZelkGatherVisual::StandAtOnce(uint32_t player)
{
    if (const auto crouch = _crouch.extract(player); crouch && crouch.mapped().Posed) {
        crouch.mapped().Posed->SetPosition(crouch.mapped().RestPosition);
        crouch.mapped().Posed->SetRotation(crouch.mapped().RestRotation);
    }
}

void ZelkGatherVisual::ShowBar(float now)
{
    const ZelkGather::Collection& c = Module()->Current;
    // The bar covers the work alone, not going down or standing up, and gives way to a HudPlaces
    // instance or a GatherLabel that returns text.
    const bool isShown = showWorldBar && !UI::HudPlaces::Instance && client->Self && c && now >= c->BarStartsAt()
                         && now < c->BarEndsAt() && (!UI::ZelkK7Ui::GatherLabel || UI::ZelkK7Ui::GatherLabel(*c).empty());
    if (isShown && !_bar) {
        _bar = AddBlock("ZelkGatherBar", {0.08f, 0.08f, 0.08f, 1}, &MyNode());
        _bar->SetScale({1.4f, 0.14f, 0.02f});
        _barFill = AddBlock("Dolgu", {1, 0.78f, 0.15f, 1}, _bar);
    }
    if (_bar)
        _bar->SetActive(isShown);
    if (!isShown)
        return;

    const Vec3 place = client->Self->MyNode().WorldPosition() + Vec3{0, ZelkHeaderHeight::Plate(client->Self) + 0.25f, 0};
    _bar->SetWorldPosition(place);
    if (client->cam)
        _bar->SetWorldRotation(Quat::Look(place - client->cam->MyNode().WorldPosition()));
    const float progress = c->Progress(now);
    // The fill is a child of the bar, so its measures are fractions of it. At a progress of 0.5
    // its centre is at -0.25 and it reaches from -0.5 to 0: the left edge stays put while it
    // grows. The minimum avoids a scale of 0.
    _barFill->SetScale({std::max(progress, 0.001f), 0.8f, 1.5f});
    _barFill->SetPosition({progress * 0.5f - 0.5f, 0, -0.3f});
}

}
