/*
 * Checks how kit parts are built, hosted beside the legacy windows and let go again, together with
 * the helpers they lean on: the build guard, the follower, the pool and the refresh timer. The
 * Host fixture sets up an inactive game UI with a legacy bag, to which ZelkW5Windows attaches
 * itself. Registered parts are built into that host, one that throws is left out, and the host
 * ends when the legacy bag does.
 */
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Group.h"
#include "Game/Client/ZelkGameClient.h"
#include "Stage.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pool.h"
#include "UI/W5Kit/ZelkW5Refresh.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

struct Bag : ZelkW5HostedWin {
    static std::unique_ptr<Bag> Build(ZelkW5Windows& host)
    {
        auto bag = std::make_unique<Bag>();
        bag->Rect = ZelkW5Ui::TL("Canta", host.Scaled, 0, 0, 300, 200);
        return bag;
    }
    void Tick() override { Ticks++; }
    // The host passes this box on to the legacy bag, where it turns up among SkinHitPanels.
    Ref<Box> HitRect() const override { return Rect; }

    Ref<Box> Rect;
    int Ticks = 0;
};

struct Broken : ZelkW5HostedWin {
    static std::unique_ptr<Broken> Build(ZelkW5Windows&) { throw Base::InvalidState("no art"); }
};

struct Mail : ZelkW5Feature<Mail> {
    static inline bool Fails = false;
    static bool Ready(const ZelkGameUi&) { return false; }    // only this test builds it
    void Build() override
    {
        if (Fails)
            throw Base::InvalidState("no art");
    }
};

}

struct Host : KitStage {
    Ref<ZelkGameUi> Ui;

    Host()
    {
        ZelkW5Theme::Use(nullptr);    // with its pictures
        const Ref<Node> node = Node::Create("GameUi");
        node->SetActive(false);    // it doesn't start
        Ui = node->Add<ZelkGameUi>();
        Ui->canvas = KitStage::Game;
        Ui->Items = ZelkW5Ui::Stretch("BagDlg", &KitStage::Game->Box())->Add<ZelkBagUi>();
        // The guard counts failures per type in static state, so failures from an earlier test
        // could otherwise stop a build here.
        ZelkW5BuildGuard::ResetForTest();
    }
};

TEST_F(Host, BuildsItsWindowsAndGoesWithTheLegacyOnes)
{
    // The parts must be registered before Build, which creates the windows from them. Broken
    // throws, and that must cost neither the host nor Bag.
    const UiPart bag = OnWindows<Bag>(ZelkW5Windows::Place::Bag), broken = OnWindows<Broken>(ZelkW5Windows::Place::Character);
    const Ref<ZelkW5Windows> host = ZelkW5Windows::Build(Ui);
    ASSERT_TRUE(host);
    EXPECT_FALSE(host->Find<Broken>());
    Frames(3);
    EXPECT_GE(host->Find<Bag>()->Ticks, 2);
    const Ref<Box> menu = ZelkW5Ui::TL("Menu", host->Scaled, 0, 0, 10, 10);
    // A box made into an overlay counts as a hit panel too, listed after the window's own.
    ZelkW5OverlayLayer::Make(menu, 12);
    EXPECT_EQ(Ui->Items->SkinHitPanels(), (std::vector<Ref<Box>>{host->Find<Bag>()->Rect, menu}));
    // Destroying the legacy bag alone is enough to bring the host down within a few frames.
    Ui->Items->MyNode().Destroy();
    Frames(3);
    EXPECT_FALSE(ZelkW5Windows::Instance);
}

TEST_F(Host, WithoutPicturesTheLegacyWindowsStay)
{
    // This replaces the theme with pictures that the fixture chose, and Build then has to return
    // nothing.
    ZelkW5Theme::Use(Look);
    EXPECT_FALSE(ZelkW5Windows::Build(Ui));
}

TEST_F(Host, PartsThatCannotBeBuiltAreGivenUp)
{
    const UiPart part = OnOwnRoot<Mail>("W5Posta");
    Mail::Fails = true;
    const size_t children = KitStage::Game->MyNode().ChildCount();
    // Five builds are asked for but three failures are counted: after the third the guard gives up
    // on the type and the last two calls return without trying.
    for (int i = 0; i < 5; i++)
        EXPECT_FALSE(part.Build(*Ui));
    Frames();
    EXPECT_EQ(ZelkW5BuildGuard::Fails(typeid(Mail)), 3);
    EXPECT_EQ(KitStage::Game->MyNode().ChildCount(), children) << "nothing half-built is left";
    Mail::Fails = false;
    // Clearing Fails isn't enough, because the guard has given up on Mail and would go on refusing
    // it.
    ZelkW5BuildGuard::ResetForTest();
    EXPECT_TRUE(part.Build(*Ui));
    EXPECT_EQ(Mail::Instance->Scaled->Size(), (Vec2{1920, 1080}));
    KitStage::Game->MyNode().DestroyNow();
    EXPECT_FALSE(Mail::Instance);
}

TEST(ZelkW5Follower, SubscriptionsMoveToTheNewModule)
{
    struct Module {
        Base::Event<> Changed;
    };
    auto first = std::make_unique<Module>(), second = std::make_unique<Module>();
    Module* current = first.get();
    int heard = 0;
    ZelkW5Follower<Module> follower([&] { return current; },
                                    [&](Module& module) { return module.Changed.Subscribe([&] { heard++; }); });
    EXPECT_EQ(follower.Now(), first.get());
    first->Changed.Raise();
    current = second.get();
    // Now is what moves the subscription. The raise of first that follows goes unheard and the one
    // of second is heard, which makes 2.
    follower.Now();
    first->Changed.Raise();
    second->Changed.Raise();
    EXPECT_EQ(heard, 2);
    // The module dies while the follower is still subscribed to it. Its successor may get the same
    // address, so comparing pointers can't tell them apart; heard reaching 3 shows that the
    // follower subscribed again.
    second.reset();
    second = std::make_unique<Module>();    // perhaps in the same place
    current = second.get();
    follower.Now();
    second->Changed.Raise();
    EXPECT_EQ(heard, 3);
}

TEST_F(Host, PoolsHideWhatIsNotNeededAndKeepIt)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("Root", &KitStage::Game->Box());
    int made = 0;
    // The first function makes a row, the second tells the pool which box to show or hide for it.
    ZelkW5Pool<Ref<Box>> rows{[&](size_t) { return made++, ZelkW5Ui::TL("Row", root, 0, 0, 10, 10); },
                              [](const Ref<Box>& row) { return row; }};
    const auto show = [&](size_t count) { rows.Show(count, [](Ref<Box>& row, size_t i) { row->SetWidth(float(i)); }); };
    show(5);
    show(2);
    EXPECT_EQ(root->MyNode().All<Box>().size(), 3u) << "the root and two rows";
    // Rows 2 and 3 come back from hiding, so made stays at 5. The filler runs for them again,
    // which gives rows[3] the width 3.
    show(4);
    EXPECT_EQ(made, 5);
    EXPECT_EQ(rows[3]->Width(), 3);
}

TEST_F(Host, WindowsAreFilledAfterChangesAndNowAndThen)
{
    ZelkW5Refresh refresh(0.25f);
    // A new timer is due at once, and asking uses that up. Afterwards it takes a Mark, or enough
    // time without one, to make it due again.
    EXPECT_TRUE(refresh.Due());
    EXPECT_FALSE(refresh.Due());
    refresh.Mark();
    EXPECT_TRUE(refresh.Due());
    Frames(15);
    EXPECT_TRUE(refresh.Due());
}

}
