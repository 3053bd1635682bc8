#include "Server/GameServer.h"

#include "Base/Log.h"
#include "Base/Program.h"

#include <csignal>
#include <cstdlib>

#include <sys/wait.h>
#include <unistd.h>

/// server [--client FOLDER] [PROGRAM ARGUMENTS...]: starts the game server. With a program, that one is started as a
/// launcher would do it, and the server ends with it; else it runs until it is interrupted.
int main(int argc, char** argv)
{
    using Zelk::Base::Log::Info;
    using Zelk::Protocol::Game::Profession;
    std::vector<std::string> words(argv + 1, argv + argc);
    Server::ServerOptions options{.Log = [](std::string_view line) { Info("{0}", line); }};
    if (words.size() >= 2 && words[0] == "--client") {
        options.ClientRoot = words[1];
        words.erase(words.begin(), words.begin() + 2);
    }
    Server::GameServer server(std::move(options));
    const std::string user = "zelk", address = "127.0.0.1:" + std::to_string(server.Port());
    server.AddAccount(user, user);
    server.AddCharacter(user, "Alp", Profession::NanWuJiang, 12);
    server.AddCharacter(user, "Umay", Profession::NvGongShou, 3);
    Info("{0} (account {1}, password {1})", address, user);

    if (words.empty()) {
        sigset_t ends;
        sigemptyset(&ends);
        sigaddset(&ends, SIGINT);
        sigaddset(&ends, SIGTERM);
        int signal;
        return sigwait(&ends, &signal);
    }
    ::setenv("ZELK_LS", address.c_str(), 1);
    ::setenv("ZELK_LAUNCH_USER", user.c_str(), 1);
    ::setenv("ZELK_LAUNCH_KEY", server.NewLaunchKey(user).c_str(), 1);
    const pid_t program = ::fork();
    if (program == 0) {
        std::vector<char*> arguments;
        for (std::string& word : words)
            arguments.push_back(word.data());
        arguments.push_back(nullptr);
        ::execvp(arguments[0], arguments.data());
        ::_exit(127);
    }
    int status = 0;
    ::waitpid(program, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}
