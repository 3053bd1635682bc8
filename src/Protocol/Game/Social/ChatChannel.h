/*
 * Numbers the chat channels and the places a chat can be shown.
 */
#pragma once

#include <cstdint>

namespace Zelk::Protocol::Game {

// These go over the wire, and ChatCtoS::Fields sends extra fields for Offline and Super, so
// renumbering would change how a message is read.
enum class ChatChannel : uint16_t {
    Near = 1,
    Team = 2,
    World = 3,
    Country = 4,
    Private = 5,
    Offline = 6,
    Event = 7,
    System = 8,
    Ball = 9,
    Gm = 10,
    Npc = 11,
    Scene = 12,
    Corps = 13,
    GateShout = 14,
    ZoneShout = 15,
    Enounce = 16,
    GmEnounce = 17,
    Room = 18,
    Kindred = 19,
    AllTalk = 20,
    UserDefined = 21,
    Super = 22,
    SpanZone = 23,
};

/// Where the server wants a chat to be shown.
enum class ChatShowPos : uint16_t { Center = 0, Scroll = 1, Chat = 2, None = 65535 };

}
