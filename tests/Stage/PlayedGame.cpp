/*
 * Runs the client and a server in one process and moves both a frame at a time. The constructor
 * sets folders, arguments and settings before the start hooks and the game scene can read them,
 * then gives the client its port, name and password. Frame advances the clock, lets the server and
 * the guests catch up and runs the client's world; Wait, Until, Settle and Play are built on it.
 * The destructor puts shared settings back, so that another game can follow.
 */
#include "Stage/PlayedGame.h"

#include "App/FastClock.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Program.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Saving.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/World.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkModule.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Start/ZelkFeatures.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Gameplay/ZelkRawPeer.h"
#include "SelfTests/Hands.h"
#include "Server/Core/Area.h"
#include "Server/Core/Company.h"
#include "Server/Core/GameServer.h"
#include "Server/Season/Season.h"
#include "Stage/GameLog.h"
#include "TestData/TheDay.h"
#include "UI/Hud/HudLook.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk;
using Protocol::Game::Profession;
namespace Hands = SelfTests::Hands;

namespace {

constexpr const char* Password = "secret";

// A message that the game doesn't know: once it has come back, so has the answer to all before it.
constexpr uint16_t Echo = 19999;
void OnEcho(Server::Player& player, const Server::HPackMessage&) { player.Send({Echo, 0, 0, 0}); }
const Server::Area echo("Echo", {.Requests = {{Echo, OnEcho}}});

struct Listener : Systems::ZelkModule {
    using ZelkModule::ZelkModule;
    void OnEvent(const Net::NetEvent& e) override { HasHeard |= Is(e, Echo) != nullptr; }
    bool HasHeard = false;
};

/// Hears whether the player is told why what he does comes to nothing.
class Ear {
public:
    Ear() = default;
    Ear(const Ear&) = delete;
    // Reports what no test has taken. Parts declares its Ear after its Log, so the Log still
    // exists here.
    ~Ear()
    {
        for (const std::string& silence : Silences)
            GameLog::Unforeseen("refused, and the player was told nothing: " + silence);
    }

    void Begin()
    {
        _isTold = false;
        _refused.clear();
    }
    // One notice during a gesture excuses all refusals in it; without one they all become
    // silences. What is refused between two gestures is dropped by the next Begin.
    void End()
    {
        if (!_isTold)
            Silences.insert(Silences.end(), _refused.begin(), _refused.end());
        Begin();
    }

    std::vector<std::string> Silences;

private:
    bool _isTold = false;
    std::vector<std::string> _refused;    // by what the hands do now
    // Declared last, so the fields that the handlers write exist before a call can come, and the
    // subscriptions are the first to go.
    const Base::Subscription _posted = UI::ZelkUiNotify::Posted.Subscribe([this](const auto&) { _isTold = true; });
    const Base::Subscription _refusals =
        UI::ZelkNotice::Refused.Subscribe([this](std::string_view source, const Base::Refusal& refusal) {
            _refused.push_back(Base::Format("{0}: {1}", source, refusal.Why()));
        });
};

struct Guest {
    Guest(const std::string& name, const Net::ZelkNetConfig& config) : Peer(name, config) {}

    // Link is made from Peer and Modules from Link, so the three have to stay in this order.
    Game::ZelkRawPeer Peer;
    const std::unique_ptr<Systems::ZelkLink> Link = Systems::ZelkLink::ForPeer(Peer);
    Systems::ZelkSystemSet Modules{*Link};
};

// A neighbour of the program's folder: from /build/tests it is /build/client, or
// /build/english/client when the texts are English.
std::filesystem::path SampleClient()
{
    const bool isEnglish = UI::ZelkUiText::Language() == "en";
    return Engine::Application::ProgramFolder().parent_path() / (isEnglish ? "english/client" : "client");
}

}

// The order of the members is the order of the set-up: the clock is stopped, the day begun, then
// the server made. They go in reverse, guests before their server. The values "before" are read
// here, ahead of the constructor's body that changes them.
struct PlayedGame::Parts {
    PlayOptions Options;
    GameLog Log;
    Ear Ear;
    const Base::Clock::Stopped OnlyFramesPass;
    const bool HasBegunTheDay = (TestData::BeginTheDay(), true);
    Base::Files::TemporaryFolder Home;
    Server::GameServer Server{
        {.ClientRoot = SampleClient(),
         .Log = [](std::string_view line) { Base::Log::Info("[SUNUCU] {0}", line); },
         .Refused = [](std::string_view what) { Base::Log::Error("the server refused: {0}", what); }}};    // fails the test
    std::vector<std::unique_ptr<Guest>> Guests;
    std::vector<std::string> ArgumentsBefore = Engine::Application::Arguments();
    std::optional<std::string> MediaBefore = Base::Program::Environment(UI::ZelkW5Media::FolderVar);
    Engine::Screen::Resolution ScreenBefore = Engine::Screen::Current();
};

