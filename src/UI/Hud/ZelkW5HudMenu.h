#pragma once

#include "Engine/Core/Math.h"
#include "UI/Hud/HudPiece.h"

#include <string>
#include <utility>
#include <vector>

namespace Zelk::UI {

class PlayerAction;

/// The HUD's menu: a row of round buttons and a smaller one above it, made from the table of the player's actions. A phone has
/// one for fingers: larger, with the names below and the radar's buttons among them, and closed until its own button is touched.
///
/// How it is put together stands in ZelkW5HudMenu.Layout.cpp.
class ZelkW5HudMenu : public HudPiece {
public:
    static inline Ref<ZelkW5HudMenu> Instance;

    std::pair<Ref<Box>, Ref<Box>> BuildMenu(bool forFingers);    // its rows, the lower one first
    bool MakeRoom(const std::vector<Ref<Box>>& bars);            // for these, the widest first; whether it had to go up

    // For fingers.
    static constexpr float MobileMenuScale = 1.35f;
    void Show(bool open, bool aboveWindows);
    float HangFrom(float y);                      // below the top; returns where it ends
    static bool Covers(const Ref<Box>& piece);    // of the HUD, while it is open

    // For tests.
    size_t ButtonCount() const { return _rows[Main].Spots.size(); }
    static constexpr float MenuIconFill = 1.05f, ExtraIconFill = 1;    // of the ring
    struct RingFit {
        std::string Name;
        float Fill;
        Vec2 Offset, HitSize;
    };
    std::vector<RingFit> RingFits() const;
    std::string MenuBadges() const;

    void Update() override;

private:
    struct Spot {
        const PlayerAction* Action;
        Ref<Box> Place;
        Ref<Label> Name;    // for fingers
        bool Offered = true;
    };
    struct Row {
        Ref<Box> Rect;
        std::vector<Spot> Spots;
    };
    enum RowIndex { Main, Extra, RowCount };
    static constexpr float RowGap = 6;

    void BuildSpot(Row& row, std::string_view name, const PlayerAction& action);
    void BuildForFingers(Row& row);
    void Lay();
    void LayLine(Row& row, float pad, float step, float gap) const;
    void LayNamed(Row& row) const;

    Row _rows[RowCount];
    bool _forFingers = false;
    float _top = 0;
};

}
