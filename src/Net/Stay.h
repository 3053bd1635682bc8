#pragma once

#include "Net/NetEvent.h"

#include <optional>
#include <string>

namespace Zelk::Net {

/// Follows a connection's events, and tells when a character's stay in the world is over, and when another character enters
/// than the last time. A stay goes on while the map changes.
class Stay {
public:
    /// What the event means for the stay: a LeftWorldEvent, an OtherCharacterEvent, or nothing new. It is to be told first.
    std::optional<NetEvent> Follow(const NetEvent& e);
    bool IsOn() const { return _on; }
    void Forget() { _on = false; }    // nobody is left who would have to hear of its end

private:
    bool _on = false;
    std::string _last;    // who has entered
};

}
