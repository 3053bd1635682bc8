/*
 * Shows a small text box beside a control while the pointer is on it. ZelkW5TipOn asks its
 * function for the text each time the pointer enters, so the text is current, and passes it to
 * Show; from there Open measures it and Place finds the spot. The box is hidden when the pointer
 * leaves or the component is disabled.
 */
#include "UI/W5Kit/ZelkW5Tooltip.h"

#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <utility>

namespace Zelk::UI {

Ref<ZelkW5Tooltip> ZelkW5Tooltip::Create(const Ref<Box>& root)
{
    constexpr int32_t aboveAll = 30;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<ZelkW5Tooltip> tip = root->Add<ZelkW5Tooltip>();
    tip->_root = root;
    tip->_box = ZelkW5Ui::TL(BoxName, root, 0, 0, 200, 30);
    ZelkW5OverlayLayer::Make(tip->_box, aboveAll, false);
    tip->_box->Add<ZelkW5LettersExempt>();
    ZelkW5Ui::Img(tip->_box, look.hud ? look.hud->tooltipBackground : nullptr);
    tip->_text = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", tip->_box, 10, 6, 10, 6), "", look.sizeBody, look.txt, Align::TopLeft);
    tip->Hide();
    return tip;
}

Ref<ZelkW5Tooltip> ZelkW5Tooltip::Of(const Ref<Box>& root)
{
    const Ref<ZelkW5Tooltip> tip = root->Find<ZelkW5Tooltip>();
    return tip ? tip : Create(root);
}

void ZelkW5Tooltip::Show(const Ref<Box>& at, std::string_view text, bool above)
{
    // An empty text returns early and doesn't hide a tip that is already open.
    if (!_box || !at || text.empty())
        return;
    _text->SetText(text);
    Open(*at, above);
}

void ZelkW5Tooltip::Show(const Ref<Box>& at, const Markup& text, bool above)
{
    if (!_box || !at || text.Empty())
        return;
    _text->SetText(text);
    Open(*at, above);
}

void ZelkW5Tooltip::Open(const Box& at, bool above)
{
    constexpr float widest = 360, around = 22, lineRoom = 14;
    // The label may still wrap from the last text, so wrapping goes off before the natural width
    // is measured. A text 400 wide is then wrapped at 360 - 22 = 338.
    _text->SetWrap(false);
    Vec2 size = _text->PreferredSize();
    if (size.X + around > widest) {
        _text->SetWrap(true);
        size = {widest - around, _text->PreferredHeight(widest - around)};
    }
    Place(at, {size.X + around, size.Y + lineRoom}, above);
    _box->SetActive(true);
    _box->MyNode().SetLastSibling();
}

/// Below the control; above it where the root ends.
void ZelkW5Tooltip::Place(const Box& at, const Vec2& size, bool above)
{
    constexpr float edge = 4;
    const float gap = above ? 4 : 6;
    const auto corners = at.WorldCorners();
    const Vec3 low = _root->MyNode().ToLocal(corners[0]), high = _root->MyNode().ToLocal(corners[2]);
    const Engine::Rect& room = _root->Area();
    float top = low.Y - gap;
    // Y grows upwards. With the control's lower edge at 100, a gap of 6 and a height of 40, the
    // tip would reach down to 54; if the root ends at 60, that is below 64 and the tip goes above.
    if (above || top - size.Y < room.Y + edge)
        top = high.Y + gap + size.Y;
    // The left limit is applied last, so a tip too wide for the root keeps its beginning in view.
    const float left = std::max(room.X + edge, std::min(low.X, room.Right() - edge - size.X));
    _box->SetSizeDelta(size);
    // From the root's own coordinates to an offset from its top left corner, where the box is
    // anchored.
    _box->SetPosition({left - room.X, top - room.Top()});
}

void ZelkW5Tooltip::Hide()
{
    if (_box)
        _box->SetActive(false);
}

std::string ZelkW5Tooltip::Shown() const { return _box && _box->MyNode().ActiveSelf() ? _text->Text() : std::string(); }

Ref<ZelkW5TipOn> ZelkW5TipOn::Add(const Ref<Box>& on, const Ref<ZelkW5Tooltip>& tip, std::function<std::string()> text)
{
    if (!on)
        return {};
    // Without a graphic there is nothing for the pointer to hit, so a bare box gets a fully
    // transparent one.
    const Ref<Graphic> graphic = on->Find<Graphic>();
    (graphic ? graphic : ZelkW5Ui::Img(on, Color{0, 0, 0, 0}))->PointerTarget = true;
    const Ref<ZelkW5TipOn> target = on->Get<ZelkW5TipOn>();
    target->tip = tip;
    target->text = std::move(text);
    return target;
}

Ref<ZelkW5TipOn> ZelkW5TipOn::AddRich(const Ref<Box>& on, const Ref<ZelkW5Tooltip>& tip, std::function<Markup()> text)
{
    const Ref<ZelkW5TipOn> target = Add(on, tip, {});
    if (target)
        target->richText = std::move(text);
    return target;
}

// Its own tip comes first, else the one shared by the windows. Looked up at each use, and null
// while there is neither.
Ref<ZelkW5Tooltip> ZelkW5TipOn::Shower() const { return tip || !ZelkW5Windows::Instance ? tip : ZelkW5Windows::Instance->Tip; }

void ZelkW5TipOn::PointerEntered(PointerEvent&)
{
    const Ref<ZelkW5Tooltip> shower = Shower();
    _shows = true;
    if (shower && richText)
        shower->Show(Box::Of(MyNode()), richText(), above);
    else if (shower && text)
        shower->Show(Box::Of(MyNode()), text(), above);
}

void ZelkW5TipOn::PointerLeft(PointerEvent&) { Disable(); }

void ZelkW5TipOn::Disable()
{
    // Only a component that has been entered hides the tip, so disabling another control leaves it
    // alone. The flag is cleared first, even if there is no tooltip.
    if (const Ref<ZelkW5Tooltip> shower = Shower(); std::exchange(_shows, false) && shower)
        shower->Hide();
}

}
