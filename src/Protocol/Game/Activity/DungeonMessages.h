/*
 * Declares the requests, answers and server messages around entering a dungeon. EntryRequest comes
 * from a client; when a team is to enter, Ask carries an AskInfo to a member, and the Answer
 * brings the same kind of record back behind a yes or no. FbInfoEntry is the row of the list that
 * tells cooldowns and counts.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/HPackChain.h"

/// Entering dungeons: the day's counts, the question to a team, countdowns and errors.
namespace Zelk::Protocol::Game::DungeonMessages {

constexpr uint16_t None = NoPara;
constexpr uint16_t EntryOk = 0, EntryError = 2;
// These share one command and stand in its first parameter. The receiver must look there before it
// reads the data, whose layout differs.
constexpr uint16_t InfoInitList = 0, InfoCountReset = 3, InfoAsk = 5;

struct EntryRequest {
    uint16_t Op = 0;
    uint32_t TableIndex = 0, SceneId = 0;

    static std::optional<EntryRequest> Parse(const HPackMessage& m);
};

// The order of fields is that on the wire, and ReadFbInfoList fills them by position.
struct FbInfoEntry {
    uint32_t CoolSeconds = 0, Scene = 0;
    uint8_t Count = 0;    // entries today

    bool operator==(const FbInfoEntry&) const = default;
};

/// The leader of a team wants to enter, and each member is asked.
struct AskInfo : FeatureRecord<AskInfo> {
    int32_t TeamId = 0, AskId = 0, SceneId = 0;
    std::string Name;

    void Fields(ArchiveFields& f);
};

struct Answer {
    bool Accept = false;
    AskInfo Info;

    static std::string Data(bool accept, const AskInfo& info);
    // None when the data ends too early.
    static std::optional<Answer> Parse(const HPackMessage& m);
};

std::string U32(uint32_t value);
// Four bytes, just the length that EntryRequest::Parse demands.
inline std::string EntryData(uint32_t scene) { return U32(scene); }
std::vector<FbInfoEntry> ReadFbInfoList(std::string_view payload);    // throws ArchiveUnderflowException

// What the server says.
SPackMessage EntryResult(std::optional<uint16_t> error = {}, std::optional<uint32_t> scene = {});
SPackMessage FbInfoList(const std::vector<FbInfoEntry>& entries);
SPackMessage FbInfo(uint16_t type, uint16_t count, uint32_t phy);
SPackMessage CountReset();
SPackMessage Ask(const AskInfo& info);
SPackMessage StartCountdown(int64_t startUnix, uint32_t leftSeconds, uint32_t phy);
SPackMessage KillCountdown(uint32_t phy);
SPackMessage ChangeSceneFailed(uint32_t phy, uint32_t grp);
SPackMessage Error(uint16_t code, uint32_t phy);
// None for other types.
std::optional<SPackMessage> PublicText(std::string_view text, uint16_t pos, uint32_t msgType);    // types 0 to 3
SPackMessage DangerPanel(uint32_t pic, uint32_t text, uint32_t effect);

}
