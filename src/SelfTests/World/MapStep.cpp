/*
 * Prepares an offline map scene for steps derived from MapStep: two players stand near the own
 * player, and a team list names one of them plus members who have no object in the world. Meet
 * redirects the scene lookups of three UI classes to OwnScene, registers the cleanup, injects the
 * players, installs the team and then waits 0.6 seconds. SetTeam replaces the whole list, so a
 * derived step can call it again with the other flag.
 */
#include "SelfTests/World/MapStep.h"

#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/ZelkW5RadarObjs.h"
#include "UI/Map/ZelkW5FindPathUi.h"
#include "UI/Map/ZelkWorldMapUi.h"

namespace Zelk::SelfTests {

using Engine::Routine;
using Social::ZelkTeamMember;

Routine MapStep::Meet()
{
    const auto here = [] { return OwnScene; };
    undo.Set(UI::ZelkW5RadarObjs::SceneHook, here);
    undo.Set(UI::ZelkWorldMapUi::SceneHook, here);
    undo.Set(UI::ZelkW5FindPathUi::Instance, &UI::ZelkW5FindPathUi::Scene, here);
    // Registered before the first injection. Monster is removed here too, although Meet does not
    // add it; Far and Elsewhere get no removal because they exist only as team rows.
    undo.Later([this] {
        modules->Team->TestSet(0, 0, "", {}, Spec.World.GlobalId);
        for (const uint32_t crid : {Stranger, Near, Monster})
            Inject(Net::ObjRemovedEvent{.Crid = crid, .Destroy = true});
    });
    AddPlayer(Stranger, "Yabancı", {12, 6});
    AddPlayer(Near, "Yoldaş", {-10, 14});
    SetTeam(/*withElsewhere*/ false);
    co_await Engine::Seconds(0.6);
}

void MapStep::AddPlayer(uint32_t crid, const char* name, Vec2 offset) const
{
    const auto init = std::make_shared<Net::SoldierInitData>();
    init->PlayerName = name;
    init->Profession = Protocol::Game::Profession(10);
    init->Level = 30;
    init->HP = init->MaxHP = 100;
    init->RunSpeed = 5;
    // Position and destination are equal, so the player has nowhere to walk. The offset's Y goes
    // to Z: Stranger stands at 454 + 12 = 466, 763 + 6 = 769.
    init->PosX = init->DestX = at.X + offset.X;
    init->PosZ = init->DestZ = at.Y + offset.Y;
    Inject(Net::PlayerObjectEvent{.Crid = crid, .Init = init});
}

void MapStep::SetTeam(bool withElsewhere) const
{
    const OfflineWorld& self = Spec.World;
    const Vec2 far = at + Vec2{400, 300};
    // Near shares its Crid with the injected player and carries no position here; Far has no such
    // object, so its row brings its own place, 854 and 1063.
    std::vector<ZelkTeamMember> members{
        {.Gid = self.GlobalId, .Crid = self.Crid, .Name = std::string(self.Name), .IsLeader = true},
        {.Gid = self.GlobalId + 1, .Crid = Near, .Name = "Yoldaş"},
        {.Gid = self.GlobalId + 2,
         .Crid = Far,
         .Name = "Uzaktaki",
         .SceneRaw = OwnScene,
         .X = far.X,
         .Z = far.Y,
         .HasPos = true}};
    if (withElsewhere)
        members.push_back({.Gid = self.GlobalId + 3,
                           .Crid = Elsewhere,
                           .Name = "Öteki",
                           .SceneRaw = OtherScene,
                           .X = 300,
                           .Z = 300,
                           .HasPos = true});
    modules->Team->TestSet(77, self.GlobalId, "Zirir Odorod", members, self.GlobalId);
}

}
