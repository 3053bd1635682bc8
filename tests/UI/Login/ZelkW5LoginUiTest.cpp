/*
 * Plays the login, choice, creation and deletion of characters through simulated keys, clicks and
 * typed text, and checks what the screens show and what client and server then hold. Accounts,
 * characters and launch keys are laid out on the server before Open or LogIn, so that the first
 * answer already contains them. Steps that need the server's answer wait with Until or Reach,
 * while local answers, such as a missing name, are checked straight after the key. Several tests
 * also look at the press that closed a box, which must not reach the screen behind it.
 */
#include "LoginRun.h"

#include "Engine/Ui/RectMask.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Net/Visitor.h"
#include "Net/ZelkLaunchHandoff.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"

namespace Zelk::UI {

// ---- logging in

TEST_F(LoginRun, TheFormTellsWhatIsMissingAndWhatIsWrong)
{
    Open();
    ASSERT_EQ(Ui->Current(), Screen::Login);
    Click("Dugme_Giriş");
    EXPECT_EQ(Ui->ModalText(), "Kullanıcı adı girmediniz!");
    Press(Key::Return);
    EXPECT_FALSE(Ui->ModalShown());

    // The first Return only moves on from the name, the second submits with the password still
    // empty. One press must not both open the box and close it again.
    Type("Hesap", "ayla");
    Press(Key::Return);    // to the next field
    Press(Key::Return);
    EXPECT_EQ(Ui->ModalText(), "Hesap şifrenizi girmediniz!") << "the key that opened the box left it open";
    Click("Dugme_TAMAM");
    EXPECT_FALSE(Ui->ModalShown());

    // Both fields are filled now, so the form is really sent and the refusal comes from the
    // server, which is why this step has to wait.
    Type("Sifre", "wrong");
    Press(Key::Return);
    Until("the refusal", [&] { return Ui->ModalShown(); });
    EXPECT_EQ(Ui->ModalText(), "Kullanıcı adı veya şifre yanlış!");
    EXPECT_EQ(Ui->MessageText(), "Doğrulama başarısız!");
    EXPECT_TRUE(Ui->OkButton()->Interactable());
    Press(Key::Return);
    // PutText names no field, so the new password must wait until the password field has the focus
    // back after the box.
    Until("one can type again", [&] { return Ui->PassField()->IsFocused(); });

    Engine::Input::PutText("secret");    // in place of the wrong one
    Frame();
    Press(Key::Return);
    Reach(Screen::Select);
    EXPECT_EQ(Ui->UnitCount(), 0);
}

TEST_F(LoginRun, TestsBringTheirPasswordAlong)
{
    // The config holds the password as a hex MD5, so TestLogin needs no more than the name.
    Client->config->passwordMd5 = Net::ZelkNetConfig::Md5Hex("secret");
    Open();
    Ui->TestLogin("ayla");
    Reach(Screen::Select);
}

TEST_F(LoginRun, ALauncherKeyLeadsStraightToTheCharacters)
{
    Server.AddCharacter("ayla", "Umay", Profession::NvGongShou, 7);
    // The key must be there before Open, as nothing is typed in this test. The handoff is reached
    // through static calls and outlives the fixture, so the last line empties it again for the
    // tests that follow.
    Net::ZelkLaunchHandoff::ResetForTests(Net::ZelkLaunchCredentials{.Key = Server.NewLaunchKey("ayla"), .User = "ayla"});
    Open();
    Reach(Screen::Select);
    EXPECT_EQ(Names(), "Umay");
    EXPECT_EQ(Read("Bilgi"), "Seviye 7 Şifacı");
    // A spent key cannot log in again, so this box does not lead back to the form: Escape leaves
    // it open, its button leads to a question, and agreeing to that quits the application.
    Server.Do([](auto& server) { server.DropAll(); });
    Until("the end", [&] { return Ui->ModalShown(); });
    Press(Key::Escape);
    EXPECT_TRUE(Ui->ModalShown()) << "the key was good for one login";
    Click("Dugme_TAMAM");
    Until("the question", &ZelkW5Modal::IsOpen);
    Click(*ZelkW5Modal::Current->ok->Rect());
    EXPECT_TRUE(Engine::Application::Quitting());
    // Quitting is remembered by the application and not by this fixture, so it is reset here
    // before another test asks for it.
    Engine::Application::Reset();
    Net::ZelkLaunchHandoff::ResetForTests({});
}

TEST_F(LoginRun, ALostLineLeadsBackToTheForm)
{
    LogIn();
    // After a typed login the form comes back, unlike after a launcher's key, and one Return sends
    // it again without anything being typed anew.
    Server.Do([](auto& server) { server.DropAll(); });
    Reach(Screen::Login);
    EXPECT_EQ(Ui->ModalText(), "Oyun internetten kopmuştur, lütfen bağlantınızda bir problem olup olmadığını kontrol ediniz!");
    Press(Key::Return);
    EXPECT_TRUE(Ui->OkButton()->Interactable()) << "the key that closed the box sent the form, too";
    // The frame separates two presses of the same key: the first may only close the box, the
    // second may send the form.
    Frame();
    Press(Key::Return);
    Reach(Screen::Select);
}

TEST_F(LoginRun, WhoIsThrownOutReadsWhy)
{
    Server.AddCharacter("ayla", "Alp", Profession::NanWuJiang);
    LogIn();
    Press(Key::Return);
    Until("the village", [&] { return Client->InTheWorld() && Client->MapLoaded && !Ui->LoadingShown(); });
    // This question occupies the message box, so a notice from the server would queue up behind it
    // and appear later. The last check demands that both are gone once the login screen has given
    // the reason.
    ZelkMsgBallUi::Ask("Takıma katılır mısın?", [] {}, "takim", "");    // behind it the server's message waits
    Visitor second(Visitor::To(Server, "ayla", "secret"));
    Until("the login", [&] { return Ui->ModalShown(); });
    EXPECT_NE(Ui->ModalText().find("Hesabınıza başka bir yerden giriş yapıldı"), std::string::npos) << Ui->ModalText();
    Rest();
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen()) << "it is told twice";
}

