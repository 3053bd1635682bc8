/*
 * Turns poses into recorded clips, with hair, sleeves, sash and skirt moving along. For each frame
 * Actor turns a Pose into a Stand, which holds the turn and place of the bones in the figure's
 * space, and Cloth then moves the loose bones on from where the last frame left them. Record calls
 * both in time order, beginning before the first kept frame so that the cloth has settled, and
 * stores turns relative to the parent. A parent's turn and place must be set before its
 * children's, because Stand::Set builds on them.
 */
#include "Motion.h"

#include "SampleWorld/Paint.h"

#include <algorithm>
#include <cmath>

namespace Figures {

using SampleWorld::Smooth;
using Zelk::Engine::Cross;
using Zelk::Engine::Dot;

namespace {

// Reflects a turn between left and right: a turn about X stays, while 20 degrees about Y or Z
// become -20.
Quat Mirrored(const Quat& q) { return {q.X, -q.Y, -q.Z, q.W}; }

/// The shortest turn from one direction to another.
Quat FromTo(const Vec3& from, const Vec3& to)
{
    const Vec3 axis = Cross(from, to);
    // Both directions must have length 1. Normalized, this is the turn by the whole angle: for a
    // right angle the axis and W are both 1 and become 0.707. For opposite directions everything
    // is 0 and no axis can be found, so the result is no turn.
    const Quat turn{axis.X, axis.Y, axis.Z, 1 + Dot(from, to)};
    const float length = std::sqrt(Zelk::Engine::Dot(turn, turn));
    return length < 1e-4f ? Quat() : Quat{turn.X / length, turn.Y / length, turn.Z / length, turn.W / length};
}

// Holds just a reference to the skeleton and keeps nothing between poses, so poses can be taken in
// any order.
class Actor {
public:
    explicit Actor(const Skeleton& skeleton) : _skeleton(skeleton) {}

    Stand Take(const Pose& pose) const
    {
        Stand stand(_skeleton);
        const auto set = [&](int bone, const Quat& turn) { stand.Set(_skeleton, bone, turn); };
        // The chest's turn is split in halves, one for the spine and one more for the chest, and
        // the head's 0.4 to 0.6 between neck and head, so the back and neck curve rather than
        // fold.
        const Quat hips = Quat::Euler(pose.HipTurn), half = Quat::Euler(pose.Chest * 0.5f);
        // The root has no parent that Set could build on, so its turn and place are written
        // directly.
        stand.Turns[Bip] = hips;
        stand.Places[Bip] = _skeleton.Bones[Bip].At + pose.Hips;
        set(Pelvis, hips);
        set(Spine, hips * half);
        set(Chest, hips * half * half);
        set(Neck, stand.Turns[Chest] * Quat::Euler(pose.Head * 0.4f));
        set(Head, stand.Turns[Neck] * Quat::Euler(pose.Head * 0.6f));
        for (const bool right : {false, true})
            Arm(right ? pose.Right : pose.Left, right, stand, set);
        for (const bool right : {false, true})
            Leg(right ? pose.RightLeg : pose.LeftLeg, right, stand, set);
        // These bones take their parent's turn. Cloth::Follow later overwrites those it has a
        // string for.
        for (int bone = RightWeapon; bone < PersonBones; bone++)    // stiff until they are let go
            set(bone, stand.Turns[size_t(_skeleton.Bones[size_t(bone)].Parent)]);
        return stand;
    }

private:
    template <typename Set>
    void Arm(const Pose::Arm& arm, bool right, Stand& stand, const Set& set) const
    {
        // Arms are described as the right one; for the left each turn is mirrored before the
        // chest's is applied.
        const auto side = [&](const Quat& turn) { return right ? turn : Mirrored(turn); };
        const Quat& chest = stand.Turns[Chest];
        // Brings the arm from its slanted rest to hanging straight down. It stands last in the
        // products below and so acts first, which lets the pose's angles count from a hanging arm.
        const Quat hang = Quat::Euler(0, 0, -Build::ArmAngle);
        const Quat lift = Quat::Euler(-arm.Swing, 0, 0) * Quat::Euler(0, 0, arm.Spread);
        // The shoulder goes along when the arm is raised.
        const float up = std::clamp((lift * Vec3{0, -1, 0}).Y + 0.35f, 0.0f, 1.3f);
        // A hanging arm points to Y = -1, so up is 0 and the shoulder rests. A level arm gives
        // 0.35 and lifts it by 7 degrees, one straight overhead gives 1.3 and 26 degrees.
        const float ahead = std::clamp((lift * Vec3{0, -1, 0}).Z, -0.5f, 1.0f);
        const int clavicle = right ? RightClavicle : LeftClavicle;
        set(clavicle, chest * side(Quat::Euler(0, -10 * ahead, 20 * up)));
        // Twist and Roll turn about Y, the length of the hanging arm. The turns build on the chest
        // and not on the clavicle, so a raised shoulder shifts the arm without changing its
        // direction.
        const Quat upper = lift * Quat::Euler(0, -arm.Twist, 0),
                   fore = upper * Quat::Euler(-arm.Bend, 0, 0) * Quat::Euler(0, arm.Roll, 0);
        set(clavicle + 1, chest * side(upper * hang));
        set(clavicle + 2, chest * side(fore * hang));
        set(clavicle + 3, chest * side(fore * Quat::Euler(arm.Tip, 0, -arm.Wrist) * hang));
    }

