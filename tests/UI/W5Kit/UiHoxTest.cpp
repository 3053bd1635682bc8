/*
 * Tests effects that are rendered into a texture and shown as a picture on a host box. Create
 * refuses what cannot be shown; otherwise the effect loads its template in the background, so the
 * tests call Await before they look at it. From there they follow its life: a one-shot ends by
 * itself, another lasts until its host is hidden. They also check that the picture keeps to its
 * control and films only the part on the canvas.
 */
#include "Engine/Render/RenderTexture.h"
#include "Engine/Ui/RawImage.h"
#include "Stage.h"
#include "TestData/Until.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"

namespace Zelk::UI {

struct UiHox : KitStage {
    static constexpr int32_t Frame = 80304, Burst = 80977;
    Ref<Box> Host = ZelkW5Ui::TL("Host", &Game->Box(), 400, 300, 100, 100);

    /// Its template comes in the background.
    static void Await(const Ref<ZelkW5UiHox>& effect)
    {
        // An effect that has already gone ends the wait too, and the assertion then reports it.
        // That assertion leaves only this function, so the calling test runs on.
        TestData::Until([&] { return !effect || effect->RenderCount > 0; }, 0.0001f);
        ASSERT_TRUE(effect);
    }
};

TEST_F(UiHox, PicturesGrowInSteps)
{
    // Sizes are powers of two from 64 up to the given limit: 65 needs 128, and 5000 is cut to
    // 4096.
    EXPECT_EQ(ZelkW5UiHox::Step(0, 4096), 64);
    EXPECT_EQ(ZelkW5UiHox::Step(65, 4096), 128);
    EXPECT_EQ(ZelkW5UiHox::Step(5000, 4096), 4096);
    EXPECT_EQ(ZelkW5UiHox::OneShotScale({1920, 1080}), 1);
    EXPECT_NEAR(ZelkW5UiHox::OneShotScale({2560, 1440}), 0.869f, 0.001f);
}

TEST_F(UiHox, NeedsAnEffectAndAVisibleHost)
{
    EXPECT_FALSE(ZelkW5UiHox::Create(Frame, {}, {}, 10, 8));
    EXPECT_FALSE(ZelkW5UiHox::Create(-1, Host, {}, 10, 8));
    EXPECT_FALSE(ZelkW5UiHox::Create(7, Host, {}, 10, 8));
    // A number without an effect is remembered here, unlike a success or a mere refusal for want
    // of a host, which the test does not look for.
    EXPECT_TRUE(ZelkW5UiHox::MissingIds.contains(7));
    Host->SetActive(false);
    EXPECT_FALSE(ZelkW5UiHox::Create(Frame, Host, {}, 10, 8));
}

TEST_F(UiHox, OneShotsEndAndOthersGoOnUntilTheirWindowCloses)
{
    const auto burst = ZelkW5UiHox::Create(Burst, Host, {50, 50}, 6, 4);
    const auto frame = ZelkW5UiHox::Create(Frame, Host, {50, 50}, 10, 8, -1, 1, false, true);
    Await(burst);
    Await(frame);
    EXPECT_TRUE(burst->Playing());
    EXPECT_TRUE(burst->Image()->Enabled());
    EXPECT_EQ(frame->MyNode().Scale().X, -1);
    // Eighty frames of 0.05 make four seconds, enough for the burst to end while the other plays
    // on.
    Frames(80, 0.05f);
    EXPECT_FALSE(burst);
    ASSERT_TRUE(frame);
    EXPECT_TRUE(frame->Playing());
    EXPECT_EQ(frame->Texture()->Width(), ZelkW5UiHox::MaxTex);
    EXPECT_EQ(ZelkW5UiHox::Newest(Frame), frame);
    // Hiding the host stands for closing the window. The effect is destroyed, not just paused, and
    // Newest must forget it as well.
    Host->SetActive(false);
    Frames(2);
    EXPECT_FALSE(frame);
    EXPECT_FALSE(ZelkW5UiHox::Newest(Frame));
}

TEST_F(UiHox, StaysAtItsControlWhileItsWindowGrows)
{
    const Ref<Box> window = ZelkW5Ui::TL("Pencere", ZelkW5Scale::Root("Pencereler", &Game->Box()), 300, 200, 200, 200);
    const Ref<Box> control = ZelkW5Ui::TL("Dugme", window, 120, 150, 20, 20);
    window->SetScale(0.94f);    // it opens
    Ref<ZelkW5UiHox> effect;
    ZelkW5UiHoxWiring::OnCtrl(Frame, window, control, effect, 10, 8, {5, 4}, 1, 1, true);
    Await(effect);
    // Both middles are taken to world space, because picture and control hang under different
    // parents with scales of their own.
    const auto middle = [](const Box& box) { return box.MyNode().ToWorld({box.Area().Center().X, box.Area().Center().Y, 0}); };
    float sizeBefore = 0;
    for (const float scale : {1.0f, 1.4f}) {
        window->SetScale(scale);
        Frames(2);
        const Box& picture = effect->Image()->Box();
        EXPECT_LT((middle(picture) - middle(*control)).Length(), 0.5f) << scale;
        const float size = picture.Width() * picture.MyNode().WorldScale().X;
        EXPECT_GT(size, sizeBefore) << "it grows along";
        sizeBefore = size;
    }
}

TEST_F(UiHox, FilmsOnlyWhatLiesOnTheCanvas)
{
    // The host now spans -50 to 50, so its own x of 50 lies on the canvas's left edge. The added 3
    // and 2 are half of 6 by 4 and bring the effect's middle onto that point. Its left half is cut
    // off, so View starts at 0.5 and is 0.5 wide.
    Host->SetPosition({-50, -300});
    const auto burst = ZelkW5UiHox::Create(Burst, Host, {50 + 3, 50 + 2}, 6, 4);
    Await(burst);
    EXPECT_NEAR(burst->View.Width, 0.5f, 0.01f);
    EXPECT_NEAR(burst->View.X, 0.5f, 0.01f);
    // Nothing of the effect is on the canvas any more, so its picture is switched off.
    Host->SetPosition({-5000, -300});
    Frames();
    EXPECT_FALSE(burst->Image()->Enabled());
}

}
