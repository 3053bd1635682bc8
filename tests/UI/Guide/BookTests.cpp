/*
 * Plays the guide book inside a running game and reads back what its window shows. The fixture
 * waits for the guide's instance, and the tests then drive it through clicks, keys, taps or direct
 * calls such as Seek and SetQuery. Demos can be posed at a chosen step and moment, so moving
 * pictures are compared with fixed texts and places. The store and the status lookup are statics,
 * so they are set afresh before a test or put back after it.
 */
#include "Base/Errors.h"
#include "Base/Text.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "SelfTests/Hands.h"
#include "Stage/PlayedGame.h"
#include "UI/Guide/ZelkW5GuideHighlight.h"
#include "UI/Guide/ZelkW5GuideIntro.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideTargets.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Guide/ZelkW5GuideWin.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using Engine::Key;
namespace Content = ZelkGuideContent;
namespace Targets = ZelkW5GuideTargets;

namespace {

struct GuideBook : testing::Test {
    // The address given here is the start of the link that APageThatIsOffSaysSoAndKeepsItsLink
    // expects.
    explicit GuideBook(PlayOptions options = {.Arguments = {"-zelkGuideUrl", "https://site.invalid/rehber"}, .Season = false})
        : Played(std::move(options))
    {}

    PlayedGame Played;
    Ref<ZelkW5GuideUi> Guide;
    Ref<ZelkW5GuideWin> Book;

    void SetUp() override
    {
        // A new memory store for each test, so that pages marked as read in one do not change the
        // news marks or the introduction in the next.
        ZelkW5GuideUi::Store = std::make_shared<ZelkGuideMemoryStore>();
        ZelkW5GuideUi::UseTestIntroSwitch(true);
        ZelkW5GuideWin::SiteOpenForReal = false;
        Played.Until("the guide book", [] { return bool(ZelkW5GuideUi::Instance); });
        Guide = ZelkW5GuideUi::Instance;
        Book = Guide->Win;
    }
    // SetUp does not assign Status, so a lookup replaced by a test would otherwise stay for those
    // that follow.
    void TearDown() override { Content::Status = Content::DefaultStatus; }
    void Open(std::string_view page)
    {
        Guide->Open(page);
        Played.Wait(0.5f);
    }
    // Poses a demo and returns the box at the path below the stage's canvas. Steps count from 1
    // here and from 0 in Seek, so step 2 at 0.31 becomes Seek(1, 0.31). The topic is played anew
    // for each pose, and the path must exist, as the result is dereferenced unchecked.
    Box& Posed(const std::string& topic, int32_t step, float t, std::string_view path)
    {
        Book->Stage->Play(topic, "", {}, true);
        Book->Stage->Seek(step - 1, t);
        return *Box::Of(*Book->Stage->Canvas()->MyNode().FindChild(path));
    }
};

struct PhonesGuideBook : GuideBook {
    // Gives no guide address, which is why the test below finds no button to the site on a page
    // that has one in GuideBook.
    PhonesGuideBook() : GuideBook({.Phone = true, .Screen = Engine::Vec2{1600, 720}, .Season = false}) {}
};

}

TEST_F(GuideBook, EveryPageIsWholeAndEveryDemoPlays)
{
    EXPECT_EQ(Content::Current().Errors, std::vector<std::string>());
    for (const char* id :
         {"rehber", "zindanlar", "merkez", "kraliyet-alan", "kaplan-ejderha", "cehennem-arenasi", "veldran-sahnesi", "kaleler"})
        EXPECT_TRUE(Content::Current().Page(id)) << id;

    Open("");
    std::set<std::string> played;
    for (const GuidePage* page : ZelkW5GuideWin::Flat()) {
        SCOPED_TRACE(page->Id);
        // ClickNext must walk the pages in the order of Flat. Once the two are out of step the
        // remaining checks would judge the wrong page, so this one ends the test.
        ASSERT_EQ(Book->Page, page);
        EXPECT_TRUE(TalvorTexts::Art(page->Section->Icon));
        EXPECT_TRUE(page->Show.empty() || Targets::Rect(page->Show));
        // Plain writes an unbound key as a dash too, so this catches both a dash in the text and a
        // mark whose key has no label.
        for (const std::string_view text : Content::AllTexts(*page))
            EXPECT_FALSE(Base::Contains(Content::Plain(text), "—")) << text;
        EXPECT_EQ(Book->Stage->ArtShown(), !page->Art.empty());
        // Each step is looked at in eleven moments, from 0.0 to 1.0, because a label may be cut
        // off or show an unfilled placeholder for just a part of the movement.
        for (int32_t step = 0; step < Book->Stage->StepCount(); step++)
            for (int32_t tenths = 0; tenths <= 10; tenths++) {
                Book->Stage->Seek(step, float(tenths) / 10);
                played.insert(page->Anim);
                for (const Ref<Label>& label : Book->MyNode().All<Label>())
                    ASSERT_FALSE(label->CutOff() || Base::Contains(label->Text(), "W5.") || Base::Contains(label->Text(), "{0"))
                        << label->Text();
            }
        EXPECT_EQ(Book->Stage->StepCount(), int32_t(page->Steps.size()));
        Book->ClickNext();
    }
    // A set, so pages that share a demo count once and a page without steps adds nothing.
    EXPECT_EQ(played.size(), 31u);
}

