#pragma once

#include "Protocol/Game/Core/SPackChainWriter.h"
#include "Protocol/Nfx/NfxPackWriter.h"
#include "Protocol/Nfx/NfxReader.h"
#include "Server/Core/Accounts.h"
#include "Server/Core/GameWorld.h"
#include "Server/Core/ServerLine.h"

namespace Server {

/// The gate: an account's characters, and the line between a player and the world.
class GateLine final : public ServerLine {
public:
    static constexpr const char* Name = "Hat 1";    // as players are shown it

    GateLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper, Accounts& accounts, GameWorld& world,
             uint16_t port);
    ~GateLine() override;

    void Flush() override;

private:
    using MPack = Zelk::Protocol::Nfx::MPack;

    void OnBytes(std::string_view bytes) override;
    void OnCommand(const MPack& command);
    void OnGameData(std::string_view block);
    void Reply(uint16_t command, uint16_t p1, uint16_t p2, uint16_t p3 = 0, std::string_view data = {});

    void Login(const MPack& command);
    void Retire();     // leaves the world and the account at once
    void Dismiss();    // the same, and tells him that someone else has logged in
    void SendLines();
    void List(uint16_t slot);
    void Create(const MPack& command);
    void Delete(const MPack& command);
    void Enter(uint16_t slot);
    void Leave(uint16_t mode);
    Character* CharacterAt(uint16_t slot) const;

    Accounts& _accounts;
    GameWorld& _world;
    const uint16_t _port;
    Account* _account = nullptr;
    Player* _player = nullptr;

    Zelk::Protocol::Nfx::NfxReader _in;
    Zelk::Protocol::Nfx::NfxPackWriter _out;
    Zelk::Protocol::Game::SPackChainWriter _game;
};

}
