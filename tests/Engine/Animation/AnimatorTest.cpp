/*
 * Drives an Animator with controllers made in code and read from files, and checks the poses
 * through node positions and rendered pictures. In the first half one bone, Arm, moves along y,
 * and each clip has its own range of heights, so a height tells which clip plays, at what time and
 * how far a fade has come. World::Frame advances time; Play, Evaluate and Sample pose without it.
 * The second half loads a skinned model and reads pixels back from a camera's render texture.
 */
#include "Engine/Animation/Animator.h"

#include "Base/Text.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "TestData/AssetFolder.h"
#include "TestData/OffScreen.h"
#include "TestData/SampleModel.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

constexpr int Idle = NameHash("Idle"), Running = NameHash("Run"), Hit = NameHash("Hit"), Moving = NameHash("Moving");

/// The arm goes from one height to another within a second.
std::shared_ptr<AnimationClip> Lift(const char* name, float from, float to, bool loops = true)
{
    // Three frames over one second lie at 0, 0.5 and 1 s. The middle one is the mean of the
    // others, so the height grows evenly: Lift from 20 to 30 stands at 22 after 0.2 s.
    AnimationClip clip{.Name = name, .Length = 1, .Loops = loops, .FrameCount = 3, .Targets = {"Arm"}, .BlendShapes = {}};
    clip.Positions = {{0}, {{0, from, 0}, {0, (from + to) / 2, 0}, {0, to, 0}}, {}, {}};
    return std::make_shared<AnimationClip>(std::move(clip));
}

// Idle moves the arm from 0 to 10, Run from 20 to 30 at double speed and Hit from 40 to 50 once.
// The bool Moving leads from Idle to Run and back, and Hit returns to Idle when it has ended.
class AnimatorTest : public testing::Test {
protected:
    AnimatorTest()
    {
        // The clips set the whole position of Arm, so neither 100 nor 7 may survive. The turn of
        // Body is touched by no clip and has to stay.
        Arm->SetPosition({0, 100, 7});
        Body->SetRotation(Quat::Euler(0, 0, 90));
        Figure->SetController(Controller);
    }
    float Height() const { return Arm->Position().Y; }

    // Members are made in this order and destroyed in reverse: the world comes before the nodes,
    // the clips before the controller that names them, and Figure before its bones.
    TestData::CleanWorld World;
    std::shared_ptr<AnimationClip> Stands = Lift("a.stands", 0, 10), Runs = Lift("a.runs", 20, 30),
                                   Hits = Lift("a.hits", 40, 50, false);
    std::shared_ptr<AnimationController> Controller = std::make_shared<AnimationController>(
        std::vector<AnimationController::State>{
            {.Name = "Idle", .Clip = Stands, .Next = {{.To = "Run", .When = "Moving", .Fade = 0.2f}}},
            {.Name = "Run", .Clip = Runs, .Speed = 2, .Next = {{.To = "Idle", .Unless = "Moving", .Fade = 0.2f}}},
            {.Name = "Hit", .Clip = Hits, .Next = {{.To = "Idle", .After = 1, .Fade = 0.2f}}}},
        std::vector<std::string>{"Moving"});
    Ref<Animator> Figure = Node::Create("Figure")->Add<Animator>();
    // Clips find their bones by name, so "Arm" has to match the target in Lift. No clip names
    // Glove, which shows what a child inherits.
    Ref<Node> Body = Figure->MyNode().AddChild("Body"), Arm = Body->AddChild("Arm"), Glove = Arm->AddChild("Glove");
};

}

TEST_F(AnimatorTest, TimeGoesOnAndLoopsAreCounted)
{
    EXPECT_EQ(Height(), 0);
    World::Frame(0.25f);
    EXPECT_NEAR(Height(), 2.5f, 1e-4f);
    for (int i = 0; i < 8; i++)
        World::Frame(0.25f);
    // Nine frames of 0.25 make 2.25: the time counts whole loops too, and only the pose uses the
    // remaining 0.25.
    EXPECT_EQ(Figure->Current(), (Animator::StateInfo{Idle, 2.25, 1, true}));
    EXPECT_NEAR(Height(), 2.5f, 1e-4f);
    Figure->Speed = 0;
    World::Frame(0.25f);
    EXPECT_NEAR(Height(), 2.5f, 1e-4f) << "frozen";
    Figure->Play(Hit, 0.5);
    EXPECT_NEAR(Height(), 45, 1e-4f) << "at once";
    Figure->Speed = 1;
    Figure->Play(Hit, 0.9);
    // 0.9 + 0.09 stays short of 1, where the transition from Hit to Idle would begin.
    Figure->Evaluate(0.09f);
    EXPECT_NEAR(Height(), 49.9f, 1e-3f);
}

