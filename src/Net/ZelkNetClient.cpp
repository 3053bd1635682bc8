#include "Net/ZelkNetClient.h"

#include "Base/Bytes.h"
#include "Net/NetChannel.h"
#include "Net/NetConnection.h"

#include <chrono>
#include <future>
#include <thread>

#include <pthread.h>

namespace Zelk::Net {

namespace {
constexpr std::chrono::milliseconds LongestGoodbye(1500);
}

struct ZelkNetClient::Worker {
    std::thread Thread;
    std::future<void> Ended;
};

ZelkNetClient::ZelkNetClient(std::shared_ptr<ZelkNetConfig> cfg) : _cfg(std::move(cfg)), _channel(std::make_shared<NetChannel>())
{}

ZelkNetClient::~ZelkNetClient() { Dispose(); }

void ZelkNetClient::Start()
{
    if (_worker)
        throw Base::InvalidState("zaten başladı");
    std::promise<void> ended;
    _worker = std::make_unique<Worker>();
    _worker->Ended = ended.get_future();
    _channel->Waits = false;
    _worker->Thread = std::thread([channel = _channel, cfg = *_cfg, ended = std::move(ended)]() mutable {
        channel->AwaitTurn();
        NetConnection(channel, std::move(cfg)).Run();
        channel->Waits = true;
        ended.set_value();
    });
    pthread_setname_np(_worker->Thread.native_handle(), "ZelkNet");
}

void ZelkNetClient::Dispose() noexcept
{
    _channel->End();
    if (!_worker || !_worker->Thread.joinable())
        return;
    if (_worker->Ended.wait_for(LongestGoodbye) == std::future_status::ready)
        _worker->Thread.join();
    else
        _worker->Thread.detach();    // it still reads files; it keeps what it needs and ends by itself
}

void ZelkNetClient::Send(NetCommand command)
{
    _channel->Commands.Post(std::move(command));
    _channel->CommandCame.Ring();
}

void ZelkNetClient::Drain(const std::function<void(const NetEvent&)>& handler, int32_t max, const std::function<bool()>& enough)
{
    if (_channel->KeyIsUsed.exchange(false))
        Base::Wipe(_cfg->launchKey);
    while (std::optional<std::string> user = _channel->NewUser.Take())
        _cfg->user = std::move(*user);

    const int32_t waiting = std::min(max, Pending());    // answers to what a handler sends belong to the next frame
    for (int32_t i = 0; i < waiting && !(enough && enough()); i++) {
        const std::optional<NetEvent> event = _channel->Events.Take();
        if (!event)
            return;
        handler(*event);
    }
}

int32_t ZelkNetClient::Pending() const { return int32_t(_channel->Events.Count()); }
NetPhase ZelkNetClient::Phase() const { return _channel->Phase; }
uint32_t ZelkNetClient::OwnCrid() const { return _channel->OwnCrid; }
uint32_t ZelkNetClient::CurrentScene() const { return _channel->CurrentScene; }
int64_t ZelkNetClient::ClockMs() const { return _channel->Clock.ElapsedMs(); }
int64_t ZelkNetClient::PacketsIn() const { return _channel->PacketsIn; }
int64_t ZelkNetClient::PacketsOut() const { return _channel->PacketsOut; }
int32_t ZelkNetClient::GameParseErrors() const { return _channel->GameParseErrors; }
int32_t ZelkNetClient::PingRetries() const { return _channel->PingRetries; }

}
