/*
 * Finds the map name for a scene from two sources, the scene index in the client's folder and a
 * packaged text table. MapFor asks both, prefers the index, and uses the table when the index has
 * no answer or throws. Both are held in function statics, so later calls reuse what was read.
 */
#include "Game/Map/ZelkSceneMaps.h"

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "GameData/Scenes/SceneLibrary.h"

namespace Zelk::Game {

namespace {

using Engine::Assets::TextFile;

ZelkSceneMaps::MapTable ReadTable(const TextFile& file)
{
    ZelkSceneMaps::MapTable table;
    // Rows whose first column is no number, or that have no second column, are skipped.
    for (const Base::TextRow& row : Base::TextTable(file.Text))
        if (const auto scene = row.Int(0); scene && row.Count() >= 2)
            table.emplace_back(*scene, Base::Trim(row.Text(1)));
    return table;
}

std::optional<std::string> FromTable(int32_t sceneId)
{
    // Goes through in table order, so the first of several rows for one scene wins.
    for (const auto& [scene, map] : ZelkSceneMaps::Table())
        if (scene == sceneId)
            return map;
    return std::nullopt;
}

std::optional<std::string> FromIndex(int32_t sceneId, const std::string& clientRoot)
{
    const auto* index = ZelkSceneMaps::Library(clientRoot);
    const auto* scene = index ? index->Find(uint32_t(sceneId)) : nullptr;
    if (!scene)
        return std::nullopt;
    const std::string name = scene->MapBaseName();
    // Only the last extension goes: "a.b.c" gives "a.b". Without a dot, rfind returns npos and the
    // whole name stays.
    return name.substr(0, name.rfind('.'));
}

}

const ZelkSceneMaps::MapTable& ZelkSceneMaps::Table()
{
    static std::shared_ptr<TextFile> source;
    static MapTable table;
    // Rows are parsed again only when the asset system hands out another file object. Holding the
    // old one keeps its address from being reused, which would hide the change.
    if (const auto file = Engine::Assets::Load<TextFile>("Zelk/scene_maps"); file != source) {
        source = file;
        table = file ? ReadTable(*file) : MapTable();
    }
    return table;
}

const GameData::Scenes::SceneLibrary* ZelkSceneMaps::Library(const std::string& clientRoot)
{
    static std::optional<GameData::Scenes::SceneLibrary> library;
    static std::string libraryRoot;
    // Another root drops the library, and pointers handed out before end with it.
    if (libraryRoot != clientRoot)
        library.reset();
    if (!library && !clientRoot.empty())
        if (const auto file = Formats::IO::InAnyCase(clientRoot, "profile/Scene.idx"); Base::Files::Exists(file)) {
            library = GameData::Scenes::SceneLibrary::Load(file);
            // Set only after a successful load, so after a throw or a missing file the next call
            // tries again.
            libraryRoot = clientRoot;
        }
    return library ? &*library : nullptr;
}

ZelkSceneMaps::Answer ZelkSceneMaps::MapFor(int32_t sceneId, const std::string& clientRoot)
{
    Answer answer;
    try {
        answer.Map = FromIndex(sceneId, clientRoot);
    } catch (...) {
        // Map is still empty here, so the table gets its turn below and this warning survives.
        answer.Warning = "Scene.idx okunamadı: " + Base::Message(std::current_exception());
    }
    const std::optional<std::string> other = FromTable(sceneId);
    if (answer.Map) {
        answer.Source = "Scene.idx (Zelk.GameData)";
        if (other && !Base::EqualsIgnoreCase(*other, *answer.Map))
            answer.Warning = Base::Format("Scene.idx '{0}' ≠ map.json tablosu '{1}'", *answer.Map, *other);
    } else if (other) {
        answer.Map = other;
        answer.Source = "map.json tablosu (Resources)";
    }
    return answer;
}

}
