/*
 * Sends the line index and then the request for the fight warning on the first entry, and a flag
 * keeps later entries silent until OnLeftWorld.
 */
#include "Game/Modules/ZelkAfterEnterGame.h"

#include "Net/ZelkServerName.h"

namespace Zelk::Game {

using namespace Protocol::Game::FmiCmd;

void ZelkAfterEnterGame::OnEnteredWorld()
{
    if (std::exchange(_sent, true))
        return;
    const int32_t line = Net::ZelkServerName::ChildIndex();
    Link.Raw(FMI_CTOS_ER_SERVER_INDEX, uint16_t(line), None, None, {}, Base::Format("hat sırası {0} (AfterEnterGame)", line));
    Link.Raw(FMI_CTOS_ER_PK_MSG_CONFIRM, None, None, None, {}, "PK uyarısı isteği (AfterEnterGame)");
}

}
