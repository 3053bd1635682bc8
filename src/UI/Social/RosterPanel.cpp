#include "UI/Social/RosterPanel.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::RosterPanel {

using ZelkW5Ui::Stretch;
using ZelkW5Ui::TopStrip;

namespace {

constexpr float RowStep = 26;
constexpr Color Chosen{0.55f, 0.4f, 0.15f, 1};

}

Ref<Label> Line(const Ref<Box>& box, std::string_view text, float size, const Color& color, Align align)
{
    const Ref<Label> label = ZelkUiKit::Text(box, text, size, color, align);
    label->SetWrap(false);
    return label;
}

Ref<InputField> Field(const Ref<Box>& box, std::string_view hint, int limit, Align align)
{
    ZelkUiKit::Panel(box, {0, 0, 0, 0.55f}, /*frame*/ false);
    const float inset = align == Align::TopLeft ? 2 : 1;
    const Ref<Box> area = Stretch("Alan", box, 4, inset, 4, inset);
    area->Add<Engine::Ui::RectMask>();
    const Ref<InputField> field = box->Add<InputField>();
    field->SetPlaceholder(Line(Stretch("Ipucu", area), hint, 13, White.WithAlpha(0.35f), align));
    field->SetTextLabel(Line(Stretch("Metin", area), "", 13, White, align));
    field->CharacterLimit = limit;
    return field;
}

void MarkTab(const Ref<Button>& tab, bool chosen)
{
    tab->Target()->SetColor((chosen ? Chosen : Color{0.2f, 0.16f, 0.12f, 1}).WithAlpha(0.9f));
}

std::string ClassName(uint8_t profession) { return profession == UINT8_MAX ? "" : ZelkLoginUi::ClassName(profession); }

void List::Build(const Ref<Box>& view, std::function<void(uint32_t)> clicked)
{
    _clicked = std::move(clicked);
    ZelkUiKit::Panel(view, {0, 0, 0, 0.35f}, /*frame*/ false);
    view->Add<Engine::Ui::RectMask>();
    _content = TopStrip("Icerik", view, 0, 0, 0, 0);
    const auto scroll = view->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(_content);
    scroll->Step = 24;
}

void List::AddView()
{
    const size_t index = _views.size();
    const Ref<Box> box = TopStrip("Satir" + std::to_string(index), _content, 3, 3, RowStep * float(index) + 2, 24);
    _views.push_back(
        {ZelkUiKit::Panel(box, White, /*frame*/ false), Line(Stretch("Ad", box, 8, 0, 4, 0), "", 13, White, Align::MidlineLeft)});
    ZelkPanelWindowKit::UseGameFont(&box->MyNode());
    MakeClickable(box, [this, index] {
        if (_views[index].Id != 0)
            _clicked(_views[index].Id);
    });
}

void List::Show(const std::vector<Row>& rows, uint32_t selected)
{
    while (_views.size() < rows.size())
        AddView();
    for (size_t i = 0; i < _views.size(); i++) {
        View& view = _views[i];
        view.Ground->Box().SetActive(i < rows.size());
        if (i >= rows.size())
            continue;
        view.Id = rows[i].Id;
        view.Text->SetText(rows[i].Text);
        view.Ground->SetColor(view.Id != 0 && view.Id == selected ? Chosen.WithAlpha(0.6f) : Color{0.15f, 0.12f, 0.1f, 0.5f});
    }
    _content->SetHeight(RowStep * float(rows.size()) + 4);
}

}
