/*
 * Runs the listeners, the lines and the world on one thread, so they share accounts and objects
 * without locks. Other threads come in through Do, which posts an action and rings the bell that
 * wakes the loop. Each round takes new connections, runs the posted actions, lets the lines read,
 * ticks the world and then flushes what all this produced. Closed lines stay in the list until the
 * end of the round.
 */
#include "Server/Core/GameServer.h"

#include "App/FastClock.h"
#include "Net/ZelkNetConfig.h"
#include "Server/Core/GateLine.h"
#include "Server/Core/LoginLine.h"

#include <poll.h>

namespace Server {

namespace FastClock = Zelk::App::FastClock;

GameServer::GameServer(ServerOptions options) : World(Catalog(options.ClientRoot)), _options(std::move(options))
{
    World.Log = _options.Log;
    if (_options.Refused)
        World.Refused = _options.Refused;
    // Last, when World.Log and World.Refused are set: the new thread uses them without a lock.
    _thread = std::thread([this] { Run(); });
}

GameServer::~GameServer()
{
    _stop = true;
    _thread.join();
}

void GameServer::AddAccount(const std::string& name, const std::string& password)
{
    Do([&](GameServer&) { Accounts.Add(name, Zelk::Net::ZelkNetConfig::Md5Hex(password)); });
}

void GameServer::AddCharacter(const std::string& account, const std::string& name, Zelk::Protocol::Game::Profession profession,
                              int32_t level)
{
    Do([&](GameServer&) {
        auto& characters = Accounts.Find(account)->Characters;
        // A free slot is a null pointer, so the first null is the place.
        auto& slot = *std::find(characters.begin(), characters.end(), nullptr);
        slot = World.NewCharacter(name, profession);
        slot->Level = level;
    });
}

std::string GameServer::NewLaunchKey(const std::string& account)
{
    return Do([&](GameServer&) { return Accounts.NewLaunchKey(account); });
}

void GameServer::DropAll()
{
    for (const std::unique_ptr<ServerLine>& line : _lines)
        line->Close();
}

void GameServer::Run()
{
    while (!_stop) {
        WaitForWork();
        // Silenced before the actions are taken: one posted later rings again and cuts the next
        // wait short.
        _actionCame.Silence();
        const bool isStep = _options.ClockLine >= 0 && FastClock::TakeStep(_options.ClockLine);
        Accept();
        while (const auto action = _actions.Take())
            (*action)();
        for (size_t i = 0; i < _lines.size(); i++)
            Serve(*_lines[i], &ServerLine::Receive);
        World.Tick(_options.Clock());
        // After the tick, so that answers and the world's news leave in the same round.
        for (size_t i = 0; i < _lines.size(); i++)
            Serve(*_lines[i], &ServerLine::Flush);
        std::erase_if(_lines, [](const std::unique_ptr<ServerLine>& line) { return line->Closed(); });
        if (isStep)
            FastClock::EndStep(_options.ClockLine);
    }
    // Cleared on this thread, because a gate line that ends still takes its player out of the
    // world.
    _lines.clear();
}

void GameServer::WaitForWork() const
{
    constexpr int LongestMs = 10;    // the world's time goes on
    std::vector<pollfd> handles = {{_login.Handle(), POLLIN, 0}, {_gate.Handle(), POLLIN, 0}, {_actionCame.Handle(), POLLIN, 0}};
    // Without a clock line this is -1, and poll passes over negative handles.
    handles.push_back({_options.ClockLine, POLLIN, 0});
    for (const std::unique_ptr<ServerLine>& line : _lines)
        handles.push_back({line->Handle(), POLLIN, 0});
    ::poll(handles.data(), handles.size(), LongestMs);
}

void GameServer::Accept()
{
    while (auto socket = _login.Accept(0))
        _lines.push_back(std::make_unique<LoginLine>(std::move(socket), _options.Tamper, Accounts,
                                                     LoginLine::Ports{.Login = _login.Port(), .Gate = _gate.Port()}));
    while (auto socket = _gate.Accept(0))
        _lines.push_back(std::make_unique<GateLine>(std::move(socket), _options.Tamper, Accounts, World, _gate.Port()));
}

/// A client that breaks the rules, or a line that breaks, is the end of that line only.
void GameServer::Serve(ServerLine& line, void (ServerLine::*what)())
{
    // An earlier line of this round may have closed it, as a second login does.
    if (line.Closed())
        return;
    try {
        (line.*what)();
    } catch (const std::exception& error) {
        World.Log(error.what());
        line.Close();
    }
}

}
