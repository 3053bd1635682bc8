/*
 * Turns phases, failures and log lines into events, and keeps the channel's Phase and Stop in step
 * with them.
 */
#include "Net/NetReporter.h"

namespace Zelk::Net {

void NetReporter::SetPhase(NetPhase phase, std::string detail, NetFail fail, int32_t code)
{
    _channel->Phase = phase;
    Post(PhaseEvent{phase, std::move(detail), fail, code});
}

void NetReporter::Fail(std::string detail, NetFail fail, int32_t code)
{
    SetPhase(NetPhase::Failed, std::move(detail), fail, code);
    // Comes last, so that the failure is already posted when the stop shows.
    _channel->Stop = true;
}

void NetReporter::Write(bool warning, std::string_view text)
{
    Post(LogEvent{Base::Format("[ağ {0} ms] {1}", Now(), text), warning});
}

}