    // Works backwards from the foot: the pose says where the ankle is, and Joint finds the knee
    // between it and the hip.
    template <typename Set>
    void Leg(const Pose::Leg& leg, bool right, Stand& stand, const Set& set) const
    {
        const int thigh = right ? RightThigh : LeftThigh;
        const float side = right ? 1 : -1;
        const auto rest = [&](int bone) { return _skeleton.Bones[size_t(bone)].At; };
        set(thigh, {});    // its place
        const Vec3 hip = stand.Places[size_t(thigh)];
        // The offset counts from the ankle's rest in the figure's space, not from the hips. The
        // feet therefore stay in place while the hips sink or sway, and the knees give way.
        const Vec3 ankle = rest(thigh + 2) + Vec3{leg.Foot.X * side, leg.Foot.Y, leg.Foot.Z};
        const float upper = (rest(thigh + 1) - rest(thigh)).Length(), lower = (rest(thigh + 2) - rest(thigh + 1)).Length();
        const Quat foot = Quat::Euler(0, leg.Yaw * side, 0) * Quat::Euler(leg.Pitch, 0, 0);
        // The knee points mostly where the foot does, with 0.7 of its yaw, and is drawn somewhat
        // towards the front of the pelvis.
        const Vec3 front =
            (Quat::Euler(0, (leg.Yaw * 0.7f + leg.Knee) * side, 0) * Vec3{0, 0, 1} + stand.Turns[Pelvis] * Vec3{0, 0, 0.3f})
                .Normalized();
        // Joint changes this copy when the ankle is out of reach, and the calf must then aim at
        // the point actually reached.
        Vec3 end = ankle;
        const Vec3 bend = Joint(hip, end, upper, lower, front) - hip;
        end -= hip;
        // Takes out the part of front along the line from hip to ankle, so that it is square to
        // the leg and can fix how thigh and calf are turned about their length.
        const Vec3 knee = (front - end * (Dot(front, end) / end.LengthSquared())).Normalized();
        const Vec3 ahead{0, 0, 1};
        set(thigh, Aim(rest(thigh + 1) - rest(thigh), ahead, bend, knee));
        set(thigh + 1, Aim(rest(thigh + 2) - rest(thigh + 1), ahead, end - bend, knee));
        set(thigh + 2, foot);
        set(thigh + 3, foot * Quat::Euler(-leg.Toe, 0, 0));
    }

