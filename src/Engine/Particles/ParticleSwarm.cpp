/*
 * Moves one swarm's particles through a frame and emits new ones. Its particles are the tail of a
 * list shared with other systems, so what lies before `others` must stay untouched. Move ages and
 * shifts the tail, lets Emit work out how many are due and Add append them, and measures the box
 * around them at the end. Begin has to be called before anything is emitted; it seeds the random
 * numbers that delay, rates and births draw from in turn, so a changed order of draws changes the
 * look of a given seed.
 */
#include "Engine/Particles/ParticleSwarm.h"

#include "Base/Numbers.h"

#include <algorithm>

namespace Zelk::Engine {

namespace {

constexpr float Fall = 9.81f;
constexpr float LongestTime = 3600;       // seconds that a system counts
constexpr int MostBurstCycles = 10000;    // of one burst in a frame

/// What differs from particle to particle must not differ in step.
float Other(float chance, int number)
{
    // With a chance of 0.5, number 1 gives 4.032 and so 0.032, and number 2 gives 4.409 and so
    // 0.409.
    const float other = chance * 7.31f + float(number) * 0.377f;
    return other - std::floor(other);
}
// Two amounts with the same number here would vary in step, so a new one needs its own.
enum : int {
    SizeChance = 1,
    SpinChance,
    GravityChance,
    DragChance,
    RiseChance,
    OutwardChance,
    OrbitChance,
    FlutterChance,
    FrameChance
};

// A constant is answered at once from Most, without working out a chance, because this runs many
// times for each particle in a frame.
float Now(const Amount& amount, const Particle& p, float life, int chance)
{
    return amount.Mode == Amount::Mode::Constant ? amount.Most : amount.At(life, Other(p.Chance, chance));
}

/// As fmod, which costs more than all else of a system at rest.
float Within(float time, float duration) { return time < duration ? time : std::fmod(time, duration); }

// Both are in the node's space; Add multiplies Way by the speed and brings the two into the world
// if need be.
struct Start {
    Vec3 Place, Way;
};

// An evenly drawn height gives an even spread over the sphere, as slices of equal height have
// equal surface. A height of 0.6 leaves 0.8 for the side; the max keeps rounding from putting a
// negative number under the root.
Vec3 AnyWay(Base::Random& random)
{
    const float up = random.Range(-1.0f, 1.0f), turn = random.Range(0.0f, 2 * std::numbers::pi_v<float>);
    const float side = std::sqrt(std::max(1 - up * up, 0.0f));
    return {side * std::cos(turn), up, side * std::sin(turn)};
}

Start StartOf(const ParticleShape& shape, Base::Random& random)
{
    using Form = ParticleShape::Form;
    // Drawn for every form, also for those without use for it, so leaving it out for some would
    // shift their later random numbers.
    const float turn = random.Range(0.0f, 2 * std::numbers::pi_v<float>);
    const Vec3 side{std::cos(turn), 0, std::sin(turn)}, up{0, 1, 0};
    const auto away = [&](float power) {    // evenly over the disc or ball, or near its rim
        // Raising an even number to 0.5 (disc) or 1/3 (ball) makes up for the outer parts being
        // larger. On a disc with Inside 0.5, rim is 0.5 and least 0.25, so the root runs from 0.5
        // to 1. Inside 0 makes least 1, and all begin on the rim.
        const float rim = 1 - Base::Clamp01(shape.Inside), least = std::pow(rim, 1 / power);
        return std::pow(random.Range(least, 1.0f), power);
    };
    Start start{{}, up};
    switch (shape.Kind) {
    case Form::Point: break;
    case Form::Cone: {
        // The lean grows with the distance from the middle: at an Angle of 20, one that begins
        // halfway to the rim flies 10 degrees from straight up.
        const float out = away(0.5f), angle = shape.Angle * out * Particle::ToRadians;
        start = {side * (shape.Radius * out), side * std::sin(angle) + up * std::cos(angle)};
        break;
    }
    case Form::Sphere:
    case Form::Dome:
        start.Way = AnyWay(random);
        // The lower half is mirrored upwards before Place is taken from Way, so that both stay in
        // the upper half.
        if (shape.Kind == Form::Dome)
            start.Way.Y = std::abs(start.Way.Y);
        start.Place = start.Way * (shape.Radius * away(1 / 3.0f));
        break;
    case Form::Ring: start = {side * (shape.Radius * away(0.5f)), side}; break;
    case Form::Box:
        start.Place = Vec3{random.Range(-0.5f, 0.5f) * shape.Size.X, random.Range(-0.5f, 0.5f) * shape.Size.Y,
                           random.Range(-0.5f, 0.5f) * shape.Size.Z};
        break;
    }
    if (shape.Random > 0)
        start.Way = Lerp(start.Way, AnyWay(random), shape.Random).Normalized();
    return start;
}

/// Roughly a sine, and a tenth of its cost.
float Wave(float angle)
{
    // Counted in turns, an angle loses its whole turns and ends within -0.5 .. 0.5, where a
    // parabola stands in for each half of the wave. A quarter turn gives 0.25 * (8 - 4) = 1, a
    // half gives 0, and three quarters become -0.25 and give -1.
    float turns = angle * (0.5f / std::numbers::pi_v<float>);
    turns -= float(int32_t(std::min(1e6f, std::max(-1e6f, turns))));    // in this order a NaN is within, too
    turns -= turns > 0.5f ? 1 : turns < -0.5f ? -1 : 0;
    return turns * (8 - 16 * std::abs(turns));
}

// Age must be below Lifetime, and not negative, or the division goes wrong; both callers drop the
// others first.
void Look(const ParticleSettings& s, Particle& p)
{
    const float life = p.Age / p.Lifetime;
    p.Size = p.BirthSize * Now(s.SizeOverLife, p, life, SizeChance);
    p.Color = s.ColorOverLife.Keys.empty() ? p.BirthColor : p.BirthColor * s.ColorOverLife.At(life);
    p.Frame = Now(s.Frame, p, life, FrameChance);
}

/// A slow drift that is the same for neighbours.
Vec3 Drift(const Vec3& at, float time)
{
    // No component depends on its own coordinate, so the drift neither gathers particles nor thins
    // them out. Each lies within -2 .. 2, which Age halves.
    return {Wave(at.Y * 1.7f + time) + Wave(at.Z * 2.3f - time * 0.7f),
            Wave(at.Z * 1.9f + time * 0.8f) + Wave(at.X * 2.1f + time * 0.5f),
            Wave(at.X * 1.6f - time * 0.9f) + Wave(at.Y * 2.4f + time * 0.6f)};
}

/// Who is too old leaves; the others close up behind the first `others`.
void Age(const ParticleSettings& s, const Matrix& node, float seconds, std::vector<Particle>& all, size_t others)
{
    const Vec3 center = s.InWorld ? node.Position : Vec3(), axis = s.InWorld ? node.Up.Normalized() : Vec3{0, 1, 0};
    const bool falls = !s.Gravity.Is(0) || !s.Rise.Is(0);
    // Velocities in the node's space need the world's upwards turned into it. The inverse is
    // spared if gravity and rise are both 0, as `up` is then multiplied by nothing else.
    const Vec3 up = s.InWorld || !falls ? Vec3{0, 1, 0} : node.Inverse().Direction({0, 1, 0});
    const float flutter = 1 / std::max(s.FlutterSize, 0.001f);
    // Never ahead of i, so survivors can be moved forward in the same list and keep their order.
    size_t kept = others;
    for (size_t i = others; i < all.size(); i++) {
        Particle& p = all[i];
        p.Age += seconds;
        // Written as a negation so that a NaN in age or lifetime makes the particle leave, too.
        if (!(p.Age < p.Lifetime))
            continue;
        const float life = p.Age / p.Lifetime;
        const auto now = [&](const Amount& amount, int chance) { return Now(amount, p, life, chance); };
        // Gravity and drag change the stored velocity and build up from frame to frame; rise,
        // outward, orbit and flutter below are added to a copy and act for this step alone.
        p.Velocity -= up * (now(s.Gravity, GravityChance) * Fall * seconds);
        if (const float drag = now(s.Drag, DragChance); drag != 0)
            p.Velocity *= std::exp(-drag * seconds);
        Vec3 velocity = p.Velocity + up * now(s.Rise, RiseChance);
        const float outward = now(s.Outward, OutwardChance), orbit = now(s.Orbit, OrbitChance);
        if (outward != 0 || orbit != 0) {
            // What remains is the part at right angles to the axis. Its length stays in the
            // orbit's cross product, so that all go round at the same angle a second: 90 degrees
            // at a distance of 2 is a speed of 3.14.
            Vec3 away = p.Position - center;
            away -= axis * Dot(away, axis);
            velocity += away.Normalized() * outward + Cross(axis, away) * (orbit * Particle::ToRadians);
        }
        if (const float drift = now(s.Flutter, FlutterChance); drift != 0)
            velocity += Drift(p.Position * flutter, p.Age * 0.8f + p.Chance * 9) * (drift * 0.5f);
        p.Position += velocity * seconds;
        p.Rotation += now(s.Spin, SpinChance) * seconds;
        Look(s, p);
        if (Particle& place = all[kept++]; &place != &p)
            place = p;
    }
    all.resize(kept);
}

/// The box around those behind the first `others`.
Bounds BoxAround(const std::vector<Particle>& all, size_t others)
{
    if (all.size() == others)
        return {};
    // Begins with a particle rather than with zero, which would pull the origin into the box.
    Vec3 low = all[others].Position, high = low;
    float largest = 0;
    for (size_t i = others; i < all.size(); i++) {
        const Particle& p = all[i];
        low = {std::min(low.X, p.Position.X), std::min(low.Y, p.Position.Y), std::min(low.Z, p.Position.Z)};
        high = {std::max(high.X, p.Position.X), std::max(high.Y, p.Position.Y), std::max(high.Z, p.Position.Z)};
        largest = std::max(largest, p.Size);
    }
    const Vec3 half = Vec3{1, 1, 1} * (largest * 0.71f);    // to the corner of a square
    return Bounds::Between(low - half, high + half);
}

}

/// What the emission is about.
struct ParticleSwarm::Emission {
    const ParticleSettings& Settings;
    const Matrix& Node;
    std::vector<Particle>& All;
    size_t Others;
};

// A StartDelay of 2 sets Time to -2, and emission begins when it reaches 0. Without a last place,
// the way from where the node was before doesn't count as moved.
void ParticleSwarm::Begin(const ParticleSettings& settings, uint64_t seed)
{
    _random = Base::Random(seed);
    Emits = true;
    Time = -std::max(settings.StartDelay.At(0, _random.Unit()), 0.0f);
    _owed = _owedByWay = 0;
    _hasPlace = false;
    _isFirst = true;
}

void ParticleSwarm::Move(const ParticleSettings& settings, const Matrix& node, float seconds, std::vector<Particle>& all,
                         size_t others)
{
    // Ageing comes before emission, because new particles bring their age within this frame along
    // and would otherwise age twice. With no time passed, bursts that are due at the start can
    // still come.
    if (seconds > 0)
        Age(settings, node, seconds, all, others);
    Emit({settings, node, all, others}, std::max(seconds, 0.0f));
    Around = BoxAround(all, others);
}

void ParticleSwarm::Emit(const Emission& into, float seconds)
{
    const ParticleSettings& s = into.Settings;
    const Matrix& node = into.Node;
    const float way = _hasPlace ? Distance(node.Position, _lastPlace) : 0;
    const float moved = std::isfinite(way) ? way : 0;    // a server can put a unit anywhere
    if (Emits) {
        const float duration = std::max(s.Duration, 0.001f);
        if (Time > LongestTime)    // it would lose its precision
            Time = std::fmod(Time, duration) + duration;
        const float before = Time;
        Time += seconds;
        // The part of the frame in which it emits: after the delay, before the end.
        const float from = std::max(before, 0.0f), to = s.Looping ? Time : std::min(Time, duration);
        // During the delay `to` is negative; after the end of a system that doesn't loop it is
        // smaller than `from`.
        if (to >= 0 && to >= from) {
            const float along = Within(to, duration) / duration;
            const auto take = [&](float& owed, const Amount& rate, float times) {
                // Parts of a particle are carried over: 0.5 owed and a rate of 10 over 0.08
                // seconds make 1.3, so one is emitted and 0.3 stays. What exceeds MaxParticles is
                // dropped, not saved up.
                owed += std::max(rate.At(along, _random.Unit()) * times, 0.0f);
                const float whole = std::floor(std::min(owed, float(s.MaxParticles)));
                owed -= std::floor(owed);
                return int(whole);
            };
            Add(into, take(_owed, s.RateOverTime, to - from), seconds, true);
            Add(into, take(_owedByWay, s.RateOverDistance, moved), seconds, true);

            for (const ParticleBurst& burst : s.Bursts)
                for (int run = int(from / duration); float(run) * duration <= to && (s.Looping || run == 0); run++)
                    for (int cycle = 0; cycle < std::min(burst.Cycles, MostBurstCycles); cycle++) {
                        // With a duration of 5, a burst at 1 and an interval of 0.1, the fourth
                        // cycle of the third run is due at 10 + 1 + 0.3 = 11.3.
                        const float at = float(run) * duration + burst.Time + float(cycle) * std::max(burst.Interval, 0.0f);
                        if (at > to || burst.Time + float(cycle) * burst.Interval > duration)
                            break;
                        // A frame takes what is due after its beginning up to and including its
                        // end, so none comes twice. Without a delay a burst at 0 would fall
                        // through, hence the first frame takes its beginning as well.
                        if (at > before || (_isFirst && at >= from))
                            Add(into, Base::RoundToInt(burst.Count.At(std::fmod(at, duration) / duration, _random.Unit())),
                                seconds, false);
                    }
            _isFirst = false;
        }
        Emits = s.Looping || Time < duration;
    }
    // Set after emission, as Add spreads particles between the last place and this one.
    _lastPlace = node.Position;
    _hasPlace = true;
}

void ParticleSwarm::Add(const Emission& into, int count, float seconds, bool spread)
{
    const ParticleSettings& s = into.Settings;
    const Matrix& node = into.Node;
    // Just this system's own particles count: with 990 of 1000 alive, 10 of 30 new ones are added.
    count = std::min(count, s.MaxParticles - int(into.All.size() - into.Others));
    if (count <= 0)
        return;
    const float duration = std::max(s.Duration, 0.001f), along = Within(std::max(Time, 0.0f), duration) / duration;
    // Particles in the world no longer follow the node's scale, so it goes into their size at
    // birth; a volume of 8 is a scale of 2.
    const float scale = s.InWorld ? std::cbrt(std::abs(node.Determinant())) : 1;
    for (int i = 0; i < count; i++) {
        const auto begin = [&](const Amount& amount) { return amount.At(along, _random.Unit()); };
        const Start start = StartOf(s.Shape, _random);
        Particle p;
        p.Lifetime = begin(s.Lifetime);
        p.Velocity = start.Way * begin(s.Speed);
        p.Position = start.Place;
        p.BirthSize = begin(s.Size) * scale;
        p.Rotation = begin(s.Rotation);
        p.BirthColor = s.Colors.At(_random.Unit());
        p.Chance = _random.Unit();
        // The share of the frame since birth: four particles get 0.125, 0.375, 0.625 and 0.875,
        // and in the world they begin that far back towards the node's last place.
        const float late = spread ? (float(i) + 0.5f) / float(count) : 0;    // born during the frame, not all at its end
        if (s.InWorld) {
            p.Position = node.Point(p.Position) + (_hasPlace ? (_lastPlace - node.Position) * late : Vec3());
            p.Velocity = node.Direction(p.Velocity);
        }
        p.Age = late * seconds;
        if (!(p.Age < p.Lifetime))
            continue;
        // Catches up on the flight since birth, without gravity or the other forces.
        p.Position += p.Velocity * p.Age;
        Look(s, p);
        into.All.push_back(p);
    }
}

}
