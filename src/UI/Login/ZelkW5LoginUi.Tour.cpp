// A run by itself through all login screens, on a device that nobody holds: with its pictures, and another login when the line
// breaks. Only with its switches.

#include "UI/Login/ZelkW5LoginUi.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Login/ZelkW5DownloadPanel.h"

namespace Zelk::UI {

using Base::Log::Info;
using Engine::RealSeconds;
using Engine::Time::Real;
using Core = ZelkW5CoreContent;

namespace {

/// Asks every so often, up to `times`.
Engine::Routine Wait(std::function<bool()> done, float seconds, int times)
{
    // The condition is asked before each pause, so one that already holds costs no time. 0.5
    // seconds and 90 times give up after about 45 seconds. The caller isn't told whether the
    // condition came true or the tries ran out, and goes on in both cases.
    for (int i = 0; i < times && !done(); i++)
        co_await RealSeconds(seconds);
}

}

const Base::Switch ZelkW5LoginUi::PlaysAlone("-zelkMobilOto", "goes through the login screens by itself and photographs them");
const Base::Switch filledForm("-zelkMobilTest", "the login form is filled in");
const Base::Switch filledAccount("-zelkMobilHesap", "the account in the filled login form", "ACCOUNT");
const Base::Switch filledPassword("-zelkMobilSifre", "the password in the filled login form", "PASSWORD");
const Base::Switch filledName("-zelkMobilAd", "the name of the character that is made after the filled login form", "NAME");

void ZelkW5LoginUi::MobileTestFill()
{
    // Build calls this once the gate is known. Fields whose switch has no value keep what they
    // hold.
    if (_gate != Net::ZelkLoginGate::Mobile || !filledForm.IsGiven())
        return;
    if (const std::string account = filledAccount.Value(); !account.empty())
        _user->SetText(account);
    if (const std::string password = filledPassword.Value(); !password.empty())
        _pass->SetText(password);
    _testName = filledName.Value();
    Info("[W5] mobil deneme: alanlar dolduruldu");
    // The tour starts from the filled form, so it needs both switches, and the gate for mobile
    // logins.
    if (PlaysAlone.IsGiven())
        Run(MobileAuto());
}

const Base::Switch filledSlot("-zelkMobilSlot", "the place of the character that is entered then, from 0", "PLACE");

// The tour in its order: login, choice, a simulated download if one is set, creation, then the
// content and the way into the game. Every wait has an end, so a screen that doesn't come delays
// the run but can't hold it forever. The fixed pauses let a screen settle before its picture is
// taken.
Engine::Routine ZelkW5LoginUi::MobileAuto()
{
    const auto reached = [this](Screen screen) { return [this, screen] { return _current == screen; }; };
    co_await Wait([this] { return _loginPanel->MyNode().Active(); }, 0.5f, 90);
    co_await RealSeconds(8);
    co_await ZelkMobileHud::Capture("giris");
    DoLogin();
    co_await Wait(reached(Screen::Select), 0.5f, 120);
    co_await RealSeconds(5);
    co_await ZelkMobileHud::Capture("secim");
    // Below 0 no download is simulated, and there is no panel of it to photograph.
    if (Core::SahteIndirme >= 0)
        co_await TourDownload();
    co_await TourCreate();

    // Comes after TourCreate, which clicks another card. A missing or unreadable number counts as
    // 0, and one outside the cards is moved to the nearest: with five cards, 9 becomes 4 and -3
    // becomes 0.
    OnCard(std::clamp(Base::ParseInt(filledSlot.Value()).value_or(0), 0, int32_t(_cards.size()) - 1));
    co_await RealSeconds(1);
    const double began = Real();
    co_await AwaitContent("secim_cekirdek_onay");
    Info("[W5] mobil oto: çekirdek {0} ({1:0} sn)", _core->CekirdekHazir() ? "hazır" : "HAZIR DEĞİL", Real() - began);
    co_await ZelkMobileHud::Capture("secim_cekirdek");
    DoBegin();
}

Engine::Routine ZelkW5LoginUi::TourDownload()
{
    co_await RealSeconds(2);
    co_await ZelkMobileHud::Capture("secim_indirme");
    Info("[U5] indirme paneli: {0} «{1}» «{2}» çubuk {3:F2}, OYUNA GİR «{4}» etkin {5}", _download->DlPanelShown(),
         _download->DlTitle(), _download->DlInfo(), _download->DlBar(), _download->BeginLabel(), _begin->Interactable());
    // Puts the simulated download at its end. The short pause lets the panel and the button follow
    // before they are photographed and logged again.
    Core::SahteIndirme = 100;
    co_await RealSeconds(0.8f);
    co_await ZelkMobileHud::Capture("secim_indirme_bitti");
    Info("[U5] indirme bitti: panel {0}, OYUNA GİR «{1}» etkin {2}", _download->DlPanelShown(), _download->BeginLabel(),
         _begin->Interactable());
}

Engine::Routine ZelkW5LoginUi::TourCreate()
{
    // The way to creation leads over a card without a character. When all are taken, this part is
    // left out and the tour goes on with the choice.
    const auto empty = std::ranges::find_if(_cards, [](const Card& card) { return card.empty->MyNode().ActiveSelf(); });
    if (empty == _cards.end())
        co_return;
    OnCard(int32_t(empty - _cards.begin()));
    co_await Wait([this] { return _current == Screen::Create; }, 0.5f, 40);
    co_await RealSeconds(6);
    co_await ZelkMobileHud::Capture("yaratma");
    // Indices 1 to 4 get a picture each; 0 comes last, as the class that is shown together with a
    // typed name.
    for (int32_t i = 1; i <= 4; i++) {
        PickClassIndex(i, false);
        co_await RealSeconds(3);
        co_await ZelkMobileHud::Capture("yaratma_" + std::to_string(i));
    }
    PickClassIndex(0, false);
    co_await RealSeconds(1);
    _newName->SetText("Deneme");
    co_await RealSeconds(1);
    co_await ZelkMobileHud::Capture("yaratma_ad");
    // The name was there for the picture only. It is emptied and DoCreate isn't called, so this
    // visit leaves no new character on the account.
    _newName->SetText("");
    Show(Screen::Select);
    co_await Wait([this] { return _current == Screen::Select; }, 0.5f, 40);
    co_await RealSeconds(3);
}

/// Tries again after failures, and agrees to mobile data.
Engine::Routine ZelkW5LoginUi::AwaitContent(std::string question)
{
    constexpr float longest = 1800;
    // Half an hour at most. The state is looked at every 2 seconds, so a failure that comes back
    // at once isn't retried in a tight loop.
    for (const double end = Real() + longest; !_core->CekirdekHazir() && Real() < end;) {
        const Core::Cekirdek state = _core->State();
        // An error or a cancelled download is set back to the state before any attempt; otherwise
        // it would stay there until the time is over.
        if (state == Core::Cekirdek::Hata || state == Core::Cekirdek::Iptal) {
            _core->SetState(Core::Cekirdek::Yok);
        } else if (state == Core::Cekirdek::Onay || _core->CekirdekAgBekliyor()) {
            // The picture comes before the consent, because the question is gone once it is
            // answered.
            co_await ZelkMobileHud::Capture(question);
            Icerik::ZelkIcerik::MobilVeriIzni = true;
            // Only the open question is set back by hand. When the content merely waits for a
            // network, the permission alone is given and its state stays.
            if (state == Core::Cekirdek::Onay)
                _core->SetState(Core::Cekirdek::Yok);
        }
        co_await RealSeconds(2);
    }
}

/// After the line broke on the way into a map: the player's one tap, and into that map.
Engine::Routine ZelkW5LoginUi::MobilOtoYeniden(std::string map)
{
    const double broke = Real();
    co_await RealSeconds(3);
    co_await ZelkMobileHud::Capture("kopma_modal");
    // Only a box with an action offers the new login; a plain notice is not pressed here.
    if (ModalShown() && _modalAction)
        _modalYes->Press();
    Info("[W5] mobil oto: kopma modalı TAMAM → yeniden giriş");
    co_await Wait([this] { return _current == Screen::Select; }, 1, 180);
    co_await RealSeconds(3);
    co_await AwaitContent("secim_kopma_onay");
    Info("[W5] mobil oto: yeniden girişte çekirdek {0} ({1:0} sn; {2})", _core->CekirdekHazir() ? "hazır" : "HAZIR DEĞİL",
         Real() - broke, _core->CekirdekAnahtar());
    co_await ZelkMobileHud::Capture("secim_kopma");

    // A second clock beside `broke`. If the routine starts at 100, DoBegin comes at 160 and the
    // world is ready at 200, the log tells 40 seconds for entering and 100 since the break.
    const double began = Real();
    DoBegin();
    co_await Wait([this] { return _client->InTheWorld() && _client->MapLoaded; }, 1, 300);
    co_await RealSeconds(5);
    co_await ZelkMobileHud::Capture("yeniden_giris");
    // A loaded map is not enough: it must also be the one that was being entered when the line
    // broke, whatever the case of its letters. Another name means that the server has put the
    // character elsewhere, and counts as a failure.
    const std::string verdict =
        !_client->MapLoaded ? "KALDI (harita yüklenmedi)"
        : Base::EqualsIgnoreCase(_client->MapName, map)
            ? "GEÇTİ"
            : Base::Format("KALDI (sunucu karakteri {0} haritasına koydu, beklenen {1})", _client->MapName, map);
    Info("[M2-TUR] BİTTİ yeniden giriş {0}: harita {1}, yüklendi {2}, OYUNA GİR → {3:0} sn, kopmadan beri {4:0} sn; kopma sayısı "
         "{5}",
         verdict, _client->MapName, _client->MapLoaded, Real() - began, Real() - broke, MobilKopmaSayisi);
}

}
