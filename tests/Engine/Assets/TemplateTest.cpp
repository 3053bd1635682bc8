/*
 * Reads node trees from .template and .scene text and checks the objects made from them. A loaded
 * Template holds a tree outside the world, and Clone makes a living copy whose references point
 * into that copy. One template can copy others and change them, so circles, missing names and the
 * order of loading are tested as well. TestSwitch reports what happens to components: it keeps the
 * level it saw when attached and counts how many woke.
 */
#include "Engine/Assets/Template.h"

#include "Base/Text.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Assets/TreeReader.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/MeshRenderer.h"
#include "TestData/AssetFolder.h"
#include "TestData/ErrorOf.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct TestSwitch : Component {
    int Level = 1, AttachedWith = 0;
    Ref<Node> Door;
    Ref<TestSwitch> Other;
    std::vector<Ref<Light>> Lamps;
    // Shared by all switches, so the fixture sets it back to 0 before each test.
    static inline int Awake = 0;

    // Shows the order: if the fields were filled in after this call, AttachedWith would be 1, the
    // default, and not the level from the file.
    void Attached() override { AttachedWith = Level; }
    void Wake() override { Awake++; }

    // A reference is written as the path of a node. For a component, the one of the field's type
    // is looked up on that node. AttachedWith is left out, as no file may set it.
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("level", &TestSwitch::Level);
        visit("door", &TestSwitch::Door);
        visit("other", &TestSwitch::Other);
        visit("lamps", &TestSwitch::Lamps);
    }
};
struct TestMark : Component {};
// Nothing refers to these two objects. They are here for their constructors, so that templates can
// name the two components.
const KnownComponent<TestSwitch> testSwitch;
const KnownComponent<TestMark> testMark;

class TemplateTest : public testing::Test, public TestData::AssetFolder {
protected:
    TemplateTest() { TestSwitch::Awake = 0; }
};

// Paths count from the node that holds the component: Door is a child, .. the parent, and a
// leading / starts at the root. The first switch names nodes that come later in the text, so
// references can be resolved only when the whole tree is there. Names with a blank need quotes.
constexpr std::string_view House = R"(
layer 5
TestSwitch { level 3, door Door, lamps [Door/Lamp "/Lamp 2"], other Door }
node Door {
    position 1 0 2, rotation 0 90 0, scale 2
    active false
    TestSwitch { level 4, door ".." }
    TestMark
    node Lamp { Light { enabled false, kind Point, color #FF8000 } }
}
node "Lamp 2" { Light }
)";

}

TEST_F(TemplateTest, DescribesATree)
{
    Put("House.template", House);
    const auto house = Assets::Load<Template>("House");
    EXPECT_EQ(house->Root().FindDeep("Lamp")->Find<Light>()->Color, Color::Of(255, 128, 0));    // walked, not copied
    // Loading wakes nothing, and the tree can't be found in the world.
    EXPECT_EQ(TestSwitch::Awake, 0);
    EXPECT_FALSE(FindNode("House", true));

    const Ref<Node> copy = house->Clone();
    EXPECT_EQ(copy->Name, "House");
    EXPECT_EQ(copy->Layer, 5);
    const Ref<Node> door = copy->FindChild("Door");
    EXPECT_EQ(door->Position(), Vec3(1, 0, 2));
    EXPECT_EQ(door->Scale(), Vec3(2, 2, 2));
    EXPECT_EQ(door->Rotation(), Quat::Euler(0, 90, 0));
    EXPECT_FALSE(door->ActiveSelf());
    EXPECT_TRUE(door->Find<TestMark>());
    EXPECT_FALSE(door->FindChild("Lamp")->Find<Light>()->Enabled());
    // Two switches are copied but one wakes: the one on Door has to wait, as its node isn't
    // active.
    EXPECT_EQ(TestSwitch::Awake, 1);

    // What pointed into the tree points into the copy.
    const Ref<TestSwitch> first = copy->Find<TestSwitch>();
    // The copy had its level before it was attached.
    EXPECT_EQ(first->AttachedWith, 3);
    EXPECT_EQ(first->Door, door);
    EXPECT_EQ(first->Other, door->Find<TestSwitch>());
    // The path .. led to the root, which in the copy is the copy itself, not the root of the
    // template.
    EXPECT_EQ(first->Other->Door, copy);
    ASSERT_EQ(first->Lamps.size(), 2u);
    EXPECT_EQ(first->Lamps[1], copy->FindChild("Lamp 2")->Find<Light>());
    EXPECT_TRUE(Log.empty()) << Log[0];
}

