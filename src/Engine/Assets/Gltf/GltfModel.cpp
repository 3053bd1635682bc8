/*
 * Loads a whole glTF model in two steps and registers it and its parts as assets. The constructor
 * of ModelReader does what needs no shader: pictures first, then the node tree, then the meshes
 * hanging on it, then the clips. Finish packs the reader into a function for the main thread,
 * which makes the materials and a template. When that template is used, BuildTree creates the
 * nodes and renderers. The steps are tied together by positions in lists, such as _places,
 * _pictures and _materials, so their order must be kept.
 */
#include "Engine/Assets/Model.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/Gltf/GltfFile.h"
#include "Engine/Assets/Gltf/GltfParts.h"
#include "Engine/Assets/Template.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Render/Texture.h"

#include <tiny_gltf.h>

#include <filesystem>

namespace Zelk::Engine {

namespace {

/// A node of the file's tree; parents come before their children.
struct TreeNode {
    std::string Name;
    // The parent's place in this list, not its number in the file; -1 hangs directly on the
    // model's root.
    int Parent = -1;
    Vec3 Position, Scale{1, 1, 1};
    Quat Rotation;
    int Mesh = -1;
    std::vector<int> Bones;    // places in this list; -1: not in the tree
    // In percent, where the file has fractions.
    std::vector<float> Weights;
};

/// What is made on another thread. Materials have to wait: they look for their shader.
class ModelReader {
public:
    explicit ModelReader(Assets::File& file)
        : _path(file.Path), _file(std::make_shared<GltfFile>(file)), _content(_file->Content()), _model(std::make_shared<Model>())
    {
        // The tree and the clips share this list, so a node without a name is called the same in
        // both, such as "node 3".
        for (size_t i = 0; i < _content.nodes.size(); i++)
            _names.push_back(_content.nodes[i].name.empty() ? Base::Format("node {0}", i) : _content.nodes[i].name);
        ReadPictures(file);
        ReadTree();
        for (const tinygltf::Animation& animation : _content.animations)
            Base::Guard::Run("a clip is left out", [&] {    // the figure can still stand and do everything else
                _model->Clips.push_back(std::make_shared<AnimationClip>(ReadGltfClip(*_file, animation, _names)));
            });
        NameThem(_model->Meshes);
        NameThem(_model->Textures);
        NameThem(_model->Clips);
    }

    Assets::Finish<Model> Finish();

private:
    // ---- pictures

    void ReadPictures(Assets::File& file)
    {
        // Puts one entry per image into _pictures, so that an image's number in the file is also
        // its place there.
        for (const tinygltf::Image& image : _content.images) {
            // Neither a view nor bytes of its own: this picture lies beside the model and is
            // loaded by its path in TextureOf.
            if (image.bufferView < 0 && image.image.empty()) {
                _pictures.push_back({.Path = PathOf(image)});
                file.Need<Texture>(_pictures.back().Path);
                continue;
            }
            const std::string_view bytes =
                image.bufferView >= 0 ? _file->View(image.bufferView)
                                      : std::string_view(reinterpret_cast<const char*>(image.image.data()), image.image.size());
            const auto texture = Texture::Decode(std::string(bytes), _file->Name(), true);
            texture->Name = image.name;
            texture->Filter = Filter::Trilinear;
            texture->Anisotropy = 4;
            // The entry is added at the end of the loop, so the size is still this image's number.
            texture->Wrap = IsClamped(_pictures.size()) ? Wrap::Clamp : Wrap::Repeat;
            _model->Textures.push_back(texture);
            _pictures.push_back({.Inside = texture});
        }
    }

    /// A picture beside the model is an asset, which others may use as well.
    std::string PathOf(const tinygltf::Image& image) const
    {
        const std::string name = Base::UnescapeUri(image.uri);
        // For a model at "models/car", the uri "../shared/wood.png" gives
        // "models/../shared/wood.png", which is shortened to "shared/wood.png" and ends up as
        // "shared/wood#tiled".
        const auto path = (std::filesystem::path(_path).parent_path() / name).lexically_normal().replace_extension();
        return path.generic_string() + "#tiled";
    }

    // In the file wrapping belongs to a texture's sampler, here to the picture. The first texture
    // that shows this picture and has a sampler decides, by its horizontal wrapping alone; without
    // one the picture repeats.
    bool IsClamped(size_t image) const
    {
        for (const tinygltf::Texture& texture : _content.textures)
            if (texture.source == int(image) && texture.sampler >= 0)
                return _file->At(_content.samplers, texture.sampler, "sampler").wrapS == TINYGLTF_TEXTURE_WRAP_CLAMP_TO_EDGE;
        return false;
    }

