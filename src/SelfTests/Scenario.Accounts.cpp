#include "SelfTests/Scenario.h"

#include "Base/Clock.h"
#include "Base/Errors.h"
#include "Base/Find.h"
#include "Base/Numbers.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Gameplay/ZelkRawPeer.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;

namespace {
constexpr double RetrySeconds = 15;    // a server keeps a lost connection's account busy for a while
}

Scenario::Seat Scenario::Seat::Parse(std::string_view text)
{
    const size_t colon = text.find(':');
    const auto slot = colon == text.npos ? std::nullopt : Base::ParseInt(text.substr(colon + 1));
    if (!slot)
        throw Base::ArgumentError(Format("'{0}': hesap:yuva bekleniyordu", text));
    return {std::string(text.substr(0, colon)), *slot};
}

Routine Scenario::Login(std::string user, std::string why)
{
    constexpr double longest = 120;
    Net::ZelkNetConfig& config = *client->config;
    config.user = user;
    client->autoEnterSlot = -1;
    Step(Format("bağlan {0}:{1} hesap {2}{3}", config.lsHost, config.lsPort, user, why.empty() ? "" : " (" + why + ")"));
    _connected = false;
    client->Connect();
    for (const Base::Clock::Stopwatch watch; !AtMenu() && watch.Elapsed() < longest; co_await NextFrame()) {
        if (client->Phase != NetPhase::Failed)
            continue;
        Step(user + ": giriş başarısız (" + client->PhaseDetail + ") → 15 sn sonra yeniden");
        client->Disconnect();
        co_await Seconds(RetrySeconds);
        client->Connect();
    }
    _connected = AtMenu();
    if (!_connected)
        Fail(user + ": karakter listesi gelmedi (" + client->PhaseDetail + ")");
}

Routine Scenario::LeaveToMenu(double timeout, bool fail)
{
    client->LeaveGame();
    co_await WaitFor([this] { return AtMenu(); }, timeout, "menüye dönüş", fail);
}

void Scenario::Disconnect()
{
    _connected = false;
    client->Disconnect();
}

bool Scenario::AtMenu() const { return client->Phase == NetPhase::CharSelect; }
bool Scenario::InWorld() const { return client->InTheWorld() && client->MapLoaded; }

const Net::CharSlot* Scenario::FindSlot(const std::vector<Net::CharSlot>& characters, int32_t slot)
{
    return Base::FindBy(characters, &Net::CharSlot::Slot, slot);
}

// ---- the second player

Routine Scenario::PeerLogin(std::string user)
{
    constexpr double longest = 90;
    peer = std::make_unique<Game::ZelkRawPeer>(user, *client->config);
    peer->Connect();
    for (const Base::Clock::Stopwatch watch; peer->Phase != NetPhase::CharSelect && watch.Elapsed() < longest;
         co_await NextFrame()) {
        if (peer->Phase != NetPhase::Failed)
            continue;
        Step("B giriş başarısız (" + peer->Detail + ") → 15 sn");
        co_await Seconds(RetrySeconds);
        peer->Connect();
    }
    co_await Seconds(1);
    if (peer->Phase != NetPhase::CharSelect)
        Fail("B (" + user + ") karakter listesi gelmedi: " + peer->Detail);
}

Routine Scenario::PeerEnter(int32_t slot)
{
    const int32_t before = peer->EnterRooms;
    peer->Enter(slot);
    co_await PeerWait([&] { return peer->InWorld() && peer->EnterRooms > before; }, 60, "B oyuna girdi");
    co_await PeerWait([&] { return peer->NormalErid() != -1; }, 10, "B beceri listesi", Soft);
    co_await Seconds(1);
}

Routine Scenario::PeerWait(Condition condition, double timeout, std::string what, bool fail)
{
    for (const Base::Clock::Stopwatch watch; !condition(); co_await NextFrame())
        if (watch.Elapsed() > timeout)
            co_return TimedOut(timeout, what, fail);
}

}
