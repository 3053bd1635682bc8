/*
 * Photographs a Thing with an orthographic camera and gives back a small picture with a clear
 * ground. OfGame turns a figure into a plain mesh in its pose, and Surface packs gloss and stuff
 * into texture coordinates for meshes without a skin. Studio::Take turns and scales a copy of the
 * mesh, draws it four times too large and lets Shrunk bring it down, which smooths the edges.
 * Camera, material and render target are kept from one picture to the next, so Take has to set all
 * that differs between things.
 */
#include "Studio.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Figures/Made.h"

#include <cmath>

namespace Icons {

using namespace Zelk::Engine;

namespace {

constexpr int Finer = 4;    // a pixel is the mean of so many by so many

// The texture coordinates have two meanings: with _HasSkin they are places on the skin, otherwise
// gloss and stuff as packed by Surface. Since nothing is culled, a normal that points away from
// the camera is turned round, which lights the inside of open shapes too.
constexpr const char* Look = R"(
shader "Studio"
queue 2000
texture _Skin white
color _Dye 1 1 1 1
float _HasSkin 0

pass Unlit
cull Off

common
varying vec3 place;
varying vec3 normal;
varying vec2 uv;
varying vec4 ink;

vertex
void main()
{
    place = fromCamera();
    normal = worldNormal();
    uv = aUv;
    ink = aColor;
    gl_Position = clipPosition(place);
}

fragment
void main()
{
    vec3 base = ink.rgb * _Dye.rgb, n = normalize(normal);
    float gloss = uv.x, kind = floor(uv.y * 4.0);
    if (_HasSkin > 0.5) {
        base *= texture(_Skin, uv).rgb * 1.2;
        gloss = 0.25;
        kind = 0.0;
    }
    if (kind == 2.0)
        n = normalize(cross(dFdx(place), dFdy(place)));    // facets
    n = n.z < 0.0 ? -n : n;
    vec3 sun = normalize(vec3(0.5, 0.7, 0.62)), mirrored = reflect(vec3(0.0, 0.0, -1.0), n);
    float lit = dot(n, sun) * 0.5 + 0.5, edge = pow(1.0 - n.z, 3.0), glint = max(dot(mirrored, sun), 0.0);
    vec3 seen = base * (0.2 + 1.05 * lit * lit) + base * 0.3 * max(dot(n, vec3(-0.7, -0.4, 0.5)), 0.0);
    seen += vec3(1.0, 0.96, 0.88) * (pow(glint, 40.0) * gloss + edge * 0.3 * (0.3 + gloss));
    if (kind == 1.0) {
        float sky = smoothstep(-0.25, 0.75, mirrored.y * 0.8 + mirrored.x * 0.3);
        seen = mix(base * base * 0.62, base * 1.35, sky) + (0.3 + 0.7 * base) * (pow(glint, 9.0) * 0.75 + edge * 0.3);
    } else if (kind == 2.0) {
        float through = 0.5 + 0.5 * dot(n.xy, vec2(-0.6, -0.8));    // light that comes out on the other side
        seen = base * (0.25 + 0.85 * lit * lit + 0.75 * through * through) + vec3(pow(glint, 7.0) * 0.75);
    } else if (kind == 3.0)
        seen = base * (0.85 + 0.3 * n.z);
    color = vec4(min(seen, vec3(1.0)), 1.0);
}
)";

}

// The half puts the value in the middle of its quarter, so small errors can't tip it into the next
// stuff: Gem gives 2.5 / 4 = 0.625, and the shader gets back floor(2.5) = 2. The order of Stuff
// must match the kinds in the shader.
Vec2 Surface(Stuff stuff, float gloss) { return {gloss, (float(stuff) + 0.5f) / 4}; }

Picture Shrunk(const Picture& picture, int times)
{
    Picture small(picture.Width / times, picture.Height / times);
    for (int y = 0; y < small.Height; y++)
        for (int x = 0; x < small.Width; x++) {
            int sum[3] = {}, alpha = 0;
            for (int row = 0; row < times; row++)
                for (int column = 0; column < times; column++) {
                    const Pixel& pixel = picture.Pixels[size_t((y * times + row) * picture.Width + x * times + column)];
                    sum[0] += pixel.R * pixel.A, sum[1] += pixel.G * pixel.A, sum[2] += pixel.B * pixel.A, alpha += pixel.A;
                }
            // Colours are weighed by alpha, so clear pixels don't darken an edge: one full pixel
            // of red 200 among three clear ones gives red 200 with alpha 63. Where all are clear
            // there is nothing to divide by.
            if (alpha)
                small.At(x, y) = {uint8_t(sum[0] / alpha), uint8_t(sum[1] / alpha), uint8_t(sum[2] / alpha),
                                  uint8_t(alpha / (times * times))};
        }
    return small;
}

