/*
 * Turns a switch number from the server into its name and hands the state to
 * ZelkSystemSwitcher::SetLive. Para1 is an index into Names; a number outside it is logged and
 * changes nothing. A Para2 other than 0 means on.
 */
#include "Game/Modules/ZelkSwitchUpdate.h"

#include "Game/Modules/ZelkSystemSwitcher.h"

namespace Zelk::Game {

using namespace Protocol::Game::FmiCmd;

std::optional<std::string_view> ZelkSwitchUpdate::NameOf(int32_t number)
{
    return number >= 0 && size_t(number) < Names.size() ? std::optional(Names[size_t(number)]) : std::nullopt;
}

void ZelkSwitchUpdate::OnEvent(const Net::NetEvent& e)
{
    const auto* m = Is(e, FMI_STOC_SWITCH_UPDATE);
    if (!m)
        return;
    const auto name = NameOf(m->Para1);
    if (!name) {
        Ev(Base::Format("13231 bilinmeyen anahtar {0} (sessiz)", m->Para1));
        return;
    }
    const bool isOn = m->Para2 != 0;
    ZelkSystemSwitcher::SetLive(*name, isOn);
    Updates++;
    Ev(Base::Format("13231 anahtar {0} «{1}» = {2}", m->Para1, *name, int(isOn)));
}

}
