#include "Server/Core/Cast.h"
#include "Server/Core/Company.h"
#include "Server/Core/GameServer.h"
#include "Server/Core/Player.h"
#include "Server/Core/Spoken.h"
#include "Server/Season/Season.h"
#include "Server/Voice/VoiceServer.h"

#include "App/FastClock.h"
#include "App/SelfTestRun.h"
#include "App/Terminal.h"
#include "Base/Log.h"
#include "Base/Random.h"
#include "Base/Text.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Scenario.h"

#include <csignal>
#include <cstdlib>
#include <iostream>

#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using Zelk::App::SelfTestRun;
using Zelk::Base::Log::Info;
using Zelk::Protocol::Game::Profession;
using Zelk::SelfTests::Scenario;
namespace FastClock = Zelk::App::FastClock;
namespace Terminal = Zelk::App::Terminal;

namespace {

const std::string User(Scenario::Accounts[0]);
const std::string Password = Zelk::Base::ToHex(Zelk::Base::Random::SecureBytes(4));    // others use this computer, too
constexpr std::string_view Next = "++";                                                // between two programs

/// What a client needs to come in.
struct Door {
    uint16_t Port = 0;
    char LaunchKey[64] = {};
    char VoiceCertificate[1024] = {};    // a file
};

struct Offer {
    bool Company = true, Season = true, Greeting = false;
    bool OnePassword = false;    // self-tests log in to all accounts with it
};

/// The form names whoever logged in last on this computer: the next friend must not come in as him.
std::string PasswordOf(std::string_view account) { return Password + account.back(); }

std::string JoinLine(const Door& door)    // for whoever wants to join; the first account is the host's
{
    const auto& accounts = Scenario::Accounts;
    return Zelk::Base::Format("ZELK_VOICE_CA={0} ./play{1} -zelkHost 127.0.0.1 -zelkPort {2}    "
                              "(accounts {3}, password {4}, and {5}, password {6})",
                              door.VoiceCertificate, Server::Spoken("", " -zelkLang en"), door.Port, accounts[1],
                              PasswordOf(accounts[1]), accounts[2], PasswordOf(accounts[2]));
}

void PlayUntilTold(const std::string& clientRoot, Offer offer, int clockLine, const std::function<void(const Door&)>& open)
{
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    struct sigaction hangUp = {};
    ::sigaction(SIGHUP, nullptr, &hangUp);
    if (hangUp.sa_handler != SIG_IGN)    // as nohup leaves it; blocked, it would end the wait below
        sigaddset(&ends, SIGHUP);
    sigprocmask(SIG_BLOCK, &ends, nullptr);    // before the server's thread begins

    if (clockLine >= 0)
        FastClock::Follow();
    Server::GameServer server(
        {.ClientRoot = clientRoot,
         .ClockLine = clockLine,
         .Log = [](std::string_view line) { Info("[SUNUCU] {0}", line); },
         .Refused = [](std::string_view what) { Info("[SUNUCU] REDDETTİ {0}", what); }});    // a scenario fails on it
    server.Do([](Server::GameServer& running) {
        if (const std::string& trouble = running.World.Rows.Trouble; !trouble.empty() && Terminal::HasMovedLog())
            Terminal::Say(trouble);
    });
    for (const std::string_view account : Scenario::Accounts)
        server.AddAccount(std::string(account), offer.OnePassword ? Password : PasswordOf(account));
    if (offer.Company) {
        server.AddCharacter(User, "Alp", Profession::NanWuJiang, 12);
        server.AddCharacter(User, "Umay", Profession::NvGongShou, 3);
    } else {
        server.Do([](Server::GameServer& running) { Server::AddCast(running, User); });
    }
    server.Do([](Server::GameServer& running) {
        const auto& thresholds = running.World.Rows.ExpToReach;
        for (const auto& character : running.Accounts.Find(User)->Characters)
            if (character && thresholds.contains(character->Level))
                character->Exp = thresholds.at(character->Level);
    });
    if (offer.Company)
        server.Do(Server::KeepCompany);
    if (!offer.Season)
        server.Do([](Server::GameServer& running) { Server::Season::OfferOf(running.World) = Server::Season::Offer::Refused; });
    Door door{.Port = server.Port()};
    server.NewLaunchKey(User).copy(door.LaunchKey, sizeof door.LaunchKey - 1);
    const auto certificate = [](Server::GameServer& running) { return Server::VoiceServer::Of(running.World).Certificate(); };
    server.Do(certificate).copy(door.VoiceCertificate, sizeof door.VoiceCertificate - 1);
    if (offer.Greeting)
        server.Do([&](Server::GameServer& running) {
            using Server::Spoken;
            Server::GreetFirst(running.World, {Spoken("Bu sunucu oyunla birlikte kapanır ve karakterlerini unutur.",
                                                      "This server ends with the game, and forgets its characters."),
                                               Spoken("Bir arkadaşın bu bilgisayarda şu satırla katılır: ",
                                                      "A friend can join on this computer with this line: ")
                                                   + JoinLine(door)});
        });
    open(door);
    int signal;
    sigwait(&ends, &signal);
    server.Do([](Server::GameServer& running) {    // its last round still sends it
        constexpr uint16_t serverEnds = 3;
        for (const Server::Player* const player : running.World.Players())
            player->SayWhyItEnds(serverEnds);
    });
}

void Invite(const Door& door) { Terminal::Say(JoinLine(door)); }

/// A launcher's key is good for one login. A client that tests itself logs in more than once, so it gets the password.
void HandOver(const Door& door, bool testsItself, std::vector<std::string>& words)
{
    const std::string port = std::to_string(door.Port);
    ::setenv("ZELK_VOICE_CA", door.VoiceCertificate, 1);
    if (testsItself) {
        words.insert(words.end(), {"-zelkHost", "127.0.0.1", "-zelkPort", port, "-zelkUser", User});
        ::setenv("ZELK_MD5", Zelk::Net::ZelkNetConfig::Md5Hex(Password).c_str(), 1);
        return;
    }
    ::setenv("ZELK_LS", ("127.0.0.1:" + port).c_str(), 1);
    ::setenv("ZELK_LAUNCH_USER", User.c_str(), 1);
    ::setenv("ZELK_LAUNCH_KEY", door.LaunchKey, 1);
}

int Execute(std::vector<std::string>& words, const std::string& clientRoot)
{
    if (!clientRoot.empty())
        ::setenv("ZELK_CLIENT", clientRoot.c_str(), 0);    // else it knows no names
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    ::execvp(arguments[0], arguments.data());
    std::cerr << words[0] << ": " << std::strerror(errno) << "\n";
    return 127;
}

/// A program that another one follows on the same server.
int PlayToTheEnd(std::vector<std::string> words, const std::string& clientRoot)
{
    const pid_t player = ::fork();
    if (player == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGTERM);
        ::_exit(Execute(words, clientRoot));
    }
    int status = 0;
    while (::waitpid(player, &status, 0) < 0 && errno == EINTR) {}
    return WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}

