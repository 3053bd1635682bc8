#include "Game/Client/ZelkGameClient.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Units/ZelkAvatar.h"

// What the own character is about to do. Those who have a plan for it look at its errand in every frame: a later one has
// ended theirs.
namespace Zelk::Game {

void ZelkGameClient::Begin(Errand errand)
{
    Doing = errand;
    Errands++;
    _heldUp = false;
}

void ZelkGameClient::GiveUp(Errand errand)
{
    if (!IsOn(errand))
        return;
    Doing = Errand::None;
    StandStill();
}

void ZelkGameClient::StandStill()
{
    _heldUp = false;
    if (!Self || !Self->Moving())
        return;
    if (InTheWorld())
        StopKeyMove();    // else the server would let the character go on
    else
        Self->Stop();
}

/// Who only goes where the player has pointed stands after a cast, as after any other deed.
void ZelkGameClient::HoldUp()
{
    constexpr Errand goOn[] = {Errand::Talk, Errand::Loot, Errand::Gather, Errand::Stall, Errand::Journey, Errand::Hunt};
    if (OnTheWay() && std::ranges::count(goOn, Doing))
        _heldUp = true;
}

bool ZelkGameClient::OnTheWay() const { return _heldUp || (Self && Self->Moving()); }

void ZelkGameClient::WalkOn()
{
    const auto& skills = Skills::ZelkSkills::Instance;
    if (!_heldUp || (skills && skills->Casting()))
        return;
    _heldUp = false;
    if (Self && !Self->Moving())
        RequestMoveTo(Doing, {_goal.X, 0, _goal.Y}).Drop();    // whose errand it is notices that the character stands
}

}
