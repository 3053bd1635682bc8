/*
 * Fills and paints the list of things to find and answers its clicks. A kind tab leads to
 * FillList, which asks ZelkFindPath for the rows of the shown scene and writes them into a pool of
 * row widgets that grows but doesn't shrink. ListRows holds what is listed now and _rows may be
 * longer, so a row index is tested against ListRows before it is used.
 */
#include "UI/Map/ZelkW5MapWin.h"
#include "Base/Text.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Map/ZelkWorldMapUi.h"

// The list beside the map: who and what can be found in the scene that is shown.

namespace Zelk::UI {

namespace ZelkFindPath = Zelk::World::ZelkFindPath;

void ZelkW5MapWin::SelectListKind(int32_t k)
{
    // FillList indexes ListKinds without a check, so the range is kept here: with four kinds, 7
    // becomes 3 and -2 becomes 0.
    ListKind = std::clamp(k, 0, int32_t(ListKinds.size()) - 1);
    PaintKinds();
    FillList();
}

void ZelkW5MapWin::PaintKinds()
{
    for (size_t i = 0; i < _kinds.size(); i++) {
        const bool isSelected = int32_t(i) == ListKind;
        _kinds[i].bg->SetColor(isSelected ? ZelkW5Skin::Gold.WithAlpha(0.25f) : Color{0, 0, 0, 0.5f});
        // Where the skin has the picture, Sl overwrites the colour just set; otherwise the plain
        // colour remains.
        Sl(_kinds[i].bg, isSelected ? "sekme_on" : "sekme_n");
        _kinds[i].label->SetColor(isSelected ? ZelkW5Skin::GoldHi : ZelkW5Skin::TextDim);
    }
}

void ZelkW5MapWin::FillList()
{
    if (!_listContent || !Legacy)
        return;
    // ShowEnemyPos compares this count to learn whether the list has already been filled.
    ListFills++;
    ListScene = Legacy->ShownScene();
    ListRows = ZelkFindPath::List(ListKinds[size_t(ListKind)], *ListScene, /*sortNpcs*/ true);
    EnsureRows(ListRows.size());
    for (size_t i = 0; i < _rows.size(); i++) {
        // Pooled rows beyond the list are switched off, and their hover plates too, or a plate
        // could still be lit when its row is used again.
        _rows[i].rt->SetActive(i < ListRows.size());
        if (i < ListRows.size())
            _rows[i].text->SetText(ZelkFindPath::MapText(ListRows[i]));
        else
            _rows[i].hover->SetEnabled(false);
    }
    _listContent->SetHeight(float(ListRows.size()) * RowH + 2);
    _listScroll->SetVerticalPosition(1);
    SelectRow(-1);
}

void ZelkW5MapWin::SelectRow(int32_t i)
{
    // -1 clears the selection: as size_t it is larger than any row index.
    SelectedRow = i;
    for (size_t each = 0; each < _rows.size(); each++) {
        const bool isSelected = each == size_t(i) && each < ListRows.size();
        _rows[each].sel->SetEnabled(isSelected);
        _rows[each].accent->SetEnabled(isSelected);
        _rows[each].text->SetColor(isSelected ? ZelkW5Skin::GoldHi : ZelkW5Skin::Text);
    }
}

void ZelkW5MapWin::ClickListRow(int32_t i)
{
    // The cast turns away negative indexes as well.
    if (size_t(i) >= ListRows.size())
        return;
    const ZelkFindPath::Row row = ListRows[size_t(i)];
    if (!Legacy->OwnScene()) {
        LastListGo = std::to_string(ZelkFindPath::GoToSceneText);
        const std::string text =
            Base::Replace(Game::ZelkTexts::Get(ZelkFindPath::GoToSceneText), "%s", ZelkMainHud::SceneName(*ListScene, ""));
        ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "harita", text, "11546:P1-3");
    } else if (!ZelkFindPath::InRange(row)) {
        LastListGo = "aralık dışı";
    } else {
        LastListGo = Legacy->GoTo(float(row.X), float(row.Z)) ? Base::Format("yol → ({0}, {1})", row.X, row.Z) : "yol yok";
    }
}

std::string ZelkW5MapWin::KindLabel(size_t i) const { return KindRect(i) ? _kinds[i].label->ShownText() : ""; }
std::string ZelkW5MapWin::RowText(size_t i) const { return RowRect(i) ? _rows[i].text->ShownText() : ""; }
bool ZelkW5MapWin::RowHovered(size_t i) const { return RowRect(i) && _rows[i].hover->Enabled(); }

}
