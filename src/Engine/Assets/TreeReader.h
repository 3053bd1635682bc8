#pragma once

#include "Engine/Assets/FieldReader.h"
#include "Engine/Core/Node.h"

#include <string_view>
#include <unordered_set>
#include <vector>

namespace Zelk::Engine {

struct ComponentText;
struct ComponentType;
namespace Assets {
struct File;
}

/// Builds node trees from text. The nodes must not be active yet: components are told once all fields have their values.
///
///     layer 5
///     Light { kind Point, range 9 }
///     node Flame {
///         position 0 1.5 0
///         SpriteRenderer { sprite "Zelk/Fx/flame" }
///     }
///     node Pole "Props/Pole" { Light { range 4 } }    // a copy of that template, with another range
class TreeReader {
public:
    static void Read(std::string_view text, std::string_view file, Node& root);
    static void Read(std::string_view text, std::string_view file,
                     Scene& scene);    // its top level holds nodes and its environment

    static void FindNeeds(std::string_view text, Assets::File& file);    // what it will load; on any thread

private:
    struct Unread {
        Ref<Component> Component;
        const ComponentText* Text;
        size_t Place;    // of its record; 0: it has none
    };

    TreeReader(std::string_view text, std::string_view file, Scene& scene, Node* root);
    void ReadNode(Node& node);
    void ReadChild(Node* parent);
    void ReadPlace(Node& node, std::string_view name);
    void AddComponent(Node& node, std::string_view name);
    Component* FindCopied(const Node& node, const ComponentType& type) const;
    void ReadComponents();
    Node* Find(const Node* from, std::string_view path) const;    // null: from the top

    FieldReader _in;
    Scene& _scene;
    Node* const _root;    // null: the top of the scene
    std::vector<Unread> _unread;
    std::unordered_set<const Node*> _copied;    // parts of copied templates
};

}
