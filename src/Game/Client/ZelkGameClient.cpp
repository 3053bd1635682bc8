/*
 * Keeps the client's link to the server and drives its frame. Connect() fills the config and
 * starts a new connection; each frame Update() drains what has arrived before it handles taps,
 * walks and talks, so these see the newest state. An event goes through OnNet(): the client
 * changes its own state first, then the subscribers hear of it, and a failure in either is logged
 * and counted. An event may lead to Disconnect(), which the drain notices by comparing _net with
 * the connection it began with.
 */
#include "Game/Client/ZelkGameClient.h"

#include "Base/Clock.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Client/ZelkDeviceInput.h"
#include "Game/Start/ZelkAndroidClientData.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/ZelkDevLog.h"
#include "Net/ZelkLaunchHandoff.h"
#include "Net/ZelkLoginPolicy.h"
#include "Net/ZelkNetClient.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::Game {

using Base::Format;
using Net::NetPhase;
namespace Application = Engine::Application;

namespace {

constexpr size_t MostLogLines = 300;
constexpr int32_t MostEvents = 512;     // in a frame
constexpr int32_t FailuresShown = 3;    // of a kind, before they are only counted
constexpr int BackgroundFrameRate = 30;

using Handled = Engine::Scratch<std::pair<Net::NetEvent, double>>;    // and the milliseconds until it was done with

/// Which kinds have made a long frame.
void MarkCosts(const Handled& handled)
{
    std::map<std::string_view, std::pair<int32_t, double>> costs;    // by kind: how many, and their milliseconds
    double start = 0;
    for (const auto& [event, end] : handled) {
        auto& [count, milliseconds] = costs[event.TypeName()];
        count++;
        // The end counts from the start of the drain, so each event costs the difference to the
        // one before: ends of 2, 5 and 9 ms give 2, 3 and 4.
        milliseconds += end - std::exchange(start, end);
    }
    for (const auto& [kind, cost] : costs)
        if (cost.second >= ZelkLoopTimer::TrifleMs)
            ZelkLoopTimer::Mark(Format("ag {0} x{1}", kind, cost.first), cost.second);
}

/// "ZelkLink.Feed" of "Zelk::Systems::ZelkLink::Feed".
std::string OwnerAndMethod(std::string_view name)
{
    const std::vector<std::string_view> parts = Base::Split(name, ':', true);
    return parts.size() < 2 ? std::string(name) : Format("{0}.{1}", parts[parts.size() - 2], parts.back());
}

}

ZelkGameClient::ZelkGameClient()
    : config(std::make_shared<Net::ZelkNetConfig>()),
      clientRoot(ZelkClientPaths::InstallRoot),
      input(std::make_shared<ZelkDeviceInput>())
{}

ZelkGameClient::~ZelkGameClient() = default;

const Base::Switch legacyNpcs("-zelkNpcAnimLegacy", "monsters and villagers have only their older motions");

void ZelkGameClient::Wake()
{
    // The hooks below may be called when the client is gone, so they test self first.
    const Ref<ZelkGameClient> self = this;
    ZelkNpc::Legacy = legacyNpcs.IsGiven();
    // Any player counts, the own one too, by distance on the ground; a missing avatar counts as
    // far.
    ZelkNpc::EnemyWithin = [self](Point p, float distance) {
        const auto isNear = [&](const Ref<ZelkAvatar>& avatar) { return avatar && (avatar->Pos2() - p).Length() <= distance; };
        return self && (isNear(self->Self) || std::any_of(self->Others.begin(), self->Others.end(), [&](const auto& other) {
                            return isNear(other.second);
                        }));
    };

    ZelkAndroidClientData::MedyaDuraklat = [self] { return self && self->MapEntering(); };

    // Resolved before it is used: the UI gets it here, and Connect() hands it to the config and
    // the texts.
    clientRoot = ZelkClientPaths::Resolve(clientRoot);
    UI::ZelkGameUi::ApplyClientRoot(clientRoot);
    Base::Log::Info("[ZELK] istemci verisi: {0} ({1})", clientRoot, ZelkClientPaths::Source);

    if (!cam)
        cam = Engine::Camera::Main();
    if (camRig) {
        camRig->input = input;
        camRig->groundAt = [self](float x, float z) { return self ? self->HeightAt(x, z) : 0; };
        camRig->mapName = [self] { return self ? self->MapName : ""; };
    }
    // Only fills an empty hook, so one that was set earlier stays.
    if (auto* device = dynamic_cast<ZelkDeviceInput*>(input.get()); device && !device->IsOverUi)
        device->IsOverUi = [self](Point screen) { return self && self->ui && self->ui->IsOverUi(screen); };
    Application::FocusChanged.Subscribe<&ZelkGameClient::OnFocus>(this);
}

