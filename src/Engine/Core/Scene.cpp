/*
 * Keeps the list of loaded scenes, the active one and the builders of packaged scenes, and takes
 * scenes from their making to their end. Load appends a sleeping scene, lets its builder fill it,
 * wakes its roots and then raises Loaded. Unload only books the end with Ending; DestroyNow does
 * it, raising Unloading while the scene still stands. The lasting scene and the templates stay
 * outside the list, so All and Named do not see them. AllRoots, IsSearched and FindNode serve the
 * searches.
 */
#include "Engine/Core/Scene.h"

#include "Engine/Core/Ending.h"

namespace Zelk::Engine {

Base::Event<Ref<Scene>> Scene::Loaded, Scene::Unloading, Scene::ActiveChanged;

namespace {

struct State {
    std::vector<std::unique_ptr<Scene>> Loaded;
    Ref<Scene> Active;
    std::map<std::string, std::function<void(Scene&)>, std::less<>> Packaged;
};

/// Never destroyed: what stands in scenes may use other statics until its end.
State& Scenes()
{
    static State& state = *new State;
    return state;
}

}

std::vector<Ref<Node>> Scene::Roots() const
{
    std::vector<Ref<Node>> roots;
    for (const auto& root : _roots)
        roots.push_back(root.get());
    return roots;
}

Ref<Node> Scene::AddRoot(std::string name)
{
    Node& root = Node::Make(*this, nullptr, std::move(name));
    root.Follow();
    return &root;
}

Ref<Node> Scene::Find(std::string_view name) const
{
    for (const auto& root : _roots) {
        if (root->Name == name)
            return root.get();
        if (const Ref<Node> found = root->FindDeep(name))
            return found;
    }
    return {};
}

Scene& Scene::Add(std::string name, bool awake) { return *Scenes().Loaded.emplace_back(new Scene(std::move(name), awake)); }

Ref<Scene> Scene::Create(std::string name) { return &Add(std::move(name), true); }

Ref<Scene> Scene::Active()
{
    State& scenes = Scenes();
    // An ended scene has to leave this Ref unset, for only then does the oldest loaded scene step
    // in. With none loaded a new one is made. No ActiveChanged is raised here.
    if (!scenes.Active)
        scenes.Active = scenes.Loaded.empty() ? Create("Scene") : Ref<Scene>(scenes.Loaded.front().get());
    return scenes.Active;
}

void Scene::SetActive(Ref<Scene> scene)
{
    if (scene == Active())
        return;
    Scenes().Active = &*scene;
    ActiveChanged.RaiseGuarded("ActiveChanged", scene);
}

std::vector<Ref<Scene>> Scene::All()
{
    std::vector<Ref<Scene>> all;
    for (const auto& scene : Scenes().Loaded)
        all.push_back(scene.get());
    return all;
}

Ref<Scene> Scene::Named(std::string_view name)
{
    for (const auto& scene : Scenes().Loaded)
        if (scene->Name == name)
            return scene.get();
    return {};
}

Scene& Scene::Lasting()
{
    static Scene& lasting = *new Scene("Lasting");
    return lasting;
}

Scene& Scene::Templates()
{
    static Scene& templates = *new Scene("Templates", false);
    return templates;
}

void Scene::Register(std::string name, std::function<void(Scene&)> build)
{
    Scenes().Packaged[std::move(name)] = std::move(build);
}

bool Scene::Exists(std::string_view name) { return Scenes().Packaged.contains(name); }

Ref<Scene> Scene::Load(std::string_view name)
{
    const auto packaged = Scenes().Packaged.find(name);
    if (packaged == Scenes().Packaged.end())
        throw Base::MissingKey("no scene named " + std::string(name));
    const Ref<Scene> scene = &Add(std::string(name), false);
    try {
        packaged->second(*scene);
    } catch (...) {
        // A half-built scene goes the usual way, so listeners hear Unloading for a scene whose
        // Loaded never came.
        scene->DestroyNow();
        throw;
    }
    scene->_awake = true;
    // Roots() gives a copy: what wakes under one root may add or destroy others, hence the check,
    // too.
    for (const Ref<Node>& root : scene->Roots())
        if (root)
            root->Follow();
    Loaded.RaiseGuarded("Loaded", scene);
    return scene;
}

void Scene::Unload() { Ending::Later(*this, 0); }

void Scene::DestroyNow()
{
    const Ref<Scene> self = this;
    Unloading.RaiseGuarded("Unloading", self);
    End();
    auto& loaded = Scenes().Loaded;
    // Sought only now: listeners and leaving components may have loaded scenes, which can move the
    // list.
    const auto place = std::find_if(loaded.begin(), loaded.end(), [this](const auto& each) { return each.get() == this; });
    const bool wasActive = Scenes().Active == self;
    EndLife();
    Ending::Keep(std::move(*place));
    loaded.erase(place);
    // With the list empty, Active() would make a new scene, and UnloadAll would never come to its
    // end.
    if (wasActive && !loaded.empty())
        ActiveChanged.RaiseGuarded("ActiveChanged", Active());
}

void Scene::End()
{
    // First everything leaves while all nodes of the scene still stand, and only then do they end.
    for (const Ref<Node>& root : Roots())
        if (root)
            root->Leave();
    for (const auto& root : _roots)
        root->End();
}

void Scene::UnloadAll()
{
    while (!Scenes().Loaded.empty())
        Scenes().Loaded.back()->DestroyNow();
    for (Scene* scene : {&Lasting(), &Templates()}) {
        scene->End();
        // These two scenes are never deleted, so only their trees are handed over.
        for (auto& root : std::exchange(scene->_roots, {}))
            Ending::Keep(std::move(root));
    }
}

std::vector<Ref<Node>> AllRoots()
{
    std::vector<Ref<Node>> all;
    const auto add = [&](const Scene& scene) {
        for (const auto& root : scene._roots)
            if (!root->Hidden)
                all.push_back(root.get());
    };
    for (const Ref<Scene>& scene : Scene::All())
        add(*scene);
    add(Scene::Lasting());
    return all;
}

bool Detail::IsSearched(const Node& node, bool withInactive)
{
    // Hidden counts at the root alone and templates are left out, just as in AllRoots. Both have
    // to change together, or FindTwo and the full walk in FindAll would disagree.
    const Node* root = &node;
    while (root->Parent())
        root = root->Parent().Get();
    return (withInactive || node.Active()) && !root->Hidden && &node.Scene() != &Scene::Templates();
}

Ref<Node> FindNode(std::string_view name, bool withInactive)
{
    Ref<Node> found;
    const auto look = [&](const auto& self, Node& node) -> bool {
        // Passes over the whole subtree: nothing below an inactive node is looked at.
        if (!withInactive && !node.Active())
            return false;
        if (node.Name == name) {
            found = &node;
            return true;
        }
        for (size_t i = 0; i < node.ChildCount(); i++)
            if (self(self, *node.Child(i)))
                return true;
        return false;
    };
    for (const Ref<Node>& root : AllRoots())
        if (look(look, *root))
            break;
    return found;
}

}
