/*
 * Decides which client messages are dropped while a character is locked, and builds and reads the
 * messages of the lock itself. IsDropped looks at a message's number and first parameter and lets
 * unlocking through. Replies to the client carry their flags in the 16-bit parameters, while the
 * special flags go into the data. On the way in, a request's payload is made by CodesData and
 * taken apart again by ParseCodes.
 */
#include "Protocol/Game/Social/PlayerLockMessages.h"

#include "Protocol/Game/Items/DepotRequests.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;

namespace {

// These numbers are dropped whatever their parameters are. The lock operation is not among them,
// because IsDropped judges it by its parameter.
constexpr uint16_t Dropped[] = {
    FMI_CTOS_ER_UPDATEUIITEMPOS,
    FMI_CTOS_ER_DISCARDUIITEM,
    FMI_CTOS_ER_USEUIITEM,
    FMI_CTOS_ER_CHAT,
    FMI_CTOS_ER_ASKTEAM,
    FMI_CTOS_ER_PLAYER_TRADEACTION,
    FMI_CTOS_ER_ASKTEAM_RETURN,
    FMI_CTOS_ER_MAKE_FRIEND,
    FMI_CTOS_ER_CHANGEDEPOTMONEY,
    FMI_CTOS_ER_BUYSTALLITEM,
    FMI_CTOS_ER_PREPARESTALL,
    FMI_CTOS_ER_NPC_TRADEACTION,
    FMI_CTOS_ER_GET_SHENHUA_AWARD,
    FMI_CTOS_ER_COMPOUND,
    FMI_CTOS_ER_DECOMPOSE,
    FMI_CTOS_ER_ABSTRACT,
    FMI_CTOS_ER_ITEMUPDATE,
    FMI_CTOS_ER_ITEMREPAIR,
    FMI_CTOS_ER_ITEMSTILETTO,
    FMI_CTOS_ER_WEIRD,
    FMI_CTOS_ER_CHECKUP,
    FMI_CTOS_ER_ASK_TRADE,
    FMI_CTOS_ER_DELETE_FRIEND,
    FMI_CTOS_TO_JUMP,
    FMI_CTOS_ER_BUY_GOODS_FROM_SYS,
    FMI_CTOS_ER_KINDRED_BASE_OPERATOR,
    FMI_CTOS_ER_KINDRED_ITEM_OPERATOR,
    FMI_CTOS_ER_QUERY_ONLINEPRIZE,
    FMI_CTOS_GOLD_RESERVE,
    FMI_CTOS_ER_IMPRINT_EQUIP,
    FMI_CTOS_ER_EQUIP_DISSOLVE,
    FMI_CTOS_ER_COMPOSE_SMELT_STONE,
    FMI_CTOS_ER_DEPOT_OP_MONEY,
    FMI_CTOS_ER_UNDO_CURSE,
    FMI_CTOS_ER_ENCHASE_STONE,
    FMI_CTOS_ER_REMOVE_STONE,
    FMI_CTOS_ER_COMPOSE_LING_SHI,
    FMI_CTOS_ER_COMPOSE_JING_SHI,
    FMI_CTOS_ER_GEM_COMPOSE,
    FMI_CTOS_ER_IMPART_REEL,
    FMI_CTOS_ER_INHERIT_REEL,
};

}

// The span only views the static array, so a number added there is picked up without a change
// here.
const std::span<const uint16_t> PlayerLockRules::DroppedEr = Dropped;

bool PlayerLockRules::IsDropped(uint16_t number, uint16_t para1)
{
    // This test comes first and settles the lock operation: OpUnlock (3) passes, while OpSet (1)
    // and OpCancel (2) are dropped. Without the exception a locked character could not ask to be
    // unlocked.
    if (number == FMI_CTOS_ER_LOCK_PLAYER_OP)
        return para1 != OpUnlock;
    // A number that is neither DroppedGs nor in the list gives false and passes.
    return number == DroppedGs || std::ranges::find(DroppedEr, number) != DroppedEr.end();
}

namespace PlayerLockMessages {

SPackMessage Return(uint16_t op, uint16_t result, bool automatic)
{
    return {FMI_STOC_ER_LOCK_PLAYER_RETURN, op, result, automatic ? PlayerLockRules::Auto : N};
}

SPackMessage ClearInfo() { return {FMI_STOC_ER_LOCK_CLEAR_INFO, PlayerLockRules::ClearOnly, N, N}; }

SPackMessage ClearInfoAndShow(bool showLeave, bool switchOn)
{
    return {FMI_STOC_ER_LOCK_CLEAR_INFO, PlayerLockRules::ClearAndShow, showLeave, switchOn};
}

// The two flags sit in the first and second parameters here, one place earlier than in
// ClearInfoAndShow, where the first holds the kind.
SPackMessage PkConfirm(bool showLeave, bool switchOn) { return {FMI_STOC_ER_PK_MSG_CONFIRM, showLeave, switchOn, N}; }
SPackMessage SpecialFlagOnEnter(uint64_t flags)
{
    // The flags are 64 bits wide and would not fit a 16-bit parameter.
    return {FMI_STOC_PLAYER_SPECIAL_FLAG, N, N, N, ArchiveExtensions::Pack(flags)};
}

}

namespace PlayerLockRequests {

std::string CodesData(std::string_view codes, std::string_view prefix) { return DepotRequests::VerifyPayload(codes, prefix); }

HPackMessage AddOp(HPackChainWriter& chain, uint16_t op, bool automatic, std::string_view codes, std::string_view prefix)
{
    return chain.Add(FMI_CTOS_ER_LOCK_PLAYER_OP, op, automatic ? PlayerLockRules::Auto : N, N, CodesData(codes, prefix));
}

HPackMessage AddPkConfirm(HPackChainWriter& chain) { return chain.Add(FMI_CTOS_ER_PK_MSG_CONFIRM, N, N, N); }

// The first byte counts the filler bytes that follow it, and the rest is the password: the bytes
// 2, 'a', 'b', '1', '2' give "12". An empty or overlong payload gives an empty string, while a
// filler count above MaxPrefix gives no value and sets suspicious.
std::optional<std::string> ParseCodes(std::string_view payload, bool& suspicious)
{
    constexpr size_t Longest = 21;
    suspicious = false;
    if (payload.empty() || payload.size() > Longest)
        return "";
    const size_t prefix = uint8_t(payload.front());
    suspicious = prefix > PlayerLockRules::MaxPrefix;
    if (suspicious)
        return {};
    // The min keeps substr from throwing when the filler count runs past the end: with the bytes
    // 4, 'a' the start 5 becomes 2, and the result is empty.
    return std::string(payload.substr(std::min(1 + prefix, payload.size())));
}

}

}
