/*
 * Watches the player's level and experience and, once the experience suffices for the next level,
 * shows a tip on the HUD and lights up a button in the character window. Update drives it all:
 * Check compares the standing from Source with the table and raises or drops the tip, then
 * TickButton attaches the button and keeps its state and effect current. A press on the button
 * runs through ClickLevelUp, which may ask first, to DoLevelUp, which sends the command.
 * SourceHook and SendHook can stand in for the game client at either end.
 */
#include "UI/Character/ZelkW5LevelUpTipUi.h"

#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Rest.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Running.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/HudSigns.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

const UiPart levelUpTipPart = OnOwnRoot<ZelkW5LevelUpTipUi>("W5SeviyeIpucu");

constexpr int32_t DefaultLimit = 20;

}

// At level 10 this looks up the experience for level 11, and having exactly that much counts as
// full. A need of zero or less never counts, since otherwise even 0 experience would pass.
bool ZelkW5LevelUpTipUi::Full(int32_t level, int64_t exp)
{
    const int64_t needed = Game::ZelkCombatData::ExpToReach(level + 1);
    return needed > 0 && exp >= needed;
}

// The two limits are compared differently. With both at 20, level 19 goes up without a question,
// level 20 is asked but gets no floating notice from Check, and level 21 gets both.
int32_t ZelkW5LevelUpTipUi::LevelUpBySelf() { return Game::ZelkFormulaCfg::Get("LevelUpBySelf"_key, DefaultLimit); }
int32_t ZelkW5LevelUpTipUi::LevelUpManully() { return Game::ZelkFormulaCfg::Get("LevelUpManully"_key, DefaultLimit); }
std::string ZelkW5LevelUpTipUi::LvUpCaption() { return ZelkUiText::T("W5.SEVIYE.LVUP"); }
std::string ZelkW5LevelUpTipUi::TooltipText() { return ZelkNoticeOut::T(TipText); }

// Tries the item icons first and the asset named after the id second. If both fail the result is
// null, and Show then turns the picture off.
std::shared_ptr<Sprite> ZelkW5LevelUpTipUi::IconSprite()
{
    std::shared_ptr<Sprite> icon = Items::ZelkItemDb::IconById(IconId);
    if (!icon)
        icon = Engine::Assets::Load<Sprite>(Base::Format("Zelk/Icons/ui_simge_{0}", IconId));
    if (!icon)
        Base::Log::Warning("[W5-SEVIYE-IPUCU] simge {0} yok (ZelkW5UiIconBake)", IconId);
    return icon;
}

// The effect's place and scale are given for a button of 51 by 17 and stretched to the real size.
// For 96 by 28 the factors are about 1.88 and 1.65, so the point is about (51.8, 23.1) and the
// scale about (1.79, 1.65).
ZelkW5LevelUpTipUi::FxPlace ZelkW5LevelUpTipUi::ButtonFx(Vec2 size)
{
    const float wider = size.X / OrigButton.X, higher = size.Y / OrigButton.Y;
    return {{wider * ButtonFxAt.X, higher * ButtonFxAt.Y}, {wider * ButtonFxScale, higher}};
}

void ZelkW5LevelUpTipUi::Build()
{
    WindowRect = BR("SpecialTipIcon", Scaled, FromRight, FromBottom, Size, Size);
    const Ref<Box> picture = TL("picture", WindowRect, PicPos.X, PicPos.Y, 40, 40);
    Picture = Img(picture, Color());
    Picture->SetKeepsAspect(true);
    MakeClickable(picture, [this] { Click(); });
    ZelkW5TipOn::AddRich(picture, ZelkW5Tooltip::Of(Scaled), [] { return Game::ZelkTexts::Format(TooltipText()); });
    // Starts hidden and without a sprite; Show supplies both when they are first needed.
    WindowRect->SetActive(false);
    Base::Log::Info("[W5-SEVIYE-IPUCU] kuruldu");
}

