// What went wrong on the way into the game, in words.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Login/ZelkW5LoginTexts.h"

namespace Zelk::UI {

using namespace ZelkW5LoginTexts;

namespace {

// Puts a failed login or a failed entry into the world into words and picks what the player can do
// next. ShowNetFail and ShowMapDamaged either show a modal over the login form or, for a start
// with a launcher's key, go on to LaunchFail, which hides the form and gives the modal's button
// its action. The two switches over NetFail share these fallback texts and LostText, so a change
// to one kind of failure mostly belongs in both. EnterRejectText shows nothing itself and only
// returns the text.
constexpr const char* NoLine = "Oyun internetten kopmuştur, lütfen bağlantınızda bir problem olup olmadığını kontrol ediniz!";
constexpr const char* NoLineBall = "Ağ bağlantısı kurulumu başarısız oldu";
constexpr const char* TimedOut = "Oturum zaman aşımı, tekrar giriş yapın lütfen";

}

void ZelkW5LoginUi::ShowNetFail(NetFail kind, int32_t code, std::string_view detail)
{
    if (!detail.empty())
        Base::Log::Info("[W5] giriş başarısız: {0} {1} — {2}", Base::EnumName(kind), code, detail);
    if (KeyLaunch() && LaunchPanelHidden())    // who has the form before him tries again there, or leaves
        return ShowLaunchFail(kind, code);
    // A launch without a key can still be under way here, so the form is brought back before the
    // modal comes up.
    if (_launching)
        EndLaunch(true);
    switch (kind) {
    case NetFail::ConnectFailed:
        Message(Txt(ConnectFailedBall, NoLineBall));
        return Modal(ConnectFailedModal, NoLine, "I.GIRIS.AG.KURULAMADI");
    case NetFail::LsTimeout: return Modal(LoginTimeoutModal, TimedOut, "I.GIRIS.ZAMAN_ASIMI");
    case NetFail::LsReject: {
        const Markup refused = Txt(LsRejectBall, "Doğrulama başarısız!");
        // For codes that LsRejectIsOther picks out, the second text follows the first after two
        // spaces. The modal goes by the text id of the code alone.
        Message(LsRejectIsOther(code) ? refused + Markup("  ") + OtherRejectText(code, Txt) : refused);
        return Modal(LsRejectTextId(code), "Giriş başarısız, lütfen yeniden giriş yapın", "I.GIRIS.LS.RET");
    }
    case NetFail::GateReject: return Modal(GateRejectTextId(code), "Giriş başarısız", "I.GIRIS.GATE.RET");
    default: return Modal(LostText(), Base::Format("{0}:I.GIRIS.DIGER", ConnectFailedModal));
    }
}

/// Whom the server has thrown out need not look for the fault in his network.
Markup ZelkW5LoginUi::LostText()
{
    // The exchange empties the stored reason, so it explains one failure only. The next one
    // without a new reason gets the network text.
    const std::string reason = std::exchange(_thrownOut, {});
    return reason.empty() ? Txt(ConnectFailedModal, NoLine) : Game::ZelkTexts::Format(reason);
}

void ZelkW5LoginUi::ShowMapDamaged()
{
    const Markup text = Markup::Plain(ZelkUiText::T("W5.LOGIN.MAP_DAMAGED"));
    // The key alone decides here, whether the form is visible or not. Id 0 makes LaunchFail build
    // "0:I.GIRIS.HARITA", the same rule that the modal below spells out.
    if (KeyLaunch())
        return LaunchFail(text, "I.GIRIS.HARITA", 0);
    if (_launching)
        EndLaunch(true);
    Modal(text, "0:I.GIRIS.HARITA");
}

void ZelkW5LoginUi::ShowLaunchFail(NetFail kind, int32_t code)
{
    // The id serves twice: it picks the text, and it becomes the number before the rule.
    const auto fail = [this](uint32_t id, const char* fallback, const char* rule) { LaunchFail(Txt(id, fallback), rule, id); };
    // Must be set before LaunchFail runs, which copies it into the button's action. A rejection by
    // either server makes it false, so on the mobile gate the player goes back to the form instead
    // of trying again with the same account.
    _launchFailAg = kind != NetFail::LsReject && kind != NetFail::GateReject;
    switch (kind) {
    case NetFail::ConnectFailed:
        Message(Txt(ConnectFailedBall, NoLineBall));
        return fail(ConnectFailedModal, NoLine, "I.GIRIS.AG.KURULAMADI");
    case NetFail::LsTimeout: return fail(LoginTimeoutModal, TimedOut, "I.GIRIS.ZAMAN_ASIMI");
    case NetFail::LsReject: {
        // Id 0 means the code has no text id of its own, and the rule then carries
        // LsRejectOtherBall.
        const uint32_t id = LaunchRejectTextId(code);
        return LaunchFail(LaunchRejectText(code, Txt), "I.GIRIS.LAUNCHER.RET", id ? id : LsRejectOtherBall);
    }
    case NetFail::GateReject: return fail(GateRejectTextId(code), "Giriş başarısız", "I.GIRIS.GATE.RET");
    default: return LaunchFail(LostText(), "I.GIRIS.DIGER", ConnectFailedModal);
    }
}

/// The launcher's key was good for one login. Who has got it from the service may log in again, others start the game anew.
void ZelkW5LoginUi::LaunchFail(const Markup& text, std::string_view rule, uint32_t id)
{
    EndLaunch(false);
    _loginPanel->SetActive(false);
    Action next = &QuitGame;
    // The flag is copied into the action because the member is set back to true below, long before
    // the button is pressed.
    if (_gate == Net::ZelkLoginGate::Mobile)
        next = [this, again = _launchFailAg] { again ? MobilYenidenGiris() : MobilGirisPaneli(); };
    Modal(text, Base::Format("{0}:{1}", id, rule), std::move(next));
    // True is the resting value, so callers that don't set the flag, such as ShowMapDamaged, offer
    // another login on the mobile gate.
    _launchFailShown = _launchFailAg = true;
}

Markup ZelkW5LoginUi::EnterRejectText(int32_t code) const
{
    // Any other code gets its own text or the unknown one, with the number behind it: code 7 ends
    // in ",  7".
    if (code != EnterPlayNoStart)
        return Txt(EnterRejectTextId(code), Txt(EnterRejectUnknown, EnterRejectUnknownText).Shown())
               + Markup(",  {0}").With(code);
    const Net::CharSlot* character = _client ? Character(_client->EnteredSlot) : nullptr;
    // 0xFFFF stands for no scene. That, a missing client and a missing character all leave the
    // name empty, which leads to the general maintenance text.
    const std::string scene =
        character && character->Info.Scenario != 0xFFFF ? ZelkMainHud::SceneName(character->Info.Scenario, "") : "";
    if (scene.empty())
        return Txt(EnterMaintenance, "Sunucu bakımı");
    const std::optional<std::string> text = Game::ZelkTexts::TryGet(EnterMaintenanceScene);
    // A missing or empty template falls back to a sentence that begins with the scene's name.
    return text && !text->empty() ? Game::ZelkTexts::Format(*text, {scene})
                                  : Markup::Plain(scene + "sunucu bakımda,giriş yapılamıyor, lütfen daha sonra tekrar deneyin");
}

}