    const Skeleton& _skeleton;
};

/// Hair, sleeves and skirts: each bone a weight on a string that also wants to keep its shape.
class Cloth {
public:
    // Strings are handled in the order added here, so one whose parent also has a string must come
    // after it. The skirt's have to be last, as SkirtString counts from the end.
    Cloth(const Skeleton& skeleton, float wind, float skirt) : _skeleton(skeleton), _wind(wind), _skirt(skirt)
    {
        const auto add = [&](int bone, const Vec3& way, float length, float stiff, float drag) {
            _strings.push_back({bone, way.Normalized(), length, stiff, drag, {}, {}});
        };
        // For a hanging arm this points across it, inwards, with a quarter along it; the turn by
        // ArmAngle carries it over to the arm's rest. The left sleeve gets the same with X
        // negated.
        const Vec3 arm = Quat::Euler(0, 0, Build::ArmAngle) * Vec3{-1, -0.25f, 0};
        add(RightSleeve, arm, 0.2f, 0.1f, 0.5f);
        add(LeftSleeve, {-arm.X, arm.Y, 0}, 0.2f, 0.1f, 0.5f);
        add(HairRoot, _skeleton.Offset(HairEnd), 0.22f, 0.22f, 0.5f);
        add(HairEnd, {0, -1, 0.05f}, 0.3f, 0.1f, 0.6f);
        add(Sash, {0.05f, -1, 0.2f}, 0.35f, 0.12f, 0.5f);
        for (int i = 0; i < SkirtBones; i++)
            add(Skirt + i, Hanging(WaistAt(float(i))), 0.48f, 0.2f, 0.35f);
    }

    // Moves the strings on by the given time, in four small steps. End and Before carry over from
    // call to call, so the calls must follow each other in time.
    void Follow(Stand& stand, float seconds)
    {
        constexpr int Steps = 4;
        for (String& s : _strings) {
            const int parent = _skeleton.Bones[size_t(s.Bone)].Parent;
            const Quat held = stand.Turns[size_t(parent)];
            const Vec3 root = stand.Places[size_t(parent)] + held * _skeleton.Offset(s.Bone), rest = held * s.Rest;
            // On the first call each string starts at rest in its shape, without any speed.
            if (!_begun)
                s.End = s.Before = root + rest * s.Length;
            for (int step = 0; step < Steps; step++) {
                const float t = seconds / Steps;
                // Speed is the way covered in the last step, pushes and corrections included. Drag
                // takes its share per step, not per second: at 0.5 it is 8 %. The same drag lets
                // the wind, which blows towards -Z, catch the cloth more.
                const Vec3 speed = (s.End - s.Before) * (1 - s.Drag * 0.16f), air{0, 0, -_wind * s.Drag * 1.6f};
                s.Before = s.End;
                s.End += speed + (Vec3{0, -9.8f, 0} + air) * (t * t);
                const Vec3 shape = root + rest * s.Length;
                // Pulls the end towards its shape by a share of the distance, 6.4 % per step for a
                // stiffness of 0.2.
                s.End += (shape - s.End) * (s.Stiff * 0.32f);
                s.End = root + (s.End - root).Normalized() * s.Length;
                if (s.Bone >= Skirt || s.Bone == Sash)
                    KeepOffLegs(s, stand, root);
                // The lowest height the end may reach, so that a hem longer than its bone also
                // stays off the ground.
                if (const float least = root.Y - s.Length * Slope(root.Y, std::max(_skirt, s.Length));
                    s.End.Y < least && s.Bone >= Sash) {
                    Vec3 flat = s.End - root;
                    flat.Y = 0;
                    const float drop = root.Y - least;
                    // The end keeps its direction seen from above but moves outwards as far as the
                    // string's length allows: with length 0.5 and a drop of 0.4 it lies 0.3 away.
                    s.End = root + flat.Normalized() * std::sqrt(std::max(0.0f, s.Length * s.Length - drop * drop))
                            - Vec3{0, drop, 0};
                }
                if (s.Bone == HairRoot || s.Bone == HairEnd)
                    KeepOffBack(s, stand);
                // The pushes above have changed the distance from the root; bones don't stretch,
                // so it is set back to the length.
                s.End = root + (s.End - root).Normalized() * s.Length;
            }
            // Stored before the next string is handled, because a child of this bone reads both.
            stand.Places[size_t(s.Bone)] = root;
            stand.Turns[size_t(s.Bone)] = Turned(s, stand);
        }
        // Pushing one pair also moves the cloth of the pairs beside it, so the round is repeated.
        // The ends change here, and the turns have to be taken again afterwards.
        for (int step = 0; step < Steps; step++)
            for (int i = 0; i < SkirtBones; i++)
                KeepBetween(i, stand);
        for (int i = 0; i < SkirtBones; i++)
            stand.Turns[size_t(Skirt + i)] = Turned(SkirtString(i), stand);
        _begun = true;
    }

private:
    // Rest has length 1. End and Before are in the figure's space, which is how a string lags
    // behind when its parent moves.
    struct String {
        int Bone;
        Vec3 Rest;    // in the parent
        float Length, Stiff, Drag;
        Vec3 End, Before;
    };

