/*
 * Builds and styles the widgets behind the player menu: the target frame, the popup menu and the
 * auto-follow plate. The three are created once and hidden or shown afterwards, while the menu's
 * rows are thrown away and made anew on each Show. Show hands every row to AddRow, which returns
 * the width it needs, then sizes the menu and keeps it on the screen. Dress switches the standing
 * widgets to the skin once that is on, and the rows ask for the skin each time they are made.
 */
#include "UI/Social/ZelkW5PlayerMenuUi.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Hud/HudParts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Engine::Ui::PointerButton;
using ZelkW5Pieces::Caption;

namespace {

constexpr Vec2 InteractSize{92, 22};

}

// The portrait is centred on the plate's right edge and the rest is measured back from there. With
// a theme width of 300 the plate is 240 wide, the portrait spans 201 to 279, right is 193, the
// button spans 101 to 193 and the name 14 to 97, which leaves 4 between name and button.
void ZelkW5PlayerMenuUi::BuildFrame()
{
    const Vec2 size = Th().targetSize;
    const float middle = size.Y / 2 + 4, plateWidth = size.X - 60, rowY = middle - 11, right = plateWidth - 47;
    _frame = R("OyuncuHedef", _root, {0.5f, 1}, {0, -Th().targetY}, size, {0.5f, 1});
    ZelkW5OnWorld::KeepBelowWindows(_frame);
    Panel(TL("Plaka", _frame, 0, middle - 22, plateWidth, 44));
    BuildPortrait(TL("Portre", _frame, plateWidth - 39, middle - 39, 78, 78));

    _levelBadge = R("Seviye", _frame, {0, 1}, {plateWidth - 32.76f, -(middle + 28.08f)}, {30, 30});
    Img(_levelBadge, Th().hud->levelBackground);
    _level = Caption(Stretch("Yazi", _levelBadge, 0, 0, 0, 1), "",
                     {.size = 14, .color = Th().goldHi, .bold = true, .align = Align::Center});
    _level->SetAutoSize(12, 14);
    _name = Caption(_frame, "Ad", {14, rowY, right - 110, 22}, "", {.size = Th().sizeTarget, .bold = true, .minSize = 13});
    _interact = ZelkW5Button::Create(
        _frame, "Etkilesim", ZelkUiText::T("W5.PM.INTERACT"), ZelkW5Button::Kind::Ghost,
        [this] { OpenTargetMenu(Engine::Input::Mouse()); }, InteractSize.X, InteractSize.Y);
    PlaceTL(_interact->Rect(), right - InteractSize.X, rowY, InteractSize.X, InteractSize.Y);
    // Stays hidden until Refresh finds an avatar for the selection.
    _frame->SetActive(false);
}

// Layers are added from back to front, with an unseen image last that catches the pointer for the
// whole ring. The picture and the glyph share the middle; Refresh enables the glyph only when
// there is no portrait sprite.
void ZelkW5PlayerMenuUi::BuildPortrait(const Ref<Box>& ring)
{
    const float inset = HudParts::PortraitGround(ring);
    _portrait = Img(HudParts::Inset("Resim", HudParts::RoundMask("Maske", ring, inset), -6), Color());
    _portrait->SetKeepsAspect(true);
    HudParts::PortraitRim(ring);
    Img(HudParts::Inset("Ic", ring, 6), Unseen);
    _glyph = Img(R("Simge", ring, Middle, {}, {31.2f, 31.2f}), Th().hud->targetPlayerIcon, Th().goldHi);
    _glyph->SetKeepsAspect(true);
    Img(Stretch("Tik", ring), Unseen)->PointerTarget = true;
    ring->Add<ZelkClickRelay>()->onAny = [this](const PointerEvent& e) {
        if (e.Button == PointerButton::Right)
            OpenTargetMenu(e.Position);
    };
}

