/*
 * Plays the server towards the modules: Say, Command and EnterWorld feed events into Link, and
 * what the modules send back gathers in Sent until TakeSent turns it into text.
 */
#include "TestData/ModuleLink.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "TestData/ByteWriter.h"

namespace TestData {

using namespace Zelk;

void ModuleLink::Say(uint16_t cmd, MessageArguments arguments, std::string data)
{
    Say({cmd, arguments.P1, arguments.P2, arguments.P3, std::move(data)});
}

void ModuleLink::Say(Protocol::Game::SPackMessage message) { Link.Feed(Net::RawGameEvent{.Msg = std::move(message)}); }

// The object's crid goes in twice, as the first four bytes of the message data and as a field of
// the event; nucl likewise is both P1 and a field.
void ModuleLink::Command(uint16_t nucl, uint32_t crid, std::string_view data)
{
    Link.Feed(Net::RawGameEvent{
        .Msg = {Protocol::Game::FmiCmd::FMI_STOC_RECEIVECOMMAND, nucl, 0xFFFF, 0xFFFF, ByteWriter().U32(crid).Raw(data).Bytes},
        .Nucl = nucl,
        .NuclCrid = crid});
}

// The room comes first, then the player's own object under SelfCrid.
void ModuleLink::EnterWorld(int32_t scene)
{
    Net::EnterRoomEvent room;
    room.Info.Scene = Protocol::Game::SceneId::Create(uint32_t(scene), 0);
    Link.Feed(room);
    auto self = std::make_shared<Net::SoldierInitData>();
    self->PlayerName = "Ayla";
    Link.Feed(Net::SelfObjectEvent{.Crid = SelfCrid, .Init = self});
}

std::string ModuleLink::TakeSent()
{
    std::vector<std::string> lines;
    // The exchange empties Sent, so a command shows up in one call of TakeSent and not in the
    // next.
    for (const Net::NetCommand& command : std::exchange(Sent, {}))
        if (const auto* raw = command.As<Net::CmdRaw>())
            lines.push_back(Base::Format("{0} {{{1}, {2}, {3}}}{4}{5}", raw->Cmd, raw->P1, raw->P2, raw->P3,
                                         raw->Data.empty() ? "" : " ", Base::ToHex(raw->Data)));
        else
            lines.emplace_back(command.TypeName());
    return Base::Join(lines, "\n");
}

}
