/*
 * Holds the layout numbers, the state and the read-outs of a window that reports a fight's result.
 * Its event handlers fill labels and rows made once in Build, and the getters read the texts back
 * from those widgets rather than from a second copy.
 */
#pragma once

#include "Protocol/Game/Contest/OccupyMessages.h"
#include "UI/W5Kit/ZelkW5Columns.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::Social {
class ZelkOccupy;
}

namespace Zelk::UI {

/// How the fight for a territory ended: the player's own figures, and the best fifteen.
class ZelkW5OccupyResultUi : public ZelkW5Feature<ZelkW5OccupyResultUi> {
public:
    // These depend on each other: headings are 20 high, so they end at 133 + 20 = 153, just above
    // the list at 154, and the list ends at 21 + 621 = 642, inside the width of 659.
    static constexpr float W = 659, H = 473, RowH = 19, ListX = 21, ListY = 154, ListW = 621, HeadY = 133;
    static constexpr int32_t MaxRows = 15;
    static constexpr uint32_t NotListed = 92158;

    static inline std::function<std::string()> SelfName;    // unset: the own character's
    static bool Ready(const ZelkGameUi&);
    static uint32_t ProfessionTextId(int32_t p);
    static int32_t RankOf(const std::vector<Protocol::Game::OccupyScoreRow>& rows,
                          std::string_view self);    // from 1; -1: not there
    ZelkW5OccupyResultUi();

    void Build() override;
    void Update() override { _occupy.Now(); }

    void OnResult(uint16_t kind);
    void OnScoreList();
    void OnPersonal(uint16_t kills, uint16_t deaths, uint16_t score);
    void Hide() { ZelkW5Pieces::SetShown(WindowRect, false); }
    void Close() { Hide(); }

    Ref<Box> WindowRect;
    double OpenedAt = -1;
    uint16_t LastKind = 0;
    int32_t RowsShown = 0, Shows = 0;
    bool Open() const { return ZelkW5Pieces::IsShown(WindowRect); }
    std::vector<Ref<Box>> HitPanels() const { return ZelkW5Pieces::ShownOf({WindowRect}); }
    std::string Person(int32_t i) const { return Caption("LB_PERSON_" + std::to_string(i)); }    // from 1
    // The bound is RowsShown, not MaxRows, so text left in a hidden row from an earlier result is
    // not returned.
    std::string Row(int32_t i) const { return i >= 0 && i < RowsShown ? _rows[size_t(i)].second.Joined() : ""; }
    std::string Caption(std::string_view name) const;

private:
    // Indexes _own; the order must stay that of the Figures table in BuildPersonal.
    enum Figure : size_t { Score, Kills, Deaths, Place };

    void BuildPersonal(float top);
    void BuildTable();
    void ShowRows(int32_t count);

    ZelkW5Follower<Social::ZelkOccupy> _occupy;
    std::array<Ref<Label>, 4> _own;
    std::array<std::pair<Ref<Box>, ZelkW5Cells>, MaxRows> _rows;
};

}
