#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/Game/Social/ChatStoC.h"

#include "Base/Text.h"
#include "Server/Core/Area.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

/// "." opens a game master's command, which nobody else hears.
void Command(Player& player, std::string_view text)
{
    std::vector<std::string> words;
    for (const std::string_view word : Zelk::Base::Split(text, ' ', true))
        words.emplace_back(word);
    const std::string name = words.front();
    words.erase(words.begin());
    for (const auto& [_, area] : Area::All())
        for (const auto& [each, run] : area.GmCommands)
            if (each == name)
                return run(player, GmWords(std::move(words)));
    player.World.Log(Zelk::Base::Format("{0}: no such command: ignored", name));
}

void OnChat(Player& player, const HPackMessage& request)
{
    const ChatCtoS said = ChatCtoS::Parse(request.Data);
    if (said.Channel == ChatChannel::Near && said.Text.starts_with('.'))
        return Command(player, said.Text);
    const SPackMessage heard = ChatStoC{.Channel = said.Channel,
                                        .Text = said.Text,
                                        .SpeakerCrid = player.Crid,
                                        .SpeakerGlobalId = player.Who.GlobalId,
                                        .SpeakerName = player.Who.Name,
                                        .Level = uint8_t(player.Who.Level),
                                        .Profession = uint8_t(player.Who.Profession),
                                        .Attachments = said.Attachments}
                                   .ToSPack(ChatShowPos::Chat);
    if (said.Channel == ChatChannel::Near)
        return player.World.ToAll(player, heard);
    for (const Player* const other : player.World.Players())
        if (said.Channel != ChatChannel::Private || other == &player || other->Who.Name == said.ListenerName)
            other->Send(heard);
}

const Area chat("Chat", {.Requests = {{FmiCmd::FMI_CTOS_ER_CHAT, OnChat}}});

}

}