TEST_F(GuideBook, DemosShowWhatTheirTablesSay)
{
    Open("");
    const struct {
        const char* Topic;
        int32_t Step;
        float T;
        const char *Path, *Text;
    } texts[] = {
        {"launcher", 1, 0.25f, "Launcher/Hesap/Yazi", "al"},
        {"rehber", 2, 0.31f, "Pencere/Arama/Yazi", "Kuşa"},
        {"ticaret", 2, 0.475f, "Ticaret/Para", "Altın 4.375"},
        {"market", 3, 0.4f, "Onay/Adet/Yazi", "2"},
        {"hazir", 2, 0.5f, "Hazir/Saniye", "19"},
        {"gorevpano", 2, 0.3f, "Merkez/Satir0/N", "57/60"},
        {"kusatma", 3, 1, "Sayac/Y", "Kuşatma başlıyor  00:39"},
    };
    for (const auto& pose : texts)
        EXPECT_EQ(Posed(pose.Topic, pose.Step, pose.T, pose.Path).Find<Label>()->Text(), pose.Text) << pose.Topic;

    const struct {
        const char* Topic;
        int32_t Step;
        float T;
        const char* Path;
        Vec2 At;
    } places[] = {
        {"hareket", 3, 0.5f, "Kahraman", {660, 154}}, {"kamera", 3, 1, "Harita/Parsomen/Ben", {174, 54}},
        {"savas", 2, 0.7f, "Hasar1", {560, 103}},     {"otobot", 2, 1, "Kahraman", {630, 190}},
        {"otobot", 3, 0.6f, "Kahraman", {510, 230}},  {"tezgah", 3, 0.6f, "Alici", {399, 200}},
    };
    for (const auto& pose : places) {
        const Vec2 at = Posed(pose.Topic, pose.Step, pose.T, pose.Path).Position();
        // Positions count y upwards and the table counts it downwards, so a box at (660, -154)
        // matches {660, 154}.
        EXPECT_LT((Vec2{at.X, -at.Y} - pose.At).Length(), 0.5f) << pose.Topic;
    }
    EXPECT_EQ(Posed("sesli", 3, 0.5f, "Veldran/Uye1/Konusma").Find<Image>()->Color().A, 0.9f);
    EXPECT_EQ(Posed("veldranpencere", 3, 0.5f, "Veldran/Uye1/Konusma").Find<Image>()->Color().A, 0);

    for (const char* faulty : {"blob A: 1", "box A: 1, 2, 3", "box A: 0, 0, 1, 1, gol", "group A: 0, 0, 1, 1; alpha 1",
                               "let a: 1 | 2", "let a: S(1)", "let a: (1"})
        EXPECT_THROW(ZelkW5GuideDemos::BuildTable(faulty, Book->Stage->Canvas()), Base::DataFormatError) << faulty;
}

TEST_F(GuideBook, StepsFollowEachOtherAndAChipJumps)
{
    Played.Press(Key::H);
    // A round takes 0.5 + 2.6 = 3.1 seconds, so the looks fall at 0.5, 3.6, 6.7 and 9.8 seconds
    // after the key. The last one expects step 0 again, since the demo starts over after its third
    // step.
    for (const int32_t step : {0, 1, 2, 0}) {
        Played.Wait(0.5f);
        EXPECT_EQ(Book->Stage->Step(), step);
        Played.Wait(2.6f);
    }
    Played.Click("W5Rehber/Cip2");
    EXPECT_EQ(Book->Stage->Caption(), Content::Rich(Book->Page->Steps[2]).Source());
    Played.Press(Key::H);
    EXPECT_FALSE(Book->IsShown());
}

TEST_F(GuideBook, ThePlayerSearchesAndReads)
{
    Played.Wait(0.3f);    // while nothing stirs, it looks only now and then
    EXPECT_EQ(Guide->RadarDot->Count, 1);
    Played.Click("Dugme_Rehber");
    Played.Wait(0.5f);
    EXPECT_TRUE(Book->RowNew("lonca"));

    Played.Click("W5Rehber/Arama");
    Played.Press(Key::H);
    ASSERT_TRUE(Book->IsShown()) << "a letter typed is no key of the book";
    Played.Type("KUŞATMA");
    Played.Click("W5Rehber/Liste/Satir0");
    EXPECT_EQ(Book->Page->Id, "kaleler");
    Book->SetQuery("qqzz");
    EXPECT_TRUE(Book->EmptyShown() && Base::Contains(Book->EmptyText(), "qqzz"));

    Book->SetQuery("");
    // One page seen ends the news of the row, but the row counts as read only after the previous
    // page has been shown as well.
    Played.Click("W5Rehber/Nokta1");
    EXPECT_FALSE(Book->RowNew("lonca") || Book->RowRead("lonca"));
    Played.Click("W5Rehber/Onceki");
    EXPECT_TRUE(Book->RowRead("lonca"));
    Played.Press(Key::Escape);
    Played.Wait(0.5f);
    EXPECT_FALSE(Book->IsShown());
    EXPECT_EQ(Guide->RadarDot->Count, 0);
    Open("no such page");
    EXPECT_EQ(Book->Page->Id, "veldran-penceresi");
}

