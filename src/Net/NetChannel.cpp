#include "Net/NetChannel.h"

#include "Base/Sockets.h"

namespace Zelk::Net {

namespace {

struct Register {
    std::mutex Lock;
    std::vector<NetChannel*> Channels;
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
    return std::ranges::all_of(All().Channels, &NetChannel::Rests);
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
    if (_line && Stop)
        _line->Close();
}

void NetChannel::End()
{
    const std::lock_guard lock(_lock);
    Stop = true;
    if (_line)
        _line->Close();
}

}
