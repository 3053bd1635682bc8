/*
 * Decides who or what a tap on the screen is for and starts the matching action. TakeTap offers
 * the tap in a fixed order: UI, carried item, look handler, NPCs, players, the world handler,
 * names, stalls and at last the ground; the first taker ends the search. The Pick methods answer
 * what lies under a point, first by ray for NPCs and then by nearness on the screen. PendingTalk
 * and the last talk tap carry over between taps, so that a hasty second click doesn't cancel a
 * conversation. IsHovered uses the same ray for the mouse.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Engine/Physics/Physics.h"
#include "Engine/Render/Camera.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/IZelkPointerInput.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNameRules.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Items/ZelkBagSplit.h"
#include "UI/Kit/ZelkPlayerCursor.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/ZelkGameUi.h"

// What lies under a point of the screen, and what a tap there means.
namespace Zelk::Game {

using Engine::Ray;
using Engine::Vec3;

namespace {

// On a picture 1080 pixels high this is about 43 pixels.
constexpr float TapReach = 0.04f;    // of the screen's height, around somebody's waist

/// Whether a click that only comes near passes somebody by: a body takes the clicks that meet it.
bool IsPassedBy(const Engine::Ref<Engine::Node>& node)
{
    const auto npc = node->Find<ZelkNpc>();
    return npc && npc->dead;
}
bool IsPassedBy(const Engine::Ref<ZelkAvatar>& player) { return player->isUnseen; }    // its name can still be clicked

/// The one of `units` whose waist shows nearest to a point of the screen, near enough for a tap.
template <typename Unit, typename NodeOf>
const Unit* NearestOnScreen(const Engine::Camera& cam, const Base::OrderedMap<uint32_t, Unit>& units, Base::Vec2 screen,
                            NodeOf nodeOf)
{
    // Points into the map itself, so the result is good only until the map changes.
    const Unit* nearest = nullptr;
    // Starting at the reach makes one variable serve as both the limit and the best distance so
    // far.
    float least = TapReach * cam.PixelRect().Height;
    for (const auto& [crid, unit] : units) {
        if (!unit)
            continue;
        const Vec3 waist = cam.WorldToScreen(nodeOf(unit).WorldPosition() + Vec3{0, 1, 0});
        const float distance = (Base::Vec2{waist.X, waist.Y} - screen).Length();
        if (waist.Z > 0 && distance < least && !IsPassedBy(unit)) {
            least = distance;
            nearest = &unit;
        }
    }
    return nearest;
}

/// The nearest NPC whose collider the ray meets; a corpse only if nobody stands on it.
Engine::Ref<ZelkNpc> NpcAlong(const Ray& ray)
{
    constexpr float reach = 400;
    // Shared by all calls and overwritten by the next one; a ray reports at most 256 hits here.
    static std::array<Engine::RayHit, 256> hits;
    const size_t count = Engine::Physics::RayAll(ray, reach, hits);
    std::sort(hits.begin(), hits.begin() + ptrdiff_t(count),
              [](const auto& a, const auto& b) { return a.Distance < b.Distance; });
    Engine::Ref<ZelkNpc> corpse;
    // Colliders without an NPC are passed over, so they don't block the ray. With a wall at 3, a
    // corpse at 5 and a living monster at 9, the monster is returned; without the monster, the
    // corpse.
    for (size_t i = 0; i < count; i++)
        if (const auto npc = hits[i].Collider->MyNode().FindAbove<ZelkNpc>(); npc && !npc->dead)
            return npc;
        else if (!corpse)
            corpse = npc;
    return corpse;
}

}

void ZelkGameClient::TakeTap()
{
    const std::optional<Point> tap = input->TryGetTap();
    if (!tap)
        return;
    // A tap on the UI ends here even if it isn't dispatched, so it can't also make the character
    // walk.
    if (ui && ui->IsOverUi(*tap)) {
        if (input->DispatchUiTaps())
            ui->DispatchTap(*tap);
        return;
    }
    // Asked before following stops and before the tap is counted, so a tap that the carried item
    // takes changes neither.
    if (CarriedItemTap && CarriedItemTap(*this, *tap))
        return;
    ZelkFollow::Stop("dünyaya tık");
    UI::ZelkPlayerCursor::WorldTaps++;
    if ((LookTap && LookTap(*this, *tap)) || UI::ZelkBagSplit::Active || (combat && combat->Dead()))
        return;
    constexpr double quick = 0.5;
    const double now = Engine::Time::Unscaled();
    // At 1080 pixels, a second click 0.3 s later and 10 pixels away is dropped and the talk goes
    // on. The time is renewed but the place isn't, so a quick series of clicks stays ignored as
    // long as it keeps near the first.
    if (PendingTalk && cam && now - _talkTapAt < quick && (*tap - _talkTap).Length() < TapReach * cam->PixelRect().Height) {
        _talkTapAt = now;    // he was under the first click, but the picture has moved
        return;
    }

    // Tells whether the NPC took the tap. A living monster that wants touching is handled like a
    // talker, and null or an NPC with nothing to say leaves the tap to the next in line.
    const auto takenBy = [&](const Ref<ZelkNpc>& npc) {
        const bool isMonster = npc && npc->isMonster && !npc->dead;
        if (isMonster && !npc->TouchOnClick())
            ClickMonster(npc);
        else if (isMonster || (npc && npc->CanTalk())) {
            _talkTap = *tap;
            _talkTapAt = now;
            ClickTalker(npc);
        } else
            return false;
        return true;
    };
    // The own character never takes a tap, and without a handler no other player does either.
    const auto takenByPlayer = [&](const Ref<ZelkAvatar>& player) {
        return player && player != Self && playerTapHandler && playerTapHandler(*player, *tap);
    };
    Ref<ZelkAvatar> player = PickPlayer(*tap);
    // While the cursor waits for a player, a name is as good as a body, unless the name has given
    // way.
    if (!player && UI::ZelkPlayerCursor::IsWaiting())
        if (const Ref<ZelkLabel> name = ZelkLabel::At(cam, *tap); name && !name->HasGivenWay())
            player = name->MyNode().FindAbove<ZelkAvatar>();
    const Ref<UI::ZelkStallClick> stalls = ui ? ui->StallClick : nullptr;
    const bool isHidden = player && stalls && stalls->HidesKeeper(*player, *tap);
    // Who has been asked for a player doesn't mean the villager beside him.
    const bool isChosen = player && player != Self && !isHidden && UI::ZelkPlayerCursor::IsWaiting();
    if (!isChosen && takenBy(PickNpc(*tap)))
        return;
    // The world handler is asked only if the player hasn't taken the tap. A player hidden by his
    // stall isn't asked, which leaves the tap for the stall below.
    bool isTaken = (!isHidden && takenByPlayer(player)) || (worldTapHandler && worldTapHandler(*tap));
    // A finger that has missed all bodies means whose name it is on: but a stall's sign that it sees, not a name that has faded.
    const Ref<ZelkLabel> name = isTaken ? nullptr : ZelkLabel::At(cam, *tap);
    if (name && !(name->HasGivenWay() && stalls && stalls->SignAt(*tap) >= 0)) {
        if (takenBy(name->MyNode().FindAbove<ZelkNpc>()))
            return;
        // May turn out false again, and then the stalls and the ground still get their chance.
        isTaken = takenByPlayer(name->MyNode().FindAbove<ZelkAvatar>());
    }
    if (isTaken || (stalls && stalls->OnTap(*tap)))
        PendingTalk = nullptr;
    else
        ClickWorld(*tap);
}

void ZelkGameClient::ClickMonster(const Ref<ZelkNpc>& npc)
{
    PendingTalk = nullptr;
    const auto* doubleTap = dynamic_cast<const IZelkDoubleTap*>(input.get());
    const bool isTarget = combat && combat->target == npc;
    if (const auto& skills = Skills::ZelkSkills::Instance) {
        const std::string click = Base::Format("canavar tık: '{0}'", npc->displayName);
        // A double click without a result goes on as an ordinary click below.
        if (doubleTap && doubleTap->LastTapDouble())
            if (const auto result = skills->DoubleClickMonster(npc)) {
                MonsterDoubleClicks++;
                return AddLog(click + " " + *result);
            }
        const Base::Refusal refusal = skills->ClickMonster(npc, isTarget);
        MonsterAttackClicks += !refusal;
        MonsterSelectClicks += !isTarget;
        // The first click on a monster reports a selection, unless there is a refusal that the
        // player must hear of.
        if (!isTarget && !refusal.NeedsTelling())
            AddLog(click + " seçildi");
        else if (!UI::ZelkNotice::Tell(click, refusal))
            AddLog(click + " saldırı");
        return;
    }
    // Without skills the first click selects and the next one on the same target attacks. Attack
    // returns a refusal, so an empty one means success.
    if (combat && !isTarget) {
        combat->SelectTarget(npc);
        MonsterSelectClicks++;
    } else if (combat && !combat->Attack(npc)) {
        MonsterAttackClicks++;
    } else {
        AddLog("saldırı: savaş bileşeni yok / reddedildi");
    }
}

void ZelkGameClient::ClickTalker(const Ref<ZelkNpc>& npc)
{
    // A handler that takes the tap keeps the target as it was and prevents the talk.
    if (npcTapHandler && npcTapHandler(*npc))
        return;
    if (combat)
        combat->SelectTarget(npc);
    UI::ZelkNotice::Tell("konuşma:", TalkTo(npc));
}

void ZelkGameClient::ClickWorld(Point screen)
{
    if (const std::optional<Vec3> ground = TryPickGround(screen))
        UI::ZelkNotice::Tell("yürüme:", RequestMoveTo(Errand::Walk, *ground));
}

// ---- what lies there

Engine::Ref<ZelkNpc> ZelkGameClient::PickNpc(Point screen) const
{
    if (!cam)
        return nullptr;
    const Ref<ZelkNpc> hit = NpcAlong(cam->ScreenRay(screen));
    // A living NPC under the ray wins at once. Otherwise a living one near the point on the screen
    // comes before the corpse that the ray may have met.
    if (hit && !hit->dead)
        return hit;
    const auto* nearest =
        NearestOnScreen(*cam, Npcs, screen, [](const Ref<Engine::Node>& node) -> Engine::Node& { return *node; });
    return nearest ? (*nearest)->Find<ZelkNpc>() : hit;
}

Engine::Ref<ZelkAvatar> ZelkGameClient::PickPlayer(Point screen) const
{
    if (!cam)
        return nullptr;
    const auto* nearest =
        NearestOnScreen(*cam, Others, screen, [](const Ref<ZelkAvatar>& player) -> Engine::Node& { return player->MyNode(); });
    return nearest ? *nearest : nullptr;
}

/// Walks along the ray until it goes below the ground, and then looks for the place between the last two steps.
std::optional<Vec3> ZelkGameClient::TryPickGround(Point screen) const
{
    // Twenty halvings narrow a step of 0.5 to about half a millionth, which is finer than a float
    // can tell apart at a distance of 100.
    constexpr float step = 0.5f, farthest = 600;
    constexpr int halvings = 20;
    if (!cam || !_terrain || !cam->PixelRect().Contains(screen))    // the pointer may have left the window
        return std::nullopt;
    const Ray ray = cam->ScreenRay(screen);
    const auto isAbove = [&](float t) {
        const Vec3 p = ray.At(t);
        return HeightAt(p.X, p.Z) < p.Y;
    };
    float below = step;
    // Only a change from above to below counts. A ray that starts under the ground must therefore
    // come out before it can hit.
    for (bool wasAbove = isAbove(0); below < farthest; below += step) {
        const bool isAboveNow = isAbove(below);
        if (wasAbove && !isAboveNow)
            break;
        wasAbove = isAboveNow;
    }
    if (below >= farthest)
        return std::nullopt;
    float above = below - step;
    // The ground stays between the two ends: above is over it, below is not. If it is met at 12.3,
    // the search starts with 12.0 and 12.5; the middle, 12.25, is still above and becomes the new
    // upper end.
    for (int i = 0; i < halvings; i++) {
        const float middle = (above + below) / 2;
        (isAbove(middle) ? above : below) = middle;
    }
    const Vec3 hit = ray.At(below);
    // The height is read from the terrain again, so the point lies on the ground and not merely
    // near it on the ray.
    return Vec3{hit.X, HeightAt(hit.X, hit.Z), hit.Z};
}

bool ZelkGameClient::IsHovered(const ZelkNpc& npc)
{
    if (!cam || !ZelkNameRules::NpcHideActive())
        return false;
    // Casts one ray a frame, however many NPCs ask; the exchange marks the frame as done in the
    // same step.
    if (std::exchange(_hoverFrame, Engine::Time::Frame()) != Engine::Time::Frame())
        _hovered = NpcAlong(cam->ScreenRay(Engine::Input::Mouse()));
    return _hovered.Get() == &npc;
}

}
