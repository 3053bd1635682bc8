#pragma once

#include "Base/Clock.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"
#include "Net/ZelkNetClient.h"
#include "Server/Core/GameServer.h"

#include <thread>

/// A client without a screen: does what the game would do with the events, and waits for the ones that a test is about.
class Visitor {
public:
    explicit Visitor(std::shared_ptr<Zelk::Net::ZelkNetConfig> cfg) : Config(std::move(cfg)), Client(Config) { Client.Start(); }

    static std::shared_ptr<Zelk::Net::ZelkNetConfig> To(const Server::GameServer& server, const std::string& user,
                                                        const std::string& password)
    {
        auto cfg = std::make_shared<Zelk::Net::ZelkNetConfig>();
        cfg->lsPort = server.Port();
        cfg->user = user;
        cfg->passwordMd5 = Zelk::Net::ZelkNetConfig::Md5Hex(password);
        return cfg;
    }

    const std::shared_ptr<Zelk::Net::ZelkNetConfig> Config;
    Zelk::Net::ZelkNetClient Client;
    std::vector<Zelk::Net::NetEvent> Events;    // all that came

    void Send(Zelk::Net::NetCommand command) { Client.Send(std::move(command)); }

    /// The server's time goes on, and what was sent has reached it.
    static void Pass(double seconds)
    {
        constexpr double step = 0.5;
        for (; seconds > 0; seconds -= step) {
            std::this_thread::sleep_for(std::chrono::milliseconds(15));
            Zelk::Base::Clock::Skip(std::min(seconds, step));
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
    }

    /// The next event of this kind that fits, behind the one that was waited for last. Throws with the log when none comes.
    template <typename T, typename Fits>
    const T& Next(Fits fits, double seconds = 10)
    {
        const Zelk::Base::Clock::Stopwatch watch;
        for (;; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
            Client.Drain([this](const Zelk::Net::NetEvent& event) { Take(event); }, INT32_MAX);
            while (_next < Events.size())
                if (const T* const event = Events[_next++].As<T>(); event && fits(*event))
                    return *event;
            if (watch.Elapsed() > seconds)
                throw std::runtime_error("no " + std::string(Zelk::Base::TypeName<T>()) + " came\n" + Log());
        }
    }
    template <typename T, typename Fits>
    const T& Ever(Fits fits)    // one that came already, or the next
    {
        _next = 0;
        return Next<T>(fits);
    }
    template <typename T>
    const T& Next()
    {
        return Next<T>([](const T&) { return true; });
    }
    const Zelk::Net::PhaseEvent& Reach(Zelk::Net::NetPhase phase)
    {
        return Next<Zelk::Net::PhaseEvent>([&](const Zelk::Net::PhaseEvent& e) { return e.Phase == phase; });
    }
    template <typename T>
    size_t Count() const
    {
        return size_t(std::count_if(Events.begin(), Events.end(), [](const auto& event) { return event.template Is<T>(); }));
    }
    std::string Log() const
    {
        std::string log;
        for (const Zelk::Net::NetEvent& event : Events)
            if (event.Is<Zelk::Net::LogEvent>() || event.Is<Zelk::Net::PhaseEvent>())
                log += event.ToString() + "\n";
        return log;
    }

private:
    void Take(const Zelk::Net::NetEvent& event)
    {
        using namespace Zelk::Net;
        Events.push_back(event);
        if (const auto* room = event.As<EnterRoomEvent>(); room && !room->SameScene)
            Send(CmdSceneLoaded{});
        if (const auto* self = event.As<SelfObjectEvent>(); self && self->Requery)
            Send(CmdRequestObject{self->Crid});
    }

    size_t _next = 0;
};
