/*
 * Builds the labels, buttons and item slots of legacy windows at fixed places, and hands pointer
 * events on to plain callbacks. Slot lays out an empty slot and returns its icon and count, which
 * the caller keeps and gives to SetCell whenever the item changes. The relay components at the end
 * do nothing for a callback that wasn't set.
 */
#include "UI/Kit/ZelkPanelWindowKit.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/PointerEvent.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"

namespace Zelk::UI {

using Engine::Ui::PointerButton;

namespace ZelkPanelWindowKit {

Ref<UI::Label> Label(const Ref<Box>& p, std::string_view text, float size, const Color& c, Align a, float x, float y, float w,
                     float h, bool wrap)
{
    const Ref<Box> box = ZelkUiKit::Rect("Yazi", p, TopLeft, TopLeft, TopLeft, {x, y}, {w, h});
    const Ref<UI::Label> label = ZelkUiKit::Text(box, text, size, c, a);
    label->SetWrap(wrap);
    if (ZelkW5Mobil::On())
        label->SetAutoSize(size, ZelkW5Mobil::Text(size));
    return label;
}

Ref<Button> Btn(const Ref<Box>& p, std::string_view label, Vec2 anchor, Vec2 pos, Vec2 sz, std::function<void()> a, float font)
{
    return ZelkUiKit::PlacedButton(p, label, {anchor, pos, sz, font, /*name*/ {}, /*tight*/ true}, std::move(a));
}

SlotView Slot(const Ref<Box>& p, float x, float y, std::function<void(bool left)> onClick)
{
    const Ref<Box> slot = ZelkUiKit::Rect("Yuva", p, TopLeft, TopLeft, TopLeft, {x, y}, {Cell, Cell});
    slot->Add<Image>()->SetColor({0.08f, 0.07f, 0.06f, 0.8f});
    ZelkUiKit::Ornament(slot, "rim");

    const Ref<Image> icon = ZelkUiKit::Stretch("Simge", slot, 3, 3, 3, 3)->Add<Image>();
    icon->SetKeepsAspect(true);
    // The slot's own node is to get the pointer, not the picture that covers it.
    icon->PointerTarget = false;
    icon->SetEnabled(false);
    const Ref<UI::Label> count = ZelkUiKit::Text(ZelkUiKit::Stretch("Adet", slot, 2, 3, 2, 1), "", 11, {}, Align::BottomRight);
    // Without a callback the slot gets no click handler at all, so it doesn't claim clicks.
    if (onClick)
        slot->Add<ZelkSlotClick>()->OnClick = std::move(onClick);
    return {icon, count};
}

void SetCell(const SlotView& cell, const std::shared_ptr<Items::ZelkItem>& item)
{
    cell.Icon->SetSprite(item ? item->Icon() : nullptr);
    // This follows the picture, not the item: an item without one leaves the icon off, as an empty
    // cell does.
    cell.Icon->SetEnabled(bool(cell.Icon->Sprite()));
    // A stack of 5 shows "5"; a single item shows no number.
    cell.Count->SetText(item && item->Count > 1 ? std::to_string(item->Count) : "");
}

void UseGameFont(const Ref<Node>& root)
{
    if (const auto& font = ZelkUiKit::Font())
        for (const Ref<UI::Label>& label : root->All<UI::Label>(true))
            label->SetFont(font);
}

Markup Fmt(std::string_view raw) { return Game::ZelkTexts::Format(raw); }

}

namespace {

void Call(const std::function<void()>& action)
{
    if (action)
        action();
}

}

void ZelkClickRelay::PointerClicked(PointerEvent& e)
{
    // The callback is copied first, so it outlives its own call even if it replaces onAny. It gets
    // the middle button too, which the other two never see.
    if (const auto any = onAny)
        any(e);
    else if (e.Button != PointerButton::Middle)
        Call(e.Button == PointerButton::Left ? onLeft : onRight);
}

void ZelkHoverRelay::PointerEntered(PointerEvent&) { Call(enter); }
void ZelkHoverRelay::PointerLeft(PointerEvent&) { Call(exit); }

void ZelkSlotClick::PointerClicked(PointerEvent& e)
{
    // Whatever isn't the left button arrives as false, the middle one included.
    if (OnClick)
        OnClick(e.Button == PointerButton::Left);
}

}
