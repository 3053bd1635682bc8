#pragma once

#include <array>
#include <limits>

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Game {
class ZelkCountdowns;
}

namespace Zelk::UI {

class HudPlaces;

/// The running countdowns below the radar, and one row above them that a window may fill. The tracker makes room.
class ZelkW5CountdownTips : public Engine::Component {
public:
    struct Row {
        Ref<Box> Rect;
        Ref<Label> Title, Time;
    };

    static inline Ref<ZelkW5CountdownTips> Instance;
    static Ref<ZelkW5CountdownTips> Build(const Ref<HudPlaces>& hud);
    ZelkW5CountdownTips();

    void SetPinned(std::string_view line1, std::string_view line2);
    void ClearPinned();

    Ref<Box> Stack;
    std::array<Row, 4> Rows;
    Row Pin;
    int32_t Shown() const;    // without the pinned one
    bool PinShown() const;
    std::string PinText() const;
    float TipW() const;
    float TipH() const { return 53 * _k; }
    float TrackerBaseY = std::numeric_limits<float>::quiet_NaN();    // where it stands without tips

    void Update() override;

private:
    Row MakeRow(std::string_view name) const;
    void Refresh(const Game::ZelkCountdowns* countdowns);
    void MoveTracker(int32_t rows);
    void StandBesidePad(Vec2 corner, Vec2 size);

    Ref<HudPlaces> _hud;
    ZelkW5Follower<Game::ZelkCountdowns> _countdowns;
    float _k = 1;    // how much larger the radar is than the legacy one
    std::optional<std::pair<std::string, std::string>> _pinned;
    bool _dirty = true;
};

}
