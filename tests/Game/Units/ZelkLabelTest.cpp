/*
 * Checks the name plates over units and the numbers that float up from them. The fixture builds a
 * clean world with a main camera and one owner carrying a plate; the tests move nodes or change
 * rules, run World::Frame so that the labels update, and then compare what is drawn with what the
 * camera projects. Fading takes several frames, so tests about overlaps run a dozen or more before
 * they look. ClearScreen is static and shared by all labels, so the destructor switches it off
 * again.
 */
#include "Game/Units/ZelkLabel.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/ZelkFloatText.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;

namespace {

class ZelkLabelTest : public testing::Test {
protected:
    ZelkLabelTest()
    {
        Eye->MainCamera = true;
        // A tilted camera and a scaled owner make sure that a plate neither faces the right way
        // nor has the right size by accident.
        Eye->MyNode().SetRotation(Quat::Euler(20, 30, 0));
        Owner->SetScale(2);
    }
    ~ZelkLabelTest() override { ZelkLabel::ClearScreen = false; }

    // The height of one em in pixels: one local unit of the plate along its own up axis, world
    // scale included, is projected at both ends and the difference taken.
    float PixelsOfAnEm(const Node& plate) const
    {
        const Vec3 from = plate.WorldPosition(), to = from + plate.Up() * plate.WorldScale().Y;
        return Eye->WorldToScreen(to).Y - Eye->WorldToScreen(from).Y;
    }

    /// A passer's name just behind that of another passer, so many em beside it.
    Ref<ZelkLabel> PutOneBehind(float em) const
    {
        const Vec3 ahead = Eye->MyNode().Forward() * 10, aside = Eye->MyNode().WorldRotation() * Vec3{1, 0, 0};
        // Pixels per metre at a distance of 10. It turns em into metres below: if an em had 20
        // pixels and a metre 100, five em would be one metre. The other name stands at 10.1, so
        // with equal weights the plate is the nearer one.
        const float metre = Eye->WorldToScreen(ahead + aside).X - Eye->WorldToScreen(ahead).X;
        const Ref<Node> other = Node::Create("Other");
        const Ref<ZelkLabel> far = ZelkLabel::Create(other, 3, Ui::Markup::Plain("Baran"));
        Plate->weight = far->weight = [] { return ZelkLabel::Weight::Passer; };
        Owner->SetWorldPosition(ahead);
        other->SetWorldPosition(ahead * 1.01f + aside * (em * Plate->EmPx(Eye) / metre));
        return far;
    }

