/*
 * Guards a character with the depot's password: while it is locked, the requests that IsDropped
 * picks are discarded. Two states work together. The switch is a bit in the character's flags and
 * says whether entering the game locks him; Stay says whether he is locked right now. Entering
 * with the switch on sets Stay, and the right password clears it again.
 */
#include "Protocol/Game/Social/PlayerLockMessages.h"
#include "Server/Core/SpecialFlags.h"
#include "Server/Core/Spoken.h"
#include "Server/Trade/Keypad.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using namespace PlayerLockRules;

namespace {

// Kept with the Player and not with the character, unlike the switch, which is why Entered has to
// set it anew.
struct Stay {
    bool Locked = false;
};

uint64_t& Flags(Player& player) { return player.Who.More.Get<SpecialFlags>().Bits; }
bool SwitchOn(Player& player) { return (Flags(player) & FlagLockSwitchBit) != 0; }

void SetSwitch(Player& player, bool on)
{
    // Only the switch's bit changes, as the other bits belong to other features; the client is
    // then sent the whole value.
    Flags(player) = on ? Flags(player) | FlagLockSwitchBit : Flags(player) & ~FlagLockSwitchBit;
    player.Send(PlayerLockMessages::SpecialFlagOnEnter(Flags(player)));
}

/// With the flags, and the keypad that the password needs.
void Lock(Player& player)
{
    player.More.Get<Stay>().Locked = true;
    SetSwitch(player, true);
    Keypad::Show(player);
}

void OnLockOperation(Player& player, const HPackMessage& request)
{
    const uint16_t op = request.Para1;
    bool suspicious = false;
    const auto codes = PlayerLockRequests::ParseCodes(request.Data, suspicious);
    // The range check is what allows the last case below to stand for OpUnlock without naming it.
    if (!codes || op < OpSet || op > OpUnlock)
        return;
    const uint16_t success = op == OpSet ? ResSet : op == OpCancel ? ResCancel : ResUnlock;
    const bool hasPassword = !player.Who.More.Get<Keypad::Password>().Hash.empty();
    // The missing password is reported first, without trying the codes: there is no hash that they
    // could match.
    const uint16_t result = !hasPassword ? ResNoDepotPwd : Keypad::Opens(player, *codes) ? success : ResWrongPwd;
    // Unlocking leaves the switch on, so the next entry locks again. Setting and cancelling move
    // the switch alone and leave Locked as it is.
    if (result == ResUnlock)
        player.More.Get<Stay>().Locked = false;
    else if (result == success)
        SetSwitch(player, op == OpSet);
    player.Send(PlayerLockMessages::Return(op, result, request.Para2 == Auto));
}

/// ".lock PASSWORD" makes it the depot's, and locks the character at once.
void LockCommand(Player& master, const GmWords& words)
{
    constexpr size_t longest = 8;    // that can be typed into the box
    const std::string password = words.Text(0);
    // size() counts bytes. A password with a character that the keypad lacks could not be typed
    // again to unlock, so it is turned down before it is stored.
    if (password.empty() || password.size() > longest || !DepotKeyMap::IsOnKeypad(password))
        return master.Tell(Spoken("kullanım: .lock PAROLA (en çok 8 karakter; ş, ı, ğ gibi harfler olmaz)",
                                  "usage: .lock PASSWORD (up to 8 plain letters or digits)"));
    master.Who.More.Get<Keypad::Password>().Hash = DepotKeyMap::Hash(password);
    Lock(master);
    master.Send(PlayerLockMessages::ClearInfoAndShow(/*showLeave*/ true, /*switchOn*/ true));
}

const Area lock("Lock", {.Requests = {{FmiCmd::FMI_CTOS_ER_LOCK_PLAYER_OP, OnLockOperation},
                                      {FmiCmd::FMI_CTOS_ER_PK_MSG_CONFIRM,
                                       [](Player& player, const HPackMessage&) {
                                           player.Send(PlayerLockMessages::PkConfirm(true, SwitchOn(player)));
                                       }}},
                         .GmCommands = {{".lock", LockCommand}},
                         .Entered =
                             [](Player& player) {
                                 if (SwitchOn(player))
                                     Lock(player);
                             },
                         .Drops =
                             [](Player& player, const HPackMessage& request) {
                                 return player.More.Get<Stay>().Locked && IsDropped(request.Cmd, request.Para1);
                             }});

}

}
