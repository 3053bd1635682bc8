#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <string_view>

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::UI {

/// What legacy windows with slots for items are built with. Places are those of upper left corners, y up.
namespace ZelkPanelWindowKit {

constexpr float Cell = 46;    // side of a slot

struct SlotView {
    Ref<Image> Icon;
    Ref<Label> Count;
};

Ref<Label> Label(const Ref<Box>& p, std::string_view text, float size, const Color& c, Align a, float x, float y, float w,
                 float h, bool wrap = false);
Ref<Button> Btn(const Ref<Box>& p, std::string_view label, Vec2 anchor, Vec2 pos, Vec2 sz, std::function<void()> a,
                float font = 15);
SlotView Slot(const Ref<Box>& p, float x, float y, std::function<void(bool left)> onClick = {});
void SetCell(const SlotView& cell, const std::shared_ptr<Items::ZelkItem>& item);    // null: empty
void UseGameFont(const Ref<Node>& root);                                             // in all texts below
Markup Fmt(std::string_view raw);                                                    // a text of the game

}

/// Tells of clicks on its node.
class ZelkClickRelay : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    std::function<void()> onLeft, onRight;
    std::function<void(const PointerEvent& e)> onAny;    // instead of those, for who needs the place or the count
    void PointerClicked(PointerEvent& e) override;
};

/// Tells when the pointer comes and leaves.
class ZelkHoverRelay : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    std::function<void()> enter, exit;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
};

/// On a slot.
class ZelkSlotClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    std::function<void(bool left)> OnClick;
    void PointerClicked(PointerEvent& e) override;
};

}