PlayedGame::PlayedGame(PlayOptions options) : _parts(new Parts{.Options = std::move(options)})
{
    const PlayOptions& wanted = _parts->Options;
    Engine::World::Reset();
    Engine::Application::SetPersistentFolder(_parts->Home.At());
    const std::filesystem::path settings = _parts->Home.At() / "GameOption.cfg";
    if (!wanted.Settings.empty())
        Base::Files::Write(settings, wanted.Settings);
    // Set even when no file was written, so the game looks in the temporary folder and not
    // elsewhere.
    Settings::ZelkSettings::SetFilePath(settings.string());
    if (wanted.Screen)
        Engine::Screen::PutSize(int(wanted.Screen->X), int(wanted.Screen->Y));
    std::vector<std::string> arguments = wanted.Arguments;
    arguments.insert(arguments.end(), {"-zelkClient", SampleClient().string()});
    arguments.insert(arguments.end(), {"-zelkGrafik", "orta", "-zelkMobilIsit", "0"});    // quick where software draws
    if (wanted.Phone)
        arguments.insert(arguments.end(), {"-zelkMobile", Game::ZelkMobileMode::MulArg, "1.7"});
    Engine::Application::SetArguments(arguments);
    Game::ZelkFeatures::SetKindred(Engine::Application::HasArgument("-zelkKindred"));    // a program decides it once
    setenv(UI::ZelkW5Media::FolderVar, "/none", 1);                                      // films would take longer than the game
    UI::ZelkW5Media::Reset();
    Game::ZelkMobileMode::ForTests({}, 0);
    UI::HudLook::LegacyWanted = wanted.LegacyHud;
    UI::ZelkW5BuildGuard::ResetForTest();

    Server().AddAccount(wanted.Name, Password);
    Server().AddCharacter(wanted.Name, wanted.Name, Profession(wanted.Profession), wanted.Level);
    if (wanted.Company)
        Server().Do(Server::KeepCompany);
    if (!wanted.Season)
        Server().Do([](Server::GameServer& server) { Server::Season::OfferOf(server.World) = Server::Season::Offer::Silent; });

    // A static is initialised once in the process, so later games skip this wave, while the two
    // waves around the scene run for each game.
    static const bool hasBegun = (Engine::StartHook::Run(Engine::Wave::Earliest), true);
    (void)hasBegun;
    Engine::StartHook::Run(Engine::Wave::BeforeFirstScene);
    // The limit is time in frames: 600 seconds are 24000 frames of 0.025. Client is still unset
    // here, so a failure's log reads "before the first scene".
    Until("the skin", [] { return UI::ZelkW5Skin::Ready(); }, 600);    // so that the first game begins like all others
    Engine::Scene::Load("Game");
    Engine::StartHook::Run(Engine::Wave::AfterFirstScene);
    Client = Engine::FindAny<Game::ZelkGameClient>();
    Ui = Engine::FindAny<UI::ZelkGameUi>();
    // Has to be set before Enter connects. Join hands the same config to its guests, which is why
    // their accounts use the same password.
    Client->config->lsPort = Server().Port();
    Client->config->user = wanted.Name;
    Client->config->passwordMd5 = Net::ZelkNetConfig::Md5Hex(Password);
    if (wanted.Enters)
        Enter();
}

