/*
 * Makes the boxes, pictures and labels that windows consist of, and dresses them by the current
 * theme. The box functions turn distances from a corner or edge into anchors, pivot and offset; y
 * grows upwards there, so distances from the top change their sign. Pictures and texts use the
 * component that a box has or add it, so a second call on the same box dresses it anew. Text makes
 * a plain label, which Title, Body or PlainName may restyle; these end in Soft, which picks the
 * shade by the label's colour. Capitals follow the language of the player.
 */
#include "UI/W5Kit/ZelkW5Ui.h"

#include "Base/Text.h"
#include "Base/Turkish.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5TitleCaps.h"

namespace Zelk::UI::ZelkW5Ui {

using Engine::Ui::ImageKind;
using Engine::Ui::Overflow;
using Engine::Ui::Placement;
using Engine::Ui::TextEffects;
using Engine::Ui::TextShade;
using Engine::Ui::TextStyle;

// ---- boxes

namespace {

// The corner serves as anchor and pivot, and the signs turn so that positive distances lead
// inwards: x = 10, y = 5 at the top right becomes (-10, -5), at the bottom left it stays (10, 5).
Ref<Box> Corner(std::string_view n, const Ref<Box>& p, Vec2 corner, float x, float y, float w, float h)
{
    const Vec2 inwards{corner.X > 0 ? -x : x, corner.Y > 0 ? -y : y};
    return R(n, p, corner, inwards, {w, h}, corner);
}

// Insets for a box that follows its parent's size. In a parent 200 wide, l = 10 and r = 14 give a
// width of 176 and move the middle by -2, so it spans 10 to 186. Negative insets reach beyond the
// parent.
constexpr Placement Filling(float l, float t, float r, float b)
{
    return {{0, 0}, {1, 1}, {0.5f, 0.5f}, {(l - r) / 2, (b - t) / 2}, {-l - r, -t - b}};
}

}

Ref<Box> R(std::string_view n, const Ref<Box>& p, Vec2 anchor, Vec2 pos, Vec2 size, Vec2 pivot)
{
    return Box::Create(std::string(n), p, {anchor, anchor, pivot, pos, size});
}

Ref<Box> TL(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h)
{
    return Corner(n, p, {0, 1}, x, y, w, h);
}
Ref<Box> TR(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h)
{
    return Corner(n, p, {1, 1}, x, y, w, h);
}
Ref<Box> BL(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h)
{
    return Corner(n, p, {0, 0}, x, y, w, h);
}
Ref<Box> BR(std::string_view n, const Ref<Box>& p, float x, float y, float w, float h)
{
    return Corner(n, p, {1, 0}, x, y, w, h);
}

Ref<Box> Stretch(std::string_view n, const Ref<Box>& p, float l, float t, float r, float b)
{
    return Box::Create(std::string(n), p, Filling(l, t, r, b));
}

Ref<Box> TopStrip(std::string_view n, const Ref<Box>& p, float l, float r, float y, float h)
{
    return Box::Create(std::string(n), p, {{0, 1}, {1, 1}, {0.5f, 1}, {(l - r) / 2, -y}, {-l - r, h}});
}

// Without a size the old delta stays. Both anchors coincide afterwards, so the delta is then the
// size itself; a box that stretched before had it counted against its parent and needs a size
// here.
void Place(const Ref<Box>& r, Vec2 anchor, Vec2 pivot, Vec2 pos, std::optional<Vec2> size)
{
    if (r)
        r->SetPlace({anchor, anchor, pivot, pos, size.value_or(r->SizeDelta())});
}

void PlaceTL(const Ref<Box>& r, float x, float y, std::optional<float> w, std::optional<float> h)
{
    // If just one of the two sizes is given, it is ignored and the box keeps its old size.
    Place(r, {0, 1}, {0, 1}, {x, -y}, w && h ? std::optional(Vec2{*w, *h}) : std::nullopt);
}

void Adopt(const Ref<Box>& child, const Ref<Box>& parent, float l, float t, float r, float b)
{
    if (!child)
        return;
    Node& node = child->MyNode();
    node.SetParent(&parent->MyNode());
    // Scale and rotation from its former place would distort the child. It is activated last, when
    // parent and place are set. `parent` must be set, unlike `child`.
    node.SetScale(1);
    node.SetRotation({});
    child->SetPlace(Filling(l, t, r, b));
    node.SetActive(true);
}

// ---- pictures

Ref<Image> Img(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c, float ppu)
{
    const Ref<Image> image = r->Get<Image>();
    // Has to come before the next line, which moves the sprite away.
    image->SetKind(s && s->Sliced() ? ImageKind::Sliced : ImageKind::Simple);
    image->SetSprite(std::move(s));
    image->SetColor(c);
    image->PointerTarget = false;
    image->SetPixelsPerUnit(ppu > 0 ? ppu : Th().panelPpu);
    return image;
}

Ref<Image> Img(const Ref<Box>& r, const Color& c) { return Img(r, nullptr, c); }

Ref<Image> Filled(const Ref<Box>& r, std::shared_ptr<Sprite> s, const Color& c)
{
    const Ref<Image> image = Img(r, s ? std::move(s) : White(), c);
    image->SetFill({});
    return image;
}

// ---- texts

float Readable(float size)
{
    // Below one pixel per unit the size is raised until the letters have MinTextPx pixels: at 0.5
    // pixels per unit the least size is twice MinTextPx.
    const float pixelsPerUnit = ZelkW5Scale::PxPerRef(float(Engine::Screen::Height()));
    return pixelsPerUnit < 1 ? std::max(size, ZelkW5Scale::MinTextPx / pixelsPerUnit) : size;
}

namespace {

/// Everything at once: a window has hundreds of them.
Ref<Label> Dressed(const Ref<Box>& r, float size, const Color& c, Align a, bool bold)
{
    // The label may have been dressed before, so spacing, wrapping and gradient are put back too.
    // The font stays when the theme has none.
    const Ref<Label> label = r->Get<Label>();
    label->PointerTarget = false;
    TextStyle style = label->Style();
    if (Th().body)
        style.Font = Th().body;
    style.Size = Readable(size);
    style.Bold = bold;
    style.Align = a;
    style.Wrap = false;
    style.Overflow = Overflow::Show;
    style.CharacterSpacing = 0;
    label->SetStyle(style);
    TextEffects effects = label->Effects();
    effects.Gradient.reset();
    effects.Underlay = TextShade{{0, 0, 0, 0.9f}, {}, 0.35f, 0.5f};
    label->SetEffects(effects);
    label->SetColor(c);
    return label;
}

}

Ref<Label> Text(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a, bool bold)
{
    const Ref<Label> label = Dressed(r, size, c, a, bold);
    label->SetText(s);
    return label;
}

Ref<Label> Text(const Ref<Box>& r, const Markup& s, float size, const Color& c, Align a, bool bold)
{
    const Ref<Label> label = Dressed(r, size, c, a, bold);
    label->SetText(s);
    return label;
}

Ref<Label> Body(const Ref<Label>& t, float size, const Color& c, bool bold)
{
    if (Th().body)
        t->SetFont(Th().body);
    t->SetFontSize(size);
    t->SetColor(c);
    t->SetGradient({});
    t->SetCharacterSpacing(0);
    t->SetBold(bold);
    // After SetColor, because Soft reads the colour.
    return Soft(t, 0.9f);
}

Ref<Label> Title(const Ref<Label>& t, float size, const Color& c, float spacing)
{
    constexpr float smallest = 9;
    if (Th().title)
        t->SetFont(Th().title);
    t->SetFontSize(size);
    t->SetColor(c);
    t->SetCharacterSpacing(spacing);
    // The text shrinks to fit, down to 9, and ends in an ellipsis if that is still too wide. A
    // title smaller than 9 takes its own size as the lower limit, so the limits do not cross.
    t->SetAutoSize(std::min(size, smallest), ZelkW5Mobil::Grown(size));
    t->SetOverflow(Overflow::Ellipsis);
    ZelkW5TitleCaps::Attach(t);
    return Soft(t, 0.9f);
}

Ref<Label> PlainName(const Ref<Label>& t)
{
    if (!t)
        return {};
    // The capitals component is switched off before it is destroyed, so that it no longer acts on
    // the plain text.
    if (const auto caps = t->MyNode().Find<ZelkW5TitleCaps>()) {
        caps->SetEnabled(false);
        caps->Destroy();
    }
    if (Th().body)
        t->SetFont(Th().body);
    t->SetCharacterSpacing(0.5f);
    t->SetBold(true);
    return Soft(t, 0.9f);
}

Ref<Label> Soft(const Ref<Label>& t, float a)
{
    constexpr float ink = 0.25f;    // dark letters stand on bright ground, where a shade would smear them
    const Color& color = t->Color();
    // The brightest channel decides, so a pure blue counts as light and gets its shade.
    const bool isInk = std::max({color.R, color.G, color.B}) < ink;
    t->SetUnderlay(TextShade{{0, 0, 0, isInk ? 0 : a}, {}, 0.35f, 0.5f});
    return t;
}

void Wrap(const Ref<Label>& t, bool on) { t->SetWrap(on); }

std::string Up(std::string_view s)
{
    // Turkish has two letters i: "demir" becomes "DEMİR" there and "DEMIR" elsewhere, while
    // "altın" becomes "ALTIN" in both. The pseudo language follows the Turkish rule.
    const bool turkish = ZelkUiText::Language() == "tr" || ZelkUiText::Pseudo();
    return turkish ? Base::Turkish::ToUpper(s)
                   : Base::Replace(Base::ToUpper(s), "ı", "I");    // Turkish names stay in any language
}

std::string Capitals(std::string_view key) { return Up(ZelkUiText::T(key)); }

std::vector<std::string> Capitals(std::initializer_list<std::string_view> keys)
{
    std::vector<std::string> texts;
    for (const std::string_view key : keys)
        texts.push_back(Capitals(key));
    return texts;
}

// Goes from tag to tag: of "<b>altın</b> 5" it copies "<b>", raises "altın", copies "</b>" and
// raises the rest. A "<" without a ">" after it is ordinary text. Whatever stands between the two
// signs counts as a tag.
std::string UpText(std::string_view s)
{
    std::string up;
    while (!s.empty()) {
        const size_t tag = s.find('<');
        const size_t end = tag == s.npos ? s.npos : s.find('>', tag);
        if (end == s.npos)
            return up + Up(s);
        up += Up(s.substr(0, tag));
        up += s.substr(tag, end + 1 - tag);
        s.remove_prefix(end + 1);
    }
    return up;
}

}
