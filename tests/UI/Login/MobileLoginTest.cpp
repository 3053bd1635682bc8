/*
 * Plays the login of a device without a launcher from the form to the map and back. The form sends
 * name and password to a local web service, whose answer carries a launch key and the address of
 * the login server, and the client goes on with these. Tests steer the service through Status,
 * Refusal and WornKey, which its handler reads at each request, so they have to be set before the
 * login is sent. Then the tests refuse the login or cut the line at different points and check the
 * screen, the text and the number of requests. The last ones cover the start script, the text
 * about missing map content and the report for a launcher.
 */
#include "LoginRun.h"

#include "Base/Files.h"
#include "Base/Http.h"
#include "Base/Json.h"
#include "Game/Settings/ZelkSettings.h"
#include "Net/Visitor.h"
#include "Net/ZelkLaunchHandoff.h"
#include "TestData/SecureDoor.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

/// The game as a player without a launcher starts it, and the service where he logs in.
class MobileLogin : public LoginRun {
protected:
    // Has to stand before Service, which is built from it and must be destroyed first.
    TestData::HttpServer Web;
    const TestData::SecureDoor Service{Web};
    std::string Refusal = R"({"code": 1008})";
    // Any other value refuses even the right password. At 200 a wrong name or password is still
    // answered with 401.
    int Status = 200;
    std::optional<std::string> WornKey;    // what the service gives instead of a good one

    MobileLogin()
    {
        Server.AddCharacter("ayla", "Umay", Profession::NvGongShou, 7);
        // Captures the fixture and not copies of its members, so that a test can change the answer
        // between two logins.
        Web.Handle("/login", [this](const TestData::HttpQuery& query) {
            const Base::Json form = Base::Json::Parse(query.Body);
            if (Status != 200 || form["user"].Text() != "ayla" || form["password"].Text() != "secret")
                return TestData::HttpAnswer{.Body = Refusal, .Status = Status == 200 ? 401 : Status};
            // WornKey takes the place of a key from the game server, which then has to judge a key
            // it didn't give out.
            return TestData::HttpAnswer{.Body = Base::Json::MakeObject()
                                                    .Set("launchKey", WornKey ? *WornKey : Server.NewLaunchKey("ayla"))
                                                    .Set("ls", Base::Format("127.0.0.1:{0}", Server.Port()))
                                                    .Set("block", 1)
                                                    .Write()};
        });
        Start({});
    }
    // The handoff is reached through static calls and would outlive the fixture, so it is emptied
    // for the next test.
    ~MobileLogin() override { Net::ZelkLaunchHandoff::ResetForTests({}); }

    // Builds the whole list anew, so a second call with more words still names the client folder
    // and the login address.
    void Start(const std::vector<std::string>& more) const
    {
        std::vector<std::string> arguments = {"-zelkClient", TestData::SampleClient().string(), "-zelkLoginUrl",
                                              Service.Address("/login")};
        arguments.insert(arguments.end(), more.begin(), more.end());
        Engine::Application::SetArguments(arguments);
    }
    // Types the name only into an empty field, since the form may still hold it after an earlier
    // login. The password is typed each time.
    void Enter(const std::string& password)
    {
        if (Ui->UserField()->Text().empty())
            Type("Hesap", "ayla");
        Type("Sifre", password);
        Press(Key::Return);
    }
};

}

TEST_F(MobileLogin, ThePasswordGoesToTheServiceAndAKeyComesBack)
{
    Open();
    EXPECT_EQ(Ui->Gate(), Net::ZelkLoginGate::Mobile);
    Enter("secret");
    Reach(Screen::Select);
    EXPECT_EQ(Names(), "Umay");
    // Neither the configuration nor the form holds the password once the login is through.
    EXPECT_TRUE(Client->config->passwordMd5.empty());
    EXPECT_EQ(Ui->PassField()->Text(), "");

    Server.Do([](auto& server) { server.DropAll(); });
    Until("the end", [&] { return Ui->ModalShown(); });
    EXPECT_EQ(Web.Queries().size(), 1u);
    // The service asks for the password at every request, so this second login works although the
    // form's field is empty.
    Click("Dugme_TAMAM");
    Reach(Screen::Select);
    EXPECT_EQ(Web.Queries().size(), 2u) << "one tap logs in again";
    EXPECT_EQ(Names(), "Umay");
}

