/*
 * Turns one glTF animation into an AnimationClip with evenly spaced frames, whatever times its
 * keys have. ReadKeys fetches the keys of each channel, then FindLength derives start, length and
 * frame count from all of them together. Only after that can Add sample a channel into frames, and
 * Put files the result as still or moving. Turn comes last, because it reorders the frames of all
 * moving targets at once.
 */
#include "Engine/Assets/Gltf/GltfFile.h"
#include "Engine/Assets/Gltf/GltfParts.h"

#include "Base/Numbers.h"

#include <tiny_gltf.h>

namespace Zelk::Engine {

namespace {

// The rate at which clips are sampled; the real spacing is stretched a little so that the last
// frame meets the last key.
constexpr float FramesPerSecond = 30;
// In seconds. At 30 frames a second this allows at most 54001 frames.
constexpr float LongestClip = 1800;

/// The keys of one value, of `Width` numbers each.
struct Keys {
    std::vector<float> Times, Values;
    size_t Width;
    bool Steps = false, Cubic = false;    // cubic: each value stands between the slopes towards and away from it

    // A cubic key takes three groups of Width numbers with the value in the middle: key 2 of width
    // 3 begins at (2 * 3 + 1) * 3 = 21.
    const float* Value(size_t key) const { return &Values[Cubic ? (key * 3 + 1) * Width : key * Width]; }

    /// `at` is where the last call found its place: times only grow.
    void Sample(float time, size_t& at, float* into, bool turns) const
    {
        // Moves to the last key that is not later than `time`. Of several keys with the same time
        // the last one wins, so the span divided by below is above zero.
        while (at + 1 < Times.size() && Times[at + 1] <= time)
            at++;
        const float* const a = Value(at);
        // Holds the key's value for stepped keys, behind the last key, and before the first one,
        // as a channel may begin later or end earlier than the clip.
        if (Steps || at + 1 == Times.size() || time <= Times[at]) {
            std::copy_n(a, Width, into);
            return;
        }
        const float* const b = Value(at + 1);
        const float span = Times[at + 1] - Times[at], t = (time - Times[at]) / span;
        if (Cubic) {
            const float t2 = t * t, t3 = t2 * t;
            // The slope away from a stands right behind its value, the slope towards b right
            // before its value. Slopes are per second, hence the factor span.
            const float *leaving = a + Width, *coming = b - Width;
            for (size_t i = 0; i < Width; i++)
                into[i] = (2 * t3 - 3 * t2 + 1) * a[i] + (t3 - 2 * t2 + t) * span * leaving[i] + (3 * t2 - 2 * t3) * b[i]
                          + (t3 - t2) * span * coming[i];
        } else if (turns) {
            // Rotations go along the arc; mixing the four numbers one by one would change the
            // speed of the turn. Cubic ones are mixed by number all the same, and Near gives them
            // unit length later.
            const Quat turned = Slerp({a[0], a[1], a[2], a[3]}, {b[0], b[1], b[2], b[3]}, t);
            const float parts[] = {turned.X, turned.Y, turned.Z, turned.W};
            std::copy_n(parts, Width, into);
        } else
            for (size_t i = 0; i < Width; i++)
                into[i] = a[i] + (b[i] - a[i]) * t;
    }
};

// Good for one Read, which moves the finished clip out.
class ClipReader {
public:
    ClipReader(const GltfFile& file, const tinygltf::Animation& animation, const std::vector<std::string>& names)
        : _file(file), _animation(animation), _names(names)
    {}

