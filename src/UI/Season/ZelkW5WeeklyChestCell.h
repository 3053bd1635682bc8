/*
 * Declares a component for one weekly chest. Create makes it with an index and a claim callback
 * that takes an index, and Fill hands it the chest's data, the week's points and the claim flags.
 * Rect, Index, State, Points and the const queries can be read from outside, while the widgets
 * stay private.
 */
#pragma once

#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "UI/Season/ZelkW5RewardCell.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

/// A chest that the week's points open, with what is in it.
class ZelkW5WeeklyChestCell : public Engine::Component {
public:
    static constexpr float Hh = 144;
    // A function and not a constant like Hh, because the phone layout is asked for at each call:
    // 156 on a phone, 132 otherwise.
    static float W() { return ZelkW5Mobil::On() ? 156 : 132; }

    static Ref<ZelkW5WeeklyChestCell> Create(const Ref<Box>& parent, uint8_t index, float x, float y,
                                             std::function<void(uint8_t index)> claim);

    void Fill(const Protocol::Game::TalvorWeeklyChestInfo& info, int32_t weeklyPoints, bool claiming, bool anyClaiming,
              bool weekTurning);
    std::string Tip() const;
    void Click() const;

    Ref<Box> Rect;
    uint8_t Index = 0, State = 0;
    int32_t Points = 0;    // that open it

    bool ClaimOn() const;
    bool ClaimShown() const;
    std::string ButtonText() const;
    std::string StateText() const;
    std::string NameText() const;
    bool Open() const;
    bool TickShown() const;
    int32_t RewardCount() const;

private:
    Ref<Image> _chest, _back;
    std::array<Ref<Image>, 4> _frame;
    Ref<Label> _name, _state;
    Ref<ZelkW5Button> _btn;
    Ref<Box> _tick;
    ZelkW5RewardCell::Three _cells;
};

}
