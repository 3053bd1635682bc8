#pragma once

#include "Engine/Core/Component.h"
#include "Features/Season/TalvorCorpsRules.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// A tier of the guild's weekly goal: its chest, and the button to claim it.
class ZelkW5CorpsTierCell : public Engine::Component {
public:
    static Ref<ZelkW5CorpsTierCell> Create(const Ref<Box>& parent, uint8_t index, Vec2 at, float width,
                                           std::function<void(uint8_t tier)> claim);

    /// `pending`: its claim waits; `busy`: any request does.
    void Fill(const Talvor::TalvorCorpsInfo* info, uint32_t threshold, bool pending, bool busy, bool weekTurning,
              bool dayTurning);
    std::string Tip() const;
    void Click() const;

    Ref<Box> Rect;
    uint8_t Tier = 0;    // set before each Fill
    Talvor::TalvorTierState State = {};

    bool ClaimShown() const;
    bool ClaimOn() const;
    std::string StateText() const;
    std::string ButtonText() const;

private:
    static constexpr int32_t UsualMinimum = 30;

    Ref<Image> _chest, _glow;
    Ref<Label> _name, _points, _state;
    Ref<ZelkW5Button> _button;
    Ref<Box> _tick;
    uint32_t _threshold = 0;    // these two as the last state had them
    int32_t _minimum = UsualMinimum;
};

}
