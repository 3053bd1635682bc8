#pragma once

#include "Features/Chat/ZelkChatChannels.h"
#include "SelfTests/Preview/PreviewWorld.h"
#include "UI/Hud/ZelkW5HudPlayer.h"

/// Whom the private chat is tried with.
namespace Zelk::SelfTests::Partner {

constexpr uint32_t Gid = 4242;
constexpr const char* Name = "Ömer Işık";

/// As if he, or the player, had said it.
inline Chat::ZelkChatLine Line(bool mine, std::string text)
{
    const std::string own = UI::ZelkW5HudPlayer::Instance ? UI::ZelkW5HudPlayer::Instance->NameText() : "";
    Chat::ZelkChatLine line{
        .Channel = Protocol::Game::ChatChannel::Private, .Text = std::move(text), .Level = 34, .Profession = 9};
    line.Speaker = mine ? own : Name;
    line.SpeakerGlobalId = mine ? PreviewWorld::OwnGid : Gid;
    line.Listener = mine ? Name : own;
    line.ListenerGlobalId = mine ? Gid : PreviewWorld::OwnGid;
    return line;
}

}
