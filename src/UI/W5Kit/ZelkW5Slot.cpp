/*
 * Draws one square slot as a stack of images and labels, and turns what its owner reports into
 * which of them show and how the icon looks. Create builds the stack first, and the redraws rely
 * on it. For skills, Apply sets fan, number and highlights, then passes the situation to ShowIcon,
 * which takes a look from LookOf and a shared material from IconMaterial. For items, ItemState
 * sets ground, quality and selection. ZelkW5SlotPointer only writes Over and Down into the slot;
 * the next redraw reads them.
 */
#include "UI/W5Kit/ZelkW5Slot.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Hooks.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

#include <charconv>

namespace Zelk::UI {

namespace {

constexpr float paleSeconds = 0.5f;

std::optional<bool>& Layers()
{
    static std::optional<bool> on;
    return on;
}

std::shared_ptr<Engine::Shader> IconShader()
{
    // Looked up a single time, so the warning comes at most once and a null lasts for the whole
    // run; ShowIcon then tints the icon instead.
    static const auto shader = [] {
        auto found = Engine::Shader::Find("Zelk/Shaders/W5_SlotIcon");
        if (!found)
            Base::Log::Warning("[W5] ZELK/W5/SlotIcon yok — yuva durumları renk çarpanıyla");
        return found && found->Supported() ? found : nullptr;
    }();
    return shader;
}

}

// ---- building

Ref<Box> ZelkW5Slot::Rect() const { return Box::Of(MyNode()); }

Ref<ZelkW5Slot> ZelkW5Slot::Create(const Ref<Box>& parent, std::string_view name, float x, float y, float size,
                                   std::optional<std::string_view> keyText, bool ownIcon)
{
    const Ref<ZelkW5Slot> slot = ZelkW5Ui::TL(name, parent, x, y, size, size)->Add<ZelkW5Slot>();
    slot->BuildLayers(size, keyText, ownIcon);
    return slot;
}

// Children are made from the bottom up, since a later sibling is drawn over an earlier one. Adopt
// and BelowOverlay find their places by the sibling index of bg and overlay, so keep that order
// when adding a layer.
void ZelkW5Slot::BuildLayers(float size, std::optional<std::string_view> keyText, bool ownIcon)
{
    constexpr float usualSize = 52;
    static const ZelkW5HudKit none;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const ZelkW5HudKit& hud = look.hud ? *look.hud : none;
    // Insets follow the size, but the number is never scaled below 0.8. A slot of 39 has k = 0.75:
    // its icon is inset by 3, its number is scaled by 0.8, and its key label takes size 11.
    const float k = size / usualSize;
    const auto inset = [&](std::string_view name, float d) { return ZelkW5Ui::Stretch(name, Rect(), d, d, d, d); };
    const auto hidden = [](const Ref<Image>& image) {
        image->SetEnabled(false);
        return image;
    };

    ring = ZelkW5Ui::Img(inset("Kenar", -look.ring), look.goldLo);
    bg = ZelkW5Ui::Img(inset("Zemin", 0), hud.slotBackground);
    if (ownIcon) {
        icon = hidden(ZelkW5Ui::Img(inset("Simge", 4 * k), Color()));
        icon->SetKeepsAspect(true);
    }
    overlay = ZelkW5Ui::Img(inset("Kaplama", 0), hud.slotOverlay, {1, 1, 1, 0.5f});
    radial = ZelkW5Ui::Img(inset("Bekleme", 4 * k), ZelkW5Ui::White(), {0, 0, 0, FanAlpha});
    radial->SetFill({.From = Image::Side::Top, .Radial = true, .Clockwise = false, .Amount = 0});
    const float numberSize = float(Base::RoundEven(std::max(k, 0.8f) * look.sizeCooldown));
    cdNum = ZelkW5Ui::Text(inset("Sayi", 0), "", numberSize, look.cooldown, Align::Midline, true);
    count = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Adet", Rect(), 3, 3, 4, 2), "", 12, {}, Align::BottomRight, true);
    finish = hidden(ZelkW5Ui::Img(inset("Bitis", -6), hud.slotCooldownFinish, {1, 1, 1, 0}));
    hover = hidden(ZelkW5Ui::Img(inset("Isik", 0), hud.slotHover, {}, 1));
    _glow = hidden(ZelkW5Ui::Img(ZelkW5Ui::Stretch("Isima", &hover->Box(), -4, -4, -4, -4), ZelkW5Ui::SoftGlow(),
                                 look.goldHi.WithAlpha(0.7f), 3));
    _glow->SetFillsCenter(false);
    press = hidden(ZelkW5Ui::Img(inset("Basili", 0), hud.slotPress));
    if (keyText) {
        key = ZelkW5Ui::Text(ZelkW5Ui::TL("Tus", Rect(), 4, 1, size - 6, 15), *keyText, k < 0.9f ? 11 : 12, look.key,
                             Align::TopLeft, true);
        key->SetOutline(0.25f, {0, 0, 0, 1});
    }
}

void ZelkW5Slot::Adopt(const Ref<Box>& cell, const Ref<Image>& cellIcon, const Ref<Label>& legacyKey)
{
    ZelkW5Ui::Adopt(cell, Rect(), 4, 4, 4, 4);
    // Right above the ground, so that overlay, fan and number still cover the legacy icon. The
    // index counts among the slot's children, so the cell is moved in first.
    cell->MyNode().SetSiblingIndex(bg->MyNode().SiblingIndex() + 1);
    icon = cellIcon;
    if (!legacyKey)
        return;
    if (!key) {
        key = legacyKey;
        return;
    }
    key->SetText(legacyKey->ShownText());
    legacyKey->SetEnabled(false);
}

void ZelkW5Slot::AdoptItem(const Ref<Box>& cell, const Ref<Image>& cellIcon, const Ref<Label>& number, float inset,
                           float numberSize)
{
    constexpr Color unseen{0, 0, 0, 0.01f};
    ZelkW5Ui::Adopt(cell, Rect(), inset, inset, inset, inset);
    cell->MyNode().SetSiblingIndex(bg->MyNode().SiblingIndex() + 1);
    icon = cellIcon;
    // The ground of the cell stays enabled and is only made nearly invisible, so the slot's own
    // shows through while the cell still takes the clicks.
    if (const Ref<Image> ground = cell->Find<Image>())
        ground->SetColor(unseen);
    if (number)
        ZelkW5Ui::Body(number, numberSize, {}, true);
    ListenOn(&cell->MyNode());
    OnlyFrame();
}

void ZelkW5Slot::OnlyFrame()
{
    for (const Ref<Image>& layer : {overlay, hover, press})
        layer->PointerTarget = false;
    // Apply changes the fan's amount and alpha but doesn't enable it, so a later redraw won't
    // bring it back.
    radial->SetEnabled(false);
}

void ZelkW5Slot::ListenOn(const Ref<Node>& go) { go->Get<ZelkW5SlotPointer>()->slot = this; }

// ---- skills

void ZelkW5Slot::Apply(const std::shared_ptr<Sprite>& iconSprite, bool setIcon, float frac, float remaining, bool common,
                       bool noMp, bool far, bool dead, std::string_view countText)
{
    if (setIcon && icon) {
        icon->SetSprite(iconSprite);
        icon->SetEnabled(bool(iconSprite));
    }
    const bool filled = setIcon ? bool(iconSprite) : icon && icon->Enabled();
    bg->SetColor({});
    overlay->SetEnabled(!filled);
    radial->SetFillAmount(filled ? frac : 0);

    char number[16] = "";
    // Whole seconds above 1, tenths from there down. The clamp keeps the tenths to one digit: at
    // 1.0 the product is 10 and "0.9" is shown. A shared cooldown gets no number, nor does the
    // last tenth of a second.
    if (filled && frac > 0 && remaining >= 0.1f && !common) {
        if (remaining > 1)
            *std::to_chars(number, std::end(number) - 1, Base::ToInt(remaining)).ptr = 0;
        else
            number[0] = '0', number[1] = '.', number[2] = char('0' + std::clamp(Base::ToInt(remaining * 10), 1, 9)),
            number[3] = 0;
    }
    cdNum->SetText(number);
    // The end is seen as a change: the last call had a part left, this one has none. A shared
    // cooldown stores 0 below, so its end raises nothing. This runs before ShowIcon, so that the
    // new _pusUntil counts in the same redraw.
    if (filled && frac <= 0 && _lastCd > 0 && !common)
        EndCooldown();
    _lastCd = common ? 0 : frac;
    FadeFinish();
    ShowIcon({.Filled = filled, .Cooling = frac > 0, .NoMp = noMp, .Far = far, .Dead = dead});
    if (icon && !setIcon)
        icon->Box().SetPosition({0, Down ? -1.0f : 0.0f});

    const ZelkW5Theme& look = ZelkW5Ui::Th();
    if (key)
        key->SetColor(!filled ? look.txt2 : far && !OriginalLayers() ? look.outOfRange : look.key);
    count->SetText(countText);
    hover->SetEnabled(filled && Over);
    press->SetEnabled(filled && Down);
    if (_glow)
        _glow->SetEnabled(hover->Enabled());

    // The first match wins. Cooling hangs on the number and not on frac: with 0.05 seconds left, a
    // skill that is otherwise usable is Ready, while its icon still has the cooling look.
    Now = !filled              ? Use::Empty
          : dead               ? Use::Dead
          : *number            ? Use::Cooling
          : frac > 0 && common ? Use::SharedCooldown
          : noMp               ? Use::NoMana
          : far                ? Use::TooFar
                               : Use::Ready;
    constexpr std::string_view words[] = {"boş", "hazır", "bekleme ", "ortak bekleme", "MP yok", "menzil dışı", "kullanılamaz"};
    SetState(std::string(words[size_t(Now)]) + (Now == Use::Cooling ? number : ""));
}

// Both events are raised from inside Apply before it writes Now and State, so a handler that runs
// at once finds the values of the redraw before.
void ZelkW5Slot::EndCooldown()
{
    const auto& hud = ZelkW5Ui::Th().hud;
    _pusUntil = Engine::Time::Unscaled() + paleSeconds;
    if (ZelkW5UiFx::Enabled())
        ZelkW5UiFx::SlotReadyFlash(Rect(), hud ? hud->slotCooldownFinish : nullptr);
    else
        _finishT = Engine::Time::Unscaled();
    Ready.Raise(*this);
    ZelkW5Hooks::RaiseReady(*this);
}

/// Where nothing flashes, a picture fades away.
void ZelkW5Slot::FadeFinish()
{
    constexpr float perSecond = 4;
    // The picture is gone after a quarter of a second: 0.1 seconds after the end, gone is 0.4 and
    // alpha 0.6. A negative _finishT means that no fade has begun.
    const float gone = _finishT >= 0 ? float(perSecond * (Engine::Time::Unscaled() - _finishT)) : 1;
    finish->SetEnabled(gone < 1);
    if (gone < 1)
        finish->SetAlpha(1 - gone);
}

// ---- how an icon tells its state

const Base::Switch originalLayers("-zelkBeceriDurumOrijinal", "skills tell their state by colours over them");

bool ZelkW5Slot::OriginalLayers()
{
    if (!Layers())
        Layers() = originalLayers.IsGiven();
    return *Layers();
}

void ZelkW5Slot::SetOriginalLayers(bool on) { Layers() = on; }

ZelkW5Slot::Look ZelkW5Slot::LookOf(const Situation& now) const
{
    constexpr Vec4 ready{1.13f, 1, 0, 0}, cooling{0.5f, 1, 0, 0}, off{0.42f, 0.6f, 0, 0}, noMp{0.45f, 1, 0, 0};
    constexpr float glow = 0.1f;
    if (!now.Filled)
        return {};
    // In this mode mana and distance leave the icon as it is. The wash outlasts the cooldown by
    // paleSeconds, which is what _pusUntil is for.
    if (OriginalLayers())
        return {.Alt = now.Dead ? ClockBlack : Vec4{},
                .Pus = now.Cooling || Engine::Time::Unscaled() < _pusUntil ? ClockWash : Vec4{}};
    // Too little mana outranks distance, so a skill lacking both gets the mana tint and not the
    // look of an unusable one. During a cooldown the tint stays, but with the cooldown's
    // brightness.
    if (now.Dead || (now.Far && !now.NoMp))
        return {.Ton = off};
    const Vec4 veil = now.NoMp ? MpTint : Vec4{};
    if (now.Cooling || now.NoMp)
        return {.Alt = veil, .Ton = now.Cooling ? cooling : noMp};
    // Icons from a sheet are painted to shine already.
    const Sprite* sprite = icon->Sprite().get();
    // Alone means that the sprite covers its whole texture: 64 by 64 out of 64 by 64 glows by 0.1,
    // the same piece of a 512 wide sheet by 0.
    const bool alone = sprite && sprite->Texture && Base::Approximately(sprite->Area.Width, float(sprite->Texture->Width()))
                       && Base::Approximately(sprite->Area.Height, float(sprite->Texture->Height()));
    return {.Ton = {ready.X, ready.Y, alone ? glow : 0, 0}};
}

void ZelkW5Slot::ShowIcon(const Situation& now)
{
    if (!icon)
        return;
    const Look look = LookOf(now);
    // Set before the early return, because the mode can change while the look stays the same.
    radial->SetAlpha(FanAlphaNow());
    if (look == _look && icon->Material())
        return;
    _look = look;
    if (const auto material = IconMaterial(look.Alt, look.Pus, look.Ton)) {
        icon->SetMaterial(material);
        icon->SetColor({});
        return;
    }
    // No material carries the gain here, so TonShown has to tell neutral values. The theme's
    // colours follow the ranks of LookOf, but a cooldown has none of its own.
    _look.Ton = {1, 1, 0, 0};
    const ZelkW5Theme& theme = ZelkW5Ui::Th();
    icon->SetColor(now.Dead || (now.Far && !now.NoMp) ? theme.unusable : now.NoMp ? theme.noMp : Color());
}

// Slots with equal looks hold the same material, so changing a returned one changes them all.
// Entries are compared exactly and never dropped; pass fixed values, since one that varies over
// time would add an entry with each change.
std::shared_ptr<Engine::Material> ZelkW5Slot::IconMaterial(const Vec4& alt, const Vec4& pus, const Vec4& ton)
{
    constexpr float always = float(Engine::Compare::Always);
    static std::vector<std::pair<Look, std::shared_ptr<Engine::Material>>> made;    // a few: slots in the same state share one
    const auto shader = IconShader();
    if (!shader)
        return nullptr;
    const Look look{alt, pus, ton};
    for (const auto& [of, material] : made)
        if (of == look)
            return material;
    const auto material = std::make_shared<Engine::Material>(shader);
    material->Name = "W5SlotIcon_" + std::to_string(made.size());
    material->SetVector("_Alt", alt);
    material->SetVector("_Pus", pus);
    material->SetVector("_Ton", ton);
    material->SetFloat("_ZTest", always);
    made.emplace_back(look, material);
    return material;
}

// ---- items

std::optional<Color> ZelkW5Slot::QualityOf(const Color& starColor)
{
    // All three channels must be above it: 0.96 in each is plain, while 1, 1, 0.5 is a quality.
    constexpr float white = 0.95f;
    const bool plain = starColor.R > white && starColor.G > white && starColor.B > white;
    return plain ? std::nullopt : std::optional(starColor);
}

void ZelkW5Slot::ItemState(bool empty, const std::optional<Color>& quality, bool locked, bool selected)
{
    constexpr float lockedGround = 0.55f;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const float ground = locked ? lockedGround : 1;
    overlay->SetEnabled(empty);
    bg->SetColor({ground, ground, ground, 1});
    hover->SetEnabled(Over && !empty);
    const std::optional<Color> shown = empty || locked ? std::nullopt : quality;
    // Frame and rim are two ways to show the same quality, so the frame is switched off where the
    // rim is used. Ring and glow are then left alone, and selection reaches only State.
    if (skinned) {
        ShowQuality({});
        ShowRim(shown);
    } else {
        ShowQuality(shown);
        ring->SetColor(selected ? look.goldHi : look.goldLo);
        if (_glow)
            _glow->SetEnabled(hover->Enabled());
    }
    SetState(locked ? "kilitli" : empty ? "boş" : selected ? "seçili" : "dolu");
}

Ref<Image> ZelkW5Slot::BelowOverlay(std::string_view name, float inset, std::shared_ptr<Sprite> sprite) const
{
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::Stretch(name, Rect(), inset, inset, inset, inset), std::move(sprite));
    // Takes the overlay's index and pushes it up by one: with the overlay at 3, the image gets 3
    // and the overlay 4. It thus covers ground and icon, but not number or highlights.
    image->MyNode().SetSiblingIndex(overlay->MyNode().SiblingIndex());
    return image;
}

