#include "Engine/Ui/Button.h"
#include "UI/Forge/ZelkPharmacyUi.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"

namespace Zelk::UI {

void ZelkPharmacyUi::BuildWindow()
{
    using ZelkUiKit::PlacedButton, ZelkUiKit::Rect, ZelkUiKit::Text;
    constexpr Vec2 topLeft{0, 1}, topRight{1, 1}, bottomLeft{0, 0}, bottomRight{1, 0};

    UsePanel("UretimPenceresi", {0.5f, 0.5f}, {0, 20}, {640, 440});
    Title = Text(Rect("Baslik", Win, topLeft, topRight, {0.5f, 1}, {0, -10}, {0, 24}), "ÜRETİM", 18, ZelkUiKit::OptionColor,
                 Align::Center);
    PlacedButton(Win, "Kapat", {topRight, {-8, -8}, {66, 22}}, [this] { Toggle(); });

    for (int32_t k = 0; k < RowCount; k++) {
        const Ref<Box> box =
            Rect("Tarif" + std::to_string(k), Win, topLeft, topLeft, topLeft, {12, -44 - 24 * float(k)}, {260, 22});
        Row& row = _rows[size_t(k)];
        row.Ground = box->Add<Image>();
        row.Text = Text(ZelkUiKit::Stretch("Yazi", box, 6, 0, 4, 0), "", 12, Color(), Align::MidlineLeft);
        row.Text->SetWrap(false);
        row.Text->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        const Ref<Button> button = box->Add<Button>();
        button->SetTransition(Selectable::Transition::None);
        button->Clicked.Add([this, k] { Select(_first + k); });
    }
    PlacedButton(Win, "<", {bottomLeft, {12, 14}, {30, 22}}, [this] { Scroll(-RowCount); });
    PlacedButton(Win, ">", {bottomLeft, {242, 14}, {30, 22}}, [this] { Scroll(RowCount); });
    _page = Text(Rect("Sayfa", Win, bottomLeft, bottomLeft, bottomLeft, {46, 14}, {192, 22}), "", 12, {0.7f, 0.7f, 0.7f, 1},
                 Align::Center);

    _detail = Text(Rect("Ayrinti", Win, topLeft, topRight, topLeft, {288, -44}, {-300, 290}), "", 13, Color(), Align::TopLeft);
    _produce = PlacedButton(Win, "Üret", {bottomRight, {-14, 50}, {110, 28}}, [this] { ComposeSelected(); });
    _info = Text(Rect("Bilgi", Win, bottomLeft, bottomRight, bottomLeft, {288, 14}, {-300, 30}), "", 12, {0.62f, 0.84f, 1, 1},
                 Align::TopLeft);
    ZelkPanelWindowKit::UseGameFont(&MyNode());
}

}