/// The last program takes this process over, so that whoever started it sees its end; the server ends with it.
int Become(std::vector<std::string> words, const std::string& clientRoot)
{
    const auto selfTest = SelfTestRun::Of(words);
    if (selfTest.NeedsNoServer) {
        if (selfTest.WantsFastClock)
            ::setenv(FastClock::LineVariable, FastClock::Alone, 1);
        return Execute(words, clientRoot);
    }
    if (!selfTest.TellsByLog)
        Terminal::MoveLog();
    if (Terminal::HasMovedLog())
        Terminal::TellUnknownSwitches(words);
    int pipe[2], clock[2] = {-1, -1};
    if (::pipe(pipe) != 0 || (selfTest.WantsFastClock && ::socketpair(AF_UNIX, SOCK_SEQPACKET, 0, clock) != 0))
        return 1;
    if (::fork() == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGTERM);
        std::signal(SIGPIPE, SIG_IGN);    // the game may end before it hears of the door
        ::close(pipe[0]);
        ::close(clock[0]);
        const Offer offer{.Company = !selfTest.IsLeftAlone,
                          .Season = !std::ranges::count(words, Scenario::WithoutSeason),
                          .Greeting = !selfTest.IsAsked,
                          .OnePassword = selfTest.IsAsked};
        PlayUntilTold(clientRoot, offer, clock[1], [&](const Door& door) {
            (void)!::write(pipe[1], &door, sizeof door);
            ::close(pipe[1]);
        });
        return 0;
    }
    ::close(pipe[1]);
    ::close(clock[1]);
    Door door;
    if (::read(pipe[0], &door, sizeof door) != sizeof door)
        return 1;    // the server has said why
    ::close(pipe[0]);

    if (clock[0] >= 0)
        ::setenv(FastClock::LineVariable, std::to_string(clock[0]).c_str(), 1);
    if (!selfTest.IsAsked)
        Invite(door);
    for (auto next = words.end(); (next = std::ranges::find(words, Next)) != words.end(); words.erase(words.begin(), next + 1)) {
        std::vector<std::string> first(words.begin(), next);
        HandOver(door, selfTest.IsAsked, first);
        if (const int result = PlayToTheEnd(std::move(first), clientRoot); result != 0)
            return result;
    }
    HandOver(door, selfTest.IsAsked, words);
    return Execute(words, clientRoot);
}

}

/// server [--self-test] [--client FOLDER] [PROGRAM ARGUMENTS... [++ PROGRAM ARGUMENTS...]]: a game server that runs until it is
/// interrupted, or as long as the program, which finds itself logged in. After "++" another one plays on the same server.
/// With --self-test the arguments must start one: a client without would idle.
int main(int argc, char** argv)
try {
    FastClock::Begin();
    std::vector<std::string> words(argv + 1, argv + argc);
    const bool mustTest = !words.empty() && words[0] == "--self-test";
    words.erase(words.begin(), words.begin() + mustTest);
    std::string clientRoot;
    if (words.size() >= 2 && words[0] == "--client") {
        clientRoot = words[1];
        words.erase(words.begin(), words.begin() + 2);
    }
    if (mustTest && !SelfTestRun::Of(words).IsAsked) {
        std::cerr << "None of these switches starts a self-test: " << Zelk::Base::Join(words, " ") << "\n";
        return 1;
    }
    if (!words.empty())
        return Become(std::move(words), clientRoot);
    PlayUntilTold(clientRoot, {}, -1, Invite);
    return 0;
} catch (...) {
    Terminal::Say("The server: " + Zelk::Base::Message(std::current_exception()));
    return 1;
}
