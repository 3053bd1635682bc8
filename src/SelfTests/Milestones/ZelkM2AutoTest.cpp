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
    _ui = client->ui && client->ui->Login ? client->ui->Login->MyNode().Find<ZelkW5LoginUi>() : nullptr;
    if (!_ui)
        co_return Fail("giriş arayüzü kurulmadı");
    if (!ZelkW5LoginUi::LaunchMode())    // that player is on his way at once
        co_await Seconds(0.5);
    co_await LogIn();
    if (!fails.empty())
        co_return;
    co_await Choice();
    if (Engine::Application::HasArgument("-zelkDeleteTest"))
        co_return co_await Delete();
    co_await Creation();
    if (Engine::Application::HasArgument("-zelkCardTest"))
        co_return co_await ClassCards();
    co_await Loading();
    co_await EnterWorld();
}

/// By the form, with the digest that the run was started with; a launcher's player sees no form at all.
Routine ZelkM2AutoTest::LogIn()
{
    const bool isLaunch = ZelkW5LoginUi::LaunchMode();
    Check(_ui->Current() == Screen::Login, Format("açılışta giriş ekranı ({0})", Base::EnumName(_ui->Current())));
    if (isLaunch)
        Check(_ui->LaunchPanelHidden(), "launcher kipi: giriş paneli gizli (yalnız logo + BAĞLANIYOR)");
    co_await Shot("giris");
    if (!isLaunch)
        _ui->TestLogin(client->config->user);
    bool sawPanel = false;
    const auto isListed = [&] {
        sawPanel |= _ui->Current() == Screen::Login && !_ui->LaunchPanelHidden();
        return client->Phase == NetPhase::CharSelect && !client->Characters.empty();
    };
    co_await WaitFor(isListed, 60, "karakter listesi");
    if (isLaunch)
        Check(!sawPanel, "launcher kipi: giriş paneli hiç görünmedi");
    co_await WaitFor([this] { return _ui->Current() == Screen::Select && size_t(_ui->UnitCount()) == client->Characters.size(); },
                     5, "seçim ekranı");
}

Routine ZelkM2AutoTest::Choice()
{
    const auto& characters = client->Characters;
    const Net::CharSlot& first = characters.at(0);
    Check(_ui->UnitName(0) == first.Info.CharacterName, "1. satır adı '" + _ui->UnitName(0).value_or("") + "'");
    Check(_ui->SelectedSlot() == first.Slot, Format("varsayılan seçim yuva {0}", _ui->SelectedSlot()));
    const int32_t profession = first.Info.Profession;
    const bool hasFilm = UI::ZelkW5Media::Available() && UI::ZelkW5Media::HasCharacter(profession);
    co_await WaitFor([&] { return hasFilm ? _ui->VideoShown() : _ui->PreviewShown() && _ui->PreviewProfession() == profession; },
                     8, Format("seçim ekranında karakter (meslek {0}, {1})", profession, hasFilm ? "video" : "3B önizleme"));
    Check(_ui->BackgroundName == "secim" || !UI::ZelkW5Media::Background("secim"),
          "W5 seçim arka planı '" + _ui->BackgroundName + "'");
    co_await Shot("secim");
}

// ---- a new character

Routine ZelkM2AutoTest::Creation()
{
    constexpr uint8_t mage = 12;
    _ui->Show(Screen::Create);
    _ui->PickClass(mage);
    Check(_ui->SelectedClass() == mage, "meslek seçimi: Gök Büyücüsü (12)");
    const bool hasFilm = UI::ZelkW5Media::Available() && UI::ZelkW5Media::HasCharacter(mage);
    co_await WaitFor([&] { return hasFilm ? _ui->VideoShown() : _ui->PreviewShown() && _ui->PreviewProfession() == mage; }, 8,
                     "oluşturma önizlemesi Gök Büyücüsü'ne geçti");
    co_await Shot("olustur");
    const int32_t index = UI::CreateClassOf(mage);
    const std::string intro = UI::ZelkUiText::T(Format("W5.CARD.INTRO.{0}", index));
    Check(CardShows(index) && _ui->ClassCardState().Intro == intro && !intro.starts_with('#'),
          "sınıf kartı tanıtım '" + Short(intro) + "', silahlar ve yıldızlar");
    const ZelkW5LoginUi::CardState card = _ui->ClassCardState();
    Check(std::ranges::equal(card.Full, std::array{4, 3, 5, 2}) && !card.Half[0] && card.Half[1] && !card.Half[3],
          "sınıf kartı yıldızlar " + List(card.Full, ",") + " / yarım " + List(card.Half, ","));
}

bool ZelkM2AutoTest::CardShows(int32_t index) const
{
    const ZelkW5LoginUi::CardState card = _ui->ClassCardState();
    const auto scores = UI::ZelkW5LoginTexts::CardScores(index);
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
    _ui->PreviewLoading(-1);
    co_await Seconds(0.6);
}

Routine ZelkM2AutoTest::EnterWorld()
{
    _ui->Show(Screen::Select);
    _ui->TestBegin();
    co_await WaitFor([this] { return InWorld() && client->Self; }, 60, "oyuna giriş");
    co_await Seconds(1.5);
    Check(_ui->Current() == Screen::None, "oyunda giriş arayüzü gizli");
    Check(UI::ZelkMainHud::Active, "oyunda orijinal HUD etkin");
    co_await Shot("oyunda");
}

}
