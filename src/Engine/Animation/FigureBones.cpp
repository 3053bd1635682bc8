/*
 * Turns an animator's clips into places for the nodes below it and into matrix rows for the
 * skinned meshes that hang on them. Find picks the nodes, gets the Rig shared by figures of the
 * same build, and takes the nodes over; SkinOf and Write need that rig. While _fresh is set,
 * _places holds the present pose; _list and _first say where its rows lie. Renderers call SkinOf
 * for a part, then RowsOf for its rows, which Pose may have written before on another thread.
 */
#include "Engine/Animation/FigureBones.h"

#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

#include <cstring>
#include <unordered_set>

namespace Zelk::Engine {

namespace {

BonePlace PlaceOf(const Node& node) { return BonePlace::Of(node.Position(), node.Rotation(), node.Scale()); }

bool Same(const std::vector<BonePlace>& a, const std::vector<BonePlace>& b)
{
    return a.empty() || std::memcmp(a.data(), b.data(), a.size() * sizeof(BonePlace)) == 0;
}

// Rounds up to whole steps. Were a step 16, five bones would take 15 rows and get 16; six would
// take 18 and get 32.
size_t RowsFor(const Rig::Skin& skin)    // a part's rows begin where a block may
{
    constexpr size_t Step = Device::CommandList::BlockStep;
    return (skin.Bones.size() * 3 + Step - 1) / Step * Step;
}

}

// ---- the nodes

std::vector<FigureBones::Found> FigureBones::Walk() const
{
    std::vector<std::string> wanted = _animator.Controller()->Targets();
    std::unordered_set<const Node*> held;
    std::vector<Found> all;
    const auto walk = [&](const auto& self, const Node& parent, int16_t number) -> void {
        for (const auto& child : parent.Children()) {
            if (all.size() >= size_t(INT16_MAX) || child->Find<Animator>())    // that one moves it, and all below
                continue;
            const auto name = std::lower_bound(wanted.begin(), wanted.end(), child->Name);
            const bool isTarget = name != wanted.end() && *name == child->Name;
            if (isTarget)    // the first of the name
                wanted.erase(name);
            if (const Ref<SkinnedMeshRenderer> renderer = child->Find<SkinnedMeshRenderer>())
                for (const Ref<Node>& bone : renderer->Bones())
                    held.insert(bone.Get());
            all.push_back({child.get(), number, isTarget});
            self(self, *child, int16_t(all.size() - 1));
        }
    };
    walk(walk, Figure(), Rig::TheFigure);
    // A parent has the smaller number, so one pass backwards carries Needed from a hand through
    // the arm up to the topmost node.
    for (size_t i = all.size(); i-- > 0;) {    // children before their parents
        all[i].Needed |= held.contains(all[i].Node);
        if (all[i].Needed && all[i].Parent >= 0)
            all[size_t(all[i].Parent)].Needed = true;
    }
    return all;
}

void FigureBones::Find()
{
    Lost = false;
    std::vector<Found> found = Walk();
    std::vector<int16_t> numbers(found.size());
    std::vector<Ref<Node>> nodes;
    std::vector<std::string> names;
    std::vector<int16_t> parents;
    std::vector<BonePlace> own;
    for (size_t i = 0; i < found.size(); i++) {
        if (!found[i].Needed)
            continue;
        Node& node = *found[i].Node;
        // Numbers without the nodes left out: if 0 and 2 are needed and 1 isn't, node 2 becomes 1.
        // A needed node's parent is needed too, so its new number is set already.
        numbers[i] = int16_t(nodes.size());
        parents.push_back(found[i].Parent < 0 ? Rig::TheFigure : numbers[size_t(found[i].Parent)]);
        const int before = NumberOf(&node);
        // A node that is already ours stands in the clip's pose now, so its place at rest comes
        // from _own.
        own.push_back(before < 0 ? PlaceOf(node) : _own[size_t(before)]);
        names.push_back(node.Name);
        nodes.push_back(&node);
    }
    // _nodes still has its list after Release, so the mover is asked too. An empty list goes on,
    // since even a figure without bones must get a rig.
    if (nodes == _nodes && !nodes.empty() && nodes[0]->Mover() == this)    // something else came or went
        return;

    // Must run while _nodes is still the old list, and after NumberOf was asked above, which needs
    // the nodes to be ours.
    Release();
    _version = Changes;
    _rig = Rig::Of(std::move(names), std::move(parents), own);
    _nodes = std::move(nodes);
    _own = std::move(own);
    _ownDiffers = !Same(_own, _rig->Rest());
    _places.resize(_nodes.size() + 1);
    _parts.clear();
    _rowCount = 0;
    _joints = {};
    Expire();
    _animator._current.Clip = _animator._next.Clip = nullptr;
    for (size_t i = 0; i < _nodes.size(); i++)
        Take(*_nodes[i], uint32_t(i));
}

void FigureBones::Release()
{
    Changes++;
    for (const Ref<Node>& node : _nodes)
        if (node)
            NodeMover::Release(*node);
}

int FigureBones::NumberOf(const Node* node) const
{
    const bool ours = node && node->Mover() == this && node->MoverNumber() < _nodes.size();
    return ours ? int(node->MoverNumber()) : -1;
}

const Node& FigureBones::Figure() const { return _animator.MyNode(); }

// ---- the pose

std::span<const BonePlace> FigureBones::Places()
{
    if (!_fresh)
        _animator.Sample(_places.data());
    _fresh = true;
    return {_places.data(), _nodes.size()};
}

void FigureBones::Fetch(Node& node, uint32_t number)
{
    _askedIn = Time::Frame();
    const BonePlace& place = Places()[number];
    const Four &p = place.Position, &r = place.Rotation, &s = place.Scale;
    // Blending makes rotations shorter: halfway from (0, 0, 0, 1) to (0, 0, 1, 0) is (0, 0, 0.5,
    // 0.5) with length 0.71, and the node gets (0, 0, 0.71, 0.71).
    const float length = std::sqrt(r[0] * r[0] + r[1] * r[1] + r[2] * r[2] + r[3] * r[3]);
    Put(node, {p[0], p[1], p[2]}, {r[0] / length, r[1] / length, r[2] / length, r[3] / length}, {s[0], s[1], s[2]});
}

void FigureBones::Placed(uint32_t number, const Vec3& position, const Quat& rotation, const Vec3& scale)
{
    // The pose must be there first, or sampling it later would overwrite the new place.
    Places();
    _places[number] = _own[number] = BonePlace::Of(position, rotation, scale);
    _ownDiffers = true;
    _list = 0;
}

void FigureBones::Pose(uint32_t list, uint32_t first, Vec4* rows)
{
    thread_local std::vector<BonePlace> scratch;
    // If places were asked for in this frame or the last, the pose goes to _places and stays;
    // otherwise to a scratch of this thread, and the next question samples again.
    _fresh = Asked();
    if (!_fresh && scratch.size() < _places.size())
        scratch.resize(_places.size());
    BonePlace* const places = _fresh ? _places.data() : scratch.data();
    _animator.Sample(places);
    Write(places, rows);
    _list = list, _first = first;
}

void FigureBones::Write(const BonePlace* places, Vec4* rows)
{
    thread_local std::vector<Rows> bones;
    const std::vector<int16_t>& parents = _rig->Parents();
    // Bones stand one further than their number, so that the figure's -1 finds the identity at 0.
    bones.resize(parents.size() + 1);
    bones[0] = {};    // the figure itself
    constexpr float Far = 1e30f;
    Rows low{Four{} + Far, Four{} + Far, Four{} + Far}, high{Four{} - Far, Four{} - Far, Four{} - Far};    // their last column
    const auto least = [](Four& a, const Four& b) { a = b < a ? b : a; };
    const auto most = [](Four& a, const Four& b) { a = b > a ? b : a; };
    for (size_t i = 0; i < parents.size(); i++) {
        const Rows own = Rows::Of(places[i]);
        const Rows bone = parents[i] < 0 ? own : bones[size_t(parents[i]) + 1] * own;
        bones[i + 1] = bone;
        least(low.X, bone.X), least(low.Y, bone.Y), least(low.Z, bone.Z);
        most(high.X, bone.X), most(high.Y, bone.Y), most(high.Z, bone.Z);
    }
    _joints = parents.empty() ? Bounds() : Bounds::Between({low.X[3], low.Y[3], low.Z[3]}, {high.X[3], high.Y[3], high.Z[3]});
    if (!rows)
        return;

    for (const Part& part : _parts) {
        const Rig::Skin& skin = _rig->SkinAt(part.Skin);
        Vec4* into = rows + part.First;
        for (size_t i = 0; i < skin.Bones.size(); i++, into += 3) {
            // The bind takes a vertex from the mesh into the bone, and the bone takes it into the
            // figure, so the order matters.
            const Rows whole = bones[size_t(skin.Bones[i] + 1)] * skin.Binds[i];
            std::memcpy(into, &whole, sizeof(whole));
        }
    }
}

bool FigureBones::Seen() const { return _seenIn >= Time::Frame() - 1; }
bool FigureBones::Asked() const { return _askedIn >= Time::Frame() - 1; }

// ---- for the renderers

int FigureBones::SkinOf(const SkinnedMeshRenderer& renderer)
{
    const std::vector<Matrix>& binds = renderer.Mesh()->Data().BindPoses;
    std::vector<int16_t> bones;
    for (size_t i = 0; i < binds.size(); i++) {
        const Node* node = i < renderer.Bones().size() ? renderer.Bones()[i].Get() : nullptr;
        const int number = NumberOf(node);
        // For the figure itself -1 is a valid bone; for others, also those missing from the
        // renderer's list, there is no skin.
        if (number < 0 && node != &Figure()) {
            Lost |= node && node->IsBelow(Figure());    // a node that wasn't needed until now
            return NoSkin;
        }
        bones.push_back(int16_t(number));
    }
    const size_t skin = _rig->Add(std::move(bones), binds);
    const auto known = std::find_if(_parts.begin(), _parts.end(), [&](const Part& part) { return part.Skin == skin; });
    if (known != _parts.end())
        return int(known - _parts.begin());
    _parts.push_back({skin, _rowCount});
    _rowCount += uint32_t(RowsFor(_rig->SkinAt(skin)));
    // A block written before this part came has no rows for it, so RowsOf must make another.
    _list = 0;
    return int(_parts.size()) - 1;
}

uint32_t FigureBones::RowsOf(int skin)
{
    _seenIn = Time::Frame();
    Device::Recorder& recorder = Device::Recorder::Get();
    // The first renderer in a list writes the rows of all parts in one block; the next ones only
    // add their First.
    if (_list != recorder.ListCount()) {
        _first = recorder.List.AddBlock(_rowCount);
        _list = recorder.ListCount();
        Write(Places().data(), &recorder.List.Uniforms[_first]);
    }
    return _first + _parts[size_t(skin)].First;
}

Bounds FigureBones::Joints()
{
    if (!_joints)
        Write(Places().data(), nullptr);
    // Expire keeps _joints, so those of an unseen figure may be from an older pose; extents of 1
    // become 2 to leave room.
    return Seen() ? *_joints : Bounds{_joints->Center, _joints->Extents * 2};
}

}