TEST_F(TemplateTest, CopiesOtherTemplates)
{
    Put("House.template", House);
    // The first word after node is its name, the second the template it copies. A missing template
    // costs a log entry, but the node stays and gets its own components.
    Put("Street.template", "node Left House { position 5 0 0, TestMark }, node Right House, node Lost Nowhere { TestMark }");
    Put("Loop.template", "node Again Loop");
    const auto loading = Assets::LoadLater<Template>("Street");
    TestData::Until([&] { return loading->Done(); });
    const Ref<Node> street = loading->Result()->Clone();
    EXPECT_EQ(street->FindChild("Left")->Position(), Vec3(5, 0, 0));
    EXPECT_TRUE(street->FindChild("Left/Door"));
    EXPECT_EQ(street->FindChild("Right")->Find<TestSwitch>()->Door, street->FindChild("Right/Door"));
    EXPECT_TRUE(street->FindChild("Lost")->Find<TestMark>());
    ASSERT_EQ(Log.size(), 1u);
    EXPECT_EQ(Log[0], "Street.template:1: there is no Template at 'Nowhere'");
    // The circle is cut: the inner node is there, but the template isn't unfolded again inside it.
    EXPECT_TRUE(Assets::Load<Template>("Loop")->Root().FindChild("Again"));
    EXPECT_EQ(Log[1], "Loop contains itself");

    // Two that contain each other must not wait for each other in the background.
    Put("Egg.template", "node Hen Hen, node Nest House");
    Put("Hen.template", "node Egg Egg, node Yard Street");
    // Both must be under way at once, as each needs the other. If each waited for the other to
    // finish, Until would never see them done.
    const auto egg = Assets::LoadLater<Template>("Egg"), hen = Assets::LoadLater<Template>("Hen");
    TestData::Until([&] { return egg->Done() && hen->Done(); });
    EXPECT_TRUE(egg->Result()->Root().FindChild("Hen/Yard/Left"));
}

TEST_F(TemplateTest, ChangesWhatItCopies)
{
    Put("Lamp.template", "Light { range 3, intensity 2 }, TestSwitch { level 5 }");
    Put("Post.template", "node Lamp Lamp, node Foot { TestMark }");
    // What is named again changes what was copied, and what has no counterpart is added. In A the
    // first Light sets the copied one's range, and the second finds no other Light to change.
    Put("Street.template", "node A Lamp { Light { range 9 }, Light, TestMark }, node B Lamp,"
                           "node Post Post { node Lamp { Light { range 7 } }, node Sign, node Sign }");
    const auto street = Assets::Load<Template>("Street");
    const Ref<Node> lamp = street->Root().FindChild("A");
    // Light and TestSwitch from the template, then the second Light and TestMark.
    EXPECT_EQ(lamp->Components().size(), 4u) << "a second one is added";
    EXPECT_EQ(lamp->Find<Light>()->Range, 9);
    EXPECT_EQ(lamp->Find<Light>()->Intensity, 2);
    EXPECT_EQ(lamp->Find<TestSwitch>()->Level, 5);
    // The changes to A stay in A: its sibling copies the same template and still has range 3.
    EXPECT_EQ(street->Root().FindChild("B")->Find<Light>()->Range, 3);
    const Ref<Node> post = street->Root().FindChild("Post");
    // Lamp matches a copied child and changes it. Sign matches none, and the second Sign isn't
    // taken for the first, so there are 2 + 2 children.
    EXPECT_EQ(post->ChildCount(), 4u) << "its lamp and foot, and two signs of its own";
    EXPECT_EQ(post->FindChild("Lamp")->Find<Light>()->Range, 7);
}

TEST_F(TemplateTest, LastsThroughAResetOfTheWorld)
{
    Put("House.template", House);
    const auto house = Assets::Load<Template>("House");
    World::Reset();
    EXPECT_TRUE(house->Clone()->FindChild("Door"));
}

TEST_F(TemplateTest, MistakesAreReportedAndAPinkCubeStandsIn)
{
    const struct {
        const char* Text;
        const char* Error;
    } cases[] = {
        {"TestSwitch { level 3\n door Window }", "bad.template:2: there is no node at 'Window'"},
        {"TestSwitch { other Door }, node Door", "bad.template:1: Door has no TestSwitch"},
        {"TestSwitch 5", "bad.template:1: a record in { } is expected here"},
        {"node Door {", "bad.template:1: a } is missing"},
        {"layer 32", "bad.template:1: 32 lies outside 0 .. 31"},
    };
    for (const auto& c : cases) {
        Log.clear();
        Put("bad.template", c.Text);
        // Makes Assets forget the bad.template of the case before, as all cases share one path.
        Assets::SetRoots(std::vector(Assets::Roots()));
        const auto bad = Assets::Load<Template>("bad");
        ASSERT_EQ(Log.size(), 1u) << c.Text;
        EXPECT_TRUE(Log[0].ends_with(c.Error)) << Log[0];
        EXPECT_EQ(bad->Clone()->Find<MeshRenderer>()->Mesh(), Mesh::Cube());
    }
    // An unknown component is reported and left out, and an unknown field is passed over without a
    // word. Neither brings in the cube.
    Put("new.template", "HoloDisplay { x 1 }, glow 5");    // made for a newer client
    EXPECT_TRUE(Assets::Load<Template>("new")->Root().Components().empty());
    EXPECT_EQ(Log.back(), "new.template:1: there is no component HoloDisplay");
}

