/*
 * Finds the link of a text under the pointer and asks ZelkLinkCursor for the hand while there is
 * one. The enter and exit events keep _inside, Update turns that into a pointer position, and IdAt
 * decides what lies there. Enabled components stand in a shared list, through which AnyLinkAt asks
 * them all.
 */
#include "UI/Kit/ZelkLinkHover.h"

#include "Engine/Core/Input.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkLinkCursor.h"

#include <algorithm>

namespace Zelk::UI {

Ref<ZelkLinkHover> ZelkLinkHover::Attach(const Ref<Label>& text, Filter accept)
{
    if (!text)
        return {};
    const Ref<ZelkLinkHover> hover = text->MyNode().Get<ZelkLinkHover>();
    hover->text = text;
    hover->accept = std::move(accept);
    return hover;
}

Ref<ZelkLinkHover> ZelkLinkHover::AttachWhole(const Ref<Label>& text, std::function<bool()> active)
{
    const Ref<ZelkLinkHover> hover = Attach(text);
    if (hover) {
        hover->active = std::move(active);
        hover->whole = true;
    }
    return hover;
}

std::optional<std::string> ZelkLinkHover::IdAt(Vec2 screen) const
{
    if (!text || !text->Active())
        return {};
    // A whole text has no id to give, so its link is the empty string; no value at all means no
    // link.
    if (whole)
        return OverText(text, screen) && (!active || active()) ? std::optional<std::string>("") : std::nullopt;
    const auto* const link = text->LinkAtScreen(screen);
    return link && (!accept || accept(link->Id)) ? std::optional(link->Id) : std::nullopt;
}

bool ZelkLinkHover::OverText(const Ref<Label>& text, Vec2 screen)
{
    if (!text || text->Text().empty())
        return false;
    const auto point = text->Box().FromScreen(screen, text->Box().CanvasCamera());
    const Engine::Rect ink = text->Ink();
    return point && ink.Width > 0 && ink.Height > 0 && ink.Contains(*point);
}

bool ZelkLinkHover::AnyLinkAt(Vec2 screen)
{
    // That the point lies on a link isn't enough: the pointer must have entered the text, unless
    // the override stands in for it.
    return std::ranges::any_of(
        _all, [&](const Ref<ZelkLinkHover>& hover) { return (hover->_inside || PointerOverride) && hover->IdAt(screen); });
}

void ZelkLinkHover::Update()
{
    const std::optional<Vec2> pointer = PointerOverride ? PointerOverride
                                        : _inside       ? std::optional(Engine::Input::Mouse())
                                                        : std::nullopt;
    HoverId = pointer ? IdAt(*pointer) : std::nullopt;
    ZelkLinkCursor::Set(this, HoverId.has_value());
}

void ZelkLinkHover::Enable() { _all.push_back(this); }

void ZelkLinkHover::Disable()
{
    std::erase(_all, Ref<ZelkLinkHover>(this));
    HoverId.reset();
    _inside = false;
    ZelkLinkCursor::Set(this, false);
}

void ZelkLinkHover::PointerEntered(PointerEvent&) { _inside = true; }

void ZelkLinkHover::PointerLeft(PointerEvent&)
{
    // Update runs at once, so that the hand is taken back without waiting for the next frame.
    _inside = false;
    Update();
}

}
