/*
 * Builds a framed item picture with an optional coloured border and a tooltip under the pointer.
 * Create lays out the parts and gives the pointer's handler a state that the copies of a cell
 * share, so Set on one copy changes which item the tooltip names for them all, while ItemId itself
 * belongs to the copy. Set, Tip and the handler work through that state, so a cell has to come
 * from Create first. The kit functions at the end show a chest's message and build a dimmed layer.
 */
#include "UI/W5Kit/ZelkW5F2ItemCell.h"

#include "Engine/Ui/Image.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

ZelkW5F2ItemCell ZelkW5F2ItemCell::Create(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h)
{
    constexpr float size = ZelkW5KitYapi::Slot, thick = 3;
    ZelkW5F2ItemCell cell;
    // Centres the slot: in an area 100 wide, a slot of 40 would start 30 from its left edge.
    cell.Frame = ZelkW5KitYapi::CellFrame(parent, name, (w - size) / 2 + x, (h - size) / 2 + y);
    cell.Icon = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", cell.Frame, 2, 2, 2, 2), Color());
    cell.Icon->SetKeepsAspect(true);
    cell.Icon->SetEnabled(false);

    // Negative insets put the border 3 outside the frame, where it leaves the picture free.
    cell._mark = ZelkW5Ui::Stretch("Isaret", cell.Frame, -thick, -thick, -thick, -thick);
    cell._strips = ZelkW5Ui::Edges(cell._mark, ZelkW5Ui::Th().goldHi, thick, {"Ust", "Alt", "Sol", "Sag"});
    cell._mark->SetActive(false);

    const Ref<Box> touch = ZelkW5Ui::Stretch("Tik", cell.Frame);
    ZelkW5Ui::Img(touch, Color{0, 0, 0, 0})->PointerTarget = true;
    cell._hovered = std::make_shared<Hovered>(Hovered{cell.Frame});
    // Captures the shared state and not the cell, which is a local that goes away on return.
    touch->Add<ZelkW5F2Hover>()->On = [hovered = cell._hovered](bool on) { hovered->Tip(on); };
    return cell;
}

void ZelkW5F2ItemCell::Tip(bool on) const { _hovered->Tip(on); }

void ZelkW5F2ItemCell::Hovered::Tip(bool on)
{
    // Without an item or windows even a call with true lands in the second branch and takes down a
    // tooltip that is still open. A cell that has opened none does not call Hide.
    if (on && ItemId > 0 && ZelkW5Windows::Instance) {
        TipOpen = true;
        TipsShown++;
        ZelkW5ItemTip::Show(ZelkW5Windows::Instance->Scaled, Frame, ItemId);
    } else if (std::exchange(TipOpen, false)) {
        ZelkW5ItemTip::Hide();
    }
}

void ZelkW5F2ItemCell::Set(int32_t itemId)
{
    ItemId = _hovered->ItemId = itemId;
    const auto picture = itemId >= 1 ? Items::ZelkItemDb::Icon(itemId, /*equipView*/ true) : nullptr;
    Icon->SetSprite(picture);
    Icon->SetEnabled(bool(picture));
}

bool ZelkW5F2ItemCell::HasIcon() const { return Icon && Icon->Enabled() && Icon->Sprite(); }

void ZelkW5F2ItemCell::SetMark(bool on, const std::optional<Color>& color)
{
    if (!_mark)
        return;
    _mark->SetActive(on);
    if (color)
        for (const Ref<Image>& strip : _strips)
            strip->SetColor(*color);
}

bool ZelkW5F2ItemCell::Marked() const { return _mark && _mark->MyNode().ActiveSelf(); }
Color ZelkW5F2ItemCell::MarkColor() const { return _strips[0] ? _strips[0]->Color() : Color{0, 0, 0, 0}; }

bool ZelkW5F2Kit::BoxText(int32_t code, std::string_view data)
{
    uint32_t id = 0;
    const std::string text = Items::ZelkInventory::SuperBoxText(code, data, id);
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Green, "sandik", text, Base::Format("{0}:I.SANDIK.SONUC", id));
    return !text.empty();
}

Ref<Box> ZelkW5F2Kit::ModalLayer(const Ref<Box>& root)
{
    constexpr int32_t belowQuestions = -10;
    const Ref<Box> layer = ZelkW5Ui::Stretch("Kat", root);
    ZelkW5OverlayLayer::Make(layer, belowQuestions);
    // Catches the pointer, so that clicks do not reach the window beneath while the layer is
    // active.
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Perde", layer), Color{0, 0, 0, ZelkW5Ui::Th().dimAlpha})->PointerTarget = true;
    layer->SetActive(false);
    return layer;
}

}
