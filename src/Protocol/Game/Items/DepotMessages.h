/*
 * Holds the limits of the depot and declares its messages. A tab is numbered by its place in
 * Panels, and TabBit turns that number into a bit of a mask. The inline helpers express an opened
 * depot, a password prompt and a password result as the same OpenPanel message, told apart by its
 * arguments.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace DepotLimits {

constexpr std::array<int32_t, 6> Panels = {5, 26, 27, 50, 51, 52};    // by tab
constexpr int32_t Width = 8, Height = 10;
constexpr int32_t MinSlots = 16, MaxSlots = 80;    // usable cells of the first tab
constexpr uint16_t TabCarry = 1, TabLabel1 = 2;
// MinSlots is 2 rows of Width cells and MaxSlots is 10, so eight prices cover the rows between;
// index 0 belongs to row 3.
constexpr std::array<int32_t, 8> LineGold = {20, 100, 300, 800, 1900, 3500, 8000, 12000};    // for the third row and on
constexpr int64_t MaxMoneyInPlayer = 2000000000, MaxPointInPlayer = 2000000000;
constexpr int64_t MaxMoneyInStorage = 20000000000, MaxPointInStorage = 1000000000;

// Tab 2 gives 4. Masking with 31 keeps the shift defined, and for tabs 16 to 31 the 16-bit result
// is 0.
constexpr uint16_t TabBit(int32_t tab) { return uint16_t(1u << (tab & 31)); }
constexpr int32_t PanelIndex(int32_t panel)
{
    const auto found = std::ranges::find(Panels, panel);
    // The place in the table: panel 50 gives 3, an unknown panel -1.
    return found == Panels.end() ? -1 : int32_t(found - Panels.begin());
}
constexpr bool IsDepotPanel(int32_t panel) { return PanelIndex(panel) >= 0; }

}

/// Sets, changes or clears the password. The codes are those of DepotKeyMap.
struct DepotProtectedState {
    // Parse refuses anything longer; ToArray does not check, so the sender has to keep to these.
    static constexpr size_t MaxPrefix = 4, MaxCodes = 16;

    bool NeedPassword = false, HasNew = false, HasOld = false;
    // Flags sends the low 20 bits, so the largest value that survives is 1048575.
    int32_t ProtectedTime = 0;
    std::string NewCodes = {}, OldCodes = {};

    uint32_t Flags() const;
    std::string ToArray(std::string_view prefix = {}) const;    // the prefix is filler
    static std::optional<DepotProtectedState> Parse(std::string_view d);
};

/// The depot as the server reports it.
namespace DepotMessages {

constexpr uint16_t N = NoPara, PwdSet = 1, PwdOldWrong = 2, PwdCleared = 3;

SPackMessage OpenPanel(uint16_t panels, uint16_t para3, uint32_t error);
inline SPackMessage Opened(int32_t panels) { return OpenPanel(uint16_t(panels), N, 0); }
inline SPackMessage NeedPassword() { return OpenPanel(0, N, 1); }
// Differs from NeedPassword in para3 alone, which is 1 in place of N.
inline SPackMessage WrongPassword() { return OpenPanel(0, 1, 1); }
inline SPackMessage PasswordResult(uint16_t code) { return OpenPanel(0, code, 0); }
SPackMessage HavePassword();
SPackMessage InitDepotNum(int32_t slots);
SPackMessage MoneyInit(int64_t depotMoney, int64_t depotPoint);
SPackMessage MoneySuccess(uint16_t result, int64_t freeMoney, int64_t point, int64_t depotMoney, int64_t depotPoint);
SPackMessage CarryOverflow(int64_t maxMoney, int64_t maxPoint);
SPackMessage DepotOverflow(int64_t maxMoney, int64_t maxPoint);
SPackMessage MoneyResult(uint16_t result);
SPackMessage ChangeLine(uint16_t result, int32_t slots);
SPackMessage WarehouseResult(uint16_t bit);
void AppendKeyMap(std::vector<SPackMessage>& panelMsgs, std::string_view keyMap);    // throws ArgumentError

}

}
