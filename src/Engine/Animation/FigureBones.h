#pragma once

#include "Engine/Animation/Rig.h"
#include "Engine/Render/BoneCrew.h"

#include <memory>
#include <vector>

namespace Zelk::Engine {

class Animator;

/// The bones that an animator moves. They have no places of their own: they ask here.
class FigureBones final : public BoneCrew {
public:
    explicit FigureBones(Animator& animator) : _animator(animator) {}
    ~FigureBones() { Release(); }

    bool Lost = true;    // nodes have come or gone
    void Find();         // the nodes below the animator that its clips move, and those that meshes hang on
    void Release();      // they stay where they are

    Rig& Kind() const { return *_rig; }
    std::span<const BonePlace> Own() const
    {
        return _ownDiffers ? std::span<const BonePlace>(_own) : std::span<const BonePlace>();
    }
    std::span<const BonePlace> Places();    // where they are now

    // For each frame.
    bool Seen() const;
    size_t RowCount() const { return _rowCount; }            // that all parts take together
    void Pose(uint32_t list, uint32_t first, Vec4* rows);    // on any thread; they are in that list from `first` on
    void Expire() { _fresh = false, _list = 0; }             // the pose has changed
    bool Asked() const;                                      // a moment ago, so that somebody will ask again

    // BoneCrew
    uint32_t Version() const override { return _version; }
    int SkinOf(const SkinnedMeshRenderer& renderer) override;
    uint32_t RowsOf(int skin) override;
    const Node& Figure() const override;
    Bounds Joints() override;
    void Fetch(Node& node, uint32_t number) override;
    void Placed(uint32_t number, const Vec3& position, const Quat& rotation, const Vec3& scale) override;

private:
    struct Part {
        size_t Skin;       // of the rig
        uint32_t First;    // among the rows
    };
    struct Found {
        Node* Node;
        int16_t Parent;
        bool Needed;
    };
    std::vector<Found> Walk() const;
    int NumberOf(const Node* node) const;
    void Write(const BonePlace* places, Vec4* rows);    // null: only the joints

    Animator& _animator;
    std::shared_ptr<Rig> _rig;
    std::vector<Ref<Node>> _nodes;
    std::vector<BonePlace> _own;    // where they are when no clip moves them
    bool _ownDiffers = false;       // from other figures of the kind
    std::vector<Part> _parts;
    uint32_t _version = 0, _rowCount = 0;

    std::vector<BonePlace> _places;    // with room for one more; of the present pose while _fresh
    bool _fresh = false;
    int64_t _askedIn = -2, _seenIn = -2;    // frames
    uint32_t _list = 0, _first = 0;         // where the present pose lies already
    std::optional<Bounds> _joints;
};

}
