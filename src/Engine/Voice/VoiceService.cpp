/*
 * Keeps the game's picture of a voice room, built from the news of a VoiceLine, and turns the
 * game's wishes into frames for it. Signing in, joining and recovering are routines that wait
 * frame by frame until the messages taken in by Pump fulfil a condition, so Pump has to run beside
 * them. It has its own Errands, which lets SignOut stop the others even when called from within
 * Pump. Drop forgets what belongs to one connection, while the channel's name outlives it for
 * Recover to enter again.
 */
#include "Engine/Voice/VoiceService.h"

#include "Engine/Audio/Speakers.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"

namespace Zelk::Engine {

namespace {

// Bounds what a server can make the two maps hold; new entries beyond it are ignored.
constexpr size_t MostKnown = 10'000;    // users, and channels

// Squared below zero, linear above: -50 gives 0, -25 gives 0.25, 0 gives 1, 25 gives 2 and 50
// gives 3. Values outside are clamped.
float GainOf(int32_t volume)    // from silence to three times as loud
{
    const float share = float(std::clamp(volume, -50, 50)) / 50;
    return share < 0 ? (1 + share) * (1 + share) : 1 + 2 * share;
}

}

VoiceService::VoiceService() : AlsoTrusted(Application::Environment("ZELK_VOICE_CA").value_or("")) {}
// The chorus is shared, also with the line's thread, and can outlive the service.
VoiceService::~VoiceService() { Heard->Over = true; }

// ---- signing in

Errand VoiceService::SignIn(std::string server, std::string playerId, Tokens tokens)
{
    // Ends routines of an earlier sign-in before the members they read are replaced.
    SignOut();
    _server = std::move(server);
    _playerId = std::move(playerId);
    _tokens = std::move(tokens);
    // While the speakers are closed the exchange isn't reached, so a later sign-in tries again;
    // once played, the chorus isn't added twice.
    if (Speakers::IsOpen() && !std::exchange(_isPlayed, true))
        Speakers::Play(Heard);
    _pump.StopAll();
    _pump.Start(Pump());
    return _errands.Start(FirstConnect());
}

Routine VoiceService::FirstConnect()
{
    try {
        co_await Connect();
    } catch (...) {
        Drop();
        throw;
    }
    // Set only now, so a line that ends during the first sign-in fails this routine instead of
    // starting Recover.
    _signedIn = true;
}

Routine VoiceService::Connect()
{
    // Asked for on each connection, so recovery signs in with a newly requested token. The old
    // state stays until it has come.
    const Task<std::string> token = _tokens({});
    co_await Settled(token);
    // Also clears _trouble, or the end of the previous line would fail the wait below.
    Drop();
    _line = std::make_unique<VoiceLine>(VoiceLine::Door{_server, _playerId, token->Result(), AlsoTrusted}, Microphones, Heard);
    co_await WaitFor([this] { return _session.has_value(); });
}

void VoiceService::SignOut()
{
    // Stopped first, so that no waiting routine goes on with the state cleared below.
    _errands.StopAll();
    Drop();
    _signedIn = _recovering = false;
    _inputMuted = true;
    _channel.clear();
}

void VoiceService::Drop()
{
    _line.reset();
    _trouble.clear();
    _lacksMicrophone = false;
    _session.reset();
    _channels.clear();
    // Volumes and mutes go with the users, which is why Recover copies them beforehand.
    for (const auto& [session, user] : std::exchange(_users, {}))
        Heard->Forget(session);
}

// The condition may refer to the caller's locals, because the caller stays suspended while it
// awaits this. It is tested before the trouble and the time, so an answer that came in the same
// frame as a failure still counts.
Routine VoiceService::WaitFor(std::function<bool()> condition)
{
    constexpr float seconds = 15;
    for (const double end = Time::Real() + seconds; !condition(); co_await NextFrame()) {
        // Taken out as it is thrown, so the next wait doesn't fail for the same reason.
        if (!_trouble.empty())
            throw Base::IoError(std::exchange(_trouble, {}));
        if (!_line || Time::Real() > end)
            throw Base::TimedOut("the voice server doesn't answer");
    }
}

// ---- the channel

Errand VoiceService::Join(std::string channel)
{
    if (!_signedIn)
        return FailedWith<Done>(Base::InvalidState("nobody is signed in"));
    return _errands.Start(Enter(std::move(channel)));
}

Routine VoiceService::Enter(std::string channel)
{
    const Task<std::string> token = _tokens(channel);
    co_await Settled(token);
    const std::string key = token->Result();
    _trouble.clear();    // what was refused before is over
    // Looked up anew each time, as messages change the map between frames.
    const auto place = [&] { return std::ranges::find(_channels, channel, &decltype(_channels)::value_type::second); };
    co_await WaitFor([&] { return _session && place() != _channels.end(); });    // it may have been made just now
    const uint32_t id = place()->first;
    // The token goes ahead of the move, so the server has it when it judges the move.
    _line->Send(Mumble::AccessToken(key) + Mumble::Move(*_session, id));
    // The server confirms by a UserState; until then _channel keeps its value and the microphone
    // isn't asked for.
    co_await WaitFor([&] { return Own() && Own()->Channel == id; });
    _channel = channel;
    _line->Listen(_microphone);
    ApplyKnobs();
    Changed.Raise();
}

void VoiceService::Leave()
{
    // The name is emptied before the move is sent, so TakeUser won't report the server's answer as
    // a channel lost. A second call does nothing.
    if (std::exchange(_channel, {}).empty())
        return;
    if (_line && _session) {
        _line->Listen(std::nullopt);
        _line->Send(Mumble::Move(*_session, Mumble::RootChannel));
    }
    ApplyKnobs();
    Changed.Raise();
}

// Null until the server has named both the session and its user.
const VoiceService::Participant* VoiceService::Own() const
{
    const auto own = _session ? _users.find(*_session) : _users.end();
    return own == _users.end() ? nullptr : &own->second;
}

std::vector<VoiceService::Participant> VoiceService::Participants() const
{
    std::vector<Participant> there;
    // While recovering nobody is listed, though _channel keeps its name.
    const Participant* const own = _channel.empty() || _recovering ? nullptr : Own();
    for (const auto& [session, user] : _users)
        if (own && user.Channel == own->Channel)
            there.emplace_back(user).IsSelf = &user == own;
    return there;
}

// ---- what the server says

Routine VoiceService::Pump()
{
    for (;; co_await NextFrame())
        while (const std::optional<VoiceLine::News> news = _line ? _line->Take() : std::nullopt)
            Base::Guard::Run("VoiceService", [&] { Take(*news); });
}

void VoiceService::Take(const VoiceLine::News& news)
{
    if (news.What == news.Told)
        return Take(news.Message);
    if (news.What == news.Ended) {
        // An earlier refusal says more than the broken line that follows it, so it is kept.
        if (_trouble.empty())
            _trouble = news.Why;
        if (_signedIn && !_recovering)
            _errands.Start(Recover());
    } else if (news.What == news.LostMicrophone || news.What == news.FoundMicrophone) {
        _lacksMicrophone = news.What == news.LostMicrophone;
        Changed.Raise();
    } else if (const auto user = _users.find(*news.Message.Session); user != _users.end()) {
        user->second.Speaking = news.What == news.BeganToSpeak;
        Changed.Raise();
    }
}

// Fields are optional, and a message without those it needs is passed over.
void VoiceService::Take(const Mumble::Message& message)
{
    using enum Mumble::Type;
    if (message.Type == Reject || message.Type == PermissionDenied)
        _trouble = message.Type == Reject ? "the voice server refuses the sign-in" : "the voice server refuses the channel";
    else if (message.Type == ServerSync)
        _session = message.Session;
    else if (message.Type == ChannelState && message.Channel && message.Name && _channels.size() < MostKnown)
        _channels[*message.Channel] = *message.Name;
    else if (message.Type == ChannelRemove && message.Channel)
        _channels.erase(*message.Channel);
    else if ((message.Type == UserState || message.Type == UserRemove) && message.Session)
        TakeUser(message);
}

void VoiceService::TakeUser(const Mumble::Message& message)
{
    const uint32_t session = *message.Session;
    const bool isOwn = session == _session;
    if (message.Type == Mumble::Type::UserRemove) {
        if (isOwn) {
            // SignOut has emptied the maps and stopped the routines, so nothing more is done here
            // but to tell the game.
            SignOut();
            return SignedOut.Raise();
        }
        _users.erase(session);
        Heard->Forget(session);
    } else if (_users.contains(session) || _users.size() < MostKnown) {
        Participant& user = _users[session];
        // An update may carry only some fields; absent ones keep their value.
        user.PlayerId = message.Name.value_or(user.PlayerId);
        const uint32_t before = std::exchange(user.Channel, message.Channel.value_or(user.Channel));
        if (isOwn && user.Channel != before && !_channel.empty() && !_recovering) {
            // Copied because Leave empties _channel, and the event needs the name.
            const std::string left = _channel;
            Leave();
            ChannelLeft.Raise(left);
        }
    }
    Changed.Raise();
}

Routine VoiceService::Recover()
{
    constexpr double pause = 2;    // seconds
    _recovering = true;
    Recovering.Raise();
    // Copied before Connect drops the users. Settings are put back by PlayerId, as the sessions
    // may be new.
    const std::map<uint32_t, Participant> before = _users;
    // The time is checked only before an attempt, so one begun just before the end may still
    // succeed after it. A failed one continues here and pauses first.
    for (const double end = Time::Real() + RecoverSeconds; Time::Real() < end; co_await RealSeconds(pause)) {
        try {
            co_await Connect();
            if (!_channel.empty())
                co_await Enter(_channel);
        } catch (const std::exception&) {
            continue;
        }
        _recovering = false;
        for (const auto& [session, user] : before) {
            SetVolume(user.PlayerId, user.Volume);
            SetMuted(user.PlayerId, user.Muted);
        }
        Recovered.Raise();
        co_return;
    }
    Drop();
    _signedIn = _recovering = false;
    _channel.clear();
    FailedToRecover.Raise();
}

// ---- the knobs

void VoiceService::ApplyKnobs()
{
    // Outside a channel both directions are shut whatever the knobs say; their values are kept,
    // and Enter applies them.
    Heard->Gain = _outputMuted || _channel.empty() ? 0 : GainOf(_outputVolume);
    if (_line)
        _line->SetInput(!_inputMuted && !_channel.empty(), GainOf(_inputVolume));
}

void VoiceService::SetInputMuted(bool muted) { _inputMuted = muted, ApplyKnobs(); }
void VoiceService::SetOutputMuted(bool muted) { _outputMuted = muted, ApplyKnobs(); }
void VoiceService::SetInputVolume(int32_t volume) { _inputVolume = volume, ApplyKnobs(); }
void VoiceService::SetOutputVolume(int32_t volume) { _outputVolume = volume, ApplyKnobs(); }

void VoiceService::ApplyGain(uint32_t session, const Participant& user) const
{
    // Muting leaves Volume alone, so unmuting returns to it.
    Heard->SetGain(session, user.Muted ? 0 : GainOf(user.Volume));
}

void VoiceService::SetVolume(std::string_view playerId, int32_t volume)
{
    // One player may have several sessions, and each is set.
    for (auto& [session, user] : _users)
        if (user.PlayerId == playerId && std::exchange(user.Volume, volume) != volume)
            ApplyGain(session, user);
}

void VoiceService::SetMuted(std::string_view playerId, bool muted)
{
    for (auto& [session, user] : _users)
        if (user.PlayerId == playerId && std::exchange(user.Muted, muted) != muted)
            ApplyGain(session, user);
}

void VoiceService::ChooseMicrophone(std::string name)
{
    // Outside a channel the name is only remembered, and Enter opens it.
    if (std::exchange(_microphone, name) != name && _line && !_channel.empty())
        _line->Listen(_microphone);
}

}