// ---- the choice

TEST_F(LoginRun, KeysAndClicksChooseACharacterWhoEntersTheWorld)
{
    for (const char* name : {"Alp", "Bilge", "Ece"})
        Server.AddCharacter("ayla", name, Profession::NanWuJiang);
    LogIn();
    // Three of six places are taken. The choice runs in a ring over the three: Left from slot 0
    // gives 2, and Right from 2 gives 0 again.
    EXPECT_EQ(Read("Sag"), "3/6");
    EXPECT_EQ(Ui->SelectedSlot(), 0);
    Press(Key::Left);
    EXPECT_EQ(Ui->SelectedSlot(), 2);
    Press(Key::Right);
    EXPECT_EQ(Ui->SelectedSlot(), 0);
    Click("Kart1");
    EXPECT_EQ(Ui->SelectedSlot(), 1);
    // The card is already chosen by the click before, so this one enters the world. The Return
    // below arrives while that is under way and must change nothing, which EnteredSlot confirms
    // further down.
    Click("Kart1");
    EXPECT_TRUE(Ui->MessageText() == "Sunucu'ya giriş ......" || Ui->LoadingShown())
        << "a double click";    // or answered already
    Press(Key::Return);

    Until("the loading screen", [&] { return Ui->LoadingShown(); });
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Floating, "test", "Merhaba");
    Frame();
    // One label is held across the loading, so both checks look at the same notice: alpha 0 behind
    // the picture, 1 a frame after the village appears.
    const Ref<Engine::Ui::Label> notice = Engine::FindAny<ZelkMsgBallUi>()->MyNode().FindDeep("Top")->Find<Engine::Ui::Label>();
    EXPECT_EQ(notice->Color().A, 0) << "it waits for the village";
    Until("the village", [&] { return Client->InTheWorld() && Client->MapLoaded && !Ui->LoadingShown(); });
    Frame();
    EXPECT_EQ(notice->Color().A, 1);
    EXPECT_EQ(Ui->Current(), Screen::None);
    EXPECT_FALSE(Ui->Visible());
    EXPECT_EQ(Client->EnteredSlot, 1);
    // The level changes on the server while the client is in the world. Slot 1 can show 11
    // afterwards only if the list is fetched anew on the way back and not kept from the login.
    Server.Do([](auto& server) { server.Accounts.Find("ayla")->Characters[1]->Level = 11; });
    Client->LeaveGame();
    Reach(Screen::Select);
    EXPECT_EQ(Ui->SelectedSlot(), 1);
    Until("what it has become", [&] { return Client->Characters.at(1).Info.Level == 11; });
    Rest();
    EXPECT_TRUE(See("Kart1").MyNode().FindDeep("Seviye")->FindBelow<Label>()->ShownText() == "11");
    Click("Cikis");
    Reach(Screen::Login);
    EXPECT_EQ(Client->Phase, Net::NetPhase::Closed);
}

