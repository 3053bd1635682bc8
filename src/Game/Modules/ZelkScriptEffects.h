#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Protocol::Game {
class FuncNpcInitData;
}

/// The effects that scripts of the server have hung on units, up to eight on each, and which of them begin and end when new
/// ones are told.
namespace Zelk::Game::ZelkScriptEffects {

constexpr uint16_t NuplScriptPlusEffect = 122;    // the property that tells them
constexpr size_t Slots = 8, WireSize = 64;
enum Link : uint16_t { LinkNone, LinkFull, LinkOnlyCreate, LinkFullKeep };

struct Slot {
    static constexpr uint32_t NoEffect = 0xFFFFFFFF;

    uint16_t Place = 0;    // on the unit
    uint16_t Link = 0;
    uint32_t Id = NoEffect;

    bool Empty() const { return Id == NoEffect; }
    std::string ToString() const;
    bool operator==(const Slot&) const = default;
};
using SlotArray = std::array<Slot, Slots>;

std::optional<SlotArray> Parse(std::string_view raw);    // none: too short
SlotArray FromInit(const Protocol::Game::FuncNpcInitData* npc);

struct Difference {
    std::vector<Slot> Add;
    std::vector<uint32_t> Del;
};
Difference Update(uint32_t crid, const SlotArray& incoming);
const std::set<uint32_t>& PlayingOf(uint32_t crid);
void Forget(uint32_t crid);    // the unit is gone
void ResetForTests();

}