    AnimationClip Read()
    {
        _clip.Name = _animation.name;
        // Only a real boolean counts; a "loop" that is a number leaves the clip without looping.
        _clip.Loops =
            _animation.extras.Has("loop") && _animation.extras.Get("loop").IsBool() && _animation.extras.Get("loop").Get<bool>();
        // A channel that can't be used still gets its empty Keys, so index i means the same in
        // both lists.
        std::vector<Keys> keys;
        for (const tinygltf::AnimationChannel& channel : _animation.channels)
            keys.push_back(ReadKeys(channel));
        FindLength(keys);
        for (size_t i = 0; i < keys.size(); i++)
            if (!keys[i].Times.empty())
                Add(_animation.channels[i], keys[i]);
        Turn(_clip.Positions);
        Turn(_clip.Rotations);
        Turn(_clip.Scales);
        Turn(_clip.Weights);
        return std::move(_clip);
    }

private:
    Keys ReadKeys(const tinygltf::AnimationChannel& channel)
    {
        Keys keys;
        const std::string& path = channel.target_path;
        // Numbers per key; 0 marks a path that is not known here. For weights it is the number of
        // shapes of the node's mesh.
        keys.Width = path == "rotation" ? 4 : path == "translation" || path == "scale" ? 3 : 0;
        if (path == "weights" && channel.target_node >= 0)
            keys.Width = ShapeNames(channel).size();
        if (channel.target_node < 0 || keys.Width == 0)    // of an extension
            return keys;
        // Called for its check alone: Add later uses this index on _names directly.
        _file.At(_names, channel.target_node, "node");
        const tinygltf::AnimationSampler& sampler = _file.At(_animation.samplers, channel.sampler, "sampler");
        keys.Steps = sampler.interpolation == "STEP";
        keys.Cubic = sampler.interpolation == "CUBICSPLINE";
        keys.Times = _file.Floats(sampler.input, 1);
        // Sample only searches forwards, and FindLength takes the first and last time as the
        // bounds.
        if (!std::is_sorted(keys.Times.begin(), keys.Times.end()))
            _file.Fail("the times of the clip {0} go back", _animation.name);
        // Cubic keys have two slopes beside each value. Weights are stored as single numbers, so
        // 10 keys for 4 shapes are 40 elements, or 120 when cubic, while a rotation is one element
        // of four.
        const size_t values = keys.Times.size() * (keys.Cubic ? 3 : 1);
        keys.Values = path == "weights" ? _file.Floats(sampler.output, 1, values * keys.Width)
                                        : _file.Floats(sampler.output, int(keys.Width), values);
        return keys;
    }

    std::vector<std::string> ShapeNames(const tinygltf::AnimationChannel& channel) const
    {
        const tinygltf::Node& node = _file.At(_file.Content().nodes, channel.target_node, "node");
        return node.mesh < 0 ? std::vector<std::string>() : GltfShapeNames(_file.At(_file.Content().meshes, node.mesh, "mesh"));
    }

    /// From the first key of all to the last one.
    void FindLength(const std::vector<Keys>& keys)
    {
        float end = 0;
        bool any = false;
        for (const Keys& each : keys)
            if (!each.Times.empty()) {
                // The first channel with keys sets the bounds and later ones widen them, so a clip
                // whose keys begin at 2 seconds doesn't start with an empty stretch.
                _start = any ? std::min(_start, each.Times.front()) : each.Times.front();
                end = any ? std::max(end, each.Times.back()) : each.Times.back();
                any = true;
            }
        _clip.Length = end - _start;
        // Written as a negation so that a length that is not a number fails too.
        if (!(_clip.Length <= LongestClip))
            _file.Fail("the clip {0} lasts {1} seconds", _animation.name, _clip.Length);
        // One frame more than there are steps, so both ends have one: 2 seconds give 60 + 1 = 61
        // frames. A clip of length 0 has a single frame, and a very short one has two.
        _clip.FrameCount = uint32_t(std::max(1, Base::RoundToInt(_clip.Length * FramesPerSecond))) + (_clip.Length > 0);
        // Counts the numbers that the frames will take before Add allocates them.
        for (const Keys& each : keys)
            _file.Spend(_clip.FrameCount * each.Width);
    }

    void Add(const tinygltf::AnimationChannel& channel, const Keys& keys)
    {
        const bool turns = channel.target_path == "rotation";
        std::vector<float> frames(size_t(_clip.FrameCount) * keys.Width);
        size_t at = 0;
        for (size_t frame = 0; frame < _clip.FrameCount; frame++) {
            // Runs from 0 to 1, so the last frame falls on the end of the clip; a single frame
            // would divide by zero.
            const float share = _clip.FrameCount > 1 ? float(frame) / float(_clip.FrameCount - 1) : 0;
            keys.Sample(_start + share * _clip.Length, at, &frames[frame * keys.Width], turns);
        }

        const uint16_t target = Target(_names[size_t(channel.target_node)]);
        // Frames are sampled in the file's own coordinates and converted only when they are put
        // into the clip.
        const auto vector = [&](size_t frame) { return Vec3{frames[frame * 3], frames[frame * 3 + 1], frames[frame * 3 + 2]}; };
        // `last` passes from frame to frame, which relies on Put asking for each frame once and in
        // order.
        if (turns)
            Put(_clip.Rotations, target, [&, last = Quat()](size_t frame) mutable {
                const float* q = &frames[frame * 4];
                last = Near(FromGltf(Quat{q[0], q[1], q[2], q[3]}), last);
                return last;
            });
        else if (channel.target_path == "translation")
            Put(_clip.Positions, target, [&](size_t frame) { return FromGltf(vector(frame)); });
        else if (channel.target_path == "scale")
            Put(_clip.Scales, target, vector);
        else {
            // Each shape becomes a channel of its own, picked out of the interleaved weights. Its
            // target is an index into BlendShapes, not into Targets. A weight of 0.5 becomes 50.
            const std::vector<std::string> names = ShapeNames(channel);
            for (size_t shape = 0; shape < keys.Width; shape++) {
                _clip.BlendShapes.push_back({target, names[shape]});
                Put(_clip.Weights, uint16_t(_clip.BlendShapes.size() - 1),
                    [&](size_t frame) { return frames[frame * keys.Width + shape] * 100; });
            }
        }
    }

