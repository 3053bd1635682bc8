/*
 * Turns a location into a loaded asset or scene. Load and LoadScene share Begin, which hands out a
 * task at once and runs LoadRoutine; that fetches missing bundles first, since the path may lead
 * to a file inside them. The type of the task then picks the LoadInto for assets or for scenes.
 */
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Content/Content.h"
#include "Engine/Core/World.h"

namespace Zelk::Engine::Content {

namespace {

void LoadInto(const Location& location, const Task<Asset>& task)
{
    const std::type_info* const type = Assets::Detail::TypeNamed(location.Kind);
    // Thrown inside LoadRoutine, which turns it into a failure of the task.
    if (!type)
        throw Base::MissingKey("no file becomes a " + location.Kind);
    Assets::Detail::LoadLater(
        *type, location.Path,
        {.Progress = [task](float progress) { task->Progress = progress; },
         .Finish =
             [task, type, what = location.Kind + " at '" + location.Path + "'"](std::shared_ptr<void> asset) {
                 // No asset means failure, so a task that succeeded has something in Held.
                 if (asset)
                     task->Finish({std::move(asset), type});
                 else
                     task->Fail(std::make_exception_ptr(Base::MissingFile("there is no " + what)));
             }});
}

Routine Follow(Task<Ref<Scene>> scene, Task<Ref<Scene>> task)
{
    // The scene has a task of its own; its progress is passed on each frame, its result or error
    // at the end.
    while (!scene->Done()) {
        task->Progress = scene->Progress;
        co_await NextFrame();
    }
    scene->Ok() ? task->Finish(scene->Result()) : task->Fail(scene->Error());
}

void LoadInto(const Location& location, const Task<Ref<Scene>>& task)
{
    World::Run(Follow(PackagedScenes::LoadLater(location.Path), task));
}

template <typename T>
Routine LoadRoutine(std::shared_ptr<const Location> location, Task<T> task)
{
    if (Missing({location}) > 0) {
        const auto download = Fetch(Found{location});
        co_await Until([download] { return download->Done; });
        if (!download->Error.empty()) {
            task->Fail(std::make_exception_ptr(Base::IoError(download->Error)));
            co_return;
        }
    }
    // Catches what LoadInto throws right away. What goes wrong later reaches the task through
    // Finish or Follow.
    try {
        LoadInto(*location, task);
    } catch (...) {
        task->Fail(std::current_exception());
    }
}

template <typename T>
Task<T> Begin(std::shared_ptr<const Location> location)
{
    const auto task = std::make_shared<Operation<T>>();
    World::Run(LoadRoutine(std::move(location), task));
    return task;
}

}

Task<Asset> Load(std::shared_ptr<const Location> location) { return Begin<Asset>(std::move(location)); }
Task<Ref<Scene>> LoadScene(std::shared_ptr<const Location> location) { return Begin<Ref<Scene>>(std::move(location)); }

}
