#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "Game/Units/ZelkFloatText.h"
#include "Game/Units/ZelkLabel.h"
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
        Eye->MyNode().SetRotation(Quat::Euler(20, 30, 0));
        Owner->SetScale(2);
    }
    ~ZelkLabelTest() override { ZelkLabel::ClearScreen = false; }

    float PixelsOfAnEm(const Node& plate) const
    {
        const Vec3 from = plate.WorldPosition(), to = from + plate.Up() * plate.WorldScale().Y;
        return Eye->WorldToScreen(to).Y - Eye->WorldToScreen(from).Y;
    }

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
        EXPECT_NEAR(std::abs(Dot(Plate->MyNode().WorldRotation(), Eye->MyNode().WorldRotation())), 1, 1e-4f);
    }
    EXPECT_EQ(ZelkLabel::EmShare(0, 10), ZelkLabel::EmShare(1080, 10));
}

TEST_F(ZelkLabelTest, HidingAllOfThemPutsBackWhatWasHidden)
{
    const auto marker = Plate->MyNode().AddChild("Marker")->Add<Ui::WorldLabel>();
    marker->ForcedOff = true;
    Engine::World::Frame(0.1f);
    EXPECT_TRUE(Plate->DrawnNow());
    ZelkLabel::ClearScreen = true;
    Engine::World::Frame(0.1f);
    const auto late = Plate->MyNode().AddChild("Late")->Add<Ui::WorldLabel>();
    Engine::World::Frame(0.1f);
    EXPECT_TRUE(Plate->text->ForcedOff && late->ForcedOff);
    EXPECT_FALSE(Plate->DrawnNow());
    ZelkLabel::ClearScreen = false;
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(Plate->text->ForcedOff || late->ForcedOff);
    EXPECT_TRUE(marker->ForcedOff) << "somebody else did that";

    Plate->visibleRule = [] { return false; };
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(Plate->text->Enabled());
}

TEST_F(ZelkLabelTest, NamesNeverBecomeTags)
{
    const auto rich = ZelkLabel::NpcRich("<size=900%>Kurt", "</noparse><color=red>Bey", true);
    EXPECT_EQ(rich.Shown(), "<size=900%>Kurt\n<</noparse><color=red>Bey>");
    EXPECT_TRUE(rich.Source().starts_with("<color=#FF6A5A>"));
    EXPECT_EQ(ZelkLabel::NpcRich("Kurt", "", false).Shown(), "Kurt");
    EXPECT_EQ(ZelkLabel::MonsterNameColor(1), ZelkLabel::NpcGreen);
    EXPECT_EQ(ZelkLabel::MonsterNameColor(2), ZelkLabel::MonsterRed);
}

TEST_F(ZelkLabelTest, NumbersRiseFadeAndAreGone)
{
    const int32_t before = ZelkFloatText::Alive;
    const auto number = ZelkFloatText::Spawn({0, 1, 10}, "120", ZelkFloatText::CritColor, 1);
    EXPECT_EQ(ZelkFloatText::Alive, before + 1);
    Engine::World::Frame(0);
    for (int i = 0; i < 5; i++)
        Engine::World::Frame(0.14f);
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
