/*
 * Builds the pieces of the login screens: each box comes from the caller or is made below a given
 * parent, and images, labels and behaviours are added to it. Art and fonts come from Kit(), with
 * plain colours or another font where the code allows for a missing one. Pictures go through Img
 * and texts through T, and the larger pieces and controls are put together from these two.
 * Siblings are drawn in the order in which they are made, so that order decides what covers what.
 * Sizes and fonts must be set before the functions that measure a box or a text.
 */
#include "UI/Login/LoginKit.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Units/ZelkLabel.h"
#include "UI/Login/ZelkW5Overlay.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Motion.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::LoginKit {

using Engine::Texture;
using Engine::Ui::ImageKind;
using Engine::Ui::Overflow;
using Engine::Ui::RawImage;
using Engine::Ui::TextGradient;
using Engine::Ui::TextShade;
using Engine::Ui::TextStyle;
using ZelkW5Ui::R;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::TL;

namespace {

// Img multiplies its ppu by this, so a caller that passes 1 / Sharpness gets a picture with a
// factor of exactly 1.
constexpr float Sharpness = 2;    // pixels of the kit's art a unit
constexpr Color Glow{0.91f, 0.69f, 0.29f};

void SetTitleFont(const Ref<Label>& t)
{
    if (Kit().title)
        t->SetFont(Kit().title);
}

// The result can still be null, which is why NameFont tests it before it changes a label.
const std::shared_ptr<Engine::Ui::Font>& BodyFont() { return Kit().body ? Kit().body : Game::ZelkLabel::Font(); }

}

const ZelkW5Kit& Kit() { return *ZelkW5Kit::Load(); }

Ref<Box> Full(std::string_view n, const Ref<Box>& p) { return Stretch(n, p); }

// The pivot lies midway between the two anchors, so the band grows inwards from its edge: {0, 0}
// to {1, 0} gives the pivot {0.5, 0}, and a size of {0, 80} is a strip as wide as the parent that
// reaches 80 up from the bottom.
Ref<Box> Band(std::string_view n, const Ref<Box>& p, Vec2 from, Vec2 to, Vec2 size)
{
    return Box::Create(std::string(n), p, {from, to, (from + to) / 2, {}, size});
}

// ---- pictures

Ref<Image> Img(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c, float ppu)
{
    return ZelkW5Ui::Img(r, std::move(s), c, Sharpness * ppu);
}

Ref<Image> Img(const Ref<Box>& r, const Color& c) { return Img(r, nullptr, c); }

// Simple draws the sprite as a whole, without borders or tiles, so that keeping the aspect has an
// effect.
Ref<Image> Picture(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c)
{
    const Ref<Image> image = Img(r, std::move(s), c);
    image->SetKind(ImageKind::Simple);
    image->SetKeepsAspect(true);
    return image;
}

namespace {

/// Black, from clear to dark along the longer side.
std::shared_ptr<Texture> Gradient(int width, int height)
{
    // One of the two sides must be 1, because the single index i then runs along the other: 64 x 1
    // fills a row and 1 x 64 a column. The longer side must be at least 2, or count - 1 would
    // divide by zero.
    Engine::Picture picture(width, height);
    const int count = std::max(width, height);
    for (int i = 0; i < count; i++) {
        const float alpha = ZelkW5Motion::Smooth(float(i) / float(count - 1));
        picture.Pixels[size_t(i)] = Engine::Pixel::Of({0, 0, 0, alpha});
    }
    return std::make_shared<Texture>(std::move(picture));
}

void AddGradient(const Ref<Box>& r, std::shared_ptr<Texture> texture, float alpha, const Engine::Rect& uv)
{
    // The texture is black and only its alpha varies, so the white tint leaves the colour alone
    // and scales the darkness. A negative width or height in uv mirrors the picture: {0, 1, 1, -1}
    // starts at the far end and reads back to 0.
    const Ref<RawImage> image = r->Add<RawImage>();
    image->PointerTarget = false;
    image->SetTexture(std::move(texture));
    image->SetColor({1, 1, 1, alpha});
    image->SetUv(uv);
}

}

