#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::GameData::Maps {
class GameMap;
}

namespace Zelk::GameData::Scenes {
class SceneLibrary;
}

namespace Server {

/// An NPC or a monster as the tables know it.
struct Kind {
    uint32_t ExcelId = 0;
    uint32_t ActorId = 0;    // its model
    std::string Name;
    int32_t Level = 1;
    float Hp = 100;
    bool Fights = false;          // a monster
    std::string Key = {};         // by which game masters call it
    int32_t Side = 0;             // 1: everybody's friend, -1: nobody's
    bool AttacksFirst = false;    // whoever comes near
    float Scale = 1;              // of its model
    bool Stands = false;          // never leaves its place
};

/// Where one of them stands.
struct Spot {
    uint8_t Scene = 0;
    uint32_t ExcelId = 0;
    float X = 0, Z = 0;
    bool operator==(const Spot&) const = default;
};

struct SceneStart {
    uint8_t Scene = 0;
    float X = 0, Z = 0;    // where players come in, and come back to life
};

/// Who steps into it stands in another scene.
struct Gate {
    SceneStart From, To;
};

struct ItemKind {
    uint32_t ExcelId = 0;
    std::string Name;
    int32_t MaxStack = 1;
    uint32_t ShapeId = 0xFFFFFFFF;    // as others see it worn
    int32_t Price = 1;
    float Worth = 1;            // of one, to a merchant
    bool StarsCount = false;    // a merchant pays more for a star
    float Heals = 0, Mana = 0;
    int32_t WearMax = -1;                                   // -1: it doesn't wear out
    int32_t Star = 0, NeedLevel = 0;                        // negative: for those below it
    int32_t NeedProfession = 0;                             // a bit for each; 0: any
    int32_t NeedSex = -1;                                   // -1: any
    int32_t DealFlags = 0;                                  // what can't be done with it
    int32_t WaitSeconds = 0;                                // between two uses
    int32_t Suit = 0;                                       // those of one suit wait together; 0: of none
    std::vector<std::pair<int32_t, float>> Effects = {};    // and their values
};

struct Good {
    int32_t Row = 0;
    int32_t Page = 0;
    uint32_t ItemId = 0;
};

/// What the world is made of: the tables of a client data directory, or a few built-in rows that say the same.
class Catalog {
public:
    explicit Catalog(const std::filesystem::path& clientRoot = {});

    std::filesystem::path Root;        // of the client data, for areas that read tables of their own; empty: none
    std::string Trouble;               // why that can't be read, in a sentence
    std::map<uint32_t, Kind> Kinds;    // by table id
    std::vector<Spot> Spots;
    std::vector<SceneStart> Starts;    // the first is where new characters begin
    std::vector<Gate> Gates;
    std::map<uint32_t, ItemKind> Items;
    std::map<uint32_t, std::vector<Good>> Shops;    // by group
    std::map<int32_t, int64_t> ExpToReach;          // by level
    int32_t LevelLimit = 49;
    int32_t SecondsOfDeath = 120;    // until one revives by oneself, as clients count down

    int64_t LeastExp(int32_t level) const;    // of whoever has it
    const Kind* FindKind(uint32_t excelId) const;
    const Kind* FindKind(std::string_view idKeyOrName) const;
    ItemKind ItemOf(uint32_t excelId) const;    // any id has one
    std::optional<SceneStart> StartOf(int32_t scene) const;
    const Zelk::GameData::Maps::GameMap* MapOf(int32_t scene) const;                            // null: none
    const Gate* GateAt(int32_t scene, float x, float z) const;                                  // null: none
    int32_t Number(const char* table, int32_t keyColumn, int32_t key, int32_t column) const;    // 0: no such row
    bool CanWalk(int32_t scene, float fromX, float fromZ, float toX, float toZ) const;          // anywhere without a map

private:
    void AddBuiltIn();
    void Read(const std::filesystem::path& clientRoot);
    void JoinGates(const Zelk::GameData::Scenes::SceneLibrary& scenes);
    std::optional<SceneStart> Pin(uint32_t scene, uint32_t id) const;

    std::map<int32_t, std::shared_ptr<const Zelk::GameData::Maps::GameMap>> _maps;    // by scene
};

}
