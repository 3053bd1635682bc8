/*
 * Builds the touch controls and restyles them once the skin is there. Build sets up the stick, the
 * chat and menu buttons and, through BuildPad, the attack button with its arc of skills. Round and
 * SkillButton assemble the single buttons, both from Disc and Caption, which note each glow and
 * caption in _glows and _captions. Dress goes through these two lists later, so a button made in
 * another way would miss the skin's font and light.
 */
#include <cmath>
#include <numbers>

#include "Base/Switch.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/ShapeMask.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkJoystick.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Kit/ZelkTouchModule.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

constexpr Vec2 CaptionRoom{160, 26};

/// Tells where a finger lets go that has drawn something off its button. Who brings it back has changed his mind: that is no tap.
class DrawnOff : public Engine::Component, public Engine::Ui::DragHandler, public Engine::Ui::EndDragHandler {
public:
    // Has to be set as soon as the component is added: it is called without a test.
    std::function<void(Vec2 screen)> LetGo;
    void Dragged(PointerEvent& e) override
    {
        const Ref<Box> button = Box::Of(MyNode());
        // Once the finger has left the button, &= keeps the click forbidden for the rest of the
        // drag, even if it returns. A small slip inside the button still counts as a tap.
        e.MayClick &= button->ContainsScreen(e.Position, button->CanvasCamera());
    }
    void DragEnded(PointerEvent& e) override
    {
        const Ref<ZelkGameUi> ui = ZelkGameUi::Bul();
        // Nothing is thrown when the drag was cancelled or ends over the interface, which includes
        // the button it began on. Without a game interface no place counts as covered.
        if (!Engine::Ui::IsCancelled(e) && !(ui && ui->IsOverUi(e.Position)))
            LetGo(e.Position);
    }
};

}

bool ZelkMobileHud::Wanted() { return Engine::Application::IsMobile() || Game::ZelkMobileMode::AsPhone.IsGiven(); }
std::shared_ptr<Sprite> ZelkMobileHud::Art(std::string_view name)
{
    return Engine::Assets::Load<Sprite>("Zelk/Mobil/" + std::string(name));
}
Color ZelkMobileHud::Gold() { return Th().goldHi; }

const UiPart legacyMobileHudPart =
    OnCanvas<ZelkMobileHud>(110, [](ZelkGameUi& ui) { ui.Mobile = ZelkMobileHud::Build(ui.canvas, ui.client); });

Ref<ZelkMobileHud> ZelkMobileHud::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    // Elsewhere the result is unset, so users of ui.Mobile have to test it.
    if (!Wanted())
        return {};
    const Ref<Box> root = Stretch("MobilHUD", &canvas->Box());
    const Ref<ZelkMobileHud> hud = root->Add<ZelkMobileHud>();
    hud->_client = client;
    ZelkTouchModule::Ensure();
    // The controls hang below this box, so ApplySafeArea can move them together.
    hud->_safe = Stretch("GuvenliAlan", root);

    hud->Stick = ZelkJoystick::Build(hud->_safe, 170, 250, 210);
    hud->ChatButton = Square("SohbetDugmesi", hud->_safe, 88, {64, 410}, BottomLeft);
    // The HUD is looked up at each press and not captured: it may appear after this button, and
    // until then a press does nothing.
    hud->Round(hud->ChatButton, "sohbet", ZelkUiText::T("W5.HUD.PAD_CHAT"), [hud] {
        if (ZelkW5Hud::Instance)
            ZelkW5Hud::Instance->ToggleMobileChat(BoxOf(hud->Stick));
    });
    hud->BuildPad();
    hud->MenuButton = Pinned("MenuDugmesi", hud->_safe, TopCenter, {0, -6}, {84, 84});
    const Ref<Label> caption = hud->Round(hud->MenuButton, "menu", "MENÜ", [] {
        if (ZelkW5Hud::Instance)
            ZelkW5Hud::Instance->ToggleMobileMenu();
    });
    caption->MyNode().SetActive(false);    // the menu and the target hang right below
    // The plate is a box of its own beside the caption, so hiding the text alone would leave it
    // standing.
    hud->MenuButton->MyNode().FindChild("YaziZemin")->SetActive(false);
    for (const Ref<Box>& button : {hud->ChatButton, hud->MenuButton})
        button->SetActive(!HudLook::Legacy());    // the legacy HUD shows both all the time
    hud->ApplySafeArea();
    return hud;
}

