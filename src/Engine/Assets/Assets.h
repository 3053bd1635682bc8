#pragma once

#include "Engine/Core/Operation.h"

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

/// Packaged resources, by path and by kind: one path can name a picture, its sprites, a table and a material. A part has
/// its name behind '#'. Everything is loaded once and shared. What is missing is none; that is remembered, so asking in
/// every frame costs nothing. What is damaged is reported once, and something that can be seen stands in for it.
/// Main thread only.
///
///     const auto coin = Assets::Load<Sprite>("ZelkUI/Tex/ui_60#PIC_TASK_MONEY");
///     const auto horse = Assets::Load<Template>("Figures/Horse");
///     const auto names = Assets::Load<TextFile>("Zelk/npc_adlar");
///
/// Which files become what: AssetKind.h, and a line in the source of each type.
namespace Zelk::Engine::Assets {

template <typename T>
std::shared_ptr<T> Load(std::string_view path);
template <typename T>
std::vector<std::shared_ptr<T>> LoadAll(std::string_view path);    // every part, in the order of the file
template <typename T>
Task<std::shared_ptr<T>> LoadLater(std::string_view path);    // reads in the background; never fails: missing is none

struct TextFile {
    std::string Text;    // UTF-8, without a mark
};
struct ByteFile {
    std::string Bytes;
};

/// The folders with the files: assets/ of the project, generated/ beside the programs, assets/ in the persistent folder.
/// The first that has a file wins.
const std::vector<std::string>& Roots();
void SetRoots(std::vector<std::string> folders);    // none: the usual ones; forgets everything

void LookAgain();          // for what was missing: files have come
size_t ReleaseUnused();    // drops what nobody else holds; returns how many
template <typename T>
void Release(const std::shared_ptr<T>& asset);    // dropped once nobody holds it

struct Loaded {
    std::string_view Kind;    // "Texture"
    const std::type_info* Type;
    std::string Path;
    std::shared_ptr<void> Asset;
    size_t Bytes;    // in memory; 0 where the kind doesn't tell
};
std::vector<Loaded> All();    // by kind and path
template <typename T>
std::vector<std::shared_ptr<T>> AllOf();
std::string PathOf(const void* asset);    // empty when it was not loaded from a file

// ----

namespace Detail {
std::shared_ptr<void> Load(const std::type_info& type, std::string_view path);
std::vector<std::shared_ptr<void>> LoadAll(const std::type_info& type, std::string_view path);
struct Listener {
    std::function<void(float)> Progress;
    std::function<void(std::shared_ptr<void>)> Finish;
};
void LoadLater(const std::type_info& type, std::string_view path, Listener listener);
void Release(const void* asset);
bool HasFile(std::string_view path, std::string_view kind);    // of any kind: it may hold the asset as a part
const std::type_info* TypeNamed(std::string_view kind);        // null when no file becomes one
}

template <typename T>
std::shared_ptr<T> Load(std::string_view path)
{
    return std::static_pointer_cast<T>(Detail::Load(typeid(T), path));
}

template <typename T>
std::vector<std::shared_ptr<T>> LoadAll(std::string_view path)
{
    std::vector<std::shared_ptr<T>> all;
    for (const std::shared_ptr<void>& each : Detail::LoadAll(typeid(T), path))
        all.push_back(std::static_pointer_cast<T>(each));
    return all;
}

template <typename T>
Task<std::shared_ptr<T>> LoadLater(std::string_view path)
{
    const auto task = std::make_shared<Operation<std::shared_ptr<T>>>();
    Detail::LoadLater(typeid(T), path,
                      {.Progress = [task](float progress) { task->Progress = progress; },
                       .Finish = [task](std::shared_ptr<void> asset) { task->Finish(std::static_pointer_cast<T>(asset)); }});
    return task;
}

template <typename T>
void Release(const std::shared_ptr<T>& asset)
{
    Detail::Release(asset.get());
}

template <typename T>
std::vector<std::shared_ptr<T>> AllOf()
{
    std::vector<std::shared_ptr<T>> all;
    for (const Loaded& each : All())
        if (*each.Type == typeid(T))
            all.push_back(std::static_pointer_cast<T>(each.Asset));
    return all;
}

}
