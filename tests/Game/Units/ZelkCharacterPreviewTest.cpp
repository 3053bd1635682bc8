/*
 * Checks the stage that draws one class's figure into a texture for the login screens. The fixture
 * writes a small class catalog and its models into an asset folder, and the tests then drive one
 * preview component through Show, Follow and RenderNow and look at its model node or its pixels.
 * The catalog cache, the active login screens and the shader globals outlive a test, so whoever
 * changes them puts them back.
 */
#include "Game/Units/ZelkCharacterPreview.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Shader.h"
#include "Game/Client/ZelkGameClient.h"
#include "TestData/AssetFolder.h"
#include "TestData/OffScreen.h"
#include "TestData/SampleModel.h"
#include "TestData/Until.h"
#include "UI/Login/ZelkLoginScreens.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;

namespace {

// Login screens whose state a test sets directly: Now, Class and Slot are what the preview is
// meant to react to, and the other answers stay empty or zero.
struct Screens : UI::IZelkLoginScreens {
    Screen Now = Screen::Create;
    int32_t Class = 0, Slot = -1;

    Screen Current() const override { return Now; }
    int32_t SelectedClass() const override { return Class; }
    int32_t SelectedSlot() const override { return Slot; }
    int32_t UnitCount() const override { return 0; }
    std::optional<std::string> UnitName(int32_t) const override { return {}; }
    bool PreviewShown() const override { return false; }
    int32_t PreviewProfession() const override { return 0; }
    Ref<Ui::InputField> UserField() const override { return {}; }
    Ref<Ui::InputField> PassField() const override { return {}; }
    Ref<Ui::Button> OkButton() const override { return {}; }
    void Show(Screen) override {}
    void Select(int32_t) override {}
    void PickClass(uint8_t) override {}
    void TestLogin(std::string_view) override {}
    void TestBegin() override {}
    void Message(std::string_view) override {}
};

class ZelkCharacterPreviewTest : public TestData::AssetFolder, public testing::Test {
protected:
    ZelkCharacterPreviewTest()
    {
        // The caches are emptied before the files are written, or a catalog read by an earlier
        // test would still answer.
        ZelkClassCatalog::ResetCache();
        Icerik::ZelkIcerik::Reset();
        Put("Figures/Square.glb", TestData::SampleModel());
        // Three kinds of entry: profession 0 has a model file, 3 has a template that loads late,
        // and 4 has no model at all.
        Put("Zelk/ClassCatalog.asset", R"(entries [
            { profession 0, figure Square, eskiTemplate "Figures/Square" }
            { profession 3, figure Late, templateRef "Figures/Late" }
            { profession 4, figure Nobody }
        ])");
        Put("Figures/Late.template", "node Body");
        // With this off the tests choose the moment of each Show and Follow themselves.
        Preview->autoFromLoginUi = false;
    }
    ~ZelkCharacterPreviewTest() override
    {
        // Active points at a component of one test's world, so it must not be left set for the
        // next test.
        UI::ZelkLoginScreens::Active = nullptr;
        ZelkClassCatalog::ResetCache();
    }

    // This initializer runs before the constructor body, which already needs Preview.
    Ref<ZelkCharacterPreview> Preview = Node::Create("Preview")->Add<ZelkCharacterPreview>();
};

TEST_F(ZelkCharacterPreviewTest, ShowsAClassOnAClearBackground)
{
    const TestData::OffScreen screen;
    EXPECT_EQ(ZelkCharacterPreview::Instance, Preview);
    ASSERT_TRUE(Preview->Show(0));
    // -1 stands until the first render has measured where the feet are; after it the value lies
    // between 0 and 0.3.
    EXPECT_EQ(Preview->FeetViewportY, -1);
    const Ref<Node> model = Preview->Model();
    // Showing the class that is already there succeeds and keeps the very same node instead of
    // building a second one.
    EXPECT_TRUE(Preview->Show(0));
    EXPECT_EQ(Preview->Model(), model);
    EXPECT_EQ(Preview->VisibleRenderers, 1);

    Preview->SetYaw(180);    // it is seen from behind
    const Engine::Environment before = Engine::Environment::Active();
    Preview->RenderNow();
    EXPECT_EQ(Engine::Environment::Active().AmbientMode, before.AmbientMode);
    const Picture picture = Preview->Texture()->Read();
    // A corner pixel must be fully transparent, while more than 5000 others are not.
    EXPECT_EQ(picture.At(5, 5).A, 0);
    int seen = 0;
    for (const Pixel& pixel : picture.Pixels)
        seen += pixel.A > 0;
    EXPECT_GT(seen, 5000);
    EXPECT_GT(Preview->FeetViewportY, 0);
    EXPECT_LT(Preview->FeetViewportY, 0.3f);
    EXPECT_FALSE(Preview->SaveFace("face.png", 0, 0.6f)) << "it has no head";

    // A copy of all the globals, because the two vectors set next would tint whatever is drawn in
    // later tests.
    const PropertyBlock map = Shader::Globals();
    Shader::Globals().SetVector(Property("_ZelkSisRenk"), {0.2f, 0.9f, 0.2f, 0.8f});
    Shader::Globals().SetVector(Property("_ZelkSisParam"), {1, 0.1f, 0, 0});
    Preview->RenderNow();
    EXPECT_EQ(Preview->Texture()->Read().Pixels, picture.Pixels) << "the map's mist reaches the stage";
    EXPECT_GT(Shader::Globals().Vector(Property("_ZelkSisRenk")).W, 0) << "the map has lost its mist";
    Shader::Globals() = map;
}

TEST_F(ZelkCharacterPreviewTest, ALateModelIsShownIfItIsStillWanted)
{
    // Both calls fail, for different reasons: 4 has nothing to load, while 3 is still loading and
    // appears by itself later.
    EXPECT_FALSE(Preview->Show(4));
    EXPECT_FALSE(Preview->Show(3));
    TestData::Until([&] { return bool(Preview->Model()); });
    EXPECT_EQ(Preview->Model()->Name, "_Onizleme_3_Late");
    Preview->Hide();
    EXPECT_FALSE(Preview->Model());
}

TEST_F(ZelkCharacterPreviewTest, FollowsTheLoginScreens)
{
    const Ref<Screens> screens = Node::Create("Screens")->Add<Screens>();
    UI::ZelkLoginScreens::Active = screens;
    Preview->client = Node::Create("Client")->Add<ZelkGameClient>();
    Preview->client->Characters.resize(1);
    Preview->client->Characters[0].Slot = 2;
    Preview->Follow();
    EXPECT_EQ(Preview->Profession(), 0);
    screens->Now = Screens::Screen::Select;
    Preview->Follow();
    EXPECT_FALSE(Preview->Model()) << "no slot is chosen";
    // The slot is compared with the character's own Slot and not used as an index: the only
    // character lies at index 0.
    screens->Slot = 2;
    Preview->Follow();
    EXPECT_TRUE(Preview->Model());
    // Disabled screens leave the model standing; entering the world is what removes it.
    screens->SetEnabled(false);
    Preview->Follow();
    EXPECT_TRUE(Preview->Model());
    Preview->client->Phase = Net::NetPhase::InWorld;
    Preview->Follow();
    EXPECT_FALSE(Preview->Model());
}

}
