#include "Net/ZelkNetClient.h"

#include "Base/Bytes.h"
#include "Net/NetChannel.h"
#include "Net/NetConnection.h"

#include <chrono>

#include <pthread.h>

namespace Zelk::Net {

namespace {
constexpr std::chrono::milliseconds LongestGoodbye(1500);
}

ZelkNetClient::ZelkNetClient(std::shared_ptr<ZelkNetConfig> cfg) : _cfg(std::move(cfg)), _channel(std::make_shared<NetChannel>())
{}

void ZelkNetClient::Start()
{
    if (_ended.valid())
        throw Base::InvalidState("zaten başladı");
    std::promise<void> ended;
    _ended = ended.get_future();
    _thread = std::thread([channel = _channel, cfg = *_cfg, ended = std::move(ended)]() mutable {
        NetConnection(channel, std::move(cfg)).Run();
        ended.set_value();
    });
    pthread_setname_np(_thread.native_handle(), "ZelkNet");
}

void ZelkNetClient::Dispose() noexcept
{
    _channel->End();
    if (!_thread.joinable())
        return;
    if (_ended.wait_for(LongestGoodbye) == std::future_status::ready)
        _thread.join();
    else
        _thread.detach();    // it still reads files; it keeps what it needs and ends by itself
}

void ZelkNetClient::Send(NetCommand command) { _channel->Commands.Post(std::move(command)); }

void ZelkNetClient::Drain(const std::function<void(const NetEvent&)>& handler, int32_t max, const std::function<bool()>& enough)
{
    if (_channel->KeyIsUsed.exchange(false))
        Base::Wipe(_cfg->launchKey);
    while (std::optional<std::string> user = _channel->NewUser.Take())
        _cfg->user = std::move(*user);

    for (int32_t i = 0; i < max && !(enough && enough()); i++) {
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
