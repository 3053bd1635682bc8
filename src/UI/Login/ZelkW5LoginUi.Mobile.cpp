// Players without a launcher log in at its service, which gives them a launcher's key. When the line breaks, one tap does it again.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Bytes.h"
#include "Base/EnumName.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Toggle.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "Game/Texts/ZelkUiText.h"
#include "Net/ZelkLaunchHandoff.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/Login/ZelkW5CoreContent.h"

namespace Zelk::UI {

namespace Service = Net::ZelkMobileLogin;
using Icerik::ZelkIcerik::BosPay;
using ZelkUiText::T;

// ---- the service

void ZelkW5LoginUi::MobileLogin(std::string user)
{
    // The exchange returns the old value, so a second call while a request is running is dropped.
    // OnServiceAnswer clears the flag.
    if (std::exchange(_mobileBusy, true))
        return;
    _connecting = true;
    SetLoginBusy(true);
    ZelkLoginUi::Remember(user, _remember->On());
    // Copied before the field is emptied, then moved into the routine, which wipes it at its end.
    std::string password = _pass->Text();
    _pass->SetText("");
    Run(AskService(std::move(user), std::move(password)));
}

// Both strings are taken by value because the routine lives on after MobileLogin has returned, and
// the callback holds references to them from frame to frame. The request advances by one step per
// frame, so the screen keeps running meanwhile.
Engine::Routine ZelkW5LoginUi::AskService(std::string user, std::string password)
{
    Service::Request login(user, password, [&](const auto& credentials, Service::Error error) {
        OnServiceAnswer(user, password, credentials, error);
    });
    while (login.Step())
        co_await Engine::NextFrame();
    Base::Wipe(password);
}

void ZelkW5LoginUi::OnServiceAnswer(const std::string& user, const std::string& password,
                                    const std::optional<Net::ZelkLaunchCredentials>& credentials, Service::Error error)
{
    _mobileBusy = false;
    if (credentials) {
        _client->config->user = credentials->User;
        // Without the hash, CanLaunch can say yes only for a key that is pending.
        _client->config->passwordMd5.clear();
        // Name and password are kept so that MobilYenidenGiris can log in again without the form.
        _mobilUser = user;
        _mobilPw = password;
        // The key is handed over before StartLaunch, which connects at once.
        Net::ZelkLaunchHandoff::Grant(*credentials);
        // The exchange stands first so that the flag is cleared whatever the phase is. A login
        // after a broken line starts in any phase, an ordinary one only when the client is closed
        // or has failed.
        if (std::exchange(_yenidenGiris, false) || _client->Phase == NetPhase::Closed || _client->Phase == NetPhase::Failed)
            StartLaunch();
        return;
    }

    struct Refusal {
        Service::Error Error;
        int32_t Code;
        const char* Detail;
    };
    // These answers are given the codes of a login server's rejection, so that ShowNetFail finds
    // their texts. Errors not in the table are treated as a limit on tries or as a failed
    // connection.
    constexpr Refusal refusals[] = {{Service::Error::User, 1001, "mobil: hesap"},
                                    {Service::Error::Password, 1008, "mobil: şifre"},
                                    {Service::Error::Inactive, 1044, "mobil: etkin değil"},
                                    {Service::Error::Banned, 1045, "mobil: yasaklı"},
                                    {Service::Error::Denied, 403, "mobil: ret"}};
    _connecting = false;
    SetLoginBusy(false);
    const auto refusal = std::ranges::find(refusals, error, &Refusal::Error);
    const bool refused = refusal != std::end(refusals);
    // A refused password is not kept for another try. After other errors it stays, so one tap can
    // send it again.
    if (refused)
        Base::Wipe(_mobilPw);
    // The form must be back before ShowNetFail is called, which takes the launcher's path as long
    // as the panel is hidden.
    if (std::exchange(_yenidenGiris, false))
        EndLaunch(true);
    if (refused)
        ShowNetFail(NetFail::LsReject, refusal->Code, refusal->Detail);
    else if (error == Service::Error::Rate)
        Modal(0, ZelkUiText::T("W5.LOGIN.OFTEN"), "I.GIRIS.MOBIL.SINIR");
    else
        ShowNetFail(NetFail::ConnectFailed, 0, Base::Format("mobil: {0}", Base::EnumName(error)));
}

// ---- after the line broke

void ZelkW5LoginUi::ForgetLaunch() { _launchFailShown = _launching = _launchTried = _enterSent = false; }

void ZelkW5LoginUi::MobilYenidenGiris()
{
    ForgetLaunch();
    _girisSahne = -1;
    _girisHarita.clear();
    // Without both name and password there is nothing to send, so the player gets the form.
    if (_mobilUser.empty() || _mobilPw.empty()) {
        EndLaunch(true);
        return Show(Screen::Login);
    }
    Base::Log::Info("[W5] mobil yeniden giriş (tek dokunuş)");
    // Set before the request, since its answer reads the flag to start the launch in any phase.
    _yenidenGiris = true;
    // MobileLogin takes the password from the field and empties it again, so it has to be put
    // there first.
    _pass->SetText(_mobilPw);
    MobileLogin(_mobilUser);
}

void ZelkW5LoginUi::MobilGirisPaneli()
{
    ForgetLaunch();
    // Going back to the form gives up the kept password. The name stays in _mobilUser.
    Base::Wipe(_mobilPw);
    EndLaunch(true);
    Show(Screen::Login);
}

/// The player is told what the map still lacks, since that is why it took so long.
void ZelkW5LoginUi::MobilHaritaKopmasi(std::string map)
{
    namespace Icerik = Icerik::ZelkIcerik;
    MobilKopmaSayisi++;
    _girisHarita.clear();
    _girisSahne = -1;
    ZelkMobileHud::TurKesildi = true;
    // Read once, so that the log and the player's text speak of the same amount.
    const int64_t left = Icerik::Planla({map}).Kalan();
    const std::string text = KopmaYazisi(map, left, Icerik::MobilVeriBekler(), Icerik::BosAlan());
    Base::Log::Info("[W5] Gate bağlantısı harita girişinde koptu ({0}, kalan {1:F1} MB) → «{2}»", map, double(left) / (1 << 20),
                    text);
    _core->MapDropped(map);
    // LaunchFail reads this for its button, which on the mobile gate then logs in again.
    _launchFailAg = true;
    LaunchFail(Markup::Plain(text), "I.GIRIS.MOBIL.HARITA_KOPMA", 0);
    // The map's name is moved away here, so this has to remain the last use of it.
    if (PlaysAlone.IsGiven())
        Run(MobilOtoYeniden(std::move(map)));
}

// Works from its arguments alone. The order of the checks matters: 0 means nothing is left to load
// and a negative amount means it is unknown, so both must be gone before the amount is compared
// with the free space.
std::string ZelkW5LoginUi::KopmaYazisi(const std::string& map, int64_t kalan, bool mobilVeriBekler, int64_t bos)
{
    const std::string again = T("W5.DL.LOST_AGAIN");
    // The shift rounds down to whole megabytes: 5.9 becomes 5, and less than one becomes 0.
    const int64_t megabytes = kalan >> 20;
    if (kalan == 0)
        return T("W5.DL.LOST_READY", map, again);
    if (kalan < 0)
        return T("W5.DL.LOST_UNKNOWN", map, again);
    // Negative space means unknown and is not taken for a full disk. The margin BosPay has to fit
    // on top of what is left, and this text gives no advice to try again.
    if (bos >= 0 && bos < kalan + BosPay)
        return T("W5.DL.LOST_FULL", map, megabytes);
    return T(mobilVeriBekler ? "W5.DL.LOST_ASKS" : "W5.DL.LOST", map, megabytes, again);
}

}
