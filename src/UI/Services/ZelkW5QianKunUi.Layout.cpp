/*
 * Builds a window with a copy column on the left and a grid of slots with three buttons on the
 * right. The buttons are made first, because their captions decide the widths of both columns and
 * of the window, and the rest is placed by those widths. All slots are made at once; Layout later
 * shows and arranges as many as are needed. The window ends up hidden.
 */
#include "UI/Services/ZelkW5QianKunUi.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkW5Ui::PlaceTL;
using ZelkW5Ui::Th;
namespace Kit = ZelkW5KitYapi;

namespace {

constexpr float Margin = 10;
constexpr bool Primary = true, Plain = false, Gold = true;

float Top() { return Kit::HeaderH() + 12; }

}

void ZelkW5QianKunUi::Build()
{
    // The width of 524 is provisional and is replaced once the captions have been measured.
    const Ref<ZelkUiWindow> window = Kit::Window(Scaled, "CIMELIA_SUPER_HATCH_DLG", {524, Height}, {0, 0.5f}, {0, 0.5f});
    WindowRect = &window->Rect();
    WindowRect->SetPosition({Th().safeEdge, 0});
    Kit::Header(window, "", "BN_CLOSE")->Clicked.Add([this] { Hide(); });
    // The header gets an empty title, and its label is looked up here so that the text can be set
    // later. It has to follow Header, which makes the plate.
    _title = WindowRect->MyNode().FindChild("W5Plaka")->FindBelow<Label>();

    // Makes a button at 0, 0 with its click bound to a method of this window; its real place is
    // set after the columns have been measured.
    const auto button = [this](std::string_view name, uint32_t caption, bool primary, void (ZelkW5QianKunUi::*click)()) {
        return Kit::Button(WindowRect, name, ZelkW5Wording::Text(caption).Shown(), primary, std::bind_front(click, this), 0, 0);
    };
    CopyButton = button("bn_copy", CopyCaption, Primary, &ZelkW5QianKunUi::ClickCopy);
    StartButton = button("BN_Start_hatch", StartCaption, Primary, &ZelkW5QianKunUi::ClickStart);
    BackButton = button("bn_back_bag", BackCaption, Plain, &ZelkW5QianKunUi::ClickBack);
    DestroyButton = button("bn_destroy_bag", DestroyCaption, Plain, &ZelkW5QianKunUi::ClickDestroy);

    const float left = std::max(Kit::CommonWidth({CopyButton}), MinLeftW);
    const float right = std::max(Kit::CommonWidth({StartButton, BackButton, DestroyButton}), GridW);
    // Three margins: left of, between and right of the columns. Columns of 150 and 300 give 150 +
    // 30 + 300 = 480, and the grid starts at 170.
    WindowRect->SetSize({left + 3 * Margin + right, Height});
    BuildCopyColumn(left);

    _grid = ZelkW5Ui::TL("pet_hatch_dlg", WindowRect, left + 2 * Margin, Top(), right, 260);
    for (int32_t x = 0; x < MaxSlots; x++) {
        SoulCell& slot = _slots[size_t(x)];
        slot =
            SoulCell::Framed(_grid, Base::Format("Birth_Icon_{0}", x), {}, std::bind_front(&ZelkW5QianKunUi::ClickSlot, this, x),
                             std::bind_front(&ZelkW5QianKunUi::Hover, this, x));
        slot.AddHatching();
        // Lies 1 inside the frame on each side and starts disabled.
        _tints[size_t(x)] = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Uygunluk", slot.frame, 1, 1, 1, 1), Color());
        _tints[size_t(x)]->SetEnabled(false);
    }
    // Both calls read the width of _grid, so they must come after it has been made.
    PlaceButtons(left + 2 * Margin);
    Layout(GridCount());
    WindowRect->SetActive(false);

    KeepDressed();
    CloseOnEscape([this] { return Shown(); }, [this] { Hide(); });
    Base::Log::Info("[W5-QIANKUN] kuruldu");
}