    // ---- the tree

    void ReadTree()
    {
        _places.assign(_content.nodes.size(), -1);
        // Without a scene the roots are the nodes that no other names as a child.
        if (_content.scenes.empty()) {
            std::vector<bool> isChild(_content.nodes.size());
            for (const tinygltf::Node& node : _content.nodes)
                for (const int child : node.children)
                    if (child >= 0 && size_t(child) < isChild.size())
                        isChild[size_t(child)] = true;
            for (size_t i = 0; i < isChild.size(); i++)
                if (!isChild[i])
                    AddNode(int(i), -1, 0);
        } else
            for (const int root : _file->At(_content.scenes, std::max(0, _content.defaultScene), "scene").nodes)
                AddNode(root, -1, 0);
        // Meshes wait until the whole tree stands, because a skin may name joints that are placed
        // later than its mesh.
        for (size_t i = 0; i < _places.size(); i++)
            if (_places[i] >= 0)
                AddMesh(_content.nodes[i], _tree[size_t(_places[i])]);
    }

    void AddNode(int index, int parent, int depth)
    {
        constexpr int deepest = 500;
        const tinygltf::Node& node = _file->At(_content.nodes, index, "node");
        // The place is set before the children are visited, so this stops circles as well as nodes
        // with two parents.
        if (_places[size_t(index)] >= 0)
            _file->Fail("the node {0} stands in two places", _names[size_t(index)]);
        if (depth > deepest)
            _file->Fail("too many nodes below each other");
        const int place = int(_tree.size());
        _places[size_t(index)] = place;
        // Children append to _tree and may move it in memory, so this reference has to be finished
        // with before the loop below, which hands on the place instead.
        TreeNode& made = _tree.emplace_back();
        made.Name = _names[size_t(index)];
        made.Parent = parent;
        SetPlace(node, made);
        for (const int child : node.children)
            AddNode(child, place, depth + 1);
    }

    static void SetPlace(const tinygltf::Node& node, TreeNode& made)
    {
        const auto vector = [](const std::vector<double>& v, size_t at) {
            return Vec3{float(v[at]), float(v[at + 1]), float(v[at + 2])};
        };
        // A matrix takes precedence over the separate parts and is taken apart: the lengths of its
        // columns are the scale, their directions the rotation.
        if (node.matrix.size() == 16) {
            const auto& m = node.matrix;
            // FromGltf mirrors the vector, but the axis it stands for is mirrored too, so X is
            // turned back; otherwise an unturned node would come out flipped.
            Vec3 right = FromGltf(vector(m, 0)) * -1, up = FromGltf(vector(m, 4)), forward = FromGltf(vector(m, 8));
            made.Position = FromGltf(vector(m, 12));
            made.Scale = {right.Length(), up.Length(), forward.Length()};
            // A reflection can't be expressed as a rotation, so it goes into the scale, whose
            // lengths alone are positive and would lose it.
            if (Dot(Cross(right, up), forward) < 0)
                made.Scale.X *= -1, right = -right;
            made.Rotation = Quat::Look(forward, up);
            return;
        }
        if (node.translation.size() == 3)
            made.Position = FromGltf(vector(node.translation, 0));
        if (node.scale.size() == 3)
            made.Scale = vector(node.scale, 0);
        if (const auto& r = node.rotation; r.size() == 4)
            made.Rotation = FromGltf(Quat{float(r[0]), float(r[1]), float(r[2]), float(r[3])});
    }

    // ---- meshes

    void AddMesh(const tinygltf::Node& node, TreeNode& made)
    {
        if (node.mesh < 0)
            return;
        const tinygltf::Mesh& mesh = _file->At(_content.meshes, node.mesh, "mesh");
        const tinygltf::Skin* const skin = node.skin < 0 ? nullptr : &_file->At(_content.skins, node.skin, "skin");
        // Mesh and skin together are the key, since the bind poses are part of the mesh data.
        // Nodes with the same pair share one mesh.
        const auto known = _meshes.find({node.mesh, node.skin});
        made.Mesh = known != _meshes.end() ? known->second : ReadMesh(mesh, skin, node.name);
        _meshes[{node.mesh, node.skin}] = made.Mesh;
        // The node's weights win over the mesh's. 0.5 in the file is 50 here.
        for (const double weight : node.weights.empty() ? mesh.weights : node.weights)
            made.Weights.push_back(float(weight) * 100);
        if (skin)
            for (const int joint : skin->joints) {
                // Called only for its check: a joint beyond the nodes would reach outside _places
                // in the next line.
                _file->At(_content.nodes, joint, "node");
                made.Bones.push_back(_places[size_t(joint)]);
            }
    }