// ---- creation

TEST_F(LoginRun, NamesHaveRules)
{
    LogIn();
    Press(Key::Return);
    EXPECT_EQ(Ui->ModalText(), "Lütfen bir karakter yaratın !");
    Press(Key::Return);
    EXPECT_FALSE(Ui->ModalShown());
    // A key handled one frame late would show here: with no character to enter, a second Return on
    // this screen would bring the same box back.
    Frame();
    EXPECT_FALSE(Ui->ModalShown()) << "the key that closed the box asks for nothing else";

    Click("Kart0");
    Reach(Screen::Create);
    const char *tooShort = "Lütfen karakter adı giriniz", *wrong = "Karakter adında yalnızca A–Z ve 0–9 olabilir.";
    // Outer spaces are cut before the length is judged, so "  ab  " counts as two letters and not
    // six. An inner space, a letter such as ç and an underscore break the rule on characters
    // instead.
    for (const auto& [name, answer] : std::initializer_list<std::pair<const char*, const char*>>{
             {"  ab  ", tooShort}, {"al p", wrong}, {"alpçi", wrong}, {"alp_1", wrong}}) {
        Type(*Ui->NameInputRect(), name);
        Press(Key::Return);
        EXPECT_EQ(Ui->ModalText(), answer) << name;
        Press(Key::Escape);
        EXPECT_EQ(Ui->Current(), Screen::Create) << "Escape closes the box alone";
        EXPECT_FALSE(Ui->ModalShown());
    }
    // Seventeen letters are typed and the field keeps the first fourteen, a to n, with a notice
    // for the rest.
    Type(*Ui->NameInputRect(), "abcdefghijklmnopq");
    EXPECT_EQ(NewName(), "abcdefghijklmn");
    EXPECT_TRUE(ZelkUiNotify::Find("İsim maksimum uzunluğuna ulaştı!"));
    Press(Key::Escape);
    Reach(Screen::Select);
}

