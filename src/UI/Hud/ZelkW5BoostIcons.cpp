/*
 * Fills icon strips beside the radar from the entries of the running boost system, with a tooltip
 * for the icon under the pointer. Build makes the strips once; Refresh then moves them clear of
 * the radar's buttons, switches icons on by count, places the VIP badge and renews the tooltip. It
 * runs on the system's change signal and up to four times a second from Update, which picks up
 * other changes, such as a moved target frame. The icons share one hovered kind and index, set
 * through HoverIcon.
 */
#include "UI/Hud/ZelkW5BoostIcons.h"

#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Running.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkVipBadge.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Ztl::ZelkSuccessBoost;
using BoostKind = ZelkSuccessBoost::BoostKind;

namespace {

constexpr auto Boosts = &Systems::Running<ZelkSuccessBoost>;
// Without a radar to hang on, or without the dialogs that the pictures come from, no strips are
// built.
const UiPart boostIconsPart = OnHud<ZelkW5BoostIcons>([](const Ref<HudPlaces>& hud) {
    if (hud->RadarRect() && ZelkW5BoostIcons::ArtLoaded())
        ZelkW5BoostIcons::Build(hud);
});

Markup Colored(const char* color, const Markup& text) { return Markup("<color={0}>{1}</color>").With(color, text); }
Markup Colored(const char* color, uint32_t textId) { return Colored(color, ZelkW5Wording::Text(textId)); }

}

class ZelkW5BoostIcons::Hover : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    Ref<ZelkW5BoostIcons> Owner;
    int32_t Kind = 0, Index = 0;

    void PointerEntered(PointerEvent&) override { Owner->HoverIcon(Kind, Index); }
    void PointerLeft(PointerEvent&) override { Disable(); }

    // Leaving an icon and switching it off end the same way. The hover is cleared only if it is
    // still this icon's: when the pointer has already entered a neighbour, a late call from here
    // must not hide the neighbour's tip.
    void Disable() override
    {
        if (Owner && Owner->_hoverKind == Kind && Owner->_hoverIndex == Index)
            Owner->HoverIcon(-1, -1);
    }
};

// The kind that changed is ignored, since one Refresh covers all strips.
ZelkW5BoostIcons::ZelkW5BoostIcons()
    : _module(Boosts, [this](ZelkSuccessBoost& boosts) { return boosts.Changed.Subscribe([this](BoostKind) { Refresh(); }); })
{}

Ref<ZelkW5BoostIcons> ZelkW5BoostIcons::Build(const Ref<HudPlaces>& hud)
{
    const Ref<ZelkW5BoostIcons> icons = Instance = hud->MyNode().AddChild("W5BasariSimgeleri")->Add<ZelkW5BoostIcons>();
    // Needed before MakeStrip, which hangs the strips on this hud's radar.
    icons->_hud = hud;
    for (int32_t kind = 0; kind < int32_t(icons->_strips.size()); kind++)
        icons->MakeStrip(kind);
    icons->Refresh();
    Base::Log::Info("[W5-BASARI] simge şeritleri kuruldu");
    return icons;
}

void ZelkW5BoostIcons::MakeStrip(int32_t kind)
{
    // In the order of the kinds. RadarLeft leaves out children whose names begin with Basari, so a
    // new strip needs that prefix too.
    static constexpr const char* names[] = {"BasariLingShi", "BasariJingShi", "BasariGul"};
    Strip& strip = _strips[size_t(kind)];
    // StripY counts down from the radar's top, hence the minus. The x is just a start; Refresh
    // sets it again.
    strip.Rect = ZelkW5Ui::R(names[kind], _hud->RadarRect(), TopLeft, {-Gap, -ZelkSuccessBoost::StripY(BoostKind(kind))},
                             {StripW, IconSize}, TopRight);
    const auto sprite = IconSprite(kind);
    // A larger picture would cover its neighbours.
    const Vec2 size =
        sprite ? Vec2{std::min(IconSize, sprite->Size().X), std::min(IconSize, sprite->Size().Y)} : Vec2{IconSize, IconSize};
    // The first icon is the rightmost: IconX starts at 116 and goes left in steps of 29, and 116 +
    // 27 ends exactly at the strip's width of 143.
    for (size_t i = 0; i < IconX.size(); i++) {
        const Ref<Box> icon = strip.Icons[i] = TL(Base::Format("Icon{0}", i + 1), strip.Rect, IconX[i], 0, size.X, size.Y);
        Icon(icon, sprite)->PointerTarget = true;
        const Ref<Hover> hover = icon->Add<Hover>();
        hover->Owner = this;
        hover->Kind = kind;
        hover->Index = int32_t(i);
    }
}

