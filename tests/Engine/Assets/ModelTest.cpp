/*
 * Loads glTF models from the asset folder and checks the nodes, meshes, materials and clips made
 * from them, once by rendering one. The models come from TestData::SampleModel, from GlbWriter or
 * from JSON text written here. Positions are expected with X negated against the file, and the
 * winding of triangles, tangents and rotations has to follow that. Damaged models go through
 * Complaint, which writes them to one path again and again and returns the first line of the log.
 */
#include "Engine/Assets/Model.h"

#include "Base/Text.h"
#include "Engine/Animation/Clip.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Render/Texture.h"
#include "TestData/AssetFolder.h"
#include "TestData/OffScreen.h"
#include "TestData/SampleModel.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using TestData::GlbWriter;

namespace {

class ModelTest : public testing::Test, public TestData::AssetFolder {
protected:
    /// What the log says of a damaged model; empty for a sound one. Something can be seen in its place, unless only a clip
    /// is damaged: then the figure stands.
    std::string Complaint(const std::string& bytes, bool stands = false)
    {
        Log.clear();
        Put("bad.glb", bytes);
        // The roots stay the same, but setting them makes Assets forget the bad.glb of the call
        // before, which would otherwise answer for the new bytes. The copy keeps SetRoots from
        // being handed its own list.
        Assets::SetRoots(std::vector(Assets::Roots()));
        const auto model = Assets::Load<Template>("bad");
        if (Log.empty())
            return {};
        if (stands) {
            EXPECT_FALSE(model->Root().Children().empty());
            // A damaged clip is simply not there, while the rest of the model loads. Damage
            // elsewhere replaces the whole template by a cube.
            EXPECT_FALSE(Assets::Load<AnimationClip>("bad"));
        } else
            EXPECT_EQ(model->Clone()->Find<MeshRenderer>()->Mesh(), Mesh::Cube());
        return Log[0];
    }
};

}