TEST_F(LoginRun, ANewCharacterTakesTheFirstFreeSlot)
{
    Server.AddAccount("other", "secret");
    Server.AddCharacter("other", "Taken", Profession::NanWuJiang);
    for (const char* name : {"Alp", "Bilge", "Ece"})
        Server.AddCharacter("ayla", name, Profession::NanWuJiang);
    // Alp and Ece stay in slots 0 and 2. Cards are filled without gaps, so Kart2 is the empty one
    // that opens creation, while the new character goes into slot 1.
    Server.Do([](auto& server) { server.Accounts.Find("ayla")->Characters[1].reset(); });
    LogIn();
    Click("Kart2");
    Reach(Screen::Create);
    Click("Sinif2");
    EXPECT_EQ(Ui->SelectedClass(), 2);
    // Names are unique across accounts and regardless of case: "taken" collides with "Taken",
    // which belongs to the other account.
    Type("taken");    // without another click on the field
    Click("Dugme_Oluştur");
    Until("the refusal", [&] { return Ui->ModalShown(); });
    EXPECT_EQ(Ui->ModalText(), "Karakter yaratımı başarısız oldu! Bu isim zaten kullanılıyor.");
    EXPECT_EQ(NewName(), "");
    Press(Key::Return);
    Frame();

    // The refusal has emptied the field, and it still takes text without a click. The spaces are
    // cut and the first letter is raised, so " umay " becomes "Umay".
    Type(" umay ");
    Press(Key::Return);
    // The request is already sent while the curtain moves. Clicking the button again in that
    // moment must neither create a second character nor complain about the name.
    Until("the curtain", [&] { return Ui->Dipping(); });
    Click("Dugme_Oluştur");
    Reach(Screen::Select);
    Until("the new one", [&] { return Ui->UnitCount() == 3; });
    const auto umay = std::ranges::find(Client->Characters, 1, &Net::CharSlot::Slot);
    ASSERT_NE(umay, Client->Characters.end());
    EXPECT_EQ(umay->Info.CharacterName, "Umay");
    EXPECT_EQ(umay->Info.Profession, 2);
    EXPECT_EQ(Ui->SelectedSlot(), 0) << "the one that was chosen before";
    EXPECT_FALSE(Ui->ModalShown()) << "a second click on the way out asks for nothing: " << Ui->ModalText();
}

TEST_F(LoginRun, SixCharactersAreAll)
{
    for (const char* name : {"Bir", "Iki", "Uc", "Dort", "Bes", "Alti"})
        Server.AddCharacter("ayla", name, Profession::NanWuJiang);
    LogIn();
    EXPECT_EQ(Names(), "Bir Iki Uc Dort Bes Alti");
    // With six characters no empty card is left to click, so creation is asked for directly to
    // reach the limit.
    Ui->OpenCreate();
    EXPECT_EQ(Ui->ModalText(), "Daha fazla karakter oluşturamazsın");
}

TEST_F(LoginRun, SixCharactersHaveRoomOnAPhone)
{
    // Screen size and mobile mode are set before the login, so the screens are built for them. The
    // mode is static and is put back to 0 at the end.
    Engine::Screen::PutSize(1600, 720);
    Game::ZelkMobileMode::ForTests({}, 1.87f);
    for (const char* name : {"Bir", "Iki", "Uc", "Dort", "Bes", "Alti"})
        Server.AddCharacter("ayla", name, Profession::NanWuJiang);
    LogIn();
    const auto place = [this](const char* name) { return ZelkW5Mobil::ScreenRect(&See(name), See(name).CanvasCamera()); };
    // Y grows upwards: the top of the list must stay within the 720 pixels of the screen, and its
    // lower edge must not reach into the strip beneath.
    EXPECT_LE(place("Liste").Top(), 720);
    EXPECT_GE(place("Liste").Y, place("AltSerit").Top());
    Game::ZelkMobileMode::ForTests({}, 0);
}

TEST_F(LoginRun, TheNewFigureStandsWholeAboveItsNameFieldOnAPhone)
{
    // An offset inside the stage, in its unscaled units, so it is multiplied by StageScale before
    // being compared with the upper edge of the name field.
    constexpr float ground = 146;
    Engine::Screen::PutSize(1600, 720);
    Game::ZelkMobileMode::ForTests({}, 1.87f);
    auto arguments = Engine::Application::Arguments();
    // The switch is added to the present arguments, so those that were there stay in force.
    arguments.emplace_back("-zelkMobile");
    Engine::Application::SetArguments(arguments);
    LogIn();
    Click("Kart0");
    Reach(Screen::Create);
    const Ref<Box> name = Ui->NameInputRect();
    EXPECT_GT(See("Sahne").Position().Y + ground * Ui->StageScale(), name->Position().Y + name->Height());
    EXPECT_FALSE(Ui->_charMask->Enabled()) << "it would cut off the head";
    Game::ZelkMobileMode::ForTests({}, 0);
}

