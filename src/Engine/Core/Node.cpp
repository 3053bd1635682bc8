/*
 * Keeps the tree of nodes: who owns whom, which nodes are active, where they stand, and how they
 * are copied and ended. A node is owned by its parent's list of children or, without a parent, by
 * the roots of its scene, and changes of place in the tree go through Take and Move. Activity
 * flows down from the scene through Follow, which collects the components concerned before it
 * calls them. World matrices are computed when asked for, after Moved has marked them as stale.
 * Ended nodes and components are handed to Ending instead of being deleted here.
 */
#include "Engine/Core/Node.h"

#include "Engine/Core/Ending.h"
#include "Engine/Core/Scene.h"

#include <unordered_map>

namespace Zelk::Engine {

Node::Node(Engine::Scene& scene, Node* parent, std::string name) : Name(std::move(name)), _scene(&scene), _parent(parent) {}

Node::~Node() = default;

Ref<Node> Node::Create(std::string name, Ref<Node> parent)
{
    Node& node = Make(parent ? parent->Scene() : *Scene::Active(), parent.Get(), std::move(name));
    node.Follow();
    return &node;
}

Ref<Node> Node::AddChild(std::string name) { return Create(std::move(name), this); }

/// Not active yet.
Node& Node::Make(Engine::Scene& scene, Node* parent, std::string name)
{
    // The node is in the list and the keeper above knows of it, but no activity has reached it:
    // the caller must end with Follow().
    Siblings& siblings = parent ? parent->_children : scene._roots;
    Node& node = *siblings.emplace_back(new Node(scene, parent, std::move(name)));
    node.TellParent();
    return node;
}

// ---- components

Component& Node::Append(const ComponentType& type, bool enabled)
{
    // Calls neither Attached nor Follow, so that Clone can first create all components and copy
    // their fields.
    Component& component = *_components.emplace_back(type.Create());
    component.Join(*this, type);
    component._enabled = enabled;
    return component;
}

Component& Node::Attach(const ComponentType& type, bool enabled)
{
    Component& component = Append(type, enabled);
    component.Attached();
    component.Follow();
    return component;
}

void Node::Drop(Component& component)
{
    const auto place =
        std::find_if(_components.begin(), _components.end(), [&](const auto& each) { return each.get() == &component; });
    // Keeper is a bare pointer to one of the components and must not outlive it here.
    if (Keeper == dynamic_cast<NodeKeeper*>(&component))
        Keeper = nullptr;
    // Ownership goes to Ending before the emptied slot is erased, so erasing deletes no component.
    // The component must belong to this node, or there is no slot to move from.
    Ending::Keep(std::move(*place));
    _components.erase(place);
}

// ---- the tree

Node::Siblings& Node::List() const { return _parent ? _parent->_children : _scene->_roots; }

Ref<Node> Node::Child(size_t index) const
{
    if (index >= _children.size())
        throw Base::ArgumentOutOfRange("index");
    return _children[index].get();
}

// Each part of the path names a direct child. Names may repeat: for "Arm/Hand", a first Arm
// without a Hand is passed over and the next Arm is tried.
Ref<Node> Node::FindChild(std::string_view path) const
{
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (const auto& child : _children)
        if (child->Name == name) {
            if (slash == path.npos)
                return child.get();
            if (const Ref<Node> found = child->FindChild(path.substr(slash + 1)))
                return found;
        }
    return {};
}

// Depth first: a match deep below the first child wins over the second child itself.
Ref<Node> Node::FindDeep(std::string_view name) const
{
    for (const auto& child : _children) {
        if (child->Name == name)
            return child.get();
        if (const Ref<Node> found = child->FindDeep(name))
            return found;
    }
    return {};
}

// A node counts as below itself, which is how SetParent also refuses a node as its own parent.
bool Node::IsBelow(const Node& ancestor) const
{
    const Node* node = this;
    while (node && node != &ancestor)
        node = node->_parent;
    return node;
}

void Node::SetParent(Ref<Node> parent, bool keepWorldPlace)
{
    if (parent.Get() == _parent)
        return;
    if (parent && parent->IsBelow(*this))
        throw Base::ArgumentError("a node can't stand below itself");
    // Must be read before Move, which changes the parent that these are computed from. The
    // callbacks that Move sets off still see the old local place under the new parent.
    const Vec3 position = WorldPosition(), scale = WorldScale();
    const Quat rotation = WorldRotation();
    Move(parent ? parent->Scene() : *_scene, parent.Get());
    if (!keepWorldPlace)
        return;
    const Vec3 around = parent ? parent->WorldScale() : Vec3{1, 1, 1};
    // A world scale of 2 under a parent scaled by 4 becomes 0.5 locally. On an axis where the
    // parent is flattened to 0 no local value could restore it, so the own one stays.
    const auto share = [](float own, float of) { return of == 0 ? own : own / of; };
    SetScale({share(scale.X, around.X), share(scale.Y, around.Y), share(scale.Z, around.Z)});
    SetWorldRotation(rotation);
    SetWorldPosition(position);
}

void Node::Move(Engine::Scene& scene, Node* parent)
{
    // Take finds the old list through _parent and _scene, so it comes before both change. List()
    // below then gives the new list, for a root that of the new scene.
    std::unique_ptr<Node> self = Take();
    _parent = parent;
    if (_scene != &scene)
        SetScene(scene);
    List().push_back(std::move(self));
    TellParent();
    Moved();
    if (Keeper)
        Keeper->ParentChanged();
    // Last, when the node stands in its new list: the new parent or scene may be inactive where
    // the old one was active, or the other way round.
    Follow();
}

std::unique_ptr<Node> Node::Take()
{
    Siblings& list = List();
    const auto place = list.begin() + SiblingIndex();
    std::unique_ptr<Node> self = std::move(*place);
    list.erase(place);
    // After the erase, so that the keeper finds the list without this node, and while _parent is
    // still the old one.
    TellParent();
    return self;
}

// Tells only the nearest keeper above. The node's own keeper isn't asked, for the change is in the
// parent's list.
void Node::TellParent() const
{
    const Node* kept = _parent;
    while (kept && !kept->Keeper)
        kept = kept->_parent;
    if (kept)
        kept->Keeper->ChildrenChanged();
}

void Node::SetScene(Engine::Scene& scene)
{
    _scene = &scene;
    for (const auto& child : _children)
        child->SetScene(scene);
}

void Node::SurviveSceneLoads() { Move(Scene::Lasting(), nullptr); }

int Node::SiblingIndex() const
{
    const Siblings& list = List();
    return int(std::find_if(list.begin(), list.end(), [this](const auto& each) { return each.get() == this; }) - list.begin());
}

void Node::SetSiblingIndex(int index)
{
    Siblings& list = List();
    // For a, b, c, d, moving b from 1 to 3 gives a, c, d, b, and moving d from 3 to 1 gives a, d,
    // b, c. Those between shift by one and keep their order.
    const int from = SiblingIndex(), to = std::clamp(index, 0, int(list.size()) - 1);
    if (from < to)
        std::rotate(list.begin() + from, list.begin() + from + 1, list.begin() + to + 1);
    else
        std::rotate(list.begin() + to, list.begin() + from, list.begin() + from + 1);
    if (from != to)
        TellParent();
}

// ---- activity

void Node::SetActive(bool active)
{
    // This is the node's own switch. Whether it is really active, _active, also depends on
    // everything above it.
    _activeSelf = active;
    Follow();
}

/// The whole tree has its new state before the first callback, and every component is awake before the first Enable.
void Node::Follow()
{
    const bool active = _activeSelf && (_parent ? _parent->_active : _scene->_awake);
    if (active == _active)
        return;
    // One list for all, so that switching allocates nothing. A callback that switches other nodes works behind our share of it.
    static std::vector<Ref<Component>> concerned;
    // The list serves as a stack: a nested call appends behind this share and cuts its own off
    // again at the end. It may reallocate meanwhile, hence indices instead of iterators, and a
    // component may be gone by its turn, hence the test for null.
    const size_t first = concerned.size();
    Mark(active, concerned);
    const size_t behindLast = concerned.size();
    for (void (Component::*step)() : {&Component::WakeOnce, &Component::Follow})
        for (size_t i = first; i < behindLast; i++)
            if (Component* const component = concerned[i].Get())
                (component->*step)();
    concerned.resize(first);
}

void Node::Mark(bool active, std::vector<Ref<Component>>& concerned)
{
    _active = active;
    for (const auto& component : _components)
        concerned.push_back(component.get());
    // A child that is switched off itself stays inactive whatever happens above, so its whole
    // branch is left out.
    for (const auto& child : _children)
        if (child->_activeSelf)
            child->Mark(active, concerned);
}

// ---- the end

void Node::Destroy(float afterSeconds) { Ending::Later(*this, afterSeconds); }

void Node::DestroyNow()
{
    // Leave runs callbacks that may end this node, and only a Ref can tell afterwards. Without it
    // the next lines could work on a deleted node.
    const Ref<Node> self = this;
    Leave();
    if (!self)    // one of the callbacks has ended it
        return;
    End();
    Ending::Keep(Take());
}

void Node::Dismiss()
{
    SetActive(false);
    Destroy();
}

/// Every Disable comes before the first Destroyed, and all still find each other.
void Node::Leave()
{
    SetActive(false);
    // Asks for the inactive ones too, as SetActive has just switched everything off. Each is
    // tested, since the Leave of one may end another.
    for (const Ref<Component>& component : All<Component>(true))
        if (component)
            component->Leave();
}

void Node::End()
{
    // Components first, then the branches below, the node itself last. It is still in its parent's
    // list, as DestroyNow takes it out only afterwards.
    for (const auto& component : _components)
        component->End();
    for (const auto& child : _children)
        child->End();
    EndLife();
}

void Node::ClearChildren()
{
    // Moving the children away empties the list at once, though their end is left to
    // Ending::Later. The list shrinks during the walk, which EachChild has to bear.
    EachChild([](Node& child) {
        child.Move(Scene::Templates(), nullptr);
        child.Destroy();
    });
}

// ---- copies

namespace {

class Copies : public CloneMap {
public:
    std::unordered_map<Object*, Object*> Of;
    std::vector<std::pair<const Component*, Component*>> Components;

