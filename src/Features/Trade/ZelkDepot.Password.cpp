/*
 * Sends the requests about the depot password and handles their answers. A request is checked,
 * then parked in _waiting until the key map has arrived, because the password travels as positions
 * on that map. Tick passes it on to Send or drops it after too long a wait. One request waits at a
 * time, and a newer one replaces it. The answers end in OnPasswordAnswer, which updates
 * HasPassword and NeedPassword before it raises its events.
 */
#include "Features/Trade/ZelkDepot.h"

#include "Base/Bytes.h"
#include "Base/Random.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "Protocol/Game/Items/DepotKeyMap.h"
#include "Protocol/Game/Items/DepotRequests.h"

namespace Zelk::Economy {

using namespace Protocol::Game;
using namespace FmiCmd;
using Base::Format;
using Base::Refusal;
using UI::ZelkUiNotify::Kind;

namespace {

constexpr uint32_t Mismatch = 25702, Empty = 25704, TooLong = 7818, Wrong = 25725, OldWrong = 25731, WasSet = 25743,
                   WasChanged = 64940;

}

// Clears the request's own copies of both passwords whichever way it ends: sent, replaced, expired
// or dropped by Shut.
ZelkDepot::PasswordRequest::~PasswordRequest()
{
    Base::Wipe(New);
    Base::Wipe(Old);
}

Refusal ZelkDepot::Verify(const std::string& password) { return Queue(FMI_CTOS_VERIFYDEPOTPASSWORD, {}, password); }
Refusal ZelkDepot::ClearPassword(const std::string& oldPassword)
{
    return Queue(FMI_CTOS_ER_CLEARDEPOTPASSWORD, {}, oldPassword);
}
Refusal ZelkDepot::SetPassword(const std::string& password, std::optional<std::string> repeat)
{
    // Without a repeat the password is compared with itself, so a mismatch can't come up.
    return Change({}, password, repeat.value_or(password));
}

Refusal ZelkDepot::ChangePassword(const std::string& oldPassword, const std::string& newPassword, const std::string& repeat)
{
    return Change(oldPassword, newPassword, repeat);
}

Refusal ZelkDepot::Change(const std::string& old, const std::string& fresh, const std::string& repeat)
{
    // Taken before the request goes out, because the answer has one code for both set and changed;
    // PasswordTextId tells them apart by this.
    PasswordMenuState = HasPassword;
    if (!_open)
        return "depo açık değil";
    // The first fault wins: an empty password with a filled repeat is reported as a mismatch, not
    // as empty. The length counts UTF-16 units, not bytes.
    const uint32_t fault = fresh != repeat                          ? Mismatch
                           : fresh.empty()                          ? Empty
                           : Base::Utf16Length(fresh) > PasswordMax ? TooLong
                                                                    : 0;
    return fault ? Warn(fault, "DP.66", {}, Kind::Modal) : Queue(FMI_CTOS_ER_DEPOTPASSWORD, fresh, old);
}

Refusal ZelkDepot::Queue(uint16_t cmd, const std::string& fresh, const std::string& old)
{
    if (!DepotKeyMap::IsOnKeypad(fresh))    // it would lock its owner out
        return Tell(Kind::Modal, "depo", UI::ZelkUiText::T("W5.DEPO.NOT_ON_KEYPAD"), "NOT_ON_KEYPAD:DP");
    _waiting.reset(new PasswordRequest{cmd, fresh, old, Link.Now()});
    if (!Items.KeyMap)
        Ev("şifre isteği klavye matrisini bekliyor");
    // With the key map at hand the request leaves within this call. The empty refusal below means
    // only that it was taken; Tick or Send may still drop it, which shows in the log alone.
    Tick(Link.Now());
    return {};
}

void ZelkDepot::Tick(double now)
{
    if (_waiting && Items.KeyMap) {
        // Emptied before sending, so a request goes out once at most; the object lives until Send
        // has returned.
        Send(*std::exchange(_waiting, {}));
    } else if (_waiting && now - _waiting->At > KeyMapWaitSeconds) {
        _waiting.reset();
        Ev(Format("şifre klavye matrisi {0:0} sn'de gelmedi: istek düştü", KeyMapWaitSeconds), true);
    }
}

void ZelkDepot::Send(const PasswordRequest& request)
{
    const auto drop = [&](const std::string& why) { Ev(Format("depo şifre paketi gönderilmedi ({0}: {1})", request.Cmd, why)); };
    const std::string& keypad = *Items.KeyMap;
    if (keypad.size() != DepotKeyMap::Size)
        return drop("klavye matrisi yok / 24 B değil");
    const bool sets = request.Cmd == FMI_CTOS_ER_DEPOTPASSWORD;
    // Verifying and clearing carry just the old password, so both leading flags are false for
    // them. An old password that is empty marks a first setting.
    const DepotProtectedState state{
        sets, sets, !request.Old.empty(), 0, DepotKeyMap::Encode(keypad, request.New), DepotKeyMap::Encode(keypad, request.Old)};
    if (std::max(state.NewCodes.size(), state.OldCodes.size()) > DepotProtectedState::MaxCodes)
        return drop("16'dan uzun");
    int32_t bad = 0;
    // Decodes the codes again just to count positions that the map doesn't have; the text itself
    // isn't needed and is wiped at once.
    std::string decoded = DepotKeyMap::DecodeString(keypad, state.NewCodes + state.OldCodes, bad);
    Base::Wipe(decoded);
    if (bad > 0)
        return drop(Format("{0} geçersiz konum", bad));
    if (request.Cmd == FMI_CTOS_VERIFYDEPOTPASSWORD)
        Link.Raw(request.Cmd, None, None, None, DepotRequests::VerifyPayload(state.OldCodes, Base::Random::SecureBytes(2)),
                 Format("depo şifresi doğrula ({0} konum)", state.OldCodes.size()));
    else
        Link.Raw(request.Cmd, None, None, None, state.ToArray(),
                 !sets          ? "depo şifresi sil"
                 : state.HasOld ? "depo şifresi değiştir"
                                : "depo şifresi kur");
}

void ZelkDepot::CancelPassword()
{
    // Applies only while the password is being asked for; an open depot goes through Close.
    if (!NeedPassword || _open)
        return;
    Link.Raw(FMI_CTOS_ER_PANELSTATE, DepotLimits::Panels[0], 0, None);
    Ev("depo şifre girişi iptal (4215 {5,0})");
    Shut();
}

uint32_t ZelkDepot::PasswordTextId(int32_t err, int32_t para3, int32_t menuState)
{
    // The same code PwdSet gives WasChanged with menuState 1 and WasSet with 0.
    if (err == 0)
        return para3 == DepotMessages::PwdSet        ? (menuState == 1 ? WasChanged : WasSet)
               : para3 == DepotMessages::PwdOldWrong ? OldWrong
                                                     : 0;
    // Error 1 without para3 1 gives no text, which OnPasswordAnswer takes as a password being
    // required.
    return err == 1 && para3 == 1 ? Wrong : 0;
}

void ZelkDepot::OnPasswordAnswer(int32_t error, uint16_t code)
{
    const uint32_t text = PasswordTextId(error, code, PasswordMenuState);
    if (text)
        Tell(Kind::Modal, "depo", text, "I.DEPO.SIFRE");
    if (error == 0) {
        LastPasswordResult = code;
        // Set makes it true and cleared makes it false; another code, such as a wrong old
        // password, leaves it as it was.
        HasPassword = code == DepotMessages::PwdSet || (HasPassword && code != DepotMessages::PwdCleared);
        Ev(Format("13523 {{5, 0, {0}}} metin {1}", code, text));
        return PasswordResult.Raise(code, text ? UI::ZelkNoticeOut::T(text) : "");
    }
    NeedPassword = true;
    if (text == Wrong) {
        Ev("13523 {5, 0, 1} + 1 yanlış şifre");
        return PasswordVerified.Raise(false);
    }
    HasPassword = true;
    Ev("13523 {5, 0, −1} + 1 şifre gerekli");
    PasswordRequired.Raise();
}

}
