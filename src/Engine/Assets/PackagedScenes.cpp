/*
 * Makes scene files loadable by name through Scene. Register scans the asset roots and hands Scene
 * a builder for each name it finds. That builder loads the file as a SceneText asset and lets
 * TreeReader fill the scene from it. LoadLater brings the same asset in beforehand, then goes
 * through Scene::Load.
 */
#include "Engine/Assets/PackagedScenes.h"

#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/TreeReader.h"
#include "Engine/Core/StartHook.h"

#include <filesystem>

namespace Zelk::Engine::PackagedScenes {

namespace {

constexpr std::string_view Folder = "Scenes/", Extension = ".scene";

struct SceneText {
    std::string Text, File;
};

const Assets::Kind<SceneText> scenes({
    .Extensions = {Extension},
    .Read = [](Assets::File& file) -> Assets::Finish<SceneText> {
        const auto scene = std::make_shared<SceneText>(file.ReadText(), file.Name);
        // Runs while the file is being read, so that a load in the background covers what the
        // scene names too.
        TreeReader::FindNeeds(scene->Text, file);
        return [scene] { return scene; };
    },
    .Bytes = [](const SceneText& scene) { return scene.Text.size(); },
});

const StartHook hook("PackagedScenes", Wave::Earliest, &Register);

void Build(const std::string& path, Scene& scene)
{
    const auto text = Assets::Load<SceneText>(path);
    if (!text)
        throw Base::MissingFile(path + std::string(Extension));
    // The local pointer still holds the text, so reading can go on after the release.
    Assets::Release(text);
    TreeReader::Read(text->Text, text->File, scene);
}

}

void Register()
{
    Assets::LookAgain();
    for (const std::string& name : Names())
        Scene::Register(name, [path = std::string(Folder) + name](Scene& scene) { Build(path, scene); });
}

std::set<std::string> Names()
{
    std::set<std::string> names;
    for (const std::string& root : Assets::Roots()) {
        std::error_code none;
        // With the error code, a root that has no such folder gives an empty range rather than an
        // exception.
        for (const auto& file : std::filesystem::directory_iterator(std::filesystem::path(root) / Folder, none))
            if (file.path().extension() == Extension)
                names.insert(file.path().stem().string());
    }
    return names;
}

Task<Ref<Scene>> LoadLater(std::string_view name)
{
    const auto task = std::make_shared<Operation<Ref<Scene>>>();
    const auto build = [task, name = std::string(name)](const auto&) {
        try {
            task->Finish(Scene::Load(name));
        } catch (...) {
            task->Fail(std::current_exception());
        }
    };
    constexpr float shareOfFiles = 0.9f;
    // With the files half read, progress is 0.45; the last tenth is left for building the scene.
    Assets::Detail::LoadLater(typeid(SceneText), std::string(Folder).append(name),
                              {.Progress = [task](float files) { task->Progress = files * shareOfFiles; }, .Finish = build});
    return task;
}

}