TEST_F(TemplateTest, ScenesAreWrittenTheSameWay)
{
    Put("House.template", House);
    Put("Scenes/01_Koy.scene", R"(
environment { fog Linear, fogEnd 300, sun Sun }
node Sun { Light }
node Home House { position 3 0 0 }
node Guard { TestSwitch { door "/Home/Door" } }
)");
    Put("Scenes/bad.scene", "node A { layer x }");
    PackagedScenes::Register();
    EXPECT_TRUE(Scene::Exists("01_Koy"));
    // A damaged scene throws, where a damaged template would get a cube in its place. The
    // half-made scene must not stay behind, so All is empty.
    EXPECT_EQ(TestData::ErrorOf([] { Scene::Load("bad"); }), "DataFormatError: Scenes/bad.scene:1: 'x' is no whole number");
    EXPECT_EQ(Scene::All().size(), 0u);

    const auto loading = PackagedScenes::LoadLater("01_Koy"), none = PackagedScenes::LoadLater("none");
    TestData::Until([&] { return loading->Done(); });
    const Ref<Scene> village = loading->Result();
    // The leading / starts at the top of the scene, and the path goes on into the copied House.
    EXPECT_EQ(village->Find("Guard")->Find<TestSwitch>()->Door, village->Find("Home")->FindChild("Door"));
    EXPECT_EQ(Environment::Of(*village).FogMode, Environment::Fog::Linear);
    EXPECT_EQ(Environment::Of(*village).Sun, village->Find("Sun")->Find<Light>());
    // The switch of Guard and the one on the root of Home. The third is on the Door that isn't
    // active.
    EXPECT_EQ(TestSwitch::Awake, 2);
    EXPECT_THROW(none->Result(), Base::MissingKey);
}

TEST_F(TemplateTest, WhatItsFieldsLoadComesFirst)
{
    // Filled by hand, as FindNeeds wants just the text and a place for its result. None of the
    // assets named below exists.
    Assets::File file{.Path = "Street", .Part = "", .Name = "Street.template", .FullName = "", .Needs = {}};
    TreeReader::FindNeeds(R"(
environment { fogEnd 300, sky Sky }
node House Home { position 1 2 3, MeshRenderer { mesh "Props/Pole#Pole", materials [ stone, null, moss ], enabled true } }
node Sign { Unheard { material lost }, node Board { SpriteRenderer { sprite "ui#coin" } } }
)",
                          file);
    std::string needs;
    for (const auto& [type, path] : file.Needs)
        needs += Base::Format("{0} {1}, ", Base::TypeName(*type), path);
    // In the order of the text, each with the type its field asks for: Sky is a Material, and
    // Home, the second word after node, a Template. A null is no need. Neither is lost, since
    // nothing is known of the fields of Unheard.
    EXPECT_EQ(needs, "Material Sky, Template Home, Mesh Props/Pole#Pole, Material stone, Material moss, Sprite ui#coin, ");
}

TEST_F(TemplateTest, MaterialsAreTextToo)
{
    // The four numbers of _BaseMap_ST are scale and offset of _BaseMap, so 2 2 0 0 reads as the
    // scale (2, 2).
    Put("stone.material", R"(shader "ZELK/Ortam", queue 2450, keywords _NORMALMAP, tags { RenderType TransparentCutout }
passesOff ShadowCaster, values { _BaseColor #FF0000, _Cutoff 0.25, _BaseMap_ST 2 2 0 0, _BaseMap null })");
    Put("bad.material", "shader Nothing");
    Put("wall.template", "MeshRenderer { materials stone, block { _BaseColor 2 1 1 1 } }");
    const auto stone = Assets::Load<Material>("stone");
    ASSERT_TRUE(stone->Shader());
    EXPECT_EQ(stone->Shader()->Name(), "ZELK/Ortam");
    EXPECT_EQ(stone->Queue(), 2450);
    EXPECT_TRUE(stone->Keyword("_NORMALMAP"));
    EXPECT_FALSE(stone->PassOn("ShadowCaster"));
    EXPECT_EQ(stone->Color("_BaseColor"), Color::Of(255, 0, 0));
    EXPECT_EQ(stone->Scale("_BaseMap"), Vec2(2, 2));
    const Ref<MeshRenderer> wall = Assets::Load<Template>("wall")->Root().Find<MeshRenderer>();
    EXPECT_EQ(wall->Material(), stone);
    // The block belongs to the renderer, not to the shared material. Its 2 isn't cut down to 1.
    EXPECT_EQ(wall->Block().Color("_BaseColor"), (Color{2, 1, 1, 1}));
    // An unknown shader still gives a material, with one entry in the log.
    EXPECT_TRUE(Assets::Load<Material>("bad"));
    ASSERT_EQ(Log.size(), 1u);
    EXPECT_TRUE(Log[0].ends_with("bad.material:1: there is no shader 'Nothing'")) << Log[0];
}