void Shade(const Ref<Box>& r, float alpha, bool darkAtBottom)
{
    // Made at the first call and shared by all later ones. Its dark end is at the top, so a shade
    // that is dark at the bottom is read upside down.
    static const std::shared_ptr<Texture> upwards = Gradient(1, 64);
    AddGradient(r, upwards, alpha, darkAtBottom ? Engine::Rect{0, 1, 1, -1} : Engine::Rect{0, 0, 1, 1});
}

void ShadeH(const Ref<Box>& r, float alpha, bool darkAtRight)
{
    static const std::shared_ptr<Texture> toTheRight = Gradient(64, 1);
    AddGradient(r, toTheRight, alpha, darkAtRight ? Engine::Rect{0, 0, 1, 1} : Engine::Rect{1, 0, -1, 1});
}

// ---- texts

Ref<Label> T(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a, bool bold)
{
    // Labels do not take the pointer, so that a click on the letters reaches the control behind
    // them.
    const Ref<Label> label = r->Add<Label>();
    label->PointerTarget = false;
    TextStyle style;
    style.Font = BodyFont();
    style.Size = size;
    style.Bold = bold;
    style.Align = a;
    style.Wrap = false;
    label->SetStyle(style);
    label->SetColor(c);
    label->SetText(s);
    return label;
}

Ref<Label> H3(const Ref<Box>& r, std::string_view s, Align a)
{
    // T has already set the body font, so the title font has to follow it. The size of 15 is the
    // largest; a longer heading shrinks down to 10 to stay on its line.
    const Ref<Label> label = T(r, s, 15, CH3, a);
    SetTitleFont(label);
    label->SetCharacterSpacing(20);
    label->SetAutoSize(10, 15);
    return label;
}

// Replaces colour, gradient, weight, outline and underlay together, so a caller that wants
// something different must set it after this call, as Engrave does. With a gradient the label's
// own colour is neutral, since it would tint the gradient.
Ref<Label> Gold(const Ref<Label>& t, float outline, float spacing, bool gradient)
{
    constexpr Color top = ZelkW5Theme::H("#FFF1C4"), bottom = ZelkW5Theme::H("#C98A2E"), edge = ZelkW5Theme::H("#2A1A08");
    SetTitleFont(t);
    t->SetColor(gradient ? Color{} : CH2);
    t->SetGradient(gradient ? std::optional(TextGradient{top, top, bottom, bottom}) : std::nullopt);
    t->SetCharacterSpacing(spacing);
    t->SetBold(false);
    t->SetItalic(false);
    t->SetOverflow(Overflow::Show);
    t->SetOutline(outline, edge);
    // The letters grow by half the outline, so that it doesn't thin them: an outline of 0.18
    // dilates by 0.09.
    t->SetDilate(outline / 2);
    t->SetUnderlay(TextShade{{0, 0, 0, 0.6f}, {0, -0.5f}, 0.4f, 0.5f});
    return t;
}

// Without a body font the label stays wholly as it was, not even bold.
Ref<Label> NameFont(const Ref<Label>& t)
{
    if (!BodyFont())
        return t;
    t->SetFont(BodyFont());
    t->SetBold(true);
    t->SetCharacterSpacing(0.5f);
    Soft(t, 0.9f);
    return t;
}

// Takes over the offset of an underlay that is already there, such as {0, -0.5} after Gold, and
// replaces the rest of it. Without one the shade lies straight behind the letters.
void Soft(const Ref<Label>& t, float a)
{
    const Vec2 offset = t->Effects().Underlay ? t->Effects().Underlay->Offset : Vec2{};
    t->SetUnderlay(TextShade{{0, 0, 0, a}, offset, 0.3f, 0.6f});
}

