// Ways to log in: by the form, or with what the program was started with.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkLaunchHandoff.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Time.h"

namespace Zelk::UI {

namespace Application = Engine::Application;
using Net::ZelkLoginGate;

// Brings each way of logging in to Connect, the one place here that starts the client. DoLogin
// checks the form and fills the client's config first, but on the mobile gate it hands over to
// MobileLogin, whose answer comes back through StartLaunch. LaunchMode, KeyLaunch and CanLaunch
// tell whether the form can be skipped, while StartLaunch and EndLaunch swap the form for the busy
// line and back. LaunchCloseFor decides what a closed connection means after such a start.
void ZelkW5LoginUi::DoLogin()
{
    if (_gate == ZelkLoginGate::LauncherOnly)
        return;
    // A refusal shows the modal and shakes the field at fault. Nothing has been written to the
    // config by then.
    const auto refuse = [this](const Ref<InputField>& field, uint32_t id, const char* fallback, const char* rule) {
        Modal(id, fallback, rule);
        Run(Shake(Box::Of(field->MyNode())));
    };
    const std::string account(Base::Trim(_user->Text()));
    const std::string& password = _pass->Text();
    if (account.empty())
        return refuse(_user, 68196, "Kullanıcı adı girmediniz!", "I.GIRIS.HESAP.BOS");
    // An empty password passes only in an automated run whose config already holds a hash.
    if (password.empty() && !(ZelkLoginUi::AutomatedRun() && !_client->config->passwordMd5.empty()))
        return refuse(_pass, 68193, "Hesap şifrenizi girmediniz!", "I.GIRIS.SIFRE.BOS");
    // Leaves before the config is touched, because on this gate the user in it comes from the
    // service's answer.
    if (_gate == ZelkLoginGate::Mobile)
        return MobileLogin(account);
    _client->config->user = account;
    // With an empty field, or during a capture, the hash already in the config stays as it is.
    if (!password.empty() && !ZelkW5Time::Capture)
        _client->config->passwordMd5 = Net::ZelkNetConfig::Md5Hex(password);
    ZelkLoginUi::Remember(account, _remember->On());
    Connect();
}

void ZelkW5LoginUi::Connect()
{
    // Notes the start of this try only if the client still stands in the end phase of an earlier
    // one. In other phases the old time is kept.
    if (_client->Phase == NetPhase::Closed || _client->Phase == NetPhase::Failed)
        _oldPhaseSince = Engine::Time::Real();
    // Clears what an earlier run may have left, so that this login doesn't go on by itself to
    // create or enter a character.
    _client->autoCreateName.clear();
    _client->autoEnterSlot = -1;
    _lastFail.reset();
    _connecting = true;
    SetLoginBusy(true);
    _client->Connect();
}

// ---- with what the program was started with

const Base::Switch asLaunched("-zelkLaunch", "as if a launcher had started the game");

bool ZelkW5LoginUi::LaunchMode()
{
    const std::string wanted = Application::Environment("ZELK_LAUNCH").value_or("");
    // The environment counts when it is "1" or "true" in any case. An absent variable is read as
    // empty and counts as no.
    return KeyLaunch() || asLaunched.IsGiven() || wanted == "1" || Base::EqualsIgnoreCase(wanted, "true");
}

bool ZelkW5LoginUi::KeyLaunch() { return Net::ZelkLaunchHandoff::Started(); }

bool ZelkW5LoginUi::CanLaunch() const
{
    // After a start with a key only a pending key will do, and the stored account is no
    // substitute. Otherwise user and hash must both be there.
    return _client
           && (Net::ZelkLaunchHandoff::HasPending()
               || (!KeyLaunch() && !_client->config->user.empty() && !_client->config->passwordMd5.empty()));
}

void ZelkW5LoginUi::StartLaunch()
{
    // EndLaunch clears only the first of these. That a launch was tried stays known until
    // ForgetLaunch.
    _launching = _launchTried = true;
    _loginPanel->SetActive(false);
    _launchMsg->SetActive(true);
    Connect();
    // The field gets the name so that it is filled in if the form comes back later.
    _user->SetText(_client->config->user);
}

void ZelkW5LoginUi::EndLaunch(bool showPanel)
{
    _launching = false;
    _launchMsg->SetActive(false);
    // False leaves the panel as it is and does not hide it, so LaunchFail does that itself.
    if (showPanel)
        _loginPanel->SetActive(true);
}

bool ZelkW5LoginUi::LaunchPanelHidden() const { return !_loginPanel->MyNode().ActiveSelf(); }

ZelkW5LoginUi::LaunchClose ZelkW5LoginUi::LaunchCloseFor(bool keyLaunch, bool tried, NetPhase phase, bool alreadyShown,
                                                         bool closedByPlayer)
{
    // Only a closed connection after a tried start with a key counts, and only if no failure has
    // been shown yet, so the player doesn't get a second modal for the same loss.
    if (phase != NetPhase::Closed || !keyLaunch || !tried || alreadyShown)
        return LaunchClose::None;
    return closedByPlayer ? LaunchClose::QuitSilently : LaunchClose::LostModal;
}

// ---- a player without a launcher

void ZelkW5LoginUi::ShowLauncherOnly()
{
    // All three go, since the launcher box takes the panel's corner and offers the only exit.
    for (const Ref<Box>& other : {_loginPanel, _launchMsg, _cornerExit})
        other->SetActive(false);
    Raise(_launcherBox);
    Base::Log::Info("[W5] J59: launcher anahtarı yok, geliştirici bayrağı yok → «Launcher'dan başlatın» kutusu (giriş paneli "
                    "yok)");
}

void ZelkW5LoginUi::QuitLauncherOnly()
{
    LauncherQuitRequests++;
    ZelkW5SystemMenuUi::QuitImmediately(0);
}

bool ZelkW5LoginUi::LauncherOnlyShown() const { return _launcherBox->MyNode().Active(); }
std::string ZelkW5LoginUi::LauncherOnlyText() const { return _launcherText->ShownText(); }

void ZelkW5LoginUi::QuitGame() { Application::Quit(); }

}
