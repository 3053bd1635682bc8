#pragma once

#include "Engine/Core/Math.h"

#include <array>
#include <map>
#include <string_view>
#include <vector>

namespace Zelk::UI {

/// The window of the own character. Only the layout that the inspect window shares stands here; the rest is not built yet.
class ZelkW5CharWin {
public:
    static constexpr float W = 900, H = 730, EquipW = W - 36 - 16 - 280;
    static constexpr Engine::Rect ModelRect{120, 90, EquipW - 240, 420};

    /// Equipment positions from the top down; -1 - i is the place of treasure slot i.
    static inline const std::array<std::vector<int32_t>, 4> SideColumns = {
        {{10, 1, 7, 6, -1, -2, -3}, {0, 2, 5, 3}, {13, 12, 4, 11, 8}, {15, 14, 9, 16, 17, 18, 19}}};
    static constexpr Engine::Vec2 SlotAt(size_t col, size_t row)
    {
        return {std::array<float, 4>{0, 60, EquipW - 112, EquipW - 52}[col], 96 + 60 * float(row)};
    }

    struct AttrGroup {
        const char* Title;
        std::vector<std::string_view> Keys;
    };
    static inline const std::vector<AttrGroup> AttrGroups = {
        {"Yaşam", {"hp", "mp"}},
        {"Saldırı", {"patk", "matk", "hit", "luck", "luckdmg"}},
        {"Savunma", {"pdef", "mdef", "dodge", "luckdef", "luckdmgdef", "antifrz", "antipsn"}},
        {"Nitelik", {"str", "wis", "con", "dex"}},
        {"Element · Hasar / Sav.", {"el0", "el1", "el2", "el3", "el4"}}};
    static inline const std::map<std::string_view, const char*> AttrIcon = {
        {"power", "tac"},    {"hp", "kalp"},        {"mp", "damla"},          {"patk", "kilic"},    {"matk", "simsek"},
        {"hit", "hedef"},    {"luck", "yildiz"},    {"luckdmg", "yildiz"},    {"pdef", "kalkan"},   {"mdef", "kalkan"},
        {"dodge", "ruzgar"}, {"luckdef", "kalkan"}, {"luckdmgdef", "kalkan"}, {"antifrz", "govde"}, {"antipsn", "simsek"},
        {"str", "yumruk"},   {"wis", "kitap"},      {"con", "govde"},         {"dex", "tuy"},       {"el0", "metal"},
        {"el1", "agac"},     {"el2", "su"},         {"el3", "ates"},          {"el4", "toprak"}};
};

}
