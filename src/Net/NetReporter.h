/*
 * Gives a connection's code short ways to post events and log lines through the channel it shares
 * with the main thread, and to ask that channel for the time and the own object.
 */
#pragma once

#include "Base/Log.h"
#include "Net/NetChannel.h"

namespace Zelk::Net {

/// How a connection's thread speaks to the main thread.
class NetReporter {
public:
    explicit NetReporter(std::shared_ptr<NetChannel> channel) : _channel(std::move(channel)) {}

    void Post(NetEvent event) { _channel->Events.Post(std::move(event)); }
    void SetPhase(NetPhase phase, std::string detail = {}, NetFail fail = NetFail::None, int32_t code = 0);
    void Fail(std::string detail, NetFail fail, int32_t code = 0);    // ends the connection

    // The pattern is filled in here, on the calling thread, so the arguments needn't outlive the
    // call. Warn differs only in the flag.
    template <typename... Args>
    void Log(std::string_view pattern, const Args&... args)
    {
        Write(false, Base::Log::Fill(pattern, args...));
    }
    template <typename... Args>
    void Warn(std::string_view pattern, const Args&... args)
    {
        Write(true, Base::Log::Fill(pattern, args...));
    }
    void Write(bool warning, std::string_view text);

    bool IsOwn(uint32_t crid) const { return crid == _channel->OwnCrid; }
    int64_t Now() const { return _channel->Clock.ElapsedMs(); }

protected:
    // Shared, so the channel lives at least as long as the reporter.
    const std::shared_ptr<NetChannel> _channel;
};

}