TEST_F(ModelTest, FiguresComeWithMeshesBonesAndMaterials)
{
    Put("Figures/Horse.glb", TestData::SampleModel());
    const Ref<Node> horse = Assets::Load<Template>("Figures/Horse")->Clone();
    ASSERT_TRUE(Log.empty()) << Log[0];
    EXPECT_EQ(horse->Name, "Horse");
    EXPECT_FALSE(horse->FindDeep("Elsewhere"));    // not in the scene
    const Ref<Node> head = horse->FindChild("Bip01/Bip01 Head");
    // glTF is right-handed and the engine left-handed, so X changes its sign on the way in.
    EXPECT_EQ(head->Position(), Vec3(-3, 1, 0));    // what was on the left is on the left

    const Ref<SkinnedMeshRenderer> body = horse->FindChild("Figure")->Find<SkinnedMeshRenderer>();
    ASSERT_EQ(body->Bones().size(), 2u);
    EXPECT_EQ(body->Bones()[1], head);
    EXPECT_EQ(body->BlendShape("higher"), 0);
    const MeshData& data = body->Mesh()->Data();
    EXPECT_EQ(data.Vertices[2], Vec3(-1, 2, 0));
    EXPECT_EQ(data.Normals[2], Vec3(0, 0, 1));
    // The last number tells the side of the bitangent. Mirroring swaps the sides, so it has to
    // change sign along with X.
    EXPECT_EQ(data.Tangents[2], Vec4(-1, 0, 0, -1));
    EXPECT_EQ(data.Uv[0], Vec2(0, 0));
    // The inverse of the head's place (-3, 1, 0): a vertex at the bone comes out at 0, 0, 0.
    EXPECT_EQ(data.BindPoses[1].Position, Vec3(3, -1, 0));
    EXPECT_EQ(data.BlendShapes[0].Vertices[3], Vec3(0, 1, 0));
    // Bones first, then their shares. Corner 2 hangs wholly on bone 1, the head, and corner 3 half
    // on it and half on bone 0.
    EXPECT_EQ(data.Weights[2], (BoneWeights{{1, 0, 0, 0}, {1, 0, 0, 0}}));
    EXPECT_EQ(data.Weights[3], (BoneWeights{{1, 0, 0, 0}, {0.5f, 0.5f, 0, 0}}));
    // Mirroring alone would turn the triangles inside out, so their corners must be swapped too.
    // The cross product of two edges has to point the way of the normal.
    const auto& corners = data.Submeshes[0].Indices;    // still seen from where its normals point
    const Vec3 a = data.Vertices[corners[0]], b = data.Vertices[corners[1]], c = data.Vertices[corners[2]];
    EXPECT_GT(Dot(Cross(b - a, c - a), data.Normals[0]), 0);

    const auto skin = body->Material();
    EXPECT_EQ(skin, Assets::Load<Material>("Figures/Horse#Skin"));
    EXPECT_EQ(skin->Shader()->Name(), "ZELK/Model");
    EXPECT_EQ(skin->Color("baseColorFactor"), (Color{0.5f, 1, 1, 0.5f}));    // as displayed
    EXPECT_EQ(skin->Float("alphaCutoff"), 0.25f);
    EXPECT_EQ(skin->Float("_Cull"), 0);
    EXPECT_EQ(skin->Queue(), Material::CutOut);
    EXPECT_TRUE(skin->Keyword("_ALPHATEST_ON"));
    EXPECT_EQ(skin->Texture("baseColorTexture")->Pixels().At(0, 1), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(skin->Scale("baseColorTexture"), Vec2(2, 4));
    // glTF counts V from the top, the engine from the bottom, so an offset o with scale s becomes
    // 1 - o - s. With scale 4, the -3.25 here stands for 0.25 in the file: 1 - 0.25 - 4.
    EXPECT_EQ(skin->Offset("baseColorTexture"), Vec2(0.5f, -3.25f));

    // Keeps what has a size of its own. The template and the material are loaded as well but don't
    // show up in this list.
    std::string kinds;
    for (const Assets::Loaded& each : Assets::All())
        if (each.Bytes)
            kinds += Base::Format("{0} {1}, ", each.Kind, each.Path);
    EXPECT_EQ(kinds, "AnimationClip Figures/Horse#Kos, Mesh Figures/Horse#Body, Texture Figures/Horse#0, ");
}

TEST_F(ModelTest, LooksFromTheFrontAsItsMakerSawIt)
{
    const TestData::OffScreen device;
    Put("Horse.glb", TestData::SampleModel());
    const auto skin = Assets::Load<Material>("Horse#Skin");
    // Together with the next lines this removes whatever would change the picture's colors: tint,
    // tiling, light and blending between pixels. Thus the pixels can be compared exactly. The
    // clone below uses this same material, so it has to be changed here.
    skin->SetColor("baseColorFactor", {1, 1, 1, 1});
    skin->SetScaleOffset("baseColorTexture", {1, 1}, {0, 0});
    skin->SetKeyword("_UNLIT", true);
    skin->Texture("baseColorTexture")->Filter = Filter::Point;
    skin->Texture("baseColorTexture")->Anisotropy = 1;
    const Ref<Node> horse = Assets::Load<Template>("Horse")->Clone();
    horse->FindDeep("Bip01 Head")->SetPosition({-3, 1.5f, 0});    // pulls the upper corners up

    const Ref<Camera> camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 0, 5});    // in front of it
    camera->MyNode().SetRotation(Quat::Euler(0, 180, 0));
    camera->Orthographic = true;
    camera->OrthographicSize = 4;
    camera->ClearMode = Camera::Clear::Color;
    // The size 4 is half the height, so 8 units fill 64 pixels. Seen from the front, X runs to the
    // left: column = 32 - 8x, row = 32 + 8y. The figure's edge at x -1 lies at column 40 and the
    // one at 0 at column 32, so columns 33 and 38 show it, while 30 and 42 stay empty.
    camera->Target = std::make_shared<RenderTexture>(64, 64);    // eight pixels a unit
    camera->Render();
    const Picture seen = camera->Target->Read();
    const Pixel nothing{0, 0, 0, 0};
    EXPECT_EQ(seen.At(33, 46), (Pixel{255, 0, 0, 255}));    // the picture's upper left corner
    EXPECT_EQ(seen.At(38, 46), (Pixel{255, 255, 255, 255}));
    EXPECT_EQ(seen.At(33, 33), (Pixel{255, 255, 255, 255}));
    EXPECT_EQ(seen.At(30, 40), nothing);
    EXPECT_EQ(seen.At(42, 40), nothing);
    ASSERT_TRUE(Log.empty()) << Log[0];
}

