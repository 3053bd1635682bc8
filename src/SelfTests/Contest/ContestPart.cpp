/*
 * Brings A and B to one place and lets either talk to an NPC there. Wake must run first, since
 * BtDialog dereferences the talkers it creates.
 */
#include "SelfTests/Contest/ContestPart.h"

namespace Zelk::SelfTests {

using Engine::Routine;
using Engine::Seconds;

void ContestPart::Wake()
{
    CraftPart::Wake();
    _a.emplace(*this, SA->Link);
    _b.emplace(*this, SB->Link);
}

Routine ContestPart::BtSetup(int32_t level, Vec2 place)
{
    constexpr Vec2 away{120, 0}, beside{1.5f, 0};
    co_await EnsureLevel(level);
    co_await PB->EnsureLevel(level);
    co_await Goto(1);
    co_await PB->Goto(1);
    // Going 120 units away first makes the second teleport a real arrival for both.
    for (const Vec2 at : {place + away, place}) {
        co_await Tp(at);
        co_await PB->Tp(at + beside);
    }
    Chat(".pk set 0");
    PB->Command(".pk set 0");
    co_await Seconds(0.8);
}

Routine ContestPart::BtDialog(OtherPlayer* player, uint32_t excelId, Vec2 at, std::vector<Option> options)
{
    // The pointer is only tested for null; any other value picks B's talker.
    return (player ? _b : _a)->Choose(excelId, at, std::move(options));
}

}
