/*
 * Turns a press on a skill slot into a cast. UseAimed sends a skill that isn't for the ground, or
 * that has a fitting selected target, to ZelkSkills::Use; for the others it picks a point and lets
 * Ground cast there. One skill also moves the character: Ground waits for the hit of that very
 * cast, and Blink then looks for a free spot with WinkSpot. The last ground found under the
 * pointer is kept between calls until the map changes.
 */
#include "Features/Skills/ZelkSkillInput.h"

#include "Engine/Core/Input.h"
#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Zelk::Skills::ZelkSkillInput {

using Base::Refusal;
using ZelkSkillTarget::Outcome;

namespace {

std::optional<Vec2> mouseOn;
int32_t mouseOnMap = 0;
Base::Subscription blinkAtHit;    // of the last cast: only that one can still come to its hit

/// While the camera turns, the hidden pointer may lie beyond the picture: there it means what is seen at the edge.
Vec2 MouseInView(const Game::ZelkGameClient& client)
{
    const Vec2 mouse = Engine::Input::Mouse();
    if (mouse == Engine::Input::Outside || !client.cam)
        return mouse;
    const Engine::Rect picture = client.cam->PixelRect();
    // The upper bound is kept from falling below the lower one, which std::clamp needs even when
    // the picture is empty. With X 0 and Right() 800, a mouse at 900 becomes 799.
    return {std::clamp(mouse.X, picture.X, std::max(picture.X, picture.Right() - 1)),
            std::clamp(mouse.Y, picture.Y, std::max(picture.Y, picture.Top() - 1))};
}

/// At the nearest enemy within reach; without one, or for a skill that isn't for enemies, before the character.
Vec2 Ahead(const ZelkSkills& skills, const ZelkSkillSlot& slot)
{
    const Client& client = skills.client;
    if (!client || !client->Self)
        return {};
    const Vec2 self = client->Self->Pos2();
    const float range = slot.Current() ? slot.Current()->range : 0, reach = Game::ZelkCombat::ClientAttackDistance(range);
    if (slot.Def && slot.Def->NeedsEnemy())
        if (const Ref<Game::ZelkNpc> nearest = skills.NearestEnemy(reach))
            return nearest->Pos2();
    const float facing = client->Self->DirDeg() * std::numbers::pi_v<float> / 180;
    // Degree 0 looks along +Y and 90 along +X: at 90 degrees a reach of 5 gives a point 5 further
    // in X.
    const Vec2 before = self + Vec2{std::sin(facing), std::cos(facing)} * reach;
    return WinkSpot(client, self, before, range).value_or(before);    // not into a wall
}

Refusal UseAimed(const Ref<ZelkSkills>& skills, int32_t index, std::optional<Vec2> point)
{
    if (!skills)
        return "beceri modülü yok";
    const ZelkSkillSlot* slot = skills->Slot(index);
    // A slot that isn't found goes this way too, so the null never comes to Ground.
    if (!slot || !slot->IsGround() || TargetedUse(skills, slot))
        return skills->Use(index);
    return Ground(skills, *slot,
                  point                           ? *point
                  : Engine::Input::FingerPoints() ? Ahead(*skills, *slot)
                                                  : MouseOnPos(skills->client));
}

}

Refusal Use(const Ref<ZelkSkills>& skills, int32_t slot) { return UseAimed(skills, slot, std::nullopt); }
Refusal Use(const Ref<ZelkSkills>& skills, int32_t slot, Vec2 point) { return UseAimed(skills, slot, point); }

Ref<Game::ZelkNpc> Target(const Ref<ZelkSkills>& skills)
{
    return skills && skills->Combat() ? skills->Combat()->Target() : nullptr;
}

// Asks about the selected NPC, and about the selected player only when there is no NPC. A target
// under protection counts as well, so the skill goes to Use on that target and not onto the
// ground. `skills` must not be null.
bool TargetedUse(const Ref<ZelkSkills>& skills, const ZelkSkillSlot* slot)
{
    const auto result = skills->ResolveFor(slot, Target(skills), Target(skills) ? nullptr : skills->SelectedPlayer());
    return result.outcome == Outcome::Target || result.textId == ZelkSkillTarget::TextTargetProtect;
}

bool Attackable(const ZelkSkillSlot* slot, const Ref<Game::ZelkNpc>& npc)
{
    if (!slot || !slot->Def || !npc)
        return false;
    const uint32_t self = ZelkSkills::Instance ? ZelkSkills::Instance->SelfCrid() : 0;
    return ZelkSkillTarget::Resolve(slot->Def, slot->SkillId, ZelkSkills::MonsterCandidate(npc, self), -1, false).outcome
           == Outcome::Target;
}

Vec2 MouseOnPos(const Client& client)
{
    // The exchange stores the present value and returns the former, so a change is seen once and
    // the old place dropped once.
    if (client && std::exchange(mouseOnMap, client->MapLoadGen()) != client->MapLoadGen())
        mouseOn.reset();    // that was a place of another map
    if (const auto ground = client ? client->TryPickGround(MouseInView(*client)) : std::nullopt)
        mouseOn = {ground->X, ground->Z};
    return mouseOn.value_or(client && client->Self ? client->Self->Pos2() : Vec2());
}

Refusal Ground(const Ref<ZelkSkills>& skills, const ZelkSkillSlot& slot, Vec2 point)
{
    if (Refusal no = skills->UseAt(slot.Index, point))
        return no;
    // UseAt has accepted by now, so LastCast is this cast; its id keeps the hits of other casts
    // from moving the character.
    if (slot.SkillId == ZelkSkills::DunJiaTianShuSkill)
        blinkAtHit = skills->CastHit.Subscribe([client = skills->client, own = skills->LastCast->Id, point](const CastPtr& cast) {
            if (cast->Id == own)
                Blink(client, cast->Data, point);
        });
    return {};
}

// ---- the blink

bool HasWay(const Client& client, Vec2 from, Vec2 to)
{
    constexpr int32_t mostCells = 250'000;
    return !client || !client->Paths || client->Paths->Find(from, to, mostCells);
}

// Walks back from the wanted point, first pulled within reach, towards `from` until a spot is
// walkable and has a way. With a distance of 10 and a reach of 5 it tries 5, 3.5, 2 and 0.5, then
// gives none. A distance of 0 skips the loop and gives `from`.
std::optional<Vec2> WinkSpot(const Client& client, Vec2 from, Vec2 point, float range)
{
    constexpr float stepBack = 1.5f;
    const float distance = (point - from).Length();
    const Vec2 direction = distance > 0.0001f ? (point - from) / distance : Vec2();
    float left = std::min(distance, Game::ZelkCombat::ClientAttackDistance(range));
    for (; left > 0; left -= stepBack)
        if (const Vec2 spot = from + direction * left;
            !client || (client->IsWalkable(spot.X, spot.Y) && HasWay(client, from, spot)))
            return spot;
    return left < 0 ? std::nullopt : std::optional(from);
}

void Blink(const Client& client, const ZelkSkillLevel* level, Vec2 point)
{
    if (!client || !client->Self)
        return;
    Game::ZelkAvatar& self = *client->Self;
    const std::optional<Vec2> spot = WinkSpot(client, self.Pos2(), point, level ? level->range : 0);
    if (!spot)
        return;
    // The direction is worked out before Place runs, so it points from the old spot to the new
    // one.
    self.Place(spot->X, spot->Y, self.DirTowards(*spot));
    Blinks++;
    client->AddLog(Base::Format("beceri: {0} ışınlanma → ({1:0.0}, {2:0.0})", ZelkSkills::DunJiaTianShuSkill, spot->X, spot->Y));
}

}
