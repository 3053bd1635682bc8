/*
 * Plays the road from the login form to the world and checks each screen on the way. Steps awaits
 * login, choice, creation and entry in that order, and each stage relies on the screen and the
 * character list that the one before left. Two references lead to the same screens: _screens works
 * with the older and the newer ones, while _ui is set only for the newer and guards what only they
 * can do. Command line switches can turn the run aside into the deletion test or the class cards,
 * and it then ends without entering the world.
 */
#include "SelfTests/Milestones/ZelkM2AutoTest.h"

#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkUiText.h"
#include "Net/ZelkNetConfig.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Login/ZelkW5ClassSymbol.h"
#include "UI/Login/ZelkW5LoginTexts.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Net::NetPhase;
using UI::CreateClasses;
using UI::ZelkW5LoginUi;

static const Scenario::Entry<ZelkM2AutoTest> m2AutoTest({.Switch = "-zelkM2Test",
                                                         .Tag = "[ZELK-M2]",
                                                         .Report = "ui_m2.txt",
                                                         .Form = ReportForm::Lines,
                                                         .Files = "ui_m2_",
                                                         .Width = 1920,
                                                         .Height = 1080,
                                                         .LogsInItself = true,
                                                         .TimeoutNamesPhase = true,
                                                         .TimeoutNamesDetail = true});

Routine ZelkM2AutoTest::Steps()
{
    co_await Await([this] { return client->ui && client->ui->Login; }, 10);
    // The wait may have ended without a result, so both pointers are tested again before use.
    _screens = client->ui ? client->ui->Login : nullptr;
    if (!_screens)
        co_return Fail("giriş arayüzü kurulmadı");
    _ui = _screens->MyNode().Find<ZelkW5LoginUi>();
    // The two sides must differ: the newer screens without the switch, or the older ones with it.
    // Newer screens despite the switch fail, and so does their absence without it.
    Check(bool(_ui) != Engine::Application::HasArgument("-zelkLegacyUi"), _ui ? "W5 giriş arayüzü" : "eski giriş arayüzü");
    if (!IsLaunch())    // that player is on his way at once
        co_await Seconds(0.5);
    co_await LogIn();
    // Without a login there is no character list, and Choice reads its first entry.
    if (!fails.empty())
        co_return;
    co_await Choice();
    if (_ui && Engine::Application::HasArgument("-zelkDeleteTest"))
        co_return co_await Delete();
    co_await Creation();
    if (_ui) {
        CheckCard();
        if (Engine::Application::HasArgument("-zelkCardTest"))
            co_return co_await ClassCards();
        co_await Loading();
    }
    co_await EnterWorld();
}

/// By the form, with the digest that the run was started with; a launcher's player sees no form at all.
Routine ZelkM2AutoTest::LogIn()
{
    const bool isLaunch = IsLaunch();
    Check(_screens->Current() == Screen::Login, Format("açılışta giriş ekranı ({0})", Base::EnumName(_screens->Current())));
    if (isLaunch)
        Check(_ui->LaunchPanelHidden(), "launcher kipi: giriş paneli gizli (yalnız logo + BAĞLANIYOR)");
    co_await Shot("giris");
    if (!isLaunch)
        _screens->TestLogin(client->config->user);
    bool sawPanel = false;
    const auto isListed = [&] {
        // The condition is evaluated again and again while waiting, so it also serves as a watch:
        // once the panel has been seen on the login screen, the flag stays set, even if the panel
        // is hidden again later.
        sawPanel |= isLaunch && _ui->Current() == Screen::Login && !_ui->LaunchPanelHidden();
        return client->Phase == NetPhase::CharSelect && !client->Characters.empty();
    };
    co_await WaitFor(isListed, 60, "karakter listesi");
    if (isLaunch)
        Check(!sawPanel, "launcher kipi: giriş paneli hiç görünmedi");
    // The client's phase can change before the screen has built its rows, hence a second wait
    // until there is one row for each character.
    const auto isChoosing = [this] {
        return _screens->Current() == Screen::Select && size_t(_screens->UnitCount()) == client->Characters.size();
    };
    co_await WaitFor(isChoosing, 5, "seçim ekranı");
}

/// The newer screens show a film of him, where there is one.
Routine ZelkM2AutoTest::AwaitFigure(int32_t profession, std::string what)
{
    const bool hasFilm = _ui && UI::ZelkW5Media::Available() && UI::ZelkW5Media::HasCharacter(profession);
    // A film is only checked for being shown. The 3D preview must also have the right profession,
    // because it might still be showing the previous figure.
    co_await WaitFor(
        [&] { return hasFilm ? _ui->VideoShown() : _screens->PreviewShown() && _screens->PreviewProfession() == profession; }, 8,
        Format("{0} (meslek {1}, {2})", what, profession, hasFilm ? "video" : "3B önizleme"));
}

