/*
 * Opens the guild window of a played game and puts its voice session on a fake backend, so no
 * network is touched. The room is filled before the session takes the backend over, then the voice
 * tab is shown and the join is requested. The session that comes back has had one frame since that
 * request.
 */
#pragma once

#include "Features/Social/ZelkGuild.h"
#include "Features/Voice/ZelkGuildVoice.h"
#include "Features/Voice/ZelkVoiceFakeBackend.h"
#include "Features/ZelkSystemSet.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "Stage/PlayedGame.h"
#include "UI/Social/ZelkW5GuildUi.h"

/// Shows the voice tab with members of the guild in the room, without a voice server. The game needs its company.
inline Zelk::Voice::ZelkGuildVoiceSession& StageVoiceRoom(PlayedGame& game, size_t others, size_t speakers)
{
    using namespace Zelk;
    game.Settle();
    game.Press(Engine::Key::G);
    game.Settle();
    const Social::ZelkGuild& guild = *game.Modules().Guild;
    const uint32_t own = game.Modules().Link.SelfInit->IdCard;
    const std::string room = Base::Format("vg_{0}", guild.CorpsId);
    // The room name built from CorpsId is used twice, in this config and as the key into the
    // fake's Waiting list. Both must match, or the session would join a room without the staged
    // members.
    const auto config = Voice::ZelkVoiceConfig::FromServer(
        {"s", "d", "i", Base::Format("vu_{0}", own), "u", 60, {{.Name = room, .TargetId = guild.CorpsId}}}, own);
    const auto source =
        std::make_shared<Voice::ZelkVoiceDelegateSource>([config](uint32_t) { return Engine::Succeeded(std::optional(config)); },
                                                         [](const auto&) { return Engine::Succeeded<std::string>("t"); });
    const auto fake = std::make_shared<Voice::ZelkVoiceFakeBackend>();
    // Index 0 of Members is left out, and past the end of the list the index itself serves as the
    // role id. With others 3 and speakers 1, entries 1, 2 and 3 are added and only the first is
    // speaking.
    for (size_t i = 1; i <= others; i++)
        fake->Waiting[room].emplace_back(Base::Format("vu_{0}", i < guild.Members.size() ? guild.Members[i].RoleId : i),
                                         i <= speakers);
    Voice::ZelkGuildVoiceSession& session = Voice::ZelkGuildVoice::Instance->Use(fake, source);
    UI::ZelkW5GuildUi::Instance->ShowVoice();
    game.Wait(1);
    session.RequestJoin();
    game.Frame();
    return session;
}