TEST_F(ModelTest, ClipsAreSampledEvenly)
{
    Put("Horse.glb", TestData::SampleModel());
    const auto clip = Assets::Load<AnimationClip>("Horse#Kos");
    ASSERT_TRUE(clip);
    EXPECT_EQ(Assets::LoadAll<AnimationClip>("Horse").size(), 1u);
    EXPECT_EQ(clip->Length, 1);    // from the first key on
    // 30 frames a second for one second, and one more since both ends are kept.
    ASSERT_EQ(clip->FrameCount, 31u);
    // The lists hold indices into Targets, not names.
    const auto name = [&](uint16_t target) { return clip->Targets[target]; };

    ASSERT_EQ(clip->Positions.Moving.size(), 1u);
    EXPECT_EQ(name(clip->Positions.Moving[0]), "Bip01 Head");
    EXPECT_EQ(clip->Positions.Frames[0], Vec3(-3, 1, 0));
    // The head climbs from 1 to 2 in 15 frames and sinks back in the next 15, so frame 5 is a
    // third of the way up. As one target moves, Frames has one position a frame and the index is
    // the frame number.
    EXPECT_NEAR(clip->Positions.Frames[5].Y, 1 + 5 / 15.0f, 1e-5f);
    EXPECT_NEAR(clip->Positions.Frames[15].Y, 2, 1e-5f);
    EXPECT_NEAR(clip->Positions.Frames[30].Y, 1, 1e-5f);
    ASSERT_EQ(clip->Positions.Still.size(), 1u);    // what never changes is kept once
    EXPECT_EQ(name(clip->Positions.Still[0]), "Bip01");

    const auto& turns = clip->Rotations.Frames;    // to the right and back, by the short way
    EXPECT_NEAR((turns[15] * Vec3{0, 0, 1}).X, -1, 1e-4f);
    EXPECT_NEAR(turns[30].W, 1, 1e-4f);
    // q and -q are the same rotation, but blending between them goes the long way round. The
    // product of neighbors shows it: a quarter turn in 15 even steps is 6 degrees a step, which
    // gives cos 3° = 0.9986, while a flipped sign would make it negative.
    for (size_t i = 1; i < turns.size(); i++)
        EXPECT_GT(Dot(turns[i - 1], turns[i]), 0.9f);

    ASSERT_EQ(clip->BlendShapes.size(), 1u);
    EXPECT_EQ(clip->BlendShapes[0].Name, "higher");
    // A step, not a ramp: nothing just before the middle and all of it just after. Weights run to
    // 100 here, where glTF has 1.
    EXPECT_EQ(clip->Weights.Frames[14], 0);
    EXPECT_EQ(clip->Weights.Frames[16], 100);
}

TEST_F(ModelTest, OtherFilesBesideIt)
{
    Put("Ev/Doku/duvar.png", Picture(2, 2, {9, 9, 9, 255}).Png());
    // Three corners of three floats are the 36 bytes that the JSON names. The file has no normals,
    // and the ones computed from these corners must point to +Z.
    Put("Ev/duvar.bin", TestData::ByteWriter().F32s({0, 0, 0, 1, 0, 0, 0, 1, 0}).Bytes);
    const std::string text = R"({"asset": {"version": "2.0"}, "buffers": [{"byteLength": 36, "uri": "FILE"}],
        "bufferViews": [{"buffer": 0, "byteLength": 36}], "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"}],
        "images": [{"uri": "Doku/duvar.png"}], "textures": [{"source": 0}],
        "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}, "alphaMode": "BLEND"}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}],
        "nodes": [{"mesh": 0, "matrix": [0, 0, -2, 0, 0, 2, 0, 0, 2, 0, 0, 0, 5, 0, 0, 1]}]})";
    Put("Ev/duvar.gltf", Base::Replace(text, "FILE", "duvar.bin"));
    // The same model with a buffer one folder up. That file is put there with the right length, so
    // the complaint can't come from a missing or short file.
    Put("Ev/kacak.gltf", Base::Replace(text, "FILE", "../duvar.bin"));
    Put("duvar.bin", std::string(36, '\0'));
    const auto loading = Assets::LoadLater<Template>("Ev/duvar");
    TestData::Until([&] { return loading->Done(); });
    ASSERT_TRUE(Log.empty()) << Log[0];
    const Ref<MeshRenderer> wall = loading->Result()->Root().FindBelow<MeshRenderer>(true);
    EXPECT_EQ(wall->Mesh()->Data().Normals[0], Vec3(0, 0, 1));    // computed
    // An image path counts from the folder of the .gltf file. The model takes the variant of the
    // texture whose part is called tiled.
    EXPECT_EQ(wall->Material()->Texture("baseColorTexture"), Assets::Load<Texture>("Ev/Doku/duvar#tiled"));
    EXPECT_EQ(wall->Material()->Queue(), Material::Transparent);
    // glTF writes matrices column by column: X goes to (0, 0, -2), Z to (2, 0, 0), and the place
    // is (5, 0, 0). With X negated on both sides, the file's +X is asked for as (-1, 0, 0) and
    // gives (0, 0, -2), +Z gives (-2, 0, 0), and the place becomes (-5, 0, 0).
    const Matrix place = wall->MyNode().World();    // two units, a quarter turn
    EXPECT_LT(Distance(place.Position, {-5, 0, 0}), 1e-4f);
    EXPECT_LT(Distance(place.Direction({-1, 0, 0}), {0, 0, -2}), 1e-4f);
    EXPECT_LT(Distance(place.Direction({0, 0, 1}), {-2, 0, 0}), 1e-4f);

    Assets::Load<Template>("Ev/kacak");
    ASSERT_FALSE(Log.empty());    // nothing outside of its folder is read
}

