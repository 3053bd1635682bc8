/*
 * Builds the client's depot requests on an HPackChainWriter and reads two of them back for a
 * server. Small values travel in the arguments, with N in the unused ones, and the rest in the
 * data. Setting and clearing a password share the bytes of DepotProtectedState, while verifying
 * has a shorter form of its own.
 */
#include "Protocol/Game/Items/DepotRequests.h"

#include "Base/Bytes.h"

namespace Zelk::Protocol::Game::DepotRequests {

using namespace FmiCmd;

HPackMessage AddMoney(HPackChainWriter& w, uint16_t type, int32_t money, int32_t point)
{
    return w.Add(FMI_CTOS_ER_DEPOT_OP_MONEY, type, N, N, ArchiveExtensions::Pack(money, point));
}

HPackMessage AddClose(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_CLOSEDEPOT, N, N, N); }
HPackMessage AddLine(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_DEPOT_ADD_LINE, N, N, N); }
HPackMessage AddOpenTab(HPackChainWriter& w, uint16_t bit) { return w.Add(FMI_CTOS_ER_OPEN_WAREHOUSE_SWITCH, bit, N, N); }
HPackMessage AddOpenRemote(HPackChainWriter& w) { return w.Add(FMI_CTOS_ER_OPEN_WAREHOUSE, N, N, N); }

HPackMessage AddPanelState(HPackChainWriter& w, int32_t panel, bool open)
{
    return w.Add(FMI_CTOS_ER_PANELSTATE, uint16_t(panel), open, N);
}

std::string VerifyPayload(std::string_view codes, std::string_view prefix)
{
    // Only the prefix has a length; the codes run to the end of the data.
    return char(prefix.size()) + std::string(prefix) + std::string(codes);
}

HPackMessage AddVerify(HPackChainWriter& w, std::string_view codes, std::string_view prefix)
{
    return w.Add(FMI_CTOS_VERIFYDEPOTPASSWORD, N, N, N, VerifyPayload(codes, prefix));
}

HPackMessage AddSetPassword(HPackChainWriter& w, const DepotProtectedState& s)
{
    return w.Add(FMI_CTOS_ER_DEPOTPASSWORD, N, N, N, s.ToArray());
}

HPackMessage AddClearPassword(HPackChainWriter& w, const DepotProtectedState& s)
{
    return w.Add(FMI_CTOS_ER_CLEARDEPOTPASSWORD, N, N, N, s.ToArray());
}

std::optional<MoneyRequest> ParseMoney(const HPackMessage& m)
{
    // Two int32_t, as AddMoney packs them. The type and the signs are left for the caller to
    // judge.
    if (m.Cmd != FMI_CTOS_ER_DEPOT_OP_MONEY || m.Data.size() != 8)
        return {};
    return MoneyRequest{m.Para1, Base::Load<int32_t>(m.Data), Base::Load<int32_t>(m.Data, 4)};
}

std::optional<std::string> ParseVerify(const HPackMessage& m)
{
    using State = DepotProtectedState;
    // No data counts as no codes, not as a malformed request.
    if (m.Data.empty())
        return "";
    const size_t prefix = uint8_t(m.Data[0]);
    // The whole may take 1 + 4 + 16 = 21 bytes. The last test keeps substr in range: with a prefix
    // of 2, three bytes are enough and give empty codes.
    if (m.Data.size() > 1 + State::MaxPrefix + State::MaxCodes || prefix > State::MaxPrefix || m.Data.size() <= prefix)
        return {};
    return m.Data.substr(prefix + 1);
}

}
