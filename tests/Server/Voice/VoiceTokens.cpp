/*
 * Answers a player's requests about voice: where the server is, and what he needs to log in or to
 * join his guild's channel. OnVoice starts the voice server on demand and lets ConfigFor or
 * TokenFor build the answer, which carries the id of the request. Names are derived from ids, so
 * TokenFor can build the expected address itself and compare the client's with it. VoiceRooms::Bar
 * goes the other way: it ends a player's pass at once and moves him out after a delay.
 */
#include "Base/DateTime.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "Server/Chat/Chat.h"
#include "Server/Guild/Guilds.h"
#include "Server/Social/People.h"
#include "Server/Voice/VoiceServer.h"

// Members of a guild get the way to its voice channel, unless they are muted.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace VoiceMessages;
using Zelk::Base::Format;

namespace {

constexpr const char *Domain = "zelk.local", *Issuer = "zelk";
constexpr uint32_t TokenSeconds = 600;

std::string UserName(uint32_t gid) { return Format("vu_{0}", gid); }
std::string ChannelName(const Guild& guild) { return Format("vg_{0}", guild.Info.CorpsId); }
std::string Uri(const std::string& name) { return Format("voice:{0}@{1}", name, Domain); }

int64_t MutedUntil(Player& player)    // Unix seconds; 0: not muted
{
    // The game's clock counts milliseconds. With 2500 left this adds 2500 / 1000 + 1 = 3 seconds;
    // the extra one keeps the time told from falling before the real end.
    const int64_t left = Chat::MutedUntil(player) - player.World.Now;
    return left > 0 ? Zelk::Base::DateTime::UtcNow().UnixSeconds() + left / 1000 + 1 : 0;
}

SPackMessage ConfigFor(Player& player, uint16_t id, const VoiceServer& voice)
{
    const std::string user = UserName(player.Who.GlobalId);
    VoiceConfigInfo config{voice.Address(), Domain, Issuer, user, Uri(user), TokenSeconds, {}, MutedUntil(player)};
    // Without a guild the channel keeps its empty default, and the player still gets the rest.
    if (const Guild* const guild = Guilds::Of(player))
        config.GuildChannel = {.Name = ChannelName(*guild), .Uri = Uri(ChannelName(*guild)), .TargetId = guild->Info.CorpsId};
    return Config(id, config);
}

SPackMessage TokenFor(Player& player, uint16_t id, std::string_view payload, VoiceServer& voice)
{
    const std::string user = UserName(player.Who.GlobalId);
    const std::optional<VoiceTokenRequest> asked = ParseTokenRequest(payload);
    const Guild* const guild = Guilds::Of(player);
    // A player may ask only in his own name, which is built from his id on the server.
    if (!asked || asked->FromUserUri != Uri(user) || (asked->Action != "login" && asked->Action != "join"))
        return TokenError(id, ValidationFailed, "bad request");
    if (const int64_t end = MutedUntil(player))
        return TokenError(id, Muted, {}, end);
    const bool joins = asked->Action == "join";
    // Both actions need a guild, but only a join must name its channel.
    if (!guild || (joins && asked->ChannelUri != Uri(ChannelName(*guild))))
        return TokenError(id, ChannelForbidden);
    // A login gets the password that all players share, a join the player's own token. Admit may
    // wait for the voice server, and throws when no answer comes.
    return Token(id, {joins ? voice.Admit(user, ChannelName(*guild)) : voice.Password,
                      Zelk::Base::DateTime::UtcNow().UnixSeconds() + TokenSeconds, asked->Action, asked->FromUserUri,
                      asked->ChannelUri});
}

void OnVoice(Player& player, const HPackMessage& request)
{
    VoiceServer& voice = VoiceServer::Of(player.World);
    const bool wantsToken = request.Para1 == AskToken;
    const uint16_t id = request.Para2;
    // The refusal has to be of the kind that was asked for, token or config.
    if (!voice.Start())
        return player.Send(wantsToken ? TokenError(id, Unavailable) : ConfigError(id, Unavailable));
    player.Send(wantsToken ? TokenFor(player, id, request.Data, voice) : ConfigFor(player, id, voice));
}

const Area area("Voice", {.Requests = {{VoiceCmd::ZELK_CTOS_VOICE, OnVoice}}});

}

/// His client hears the reason and leaves by itself. The voice server has a line of its own to him, which may be the quicker one: it
/// moves him out later, if he is still there.
void VoiceRooms::Bar(GameWorld& world, uint32_t gid, uint16_t reason)
{
    constexpr float patience = 1;
    if (Player* const player = People::Here(world, gid))
        player->Send(Changed(reason));
    // Not VoiceServer::Of, which would make a server just to bar somebody from it.
    const auto& voice = world.More.Get<std::shared_ptr<VoiceServer>>();
    if (!voice)
        return;
    voice->Expel(UserName(gid));
    // The copied pointer keeps the server alive until then. MoveOut leaves him alone if he has got
    // a new pass meanwhile.
    world.After(patience, [voice, gid] { voice->MoveOut(UserName(gid)); });
}

}
