#pragma once

#include "Base/DateTime.h"
#include "GameData/Tables/ActivityTable.h"
#include "Protocol/Game/Season/TalvorMessages.h"

/// The rows of the activity table, with the times that a season's calendar gives to two groups of them.
namespace Zelk::UI::ZelkW5ActivityServerTimes {

using GameData::Tables::ActivityRow;
using GameData::Tables::ActivityTable;
using InfoPtr = std::shared_ptr<const Protocol::Game::TalvorEventsInfo>;

constexpr std::pair<int32_t, uint8_t> Map[] = {{125, 1}, {148, 2}};    // a group, and the kind of season activity that feeds it

inline std::function<InfoPtr()> InfoHook;
InfoPtr Info();    // null without a season

std::vector<ActivityRow> Rows(const ActivityTable* table, const InfoPtr& info = Info());
std::vector<ActivityRow> RowsOn(Base::DateTime now);    // today's of the client's table, and what still runs since yesterday
int32_t SourceOf(int32_t id);                           // the table's row that a row was made from
int32_t Hm(int32_t minuteOfDay);                        // 75 is 115

/// A description with the season's times in place of the table's.
std::string Desc(const ActivityTable* table, const ActivityRow& row, const std::string& text,
                 const std::vector<ActivityRow>* rows = nullptr);

}
