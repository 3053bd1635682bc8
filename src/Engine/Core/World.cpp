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
    enum { Core, System, Inserted } Kind = Core;
};
using StepList = std::vector<Step>;

/// Replaced and never changed, since steps may come and go while a frame walks them.
std::shared_ptr<const StepList>& Frames()
{
    const auto place = [] {};    // for the systems that do the work
    static auto& steps = *new std::shared_ptr<const StepList>(new StepList{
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
    });
    return steps;
}

template <typename Change>
void ChangeSteps(Change change)
{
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
    const std::shared_ptr<const StepList> steps = Frames();
    for (const Step& step : *steps)
        Base::Guard::Run(step.Name, step.Run);
}

void World::InsertBefore(std::string_view step, std::string name, std::function<void()> run)
{
    ChangeSteps([&](StepList& steps) { steps.insert(Find(steps, step), {std::move(name), std::move(run), Step::Inserted}); });
}

void World::Remove(std::string_view name)
{
    ChangeSteps([&](StepList& steps) {
        std::erase_if(steps, [&](const Step& each) { return each.Kind == Step::Inserted && each.Name == name; });
    });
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
    ChangeSteps([](auto& steps) { std::erase_if(steps, [](const Step& each) { return each.Kind == Step::Inserted; }); });
    Time::Reset();
    Input::Reset();
}

FrameStep::FrameStep(const char* place, const char* name, void (*run)())
{
    ChangeSteps([&](StepList& steps) {
        auto at = std::next(Find(steps, place));
        while (at->Kind == Step::System && at->Name < name)
            ++at;
        steps.insert(at, {name, run, Step::System});
    });
}

}
