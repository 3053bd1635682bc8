#pragma once

#include "Engine/Core/Node.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// A tree of nodes that is loaded and unloaded as a whole. Several stand beside each other; new nodes join the active one.
class Scene : public Object {
public:
    std::string Name;

    std::vector<Ref<Node>> Roots() const;
    Ref<Node> AddRoot(std::string name);
    Ref<Node> Find(std::string_view name) const;    // depth first, inactive ones too

    static Ref<Scene> Create(std::string name);
    static Ref<Scene> Active();                     // there always is one
    static void SetActive(Ref<Scene> scene);
    static std::vector<Ref<Scene>> All();           // in the order of loading; not the lasting scene
    static Ref<Scene> Named(std::string_view name);
    void Unload();                                  // at the end of the frame
    static Scene& Templates();                      // what stands here never wakes and is not found: trees to clone from

    /// A packaged scene is built by a function under its name: map scenes, the game scene. Its components wake when all
    /// of it stands and has its values.
    static void Register(std::string name, std::function<void(Scene&)> build);
    static bool Exists(std::string_view name);
    static Ref<Scene> Load(std::string_view name);  // beside the others; throws MissingKey

    static Base::Event<Ref<Scene>> Loaded;
    static Base::Event<Ref<Scene>> Unloading;
    static Base::Event<Ref<Scene>> ActiveChanged;

private:
    friend class Ending;
    friend class Node;
    friend class World;
    friend std::vector<Ref<Node>> AllRoots();

    explicit Scene(std::string name, bool awake = true) : Name(std::move(name)), _awake(awake) {}
    static Scene& Add(std::string name, bool awake);
    static Scene& Lasting();
    static void UnloadAll();
    void DestroyNow();
    void End();

    std::vector<std::unique_ptr<Node>> _roots;
    bool _awake;
};

/// Searches through all scenes.
template <typename T>
std::vector<Ref<T>> FindAll(bool withInactive = false);
template <typename T>
Ref<T> FindAny(bool withInactive = false);          // the first, or unset
Ref<Node> FindNode(std::string_view name, bool withInactive = false);

}

#include "Engine/Core/SceneSearch.h"