// The rose needs no dialog, because IconSprite loads its picture directly.
bool ZelkW5BoostIcons::ArtLoaded() { return ZelkLayouts::Exists(Vavozo(0)) && ZelkLayouts::Exists(Vavozo(1)); }
const char* ZelkW5BoostIcons::Vavozo(int32_t kind) { return kind != 0 ? "JingShiSuccessUpIconDlg" : "LingShiSuccessUpIconDlg"; }

std::shared_ptr<Sprite> ZelkW5BoostIcons::IconSprite(int32_t kind)
{
    return BoostKind(kind) == BoostKind::Rose ? Engine::Assets::Load<Sprite>(std::string("ZelkUI/Tex/ui_726#") + RosePic)
                                              : ZelkLayouts::SpriteOf(Vavozo(kind), "Icon1");
}

int32_t ZelkW5BoostIcons::Count(int32_t kind)
{
    // Entries beyond the places in IconX get no icon: seven entries count as 5. Without a running
    // system the count is 0.
    return Boosts() ? int32_t(std::min(IconX.size(), Boosts()->Entries(BoostKind(kind)).size())) : 0;
}

void ZelkW5BoostIcons::Update()
{
    if (!_hud)
        return MyNode().Destroy();
    // Stands before the wait, so the follower is asked at every Update and not just when a refresh
    // is due.
    _module.Now();
    if (Engine::Time::Unscaled() < _next)
        return Engine::Rest();
    _next = Engine::Time::Unscaled() + 0.25f;
    Refresh();
}

void ZelkW5BoostIcons::Refresh()
{
    // The right edge of the strips, measured from the radar's left edge: if a button reaches 20
    // out of the radar, this is -20 - 5 = -25.
    const float stripRight = RadarLeft() - Gap;
    for (int32_t kind = 0; const Strip& strip : _strips) {
        strip.Rect->SetPosition({stripRight, strip.Rect->Position().Y});
        const size_t count = size_t(Count(kind++));
        for (size_t i = 0; i < strip.Icons.size(); i++)
            strip.Icons[i]->SetActive(i < count);
    }
    PlaceVip(stripRight);
    UpdateTip();
}

float ZelkW5BoostIcons::RadarLeft() const
{
    const Ref<Box> radar = _hud ? _hud->RadarRect() : nullptr;
    if (!radar)
        return 0;
    // Starting from the radar's own edge keeps the result at 0 or below: with that edge at -160
    // and a button at -172 it is -12. The strips and the badge are left out by name because they
    // are placed by this result; measuring them would feed it back into itself.
    float left = radar->Area().X;
    for (const auto& child : radar->MyNode().Children())
        if (child->ActiveSelf() && !child->Name.starts_with("Basari") && !child->Name.starts_with("Vip")
            && (child->Find<Graphic>() || child->Find<Selectable>()))
            left = std::min(left, RectIn(*Box::Of(*child), *radar).X);
    return left - radar->Area().X;
}

Ref<Box> ZelkW5BoostIcons::VipRect()
{
    const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
    return ui && ui->Vip ? ui->Vip->Rect : nullptr;
}