void Wrapped(const Ref<Label>& t, float smallest, float largest)
{
    t->SetWrap(true);
    t->SetAutoSize(smallest, largest);
}

// ---- framed pieces

void Plate(const Ref<Box>& r)
{
    // The shadow is a child of r, so it is drawn over r's own picture and darkens it. The plate
    // inside the shadow therefore paints the same ground once more. Its insets of 26, 18, 26 and
    // 34 undo the negative ones of the shadow, so that it covers exactly r.
    Img(r, Kit().windowBackground);
    const Ref<Box> shadow = Stretch(r->MyNode().Name + "_Golge", r, -26, -18, -26, -34);
    Img(shadow, ZelkW5Ui::SoftShadow(), {1, 1, 1, 0.75f}, 1 / Sharpness);
    // Behind everything else in r, including what was added before this call.
    shadow->MyNode().SetFirstSibling();
    Img(Stretch("Levha", shadow, 26, 18, 26, 34), Kit().windowBackground);    // what it darkens is painted again
}

// Finds the second ground by the names that Plate gave it, so the window must not be renamed
// afterwards. The result is null for a box that Plate has not worked on.
Ref<Image> PlateOf(const Ref<Box>& window)
{
    const Ref<Node> plate = window->MyNode().FindChild(window->MyNode().Name + "_Golge/Levha");
    return plate ? plate->Find<Image>() : nullptr;
}

// Title and note fill the same header from opposite sides. The note starts empty, for the caller
// to fill in later.
Ref<Label> Window(const Ref<Box>& r, std::string_view title)
{
    Plate(r);
    const Ref<Box> header = ZelkW5Ui::TopStrip("Baslik", r, 6, 6, 6, 58);
    Img(header, Kit().windowHeader);
    Gold(T(Stretch("Yazi", header, 24, 0, 24, 4), title, 22, CH2, Align::MidlineLeft), 0.18f, 6, false)->SetAutoSize(14, 22);
    return T(Stretch("Sag", header, 24, 0, 24, 4), "", 14, CCaption, Align::MidlineRight);
}

// The shade comes first so that the strip lies on it. The middle piece is 92 high on a strip of 80
// and shares its lower edge, so it stands out by 12 at the top. The strip is returned as the
// parent for what belongs on the bar.
Ref<Box> BottomBar(const Ref<Box>& p)
{
    Shade(Band("AltGolge", p, {0, 0}, {1, 0}, {0, 240}), 0.75f, true);
    const Ref<Box> strip = Band("AltSerit", p, {0, 0}, {1, 0}, {0, 80});
    const Ref<Image> tiles = Img(strip, Kit().bottomBarRepeat);
    if (Kit().bottomBarRepeat)
        tiles->SetKind(ImageKind::Tiled);
    Img(R("Orta", strip, {0.5f, 0}, {}, {560, 92}, {0.5f, 0}), Kit().bottomBarMiddle);
    return strip;
}

void Emblem(const Ref<Box>& p)
{
    if (Kit().emblem)
        Picture(TL("Amblem", p, 22, 14, 84, 84), Kit().emblem);
}

// ---- controls

Ref<Box> KitScaled(const Engine::Template& control, const Ref<Box>& p, Vec2 anchor, Vec2 pos, Vec2 size, std::string_view name,
                   Vec2 pivot)
{
    // The copy keeps the height it was drawn for and is scaled as a whole, so borders and letters
    // shrink together. With a native height of 100 and a wanted size of {300, 50} the scale is 0.5
    // and the box becomes {600, 100}, which is seen as 300 x 50. A template without a usable
    // height keeps its own size and is shown at half scale.
    constexpr float withoutHeight = 0.5f;
    const Ref<Node> copy = control.Clone(&p->MyNode());
    copy->Name = name;
    copy->SetActive(true);
    const Ref<Box> box = Box::Of(*copy);
    const float native = box->Height();
    const float scale = native > 1 ? size.Y / native : withoutHeight;
    ZelkW5Ui::Place(box, anchor, pivot, pos);
    if (native > 1)
        box->SetSize({size.X / scale, native});
    box->SetScale(scale);
    // A layout of the parent would otherwise overwrite the place and size that were just worked
    // out.
    box->IgnoresLayout = true;
    return box;
}

