/*
 * Matches voice requests to the game server's answers. Ask gives each request an id, keeps its
 * reader in _pending and sends it; OnEvent, the timer in GiveUp or FailAll later hands that reader
 * a reply or none, and the reader finishes the task. An answer that voice is unavailable, or none
 * to a configuration request, sets _unavailable, which turns Supported() off until the world is
 * entered again or the server reports a change.
 */
#include "Features/Voice/ZelkVoiceGameSource.h"

#include "Game/Modules/ZelkServerClock.h"
#include "Protocol/Game/Social/VoiceMessages.h"

namespace Zelk::Voice {

using namespace Protocol::Game;
using namespace VoiceCmd;
using Base::Format;

ZelkVoiceGameSource::ZelkVoiceGameSource(Systems::ZelkLink& link) : _link(&link)
{
    // This subscription must stay the first one: Link() looks at it to learn whether the link
    // still exists.
    _subscriptions.push_back(link.Event.Subscribe([this](const Net::NetEvent& event) { OnEvent(event); }));
    _subscriptions.push_back(link.EnteredWorld.Subscribe([this] { _unavailable = false; }));
    // No answer is awaited once the world is left, so the waiting tasks end now and not after
    // AnswerSeconds.
    _subscriptions.push_back(link.LeftWorld.Subscribe([this] { FailAll(); }));
}

Systems::ZelkLink* ZelkVoiceGameSource::Link() const
{
    return _subscriptions.empty() || _subscriptions[0].Over() ? nullptr : _link;
}

void ZelkVoiceGameSource::Detach()
{
    _subscriptions.clear();
    FailAll();
}

template <typename T>
Task<T> ZelkVoiceGameSource::Ask(uint16_t operation, std::string payload, std::string note,
                                 T (ZelkVoiceGameSource::*read)(const Reply&))
{
    const auto task = std::make_shared<Engine::Operation<T>>();
    const auto take = [this, task, read](const Reply& reply) {
        try {
            // What the reader throws becomes the task's failure, so a refusal reaches the one who
            // awaits the task and not the code that delivers events.
            task->Finish((this->*read)(reply));
        } catch (const std::exception&) {
            task->Fail(std::current_exception());
        }
    };
    if (!Link() || !Systems::InGame(*Link())) {
        // Without a link or a world nothing is sent, and the reader gets an empty reply at once: a
        // configuration comes back as none, a token fails with "voice_unavailable".
        take(std::nullopt);
        return task;
    }
    // Ids run from 1 to 65535 and then start at 1 again: 65535 % 65535 + 1 is 1. Zero is never
    // given out.
    _lastId = uint16_t(_lastId % UINT16_MAX + 1);
    // The reader is stored before the request goes out, so an answer finds it however soon it
    // comes.
    _pending[_lastId] = take;
    _timers.Start(GiveUp(_lastId, note));
    Link()->Raw(ZELK_CTOS_VOICE, operation, _lastId, 0, std::move(payload), std::move(note));
    return task;
}

Engine::Routine ZelkVoiceGameSource::GiveUp(uint16_t id, std::string note)
{
    co_await Engine::RealSeconds(AnswerSeconds);
    // An answered request is no longer in _pending, so its timer writes no note and Complete below
    // does nothing.
    if (_pending.contains(id) && Link())
        Link()->Note(Format("ses: {0} cevapsız ({1:0} sn) → ses kapalı sayıldı", note, AnswerSeconds));
    Complete(id, std::nullopt);
}

void ZelkVoiceGameSource::Complete(uint16_t id, const Reply& reply)
{
    // The entry is taken out before its reader runs. A second answer finds nothing, and code woken
    // by the reader may ask again without disturbing the map.
    if (const auto waiting = _pending.extract(id))
        waiting.mapped()(reply);
}

void ZelkVoiceGameSource::FailAll()
{
    // The map is emptied first and the loop runs over the old content, since a woken task may call
    // Ask and add to _pending.
    for (const auto& [id, take] : std::exchange(_pending, {}))
        take(std::nullopt);
}

void ZelkVoiceGameSource::OnEvent(const Net::NetEvent& event)
{
    const auto* const raw = event.As<Net::RawGameEvent>();
    if (!raw)
        return;
    const SPackMessage& m = raw->Msg;
    if (m.Cmd == ZELK_STOC_VOICE_CONFIG || m.Cmd == ZELK_STOC_VOICE_TOKEN) {
        // Para2 carries back the id of the request, Para1 the result that the readers look at.
        Complete(m.Para2, m);
        _link->Note(Format("ses: {0} sonuç {1} (istek {2})", m.Cmd, m.Para1, m.Para2));
    } else if (m.Cmd == ZELK_STOC_VOICE_CHANGED) {
        _link->Note(Format("ses: 14902 neden {0}", m.Para1));
        // Cleared before the event, so that a listener who checks Supported() is not held back by
        // the old answer.
        _unavailable = false;
        Changed.RaiseGuarded("ZelkVoiceGameSource", m.Para1);
    }
}

ConfigTask ZelkVoiceGameSource::GetConfigAsync(uint32_t)
{
    return Ask(VoiceMessages::AskConfig, {}, "ses yapılandırması", &ZelkVoiceGameSource::ReadConfig);
}

std::optional<ZelkVoiceConfig> ZelkVoiceGameSource::ReadConfig(const Reply& reply)
{
    if (!reply || reply->Para1 == VoiceMessages::Unavailable) {
        // Voice being off is no error: the caller gets no configuration, whereas the other results
        // throw.
        _unavailable = true;
        return std::nullopt;
    }
    if (reply->Para1 != VoiceMessages::Success)
        throw ZelkVoiceRefusedException(ZelkVoicePolicy::CodeOf(reply->Para1));
    const std::optional<VoiceConfigInfo> told = VoiceMessages::ParseConfig(*reply);
    if (!told)
        throw ZelkVoiceRefusedException("validation_failed");
    if (!told->GuildChannel || told->GuildChannel->Kind != VoiceChannelInfo::OfGuild)
        throw ZelkVoiceRefusedException("voice_not_in_guild");
    // Without SelfInit the role id is 0. No user name parses to that id, so the configuration
    // comes out unusable.
    return ZelkVoiceConfig::FromServer(*told, _link->SelfInit ? _link->SelfInit->IdCard : 0);
}

Task<std::string> ZelkVoiceGameSource::GetTokenAsync(const ZelkVoiceTokenRequest& request)
{
    if (request.Action != request.Login && request.Action != request.Join)
        return Engine::FailedWith<std::string>(ZelkVoiceRefusedException("validation_failed"));
    std::string payload =
        VoiceMessages::TokenRequestPayload({request.Action, request.ChannelUri, request.FromUserUri, request.Issuer});
    return Ask(VoiceMessages::AskToken, std::move(payload), "ses belirteci " + request.Action, &ZelkVoiceGameSource::ReadToken);
}

std::string ZelkVoiceGameSource::ReadToken(const Reply& reply)
{
    if (!reply)
        throw ZelkVoiceRefusedException("voice_unavailable");
    // A token reply can only set the flag. A success doesn't clear it.
    _unavailable = _unavailable || reply->Para1 == VoiceMessages::Unavailable;
    if (reply->Para1 != VoiceMessages::Success) {
        // The end of a mute is read only when at least eight bytes are there. An end of zero or
        // below counts as not told.
        const bool tellsEnd = reply->Para1 == VoiceMessages::Muted && reply->Data.size() >= sizeof(int64_t);
        const int64_t end = tellsEnd ? int64_t(ArchiveReader(reply->Data).U64()) : 0;
        throw ZelkVoiceRefusedException(ZelkVoicePolicy::CodeOf(reply->Para1),
                                        end > 0 ? std::optional(Zelk::Game::ZelkServerClock::FromUnix(end)) : std::nullopt);
    }
    const std::optional<VoiceTokenInfo> told = VoiceMessages::ParseToken(*reply);
    if (!told || told->Token.empty())
        throw ZelkVoiceRefusedException("validation_failed");
    return told->Token;
}

}
