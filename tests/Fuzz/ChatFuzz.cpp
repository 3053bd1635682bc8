/*
 * Feeds one message to the chat module, then does with the lines it kept what a chat window would:
 * turns links into markup and packs the text for the wire. Inputs writes whole messages as seeds
 * and ToMessage reads an input back as one, so a mutation may change the number, the parameters or
 * the payload. The payload also goes straight to several readers, whatever the number of the
 * message says.
 */
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Chat/ZelkChatGfxCodes.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Protocol/Game/Core/ShortName.h"
#include "Protocol/Game/Social/CallboardMessages.h"
#include "Protocol/Game/Social/Chat2Messages.h"
#include "UI/Chat/ChatLinks.h"
#include "UI/Chat/ZelkChatGfx.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;

std::vector<std::string> Fuzz::Seeds()
{
    const ChatItemLink link{.Erid = 1, .ExcelId = 2};
    // The text mixes a colour-like prefix, link codes and a bare <b>, so that mutations start
    // close to what the markup code has to tell apart.
    const ChatStoC line{.Channel = ChatChannel::Near,
                        .Text = "1a0\\selam Ayla &<0001[a]&> &30260240001 <b>",
                        .SpeakerName = "Alp",
                        .Attachments = {link.ToAttachment()}};
    return Inputs({line.ToSPack(ChatShowPos::Chat), ChatRoomMessages::CreateReturn(true, 0, 1, ChatRoomCreateInfo{.Name = "Oda"}),
                   ChatRoomMessages::JoinReturn(ChatRoomJoinInfo{{}, 1, "Alp", "Selam"}, 0),
                   ChatRoomMessages::Manager(7, true, 0, 1, {0, "Alp"}), ChatRoomMessages::RoomList({{}, {}})[0],
                   ChatRoomMessages::Members(1, {{}, {}}, false)[0], ChatRoomMessages::OwnRooms({{}})[0],
                   Chat2Messages::ChannelState(1), Chat2Messages::SysCallAdd("a", true),
                   Chat2Messages::QueryItemInfoReturn(link, std::string(80, '\1'))});
}

void Fuzz::Run(std::string_view input)
{
    Chat::ZelkChatGfx::SetTables({}, {{.Key = "selam"}});
    // This switch is static, so it is set on each run and taken from the input alone: 21 bytes
    // turn it on, 20 turn it off, and a stored input behaves the same when run again.
    Chat::ZelkChatGfx::WireHeader = input.size() % 2 == 1;
    TestData::ModuleLink server;
    Chat::ZelkChatChannels chat(server.Link);
    const SPackMessage m = ToMessage(input);
    server.Say(m);
    for (const auto& line : chat.All) {
        // No '<' of the speaker may survive into the markup source, neither from <b> nor from a
        // broken link code.
        const UI::Markup shown = UI::ChatLinks(1, "#fff").Linked(line->Text, {});
        if (shown.Source().find('<') != std::string::npos)
            throw std::logic_error("a player's text has become a tag");
        UI::ZelkChatGfx::FitWire(Chat::ZelkChatGfx::Pack(line->DisplayText()), 20);
    }

    ChatRoomMessages::ParseJoin(m.Data);
    ChatRoomMessages::ParseManager(m.Data);
    CallboardMessages::Parse({.Cmd = FmiCmd::FMI_CTOS_ER_CALLBOARD_ACTION, .Data = m.Data});
    // The three readers share one archive, so each starts where the one before it stopped.
    ArchiveReader texts(m.Data);
    VoiceMessages::Str(texts);
    ShortName::Read(texts, 100, "ad");
    FeatureWire::LongText(texts);
}