void ZelkGameClient::Destroyed()
{
    // Disconnect() tells of the closed phase while a stay is on, so the stay is forgotten first.
    _stay.Forget();
    Disconnect();
}

void ZelkGameClient::Update()
{
    DrainEvents();
    if (camRig && camRig->input != input)
        camRig->input = input;
    // The camera asks nobody during a talk, or once the line is lost: the pointer would stay hidden.
    if (auto* const device = dynamic_cast<ZelkDeviceInput*>(input.get()))
        device->EndDrag();
    if (InTheWorld())
        TakeTap();
    WalkOn();
    FollowPendingTalk();
    ZelkFollow::Tick(*this);
}

void ZelkGameClient::OnFocus(bool gained)
{
    if (Application::IsBatch() || Net::ZelkLoginPolicy::Current() == Net::ZelkLoginGate::Developer)
        return;
    static int frameRate = -1;    // of the window, as it was with the focus
    // A saved value marks the background state: a second loss in a row can't save the lowered
    // settings over the real ones, and a gain without a loss changes nothing.
    if (!gained && !_verticalSync) {
        _verticalSync = Engine::Screen::VerticalSync();
        frameRate = Engine::Screen::TargetFrameRate();
        Engine::Screen::SetVerticalSync(0);
        Engine::Screen::SetTargetFrameRate(BackgroundFrameRate);
    } else if (gained && _verticalSync) {
        Engine::Screen::SetVerticalSync(*_verticalSync);
        Engine::Screen::SetTargetFrameRate(frameRate);
        _verticalSync.reset();
    }
}

// ---- the connection

void ZelkGameClient::Connect()
{
    Disconnect();
    // Disconnect() sets this when there was a connection, so it is cleared only afterwards.
    ClosedByPlayer = false;
    Characters.clear();
    EnteredSlot = -1;

    config->clientRoot = clientRoot;
    ApplyAddress();
    // The config outlives a connection: without a new handoff, the key of an earlier one must not
    // stay in it.
    if (Net::ZelkLaunchHandoff::ApplyTo(*config))
        AddLog(Format("launcher girişi: '{0}' blok {1}", config->user, config->launchBlock));
    else
        config->launchKey.clear();

    ZelkTexts::Init(clientRoot);
    AddLog(Format("metinler: TxtRes {0} kayıt ({1}), NPC adları {2}", ZelkTexts::Count(), ZelkTexts::Source(),
                  ZelkTexts::NpcCount()));

    _net = std::make_shared<Net::ZelkNetClient>(config);
    _net->Start();
    AddLog(Format("bağlanılıyor {0}:{1} ({2})", config->lsHost, config->lsPort, config->user));
}

const Base::Switch serverHost("-zelkHost", "plays on the server of this host", "HOST", Base::Switch::Players);
const Base::Switch serverPort("-zelkPort", "the port of that host's server", "PORT", Base::Switch::Players);

void ZelkGameClient::ApplyAddress() const
{
    // The command line goes before the environment, and a blank host or a port that isn't a
    // positive number leaves the config as it was. With -zelkPort abc the number is missing,
    // becomes 0 and is dropped, without a look at ZELK_PORT.
    const auto given = [](const Base::Switch& argument, const char* variable) {
        const std::string value = argument.Value();
        return value.empty() ? Application::Environment(variable).value_or("") : value;
    };
    if (const std::string host = given(serverHost, "ZELK_HOST"); !Base::IsBlank(host))
        config->lsHost = Base::Trim(host);
    if (const int32_t port = Base::ParseInt(given(serverPort, "ZELK_PORT")).value_or(0); port > 0)
        config->lsPort = port;
}