TEST_F(AnimatorTest, ABoolLeadsFromStateToState)
{
    EXPECT_TRUE(Figure->HasBool(Moving));
    Figure->SetBool(Moving, true);
    World::Frame(0.1f);
    EXPECT_EQ(Figure->Next().Hash, Running);
    // Idle alone is seen, at 0.1 s, because the fade starts in this frame with no weight for Run.
    EXPECT_NEAR(Height(), 1, 1e-4f) << "the fade has only begun";
    World::Frame(0.1f);
    // Idle has reached 0.2 s and height 2. Run has played 0.1 s at double speed, which is height
    // 22, and 0.1 of the 0.2 s fade has passed.
    EXPECT_NEAR(Height(), (2 + 22) / 2, 1e-3f) << "half way, and runs at double speed";
    World::Frame(0.1f);
    EXPECT_FALSE(Figure->Fading());
    EXPECT_EQ(Figure->Current().Hash, Running);
    // The clip's one second divided by the state's speed of 2.
    EXPECT_EQ(Figure->Current().Length, 0.5f);
    Figure->SetBool(Moving, false);
    // Hit starts at 0.5 with a fade of 0.1 s. One frame later the fade is complete and Hit is at
    // 0.6, height 46.
    Figure->CrossFade(Hit, 0.1f, 0.5f);
    World::Frame(0.1f);
    EXPECT_NEAR(Height(), 46, 1e-3f);
    // Hit needs 0.4 s more to its end and 0.2 s to fade out; these 0.8 s leave a margin.
    for (int i = 0; i < 8; i++)
        World::Frame(0.1f);
    EXPECT_EQ(Figure->Current().Hash, Idle) << "the hit is over";
}

TEST_F(AnimatorTest, AFadeThatBreaksOffAnotherOneStartsFromWhatIsSeen)
{
    Figure->CrossFade(Running, 1);
    World::Frame(0.25f);
    World::Frame(0.25f);
    const float seen = Height();
    // The new fade sets out from the blended pose, so the arm must not jump. Run never became the
    // current state: Idle still is, and Hit takes the place of Run as the next.
    Figure->CrossFade(Hit, 1);
    EXPECT_NEAR(Height(), seen, 1e-4f);
    World::Frame(0.01f);
    EXPECT_NEAR(Height(), seen, 0.1f);
    EXPECT_EQ(Figure->Current().Hash, Idle);
    EXPECT_EQ(Figure->Next().Hash, Hit);
}

TEST_F(AnimatorTest, ACopyOfTheControllerPlaysOtherClipsAtTheSamePhase)
{
    World::Frame(0.25f);
    World::Frame(0.25f);
    const auto armed = Controller->Copy("armed");
    // The clip to replace is named by the original one, also in the second call below, which puts
    // Stands back while it plays.
    armed->Replace(*Stands, Hits);
    // Has to be read before SetController, which starts again at time 0.
    const double phase = Figure->Current().Time;
    Figure->SetController(armed);
    EXPECT_EQ(Figure->Current().Time, 0);
    Figure->Play(Idle, phase);
    EXPECT_NEAR(Height(), 45, 1e-4f);
    armed->Replace(*Stands, Stands);
    World::Frame(0.1f);
    EXPECT_NEAR(Height(), 6, 1e-4f);
    // Equal again only because the replacement was taken back; the controller that was copied has
    // kept its clips.
    EXPECT_EQ(armed->Clips(), Controller->Clips());
}

