/*
 * Runs features inside a played game. Diary is a kit feature with a root of its own, and OldDiary
 * is a legacy window that can wear it as a skin. The tests follow Diary from its building through
 * clicks and Escape to its destruction, after which OldDiary must show its own panel again and the
 * game builds a new Diary. The last two look at the registered parts as a whole and at the filling
 * of notice texts.
 */
#include "Stage/PlayedGame.h"

#include "Base/Text.h"
#include "Engine/Ui/Image.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

namespace {

/// Names no hit panel, and has a plate beside its window.
struct Diary : ZelkW5Feature<Diary> {
    // The part below is registered for the life of the program, so this flag keeps Diary out of
    // the games of other tests.
    static inline bool IsWanted = false;
    static bool Ready(const ZelkGameUi&) { return IsWanted; }

    void Build() override
    {
        Win = ZelkW5Window::Create(Scaled, "Gunluk", "W5.COMMON.OK", {300, 200});
        Plate = ZelkW5Ui::Panel(ZelkW5Ui::R("Levha", Scaled, {0.5f, 0.5f}, {-300, 100}, {120, 80}));
        // The plate lies outside the window, so its own image has to catch the pointer or clicks
        // would go through to the world.
        Plate->Find<Image>()->PointerTarget = true;
        Plate->SetActive(false);
        CloseOnEscape([this] { return Win->IsShown(); }, [this] { Win->Close(); });
        KeepDressed();
    }

    Ref<ZelkW5Window> Win;
    Ref<Box> Plate;
};
const UiPart featureTestPart = OnOwnRoot<Diary>("W5Gunluk");

struct OldDiary : ZelkLegacyWindow {
    static Ref<OldDiary> Build(const PlayedGame& game)
    {
        const auto diary = Hold<OldDiary>("GunlukPenceresi", game.Ui->canvas, game.Client);
        diary->UsePanel("EskiGunluk", {0.5f, 0.5f}, {}, {200, 100});
        diary->AddTitleBar("Günlük");
        return diary;
    }
    void Refresh() override { Fillings++; }
    int Fillings = 0;
};

struct Feature : testing::Test {
    // Set here because the fixture is built before the test body creates its PlayedGame.
    Feature() { Diary::IsWanted = true; }
    ~Feature() override { Diary::IsWanted = false; }
};

}

TEST_F(Feature, BuildsItselfAndKeepsClicksFromTheWorld)
{
    PlayedGame game;
    ASSERT_TRUE(Diary::Instance);
    Diary::Instance->Win->Open();
    Diary::Instance->Plate->SetActive(true);
    game.Wait(0.5f);
    const Vec2 plate = game.Ui->ScreenCenter(Diary::Instance->Plate);
    game.Click("W5Gunluk/Gunluk");
    game.Click(plate);
    EXPECT_EQ(game.Client->MoveOrders, 0);

    game.Press(Engine::Key::Escape);
    game.Until("closed", [] { return !Diary::Instance->Win->IsOpen(); }, 2);
    // Escape closed the window but not the plate, which is hidden by hand. A frame later its place
    // must belong to the world again.
    Diary::Instance->Plate->SetActive(false);
    game.Frame();
    EXPECT_FALSE(game.Ui->IsOverUi(plate));
}

TEST_F(Feature, TakesItsHooksAlongWhenItGoes)
{
    PlayedGame game;
    const Ref<OldDiary> old = OldDiary::Build(game);
    const Ref<Diary> skin = Diary::Instance;
    // From here on Toggle and Open of the legacy window go through these hooks to the skin, and
    // its own panel isn't shown.
    old->Wear(*skin, {.show = [skin](bool on) { on ? skin->Win->Open() : skin->Win->Close(); },
                      .open = [skin] { return skin->Win->IsShown(); }});
    ZelkW5EscOrder::LookupWin.Set(skin, [] { return true; }, {});
    old->Toggle();
    EXPECT_TRUE(old->Open() && skin->Win->IsShown());
    EXPECT_FALSE(game.Find("EskiGunluk"));

    // The open test of LookupWin returns true without looking at anything, so IsOpen can be false
    // only if the hook went away with the skin. The same goes for the hooks that Wear set.
    skin->MyNode().DestroyNow();
    EXPECT_FALSE(old->SkinShow || old->Open() || ZelkW5EscOrder::LookupWin.IsOpen());
    old->Toggle();
    game.Wait(1);
    EXPECT_TRUE(game.Find("EskiGunluk"));
    // Toggle was called twice but Refresh ran once: the legacy panel isn't filled while the skin
    // stands in for it.
    EXPECT_EQ(old->Fillings, 1);
    EXPECT_TRUE(Diary::Instance) << "it is built again";

    game.Leave();
    EXPECT_FALSE(old->Open());
}

TEST(UiPart, AllPartsStandInTheWorld)
{
    PlayedGame game({.Level = 50});
    game.Wait(1);
    for (const UiPart* part : UiPart::On(UiPart::Ground::Whatever))
        if (const UiPart::Spec& is = part->Row; !is.Ready || is.Ready(*game.Ui))
            EXPECT_TRUE(is.Stands()) << is.Name;
}

TEST(ZelkNotice, ValuesAreNeverReadAsPlacesOrCodes)
{
    const std::string name = "%s&002&2255000000!~<b>";
    // The first value goes to %s, the second to both %d and &002, and the last %s has no value and
    // stays as it is. The codes inside name must come out as plain text.
    const std::string text = ZelkNotice::Fill("%s: %d (&002) %s", {name, 7});
    // Zero-width spaces are taken out before comparing, so the check is about what a reader sees.
    EXPECT_EQ(Base::Replace(Game::ZelkTexts::Format(text).Shown(), "\u200B", ""), name + ": 7 (7) %s");
}

}
