/*
 * Logs in, brings a character into the world and sees to it that there is a quest to begin with.
 * Begin goes through the log-in, then plays the chosen slot or makes a new character, and clears
 * the server list box away after both stages. It leaves `_createdHere` behind, by which
 * FirstQuests decides whether the first quest must already be there, so Begin has to come before
 * it. When a stage fails, Begin takes a screenshot and returns early.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Net/ZelkNetConfig.h"
#include "Net/ZelkServerName.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Quests/Newcomer.h"
#include "SelfTests/RealInput.h"
#include "SelfTests/World/CharacterScreen.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Quests::ZelkQuests;
namespace Application = Engine::Application;

/// In the character of -zelkSlot, else in a new one. Whether that went well is to be seen from `InWorld`.
Routine ZelkQuestPathTest::Begin()
{
    // Slot 0 is a real choice. Only a negative number, such as the default -1, leads to a new
    // character.
    const int32_t slot = IntArg("-zelkSlot", -1);
    co_await LogInByForm();
    if (!AtMenu())
        co_return co_await Shot("p29_hata_giris.png");
    co_await DismissQueryFailBox("karakter seçimi");
    // Counted before anything is created: 2 characters now and 3 afterwards make `_createdHere`
    // true, while a creation that adds none leaves it false.
    const size_t before = client->Characters.size();
    co_await (slot >= 0 ? CharacterScreen::Play(this, slot) : BeginAsNewcomer(this));
    _createdHere = slot < 0 && client->Characters.size() > before;
    // The name of the picture tells which part failed: making the character, or entering the world
    // with one that exists.
    if (!InWorld() || !client->Self)
        co_return co_await Shot(slot < 0 && !_createdHere ? "p29_hata_olusturma.png" : "p29_hata_giris2.png");
    co_await DismissQueryFailBox("oyuna giriş");
}

Routine ZelkQuestPathTest::LogInByForm()
{
    const auto screens = client->ui->Login;
    const std::string user = client->config->user;
    // The form is only given the account name, so the log-in depends on a digest that is already
    // in the config.
    if (client->config->passwordMd5.empty())
        co_return Fail("şifre özeti yok (-zelkMd5 ya da ZELK_MD5)");
    client->autoEnterSlot = -1;    // the screens are to do it
    co_await Seconds(1);
    if (Application::HasArgument("-zelkRealKeys")) {
        RealInput::Focus();
        co_await Seconds(0.4);
        // Asked only after the pause, so that the window has time to come forward. Unless both
        // answers are yes, the keys are simulated inside the game.
        _realKeys = RealInput::ComesFromSystem() && RealInput::IsForeground();
    }
    Step(_realKeys ? "gerçek klavye: oyun penceresi önde (SendInput, -zelkRealKeys)"
                   : "tuşlar oyun içinde benzetiliyor (işletim sistemi girdisi yok; -zelkRealKeys ile açılır)");
    // Only this class of screen is filled in by hand. Any other goes through TestLogin, and the
    // steps after it are the same for both.
    if (dynamic_cast<UI::ZelkLoginUi*>(screens.Get())) {
        co_await Click(screens->UserField(), "hesap kutusu");
        co_await TypeAccount(user);
        screens->PassField()->SetText("");    // the digest is known
        bool clicked;
        // `clicked` reports whether the button could be hit. If not, TestLogin does the log-in, so
        // a covered button doesn't end the run.
        co_await Click(screens->OkButton(), "GİRİŞ düğmesi", &clicked);
        if (!clicked)
            screens->TestLogin(user);
    } else {
        Step("W5 giriş ekranı: giriş kod yoluyla (TestLogin " + user + "), yuva ve OYUNA GİR IZelkLoginScreens ile");
        screens->TestLogin(user);
    }
    // Being at the menu isn't enough: the selection screen must be the current one, as the slots
    // are used next.
    co_await WaitFor([this] { return AtMenu() && client->ui->Login->Current() == UI::IZelkLoginScreens::Screen::Select; }, 90,
                     "karakter seçim ekranı");
    co_await Seconds(1);
    std::vector<std::string> characters;
    for (const auto& [slot, info] : client->Characters)
        characters.push_back(
            Format("yuva {0} '{1}' sv {2} meslek {3}", slot, info.CharacterName, info.Level, int32_t(info.Profession)));
    Step("karakterler: " + Base::Join(characters, ", "));
}

Routine ZelkQuestPathTest::TypeAccount(std::string user)
{
    const auto field = client->ui->Login->UserField();
    if (_realKeys) {
        // Select all and delete first, because the box may already hold a name and the typed one
        // would be added to it.
        RealInput::Chord(RealInput::Vk::Control, 'A');
        RealInput::Key(RealInput::Vk::Backspace);
        RealInput::Type(user);
        // Real keys come by way of the system, so the box is read only after a pause.
        co_await Engine::RealSeconds(0.4);
    } else {
        co_await Hands::Chord(Engine::Key::LeftControl, Engine::Key::A);
        co_await Hands::Press(Engine::Key::Backspace);
        co_await Hands::Type(user);
    }
    // The box itself decides whether typing worked. If its text differs in any way, the name is
    // set directly.
    if (field->Text() == user)
        co_return;
    Warn("hesap kutusuna klavyeyle yazılamadı ('" + field->Text() + "') → kod yoluyla");
    field->SetText(user);
}

/// The server may have no list of its gates: the box that says so would keep everything else out of reach.
Routine ZelkQuestPathTest::DismissQueryFailBox(std::string where)
{
    const auto& boxes = client->ui->MsgBalls;
    // Both texts go through Short, so that they are compared in the same form.
    const std::string failed = Short(Game::ZelkTexts::Get(Net::ZelkServerName::ListFailedText)), said = Short(boxes->LastModal());
    // An empty message would be found in whatever box is open, and a box that has nothing to do
    // with it would be closed.
    if (failed.empty() || !Base::Contains(said, failed))
        co_return;
    Warn("9507 kutusu açık (" + where + "): '" + said + "' → «Tamam» (sunucu kökü: boş 221 Gate listesi, D13)");
    bool clicked;
    co_await Click(boxes->OkButton(), "9507 Tamam", &clicked);
    if (!clicked)
        boxes->HideBox();
    co_await WaitFor([] { return !UI::ZelkMsgBallUi::ModalOpen(); }, 3, "9507 kutusu kapandı", Soft);
}

/// A new character has the first quest; others go on with that of -zelkQuestStart, if any.
Routine ZelkQuestPathTest::FirstQuests()
{
    const auto quests = ZelkQuests::Instance;
    const auto hasAny = [quests] { return !quests->Active().empty(); };
    const auto give = [this](int32_t id) { Chat(Format(".mtask {0}", id)); };
    // The list comes later, so an empty one right after this call proves nothing. Hence the wait
    // before anything is judged.
    quests->RequestList();
    co_await WaitFor(hasAny, 25, Format("ilk görev ({0})", FirstQuest), Soft);
    Step("görevler girişte: " + quests->Summary());
    // Looked up once, before any command is sent, so the check and the choice below rest on what
    // the server gave by itself.
    const Quest first = Find(FirstQuest);
    if (_createdHere)
        Check(first && !first->Complete,
              Format("taze karakter ilk girişte 20020 aldı (görevler: {0}; açık çanta hücresi {1})", quests->Summary(),
                     Items::ZelkInventory::Instance->OpenCells(Items::ZelkPanels::Bag)));
    const int32_t start = IntArg("-zelkQuestStart", 0);
    // With -zelkQuestStart 20100 and no first quest active, `.mtask 20100` is sent. If the first
    // quest is active, the argument has no effect.
    if (!first && start > 0) {
        give(start);
        co_await WaitFor([start] { return Find(start) != nullptr; }, 10, Format(".mtask {0}", start), Soft);
        Step(Format(".mtask {0} sonrası: ", start) + quests->Summary());
    } else if (!hasAny() && quests->Finished().empty()) {
        co_await Issue("ilk_gorev", "yok",
                       "taze karakterde ilk görev yok (13364 gelmedi) — sunucu tarafı; test kısayolu: .mtask 20020 (yalnız bu "
                       "karakter)");
        give(FirstQuest);
        co_await WaitFor(hasAny, 10, ".mtask 20020 → görev", Soft);
        Step(".mtask 20020 sonrası: " + quests->Summary());
    }
}

}
