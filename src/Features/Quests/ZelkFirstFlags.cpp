/*
 * Lets each beginner's hint be taken once: TakeFirst sets the bit in the local mask and tells the
 * server, whose own mask, arriving in OnEvent, replaces it.
 */
#include "Features/Quests/ZelkFirstFlags.h"

#include "Base/Bytes.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Protocol/Game/Items/ForgeMessages.h"

namespace Zelk::Quests {

using namespace Protocol::Game::FmiCmd;

bool ZelkFirstFlags::TakeFirst(int32_t flag)
{
    if (!Flags || Has(flag))
        return false;
    *Flags |= Bit(flag);
    // The bit is already set and no answer is awaited, so a second call for the same flag returns
    // false at once.
    Link.Raw(FMI_CTOS_ER_FIRST_FLAG, uint16_t(flag), None, None, {}, Base::Format("4705 {{{0}}} ilk kez", flag));
    Taken.Raise(flag);
    return true;
}

std::optional<std::string> ZelkFirstFlags::TakeFilmTalkTip()
{
    return TakeFirst(FirstTalkToNpc) ? std::optional(UI::ZelkNoticeOut::T(FilmTalkTipText)) : std::nullopt;
}

void ZelkFirstFlags::OnEvent(const Net::NetEvent& e)
{
    if (const auto* mask = Is(e, FMI_STOC_PLAYER_SPECIAL_FLAG)) {
        if (const auto own = Protocol::Game::EquipStoveMessages::ReadSpecialFlag(*mask, false))
            Flags = *own;
    } else if (Is(e, FMI_STOC_CHAT_GUIDE)) {
        Ev("13872 sohbet rehberi");
        ChatGuideRequested.Raise();
    }
}

}
