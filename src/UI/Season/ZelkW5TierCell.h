/*
 * Declares the widget for a single reward of the season card: a free or a paid one, told apart by
 * the path given to Create. The owner passes fresh data in through Set, and Update calls Pulse on
 * each frame. The readers below it report what the cell shows. Sizes depend on whether the mobile
 * layout is on, so they are functions rather than constants.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/TalvorSeasonRules.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

class ZelkW5RewardCell;
class ZelkW5TalvorSeasonUi;

/// One reward of the season card, with the button that claims it.
class ZelkW5TierCell : public Engine::Component {
public:
    using TierState = Talvor::TalvorCardTierState;
    static constexpr float FullHeight = 214;
    // 104 normally and 132 on mobile. The lane derives its column spacing from this, so a change
    // here also moves columns, nodes and scroll positions.
    static float Width() { return 104 + More(); }
    static float More() { return ZelkW5Mobil::On() ? 28 : 0; }    // for larger letters

    static Ref<ZelkW5TierCell> Create(const Ref<Box>& parent, int32_t tier, float x, float y,
                                      const Ref<ZelkW5TalvorSeasonUi>& host, float height = FullHeight,
                                      uint8_t path = Talvor::TalvorCardPath::Free);

    int32_t Tier = 0;
    uint8_t Path = Talvor::TalvorCardPath::Free;
    TierState State = TierState::None;
    bool Showcase = false;
    std::string Tip;

    void Set(TierState state, bool showcase, const std::optional<Talvor::TalvorCardRewardDef>& def, bool pending, bool busy);
    void Pulse();
    void Click();

    // What it shows, also while it is scrolled out of sight.
    Ref<Box> Rect() const;
    std::string NameText() const;
    std::string StateText() const;
    bool ButtonShown() const;
    bool ButtonOn() const;
    bool TagShown() const;
    bool TickShown() const;
    bool BadgeShown() const;
    uint32_t MainItem() const;
    int64_t Money() const;
    float CompactMoneyY() const { return _compact ? 62 : 92; }
    std::string BadgeTip() const;

    void Update() override { Pulse(); }

private:
    bool Paid() const { return Path == Talvor::TalvorCardPath::Plat; }
    // Half of the extra width is added so that the content keeps its distance from the middle of
    // the cell: a compact cell gives 38, or 52 on mobile.
    float RowX() const { return (_compact ? 38 : 34) + More() / 2; }    // of money or a badge that stands alone
    void BuildReward();
    void BuildState(float height);
    void BuildTag();
    void ShowReward();
    void ShowState();
    std::string TipText() const;

    Ref<ZelkW5TalvorSeasonUi> _host;
    bool _compact = false, _drawn = false;
    std::optional<Talvor::TalvorCardRewardDef> _def;

    Ref<Image> _frame, _showcase, _glow, _badge;
    Ref<Box> _icons, _veil, _dash, _tag, _tick, _lock;
    Ref<ZelkW5RewardCell> _main, _money;
    Ref<Label> _name, _state;
    Ref<ZelkW5Button> _claim;
};

}