    Object* Find(Object* original) const override
    {
        // An object outside the copied tree is its own answer: references within the tree lead to
        // the copies, all others still to the originals.
        const auto copy = Of.find(original);
        return copy == Of.end() ? original : copy->second;
    }
};

}

Ref<Node> Node::Clone(Ref<Node> parent) const { return Clone(parent ? parent->Scene() : *Scene::Active(), parent.Get()); }

Ref<Node> Node::Clone(Engine::Scene& scene) const { return Clone(scene, nullptr); }

Ref<Node> Node::Clone(Engine::Scene& scene, Node* parent) const
{
    Copies copies;
    // Made before the walk, so that no list being walked grows, even when the parent is this node
    // or stands below it.
    Node& clone = Make(scene, parent, Name);
    const auto copyTree = [&](const auto& self, const Node& from, Node& to) -> void {
        to.Layer = from.Layer;
        to.Hidden = from.Hidden;
        to._activeSelf = from._activeSelf;
        to._position = from.Position();
        to._rotation = from._rotation;
        to._scale = from._scale;
        copies.Of[const_cast<Node*>(&from)] = &to;
        for (const auto& component : from._components) {
            Component& copy = to.Append(*component->_type, component->_enabled);
            copies.Of[component.get()] = &copy;
            copies.Components.emplace_back(component.get(), &copy);
        }
        for (const auto& child : from._children)
            if (child.get() != &clone)    // which may stand in the tree that is copied
                self(self, *child, Make(*to._scene, &to, child->Name));
    };
    copyTree(copyTree, *this, clone);
    // Only now does each original have its copy, so that fields can refer to any node or component
    // of the tree. Attached waits until all fields are copied, and Follow until all are attached.
    for (const auto& [from, to] : copies.Components)
        if (from->_type->CopyFields)
            from->_type->CopyFields(*from, *to, copies);
    for (const auto& [from, to] : copies.Components)
        to->Attached();
    clone.Follow();
    return &clone;
}

// ---- its place

void Node::SetPosition(const Vec3& position)
{
    // Setting the same place again tells nobody and leaves the matrices valid.
    if (position == Position())
        return;
    _position = position;
    Placed();
}

void Node::SetRotation(const Quat& rotation)
{
    if (rotation == Rotation())
        return;
    _rotation = rotation;
    Placed();
}

void Node::SetScale(const Vec3& scale)
{
    if (scale == Scale())
        return;
    _scale = scale;
    Placed();
}

void Node::Placed()
{
    Moved();
    if (Keeper)
        Keeper->Placed();
    // The mover holds the place under its own number and has to learn of a change made from
    // outside.
    if (_mover)
        _mover->Placed(_moverNumber, _position, _rotation, _scale);
}

// Keeps the rule that below a marked node everything is marked, so moving a node repeatedly walks
// its branch only once. World keeps it too, by bringing the parent up to date before it clears a
// mark.
void Node::Moved()
{
    if (_moved)    // then all below has moved too
        return;
    _moved = true;
    for (const auto& child : _children)    // they lie all over the memory: one wait for all
        __builtin_prefetch(&child->_moved, 1);
    for (const auto& child : _children)
        child->Moved();
}

const Matrix& Node::World() const
{
    if (!_moved)
        return _world;
    const Matrix local = Matrix::Of(Position(), _rotation, _scale);
    const Matrix world = _parent ? _parent->World() * local : local;
    // A mover changes the place through Put without marking anything, so its nodes and all below
    // them stay marked and are computed anew at each call.
    _moved = _mover || (_parent && _parent->_moved);
    if (_moved && world == _world)    // it was only asked again
        return _world;
    _world = world;
    // Counts up when the matrix is renewed. Under a mover, asking again without a change doesn't
    // count.
    _moves++;
    return _world;
}

// Multiplied up to the root at each call instead of read from the matrix, whose columns also
// contain the scale.
Quat Node::WorldRotation() const { return _parent ? _parent->WorldRotation() * Rotation() : Rotation(); }

Vec3 Node::WorldScale() const
{
    // Lengths of the columns, so never negative, even for a mirrored node.
    const Matrix& world = World();
    return {world.Right.Length(), world.Up.Length(), world.Forward.Length()};
}

void Node::SetWorldPosition(const Vec3& position) { SetPosition(_parent ? _parent->ToLocal(position) : position); }

void Node::SetWorldRotation(const Quat& rotation)
{
    SetRotation(_parent ? _parent->WorldRotation().Inverse() * rotation : rotation);
}

// For the node's own position the direction is zero, and the node ends up without rotation in the
// world.
void Node::LookAt(const Vec3& worldPoint) { SetWorldRotation(Quat::Look(worldPoint - WorldPosition())); }

// ---- movers

void NodeMover::Take(Node& node, uint32_t number)
{
    // Without this mark, World() would go on returning its stored matrix, since Put sets none.
    node.Moved();
    node._mover = this;
    node._moverNumber = number;
}

void NodeMover::Release(Node& node)
{
    // Another mover may have taken the node since, and must keep it.
    if (node._mover != this)
        return;
    // Fetched runs while the node still has its mover. The mark stays set, so the next World()
    // computes the final place once more and can then clear it.
    node.Fetched();
    node._mover = nullptr;
}

void NodeMover::Put(Node& node, const Vec3& position, const Quat& rotation, const Vec3& scale)
{
    // Bypasses Placed, which would tell the keeper and send the place straight back to the mover.
    node._position = position, node._rotation = rotation, node._scale = scale;
}

}
