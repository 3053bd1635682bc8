/*
 * Builds a window in code and builds its content anew when the smallest readable letter size
 * changes. BuildRoot goes through Frame and Finish, which leave the window built and hidden;
 * OpenWindow shows it, and Update measures it again about once a second. FitFloor turns the
 * window's scale into a floor and calls Rebuild only when that has moved enough; F then applies it
 * to the sizes given to Tb, Tc and H5. A rebuild dismisses the old content, so references into it
 * last only until the next one.
 */
#include "UI/W5Kit/ZelkW5ModernWin.h"

#include "Base/Guard.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/W5Kit/ZelkW5Hooks.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <cmath>

namespace Zelk::UI {

// ---- the window

Ref<Box> ZelkW5ModernWin::Frame(const Ref<Box>& scaled, std::string_view name)
{
    const Ref<Box> rect = ZelkW5Ui::R(name, scaled, {0.5f, 0.5f}, {}, ZelkW5Mobil::WindowSize(scaled, Size));
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Golge", rect, -60, -40, -60, -90), ZelkW5Ui::SoftShadow(), {0, 0, 0, 0.75f}, 1);
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Cerceve", rect), Thm().line)->PointerTarget = true;
    // One unit smaller on each side than the picture beneath, which shows as the rim; this is why
    // InW and InH are 2 less than Size.
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Taban", rect, 1, 1, 1, 1), Ink.WithAlpha(0.95f));
    Lines(ZelkW5Ui::Stretch("IcCizgi", rect, 1, 1, 1, 1), Thm().goldHi.WithAlpha(0.06f));
    return rect;
}

void ZelkW5ModernWin::Finish(const Ref<Box>& rect)
{
    // Rebuild hangs the content on Rect, so Rect comes first. BuildBody is virtual and is reached
    // from here, once the component exists, not from a constructor.
    Rect = rect;
    ZelkW5UiFx::AutoOpen(rect);
    Rebuild(0);
    rect->SetActive(false);
}

void ZelkW5ModernWin::OpenWindow()
{
    // A window that is still closing counts as not shown and is opened again; one that is open
    // keeps its place and OpenedAt and only comes to the front.
    if (!IsShown()) {
        OpenedAt = Engine::Time::Unscaled();
        Rect->SetPosition({});
        ZelkW5UiFx::Open(Rect);
    }
    ZelkW5Front::ToTop(&MyNode());
    FitFloor();
}

void ZelkW5ModernWin::Hide()
{
    // A second call while the window is closing ends here, so Closed is raised once for each
    // closing.
    if (!IsShown())
        return;
    ZelkW5UiFx::Close(Rect);
    Closed.RaiseGuarded("ZelkW5ModernWin");
}

bool ZelkW5ModernWin::IsShown() const { return Rect && Rect->MyNode().ActiveSelf() && !ZelkW5UiFx::IsClosing(Rect); }

void ZelkW5ModernWin::Update()
{
    constexpr float every = 1;
    if (!IsShown() || Engine::Time::Unscaled() < _nextFit)
        return Engine::Rest();
    // Unscaled time does not depend on the game's time scale. FitFloor precedes Tick, so Tick
    // meets content that is already rebuilt.
    _nextFit = Engine::Time::Unscaled() + every;
    FitFloor();
    Tick();
}

/// Of a page as wide as the window.
float ZelkW5ModernLook::PixelsPerUnit(const Ref<Box>& window)
{
    // The last factor can only shrink the result: a window 730 wide, half of Size.X, halves it,
    // while one wider than Size.X counts as 1.
    return ZelkW5Scale::PxPerRef(ZelkW5Scale::PixelHeight(window)) * ZelkW5ScaleCap::CapOf(window)
           * std::min(1.0f, window->Width() / ZelkW5ModernWin::Size.X);
}

float ZelkW5ModernLook::FloorAt(float pixelsPerUnit)
{
    // The result is in the window's units, not in pixels: at 0.5 pixels per unit the floor is
    // twice MinTextPx. A scale near zero gives 0 instead of a huge quotient, and so does full
    // scale without the mobile HUD, where F leaves sizes as given.
    constexpr float whole = 0.999f, tiny = 0.01f;
    constexpr float ofPhoneHeight = ZelkW5Letters::Smallest;    // it is as large as a hand, however many pixels it has
    if (pixelsPerUnit <= tiny)
        return 0;
    constexpr float mostThatFits = 20.5f;    // on phones that are less wide
    if (ZelkMobileHud::Wanted())
        return std::min(float(Engine::Screen::Height()) * ofPhoneHeight / pixelsPerUnit, mostThatFits);
    return pixelsPerUnit < whole ? ZelkW5Scale::MinTextPx / pixelsPerUnit : 0;
}

bool ZelkW5ModernLook::NeedsRebuild(float floor) const
{
    // Measured against the floor of the last build, so small drifts add up until they count: built
    // at 12, a floor of 12.4 changes nothing and 12.6 rebuilds.
    constexpr float noticeable = 0.5f;
    return std::fabs(floor - _builtFloor) > noticeable;
}

void ZelkW5ModernWin::FitFloor()
{
    const float pixels = PixelsPerUnit(Rect), floor = FloorAt(pixels);
    if (!NeedsRebuild(floor))
        return;
    Base::Log::Info("[W5-J71d] {0}: ölçek {1:0.000} px/ref → içerik yeniden", MyNode().Name, pixels);
    Rebuild(floor);
}

void ZelkW5ModernWin::Rebuild(float floor)
{
    if (_content)
        _content->MyNode().Dismiss();
    // Set before anything is built, because F reads _floor for the labels. The header is built
    // before the body, so BuildBody may already call SetHeader; its labels start empty each time,
    // and earlier header texts do not carry over.
    _floor = _builtFloor = floor;
    _content = ZelkW5Ui::Stretch("J71dIcerik", Rect, 1, 1, 1, 1);
    BuildHeader();
    BuildBody(ZelkW5Mobil::Page(ZelkW5Ui::Stretch("Govde", _content, 0, HeadH), {InW, InH - HeadH}));
    Corners(_content);
    Base::Log::Info("[W5-J71d] {0}: içerik kuruldu (en küçük yazı {1:0.0} ref px)", MyNode().Name, floor);
    AfterBuild();
}

void ZelkW5ModernLook::Corners(const Ref<Box>& content)
{
    constexpr float side = 18, thick = 2, beyond = 2;
    for (const auto& [name, corner] : {std::pair("KoseSolUst", Vec2{0, 1}), std::pair("KoseSagAlt", Vec2{1, 0})}) {
        // The offset is {-2, 2} at the upper left and {2, -2} at the lower right. The corner
        // serves as anchor and pivot alike, so both bars meet there.
        const Vec2 outwards{corner.X > 0 ? beyond : -beyond, corner.Y > 0 ? beyond : -beyond};
        const Ref<Box> box = ZelkW5Ui::R(name, content, corner, outwards, {side, side}, corner);
        ZelkW5Ui::Img(ZelkW5Ui::R("Y", box, corner, {}, {side, thick}, corner), Thm().gold);
        ZelkW5Ui::Img(ZelkW5Ui::R("D", box, corner, {}, {thick, side}, corner), Thm().gold);
    }
}

void ZelkW5ModernLook::DressClose(const Ref<Button>& button)
{
    const Ref<Box> close = Box::Of(button->MyNode());
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Ic", close, 1, 1, 1, 1), Ink);
    ZelkW5Ui::Text(ZelkW5Ui::Stretch("X", close, 0, 0, 0, 2), "×", 18, Thm().gold, Align::Midline);
    Selectable::Tints tints;
    tints.Highlighted = {1.4f, 1.3f, 1.1f, 1};
    tints.Multiplier = 1.5f;
    button->SetColors(tints);
    button->SetTransition(Selectable::Transition::Tint);
}

void ZelkW5ModernWin::BuildHeader()
{
    const ZelkW5Theme& look = Thm();
    _head = ZelkW5Ui::TopStrip("Baslik", _content, 0, 0, 0, HeadH);
    ZelkW5Ui::Img(_head, Grad(Mix(look.goldHi, 0.12f), Ink));
    // Invisible but open to the pointer. It ends 60 from the right, clear of the close button,
    // which takes the span from 16 to 44.
    ZelkW5Ui::Img(ZelkW5Ui::TopStrip("Tutamak", _head, 0, 60, 0, HeadH), Color{0, 0, 0, 0})->PointerTarget = true;
    ZelkW5Ui::Img(ZelkW5Ui::TopStrip("AltCizgi", _head, 0, 0, HeadH - 1, 1), look.line);
    _emblem = ZelkW5Ui::Img(ZelkW5Ui::TL("Amblem", _head, 16, 8, 34, 34), Color());
    _emblem->SetKeepsAspect(true);
    _emblem->SetEnabled(false);    // until there is one
    _title = Tc(ZelkW5Ui::TL("Ad", _head, 68, 0, 520, HeadH), "", 19, look.goldHi, 16, Align::MidlineLeft, true);

    const Ref<Box> close = ZelkW5Ui::TR("Kapat", _head, 16, 11, 28, 28);
    const Ref<Image> rim = ZelkW5Ui::Img(close, look.line);
    rim->PointerTarget = true;
    DressClose(CloseButton = close->Add<Button>());
    CloseButton->Clicked.Add([this] { OnCloseClicked(); });
    _info = Tb(ZelkW5Ui::TR("Bilgi", _head, 62, 0, 820, HeadH), "", 13, look.txt2, Align::MidlineRight);
}

void ZelkW5ModernWin::SetHeader(const std::shared_ptr<Sprite>& emblem, std::string_view title, const Markup& info)
{
    _emblem->SetSprite(emblem);
    _emblem->SetEnabled(bool(emblem));
    _title->SetText(ZelkW5Ui::Up(title));
    _info->SetText(info);
}

void ZelkW5ModernWin::SetHeaderInfo(const Markup& info) { _info->SetText(info); }

std::string ZelkW5ModernWin::TitleText() const { return _title ? Strip(_title->Text()) : std::string(); }
std::string ZelkW5ModernWin::HeaderInfo() const { return _info ? Strip(_info->Text()) : std::string(); }

// ---- texts

Ref<Label> ZelkW5ModernLook::Tb(const Ref<Box>& r, std::string_view s, float size, const Color& c, Align a, bool bold) const
{
    return ZelkW5Ui::Text(r, s, F(size), c, a, bold);
}

Ref<Label> ZelkW5ModernLook::Tc(const Ref<Box>& r, std::string_view s, float size, const Color& c, float spacing, Align a,
                                bool caps) const
{
    const Ref<Label> label = caps ? ZelkW5Ui::Text(r, ZelkW5Ui::Up(s), F(size), c, a) : ZelkW5Ui::Text(r, SC(s), F(size), c, a);
    if (caps)
        ZelkW5Ui::Title(label, F(size), c, spacing);
    else if (Thm().title)
        label->SetFont(Thm().title);
    // Only on mobile may the size vary, between F(size) and Grown; elsewhere it stays at F(size),
    // and text wider than its box shows beyond it.
    label->StopAutoSize();
    if (ZelkW5Mobil::On())
        label->SetAutoSize(F(size), ZelkW5Mobil::Grown(F(size)));
    label->SetOverflow(Engine::Ui::Overflow::Show);
    label->SetCharacterSpacing(spacing);
    return label;
}

Ref<Label> ZelkW5ModernLook::H5(const Ref<Box>& parent, std::string_view name, float x, float y, float w,
                                std::string_view s) const
{
    return Tc(ZelkW5Ui::TL(name, parent, x, y, w, F(12) + 2), s, 12, Thm().gold, 24, Align::MidlineLeft, true);
}

std::string ZelkW5ModernLook::Strip(std::string_view s)
{
    // An opening bracket that is never closed is taken as text, and the rest is kept whole. Hard
    // spaces become plain ones before the trim, so they go at the ends too.
    std::string plain;
    while (!s.empty()) {
        const size_t tag = s.find('<'), end = tag == s.npos ? s.npos : s.find('>', tag);
        plain += s.substr(0, end == s.npos ? s.npos : tag);
        s.remove_prefix(end == s.npos ? s.size() : end + 1);
    }
    return std::string(Base::Trim(Base::Replace(plain, "\u00A0", " ")));
}

/// Every font has them this way, and the Turkish i gets its dot.
Markup ZelkW5ModernLook::SC(std::string_view s)
{
    std::string shown, small;
    // Small letters gather into one run, which is written as capitals at 80% once another sign or
    // the end comes. In "Ali 5" the A stays, "li" forms a run, and the space and the 5 stay.
    const auto flush = [&] {
        if (!small.empty())
            shown += "<size=80%>" + Markup::Escape(ZelkW5Ui::Up(small)) + "</size>";
        small.clear();
    };
    for (size_t at = 0; at < s.size();) {
        const size_t from = at;
        const char32_t c = Base::NextCodePoint(s, at);
        const std::string_view letter = s.substr(from, at - from);
        // Both Turkish letters are named outright, so they count as small whatever ToUpper gives
        // for them.
        if (c == U'ı' || c == U'i' || Base::ToUpper(c) != c) {
            small += letter;
            continue;
        }
        flush();
        shown += Markup::Escape(letter);
    }
    flush();
    return Markup::Trusted(shown);
}

// ---- ZelkW5EvButton

void ZelkW5EvButton::Set(std::string_view text, EvBtn newKind)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    kind = newKind;
    label->SetText(ZelkW5Ui::Up(text));
    const bool gold = kind == EvBtn::Gold;
    Edge(gold ? ZelkW5Theme::H("#ffe7ad") : kind == EvBtn::Line ? look.line : ZelkW5Theme::H("#3a2f25"));
    fill->SetSprite(gold ? ZelkW5ModernWin::Grad3(ZelkW5Theme::H("#ffe39f"), look.gold, look.goldLo) : nullptr);
    fill->SetColor(gold ? Color() : ZelkW5ModernWin::Mix({0, 0, 0, 1}, 0.35f));
    if (gold)
        label->SetUnderlay({});    // dark letters need no shade
    else
        ZelkW5Ui::Soft(label, 0.9f);
    label->SetColor(gold ? ZelkW5Theme::H("#2a1406") : kind == EvBtn::Line ? look.goldHi : look.txt3);
    button->SetInteractable(kind != EvBtn::Off);
}

void ZelkW5EvButton::Update()
{
    constexpr float perSecond = 1.5f;
    if (!hover)
        return;
    // The light moves at a steady rate and stops exactly at its target: at 60 frames a second a
    // step is 0.025, so 0.18 is reached in eight frames. A button that cannot be used goes to 0
    // even under the pointer.
    const float target = !_over || !button || !button->Interactable() ? 0 : kind == EvBtn::Gold ? 0.18f : 0.1f;
    const float step = perSecond * Engine::Time::UnscaledDelta(), now = hover->Color().A;
    hover->SetAlpha(now + std::clamp(target - now, -step, step));
}

void ZelkW5EvButton::PointerEntered(PointerEvent&)
{
    _over = true;
    ZelkW5Hooks::RaiseHover(*this, true);
}

void ZelkW5EvButton::PointerLeft(PointerEvent&)
{
    _over = false;
    ZelkW5Hooks::RaiseHover(*this, false);
}

}