TEST_F(MobileLogin, WhoseServerIsGoneComesBackToTheForm)
{
    Open();
    Enter("secret");
    Reach(Screen::Select);
    Server.Do([](auto& server) { server.DropAll(); });
    Until("the end", [&] { return Ui->ModalShown(); });
    // Set before the tap, so that the login which OK starts again is the one that fails.
    Status = 503;
    Click("Dugme_TAMAM");
    // The count belongs to the condition: right after the click the first message might still be
    // showing, and the wait would end too early.
    Until("the second try's end", [&] { return Web.Queries().size() == 2 && Ui->ModalShown(); });
    Click("Dugme_TAMAM");
    // Leaves time in which an unwanted third request would show up in the count below.
    Rest();
    EXPECT_FALSE(Ui->ModalShown());
    EXPECT_EQ(Web.Queries().size(), 2u) << "nobody tries without end";
    Status = 200;
    Enter("secret");
    Reach(Screen::Select);
}

TEST_F(MobileLogin, RefusalsHaveTheirTexts)
{
    // Codes 1008 and 1001 read alike, so the text doesn't tell whether the name or the password
    // was wrong. The server errors 500 and 503 both end in the text about the connection, even
    // with a body that isn't JSON.
    struct {
        int Status;
        const char *Body, *Text;
    } const cases[] = {
        {401, R"({"code": 1008})", "Kullanıcı adı veya şifre yanlış!"},
        {401, R"({"code": 1001})", "Kullanıcı adı veya şifre yanlış!"},
        {429, "{}", "Çok fazla deneme, biraz sonra tekrar deneyin"},
        {503, "{}", "Oyun internetten kopmuştur, lütfen bağlantınızda bir problem olup olmadığını kontrol ediniz!"},
        {500, "<html>", "Oyun internetten kopmuştur, lütfen bağlantınızda bir problem olup olmadığını kontrol ediniz!"},
    };
    Open();
    for (const auto& c : cases) {
        Status = c.Status;
        Refusal = c.Body;
        Enter("secret");
        Until("the refusal", [&] { return Ui->ModalShown(); });
        EXPECT_EQ(Ui->ModalText(), c.Text) << c.Status;
        EXPECT_TRUE(Ui->OkButton()->Interactable());
        Frame();
        // The message has to be gone before the next round, whose wait would otherwise be met by
        // the old one.
        Press(Key::Escape);
        EXPECT_FALSE(Ui->ModalShown());
    }
    EXPECT_EQ(Web.Queries().size(), std::size(cases));
    Status = 200;
    Type("Sifre", "secret");
    // Both calls come without a frame between them, so the second one meets a login still under
    // way. Five refusals and this login make six requests.
    for (int press = 0; press < 2; press++)
        Ui->MobileLogin("ayla");
    Reach(Screen::Select);
    EXPECT_EQ(Web.Queries().size(), std::size(cases) + 1) << "the second press asks nobody again";
}

TEST_F(MobileLogin, WhomTheLoginServerRefusesComesBackToTheForm)
{
    Open();
    // The service accepts the password, but the login server doesn't know this key. The refusal
    // therefore comes one step later than in the test above.
    WornKey = std::string(32, 'a');
    Enter("secret");
    Until("the refusal", [&] { return Ui->ModalShown(); });
    // Unlike after a lost connection, OK doesn't start another login here, so the count stays at
    // one.
    Click("Dugme_TAMAM");
    Rest();
    EXPECT_FALSE(Ui->ModalShown());
    EXPECT_EQ(Web.Queries().size(), 1u) << "nobody logs in again with the same account";
    WornKey.reset();
    Enter("secret");
    Reach(Screen::Select);
}

TEST_F(MobileLogin, LeavingEndsTheGame)
{
    Open();
    Enter("secret");
    Reach(Screen::Select);
    Ui->DoBegin();
    // Being in the world isn't enough: the map must be loaded and the entering over before the
    // player leaves.
    Until("the village", [&] { return Client->InTheWorld() && Client->MapLoaded && !Client->MapEntering(); });
    // PlayedGame::Ui is the game's own interface, a different member from the login screen's Ui
    // used above.
    PlayedGame::Ui->SystemMenu->ToLogin();
    Until("the end", [] { return Engine::Application::Quitting(); });
    // Quitting belongs to the whole program, so it is taken back for the tests that follow.
    Engine::Application::Reset();
}

