#pragma once

#include "Base/Event.h"
#include "Base/Vector.h"

#include <cstdint>
#include <string_view>

namespace Zelk::Game {

class ZelkGameClient;

/// The own character walks after another player's, until the player does something else or loses sight of it.
namespace ZelkFollow {

constexpr float StopSize = 20, MinStep = 4, MaxStep = 8;    // along x and along z
constexpr uint32_t NoRouteTextId = 82470, TargetPlayerTextId = 92533, TooFarTextId = 82469, SelfTextId = 43733;
constexpr uint32_t Nobody = 0xFFFFFFFF;

bool Start(ZelkGameClient& client, uint32_t crid);    // false, and the player is told why
void Stop(std::string_view reason);
void Tick(ZelkGameClient& client);    // every frame

bool Active();
uint32_t TargetCrid();    // Nobody
Base::Vec2 LastSpot();    // where the other was when the character last set out
int32_t Steps();          // how often it has
extern Base::Event<bool> Changed;

}

}