namespace {

/// Dark letters with a fine light edge, as if cut into the gold.
void Engrave(const Ref<Label>& t, std::string_view text, float scale, const Ref<Box>& button)
{
    // The whole control is scaled, so the font size is divided by the scale: at 0.5 the letters
    // get 44 and are seen as 22. Auto-sizing has to stop first, or it would choose the size again.
    t->SetText(text);
    t->StopAutoSize();
    t->SetFontSize(22 / scale);
    t->SetAlign(Align::Midline);
    t->SetWrap(false);
    // Gold supplies the font and spacing; the lines after it swap its bright letters and dark edge
    // for dark letters and a bright edge, and so must stay behind it.
    Gold(t, 0.06f, 6, false);
    t->SetColor(ZelkW5Theme::H("#2B1606"));
    t->SetOutline(0.06f, ZelkW5Theme::H("#F6DC9A"));
    t->SetDilate(0.08f);
    t->SetUnderlay({});
    // A label that sits on the control's own box must not be stretched, as that would resize the
    // control itself.
    if (&t->Box() != button.Get())
        t->Box().Stretch();
}

// Without the material there is no shine, and the button works as before. The insets are divided
// by the scale, so they are seen as 10 and 8 at any size of button.
void AddShine(const Ref<Box>& box, const Ref<Button>& button, const Ref<Label>& label, float scale)
{
    const std::shared_ptr<Engine::Material> material = ZelkW5Fx::New("W5_Shimmer");
    if (!material)
        return;
    const Ref<Box> band = Stretch("Isilti", box, 10 / scale, 8 / scale, 10 / scale, 8 / scale);
    const Ref<Image> image = Img(band, Color{1, 0.88f, 0.55f});
    image->SetMaterial(material);
    // Where the two are siblings, the band takes the label's index and moves the label up by one,
    // so the letters are drawn over the shine.
    if (label)
        band->MyNode().SetSiblingIndex(label->MyNode().SiblingIndex());
    const Ref<ZelkW5Shine> shine = band->Add<ZelkW5Shine>();
    shine->button = button;
    shine->band = image;
}

// Frame recognises a whole control by this start of its name, so such a box must keep it.
constexpr std::string_view PrimaryName = "Dugme_";

}

// The button may sit on the clone or somewhere below it, and is added if the template has none. A
// template without a label gives a button without text.
Ref<Button> Primary(const Ref<Box>& p, std::string_view label, Vec2 anchor, Vec2 pos, Vec2 size, Action a, Vec2 pivot)
{
    const Ref<Box> box =
        KitScaled(*Kit().buttonYellow, p, anchor, pos, size, std::string(PrimaryName) + std::string(label), pivot);
    const float scale = box->MyNode().Scale().X;
    Ref<Button> button = box->MyNode().FindBelow<Button>(true);
    if (!button)
        button = box->Add<Button>();
    // The copy may bring handlers along from its template; only the given action is to run.
    button->Clicked.Clear();
    button->Clicked.Add(std::move(a));
    const Ref<Label> text = box->MyNode().FindBelow<Label>(true);
    if (text)
        Engrave(text, label, scale, box);
    AddShine(box, button, text, scale);
    box->Add<ZelkW5Hover>();
    // After Engrave, since font, size and spacing decide how wide the text is.
    FitButton(button);
    return button;
}

// Where the Button sits on a child of the control, the parent is the whole of it. Only one level
// up is looked at; otherwise the button's own box is the answer.
Ref<Box> Frame(const Ref<Button>& primary)
{
    const Ref<Box> own = Box::Of(primary->MyNode()), parent = own->Parent();
    const bool isInside =
        !own->MyNode().Name.starts_with(PrimaryName) && parent && parent->MyNode().Name.starts_with(PrimaryName);
    return isInside ? parent : own;
}

