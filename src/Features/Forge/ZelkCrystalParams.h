#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

namespace Zelk::Ztl {

/// A recipe of three materials, or the upgrade of the crystal `Material0`. Rates count 10,000 for a percent.
struct ZelkSmeltRow {
    static constexpr int64_t NoMoney = 0xFFFFFFFF;

    int32_t Material0 = -1, Material1 = -1, Material2 = -1;    // -1: any
    int32_t StoneGroup = -1;                                   // the group of additives; for an upgrade: the stone
    int32_t StoneGroupEx = -1;                                 // the bound stone of an upgrade
    int32_t Rate = 100, Product = -1;
    int64_t Money = NoMoney;
    bool MustConsumeStone = false;
    int32_t FailDestroy0Rate = 0, FailDestroy1Rate = 0, FailDestroy2Rate = 0, FailDestroyStoneRate = 0;
    int32_t FailItem = 0, StoneGroupNum = 0, StoneGroupExNum = 0;

    int64_t Cost() const { return Money == NoMoney ? 0 : Money; }
    std::string ToString() const;
};

/// The infusion of a crystal.
struct ZelkZhuLingRow {
    int32_t Id = -1, ConsumeItem = -1, ConsumeNum = -1, Money = -1, Rate = -1, Succeed = -1, Lost = -1;

    std::string ToString() const;
};

/// The tables of crystals and of composing soul stones. A cell that is empty is -1, a row that isn't there null.
struct ZelkCrystalParams {
    static constexpr int32_t Percent = 10000;

    struct Group {
        int32_t Type = -1;
        std::vector<std::pair<int32_t, int32_t>> Stones = {};    // with their values
    };

    std::vector<ZelkSmeltRow> Rows;
    std::unordered_map<int32_t, Group> Groups;
    std::unordered_map<int32_t, ZelkZhuLingRow> ZhuLing;
    std::unordered_map<int32_t, int32_t> GemLevel;
    std::string Source = "varsayılan";

    static ZelkCrystalParams Load(const std::string& clientRoot);    // never throws
    static int32_t UpRate(int32_t tableRate);                        // in percent

    int32_t LevelOf(int32_t id) const;    // 0: none
    int32_t AppendType(int32_t group) const;
    int32_t AppendValue(int32_t group, int32_t id) const;
    bool StoneInGroup(int32_t group, int32_t stone) const;

    const ZelkSmeltRow* FindCompose(int32_t m0, int32_t m1, int32_t m2, int32_t stone) const;    // empty cells fit any
    bool ComposeEnough(int32_t m0, int32_t m1, int32_t m2, int32_t stone) const;                 // some row has all it asks for
    bool HasCompose(int32_t m0, int32_t m1, int32_t m2, int32_t stone) const;    // some row could still come of it
    int32_t ComposeRate(const ZelkSmeltRow& row, int32_t stone) const;           // in percent, with the additive
    const ZelkSmeltRow* FindUpdate(int32_t id) const;
    const ZelkZhuLingRow* FindZhuLing(int32_t id) const;

private:
    enum class Search { Find, Enough, Has };
    const ZelkSmeltRow* First(Search search, int32_t m0, int32_t m1, int32_t m2, int32_t stone) const;
    const std::pair<int32_t, int32_t>* Additive(int32_t group, int32_t id) const;
};

}