TEST_F(AnimatorTest, BonesAreNodesLikeOthers)
{
    World::Frame(0.25f);
    World::Frame(0.25f);
    // At 0.5 s Arm stands at (0, 5, 0) within Body, and the quarter turn about z makes that (-5,
    // 0, 0).
    EXPECT_LT(Distance(Glove->WorldPosition(), {-5, 0, 0}), 1e-4f) << "turned by what the clip leaves alone";
    // Reading the count does not change it, but a movement of a bone further up does.
    const uint32_t moves = Glove->MoveCount();
    EXPECT_EQ(Glove->MoveCount(), moves);
    World::Frame(0.1f);
    EXPECT_NE(Glove->MoveCount(), moves);
    Figure->MyNode().SetPosition({1, 0, 0});
    // Arm is now at 6, which is -6 along x, and the figure's step of 1 brings it back to -5.
    EXPECT_LT(Distance(Glove->WorldPosition(), {-5, 0, 0}), 1e-4f);

    Body->SetRotation({});           // stays, since no clip turns it
    Arm->SetPosition({0, -1, 0});    // until the next frame
    EXPECT_EQ(Glove->WorldPosition(), Vec3(1, -1, 0));
    const Ref<Node> copy = Figure->MyNode().Clone();
    World::Frame(0.1f);
    // The clip has overwritten the -1 set by hand: 0.7 s gives 7. The copy began at 0 and has
    // played only this frame, so it stands at 1.
    EXPECT_LT(Distance(Glove->WorldPosition(), {1, 7, 0}), 1e-4f);
    EXPECT_NEAR(copy->FindDeep("Glove")->WorldPosition().Y, 1, 1e-4f) << "begins its own life";

    Figure->SetEnabled(false);
    World::Frame(0.1f);
    EXPECT_LT(Distance(Glove->WorldPosition(), {1, 7, 0}), 1e-4f) << "stays as it was";
    // Poses the bones below a node straight from a clip, without an animator or its time.
    Sample(*Hits, 0.5f, Figure->MyNode());
    EXPECT_EQ(Glove->WorldPosition(), Vec3(1, 45, 0));
    Figure->SetEnabled(true);
    // The pose of 0.7 s returns on enabling, before another frame has run.
    EXPECT_LT(Distance(Glove->WorldPosition(), {1, 7, 0}), 1e-4f) << "and goes on from there";
}

TEST_F(AnimatorTest, BonesMayComeAndGo)
{
    const Ref<Node> other = Node::Create("Other");
    Arm->SetParent(other);
    World::Frame(0.25f);
    World::Frame(0.25f);
    EXPECT_EQ(Height(), 0) << "no longer its arm";
    Arm->DestroyNow();
    // The new node is found by its name, and the time has gone on meanwhile: 0.6 s gives 6.
    const Ref<Node> arm = Body->AddChild("Arm");
    World::Frame(0.1f);
    EXPECT_NEAR(arm->Position().Y, 6, 1e-4f);

    const Ref<Node> rider = Body->AddChild("Rider");    // with an arm of the same name
    const Ref<Node> second = rider->AddChild("Arm");
    // Puts the rider's "Arm" ahead of the figure's own in the tree, so a search that takes the
    // first match could pick the wrong one.
    rider->SetFirstSibling();
    World::Frame(0.1f);
    rider->Add<Animator>()->SetController(Controller);
    World::Frame(0.1f);
    EXPECT_NEAR(second->Position().Y, 1, 1e-4f);
    // The figure's arm has followed its own clip through both frames, to 0.8 s, while the rider's
    // has had one.
    EXPECT_NEAR(arm->Position().Y, 8, 1e-4f);
}

namespace {

/// Sees the figure in a small picture, eight pixels a unit.
Ref<Camera> InFront()
{
    const Ref<Camera> camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 0, 5});
    camera->MyNode().SetRotation(Quat::Euler(0, 180, 0));
    camera->Orthographic = true;
    // Half the height of the view: 8 units fall on 64 rows.
    camera->OrthographicSize = 4;
    camera->ClearMode = Camera::Clear::Color;
    camera->Target = std::make_shared<RenderTexture>(64, 64);
    return camera;
}

/// A figure of two bones in a folder with a controller, seen by a camera.
class AnimatedModel : public testing::Test, public TestData::AssetFolder {
protected:
    AnimatedModel()
    {
        Put("Horse.glb", TestData::SampleModel());
        // Bekle has no clip. "clips [Horse]" brings in the model's clips, but Kos has a state
        // already, so no third one is made.
        Put("Horse.controller",
            "bools [Kos]\nstates [{ name Bekle, next { to Kos, when Kos } }, { name Kos, clip \"Horse#Kos\" }]\n"
            "clips [Horse]\nafterClips [{ to Bekle, after 1 }]");
    }
};

}