void ZelkW5PlayerMenuUi::BuildFollow()
{
    // A phone's team stands beside the cast bar. Where the screen is almost square, only this is free between it and the pad.
    constexpr Vec2 besideCastBar{-245, 150}, aboveItsEnd{72, 232};
    _follow = R("OtoTakip", _root, {0.5f, 0}, ZelkW5Mobil::On() ? aboveItsEnd : besideCastBar, {150, 26}, {0.5f, 0});
    ZelkW5OnWorld::KeepBelowWindows(_follow);
    Img(_follow, HudParts::Pill(), Th().goldLo);
    Img(HudParts::Inset("Ic", _follow, 1), HudParts::Pill(), Th().ink);
    Caption(Stretch("Yazi", _follow, 6, 0, 6, 1), ZelkUiText::T("W5.PM.AUTOFOLLOW"),
            {.size = 14, .color = Th().goldHi, .bold = true, .align = Align::Center});
    MakeClickable(_follow, &ZelkW5PlayerMenuUi::StopFollow);
}

// Update calls this every frame, because the skin may come on after the widgets were built.
// _kitDressed makes it work just once, which matters because the button's shift below is relative
// and would add up.
void ZelkW5PlayerMenuUi::Dress()
{
    using namespace ZelkW5Skin;
    if (_kitDressed || !On())
        return;
    _kitDressed = true;
    const Ref<Box> button = _interact->Rect();
    DressButton(_interact, Kademe::Ikincil, Boy::S, InteractSize.X);
    // Keeps the right edge and the vertical centre where they were. If the skin makes the button
    // 100 by 30 instead of 92 by 22, it moves 8 to the left and 4 up.
    button->SetPosition(button->Position() + Vec2{InteractSize.X - button->Width(), (button->Height() - InteractSize.Y) / 2});
    Style(_name, Th().sizeTarget + 1, Color(), /*bold*/ true)->SetAutoSize(13, Th().sizeTarget + 1);
    Style(_level, 14, GoldHi, /*bold*/ true)->SetAutoSize(12, 14);
    ZelkW5Skin::Img(_follow, "ipucu");
    // The inner fill that BuildFollow made for the plain look is found by its name, so the two
    // names must agree.
    _follow->MyNode().FindChild("Ic")->SetActive(false);
    _follow->SetSize({170, 32});
    Style(_follow->MyNode().FindBelow<Label>(true), 16, GoldHi, /*bold*/ true);
}

// ---- the menu

void ZelkW5PlayerMenuUi::BuildMenu()
{
    constexpr int32_t aboveTooltips = 12;
    _menu = TL("Menu", _root, 0, 0, 120, 40);
    // The unseen image makes the menu's own area take the pointer, not just its rows.
    Img(_menu, Unseen)->PointerTarget = true;
    ZelkW5OverlayLayer::Make(_menu, aboveTooltips);
    _menu->SetActive(false);
}