void ZelkGameClient::Disconnect()
{
    if (!_net)
        return;
    ClosedByPlayer = true;
    // The member is null before Dispose() runs, so whatever is called meanwhile finds no
    // connection to send on.
    std::exchange(_net, nullptr)->Dispose();
    ClearWorld();
    Phase = NetPhase::Closed;
    if (_stay.IsOn())    // no connection is left that would tell
        OnNet(Net::PhaseEvent{.Phase = Phase});
}

// Queue() alone, as the walking code uses it, doesn't raise NetSent; this raises it even when
// there is no connection to take the command.
void ZelkGameClient::SendNet(const NetCommand& command)
{
    Queue(command);
    NetSent.Raise(command);
}

void ZelkGameClient::Queue(const NetCommand& command) const
{
    if (_net)
        _net->Send(command);
}

// ---- its events

/// In the world a flood of them spreads over frames, unless too many wait.
void ZelkGameClient::DrainEvents()
{
    const auto net = _net;    // an event may end the connection
    if (!net)
        return;
    const bool isMeasured = ZelkLoopTimer::Installed;
    // A budget needs the timer, since events are timed only with it.
    const bool hasBudget = isMeasured && DrainBudgetMs > 0 && Phase == NetPhase::InWorld && net->Pending() <= DrainBacklogMax;
    const Base::Clock::Stopwatch watch;
    Handled handled;
    const auto passed = [&] { return handled.empty() ? 0 : handled.back().second; };

    // With a budget of 8 ms and at least 24 events, 10 events that took 9 ms don't end the drain,
    // but the 24th does if others still wait. Without a budget, only a changed connection counts
    // as enough here.
    const auto isEnough = [&] {
        // The rest belongs to a connection that an event has closed or replaced.
        if (_net != net)
            return true;
        if (!hasBudget || int32_t(handled.size()) < DrainMinEvents || passed() < DrainBudgetMs || net->Pending() == 0)
            return false;
        DrainBudgetHits++;
        return true;
    };
    const auto handle = [&](const NetEvent& event) {
        OnNet(event);
        handled.emplace_back(event, isMeasured ? watch.Elapsed() * 1000 : 0);
    };
    net->Drain(std::ref(handle), MostEvents, std::ref(isEnough));
    if (passed() >= ZelkLoopTimer::TrifleMs)
        MarkCosts(handled);
}

void ZelkGameClient::OnNet(const NetEvent& event)
{
    // Caught here so that a failure in the client's own part doesn't keep the event from _stay and
    // the subscribers.
    try {
        OnNetCore(event);
    } catch (...) {
        NetHandlerError("OnNet", event, std::current_exception());
    }
    // What _stay makes of the event is told first, so subscribers hear that news before the event
    // that caused it.
    if (const std::optional<NetEvent> news = _stay.Follow(event))
        PassOn(*news);
    PassOn(event);
}

void ZelkGameClient::PassOn(const NetEvent& event)
{
    NetEventSeen.RaiseEach([&](std::string_view subscriber,
                               const std::exception_ptr& error) { NetHandlerError(OwnerAndMethod(subscriber), event, error); },
                           event);
}

void ZelkGameClient::NetHandlerError(const std::string& where, const NetEvent& event, const std::exception_ptr& error)
{
    NetHandlerErrors++;
    // Counted by place and kind of error, not by event. The value before the increment decides: 0
    // to 2 are logged in full, 3 logs once that it goes on, and later ones only raise the counts.
    const int32_t before = _failures[where + "|" + Base::KindOf(error)]++;
    if (before < FailuresShown)
        Base::Log::Error("[ZELK] ağ olayı işlenemedi ({0}, {1}): {2}", where, event.TypeName(), Base::Describe(error));
    else if (before == FailuresShown)
        Base::Log::Error("[ZELK] ağ olayı işlenemedi ({0}): aynı hata sürüyor, bundan sonra yalnız sayılıyor", where);
}

void ZelkGameClient::AddLog(const std::string& text, bool warn)
{
    const std::string line = Format("[{0:HH:mm:ss}] {1}", Base::DateTime::Now(), text);
    Log.push_back(line);
    // One line comes in per call, so dropping one keeps the limit.
    if (Log.size() > MostLogLines)
        Log.pop_front();
    if (warn)
        Base::Log::Warning("[ZELK] {0}", line);
    else if (Net::ZelkDevLog::Verbose())
        Base::Log::Info("[ZELK] {0}", line);
}

}