    int ReadMesh(const tinygltf::Mesh& mesh, const tinygltf::Skin* skin, const std::string& nodeName)
    {
        GltfMesh read = ReadGltfMesh(*_file, mesh, skin);
        bool bumpy = false;
        // The |= doesn't cut the evaluation short, so every material number from 0 up goes through
        // At. Finish relies on this when it indexes the materials without a check.
        for (const int material : read.Materials)
            bumpy |= material >= 0 && _file->At(_content.materials, material, "material").normalTexture.index >= 0;
        if (bumpy && read.Data.Tangents.empty())
            read.Data.ComputeTangents();
        try {
            _model->Meshes.push_back(std::make_shared<Mesh>(std::move(read.Data), mesh.name.empty() ? nodeName : mesh.name));
        } catch (const Base::ArgumentError& error) {
            _file->Fail("{0}", error.what());
        }
        // Added only after the mesh was accepted, so both lists keep the same order and the
        // returned place fits both.
        _materials.push_back(std::move(read.Materials));
        return int(_model->Meshes.size()) - 1;
    }

    /// Parts are found by name: none is empty, and no two are equal.
    template <typename T>
    static void NameThem(const std::vector<std::shared_ptr<T>>& parts)
    {
        std::map<std::string, int> taken;
        for (const std::shared_ptr<T>& part : parts) {
            // The address within the vector gives the position, so a nameless third part is called
            // "2".
            if (part->Name.empty())
                part->Name = std::to_string(&part - parts.data());
            // Three parts named Wheel become Wheel, Wheel (2) and Wheel (3).
            if (const int before = taken[part->Name]++)
                part->Name += Base::Format(" ({0})", before + 1);
        }
    }

    // ---- on the main thread

    struct PictureSource {
        std::string Path;
        std::shared_ptr<Texture> Inside;
    };
    std::shared_ptr<Texture> TextureOf(int texture) const;
    void SetTexture(Material& material, Property name, const tinygltf::ExtensionMap& extensions, int texture) const;
    std::shared_ptr<Material> MakeMaterial(const tinygltf::Material& source) const;

