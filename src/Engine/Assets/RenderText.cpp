// How what the renderer knows stands in text assets: its components, blocks of values, and materials.

#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Particles/ParticleSystem.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/LineRenderer.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Terrain/Terrain.h"

namespace Zelk::Engine {

/// { _BaseColor #FF8000, _Amount 0.5, _BaseMap "Zelk/Ev/duvar#tiled", _BaseMap_ST 2 2 0 0 }
template <typename Values>    // a Material or a PropertyBlock
void ReadValues(FieldReader& in, Values& values)
{
    // The first character of a value tells its kind: '#' is a color, a number starts a vector, and
    // the rest is read as a texture. FindTextures sorts values by the same test, so a new kind of
    // value has to be added in both places.
    in.EachEntry([&](std::string_view name) {
        const Property property(name);
        if (in.NextIs('#'))
            values.SetColor(property, in.ReadColor());
        else if (in.NextIsNumber()) {
            // Parts that are not written stay 0: "_Amount 0.5" is set as (0.5, 0, 0, 0),
            // "_BaseMap_ST 2 2 0 0" fills all four.
            float parts[4] = {};
            in.Numbers(parts, 1, 4);
            values.SetVector(property, {parts[0], parts[1], parts[2], parts[3]});
        } else {
            std::shared_ptr<Texture> texture;
            ReadField(in, texture);
            values.SetTexture(property, texture);
        }
    });
}

void ReadField(FieldReader& in, PropertyBlock& block) { ReadValues(in, block); }

void ReadField(FieldReader& in, LineRenderer::Key& key)    // { at 0.5, color #FFFFFF }
{
    // A field that is not named keeps what the key held before. An unknown name still has its
    // value skipped, or that value would be taken for the next name.
    in.EachEntry([&](std::string_view name) {
        if (name == "at")
            ReadField(in, key.At);
        else if (name == "color")
            ReadField(in, key.Color);
        else
            in.Skip();
    });
}

namespace {

// Nothing here reads these constants: they are there for what constructing them does at startup.
const KnownComponent<Camera> camera;
const KnownComponent<Light> light;
const KnownComponent<LineRenderer> lineRenderer;
const KnownComponent<MeshRenderer> meshRenderer;
const KnownComponent<ParticleSystem> particleSystem;
const KnownComponent<SkinnedMeshRenderer> skinnedMeshRenderer;
const KnownComponent<SpriteRenderer> spriteRenderer;
const KnownComponent<Terrain> terrain;

// ---- materials

std::shared_ptr<Material> ReadMaterial(std::string_view text, std::string_view file)
{
    // Starts without a shader and keeps none if the text has no "shader" entry.
    const auto material = std::make_shared<Material>(nullptr);
    FieldReader in(text, file);
    in.EachEntry([&](std::string_view name) {
        if (name == "shader") {
            const std::string_view shader = in.Text();
            // A wrong name is reported through the reader, with the name in the message, before
            // SetShader is reached.
            if (!Shader::Find(shader))
                in.Fail(Base::Format("there is no shader '{0}'", shader));
            material->SetShader(Shader::Find(shader));
        } else if (name == "queue")
            material->SetQueue(int(in.Integer(0, 5000)));
        else if (name == "instancing")
            ReadField(in, material->Instancing);
        else if (name == "keywords")
            in.EachItem([&] { material->SetKeyword(in.Text(), true); });
        else if (name == "tags")
            in.EachEntry([&](std::string_view tag) {
                // Copied before Text moves the reader on, so the key does not hang on what the
                // view points to afterwards.
                const std::string key(tag);
                material->SetTag(key, std::string(in.Text()));
            });
        else if (name == "passesOff")
            in.EachItem([&] { material->SetPass(in.Text(), false); });
        else if (name == "values")
            ReadValues(in, *material);
        else
            in.Skip();
    });
    return material;
}

// Goes through the text ahead of ReadMaterial and builds nothing: it only tells the file which
// textures "values" will ask for.
void FindTextures(std::string_view text, Assets::File& file)
{
    FieldReader in(text, file.Name);
    const auto each = [&](std::string_view) {
        if (in.NextIs('#') || in.NextIsNumber())
            in.Skip();
        else
            NeedsOf<std::shared_ptr<Texture>>::Find(in, file);
    };
    // Both loops move the same reader, so each branch must consume exactly the value of its entry.
    in.EachEntry([&](std::string_view name) { name == "values" ? in.EachEntry(each) : in.Skip(); });
}

const Assets::Kind<Material> materials({
    .Extensions = {".material"},
    .Read = [](Assets::File& file) -> Assets::Finish<Material> {
        std::string text = file.ReadText();
        FindTextures(text, file);
        // The text is moved only after FindTextures has used it. The closure owns text, path and
        // name, as ReadMaterial works on views of them.
        return [text = std::move(text), path = file.Path, name = file.Name] {
            const auto material = ReadMaterial(text, name);
            // "Props/Wood" gives "Wood". Without a '/', rfind gives npos, and npos + 1 is 0, so
            // the whole path is the name.
            material->Name = path.substr(path.rfind('/') + 1);
            return material;
        };
    },
    .StandIn = [] { return std::make_shared<Material>(nullptr); },
});

}

}
