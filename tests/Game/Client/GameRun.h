#pragma once

#include "Base/Clock.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "Server/Core/GameServer.h"
#include "Stage/GameLog.h"
#include "TestData/CleanWorld.h"
#include "TestData/SampleClient.h"

#include <atomic>
#include <thread>

/// The game as the program starts it, without a picture, and a server for it.
class GameRun {
    GameLog _log;
    TestData::CleanWorld _world;
    const bool _isPrepared = Prepare();
    std::atomic<int64_t> _milliseconds = 0;    // both sides live as fast as the frames go by

public:
    using ZelkGameClient = Zelk::Game::ZelkGameClient;

    Server::GameServer Server{{.ClientRoot = TestData::SampleClient(), .Clock = [this] { return _milliseconds.load(); }}};
    const Zelk::Engine::Ref<Zelk::Engine::Scene> Scene = Zelk::Engine::Scene::Load("Game");
    const Zelk::Engine::Ref<ZelkGameClient> Client = Zelk::Engine::FindAny<ZelkGameClient>();

    GameRun()
    {
        Server.AddAccount("ayla", "secret");
        Client->config->lsPort = Server.Port();
        Client->config->user = "ayla";
        Client->config->passwordMd5 = Zelk::Net::ZelkNetConfig::Md5Hex("secret");
    }
    ~GameRun() { Zelk::Engine::Application::SetArguments({}); }

    /// Frames, one after the other, until it is so. Throws with the client's log when it takes too long.
    template <typename Test>
    void Until(const char* what, Test test, double seconds = 20)
    {
        const Zelk::Base::Clock::Stopwatch watch;
        while (!test()) {
            if (watch.Elapsed() > seconds)
                throw std::runtime_error(std::string("never: ") + what + "\n" + Log());
            Frame();
        }
    }
    void Frame()
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        constexpr int length = 25;
        _milliseconds += length;
        Zelk::Engine::World::Frame(length / 1000.0f);
    }

    void Enter()    // with a character that is made when there is none
    {
        Client->autoEnterSlot = 0;
        Client->autoCreateName = "Ayla";
        Client->Connect();
        Until("in the world", [&] { return Client->InTheWorld() && Client->MapLoaded; });
    }

    std::vector<std::string> TakeFailures() { return _log.TakeFailures(); }
    std::string Log() const
    {
        std::string log;
        for (const std::string& line : Client->Log)
            log += line + "\n";
        return log;
    }

private:
    static bool Prepare()
    {
        Zelk::Engine::Application::SetArguments({"-zelkClient", TestData::SampleClient().string()});
        setenv("ZELK_UI_MEDIA", "/none", 1);    // films would take longer than the game
        if (Zelk::Engine::Screen::Width() <= 0)
            Zelk::Engine::Screen::PutSize(1280, 720);
        Zelk::Engine::PackagedScenes::Register();
        return true;
    }
};