// Accepts null and buttons without a label, and changes nothing then. It can be called again after
// each change of text: the first width is kept in ZelkW5ButtonWidth, so a shorter text lets the
// button shrink back to it.
void FitButton(const Ref<Button>& b)
{
    constexpr float room = 64;    // beside the text
    const Ref<Label> label = b ? b->MyNode().FindBelow<Label>(true) : nullptr;
    if (!label)
        return;
    const Ref<Box> box = Frame(b);
    const float scale = std::max(box->MyNode().Scale().X, 0.0001f);
    Ref<ZelkW5ButtonWidth> made = box->Find<ZelkW5ButtonWidth>();
    if (!made) {
        made = box->Add<ZelkW5ButtonWidth>();
        made->baseWidth = box->Width();
    }
    // Widths here are in the box's own units, before scaling. At a scale of 0.5 the room of 64
    // becomes 128, so a text of 300 asks for 428 and wins over a first width of 400.
    box->SetWidth(std::max(made->baseWidth, room / scale + label->PreferredWidth()));
}

// The box itself is painted in the line colour and the ground leaves 1 unit of it free on each
// side, which makes the frame. The glow lies over the ground, fully clear until the hover
// behaviour uses it.
Ref<Button> Ghost(const Ref<Box>& r, std::string_view label, Action a, std::shared_ptr<Sprite> icon)
{
    constexpr float room = 36;
    const float iconRoom = ZelkW5Mobil::On() ? 46 : 22;    // larger letters reach up to the icon
    Img(r, CLine);
    const Ref<Image> ground = Img(Stretch("Zemin", r, 1, 1, 1, 1), ZelkW5Theme::H("#2A2420"));
    const Ref<Image> glow = Img(Stretch("Isik", r, 1, 1, 1, 1), Glow.WithAlpha(0));
    const float inset = icon ? iconRoom : 0;
    if (icon)
        Img(R("Ikon", r, {0, 0.5f}, {14, 0}, {20, 20}, {0, 0.5f}), icon);
    const Ref<Label> text = T(Stretch("Yazi", r, inset), label, 15, CBody, Align::Midline);
    SetTitleFont(text);
    text->SetCharacterSpacing(8);

    const Ref<Button> button = MakeClickable(r, std::move(a));
    const Ref<ZelkW5Hover> hover = r->Add<ZelkW5Hover>();
    hover->glow = glow;
    hover->hoverScale = 1.03f;
    hover->fx = ZelkW5Fx::New("W5_ButtonGlow");
    if (hover->fx)
        ground->SetMaterial(hover->fx);
    // Measured last, because title font and spacing change the preferred width. At the smallest
    // width the room of 36 leaves 18 on both sides of the centred text: with an icon and an inset
    // of 22 the letters start at 40, just past the icon's end at 34.
    r->SetWidth(std::max(r->Width(), inset + text->PreferredWidth() + room));
    return button;
}