TEST_F(ModelTest, DamagedFilesNameWhatIsWrong)
{
    const std::string good = TestData::SampleModel();
    EXPECT_EQ(Complaint(good), "");
    const struct {
        const char* What;
        const char* From;
        const char* To;    // as long
        // Set for the case that hurts a clip and nothing else, where the figure must still load.
        bool Stands = false;
    } cases[] = {
        {"has 3 numbers an element in place of 2", "VEC2", "VEC3"},
        {"numbers reach beyond buffer view", "\"count\": 6", "\"count\": 7"},
        {"there is no mesh 7", "\"mesh\": 0", "\"mesh\": 7"},
        {"there is no material 7", "\"material\": 0", "\"material\": 7"},
        {"there is no texture 7", "\"baseColorTexture\": {\"index\": 0", "\"baseColorTexture\": {\"index\": 7"},
        {"the node Bip01 stands in two places", "\"children\": [2]", "\"children\": [1]"},
        {"there is no node 9", "\"joints\": [1, 2]", "\"joints\": [1, 9]"},
        {"reaches beyond its buffer", "\"byteOffset\": 48", "\"byteOffset\": 99999"},
        {"no PNG or JPEG picture", "IHDR", "IHDD"},
        {"there is no sampler 8", "\"sampler\": 0", "\"sampler\": 8", true},
    };
    for (const auto& c : cases) {
        // Without this, a changed sample model would turn a case into a test of the undamaged
        // file.
        ASSERT_NE(good.find(c.From), good.npos) << c.From;
        std::string bad = Base::Replace(good, c.From, c.To);
        // Replacing 48 by 99999 makes the file 3 bytes longer, so 3 blanks are taken out of the
        // JSON, from double ones first. Otherwise the lengths in the headers would be wrong, and
        // the complaint would be about those.
        while (bad.size() > good.size()) {    // the headers keep their lengths
            const size_t blank = bad.find("  ");
            bad.erase(blank == bad.npos ? bad.find(' ') : blank, 1);
        }
        const std::string complaint = Complaint(bad, c.Stands);
        EXPECT_TRUE(Base::Contains(complaint, "bad.glb") && Base::Contains(complaint, c.What)) << c.What << " / " << complaint;
    }
    // Cuts at different depths: nothing at all, inside the 12 bytes of the file header, a little
    // way into the first chunk, in the middle, and one byte before the end.
    for (size_t size : {size_t(0), size_t(10), size_t(30), good.size() / 2, good.size() - 1})
        EXPECT_TRUE(Base::Contains(Complaint(good.substr(0, size)), "bad.glb")) << size;
    // Plain JSON is accepted under the name .glb too. So deep a nesting has to end in a message,
    // not in an exhausted stack.
    EXPECT_TRUE(Base::Contains(Complaint(R"({"asset": {"version": "2.0"}, "extras": )" + std::string(100000, '[')), "brackets"));
    EXPECT_TRUE(Base::Contains(Complaint(R"({"asset": {"version": "2.0"}, "extensionsRequired": ["KHR_draco"]})"), "KHR_draco"));
}

TEST_F(ModelTest, AFewBytesCantUnfoldIntoMillions)
{
    GlbWriter file;
    // Two keys 1700 seconds apart are 1700 * 30 + 1 = 51001 frames. For 2000 channels that would
    // be about 102 million scales, out of a file of some hundred kilobytes.
    const int times = file.Floats("SCALAR", 2, {0, 1700}), moves = file.Floats("VEC3", 2, {0, 0, 0, 1, 1, 1});
    std::string channels;
    for (int i = 0; i < 2000; i++)
        channels += R"({"sampler": 0, "target": {"node": 0, "path": "scale"}},)";
    // Takes off the last comma, which JSON doesn't allow.
    channels.pop_back();
    // The doubled braces are for Format, which turns them into single ones. The channels go in as
    // an argument, so their braces stay as they are.
    const std::string complaint = Complaint(
        file.Bytes(Base::Format(R"("nodes": [{{"name": "A"}}], "animations": [{{"samplers": [{{"input": {0}, "output": {1}}}],
            "channels": [{2}]}}])",
                                times, moves, channels)),
        true);
    EXPECT_TRUE(Base::Contains(complaint, "bad.glb: it unfolds into too much")) << complaint;
}
