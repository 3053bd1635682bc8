/*
 * Turns the entries of the actor library into short records, reading only the head of each
 * payload, and indexes them by id. Load passes ParseHeader to the library and hands the result to
 * the constructor, which fills the list and the index together. Lookups by id go through the
 * index, while the histogram walks the list.
 */
#include "GameData/Actors/ActorCatalog.h"

#include "Base/Format.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/Idx/IdxLibrary.h"
#include "Formats/Text/Gbk.h"

namespace Zelk::GameData::Actors {

namespace {

// What newer records have between their version and the type name.
constexpr uint32_t VersionWithName = 2;
constexpr uint32_t VersionWithNumber = 6;
constexpr uint32_t VersionWithFlags = 30;

// 136 bytes: the version, the optional number or flags, and the field of the type name.
// ParseHeader reads no further, so a field added there must be counted here too.
constexpr int64_t LongestHeader = 4 + 4 + ActorCatalog::TypeNameLength;

}

std::string ActorInfo::ToString() const { return Base::Format("Actor {0} {1} '{2}'", Id, ObjTypeName, EntryName); }

ActorCatalog ActorCatalog::Load(const std::filesystem::path& actorIdxPath)
{
    const auto library = Formats::Idx::IdxLibrary::Open(actorIdxPath);
    const auto parse = [](std::string_view data, const auto& entry) { return ParseHeader(data, entry.Id, entry.Name); };
    return ActorCatalog(library.ParseAll(FileName, parse, LongestHeader));
}

ActorInfo ActorCatalog::ParseHeader(std::string_view payload, uint32_t id, std::string_view entryName)
{
    Formats::IO::ByteReader reader(payload);
    ActorInfo actor{.Id = id, .EntryName = std::string(entryName), .Version = reader.U32()};
    if (actor.Version < VersionWithName) {
        // The oldest records carry a number in place of a name, so 17 becomes "#17".
        actor.ObjTypeName = "#" + std::to_string(reader.I32());
        return actor;
    }
    // Versions 2 to 5 have the name right after the version. From 6 to 29 a number lies in between
    // and is skipped; from 30 on the four bytes there are kept as flags.
    if (actor.Version >= VersionWithFlags)
        actor.Flags = reader.U32();
    else if (actor.Version >= VersionWithNumber)
        reader.I32();
    reader.CheckCount(TypeNameLength, 1);
    actor.ObjTypeName = Formats::Text::Gbk::DecodeCString(reader.Take(TypeNameLength - 1));
    return actor;
}

ActorCatalog::ActorCatalog(std::vector<ActorInfo> actors)
{
    _actors.reserve(actors.size());
    // For an id seen before, try_emplace changes nothing and the actor is dropped. The stored
    // position is the list's size before the push, so index and list must grow together.
    for (ActorInfo& actor : actors)
        if (_byId.try_emplace(actor.Id, _actors.size()).second)
            _actors.push_back(std::move(actor));
}

const ActorInfo* ActorCatalog::Find(uint32_t actorId) const
{
    const auto found = _byId.find(actorId);
    return found == _byId.end() ? nullptr : &_actors[found->second];
}

std::optional<std::string> ActorCatalog::ObjTypeName(uint32_t actorId) const
{
    const ActorInfo* actor = Find(actorId);
    return actor ? std::optional(actor->ObjTypeName) : std::nullopt;
}

std::map<std::string, int32_t> ActorCatalog::TypeHistogram() const
{
    std::map<std::string, int32_t> counts;
    for (const ActorInfo& actor : _actors)
        counts[actor.ObjTypeName]++;
    return counts;
}

}
