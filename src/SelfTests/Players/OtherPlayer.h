#pragma once

#include "Engine/Core/RunningRoutine.h"
#include "SelfTests/Gameplay/ZelkRawPeer.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Systems {
class ZelkLink;
class ZelkSystemSet;
}

namespace Zelk::SelfTests {

/// Another player of a scenario: a connection with all modules, but no picture. It lives by the frames of the scenario, and says
/// in its report, under the name of the account, what it does and what fails.
///
///     _b = std::make_unique<OtherPlayer>(*this, Seat{"zelk2", 0});
///     co_await _b->LogIn("U17Ikinci");    // makes the character where there is none
///     co_await _b->EnsureLevel(30);
///     co_await _b->Goto(1);
///     _b->Modules->Team->InvitePlayer(…);
class OtherPlayer : public Game::ZelkRawPeer {
    const std::unique_ptr<Systems::ZelkLink> _link;    // outlives the modules

public:
    using Routine = Engine::Routine;
    using Vec2 = Base::Vec2;

    OtherPlayer(Scenario& by, Scenario::Seat seat);
    ~OtherPlayer();

    int32_t Slot;
    const std::unique_ptr<Systems::ZelkSystemSet> Modules;

    // ---- Coming and going. A log-in that fails is only a warning when it is `soft`.
    Routine LogIn(std::string createName = {}, bool soft = false);
    Routine ReachMenu(bool soft = false);         // the character screen
    Routine EnsureCharacter(std::string name);    // in the slot; another profession than the first player's
    Routine EnterWorld(std::string what = "oyuna girdi");
    Routine Relog();    // to the character screen and back

    // ---- In the world
    void Command(const std::string& text);    // of a game master; also a way to say something
    Routine Goto(int32_t scene);
    Routine Tp(Vec2 place);
    Routine EnsureLevel(int32_t need);
    Routine Strike(uint32_t target, Vec2 at);                       // once, with the normal attack
    Routine UseSkill(int32_t skillId, uint32_t target, Vec2 at);    // one that he has learnt

private:
    Routine Live();
    Routine Use(Net::CmdUseSkill use, uint32_t unit, Vec2 at);

    Scenario& _by;
    Engine::Ref<Engine::RunningRoutine> _life;
};

/// The character of that name; without one, that of the highest level. Null: there is none at all.
const Net::CharSlot* ChooseCharacter(const std::vector<Net::CharSlot>& characters, std::string_view name);

}