    static Vec3 Hanging(const Vec3& waist) { return Vec3{waist.X * 1.1f, -0.5f, waist.Z * 1.1f}.Normalized(); }

    /// How steeply cloth falls to the ground. What would reach too far from who sits lies in folds: the ground hides it.
    static float Slope(float height, float length)
    {
        constexpr float ground = 0.03f, widest = 0.5f;
        // At height 0.43 with length 0.5 the drop is 0.4 and the reach 0.3, so cloth may fall by
        // 0.8 of its length. Higher than its length above the ground it gets 1 and may hang
        // straight.
        const float drop = std::max(height - ground, 0.0f);
        return drop / std::hypot(drop, std::min(std::sqrt(std::max(length * length - drop * drop, 0.0f)), widest));
    }

    void KeepOffLegs(String& s, const Stand& stand, const Vec3& root) const
    {
        const Vec3 from = _skeleton.Offset(s.Bone), out = stand.Turns[Pelvis] * Vec3{from.X, 0, from.Z}.Normalized();
        // How far the hem lies along the string, in string lengths. A skirt of 0.8 on bones of
        // 0.48 gives 1.67, so five parts, tested at 0.67, 1, 1.33 and 1.67; the part next to the
        // waist is left out.
        const float end = std::max(_skirt / s.Length, 1.0f);
        const int parts = int(std::ceil(end / 0.35f));
        for (int i = 2; i <= parts; i++) {    // down to the hem
            const float part = end * float(i) / float(parts);
            // A point at part moves by only that share of what the end moves, hence the division.
            // Each test already sees the push of the one before.
            s.End +=
                out * (Missing(root + (s.End - root) * part, out, stand, {LeftThigh, LeftCalf, RightThigh, RightCalf}) / part);
        }
    }

    // The remainder closes the ring: the neighbour of the last string is the first.
    String& SkirtString(int i) { return _strings[_strings.size() - SkirtBones + size_t(i % SkirtBones)]; }

    Quat Turned(const String& s, const Stand& stand) const
    {
        const Quat held = stand.Turns[size_t(_skeleton.Bones[size_t(s.Bone)].Parent)];
        // Adds the shortest turn to what the parent does, so the bone swings without twisting
        // about its own length.
        return FromTo(held * s.Rest, (s.End - stand.Places[size_t(s.Bone)]).Normalized()) * held;
    }

    /// Cloth between two bones of the skirt goes with both: a leg there pushes both.
    void KeepBetween(int first, const Stand& stand)
    {
        String *const a = &SkirtString(first), *const b = &SkirtString(first + 1);
        const float end = std::max(_skirt / a->Length, 1.0f);
        for (const float share : {0.3f, 0.5f, 0.7f})
            for (const float part : {end * 0.6f, end * 0.85f}) {
                const Vec3 waist = WaistAt(float(first) + share), cloth = waist + Hanging(waist) * (a->Length * part);
                // Where one bone alone would carry this point of the resting skirt; blending two
                // of these gives the cloth between them.
                const auto moved = [&](const String& s) {
                    return stand.Places[size_t(s.Bone)] + Turned(s, stand) * (cloth - _skeleton.Bones[size_t(s.Bone)].At);
                };
                const float ofB = Smooth(share), ofA = 1 - ofB;
                const Vec3 out = stand.Turns[Pelvis] * Vec3{waist.X, 0, waist.Z}.Normalized();
                // The ends move by their weights, and the cloth by those weights once more, hence
                // the squares. With 0.5 and 0.5 the sum is 0.5, so each end moves by the missing
                // way divided by part.
                const float missing = Missing(moved(*a) * ofA + moved(*b) * ofB, out, stand, {LeftCalf, RightCalf})
                                      / (part * (ofA * ofA + ofB * ofB));
                for (const auto& [s, by] : {std::pair{a, ofA}, {b, ofB}}) {
                    const Vec3 root = stand.Places[size_t(s->Bone)];
                    s->End = root + (s->End + out * (missing * by) - root).Normalized() * s->Length;
                }
            }
    }

