#pragma once

#include "Base/Event.h"
#include "Net/NetCommand.h"
#include "Net/NetEvent.h"

#include <string>

namespace Zelk::Game {

/// A test's second player: a connection without a picture. The connection is not built yet.
class ZelkRawPeer {
public:
    std::string user;    // its account
    Base::Event<const Net::NetEvent&> EventSeen;

    void Send(const Net::NetCommand&) {}
};

}