void ZelkW5BoostIcons::PlaceVip(float stripRight)
{
    const Ref<Box> badge = VipRect();
    // A badge that was built without a radar hangs on the canvas, where an offset from the radar
    // would put it in the wrong place.
    if (!badge || !_hud || badge->Parent() != _hud->RadarRect())
        return;
    const Box& radar = *_hud->RadarRect();
    // The first choice is left of the rose strip, one gap away: a stripRight of -5 gives -5 - 143
    // - 5 = -153.
    const Vec2 beside{stripRight - StripW - Gap, -ZelkSuccessBoost::StripY(BoostKind::Rose)};
    VipFallback = false;
    if (const Ref<Box> frame = _hud->TargetRect()) {
        const Engine::Rect target = RectIn(*frame, radar);
        // The place names the badge's top right corner, while a Rect starts at its lower left, so
        // width and height are taken off. The target's frame is widened by Gap to keep that
        // distance on its right.
        const float right = radar.Area().X + beside.X, top = radar.Area().Top() + beside.Y;
        VipFallback = Overlap({right - badge->Width(), top - badge->Height(), badge->Width(), badge->Height()},
                              Engine::Rect{target.X, target.Y, target.Width + Gap, target.Height});
    }
    // The second choice lies just below the JingShi strip, flush with the strips' right edge.
    ZelkW5Ui::Place(badge, TopLeft, TopRight, VipFallback ? Vec2{stripRight, -VipFallbackY} : beside);
}

// ---- tooltips

std::optional<Markup> ZelkW5BoostIcons::TipText(int32_t kind, int32_t index)
{
    // A boost can run out while the pointer rests on its icon. The empty result then makes
    // UpdateTip end the hover.
    if (index < 0 || index >= Count(kind))
        return {};
    // The pointer is not null here: without a running system Count is 0, and no index passes the
    // check above.
    const auto entry = Boosts()->Entries(BoostKind(kind))[size_t(index)];
    return TipText(kind, Markup::Plain(entry.Name), Game::ZelkTexts::Format(entry.LeftText()));
}

Markup ZelkW5BoostIcons::TipText(int32_t kind, const Markup& name, const Markup& left)
{
    constexpr uint32_t nameLabel = ZelkSuccessBoost::NameLabel, leftLabel = ZelkSuccessBoost::LeftLabel,
                       roseMore = ZelkSuccessBoost::RoseIntroText2;
    const uint32_t intro = ZelkSuccessBoost::IntroOf(BoostKind(kind));
    if (BoostKind(kind) == BoostKind::Rose)
        return Markup("{0} {1}\n{2}{3}\n{4}\n{5}")
            .With(Colored(ColRoseName, nameLabel), Colored(ColRoseName, name), Colored(ColRoseLeft, leftLabel),
                  Colored(ColRoseLeft, left), Colored(ColRoseIntro, intro), Colored(ColRoseIntro, roseMore));
    return Markup("{0} {1}\n{2}{3}\n{4}")
        .With(Colored(ColName, nameLabel), Colored(ColName, name), Colored(ColLeftLabel, leftLabel), Colored(ColName, left),
              Colored(ColIntro, intro));
}

void ZelkW5BoostIcons::HoverIcon(int32_t kind, int32_t index)
{
    // Forgetting the last text makes UpdateTip show the tip again even if two icons have the same
    // words, since it also has to move to the new icon.
    _lastTip.reset();
    _hoverKind = kind;
    _hoverIndex = index;
    if (Hovering())
        UpdateTip();
    else if (_hud)
        HudTips::HideTip();
}

void ZelkW5BoostIcons::UpdateTip()
{
    if (!Hovering() || !_hud)
        return;
    // The tip is shown again only when its words differ from the last ones, for example when the
    // time left has changed.
    const std::optional<Markup> text = TipText(_hoverKind, _hoverIndex);
    // This does not loop: with -1 nothing is hovered, so HoverIcon hides the tip and does not call
    // back.
    if (!text)
        HoverIcon(-1, -1);
    else if (text != std::exchange(_lastTip, text))
        HudTips::ShowTip(IconRect(_hoverKind, _hoverIndex), *text);
}

int32_t ZelkW5BoostIcons::IconCount(int32_t kind) const
{
    return int32_t(std::ranges::count_if(_strips.at(size_t(kind)).Icons, IsOn));
}
Ref<Box> ZelkW5BoostIcons::IconRect(int32_t kind, int32_t i) const
{
    // The cast turns a negative index into a huge one, so the one comparison also catches -1.
    return size_t(i) < IconX.size() ? _strips.at(size_t(kind)).Icons[size_t(i)] : nullptr;
}
std::shared_ptr<Sprite> ZelkW5BoostIcons::IconSpriteOf(int32_t kind) const { return IconRect(kind, 0)->Find<Image>()->Sprite(); }

}
