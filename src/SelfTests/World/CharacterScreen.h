#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Zelk::Net {
struct CharSlot;
}

namespace Zelk::SelfTests {

class Scenario;

/// Another character of the same account, by the way that a player takes.
namespace CharacterScreen {

/// The one of that name, or without a name the first fighter; else the one in the lowest slot. Null: there is none.
const Net::CharSlot* Choose(const std::vector<Net::CharSlot>& characters, const std::string& name = {});
const Net::CharSlot* LowestBut(const std::vector<Net::CharSlot>& characters, const Net::CharSlot* taken);

/// From the list of characters into the world, in the village of -zelkKoy. The text of the check may name the character seen, the one
/// wanted, and the map's number and name.
Engine::Routine Play(Engine::Ref<Scenario> by, int32_t slot, std::string check = "dünyada '{0}' sahne {2}");
Engine::Routine Return(Engine::Ref<Scenario> by);    // and back, through the system menu

}

}
