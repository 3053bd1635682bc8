/*
 * Plays the forge of the client against a running game: panels are opened, items put in, buttons
 * clicked, and then the notices, the modules' results, the money and the bag are checked.
 * AtTheForge owns the game and the smith's stage, and BothForges adds a parameter that runs the
 * same steps in the modern and the legacy window. A typical test takes a set of samples, opens a
 * panel by a server message, puts items in and reads what came of it. Items lying in the window
 * are missing from the bag's count, so many checks close the window or take the product back
 * first. Rolls set by a command make chance repeatable.
 */
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "SelfTests/Hands.h"
#include "Server/Items/Bag.h"
#include "Stage/AtTheSmith.h"
#include "Stage/Heard.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Forge/ZelkW5FirstOpGuide.h"
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "UI/Hud/ZelkW5BoostIcons.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/W5Fx/ZelkW5UiHox.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Server::Smith;
using Engine::Key;
using Things = AtTheSmith;

namespace {

// Holds one played game per test, since googletest builds a new fixture for each. The static
// helpers read the client's own singletons, so they show what the player would see and not the
// server's rows. They are meaningful only while Game lives.
class AtTheForge : public testing::Test {
protected:
    // The argument picks the generation of the windows before the game starts. Plain TEST_F tests
    // take the default and so play with the modern one.
    explicit AtTheForge(bool legacy = false) : Game({.LegacyHud = legacy}) {}

    static ZelkW5ZtlUi& Window() { return *ZelkW5ZtlUi::Instance; }
    // Counts what lies in the bag at this moment. A ring that was put into the window counts as 0
    // until it is given back, which several tests use to prove where an item is.
    static int32_t Count(int32_t kind) { return ZelkZtlUi::RefMod()->Items.CountInBag(kind); }
    static int64_t Money() { return ZelkZtlUi::RefMod()->Money(); }
    // Gives the key of the newest notice. The list must not be empty, so call it only after a step
    // that raises a notice. An older notice stays the newest if a later step says nothing.
    static std::string Told() { return ZelkUiNotify::Recent().back().TextKey; }

    // Returns the step number of the guide's balloon, or -1 when neither is shown. Current is
    // looked at before Other, so it wins if both are visible.
    static int32_t Balloon()
    {
        for (const auto& balloon : {ZelkW5GuideBalloon::Current, ZelkW5GuideBalloon::Other})
            if (balloon && balloon->IsShown())
                return balloon->Data();
        return -1;
    }

    /// As the server does it, without a talk and so without a guide.
    void Open(uint16_t panel)
    {
        // The panel number is captured by value and the message goes the normal way to the client,
        // hence the wait of a second before a test looks at the window. Sent while the forge is
        // open, such a message closes it.
        Game.OnServer([panel](Server::Player& player) { player.Send(Protocol::Game::FeatureWire::OpenPanel(panel, 0)); });
        Game.Wait(1);
    }

    PlayedGame Game;
    // Built from Game, so it has to stay declared after it: members are initialised in the order
    // of their declaration and destroyed in the reverse order.
    AtTheSmith Smith{Game};
};

/// What both generations do alike. Their buttons have names of their own.
class BothForges : public AtTheForge, public testing::WithParamInterface<bool> {
protected:
    // A parameter of true means the legacy window. The other helpers of this class ask GetParam()
    // again instead of keeping a copy.
    BothForges() : AtTheForge(GetParam()) {}

