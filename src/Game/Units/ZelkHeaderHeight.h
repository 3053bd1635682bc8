#pragma once

#include "Engine/Core/Ref.h"

#include <cstdint>
#include <unordered_map>

namespace Zelk::Engine {
class Node;
}
namespace Zelk::Engine::Ui {
class Markup;
}

namespace Zelk::Game {

class ZelkAvatar;
class ZelkLabel;
class ZelkNpc;

/// How high above the ground heads are: names, speech and numbers stand there. Models go by the ids of their art.
namespace ZelkHeaderHeight {

constexpr float Default = 2;

const std::unordered_map<uint32_t, float>& Table();    // Zelk/aktor_ad_yuksekligi
void ResetCache();
float Of(int32_t actorId);    // of the model itself

int32_t ActorOf(const Engine::Ref<ZelkAvatar>& avatar);    // also on a mount; -1: unknown
float Plate(const Engine::Ref<ZelkAvatar>& avatar);        // as large as it is now
float Damage(const Engine::Ref<ZelkAvatar>& avatar);       // where numbers begin, a little lower
float Npc(const Engine::Ref<ZelkNpc>& npc);

Engine::Ref<ZelkLabel> CreatePlate(const Engine::Ref<Engine::Node>& root, int32_t actorId, const Engine::Ui::Markup& richText);

}

}
