/*
 * Finds the function that reads a message by the message's command number, and holds the text
 * helper that readers share. A caller asks Find, checks for null and then calls the result with
 * the message and its reporter.
 */
#include "Net/GameEvents.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/FmiCmd.h"

#include <unordered_map>

namespace Zelk::Net::GameEvents {

using namespace Protocol::Game::FmiCmd;

Reader Find(uint16_t cmd)
{
    // Built at the first call and constant from then on, so threads may look things up at the same
    // time. A new reader needs a line here, or Find gives null for its command.
    static const std::unordered_map<uint16_t, Reader> readers = {
        {FMI_STOC_RECEIVECOMMAND, ObjectCommand},
        {FMI_STOC_UPDATE_OBJ, Properties},

        {FMI_STOC_UPDATE_SKILL_LIST, SkillList},
        {FMI_STOC_SETSKILLSTEP, SkillStep},
        {FMI_STOC_OPEN_SKILL_DLG, SkillWindow},
        {FMI_STOC_USE_SKILL_BOOK_RETURN, SkillBook},
        {FMI_STOC_CLEAR_COOLDOWN, CooldownsCleared},
        {FMI_STOC_CHANGE_SKILL_COOLDOWN, CooldownChanged},
        {FMI_STOC_USE_ITEM_RETURN, Refused},
        {FMI_STOC_ABNORMITY_DATA, Abnormity},

        {FMI_STOC_SHOWINQUIRYDLG, Inquiry},
        {FMI_STOC_INQUIRYEND, InquiryEnd},
        {FMI_STOC_NPC_TRADEACTION, Trade},
        {FMI_STOC_CHAT, Chat},
        {FMI_STOC_PACK_CMD_NPCSAY, NpcSay},

        {FMI_STOC_INIT_PLAYERDATA, PlayerData},
        {FMI_STOC_UPDATE_TASK_LIST, TaskList},
        {FMI_STOC_PLAYER_BE_KILL, Kill},
        {FMI_STOC_ATTACK_OR_MOVE_GUIDE, MoveGuide},
        {FMI_STOC_GET_USER_VIP_LEVEL, VipLevel},
        {FMI_STOC_ERRO, ServerError},

        {FMI_STOC_SETMONEY, Money},
        {FMI_STOC_NPC_TRADERESULT, TradeResult},
        {FMI_STOC_UPDATEUIITEM, ItemUpdate},
        {FMI_STOC_UPDATEUIITEMPOS, ItemMoves},
        {FMI_STOC_REMOVEUIITEM, ItemsRemoved},
        {FMI_STOC_REMOVERESERVEDITEM, ReservedItemRemoved},
        {FMI_STOC_UPDATEITEMCONTAIN, ItemCounts},
        {FMI_STOC_PICK_ITEM, ItemPicked},
        {FMI_STOC_ENTERGAME_COOLDOWN, EnterCooldown},
    };
    const auto reader = readers.find(cmd);
    return reader == readers.end() ? nullptr : reader->second;
}

std::string WholeText(std::string_view utf16)
{
    std::string text = Base::FromUtf16Bytes(utf16);
    // If there is nothing but zeros, find_last_not_of gives npos, and adding 1 wraps to 0, which
    // leaves an empty text. Zeros further in stay: "a", zero, "b", zero, zero keeps three
    // characters.
    text.resize(text.find_last_not_of('\0') + 1);
    return text;
}

}
