// What modern windows are drawn with.

#include "UI/W5Kit/ZelkW5ModernWin.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

#include <map>

namespace Zelk::UI {

using Engine::Picture;
using Engine::Pixel;

const ZelkW5Theme& ZelkW5ModernLook::Thm() { return ZelkW5Theme::Current(); }
const Color ZelkW5ModernLook::Ink = Color::Of(18, 14, 11);

// Takes the strength from `a` alone: the alpha of `over` has no effect, and the result is opaque.
// White over black at 0.25 gives a grey of 0.25.
Color ZelkW5ModernLook::Mix(const Color& over, float a, const Color& under)
{
    return Engine::Lerp(under, over, Base::Clamp01(a)).WithAlpha(1);
}

namespace {

enum Run { Down, DownThree, Across };

/// A picture one pixel thick, made once for each set of colours.
std::shared_ptr<Sprite> Gradient(Run run, const Color& a, const Color& b, const Color& c, auto colorAt)
{
    // The key is the direction and three colours of four numbers, 13 in all. Whatever colorAt
    // depends on must be in it, or a call would get the picture of another; Grad therefore passes
    // `from` and `to` as a third colour.
    static std::map<std::array<float, 13>, std::shared_ptr<Sprite>> known;
    std::shared_ptr<Sprite>& sprite = known[{float(run), a.R, a.G, a.B, a.A, b.R, b.G, b.B, b.A, c.R, c.G, c.B, c.A}];
    if (sprite)
        return sprite;
    constexpr int length = 64;
    Picture picture(run == Across ? length : 1, run == Across ? 1 : length);
    // Divided by 63, so that t reaches both 0 and 1 exactly. Vertical runs are filled from the
    // last row down to row 0, which puts t = 0 at the top.
    for (int i = 0; i < length; i++)
        (run == Across ? picture.At(i, 0) : picture.At(0, length - 1 - i)) = Pixel::Of(colorAt(float(i) / (length - 1)));
    return sprite = Sprite::Of(std::make_shared<Engine::Texture>(std::move(picture)));
}

}

std::shared_ptr<Sprite> ZelkW5ModernLook::Grad(const Color& top, const Color& bottom, float from, float to)
{
    return Gradient(Down, top, bottom, {from, to, 0, 0},
                    [&](float t) { return Engine::Lerp(top, bottom, from == to ? 0 : Base::Clamp01((t - from) / (to - from))); });
}

std::shared_ptr<Sprite> ZelkW5ModernLook::Grad3(const Color& top, const Color& middle, const Color& bottom)
{
    // Each half runs from 0 to 1 by itself: t = 0.75 becomes 0.5, midway between `middle` and
    // `bottom`.
    return Gradient(DownThree, top, middle, bottom, [&](float t) {
        return t < 0.5f ? Engine::Lerp(top, middle, t * 2) : Engine::Lerp(middle, bottom, t * 2 - 1);
    });
}

std::shared_ptr<Sprite> ZelkW5ModernLook::HGrad(const Color& left, const Color& right)
{
    return Gradient(Across, left, right, {}, [&](float t) { return Engine::Lerp(left, right, t); });
}

ZelkW5ModernLook::EdgeLines ZelkW5ModernLook::Lines(const Ref<Box>& r, const Color& c, float w)
{
    return ZelkW5Ui::Edges(r, c, w, {"K1", "K2", "K3", "K4"});
}

void ZelkW5ModernLook::Edge(const EdgeLines& e, const Color& c)
{
    for (const Ref<Image>& line : e)
        if (line)
            line->SetColor(c);
}

Ref<Image> ZelkW5ModernLook::Plate(const Ref<Box>& r, const Color& line, const Color& fill)
{
    constexpr float opaque = 0.99f;
    // A fill that would let the ground shine through is replaced by an opaque mix of the same
    // strength.
    const Ref<Image> plate = ZelkW5Ui::Img(r, fill.A < opaque ? Mix(fill, fill.A) : fill);
    Lines(r, line);
    return plate;
}

Ref<Image> ZelkW5ModernLook::Glow(const Ref<Box>& r, const Color& c) { return ZelkW5Ui::Img(r, ZelkW5Ui::SoftGlow(), c, 1); }

Ref<Image> ZelkW5ModernLook::GlowBehind(const Ref<ZelkW5EvButton>& button)
{
    // A child would lie over the button's own face, so the glow is the sibling before it.
    const Box& face = *Box::Of(button->MyNode());
    // TL counts y downwards and Position upwards, hence the minus. The glow stands out 16 on
    // either side, 8 above and 30 - 8 = 22 below. It is placed once, so a button that is moved
    // later leaves it behind.
    const Ref<Box> glow = ZelkW5Ui::TL(face.MyNode().Name + "Isik", face.Parent(), face.Position().X - 16, -face.Position().Y - 8,
                                       face.Width() + 32, face.Height() + 30);
    button->MyNode().SetLastSibling();
    return Glow(glow, {0.89f, 0.55f, 0.16f, 0.35f});
}

Ref<Image> ZelkW5ModernLook::Cover(const Ref<Box>& box, float aspect, float posY)
{
    box->Get<Engine::Ui::RectMask>();
    const float height = std::max(box->Height(), box->Width() / aspect);
    const Vec2 size{std::max(box->Width(), box->Height() * aspect), height};
    return ZelkW5Ui::Img(ZelkW5Ui::R("Resim", box, {0.5f, 1}, {0, (height - box->Height()) * posY}, size, {0.5f, 1}), Color());
}

Ref<ZelkW5EvButton> ZelkW5ModernLook::Btn(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h,
                                          float size, std::function<void()> click) const
{
    const Ref<Box> box = ZelkW5Ui::TL(name, parent, x, y, w, h);
    const Ref<ZelkW5EvButton> made = box->Add<ZelkW5EvButton>();
    made->fill = made->border = ZelkW5Ui::Img(box, Mix({0, 0, 0, 1}, 0.35f));
    made->fill->PointerTarget = true;
    made->hover = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Isik", box, 1, 1, 1, 1), Color{1, 1, 1, 0});
    made->edges = Lines(ZelkW5Ui::Stretch("Cerceve", box), Thm().line);
    made->label = Tc(ZelkW5Ui::Stretch("Yazi", box, 6, 0, 6, 0), "", size, Thm().goldHi, 10, Align::Midline);
    if (ZelkW5Skin::CaptionFont())
        made->label->SetFont(ZelkW5Skin::CaptionFont());
    // Long labels may shrink to 9, but the lower limit never exceeds the size that was asked for.
    made->label->SetAutoSize(std::min(F(size), 9.0f), ZelkW5Mobil::Grown(F(size)));
    made->button = Click(box, std::move(click));
    return made;
}

Ref<Button> ZelkW5ModernLook::Click(const Ref<Box>& r, std::function<void()> a) { return MakeClickable(r, std::move(a)); }

// ---- pictures

std::shared_ptr<Sprite> ZelkW5ModernLook::Art(std::string_view path)
{
    if (path.empty())
        return nullptr;
    return Engine::Assets::Load<Sprite>(path.starts_with("Zelk/") ? std::string(path) : "Zelk/W5/Modern/" + std::string(path));
}

std::shared_ptr<Sprite> ZelkW5ModernLook::Gray(std::string_view path, float gray, float bright, int W, int H)
{
    static std::map<std::string, std::shared_ptr<Sprite>> known;
    std::shared_ptr<Sprite>& made = known[Base::Format("{0}@{1}@{2}", path, gray, bright)];
    // Loaded only when there is no result yet. A failure leaves the entry null, so the next call
    // tries again, and callers must be ready for null.
    const std::shared_ptr<Sprite> source = made ? nullptr : Art(path);
    if (!source)
        return made;
    try {
        const Picture& from = source->Texture->Pixels();
        Picture picture(W, H);
        for (int y = 0; y < H; y++)
            for (int x = 0; x < W; x++) {
                // Takes the nearest pixel and doesn't average: from 512 to 64 wide, x = 10 reads
                // column 80.
                const Pixel& p = from.At(x * from.Width / W, y * from.Height / H);
                const float light = 0.2126f * float(p.R) + 0.7152f * float(p.G) + 0.0722f * float(p.B);
                const auto shade = [&](uint8_t c) {
                    // `gray` 0 keeps the colour, 1 leaves only its lightness, and `bright`
                    // multiplies afterwards. With both at 0.5, a red of 200 has a light of 42.5,
                    // goes to 121 and ends as 60. The clamp must come before the cast, which is
                    // undefined for values that don't fit.
                    return uint8_t(std::clamp((float(c) + (light - float(c)) * gray) * bright, 0.0f, 255.0f));
                };
                picture.At(x, y) = {shade(p.R), shade(p.G), shade(p.B), p.A};
            }
        made = Sprite::Of(std::make_shared<Engine::Texture>(std::move(picture), true));
    } catch (const std::exception& error) {
        Base::Log::Warning("[W5-J71d] gri görsel: {0}", error.what());
    }
    return made;
}

}