TEST_F(AnimatedModel, ControllersAreFiles)
{
    const auto controller = Assets::Load<AnimationController>("Horse");
    ASSERT_TRUE(controller && Log.empty()) << (Log.empty() ? "" : Log[0]);
    EXPECT_EQ(controller->Name, "Horse");
    ASSERT_EQ(controller->States().size(), 2u) << "the clip has a state already";
    // Shared pointers are compared, so both loads have to give the same clip object. Bekle adds
    // nothing to the list.
    EXPECT_EQ(controller->Clips(), std::vector{Assets::Load<AnimationClip>("Horse#Kos")});

    // A missing clip is only logged, and its state stands still; a transition to an unknown state
    // makes the whole load fail.
    Put("Lame.controller", "states [{ name Kos, clip \"Horse#Topal\" }]");
    Put("Lost.controller", "states [{ name Kos, next [{ to Nowhere }] }]");
    const Ref<Animator> figure = Assets::Load<Template>("Horse")->Clone()->Add<Animator>();
    figure->SetController(Assets::Load<AnimationController>("Lame"));
    World::Frame(0.1f);
    EXPECT_FALSE(Assets::Load<AnimationController>("Lost"));
    ASSERT_EQ(Log.size(), 2u) << Base::Join(Log, "\n");
    EXPECT_EQ(Log[0], "Lame.controller: there is no clip 'Horse#Topal': Kos stands still");
    EXPECT_TRUE(Base::Contains(Log[1], "Lost.controller") && Base::Contains(Log[1], "Nowhere")) << Log[1];
}

TEST_F(AnimatedModel, PicturesFollowThePose)
{
    const TestData::OffScreen device;
    const auto model = Assets::Load<Template>("Horse");
    const auto skin = Assets::Load<Material>("Horse#Skin");
    // White and unlit, so the picture does not depend on any light.
    skin->SetColor("baseColorFactor", {1, 1, 1, 1});
    skin->SetKeyword("_UNLIT", true);
    const Ref<Node> horse = model->Clone();
    const Ref<Animator> animator = horse->Add<Animator>();
    animator->SetController(Assets::Load<AnimationController>("Horse"));
    animator->Play(NameHash("Kos"));
    // Holds the pose at the time given to Play, whatever the frames add.
    animator->Speed = 0;

    const Ref<Camera> camera = InFront();
    const auto height = [&] {    // of the picture's middle column above the figure's feet, in units
        const Picture seen = camera->Target->Read();
        int rows = 0;
        // Counts the rows in which something was drawn; 16 of them make the height of 2 expected
        // below.
        for (int y = 0; y < 64; y++)
            rows += seen.At(35, y).A > 0;
        return float(rows) / 8;
    };
    const Ref<SkinnedMeshRenderer> body = horse->FindBelow<SkinnedMeshRenderer>();
    for (int frame = 0; frame < 3; frame++)    // posed by the camera, then by all cores
        World::Frame(0.1f);
    EXPECT_EQ(height(), 2);
    animator->Play(NameHash("Kos"), 0.5);    // the upper corners go up by one, and turn
    World::Frame(0.1f);
    const float lifted = height();
    // Renders again without a frame in between; the same pose must come out whichever way it was
    // computed.
    camera->Render();
    EXPECT_EQ(height(), lifted);
    EXPECT_NE(lifted, 2);
    EXPECT_NEAR(body->BlendWeight(0), 100, 1) << "clips move blend shapes too";
    // Taken out before the height is measured, so that the bones alone explain the difference
    // below.
    body->SetBlendWeight(0, 0);
    animator->SetEnabled(false);    // bone by bone
    camera->Render();
    const float alone = height();
    // With both places given to the first bone, the corners that hung on the second must move.
    body->SetBones({body->Bones()[0], body->Bones()[0]});
    camera->Render();
    EXPECT_NE(height(), alone);
}