// The row's index is the number of labels so far, so MenuLabels must be cleared before a new set
// and grow by one per row. With the skin, the third row starts at 6 + 30 * 2 = 66.
float ZelkW5PlayerMenuUi::AddRow(const std::string& text, const Color& color)
{
    const bool skin = ZelkW5Skin::On();
    const float pad = skin ? KitPad : 0, height = skin ? KitRowH : RowH;
    const auto index = int32_t(MenuLabels.size());
    const Ref<Box> row = TopStrip("Satir" + std::to_string(index), _menu, pad, pad, pad + height * float(index), height);
    Img(row, skin ? Unseen : Th().goldLo)->PointerTarget = true;
    Ref<Image> plate;
    Ref<Label> label;
    if (skin) {
        plate = ZelkW5Skin::Img(Stretch("W5Ustunde", row), "satir_ustunde");
        plate->SetEnabled(false);
        label = ZelkW5Skin::Txt(Stretch("Yazi", row, 12, 0, 10, 0), text, 16, color);
    } else {
        // The row itself is painted goldLo, and this fill is inset by 1 on three sides, so the
        // gold shows there as a thin line.
        Img(Stretch("Ic", row, 1, 1, 1, 0), Color{0.16f, 0.10f, 0.06f, 0.96f});
        label = Caption(Stretch("Yazi", row, 5, 0, 4, 0), text, {.size = Th().sizeBody, .color = color});
    }
    // Captures by value, since it outlives this call and color is only a reference to the
    // caller's. plate is null in the plain look.
    const auto light = [=](bool on) {
        label->SetColor(on ? Color{1, 1, 0, 1} : color);
        if (plate)
            plate->SetEnabled(on);
    };
    const auto hover = row->Add<ZelkHoverRelay>();
    hover->enter = [=] { light(true); };
    hover->exit = [=] { light(false); };
    // The click keeps only the index; TestClickRow looks the action up in _rows. A button other
    // than the left one closes the menu without acting.
    row->Add<ZelkClickRelay>()->onAny = [this, index](const PointerEvent& e) {
        if (e.Button == PointerButton::Left)
            TestClickRow(index);
        else
            CloseMenu();
    };
    MenuLabels.push_back(text);
    // The extra covers the label's insets and some spare room: 12 + 10 + 8 with the skin, 5 + 4 +
    // 5 without.
    return label->PreferredWidth() + (skin ? 30 : 14);
}

// Replaces whatever the menu held, so one menu serves every caller and kind tells whose rows are
// up. Rows are copied into _rows because their actions run long after this call.
void ZelkW5PlayerMenuUi::Show(const Rows& rows, Vec2 screen, const Color& color, std::string_view kind)
{
    constexpr float margin = 10, plainMinW = 90;
    _menu->MyNode().ClearChildren();
    MenuLabels.clear();
    MenuKind = kind;
    _rows = rows;
    // Remembered so that ClickedBeside ignores the very press that opened the menu.
    _shownFrame = Engine::Time::Frame();
    const Ref<Box> lifted = ZelkW5PrivateChat::Instance ? ZelkW5PrivateChat::Instance->LiftLayer() : nullptr;
    const Ref<Box> parent = lifted ? lifted : _root;
    // A lifted private chat becomes the parent while there is one. The position further down is
    // worked out in this parent's coordinates, so the parent has to be settled first.
    _menu->MyNode().SetParent(&parent->MyNode());
    _menu->SetActive(true);
    _menu->MyNode().SetLastSibling();

    const bool skin = ZelkW5Skin::On();
    if (skin)
        ZelkW5Skin::Img(_menu, "ipucu")->PointerTarget = true;
    float width = skin ? KitMinW : plainMinW;
    // AddRow creates the row as well as measuring it. A label that starts with Literal is shown
    // without that character; any other is looked up as a text key.
    for (const auto& [label, _] : rows)
        width = std::max(width, AddRow(label.starts_with(Literal) ? label.substr(1) : ZelkUiText::T(label), color));
    const float pad = skin ? KitPad : 0;
    _menu->SetSize({width + 2 * pad, (skin ? KitRowH : RowH) * float(rows.size()) + 2 * pad});
    // The clamping below uses the size returned here, not the one set above, since the menu may
    // have grown.
    const Vec2 size = ZelkW5Mobil::GrowMenu(_menu);
    if (const auto at = parent->FromScreen(screen, parent->CanvasCamera())) {
        const Engine::Rect& room = parent->Area();
        // X is clamped to leave 10 free at the right, Y to leave 10 free at the bottom, and Y is
        // then counted down from the top. In a room 1080 high, a click 60 above the bottom with a
        // menu 102 high gives 112 - 1080 = -968, so the menu ends 10 above the edge.
        _menu->SetPosition(
            {std::min(at->X - room.X, room.Width - margin - size.X), std::max(at->Y - room.Y, size.Y + margin) - room.Height});
    }
}

}
