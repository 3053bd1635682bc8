/*
 * Parses the input as a table of strings and looks up sixteen ids, present or not.
 */
#include "Fuzz/Fuzz.h"
#include "GameData/Tables/ExcelRecordTable.h"
#include "TestData/ByteWriter.h"

using TestData::ByteWriter;
using Table = Zelk::GameData::Tables::ExcelRecordTable<std::string>;

std::vector<std::string> Fuzz::Seeds()
{
    ByteWriter indexed, plain;
    indexed.U32s({2, 0, 1}).U32s({1, 7, 1024, 2, 0, 1}).U32(2).U32(3).Raw("abc").U32(2).Raw("de");
    plain.U32s({0, 0, 1}).U32(4).Raw("abcd");
    return {indexed.Bytes, plain.Bytes};
}

void Fuzz::Run(std::string_view input)
{
    // The first function reads a record as a string with its length in front; the second turns it
    // into a number, its length, so "abc" gives 3.
    const Table table = Table::Parse(
        input, [](auto& reader) { return reader.LStr(); }, [](const std::string& text) { return uint32_t(text.size()); });
    for (uint32_t id = 0; id < 16; id++)
        table.Find(id);
}
