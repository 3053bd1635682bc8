/*
 * Follows the download of map content that a phone lacks before its player may enter.
 * ZelkW5CoreContent holds the state, ZelkW5DownloadPanel turns it into titles, numbers and
 * buttons, and a local content server delivers the files. The fixture's Frame drives both by hand,
 * the content first and the panel after it, so that the panel shows the state of the same frame.
 * The tests press the panel's buttons, change the network or spoil a file and wait for the state
 * that follows.
 */
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Start/ZelkAndroidClientData.h"
#include "Game/Texts/ZelkUiText.h"
#include "TestData/ContentServer.h"
#include "UI/Login/ZelkW5DownloadPanel.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Theme.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Zelk;
using namespace Zelk::UI;

namespace {

namespace Content = Icerik::ZelkIcerik;
using State = ZelkW5CoreContent::Cekirdek;

/// A phone that lacks all maps, with the panel over its select screen.
class DownloadPanelTest : public testing::Test, public TestData::ContentServer, public Base::Subscriber {
protected:
    static void SetUpTestSuite()    // what is read only once comes from the game's own files
    {
        // GoogleTest runs this before it builds the first fixture, and so before a content server
        // of a test is there.
        ZelkW5Kit::Load();
        ZelkW5Theme::Current();
        ZelkUiText::T("W5.COMMON.OK");
    }

    DownloadPanelTest()
    {
        Engine::Application::PretendMobile(true);
        // With 2 the download begins unasked; with 1, as a test below shows, mobile data needs the
        // player's consent first.
        Content::AgTest = 2;
        Begin->Add<Label>()->SetText("OYUNA GİR");
        Core->Enter.Subscribe<&DownloadPanelTest::Enter>(this);
        Panel->Serve(Core, Begin->Add<Button>(), Box::Create("Plaka", &Paper->Box(), {.Position = {0, 104}}));
    }
    ~DownloadPanelTest() override
    {
        // All of these are static and would otherwise change the next test, such as a consent
        // already given.
        Content::AgTest.reset();
        Content::MobilVeriIzni = false;
        Game::ZelkAndroidClientData::MedyaKullaniciDurdur = false;
        ZelkW5CoreContent::SahteIndirme = -1;
        Engine::Application::PretendMobile(false);
    }
    void Enter() { Entered++; }

    // The sleep gives the transfer real time, while the game's clock moves on by 0.05 seconds.
    // Follow comes first, so that a change of Slot counts in the same frame.
    void Frame()
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Engine::World::Frame(0.05f);
        Core->Follow(Slot, -1, "");
        Core->CekirdekTick(true);
        Panel->IndirmePaneli(true);
    }
    // Runs one more frame after the state is reached, so that the panel has caught up, and then
    // checks that the state still holds.
    bool Reach(State state)
    {
        for (int i = 0; i < 4000 && Core->State() != state; i++)
            Frame();
        Frame();
        return Core->State() == state;
    }
    void Press(const char* button) const { Paper->MyNode().FindDeep(button)->Find<Button>()->Press(); }
    // A hidden button reads as empty, so tests can join two labels and see from the result which
    // ones are shown.
    std::string Reads(const char* button) const
    {
        const Ref<Node> key = Paper->MyNode().FindDeep(button);
        return key->ActiveSelf() ? key->FindChild("Yazi")->Find<Label>()->ShownText() : "";
    }

    const Ref<Canvas> Paper = Canvas::Create("Canvas");
    const Ref<Box> Begin = Box::Create("Dugme_Gir", &Paper->Box());
    const Ref<ZelkW5CoreContent> Core = Paper->MyNode().Add<ZelkW5CoreContent>();
    const Ref<ZelkW5DownloadPanel> Panel = Paper->MyNode().Add<ZelkW5DownloadPanel>();
    // Tests change Slot to choose another character; Entered counts how often Enter was raised.
    int Slot = 0, Entered = 0;
};

}

TEST_F(DownloadPanelTest, WhoWantsToEnterDoesSoOnceAllIsThere)
{
    Frame();
    EXPECT_EQ(Core->State(), State::Iniyor);
    // Asking while content is missing is also the player's wish to enter, which Enter answers once
    // the download is done.
    EXPECT_FALSE(Core->MayEnter());
    ASSERT_TRUE(Reach(State::Tamam));
    EXPECT_EQ(Entered, 1);
    EXPECT_TRUE(Core->CekirdekHazir() && Core->MayEnter());
    EXPECT_FALSE(Panel->DlPanelShown());
    EXPECT_EQ(Panel->BeginLabel(), "OYUNA GİR");

    Core->MapDropped(Marsh);    // that map, too
    EXPECT_FALSE(Core->MayEnter());
    Slot = 1;
    Frame();
    ASSERT_TRUE(Reach(State::Tamam));
    EXPECT_EQ(Entered, 1) << "somebody else was chosen";
    // The map still came in full. Choosing another character dropped the wish to enter, not the
    // download.
    EXPECT_EQ(Content::Planla({Marsh}).Kalan(), 0);
}