// The ground takes the pointer for the field, and the mask cuts off text that is longer than the
// area. With an icon the area starts at 44, which leaves 10 beside the icon's end at 34.
Ref<InputField> TextInput(const Ref<Box>& r, std::string_view placeholder, bool password, std::shared_ptr<Sprite> icon)
{
    constexpr Color focused = ZelkW5Theme::H("#211B13");
    const Ref<Image> frame = Img(r, CLine);
    const Ref<Image> ground = Img(Stretch("Zemin", r, 1, 1, 1, 1), CGround);
    ground->PointerTarget = true;
    if (icon)
        Img(R("Ikon", r, {0, 0.5f}, {14, 0}, {20, 20}, {0, 0.5f}), icon, CH3);
    const Ref<Box> area = Stretch("Alan", r, icon ? 44 : 16, 4, 16, 4);
    area->Add<Engine::Ui::RectMask>();
    const Ref<Label> hint = T(Full("Ipucu", area), placeholder, 16, CDim, Align::MidlineLeft);
    hint->SetItalic(true);
    const Ref<Label> text = T(Full("Metin", area), "", 16, CStrong, Align::MidlineLeft);

    const Ref<InputField> field = r->Add<InputField>();
    field->SetTextLabel(text);
    field->SetPlaceholder(hint);
    field->SetTarget(ground);
    field->CharacterLimit = 32;
    field->Kind = password ? InputField::Content::Masked : InputField::Content::Standard;
    field->CaretColor = CH2;
    field->CaretWidth = 2;
    field->CaretBlinkRate = 1.2f;
    field->SelectionColor = Glow.WithAlpha(0.35f);
    Selectable::Tints tints;
    // Pointer and press don't tint the ground, as the focus is shown by the handlers below.
    tints.Highlighted = tints.Pressed = tints.Selected = Color{};
    tints.Disabled = {0.82f, 0.82f, 0.82f};
    field->SetColors(tints);

    const Ref<Image> line = Img(Band("Odak", r, {0, 0}, {1, 0}, {0, 3}), CStripe.WithAlpha(0));
    // Captures the images by value, since the handlers run long after this function has returned.
    // Underline, frame and ground change together, so both events go through this one place.
    const auto show = [=](bool hasFocus) {
        line->SetColor(CStripe.WithAlpha(hasFocus ? 1 : 0));
        frame->SetColor(hasFocus ? CStripe : CLine);
        if (!ground->Sprite())    // a picture would turn black
            ground->SetColor(hasFocus ? focused : CGround);
    };
    field->Focused.Add([show] { show(true); });
    field->Left.Add([show] { show(false); });
    return field;
}

Ref<ZelkW5Overlay> Overlay(const Ref<Box>& r, std::string_view intro, std::string_view loop, int32_t width, int32_t height)
{
    const Ref<RawImage> image = r->Add<RawImage>();
    image->PointerTarget = false;
    // Off for now, as it has no texture yet.
    image->SetEnabled(false);
    const Ref<ZelkW5Overlay> overlay = r->Add<ZelkW5Overlay>();
    overlay->target = image;
    overlay->intro = intro;
    overlay->loop = loop;
    overlay->width = width;
    overlay->height = height;
    return overlay;
}

// ---- rows

Row Row::Make(const Ref<Box>& r, float alpha, float stripeInset, Action a)
{
    // The layers are made from back to front: ground, hover glow, tint of the chosen row, edge,
    // stripe. What the caller adds afterwards lies above them. The box needs its final height
    // before this, because the stripe is measured once: a height of 60 and an inset of 8 give a
    // stripe of 44.
    Row row{.r = r};
    Img(r, Kit().menuBackground, {1, 1, 1, alpha});
    const Ref<Image> glow = Img(Stretch("Ustunde", r), Kit().menuHover, {1, 1, 1, 0});
    row.active = Img(Stretch("Secili", r), Glow.WithAlpha(0));
    if (const Ref<Image> edge = ZelkW5Fx::RowGlow(r))
        row.edge = &edge->Box();
    row.stripe = Img(TL("Serit", r, 0, stripeInset, 3, r->Height() - 2 * stripeInset), CStripe.WithAlpha(0));
    MakeClickable(r, std::move(a));
    const Ref<ZelkW5Hover> hover = r->Add<ZelkW5Hover>();
    hover->glow = glow;
    hover->hoverScale = 1.01f;
    return row;
}

// Changes only the marks of the choice and leaves the hover glow alone, so a row can be both. It
// doesn't reset other rows; the caller does that.
void Row::SetChosen(bool chosen) const
{
    active->SetAlpha(chosen ? 0.1f : 0);
    stripe->SetAlpha(chosen ? 1 : 0);
    if (edge)
        edge->SetActive(chosen);
}

}
