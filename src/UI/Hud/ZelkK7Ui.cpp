/*
 * Keeps the icon of the attack mode, the mount and gathering bar and the pet's switch in step with
 * the game. Update reads the state from ZelkPk, ZelkRide, ZelkGather and ZelkFollowPet, while
 * clicks merely ask those systems for a change. What is shown thus follows their state and not the
 * click, and a refusal needs little undoing. The reason of the latest refusal stays in
 * LastMessage.
 */
#include "UI/Hud/ZelkK7Ui.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Toggle.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkFollowPet.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Game::ZelkFollowPet;
using Game::ZelkPk;
using Game::ZelkRide;
namespace PkMode = Game::PkMode;

namespace {

// The order decides the place: the third entry goes to PIC_BACK_3 and LABEL_3 of the menu. The
// last field names the control whose picture is borrowed, so two modes can share one.
constexpr ZelkK7Ui::Mode MenuRows[] = {{PkMode::Peace, "Barış", "BN_HEPING"},
                                       {PkMode::Everybody, "Herkes", "BN_PK"},
                                       {PkMode::Team, "Takım", "BN_PK_ARM"},
                                       {PkMode::Family, "Aile", "BN_PK_TEAM"},
                                       {PkMode::Guild, "Lonca", "BN_PK_TEAM"}};

const PlayerAction rideAction({.Place = 430,
                               .Menu = ActionMenu::Radar,
                               .Name = "Binek",
                               .OtherButtons = {"BN_HORSE"},
                               .Picture = [] { return ZelkLayouts::SpriteOf("SmallRadarDlg", "BN_HORSE"); },
                               .Key = "INTERCHANGE1",
                               .Usual = Engine::Key::I,
                               .Listed = KeyHeading::Doing,
                               .Text = "W5.TIP.HORSE",
                               .GameText = 15478,
                               .Do =
                                   [](ZelkGameUi& ui) {
                                       // K7 is empty when the main HUD was missing at Build.
                                       if (ui.K7)
                                           ui.K7->ToggleRide();
                                   }});

// Without ZelkPk the player counts as peaceful, so the icon has something to show.
uint16_t OwnMode() { return ZelkPk::Instance ? ZelkPk::Instance->SelfMode() : uint16_t(PkMode::Peace); }
// Doesn't check Instance itself; callers have to do that first.
bool PetShown() { return ZelkFollowPet::Instance->SelfMode() == 1; }

}

const std::span<const ZelkK7Ui::Mode> ZelkK7Ui::Modes = MenuRows;

void ZelkK7Ui::Update()
{
    // Out of the world nothing here applies, so an open menu and a running bar are put away at
    // once.
    if (!_client || !_client->Self) {
        CloseMenu();
        return _bar->SetActive(false);
    }
    ShowMode();
    ShowBar();
    if (_pet && _pet->Active() && ZelkFollowPet::Instance) {
        // Set from the game's state at each update, so the switch also follows changes that didn't
        // come from a click on it.
        _pet->SetOn(PetShown(), false);
        _pet->SetInteractable(ZelkFollowPet::Instance->PetEquipped() > 0);
    }
    Engine::Rest();
}

void ZelkK7Ui::Destroyed() { ZelkW5Esc::Unregister(Ref<ZelkK7Ui>(this)); }
std::vector<Ref<Box>> ZelkK7Ui::HitPanels() const { return SeenOf({_menu, _icon && _icon->Enabled() ? BoxOf(_icon) : nullptr}); }

// ---- whom the player may attack

uint16_t ZelkK7Ui::ShownModeOf(uint16_t wire)
{
    // Tries one bit after another from Peace up to NationMode, and the lowest one set wins: a
    // value with the bits 4 and 8 shows as 4. Higher bits are left out. Peace has to be a single
    // bit and not 0, or doubling would never get anywhere.
    for (uint16_t mode = PkMode::Peace; mode <= NationMode; mode *= 2)
        if (wire & mode)
            return mode;
    return PkMode::Peace;
}

std::string ZelkK7Ui::Name(uint16_t mode)
{
    const auto found = std::ranges::find(Modes, mode, &Mode::Value);
    // A mode that isn't in the menu is given as its number.
    return found != Modes.end() ? found->Label : Base::ToText(mode);
}

bool ZelkK7Ui::PkMenuOpen() const { return IsOn(_menu); }

void ZelkK7Ui::CloseMenu()
{
    if (_menu)
        _menu->SetActive(false);
}

