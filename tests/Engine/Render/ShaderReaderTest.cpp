/*
 * Tests the reading of shader text: the values, tags and pass states it yields, and the messages
 * for mistakes. Both tests build their text around the same minimal vertex and fragment code. The
 * error cases compare only the start of a message, which has to name the error type, the file and
 * the line.
 */
#include "Engine/Render/Shader.h"

#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Shader;

namespace {
// Four lines long, which the line numbers expected below depend on.
const std::string Code = "vertex\nvoid main() {}\nfragment\nvoid main() {}\n";
}

TEST(ShaderReader, ReadsValuesAndStates)
{
    const auto shader =
        Shader::Parse("// a comment\nshader \"ZELK/Two words\"\nqueue 2450\ntag RenderType Opaque\ntexture _MainTex grey\n"
                      "color _Tint 1 0.5 0 1   // warm\nfloat _ZTest 4\nkeyword _FAST\n"
                      "pass Forward\nblend SrcAlpha One\ntest _ZTest\ncull Off\n"
                          + Code + "pass Other\n" + Code,
                      "a.shader");
    EXPECT_EQ(shader->Name(), "ZELK/Two words");
    EXPECT_EQ(shader->Queue(), 2450);
    EXPECT_EQ(shader->Tag("RenderType"), "Opaque");
    EXPECT_EQ(shader->Defaults().Color("_Tint"), (Engine::Color{1, 0.5f, 0, 1}));
    // The text never names _MainTex_ST: declaring a texture brings this vector along, with scale 1
    // and offset 0.
    EXPECT_EQ(shader->Defaults().Vector("_MainTex_ST"), (Engine::Vec4{1, 1, 0, 0}));
    ASSERT_EQ(shader->Passes().size(), 2u);
    const Shader::Pass& pass = shader->Passes()[0];
    EXPECT_EQ(pass.DstAlpha.Value, float(Engine::Blend::One)) << "as the colours, unless given";
    // `test` was given a property's name instead of a fixed mode, so the state remembers where to
    // take its value from.
    EXPECT_EQ(pass.Test.From, Engine::Property("_ZTest"));
    EXPECT_TRUE(pass.IsPicture);
    EXPECT_FALSE(shader->Passes()[1].IsPicture);
}

TEST(ShaderReader, MistakesNameFileAndLine)
{
    const std::string start = "shader \"X\"\n";
    const std::pair<std::string, const char*> cases[] = {
        {start + "colour _A 1 1 1 1\npass Forward\n" + Code, "a.shader:2: 'colour'"},
        {start + "float _A one\npass Forward\n" + Code, "a.shader:2: 'one'"},
        {start + "texture _A pink\npass Forward\n" + Code, "a.shader:2:"},
        {start + "pass Forward\ncull Sideways\n" + Code, "a.shader:3: 'cull'"},
        {start + Code, "a.shader:2: code before"},
        {start + "pass Forward\nvertex\nvoid main() {}\n", "a.shader:4: pass Forward lacks"},
        {start + "pass Forward\nvertex\ninclude Nowhere\n", "a.shader:4: no file"},
        {"pass Forward\n" + Code, "a.shader:5: no line with the shader's name"},
    };
    for (const auto& [text, message] : cases) {
        const std::string error = TestData::ErrorOf([&] { Shader::Parse(text, "a.shader"); });
        EXPECT_TRUE(error.starts_with("DataFormatError: " + std::string(message))) << error;
    }
}