    /// How much further out cloth has to be to lie on the legs.
    static float Missing(const Vec3& at, const Vec3& out, const Stand& stand, std::initializer_list<int> bones)
    {
        float most = 0;
        for (const int bone : bones) {
            // Relies on the bone after a thigh or calf in the numbering being the next one down
            // the leg. The limb is the line between the two, and along is limited to 0 .. 1 to
            // stay on it.
            const Vec3 a = stand.Places[size_t(bone)], way = stand.Places[size_t(bone) + 1] - a;
            const float along = std::clamp(Dot(at - a, way) / way.LengthSquared(), 0.0f, 1.0f);
            const Vec3 away = at - a - way * along;
            const float room = bone == LeftThigh || bone == RightThigh ? 0.14f : 0.115f, near = Dot(away, out),
                        aside = (away - out * near).Length();
            // The limb counts as a round rod of radius room. A point on the calf's line of push
            // but 0.05 out lacks 0.065. Cloth more than 0.2 on the far side of the limb is left
            // alone, or it would be dragged right through.
            if (aside < room && near > -0.2f)
                most = std::max(most, std::sqrt(room * room - aside * aside) - near);
        }
        return most;
    }

    void KeepOffBack(String& s, const Stand& stand) const
    {
        const Vec3 back = stand.Turns[Chest] * Vec3{0, 0, -1}, middle = stand.Places[Chest];
        const float depth = Dot(s.End - middle, back);
        // Keeps hair at least 0.15 behind the chest bone, measured along the chest's own back, so
        // it also works when the body leans.
        if (depth < 0.15f)
            s.End += back * (0.15f - depth);
    }

