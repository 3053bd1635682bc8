/*
 * Lays out both halves of a trade from one set of measures and one Side record per half, index 0
 * for the partner and 1 for the player. Each record pairs its slots with cells of the legacy
 * trade, and the class keeps references to that trade and to the window around both halves. The
 * accessors read the records and change nothing.
 */
#pragma once

#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

class ZelkTradeCell;
class ZelkTradeUi;
class ZelkW5MoneyRow;

/// The trade of the second generation: the partner's half above, the player's below. It takes over the legacy window's cells
/// and buttons, and opens and closes with it.
class ZelkW5TradeWin final : public ZelkW5HostedWin {
public:
    static constexpr float Slot = 50, Gap = 4, ColGap = 14, HeadH = 34, BodyGap = 8, BtnGap = 4, MoneyH = 30, MoneyGap = 6,
                           SideGap = 22, OkW = 132, BoxScale = 1.25f;
    // GridW and GridH hold five by two slots: 5 * 54 - 4 = 266 and 2 * 54 - 4 = 104. They are
    // written out, so a new Slot or Gap needs them changed by hand. ColX is 298 and ColW 164,
    // which ends the column at 462, 18 short of the right edge.
    static constexpr float Width = 480, Pitch = Slot + Gap, GridW = 266, GridH = 104, Inner = Width - 36,
                           ColX = GridW + 18 + ColGap, ColW = Width - 18 - ColX, BtnH = 36, BodyH = 116, SideH = 236, Top = 68,
                           Height = 580;
    static constexpr Color CurtainColor{0, 1, 145 / 255.0f, 0.0194f};
    // Side 0 begins at 68 and side 1 at 236 + 22 + 68 = 326. The lower one ends at 562, which
    // leaves 18 below it in the Height of 580.
    static constexpr float SideY(int32_t side) { return (SideH + SideGap) * float(side) + Top; }

    static std::unique_ptr<ZelkW5TradeWin> Build(ZelkW5Windows& host);
    static std::unique_ptr<ZelkW5TradeWin> Create(const Ref<Box>& parent, const Ref<ZelkTradeUi>& legacy,
                                                  const Ref<ZelkW5Windows>& host);
    ~ZelkW5TradeWin() override;

    struct Side {
        Ref<Image> band, curtain, pointPlate;
        Ref<Label> caption, name, point;
        Ref<ZelkW5SlotGrid> grid;
        Ref<ZelkW5MoneyRow> money;
        std::vector<std::pair<Ref<ZelkW5Slot>, Ref<ZelkTradeCell>>> cells;
    };
    Ref<ZelkTradeUi> Legacy;
    Ref<ZelkW5Window> Win;
    std::array<Side, 2> Sides;    // the partner's, the player's
    // std::less<> lets a string_view be looked up without making a string of it first.
    std::map<std::string, Ref<ZelkW5Button>, std::less<>> Buttons;
    int32_t SlotsAdopted = 0;
    bool CloseIsTextless = false;

    Ref<Box> Rect() const;
    Ref<Image> PeerCurtain() const { return Sides[0].curtain; }
    Ref<Image> MyCurtain() const { return Sides[1].curtain; }
    // As in the other accessors with an index, at() throws std::out_of_range for anything but 0
    // and 1.
    Ref<ZelkW5SlotGrid> Grid(size_t side) const { return Sides.at(side).grid; }
    Ref<Label> NameLabel(size_t side) const { return Sides.at(side).name; }
    Ref<Label> SideCaption(size_t side) const { return Sides.at(side).caption; }
    Ref<ZelkW5MoneyRow> MoneyRow(size_t side) const { return Sides.at(side).money; }
    Ref<Label> PointLabel(size_t side) const { return Sides.at(side).point; }
    bool IsOn(std::string_view button) const;
    void Dress();
    void Tick() override;
    Ref<Box> HitRect() const override;

private:
    void BuildSide(bool mine, const Ref<ZelkW5Tooltip>& tip);
    void AdoptButtons(bool mine);
    void DressBox(const Ref<Box>& box);
    void Look(const char* button, bool on);

    std::map<std::string, bool, std::less<>> _on;
    bool _wasOpen = false;
};

}
