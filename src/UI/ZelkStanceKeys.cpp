/*
 * Turns keys into calls on the stance, the weapon stance and the trade cursor. Each frame Update
 * feeds the two jump repeaters, then lets RouteKeys choose at most one of trade, sit and run; only
 * if it chooses none do the weapon and jump keys count. Shortcut turns a setting into the number
 * that Bound compares with the keys, and 0 stands for no binding all the way.
 */
#include "UI/ZelkStanceKeys.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Features/Character/ZelkStance.h"
#include "Features/Character/ZelkStanceVisual.h"
#include "Features/Character/ZelkWeaponStance.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/PlayerAction.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"
#include "UI/ZelkKeyControls.h"

namespace Zelk::UI {

namespace Keys = Settings::ZelkKeyBindings;

namespace {

const PlayerAction tradeAction({.Place = 400, .Key = "TRADE1", .Listed = KeyHeading::Doing, .GameText = 2302});
const PlayerAction jumpAction({.Place = 440, .Key = Keys::Jump1, .Listed = KeyHeading::Doing, .GameText = 45560});
const PlayerAction weaponAction(
    {.Place = 480, .Key = "HOLD_WEAPON_STATE1", .Usual = Engine::Key::Z, .Listed = KeyHeading::Doing, .GameText = 4964});
const PlayerAction sitAction({.Place = 550, .Key = "STAND_SIT1", .Kept = true, .Text = "W5.KEY.SIT"});
const PlayerAction walkAction({.Place = 560, .Key = "WALK_RUN1", .Kept = true, .Text = "W5.KEY.WALK"});

// Looked up anew at each call and empty while the system does not run; Act and WeaponAndJump rely
// on Update having checked it.
Character::ZelkStance* Stance() { return Systems::Running<Character::ZelkStance>(); }

}

const UiPart stanceKeysPart =
    OnCanvas<ZelkStanceKeys>(540, [](ZelkGameUi& ui) { ZelkStanceKeys::Attach(ui.MyNode(), ui.client); });

Ref<ZelkStanceKeys> ZelkStanceKeys::Attach(Node& host, const Ref<ZelkGameClient>& client)
{
    const Ref<ZelkStanceKeys> keys = host.Add<ZelkStanceKeys>();
    keys->_client = client;
    return keys;
}

void ZelkStanceKeys::Update()
{
    // The repeaters are reset, so that a jump key held since before the typing starts afresh
    // afterwards.
    if (!_client || !_client->Self || ZelkKeyControls::Typing(_client)) {
        _jump1.Reset();
        _jump2.Reset();
        return;
    }
    if (!Stance())
        return;
    const double now = Engine::Time::Unscaled();
    // Both fire before they are joined by ||, which would skip the second whenever the first
    // fired, and they do so even if another action takes the frame.
    const bool jump1 = _jump1.Fire(Keys::HeldExact(Keys::Jump1), now), jump2 = _jump2.Fire(Keys::HeldExact(Keys::Jump2), now);
    const KeyAction action = !Engine::Input::AnyKeyDown() ? KeyAction::None
                                                          : RouteKeys(&Engine::Input::KeyDown, Keys::CurrentFlags(),
                                                                      Keys::Typing(), Shortcut(tradeAction.Row.Key),
                                                                      Shortcut(sitAction.Row.Key), Shortcut(walkAction.Row.Key));
    if (action != KeyAction::None)
        Act(action);
    else
        WeaponAndJump(jump1 || jump2);
}

void ZelkStanceKeys::Act(KeyAction action)
{
    if (action == KeyAction::TradeCursor) {
        if (ZelkTradeUi::Instance)
            ZelkTradeUi::Instance->BeginCursor();
        return;
    }
    // Whatever is not Sit toggles running, so None must not come here.
    ZelkNotice::Tell("duruş", action == KeyAction::Sit ? Stance()->ToggleSit() : Stance()->ToggleRun());
}

void ZelkStanceKeys::WeaponAndJump(bool jumps)
{
    if (weaponAction.Pressed() && Character::ZelkWeaponStance::Instance)
        Character::ZelkWeaponStance::Instance->ToggleOwn();
    if (!jumps)
        return;
    // Counts refused jumps too, so JumpKeyEvents less JumpRefused is how many were passed on.
    JumpKeyEvents++;
    if (!CanJump()) {
        JumpRefused++;
        return;
    }
    ZelkNotice::Tell("duruş", Stance()->Jump());
}

// The visual is searched for until one is found and then kept; without one, a living player may
// jump.
bool ZelkStanceKeys::CanJump()
{
    if (_client->combat && _client->combat->Dead())
        return false;
    if (!_visual)
        _visual = Engine::FindAny<Character::ZelkStanceVisual>();
    return !_visual || !_visual->Jumping(*_client->Self);
}

// The order decides: if trade and sit hold the same value, TradeCursor is returned and sit is not
// compared.
ZelkStanceKeys::KeyAction ZelkStanceKeys::RouteKeys(const WentDown& down, int32_t flags, bool typing, int32_t trade, int32_t sit,
                                                    int32_t run)
{
    if (typing)
        return KeyAction::None;
    if (Bound(down, flags, trade))
        return KeyAction::TradeCursor;
    if (Bound(down, flags, sit))
        return KeyAction::Sit;
    return Bound(down, flags, run) ? KeyAction::Run : KeyAction::None;
}

bool ZelkStanceKeys::Bound(const WentDown& down, int32_t flags, int32_t value)
{
    Engine::Key key;
    int32_t modifiers = 0;
    // Modifiers must match exactly, so a plain binding stays silent while a modifier is held. key
    // has no value until Decode succeeds, so down has to come last.
    return value > 0 && Keys::Decode(value, key, modifiers) && modifiers == flags && down(key);
}

int32_t ZelkStanceKeys::Shortcut(std::string_view name)
{
    // An inactive key, a missing setting and text that is no number all end as 0.
    const auto value = Keys::IsActive(name) ? Settings::ZelkSettings::GetShortcut(name) : std::nullopt;
    return value ? Base::ParseInt(*value).value_or(0) : 0;
}

}