    const Skeleton& _skeleton;
    float _wind, _skirt;    // the skirt's length: it reaches further than its bones
    std::vector<String> _strings;
    bool _begun = false;
};

}

Quat Aim(const Vec3& rest, const Vec3& restFront, const Vec3& way, const Vec3& front)
{
    // Undoes the resting direction first and then looks the new way; front settles the turn about
    // the bone's length, which the direction alone leaves open.
    return Quat::Look(way, front) * Quat::Look(rest, restFront).Inverse();
}

// Finds the middle joint of a limb of two bones, bent towards front. It also moves end to where
// the limb can reach. Front must not run along the line from root to end, nor may those two
// coincide, as no direction would be left to normalize.
Vec3 Joint(const Vec3& root, Vec3& end, float upper, float lower, const Vec3& front)
{
    Vec3 way = end - root;
    // The upper limit keeps the limb from stretching quite straight, so a little bend remains.
    const float far = std::clamp(way.Length(), std::abs(upper - lower) + 0.05f, (upper + lower) * 0.9985f);
    way = way.Normalized();
    const Vec3 out = (front - way * Dot(front, way)).Normalized();
    // The law of cosines gives how far along the line the joint lies. For two bones of 0.5 and a
    // distance of 0.8 it is 0.4, and the joint stands 0.3 out.
    const float along = (far * far + upper * upper - lower * lower) / (2 * far);
    end = root + way * far;
    return root + way * along + out * std::sqrt(std::max(0.0f, upper * upper - along * along));
}

// The place comes from the parent's turn and place, so the parent has to be set already and the
// bone must have one.
void Stand::Set(const Skeleton& skeleton, int bone, const Quat& turn)
{
    const int parent = skeleton.Bones[size_t(bone)].Parent;
    Turns[size_t(bone)] = turn;
    Places[size_t(bone)] = Places[size_t(parent)] + Turns[size_t(parent)] * skeleton.Offset(bone);
}

// A smooth curve through the given numbers that doesn't swing beyond them between keys. It needs
// at least two times, in rising order, and as many numbers. Before the first and after the last
// time it holds the end value.
float Through(const std::vector<float>& times, const std::vector<float>& numbers, float time)
{
    size_t at = 0;
    while (at + 2 < times.size() && times[at + 1] <= time)
        at++;
    const auto slope = [&](size_t key) { return (numbers[key + 1] - numbers[key]) / (times[key + 1] - times[key]); };
    const auto tangent = [&](size_t key) {
        if (key == 0 || key + 1 == times.size())
            return 0.0f;
        const float before = slope(key - 1), after = slope(key);
        // At a peak, a dip or a level stretch the curve runs flat, which also avoids dividing by
        // 0. Otherwise the harmonic mean leans to the gentler side: slopes 1 and 3 give 1.5, not
        // 2.
        return before * after <= 0 ? 0.0f : 2 * before * after / (before + after);
    };
    const float span = times[at + 1] - times[at], t = std::clamp((time - times[at]) / span, 0.0f, 1.0f), t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * numbers[at] + (t3 - 2 * t2 + t) * span * tangent(at) + (3 * t2 - 2 * t3) * numbers[at + 1]
           + (t3 - t2) * span * tangent(at + 1);
}

Take Record(const Skeleton& skeleton, std::string name, float length, bool loops, const std::function<Stand(float, float)>& stand)
{
    Take take{.Name = std::move(name), .Loops = loops, .Frames = {}};
    // The length is rounded to whole frames, at least one, and the step adjusted so that the last
    // frame falls exactly on the end.
    const int count = std::max(1, int(std::lround(length * Take::FramesPerSecond)));
    const float step = length / float(count);
    // Frames below 0 are computed but not kept. A loop runs through three times beforehand; other
    // clips hold their first pose for 20 frames.
    for (int frame = loops ? -3 * count : -20; frame <= count; frame++) {    // until cloth hangs as it would
        // Adding three rounds keeps the remainder from being negative. In a loop the last frame
        // has time 0 again, like the first.
        const Stand now = stand(loops ? float((frame + 3 * count) % count) * step : std::max(0.0f, float(frame) * step), step);
        if (frame < 0)
            continue;
        Take::Frame& into = take.Frames.emplace_back();
        into.Hips = now.Places[0];
        for (size_t bone = 0; bone < skeleton.Bones.size(); bone++) {
            const int parent = skeleton.Bones[bone].Parent;
            // Stands hold turns in the figure's space, clips relative to the parent; the root
            // keeps its own.
            into.Turns.push_back(parent < 0 ? now.Turns[bone] : now.Turns[size_t(parent)].Inverse() * now.Turns[bone]);
        }
    }
    if (!loops)
        return take;
    for (int frame = count / 2; frame < count; frame++)    // cloth may not have come back quite
        for (size_t bone = 0; bone < skeleton.Bones.size(); bone++) {
            // What still separates the end from the beginning. The last frame is outside this
            // loop, so the gap is the same for each frame.
            const Quat gap = take.Frames[0].Turns[bone] * take.Frames.back().Turns[bone].Inverse();
            Quat& turn = take.Frames[size_t(frame)].Turns[bone];
            // The correction grows from nothing halfway through to the full gap at the end, so no
            // jump shows when the clip repeats.
            turn = Zelk::Engine::Slerp(turn, gap * turn, Smooth(0.5f, 1, float(frame) / float(count)));
        }
    take.Frames.back() = take.Frames.front();
    return take;
}

// The cloth lives as long as the recording and remembers the frame before, so every clip starts
// with fresh cloth. A higher hem makes a shorter skirt: 0.98 less the hem.
Take Record(const Skeleton& skeleton, const Build& build, std::string name, float length, bool loops,
            const std::function<Pose(float)>& pose, float wind)
{
    const Actor actor(skeleton);
    Cloth cloth(skeleton, wind, 0.98f - build.Hem);
    return Record(skeleton, std::move(name), length, loops, [&](float time, float step) {
        Stand stand = actor.Take(pose(time));
        cloth.Follow(stand, step);
        return stand;
    });
}

}
