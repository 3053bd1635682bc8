#pragma once

#include "Engine/Core/Component.h"
#include "Features/Trade/ZelkStall.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Economy {
class ZelkStallVisual;
}

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::UI {

class ZelkStallSellUi;

/// A click on a stall place in the world walks there, and then rents it, browses it or shows the own stall.
class ZelkStallClick : public Engine::Component {
public:
    using Act = Economy::ZelkStallWalk::Act;
    static inline std::optional<Vec2> PointerOverride;
    static Economy::ZelkStall* Stall();

    Ref<ZelkGameClient> client;
    Ref<ZelkStallSellUi> sell;
    Ref<Economy::ZelkStallVisual> visual;
    Economy::ZelkStallWalk Walk;
    int32_t HoverIndex = -1, ArrivedSends = 0;
    std::string LastResult;

    int32_t SignAt(Vec2 screen) const;                                      // the place whose sign a finger meets there; -1: none
    bool OnTap(Vec2 screen);                                                // the client asks for taps that nobody else took
    bool HidesKeeper(const Game::ZelkAvatar& player, Vec2 screen) const;    // behind the sign of his stall
    bool TryStall(float x, float z);
    const Economy::ZelkStallPlace* PickAt(float x, float z) const;
    bool BeginWalk(const Economy::ZelkStallPlace& place, Act what);
    void Start() override;
    void HoverOff();
    void Update() override;
    void Disable() override { HoverOff(); }

private:
    bool OrderWalk(int32_t index);
    void TickWalk();
    void Arrive();
    std::optional<Vec2> PointedAt(Vec2 screen) const;
    int32_t Hovered(Vec2 pointer) const;

    double _nextHover = 0;
    Vec2 _lastMouse{-1, -1};
};

}
