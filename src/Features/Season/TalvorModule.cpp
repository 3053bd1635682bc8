/*
 * Runs the cycle of request and reply for the season's modules and estimates the server's time.
 * ProbeDue releases a planned probe, Probe sends it, and AnsweredBy or TimedOut ends the wait.
 * Messages reach OnMessage through OnEvent, which catches those that cannot be decoded.
 */
#include "Features/Season/TalvorModule.h"

#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::Talvor {

using Base::Format;
using Game::ZelkServerClock;

Base::DateTime TalvorModule::Wall(int64_t unix) { return ZelkServerClock::FromUnix(unix).AddMinutes(UtcOffsetMinutes); }

// Told 1000 at clock 5.0, it gives 1002 at 7.9. The max keeps a clock that runs backwards from
// taking the time below what was told.
int64_t TalvorModule::ServerNow() const { return _serverAt < 0 ? 0 : _serverNow + int64_t(std::max(0.0, Clock() - _serverAt)); }

void TalvorModule::SetClock(int64_t unix)
{
    if (unix < 1)
        return;
    _serverNow = ZelkServerClock::SafeUnix(unix);
    _serverAt = Clock();
}

uint32_t TalvorModule::SelfRole() const { return Link.SelfInit ? Link.SelfInit->IdCard : 0; }

void TalvorModule::Inject(const SPackMessage& message) { OnEvent(Net::RawGameEvent{message}); }

uint16_t TalvorModule::NextId() { return _next = _next == UINT16_MAX ? 1 : _next + 1; }

void TalvorModule::Raise()
{
    Changes++;
    Changed.RaiseGuarded("Talvor.Changed");
}

bool TalvorModule::Request::AnsweredBy(const SPackMessage& m)
{
    // Without the test for 0, a push would count as the answer to a request that is not waiting.
    if (Id == 0 || m.Para2 != Id)
        return false;
    Id = 0;
    return true;
}

void TalvorModule::OnEvent(const Net::NetEvent& e)
{
    const auto* const raw = e.As<Net::RawGameEvent>();
    if (!raw)
        return;
    // This reads the current exception, so it may be called only from inside a catch block.
    const auto broken = [&] {
        Ev(Format("{0} çözülemedi: {1}", raw->Msg.Cmd, Base::KindOf(std::current_exception())), /*warn*/ true);
        OnBroken(raw->Msg);
    };
    try {
        OnMessage(raw->Msg);
    } catch (const Base::EndOfData&) {
        broken();
    } catch (const Base::ArgumentError&) {
        broken();
    }
}

void TalvorModule::Unreadable(const SPackMessage& m) { Ev(Format("{0} çözülemedi", m.Cmd), /*warn*/ true); }

void TalvorModule::Send(uint16_t op, uint16_t id, std::string data, std::string note)
{
    constexpr size_t mostKept = 100;
    // The data is copied here before the next line moves it away.
    Systems::Remember(Sent, SentRequest{op, id, data}, mostKept);
    Link.Raw(_requestCmd, op, id, 0, std::move(data), std::move(note));
}

void TalvorModule::Ask(Request& request, uint16_t op, std::string note, std::string data)
{
    // A request still waiting in this slot is replaced, and its late reply no longer matches.
    request = {NextId(), Clock()};
    Send(op, request.Id, std::move(data), std::move(note));
}

void TalvorModule::Probe(Request& request, uint16_t op, std::string note, std::string data)
{
    if (!Enabled())
        Avail = TalvorAvail::Probing;
    Ask(request, op, std::move(note), std::move(data));
    Raise();
}

bool TalvorModule::TimedOut(Request& request) const
{
    // The limit itself still counts as waiting: with 8 seconds, 8.0 is not yet too late.
    if (!request || Clock() - request.At <= _answerSeconds)
        return false;
    request = {};
    return true;
}

bool TalvorModule::ProbeDue()
{
    if (_probeAt < 0 || Clock() < _probeAt || !Link.InWorld)
        return false;
    // The plan is used up before the last checks, so a probe they hold back is not tried again.
    // Outside the world it stays planned.
    _probeAt = -1;
    return AutoProbe && UI::ZelkNoticeOut::Shows(&Link);
}

void TalvorModule::ProbeFailed()
{
    // A module that is already on stays on.
    if (Avail == TalvorAvail::Probing)
        Avail = TalvorAvail::Disabled;
}

void TalvorModule::ForgetServer()
{
    _probeAt = -1;
    if (!Enabled())
        Avail = TalvorAvail::Unknown;
}

}
