#pragma once

#include "Base/Bell.h"
#include "Base/Clock.h"
#include "Base/Mailbox.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "Protocol/Game/Core/Crid.h"

#include <atomic>
#include <mutex>

namespace Zelk::Base {
class Socket;
}

namespace Zelk::Net {

/// What a connection's thread shares with the rest of the program.
class NetChannel {
public:
    NetChannel();
    ~NetChannel();

    Base::Mailbox<NetEvent> Events;
    Base::Mailbox<NetCommand> Commands;
    Base::Bell CommandCame;

    std::atomic<bool> Stop = false;
    std::atomic<NetPhase> Phase = NetPhase::Idle;
    std::atomic<uint32_t> OwnCrid = Protocol::Game::Crid::Invalid;
    std::atomic<uint32_t> CurrentScene = Protocol::Game::SceneId::Invalid.Raw;
    std::atomic<int64_t> PacketsIn = 0, PacketsOut = 0;
    std::atomic<int32_t> GameParseErrors = 0, PingRetries = 0;
    const Base::Clock::Stopwatch Clock;

    // What the login changes in the settings; whoever owns those takes it over.
    std::atomic<bool> KeyIsUsed = false;
    Base::Mailbox<std::string> NewUser;

    void SetLine(std::shared_ptr<Base::Socket> line);    // the one that the thread waits on, or null
    void End();                                          // stops the thread and wakes it

    std::atomic<bool> Waits = true;    // the thread has done all that it knew of, or there is no thread
    static bool AllRest();             // no connection has anything to send or to read

    /// Under a fast clock connections wait while a frame runs, and then speak one after the other: else it were chance whether an
    /// answer still reaches the frame that has asked, and whom the server hears first.
    static void HoldAll();
    static bool LetNextGo();    // one that has something to say; false: none has, and all may go on
    void AwaitTurn();           // by its thread
    static inline std::atomic<int64_t> AllPacketsOut = 0;

private:
    bool Rests();

    bool _isHeld = false;    // under the lock of all
    std::mutex _lock;
    std::shared_ptr<Base::Socket> _line;
};

}
