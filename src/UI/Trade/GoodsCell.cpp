/*
 * Draws one item with its icon, count and rim, and passes clicks and hovering on to the callbacks
 * that its window sets. Place has to come first, because it makes the images that Show and Dress
 * write to.
 */
#include "UI/Trade/GoodsCell.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

Ref<Box> GoodsCell::Rect() const { return Box::Of(MyNode()); }

void GoodsCell::Place(Vec2 cell, float pitch, float groundAlpha)
{
    // Cell (2, 1) at a pitch of 40 lands at 81, 41 and is 38 wide, which leaves 2 between
    // neighbours.
    ZelkW5Ui::PlaceTL(Rect(), cell.X * pitch + 1, cell.Y * pitch + 1, pitch - 2, pitch - 2);
    plate = ZelkUiKit::Panel(Rect(), {0.08f, 0.07f, 0.06f, groundAlpha}, /*frame*/ false);
    icon = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", Rect(), 3, 3, 3, 3), Color{});
    icon->SetKeepsAspect(true);
    count = ZelkUiKit::Text(ZelkW5Ui::Stretch("Adet", Rect(), 2, 2, 3, 1), "", 11, {}, Align::BottomRight);
    count->SetOutline(0.25f, {0, 0, 0});
    ShowIcon({});
}

void GoodsCell::Dress(float scale)
{
    plate->SetSprite(ZelkW5Skin::S("yuva"));
    rim = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Nadirlik", Rect(), -3, -3, -3, -3), Color{});
    // The rim is made after the count; this moves it before the count among the children.
    rim->MyNode().SetSiblingIndex(1);
    rim->SetEnabled(false);
    for (const Ref<Image>& image : {plate, rim}) {
        image->SetKind(Engine::Ui::ImageKind::Sliced);
        image->SetColor({});
        image->SetPixelsPerUnit(1 / scale);
    }
    ZelkW5Skin::Style(count, 13, {}, /*bold*/ true)->SetOutline(0.2f, {0, 0, 0});
}

void GoodsCell::ShowQuality(const Color& stars)
{
    // An undressed cell has no rim, so the call does nothing there.
    if (!rim)
        return;
    rim->SetSprite(ZelkW5Skin::Rarity(ZelkW5Slot::QualityOf(stars)));
    rim->SetEnabled(bool(rim->Sprite()));
}

void GoodsCell::Show(const Items::ItemPtr& shown)
{
    item = shown;
    ShowIcon(item ? item->Icon() : nullptr);
    count->SetText(item && item->Count > 1 ? std::to_string(item->Count) : "");
}

void GoodsCell::ShowIcon(const std::shared_ptr<Sprite>& sprite)
{
    icon->SetSprite(sprite);
    icon->SetEnabled(bool(sprite));
}

void GoodsCell::TipsFrom(const Ref<ZelkBagUi>& bag)
{
    // The item is read when the pointer comes, so the tooltip follows a later Show. An empty cell
    // hides the tip instead.
    hovered = [this, bag](bool over) {
        if (bag && over && item)
            bag->ShowItemTip(item, Rect(), this, /*extraLines*/ false, {});
        else if (bag)
            bag->HideItemTip(this);
    };
}

void GoodsCell::PointerClicked(PointerEvent& e)
{
    if (clicked)
        clicked(e.Button == Engine::Ui::PointerButton::Right);
}

void GoodsCell::PointerLeft(PointerEvent&)
{
    if (!ZelkMobileItemMenu::StandsAt(Rect()))    // its menu stands beside what the tooltip says
        Hover(false);
}

void GoodsCell::Hover(bool over)
{
    // Reports changes only. A cell that is disabled after the pointer has left doesn't report
    // twice, and one disabled under the pointer still takes its tooltip away.
    if (std::exchange(_over, over) != over && hovered)
        hovered(over);
}

}
