/*
 * Turns an order to go somewhere into legs over the ground, sets the avatar walking on them and
 * tells the server the first one. An order is checked, its way is found and cut up if it names
 * only a goal, and Follow() then begins the errand, keeps the goal and sends. Steps by key reach
 * Follow() with a single point and fewer checks. A refused order changes nothing but, at times,
 * the count of rejected goals.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Engine/Core/Node.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystems.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"

// Where the own character goes.
namespace Zelk::Game {

using Base::Format;
using Base::Refusal;

namespace {

constexpr int32_t MostCells = 250'000;    // that a search for a way may look at
constexpr float LongestLeg = 48;          // that the server takes

// Cuts each stretch into equal pieces no longer than LongestLeg: 100 long gives ceil(100 / 48) = 3
// pieces of about 33.3. A stretch of no length gives no piece, so a path that never leaves its
// start comes back empty.
std::vector<Base::Vec2> SplitLegs(Base::Vec2 from, const std::vector<Base::Vec2>& path)
{
    std::vector<Base::Vec2> legs;
    for (const Base::Vec2& to : path) {
        const int pieces = Base::ToInt(std::ceil((to - from).Length() / LongestLeg));
        // The last piece takes the corner itself, so rounding can't shift it.
        for (int i = 1; i <= pieces; i++)
            legs.push_back(i == pieces ? to : from + (to - from) * (float(i) / float(pieces)));
        from = to;
    }
    return legs;
}

}

bool ZelkGameClient::InTheWorld() const { return Self && SelfReady && Phase == NetPhase::InWorld; }

bool ZelkGameClient::TradeBlocksMove()
{
    const auto& systems = Systems::ZelkSystems::Instance;
    return systems && systems->Trade() && systems->Trade()->IsOpen();
}

// An open depot, NPC compound or shop blocks commands here, yet doesn't stop a walk in
// WhyNoMove().
bool ZelkGameClient::CommandsBlocked() const
{
    const auto& systems = Systems::ZelkSystems::Instance;
    const auto& inventory = Items::ZelkInventory::Instance;
    return TradeBlocksMove() || (systems && systems->Depot() && systems->Depot()->IsOpen())
           || (systems && systems->NpcCompound() && systems->NpcCompound()->IsOpen()) || (inventory && inventory->Shop)
           || (combat && combat->Dead());
}

/// Why the own character can't go anywhere now. The player sees that by himself.
Refusal ZelkGameClient::WhyNoMove() const
{
    if (!InTheWorld())
        return Refusal::Told("oyunda değil");
    if (TradeBlocksMove())
        return Refusal::Told("ticaret açık (sessiz, T.55)");
    if (combat && combat->Dead())
        return Refusal::Told("ölü");
    if (Items::ZelkInventory::SelfFlying && Items::ZelkInventory::SelfFlying())
        return Refusal::Told("uçuyor");
    return {};
}

Refusal ZelkGameClient::RequestMoveTo(Errand errand, const Engine::Vec3& world)
{
    if (Refusal no = WhyNoMove())
        return no;
    if (!IsWalkable(world.X, world.Z)) {
        RejectedLocally++;
        return {Format("hedef yürünemez ({0:F1}, {1:F1})", world.X, world.Z), CannotWalkThere};
    }
    const Point from = Self->Pos2(), to{world.X, world.Z};
    // Without a path finder the way is the straight line to the goal.
    const auto path = Paths ? Paths->Find(from, to, MostCells) : ZelkPathFinder::Path{to};
    if (!path) {
        RejectedLocally++;
        return {"yol bulunamadı", CannotWalkThere};
    }
    const std::vector<Point> legs = SplitLegs(from, *path);
    if (legs.empty())
        return Refusal::Told("zaten orada");
    Follow(errand, legs);
    return {};
}

// The legs go out as given, neither checked against the walk grid nor cut, so the caller keeps
// them within LongestLeg.
Refusal ZelkGameClient::RequestMoveAlong(Errand errand, const std::vector<Point>& legs)
{
    if (Refusal no = WhyNoMove())
        return no;
    if (legs.empty())
        return Refusal::Told("boş yol");
    Follow(errand, legs);
    return {};
}

bool ZelkGameClient::RequestKeyMove(Point target)
{
    if (!InTheWorld() || TradeBlocksMove())
        return false;
    Follow(Errand::Walk, {target});
    return true;
}

/// The later points are sent as the character reaches those before.
void ZelkGameClient::Follow(Errand errand, const std::vector<Point>& legs)
{
    // A new goal for the same errand doesn't count as another errand. The legs must not be empty
    // here, since the first and the last are read.
    if (!IsOn(errand))
        Begin(errand);
    _goal = legs.back();
    SendMove(legs.front());
    Self->FollowPath(legs);
    MoveOrders++;
}

void ZelkGameClient::StopKeyMove()
{
    if (!Self || Phase != NetPhase::InWorld)
        return;
    const Point here = Self->Pos2();
    Self->Stop();
    Queue(Net::CmdMove{.X = here.X, .Z = here.Y, .Y = HeightAt(here.X, here.Y), .Stop = true});
    MoveOrders++;
}

// The Y of a point is the world's Z; the height is looked up from the ground.
void ZelkGameClient::SendMove(Point p)
{
    const float y = HeightAt(p.X, p.Y);
    Queue(Net::CmdMove{.X = p.X, .Z = p.Y, .Y = y});
    SentMoves.push_back({p.X, y, p.Y});
}

// Only tells the server: the avatar isn't set walking and no errand begins.
void ZelkGameClient::SendGateMove(float x, float z)
{
    if (InTheWorld())
        SendMove({x, z});
}

}
