/*
 * Builds the init data of made-up characters and injects it into a scenario as the same kinds of
 * object events a connection would deliver. Callers choose the CRID and the place, for which
 * Centre gives a point in front of the camera.
 */
#include "SelfTests/Graphics/Crowd.h"

#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/World/MonsterInitData.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests::Crowd {

using Base::Vec2;

namespace {

// Destination equals position, so nobody has a way to walk. The Y of the flat vector is the Z of
// the world.
void Stand(auto& init, Vec2 at)
{
    init.PosX = init.DestX = at.X;
    init.PosZ = init.DestZ = at.Y;
}

}

// Without a camera rig or target the answer comes from a default Vec3.
Vec2 Centre(const Game::ZelkGameClient& client)
{
    const auto target = client.camRig ? client.camRig->target : nullptr;
    const Engine::Vec3 at = target ? target->WorldPosition() : Engine::Vec3();
    return {at.X, at.Z};
}

void BecomeSomebody(const Scenario& play, uint32_t crid, Vec2 at)
{
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = "Gökçe";
    init->Profession = Protocol::Game::Profession(9);
    init->Level = 40;
    init->RunSpeed = 5;
    Stand(*init, at);
    play.Inject(Net::SelfObjectEvent{.Crid = crid, .Init = init});
}

// HP and MaxHP0 are set together, so the monster stands at full health.
void AddMonster(const Scenario& play, uint32_t crid, Vec2 at, float direction, int32_t side)
{
    const auto init = std::make_shared<Protocol::Game::MonsterInitData>();
    init->HP = init->MaxHP0 = 100;
    init->RunSpeed = 5;
    init->WalkSpeed = 2;
    init->Scaling = 1;
    init->Dir = direction;
    init->GameSide = side;
    Stand(*init, at);
    play.Inject(
        Net::NpcObjectEvent{.Payload = {.Crid = crid, .ExcelId = MonsterKind, .ActorIdOverride = MonsterArt}, .Init = init});
}

void AddPerson(const Scenario& play, uint32_t crid, uint32_t kind, Vec2 at, int32_t side)
{
    const auto init = std::make_shared<Protocol::Game::FuncNpcInitData>();
    init->GameSide = side;
    init->Scaling = 1;
    Stand(*init, at);
    play.Inject(Net::NpcObjectEvent{.Payload = {.Crid = crid, .ExcelId = kind}, .Init = init});
}

}
