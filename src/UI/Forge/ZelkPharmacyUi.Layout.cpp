/*
 * Builds the production window once: recipe rows and page buttons on the left, details, result
 * line and the produce button on the right. The handlers only call Select, Scroll, ComposeSelected
 * and Toggle, and the texts stay empty until Refresh fills them.
 */
#include "UI/Forge/ZelkPharmacyUi.h"
#include "Engine/Ui/Button.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5OldBoxes.h"

namespace Zelk::UI {

void ZelkPharmacyUi::BuildWindow()
{
    using ZelkUiKit::PlacedButton, ZelkUiKit::Rect, ZelkUiKit::Text;

    UsePanel("UretimPenceresi", {0.5f, 0.5f}, {0, 20}, {640, 440});
    Title = Text(Rect("Baslik", Win, TopLeft, TopRight, {0.5f, 1}, {0, -10}, {0, 24}), "ÜRETİM", 18, ZelkUiKit::OptionColor,
                 Align::Center);
    PlacedButton(Win, "Kapat", {TopRight, {-8, -8}, {66, 22}}, [this] { Toggle(); });

    // The list keeps a height of 24 times MostRows whatever the row count. With RowCount() equal
    // to MostRows the pitch is 24, with half as many rows it is 48.
    const float pitch = 24.0f * float(MostRows) / float(RowCount());
    for (int32_t k = 0; k < RowCount(); k++) {
        const Ref<Box> box =
            Rect("Tarif" + std::to_string(k), Win, TopLeft, TopLeft, TopLeft, {12, -44 - pitch * float(k)}, {260, pitch - 2});
        // _rows is indexed and not grown here, so it must already hold RowCount() entries.
        Row& row = _rows[size_t(k)];
        row.Ground = box->Add<Image>();
        row.Text = Text(ZelkUiKit::Stretch("Yazi", box, 6, 0, 4, 0), "", 12, Color(), Align::MidlineLeft);
        row.Text->SetWrap(false);
        row.Text->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        const Ref<Button> button = box->Add<Button>();
        button->SetTransition(Selectable::Transition::None);
        // _first is read at the click, not when the row is built, so the same button picks the
        // right recipe on any page.
        button->Clicked.Add([this, k] { Select(_first + k); });
    }
    // Both buttons move by a full page; Scroll stops them at the ends.
    PlacedButton(Win, "<", {BottomLeft, {12, 14}, {30, 22}}, [this] { Scroll(-RowCount()); });
    PlacedButton(Win, ">", {BottomLeft, {242, 14}, {30, 22}}, [this] { Scroll(RowCount()); });
    _page = Text(Rect("Sayfa", Win, BottomLeft, BottomLeft, BottomLeft, {46, 14}, {192, 22}), "", 12, {0.7f, 0.7f, 0.7f, 1},
                 Align::Center);

    _detail = Text(Rect("Ayrinti", Win, TopLeft, TopRight, TopLeft, {288, -44}, {-300, 290}), "", 13, Color(), Align::TopLeft);
    _produce = PlacedButton(Win, "Üret", {BottomRight, {-14, 50}, {110, 28}}, [this] { ComposeSelected(); });
    _info = Text(Rect("Bilgi", Win, BottomLeft, BottomRight, BottomLeft, {288, 14}, {-300, 30}), "", 12, {0.62f, 0.84f, 1, 1},
                 Align::TopLeft);
    ZelkPanelWindowKit::UseGameFont(&MyNode());
    ZelkW5OldBoxes::Drawn(*this, Title, {Win});
}

}
