#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {
class Animator;
}

namespace Zelk::Game {

class ZelkAvatar;

/// Which clips a figure has for standing, mounting, gathering and the like, and where a rider sits. Names go by any case.
namespace ZelkDurusData {

struct Slot {
    std::string figure, slot;
    int32_t attack = -1;    // of its effects
    std::vector<std::string> actions;
    float seconds = 0;

    bool Has() const { return !actions.empty(); }
    std::optional<std::string> First() const { return Has() ? std::optional(actions.front()) : std::nullopt; }
};

/// By the kind of gathering. Their slots have the phase behind: "MINE1" to "MINE3".
constexpr std::array<const char*, 6> GatherSlots{"COLLECTION", "MINE", "CUT_FUR", "EXPLORE", "FISHING", "CATCH_INSECT"};

const Slot* Get(std::string_view figure, std::string_view slot);    // null: none
std::optional<std::string> Clip(std::string_view figure, std::string_view slot);
const std::vector<Engine::Vec3>* HorseOffset(std::string_view horseFigure, int32_t attack);    // for each frame; null: none
size_t SlotCount();
size_t OffsetCount();
void Reset();

std::string FigureOf(const Engine::Ref<ZelkAvatar>& a);

// By the names of clips.
bool Play(const Engine::Ref<Engine::Animator>& animator, std::string_view clip, float fade, float at);    // false: it lacks it
bool HasState(const Engine::Ref<Engine::Animator>& animator, std::string_view clip);
bool IsIn(const Engine::Ref<Engine::Animator>& animator, std::string_view clip);    // or is going into it

}

}
