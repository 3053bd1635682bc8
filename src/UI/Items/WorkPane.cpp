/*
 * Builds and runs a window of item cells that stands beside the bag, with small builders for the
 * pictures, buttons and texts in it. panel has to be set and BuildWindow called before AddCell,
 * which numbers the cells. Show and Hide then switch the window on and off, and openedAt lets
 * Takes decide between this window and the depot.
 */
#include "UI/Items/WorkPane.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkWorkPanel.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;

namespace {

/// On phones the bag leaves room for a window only at its side, and it may open later.
class KeptBesideTheBag : public Engine::Component {
public:
    void Update() override { ZelkW5BagWin::Beside(Box::Of(MyNode())); }
};

}

void WorkPane::BuildWindow(const Ref<Box>& scaled, std::string_view name, Vec2 size)
{
    // Anchored at the middle with the pivot on its right edge, so that edge stays 20 to the left
    // of the centre whatever the width.
    win = ZelkW5Ui::R(name, scaled, {0.5f, 0.5f}, {-CenterGap, 0}, size, {1, 0.5f});
    ZelkW5Ui::Panel(win, true, true);
    win->Add<ZelkW5ScaleCapGrows>();
    win->SetActive(false);
}

void WorkPane::AddCell(std::string_view name, Vec2 at, float size, const Ref<ZelkGameUi>& ui)
{
    // The count before the push is the cell's place in the panel: the first call gives 0, the
    // second 1, so the order of the calls matters. Y changes its sign because callers count
    // downwards.
    cells.push_back(ZelkItemCell::Build(win, name, at.X, -at.Y, size, panel, int32_t(cells.size()), 0, ui->Items, false));
}

bool WorkPane::Open() const { return win && win->MyNode().Active(); }

void WorkPane::Show(const Ref<ZelkGameUi>& ui)
{
    // Comes before the early return, so that an open window is brought to the front too, while its
    // openedAt stays as it was.
    win->MyNode().SetLastSibling();
    if (Open())
        return;
    win->SetActive(true);
    openedAt = Engine::Time::Unscaled();
    ZelkWindowKinds::Opened(ui, ZelkWindowKinds::Kind::Left, &win->MyNode());
    if (ZelkW5Mobil::On()) {
        win->Get<KeptBesideTheBag>();
        ui->Items->OpenBag();    // a phone has no key for it, and the menu may be covered
    }
    // Follows OpenBag, so that on a phone the bag has been opened before the window looks for its
    // place.
    ZelkW5BagWin::Beside(win);
}

bool WorkPane::Hide()
{
    if (!win || !win->MyNode().ActiveSelf())
        return false;
    win->SetActive(false);
    return true;
}

void WorkPane::Refresh() const
{
    for (const Ref<ZelkItemCell>& cell : cells)
        cell->Refresh();
}

bool WorkPane::Owns(const ZelkItemCell& cell) const { return cell.panel == panel; }

// With this window opened at 12 and the depot at 15, an item of the bags is not taken; at equal
// times it is. The window's own cells don't depend on the depot.
bool WorkPane::Takes(const ZelkItemCell& cell) const
{
    const ZelkW5EscOrder::Layer& depot = ZelkW5EscOrder::DepotWin;
    const bool depotIsNewer = depot.IsOpen() && depot.OpenedAt && depot.OpenedAt() > openedAt;
    return Open() && (Owns(cell) || (Items::ZelkPanels::IsCarried(cell.panel) && cell.Item() && !depotIsNewer));
}

bool WorkPane::ToBag(const Items::ItemPtr& item, std::string_view source) const
{
    Economy::ZelkEcoItems* store = ZelkCursorItem::Store();
    if (!item || !store)
        return false;
    // A false result means that the item was moved. Without an item or a store ToBag fails as
    // well, but the player is told nothing.
    if (!Items::ZelkWorkPanel::MoveToBags(*store, item))
        return true;
    ZelkNotice::Tell(ZelkNotice::Kind::Floating, source, Items::ZelkWorkPanel::BagFullText, "SV49." + std::to_string(panel));
    return false;
}

void SheetArt::Ground(const Ref<Box>& window, std::string_view name, const Picture& picture)
{
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::Stretch(name, window), picture);
    image->PointerTarget = true;
    image->SetEnabled(bool(picture));
}

Ref<Image> SheetArt::Pic(const Ref<Box>& parent, std::string_view name, const Picture& picture, Vec2 at)
{
    // A missing picture still yields an image, 1 by 1 and disabled, so that PicBtn has a target to
    // set.
    const Vec2 size = picture ? picture->Size() : Vec2{1, 1};
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::TL(name, parent, at.X, at.Y, size.X, size.Y), picture);
    image->SetEnabled(bool(picture));
    return image;
}

void SheetArt::PicBtn(const Ref<Box>& place, const ButtonPictures& pictures, std::function<void()> click)
{
    // A clear image over the whole place takes the pointer, so the button does not depend on the
    // size of its picture.
    ZelkW5Ui::Img(place, Color{0, 0, 0, 0})->PointerTarget = true;
    const Ref<Button> button = place->Add<Button>();
    button->SetTarget(Pic(place, "Resim", pictures.Up, {}));
    button->SetPictures(
        {.Highlighted = pictures.Light, .Pressed = pictures.Down, .Selected = pictures.Up, .Disabled = pictures.Gray});
    button->Clicked.Add(std::move(click));
}

/// Real letters: those of the sheets are as coarse as their pixels.
void SheetArt::Word(const Ref<Box>& place, const char* key, float size)
{
    const Ref<Label> word =
        Caption(place, ZelkUiText::T(key), {.size = size, .color = ZelkW5Skin::GoldHi, .align = Align::Midline});
    // A long word shrinks to fit, down to size 9.
    ZelkW5Skin::TitleStyle(word, size, ZelkW5Skin::GoldHi, 1)->SetAutoSize(9, size);
}

Ref<Label> SheetArt::Text(const Ref<Box>& place) { return Caption(place, "", {.size = 12}); }

Ref<Label> SheetArt::Paragraph(const Ref<Box>& place)
{
    const Ref<Label> label = Caption(place, "", {.size = 12, .align = Align::TopLeft, .wraps = true});
    label->SetOverflow(Engine::Ui::Overflow::Cut);
    return label;
}

}