    // Declared first, so the world is made before the nodes below and destroyed after them.
    TestData::CleanWorld World;
    Ref<Camera> Eye = Node::Create("Camera")->Add<Camera>();
    Ref<Node> Owner = Node::Create("Owner");
    Ref<ZelkLabel> Plate = ZelkLabel::Create(Owner, 1.5f, Ui::Markup::Plain("Boran"));
};

TEST_F(ZelkLabelTest, KeepsItsSizeOnTheScreenHoweverFarItIs)
{
    for (const float distance : {3.0f, 30.0f}) {
        Owner->SetWorldPosition(Eye->MyNode().Forward() * distance);
        Engine::World::Frame(0.1f);
        EXPECT_NEAR(PixelsOfAnEm(Plate->MyNode()), Plate->EmPx(Eye), 0.05f * Plate->EmPx(Eye)) << distance;
        // A quaternion and its negative are the same rotation, hence the absolute value; 1 means
        // that the plate is turned exactly like the camera.
        EXPECT_NEAR(std::abs(Dot(Plate->MyNode().WorldRotation(), Eye->MyNode().WorldRotation())), 1, 1e-4f);
    }
    EXPECT_EQ(ZelkLabel::EmShare(0, 10), ZelkLabel::EmShare(1080, 10));
}

TEST_F(ZelkLabelTest, HidingAllOfThemPutsBackWhatWasHidden)
{
    const auto marker = Plate->MyNode().AddChild("Marker")->Add<Ui::WorldLabel>();
    // This label is hidden by somebody else before ClearScreen is set, so clearing and restoring
    // must leave it off.
    Engine::RenderScene::Get().ForceOff(*marker, true);
    Engine::World::Frame(0.1f);
    EXPECT_TRUE(Plate->DrawnNow());
    ZelkLabel::ClearScreen = true;
    Engine::World::Frame(0.1f);
    // A label that is added while everything is hidden has to be caught by a later frame, and has
    // to come back with the others.
    const auto late = Plate->MyNode().AddChild("Late")->Add<Ui::WorldLabel>();
    Engine::World::Frame(0.1f);
    EXPECT_TRUE(Plate->text->ForcedOff && late->ForcedOff);
    EXPECT_FALSE(Plate->DrawnNow());
    ZelkLabel::ClearScreen = false;
    Engine::Stir();    // as the key does that shows them again
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(Plate->text->ForcedOff || late->ForcedOff);
    EXPECT_TRUE(marker->ForcedOff) << "somebody else did that";

    bool isAllowed = true;
    // The rule turns to false while the labels are hidden. Showing them again must ask the rule
    // and not simply restore the earlier state.
    Plate->visibleRule = [&] { return isAllowed; };
    Engine::World::Frame(0.1f);
    ZelkLabel::ClearScreen = true;
    Engine::World::Frame(0.1f);
    isAllowed = false;
    ZelkLabel::ClearScreen = false;
    Engine::Stir();
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(Plate->text->Enabled()) << "forbidden meanwhile";
}

TEST_F(ZelkLabelTest, OfTwoNamesThatLieOnEachOtherTheWeightierOrNearerStays)
{
    using enum ZelkLabel::Weight;
    const Vec3 ahead = Eye->MyNode().Forward(), aside = Eye->MyNode().WorldRotation() * Vec3{1, 0, 0};
    const Ref<Node> other = Node::Create("Other");
    other->SetScale(2);
    const Ref<ZelkLabel> far = ZelkLabel::Create(other, 1.5f, Ui::Markup::Plain("Baran"));
    // Near is the weight of the plate at 10 metres, Far that of the other at 10.3. In equal
    // weights the nearer stays, otherwise the weightier: a Passer at 10 yields to a Host at 10.3.
    // Two Chosen both stay although they overlap, and nine metres apart nobody has to yield.
    const struct {
        ZelkLabel::Weight Near, Far;
        float Apart;    // metres
        bool NearSeen, FarSeen;
    } cases[] = {{Passer, Passer, 0, true, false},
                 {Passer, Host, 0, false, true},
                 {Host, Comrade, 0, false, true},
                 {Chosen, Chosen, 0, true, true},
                 {Passer, Passer, 9, true, true}};
    for (const auto& each : cases) {
        Owner->SetWorldPosition(ahead * 10);
        other->SetWorldPosition(ahead * 10.3f + aside * each.Apart);
        Plate->weight = [&] { return each.Near; };
        far->weight = [&] { return each.Far; };
        // 1.2 seconds, so that the fade is over and the opacity below is exactly 0 or 1.
        for (int i = 0; i < 12; i++)
            Engine::World::Frame(0.1f);
        const auto about = testing::Message() << "case " << &each - cases;
        EXPECT_EQ(Plate->DrawnNow(), each.NearSeen) << about;
        EXPECT_EQ(far->DrawnNow(), each.FarSeen) << about;
        EXPECT_EQ(far->text->Opacity, each.FarSeen) << about;
    }
}

TEST_F(ZelkLabelTest, APictureOverANameKeepsOtherNamesAway)
{
    const Ref<ZelkLabel> far = PutOneBehind(5);
    const auto isSeen = [&] {
        for (int i = 0; i < 20; i++)
            Engine::World::Frame(0.1f);
        return far->DrawnNow();
    };
    EXPECT_TRUE(isSeen());
    // The names are five em apart and do not touch. The picture is twelve em wide and so reaches
    // about six to each side of the plate, over the other name. Once its node is inactive it must
    // no longer count.
    const auto honour = Plate->MyNode().AddChild("Honour")->Add<SpriteRenderer>();
    honour->Sprite = Sprite::Of(std::make_shared<Texture>(Picture(1200, 200)));    // twelve em wide
    EXPECT_FALSE(isSeen());
    honour->MyNode().SetActive(false);
    EXPECT_TRUE(isSeen());
}

TEST_F(ZelkLabelTest, AFingerBesideAShownNameMeansWhoseHasFadedThere)
{
    const Ref<ZelkLabel> far = PutOneBehind(1.5f);
    for (int i = 0; i < 12; i++)
        Engine::World::Frame(0.1f);
    ASSERT_TRUE(Plate->DrawnNow() && !far->DrawnNow());
    // Asks for the label at a point so many em to the right of the label's position and half an em
    // above it, which is within the line of text.
    const auto under = [&](const ZelkLabel& label, float em) {
        const Vec3 at = Eye->WorldToScreen(label.MyNode().WorldPosition());
        return ZelkLabel::At(Eye, {at.X + em * label.EmPx(Eye), at.Y + label.EmPx(Eye) / 2});
    };
    EXPECT_FALSE(under(*far, 1)) << "a mouse points at bodies";
    Application::PretendMobile(true);
    // The point is one em beyond the faded name and 2.5 em from the plate, and yet the faded one
    // is meant. Half an em from the plate it is the plate.
    EXPECT_EQ(under(*far, 1), far);
    EXPECT_EQ(under(*Plate, 0.5f), Plate);
    Application::PretendMobile(false);
}

TEST_F(ZelkLabelTest, NumbersOfOneSecondDontLieOnEachOther)
{
    Engine::World::Frame(1);    // those of other tests have had their turn
    std::vector<Ref<ZelkFloatText>> numbers;
    for (int i = 0; i < 4; i++) {
        // All four start at the same place, a tenth of a second apart, and are compared while they
        // are all still alive, so something other than the start position has to separate them.
        numbers.push_back(ZelkFloatText::Spawn({0, 1, 10}, "725", ZelkFloatText::DealtColor, 1));
        Engine::World::Frame(0.1f);
    }
    std::vector<Rect> areas;
    for (const Ref<ZelkFloatText>& number : numbers) {
        const Rect ink = number->text->Ink();
        // Ink is a rectangle in the label's own space; two opposite corners are carried through
        // the world to the screen, where overlapping matters.
        const auto at = [&](float x, float y) { return Eye->WorldToScreen(number->MyNode().ToWorld({x, y, 0})); };
        const Vec3 from = at(ink.X, ink.Y), to = at(ink.Right(), ink.Top());
        areas.push_back({from.X, from.Y, to.X - from.X, to.Y - from.Y});
    }
    for (size_t i = 0; i < areas.size(); i++)
        for (size_t j = 0; j < i; j++)
            EXPECT_FALSE(Overlap(areas[i], areas[j])) << i << " lies on " << j;
}

TEST_F(ZelkLabelTest, NamesNeverBecomeTags)
{
    // Tags inside a name or title must come out as plain letters, even a closing noparse that
    // would end a quoted stretch. The title goes on a second line in angle brackets, and the only
    // working colour is the one put in front.
    const auto rich = ZelkLabel::NpcRich("<size=900%>Kurt", "</noparse><color=red>Bey", true);
    EXPECT_EQ(rich.Shown(), "<size=900%>Kurt\n<</noparse><color=red>Bey>");
    EXPECT_TRUE(rich.Source().starts_with("<color=#FF6A5A>"));
    // Without a title there is neither a second line nor a pair of brackets.
    EXPECT_EQ(ZelkLabel::NpcRich("Kurt", "", false).Shown(), "Kurt");
    EXPECT_EQ(ZelkLabel::MonsterNameColor(1), ZelkLabel::NpcGreen);
    EXPECT_EQ(ZelkLabel::MonsterNameColor(2), ZelkLabel::MonsterRed);
}

TEST_F(ZelkLabelTest, NumbersRiseFadeAndAreGone)
{
    const int32_t before = ZelkFloatText::Alive;
    const auto number = ZelkFloatText::Spawn({0, 1, 10}, "120", ZelkFloatText::CritColor, 1);
    EXPECT_EQ(ZelkFloatText::Alive, before + 1);
    // A frame of no length lets the number start without using up any of its time.
    Engine::World::Frame(0);
    for (int i = 0; i < 5; i++)
        Engine::World::Frame(0.14f);
    // After 0.7 seconds it has risen three quarters of 1.6, which is 1.2, from height 1 to 2.2,
    // and is still opaque. At 1.12 seconds it is half transparent, and by 1.54 it is gone.
    EXPECT_NEAR(number->MyNode().Position().Y, 1 + 1.6f * 0.75f, 0.01f);
    EXPECT_EQ(number->text->Color().A, 1);
    for (int i = 0; i < 3; i++)
        Engine::World::Frame(0.14f);
    EXPECT_NEAR(number->text->Color().A, 0.5f, 0.01f);
    for (int i = 0; i < 3; i++)
        Engine::World::Frame(0.14f);
    EXPECT_FALSE(number);
    EXPECT_EQ(ZelkFloatText::Alive, before);
}

}