TEST_F(LoginRun, NamesStandBelowTheirFigureAndAreReadableOnAnyScreen)
{
    Server.AddCharacter("ayla", "Alp", Profession::NanWuJiang);
    LogIn();
    const auto middle = [this](const char* name) {
        return ZelkW5Mobil::ScreenRect(&See(name), See(name).CanvasCamera()).Center().X;
    };
    // Below a certain size the reference height is 1.2 times the screen height: 720 gives 864 and
    // 768 gives 921.6. A unit is then 5/6 of a pixel, so letters of 12 units are 10 pixels high.
    // At 1080 the factor would give 1296, but the height stays at 1080.
    for (const auto& [width, height, units] : {std::tuple(1920, 1080, 1080.0f), {1280, 720, 864.0f}, {1024, 768, 921.6f}}) {
        Engine::Screen::PutSize(width, height);
        Frame();
        Frame();
        EXPECT_NEAR(Ui->ReferenceHeight(), units, 0.1f) << "the smallest letters are ten pixels high";
        EXPECT_NEAR(middle("Plaka"), middle("Sahne"), 10) << width;
    }
}

// ---- deletion

TEST_F(LoginRun, ACharacterIsDeletedAfterAQuestionAndWithItsPassword)
{
    for (const char* name : {"Alp", "Bilge"})
        Server.AddCharacter("ayla", name, Profession::NanWuJiang);
    // Only Bilge gets a password, so the same question leads two ways: Alp goes right after the
    // agreement, Bilge only after her password.
    Server.Do([](auto& server) { server.Accounts.Find("ayla")->Characters[1]->Password = "1234"; });
    LogIn();
    Press(Key::Delete);
    ASSERT_TRUE(Ui->DeleteConfirmShown());
    Press(Key::Return);
    EXPECT_EQ(Client->Phase, Net::NetPhase::CharSelect) << "nobody enters behind the box";
    Click("Dugme_HAYIR");
    EXPECT_FALSE(Ui->DeleteConfirmShown());
    Click("Sil");
    Click("Evet");
    Until("Alp's end", [&] { return Names() == "Bilge"; });
    // Characters keep their slots when another is deleted, so the choice moves to slot 1, where
    // Bilge is, and not to 0.
    EXPECT_EQ(Ui->SelectedSlot(), 1);

    // The wrong password has to come first, as the right one leaves nobody to delete. The text is
    // put in without a click, since the password box takes the focus itself.
    for (const std::string& password : {"wrong", "1234"}) {
        Click("Sil");
        Click("Evet");
        ASSERT_TRUE(Ui->DeletePasswordShown());
        Engine::Input::PutText(password);
        Frame();
        Press(Key::Return);
        Until("an answer", [&] { return !Ui->DeletePending(); });
        EXPECT_EQ(Ui->ModalText(), password == "wrong" ? "Karakter silme başarısız! Şifre yanlış!" : "");
        Press(Key::Return);
    }
    EXPECT_EQ(Names(), "");
    EXPECT_FALSE(Ui->DeleteButtonEnabled());
}

TEST_F(LoginRun, ADeletionWithoutAnAnswerEndsInABox)
{
    Server.AddCharacter("ayla", "Alp", Profession::NanWuJiang);
    LogIn();
    // The flag stands for a deletion whose answer never comes, so a further attempt is told to
    // wait. The timeout is then triggered by hand, which spares the test the real delay.
    Ui->TestSetDeletePending(true);
    Press(Key::Delete);
    Click("Evet");
    EXPECT_EQ(Ui->ModalText(), "Karakter siliniyor, lütfen sunucuyu bekleyin?");
    Press(Key::Return);
    Ui->TestDeleteTimeout();
    Frame();
    EXPECT_EQ(Ui->ModalText(), "Karakter değiştirilirken süre doldu, lütfen oyunu tekrar başlatın!");
    // This box ignores Escape, unlike the one in creation, because the game is to be started
    // again. The pending state is cleared all the same.
    Press(Key::Escape);
    EXPECT_TRUE(Ui->ModalShown());
    EXPECT_FALSE(Ui->DeletePending());
}

}
