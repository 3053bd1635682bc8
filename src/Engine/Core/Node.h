#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/ComponentType.h"
#include "Engine/Core/Math.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

class Scene;

/// Told at once what happens to the one node that it keeps: the UI keeps a rectangle for each of its nodes.
class NodeKeeper {
public:
    virtual void Placed() = 0;             // position, rotation or scale was set
    virtual void ParentChanged() = 0;
    virtual void ChildrenChanged() = 0;    // one came, left or moved among the others

protected:
    ~NodeKeeper() = default;
};

/// Knows where nodes are before they do. The bones of animated figures change all the time and are rarely looked at: they
/// ask when somebody does.
class NodeMover {
public:
    virtual void Fetch(Node& node, uint32_t number) = 0;    // gives it its present place with Put
    virtual void Placed(uint32_t number, const Vec3& position, const Quat& rotation, const Vec3& scale) = 0;    // by somebody

protected:
    ~NodeMover() = default;
    void Take(Node& node, uint32_t number);    // from another mover too
    void Release(Node& node);                  // it keeps the place that it has
    static void Put(Node& node, const Vec3& position, const Quat& rotation, const Vec3& scale);
};

/// A place in a scene that carries components and child nodes.
class Node : public Object {
public:
    static Ref<Node> Create(std::string name, Ref<Node> parent = {});    // without a parent: at the top of the active scene
    ~Node() override;

    std::string Name;
    int Layer = 0;                    // 0 .. 31
    bool Hidden = false;              // at the top of a scene: searches through scenes pass over it and all below
    NodeKeeper* Keeper = nullptr;

    // Components.
    template <typename T>
    Ref<T> Add() { return static_cast<T*>(&Attach(TypeOf<T>(), true)); }
    template <typename T>
    Ref<T> AddDisabled() { return static_cast<T*>(&Attach(TypeOf<T>(), false)); }    // wakes; Enable waits for SetEnabled
    template <typename T>
    Ref<T> Find() const;              // the first of the type here, or unset
    template <typename T>
    Ref<T> Get() { const Ref<T> found = Find<T>(); return found ? found : Add<T>(); }
    template <typename T>
    Ref<T> FindAbove(bool withInactive = true) const;    // here, then in the parents
    template <typename T>
    Ref<T> FindBelow(bool withInactive = false) const;   // here, then below, each node before its children
    template <typename T>
    std::vector<Ref<T>> All(bool withInactive = false) const;    // here and below, in the same order
    const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }

    // The tree.
    Engine::Scene& Scene() const { return *_scene; }
    Ref<Node> Parent() const { return _parent; }
    size_t ChildCount() const { return _children.size(); }
    const std::vector<std::unique_ptr<Node>>& Children() const { return _children; }
    Ref<Node> Child(size_t index) const;                 // throws ArgumentOutOfRange
    Ref<Node> FindChild(std::string_view path) const;    // "Portre/Maske/Resim"; a single name is a direct child
    Ref<Node> FindDeep(std::string_view name) const;     // the first of the name below, each node before its children
    Ref<Node> AddChild(std::string name);
    void SetParent(Ref<Node> parent, bool keepWorldPlace = false);    // unset: to the top of its scene
    int SiblingIndex() const;
    void SetSiblingIndex(int index);                     // clamped
    void SetFirstSibling() { SetSiblingIndex(0); }
    void SetLastSibling() { SetSiblingIndex(INT32_MAX); }
    bool IsBelow(const Node& ancestor) const;            // or the same
    template <typename Visit>
    void EachChild(Visit visit) const;                   // over a copy: the visit may change the tree

    Ref<Node> Clone(Ref<Node> parent = {}) const;        // with all below; what components hold comes from their Fields
    Ref<Node> Clone(Engine::Scene& scene) const;         // to its top
    void Destroy(float afterSeconds = 0);                // at the end of the frame, with all below it
    void DestroyNow();
    void Dismiss();                                      // out of sight at once, destroyed at the end of the frame
    void ClearChildren();                                // leaves them childless at once, destroys them at the end of the frame
    void SurviveSceneLoads();                            // moves it, with all below, to the lasting scene

    bool ActiveSelf() const { return _activeSelf; }
    bool Active() const { return _active; }              // with all its parents
    void SetActive(bool active);

    // Its place: in the parent, then in the world.
    const Vec3& Position() const { return Fetched()._position; }
    const Quat& Rotation() const { return Fetched()._rotation; }
    const Vec3& Scale() const { return Fetched()._scale; }
    void SetPosition(const Vec3& position);
    void SetRotation(const Quat& rotation);
    void SetScale(const Vec3& scale);
    void SetScale(float scale) { SetScale(Vec3{scale, scale, scale}); }

    const Matrix& World() const;
    Vec3 WorldPosition() const { return World().Position; }
    Quat WorldRotation() const;
    Vec3 WorldScale() const;                             // lengths of the axes
    void SetWorldPosition(const Vec3& position);
    void SetWorldRotation(const Quat& rotation);
    Vec3 Forward() const { return WorldRotation() * Vec3{0, 0, 1}; }
    Vec3 Up() const { return WorldRotation() * Vec3{0, 1, 0}; }
    Vec3 Right() const { return WorldRotation() * Vec3{1, 0, 0}; }
    Vec3 ToWorld(const Vec3& local) const { return World().Point(local); }
    Vec3 ToLocal(const Vec3& world) const { return World().Inverse().Point(world); }
    void LookAt(const Vec3& worldPoint);
    uint32_t MoveCount() const { return World(), _moves; }    // differs whenever the place in the world may have changed
    NodeMover* Mover() const { return _mover; }
    uint32_t MoverNumber() const { return _moverNumber; }

