#pragma once

#include "Engine/Animation/Pose.h"

#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace Zelk::Engine {

/// The bones of one kind of figure. All copies of a model share one, with what was worked out for it.
class Rig {
public:
    static constexpr int16_t TheFigure = -1;    // in place of a bone: the node that is animated

    /// Parents come before their children.
    static std::shared_ptr<Rig> Of(std::vector<std::string> names, std::vector<int16_t> parents,
                                   const std::vector<BonePlace>& rest);

    size_t BoneCount() const { return _names.size(); }
    const std::vector<int16_t>& Parents() const { return _parents; }
    const std::vector<BonePlace>& Rest() const { return _rest; }    // of the first figure

    const BoundClip& Bind(const std::shared_ptr<const AnimationClip>& clip);    // from any thread

    /// What turns bones into a mesh's vertices.
    struct Skin {
        std::vector<int16_t> Bones;
        std::vector<Rows> Binds;    // from the mesh into each bone
    };
    size_t Add(std::vector<int16_t> bones,
               const std::vector<Matrix>& binds);    // parts of a figure that are bound alike share one
    const Skin& SkinAt(size_t number) const { return _skins[number]; }

private:
    std::vector<std::string> _names;
    std::vector<int16_t> _parents;
    std::vector<BonePlace> _rest;
    std::deque<Skin> _skins;
    std::mutex _lock;    // of the clips
    std::vector<std::unique_ptr<BoundClip>> _clips;
};

}
