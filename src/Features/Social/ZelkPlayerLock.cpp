/*
 * Sets, removes and opens the lock on the player's character with a password, and can open it
 * again unasked once a password has worked. A request goes through Send, which passes it on at
 * once or parks it until the key map is there and Tick can send it. The server's answers come in
 * through OnEvent, which updates the flags, judges the password last tried and asks for the PK
 * window. That window is held back while a kept password is being tried, so the result decides
 * whether the player sees it.
 */
#include "Features/Social/ZelkPlayerLock.h"

#include "Base/Random.h"
#include "Base/Text.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Notices/ZelkNotice.h"
#include "Protocol/Game/Items/DepotKeyMap.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/Social/PlayerLockMessages.h"

namespace Zelk::Social {

using namespace Protocol::Game;
using namespace FmiCmd;

namespace {

constexpr uint32_t SetText = 25726, LockRemovedText = 25739, UnlockedText = 25713, NoDepotPasswordText = 25714,
                   WrongPasswordText = 92337, SwitchedOffText = 25716;

}

ZelkPlayerLock::ZelkPlayerLock(Systems::ZelkLink& link) : ZelkModule(link), _items(Economy::ZelkEcoItems::For(link)) {}

ZelkPlayerLock::BoxAction ZelkPlayerLock::LockBoxClick(bool depotHasPassword) const
{
    // An existing lock comes first: the box then offers removal, even when the depot has no
    // password.
    return LockSwitch() ? BoxAction::PinRemove : depotHasPassword ? BoxAction::PinSet : BoxAction::InfoOnly;
}

// ---- requests

bool ZelkPlayerLock::Unlock(const std::string& password)
{
    if (!Send(OpUnlock, /*automatic*/ false, password))
        return false;
    // Kept only after Send has taken it, and tied to this character's gid, so that another
    // character doesn't try it. OnResult makes it the proven one on success.
    _kept = {password, SelfGid()};
    return true;
}

bool ZelkPlayerLock::Send(uint16_t op, bool automatic, const std::string& password)
{
    // Counted in UTF-16 units, not bytes: "ı" takes two bytes here but counts as one.
    if (password.empty() || Base::Utf16Length(password) > PasswordMax)
        return false;
    // There is one waiting place, so a second request made before the map arrives replaces the
    // first.
    if (_items.KeyMap)
        SendNow({op, automatic, password});
    else
        _waitKeyMap = {op, automatic, password};
    return true;
}

void ZelkPlayerLock::SendNow(const Request& request)
{
    Base::Random dice;
    std::string filler(size_t(dice.Range(0, int32_t(PlayerLockRules::MaxPrefix) + 1)), '\0');
    std::ranges::generate(filler, [&dice] { return char(dice.Next()); });
    const char* const what = request.Op == OpSet ? "kur" : request.Op == OpRemove ? "kaldır" : "aç";
    // The key map is read without a test, so a caller must have checked that it is there.
    Link.Raw(FMI_CTOS_ER_LOCK_PLAYER_OP, request.Op, request.Automatic ? PlayerLockRules::Auto : None, None,
             PlayerLockRequests::CodesData(DepotKeyMap::Encode(*_items.KeyMap, request.Password), filler),
             Base::Format("oyuncu kilidi {0}{1}", what, request.Automatic ? " (otomatik)" : ""));
}

void ZelkPlayerLock::Tick(double)
{
    // The place is emptied before sending, so a waiting request goes out once.
    if (_waitKeyMap && _items.KeyMap)
        SendNow(*std::exchange(_waitKeyMap, {}));
}

void ZelkPlayerLock::OnEnteredWorld()
{
    if (AutoUnlock && HasKeptPassword())
        Send(OpUnlock, /*automatic*/ true, _kept.Password);
}

void ZelkPlayerLock::OnLeftWorld()
{
    // _kept and _proven stay, because OnEnteredWorld needs them for the next entry.
    _waitKeyMap.reset();
    _heldBack.reset();
    SpecialFlags.reset();
}

// ---- what the server says

void ZelkPlayerLock::OnEvent(const Net::NetEvent& e)
{
    if (const auto* const flags = Is(e, FMI_STOC_PLAYER_SPECIAL_FLAG)) {
        if (const auto own = Protocol::Game::EquipStoveMessages::ReadSpecialFlag(*flags, false))
            OnFlags(*own);
    } else if (const auto* const confirm = Is(e, FMI_STOC_ER_PK_MSG_CONFIRM)) {
        const BoxWanted box{confirm->Para1 == 1, confirm->Para2 == 1};
        // With no password to try there is no result to wait for, so the box opens at once.
        if (!AutoUnlock || !HasKeptPassword())
            return ShowBox(box);
        _heldBack = box;
        Ev("13897: otomatik kilit açma bekliyor (pencere açılmaz)");
    } else if (const auto* const reply = Is(e, FMI_STOC_ER_LOCK_PLAYER_RETURN)) {
        OnResult(reply->Para1, reply->Para2, reply->Para3 == PlayerLockRules::Auto);
    } else if (const auto* const clear = Is(e, FMI_STOC_ER_LOCK_CLEAR_INFO)) {
        _kept = _proven = {};
        if (clear->Para1 == PlayerLockRules::ClearAndShow)
            ShowBox({clear->Para2 == 1, clear->Para3 == 1});
    }
}

void ZelkPlayerLock::OnFlags(uint64_t flags)
{
    // Missing flags count as unlocked. Going from none to 0x1000000 sets bit 24 and raises true;
    // 0x1000001 after that changes another bit and raises nothing.
    const bool before = LockSwitch();
    SpecialFlags = flags;
    if (LockSwitch() != before)
        LockBoxChanged.Raise(LockSwitch());
}

void ZelkPlayerLock::OnResult(uint16_t op, uint16_t result, bool automatic)
{
    switch (result) {
    case PlayerLockRules::ResSet:
    case PlayerLockRules::ResCancel:
        LockBoxChanged.Raise(result == PlayerLockRules::ResSet);
        return Notice(result == PlayerLockRules::ResSet ? SetText : LockRemovedText);
    case PlayerLockRules::ResUnlock:
        _proven = _kept;
        _heldBack.reset();
        if (!automatic) {
            Notice(UnlockedText);
            // A password typed by hand that worked turns the automatic attempts on.
            AutoUnlock = true;
        }
        return Unlocked.Raise();
    case PlayerLockRules::ResNoDepotPwd:
    case PlayerLockRules::ResWrongPwd:
        // The change failed, so listeners are told the earlier state again: on after a refused
        // removal, off after a refused set.
        if (op == OpSet || op == OpRemove)
            LockBoxChanged.Raise(op == OpRemove);
        if (!automatic)
            Notice(result == PlayerLockRules::ResWrongPwd ? WrongPasswordText : NoDepotPasswordText);
        if (op == OpUnlock)
            OnUnlockRefused(automatic);
        return;
    case PlayerLockRules::ResSwitchOff: return Notice(SwitchedOffText);
    }
}

/// A wrong password is never tried again, and a player who stays locked gets to see the box.
void ZelkPlayerLock::OnUnlockRefused(bool automatic)
{
    // With "aaa" proven and "bbb" refused by hand, _kept goes back to "aaa". When "aaa" itself
    // fails in an automatic attempt, both end up empty.
    if (automatic)
        _proven = {};
    _kept = _proven;
    if (automatic && _heldBack)
        ShowBox(*std::exchange(_heldBack, {}));
}

void ZelkPlayerLock::ShowBox(BoxWanted box)
{
    // Locked needs both the switch in the message and the bit in the character's own flags.
    const bool locked = box.SwitchOn && LockSwitch();
    const uint32_t text = locked ? LockText : box.SwitchOn ? SwitchNoLockText : NoSwitchText;
    Ev(Base::Format("PK / kilit penceresi: kilit {0}, metin {1}", locked ? "açık" : "yok", text));
    PkConfirmRequested.Raise(box.Leave, locked, text);
}

void ZelkPlayerLock::Notice(uint32_t textId) const { Tell(UI::ZelkUiNotify::Kind::Floating, "kilit", textId, "KILIT"); }

}
