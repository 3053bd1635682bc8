#pragma once

#include "Game/Client/ZelkGameClient.h"
#include "Server/Core/GameServer.h"
#include "Stage/PlayedGame.h"

/// A played game at its login screens, with an account "ayla" that has no characters.
class GameRun : public PlayedGame {
public:
    ::Server::GameServer& Server = PlayedGame::Server();

    GameRun() : PlayedGame({.Name = "ayla", .Enters = false})
    {
        Server.Do([](auto& server) { server.Accounts.Find("ayla")->Characters = {}; });
    }

    void Enter()    // with a character that is made when there is none
    {
        Client->autoEnterSlot = 0;
        Client->autoCreateName = "Ayla";
        Client->Connect();
        Until("in the world", [&] { return Client->InTheWorld() && Client->MapLoaded; });
    }
};
