#pragma once

#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5ScreenCover.h"

#include <functional>

namespace Zelk::UI {

/// The cinema bars: they grow in from above and below while the interface is gone and the server holds the player still.
class ZelkW5MovieScreenUi : public ZelkW5Feature<ZelkW5MovieScreenUi> {
public:
    static constexpr float RefH = 1080;
    static constexpr int32_t BakPicHight = 130, DefHeight = 130, DefInterval = 7;
    static constexpr uint32_t Unset = 0xFFFFFFFF;    // as a duration: until the next request
    enum class State : int32_t { Opening, Normal, Closing, Closed };

    static inline std::function<double()> ClockForTest;    // milliseconds
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void OnRequest(uint32_t duration, uint32_t height, uint32_t interval);

    bool Shown = false;
    bool Paused = false;    // by the film of a talk
    State Phase = State::Closed;
    int32_t UpPx = 0, DownPx = 0;    // run up to BakPicHight, whatever height was asked for
    int32_t PicHeight = DefHeight;
    int32_t Interval = DefInterval;    // milliseconds a step
    uint32_t Duration = Unset;         // seconds
    Ref<Box> TopBar, BottomBar;
    bool BarPicture = false;

    bool OthersHidden() const { return !_others.Empty(); }
    bool DialogIsHidden() const { return !_dialog.Empty(); }
    bool AllHiddenNow() const;
    void Skip();    // at once, and the player is free again

    void Update() override;
    void Destroyed() override;

private:
    bool Pause(double now);
    void Step(double now);
    void Draw();
    void End();

    ZelkW5ScreenCover _others, _dialog;
    double _lastStep = 0, _fullSince = -1, _pausedSince = -1;
};

}