    void Click(const char* modern, const char* legacy)
    {
        // The path starts with the name of the window, so a button of the same name elsewhere
        // can't be hit. \"Kapat\" becomes \"W5Ztl/Kapat\" or \"ZtlPenceresi/Kapat\".
        Smith.Click(GetParam() ? std::string("ZtlPenceresi/") + legacy : std::string("W5Ztl/") + modern);
    }
    // For steps that the modern window asks about in a box of its own. The legacy window acts on
    // the first click, so there the method ends after it.
    void ClickAndConfirm(const char* modern, const char* legacy)
    {
        Click(modern, legacy);
        if (GetParam())
            return;
        Smith.Click("W5ZtlOnay/Tamam");
        // The box can stay up after an answer so that the step can be repeated. It is dismissed
        // here, or it would still be in the way of the next click.
        if (Window().ConfirmBox()->Shown())
            Smith.Click("W5ZtlOnay/Iptal");
    }
    void Close() { Click("Kapat", "Kapat"); }
};
// Bool() yields false and true, so each TEST_P runs twice. The last argument turns the parameter
// into a readable suffix for the test's name.
INSTANTIATE_TEST_SUITE_P(, BothForges, testing::Bool(), [](const auto& each) { return each.param ? "Legacy" : "Modern"; });

TEST_P(BothForges, RefiningSucceedsFailsAndIsRefused)
{
    // The sum at the end is made of three paid attempts: 20 for 0→1, 25 for 1→2 and 30 for the
    // failure at 2→2, together 75. The click with too few crystals must cost nothing, or the sum
    // would not fit.
    Smith.Take("refine");
    Game.Command(".ztl roll 1");
    const float defence = ZelkZtl::BaseEffects(Things::InBag(Things::Helm)).at(0).Value;
    const int64_t money = Money();
    Open(ZelkZtl::PanelUpdate);
    Smith.Put({Things::Helm, Things::Crystal, Things::Crystal});
    Click("Geliştir", "Arıt");
    EXPECT_EQ(Told(), "66489:A.42");
    Smith.Put({Things::Crystal});
    Click("Geliştir", "Arıt");
    EXPECT_EQ(Game.Modules().Ztl->LastResult.value().ToString(), "arıtma {1} : arıtma 0→1, ücret 20");

    Game.Command(".ztl give 423129 3");    // 18 is sure for the second level, but hopeless for the third
    Smith.Put({Things::Crystal + 1, Things::Crystal + 1, Things::Crystal + 1});
    Click("Geliştir", "Arıt");
    Game.Command(".ztl give 423129 2");
    Smith.Put({Things::Crystal, Things::Crystal + 1, Things::Crystal + 1});
    // The modern page shows the numbers and the legacy one a word for the same chance, so each
    // generation has its own text to look for. It is read before the click, while the crystals
    // still lie in the window.
    EXPECT_NE(Game.Read(GetParam() ? "Aritma" : "Yukselt").find(GetParam() ? "22 / 27 · başarı %23.8" : "Orta"),
              std::string::npos);
    Click("Geliştir", "Arıt");
    EXPECT_EQ(Game.Modules().Ztl->LastResult->ToString(), "arıtma {2} : arıtma 2→2, ücret 30");

    Close();
    // Read after closing, when the helm is back in the bag. The failed attempt at the third level
    // must have left it at level 2.
    const auto helm = Things::InBag(Things::Helm);
    EXPECT_EQ(ZelkZtl::RefineLevelOf(helm), 2);
    EXPECT_GT(ZelkZtl::BaseEffects(helm).at(0).Value, defence);
    EXPECT_EQ(Count(Things::Crystal), 5);
    EXPECT_EQ(Money(), money - 75);

    Open(ZelkZtl::PanelUpdate);
    Smith.Put({Things::Helm, Things::Crystal, Things::Crystal});
    Close();
    // Looks at the count of one stack and not at the sum over the bag. Two crystals returned as a
    // stack of their own would give the right sum but fail here.
    EXPECT_EQ(Things::InBag(Things::Crystal)->Count, 5) << "they go back onto the others";
}

TEST_P(BothForges, ADoubleClickRefinesOnce)
{
    Smith.Take("refine");
    Open(ZelkZtl::PanelUpdate);
    Smith.Put({Things::Helm, Things::Crystal, Things::Crystal, Things::Crystal});
    // Taken after the items are in place, so the difference below holds nothing but the price of
    // refining. The first level costs 20; two paid attempts would take more.
    const int64_t money = Money();
    const SelfTests::Hands::Spot refine(GetParam() ? "ZtlPenceresi/Arıt" : "W5Ztl/Geliştir");
    for (int press = 0; press < 2; press++) {
        Game.Play(SelfTests::Hands::Click(refine));
        Game.Settle();    // the answer comes in between
    }
    EXPECT_EQ(Money(), money - 20);
    EXPECT_FALSE(Told().ends_with(":A.41")) << "a success isn't followed by the news that crystals are missing";
}

TEST_F(AtTheForge, EachLevelGivesMoreThanTheOneBelow)
{
    constexpr std::pair<int32_t, float> defences[] = {{5, 32}, {6, 33}, {7, 34}, {8, 35}, {9, 40}};
    Game.OnServer([&](Server::Player& player) {
        // The cuff is made on the server and never added to the bag. The same item is refined
        // upwards through the levels, so each value must replace the one before and not add to it.
        Server::Item cuff = Server::Bag::New(player.World.Rows, Things::Cuff);
        for (const auto& [level, defence] : defences) {
            Server::Smith::Refine(player, cuff, level);
            // Exact comparison is fine here, as these small whole numbers have an exact float
            // form. The steps are 1 from level 5 to 8, then 5 for level 9.
            EXPECT_EQ(cuff.EffectValue[0], defence) << level;
        }
    });
}

TEST_P(BothForges, BootsAreIdentifiedSealedAndDecomposed)
{
    Smith.Take("identify");
    Game.Command(".ztl give 424739 15");
    Game.Command(".ztl give 424738 5");
    Open(ZelkZtl::PanelCompound);
    // Boots that haven't been identified are refused by the sealing page. The notice is checked
    // before the tab is changed, because identifying them raises notices too.
    Smith.Put({Things::Boots});
    EXPECT_EQ(Told(), "92576:V.31");

    Click("Sekme_bn_func12", "SekmeTanimlama");
    Smith.Put({Things::Boots});
    Click("Tanımla", "Tanımla");
    EXPECT_EQ(Game.Modules().Repair->LastIdentify.value().Cost(), 300);
    EXPECT_EQ(Game.Modules().Repair->LastIdentify->NewEffects.size(), 5u);
    // The second click on the same boots must end in a notice and not in another payment of 300.
    Click("Tanımla", "Tanımla");
    EXPECT_EQ(Told(), "25354:N.21");

    Click("Sekme_bn_func1", "SekmeMuhurleme");
    // The neighbouring kind is put in first to show that the page turns it away. The boots stay in
    // place, so afterwards only the right stone has to be added.
    Smith.Put({Things::Boots, Things::SealStone - 1});
    EXPECT_EQ(Told(), "9442:V.34");
    Smith.Put({Things::SealStone});
    Click("Tek", "Dönüştür");
    Click("Toplu", "Hepsini dönüştür");
    std::vector<std::array<int64_t, 4>> rounds;
    for (const auto& result : Game.Modules().Ztl->History)
        rounds.push_back({result.Code, result.ColorAfter, result.RoundsAfter, result.Cost});
    // The single click gives code 1, which brings colour 1 with no further rounds. The batch adds
    // two entries with code 11, where the colour stays and the rounds go 0→1→2. Each entry costs
    // 140.
    EXPECT_EQ(rounds, (decltype(rounds){{1, 1, 0, 140}, {11, 1, 1, 140}, {11, 1, 2, 140}}));

    const Heard heard;
    Click("Sekme_bn_func0", "SekmeAyristirma");
    // Changing the page has put the boots back into the bag, so they can be found there and carry
    // the colour they got from sealing.
    EXPECT_EQ(ZelkZtl::ColorOf(Things::InBag(Things::Boots)), 1);
    Smith.Put({Things::SealStone - 1});
    Click("Ayır", "Ayrıştır");
    EXPECT_EQ(Told(), "1378:I.AYRISTIRMA.SONUC");
    Click("Geri", "Çantaya al");
    Smith.Put({Things::Boots});
    Click("Ayır", "Ayrıştır");
    EXPECT_EQ(heard.Count(Audio::ZelkAudio::UiDecompose), 0) << "they are sealed, so it asks";
    // The question about sealed boots comes in the shared message box and not in the forge's own
    // one, so ClickAndConfirm doesn't reach it. BoxButton(true) is the one that agrees.
    Game.Click(*Engine::Ui::Box::Of(ZelkMsgBallUi::BoxButton(true)->MyNode()));
    Game.Settle();
    Game.Wait(1);
    EXPECT_EQ(heard.Count(Audio::ZelkAudio::UiDecompose), 1) << "not for what was refused";
    Click("Geri", "Çantaya al");
    EXPECT_EQ(Count(Things::Boots), 0);
    EXPECT_EQ(Count(Things::Ore), 2);
}

TEST_P(BothForges, ACardIsSetUpgradedAndTakenOut)
{
    // Asks the module anew at each call, because the card in hole 1 comes and goes while the test
    // runs. Empty means that nothing is set there.
    const auto card = [] { return ZelkZtlCard::CardAt(ZelkZtlUi::CardMod()->Main(), 1); };
    Smith.Take("card");
    Open(ZelkZtlCard::Panel);
    Smith.Put({Things::Ring, Things::Card});
    // The second hole is opened before the card goes into the first, so that the ring ends with
    // two holes and one card.
    ClickAndConfirm("DelikIslem2", "Delik aç");
    ClickAndConfirm("DelikIslem1", "Kak");
    ASSERT_TRUE(card());
    EXPECT_EQ(ZelkZtlCard::CardEffects(card()), (std::vector<Ztl::SlotEffect>{{16, 73, 20}, {17, 700, 25}}));

    // A roll of 1 lets two upgrades succeed, and 100 makes the next two fail, the last of them
    // with a blessing. Taken together they leave the card one step above the one put in, which the
    // count of Card + 1 confirms at the end.
    Game.Command(".ztl croll 1");
    ClickAndConfirm("DelikYukselt1", "Yükselt");
    ClickAndConfirm("DelikYukselt1", "Yükselt");
    Game.Command(".ztl croll 100");
    ClickAndConfirm("DelikYukselt1", "Yükselt");
    EXPECT_EQ(Told(), "92215:13906/4");
    Click("Kutsama", "Kutu");
    ClickAndConfirm("DelikYukselt1", "Yükselt");
    EXPECT_EQ(Told(), "90847:13906/4");
    EXPECT_EQ(ZelkZtlUi::CardMod()->BlessingLeft, 4);
    // HoleState exists for the modern window alone. The three texts stand for a filled hole that
    // can be emptied or upgraded, an open one that takes a card, and one still locked.
    if (!GetParam())
        EXPECT_EQ(Window().HoleState(1) + " " + Window().HoleState(2) + " " + Window().HoleState(3),
                  "kaldir+yukselt yerlestir soket+kilit");

    ClickAndConfirm("DelikIslem1", "Sök");
    Close();
    EXPECT_EQ(Count(Things::Card + 1), 1);
    // Taking the card out must not close the holes: the ring keeps both of them.
    EXPECT_EQ(ZelkZtlCard::HolesOf(Things::InBag(Things::Ring)), 2);
}

TEST_P(BothForges, CrystalsAreComposedUpgradedAndInfused)
{
    // Kinds of crystals follow each other by level, so the level is the distance from the first
    // kind plus one: Crystal gives 1 and Crystal + 6 gives 7. value() throws if there is no result
    // yet, which fails the test.
    const auto product = [] {
        return ZelkZtlUi::CryMod()->LastResult.value().ProductAfter - Things::Crystal + 1;
    };    // its level
    Smith.Take("cry");
    Open(ZelkZtlCrystal::Panel);
    Smith.Put({Things::Crystal, Things::Crystal});
    Click("Birleştir", "Birleştir");
    EXPECT_EQ(Told(), "66489:I.KRISTAL.BIRLESTIR.EKSIK");
    Smith.Put({Things::Crystal});
    Click("Birleştir", "Birleştir");
    EXPECT_EQ(product(), 2);
    Click("Geri", "Çantaya al");

    Smith.Put({Things::Crystal + 6});
    // The same roll serves both upgrades. It is good enough to raise level 7 to 8, but fails for
    // the next one, and the crystal falls by two levels to 6.
    Game.Command(".ztl sroll 90");
    ClickAndConfirm("Yükselt", "Yükselt");
    EXPECT_EQ(product(), 8);
    ClickAndConfirm("Yükselt", "Yükselt");
    EXPECT_EQ(product(), 6);
    // A crystal of level 6 can't be infused, so a notice is all that happens and the crystal can
    // be taken back unchanged. The one of level 10 below becomes level 11.
    Click("Büyüle", "Ruh dök");
    EXPECT_EQ(Told(), "81321:X.42");
    Click("Geri", "Çantaya al");

    Smith.Put({Things::Crystal + 9});
    Game.Command(".ztl sroll 1");
    ClickAndConfirm("Büyüle", "Ruh dök");
    Close();
    for (const int32_t level : {2, 6, 11})
        EXPECT_EQ(Count(Things::Crystal + level - 1), 1) << level;
}

TEST_P(BothForges, TheServerClosesAnOpenWindowAndTurnsThePageOfTheNext)
{
    Game.Press(Key::V);
    Game.Wait(1);
    ASSERT_TRUE(ZelkZtlUi::Instance->Open());
    // The panel's message acts as a toggle: with the window open it closes it, whatever page was
    // asked for. The second message then opens it on that page.
    Open(ZelkZtl::PanelDecompose);
    EXPECT_FALSE(ZelkZtlUi::Instance->Open());
    Open(ZelkZtl::PanelDecompose);
    EXPECT_TRUE(ZelkZtlUi::Instance->Open());
    EXPECT_TRUE(Game.Find("Ayristirma"));
}

TEST_F(AtTheForge, ATalkThatClosesTheWindowGoesOn)
{
    Open(ZelkZtl::PanelCheckup);
    // With no answers to give, the talk stays at its beginning. Opening it closes the forge, and
    // the check below makes sure that this doesn't end the talk as well.
    Smith.Ask({});
    Game.Wait(1);
    EXPECT_FALSE(Window().Open());
    EXPECT_TRUE(Game.Ui->Dialog->IsOpen());
}

TEST_F(AtTheForge, TheLightsOfItsResultsGoOutAgain)
{
    Open(ZelkZtl::PanelCompound);
    std::vector<Ref<ZelkW5UiHox>> lights;
    for (const int32_t id :
         {20393, 20428, 20462, 20463, 32204, 43631, 43637, 44969, 44990, 55525, 63626, 63640, 72024, 72027, 72056, 75456, 75457})
        lights.push_back(ZelkW5UiHox::Create(id, &Game.See("W5Ztl_Pencere"), {100, 100}, 6, 4));
    Game.Wait(1);
    // First proves that each effect has started. Otherwise an effect that was never made would
    // pass the later check, which wants the references to be empty.
    for (const auto& light : lights)
        ASSERT_TRUE(light && light->Playing());
    Game.Wait(5);
    // A reference turns empty once its light is gone. The message reads EffectId through it, but
    // googletest evaluates that only when the check fails, thus when the light still exists.
    for (const auto& light : lights)
        EXPECT_FALSE(light) << light->EffectId;
}

TEST_F(AtTheForge, ResultsLightUpThePageAndWhatHasChanged)
{
    Open(ZelkZtl::PanelCompound);
    ZelkW5ZtlUi& window = *ZelkW5ZtlUi::Instance;
    // Called directly with a made-up result, so no server, stone or roll is needed to see the
    // lights.
    window.FxCompounded({.Op = Ztl::ZelkZtlOp::Compound, .Code = 1});
    const Engine::Ui::Box &page = *window.PageRect("seal"), &cell = *window.SealMainCell()->Rect();
    const Engine::Vec2 middle = cell.Area().Center();
    // The cell and the page have different local coordinates. The centre of the cell goes through
    // world space into those of the page, where the light's place can be compared.
    const Engine::Vec3 changed = page.MyNode().ToLocal(cell.MyNode().ToWorld({middle.X, middle.Y, 0}));
    const auto [result, onCell] = window.FxOf("seal");
    const struct {
        Ref<ZelkW5UiHox> Light;
        Engine::Vec2 At;
    } lights[] = {{result, {page.Area().Center().X, page.Area().Top() - page.Area().Height / 3}},
                  {onCell, {changed.X, changed.Y}}};
    for (const auto& [light, wanted] : lights) {
        ASSERT_TRUE(light);
        // Px counts downwards from the top edge, while the page's Y grows upwards. The height is
        // therefore subtracted from Top() below: a light 100 units down lies at Top() - 100.
        const Engine::Vec2 at = light->Px * ZelkW5UiHox::LocalPerPx(light->Host);    // from the upper left corner
        EXPECT_NEAR(page.Area().X + at.X, wanted.X, 10) << light->EffectId;
        EXPECT_NEAR(page.Area().Top() - at.Y, wanted.Y, 10) << light->EffectId;
    }
}

TEST_F(AtTheForge, TheSmithGuidesThroughEachCraft)
{
    struct Step {
        int32_t Balloon;
        // The type in use decides the action: a number is put in as an item, a text is clicked as
        // a button of the modern window.
        std::variant<int32_t, const char*> Do;    // an item to put, or a button
    };
    // Marks a step whose balloon isn't checked. It doesn't demand that no balloon is shown, though
    // Balloon() returns the same number for that.
    constexpr int32_t none = -1;
    const struct {
        Server::Smith::Text Craft;
        std::vector<Step> Steps;
    } guides[] = {
        {AskRefine,
         {{101, Things::Helm},
          {102, Things::Crystal},
          {102, Things::Crystal},
          {102, Things::Crystal},
          {214, "Geliştir"},
          {215, "Geri"}}},
        {AskCompound, {{101, Things::Cuff}, {102, Things::SealStone}, {207, "Tek"}, {208, "Geri"}}},
        {AskIdentify, {{101, Things::Boots}, {216, "Tanımla"}, {217, "Geri"}}},
        {AskDecompose, {{101, Things::Boots}, {204, "Ayır"}, {205, "Geri"}, {206, "Kapat"}}},
        {AskCards,
         {{201, Things::Ring},
          {102, Things::Card},
          {209, "DelikIslem1"},
          {209, "Tamam"},
          {202, "DelikYukselt1"},
          {202, "Tamam"},
          {210, "Iptal"},
          {210, "Geri"}}},
        {AskCrystals,
         {{101, Things::Crystal}, {none, Things::Crystal}, {none, Things::Crystal}, {211, "Birleştir"}, {212, "Geri"}}},
    };
    for (const auto& [craft, steps] : guides) {
        // The first talk hands out what the craft needs. The second opens the forge through the
        // smith, which starts the guide; a panel opened by Open() would have none.
        Smith.Ask({AskSamples, craft});
        Smith.Ask({AskForge, craft});
        for (const Step& step : steps) {
            // Checked before the step is done, since the balloon points at what has to be done
            // next. An assertion stops the test here, because the later steps would fail for the
            // same reason.
            if (step.Balloon != none)
                ASSERT_EQ(Balloon(), step.Balloon) << "step " << &step - steps.data() << " of " << craft;
            if (const auto* const kind = std::get_if<int32_t>(&step.Do))
                Smith.Put({*kind});
            else
                Smith.Click(std::string("W5Ztl/") + std::get<const char*>(step.Do));
        }
        EXPECT_FALSE(ZelkW5FirstOpGuide::Shown()) << craft;
        Window().PressEsc();
    }
}

TEST_F(AtTheForge, ABoostRaisesTheRateOfCrystals)
{
    Smith.Take("cry");
    // The roll equals the boosted rate of 94 that is checked below, so the upgrade sits right on
    // the border of that rate.
    Game.Command(".ztl sroll 94");
    const std::string coloured = "&2255000000Kral&199";
    std::string name;
    // exchange() puts the coloured name in place and hands back the old one in a single step. The
    // name is restored after the boost, whose tip must show the colour codes as plain text.
    Game.OnServer([&](Server::Player& player) { name = std::exchange(player.Who.Name, coloured); });
    Smith.Ask({AskForge, AskBoost});
    Game.OnServer([&](Server::Player& player) { player.Who.Name = name; }, coloured);
    EXPECT_TRUE(Base::Contains(ZelkW5BoostIcons::TipText(0, 0)->Shown(), coloured)) << "a name brings no colours";
    EXPECT_EQ(ZelkW5BoostIcons::Instance->Count(int32_t(Ztl::ZelkSuccessBoost::BoostKind::JingShi)), 1);
    Open(ZelkZtlCrystal::Panel);
    Game.Click(Smith.CellOf(Things::Crystal + 6));    // by hand this time
    Game.Wait(0.5f);
    Smith.Click("W5Ztl/Urun");
    EXPECT_TRUE(Window().CrystalRatePlain());
    EXPECT_EQ(ZelkZtlUi::CryMod()->PreviewUpLevel().BoostedRate, 94);
    Smith.Click("W5Ztl/Yükselt");
    // Waits for just 0.3 seconds, so that the text of the result is still there when FxOf() is
    // asked for it.
    Smith.Click("W5ZtlOnay/Tamam", 0.3f);
    EXPECT_EQ(Told(), "92230:I.KRISTAL.YUKSELTME");
    EXPECT_TRUE(Window().FxOf("cry").text);

    Game.Press(Key::Escape);
    Game.Wait(0.5f);
    // Escape takes away the topmost thing first: the box goes and the forge stays open.
    EXPECT_FALSE(Window().ConfirmBox()->Shown());
    EXPECT_TRUE(Window().Open());
}

TEST_F(AtTheForge, TwoQuickClicksPayForOneUpgrade)
{
    // Confirms twice with a chosen pause. Whatever the pause is, the last wait gives the server
    // time to answer before the history is counted.
    const auto twice = [&](float apart = 0) {    // without a pause the server can't answer in between
        Window().ConfirmBox()->ClickOk();
        Game.Wait(apart);
        Window().ConfirmBox()->ClickOk();
        Game.Wait(1.5f);
    };
    Smith.Take("card");
    Open(ZelkZtlCard::Panel);
    Smith.Put({Things::Ring, Things::Card});
    Smith.Click("DelikIslem1");
    Smith.Click("W5ZtlOnay/Tamam");
    Game.Command(".ztl croll 1");
    Smith.Click("DelikYukselt1");
    twice();
    EXPECT_EQ(ZelkZtlUi::CardMod()->History.size(), 2u) << "one of them is the setting";
    twice(0.25f);
    // The history grows from 2 to 3 and not to 4: the first click of this pair pays again, the
    // second one 0.25 seconds later doesn't.
    EXPECT_EQ(ZelkZtlUi::CardMod()->History.size(), 3u) << "after the answer it can be confirmed again";
    Smith.Click("W5ZtlOnay/Iptal");
    Smith.Click("W5Ztl/Geri");
    Smith.Click("W5Ztl/Kapat");

    Smith.Take("cry");
    Open(ZelkZtlCrystal::Panel);
    Smith.Put({Things::Crystal + 6});
    Smith.Click("W5Ztl/Yükselt");
    twice();
    EXPECT_EQ(ZelkZtlUi::CryMod()->History.size(), 1u);
}

TEST_F(AtTheForge, WhoHasNotHeardOfFreeBlessingsIsToldThePrice)
{
    Smith.Take("card");
    Open(ZelkZtlCard::Panel);
    Smith.Put({Things::Ring, Things::Card});
    Smith.Click("DelikIslem1");
    Smith.Click("W5ZtlOnay/Tamam");
    Smith.Click("W5Ztl/Kutsama");
    Smith.Click("DelikYukselt1");
    // Built from the same text entry as the box uses, so a change of wording doesn't break the
    // test. A missing price is the sign that the server has told how many blessings are left.
    const std::string price = ZelkUiText::T("W5.ZTL.BLESSING_UNSURE", 10);
    EXPECT_NE(Game.Read("W5ZtlOnay").find(price), std::string::npos);
    Smith.Click("W5ZtlOnay/Tamam");
    EXPECT_EQ(Game.Read("W5ZtlOnay").find(price), std::string::npos) << "the answer names the number";
}

TEST_F(AtTheForge, NoStonesLieUnseenAndBoundOnesAreAskedAbout)
{
    Smith.Take("seal");
    Game.OnServer([](Server::Player& player) {
        Server::Item stone = Server::Bag::New(player.World.Rows, Things::SealStone);
        stone.DealType = 10;
        for (int i = 0; i < 4; i++)
            Server::Bag::Add(player, stone);
    });
    Open(ZelkZtl::PanelCompound);
    Smith.Put({Things::Cuff});
    for (int i = 0; i < 6; i++)
        Smith.Put({Things::SealStone});
    // There are 24 stones, as the count after closing shows. With one left in the bag, the other
    // 23 lie in the window.
    EXPECT_EQ(Count(Things::SealStone), 1);

    Smith.Click("W5Ztl/Tek");
    ASSERT_TRUE(ZelkMsgBallUi::ModalOpen());
    // The key closes the forge while its question is open. The question must go too, the stones
    // come back, and the cuff keeps a DealType of 0 because nothing was agreed to.
    Game.Press(Key::V);
    Game.Wait(1.5f);
    EXPECT_FALSE(ZelkMsgBallUi::ModalOpen());
    EXPECT_EQ(Count(Things::SealStone), 24);
    EXPECT_EQ(Things::InBag(Things::Cuff)->DealType, 0);

    Open(ZelkZtl::PanelCompound);
    ASSERT_TRUE(ZelkZtl::Confirm(2759, {}, [] {}));
    ZelkMsgBallUi::AnswerPending(false);
    // This question doesn't belong to the forge. The forge's own one was answered just before, so
    // closing the window has nothing left to withdraw.
    const int64_t invitation = ZelkMsgBallUi::Ask("?", [] {}, "takim", "");
    Window().Toggle();
    EXPECT_TRUE(ZelkMsgBallUi::IsPending(invitation)) << "the forge takes only its own question along";
}

TEST_F(AtTheForge, DyingAndLeavingKeepNothingOutOfReach)
{
    Smith.Take("card");
    Open(ZelkZtlCard::Panel);
    Smith.Put({Things::Ring, Things::Card});
    Game.Leave();
    Game.Enter();
    Game.Wait(1);
    EXPECT_EQ(Count(Things::Card), 2);

    Open(ZelkZtlCard::Panel);
    Smith.Put({Things::Ring});
    ASSERT_EQ(Count(Things::Ring), 0);
    Game.OnServer([](Server::Player& player) { player.GoTo(1, 577, 788); });
    // The ring comes back after the change of place, at no fixed moment, so this waits for the bag
    // instead of a set time.
    Game.Until("given back in the town", [&] { return Count(Things::Ring) == 1; });
    Game.Wait(1);

    Open(ZelkZtlCard::Panel);
    Smith.Put({Things::Ring, Things::Card});
    ASSERT_EQ(Count(Things::Ring), 0);
    Game.OnServer([](Server::Player& player) { player.Die(); });
    Game.Wait(2);
    EXPECT_FALSE(Window().Open());
    // One ring and two cards, as counted above, make 3. A ring or card lost by dying would give
    // less, one given back twice more.
    EXPECT_EQ(Count(Things::Ring) + Count(Things::Card), 3);
    Game.Press(Key::V);
    EXPECT_EQ(Told(), "7810:Z.21");
}

TEST_F(AtTheForge, TabsFollowTheFlagsAndTheWindowGrowsWithItsTexts)
{
    Game.OnServer([](Server::Player& player) { player.Send(Protocol::Game::EquipStoveMessages::SpecialFlag(8, false)); });
    Open(ZelkZtl::PanelEnchaseStoneOld);
    Smith.Click("Sekme_bn_func2");
    // The flag was switched off before the window opened, so the click on the tab has no effect
    // and the page stays the same.
    EXPECT_EQ(Window().Tab(), Pages::Intro);
    EXPECT_TRUE(Window().TabEnabled(0));
    for (const char* page : {"seal", "ref", "cry"})
        EXPECT_EQ(Window().PicWordCheck(page), "ok");

    // The order matters: TextStretch is static and outlives the test, so the last round leaves it
    // at 0 for the tests that follow.
    for (const float stretch : {0.4f, 0.0f}) {
        ZelkW5ZtlUi::TextStretch = stretch;
        // The stretch is applied while the window is laid out, so the widths below would be the
        // old ones without this call.
        Window().RelayoutForTest();
        for (int32_t i = 0; i < 6; i++)
            EXPECT_LE(Window().TabLabelText(i)->PreferredWidth(), Window().TabLabelText(i)->Box().Width()) << stretch;
    }
}

}