    uint16_t Target(const std::string& name)
    {
        auto& targets = _clip.Targets;
        // Channels that move the same node share one entry, found by its name.
        const auto known = std::find(targets.begin(), targets.end(), name);
        if (known == targets.end()) {
            targets.push_back(name);
            // Keeps every index within 16 bits.
            if (targets.size() > UINT16_MAX)
                _file.Fail("the clip {0} moves too many nodes", _animation.name);
            return uint16_t(targets.size() - 1);
        }
        return uint16_t(known - targets.begin());
    }

    /// A unit rotation, on the same side as the one before.
    static Quat Near(const Quat& q, const Quat& before)
    {
        // q and -q are the same rotation, but mixing two neighbours of opposite sign would take
        // the long way round. A negative dot product shows that, and the sign is turned. A
        // rotation of length 0 has no direction and becomes the default one.
        const float length = std::sqrt(Dot(q, q));
        if (!(length > 0))
            return {};
        const float scale = Dot(q, before) < 0 ? -1 / length : 1 / length;
        return {q.X * scale, q.Y * scale, q.Z * scale, q.W * scale};
    }

    // Files the frames of one target. There is at least one frame once FindLength has run, so
    // values[0] exists.
    template <typename Value, typename Get>
    void Put(AnimationClip::Channel<Value>& channel, uint16_t target, Get get)
    {
        std::vector<Value> values;
        for (size_t frame = 0; frame < _clip.FrameCount; frame++)
            values.push_back(get(frame));
        // Compared with the first frame, not with the neighbour, so a slow drift still counts as
        // moving. A still target keeps one value instead of one for each frame.
        if (std::all_of(values.begin(), values.end(), [&](const Value& each) { return Same(each, values[0]); })) {
            channel.Still.push_back(target);
            channel.Values.push_back(values[0]);
            return;
        }
        // The n-th entry of Moving owns the n-th block of FrameCount values in Frames; Turn relies
        // on that order.
        channel.Moving.push_back(target);
        channel.Frames.insert(channel.Frames.end(), values.begin(), values.end());
    }

    /// From target after target to frame after frame.
    template <typename Value>
    void Turn(AnimationClip::Channel<Value>& channel) const
    {
        // Two targets with three frames go from A0 A1 A2 B0 B1 B2 to A0 B0 A1 B1 A2 B2, so all
        // values of one frame lie side by side.
        std::vector<Value> frames;
        frames.reserve(channel.Frames.size());
        for (size_t frame = 0; frame < _clip.FrameCount; frame++)
            for (size_t i = 0; i < channel.Moving.size(); i++)
                frames.push_back(channel.Frames[i * _clip.FrameCount + frame]);
        channel.Frames = std::move(frames);
    }

    // An absolute tolerance, used for positions, rotations, scales and weights alike.
    static bool Same(float a, float b) { return std::abs(a - b) < 1e-5f; }
    static bool Same(const Vec3& a, const Vec3& b) { return Same(a.X, b.X) && Same(a.Y, b.Y) && Same(a.Z, b.Z); }
    // Compares number by number, so q and -q would differ; Near has already put all frames on one
    // side.
    static bool Same(const Quat& a, const Quat& b)
    {
        return Same(a.X, b.X) && Same(a.Y, b.Y) && Same(a.Z, b.Z) && Same(a.W, b.W);
    }

    // References only: file, animation and names must outlive the reader.
    const GltfFile& _file;
    const tinygltf::Animation& _animation;
    const std::vector<std::string>& _names;
    AnimationClip _clip;
    float _start = 0;
};

}

// `names` is indexed by node number, and targets are stored by these names.
AnimationClip ReadGltfClip(const GltfFile& file, const tinygltf::Animation& animation, const std::vector<std::string>& names)
{
    return ClipReader(file, animation, names).Read();
}

}
