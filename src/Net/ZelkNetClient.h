#pragma once

#include "Net/ZelkNetConfig.h"

#include <functional>
#include <memory>

namespace Zelk::Net {

class NetChannel;
class NetCommand;
class NetEvent;
enum class NetPhase : int32_t;

/// One connection to the game: logs in at the login server and the gate, and plays, on a thread of its own. Commands go
/// in, events come out. It is not started again: a new connection is a new client.
class ZelkNetClient {
public:
    explicit ZelkNetClient(std::shared_ptr<ZelkNetConfig> cfg);
    ~ZelkNetClient();    // disposes of it

    void Start();               // throws InvalidState the second time
    void Dispose() noexcept;    // ends it within 1,500 ms

    void Send(NetCommand command);    // from any thread

    /// Hands over at most so many events, in the order in which they came, while `enough` is false.
    void Drain(const std::function<void(const NetEvent&)>& handler, int32_t max, const std::function<bool()>& enough = {});
    int32_t Pending() const;    // events that wait

    // As the connection's thread last left them.
    NetPhase Phase() const;
    uint32_t OwnCrid() const;
    uint32_t CurrentScene() const;    // with its copy
    int64_t ClockMs() const;          // since the client was made
    int64_t PacketsIn() const;
    int64_t PacketsOut() const;
    int32_t GameParseErrors() const;    // messages that nobody could read
    int32_t PingRetries() const;

private:
    const std::shared_ptr<ZelkNetConfig> _cfg;
    const std::shared_ptr<NetChannel> _channel;
    struct Worker;
    std::unique_ptr<Worker> _worker;    // once it is started
};

}
