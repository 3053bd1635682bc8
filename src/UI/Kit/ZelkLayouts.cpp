/*
 * Loads dialog templates by name and either places a live copy or reads from the template itself.
 * Place clones, translates and positions a dialog; the window it returns is then passed to
 * OnClick, SetText and Input, which find controls by name. These accept an unset window as well as
 * an unknown control, so callers can wire a dialog without checking each step. Control and
 * SpriteOf skip the cloning.
 */
#include "UI/Kit/ZelkLayouts.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"

namespace Zelk::UI::ZelkLayouts {

namespace {

std::shared_ptr<Engine::Template> Load(std::string_view dialog)
{
    // The name is the last part of the asset path: "MailDlg" loads "ZelkUI/Win/MailDlg".
    return Engine::Assets::Load<Engine::Template>(Base::Format("ZelkUI/Win/{0}", dialog));
}

}

bool Exists(std::string_view dialog) { return bool(Load(dialog)); }

Ref<ZelkUiWindow> Place(const Ref<Box>& parent, std::string_view dialog, Vec2 anchor, Vec2 offset)
{
    const auto layout = Load(dialog);
    if (!layout)
        return {};
    const Ref<Node> copy = layout->Clone(&parent->MyNode());
    copy->Name = dialog;
    // Inactive labels are meant to be reached too, and a label is written to only if the
    // translation differs from what it shows.
    for (const Ref<Label>& label : copy->All<Label>(true))
        if (const std::string turkish = label->ShownText(), own = ZelkUiText::T(turkish); own != turkish)
            label->SetText(own);
    const Ref<Box> box = Box::Of(*copy);
    // The one anchor serves as both anchor corners and as the pivot, so {0.5, 0.5} centres the
    // dialog and the offset moves it from there. The size stays that of the layout.
    box->SetPlace({anchor, anchor, anchor, offset, box->Size()});
    return copy->Find<ZelkUiWindow>();
}

void OnClick(const Ref<ZelkUiWindow>& window, std::string_view control, std::function<void()> action)
{
    if (const Ref<Button> button = window ? window->Button(control) : nullptr)
        button->Clicked.Add(std::move(action));
}

Ref<Label> SetText(const Ref<ZelkUiWindow>& window, std::string_view control, std::string_view text, float size)
{
    const Ref<Label> label = window ? window->Text(control) : nullptr;
    if (!label)
        return {};
    label->SetText(ZelkUiText::T(text));
    label->SetFontSize(size);
    label->SetAlign(Align::MidlineLeft);
    ZelkPanelWindowKit::UseGameFont(&label->MyNode());
    return label;
}

Ref<InputField> Input(const Ref<ZelkUiWindow>& window, std::string_view control, bool password, int limit)
{
    const Ref<Box> box = window ? window->Get(control) : nullptr;
    if (!box)
        return {};
    box->SetActive(true);
    // The layout's own label goes at once, before the label for the typed text is added below the
    // same box.
    if (const Ref<Label> old = box->Find<Label>())
        old->DestroyNow();
    // The control must carry an Image on its own node, since it is used without a check and later
    // becomes the field's target.
    const Ref<Image> hit = box->Get<Image>();
    hit->SetSprite(nullptr);
    hit->SetColor({0, 0, 0, 0.01f});    // catches the pointer
    const Ref<Box> area = ZelkUiKit::Stretch("Alan", box, 4, 4, 0, 0);
    area->Add<Engine::Ui::RectMask>();
    const Ref<Label> text = ZelkUiKit::Stretch("Metin", area, 0, 0, 0, 0)->Add<Label>();
    // The font follows the box height within limits: a height of 16 gives 14, while 30 is held at
    // 16 and 10 is raised to 12.
    text->SetStyle({.Size = std::clamp(box->Height() - 2, 12.f, 16.f), .Align = Align::MidlineLeft, .Wrap = false});
    ZelkPanelWindowKit::UseGameFont(&text->MyNode());
    const Ref<InputField> field = box->Add<InputField>();
    field->SetTextLabel(text);
    field->SetTarget(hit);
    field->Kind = password ? InputField::Content::Masked : InputField::Content::Standard;
    field->CharacterLimit = limit;
    field->CaretColor = Color{};
    return field;
}

Ref<Node> Control(std::string_view dialog, std::string_view control)
{
    const auto layout = Load(dialog);
    // The node belongs to the loaded template and not to a copy, so a change to it would reach
    // later clones.
    return layout ? layout->Root().FindDeep(control) : nullptr;
}

std::shared_ptr<Sprite> SpriteOf(std::string_view dialog, std::string_view control)
{
    const Ref<Node> node = Control(dialog, control);
    const Ref<Image> image = node ? node->Find<Image>() : nullptr;
    return image ? image->Sprite() : nullptr;
}

}