// RoleIcon is static and shared, so an instance that has already been replaced must not clear it
// for its successor. The button hangs under the character window and its callback holds this
// object, so it has to be destroyed here by hand.
void ZelkW5LevelUpTipUi::Destroyed()
{
    if (!Instance || Instance.Get() == this)
        RoleIcon = false;
    if (LevelUpButton)
        LevelUpButton->MyNode().Destroy();
}

void ZelkW5LevelUpTipUi::Update()
{
    if (!Ui)
        return;
    // A source hook counts as being in the world, so the feature also runs without a client.
    const bool inWorld = SourceHook || (Ui->client && Ui->client->Phase == Net::NetPhase::InWorld);
    // The exchange stores the new value and gives the old one, so the reset happens once, on the
    // frame in which the world is left.
    if (std::exchange(_wasInWorld, inWorld) && !inWorld)
        ResetState();
    if (!inWorld)
        return Engine::Rest();

    const bool equipOpen = Ui->Items && Ui->Items->EquipOpen();
    // Only the moment of opening clears the sign. Check comes afterwards, so a tip that rises in
    // this same frame still sets it.
    if (!std::exchange(_wasEquipOpen, equipOpen) && equipOpen)
        RoleIcon = false;
    Check();
    if (Shown()) {
        HudPlaces::LiftAboveMenu(WindowRect, FromBottom);
        ZelkMobileHud::KeepClear(WindowRect, FromRight);
        HudSigns::StandApart(WindowRect);
        // The flag is set before the result is known, so an effect that could not be made is not
        // tried again on each frame.
        if (!std::exchange(_fxTried, true))
            Effect = ZelkW5UiHox::Create(EffectId, WindowRect, FxAt, 11, 9, 1.05f, 1.11f, false, true);
    }
    // Runs after Check to use this frame's CharTip, and also while the tip is hidden, because the
    // button lives on without it.
    TickButton();
    if (!Shown())
        Engine::Rest();
}

// The hook wins over the client. Without a client or its combat part the standing stays unknown,
// and Check, IsFull and ClickLevelUp then do nothing with it.
ZelkW5LevelUpTipUi::Standing ZelkW5LevelUpTipUi::Source() const
{
    if (SourceHook)
        return SourceHook();
    const Ref<Game::ZelkCombat> combat = Ui && Ui->client ? Ui->client->combat : nullptr;
    return combat ? Standing{combat->Level, combat->Exp, combat->ExpKnown} : Standing();
}

bool ZelkW5LevelUpTipUi::IsFull() const
{
    const auto [level, exp, known] = Source();
    return known && level > 0 && Full(level, exp);
}

// ---- the tip

bool ZelkW5LevelUpTipUi::Shown() const { return WindowRect && WindowRect->MyNode().ActiveSelf(); }
std::string ZelkW5LevelUpTipUi::TipShown() const { return ZelkW5Tooltip::Of(Scaled)->Shown(); }

// Tipped makes the tip rise once for each filling: while it is set and the experience stays full
// nothing happens, even if the player has clicked the tip away. Falling below full resets it, so
// the next filling tips again. An unknown standing changes nothing.
void ZelkW5LevelUpTipUi::Check()
{
    const Standing now = Source();
    if (!now.Known || now.Level <= 0)
        return;
    if (!IsFull())
        return Tipped ? ResetState() : void();
    if (Tipped)
        return;
    Tipped = CharTip = RoleIcon = true;
    Show();
    if (now.Level > LevelUpBySelf())
        ZelkNotice::Tell(ZelkNotice::Kind::Floating, "seviye", BallText, "SEVIYE");
}

void ZelkW5LevelUpTipUi::ResetState()
{
    Tipped = CharTip = RoleIcon = false;
    Hide();
}

// An effect that still stands is not made twice; otherwise clearing _fxTried lets Update try once
// more.
void ZelkW5LevelUpTipUi::Show()
{
    if (!Picture->Sprite())
        Picture->SetSprite(IconSprite());
    Picture->SetEnabled(bool(Picture->Sprite()));
    WindowRect->SetActive(true);
    _fxTried = bool(Effect);
}

