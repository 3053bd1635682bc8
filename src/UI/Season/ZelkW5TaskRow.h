#pragma once

#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "UI/Season/ZelkW5RewardCell.h"

namespace Zelk::UI {

/// A task of the season's board: what it asks, how far it is, what it gives, and its button.
class ZelkW5TaskRow : public Engine::Component {
public:
    static constexpr float H = 60, Cell = 44;
    using Action = std::function<void(uint16_t task)>;

    static Ref<ZelkW5TaskRow> Create(const Ref<Box>& parent, size_t index, float width, Action claim, Action go);
    static bool CanReroll();    // the pass has a re-roll left, and none is under way

    void Fill(const Protocol::Game::TalvorTaskInfo& t, bool claiming, bool weekly);    // weekly: the board counts points
    void Click();
    void ClickButton() const;
    void ClickReroll() const;

    Ref<Box> Rect;
    uint16_t Id = 0;
    Ref<Label> title, desc, prog, state, ptsText;
    Ref<Image> icon, glow;
    Ref<ZelkW5Bar> bar;
    Ref<ZelkW5Button> button, reroll;
    Ref<Box> tick, pts;
    ZelkW5RewardCell::Three cells;

    std::string PointsText() const;
    std::string ButtonText() const;
    bool ButtonOn() const;
    bool RerollShown() const;

private:
    void BuildPoints();
    void BuildReroll(float x);

    Action _claim, _go;
    bool _goMode = false;    // the button leads to the events
    Ref<Image> _ptsBg;
    int32_t _ptsN = 0;
};

}
