/*
 * Declares a window that is filled from a followed pet system, along with the queries that read
 * back what it shows. Build must come first, since the other methods use the widgets it makes.
 * Show, Hide and Toggle change only whether the window is active, and it is never built anew for
 * that.
 */
#pragma once

#include "Features/Trade/ZelkVipPet.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// The window of the VIP pet, and the button on the HUD that opens it.
class ZelkW5VipPetUi final : public ZelkW5Feature<ZelkW5VipPetUi> {
public:
    // The values are positions in the table of requests in Op; reordering them sends other
    // requests.
    enum Operation { Feed, ShowPet, HidePet, TakeAll, Release };
    static constexpr float W = 620, RowH = 34;
    static constexpr size_t Rows = 6;
    static constexpr uint32_t TxtName = 92191, TxtGrowth = 92192, TxtRule = 47360, TxtLevel = 2740;

    ZelkW5VipPetUi();
    void Build() override;
    void Update() override;

    Ref<Box> WindowRect;
    Ref<ZelkW5Button> HudButton;
    // Unscaled time of the last change from closed to open, -1 until the first.
    double OpenedAt = -1;

    bool Open() const;
    bool ButtonShown() const;
    std::string Head() const;
    std::string Row(size_t i) const;
    bool RowUsable(size_t i) const;
    std::string OpCaption(size_t k) const;
    // Empty while the window is closed; the HUD button is never among them.
    std::vector<Ref<Box>> HitPanels() const { return Open() ? std::vector{WindowRect} : std::vector<Ref<Box>>(); }
    void Toggle() { Open() ? Hide() : Show(); }
    void Show();
    void Hide();
    void Redraw();
    void FunClicked(size_t row);
    void Op(int32_t operation);

private:
    struct FunctionRow {
        Ref<Box> Rect;
        Ref<Label> Text;
        Ref<ZelkW5Button> Use;
    };

    ZelkW5Follower<Vip::ZelkVipPet> _pets;
    std::vector<Vip::VipPetFunInfo> _functions;    // as they are shown
    std::array<FunctionRow, Rows> _rows;
    std::vector<Ref<ZelkW5Button>> _ops;
    Ref<Label> _name, _growth, _state, _noPet;
};

}