// Leaves Tipped alone, which is what keeps Check from bringing the tip straight back.
void ZelkW5LevelUpTipUi::Hide()
{
    ZelkW5UiHox::Delete(Effect);
    ZelkW5Tooltip::Of(Scaled)->Hide();
    WindowRect->SetActive(false);
}

// CharTip stays set, so the button inside the window goes on glittering. RoleIcon is cleared here
// as well because Update does so only when the window goes from closed to open.
void ZelkW5LevelUpTipUi::Click()
{
    OpenCharacter();
    RoleIcon = false;
    Hide();
}

void ZelkW5LevelUpTipUi::OpenCharacter() { ZelkW5CharWin::OpenCharacter(Ui ? Ui->Items : nullptr); }

// ---- the button

void ZelkW5LevelUpTipUi::AttachButton()
{
    constexpr float width = 96, height = 28;
    const ZelkW5CharWin* const window = ZelkW5CharWin::Current();
    // The window or its page may not exist yet. Nothing is changed then, and TickButton calls
    // again on a later frame.
    const Ref<Node> page =
        window && window->Win && !LevelUpButton ? window->Win->MyNode().FindChild("KarakterSayfasi/Ekipman") : nullptr;
    if (!page)
        return;

    // The button ends 10 before the page's right edge: on a page 400 wide it starts at 294.
    const float x = Box::Of(*page)->Width() - 10 - width;
    float middle = 87 + OrigButton.Y / 2;
    if (const Ref<Node> experience = page->FindChild("Tecrube")) {
        Box& bar = *Box::Of(*experience);
        // The bar is shortened to end 8 before the button but keeps at least 40. With x at 294 and
        // the bar at 12 it becomes 274 wide.
        bar.SetWidth(std::max(x - 8 - bar.Position().X, 40.0f));
        // Positions grow upwards while PlaceTL measures down from the top, hence the minus. A bar
        // at -80 and 30 high has its middle at 95, which puts the button's top at 81.
        middle = bar.Height() / 2 - bar.Position().Y;
    }
    LevelUpButton = ZelkW5Button::Create(
        Box::Of(*page), "levelup", LvUpCaption(), ZelkW5Button::Kind::Ghost, [this] { ClickLevelUp(); }, width, height);
    PlaceTL(LevelUpButton->Rect(), x, middle - height / 2, width, height);
}

void ZelkW5LevelUpTipUi::TickButton()
{
    if (!LevelUpButton)
        AttachButton();
    if (!LevelUpButton)
        return;
    LevelUpButton->button->SetInteractable(IsFull());
    // When the button is out of sight the effect is removed and the flag cleared, so that it is
    // made anew the next time the window opens.
    if (!CharTip || !LevelUpButton->MyNode().Active()) {
        ZelkW5UiHox::Delete(ButtonEffect);
        _btnFxTried = false;
    } else if (!std::exchange(_btnFxTried, true)) {
        const auto [point, scale] = ButtonFx(LevelUpButton->Rect()->Size());
        ButtonEffect =
            ZelkW5UiHox::Create(EffectId, LevelUpButton->Rect(), point, ButtonFxW, ButtonFxH, scale.X, scale.Y, false, true);
    }
}

void ZelkW5LevelUpTipUi::ClickLevelUp()
{
    if (!Source().Known)
        return;
    if (Source().Level < LevelUpManully())
        return DoLevelUp();
    ZelkW5Modal::Show(Scaled, ZelkW5Modal::YesOrNo(ZelkW5Wording::Text(ConfirmText), ZelkW5Modal::OrCancel("W5.ASK.LEVEL_UP"),
                                                   [this] { DoLevelUp(); }));
}

void ZelkW5LevelUpTipUi::DoLevelUp()
{
    constexpr uint16_t unused = 0xFFFF;
    // Checked again because the experience may have changed while the question was open.
    if (!IsFull())
        return;
    // Counts each request that passes the check, even when there is neither a hook nor a link to
    // send it.
    LevelUpSent++;
    if (SendHook)
        SendHook();
    else if (Systems::ZelkLink* const link = Systems::OwnLink())
        link->Raw(LevelUpCmd, unused, unused, 1, {}, "4774 seviye atla");
}

}
