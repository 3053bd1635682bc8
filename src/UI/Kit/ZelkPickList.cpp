/*
 * Shows lines of text in a scrolling frame and reports the Id of the row that is clicked. Create
 * builds the frame, its mask and the scrolled content once; each Show then swaps the lines and
 * fills rows from a pool. A row knows only its index, so its text, its mark and its click all
 * depend on what _lines holds at that moment.
 */
#include "UI/Kit/ZelkPickList.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

float RowStep() { return ZelkW5Mobil::On() ? 48 : 26; }
constexpr Color Marked{0.55f, 0.4f, 0.15f, 0.6f}, Plain{0.15f, 0.12f, 0.1f, 0.5f};

}

Ref<ZelkPickList> ZelkPickList::Create(const Ref<Box>& window, float top, float bottom, std::function<void(int64_t)> picked)
{
    const Ref<Box> frame = ZelkW5Ui::Stretch("Liste", window, 12, top, 12, bottom);
    frame->Add<Image>()->SetColor({0, 0, 0, 0.35f});
    frame->Add<Engine::Ui::RectMask>();
    const Ref<ZelkPickList> list = frame->Add<ZelkPickList>();
    list->_picked = std::move(picked);
    list->_content = ZelkW5Ui::TopStrip("Icerik", frame, 0, 0, 0, 0);
    const Ref<Engine::Ui::ScrollView> scroll = frame->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(list->_content);
    scroll->Step = RowStep();
    return list;
}

ZelkPickList::Row ZelkPickList::MakeRow(size_t index)
{
    // Row 2 with a step of 26 begins at 2 * 26 + 2 = 54 and is 24 high, which leaves a gap of 2
    // before row 3 at 80.
    const Ref<Box> rect =
        ZelkW5Ui::TopStrip(Base::Format("Satir{0}", index), _content, 3, 3, RowStep() * float(index) + 2, RowStep() - 2);
    const Row row{rect, rect->Add<Image>(),
                  ZelkUiKit::Text(ZelkW5Ui::Stretch("Ad", rect, 8, 0, 8, 0), "", 13, Color(), Align::MidlineLeft)};
    row.Text->SetWrap(false);
    ZelkPanelWindowKit::UseGameFont(&rect->MyNode());
    // The index is captured, not the Id, because the same row serves other lines after the next
    // Show.
    MakeClickable(rect, [this, index] {
        if (const int64_t id = _lines.at(index).Id)
            _picked(id);
    });
    return row;
}

void ZelkPickList::Show(std::vector<Line> lines, int64_t markedId)
{
    _lines = std::move(lines);
    _rows.Show(_lines.size(), [&](Row& row, size_t i) {
        row.Text->SetText(_lines[i].Text);
        // Headings have Id 0 too, so a markedId of 0 must mark nothing.
        row.Ground->SetColor(_lines[i].Id != 0 && _lines[i].Id == markedId ? Marked : Plain);
    });
    _content->SetHeight(RowStep() * float(_lines.size()) + 4);
}

}
