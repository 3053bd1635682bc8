/*
 * Builds item cells and dresses the legacy dialogs that hold them. Framed and On each lay an icon
 * over a box and pass it to Listen, which turns pointer events into the window's click and hover
 * callbacks. AddHatching puts the lock and clock layers on top and has to run before ShowLock or
 * ShowClock, which use those layers unchecked. CellTip remembers the cell for which its window
 * opened the shared tooltip, so that a window closes only its own. The remaining helpers restyle
 * dialog controls and read the character's state, with a fallback where the client or link is
 * missing.
 */
#include "UI/Forge/SoulCell.h"

#include "Engine/Core/Input.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMobileItemMenu.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5F2ItemCell.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;

namespace {

// Each layer starts switched off, and its enabled state later doubles as the answer: HasIcon,
// Locked and Clock read it instead of keeping flags of their own.
Ref<Image> Layer(const Ref<Box>& cell, std::string_view name, float inset, std::shared_ptr<Sprite> sprite = {})
{
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::Stretch(name, cell, inset, inset, inset, inset), std::move(sprite));
    image->SetKeepsAspect(true);
    image->SetEnabled(false);
    return image;
}

// The handlers hold rightKey as a view, not as a copy, so its characters must live as long as the
// cell does; string literals meet this.
void Listen(const Ref<Box>& target, const Ref<Image>& icon, const SoulCell::Click& click, const SoulCell::Hover& hover,
            std::string_view rightKey)
{
    // The target needs an image, as this is what the pointer hits. Framed lays a fully transparent
    // one for the purpose, On uses the control's own.
    target->Find<Image>()->PointerTarget = true;
    const auto relay = target->Add<ZelkClickRelay>();
    relay->onLeft = std::bind_front(click, false);
    relay->onRight = [=] {
        // With a mouse the right click reaches the window at once, even on an empty cell. With a
        // finger it only offers a menu, and only where an icon is on show.
        if (!Engine::Input::FingerPoints())
            return click(true);
        if (icon->Enabled())    // a finger that rests reads, and may then do it
            ZelkMobileItemMenu::Offer(target, rightKey.empty() ? "" : ZelkUiText::T(rightKey), std::bind_front(click, true));
    };
    target->Add<ZelkW5F2Hover>()->On = [=](bool on) {
        // Entering is always passed on, but leaving is held back while the item menu stands at
        // this cell. Otherwise the menu's appearance could end the hover that it belongs to.
        if (on || !ZelkMobileItemMenu::StandsAt(target))
            hover(on);
    };
}

}

SoulCell SoulCell::Framed(const Ref<Box>& parent, std::string_view name, Vec2 at, Click click, Hover hover)
{
    const Ref<Box> frame = ZelkW5KitYapi::CellFrame(parent, name, at.X, at.Y), touch = ZelkW5Ui::Stretch("Tik", frame);
    ZelkW5Ui::Img(touch, Color{0, 0, 0, 0});
    const Ref<Image> icon = Layer(frame, "Simge", 2);
    Listen(touch, icon, click, hover, "W5.ITEMMENU.TAKE_BACK");
    return {frame, icon, {}, {}};
}

// Show, HasIcon, Locked and Clock accept the unset cell that a missing control gives. AddHatching,
// ShowLock and ShowClock need a real one.
SoulCell SoulCell::On(const Ref<Box>& control, Click click, Hover hover, std::string_view rightKey)
{
    if (!control)
        return {};
    const Ref<Image> ground = control->MyNode().Get<Image>();
    // Only the picture goes; the image component has to stay because Listen makes it the pointer
    // target.
    ground->SetSprite(nullptr);
    ground->SetColor({0, 0, 0, 0.01f});
    const Ref<Image> icon = Layer(control, "Simge", 1);
    Listen(control, icon, click, hover, rightKey);
    return {control, icon, {}, {}};
}

