/*
 * Builds the messages of the guild fight, all under one command with the operation in the first
 * parameter. The score list is written and read through the same ListFields, so that both
 * directions keep one layout.
 */
#include "Protocol/Game/Contest/OccupyMessages.h"

#include "Protocol/Game/World/ScriptMessages.h"

namespace Zelk::Protocol::Game {

void OccupyScoreRow::Fields(ArchiveFields& f)
{
    // The wire order differs from the order of declaration: the numbers come first, then both
    // names.
    f(Profession, Kills, Deaths, Score);
    f.ShortText(Name, UINT8_MAX);
    f.ShortText(CorpsName, UINT8_MAX);
}

namespace OccupyMessages {

using ArchiveExtensions::Pack;

namespace {

// Works for a writer or a reader, whichever the fields were made from. That is why the rows aren't
// const: reading fills them.
void ListFields(ArchiveFields f, std::vector<OccupyScoreRow>& rows)
{
    f.Constant(uint8_t(0));
    f.List<uint16_t>(rows);
}

}

SPackMessage Msg(uint16_t p1, uint16_t p2, uint16_t p3, std::string data)
{
    return {FmiCmd::FMI_STOC_OCCUPY_NPC_MSG, p1, p2, p3, std::move(data)};
}

SPackMessage Public(uint16_t sub, uint16_t p3, const std::vector<uint32_t>& values)
{
    return Msg(OccupyOp::PublicMsg, sub, p3, U32s(values));
}

SPackMessage ScoreList(const std::vector<OccupyScoreRow>& rows)
{
    return Msg(OccupyOp::ScoreList, NoPara, NoPara, ScoreListData(rows));
}

SPackMessage PersonScore(int32_t kills, int32_t deaths, uint16_t score)
{
    // Kills and deaths are cut to one byte, the width they have in OccupyScoreRow, so callers
    // should keep them within 255.
    return Msg(OccupyOp::PersonScore, uint8_t(kills), uint8_t(deaths), Pack(score));
}

SPackMessage StartInfo(uint32_t defender, uint32_t attacker1, uint32_t attacker2, uint32_t attacker3)
{
    return Msg(OccupyOp::StartInfo, NoPara, NoPara, Pack(defender, attacker1, attacker2, attacker3));
}

std::string U32s(const std::vector<uint32_t>& values) { return ScriptMessages::U32s(values); }

// Takes the rows by value because ListFields needs a list it may change, even when writing.
std::string ScoreListData(std::vector<OccupyScoreRow> rows)
{
    ArchiveWriter w;
    ListFields(ArchiveFields(w), rows);
    return std::move(w).ToArray();
}

void ShortName(ArchiveWriter& writer, std::string text) { ArchiveFields(writer).ShortText(text, UINT8_MAX); }

std::vector<OccupyScoreRow> ParseScoreList(std::string_view payload)
{
    ArchiveReader r(payload);
    std::vector<OccupyScoreRow> rows;
    ListFields(ArchiveFields(r), rows);
    return rows;
}

}

}