TEST_F(PhonesGuideBook, AFingerTurnsThePagesWithoutScrolling)
{
    Open("launcher");
    Played.Play(SelfTests::Hands::Tap("W5Rehber/Sonraki"));
    EXPECT_EQ(Book->Page->Id, "ekran");
    Played.Play(SelfTests::Hands::Tap("W5Rehber/Onceki"));
    EXPECT_EQ(Book->Page->Id, "launcher");
    Open("sezon-karti");
    EXPECT_FALSE(Book->SiteShown()) << "no page on the web is known";
}

TEST_F(GuideBook, APageThatIsOffSaysSoAndKeepsItsLink)
{
    Open("sezon-karti");
    EXPECT_TRUE(Base::Contains(Book->BodyText(), "henüz açık değil"));
    EXPECT_FALSE(Book->ShowShown());
    Played.Click("W5Rehber/Sitede");
    EXPECT_EQ(ZelkW5GuideWin::LastSiteUrl, "https://site.invalid/rehber#rehber-sezon-karti");

    Content::Status = [](GuideFeature) { return Content::TalvorAvail::Enabled; };
    Played.Frame();
    EXPECT_TRUE(Book->RowNew("etkinlikler"));
    Played.Click("W5Rehber/TanitimAnahtari");
    EXPECT_FALSE(Book->RowNew("etkinlikler") || Book->IntroSwitchOn());
}

TEST_F(GuideBook, ShowOpensAWindowOrPointsAtAControl)
{
    Open("rehber");
    Played.Click("W5Rehber/Goster");
    EXPECT_FALSE(Book->IsShown());
    EXPECT_EQ(Targets::LastRect, Played.Find("Dugme_Rehber"));
    EXPECT_EQ(ZelkW5GuideBalloon::Other->Text(), "Bu rehber: burada");
    Played.Wait(5.5f);
    const Box& frame = Played.See("W5RehberVurgu");
    // Both points go through the camera of the highlight's canvas, so they can be compared in
    // pixels. The highlight is still centred on the control 5.5 seconds after the click, and a
    // second later it must be gone.
    EXPECT_LT((frame.ToScreen({}, frame.CanvasCamera())
               - Targets::LastRect->ToScreen(Targets::LastRect->Area().Center(), frame.CanvasCamera()))
                  .Length(),
              1);
    Played.Wait(1);
    EXPECT_FALSE(Played.Find("W5RehberVurgu"));

    EXPECT_EQ(Targets::Run("radar.Sezon", ""), "yok");
    EXPECT_EQ(Targets::Run("pencere.kaleler", ""), "pencere");
    EXPECT_EQ(Targets::Run("pencere.ayarlar_tuslar", ""), "pencere");
    EXPECT_EQ(ZelkW5SettingsUi::Instance->Tab, ZelkW5SettingsUi::TabKeys);
}

TEST_F(GuideBook, TheDungeonsWindowOpensItsPageOnTop)
{
    // The fixture starts without a season. Its list is requested and arrives later, so the window
    // is opened only once DungeonsOn holds.
    Played.Command(".talvor ac");
    Talvor::ZelkTalvorEvents::Get()->RequestList();
    Played.Until("the season counts the dungeons", [] { return Talvor::ZelkTalvorEvents::Get()->DungeonsOn(); });
    Played.Command(".fb");
    Played.Wait(1);
    // The search starts at the parent of TakimlaGir, so it finds this window's own Rehber and not
    // a node of that name elsewhere.
    Played.Click(*Box::Of(*Played.See("TakimlaGir").Parent()->MyNode().FindChild("Rehber")));
    Played.Wait(0.5f);
    ASSERT_TRUE(Book->IsShown());
    EXPECT_EQ(Book->Page->Id, "zindanlar");
    Played.Click("W5Rehber/Onceki");
    EXPECT_EQ(Book->Page->Id, "canta-donanim");
}

TEST_F(GuideBook, ANewPlayerGetsAHintAndTheIntroductionLeadsIntoTheBook)
{
    Played.Wait(7);
    EXPECT_TRUE(Played.Find("RehberNabiz"));
    Played.Wait(21);
    EXPECT_FALSE(Played.Find("RehberNabiz"));

    Guide->ShowIntro();
    Played.Wait(0.5f);
    // Showing the introduction is enough to mark it in the store; it need not be closed first.
    EXPECT_FALSE(Content::IntroDue(ZelkW5GuideUi::Store.get(), true));
    Played.Click("RehberiAc");
    EXPECT_FALSE(Guide->Intro->IsShown());
    EXPECT_EQ(Book->Page->Id, "rehber");
}

}