TEST_F(AnimatedModel, EachPartOfAFigureIsSeenAndCastsAsItSaysItself)
{
    const TestData::OffScreen device;
    const Ref<Node> figure = Assets::Load<Template>("Horse")->Clone();
    figure->Add<Animator>()->SetController(Assets::Load<AnimationController>("Horse"));
    const auto flat = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
    flat->SetColor("_BaseColor", {1, 0, 0, 1});
    flat->SetFloat("_Cull", float(Cull::Off));
    const Ref<SkinnedMeshRenderer> body = figure->FindBelow<SkinnedMeshRenderer>();
    body->SetMaterials({flat});
    // Copies the body's mesh, moved sideways by whole widths of its own, so that the parts do not
    // overlap in the picture.
    const auto aside = [&](float widths) {
        MeshData data = body->Mesh()->Data();
        const float width = data.Vertices[0].X + data.Vertices[1].X;    // one of them stands at 0
        for (Vec3& vertex : data.Vertices)
            vertex.X += width * widths;
        return std::make_shared<Mesh>(std::move(data), "Sleeve");
    };
    const Ref<SkinnedMeshRenderer> sleeve = figure->AddChild("Sleeve")->Add<SkinnedMeshRenderer>();
    sleeve->SetMaterials({flat});
    // Both parts hang on the same bones and take the same pose, but keep their own settings.
    sleeve->SetBones(body->Bones());
    sleeve->SetMesh(aside(2));

    const auto wall = MeshRenderer::Create("Wall", Mesh::Square(), std::make_shared<Material>(Shader::Find("ZELK/Ortam")));
    wall->MyNode().SetPosition({0, 0, -2});
    wall->MyNode().SetRotation(Quat::Euler(0, 180, 0));
    wall->MyNode().SetScale(20);
    const auto sun = Node::Create("Sun")->Add<Light>();    // throws the figure's shadow below its feet
    // The light falls as far back as it falls down. On the wall 2 units behind, the shadow lies 2
    // units lower, which is 16 pixels: row 24 for what stands at row 40.
    sun->MyNode().SetRotation(Quat::Look({0, -1, -1}));
    sun->ShadowMode = Light::Shadows::Hard;
    const Ref<Camera> camera = InFront();
    const auto look = [&](int column) -> std::string {
        const Picture seen = camera->Target->Read();
        // Column 8 shows the bare wall in full light, as the measure for the shadow.
        const Pixel part = seen.At(column, 40), below = seen.At(column, 24), light = seen.At(8, 24);
        return std::string(part.R > 200 && part.G < 50 ? "seen" : "hidden") + (below.R < light.R * 0.9f ? ", casts" : "");
    };

    // A width is 8 pixels, so the sleeve stands at 36 + 16, and at 36 + 24 when moved by three
    // widths.
    constexpr int Body = 36, Sleeve = 52, Far = 60;
    // The cases run in order on the same sleeve, and each starts from what the last one left.
    // CastShadows stays at Only from the third case until "back", so the cases between them show
    // that the shadow goes too.
    const struct {
        const char* Name;
        std::function<void()> Change;
        const char* Sleeve;
    } cases[] = {
        {"both", [] {}, "seen, casts"},
        {"no shadow", [&] { sleeve->CastShadows = Renderer::Shadows::Off; }, "seen"},
        {"only its shadow", [&] { sleeve->CastShadows = Renderer::Shadows::Only; }, "hidden, casts"},
        {"on a layer that nobody looks at", [&] { sleeve->MyNode().Layer = 9; }, "hidden"},
        {"switched off", [&] { sleeve->MyNode().Layer = 0, sleeve->ForcedOff = true; }, "hidden"},
        {"gone", [&] { sleeve->ForcedOff = false, sleeve->SetEnabled(false); }, "hidden"},
        {"back", [&] { sleeve->SetEnabled(true), sleeve->CastShadows = Renderer::Shadows::On; }, "seen, casts"},
    };
    camera->LayerMask = ~(1u << 9);
    for (const auto& c : cases) {
        c.Change();
        World::Frame(0.1f);
        // The body must look the same in each case: what is set on one part may not reach another
        // with the same bones.
        EXPECT_EQ(look(Body), "seen, casts") << c.Name;
        EXPECT_EQ(look(Sleeve), c.Sleeve) << c.Name;
    }
    // Swaps the mesh of a renderer that has been drawn already; the old place must lose both the
    // part and its shadow.
    sleeve->SetMesh(aside(3));
    World::Frame(0.1f);
    EXPECT_EQ(look(Sleeve), "hidden");
    EXPECT_EQ(look(Far), "seen, casts") << "another piece, which reaches farther";
}
