#pragma once

#include "Features/Social/ZelkTeam.h"
#include "SelfTests/World/WorldStep.h"

namespace Zelk::SelfTests {

/// A step with people to see on a map: a stranger and a teammate nearby, and teammates of whom only the team list tells.
class MapStep : public WorldStep {
protected:
    enum : uint32_t { Stranger = 28673, Near, Far, Elsewhere, Monster = 0x7F2C0001 };
    static constexpr int32_t OwnScene = 1, OtherScene = 4;
    const Vec2 at = {454, 763};    // where the player stands

    Routine Meet();
    void SetTeam(bool withElsewhere) const;

private:
    void AddPlayer(uint32_t crid, const char* name, Vec2 offset) const;
};

}