void ZelkMobileHud::BuildPad()
{
    constexpr Vec2 center{-95, 95};
    // The arc starts straight left of the attack button and climbs clockwise. The first skill is
    // at 180 degrees, which gives {-95 - 175, 95} = {-270, 95}; the next, at 152 degrees, lies
    // near {-250, 177}.
    constexpr float reach = 175, firstDegrees = 180, stepDegrees = -28;
    _skillRoot = Pinned("BeceriDugmeleri", _safe, BottomRight, {-24, 96}, {330, 300});
    _attack = SkillButton("Saldiri", center, 150, ZelkUiText::T("W5.HUD.PAD_ATTACK"), [this] { Attack(); });
    _attack.cap->SetFontSize(18);
    // The attack button has bar 0, whereas the arc's buttons press only a bar above 0.
    _attack.bar = 0;
    for (size_t k = 0; k < ArcCount; k++) {
        const float angle = (firstDegrees + stepDegrees * float(k)) * std::numbers::pi_v<float> / 180;
        // The handlers hold the index and read the slot when they run, so they follow a skill
        // assigned later. A copy of the slot taken here would keep its old bar.
        _arc.push_back(
            SkillButton(Base::Format("Beceri{0}", k), center + Vec2{std::cos(angle), std::sin(angle)} * reach, 92, "", [this, k] {
                if (Skills::ZelkSkillBar::Instance && _arc[k].bar > 0)
                    Skills::ZelkSkillBar::Instance->Press(_arc[k].bar);
            }));
        _arc.back().rt->Add<DrawnOff>()->LetGo = [this, k](Vec2 screen) { Throw(_arc[k].bar, screen); };
    }
    // Lies to the left of the pad's 330 units but still belongs to it, so it moves and hides with
    // the skills.
    _jumpBtn = Square("Zipla", _skillRoot, 84, {-362, 22}, BottomRight);
    Round(_jumpBtn, "zipla", ZelkUiText::T("W5.HUD.PAD_JUMP"), [this] { Jump(); });
}

// The caption is returned so that the caller can still change or hide it. If the picture is
// missing, the button works with just its disc.
Ref<Label> ZelkMobileHud::Round(const Ref<Box>& button, std::string_view art, std::string_view caption,
                                std::function<void()> action)
{
    Disc(button);
    // The picture leaves a fifth of the width free on each side: 17.6 on a button of 88.
    if (const auto icon = Art(art))
        Icon(Inset("Simge", button, 0.2f * button->Width()), icon);
    MakeClickable(button, std::move(action));
    return Caption(button, caption, CaptionSize);
}

// Builds from back to front: disc, masked icon with its shade, rim, seconds, caption. Changing the
// order would let the rim or the shade cover the number.
ZelkMobileHud::Slot ZelkMobileHud::SkillButton(std::string_view name, Vec2 center, float size, std::string_view caption,
                                               std::function<void()> action)
{
    Slot slot;
    slot.rt = Square(name, _skillRoot, size, center, BottomRight);
    Disc(slot.rt);
    const Ref<Box> mask = RoundMask("Maske", slot.rt, 0.13f * size);
    slot.icon = Icon(Stretch("Simge", mask), nullptr);
    // Without a skill there is no picture yet, so the image stays off.
    slot.icon->SetEnabled(false);
    // Goes inside the mask, so that the shade is cut round like the icon.
    slot.cd = CooldownShade(mask, {0.02f, 0.015f, 0.01f, 0.66f});
    // The rim is inset a little less than the mask and so covers its edge: on a button of 150 it
    // starts at 17.25, the mask at 19.5.
    Icon(Inset("Kenar", slot.rt, 0.115f * size), ZelkJoystick::Circle(true), {0.09f, 0.065f, 0.045f});    // masks cut hard edges
    slot.seconds = ZelkUiKit::Text(Stretch("Sayi", slot.rt), "", 0.3f * size, Th().cooldown, Align::Center);
    slot.seconds->SetOutline(0.28f, Color::Of(0, 0, 0, 220));
    slot.cap = Caption(slot.rt, caption, CaptionSize);
    MakeClickable(slot.rt, std::move(action));
    return slot;
}