// The clock is added after the lock and so lies above it, as a dark veil over the cell.
void SoulCell::AddHatching()
{
    lockIcon = Layer(frame, "Kilit", 9, TalvorLookArt::Lock());
    clock = Layer(frame, "Saat", 2, ZelkW5Ui::White());
    clock->SetColor({0, 0, 0, 0.62f});
    clock->SetFill({.From = Image::Side::Top, .Radial = true, .Clockwise = false});
}

void SoulCell::Show(const Items::ItemPtr& item) const
{
    if (icon)
        SetDrawn(icon, item ? item->Icon() : nullptr);
}

void SoulCell::ShowLock(bool locked) const { lockIcon->SetEnabled(locked); }

void SoulCell::ShowClock(float remaining, float duration) const
{
    // Testing the duration as well keeps the division below from meeting zero.
    const bool runs = remaining > 0 && duration > 0;
    clock->SetEnabled(runs);
    // The fill is the share still left: 15 of 60 seconds gives 0.25, and 90 of 60 is capped at 1.
    if (runs)
        clock->SetFillAmount(std::min(remaining / duration, 1.0f));
}

bool SoulCell::HasIcon() const { return icon && icon->Enabled(); }
bool SoulCell::Locked() const { return lockIcon && lockIcon->Enabled(); }
float SoulCell::Clock() const { return clock && clock->Enabled() ? clock->Fill().Amount : 0; }

void CellTip::Show(const Ref<Box>& root, const SoulCell& cell, const Items::ItemPtr& item)
{
    // An empty cell leaves a tooltip that is already open, and the claim on it, as they are;
    // hiding is up to the caller.
    if (!item)
        return;
    ZelkW5ItemTip::Show(root, cell.frame, item->ExcelId, ZelkW5ItemTip::Owned(item, ZelkW5ItemTip::Viewer()));
    Claim(cell);
}

void CellTip::HideAt(const SoulCell& cell)
{
    if (IsAt(cell))
        Hide();
}

void CellTip::Hide()
{
    // The claim is cleared in the same step as it is tested, so a second call, or one from a
    // window that opened no tooltip, does nothing.
    if (std::exchange(_at, {}))
        ZelkW5ItemTip::Hide();
}