    std::string _path;
    std::shared_ptr<GltfFile> _file;
    // Refers into *_file and so has to be declared after it. It stays valid when Finish moves the
    // reader, because the GltfFile behind the pointer stays where it is.
    const tinygltf::Model& _content;
    std::shared_ptr<Model> _model;
    std::vector<std::string> _names;    // of nodes
    std::vector<PictureSource> _pictures;
    std::vector<TreeNode> _tree;
    std::vector<int> _places;    // of the file's nodes in the tree
    std::map<std::pair<int, int>, int> _meshes;
    std::vector<std::vector<int>> _materials;    // of each mesh
};

// ---- materials

std::shared_ptr<Texture> ModelReader::TextureOf(int texture) const
{
    // A texture that names no image has -1 here and fails in the next At.
    const int image = _file->At(_content.textures, texture, "texture").source;
    const PictureSource& source = _file->At(_pictures, image, "image");
    if (source.Inside)
        return source.Inside;
    const auto loaded = Assets::Load<Texture>(source.Path);
    if (!loaded)
        Base::Log::Warning("{0}: there is no picture at '{1}'", _file->Name(), source.Path);
    return loaded;
}

void ModelReader::SetTexture(Material& material, Property name, const tinygltf::ExtensionMap& extensions, int texture) const
{
    if (texture < 0)
        return;
    material.SetTexture(name, TextureOf(texture));
    const auto transform = extensions.find("KHR_texture_transform");
    if (transform == extensions.end() || !transform->second.IsObject())
        return;
    const auto pair = [&](const char* key, float otherwise) {
        const tinygltf::Value& value = transform->second.Get(key);
        const bool good = value.IsArray() && value.ArrayLen() == 2;
        return good ? Vec2{float(value.Get(0).GetNumberAsDouble()), float(value.Get(1).GetNumberAsDouble())}
                    : Vec2{otherwise, otherwise};
    };
    const Vec2 scale = pair("scale", 1), offset = pair("offset", 0);
    // With v = 1 - V before and after, v * s + o turns into V * s + (1 - s - o). A scale of 0.5
    // with offset 0 means the upper half of the picture, which begins at 0.5 from the bottom.
    material.SetScaleOffset(name, scale, {offset.X, 1 - scale.Y - offset.Y});    // rows count from the bottom here
}

std::shared_ptr<Material> ModelReader::MakeMaterial(const tinygltf::Material& source) const
{
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Model"));
    material->Name = source.name;
    const auto shown = [](const std::vector<double>& light) {    // light in the file, as displayed here
        // A missing component counts as 1, so an empty list gives opaque white.
        const auto part = [&](size_t i) { return i < light.size() ? float(light[i]) : 1; };
        const auto root = [&](size_t i) { return std::sqrt(std::max(0.0f, part(i))); };
        return Color{root(0), root(1), root(2), part(3)};
    };
    const tinygltf::PbrMetallicRoughness& base = source.pbrMetallicRoughness;
    SetTexture(*material, "baseColorTexture", base.baseColorTexture.extensions, base.baseColorTexture.index);
    material->SetColor("baseColorFactor", shown(base.baseColorFactor));
    material->SetFloat("metallicFactor", float(base.metallicFactor));
    material->SetFloat("roughnessFactor", float(base.roughnessFactor));
    if (source.normalTexture.index >= 0) {
        SetTexture(*material, "normalTexture", source.normalTexture.extensions, source.normalTexture.index);
        material->SetFloat("normalTexture_scale", float(source.normalTexture.scale));
        material->SetKeyword("_NORMALMAP", true);
    }
    // An empty list must not become white here, as the function above would make it.
    const Color glow = source.emissiveFactor.empty() ? Color{0, 0, 0, 1} : shown(source.emissiveFactor);
    // The factor multiplies the texture, so black needs neither the texture nor the keyword.
    if (glow.R > 0 || glow.G > 0 || glow.B > 0) {
        SetTexture(*material, "emissiveTexture", source.emissiveTexture.extensions, source.emissiveTexture.index);
        material->SetColor("emissiveFactor", glow);
        material->SetKeyword("_EMISSION", true);
    }
    material->SetFloat("_Cull", float(source.doubleSided ? Cull::Off : Cull::Back));
    if (source.extensions.contains("KHR_materials_unlit"))
        material->SetKeyword("_UNLIT", true);

    if (source.alphaMode == "MASK") {
        material->SetFloat("alphaCutoff", float(source.alphaCutoff));
        material->SetKeyword("_ALPHATEST_ON", true);
        material->SetTag("RenderType", "TransparentCutout");
        material->SetQueue(Material::CutOut);
        // For its shadow, which the engine draws.
        material->SetFloat("_Cutoff", float(source.alphaCutoff));
        SetTexture(*material, "_BaseMap", base.baseColorTexture.extensions, base.baseColorTexture.index);
    } else if (source.alphaMode == "BLEND") {
        // Mixes with what is already drawn by its alpha, writes no depth and casts no shadow.
        material->SetFloat("_Surface", 1);
        material->SetFloat("_SrcBlend", float(Blend::SrcAlpha));
        material->SetFloat("_DstBlend", float(Blend::OneMinusSrcAlpha));
        material->SetFloat("_AlphaDstBlend", float(Blend::OneMinusSrcAlpha));
        material->SetFloat("_ZWrite", 0);
        material->SetTag("RenderType", "Transparent");
        material->SetPass("ShadowCaster", false);
        material->SetQueue(Material::Transparent);
    }
    return material;
}

// ---- the template

void BuildTree(Node& root, const std::vector<TreeNode>& tree, const std::vector<std::shared_ptr<Mesh>>& meshes,
               const std::vector<std::vector<std::shared_ptr<Material>>>& materials)
{
    std::vector<Ref<Node>> nodes;
    for (const TreeNode& from : tree) {
        // A parent's place is lower than its child's, so its node is already in the list.
        const Ref<Node> node = (from.Parent < 0 ? Ref<Node>(&root) : nodes[size_t(from.Parent)])->AddChild(from.Name);
        node->SetPosition(from.Position);
        node->SetRotation(from.Rotation);
        node->SetScale(from.Scale);
        nodes.push_back(node);
    }
    // A second pass, because bones may stand later in the tree than the mesh they move.
    for (size_t i = 0; i < tree.size(); i++) {
        if (tree[i].Mesh < 0)
            continue;
        const auto& mesh = meshes[size_t(tree[i].Mesh)];
        // Shapes need the skinned renderer even without bones.
        if (tree[i].Bones.empty() && mesh->Data().BlendShapes.empty()) {
            const Ref<MeshRenderer> renderer = nodes[i]->Add<MeshRenderer>();
            renderer->SetMesh(mesh);
            renderer->SetMaterials(materials[size_t(tree[i].Mesh)]);
            continue;
        }
        const Ref<SkinnedMeshRenderer> renderer = nodes[i]->Add<SkinnedMeshRenderer>();
        renderer->SetMesh(mesh);
        renderer->SetMaterials(materials[size_t(tree[i].Mesh)]);
        std::vector<Ref<Node>> bones;
        // A joint outside the tree leaves an empty place, because bones are matched with bind
        // poses by position.
        for (const int bone : tree[i].Bones)
            bones.push_back(bone < 0 ? Ref<Node>() : nodes[size_t(bone)]);
        if (!bones.empty())
            renderer->RootBone = bones[0];
        renderer->SetBones(std::move(bones));
        // The file may give more weights than there are shapes, or fewer, so the shorter list
        // decides.
        for (size_t shape = 0; shape < std::min(tree[i].Weights.size(), mesh->Data().BlendShapes.size()); shape++)
            renderer->SetBlendWeight(shape, tree[i].Weights[shape]);
    }
}

Assets::Finish<Model> ModelReader::Finish()
{
    const std::string name = _path.substr(_path.rfind('/') + 1);
    // The reader in ReadGltfModel is a temporary, so the function takes over its content and keeps
    // it alive until it is called. The name is cut out before, as the move may empty _path.
    return [reader = std::make_shared<ModelReader>(std::move(*this)), name] {
        const std::shared_ptr<Model> model = reader->_model;
        for (const tinygltf::Material& material : reader->_content.materials)
            model->Materials.push_back(reader->MakeMaterial(material));
        NameThem(model->Materials);
        std::vector<std::vector<std::shared_ptr<Material>>> materials;
        for (const std::vector<int>& indices : reader->_materials) {
            auto& slots = materials.emplace_back();
            // The slots follow the order of the submeshes. A primitive without a material gets a
            // plain one, which isn't listed among the model's materials.
            for (const int index : indices)
                slots.push_back(index < 0 ? std::make_shared<Material>(Shader::Find("ZELK/Model"))
                                          : model->Materials[size_t(index)]);
        }
        // Copies what BuildTree needs rather than holding the reader, so that the opened file can
        // be freed while the template lives on.
        model->Trees.push_back(std::make_shared<Template>(name, [tree = reader->_tree, meshes = model->Meshes, materials](
                                                                    Node& root) { BuildTree(root, tree, meshes, materials); }));
        return model;
    };
}

}

Assets::Finish<Model> ReadGltfModel(Assets::File& file) { return ModelReader(file).Finish(); }

// ---- as assets

namespace {

size_t BytesOf(const Mesh& mesh)
{
    const MeshData& data = mesh.Data();
    size_t vertex = sizeof(Vec3);
    // A vertex counts with what it really has: if a Vec3 takes 12 bytes and a Vec2 8, position,
    // normal and one UV make 12 + 12 + 8 = 32.
    const auto add = [&](const auto& list) { vertex += list.empty() ? 0 : sizeof(list[0]); };
    add(data.Normals), add(data.Tangents), add(data.Uv), add(data.Uv2), add(data.Colors), add(data.Weights);
    // Each blend shape is counted with two vectors per vertex, position and normal.
    size_t bytes = data.Vertices.size() * (vertex + data.BlendShapes.size() * 2 * sizeof(Vec3));
    for (const MeshData::Submesh& submesh : data.Submeshes)
        bytes += submesh.Indices.size() * sizeof(uint32_t);
    return bytes * 2;    // in memory, and on the device
}

size_t BytesOf(const AnimationClip& clip)
{
    return (clip.Positions.Frames.size() + clip.Scales.Frames.size()) * sizeof(Vec3) + clip.Rotations.Frames.size() * sizeof(Quat)
           + clip.Weights.Frames.size() * sizeof(float);
}

// Has a tree but no meshes, materials or clips, so that there is something to place when a model
// can't be read.
std::shared_ptr<Model> BrokenModel()
{
    const auto model = std::make_shared<Model>();
    model->Trees.push_back(Template::Broken());
    return model;
}

const Assets::Kind<Model> models({
    .Extensions = {".glb", ".gltf"},
    .Read = &ReadGltfModel,
    .StandIn = &BrokenModel,
});
const Assets::PartOf<Template, Model> trees(&Model::Trees);
const Assets::PartOf<Mesh, Model> meshes(&Model::Meshes, &BytesOf);
const Assets::PartOf<Material, Model> materials(&Model::Materials);
const Assets::PartOf<Texture, Model> textures(&Model::Textures);
const Assets::PartOf<AnimationClip, Model> clips(&Model::Clips, &BytesOf);

}

}