void ZelkW5QianKunUi::BuildCopyColumn(float width)
{
    const float top = Top(), buttonWidth = Kit::CommonWidth({CopyButton});
    // The column begins at Margin, so centring in it needs that added. Hover gets CopySlot where
    // the grid's slots pass their index.
    _copySlot = SoulCell::Framed(WindowRect, "copy_pos_icon", {(width - Kit::Slot) / 2 + Margin, top},
                                 std::bind_front(&ZelkW5QianKunUi::ClickCopySlot, this),
                                 std::bind_front(&ZelkW5QianKunUi::Hover, this, CopySlot));
    _wuXing = Kit::Label(WindowRect, "copy_wuxing", Margin, top + 43, width, 18, Align::Midline, Gold);
    PlaceTL(CopyButton->Rect(), (width - buttonWidth) / 2 + Margin, top + 65, buttonWidth, Kit::BtnH);

    Kit::Label(WindowRect, "copy_name", Margin, top + 105, width, 20)->SetText(ZelkW5Wording::Text(CopyNameText));
    for (size_t i = 0; i < _rows.size(); i++) {
        // Rows are 20 apart from 127 on and the next heading stands at 235, so five fit, ending at
        // 227; a sixth would run into it.
        _rows[i] = Kit::Label(WindowRect, Base::Format("copy_info_{0}", i), Margin, top + 127 + 20 * float(i), width, 20);
        _rows[i]->SetAutoSize(10, Th().sizeSecondary);
    }

    Kit::Label(WindowRect, "expt_title", Margin, top + 235, width, 20, Align::MidlineLeft, Gold)
        ->SetText(ZelkW5Wording::Text(ExplainTitleText));
    // The height is what remains down to Margin above the window's lower edge, so the box follows
    // Height.
    const Ref<Label> explanation =
        Kit::Label(WindowRect, "expt_info", Margin, top + 257, width, Height - Margin - (top + 257), Align::TopLeft);
    explanation->SetColor(Th().txt2);
    explanation->SetWrap(true);
    explanation->SetText(ZelkW5Wording::Text(ExplainText));
}

// In one row where they fit, else one above the other.
void ZelkW5QianKunUi::PlaceButtons(float left)
{
    constexpr float lowest = 542;
    const float gap = ZelkW5Mobil::On() ? 22 : 8;
    const std::vector buttons = {StartButton, BackButton, DestroyButton};
    // Starts at minus one gap because the loop adds a gap for each button, and three buttons have
    // only two between them. Widths of 80 with a gap of 8 give -8 + 3 * 88 = 256.
    float together = -gap;
    for (const auto& button : buttons)
        together += Kit::CommonWidth({button}) + gap;

    // In a row the buttons are placed from the right, so the first in the list ends up rightmost.
    // In a stack y starts two steps higher, which brings the third button down to lowest.
    float right = left + _grid->Width(), y = lowest - 2 * (Kit::BtnH + gap);
    for (const auto& button : buttons) {
        if (together <= _grid->Width()) {
            const float width = Kit::CommonWidth({button});
            PlaceTL(button->Rect(), right - width, lowest, width, Kit::BtnH);
            right -= width + gap;
        } else {
            const float width = Kit::CommonWidth(buttons);
            PlaceTL(button->Rect(), left + (_grid->Width() - width) / 2, y, width, Kit::BtnH);
            y += Kit::BtnH + gap;
        }
    }
}

void ZelkW5QianKunUi::Layout(int32_t count)
{
    // The arrangement depends only on the count once the grid has its width, so the same count
    // again needs no work.
    if (std::exchange(_laidOut, count) == count)
        return;
    // Fewer than 20 slots stand in four columns and a full set in six. With 20 there are five,
    // given a larger MaxSlots, and index 7 goes to column 7 % 5 = 2 in row 7 / 5 = 1.
    const int32_t columns = count < 20 ? 4 : count < MaxSlots ? 5 : 6;
    // The last column counts with the width of a slot and not a whole Pitch, so the space after it
    // does not push the grid off centre.
    const float left = (_grid->Width() - (float(columns - 1) * Pitch + Kit::Slot)) / 2;
    for (int32_t i = 0; const SoulCell& slot : _slots) {
        slot.frame->SetActive(i < count);
        PlaceTL(slot.frame, left + float(i % columns) * Pitch, float(i / columns) * Pitch);
        i++;
    }
}

}
