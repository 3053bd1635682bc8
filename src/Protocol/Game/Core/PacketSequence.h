#pragma once

#include "Protocol/Game/Core/FmiCmd.h"

#include <bit>

namespace Zelk::Protocol::Game {

/// Requests to the game logic carry a running number, so that the server sees a lost or repeated one.
namespace PacketSequence {

constexpr uint16_t ErCmdBegin = FmiCmd::FMI_CTOS_ER_CMD_BEGIN;
constexpr uint16_t ErCmdEnd = FmiCmd::FMI_CTOS_ER_CMD_END;

constexpr bool IsErCommand(uint16_t cmd) { return cmd > ErCmdBegin && cmd < ErCmdEnd; }
constexpr uint16_t Encode(uint16_t u) { return std::rotl(u, 4); }
constexpr uint16_t Decode(uint16_t wire) { return std::rotr(wire, 4); }

}

class PacketSequenceCounter {
public:
    uint16_t Current() const { return _value; }
    void Reset() { _value = 0; }
    uint16_t Next(uint16_t cmd) { return PacketSequence::IsErCommand(cmd) ? PacketSequence::Encode(++_value) : 0; }

private:
    uint16_t _value = 0;
};

}