TEST_F(MobileLogin, ExitOnTheCharacterScreenAsksFirst)
{
    Open();
    Enter("secret");
    Reach(Screen::Select);
    ZelkW5SystemMenuUi::BypassQuitConfirm = false;    // a test before this one may have ended the program
    // No is answered first, because after a yes the program is already ending and the question
    // couldn't be asked again.
    for (const bool answer : {false, true}) {
        Click("Cikis");
        Until("the question", [] { return ZelkW5Modal::IsOpen(); });
        // The connection stays on the character screen as long as the question is open.
        EXPECT_EQ(Client->Phase, Net::NetPhase::CharSelect);
        ZelkW5Modal::Current->Finish(answer);
        Frame();
        EXPECT_EQ(Engine::Application::Quitting(), answer);
    }
    Engine::Application::Reset();
}

TEST_F(MobileLogin, AStrangersCertificateGetsNoPassword)
{
    // With the trusted certificates swapped out, the one that the service shows is a stranger's.
    // They are shared by the whole program and have to be put back at the end.
    const std::string ours = std::exchange(Base::TrustedCertificates, std::string());
    Open();
    Enter("secret");
    Until("the refusal", [&] { return Ui->ModalShown(); });
    // The connection must fail before the request is sent: no query arrived, and so no password
    // did.
    EXPECT_TRUE(Web.Queries().empty());
    Base::TrustedCertificates = ours;
}

TEST_F(MobileLogin, ALineThatBreaksWhileAMapIsEnteredIsExplained)
{
    Open();
    Enter("secret");
    Reach(Screen::Select);
    Ui->DoBegin();
    // Waits for the entering to begin, not to end, so that the line breaks in the middle of it.
    Until("the way into the map", [&] { return Client->MapEntering(); });
    Frame();
    Server.Do([](auto& server) { server.DropAll(); });
    Until("the explanation", [&] { return Ui->ModalShown(); });
    EXPECT_TRUE(Ui->ModalText().starts_with("Bağlantı koptu")) << Ui->ModalText();
    // One break is counted once, although it hits both the connection and the map being entered.
    EXPECT_EQ(Ui->MobilKopmaSayisi, 1);
    Click("Dugme_TAMAM");
    Reach(Screen::Select);
}

TEST_F(MobileLogin, WhoIsThrownOutWhileAMapIsEnteredReadsWhy)
{
    Open();
    Enter("secret");
    Reach(Screen::Select);
    Ui->DoBegin();
    Until("the way into the map", [&] { return Client->MapEntering(); });
    // A second login with the same account makes the server throw out the first. The player must
    // read that reason and not the general text about a lost line.
    Visitor second(Visitor::To(Server, "ayla", "secret"));
    Until("the reason", [&] { return Ui->ModalShown(); });
    EXPECT_NE(Ui->ModalText().find("Hesabınıza başka bir yerden giriş yapıldı"), std::string::npos) << Ui->ModalText();
}

TEST_F(MobileLogin, ADeviceThatNobodyHoldsGoesItsWay)
{
    // Nothing is opened, typed or clicked in this test: name and password come from the arguments.
    // The account already has Umay in slot 0, and that slot is the one entered.
    Start({"-zelkMobilTest", "-zelkMobilOto", "-zelkMobilHesap", "ayla", "-zelkMobilSifre", "secret", "-zelkMobilAd", "Ece"});
    // Login, choice of character and loading of the map all fall into this one wait, so it gets a
    // limit of its own.
    Until("the village", [&] { return Client->InTheWorld() && Client->MapLoaded; }, 60);
    EXPECT_EQ(Client->EnteredSlot, 0);
}

/// What "./play ..." gives the client, without set-up and build.
std::vector<std::string> Played(const std::string& arguments)
{
    // The real start script runs in a temporary folder where stubs stand in for set-up, refresh,
    // cmake and the client. What it would pass to the client ends up in a file there.
    const Base::Files::TemporaryFolder home;
    const auto put = [&](const char* name, std::string_view script) {
        Base::Files::Write(home.At() / name, Base::Format("#!/bin/bash\n{0}\n", script));
        std::filesystem::permissions(home.At() / name, std::filesystem::perms::owner_all);
    };
    put("tools/setup", "");
    put("tools/refresh", "");
    put("cmake", "");
    // Writes each argument on a line of its own. The quoted "$@" keeps an argument with spaces in
    // one piece.
    put("build/bin/zelk", "printf '%s\\n' \"$@\" > words");
    std::filesystem::copy(TestData::SampleClient().parent_path().parent_path() / "play", home.At());
    // The folder comes first in PATH, so the script finds the stub cmake before an installed one.
    const std::string command = Base::Format("cd '{0}' && PATH=$PWD:$PATH ./play {1}", home.At().string(), arguments);
    EXPECT_EQ(std::system(command.c_str()), 0);
    const std::string words = Base::Files::Read(home.At() / "words");
    const auto lines = Base::SplitLines(words);
    return {lines.begin(), lines.end()};
}

