/*
 * Holds the data of one dungeon as the window shows it, and the functions that compute it. The
 * caller fills an Input, Build turns it into sorted items, and the cards and the detail page read
 * those without going back to the tables. Limits use 255 for none, while computed remainders use
 * -1.
 */
#pragma once

#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::UI {

// FillCard uses the value as an index into its button texts, so the order has to match there.
enum class DgState : int32_t { Open, Done, Locked, Closed };    // done: no entries are left; closed: there were none today

/// A dungeon as its card shows it.
struct DgItem {
    // Being above the usual counts, it also drops out of the std::min in Left by itself.
    static constexpr int32_t NoLimit = 255;

    GameData::Tables::FubenSceneRow Row;
    int32_t Scene = 0, TableIndex = 0, MinLevel = 0, TeamMode = 0, Stars = 0, Seconds = 0;
    std::string Key, Name, ArtKey, Desc;
    bool Known = false;    // to the season
    int32_t Today = 0, Limit = NoLimit, GroupLeft = NoLimit;
    int64_t Fee = 0;
    uint8_t Flags = 0;
    // The table's price, kept when the season replaces Fee.
    int64_t TableFee = 0;
    int32_t Left = -1;    // -1: no limit
    DgState State = DgState::Open;
    std::string Chip;
    bool ChipDone = false;

    // The flags are separate bits: 5 means Vip and NeedsItem without Plat.
    bool Vip() const { return Flags & 1; }
    bool Plat() const { return Flags & 2; }
    bool NeedsItem() const { return Flags & 4; }
    bool SoloOk() const { return TeamMode == 0 || TeamMode == 3; }
    bool TeamOk() const { return TeamMode == 1 || TeamMode == 3; }
};

/// What the modern window of dungeons computes.
namespace ZelkW5DungeonsModel {

using GameData::Tables::FubenSceneRow;

constexpr int32_t None = DgItem::NoLimit;

// The default functions let Build run without text tables: the scene number serves as name and
// FubenLevel as stars.
struct Input {
    std::vector<FubenSceneRow> Rows = {};
    std::map<uint16_t, Protocol::Game::TalvorDungeonRow> Data = {};    // by scene
    int32_t Level = 0;                                                 // 0: not known
    std::function<std::string(const FubenSceneRow&)> NameOf = [](const FubenSceneRow& row) {
        return std::to_string(row.SceneId);
    };
    std::function<std::pair<int32_t, std::string>(const FubenSceneRow&)> InfoOf = [](const FubenSceneRow& row) {
        return std::pair(row.FubenLevel, std::string());
    };    // stars and description
};

// Adds the window's prefix, so "LOCK" looks up "W5.ZINDAN.M.LOCK".
template <typename... Args>
std::string T(std::string_view key, const Args&... args)
{
    return ZelkUiText::T(std::string("W5.ZINDAN.M.").append(key), args...);
}

std::vector<DgItem> Build(const Input& input);
int32_t Left(int32_t today, int32_t limit, int32_t groupLeft);
int32_t TotalLeft(const std::vector<DgItem>& items);    // -1: nothing is counted
// Tab 1 keeps open dungeons, tab 2 those a team can enter, any other number keeps all.
bool InTab(const DgItem& item, int32_t tab);

std::string Chip(int32_t today, int32_t limit);
std::string LockText(int32_t level);
std::string ModeText(int32_t mode, bool lower = false);
std::string Hours(int32_t seconds);
std::string LimitText(int32_t limit);
std::string CleanDesc(std::string_view text);
std::vector<std::string> Rewards(std::string_view description);
const char* RewardIcon(std::string_view phrase);

}

}
