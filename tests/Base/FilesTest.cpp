/*
 * Checks reading and writing on files in temporary folders, with the errors that failures must
 * raise, and which relative paths stay inside a folder. Writes are held to replacing a file whole
 * or not at all, and to leaving nothing else behind.
 */
#include "Base/Files.h"

#include "Base/Errors.h"
#include "TestData/FullDisk.h"

#include <gtest/gtest.h>

#include <iterator>

namespace Files = Zelk::Base::Files;
using namespace Zelk::Base;

namespace {

std::ptrdiff_t FilesIn(const Files::Path& folder)
{
    return std::distance(std::filesystem::directory_iterator(folder), {});
}

}

TEST(Files, WritesReplaceTheWholeFileAndMakeFolders)
{
    const Files::TemporaryFolder folder;
    const Files::Path file = folder.At() / "a" / "b" / "ayar.cfg";
    // The length is given because the first byte is zero. The longer text is written first, so
    // that a tail left over from it would show.
    const std::string bytes("\0\xFF\r\n", 4);

    Files::Write(file, "much longer than what follows");
    Files::Write(file, bytes);
    EXPECT_EQ(Files::Read(file), bytes);
    Files::Write(file, "");
    EXPECT_EQ(Files::Read(file), "");
    EXPECT_EQ(FilesIn(file.parent_path()), 1) << "a temporary file was left";
}

TEST(Files, AFullDiskLeavesTheOldFile)
{
    const Files::TemporaryFolder folder;
    const Files::Path file = folder.At() / "ayar.cfg";
    Files::Write(file, "old");
    try {
        // full lives only in the try block, so it is gone before the checks further down.
        const TestData::FullDisk full(1000);
        Files::Write(file, std::string(5000, 'x'));
        FAIL() << "nothing was reported";
    } catch (const IoError& error) {
        EXPECT_NE(std::string(error.what()).find(file.string()), std::string::npos) << error.what();
    }
    EXPECT_EQ(Files::Read(file), "old");
    EXPECT_EQ(FilesIn(folder.At()), 1) << "a temporary file was left";
}

TEST(Files, WhatCannotBeReadOrWrittenIsNamed)
{
    const Files::TemporaryFolder folder;
    Files::Write(folder.At() / "file", "x");

    EXPECT_THROW(Files::Read(folder.At() / "absent"), MissingFile);
    // A path that goes through a file counts as missing when read, but as an IoError when written.
    EXPECT_THROW(Files::Read(folder.At() / "file" / "below"), MissingFile);
    EXPECT_THROW(Files::Read(folder.At()), IoError);
    EXPECT_THROW(Files::Reader(folder.At()), IoError);
    EXPECT_THROW(Files::Write(folder.At() / "file" / "below", "x"), IoError);
    EXPECT_EQ(Files::TryRead(folder.At() / "absent"), std::nullopt);
    try {
        Files::Read(folder.At() / "absent");
    } catch (const MissingFile& error) {
        EXPECT_EQ(error.what(), "can't open " + (folder.At() / "absent").string() + ": No such file or directory");
    }
}

TEST(Files, TextLosesItsMark)
{
    const Files::TemporaryFolder folder;
    Files::Write(folder.At() / "marked", "\xEF\xBB\xBFğ");
    Files::Write(folder.At() / "plain", "ğ");
    EXPECT_EQ(Files::ReadText(folder.At() / "marked"), "ğ");
    EXPECT_EQ(Files::ReadText(folder.At() / "plain"), "ğ");
}

TEST(Files, AReaderChecksItsPiecesFirst)
{
    const Files::TemporaryFolder folder;
    Files::Write(folder.At() / "pack.idx", "0123456789");
    const Files::Reader reader(folder.At() / "pack.idx");

    EXPECT_EQ(reader.Size(), 10);
    EXPECT_EQ(reader.Read(3, 4), "3456");
    EXPECT_EQ(reader.Read(10, 0), "");
    // Reading nothing at offset 10, the end, is allowed; at 11 it is not. 3 + 8 is one past the
    // end, and 1 + INT64_MAX would overflow if offset and count were simply added.
    const struct { int64_t offset, count; } outside[] = {{3, 8}, {11, 0}, {-1, 2}, {0, -1}, {1, INT64_MAX}, {INT64_MAX, INT64_MAX}};
    for (const auto& each : outside)
        EXPECT_THROW(reader.Read(each.offset, each.count), EndOfData) << each.offset << " " << each.count;

    std::filesystem::resize_file(folder.At() / "pack.idx", 5);
    // With 5 bytes left only two of the four are there, and a short piece must not pass for a
    // whole one.
    EXPECT_THROW(reader.Read(3, 4), EndOfData) << "cut by someone else";
}

TEST(Files, NamesFromOutsideStayBelowTheFolder)
{
    // Inside means strictly below, so "map/..", the folder itself, is refused. Backslashes
    // separate too, while "..a" is a plain name. The zero byte is part of the view because its
    // length is given; file calls would stop at it and see "map/..".
    const struct { std::string_view relative; bool inside; } cases[] = {
        {"map/a.smp", true},
        {"map/../a.smp", true},
        {"..a", true},
        {"", false},
        {".", false},
        {"map/..", false},
        {"/etc/passwd", false},
        {"../a", false},
        {"map/../../a", false},
        {"..\\a", false},
        {"map\\..\\..\\a", false},
        {{"map/..\0x", 9}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Files::Below("/data", c.relative).has_value(), c.inside) << c.relative;
    EXPECT_EQ(Files::Below("/data", "map/a.smp"), "/data/map/a.smp");
}