TEST_F(DownloadPanelTest, PlayersPauseCancelAndResume)
{
    Frame();
    EXPECT_EQ(Panel->DlTitle(), "Oyun içeriği denetleniyor…");
    EXPECT_EQ(Reads("Dugme1") + Reads("Dugme2"), "DURAKLATİPTAL");
    EXPECT_FALSE(Begin->Find<Button>()->Interactable());
    // A pause during the check must hold as well, so the download doesn't start after it.
    Press("Dugme1");    // while it still checks
    ASSERT_TRUE(Reach(State::Iptal));
    EXPECT_EQ(Panel->DlTitle(), "İndirme duraklatıldı");
    EXPECT_EQ(Reads("Dugme1") + Reads("Dugme2"), "SÜRDÜRİPTAL");
    EXPECT_GT(Content::Planla({Town}).Kalan(), 0) << "nothing came";
    // Pausing and cancelling share the state Iptal. The title and the buttons tell them apart: a
    // cancelled download can be started again but has nothing more to cancel.
    Press("Dugme2");
    Frame();
    EXPECT_EQ(Panel->DlTitle(), "İndirme durduruldu");
    EXPECT_EQ(Reads("Dugme1") + Reads("Dugme2"), "İNDİR");
    Press("Dugme1");
    EXPECT_TRUE(Reach(State::Tamam));
}

TEST_F(DownloadPanelTest, MobileDataNeedsThePlayersWord)
{
    Content::AgTest = 1;
    ASSERT_TRUE(Reach(State::Onay));
    EXPECT_TRUE(Panel->DlTitle().starts_with("İndirilecek oyun içeriği: "));
    EXPECT_EQ(Panel->DlInfo(), "Mobil veri kullanılacak — Wi-Fi önerilir");
    EXPECT_EQ(Panel->BeginLabel(), "ONAY BEKLİYOR");
    Press("Dugme1");
    EXPECT_TRUE(Reach(State::Tamam));
}

TEST_F(DownloadPanelTest, ABrokenDownloadIsTriedAgainByThePlayer)
{
    const TestData::ContentPackage::File& file = Package.Bundles()[1];
    // One file of the package fails, and that is enough to bring the whole download to Hata.
    Serve(file, {.Status = 503});
    ASSERT_TRUE(Reach(State::Hata));
    EXPECT_EQ(Panel->DlTitle(), "İçerik indirilemedi");
    EXPECT_EQ(Reads("Dugme1"), "YENİDEN DENE");
    // The file has to be good again before the press, or the new try would fail like the first.
    Serve(file);
    Press("Dugme1");
    EXPECT_TRUE(Reach(State::Tamam));
}

TEST_F(DownloadPanelTest, ADownloadCanBePretended)
{
    ZelkW5CoreContent::SahteIndirme = 37;
    Frame();
    EXPECT_EQ(Panel->DlTitle(), "Oyun içeriği indiriliyor");
    // 37 % of 566 MB is 209 MB. The remaining 357 MB take about 149 seconds at 2.4 MB/s, which is
    // 2 minutes and 29 seconds.
    EXPECT_EQ(Panel->DlInfo(), "209 / 566 MB  ·  2,4 MB/s  ·  ~2 dk 29 sn kaldı");
    EXPECT_FLOAT_EQ(Panel->DlBar(), 0.37f);
    EXPECT_EQ(Panel->BeginLabel(), "İNDİRİLİYOR %37");
    ZelkW5CoreContent::SahteIndirme = 100;
    Frame();
    EXPECT_FALSE(Panel->DlPanelShown());
    EXPECT_TRUE(Begin->Find<Button>()->Interactable());

    // Values are held to 0 to 100. Text that isn't a number gives -1, the value at which nothing
    // is pretended.
    const std::pair<const char*, float> arguments[] = {{"37.5", 37.5f}, {"900", 100}, {"-3", 0}, {"x", -1}};
    for (const auto& [text, percent] : arguments) {
        Engine::Application::SetArguments({"-zelkSahteIndirme", text});
        EXPECT_EQ(ZelkW5CoreContent::SahteArg(), percent) << text;
    }
}

TEST(DownloadTextTest, SizesAndTimesSpeakThePlayersLanguage)
{
    using Panel = ZelkW5DownloadPanel;
    // This is a hair below 99.9 MB, so the value is rounded and not cut off. At 100 the decimal
    // goes.
    EXPECT_EQ(Panel::Mb1(104'752'742), "99,9");
    EXPECT_EQ(Panel::Mb1(100 << 20), "100");
    // Seconds are rounded up before they are split, so 59.2 becomes a full minute. A time that is
    // negative, infinite or not a number gives no text.
    const std::pair<double, const char*> cases[] = {
        {59.0, "~59 sn kaldı"}, {59.2, "~1 dk 00 sn kaldı"}, {3600, "~1 sa 00 dk kaldı"}, {-1, ""}, {INFINITY, ""}, {NAN, ""}};
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(Panel::Sure(seconds), text);

    ZelkUiText::SetLanguage("en");
    EXPECT_EQ(Panel::Mb1(104'752'742), "99.9");
    EXPECT_EQ(Panel::Sure(59.2), "~1 min 00 s left");
    // The language holds for the whole program, so it is set back for later tests.
    ZelkUiText::SetLanguage(ZelkUiText::Default);
}
