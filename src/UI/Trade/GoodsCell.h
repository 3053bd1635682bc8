#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "Features/Items/ZelkItem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// Shows something that is on offer, in a shop, a trade or a stall. Unlike a ZelkItemCell it is bound to no place of the
/// inventory: its window says what it shows and what a click means.
class GoodsCell : public Engine::Component,
                  public Engine::Ui::ClickHandler,
                  public Engine::Ui::EnterHandler,
                  public Engine::Ui::ExitHandler {
public:
    void Place(Vec2 cell, float pitch, float groundAlpha);    // in its parent, by column and row
    void Show(const Items::ItemPtr& shown);
    void ShowIcon(const std::shared_ptr<Sprite>& sprite);
    void TipsFrom(const Ref<ZelkBagUi>& bag);    // of the item that it shows
    void Dress(float scale = 1);                 // in the skin; `scale` is that of its grid
    void ShowQuality(const Color& stars);        // by a rim, once it is dressed
    Ref<Box> Rect() const;

    Ref<Image> plate, icon, rim;
    Ref<Label> count;
    Items::ItemPtr item;
    std::function<void(bool right)> clicked;
    std::function<void(bool over)> hovered;

    void PointerClicked(PointerEvent& e) override;
    void PointerEntered(PointerEvent&) override { Hover(true); }
    void PointerLeft(PointerEvent&) override;
    void Disable() override { Hover(false); }

private:
    void Hover(bool over);
    bool _over = false;
};

}