void ZelkW5Slot::ShowQuality(const std::optional<Color>& quality)
{
    const auto& win = ZelkW5Ui::Th().win;
    if (!_quality && win && win->qualityFrame)
        _quality = BelowOverlay("Kalite", 0, win->qualityFrame);
    if (!_quality)
        return;
    _quality->SetEnabled(quality.has_value());
    if (quality)
        _quality->SetColor(*quality);
}

void ZelkW5Slot::ShowRim(const std::optional<Color>& quality)
{
    if (!_rim) {
        _rim = BelowOverlay("Nadirlik", -4, nullptr);
        _rim->SetKind(Engine::Ui::ImageKind::Sliced);
    }
    _rim->SetSprite(ZelkW5Skin::Rarity(quality));
    _rim->SetEnabled(bool(_rim->Sprite()));
}

void ZelkW5Slot::SetState(std::string_view state)
{
    if (State != state)
        State = state;
}

// ---- for tests

bool ZelkW5Slot::GammaLayers() const { return icon && icon->Material() && icon->Material()->Shader() == IconShader(); }
std::shared_ptr<Sprite> ZelkW5Slot::RimShown() const { return _rim && _rim->Enabled() ? _rim->Sprite() : nullptr; }
bool ZelkW5Slot::ShowsNumber() const { return cdNum && !cdNum->Text().empty(); }

// ---- the pointer

void ZelkW5SlotPointer::PointerEntered(PointerEvent&)
{
    if (slot)
        slot->Over = true;
    // Without a slot, this component itself is reported as the one hovered.
    ZelkW5Hooks::RaiseHover(slot ? static_cast<Component&>(*slot) : *this, true);
}

void ZelkW5SlotPointer::PointerLeft(PointerEvent&)
{
    // Down is cleared too, because the button may be released elsewhere, and the slot would go on
    // looking pressed.
    if (slot)
        slot->Over = slot->Down = false;
    ZelkW5Hooks::RaiseHover(slot ? static_cast<Component&>(*slot) : *this, false);
}

void ZelkW5SlotPointer::PointerDown(PointerEvent&)
{
    if (slot)
        slot->Down = true;
}

void ZelkW5SlotPointer::PointerUp(PointerEvent&)
{
    if (slot)
        slot->Down = false;
}

}
