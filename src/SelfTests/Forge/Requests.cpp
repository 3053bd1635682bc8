/*
 * Listens to the client's outgoing commands and its notices to the player, and keeps both in order
 * of arrival for later questions by message number or text key.
 */
#include "SelfTests/Forge/Requests.h"

#include "Game/Client/ZelkGameClient.h"

#include <algorithm>

namespace Zelk::SelfTests {

using Net::CmdRaw;

Requests::Requests(Game::ZelkGameClient& client)
{
    client.NetSent.Subscribe<&Requests::OnSent>(this);
    UI::ZelkUiNotify::Posted.Subscribe<&Requests::OnTold>(this);
}

void Requests::OnSent(const Net::NetCommand& command)
{
    // Commands of other kinds are passed over, so they can't be counted.
    if (const auto* const message = command.As<CmdRaw>())
        _sent.push_back(*message);
}

void Requests::Mark()
{
    _sent.clear();
    _told.clear();
}

int32_t Requests::Sent(uint16_t message, std::optional<uint16_t> para1) const
{
    return int32_t(
        std::ranges::count_if(_sent, [&](const CmdRaw& each) { return each.Cmd == message && (!para1 || each.P1 == *para1); }));
}

const CmdRaw* Requests::LastSent(uint16_t message) const
{
    const auto last = std::find_if(_sent.rbegin(), _sent.rend(), [&](const CmdRaw& each) { return each.Cmd == message; });
    // Points into _sent: the next raw command or Mark may invalidate it.
    return last == _sent.rend() ? nullptr : &*last;
}

bool Requests::Told(std::string_view textKey) const { return std::ranges::find(_told, textKey) != _told.end(); }

}
