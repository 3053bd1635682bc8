// The login form.

#include "SelfTests/Milestones/ZelkKuralIstemciTest.h"

#include "Base/EnumName.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Net::NetFail;
using Net::NetPhase;

namespace {

constexpr const char* Account = "mervokalt";

}

/// Whatever connects after all reaches nobody.
void ZelkKuralIstemciTest::UseDeadPort(Restores& restores)
{
    // A reference to the client's live configuration, so the changes take effect at once and the
    // caller's Restores has to last as long as the case.
    Net::ZelkNetConfig& config = *client->config;
    restores.Set(config.lsHost, "127.0.0.1");
    restores.Set(config.lsPort, IntArg("-zelkKuralDeadPort", 1));
    // Kept but not set, so that a case may change them afterwards, as NoPassword does with the
    // hash.
    restores.Keep(config.user);
    restores.Keep(config.passwordMd5);
}

Routine ZelkKuralIstemciTest::NoAccount()
{
    // A password is given, so the missing account is the one thing to complain about.
    PressLogin("", "x");
    co_await Frames(2);
    Expect(68196, Kind::Modal, "boş hesapla Giriş → 68196");
    Verdict(client->Phase == NetPhase::Idle, "istek gönderilmedi", "durum Idle", std::string(Base::EnumName(client->Phase)));
}

Routine ZelkKuralIstemciTest::NoPassword()
{
    Restores settings;
    UseDeadPort(settings);
    // The stored hash is emptied as well as the field, so no password is left from either.
    client->config->passwordMd5.clear();
    PressLogin(Account, "");
    co_await Frames(2);
    Expect(68193, Kind::Modal, "şifre boşken Giriş → 68193");
    Verdict(client->Phase == NetPhase::Idle, "istek gönderilmedi", "durum Idle", std::string(Base::EnumName(client->Phase)));
    // Should the login have started after all, the connection is ended here so that it does not
    // run on into the next case.
    if (client->Phase != NetPhase::Idle)
        Disconnect();
}

Routine ZelkKuralIstemciTest::ServiceRefuses()
{
    constexpr int32_t unknown = 1001, other = 9999;
    static constexpr struct {
        int32_t Code;
        uint32_t Text;
        bool IsModal;
        const char* What;
    } refusals[] = {
        {1008, 43736, false, "şifre yanlış"}, {unknown, 43736, false, "hesap yok"}, {505, 78434, true, "bakım"},
        {512, 78458, true, "iç test"},        {1044, 78435, true, "etkin değil"},   {1045, 13218, true, "kilitli"},
        {other, 78440, true, "diğer"},
    };
    for (const auto& [code, text, isModal, what] : refusals) {
        co_await Refused(NetFail::LsReject, code,
                         Format("LS reddetti (dwCode {0}{1})", code, code == unknown ? ": hesap yok / şifre yanlış" : ""));
        // A modal text must be modal, while for the others nullopt accepts whatever kind it came
        // in.
        Expect(text, isModal ? std::optional(Kind::Modal) : std::nullopt, Format("dwCode {0} {1} → {2}", code, what, text));
        if (code == other)
            Expect(92592, {}, "dwCode 9999 → ayrıca 92592 «Hata kodu doğrulama%d» (kayan)", "9999");
        // Asked for with every code, beside the code's own text. Expect looks for presence among
        // what was told and does not compare the order.
        Expect(92348, {}, Format("dwCode {0} → önce 92348 «Doğrulama başarısız!» (kayan)", code));
    }
}

Routine ZelkKuralIstemciTest::GateRefuses()
{
    // Not interchangeable with the table in EnterRefused: code 4001 gives 78461 here at login and
    // 94776 when entering the game.
    static constexpr struct {
        int32_t Code;
        uint32_t Text;
    } refusals[] = {{1037, 35365}, {1041, 35369}, {1045, 35373}, {4001, 78461}, {4003, 78459}, {119, 35622}, {7777, 7003}};
    for (const auto& [code, text] : refusals) {
        co_await Refused(NetFail::GateReject, code, Format("Gate girişi reddedildi (kod {0})", code));
        Expect(text, Kind::Modal, Format("Gate kod {0} → {1}", code, text));
    }
}

Routine ZelkKuralIstemciTest::ServiceIsSilent()
{
    co_await Refused(NetFail::LsTimeout, 0, "LS yanıt vermedi (zaman aşımı)");
    Expect(78433, Kind::Modal, "LS zaman aşımı → 78433 (modal)");
    // This would hold for an empty list too, but the Expect above already requires the modal.
    const bool isAlone = std::ranges::all_of(_since->told, [](const auto& told) { return told.Kind == Kind::Modal; });
    Verdict(isAlone, "zaman aşımında kayan yazı yok", "yalnız modal", SeenText());
}

/// A real connection, to a port where nobody listens.
Routine ZelkKuralIstemciTest::NoConnection()
{
    constexpr double longest = 20;
    Restores settings;
    UseDeadPort(settings);
    PressLogin(Account, Account);
    const auto state = [](bool isUsable) { return isUsable ? "etkin" : "pasif"; };
    // Read with no frame between, so the press itself must disable the form. One of the two being
    // disabled is enough.
    const bool ok = _ui->OkButton()->Interactable(), user = _ui->UserField()->Interactable();
    Verdict(!ok || !user, "beklerken Tamam / hesap kutusu pasif", "pasif",
            Format("Tamam {0}, hesap {1}", state(ok), state(user)));
    // Either phase ends the wait. If neither comes, the checks below still run and report what was
    // seen.
    co_await Await([this] { return client->Phase == NetPhase::Closed || client->Phase == NetPhase::Failed; }, longest);
    co_await Frames(3);
    Expect(15528, {}, "bağlantı kurulamadı → 15528 (kayan)");
    Expect(78437, Kind::Modal, "bağlantı kurulamadı → 78437 (modal)");
    Disconnect();
    // The pause comes before the routine ends, so the dead port is still configured while the
    // connection winds down.
    co_await Engine::Seconds(0.5);
}

}
