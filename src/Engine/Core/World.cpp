/*
 * Runs a frame as a list of named steps. FrameStep objects register the steps of systems
 * beforehand; the first use of the list sorts these in behind the places they name, and after that
 * only inserted steps come and go. Frame advances the clocks first, then runs each step under a
 * guard with the step's name.
 */
#include "Engine/Core/World.h"

#include "Engine/Core/Ending.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Schedule.h"
#include "Engine/Core/Time.h"

namespace Zelk::Engine {

namespace {

struct Step {
    std::string Name;
    std::function<void()> Run;
    bool IsInserted = false;
};
using StepList = std::vector<Step>;

struct SystemStep {
    std::string_view Place;
    Ordered Turn;
    void (*Run)();
};

std::vector<SystemStep>& SystemSteps()
{
    // Made by the first call, so a FrameStep built before main finds it whatever the order of
    // initialisation. Never freed, so it outlives other statics.
    static auto& steps = *new std::vector<SystemStep>;
    return steps;
}

bool isArranged = false;

/// The steps of the frame, and behind each those that systems have added there.
StepList Arranged()
{
    const auto place = [] {};    // for the systems that do the work
    const StepList frame{
        {"Input", &Input::Advance},
        {"Ui events", place},
        {"Starts", &Schedule::Starts},
        {"DebugDraws", &Schedule::DebugDraws},
        {"Updates", &Schedule::Updates},
        {"Routines", [] { RunningRoutine::StepAll(false); }},
        {"Animation", place},
        {"LateUpdates", &Schedule::LateUpdates},
        {"Layout", place},
        {"Cameras", place},
        {"EndOfFrame", [] { RunningRoutine::StepAll(true); }},
        {"Destruction", &Ending::Run},
        {"Rest", place},
    };
    StepList steps;
    std::vector<SystemStep> systems = SystemSteps();
    for (const Step& step : frame) {
        steps.push_back(step);
        // Brings the systems of this place to the front and keeps their order. They are erased
        // below, so what is left after the last place has named none of them.
        const auto others = std::ranges::stable_partition(systems, [&](const auto& system) { return system.Place == step.Name; });
        const std::span here(systems.begin(), others.begin());
        std::vector<Ordered> turns;
        std::ranges::transform(here, std::back_inserter(turns), &SystemStep::Turn);
        // The indices fit both lists, since turns was filled from here in the same order.
        for (const size_t next : InOrder(turns, /*isChain*/ true))
            steps.push_back({std::string(here[next].Turn.Name), here[next].Run});
        systems.erase(systems.begin(), others.begin());
    }
    if (!systems.empty())
        throw Base::MissingKey(Base::Format("no place \"{0}\" in the frame for \"{1}\"", systems[0].Place, systems[0].Turn.Name));
    isArranged = true;
    return steps;
}

/// Replaced and never changed, since steps may come and go while a frame walks them.
std::shared_ptr<const StepList>& Frames()
{
    static auto& steps = *new std::shared_ptr<const StepList>(std::make_shared<const StepList>(Arranged()));
    return steps;
}

template <typename Change>
void ChangeSteps(Change change)
{
    // A copy is changed and then put in place, so if Find throws, the current list stays as it
    // was.
    StepList steps = *Frames();
    change(steps);
    Frames() = std::make_shared<const StepList>(std::move(steps));
}

StepList::iterator Find(StepList& steps, std::string_view name)
{
    const auto step = std::find_if(steps.begin(), steps.end(), [&](const Step& each) { return each.Name == name; });
    if (step == steps.end())
        throw Base::MissingKey("no frame step named " + std::string(name));
    return step;
}

}

void World::Frame(float realDelta)
{
    Time::Advance(realDelta);
    Schedule::BeginFrame();
    // Keeps this list alive while a step replaces it. A step inserted during the frame first runs
    // in the next one, and a removed one still has its turn in this.
    const std::shared_ptr<const StepList> steps = Frames();
    for (const Step& step : *steps)
        Base::Guard::Run(step.Name, step.Run);
}

void World::InsertBefore(std::string_view step, std::string name, std::function<void()> run)
{
    ChangeSteps(
        [&](StepList& steps) { steps.insert(Find(steps, step), {std::move(name), std::move(run), /*isInserted*/ true}); });
}

void World::Remove(std::string_view name)
{
    // Takes each inserted step of that name. The frame's own steps and those of systems stay, and
    // an unknown name changes nothing.
    ChangeSteps(
        [&](StepList& steps) { std::erase_if(steps, [&](const Step& each) { return each.IsInserted && each.Name == name; }); });
}

std::vector<std::string> World::Steps()
{
    std::vector<std::string> names;
    for (const Step& step : *Frames())
        names.push_back(step.Name);
    return names;
}

Ref<RunningRoutine> World::Run(Routine routine) { return RunningRoutine::Start(nullptr, std::move(routine)); }

const Clock& World::Now() { return Time::Frozen(); }

void World::Reset()
{
    RunningRoutine::StopEveryone();
    Scene::UnloadAll();
    Ending::Forget();
    Ending::Run();
    // The steps of systems stay, since they could not register a second time.
    ChangeSteps([](auto& steps) { std::erase_if(steps, [](const Step& each) { return each.IsInserted; }); });
    Time::Reset();
    Input::Reset();
}

FrameStep::FrameStep(const char* place, const char* name, Neighbours others, void (*run)())
{
    // The first call of Steps, InsertBefore, Remove or Reset arranges the list as well, not just
    // the first frame.
    if (isArranged)
        throw Base::InvalidState(Base::Format("the step \"{0}\" comes when frames run already", name));
    SystemSteps().push_back({place, {name, others}, run});
}

}
