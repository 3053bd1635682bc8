#pragma once

#include "Base/Bell.h"
#include "Base/Clock.h"
#include "Base/Mailbox.h"
#include "Server/Core/Accounts.h"
#include "Server/Core/GameWorld.h"
#include "Server/Core/ServerLine.h"

#include <atomic>
#include <future>
#include <thread>

namespace Server {

struct ServerOptions {
    std::filesystem::path ClientRoot = {};                               // the world of that data; else a small built-in one
    std::function<int64_t()> Clock = Zelk::Base::Clock::Milliseconds;    // a test may turn it
    int ClockLine = -1;                                                  // to a client that leads the FastClock
    Server::Tamper Tamper = {};                                          // called on the server's thread
    std::function<void(std::string_view)> Log = [](std::string_view) {};
    std::function<void(std::string_view)> Refused = {};    // see Player::Refuse; unset: it is only logged
};

/// Login server, gate and game in one, on a thread of its own and for this machine only. It forgets everything in the end.
///
///     GameServer server;
///     server.AddAccount("ayla", "secret");
///     cfg->lsPort = server.Port();
class GameServer {
public:
    explicit GameServer(ServerOptions options = {});
    ~GameServer();

    uint16_t Port() const { return _login.Port(); }    // of the login server
    void AddAccount(const std::string& name, const std::string& password);
    void AddCharacter(const std::string& account, const std::string& name, Zelk::Protocol::Game::Profession profession,
                      int32_t level = 1);    // in the first free slot
    std::string NewLaunchKey(const std::string& account);

    /// On the server's thread; waits until it is done, and raises what it raises.
    template <typename Action>
    auto Do(Action action)
    {
        using Result = std::invoke_result_t<Action, GameServer&>;
        const auto task = std::make_shared<std::packaged_task<Result()>>([&] { return action(*this); });
        std::future<Result> result = task->get_future();
        _actions.Post([task] { (*task)(); });
        _actionCame.Ring();
        return result.get();
    }

    // Only within Do.
    Server::Accounts Accounts;
    GameWorld World;
    void DropAll();    // every line, in the middle of whatever it does
    size_t LineCount() const { return _lines.size(); }

private:
    void Run();
    void WaitForWork() const;
    void Accept();
    void Serve(ServerLine& line, void (ServerLine::*what)());

    const ServerOptions _options;
    Zelk::Base::Listener _login, _gate;
    std::vector<std::unique_ptr<ServerLine>> _lines;
    Zelk::Base::Mailbox<std::function<void()>> _actions;
    Zelk::Base::Bell _actionCame;
    std::atomic<bool> _stop = false;
    std::thread _thread;
};

}