Routine ZelkM2AutoTest::Choice()
{
    const auto& characters = client->Characters;
    // LogIn waited for a list that isn't empty; at() would throw on an empty one.
    const Net::CharSlot& first = characters.at(0);
    Check(_screens->UnitName(0) == first.Info.CharacterName, "1. satır adı '" + _screens->UnitName(0).value_or("") + "'");
    Check(_screens->SelectedSlot() == first.Slot, Format("varsayılan seçim yuva {0}", _screens->SelectedSlot()));
    co_await AwaitFigure(first.Info.Profession, "seçim ekranında karakter");
    // Another background is accepted when the media has none by this name.
    if (_ui)
        Check(_ui->BackgroundName == "secim" || !UI::ZelkW5Media::Background("secim"),
              "W5 seçim arka planı '" + _ui->BackgroundName + "'");
    co_await Shot("secim");
}

// ---- a new character

Routine ZelkM2AutoTest::Creation()
{
    _screens->Show(Screen::Create);
    _screens->PickClass(Mage);
    Check(_screens->SelectedClass() == Mage, "meslek seçimi: Gök Büyücüsü (12)");
    co_await AwaitFigure(Mage, "oluşturma önizlemesi Gök Büyücüsü'ne geçti");
    co_await Shot("olustur");
}

void ZelkM2AutoTest::CheckCard()
{
    // The card texts are numbered by position in the class list, not by profession, so the
    // profession has to be converted first.
    const int32_t index = UI::CreateClassOf(Mage);
    const std::string intro = UI::ZelkUiText::T(Format("W5.CARD.INTRO.{0}", index));
    Check(CardShows(index) && _ui->ClassCardState().Intro == intro && !intro.starts_with('#'),
          "sınıf kartı tanıtım '" + Short(intro) + "', silahlar ve yıldızlar");
    const ZelkW5LoginUi::CardState card = _ui->ClassCardState();
    // CardShows takes its expectation from the same score table that the screens can use, so fixed
    // numbers are checked here as well: 4, 3, 5 and 2 full stars, with a half one in the second
    // row, which makes 3.5 there.
    Check(std::ranges::equal(card.Full, std::array{4, 3, 5, 2}) && !card.Half[0] && card.Half[1] && !card.Half[3],
          "sınıf kartı yıldızlar " + List(card.Full, ",") + " / yarım " + List(card.Half, ","));
}

bool ZelkM2AutoTest::CardShows(int32_t index) const
{
    const ZelkW5LoginUi::CardState card = _ui->ClassCardState();
    const auto scores = UI::ZelkW5LoginTexts::CardScores(index);
    // Each row's score is split into full stars and a possible half one, and both must match the
    // card. The first difference ends the comparison.
    for (size_t row = 0; row < card.Full.size(); row++) {
        const auto [full, half] = UI::ZelkW5LoginTexts::Stars(scores[row]);
        if (card.Full[row] != full || card.Half[row] != half)
            return false;
    }
    return card.Main && card.Side && !card.Intro.empty();
}

Routine ZelkM2AutoTest::ClassCards()
{
    for (int32_t i = 0; i < int32_t(CreateClasses.size()); i++) {
        const auto& [key, male, female] = CreateClasses[size_t(i)];
        // A negative male profession means that the class has none, and the female one is taken:
        // -1 and 5 give 5.
        _ui->PickClass(uint8_t(male >= 0 ? male : female));
        co_await Seconds(1.2);
        Check(CardShows(i), Format("sınıf {0} kartı (yıldız {1})", i, List(UI::ZelkW5LoginTexts::CardScores(i), "/")));
        co_await Shot(Format("kart{0}", i));
    }
}

// ---- into the world

Routine ZelkM2AutoTest::Loading()
{
    _ui->PreviewLoading(0.42f);
    co_await WaitFor([this] { return _ui->LoadingShown(); }, 3, "W5 yükleme ekranı (logo + ilerleme)");
    co_await Seconds(1.2);
    co_await Shot("yukleme");
    // The preview was only started for its picture and has to be ended, or it would still cover
    // the screens that EnterWorld uses.
    _ui->PreviewLoading(-1);
    co_await Seconds(0.6);
}

Routine ZelkM2AutoTest::EnterWorld()
{
    // Creation left the creation screen open, and the game is entered from the choice.
    _screens->Show(Screen::Select);
    _screens->TestBegin();
    // Being in the world isn't enough: the player's own unit must exist too before the HUD is
    // checked.
    co_await WaitFor([this] { return InWorld() && client->Self; }, 60, "oyuna giriş");
    co_await Seconds(1.5);
    Check(_screens->Current() == Screen::None, "oyunda giriş arayüzü gizli");
    Check(UI::ZelkMainHud::Active, "oyunda orijinal HUD etkin");
    co_await Shot("oyunda");
}

}
