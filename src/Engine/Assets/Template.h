#pragma once

#include "Engine/Core/Node.h"

#include <functional>
#include <memory>
#include <string>

namespace Zelk::Engine {

/// A tree of nodes to make copies of: a ".template" file (written as TreeReader.h shows), or the tree of a model.
class Template {
public:
    /// Builds the tree at once; again if the world was reset since.
    Template(std::string name, std::function<void(Node& root)> build);
    Template(const Template&) = delete;
    ~Template();

    const std::string Name;

    Node& Root() const;    // never wakes, and no search finds it; to look at, not to change
    Ref<Node> Clone(Ref<Node> parent = {}) const;
    Ref<Node> Clone(Scene& scene) const;    // to its top

    static std::shared_ptr<Template> Broken();    // stands in, as a bright pink cube, for what can't be read

private:
    std::function<void(Node& root)> _build;
    mutable Ref<Node> _root;
};

}
