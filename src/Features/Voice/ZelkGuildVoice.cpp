/*
 * Keeps one component alive across scene loads and feeds the guild voice session from it. Update
 * is the hub: it first makes sure the token source belongs to the current link, then stops the
 * session outside the game, or refreshes roster and blocks, passes on guild and talk key, and
 * finally tells new notices. The session is made lazily, once the player is in a guild or somebody
 * asks for it. The roster map is shared with the session, so filling it here changes what the
 * session sees.
 */
#include "Features/Voice/ZelkGuildVoice.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Features/Running.h"
#include "Features/Social/Stranger.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Voice/ZelkVoiceGameSource.h"
#include "Features/Voice/ZelkVoiceServiceBackend.h"
#include "Features/ZelkSystems.h"
#include "Game/Modules/InGame.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/ZelkKeyControls.h"

namespace Zelk::Voice {

using Systems::ZelkSystems;

namespace {

const Engine::StartHook guildVoiceHook("ZelkGuildVoice", Engine::Wave::AfterFirstScene, &ZelkGuildVoice::Boot);

/// What happens without the player's doing is also told in the chat.
constexpr std::string_view Announced[] = {"W5.VOICE.N_LEFT_GUILD", "W5.VOICE.N_MOVED_GUILD", "W5.VOICE.N_REMOVED",
                                          "W5.VOICE.N_DISCONNECTED"};

}

void ZelkGuildVoice::Boot()
{
    // Boot and Wake both check Instance, so a second node made by other means destroys itself
    // before it subscribes to anything.
    if (Instance)
        return;
    const Engine::Ref<Engine::Node> node = Engine::Node::Create("W5LoncaSesi");
    node->SurviveSceneLoads();
    node->Add<ZelkGuildVoice>();
}

void ZelkGuildVoice::Wake()
{
    if (Instance)
        return MyNode().Destroy();
    Instance = this;
    Engine::Application::Leaving.Subscribe<&ZelkGuildVoice::OnQuit>(this);
}

ZelkGuildVoiceSession& ZelkGuildVoice::Session()
{
    if (!_session)
        _session = std::make_unique<ZelkGuildVoiceSession>(std::make_shared<ZelkVoiceServiceBackend>());
    return *_session;
}

ZelkGuildVoiceSession& ZelkGuildVoice::Use(std::shared_ptr<IZelkVoiceBackend> backend, IZelkVoiceBackend::Source source,
                                           std::shared_ptr<ZelkVoiceSettings> settings)
{
    // The lambda pins the given source, so this session ignores whatever
    // ZelkVoiceTokenSource::Current returns. Empty settings fall back to the shared ones in the
    // session's constructor.
    _session = std::make_unique<ZelkGuildVoiceSession>(std::move(backend), [source] { return source; }, std::move(settings));
    return *_session;
}

bool ZelkGuildVoice::Typing()
{
    return Settings::ZelkKeyBindings::Typing()
           || (ZelkSystems::Instance && UI::ZelkKeyControls::Typing(ZelkSystems::Instance->client));
}

bool ZelkGuildVoice::TalksWith(Engine::Key key)
{
    // Asks for the existing session, since Session() would create a backend just to answer a
    // question about a key.
    const ZelkGuildVoiceSession* const session = Instance ? Instance->ExistingSession() : nullptr;
    return session && session->InRoom() && session->Settings->PushToTalk()
           && Engine::Key(session->Settings->PushToTalkKey()) == key;
}

void ZelkGuildVoice::Update()
{
    InstallSource();
    // With a link but no running game the stay has ended: nothing below may run, or SetGuild and
    // Tick would work on a session that is being stopped. A GuildOverride skips this check.
    if (!GuildOverride && Systems::OwnLink() && !Systems::InGame(*Systems::OwnLink()))
        return StopOnce();
    const Social::ZelkGuild* const guild = GuildOverride ? GuildOverride : Systems::Running<Social::ZelkGuild>();
    const bool isInGuild = guild && guild->InGuild();
    if (!_session && !isInGuild)
        return;
    ZelkGuildVoiceSession& session = Session();
    if (isInGuild)
        RefreshRoster(*guild);
    session.SetGuild(isInGuild, isInGuild ? guild->CorpsId : session.NoGuild, _roster);
    // The key is read only in a room, and Typing is asked only while it is held.
    const bool isHeld = session.InRoom()
                        && (KeyOverride ? KeyOverride() : Engine::Input::KeyHeld(Engine::Key(session.Settings->PushToTalkKey())));
    session.Tick(isHeld, isHeld && Typing());
    Announce();
}

void ZelkGuildVoice::InstallSource()
{
    Systems::ZelkLink* const link = Systems::OwnLink();
    // Runs each frame, so it returns at once while the source already belongs to this link; a new
    // link gets a new source.
    if (!AutoSource || !link || (_gameSource && _gameSource->Link() == link))
        return;
    const IZelkVoiceBackend::Source current = ZelkVoiceTokenSource::Current();
    if (current != _gameSource && !dynamic_cast<ZelkVoiceNoContractSource*>(current.get()))
        return;    // a test's own
    if (_gameSource)
        _gameSource->Detach();
    _gameSource = std::make_shared<ZelkVoiceGameSource>(*link);
    _serverChanges = _gameSource->Changed.Subscribe([this](int32_t reason) {
        if (_session)
            _session->ServerChanged(reason);
    });
    _mapChanges = link->EnteredWorld.Subscribe([this] {
        if (_session)
            _session->OfferAgain();
    });
    ZelkVoiceTokenSource::SetCurrent(_gameSource);
}

void ZelkGuildVoice::StopOnce()
{
    // Called every frame outside the game; a stop still under way is not started a second time.
    if (_session && !_session->IsIdle() && (!_stopping || _stopping->Done()))
        _stopping = _session->StopAsync();
}

void ZelkGuildVoice::RefreshRoster(const Social::ZelkGuild& guild)
{
    constexpr float every = 0.5f;
    if (Engine::Time::Unscaled() < _nextRoster)
        return;
    _nextRoster = Engine::Time::Unscaled() + every;
    // Blocks are gathered before the hash check, because blocking somebody changes neither name
    // nor id and would go unnoticed there.
    std::set<uint32_t> blocked;
    for (const auto& member : guild.Members)
        if (Social::Stranger(guild.Link, member.RoleId).IsBlocked())
            blocked.insert(member.RoleId);
    _session->SetBlocked(std::move(blocked));
    // Folds count, ids and names into one number: a single member with id 5 gives hash(name) ^ (5
    // + 1 * 31). An equal result leaves the map alone.
    size_t hash = guild.Members.size();
    for (const auto& member : guild.Members)
        hash = std::hash<std::string>()(member.Name) ^ (member.RoleId + hash * 31);
    if (std::exchange(_rosterHash, hash) == hash)
        return;
    _roster->clear();
    for (const auto& member : guild.Members)
        if (!member.Name.empty())
            (*_roster)[member.RoleId] = member.Name;
    // The map was changed in place, which SetGuild can't notice, so listeners are told here.
    _session->Raise();
}

void ZelkGuildVoice::Announce()
{
    if (_lastNotice == _session->NoticeKey)
        return;
    // Remembered for unannounced notices too, so the same announced key is told again once another
    // notice, or none, came between.
    _lastNotice = _session->NoticeKey;
    if (std::ranges::count(Announced, _lastNotice))
        UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Chat, "W5-SES", UI::ZelkUiText::T(_lastNotice), _lastNotice);
}

void ZelkGuildVoice::OnQuit()
{
    if (!_session)
        return;
    // The logout is started but not awaited, and comes before Dispose, which ends events and
    // further passes.
    if (_session->Backend->LoggedIn())
        _session->Backend->LogoutAsync();
    _session->Dispose();
}

void ZelkGuildVoice::Destroyed()
{
    _session.reset();
    if (!_gameSource)
        return;
    _gameSource->Detach();
    // Withdraws the source only if it is still the current one; another installed since then
    // stays.
    if (ZelkVoiceTokenSource::Current() == _gameSource)
        ZelkVoiceTokenSource::SetCurrent(nullptr);
}

}
