/*
 * Keeps a register of the living channels, through which their threads can be held and let go one
 * at a time. HoldAll marks the channels, AwaitTurn blocks a marked one's thread, and LetNextGo
 * takes marks away and wakes the threads. The register's lock guards the list and the marks, a
 * channel's own lock its line. Where both are needed, the register's comes first.
 */
#include "Net/NetChannel.h"

#include "Base/Sockets.h"

#include <condition_variable>

namespace Zelk::Net {

namespace {

struct Register {
    std::mutex Lock;
    std::vector<NetChannel*> Channels;
    std::condition_variable TurnCame;
    bool AreHeld = false;    // those that begin now, too
};

Register& All()
{
    static Register& all = *new Register();    // a connection's thread may outlive the program's statics
    return all;
}

}

NetChannel::NetChannel()
{
    const std::lock_guard lock(All().Lock);
    _isHeld = All().AreHeld;
    All().Channels.push_back(this);
}

NetChannel::~NetChannel()
{
    const std::lock_guard lock(All().Lock);
    std::erase(All().Channels, this);
}

bool NetChannel::AllRest()
{
    const std::lock_guard lock(All().Lock);
    return std::ranges::all_of(All().Channels, [](NetChannel* channel) { return channel->_isHeld || channel->Rests(); });
}

void NetChannel::HoldAll()
{
    const std::lock_guard lock(All().Lock);
    All().AreHeld = true;
    for (NetChannel* const channel : All().Channels)
        channel->_isHeld = true;
}

bool NetChannel::LetNextGo()
{
    const std::lock_guard lock(All().Lock);
    // May come before the marks change, since no woken thread gets past the lock until this
    // function returns.
    All().TurnCame.notify_all();
    // Channels at rest lose their mark in passing. If the first of three rests and the second has
    // work, both are free, the third stays held and the answer is true.
    for (NetChannel* const channel : All().Channels)
        if (std::exchange(channel->_isHeld, false) && !channel->Rests())
            return true;
    All().AreHeld = false;
    return false;
}

void NetChannel::AwaitTurn()
{
    std::unique_lock lock(All().Lock);
    All().TurnCame.wait(lock, [this] { return Stop || !_isHeld; });
}

/// The thread is asked last: it stops waiting before it takes anything.
bool NetChannel::Rests()
{
    const std::lock_guard lock(_lock);
    const bool hasWork = _line && (Commands.Count() > 0 || _line->Readable(0));
    return !hasWork && Waits;
}

void NetChannel::SetLine(std::shared_ptr<Base::Socket> line)
{
    const std::lock_guard lock(_lock);
    _line = std::move(line);
    // End can only close the line it finds, so one that arrives after it is closed here.
    if (_line && Stop)
        _line->Close();
}

void NetChannel::End()
{
    {
        const std::lock_guard lock(_lock);
        Stop = true;
        if (_line)
            _line->Close();
    }
    // Taken only after _lock is free, since AllRest takes the two in the opposite order. Without
    // it, a thread that has just seen Stop unset could miss the call and sleep on.
    const std::lock_guard lock(All().Lock);
    All().TurnCame.notify_all();
}

}