void ZelkMobileHud::Disc(const Ref<Box>& button)
{
    // Tries two pictures, then falls back to a generated circle. A picture keeps its own colours;
    // the plain circle needs the dark tint.
    const auto ground = Art("disk") ? Art("disk") : Art("zemin");
    Icon(button, ground ? ground : ZelkJoystick::Circle(false),
         ground ? Color{1, 1, 1, 0.94f} : Color{0.08f, 0.06f, 0.04f, 0.75f});
    const auto light = ZelkW5Skin::S("isik") ? ZelkW5Skin::S("isik")
                       : Kit().slotHover     ? Kit().slotHover
                                             : ZelkJoystick::Circle(true);
    // Starts with alpha 0, hence unseen, and is handed to ZelkMobilePress. The negative inset lets
    // it reach 8 percent beyond the button, 12 on one of 150.
    _glows.push_back(Img(Inset("Parilti", button, -0.08f * button->Width()), light, {1, 0.85f, 0.5f, 0}));
    button->Add<ZelkMobilePress>()->glow = _glows.back();
}

Ref<Label> ZelkMobileHud::Caption(const Ref<Box>& button, std::string_view text, float size)
{
    // Made before the text so that it lies behind it. SetCaption and Dress find it by this name
    // below the same parent, so neither may change alone.
    Img(ZelkW5Ui::R("YaziZemin", button, BottomCenter, {0, 1}, {0, 24}, TopCenter), ZelkW5Skin::S("golge"), {0, 0, 0, 0.5f});
    const Ref<Label> caption = ZelkUiKit::Text(ZelkW5Ui::R("Yazi", button, BottomCenter, {0, -1}, CaptionRoom, TopCenter), "",
                                               size, Gold(), Align::Center);
    if (Th().title)
        caption->SetFont(Th().title);
    caption->SetOutline(0.28f, Color::Of(0, 0, 0, 220));
    // Comes after the font is set, since the plate's width is measured from the finished text.
    SetCaption(caption, text);
    _captions.push_back(caption);
    return caption;
}

/// With its plate, which is as wide as the text.
void ZelkMobileHud::SetCaption(const Ref<Label>& caption, std::string_view text)
{
    caption->SetText(text);
    // Adds 16 to the text's width, up to the caption's room of 160: a text of 100 gets a plate of
    // 116, one of 150 gets 160. An empty text makes the plate vanish.
    Box::Of(*caption->MyNode().Parent()->FindChild("YaziZemin"))
        ->SetWidth(text.empty() ? 0 : std::min(CaptionRoom.X, caption->PreferredWidth() + 16));
}

void ZelkMobileHud::Dress()
{
    for (const Ref<Label>& caption : _captions) {
        caption->SetFont(ZelkW5Skin::TitleFont());
        caption->SetCharacterSpacing(2);
        // Sets the same text again only to measure the plate anew, as font and spacing have
        // changed its width. The text is copied first because the label is about to overwrite its
        // own.
        SetCaption(caption, std::string(caption->Text()));
        Img(Box::Of(*caption->MyNode().Parent()->FindChild("YaziZemin")), ZelkW5Skin::S("golge"), {0, 0, 0, 0.5f});
    }
    // Without this picture in the skin, the glows keep the one Disc chose.
    if (const auto light = ZelkW5Skin::S("isik"))
        for (const Ref<Image>& glow : _glows)
            glow->SetSprite(light);
}

}
