#pragma once

#include "Net/NetEvent.h"

namespace Zelk::Systems {

/// Whether the event says that the character has gone: what the server told about it is of no use to the next one.
inline bool EndsLogin(const Net::NetEvent& e)
{
    using enum Net::NetPhase;
    const auto* const phase = e.As<Net::PhaseEvent>();
    return phase && (phase->Phase == Idle || phase->Phase == CharSelect || phase->Phase == Closed || phase->Phase == Failed);
}

}
