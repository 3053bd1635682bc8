/*
 * Writes small archives into a temporary folder and opens them with Zip, which lists, reads and
 * unpacks entries. Damaged input must end in DataFormatError and an absent file or entry in
 * MissingFile. The fixture's File uses the same path for each archive, so a call replaces the file
 * of the one before.
 */
#include "Base/Zip.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "TestData/ZipArchive.h"

#include <gtest/gtest.h>

using namespace Zelk::Base;

namespace {

const std::string Large(3'000'000, 'x');    // several pieces

struct ZipTest : testing::Test {
    std::filesystem::path File(const std::string& bytes) const
    {
        Files::Write(Folder.At() / "a.zip", bytes);
        return Folder.At() / "a.zip";
    }
    Files::TemporaryFolder Folder;
};

}

TEST_F(ZipTest, ListsAndReadsInOrder)
{
    const Zip zip(File(TestData::ZipArchive({{"map/", ""}, {"map/şehir.smp", "town"}, {"large", Large}})));

    std::string names;
    for (const Zip::Entry& entry : zip.Entries())
        names += entry.Name + ":" + std::to_string(entry.Size) + " ";
    EXPECT_EQ(names, "map/:0 map/şehir.smp:4 large:3000000 ");
    EXPECT_TRUE(zip.Has("map/şehir.smp"));
    EXPECT_EQ(zip.Read("map/şehir.smp"), "town");
    EXPECT_TRUE(zip.Read("large") == Large);
    EXPECT_FALSE(zip.Has("şehir.smp"));
    EXPECT_THROW(zip.Read("şehir.smp"), MissingFile);
}

TEST_F(ZipTest, RefusesWhatIsNoArchive)
{
    const std::string good = TestData::ZipArchive({{"a", "text"}});
    EXPECT_THROW(Zip(Folder.At() / "absent.zip"), MissingFile);
    EXPECT_THROW(Zip(File("")), DataFormatError);
    EXPECT_THROW(Zip(File("plain text")), DataFormatError);
    // A zip keeps its directory at the end, so the first half of an archive has none.
    EXPECT_THROW(Zip(File(good.substr(0, good.size() / 2))), DataFormatError);
}

TEST_F(ZipTest, RefusesDamagedEntries)
{
    const std::string good = TestData::ZipArchive({{"a", std::string(1000, 'x')}});
    // Finds the entry's record in the central directory: its checksum begins at 16 and its
    // unpacked size at 24, low byte first. The size 1000 is 0x03E8, so changing byte 25 makes it
    // 0x7FE8 (32744) or 0x00E8 (232). Offset 31 lies past the local header's 30 bytes and the
    // one-letter name.
    const size_t directory = good.find("PK\1\2");
    const struct { const char* what; size_t at; char value; } cases[] = {
        {"checksum", directory + 16, '\x55'},
        {"shorter than it says", directory + 25, '\x7F'},
        {"longer than it says", directory + 25, '\0'},
        {"content", 31, '\xFF'},
    };
    for (const auto& c : cases) {
        std::string bad = good;
        // Makes sure that the byte really changes, or the case would read a good archive.
        ASSERT_NE(bad[c.at], c.value) << c.what;
        bad[c.at] = c.value;
        EXPECT_THROW(Zip(File(bad)).Read("a"), DataFormatError) << c.what;
    }
}

TEST_F(ZipTest, UnpacksWhatHasAPlace)
{
    const Zip zip(File(TestData::ZipArchive({{"map/", ""}, {"map/a", "new"}, {"other", "x"}, {"map/../../b", "y"}, {"map/deep/c", Large}})));
    const Files::Path folder = Folder.At() / "out";
    Files::Write(folder / "a", "what was here before");
    // The callback chooses each entry's target, and nullopt leaves the entry out. "map/a" and
    // "map/deep/c" make 2 files and 3 + 3,000,000 bytes; the folder entry and the name that climbs
    // out with ".." are not counted.
    const auto [files, bytes] = zip.Unpack([&](const std::string& name) -> std::optional<Files::Path> {
        return name.starts_with("map/") ? Files::Below(folder, name.substr(4)) : std::nullopt;
    });
    EXPECT_EQ(files, 2);
    EXPECT_EQ(bytes, 3'000'003);
    EXPECT_EQ(Files::Read(folder / "a"), "new");
    EXPECT_TRUE(Files::Read(folder / "deep" / "c") == Large);
    EXPECT_FALSE(Files::Exists(Folder.At() / "b"));
}