// The world is reset and saving finished while the persistent folder is still the temporary one;
// only then are the paths cleared. The server lives until this body is done, as it belongs to
// _parts.
PlayedGame::~PlayedGame()
{
    _parts->Guests.clear();
    Engine::World::Reset();
    Engine::Saving::Finish();
    Settings::ZelkSettings::SetFilePath({});
    Engine::Application::SetPersistentFolder({});
    Engine::Application::SetArguments(_parts->ArgumentsBefore);
    if (_parts->MediaBefore)
        setenv(UI::ZelkW5Media::FolderVar, _parts->MediaBefore->c_str(), 1);
    else
        unsetenv(UI::ZelkW5Media::FolderVar);
    UI::ZelkW5Media::Reset();
    UI::HudLook::LegacyWanted.reset();
    UI::ZelkW5SystemMenuUi::BypassQuitConfirm = false;    // somebody may have ended the game at once
    Game::ZelkMobileMode::ForTests({}, 0);
    Game::ZelkFeatures::SetKindred(false);
    if (_parts->Options.Screen)
        Engine::Screen::PutSize(_parts->ScreenBefore.Width, _parts->ScreenBefore.Height);
}

Systems::ZelkSystemSet& PlayedGame::Modules() const { return *Systems::ZelkSystems::Instance->Set; }
Server::GameServer& PlayedGame::Server() const { return _parts->Server; }

// Connects only when the characters are not already shown, as they are after Leave. Being in the
// world is not enough: the map must be loaded and no change of map under way.
void PlayedGame::Enter(int32_t slot)
{
    if (Client->Phase != Net::NetPhase::CharSelect)
        Client->Connect();
    Until("the characters", [&] { return Client->Phase == Net::NetPhase::CharSelect && !Client->Characters.empty(); });
    Client->EnterGame(slot);
    Until("the world", [&] { return Client->InTheWorld() && Client->MapLoaded && !Client->MapEntering(); }, 240);
    Settle();
    Wait(1.5f);    // the loading screen fades
}

void PlayedGame::Leave()
{
    Client->LeaveGame();
    Until("the character screen", [&] { return Client->Phase == Net::NetPhase::CharSelect; });
    Wait(0.5f);
}

// The clock moves first, so all that runs in this frame sees the new time. Each guest is pumped
// before its modules tick, and all guests come before the client's world.
void PlayedGame::Frame()
{
    Base::Clock::Skip(FrameSeconds);
    Server().Do([](Server::GameServer&) {});    // the other threads keep up, however busy the machine is
    App::FastClock::AwaitOtherThreads();
    for (const auto& guest : _parts->Guests) {
        guest->Peer.Pump();
        guest->Modules.Tick();
    }
    Engine::World::Frame(FrameSeconds);
}

// Rounds up to whole frames: 0.06 seconds are three frames of 0.025. Zero or less runs none.
void PlayedGame::Wait(float seconds)
{
    for (; seconds > 0; seconds -= FrameSeconds)
        Frame();
}

// Asks before the first frame, so what already holds costs no time, and asks once more after the
// last before it throws.
void PlayedGame::Until(const std::string& what, const std::function<bool()>& condition, float seconds)
{
    for (; !condition(); seconds -= FrameSeconds) {
        if (seconds <= 0)
            throw std::runtime_error("never: " + what + "\n" + Log());
        Frame();
    }
}

// Can be called at the login screens too: links outside the world are passed over, and one that
// leaves it while waiting ends the wait instead of running into the limit.
void PlayedGame::Settle()
{
    const auto ask = [&](Systems::ZelkLink& link) {
        if (!link.InWorld)
            return;
        // Listens before the question is sent, so the answer cannot slip by.
        const Listener listener(link);
        link.Raw(Echo, 0, 0, 0);
        Until("the server's answer", [&] { return listener.HasHeard || !link.InWorld; });
    };
    for (int round = 0; round < 2; round++) {    // what one has said may reach another, and answers lead to questions
        for (const auto& guest : _parts->Guests)
            ask(*guest->Link);
        if (Systems::ZelkSystems::Instance && Systems::ZelkSystems::Instance->Set)
            ask(Modules().Link);
    }
    Frame();
}

// The action gets the first player of that name, inside the server's Do. Settle follows, so that
// its effects can reach the clients.
void PlayedGame::OnServer(const std::function<void(Server::Player&)>& action, const std::string& name)
{
    const std::string& wanted = name.empty() ? _parts->Options.Name : name;
    Server().Do([&](Server::GameServer& server) {
        for (Server::Player* const player : server.World.Players())
            if (player->Who.Name == wanted)
                return action(*player);
        throw std::runtime_error(wanted + " is not in the game");
    });
    Settle();
}

void PlayedGame::Command(const std::string& line)
{
    constexpr uint16_t nearby = 1;
    Client->SendChat(line, nearby);
    Settle();
}

