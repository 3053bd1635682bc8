/*
 * Puts the client into a world with no server by injecting the events a server would send, then
 * loads the map and hands camera and HUD their values directly. Inject is the way in for them, and
 * Feed wraps a raw message for it.
 */
#include "SelfTests/Scenario.h"

#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Login/IZelkLoginScreens.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Engine::Routine;

/// The client takes what a server would have said; the HUD shows the character without asking anybody.
Routine Scenario::EnterOffline(OfflineWorld world)
{
    constexpr int32_t settlingFrames = 20;
    Inject(Net::PhaseEvent{.Phase = Net::NetPhase::InWorld, .Detail = std::string(world.Detail)});
    if (client->ui->Login)
        client->ui->Login->Show(UI::IZelkLoginScreens::Screen::None);
    client->SceneId = world.Scene;
    co_await client->LoadMapThenAck(world.Scene);

    const auto [x, z] = world.Place;
    // Crid 0 stands for a world without a character: no self object is injected, but camera and
    // HUD are still set up.
    if (world.Crid != 0) {
        const auto self = std::make_shared<Net::SoldierInitData>();
        self->IdCard = world.GlobalId;
        self->PlayerName = world.Name;
        self->Profession = Protocol::Game::Profession(world.Profession);
        self->Level = uint8_t(world.Level);
        self->HP = self->MaxHP = world.Hp;
        self->MP = self->MaxMP = world.Mp;
        self->PosX = self->DestX = x;
        self->PosZ = self->DestZ = z;
        self->RunSpeed = 5;
        Inject(Net::SelfObjectEvent{.Crid = world.Crid, .Init = self});
        // The injected object gets twenty frames to take effect before Level is written over
        // whatever they left there.
        co_await Frames(settlingFrames);
        if (client->combat)
            client->combat->Level = world.Level;
    }
    // The camera gets a bare node on the ground at Place instead of the character, so it has
    // something to follow even when Crid is 0.
    const auto target = Engine::Node::Create("OnizlemeHedef");
    target->SetPosition({x, client->HeightAt(x, z), z});
    if (const auto& rig = client->camRig) {
        rig->target = target;
        if (world.CameraDistance > 0)
            rig->distance = world.CameraDistance;
        // Comes after target and distance are set, since it is these that the camera has to snap
        // to.
        rig->SnapNow();
    }
    if (const auto& hud = client->ui->MainHud)
        hud->Preview(world.Name, world.Profession, world.Level, world.Hp, world.Hp, world.Mp, world.Mp, world.ExpFraction,
                     UI::ZelkMainHud::SceneName(world.Scene, client->MapName), world.Place, client->MapName);
}

void Scenario::Inject(const Net::NetEvent& event) const { client->InjectNet(event); }

void Scenario::Feed(uint16_t cmd, uint16_t para1, uint16_t para2, uint16_t para3, std::string data) const
{
    Inject(Net::RawGameEvent{.Msg = {.Cmd = cmd, .Para1 = para1, .Para2 = para2, .Para3 = para3, .Data = std::move(data)}});
}

}
