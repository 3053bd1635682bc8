/*
 * Moves and shows all enabled particle systems together. Each has a record in one list, found by
 * its _place, and the record says which stretch of the shared particle lists is its own. MoveAll
 * updates the records once a frame, moves the particles on several threads from the current lists
 * into the next ones and swaps the two. Survey then reports the systems that can be seen, and
 * DrawOne draws them by their place in the list.
 */
#include "Engine/Particles/ParticleSystem.h"

#include "Engine/Core/Parallel.h"
#include "Engine/Core/Prefetch.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/View.h"

#include <bit>
#include <functional>

namespace Zelk::Engine {

namespace {

constexpr float LongestStep = 0.1f;    // seconds
constexpr size_t PartSize = 2500;      // particles that are moved about as soon as another thread wakes

/// The particles of all systems, in as many lists as threads may move at once. Each frame writes them anew, one system
/// behind the other.
struct Air {
    // One list from the start, because a new record points at part 0 and may be asked for its
    // particles before the first move.
    std::vector<std::vector<Particle>> Now{1}, Next;

    // Never destroyed, so that it can still be used while the program ends.
    static Air& Get()
    {
        static auto& air = *new Air();
        return air;
    }
};

void MoveInSteps(ParticleSwarm& swarm, const ParticleSettings& settings, const Matrix& node, float seconds,
                 std::vector<Particle>& all, size_t others)
{
    // Runs once even if no time has passed, so that emission and box are brought up to date. A
    // frame of 0.25 seconds becomes steps of 0.1, 0.1 and 0.05. The node's whole way falls into
    // the first.
    do {
        const float step = std::min(seconds, LongestStep);
        swarm.Move(settings, node, step, all, others);
        seconds -= step;
    } while (seconds > 0);
}

const FrameStep step("Layout", "Particles", {.After = "Debug windows"}, &ParticleSystem::MoveAll);
const RenderScene::Herd herd(&ParticleSystem::Survey, &ParticleSystem::DrawOne);

}

// References to a record hold until the next Enable or Disable: the one may move the list in
// memory, the other puts the last record into the gap.
std::vector<ParticleSystem::Running>& ParticleSystem::All()
{
    static auto& all = *new std::vector<Running>();
    return all;
}

ParticleSystem::ParticleSystem()
{
    SetMaterial(DefaultMaterial());
    CastShadows = Shadows::Off;
    ReceiveShadows = false;
    // The record points back at this object and into its settings, so both pointers must be kept
    // right whenever either changes.
    _idle.System = this;
    _idle.Settings = &*_settings;
}

// Editing may give the settings a copy of their own at another address, so the record is pointed
// at it again. The same goes for SetSettings.
ParticleSettings& ParticleSystem::EditSettings()
{
    ParticleSettings& settings = _settings.Edit();
    Mine().Settings = &settings;
    return settings;
}

void ParticleSystem::SetSettings(CopyOnWrite<ParticleSettings> settings)
{
    _settings = std::move(settings);
    Mine().Settings = &*_settings;
}

const std::shared_ptr<Material>& ParticleSystem::DefaultMaterial()
{
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/Parcacik")));
    return material;
}

// Begins the emission anew and leaves living particles alone. The count of plays is added to the
// seed, so that each play of a system looks different, though the same in every run.
void ParticleSystem::Play()
{
    _plays++;
    uint64_t seed = Seed;
    if (!seed) {    // so that a scene looks the same every time, but two fires in it don't
        const Vec3 at = MyNode().WorldPosition();
        for (const char c : MyNode().Name)
            seed = (seed ^ uint8_t(c)) * 0x100000001B3;
        // Makes systems on nodes of the same name differ by where they stand: X and Y go into the
        // upper half of the seed, Z into the lower.
        seed ^= uint64_t(std::bit_cast<uint32_t>(at.X + at.Y * 0.37f)) << 32 | std::bit_cast<uint32_t>(at.Z);
    }
    Mine().Begin(*_settings, seed + _plays);
}

void ParticleSystem::StopEmitting() { Mine().Emits = false; }
// The emission goes on; the particles stay behind in their list, unused, until the next frame
// writes it anew.
void ParticleSystem::Clear() { Mine().Count = 0; }

// Valid until the lists change, in Simulate or MoveAll.
std::span<const Particle> ParticleSystem::Running::Particles() const
{
    return std::span(Air::Get().Now[Part]).subspan(First, Count);
}

/// Its particles go to the end of their list, where others may join them.
void ParticleSystem::Simulate(float seconds)
{
    if (_place < 0)
        return;
    Running& mine = Mine();
    std::vector<Particle>& all = Air::Get().Now[mine.Part];
    const size_t others = all.size();
    all.resize(others + mine.Count);
    // Copied by position after the resize, which may have moved the whole list. The old stretch is
    // left unused until MoveAll writes the lists anew.
    std::copy_n(all.begin() + mine.First, mine.Count, all.begin() + ptrdiff_t(others));
    mine.Place = MyNode().World();
    MoveInSteps(mine, *_settings, mine.Place, seconds, all, others);
    mine.First = uint32_t(others), mine.Count = uint32_t(all.size() - others);
    mine.Look();
}

void ParticleSystem::Ride(const Ref<Node>& carrier)
{
    Mine().Carrier = carrier;
    Mine().Node = carrier.Get();
    // The place as seen from the carrier. MoveAll multiplies it by the carrier's place again, so
    // the system stays where it was and then follows. The carrier must exist, as it is asked at
    // once.
    Mine().OnCarrier = carrier->World().Inverse() * MyNode().World();
}

void ParticleSystem::Enable()
{
    // The index the record gets by the push below; Play has to wait for it, since only then does
    // _place name an entry.
    _place = int(All().size());
    _idle.Settings = &*_settings;
    _idle.Node = &MyNode();
    _idle.Place = MyNode().World();
    _idle.Layer = 1u << MyNode().Layer;
    All().push_back(_idle);
    if (PlayOnEnable)
        Play();
}

void ParticleSystem::Disable()
{
    if (_place < 0)
        return;
    _idle = Mine();
    _idle.Emits = false;
    _idle.Carrier = {};
    // Forgets its particles, so that a later Enable begins with none and not with a stretch that
    // belongs to others by then.
    _idle.Part = _idle.First = _idle.Count = 0;
    // The last record fills the gap, so the order of the list changes. If this is the last one,
    // its own _place is written here, too, which is why -1 is set at the very end.
    All()[size_t(_place)] = All().back();
    All()[size_t(_place)].System->_place = _place;
    All().pop_back();
    _place = -1;
}

/// Only what has grown to its full size, so that it is found again where it will be.
bool ParticleSystem::Rests(const Running& mine) const
{
    // Once a looping system is older than its longest lifetime, as many end as begin, and standing
    // still goes unnoticed. With a lifetime of 1.5 to 3, it may rest after 3 seconds.
    const ParticleSettings& settings = *mine.Settings;
    return settings.Looping && mine.Emits && mine.Time > settings.Lifetime.Largest() && !Visible() && !AlwaysSimulate;
}

// Nodes and visibility are read in the first loop, before any thread begins; the moving itself
// needs just the records.
void ParticleSystem::MoveAll()
{
    constexpr size_t Ahead = 6;
    std::vector<Running>& all = All();
    size_t particles = 0;
    for (size_t i = 0; i < all.size(); i++) {
        if (const Running& later = all[std::min(i + Ahead, all.size() - 1)]; later.Emits || later.Count > 0)
            Prefetch(later.Node, sizeof(Engine::Node));
        Running& each = all[i];
        each.Moves = false;
        if (!each.Emits && each.Count == 0)
            continue;
        const bool rides = bool(each.Carrier);
        const Engine::Node& node = rides ? *each.Node : each.System->MyNode();
        const Matrix place = rides ? node.World() * each.OnCarrier : node.World();
        // Such a system leaves a trail while its node moves, which would be missing later if it
        // rested unseen.
        const bool leavesItsParticles = each.Settings->InWorld && place.Position != each.Place.Position;
        each.Moves = leavesItsParticles || !each.System->Rests(each);
        each.Place = place;
        each.Layer = 1u << node.Layer;
        particles += each.Count;
    }

    auto& [now, next] = Air::Get();
    // With 6000 particles and 100 systems there are 3 parts of 34, 34 and 32 systems. The split
    // goes by systems, so the particles in a part may differ widely.
    const size_t parts = particles / PartSize + 1, partSize = (all.size() + parts - 1) / parts;
    next.resize(std::max(parts, now.size()));
    const float seconds = Time::Delta();
    const auto move = [&, &now = now, &next = next](size_t first, size_t end) {
        for (size_t part = first; part < end; part++) {
            std::vector<Particle>& into = next[part];
            into.clear();
            for (size_t i = part * partSize; i < std::min((part + 1) * partSize, all.size()); i++) {
                Running& each = all[i];
                const size_t others = into.size();
                const auto before = now[each.Part].begin() + each.First;
                // Resting systems are copied as well, because the old lists are given up after the
                // swap. Threads read any old list, but write just to the new one of their part and
                // to its records.
                into.insert(into.end(), before, before + each.Count);
                if (each.Moves)
                    MoveInSteps(each, *each.Settings, each.Place, seconds, into, others);
                each.Look();
                each.Part = uint32_t(part), each.First = uint32_t(others), each.Count = uint32_t(into.size() - others);
            }
        }
    };
    try {
        Parallel::Run(parts, 1, std::ref(move));
    } catch (...) {    // some have their old places, some the new ones
        // The swap hasn't happened, so no place can be relied on; a count of 0 fits either set of
        // lists.
        for (Running& each : all)
            each.Part = each.First = each.Count = 0;
        throw;
    }
    // The records have pointed into the new lists since they were moved, so nothing may read
    // particles before this.
    std::swap(now, next);
}

void ParticleSystem::Survey(uint32_t layers, const Bounds* only, std::vector<RenderScene::Sighting>& seen)
{
    constexpr size_t Ahead = 6;
    std::vector<Running>& all = All();
    for (size_t i = 0; i < all.size(); i++) {
        if (const Running& later = all[std::min(i + 2 * Ahead, all.size() - 1)]; !only && later.Count > 0)
            Prefetch(later.System, sizeof(Renderer));
        if (const Running& next = all[std::min(i + Ahead, all.size() - 1)]; !only && next.Count > 0)
            Prefetch(next.System->Materials().data(), 1);
        Running& each = all[i];
        // Growing one box by the other's extents turns the test for an overlap into one of a
        // point: extents of 2 and 2 reach 4, so centres 5 apart on one axis don't touch.
        if (each.Count == 0 || !(each.Layer & layers)
            || (only && SquaredDistance({only->Center, only->Extents + each.World.Extents}, each.World.Center) > 0)
            || each.System->ForcedOff)
            continue;
        // Must come before the drawing, which takes material and sorting from the record and not
        // from the system.
        each.System->Show(each);
        RenderScene::Sighting& sighting =
            seen.emplace_back(RenderScene::Sighting::Of(*each.System, Kind::Particles, each.World, each.Layer));
        sighting.Among = &herd;
        // An index into the list, so no system may be enabled or disabled between survey and
        // drawing.
        sighting.Member = uint32_t(i);
    }
}

/// Tells its record how it looks now.
void ParticleSystem::Show(Running& mine) const
{
    // A bare pointer to what the system owns, and therefore set again at each survey.
    mine.Material = Materials().empty() ? nullptr : Materials()[0].get();
    mine.Block = Block().Empty() ? nullptr : &Block();
    mine.SortingLayer = SortingLayer, mine.SortingOrder = SortingOrder;
    mine.ReceivesShadows = ReceiveShadows;
}

void ParticleSystem::DrawOne(DrawList& list, uint32_t number)
{
    constexpr size_t Ahead = 4;
    const std::vector<Running>& all = All();
    const ParticleSettings& later = *all[std::min(number + Ahead, all.size() - 1)].Settings;
    for (const void* const asked : {static_cast<const void*>(&later.InWorld), static_cast<const void*>(&later.Drawn),
                                    static_cast<const void*>(&later.Sorted)})
        __builtin_prefetch(asked);    // the wait for these cost more than the drawing
    all[number].Draw(list);
}

void ParticleSystem::Draw(DrawList& list) const
{
    // Show writes into the record, so a copy is used here and the one in the list stays as it is.
    Running mine = Mine();
    Show(mine);
    mine.Draw(list);
}

Bounds ParticleSystem::LocalBounds() const
{
    // The box of particles in the world is brought back through the place of the last move, which
    // it was measured with, not through where the node is by now.
    return _settings->InWorld ? Mine().Around.Through(Mine().Place.Inverse()) : Mine().Around;
}

}
