// Finished windows and controls in the painted art.

#include "UI/W5Kit/ZelkW5Skin.h"
#include "Base/Numbers.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KeyName.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5TitleCaps.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <cmath>

namespace Zelk::UI {

namespace ZelkW5Skin {

namespace {

Ref<Box> ChildBox(const Box& of, std::string_view path)
{
    const Ref<Node> child = of.MyNode().FindChild(path);
    return child ? Ref<Box>(Box::Of(*child)) : nullptr;
}

void Hide(const Ref<Box>& box)
{
    if (box)
        box->SetActive(false);
}

/// What it shows, and what it becomes under the pointer; it goes on catching that.
void Paint(const Ref<Selectable>& control, std::string_view normal, Selectable::Sprites states)
{
    Image* const image = dynamic_cast<Image*>(control->Target().Get());
    if (image) {
        Img(&image->Box(), normal);
        image->PointerTarget = true;
    }
    control->SetPictures(std::move(states));
}

// Puts the painted frame and header in place of the flat pieces. Without a header it ends after
// the frame, so neither title nor key badge is touched.
void DressFrame(const Ref<ZelkW5Window>& w, const Ref<Box>& frame, std::string_view shortcut)
{
    Img(frame, "pencere")->PointerTarget = true;
    Hide(ChildBox(*frame, "Taban"));
    Hide(ChildBox(*frame, "UstCizgi"));
    Opaque(frame);
    const Ref<Box> header = ChildBox(*frame, "Baslik");
    if (!header)
        return;
    header->SetHeight(HeaderH);
    Img(header, "baslik");
    constexpr float left = 26;
    const Ref<Label> title = TitleStyle(w->TitleText, SizeTitle, GoldHi, 3);
    if (!title)
        return;
    title->Box().SetOffsets({left, title->Box().OffsetMin().Y}, title->Box().OffsetMax());
    title->SetAlign(Align::MidlineLeft);
    // Measured after TitleStyle, as font and spacing change the width: a title 200 wide puts the
    // badge at 200 + 26 + 12 = 238.
    if (!shortcut.empty() && !ZelkMobileHud::Wanted())    // a phone has no keys
        KeyBadge(header, shortcut, title->PreferredWidth() + left + 12, 16, 24);
}

}

/// The painted corner is the upper left one; the others mirror it.
void AddCorners(const Ref<Box>& panel, float side, int sibling, std::optional<float> reach)
{
    // A side equal to Corner reaches 9 units past the panel, a side half as large 4.5.
    const float beyond = reach.value_or(side * 9 / Corner);
    // Counts down because each corner is put at the same index and pushes the earlier ones back,
    // so they end up in the order 0 to 3.
    for (int i = 3; i >= 0; i--) {
        const bool right = i % 2, low = i / 2;
        const Ref<Box> corner = ZelkW5Ui::R("W5KitKose" + std::to_string(i), panel, {right ? 1.0f : 0.0f, low ? 0.0f : 1.0f},
                                            {right ? beyond : -beyond, low ? -beyond : beyond}, {side, side}, {0, 1});
        corner->MyNode().SetScale(Vec3{right ? -1.0f : 1.0f, low ? -1.0f : 1.0f, 1});
        Img(corner, "kose");
        corner->MyNode().SetSiblingIndex(sibling);
    }
}

// Dresses a window once. False means that there is no window or the skin isn't on; a window
// dressed before gives true again.
bool DressWindow(const Ref<ZelkW5Window>& w, std::string_view shortcut)
{
    if (!w || !On())
        return false;
    const Ref<Box> window = w->Rect();
    // The first corner serves as the mark of a dressed window, so its name must match the one
    // AddCorners builds.
    if (ChildBox(*window, "W5KitKose0"))
        return true;
    const Ref<Box> frame = ChildBox(*window, "Cerceve");
    if (frame)
        DressFrame(w, frame, shortcut);
    // The corners come right above the frame and below the siblings after it.
    AddCorners(window, Corner, frame ? frame->MyNode().SiblingIndex() + 1 : 0);
    if (w->CloseButton) {
        const Ref<Box> close = Box::Of(w->CloseButton->MyNode());
        close->SetSize({CloseSize, CloseSize});
        close->SetPosition({-14, -13});
        Paint(w->CloseButton, "kapat_n", {.Highlighted = S("kapat_h"), .Pressed = S("kapat_p")});
        close->Get<ZelkW5HoverRelay>();
    }
    if (const Ref<Box> strip = ChildBox(*window, "Tutamak"))
        strip->SetHeight(HeaderH);
    return true;
}

// The badge starts 10 wide and gets its real width when Follow delivers a name. With h 24, a text
// 30 wide gives 44 and one 6 wide stays at 24.
Ref<Box> KeyBadge(const Ref<Box>& parent, std::string_view key, float x, float y, float h)
{
    const Ref<Box> badge = ZelkW5Ui::TL("Kisayol", parent, x, y, 10, h);
    Img(badge, "tus");
    const Ref<Label> text = Txt(ZelkW5Ui::Stretch("Yazi", badge, 0, 0, 0, 2), "", SizeMin, TextDim, Align::Center, true);
    ZelkW5KeyName::Follow(badge, key, [badge, text, h](const std::string& name) {
        text->SetText(name);
        badge->SetWidth(std::max(h, text->PreferredWidth() + 14));
    });
    return badge;
}

Ref<Image> Divider(const Ref<Box>& parent, float x, float y, float w)
{
    return Img(ZelkW5Ui::TL("Ayrac", parent, x, y, w, 5), "ayrac");
}

// ---- controls

Ref<ZelkW5Button> Button(const Ref<Box>& parent, std::string_view name, std::string_view text, Kademe k, Boy b,
                         std::function<void()> onClick, float minW)
{
    const auto kind = k == Kademe::Birincil ? ZelkW5Button::Kind::Primary : ZelkW5Button::Kind::Ghost;
    const auto button =
        ZelkW5Button::Create(parent, name, text, kind, std::move(onClick), std::max(minW, 40.0f), ButtonHeight(b));
    // Does nothing while the skin is off, and the plain button stays.
    DressButton(button, k, b, minW);
    return button;
}

void DressButton(const Ref<ZelkW5Button>& c, Kademe k, Boy b, float minW)
{
    if (!c || !c->button || !On())
        return;
    // Rows are indexed by the value of k, and those of sizes by b, so their order must follow the
    // enums.
    static const struct {
        const char* Word;
        Color Ink;
    } looks[] = {{"birincil", DarkText}, {"ikincil", GoldHi}, {"tehlikeli", {}}, {"hayalet", Text}};
    static constexpr struct {
        float Text, Least, Around;
    } sizes[] = {{14, 80, 24}, {16, 120, 40}, {17, 180, 56}};
    const auto& look = looks[size_t(k)];
    const auto& size = sizes[size_t(b)];

    Hide(ChildBox(*c->Rect(), "W5Zemin"));
    Hide(ChildBox(*c->Rect(), "W5Isik"));
    c->glow = {};
    const std::string name = "dugme_" + std::string(look.Word);
    Paint(c->button, name + "_n", {.Highlighted = S(name + "_h"), .Pressed = S(name + "_p"), .Disabled = S(name + "_d")});

    float width = std::max(c->Rect()->Width(), minW);
    if (c->label) {
        // The caption font is set before Style, which keeps that font when it finds it on the
        // label and would choose another otherwise.
        if (const auto caps = c->label->MyNode().Find<ZelkW5TitleCaps>()) {
            if (caps->Enabled() && CaptionFont())    // it isn't a name
                c->label->SetFont(CaptionFont());
            caps->DestroyNow();
        }
        Style(c->label, size.Text, look.Ink, true);
        c->label->SetCharacterSpacing(1);
        if (k == Kademe::Birincil)
            c->label->SetUnderlay({});
        // Style may have turned on fitting for phones, so it is stopped to measure the text at
        // full size. With the sizes {16, 120, 40}, a text 100 wide gives 140, one 50 wide the
        // least, 120.
        c->label->StopAutoSize();
        width = std::max({size.Least, minW, c->label->PreferredWidth() + size.Around});
        c->label->SetAutoSize(12, ZelkW5Mobil::Grown(size.Text));
    }
    c->Rect()->SetSize({width, ButtonHeight(b)});
}

void DressTabs(const Ref<ZelkW5TabBar>& bar)
{
    constexpr float largest = 17;
    if (!bar || !On())
        return;
    if (const Ref<Image> strip = bar->MyNode().Find<Image>())
        strip->SetColor({0, 0, 0, 0});
    bar->SkinNormal = S("sekme_n");
    bar->SkinOn = S("sekme_on");
    bar->LabelOn = GoldHi;
    bar->LabelOff = TextDim;
    for (const auto& child : bar->MyNode().Children()) {
        const auto button = child->Find<Engine::Ui::Button>();
        if (!button)
            continue;
        Paint(button, "sekme_n", {.Highlighted = S("sekme_h"), .Pressed = S("sekme_on")});
        for (const Ref<Label>& label : child->All<Label>(true)) {
            // Before Style for the same reason as in DressButton: it keeps a caption font that it
            // finds.
            if (CaptionFont())
                label->SetFont(CaptionFont());
            Style(label, largest, TextDim, true);
            label->SetAutoSize(SizeMin, ZelkW5Mobil::Grown(largest));
        }
    }
    // Selects the current tab once more, since the loop has given the buttons' labels the colour
    // of an unselected one.
    bar->Select(bar->Selected, false);
}

void DressSlot(const Ref<ZelkW5Slot>& s)
{
    if (!s || !On())
        return;
    const auto paint = [](const Ref<Image>& image, const char* sprite) {
        if (!image)
            return;
        // Kept across the repainting, so that the new picture catches the pointer just as the old
        // one did.
        const bool catches = image->PointerTarget;
        Img(&image->Box(), sprite)->PointerTarget = catches;
    };
    s->skinned = true;
    if (s->ring)
        s->ring->SetEnabled(false);
    paint(s->bg, "yuva");
    if (s->overlay) {
        s->overlay->SetSprite(nullptr);
        s->overlay->SetColor({0, 0, 0, 0});
    }
    paint(s->hover, "yuva_ustunde");
    if (s->hover)
        s->hover->Box().SetOffsets({-4, -4}, {4, 4});
    paint(s->press, "yuva_basili");
    if (s->Glow())
        s->Glow()->SetColor({0, 0, 0, 0});
}

void DressScroll(const Ref<ScrollBar>& bar)
{
    constexpr float least = 10;
    if (!bar || !On())
        return;
    Box& way = *Box::Of(bar->MyNode());
    Img(&way, "kaydirma_yol")->PointerTarget = true;
    Paint(bar, "kaydirma_tutamak", {.Highlighted = S("kaydirma_tutamak_h"), .Pressed = S("kaydirma_tutamak_h")});
    // A bar 6 wide becomes 10, one 14 wide stays; a width of 0 or less is left alone.
    if (way.Width() > 0 && way.Width() < least)
        way.SetWidth(least);
}

void DressPanel(const Ref<Image>& plate, bool light)
{
    if (!plate || !On())
        return;
    const bool catches = plate->PointerTarget;
    Img(&plate->Box(), light ? "yuva" : "ipucu", {1, 1, 1, light ? 0.9f : 0.85f});
    plate->PointerTarget = catches;
}

Ref<ZelkW5TabBar> Tabs(const Ref<Box>& parent, Vec2 at, float width, const std::vector<std::string>& captions, float minW)
{
    // On phones the bar gets its 4 extra units at the top: at.Y 100 starts at 96 and still ends at
    // 100 + TabH.
    const float higher = ZelkW5Mobil::On() ? 4 : 0, height = TabH + higher;
    return ZelkW5TabBar::Create(ZelkW5Ui::TL("Sekmeler", parent, at.X, at.Y - higher, width, height), captions, height, minW);
}

SwitchParts Switch(const Ref<Box>& r)
{
    const Ref<Image> track = Img(r, "anahtar_kapali");
    track->PointerTarget = true;
    track->SetKeepsAspect(false);
    // Leaves 2 units above and below the knob, the same gap that SetSwitch keeps at either end.
    const float side = r->Height() - 4;
    const Ref<Box> knob = ZelkW5Ui::R("Dugme", r, {0, 0.5f}, {2, 0}, {side, side}, {0, 0.5f});
    Img(knob, "anahtar_dugme_kapali");
    return {track, knob};
}

void SetSwitch(const SwitchParts& parts, bool on, bool enabled)
{
    if (!parts.Track || !parts.Knob)
        return;
    parts.Track->SetSprite(S(on ? "anahtar_acik" : "anahtar_kapali"));
    parts.Knob->Get<Image>()->SetSprite(S(on ? "anahtar_dugme_acik" : "anahtar_dugme_kapali"));
    // In a track 56 wide with a knob of 24, the knob stands at 2 when off and at 56 - 24 - 2 = 30
    // when on.
    parts.Knob->SetPosition({on ? parts.Track->Box().Width() - parts.Knob->Width() - 2 : 2, 0});
    const float light = enabled ? 1 : 0.6f;
    parts.Track->SetColor({light, light, light, 1});
}

// ---- the rest

void Opaque(const Ref<Box>& plate)
{
    constexpr float inset = 6;
    // A plate that already has the ground is left as it is, so repeated calls don't stack several.
    if (!plate || !On() || ChildBox(*plate, "W5KitOpak"))
        return;
    const Ref<Box> ground = ZelkW5Ui::Stretch("W5KitOpak", plate, inset, inset, inset, inset);
    ZelkW5Ui::Img(ground, Color::Of(16, 13, 10, 248));
    ground->MyNode().SetFirstSibling();
}

void Centre(const Ref<ZelkW5Window>& w)
{
    if (!w || w->Dragged)
        return;
    w->DockAt(ZelkW5Window::Dock::Single);
    ZelkW5WindowDrag::KeepInside(w->Rect());
}

// Chooses a slot picture by hue. Without a colour there is none, and black or greyish colours get
// yuva_q0.
std::shared_ptr<Sprite> Rarity(const std::optional<Color>& star)
{
    if (!star)
        return nullptr;
    const float most = std::max({star->R, star->G, star->B}), least = std::min({star->R, star->G, star->B}), range = most - least;
    // Range over most is the saturation. Testing most first keeps black from dividing by zero.
    if (most <= 0 || range / most < 0.2f)
        return S("yuva_q0");
    // Hue in sixths of the circle, from the strongest channel. R 1, G 0.5, B 0 gives 0.5, so 30
    // degrees and yuva_q4; R 0.6, G 0.2, B 1 gives 4.5, so 270 and yuva_q3.
    float hue = most == star->R   ? (star->G - star->B) / range
                : most == star->G ? 2 + (star->B - star->R) / range
                                  : 4 + (star->R - star->G) / range;
    // Reds that lean to blue come out negative; adding 360 before fmod brings them into 0 to 360.
    hue = std::fmod(hue * 60 + 360, 360.0f);
    // Red lies on both sides of 0, so it needs two bounds.
    return S(hue < 18 || hue >= 340 ? "yuva_q5"
             : hue < 70             ? "yuva_q4"
             : hue < 170            ? "yuva_q1"
             : hue < 250            ? "yuva_q2"
                                    : "yuva_q3");
}

}

void ZelkW5SkinRowHover::PointerEntered(PointerEvent&)
{
    if (plate)
        plate->SetEnabled(true);
}

void ZelkW5SkinRowHover::PointerLeft(PointerEvent&)
{
    if (plate)
        plate->SetEnabled(false);
}

}
