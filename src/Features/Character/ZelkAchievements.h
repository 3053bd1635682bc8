#pragma once

#include "Game/Modules/ZelkModule.h"

#include <array>
#include <span>
#include <unordered_map>

namespace Zelk::GameData::Tables {
class ExcelBinTable;
}

namespace Zelk::Achievements {

struct AchievementRow {
    int32_t Id = 0, NameId = -1, Icon = -1, Type = -1;
    int32_t Condition = -1;    // below 0: it is open from the start
    int32_t DescId = -1;
    std::array<int32_t, 5> Target{-1, -1, -1, -1, -1};    // -1: nothing is counted there
    int32_t Point = 0;
    int32_t Order = 0;    // in the file

    static AchievementRow Read(const GameData::Tables::ExcelBinTable& table, int32_t row);
};

struct AchievementState {
    int32_t Id = 0;
    bool Done = false;
    std::array<int32_t, 5> Progress{};
    int64_t Time = 0;    // when it was done
};

/// How far the player has come with each achievement, and the points for them.
class ZelkAchievements : public Systems::ZelkModule {
public:
    using RatingRows = std::vector<std::pair<int32_t, int32_t>>;    // the least points, and a text

    static constexpr const char *FileName = "Achievement.bin", *RatingFileName = "AchievementTxt.bin";
    static constexpr std::array<int32_t, 5> TabTypes = {1, 2, 3, 4, 5};
    static constexpr std::array<int32_t, 6> OverviewTypes = {1, 2, 3, 4, 5, 0};

    explicit ZelkAchievements(Systems::ZelkLink& link);
    ~ZelkAchievements() override;
    static ZelkAchievements* For(Systems::ZelkLink* link);    // made on first use; it ends with the link
    static ZelkAchievements* Main();

    // The tables. Rows are good until they are replaced.
    static inline std::string TablesDir;
    static inline std::optional<std::string> TableError;
    static const std::vector<AchievementRow>& Rows();
    static const RatingRows& Rating();
    static void SetTables(std::optional<std::vector<AchievementRow>> rows, RatingRows rating);    // no rows: read them again
    static const AchievementRow* Row(int32_t id);
    static int32_t RatingText(int32_t points);    // -1: none

    static std::vector<AchievementState> Parse(std::string_view data);
    static std::string Build(std::span<const AchievementState> records);

    int32_t ServerPoints = -1, Updates = 0;
    bool ListReceived = false;
    std::vector<int32_t> PendingHint;    // done since the player last looked

    Base::Event<> Changed, GuideRequested;
    Base::Event<int32_t> Fulfilled;

    const AchievementState* State(int32_t id) const;
    bool Done(int32_t id) const { return State(id) && State(id)->Done; }
    bool Unlocked(const AchievementRow& row) const { return row.Condition < 0 || State(row.Id); }
    int32_t Points() const;
    std::vector<const AchievementRow*> OfType(int32_t type) const;    // the done ones, newest first; open ones; locked ones
    std::pair<int32_t, int32_t> Count(int32_t type) const;            // done, all
    std::vector<const AchievementRow*> Recent(size_t n) const;
    std::string Description(const AchievementRow& row) const;    // a game text

    void Feed(uint16_t cmd, int32_t para1, std::string_view data);
    void FeedInitData(std::string_view data);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void Fulfil(const AchievementRow& row, const AchievementState& record);

    std::unordered_map<int32_t, AchievementState> _state;
};

}
