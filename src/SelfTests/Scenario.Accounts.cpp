/*
 * Takes a scenario's client from an account to the character list, into the world and back, and
 * finds and awaits other players. Enter builds on Login, and both judge progress by AtMenu and
 * InWorld. Waiting is done frame by frame against a stopwatch, so the client goes on working
 * meanwhile.
 */
#include "SelfTests/Scenario.h"

#include "Base/Clock.h"
#include "Base/Errors.h"
#include "Base/Find.h"
#include "Base/Numbers.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Net/ZelkNetConfig.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::NextFrame;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;

namespace {
constexpr double RetrySeconds = 15;    // a server keeps a lost connection's account busy for a while
}

// Splits at the first colon: "abc:2" gives user abc and slot 2. A missing colon or an unreadable
// number throws.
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
    Step(Format("{0}bağlan {1}:{2} hesap {3}{4}", Spec.Who, config.lsHost, config.lsPort, user,
                why.empty() ? "" : " (" + why + ")"));
    _connected = false;
    client->Connect();
    // Only a failed phase leads to another attempt; otherwise the loop just waits. The 15 seconds
    // before each retry count towards the 120, and the limit is tested only between rounds, so the
    // whole can take longer.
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

Routine Scenario::Enter(Seat seat)
{
    co_await Login(seat.User);
    // Login has already reported its failure, so nothing is added here.
    if (!AtMenu())
        co_return;
    co_await Seconds(1);
    // An empty slot is caught here, before 120 seconds are spent waiting for a world that would
    // not come.
    if (!FindSlot(client->Characters, seat.Slot))
        co_return Fail(Format("{0}: yuva {1} boş", seat.User, seat.Slot));
    client->EnterGame(seat.Slot);
    co_await WaitFor([this] { return InWorld(); }, 120, Format("{0}oyuna giriş ({1} yuva {2})", Spec.Who, seat.User, seat.Slot));
    co_await Seconds(1.5);
}

Routine Scenario::LeaveToMenu(double timeout, bool fail)
{
    client->LeaveGame();
    co_await WaitFor([this] { return AtMenu(); }, timeout, "menüye dönüş", fail);
}

void Scenario::Disconnect()
{
    // The flag is cleared for this scenario and each host above it, before the connection is
    // closed.
    for (Engine::Ref<Scenario> each = this; each; each = each->_host)
        each->_connected = false;
    client->Disconnect();
}

bool Scenario::AtMenu() const { return client->Phase == NetPhase::CharSelect; }
// Both are needed: the client can be in the world before its map has loaded.
bool Scenario::InWorld() const { return client->InTheWorld() && client->MapLoaded; }

const Net::CharSlot* Scenario::FindSlot(const std::vector<Net::CharSlot>& characters, int32_t slot)
{
    return Base::FindBy(characters, &Net::CharSlot::Slot, slot);
}

// ---- other players

Routine Scenario::PeerWait(Condition condition, double timeout, std::string what, bool fail)
{
    // The condition is tested before the time, so one that already holds costs no frame, and one
    // that comes true in the last frame still counts.
    for (const Base::Clock::Stopwatch watch; !condition(); co_await NextFrame())
        if (watch.Elapsed() > timeout)
            co_return TimedOut(timeout, what, fail);
}

Engine::Ref<Game::ZelkAvatar> Scenario::FindOther(std::string_view name) const
{
    // An entry may hold an empty reference, so that is tested before the name is read.
    for (const auto& [crid, other] : client->Others)
        if (other && other->displayName == name)
            return other;
    return {};
}

}
