/*
 * Finds, reads and caches the client's files below the folder that Folder names at the moment.
 * Find resolves a name, Read and TryRead build on it, and Config on TryRead. Tables, the data root
 * and the scenes are kept in Cached objects, which compare the folder at each access, so a new
 * Root takes effect at the next call without being announced.
 */
#include "Game/Client/ZelkClientData.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientPaths.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::Game::ZelkClientData {

using GameData::GameDataRoot;
using GameData::Tables::ExcelBinTable;

namespace {

std::shared_ptr<const ExcelBinTable> LoadTable(std::string_view name)
{
    const std::optional<std::string> file = Find(Base::Format("erdata/Data/{0}.bin", name));
    try {
        if (file)
            return std::make_shared<ExcelBinTable>(ExcelBinTable::Load(*file));
        Base::Log::Warning("[ZELK-VERİ] {0}.bin yok: {1}", name, Folder());
    } catch (const std::exception& error) {
        Base::Log::Warning("[ZELK-VERİ] {0}.bin okunamadı: {1}", name, error.what());
    }
    return nullptr;
}

}

const std::string& Folder() { return Root.empty() ? ZelkClientPaths::Default() : Root; }

std::optional<std::string> Find(std::string_view relative)
{
    const auto file = Formats::IO::CaseInsensitivePath().Resolve(Folder(), relative);
    return file ? std::optional(file->string()) : std::nullopt;
}

std::optional<std::string> Read(std::string_view relative)
{
    const std::optional<std::string> file = Find(relative);
    return file ? std::optional(Base::Files::Read(*file)) : std::nullopt;
}

std::optional<std::string> TryRead(std::string_view relative)
{
    const std::optional<std::string> file = Find(relative);
    return file ? Base::Files::TryRead(*file) : std::nullopt;
}

Base::ConfigText Config(std::string_view relative, const Base::ConfigOptions& options)
{
    // In Latin-1 each byte is a character, so no file content can fail to convert.
    return Base::ConfigText(Base::FromLatin1(TryRead(relative).value_or("")), options);
}

std::shared_ptr<const ExcelBinTable> Table(std::string_view name)
{
    using Tables = std::map<std::string, std::shared_ptr<const ExcelBinTable>, Base::LessIgnoreCase>;
    // Cached gives out its value as const. Behind the pointer the map can still take new tables.
    static Cached<std::unique_ptr<Tables>> tables([] { return std::make_unique<Tables>(); });
    // The entry goes in as null before loading, so a table that failed is remembered too: it is
    // neither tried nor logged again until the folder changes.
    const auto [entry, isNew] = (*tables)->try_emplace(std::string(name));
    if (isNew)
        entry->second = LoadTable(name);
    return entry->second;
}

std::shared_ptr<const GameDataRoot> Data()
{
    // Null is cached as well: a folder that appears later under the same path isn't noticed.
    static Cached<std::shared_ptr<const GameDataRoot>> data([]() -> std::shared_ptr<const GameDataRoot> {
        if (!Base::Files::FolderExists(Folder()))
            return nullptr;
        return std::make_shared<GameDataRoot>(GameData::GameDataPaths{.ClientRoot = Folder()});
    });
    return *data;
}

const GameData::Scenes::SceneInfo* Scene(int32_t scene)
{
    using Scenes = std::shared_ptr<const GameData::Scenes::SceneLibrary>;    // which keeps the data that it belongs to
    static Cached<Scenes> scenes([]() -> Scenes {
        try {
            return Data() ? Scenes(Data(), &Data()->Scenes()) : nullptr;
        } catch (const Base::Error&) {
            return nullptr;
        }
    });
    // The sign is tested before the cast, which would turn -1 into 4294967295.
    return *scenes && scene >= 0 ? (*scenes)->Find(uint32_t(scene)) : nullptr;
}

}
