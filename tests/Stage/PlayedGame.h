#pragma once

#include "Engine/Core/Keys.h"
#include "Engine/Ui/Box.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Server {
class GameServer;
class Player;
}
namespace Zelk::Game {
class ZelkNpc;
}
namespace Zelk::Systems {
class ZelkSystemSet;
}
namespace Zelk::SelfTests::Hands {
struct Gesture;
}

/// How a game is set up.
struct PlayOptions {
    std::string Name = "Alp";
    uint8_t Profession = 9;
    int32_t Level = 12;
    bool LegacyHud = false;
    bool Phone = false;      // as with -zelkMobile
    bool Company = false;    // the other players of ./play
    std::vector<std::string> Arguments = {};
    std::optional<Zelk::Engine::Vec2> Screen = {};    // else as it is: 1280 x 720, or what the gallery draws on
    bool Enters = true;                               // false: it stays at the login screens until Enter()
    bool Season = true;                               // false: the server has never heard of it
    std::string Settings = {};                        // what the player's file has, if there is one
};

/// The whole game as the program starts it, with a server of its own and a player's hands: start hooks, the game scene and every
/// window. All clocks turn with the frames, so nothing is waited for. One at a time; what goes wrong throws, with the client's log.
///
///     PlayedGame game;
///     game.Command(".item 150001 5");
///     game.Press(Key::B);
///     game.Click("W5Canta/Sirala");
///     game.Until("sorted", [&] { return …; });
class PlayedGame {
public:
    template <typename T>
    using Ref = Zelk::Engine::Ref<T>;
    using Box = Zelk::Engine::Ui::Box;
    using Vec2 = Zelk::Engine::Vec2;

    explicit PlayedGame(PlayOptions options = {});
    ~PlayedGame();

    Ref<Zelk::Game::ZelkGameClient> Client;
    Ref<Zelk::UI::ZelkGameUi> Ui;
    Zelk::Systems::ZelkSystemSet& Modules() const;

    void Enter(int32_t slot = 0);    // from the login or the character screen into the world, until all windows stand
    void Leave();                    // back to the character screen

    // Time
    float FrameSeconds = 0.025f;    // more for a slow machine
    void Frame();
    void Wait(float seconds);
    void Until(const std::string& what, const std::function<bool()>& condition, float seconds = 30);
    void Settle();    // until the server has answered all that was sent

    // The server.
    Server::GameServer& Server() const;
    void OnServer(const std::function<void(Server::Player&)>& action, const std::string& name = {});    // the own one, or another
    void Command(const std::string& line);                    // of a game master; settles
    Ref<Zelk::Game::ZelkNpc> SpawnMonster(float away = 3);    // a wolf, so far to the east; waits until it is seen

    /// Another player, with all modules but no picture. It has entered, and lives as long as the game.
    Zelk::Systems::ZelkSystemSet& Join(const std::string& name, uint8_t profession = 2, int32_t level = 12);

    // What is shown. "W5Canta/Kapat" is a "Kapat" anywhere below a "W5Canta".
    Ref<Box> Find(std::string_view path) const;    // unset when there is none
    Box& See(std::string_view path) const;
    std::string Read(std::string_view path) const;    // all texts in it, a line each
    Box& SeeText(std::string_view text) const;        // the topmost label that reads so

    // The hands. Clicks go where the pointer would: what lies over the box takes them.
    void Point(const Box& box);
    void Point(Vec2 screen);
    void Click(std::string_view path, int button = 0) { Click(See(path), button); }
    void Click(const Box& box, int button = 0);
    void Click(Vec2 screen, int button = 0);
    void Drag(const Box& from, const Box& to);
    void Press(Zelk::Engine::Key key);
    void Type(std::string text);
    void Play(const Zelk::SelfTests::Hands::Gesture& gesture);    // all others, and `AtOnce()` as a slow machine shows them

    std::vector<std::string> TakeFailures();    // what has ended in a guard so far; all that nobody takes fails the test

    /// Clicks and keys that were refused while the player was told nothing: "takim: ölü". A test for which that is right takes
    /// them, all others fail.
    std::vector<std::string> TakeSilences();
    std::string Log() const;

private:
    struct Parts;
    std::unique_ptr<Parts> _parts;
};