Thing OfGame(const std::string& figure)
{
    const Ref<Node> node = Figures::Standing(figure);
    Thing thing;
    for (const Ref<SkinnedMeshRenderer>& part : node->All<SkinnedMeshRenderer>()) {
        thing.Skin = part->Material()->Texture("baseColorTexture");
        MeshData mesh = part->Mesh()->Data();
        std::vector<Matrix> bones;
        std::vector<bool> isHand;
        for (size_t i = 0; i < mesh.BindPoses.size(); i++) {
            // This matrix takes a vertex from the pose it was bound in to where the bone stands
            // now; the loop below mixes four of them by weight.
            bones.push_back(part->Bones()[i]->World() * mesh.BindPoses[i]);
            isHand.push_back(part->Bones()[i]->Name.ends_with("Hand"));
        }
        for (size_t i = 0; i < mesh.Vertices.size(); i++) {
            Vec3 place, normal;
            for (int k = 0; k < 4; k++) {
                const Matrix& bone = bones[mesh.Weights[i].Bones[k]];
                place += bone.Point(mesh.Vertices[i]) * mesh.Weights[i].Weights[k];
                normal += bone.Direction(mesh.Normals[i]) * mesh.Weights[i].Weights[k];
            }
            mesh.Vertices[i] = place;
            mesh.Normals[i] = normal;
        }
        // For these figures a triangle goes when the first bone of its first corner is a hand. Its
        // vertices stay in the mesh, which is why Take measures only those that a triangle uses.
        if (figure.find("_Shen_") != std::string::npos)
            for (MeshData::Submesh& piece : mesh.Submeshes) {
                std::vector<uint32_t> kept;
                for (size_t i = 0; i + 2 < piece.Indices.size(); i += 3)
                    if (const BoneWeights& weights = mesh.Weights[piece.Indices[i]]; !isHand[weights.Bones[0]])
                        kept.insert(kept.end(), &piece.Indices[i], &piece.Indices[i] + 3);
                piece.Indices = kept;
            }
        // The vertices are already in their pose, so weights and bind poses have done their work,
        // and Take draws with a plain MeshRenderer.
        mesh.Weights.clear();
        mesh.BindPoses.clear();
        mesh.Tangents.clear();
        mesh.Uv2.clear();
        thing.Mesh.Append(mesh);
    }
    // The figure must leave the world here, or the camera of the studio could see it as well.
    node->DestroyNow();
    return thing;
}

Studio::Studio()
    : _camera(Node::Create("Camera")->AddDisabled<Camera>()), _material(std::make_shared<Material>(Shader::Parse(Look, "Studio")))
{
    _camera->ClearMode = Camera::Clear::Color;
    _camera->Background = {0, 0, 0, 0};
    _camera->Orthographic = true;
    _camera->OrthographicSize = 1;
    _camera->PostProcessing = _camera->Shadows = false;
    _camera->MyNode().SetPosition({0, 0, 20});
    _camera->MyNode().LookAt({0, 0, 0});
}

Picture Studio::Take(const Thing& thing, int side)
{
    MeshData mesh = thing.Mesh;
    Vec3 low{1e9f, 1e9f, 1e9f}, high = low * -1;
    std::vector<bool> isShown(mesh.Vertices.size());
    for (const MeshData::Submesh& piece : mesh.Submeshes)
        for (const uint32_t index : piece.Indices)
            isShown[index] = true;
    for (size_t i = 0; i < mesh.Vertices.size(); i++) {
        Vec3& at = mesh.Vertices[i] = thing.Turn * mesh.Vertices[i];
        mesh.Normals[i] = thing.Turn * mesh.Normals[i];
        if (isShown[i])
            for (const auto axis : {&Vec3::X, &Vec3::Y, &Vec3::Z})
                low.*axis = std::min(low.*axis, at.*axis), high.*axis = std::max(high.*axis, at.*axis);
    }
    // From the camera, x runs to the left.
    const float size = std::max(high.X - low.X, high.Y - low.Y), scale = 2 / size / thing.Window.Width;
    // The window moves the middle, and its width enlarges the scale. For a thing of size 4 and the
    // window 0 0 0.5, the middle moves by 1 to the left and up, and the scale is 2 / 4 / 0.5 = 1,
    // so the upper left quarter fills the picture.
    const Vec3 middle{(low.X + high.X) / 2 - (thing.Window.Center().X - 0.5f) * size,
                      (low.Y + high.Y) / 2 - (thing.Window.Center().Y - 0.5f) * size, (low.Z + high.Z) / 2};
    for (Vec3& at : mesh.Vertices)
        at = (at - middle) * scale;

    // The material may still have the skin of an earlier thing; this number keeps the shader from
    // using it.
    _material->SetFloat("_HasSkin", thing.Skin ? 1 : 0);
    _material->SetColor("_Dye", thing.Tint);
    if (thing.Skin)
        _material->SetTexture("_Skin", thing.Skin);
    const Ref<MeshRenderer> shown = MeshRenderer::Create("Thing", std::make_shared<Mesh>(std::move(mesh)), _material);
    if (!_camera->Target || _camera->Target->Width() != side * Finer)
        _camera->Target = std::make_shared<RenderTexture>(side * Finer, side * Finer);
    _camera->Render();
    // Otherwise this thing would stand in the next picture too.
    shown->MyNode().DestroyNow();
    return Shrunk(_camera->Target->Read(), Finer);
}

}
