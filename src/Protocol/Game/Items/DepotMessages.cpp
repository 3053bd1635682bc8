/*
 * Builds the server's depot messages and converts the password request to and from bytes. The
 * money messages go through Money and differ in the result code and the width of their numbers,
 * while the panel messages go through FeatureWire::OpenPanel. For DepotProtectedState, ToArray
 * writes a marker byte, a counted prefix, the flags and two counted code strings, and Parse takes
 * them apart in the same order.
 */
#include "Protocol/Game/Items/DepotMessages.h"

#include "Protocol/Game/Items/DepotKeyMap.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

uint32_t DepotProtectedState::Flags() const
{
    // Three flag bits, then 20 bits of time: NeedPassword, HasNew and a time of 5 give 1 + 2 + 40
    // = 43.
    return uint32_t(NeedPassword | HasNew << 1 | HasOld << 2 | (ProtectedTime & 0xFFFFF) << 3);
}

std::string DepotProtectedState::ToArray(std::string_view prefix) const
{
    const auto counted = [](std::string_view bytes) { return char(bytes.size()) + std::string(bytes); };
    return '\1' + counted(prefix) + Pack(Flags()) + counted(NewCodes) + counted(OldCodes);
}

std::optional<DepotProtectedState> DepotProtectedState::Parse(std::string_view d)
try {
    ArchiveReader r(d);
    // A first byte of zero means that no prefix follows, not even its length.
    if (r.U8() != 0 && r.View(r.U8()).size() > MaxPrefix)
        return {};
    const uint32_t flags = r.U32();
    DepotProtectedState state{bool(flags & 1), bool(flags & 2), bool(flags & 4), int32_t(flags >> 3 & 0xFFFFF)};
    state.NewCodes = r.Bytes(r.U8());
    state.OldCodes = r.Bytes(r.U8());
    if (state.NewCodes.size() > MaxCodes || state.OldCodes.size() > MaxCodes)
        return {};
    return state;
} catch (const ArchiveUnderflowException&) {
    return {};
}

namespace DepotMessages {

static SPackMessage Money(uint16_t result, std::string data)
{
    return {FMI_STOC_OPERATE_DEPOT_MONEY_AND_POINT, result, N, N, std::move(data)};
}

SPackMessage OpenPanel(uint16_t panels, uint16_t para3, uint32_t error)
{
    return FeatureWire::OpenPanel(DepotLimits::Panels[0], error, panels, para3);
}

SPackMessage HavePassword() { return {FMI_STOC_DEPOT_HAVE_PASSWORD, N, N, N}; }
SPackMessage InitDepotNum(int32_t slots) { return {FMI_STOC_INIT_DEPOT_NUM, N, uint16_t(slots), N}; }
SPackMessage MoneyInit(int64_t depotMoney, int64_t depotPoint) { return Money(0, Pack(depotMoney, depotPoint)); }
// The limits on what a player carries fit 32 bits; the storage limit of 20000000000, which
// DepotOverflow can report, does not.
SPackMessage CarryOverflow(int64_t maxMoney, int64_t maxPoint) { return Money(3, Pack(int32_t(maxMoney), int32_t(maxPoint))); }
SPackMessage DepotOverflow(int64_t maxMoney, int64_t maxPoint) { return Money(6, Pack(maxMoney, maxPoint)); }
SPackMessage MoneyResult(uint16_t result) { return Money(result, {}); }
SPackMessage WarehouseResult(uint16_t bit) { return {FMI_STOC_WAREHOUSE_RESULT, bit, 0, 0}; }

SPackMessage MoneySuccess(uint16_t result, int64_t freeMoney, int64_t point, int64_t depotMoney, int64_t depotPoint)
{
    // The carried pair goes point first, the stored pair money first.
    return Money(result, Pack(uint32_t(point), uint32_t(freeMoney), depotMoney, depotPoint));
}

SPackMessage ChangeLine(uint16_t result, int32_t slots)
{
    return {FMI_STOC_CHANGE_DEPOT_LINE, result, slots < 0 ? N : uint16_t(slots), N};
}

void AppendKeyMap(std::vector<SPackMessage>& panelMsgs, std::string_view keyMap)
{
    if (panelMsgs.empty() || keyMap.size() != DepotKeyMap::Size)
        throw Base::ArgumentError("boş liste ya da matris ≠ 24 B");
    // The bit of value 2 in Para3 goes together with the matrix at the end of the data.
    panelMsgs.back().Para3 |= 2;
    panelMsgs.back().Data += keyMap;
}

}

}
