/*
 * Builds nodes and components from text in two passes over one reader. The first makes the nodes
 * and adds the components, noting in _unread where each record stands; ReadComponents then returns
 * to those places, fills in the fields and calls Attached. So a field can point to a node that
 * comes later in the text. Parts of copied templates are kept in _copied, so that entries can
 * change them instead of adding new nodes. FindNeeds walks the same text without building, to tell
 * what will be loaded.
 */
#include "Engine/Assets/TreeReader.h"

#include "Base/Text.h"
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Material.h"

#include <unordered_map>

namespace Zelk::Engine {

namespace {

using Names = std::unordered_map<std::string_view, ComponentText>;

// Made at first use, because static objects of other files may add to it and their order of
// construction is not fixed. It is never destroyed. The keys are views, so the characters of each
// name must live as long.
Names& Components()
{
    static auto& components = *new Names();
    return components;
}

// Capital A to Z marks a component, other names are places or nodes. The name must not be empty.
bool IsComponent(std::string_view name) { return name[0] >= 'A' && name[0] <= 'Z'; }

// Leaves out the node itself: of a copied template, only the parts below its top can be found
// again by name.
void CollectBelow(const Node& node, std::unordered_set<const Node*>& nodes)
{
    for (const auto& child : node.Children()) {
        nodes.insert(child.get());
        CollectBelow(*child, nodes);
    }
}

}

void ComponentText::Add(const ComponentText& text)
{
    if (!Components().emplace(text.Name, text).second)
        throw Base::InvalidState(Base::Format("two components are named {0}", text.Name));
}

const ComponentText* ComponentText::Find(std::string_view name)
{
    // The pointer stays good when more components are added, as an unordered_map does not move its
    // elements; _unread relies on that.
    const auto known = Components().find(name);
    return known == Components().end() ? nullptr : &known->second;
}

void TreeReader::Read(std::string_view text, std::string_view file, Node& root)
{
    TreeReader reader(text, file, root.Scene(), &root);
    reader.ReadNode(root);
    reader.ReadComponents();
}

void TreeReader::Read(std::string_view text, std::string_view file, Scene& scene)
{
    TreeReader reader(text, file, scene, nullptr);
    FieldReader& in = reader._in;
    size_t environment = 0;
    in.EachEntry([&](std::string_view name) {
        if (name == "node")
            reader.ReadChild(nullptr);
        else {
            // Only noted here and read last, since it may point to nodes further down. The name
            // stands before this place, so it can't be 0, which means there is none. If there are
            // two, the last counts.
            if (name == "environment")
                environment = in.Place();
            in.Skip();
        }
    });
    reader.ReadComponents();
    if (environment) {
        in.Return(environment);
        // ReadComponents leaves FindNode looking from its last component; paths of the environment
        // start at the top of the scene.
        in.FindNode = [&](std::string_view path) { return reader.Find(nullptr, path); };
        ReadField(in, Environment::Of(scene));
    }
}

TreeReader::TreeReader(std::string_view text, std::string_view file, Scene& scene, Node* root)
    : _in(text, file), _scene(scene), _root(root)
{}

void TreeReader::ReadNode(Node& node)
{
    _in.EachEntry([&](std::string_view name) {
        if (name == "node")
            ReadChild(&node);
        else if (IsComponent(name))
            AddComponent(node, name);
        else
            ReadPlace(node, name);
    });
}

void TreeReader::ReadChild(Node* parent)
{
    const std::string name(_in.Text());
    Ref<Node> child;
    // Whatever follows the name and is not '{' is the path of a template. If it can't be loaded,
    // child stays empty and a plain node is added below, so its record is still read.
    if (_in.More() && !_in.NextIs('{')) {
        const std::string path(_in.Text());
        if (const auto pattern = Assets::Load<Template>(path)) {
            child = parent ? pattern->Clone(parent) : pattern->Clone(_scene);
            child->Name = name;
            CollectBelow(*child, _copied);
        } else
            _in.Warn(Base::Format("there is no Template at '{0}'", path));
    } else if (parent) {    // perhaps a part of a copied template that is changed
        // Only a part of a copy is taken up again. Two plain "node Lamp" entries under one parent
        // therefore make two nodes, while "node Lamp" inside a copied pole changes the pole's own
        // Lamp.
        child = parent->FindChild(name);
        if (child && !_copied.contains(child.Get()))
            child = nullptr;
    }
    if (!child)
        child = parent ? parent->AddChild(name) : _scene.AddRoot(name);
    if (_in.NextIs('{'))
        ReadNode(*child);
}

// What is not named stays as it is, so a copy keeps the position, rotation and scale of its
// template.
void TreeReader::ReadPlace(Node& node, std::string_view name)
{
    Vec3 vector;
    Quat rotation;
    bool active;
    if (name == "position") {
        ReadField(_in, vector);
        node.SetPosition(vector);
    } else if (name == "rotation") {
        ReadField(_in, rotation);
        node.SetRotation(rotation);
    } else if (name == "scale") {
        ReadField(_in, vector);
        node.SetScale(vector);
    } else if (name == "layer")
        node.Layer = int(_in.Integer(0, 31));
    else if (name == "active") {
        ReadField(_in, active);
        node.SetActive(active);
    } else
        _in.Skip();
}

void TreeReader::AddComponent(Node& node, std::string_view name)
{
    const ComponentText* const known = ComponentText::Find(name);
    if (!known)
        _in.Warn(Base::Format("there is no component {0}", name));
    else {
        if (_in.More() && !_in.NextIs('{'))
            _in.Fail("a record in { } is expected here");
        Component* component = FindCopied(node, known->Type);
        if (!component)
            component = &node.Append(known->Type, true);
        // Only the place is kept; the Skip below passes over the record for now, and over that of
        // an unknown component too.
        _unread.push_back({component, known, _in.More() ? _in.Place() : 0});
    }
    _in.Skip();
}

/// The component of that type that came with a copied template, unless it was named already: its fields are changed.
Component* TreeReader::FindCopied(const Node& node, const ComponentType& type) const
{
    // A component in _unread was named already. If a copied pole has one Light, the first "Light"
    // entry changes it and a second one adds another. The type must match exactly: a derived one
    // doesn't count.
    for (const auto& component : node.Components()) {
        const Component* each = component.get();
        const auto named = [&](const Unread& unread) { return unread.Component.Get() == each; };
        if (typeid(*each) == type.Type && std::none_of(_unread.begin(), _unread.end(), named))
            return component.get();
    }
    return nullptr;
}

/// Once all nodes stand, so that fields can point to any of them.
void TreeReader::ReadComponents()
{
    for (const Unread& each : _unread) {
        // Without a record there are no fields to read, but the loop below still calls Attached.
        if (!each.Place)
            continue;
        Component& component = *each.Component;
        _in.Return(each.Place);
        _in.FindNode = [&](std::string_view path) { return Find(&component.MyNode(), path); };
        _in.EachEntry([&](std::string_view name) {
            if (name == "enabled") {
                bool enabled;
                ReadField(_in, enabled);
                component.SetEnabled(enabled);
            } else
                each.Text->ReadEntry(_in, component, name);
        });
    }
    // A loop of its own, so that no component is told before all have their values. The Ref is
    // tested because a component may be gone by now.
    for (const Unread& each : _unread)
        if (each.Component)
            each.Component->Attached();
}

/// "Name/Child" from a node on, "." itself, ".." its parent, "/Name" from the top of the file.
Node* TreeReader::Find(const Node* from, std::string_view path) const
{
    // Null stands for the top of the scene only before the first step; after that it means not
    // found, and the remaining steps leave it null. "../Lamp" goes to the parent, then to its
    // child Lamp.
    Ref<Node> node = const_cast<Node*>(path.starts_with('/') ? _root : from);
    bool atTop = !node;    // of a scene
    for (const std::string_view step : Base::Split(path, '/', true)) {
        if (atTop) {
            const auto roots = _scene.Roots();
            const auto root = std::find_if(roots.begin(), roots.end(), [&](const Ref<Node>& each) { return each->Name == step; });
            node = root == roots.end() ? Ref<Node>() : *root;
        } else if (node && step != ".")
            node = step == ".." ? node->Parent() : node->FindChild(step);
        atTop = false;
    }
    return node.Get();
}

void TreeReader::FindNeeds(std::string_view text, Assets::File& file)
{
    FieldReader in(text, file.Name);
    // Takes itself as an argument, since a lambda can't name itself to go deeper.
    const auto walk = [&](const auto& self) -> void {
        in.EachEntry([&](std::string_view name) {
            const ComponentText* const component = IsComponent(name) ? ComponentText::Find(name) : nullptr;
            if (name == "node") {
                // Read only to get past it. Name, path and record must be taken in the same order
                // as in ReadChild.
                in.Text();
                if (in.More() && !in.NextIs('{'))
                    file.Need<Template>(std::string(in.Text()));
                if (in.NextIs('{'))
                    self(self);
            } else if (component && in.NextIs('{'))
                component->FindNeeds(in, file);
            else if (name == "environment" && in.NextIs('{'))
                NeedsOf<Environment>::Find(in, file);
            else
                in.Skip();
        });
    };
    // Needs found before a malformed place stay with the file.
    try {
        walk(walk);
    } catch (const Base::DataFormatError&) {
        // Whoever builds the tree will tell.
    }
}

}
