/*
 * Loads scene records from an index file and finds them by id. Load hands each entry to Parse,
 * which reads the fields in file order and insists on using up the payload. The constructor then
 * indexes the finished list, and Find and Get look ids up there.
 */
#include "GameData/Scenes/SceneLibrary.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/Idx/IdxLibrary.h"
#include "Formats/Text/Gbk.h"

namespace Zelk::GameData::Scenes {

using Base::Format;
using Formats::IO::ByteReader;

namespace {

constexpr uint32_t VersionWithType = 6;
// A link of version 0 is just four numbers of four bytes; later versions only add to that.
constexpr int64_t SmallestLink = 16;

std::string ReadText(ByteReader& reader)
{
    const int32_t length = reader.I32();
    // Zero and negative lengths both mean an empty text, with no bytes behind the length.
    if (length <= 0)
        return {};
    reader.CheckCount(length, 1);
    return Formats::Text::Gbk::DecodeCString(reader.Take(length));
}

SceneLink ReadLink(ByteReader& reader)
{
    SceneLink link{.Version = reader.U32(), .RemoteSceneId = reader.U32(), .RemotePin = reader.U32(), .LocalPin = reader.U32()};
    if (link.Version >= 1) {
        const int32_t direction = reader.I32();
        // Directions outside 0 to 3 become -1 instead of failing, so users need to handle just one
        // value for none.
        link.LinkDir = direction >= 0 && direction < SceneLibrary::AzimuthDirCount ? direction : -1;
    }
    if (link.Version >= 2)
        link.NoEntry = reader.Flag32();
    if (link.Version == 3)    // later versions have dropped the number again
        reader.U32();
    return link;
}

}

// Without a folder the search gives npos, and adding 1 wraps to 0, so the whole name is returned.
std::string SceneInfo::MapBaseName() const { return MapFileName.substr(MapFileName.find_last_of("\\/") + 1); }

std::string SceneInfo::ServerMapFileName() const
{
    std::string name = Base::ToLower(MapBaseName());
    // Works on the lowered name, so ".MAP" is found too. A name without the ending comes back
    // merely lowered.
    if (const size_t at = name.find(".map"); at != name.npos)
        name.replace(at, 4, ".smp");
    return name;
}

std::string SceneInfo::ToString() const { return Format("Scene {0} '{1}' → {2}", Id, EntryName, MapFileName); }

SceneLibrary SceneLibrary::Load(const std::filesystem::path& sceneIdxPath)
{
    const auto parse = [](std::string_view data, const auto& entry) { return Parse(data, entry.Id, entry.Name); };
    return SceneLibrary(Formats::Idx::IdxLibrary::Open(sceneIdxPath).ParseAll("Scene.idx", parse));
}

SceneInfo SceneLibrary::Parse(std::string_view payload, uint32_t id, std::string_view entryName)
{
    ByteReader reader(payload);
    SceneInfo scene{.Id = id, .EntryName = std::string(entryName), .Version = reader.U32()};
    if (scene.Version > MaxVersion)
        throw Base::DataFormatError(Format("SSceneAttrib sürümü {0} desteklenmiyor.", scene.Version));
    scene.MapFileName = ReadText(reader);
    scene.Flag = reader.U32();
    scene.ErIndex = ReadText(reader);
    scene.NameTextId = reader.U32();
    scene.DefaultCountryId = reader.I32();

    const int32_t links = reader.I32();
    reader.CheckCount(links, SmallestLink);
    for (int32_t i = 0; i < links; i++)
        scene.Links.push_back(ReadLink(reader));

    scene.ParentSectionId = reader.U32();
    if (scene.Version >= VersionWithType) {
        scene.SceneType = reader.I32();
        scene.ScenePara = reader.U32();
    }
    // Leftover bytes mean that the layout was not understood, so the scene is refused rather than
    // returned half right.
    if (reader.Remaining() != 0)
        throw Base::DataFormatError(Format("SSceneAttrib tam tüketilmedi: {0} bayt kaldı.", reader.Remaining()));
    return scene;
}

SceneLibrary::SceneLibrary(std::vector<SceneInfo> scenes) : _scenes(std::move(scenes))
{
    // try_emplace leaves an existing key alone, so the first scene with an id wins. Positions are
    // stored, which stay valid when the list is moved.
    for (size_t i = 0; i < _scenes.size(); i++)
        _byId.try_emplace(_scenes[i].Id, i);
}

const SceneInfo* SceneLibrary::Find(uint32_t sceneId) const
{
    const auto found = _byId.find(sceneId);
    return found == _byId.end() ? nullptr : &_scenes[found->second];
}

const SceneInfo& SceneLibrary::Get(uint32_t sceneId) const
{
    if (const SceneInfo* scene = Find(sceneId))
        return *scene;
    throw Base::MissingKey(Format("Scene.idx'te {0} kimlikli sahne yok.", sceneId));
}

}