namespace SoulDialog {

Ref<ZelkUiWindow> Place(const Ref<Box>& scaled, std::string_view dialog, std::string_view name, std::string_view ground)
{
    const Ref<ZelkUiWindow> window = ZelkLayouts::Place(scaled, dialog, {0.5f, 0.5f}, {});
    window->MyNode().Name = name;
    if (const Ref<Image> picture = window->Image(ground))
        picture->SetEnabled(false);
    window->MyNode().Add<ZelkW5WindowDragAny>()->target = &window->Rect();
    return window;
}

void Frame(const Ref<ZelkUiWindow>& dialog, std::string_view titleKey, std::function<void()> close)
{
    // Looked up before the new frame exists, so the search can only meet the dialog's own picture.
    if (const Ref<Image> own = dialog->MyNode().Find<Image>())
        own->SetEnabled(false);
    dialog->Show("TITLE_TEXT", false);
    const Ref<Box> frame = ZelkW5Ui::Panel(ZelkW5Ui::Stretch("W5Cerceve", &dialog->Rect()), /*shadow*/ true, /*opaque*/ true);
    frame->Find<Image>()->PointerTarget = true;
    // A new child would lie over the controls already in the dialog; as the first sibling the
    // frame is drawn behind them.
    frame->MyNode().SetFirstSibling();
    ZelkW5Ui::Header(frame, ZelkUiText::T(titleKey), ZelkW5KitYapi::HeaderH());
    ZelkW5KitYapi::Close(dialog, "W5Kapat")->Clicked.Add(std::move(close));
}

Ref<Label> Text(const Ref<ZelkUiWindow>& dialog, std::string_view control, const Color& color, bool shadow)
{
    const Ref<Box> box = dialog->Get(control);
    if (!box)
        return {};
    const Ref<Label> label = ZelkW5Ui::Body(box->MyNode().Get<Label>(), TextPx, color);
    label->SetText("");
    label->SetAlign(Align::MidlineLeft);
    label->SetWrap(false);
    // The text must not catch the pointer, or it would block the controls beneath it.
    label->PointerTarget = false;
    if (shadow)
        label->SetUnderlay(Engine::Ui::TextShade{.Color = {0, 0, 0, 1}, .Offset = {0.6f, -0.6f}});
    return label;
}

Ref<ZelkW5Button> MainButton(const Ref<ZelkUiWindow>& dialog, std::string_view control, std::string_view key,
                             std::function<void()> click)
{
    const Ref<Button> button = dialog->Button(control);
    if (!button)
        return {};
    // The old word and the old face are switched off because the styled button brings its own;
    // both would show at once otherwise.
    if (const auto word = button->MyNode().Find<ZelkUiWordButton>())
        word->SetEnabled(false);
    if (const Ref<Node> picture = button->MyNode().FindChild("Yuz"))
        picture->SetActive(false);
    button->Clicked.Add(std::move(click));
    const Ref<ZelkW5Button> styled = ZelkW5Button::Style(button, ZelkUiText::T(key), ZelkW5Button::Kind::Primary);
    ZelkW5Pieces::SetLetters(*styled, {.size = TextPx, .spacing = 0});
    return styled;
}

std::string ButtonText(const Ref<ZelkUiWindow>& dialog, std::string_view control)
{
    const Ref<Box> box = dialog->Get(control);
    const Ref<ZelkW5Button> button = box ? box->Find<ZelkW5Button>() : nullptr;
    return button ? TextOf(button->label) : std::string();
}

void CellGround(const SoulCell& cell, std::string_view name, const Engine::Rect& at)
{
    if (!cell.frame)
        return;
    const auto& kit = ZelkW5Ui::Th().hud;
    const Ref<Box> ground = Area(cell.frame->Parent(), name, at);
    ZelkW5Ui::Img(ground, kit ? kit->slotBackground : nullptr, kit ? Color() : Color{0, 0, 0, 0.5f});
    // Taking over the cell's index pushes the cell up by one: with the cell at 3, the ground lands
    // at 3 and the cell moves to 4, with nothing between them.
    ground->MyNode().SetSiblingIndex(cell.frame->MyNode().SiblingIndex());
}

std::shared_ptr<Sprite> Cut(const std::shared_ptr<Sprite>& from, const Engine::Rect& part)
{
    // The part counts from the corner of the source's own area, not of the texture. An area at
    // 100, 40 and a part at 10, 5 of 20 by 20 give 110, 45 of 20 by 20. The part is not clipped to
    // the source.
    return from ? Sprite::Of(from->Texture, {from->Area.X + part.X, from->Area.Y + part.Y, part.Width, part.Height}) : nullptr;
}

void Open(const Ref<ZelkGameUi>& ui, const Ref<Box>& window)
{
    window->SetActive(true);
    window->MyNode().SetLastSibling();
    ZelkWindowKinds::Opened(ui, ZelkWindowKinds::Kind::Left, &window->MyNode());
    ZelkW5BagWin::Beside(window);
}

}

bool SoulOwner::InWorld(const ZelkGameUi& ui) { return ui.client && ui.client->Phase == Net::NetPhase::InWorld; }
bool SoulOwner::Dead(const ZelkGameUi& ui) { return ui.client && ui.client->combat && ui.client->combat->Dead(); }
int32_t SoulOwner::Level(const Ref<ZelkGameClient>& client) { return client && client->combat ? client->combat->Level : 0; }

std::optional<uint32_t> SoulOwner::Gid()
{
    const Systems::ZelkLink* link = ZelkCursorItem::Link();
    // An IdCard of 0 counts as unknown, just like a missing link, so callers have a single case to
    // handle.
    return link && link->SelfInit && link->SelfInit->IdCard != 0 ? std::optional(link->SelfInit->IdCard) : std::nullopt;
}

}
