#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

/// Windows that the server opens, one after the other and without a server: what they show, what they ask for, and how they close.
class ZelkW5Sv49Test final : public Scenario {
    Routine Steps() override;

    // Over the whole screen: ZelkW5Sv49Test.Screen.cpp
    Routine Curtain();
    Routine Danger();

    // Services of NPCs, each in a source of its own.
    Routine Master();
    Routine WarFlag();
    Routine Unbind();

    void Open(uint16_t panel) const;                                           // as an NPC does
    void Tell(uint16_t message, const std::vector<uint32_t>& values) const;    // a message without arguments
    template <typename T>
    Routine Built(std::string what)    // a failure without it
    {
        co_await Await([] { return bool(T::Instance); }, 3);
        Check(bool(T::Instance), what);
    }
};

}
