#pragma once

#include "Engine/Assets/Assets.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

/// How files become assets. Each type that can be loaded has a line in its own source.
namespace Zelk::Engine::Assets {

/// A file on its way. One thread at a time has it.
struct File {
    std::string Path;        // "Zelk/Ev/duvar"
    std::string Part;        // what stood behind '#'
    std::string Name;        // "Zelk/Ev/duvar.png", for messages
    std::string FullName;    // in the file system

    std::string Read() const;
    std::string ReadText() const;    // without a UTF-8 mark

    /// Another asset that this one will ask for: it is loaded first, also in the background.
    template <typename T>
    void Need(std::string path)
    {
        Needs.emplace_back(&typeid(T), std::move(path));
    }

    std::vector<std::pair<const std::type_info*, std::string>> Needs;
};

template <typename T>
using Finish = std::function<std::shared_ptr<T>()>;

template <typename T>
struct Rules {
    std::vector<std::string_view> Extensions;    // in order of preference
    Finish<T> (*Read)(File& file);    // on any thread: reads and decodes, throws. What it returns runs on the main thread
    std::shared_ptr<T> (*StandIn)() = nullptr;    // for damaged files; else there is none
    size_t (*Bytes)(const T& asset) = nullptr;    // its memory
    bool PartsInFile = false;                     // Read looks at File::Part
};

namespace Detail {
using AnyFinish = std::function<std::shared_ptr<void>()>;
struct AnyRules {
    std::vector<std::string_view> Extensions;
    std::function<AnyFinish(File&)> Read;
    std::function<std::shared_ptr<void>()> StandIn;
    std::function<size_t(const void*)> Bytes;
    bool PartsInFile;
};
struct AnyWhole {
    const std::type_info& Type;
    std::function<std::vector<std::pair<std::string, std::shared_ptr<void>>>(const void* whole)> All;
    std::function<std::shared_ptr<void>(const void* whole, std::string_view name)> Find;
};
void Add(const std::type_info& type, AnyRules rules);
void Add(const std::type_info& type, AnyWhole whole, std::function<size_t(const void*)> bytes);
}

/// Assets that have files of their own.
///
///     const Assets::Kind<Font> fonts({.Extensions = {".ttf", ".otf"}, .Read = [](Assets::File& file) -> Assets::Finish<Font> {
///         return [font = Font::Load(file.FullName)] { return font; };
///     }});
template <typename T>
class Kind {
public:
    explicit Kind(Rules<T> rules)
    {
        Detail::AnyRules any{.Extensions = std::move(rules.Extensions), .PartsInFile = rules.PartsInFile};
        any.Read = [read = rules.Read](File& file) -> Detail::AnyFinish { return read(file); };
        if (rules.StandIn)
            any.StandIn = rules.StandIn;
        if (rules.Bytes)
            any.Bytes = [bytes = rules.Bytes](const void* asset) { return bytes(*static_cast<const T*>(asset)); };
        Detail::Add(typeid(T), std::move(any));
    }
};

/// Assets that are parts of others: the sprites of a sheet, the clips of a model. Without a name: the first.
template <typename T, typename Whole>
class PartOf {
public:
    using Parts = std::vector<std::shared_ptr<T>>;

    explicit PartOf(Parts Whole::* parts, size_t (*bytes)(const T& asset) = nullptr,
                    std::shared_ptr<T> (*find)(const Whole& whole, std::string_view name) = nullptr)
    {
        Detail::AnyWhole any{.Type = typeid(Whole)};
        any.All = [parts](const void* whole) {
            std::vector<std::pair<std::string, std::shared_ptr<void>>> all;
            for (const std::shared_ptr<T>& part : static_cast<const Whole*>(whole)->*parts)
                all.emplace_back(part->Name, part);
            return all;
        };
        any.Find = [parts, find](const void* anyWhole, std::string_view name) -> std::shared_ptr<void> {
            const Whole& whole = *static_cast<const Whole*>(anyWhole);
            for (const std::shared_ptr<T>& part : whole.*parts)
                if (name.empty() || part->Name == name)
                    return part;
            return find ? find(whole, name) : nullptr;
        };
        std::function<size_t(const void*)> anyBytes;
        if (bytes)
            anyBytes = [bytes](const void* asset) { return bytes(*static_cast<const T*>(asset)); };
        Detail::Add(typeid(T), std::move(any), std::move(anyBytes));
    }
};

}
