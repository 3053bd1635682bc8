/*
 * Gives the chat windows their shared helpers: clicks on links, the player's own name and level,
 * places between boxes, and button pictures. For links, On ties a handler to a label, PointerDown
 * notes the link under each pointer, and the click reports that note.
 */
#include "UI/Chat/ChatKit.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

void ChatLinkClick::On(const Ref<Label>& label, Handler clicked)
{
    label->PointerTarget = true;
    const Ref<ChatLinkClick> click = label->Box().Add<ChatLinkClick>();
    click->_label = label;
    click->_clicked = std::move(clicked);
}

void ChatLinkClick::PointerDown(PointerEvent& e)
{
    // The id is copied, as the label's links may change before the click. An empty id records a
    // press beside the links.
    const auto* const link = _label->LinkAtScreen(e.Position);
    _pressed[e.Pointer] = link ? link->Id : "";
}

/// What a finger drops here later clicks without a press.
void ChatLinkClick::PointerLeft(PointerEvent& e)
{
    // A pointer still held down keeps its note, so a click after it comes back still names the
    // pressed link.
    if (!e.Pressed)
        _pressed.erase(e.Pointer);
}

std::string ChatKit::OwnName(const Ref<ZelkGameClient>& client)
{
    return client && client->Self ? client->Self->displayName : "";
}

std::optional<int32_t> ChatKit::OwnLevel(const Ref<ZelkGameClient>& client)
{
    return client && client->combat ? std::optional(client->combat->Level) : std::nullopt;
}

Vec2 ChatKit::InBox(const Box& box, const Vec3& world)
{
    const Vec3 local = box.MyNode().ToLocal(world);
    return {local.X, local.Y};
}

Vec2 ChatKit::CornerIn(const Box& outer, const Box& inner)
{
    const Vec2 corner = InBox(outer, inner.WorldCorners()[1]);
    // Turns a y that grows upwards into a distance from the top. With an outer area from -100, -50
    // and a height of 100, a corner at -80, 30 gives 20, 20.
    return {corner.X - outer.Area().X, outer.Area().Y + outer.Height() - corner.Y};
}

void ChatKit::ShowPictures(const Ref<Button>& button, std::shared_ptr<Sprite> normal, std::shared_ptr<Sprite> hover,
                           std::shared_ptr<Sprite> pressed)
{
    const Ref<Image> image = button->MyNode().Get<Image>();
    image->SetSprite(std::move(normal));
    image->SetColor({1, 1, 1, 1});
    image->PointerTarget = true;
    button->SetTarget(image);
    button->SetPictures({.Highlighted = std::move(hover), .Pressed = std::move(pressed), .Selected = {}, .Disabled = {}});
}

void ChatKit::LookLikeClose(const Ref<Button>& button)
{
    if (const auto& kit = ZelkW5Ui::Th().win)
        ShowPictures(button, kit->closeBg, kit->closeHover, kit->closePress);
    // Runs even without the kit, so the button needs an Image on its node in either case.
    button->MyNode().Get<Image>()->SetKeepsAspect(true);
}

}