// The ids known beforehand tell the new monster from older ones. It also has to be within 15 of
// the player in X, so a larger `away` would run into the limit. The command carries whole numbers:
// 3 away from 100.2 is 103.
Engine::Ref<Game::ZelkNpc> PlayedGame::SpawnMonster(float away)
{
    const Vec2 self = Client->Self->Pos2();
    std::set<uint32_t> old;
    for (const auto& [crid, node] : Client->Npcs)
        old.insert(crid);
    Command(Base::Format(".mob 12001 1 0 {0:0} {1:0}", self.X + away, self.Y));
    Ref<Game::ZelkNpc> newest;
    Until("the monster", [&] {
        for (const auto& [crid, node] : Client->Npcs)
            if (const auto npc = node->Find<Game::ZelkNpc>();
                npc->isMonster && !old.contains(crid) && std::abs(npc->Pos2().X - self.X) < 15)
                newest = npc;
        return bool(newest);
    });
    Wait(0.5f);
    return newest;
}

Systems::ZelkSystemSet& PlayedGame::Join(const std::string& name, uint8_t profession, int32_t level)
{
    Server().AddAccount(name, Password);
    Server().AddCharacter(name, name, Profession(profession), level);
    // Listed before it connects, because Frame pumps only listed guests and the waits below depend
    // on that. The list holds pointers, so the returned modules stay in place when others join.
    Guest& guest = *_parts->Guests.emplace_back(std::make_unique<Guest>(name, *Client->config));
    guest.Peer.Connect();
    Until(name + "'s characters", [&] { return guest.Peer.Phase == Net::NetPhase::CharSelect && !guest.Peer.Chars.empty(); });
    guest.Peer.Enter(0);
    Until(name + " in the world", [&] { return guest.Peer.InWorld(); });
    Wait(1);    // until they see each other
    Settle();
    return guest.Modules;
}

PlayedGame::Ref<PlayedGame::Box> PlayedGame::Find(std::string_view path) const { return SelfTests::Eyes::Find(path); }

PlayedGame::Box& PlayedGame::See(std::string_view path) const
{
    if (const Ref<Box> box = Find(path))
        return *box;
    throw std::runtime_error("nobody sees " + std::string(path) + "\n" + Log());
}

std::string PlayedGame::Read(std::string_view path) const { return SelfTests::Eyes::Read(See(path).MyNode()); }

PlayedGame::Box& PlayedGame::SeeText(std::string_view text) const
{
    if (const Ref<Box> box = SelfTests::Eyes::FindText(text))
        return *box;
    throw std::runtime_error("nobody reads " + std::string(text) + "\n" + Log());
}

void PlayedGame::Play(const Hands::Gesture& gesture)
{
    _parts->Ear.Begin();
    for (const auto& step : gesture.Steps) {
        step.Put();
        Frame();
        Wait(step.Seconds - FrameSeconds);
    }
    _parts->Ear.End();
}

void PlayedGame::Point(const Box& box) { Play(Hands::Point(box)); }
void PlayedGame::Point(Vec2 screen) { Play(Hands::Point(screen)); }
void PlayedGame::Click(const Box& box, int button) { Play(Hands::Click(box, button)); }
void PlayedGame::Click(Vec2 screen, int button) { Play(Hands::Click(screen, button)); }
void PlayedGame::Drag(const Box& from, const Box& to) { Play(Hands::Drag(from, to)); }
void PlayedGame::Press(Engine::Key key) { Play(Hands::Press(key)); }
void PlayedGame::Type(std::string text) { Play(Hands::Type(std::move(text))); }

std::vector<std::string> PlayedGame::TakeFailures() { return _parts->Log.TakeFailures(); }
// Leaves an empty list behind, so the Ear's end reports only what comes later.
std::vector<std::string> PlayedGame::TakeSilences() { return std::exchange(_parts->Ear.Silences, {}); }

std::string PlayedGame::Log() const
{
    if (!Client)
        return "before the first scene";
    constexpr size_t lines = 25;
    std::string log;
    // `min` keeps the unsigned start from wrapping below zero: of 40 lines it begins at 15, of 10
    // at 0.
    for (size_t i = Client->Log.size() - std::min(lines, Client->Log.size()); i < Client->Log.size(); i++)
        log += Client->Log[i] + "\n";
    return log;
}
