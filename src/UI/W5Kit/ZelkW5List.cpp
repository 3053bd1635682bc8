/*
 * Shows one row per entry, made on demand and hidden, not destroyed, when the count falls.
 * SetCount drives the rest: it makes missing rows, has Bind write those in use, paints them
 * against the selection and sets the height that can be scrolled. A click goes to Select, which
 * repaints the old and the new row and raises Changed. Bind has to be set before SetCount, or the
 * rows keep the text they had.
 */
#include "UI/W5Kit/ZelkW5List.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

Ref<ZelkW5List> ZelkW5List::Create(const Ref<Box>& box, float rowH)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    ZelkW5Ui::Img(box, Color{0, 0, 0, look.listAlpha});
    const Ref<ZelkW5List> list = box->Add<ZelkW5List>();
    list->_rowH = rowH > 0 ? rowH : look.rowH;
    Ref<Engine::Ui::ScrollView> scroll;
    list->_content = ZelkW5Ui::ScrollView(box, scroll, list->_rowH, true);
    return list;
}

void ZelkW5List::AddRow()
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    Row& row = _rows.emplace_back();
    row.index = int(_rows.size()) - 1;
    row.rect = ZelkW5Ui::TopStrip("Satir" + std::to_string(row.index), _content, 0, 0, _rowH * float(row.index), _rowH - 1);
    row.bg = ZelkW5Ui::Img(row.rect, look.win ? look.win->rowBg : nullptr, {1, 1, 1, look.rowAlpha});
    row.stripe = ZelkW5Ui::Img(ZelkW5Ui::R("Serit", row.rect, {0, 0.5f}, {}, {3, _rowH - 4}, {0, 0.5f}), look.cinnabar);
    row.text = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", row.rect, 10, 0, 6, 0), "", look.sizeSecondary, look.txt);
    row.text->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    row.button = MakeClickable(row.rect, [this, index = row.index] { Select(index); });
    row.rect->Add<ZelkW5HoverRelay>();
}

void ZelkW5List::SetCount(int n)
{
    // Set before the rows are written, so that a Select called from within Bind is checked against
    // the new count.
    Count = n;
    while (int(_rows.size()) < n)
        AddRow();
    for (size_t i = 0; i < _rows.size(); i++) {
        const bool used = int(i) < n;
        _rows[i].rect->SetActive(used);
        if (!used)
            continue;
        if (Bind)
            Bind(_rows[i], int(i));
        Paint(int(i));
    }
    _content->SetHeight(_rowH * float(n) + 2);
    // Dropped without raising Changed. That it happens after the painting does no harm: an index
    // of n or more matches none of the rows painted above.
    if (Selected >= n)
        Selected = -1;
}

void ZelkW5List::Paint(int i)
{
    if (i < 0 || i >= int(_rows.size()))
        return;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const bool selected = i == Selected;
    const Row& row = _rows[size_t(i)];
    row.stripe->SetEnabled(selected);
    if (look.win)
        row.bg->SetSprite(selected ? look.win->rowActive : look.win->rowBg);
    row.text->SetColor(selected ? look.goldHi : look.txt);
}

void ZelkW5List::Select(int i, bool notify)
{
    // An index past the end, such as 5 of 5, clears the selection. Paint passes over the -1 on
    // either side of the change.
    const int before = std::exchange(Selected, i < Count ? i : -1);
    Paint(before);
    Paint(Selected);
    if (notify)
        Changed.Raise(Selected);
}

}
