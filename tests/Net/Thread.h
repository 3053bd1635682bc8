#pragma once

#include "Base/Text.h"
#include "Net/NetConnection.h"

/// The thread's side of a connection without a thread and without a line: what it hears, says and asks for.
class Thread {
public:
    Thread(Zelk::Net::ZelkNetConfig cfg = {}) : Connection(Channel, std::move(cfg)) {}

    const std::shared_ptr<Zelk::Net::NetChannel> Channel = std::make_shared<Zelk::Net::NetChannel>();
    Zelk::Net::NetConnection Connection;

    std::vector<Zelk::Net::NetEvent> Hear(Zelk::Protocol::Game::SPackMessage message)    // without the raw event
    {
        Connection.HandleGame(std::move(message));
        std::vector<Zelk::Net::NetEvent> events = Events();
        std::erase_if(events, [](const auto& event) { return event.template Is<Zelk::Net::RawGameEvent>(); });
        return events;
    }
    std::vector<Zelk::Net::NetEvent> Events()
    {
        std::vector<Zelk::Net::NetEvent> events;
        while (auto event = Channel->Events.Take())
            events.push_back(std::move(*event));
        return events;
    }

    /// "18106 {65535,65535,65535} 07000000", one a line.
    std::string Asked()
    {
        std::string text;
        for (const std::string& block : Connection.Requests.Flush())
            for (const Zelk::Protocol::Game::HPackMessage& m : Zelk::Protocol::Game::HPackChain::Parse(block))
                text +=
                    Zelk::Base::Format("{0} {{{1},{2},{3}}} {4}\n", m.Cmd, m.Para1, m.Para2, m.Para3, Zelk::Base::ToHex(m.Data));
        return text;
    }
};

/// The log lines among events, without their time; '!' marks a warning.
inline std::string LogOf(const std::vector<Zelk::Net::NetEvent>& events)
{
    std::string log;
    for (const auto& event : events)
        if (const auto* line = event.As<Zelk::Net::LogEvent>())
            log += (line->Warning ? "!" : "") + line->Text.substr(line->Text.find("] ") + 2) + "\n";
    return log;
}

template <typename T>
std::optional<T> Only(const std::vector<Zelk::Net::NetEvent>& events)    // none when there are several, too
{
    std::optional<T> only;
    for (const auto& event : events)
        if (const T* const found = event.As<T>()) {
            if (only)
                return std::nullopt;
            only = *found;
        }
    return only;
}