void ZelkK7Ui::TogglePkMenu()
{
    constexpr uint32_t modeIsLocked = 53379;
    // CloseMenu copes with a missing menu, so both cases can end there.
    if (!_menu || PkMenuOpen())
        return CloseMenu();
    // Checked on opening, so the player is told at once instead of after choosing a mode.
    if (OwnMode() & PkMode::Locked)
        return ZelkNotice::Tell(ZelkNotice::Kind::Warning, "pk", modeIsLocked, "I.PK.KIP");
    // On touch screens the whole menu grows until one row is as high as a finger needs: a touch
    // size of 60 and a row of 20 give a scale of 3. The first row stands for all of them.
    if (const Ref<Node> row = _menu->MyNode().FindDeep("PIC_BACK_1"); row && ZelkW5Mobil::On())
        _menu->SetScale(ZelkW5Mobil::TouchPx(BoxOf(this)->Height()) / Box::Of(*row)->Height());
    _menu->SetActive(true);
    // Brings the menu in front of the other pieces of this panel.
    _menu->MyNode().SetLastSibling();
}

void ZelkK7Ui::SetPk(uint16_t mode)
{
    if (!ZelkPk::Instance)
        return;
    // The icon isn't touched here; ShowMode changes it once SelfMode() does. The menu closes
    // whether the mode was accepted or refused.
    if (const Base::Refusal refusal = ZelkPk::Instance->SetMode(mode); ZelkNotice::Tell("pk", refusal))
        LastMessage = refusal.Why();
    CloseMenu();
}

void ZelkK7Ui::ShowMode()
{
    const uint16_t mode = ShownModeOf(OwnMode());
    // The exchange stores the new mode and compares it with the old one, so the widgets are redone
    // just on a change. The icon is tested first, as the mode would otherwise count as shown
    // without one.
    if (!_icon || std::exchange(ShownMode, mode) == mode)
        return;
    const bool nation = mode == NationMode;
    // A mode without a picture borrows that of Peace. The nation mode gets none, as its text takes
    // over.
    ShowSprite(*_icon, nation ? nullptr : _sprites[mode] ? _sprites[mode] : _sprites[PkMode::Peace]);
    if (nation)    // unseen, but it takes the click on the text
        _icon->SetEnabled(true);
    _icon->SetAlpha(nation ? 0 : 1);
    _nation->SetText(nation ? ZelkNoticeOut::T(NationModeText) : "");
    _nation->MyNode().SetActive(nation);
}

std::string ZelkK7Ui::NationLabel() const { return IsOn(BoxOf(_nation)) ? _nation->Text() : std::string(); }

// One line of text on whether the icon is on, which picture it has and where it stands; "yok" if
// it was never built.
std::string ZelkK7Ui::IconState() const
{
    if (!_icon)
        return "yok";
    const Vec2 at = _icon->Box().Position();
    return Base::Format("{0} {1} ({2:0.00}, {3:0.00}) etkin={4}", _icon->Enabled() ? "açık" : "kapalı",
                        _icon->Sprite() ? _icon->Sprite()->Name : "sprite yok", at.X, at.Y, _icon->MyNode().Active());
}

// ---- mount and pet

void ZelkK7Ui::ToggleRide()
{
    if (!ZelkRide::Instance)
        return;
    // Goes through Log here, where the mode and the pet use Tell; the reason is kept in
    // LastMessage all the same.
    if (const Base::Refusal refusal = ZelkRide::Instance->Toggle(); ZelkNotice::Log("binek", refusal))
        LastMessage = refusal.Why();
}

void ZelkK7Ui::ShowBar()
{
    const auto* const gather = Systems::Running<World::ZelkGather>();
    const World::ZelkCollection* const work = gather ? gather->Current.get() : nullptr;
    // Work that is completed or interrupted may still be the current one, but no longer keeps the
    // bar open.
    const bool mounting = ZelkRide::Instance && ZelkRide::Instance->IsMounting,
               gathering = work && !work->Completed && !work->Interrupted;
    _bar->SetActive(mounting || gathering);
    // Mounting goes first if both should run at once.
    if (mounting) {
        _barText->SetText(ZelkUiText::T("W5.HUD.MOUNTING"));
        _barFill->Set(ZelkRide::Instance->MountProgress());
    } else if (gathering) {
        const double now = Systems::ZelkLink::Now();
        // GatherLabel is optional, and an empty answer from it also falls back to the general
        // text.
        const std::string own = GatherLabel ? GatherLabel(*work) : std::string();
        // Until BarStartsAt() the text announces the work, whatever label there is.
        _barText->SetText(now < work->BarStartsAt() ? ZelkUiText::T("W5.HUD.GATHER_BEGINS")
                          : own.empty()             ? ZelkUiText::T("W5.HUD.GATHERING")
                                                    : own);
        _barFill->Set(work->Progress(now));
        GatherShown = true;
    }
}

void ZelkK7Ui::OnPetToggled(bool shown)
{
    // Ends the matter if the switch agrees with the game already, so no needless request goes out.
    if (!ZelkFollowPet::Instance || shown == PetShown())
        return;
    if (const Base::Refusal refusal = ZelkFollowPet::Instance->SetMode(shown); ZelkNotice::Tell("evcil", refusal)) {
        LastMessage = refusal.Why();
        // A refused change puts the switch back to what the game says, without waiting for the
        // next Update.
        _pet->SetOn(PetShown(), false);
    }
}

}
