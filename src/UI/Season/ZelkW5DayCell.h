#pragma once

#include "Features/Season/TalvorTaskRules.h"
#include "UI/Season/ZelkW5RewardCell.h"

namespace Zelk::UI {

/// A day of the login calendar with its reward, and that of the pass. Only today's can be clicked.
class ZelkW5DayCell : public Engine::Component {
public:
    static Ref<ZelkW5DayCell> Create(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h,
                                     std::function<void(int32_t day)> click);

    void Fill(int32_t day, const Talvor::TalvorLoginInfo* calendar, bool claiming);
    void Click() const;

    Ref<Box> Rect;
    int32_t Day = 0;
    Talvor::TalvorDayState State = {};    // of the free track
    Ref<ZelkW5RewardCell> Reward;

    std::string Tag() const;
    bool PlatShown() const;
    bool PlatTickShown() const;

private:
    Ref<Image> _glow, _frame, _veil, _ribbon, _tagGround;
    Ref<Label> _day, _tag;
    Ref<ZelkW5RewardCell> _plat;
    Ref<Box> _tick, _platTick;
    Ref<Button> _button;
};

}
