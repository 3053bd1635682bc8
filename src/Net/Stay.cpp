/*
 * Derives the start and end of a stay from the passing events, with _on as the state and _last as
 * the character who entered last.
 */
#include "Net/Stay.h"

namespace Zelk::Net {

std::optional<NetEvent> Stay::Follow(const NetEvent& e)
{
    const auto* const phase = e.As<PhaseEvent>();
    const bool isOutside =
        phase ? phase->Phase != NetPhase::LoadingScene && phase->Phase != NetPhase::InWorld : e.Is<LeftGameEvent>();
    // The exchange clears _on, so Leaving followed by Closed gives a single LeftWorldEvent.
    if (isOutside)
        return std::exchange(_on, false) ? std::optional<NetEvent>(LeftWorldEvent()) : std::nullopt;

    const auto* const entered = e.As<EnterGameEvent>();
    const auto* const self = e.As<SelfObjectEvent>();
    _on |= (phase && phase->Phase == NetPhase::InWorld) || (entered && entered->Ok) || e.Is<EnterRoomEvent>()
           || (self && !self->Requery);
    if (!entered || !entered->Ok || entered->Character == _last)
        return std::nullopt;
    // Entries of A, A and B give one OtherCharacterEvent, at B: the first finds _last empty.
    const bool isFirst = std::exchange(_last, entered->Character).empty();
    return isFirst ? std::nullopt : std::optional<NetEvent>(OtherCharacterEvent());
}

}
