/*
 * Builds the parts of kit windows: the window with its plate, header, close button, buttons,
 * cells, labels and pictures. Window comes first, and Header then looks for the plate it made.
 * Buttons makes buttons without places, and EvenRow gives them one width and a common row;
 * ButtonRow does both. Nothing is kept here between calls.
 */
#include "UI/W5Kit/ZelkW5KitYapi.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <cmath>

namespace Zelk::UI::ZelkW5KitYapi {

float HeaderH() { return ZelkW5Ui::Th().windowHeaderH; }

Ref<ZelkUiWindow> Window(const Ref<Box>& parent, std::string_view name, Vec2 size, Vec2 anchor, Vec2 pivot)
{
    const Ref<Box> root = ZelkW5Ui::R(name, parent, anchor, {}, size, pivot);
    const Ref<ZelkUiWindow> window = root->Add<ZelkUiWindow>();
    window->winName = name;
    // Header finds the plate by this very name, so the two must change together.
    const Ref<Box> plate = ZelkW5Ui::Panel(ZelkW5Ui::Stretch("W5Plaka", root), true, true);
    plate->Add<ZelkW5KitPlaka>();
    plate->Find<Image>()->PointerTarget = true;
    ZelkW5UiFx::AutoOpen(root);
    root->Add<ZelkW5KitAuto>();
    return window;
}

Ref<ZelkW5Button> Button(const Ref<Box>& parent, std::string_view name, std::string_view text, bool primary,
                         std::function<void()> click, float x, float y, float w, float h)
{
    const auto kind = primary ? ZelkW5Button::Kind::Primary : ZelkW5Button::Kind::Ghost;
    return ZelkW5Pieces::ButtonAt(parent, name, {x, y, w, h}, text, std::move(click), {.kind = kind});
}

Ref<ZelkW5Button> SmallButton(const Ref<Box>& parent, std::string_view name, std::string_view text, bool primary,
                              std::function<void()> click, float x, float y)
{
    const auto button = Button(parent, name, text, primary, std::move(click), x, y, BtnSmallW);
    button->MyNode().Add<ZelkW5KucukDugme>();
    return button;
}

Ref<UI::Button> Header(const Ref<ZelkUiWindow>& w, std::string_view title, std::string_view closeName)
{
    // Without a plate the header stands on the window's own box. The close button hangs on that
    // box in either case.
    const Ref<Node> plate = w->MyNode().FindChild("W5Plaka");
    ZelkW5Ui::Header(plate ? Box::Of(*plate) : &w->Rect(), title, HeaderH());
    return Close(w, closeName);
}

Ref<UI::Button> Close(const Ref<ZelkUiWindow>& w, std::string_view closeName)
{
    return ZelkW5Pieces::Close(ZelkW5Ui::TR(closeName, &w->Rect(), 9, 8, 28, 28));
}

Ref<Box> CellFrame(const Ref<Box>& parent, std::string_view name, float x, float y)
{
    const Ref<Box> frame = ZelkW5Ui::TL(name, parent, x, y, Slot, Slot);
    // The line colour fills the whole 41 by 41, and the ink covers it but for one unit on each
    // side, which leaves a thin rim.
    ZelkW5Ui::Img(frame, ZelkW5Ui::Th().line);
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Ic", frame, 1, 1, 1, 1), ZelkW5Ui::Th().inkSolid);
    return frame;
}

Ref<UI::Label> Label(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h, Align a, bool gold)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    return ZelkW5Pieces::Caption(ZelkW5Ui::TL(name, parent, x, y, w, h), "",
                                 {.size = look.sizeSecondary, .color = gold ? look.gold : look.txt, .align = a, .cut = true});
}

std::shared_ptr<Sprite> VavozoSprite(std::string_view window, std::string_view child)
{
    return ZelkLayouts::SpriteOf(window, child);
}

Ref<Image> Drawing(const Ref<Box>& parent, std::string_view name, std::shared_ptr<Sprite> s, float x, float y, float rowH)
{
    // No box is made without a picture, so callers must expect an unset Ref.
    if (!s)
        return {};
    const Vec2 size = s->Size();
    // A picture 20 high in a row of 28 starts 4 lower. One that is higher than the row gets a
    // negative offset and sticks out evenly.
    const float above = rowH > 0 ? (rowH - size.Y) / 2 : 0;
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::TL(name, parent, x, y + above, size.X, size.Y), std::move(s));
    image->SetKind(Engine::Ui::ImageKind::Simple);
    return image;
}

std::vector<Ref<ZelkW5Button>> Buttons(const Ref<Box>& parent, const std::vector<NewButton>& wanted)
{
    std::vector<Ref<ZelkW5Button>> made;
    for (const NewButton& button : wanted)
        made.push_back(Button(parent, button.Name, button.Text, button.Primary, button.Click));
    return made;
}

std::vector<Ref<ZelkW5Button>> ButtonRow(const Ref<Box>& parent, float y, const std::vector<NewButton>& wanted)
{
    const auto made = Buttons(parent, wanted);
    // Takes the parent's width as it is now; the row doesn't follow a later resize.
    EvenRow(parent->Width(), y, made);
    return made;
}

// Reckons with buttons of BtnW: three in a width of 400 take 288 and two gaps 32, so the row
// starts at 40.
float RowStart(float w, int n) { return (w - BtnW * float(n) - BtnGap * float(n - 1)) / 2; }

float CommonWidth(const std::vector<Ref<ZelkW5Button>>& bs)
{
    constexpr float around = 24;
    // BtnW is the least, also for an empty list. A text 80.3 wide gives 81 + 24 = 105.
    float width = BtnW;
    for (const Ref<ZelkW5Button>& button : bs)
        if (button && button->label)
            width = std::max(width, std::ceil(button->label->PreferredWidth()) + around);
    return width;
}

float EvenRow(float w, float y, const std::vector<Ref<ZelkW5Button>>& bs)
{
    // What each button may take between the pads: three in a width of 300 get (300 - 20 - 32) / 3,
    // about 82.7. Only a phone is held to it; elsewhere texts may make the row wider than w.
    const float n = float(bs.size()), room = (w - 2 * Pad - BtnGap * (n - 1)) / n;
    const float width = ZelkW5Mobil::On() ? std::min(CommonWidth(bs), room) : CommonWidth(bs);    // its letters are larger
    float x = (w - width * n - BtnGap * (n - 1)) / 2;
    for (const Ref<ZelkW5Button>& button : bs) {
        if (button)
            ZelkW5Ui::PlaceTL(button->Rect(), x, y, width, BtnH);
        x += width + BtnGap;
    }
    return width;
}

}