private:
    friend class Engine::Scene;
    friend class Component;
    friend class NodeMover;
    friend class TreeReader;             // appends components, and tells them once their fields are read

    using Siblings = std::vector<std::unique_ptr<Node>>;

    Node(Engine::Scene& scene, Node* parent, std::string name);
    static Node& Make(Engine::Scene& scene, Node* parent, std::string name);
    Siblings& List() const;              // the one that this node stands in
    std::unique_ptr<Node> Take();        // out of it
    void Move(Engine::Scene& scene, Node* parent);
    void SetScene(Engine::Scene& scene);
    void TellParent() const;             // that its children changed
    const Node& Fetched() const
    {
        if (_mover) [[unlikely]]
            _mover->Fetch(const_cast<Node&>(*this), _moverNumber);
        return *this;
    }
    void Placed();
    void Moved();

    Component& Attach(const ComponentType& type, bool enabled);
    Component& Append(const ComponentType& type, bool enabled);    // not told yet
    Ref<Node> Clone(Engine::Scene& scene, Node* parent) const;
    void Drop(Component& component);
    void Follow();                       // its switch and its parents
    void Mark(bool active, std::vector<Ref<Component>>& concerned);
    void Leave();
    void End();

    Engine::Scene* _scene;
    Node* _parent;
    std::vector<std::unique_ptr<Node>> _children;
    std::vector<std::unique_ptr<Component>> _components;
    Vec3 _position, _scale{1, 1, 1};
    Quat _rotation;
    mutable Matrix _world;
    NodeMover* _mover = nullptr;
    uint32_t _moverNumber = 0;
    mutable uint32_t _moves = 0;
    mutable bool _moved = true;          // with a mover, and below such a node, always
    bool _activeSelf = true;
    bool _active = false;
};

template <typename T>
Ref<T> Node::Find() const
{
    for (const auto& component : _components)
        if (T* found = dynamic_cast<T*>(component.get()))
            return found;
    return {};
}

template <typename T>
Ref<T> Node::FindAbove(bool withInactive) const
{
    for (const Node* node = this; node; node = node->_parent)
        if (withInactive || node->_active)
            if (const Ref<T> found = node->Find<T>())
                return found;
    return {};
}

template <typename T>
Ref<T> Node::FindBelow(bool withInactive) const
{
    if (!withInactive && !_active)
        return {};
    if (const Ref<T> found = Find<T>())
        return found;
    for (const auto& child : _children)
        if (const Ref<T> found = child->FindBelow<T>(withInactive))
            return found;
    return {};
}

template <typename T>
std::vector<Ref<T>> Node::All(bool withInactive) const
{
    std::vector<Ref<T>> all;
    const auto walk = [&](const auto& self, const Node& node) -> void {
        if (!withInactive && !node._active)
            return;
        for (const auto& component : node._components)
            if (T* found = dynamic_cast<T*>(component.get()))
                all.push_back(found);
        for (const auto& child : node._children)
            self(self, *child);
    };
    walk(walk, *this);
    return all;
}

template <typename Visit>
void Node::EachChild(Visit visit) const
{
    std::vector<Ref<Node>> children;
    for (const auto& child : _children)
        children.push_back(child.get());
    for (const Ref<Node>& child : children)
        if (child)
            visit(*child);
}

}
