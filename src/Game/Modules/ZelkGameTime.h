#pragma once

#include "Game/Modules/ZelkModule.h"

#include <functional>

namespace Zelk::Game {

/// The time of day in the game's world, and its weather and sun, as the server announces them.
class ZelkGameTime : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr float DaySeconds = 86400, DayStartMax = 39600;
    static inline std::function<double()> Tick = &Systems::ZelkLink::Now;

    float TimeOfDay() const;    // seconds of the day; 0 until it is known
    float DayFraction() const { return TimeOfDay() / DaySeconds; }

    bool Known = false;
    bool FineDay = true;    // or an overcast one
    bool HideSun = false;
    int32_t SunNum = -1;
    float Speed = 1;            // game seconds in a real one
    float DayStartTime = -1;    // seconds of the day
    Base::Event<> Changed;

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    bool OnTimeOfDay(const Protocol::Game::SPackMessage& m);    // false: there was none

    float _base = 0;    // the time of day that was told,
    double _at = 0;     // and when
};

}
