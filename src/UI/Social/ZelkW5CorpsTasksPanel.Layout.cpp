/*
 * Builds the fixed parts of the guild tasks panel: the weekly goal across the top, the daily board
 * below it, the column beside the board, and a message that can take the board's place. Most texts
 * start empty and are written by Refresh. Buttons and tier cells lead to the panel's handlers,
 * which pass requests to the module through Act. The widths are settled before any part is made,
 * because the builders read them once.
 */
#include "UI/Social/ZelkW5CorpsTasksPanel.h"

#include "Features/Season/ZelkTalvorCorps.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using namespace TalvorPieces;

Ref<ZelkW5CorpsTasksPanel> ZelkW5CorpsTasksPanel::Build(const Ref<Box>& parent, std::function<Module*()> module,
                                                        std::function<Social::ZelkGuild*()> guild)
{
    const Ref<ZelkW5CorpsTasksPanel> panel = parent->Add<ZelkW5CorpsTasksPanel>();
    panel->Rect = parent;
    // Kept as functions and asked anew on each Refresh, so the panel can be built before the
    // module is there.
    panel->_module = std::move(module);
    panel->_guild = std::move(guild);
    // The width members fit a panel of 852; on mobile the difference is shared out. This has to
    // precede the builders, which would otherwise place their parts by the old widths.
    if (ZelkW5Mobil::On())
        panel->Widen(parent->Width() - 852);
    panel->BuildGoal();
    panel->BuildBoard();
    panel->BuildState();
    panel->BuildSide();
    return panel;
}

void ZelkW5CorpsTasksPanel::Widen(float more)
{
    _barW += 0.1f * more;
    _tierStep += 0.9f * more / float(Tiers.size());
    _listW += 0.8f * more;
    _sideW += 0.2f * more;
}

void ZelkW5CorpsTasksPanel::BuildGoal()
{
    const ZelkW5Theme& look = Th();
    _goal = Plate(Area(Rect, "HaftalikHedef", {0, 0, Rect->Width(), 150}), 0.82f);
    ArtIcon(Area(_goal, "Simge", {12, 9, 30, 30}), "ikon_veldran_gorevi");
    Caption(_goal, "Baslik", {50, 10, 300, 26}, Up(TalvorCorpsTexts::T("GOAL")),
            {.size = 16, .color = look.goldHi, .spacing = 3});
    _weekLeft = Caption(_goal, "HaftaSonu", {_barW - 210, 12, 226, 22}, "", {.color = look.goldHi, .align = Align::MidlineRight});
    _points = Caption(_goal, "Puan", {BarX, 40, _barW, 20}, "", {.size = 14, .color = look.txt});
    _bar = GoldBar(Area(_goal, "Cubuk", {BarX, 66, _barW, 14}));
    // All marks start at the left end of the bar; FillGoal moves each to its points.
    for (size_t i = 0; i < _marks.size(); i++) {
        const std::string number = std::to_string(i + 1);
        _marks[i] = {Patch(_goal, "Isaret" + number, {BarX, 62, 2, 22}, look.goldHi),
                     Caption(_goal, "IsaretYazi" + number, {BarX, 84, 110, 18}, "", {.size = 12, .color = look.txt2})};
    }
    _my = Caption(_goal, "Katkim", {BarX, 108, _barW, 34}, "", {.color = look.txt, .align = Align::TopLeft, .wraps = true});
    // Cells are 8 narrower than their step, which leaves the space between them. The callback uses
    // the tier number the cell hands over, not the loop index.
    for (uint8_t i = 0; i < Tiers.size(); i++)
        Tiers[i] = ZelkW5CorpsTierCell::Create(_goal, i, {BarX + _barW + 10 + _tierStep * float(i), 8}, _tierStep - 8,
                                               [this](uint8_t tier) { OnTier(tier); });
}

void ZelkW5CorpsTasksPanel::BuildBoard()
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> board = Area(Rect, "GunlukTahta", {0, 158, _listW, 272});
    _boardHead = Area(board, "Ust", {0, 0, _listW, 28});
    Caption(_boardHead, "Baslik", {6, 0, 150, 28}, Up(TalvorCorpsTexts::T("BOARD")),
            {.size = 14, .color = look.gold, .spacing = 3});
    const float headingW = ZelkW5Mobil::On() ? 184 : 150;
    // Fills what is left between the heading and the countdown, which begins 194 before the right
    // edge.
    _boardSub = Caption(_boardHead, "Alt", {headingW, 0, _listW - 194 - headingW, 28}, "", {.color = look.txt2});
    _dayLeft =
        Caption(_boardHead, "YeniTahta", {_listW - 194, 0, 190, 28}, "", {.color = look.goldHi, .align = Align::MidlineRight});
    // Also sets _scroll, which ScrollBoard needs. Rows are later added to _content, whose height
    // FillRows sets.
    _content = ZelkW5Ui::ScrollView(Area(board, "Liste", {-10, 30, _listW + 24, 242}), _scroll, 40, /*fromTop*/ true);
}

void ZelkW5CorpsTasksPanel::BuildState()
{
    // Only a first place: Rebuild moves the box, depending on whether there is a board.
    _state = Area(Rect, "Durum", {0, 218, _listW, 140});
    _stateText = StateLine(_state, 0, 60);
    _retry = PrimaryButton(_state, "TekrarDene", TalvorTexts::T("RETRY"), {232, 70}, [this] { Act(&Module::RequestInfo); }, 140);
}

void ZelkW5CorpsTasksPanel::BuildSide()
{
    // Leaves 12 free on either side of the column.
    const float inner = _sideW - 24;
    const ZelkW5Theme& look = Th();
    _side = Plate(Area(Rect, "Yan", {_listW + 12, 158, _sideW, 272}), 0.82f);
    Caption(_side, "Baslik", {12, 4, 210, 24}, Up(TalvorCorpsTexts::T("TOP")), {.color = look.gold, .spacing = 3});
    for (size_t i = 0; i < _top.size(); i++) {
        const float y = 30 + 21 * float(i);
        // The name ends at inner - 50, exactly where the value begins, so a long name is cut
        // before it can run into the points.
        _top[i] = {Caption(_side, "Ad" + std::to_string(i), {12, y, inner - 62, 20}, "", {.color = look.txt, .cut = true}),
                   Caption(_side, "Deger" + std::to_string(i), {inner - 50, y, 62, 20}, "",
                           {.color = look.goldHi, .align = Align::MidlineRight})};
    }
    // Shares the place of the first entries; FillSide shows it only when the list of contributors
    // is empty.
    _topEmpty = Caption(_side, "Bos", {12, 30, inner, 40}, TalvorCorpsTexts::T("TOP_EMPTY"),
                        {.size = 12, .color = look.txt2, .align = Align::TopLeft, .wraps = true});
    _refresh = GhostButton(_side, "Yenile", TalvorCorpsTexts::T("REFRESH"), {12, RefreshY}, [this] { OnRefresh(); }, inner);
    ZelkW5HoverTip::On(_refresh->Rect(), [] { return TalvorCorpsTexts::T("REFRESH_TIP"); });
    _refreshNote =
        Caption(_side, "YenileNot", {12, 172, inner, 18}, "", {.size = 12, .color = look.txt2, .align = Align::Midline});
    // FillSide moves this up to the button's place when no button is offered.
    _result =
        Caption(_side, "Sonuc", {12, ResultY, inner, 60}, "", {.color = look.cinnabar, .align = Align::TopLeft, .wraps = true});
}

}
