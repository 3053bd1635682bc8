#pragma once

#include "SelfTests/Players/OtherPlayer.h"

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::SelfTests {

/// A scenario in which the own player, A, meets another one, B: as a friend, or in the other camp of the arena.
///
///     co_await BringB(Archer);
///     co_await PutB(Here() + Vec2{3, 0});
///     co_await TeamUp();
class PairScenario : public Scenario {
protected:
    void OnNet(const Net::NetEvent& event) override;    // where A comes, and how he hurts B
    void Conclude() override;

    using Avatar = Engine::Ref<Game::ZelkAvatar>;

    static constexpr int32_t City = 1, Arena = 147;
    static constexpr uint8_t Archer = 2, Fighter = 9;
    enum Camp : int32_t { Red = 5, Blue = 6 };

    std::unique_ptr<OtherPlayer> b;
    Avatar B() const;    // as A sees him; unset: not in view
    uint32_t BCrid() const { return b->SelfCrid; }
    uint32_t ACrid() const;

    Routine BringB(uint8_t profession, int32_t level = 30);    // into the city, with all skills; made where there is none
    void EndAtHome();                                          // alive and in the city, whatever ends the run
    Routine PutB(Vec2 place);                                  // until A sees him there
    Routine TeamUp();
    Routine LeaveTeam();

    Routine EnterArena();    // A, alone and for the red camp, through the rank window
    Routine BEntersArena(Camp camp);
    Routine MeetInArena(float apart);    // at `meeting`, in the open; with a safe place near it
    static int32_t CampOf(uint32_t crid);
    Vec2 meeting, shelter;

    bool IsSafe(Vec2 place) const;
    bool IsOpen(Vec2 place) const;    // they can stand and fight there
    std::optional<Vec2> OpenPlace(Vec2 near) const;

    // A's hands
    void Deselect() const;
    Routine Tap(Avatar other);
    Routine PressBar(int32_t entry, int32_t skillSlot);    // the quick entry, with that skill put there
    Routine Settled();                                     // in another scene
};

}
