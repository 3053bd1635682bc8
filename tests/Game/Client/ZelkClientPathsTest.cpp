/*
 * Checks where the client's folder is taken from: the argument wins over the environment, that
 * over the configured path, and InstallRoot comes last; blank values are passed over and spaces
 * trimmed.
 */
#include "Game/Client/ZelkClientPaths.h"

#include "Engine/Core/Application.h"

#include <gtest/gtest.h>

using Zelk::Game::ZelkClientPaths;
namespace Application = Zelk::Engine::Application;

TEST(ZelkClientPaths, TheFirstSourceThatAnswersWins)
{
    const struct {
        std::vector<std::string> arguments;
        const char* environment;
        const char* configured;
        const char *root, *source;
    } cases[] = {
        {{"-zelkClient", " /data/a "}, "/data/b", "/data/c", "/data/a", "argüman"},
        {{"-zelkClient"}, " /data/b ", "/data/c", "/data/b", "ortam"},
        {{"-zelkClient", "  "}, " ", "/data/c", "/data/c", "sahne"},
        {{}, "", "", ZelkClientPaths::InstallRoot, "sahne"},
    };
    for (const auto& c : cases) {
        // Arguments and environment belong to the process, so each case sets both and the end
        // clears them.
        Application::SetArguments(c.arguments);
        setenv("ZELK_CLIENT", c.environment, 1);
        EXPECT_EQ(ZelkClientPaths::Resolve(c.configured), c.root);
        // Asked after Resolve, whose result it repeats.
        EXPECT_EQ(ZelkClientPaths::Default(), c.root);
        EXPECT_EQ(ZelkClientPaths::Source, c.source);
    }
    Application::SetArguments({});
    Application::ClearEnvironment("ZELK_CLIENT");
}
