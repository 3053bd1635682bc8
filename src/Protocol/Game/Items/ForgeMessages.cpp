/*
 * Builds the server's answers about work on items, along with flags, tips, panels and objects for
 * the client. The messages follow one pattern: a command number, three 16-bit arguments with
 * NoPara in unused ones, and wider values packed into the data. ReadSpecialFlag and ParseCompose
 * go the other way and return an empty optional for input of the wrong form. Nothing here keeps
 * state between calls.
 */
#include "Protocol/Game/Items/ForgeMessages.h"

#include "Base/Bytes.h"
#include "Protocol/Game/World/ScriptMessages.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;

namespace EquipStoveMessages {

constexpr uint16_t CimeliaMask = 1;

// Four bytes of 0xFF follow the code; CurseMessages::UndoReturn shares this form.
SPackMessage Result(uint16_t cmd, uint16_t code) { return {cmd, code, NoPara, NoPara, Pack(UINT32_MAX)}; }
SPackMessage CheckupReturn(uint16_t code) { return Result(FMI_STOC_CHECKUP_RETURN, code); }
SPackMessage CompoundReturn(uint16_t code) { return Result(FMI_STOC_COMPOUND_RETURN, code); }
SPackMessage ItemUpdateReturn(uint16_t code) { return Result(FMI_STOC_ITEMUPDATE_RETURN, code); }
SPackMessage DecomposeReturn(uint16_t code) { return Result(FMI_STOC_DECOMPOSE_RETURN, code); }

SPackMessage SpecialFlag(uint64_t flags, bool cimelia)
{
    // One command carries two sets of flags, and Para3 tells which: 1 for cimelia, 0 for the
    // other.
    return {FMI_STOC_PLAYER_SPECIAL_FLAG, NoPara, NoPara, cimelia ? CimeliaMask : uint16_t(0), Pack(flags)};
}

std::optional<uint64_t> ReadSpecialFlag(const SPackMessage& m, bool cimelia)
{
    // A message with the other set is refused. A Para3 other than 1 counts as not cimelia, and
    // data beyond eight bytes is ignored.
    if (m.Cmd != FMI_STOC_PLAYER_SPECIAL_FLAG || (m.Para3 == CimeliaMask) != cimelia || m.Data.size() < sizeof(uint64_t))
        return {};
    return Base::Load<uint64_t>(m.Data);
}

SPackMessage FirstOperation(uint16_t kind, const std::vector<uint32_t>& data)
{
    return {FMI_STOC_FIRST_DECOMPOSE, kind, NoPara, NoPara, ScriptMessages::U32s(data)};
}

SPackMessage FirstTip(uint16_t tip) { return {FMI_STOC_FIRST_TIP, tip, NoPara, NoPara}; }
SPackMessage FirstTipEx(uint16_t tip) { return {FMI_STOC_FIRST_TIP_EX, tip, NoPara, NoPara}; }
SPackMessage AchievementGuide() { return {FMI_STOC_ACHIEVEMENT_GUIDE, NoPara, NoPara, NoPara}; }

SPackMessage OpenPanel(uint16_t panel, uint32_t textId, uint16_t p2, uint16_t p3)
{
    return FeatureWire::OpenPanel(panel, textId, p2, p3);
}

SPackMessage CreateClientObj(uint32_t actorId, uint32_t acId, uint32_t textId, uint32_t liveSeconds, int32_t x, int32_t z,
                             int32_t dir)
{
    // The 32-bit actor id does not fit one argument, so it is split over two.
    return {FMI_STOC_CREATE_CLIENT_OBJ, FeatureWire::Low(actorId), FeatureWire::High(actorId), NoPara,
            Pack(acId, textId, liveSeconds, x, z, dir)};
}

}

SPackMessage EquipCardMessages::Result(uint16_t op, uint16_t code, uint16_t p3, std::optional<int32_t> blessing)
{
    // A blessing of 0 still sends its bytes; a missing one leaves the data empty.
    return {FMI_STOC_EQUIP_CARD_RESULT, op, code, p3, blessing ? Pack(*blessing) : ""};
}

namespace CrystalMessages {

SPackMessage ComposeResult(uint16_t code) { return {FMI_STOC_SMELT_STONE_COMPOSE_RESULT, code, NoPara, NoPara}; }
SPackMessage UpResult(uint16_t code) { return {FMI_STOC_JINGSHI_UPLEVE_RESULT, code, NoPara, NoPara}; }

SPackMessage ItemGot(uint32_t excelId)
{
    return {FMI_STOC_ITEM_ROLLMSG, GotKind, GotSubKind, NoPara, ScriptMessages::U32s({excelId, 0})};
}

std::optional<std::array<int32_t, 4>> ParseCompose(std::string_view data)
{
    if (data.size() != ComposeDataSize)
        return {};
    ArchiveReader r(data);
    // Elements in braces are evaluated from left to right, so the reads follow the order of the
    // bytes; the arguments of an ordinary call would not promise that.
    return std::array{r.I32(), r.I32(), r.I32(), r.I32()};
}

}

SPackMessage CurseMessages::UndoReturn(uint16_t code)
{
    return EquipStoveMessages::Result(FMI_STOC_ITEM_UNDO_CURSE_RETURN, code);
}
SPackMessage GemComposeMessages::Result(uint16_t code) { return {FMI_STOC_GEM_COMPOSE_RESULT, code, NoPara, NoPara}; }

}
