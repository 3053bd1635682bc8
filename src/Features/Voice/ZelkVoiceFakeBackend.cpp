/*
 * Plays a voice service in memory. Login and Join run as routines that first fetch a token from
 * the source given at login, so a test sees the same token requests and failures a service would
 * cause. The state is _loggedIn and the people in _channels; the calls of the session and those of
 * the test both change it, and events tell listeners afterwards. A login has to come before a
 * join.
 */
#include "Features/Voice/ZelkVoiceFakeBackend.h"

namespace Zelk::Voice {

using Engine::Done;
using Engine::Routine;
using Engine::Succeeded;

Errand ZelkVoiceFakeBackend::LoginAsync(const ZelkVoiceConfig& config, Source tokens, uint32_t guildId)
{
    Calls.push_back("login");
    // An unusable configuration fails before anything is stored, so the state of an earlier login
    // stays as it was.
    if (!config.Usable())
        return Engine::FailedWith<Done>(Base::InvalidState("yapılandırma eksik"));
    _config = config;
    _tokens = std::move(tokens);
    _guild = guildId;
    return _errands.Start(Login());
}

Routine ZelkVoiceFakeBackend::Token(std::string action, std::string channelUri)
{
    // The request is noted before it is sent, so a test finds it even when the source refuses.
    TokenRequests.push_back({.GuildId = _guild,
                             .Action = action,
                             .ChannelUri = channelUri,
                             .FromUserUri = _config.UserUri,
                             .Issuer = _config.Issuer});
    const Task<std::string> token = _tokens->GetTokenAsync(TokenRequests.back());
    // Settled only waits for the end; Result() below throws the source's error, which ends the
    // login or join that needed the token.
    co_await Engine::Settled(token);
    if (token->Result().empty())
        throw Base::InvalidState("boş belirteç");
}

Routine ZelkVoiceFakeBackend::Login()
{
    co_await Token(ZelkVoiceTokenRequest::Login, "");
    _loggedIn = true;
    Logins++;
}

Routine ZelkVoiceFakeBackend::Join(std::string channel)
{
    Calls.push_back("join " + channel);
    if (!_loggedIn)
        throw Base::InvalidState("giriş yok");
    co_await Token(ZelkVoiceTokenRequest::Join, _config.ChannelUri);
    // Assigning starts the list afresh with the player alone, so joining again drops earlier
    // remotes and their volumes. Those in Waiting are then added, before Changed lets anyone look.
    std::vector<ZelkVoiceParticipant>& people =
        _channels[channel] = {{.PlayerId = _config.UserName, .Channel = channel, .IsSelf = true}};
    if (const auto waiting = Waiting.find(channel); waiting != Waiting.end())
        for (const auto& [id, speaking] : waiting->second)
            people.push_back({.PlayerId = id, .Channel = channel, .Speaking = speaking});
    Changed.Raise();
}

Errand ZelkVoiceFakeBackend::LeaveAsync(const std::string& channel)
{
    Calls.push_back("leave " + channel);
    _channels.erase(channel);
    // Leaving on request raises Changed but not ChannelLeft, which is kept for Kick.
    Changed.Raise();
    return Succeeded(Done());
}

void ZelkVoiceFakeBackend::End()
{
    // End raises nothing itself: FailConnection and ServerLogout each raise their own event after
    // it, LogoutAsync none.
    _channels.clear();
    _loggedIn = false;
}

Errand ZelkVoiceFakeBackend::LogoutAsync()
{
    Calls.push_back("logout");
    End();
    return Succeeded(Done());
}

void ZelkVoiceFakeBackend::SetInputMuted(bool muted)
{
    // Only a real change is noted. InputMuted starts as true, so a first SetInputMuted(true)
    // leaves no entry in Calls.
    if (std::exchange(InputMuted, muted) != muted)
        Calls.push_back(muted ? "mic off" : "mic on");
}

Errand ZelkVoiceFakeBackend::SetInputDeviceAsync(const std::string& id)
{
    ActiveInput = id;
    return Succeeded(Done());
}

Errand ZelkVoiceFakeBackend::SetOutputDeviceAsync(const std::string& id)
{
    ActiveOutput = id;
    return Succeeded(Done());
}

std::vector<ZelkVoiceParticipant> ZelkVoiceFakeBackend::Participants(const std::string& channel) const
{
    const auto found = _channels.find(channel);
    return found == _channels.end() ? std::vector<ZelkVoiceParticipant>() : found->second;
}

std::vector<std::string> ZelkVoiceFakeBackend::Joined() const
{
    std::vector<std::string> names;
    for (const auto& [name, people] : _channels)
        names.push_back(name);
    return names;
}

// ---- what the test plays

void ZelkVoiceFakeBackend::AddRemote(const std::string& channel, const std::string& id, bool speaking)
{
    if (!_channels.contains(channel))
        return;
    // Removing the old entry first keeps one entry per id. Someone added twice moves to the end
    // and loses the local volume and mute.
    std::erase_if(_channels[channel], [&](const ZelkVoiceParticipant& each) { return each.PlayerId == id; });
    _channels[channel].push_back({.PlayerId = id, .Channel = channel, .Speaking = speaking});
    Changed.Raise();
}

void ZelkVoiceFakeBackend::RemoveRemote(const std::string& channel, const std::string& id)
{
    if (!_channels.contains(channel))
        return;
    std::erase_if(_channels[channel], [&](const ZelkVoiceParticipant& each) { return each.PlayerId == id; });
    Changed.Raise();
}

void ZelkVoiceFakeBackend::SetSpeaking(const std::string& id, bool speaking)
{
    Set(id, &ZelkVoiceParticipant::Speaking, speaking);
    Changed.Raise();
}

void ZelkVoiceFakeBackend::Kick(std::string channel)
{
    // The channel is gone before the event, so a listener that asks Joined() no longer finds it.
    // The name is taken by value and so outlives the erased entry.
    _channels.erase(channel);
    ChannelLeft.Raise(channel);
}

void ZelkVoiceFakeBackend::FailConnection()
{
    End();
    ConnectionFailed.Raise();
}

void ZelkVoiceFakeBackend::ServerLogout()
{
    End();
    LoggedOut.Raise();
}

}
