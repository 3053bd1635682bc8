/*
 * Keeps one built tree of nodes per template in Scene::Templates() and makes copies of it. Root
 * builds the tree when _root is empty, and both Clone methods go through Root, so a tree that is
 * gone is built again from _build. A ".template" file supplies a _build that parses its text.
 */
#include "Engine/Assets/Template.h"

#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/TreeReader.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/MeshRenderer.h"

namespace Zelk::Engine {

Template::Template(std::string name, std::function<void(Node& root)> build) : Name(std::move(name)), _build(std::move(build))
{
    // Building now lets a faulty text fail here, not at the first Clone.
    Root();
}

Template::~Template()
{
    if (_root)
        _root->DestroyNow();
}

Node& Template::Root() const
{
    if (!_root) {
        const Ref<Node> root = Scene::Templates().AddRoot(Name);
        try {
            _build(*root);
        } catch (...) {
            // Takes the half-built tree away. _root is still empty, so the next call tries again.
            root->DestroyNow();
            throw;
        }
        _root = root;
    }
    return *_root;
}

Ref<Node> Template::Clone(Ref<Node> parent) const { return Root().Clone(parent); }
Ref<Node> Template::Clone(Scene& scene) const { return Root().Clone(scene); }

std::shared_ptr<Template> Template::Broken()
{
    return std::make_shared<Template>("Broken", [](Node& root) {
        const Ref<MeshRenderer> renderer = root.Add<MeshRenderer>();
        renderer->SetMesh(Mesh::Cube());
        renderer->SetMaterial(std::make_shared<Material>(nullptr));
    });
}

namespace {

const Assets::Kind<Template> templates({
    .Extensions = {".template"},
    .Read = [](Assets::File& file) -> Assets::Finish<Template> {
        std::string text = file.ReadText();
        TreeReader::FindNeeds(text, file);
        return [text = std::move(text), path = file.Path, name = file.Name] {
            // The build function keeps its own text, as it may run more than once.
            return std::make_shared<Template>(path.substr(path.rfind('/') + 1),
                                              [text, name](Node& root) { TreeReader::Read(text, name, root); });
        };
    },
    .StandIn = &Template::Broken,
});

}

}