TEST_F(LoginRun, WhoJoinsAServerOfThisMachineLogsInByName)
{
    Server.AddCharacter("ayla", "Umay", Profession::NvGongShou, 7);
    // The words come from the script itself, so this covers the way from its command line to the
    // form. They name a host and a port but no login service.
    std::vector<std::string> words = Played(Base::Format("-zelkHost 127.0.0.1 -zelkPort {0}", Server.Port()));
    EXPECT_FALSE(Settings::ZelkSettings::AutomationArgs(words)) << "the settings are kept";
    words.insert(words.end(), {"-zelkClient", TestData::SampleClient().string()});
    Engine::Application::SetArguments(words);
    Open();
    // An assertion, because the rest types into the form that belongs to this gate.
    ASSERT_EQ(Ui->Gate(), Net::ZelkLoginGate::Mobile);
    Type("Hesap", "ayla");
    Type("Sifre", "wrong");
    Press(Key::Return);
    Until("the refusal", [&] { return Ui->ModalShown(); });
    EXPECT_EQ(Ui->ModalText(), "Kullanıcı adı veya şifre yanlış!");
    Frame();
    Press(Key::Escape);
    Type("Sifre", "secret");
    Press(Key::Return);
    Reach(Screen::Select);
    EXPECT_EQ(Names(), "Umay");
    // This test stands on LoginRun, without the destructor of MobileLogin that does this for the
    // others.
    Net::ZelkLaunchHandoff::ResetForTests({});
}

TEST(MapDropTest, TheTextTellsWhatTheMapLacks)
{
    constexpr int64_t MiB = 1 << 20;
    const std::string again = " — TAMAM'a dokununca yeniden giriş yapılır.";
    // Left is what the map still lacks in bytes: 0 means complete, -1 that the catalogue doesn't
    // have it, and both are decided before Waits counts. 300 MB with 400 MB free still reads as
    // too little room, so more than the bare size is asked for. A free space of -1 isn't taken as
    // a lack, and the extra 9 bytes don't show in the 300 MB.
    struct {
        int64_t Left;
        bool Waits;
        int64_t Free;
        std::string Text;
    } const cases[] = {
        {0, true, 0, "Bağlantı koptu (Ova içeriği hazır)" + again},
        {-1, true, 0, "Bağlantı koptu: Ova içeriği bulunamadı (katalog)" + again},
        {300 * MiB, true, 400 * MiB, "Bağlantı koptu: Ova için 300 MB gerekli, yer yetersiz — yer açıp TAMAM'a dokun."},
        {300 * MiB + 9, true, -1, "Bağlantı koptu: Ova içeriği 300 MB — mobil veri onayı bekleniyor (Wi-Fi önerilir)" + again},
        {MiB, false, 900 * MiB, "Bağlantı koptu: harita içeriği indiriliyor (Ova, 1 MB). İndirme sürüyor" + again},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ZelkW5LoginUi::KopmaYazisi("Ova", c.Left, c.Waits, c.Free), c.Text);
}

// ---- the launcher's check

TEST_F(LoginRun, ALauncherFindsAReportAndTheProgramEnds)
{
    const Base::Files::TemporaryFolder folder;
    Engine::Application::SetArguments(
        {"-zelkClient", TestData::SampleClient().string(), "-zelkOyuncuKip", "-zelkLaunchProbe", folder.At().string()});
    Client->config->user = "a\"b\\c\n\td";
    Open();
    // Nobody clicks anything: with the probe argument the program writes its report and ends by
    // itself.
    Until("the end", [] { return Engine::Application::Quitting(); });
    Engine::Application::Reset();
    EXPECT_EQ(
        Base::Files::Read(folder.At() / "launch-probe.json"),
        R"({"screen":"Login","phase":"Idle","characters":0,"gate":"LauncherOnly","launcherOnly":true,)"
        R"("panelEverVisible":false,"failShown":false,"modal":"","user":"a\"b\\c \u0009d","keyLeft":false,"envKeyLeft":false})");
}

}
