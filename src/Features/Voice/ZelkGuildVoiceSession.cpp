/*
 * Brings the voice service in line with a wish: the guild, WantRoom and the answers of the server.
 * Public calls and backend events only change that wish or the known state and then call
 * Reconcile, which runs passes one after another. A pass fetches the configuration, signs in, and
 * leaves or joins channels; if the room is not wanted, it leaves everything and logs out. Since
 * state can change during each wait, the passes check it again afterwards and ask for another pass
 * when it has. Refusals and failures end in a notice key and usually in a dropped wish.
 */
#include "Features/Voice/ZelkGuildVoiceSession.h"

#include "Base/LocalTime.h"
#include "Base/Log.h"
#include "Base/Text.h"

#include <cmath>

namespace Zelk::Voice {

using Engine::Routine;
using Engine::Settled;
using enum VoiceStatus;
namespace Log = Base::Log;
namespace Plan = ZelkGuildVoicePlan;

namespace {

constexpr const char* NotEnabled = "W5.VOICE.NOT_ENABLED";
constexpr const char* NotInGuild = "W5.VOICE.N_NOT_IN_GUILD";
constexpr const char *LeftGuild = "W5.VOICE.N_LEFT_GUILD", *Removed = "W5.VOICE.N_REMOVED";
constexpr const char* MutedByServer = "W5.VOICE.N_MUTED";
constexpr const char* MutedUntil = "W5.VOICE.N_MUTED_UNTIL";
constexpr const char* ConnectFailed = "W5.VOICE.N_CONNECT_FAILED";

template <typename Kind>
std::optional<Kind> FindIn(std::exception_ptr error)    // or in its causes
{
    // Rethrowing is the way to learn the type behind an exception_ptr. A cause of another kind is
    // swallowed and the loop goes one level deeper; a null pointer gives nullopt, so callers may
    // ask before they look at Ok().
    for (; error; error = Base::InnerOf(error))
        try {
            std::rethrow_exception(error);
        } catch (const Kind& found) {
            return found;
        } catch (...) {}
    return std::nullopt;
}

std::optional<ZelkVoiceRefusedException> RefusalIn(const std::exception_ptr& error)
{
    return FindIn<ZelkVoiceRefusedException>(error);
}

const char* NoticeOf(VoiceRefusal refusal)
{
    switch (refusal) {
    case VoiceRefusal::Muted: return MutedByServer;
    case VoiceRefusal::Forbidden: return "W5.VOICE.N_FORBIDDEN";
    case VoiceRefusal::RateLimited: return "W5.VOICE.N_RATE";
    case VoiceRefusal::Banned: return "W5.VOICE.N_BANNED";
    case VoiceRefusal::NotInGuild: return NotInGuild;
    default: return ConnectFailed;
    }
}

std::string LocalTime(Base::DateTime utc) { return Base::Format("{0:dd.MM HH:mm}", Base::ToLocal(utc)); }

bool MayHoldSecrets(const std::string& message)
{
    // Lowering the text first lets the lower-case signs match any ASCII spelling, such as "HTTP".
    // One hit is enough for Describe to drop the message and keep the error's kind.
    const std::string lower = Base::ToLowerAscii(message);
    return std::ranges::any_of(std::initializer_list<const char*>{"http", "sip:", "mumble.", "@", "e30."},
                               [&](const char* sign) { return Base::Contains(lower, sign); });
}

}

// Without a source function, Current is asked anew at each use, so a source installed later is
// picked up without rebuilding the session.
ZelkGuildVoiceSession::ZelkGuildVoiceSession(std::shared_ptr<IZelkVoiceBackend> backend, SourceFunction source,
                                             std::shared_ptr<ZelkVoiceSettings> settings)
    : Backend(std::move(backend)),
      Settings(settings ? std::move(settings) : ZelkVoiceSettings::Shared()),
      _source(source ? std::move(source) : &ZelkVoiceTokenSource::Current)
{
    if (!Backend)
        throw Base::ArgumentNull("backend");
    const auto on = [this](Base::Event<>& event, auto handle) {    // each ends in telling the panel
        _subscriptions.push_back(event.Subscribe([this, handle] {
            handle();
            Raise();
        }));
    };
    on(Backend->Changed, [this] { ApplyMembers(); });
    _subscriptions.push_back(Backend->ChannelLeft.Subscribe([this](const std::string& channel) { OnChannelLeft(channel); }));
    on(Backend->ConnectionLost, [this] { Advance(VoiceTrigger::ConnectionLost); });
    // Once returns early while Reconnecting if the room is wanted, so the pass skipped then is
    // made up for here.
    on(Backend->ConnectionRecovered, [this] {
        Advance(VoiceTrigger::ConnectionRecovered);
        Reconcile();
    });
    on(Backend->ConnectionFailed, [this] {
        Advance(VoiceTrigger::ConnectionFailed);
        ForgetChannels();
        Notice("W5.VOICE.N_DISCONNECTED");
    });
    on(Backend->LoggedOut, [this] {
        ForgetChannels();
        // Other states stay: Failed and Unavailable must outlive a logout, and during Connecting
        // the running pass decides.
        if (Status == Ready || Status == Reconnecting)
            Status = Off;
    });
    on(Settings->Changed, [this] {
        if (Backend->LoggedIn())
            ApplyDevices();
        _transmit.reset();
    });
}

void ZelkGuildVoiceSession::Dispose()
{
    // Reconcile starts nothing more and Pump ends after its current pass; a pass that is waiting
    // is not cancelled.
    _stopped = true;
    _subscriptions.clear();
}

bool ZelkGuildVoiceSession::Supported() const
{
    const IZelkVoiceBackend::Source source = _source();
    return source && source->Supported();
}

std::optional<std::string> ZelkGuildVoiceSession::Room() const { return Plan::ChannelFor(Config(), InGuild, GuildId); }

bool ZelkGuildVoiceSession::InRoom() const
{
    return _config && InGuild && _config->GuildId == GuildId
           && _joined.contains(_config->ChannelName);    // only a usable one is held
}

void ZelkGuildVoiceSession::Notice(std::string key, std::string arg)
{
    NoticeKey = std::move(key);
    NoticeArg = std::move(arg);
}

// ---- what changes the wish

void ZelkGuildVoiceSession::SetGuild(bool inGuild, uint32_t guildId, std::shared_ptr<const Roster> roster)
{
    if (roster)
        _roster = std::move(roster);
    const uint32_t before = std::exchange(GuildId, inGuild ? guildId : NoGuild);
    InGuild = GuildId != NoGuild;
    const Plan::GuildChange change = Plan::OnGuild(before, GuildId);
    // Callers may repeat the same guild every frame; without a change only the roster is taken
    // over.
    if (change == Plan::GuildChange::None)
        return;
    if (change != Plan::GuildChange::Joined) {
        if (!IsIdle())
            Notice(change == Plan::GuildChange::Left ? LeftGuild : "W5.VOICE.N_MOVED_GUILD");
        // What was learned for the old guild no longer holds. The wish goes too, so a move from
        // one guild to another doesn't enter the new room until the player asks.
        _config.reset();
        WantRoom = false;
        _refused.clear();
        if (Status == Failed)
            Status = Off;
    }
    Raise();
    Reconcile();
}

void ZelkGuildVoiceSession::OfferAgain()
{
    if (Status != Unavailable)
        return;
    Status = Off;
    Notice({});
    Raise();
}

void ZelkGuildVoiceSession::ServerChanged(int32_t reason)
{
    _config.reset();
    // Comes before the notice below, because OfferAgain clears the notice when it leaves
    // Unavailable.
    OfferAgain();
    if ((reason == ServerMuted || reason == ServerLeftGuild) && (WantRoom || !_joined.empty())) {
        WantRoom = false;
        Notice(reason == ServerMuted ? MutedByServer : LeftGuild);
    }
    Raise();
    Reconcile();
}

void ZelkGuildVoiceSession::RequestJoin()
{
    if (!InGuild) {
        Notice(NotInGuild);
        return Raise();
    }
    if (!Supported()) {
        Status = Unavailable;
        Notice(NotEnabled);
        return Raise();
    }
    // Once does nothing in these two states while the room is wanted, so a new request has to
    // reset them first.
    if (Status == Unavailable || Status == Failed)
        Status = Off;
    WantRoom = true;
    // An explicit request tries again even a channel whose refusal was kept, and with a freshly
    // fetched configuration.
    _refused.clear();
    _config.reset();
    Notice({});
    Raise();
    Reconcile();
}

void ZelkGuildVoiceSession::RequestLeave()
{
    WantRoom = false;
    Notice({});
    Raise();
    Reconcile();
}

void ZelkGuildVoiceSession::OnChannelLeft(const std::string& channel)
{
    _joined.erase(channel);
    // The exchange is true only if the room was still wanted, so an exit after RequestLeave brings
    // no "removed" notice. Dropping the wish also keeps the next pass from going straight back in.
    if (channel == Room() && std::exchange(WantRoom, false)) {
        Notice(Removed);
        Reconcile();
    }
    Raise();
}

Routine ZelkGuildVoiceSession::Stop()
{
    WantRoom = false;
    _refused.clear();
    _config.reset();
    Notice({});
    co_await LeaveAll();
    // LeaveAll advances only from Connecting, Ready and Reconnecting; this ends in Off from Failed
    // or Unavailable as well.
    Status = Off;
    Raise();
}

// ---- the passes

Errand ZelkGuildVoiceSession::Reconcile()
{
    if (_stopped)
        return Pending;
    // A running pump sees the flag after its current pass and makes another, so passes never
    // overlap. Three calls during one wait still cost a single extra pass.
    _again = true;
    if (!_pumping)
        Pending = _errands.Start(Pump());
    return Pending;
}

Routine ZelkGuildVoiceSession::Pump()
{
    _pumping = true;
    try {
        while (!_stopped && std::exchange(_again, false))
            co_await Once();
    } catch (const std::exception&) {
        Log::Warning("[W5-SES] uzlaştırma hatası: {0}", Describe(std::current_exception()));
    }
    // Reached after a caught exception too; if it stayed true, Reconcile would never start a pump
    // again.
    _pumping = false;
    Raise();
}

Routine ZelkGuildVoiceSession::Once()
{
    // GoOff drops the wish, so the next check leads to LeaveAll.
    if (WantRoom && InGuild && !Supported())
        GoOff();
    if (!Plan::NeedsLogin(WantRoom, InGuild))
        co_return co_await LeaveAll();
    // Stands after the leave branch on purpose: leaving must work in these states, only joining
    // waits.
    if (Status == Unavailable || Status == Reconnecting || Status == Failed)
        co_return;

    // How FetchConfig and SignIn report back: true means this pass must not go on.
    _passEnds = false;
    // A configuration for guild 7 is of no use once GuildId is 9, so it is fetched again.
    if (!_config || _config->GuildId != GuildId)
        co_await FetchConfig(_source());
    if (_passEnds) {
        if (!WantRoom)    // refused while in the room: its panel no longer offers to leave it
            co_await LeaveAll();
        co_return;
    }
    if (_config->MutedUntil && *_config->MutedUntil > Now()) {
        Notice(MutedUntil, LocalTime(*_config->MutedUntil));
        WantRoom = false;
        co_return co_await LeaveAll();
    }

    if (!Backend->LoggedIn())
        co_await SignIn(_source());
    else if (Status == Off || Status == Connecting)
        Status = Ready;
    if (_passEnds || !_config)    // who has dropped the configuration meanwhile has asked for another pass
        co_return;

    const Plan::Steps steps =
        Plan::Diff(Plan::Desired(Status, WantRoom, _config->ChannelName, _refused), _joined, _config->ChannelPrefix);
    // Leaving comes first, so the old channel is given up before the new one is entered.
    for (const std::string& channel : steps.Leave)
        co_await Leave(channel);
    for (const std::string& channel : steps.Join)
        co_await Join(channel);
}

/// The guild or the wish has changed under a pass that waited: the next one begins anew.
bool ZelkGuildVoiceSession::HasChangedSince(uint32_t guild)
{
    const bool hasChanged = !InGuild || GuildId != guild || !WantRoom;
    // Uses |= so that a pass requested by someone else during the wait isn't cancelled.
    _again |= hasChanged;
    return hasChanged;
}

Routine ZelkGuildVoiceSession::FetchConfig(IZelkVoiceBackend::Source source)
{
    const uint32_t guild = GuildId;
    const ConfigTask asked = source->GetConfigAsync(guild);
    co_await Settled(asked);
    // Assumes the end, so every early return below stops the pass; only a usable configuration
    // reaches the last line, which clears it.
    _passEnds = true;
    if (const auto refusal = RefusalIn(asked->Error()))
        co_return Refused(*refusal);
    if (!asked->Ok())
        co_return Fail(ConnectFailed, asked->Error());
    if (HasChangedSince(guild))
        co_return;
    _config = asked->Result();
    // Room() tests the new answer against the current guild; one that is unusable or for another
    // guild is dropped at once, since InRoom relies on a held one being usable.
    if (!Room()) {
        _config.reset();
        co_return GoOff();
    }
    _passEnds = false;
}

Routine ZelkGuildVoiceSession::SignIn(IZelkVoiceBackend::Source source)
{
    const uint32_t guild = GuildId;
    // A copy, because _config may be reset while the login is waiting.
    const ZelkVoiceConfig config = *_config;
    Advance(VoiceTrigger::Start);
    Raise();
    const Errand login = Backend->LoginAsync(config, source, guild);
    co_await Settled(login);
    _passEnds = true;
    if (const auto refusal = RefusalIn(login->Error()))
        co_return Refused(*refusal);
    if (FindIn<ZelkVoiceRestartException>(login->Error()))
        co_return Fail("W5.VOICE.N_RESTART");
    if (!login->Ok())
        co_return Fail(ConnectFailed, login->Error());
    if (HasChangedSince(guild))
        co_return;
    Advance(VoiceTrigger::LoggedIn);
    ApplyDevices();

    const Task<bool> allowed = Backend->EnsureMicrophoneAsync();
    co_await Settled(allowed);
    // A denied microphone doesn't end the pass: the player can still listen, and Join shows the
    // notice.
    _micDenied = !allowed->Ok() || !allowed->Result();
    if (!allowed->Ok())
        Log::Warning("[W5-SES] mikrofon izni: {0}", Base::KindOf(allowed->Error()));
    // Asking for the microphone was another wait, so guild and wish are checked once more.
    _passEnds = HasChangedSince(guild);
}

Routine ZelkGuildVoiceSession::Join(std::string channel)
{
    const Errand join = Backend->JoinAsync(channel);
    co_await Settled(join);
    if (!join->Ok()) {
        if (const auto refusal = RefusalIn(join->Error()))
            Refused(*refusal, channel);
        else
            Notice(ConnectFailed);
        // Without this the next pass would try the same join again. LeaveAll then also logs out.
        WantRoom = false;
        Log::Warning("[W5-SES] odaya girilemedi: {0}", Describe(join->Error()));
        co_return co_await LeaveAll();
    }
    _joined.insert(channel);
    // Forgetting the sent state makes the next Tick set the input mute for this room, and an empty
    // _applied makes ApplyMembers set up everyone present.
    _transmit.reset();
    _micMissing = false;    // the notice of an earlier stay is gone
    _applied.clear();
    ApplyMembers();
    _micDenied |= Backend->InputDevices().empty();
    if (_micDenied)
        Notice(NoMicrophone);
    else if (NoticeKey == ConnectFailed)
        Notice({});
}

Routine ZelkGuildVoiceSession::Leave(std::string channel)
{
    const Errand leave = Backend->LeaveAsync(channel);
    co_await Settled(leave);
    if (!leave->Ok())
        Log::Warning("[W5-SES] odadan çıkılamadı: {0}", Describe(leave->Error()));
    // Erased even if leaving failed, so the session no longer counts itself in that channel.
    _joined.erase(channel);
}

Routine ZelkGuildVoiceSession::LeaveAll()
{
    // Walks a copy, because Leave and the ChannelLeft event erase from _joined meanwhile, which
    // would invalidate the iterator.
    for (const Plan::Channels joined = _joined; const std::string& channel : joined)
        co_await Leave(channel);
    if (Backend->LoggedIn()) {
        const Errand logout = Backend->LogoutAsync();
        co_await Settled(logout);
        if (!logout->Ok())
            Log::Warning("[W5-SES] çıkış: {0}", Describe(logout->Error()));
    }
    ForgetChannels();
    if (Status == Connecting || Status == Ready || Status == Reconnecting)
        Advance(VoiceTrigger::Stop);
}

void ZelkGuildVoiceSession::ForgetChannels()
{
    _joined.clear();
    _applied.clear();
    _transmit.reset();
}

// ---- what goes wrong

void ZelkGuildVoiceSession::GoOff()
{
    WantRoom = false;
    Status = Unavailable;
    Notice(NotEnabled);
}

void ZelkGuildVoiceSession::Fail(const char* key, const std::exception_ptr& error)
{
    // Unlike Refused, this keeps WantRoom; the Failed status is what holds further passes back
    // until something such as RequestJoin resets it.
    Notice(key);
    Status = Failed;
    if (error)
        Log::Warning("[W5-SES] {0}", Describe(error));
}

void ZelkGuildVoiceSession::Refused(const ZelkVoiceRefusedException& refusal, const std::string& channel)
{
    const VoiceRefusal kind = refusal.Refusal();
    if (kind == VoiceRefusal::Unavailable)
        return GoOff();
    if (kind == VoiceRefusal::Muted && refusal.Until)
        Notice(MutedUntil, LocalTime(*refusal.Until));
    else
        Notice(NoticeOf(kind));
    // Kept refusals are left out by Desired until RequestJoin, Stop or the loss of the guild
    // clears them.
    if (!channel.empty() && ZelkVoicePolicy::IsSticky(kind))
        _refused.insert(channel);
    WantRoom = false;
    if (Status == Connecting)
        Advance(VoiceTrigger::Failed);
    if (kind != VoiceRefusal::Other && Status == Failed)    // only what nobody can explain is worth another try
        Status = Off;
}

std::string ZelkGuildVoiceSession::Describe(std::exception_ptr error)
{
    constexpr size_t longest = 600, longestMessage = 160;
    // A refusal is told by its code alone, without its message or causes.
    if (const auto refusal = RefusalIn(error))
        return "ret " + refusal->Code;
    std::string text;
    // Goes from the outer error to its causes. The length is checked before each one, so at 590
    // characters one more kind and up to 160 UTF-16 units of message still follow.
    for (; error && text.size() < longest; error = Base::InnerOf(error)) {
        text += (text.empty() ? "" : " ← ") + Base::KindOf(error);
        if (const std::string message = Base::Message(error); !message.empty() && !MayHoldSecrets(message))
            text += ": " + std::string(Base::Utf16Substring(message, 0, longestMessage));
    }
    return text;
}

}
