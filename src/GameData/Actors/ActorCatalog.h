#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Actors {

/// What kind of object an actor id stands for.
struct ActorInfo {
    uint32_t Id = 0;
    std::string EntryName;
    uint32_t Version = 0;
    uint32_t Flags = 0;
    std::string ObjTypeName;

    std::string ToString() const;
};

/// The actors that the server may create (`Actor.idx`). Never changes; safe to read from any thread.
class ActorCatalog {
public:
    static constexpr const char* FileName = "Actor.idx";
    static constexpr int64_t TypeNameLength = 128;

    static ActorCatalog Load(const std::filesystem::path& actorIdxPath);
    static ActorInfo ParseHeader(std::string_view payload, uint32_t id, std::string_view entryName);
    explicit ActorCatalog(std::vector<ActorInfo> actors);    // of actors with one id, the first stays

    const std::vector<ActorInfo>& Actors() const { return _actors; }    // in library order
    int32_t Count() const { return int32_t(_actors.size()); }
    bool Exists(uint32_t actorId) const { return Find(actorId) != nullptr; }
    const ActorInfo* Find(uint32_t actorId) const;    // null when there is none
    std::optional<std::string> ObjTypeName(uint32_t actorId) const;
    std::map<std::string, int32_t> TypeHistogram() const;    // how many actors each type name has

private:
    std::vector<ActorInfo> _actors;
    std::unordered_map<uint32_t, size_t> _byId;
};

}
