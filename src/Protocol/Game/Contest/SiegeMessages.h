#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

#include <array>

namespace Zelk::Protocol::Game {

namespace SiegeOp {
// The server's.
constexpr uint16_t UiPic = 0, TextMsg = 1, UpdateCityInfo = 2, OccupyResult = 3, CorpsInfoResult = 4, OccupyInfoResult = 5;
constexpr uint16_t CorpsNameResult = 6;
// The client's.
constexpr uint16_t RefreshCityInfo = 7, CorpsInfo = 8, OccupyInfo = 9, ReturnCity = 10, ReturnAllCorpsName = 11;
// The pictures of UiPic.
constexpr uint16_t UiCountdown = 0, UiCorpsLeader = 1, UiDestroyGateAttack = 2, UiDestroyGateDefence = 3, UiVictory = 4;
constexpr uint16_t UiLose = 5, UiCountdownClose = 6;
}

/// Names of a fixed width: 19 units are written at most, 20 read.
namespace SiegeWire {
constexpr size_t NameBytes = 40;
constexpr uint32_t Nobody = UINT32_MAX;

void Name(std::span<char> destination, std::string_view text);
std::string ReadName(std::string_view source);
std::string NameBuffer(std::string_view text);
}

/// The guild that owns a city, and its leader.
struct SiegeKingInfo : FeatureRecord<SiegeKingInfo> {
    static constexpr size_t Size = 104, NameChars = 20;

    uint32_t KingId = SiegeWire::Nobody, KingProfession = 0;
    std::string KingName = {}, CorpsName = {};
    uint32_t CorpsLevel = 0, MemberNum = 0, CorpsId = SiegeWire::Nobody, Activity = 0;
    void Fields(ArchiveFields& f);

    std::string ToBytes() const { return ToArray(); }
    static std::optional<SiegeKingInfo> Parse(std::string_view bytes);    // none unless it has the size
};

/// How the siege of a city ended. Of the four guilds, the first is the defender.
struct SiegeResultInfo : FeatureRecord<SiegeResultInfo> {
    static constexpr size_t Size = 600, Sides = 4;
    using Numbers = std::array<uint32_t, Sides>;
    static constexpr Numbers NoIds = {SiegeWire::Nobody, SiegeWire::Nobody, SiegeWire::Nobody, SiegeWire::Nobody};

    uint32_t SceneId = SiegeWire::Nobody, VictoryCorps = SiegeWire::Nobody, DefenceCorps = SiegeWire::Nobody;
    Numbers Corps = NoIds, Point = {}, Kill = {}, Beachhead = {}, Mvp = NoIds, Money = {};
    int64_t UpdateTime = 0;
    std::array<std::string, Sides> KingName = {}, CorpsName = {}, MvpName = {};
    std::array<uint8_t, Sides> KingProfession = {};
    void Fields(ArchiveFields& f);

    std::string ToBytes() const { return ToArray(); }
    static std::optional<SiegeResultInfo> Parse(std::string_view bytes);    // none unless it has the size
};

namespace SiegeMessages {

struct Attacked {
    int32_t Scene = 0;
    uint32_t DefenceCorps = SiegeWire::Nobody;
};

SPackMessage Countdown(uint16_t phase, uint32_t seconds);
SPackMessage Ui(uint16_t kind);
SPackMessage LeaderInfo(const SiegeKingInfo& king);
SPackMessage Result(int32_t scene, int32_t version, const SiegeResultInfo* result);    // null: the one that the client holds
SPackMessage CorpsInfo(int32_t weeks, int32_t cityType, const SiegeKingInfo* king);    // null: nobody owns the city
SPackMessage OccupyInfo(const std::vector<Attacked>& cities);
SPackMessage CorpsName(int32_t scene, std::string_view name);

struct Request {
    uint16_t Sub = 0, Scene = 0, Version = 0;
};
void Add(HPackChainWriter& chain, uint16_t sub, uint16_t scene, uint16_t version);
Request Parse(const HPackMessage& m);

}

/// Gates and other buildings that a script changes.
namespace BuildingStateMessages {

constexpr uint16_t UpdateBuildingState = 0;
constexpr int32_t AniAutoStop = 0;
constexpr size_t DataSize = 14;

struct Building {
    uint32_t ScriptId = 0;
    int32_t State = 0, AniMode = AniAutoStop;
    bool Erase = false;    // its cells block no longer
    bool operator==(const Building&) const = default;
};

std::string Data(uint32_t scriptId, int32_t state, int32_t aniMode, bool eraseGrid);
SPackMessage Update(uint16_t scenePhy, uint16_t sceneGrp, uint32_t scriptId, int32_t state, int32_t aniMode, bool eraseGrid);
std::optional<Building> Parse(std::string_view block);

}

}
