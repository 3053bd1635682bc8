/*
 * Declares the property numbers of attributes and the messages that spend or wash their points.
 * Allot and Wash are what a client's request turns into, and WashPoints is what the server's list
 * turns into.
 */
#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <array>
#include <optional>

/// The points of a character's attributes.
namespace Zelk::Protocol::Game::AttribMessages {

// Properties.
constexpr uint16_t NuplStr = 91, NuplStr0 = 92, NuplWisdom = 93, NuplWisdom0 = 94, NuplDex = 95, NuplDex0 = 96, NuplCon = 97,
                   NuplCon0 = 98;
constexpr uint16_t NuplAttPoint = 103, NuplStrWash = 115, NuplWisdomWash = 116, NuplDexWash = 117, NuplConWash = 118;
constexpr uint16_t NuplPatk = 46, NuplPdef = 48, NuplMatk = 50, NuplMdef = 52, NuplPatkUp = 205;

// Stands in the first parameter of the list when washing is allowed; every other value there reads
// as not allowed.
constexpr uint16_t WashOkMark = 555;

// The members follow the wire order, because ParseAllot fills them by position.
struct Allot {
    int32_t Str = 0;
    int32_t Wisdom = 0;
    int32_t Dex = 0;
    int32_t Con = 0;
};
struct Wash {
    uint16_t Type = 0;
    uint16_t SkillIndex = 0;
    uint16_t Point = 0;
};
// CanWash comes from the data and WashOk from the first parameter, so the two can differ.
struct WashPoints {
    std::array<bool, 5> CanWash = {};
    bool WashOk = false;
};

HPackMessage AddAllot(HPackChainWriter& w, int32_t str, int32_t wisdom, int32_t dex, int32_t con);
std::optional<Allot> ParseAllot(const HPackMessage& m);
HPackMessage AddWash(HPackChainWriter& w, uint16_t type, uint16_t skillIndex, uint16_t point);
std::optional<Wash> ParseWash(const HPackMessage& m);

SPackMessage WashPointList(const std::array<bool, 5>& canWash, bool washOk);
WashPoints ParseWashPointList(const SPackMessage& m);    // throws ProtocolException
uint16_t NuplOf(int32_t offPointType);                   // the property of a kind of point, 0 for none

}
