/*
 * Checks how a library of entries is opened, searched and read, both when the data is packed in
 * the file and when it lies in loose files on disk. Each test builds the bytes with IdxFile, opens
 * them from memory or from a temporary folder, and compares entries, statuses or the full text of
 * an error. The expected offsets all follow from one layout: a header of 1160 bytes, then 196
 * bytes for each entry, then the packed data. A change to that layout or to the wording of an
 * error therefore shows up here as changed numbers or texts.
 */
#include "Formats/Idx/IdxLibrary.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "TestData/ErrorOf.h"
#include "TestData/IdxFile.h"

#include <gtest/gtest.h>

#include <sstream>

using TestData::ErrorOf;
using TestData::IdxFile;
using namespace Zelk::Formats::Idx;
namespace Files = Zelk::Base::Files;

namespace {

/// A library in memory.
struct Memory {
    explicit Memory(const IdxFile& file) : Memory(file.Bytes()) {}
    explicit Memory(const std::string& bytes) : Stream(bytes), Library(IdxLibrary::Open(Stream)) {}

    // Must stay declared before Library: members are built in order of declaration, and Library is
    // opened on this stream.
    std::istringstream Stream;
    IdxLibrary Library;
};

}

TEST(IdxLibrary, ListsAndReadsAPackedLibrary)
{
    // Names are GBK bytes: C4 E3 is 你. The name of 128 letters comes back with 127, and id 7
    // appears twice on purpose.
    const IdxFile file{{7, "\xC4\xE3.dat", "first"}, {8, std::string(128, 'n'), ""}, {7, "second", "2"}};
    // Binding the reference to a member of the temporary keeps the whole Memory alive until the
    // end of the test, its stream included.
    const IdxLibrary& library = Memory(file).Library;
    ASSERT_EQ(library.Entries().size(), 3u);
    EXPECT_EQ(library.Header().CustomFlags, 5u);
    EXPECT_EQ(library.Entries()[0].Name, "你.dat");
    EXPECT_EQ(library.Entries()[0].RawName, "\xC4\xE3.dat");
    EXPECT_EQ(library.Entries()[1].Name, std::string(127, 'n'));
    // The table ends at 1160 + 3 * 196 = 1748; the 5 bytes of "first" and none of the second entry
    // put this data at 1753.
    EXPECT_EQ(library.Entries()[2].ToString(), "#2 id=7 size=1 off=1753 'second'");
    // Only the second use of id 7 counts as a duplicate, and FindById gives the first entry that
    // has the id.
    EXPECT_EQ(library.DuplicateIdCount(), 1);
    EXPECT_EQ(library.FindById(7), &library.Entries()[0]);
    EXPECT_EQ(library.FindById(9), nullptr);
    EXPECT_EQ(library.FindByName("SECOND", Zelk::Base::EqualsIgnoreCase).size(), 1u);
    EXPECT_EQ(library.FindByName("SECOND", std::equal_to<>()).size(), 0u);
}

TEST(IdxLibrary, CopiesTheDataOfEachEntry)
{
    const std::string large(3'000'000, 'x');
    // The data starts at 1160 + 5 * 196 = 2140. "shared" has no bytes of its own but points to
    // 2141 with a length of 3, so it reads "irs" out of "first".
    IdxFile file{
        {1, "a", "first"}, {2, "empty", ""}, {3, "shared", "", 1160 + 5 * 196 + 1, 3}, {4, "large", large}, {5, "out", "!"}};
    // The last entry claims 2 bytes, but its data starts at 2145 + 3000000 = 3002145 in a file of
    // 3002146 bytes, so it reaches one byte past the end.
    file.Entries[4].DataSize = 2;
    const Files::TemporaryFolder folder;
    const Files::Path path = folder.At() / "Actor.idx";
    Files::Write(path, file.Bytes());

    const IdxLibrary library = IdxLibrary::Open(path);
    EXPECT_EQ(library.FilePath(), path);
    EXPECT_EQ(library.ReadData(library.Entries()[0]), "first");
    EXPECT_EQ(library.ReadData(library.Entries()[1]), "");
    EXPECT_EQ(library.ReadData(library.Entries()[2]), "irs");
    EXPECT_EQ(library.ReadData(library.Entries()[3]), large);
    EXPECT_EQ(library.ReadData(library.Entries()[3], 4), "xxxx");
    EXPECT_EQ(library.GetStatus(library.Entries()[1]), IdxEntryStatus::Empty);
    EXPECT_EQ(library.GetStatus(library.Entries()[4]), IdxEntryStatus::OutOfRange);
    EXPECT_EQ(ErrorOf([&] { library.ReadData(library.Entries()[4]); }),
              "DataFormatError: #4 id=5 size=2 off=3002145 'out': veri dosya sonunu aşıyor (dosya 3002146 bayt).");

    // The file shrinks after the library was opened. The entry fitted when the file was whole, so
    // the failure comes as EndOfData during the read and not as the DataFormatError above.
    std::filesystem::resize_file(path, 3'000'000);
    EXPECT_EQ(ErrorOf([&] { library.ReadData(library.Entries()[3]); }),
              "EndOfData: #3 id=4 size=3000000 off=2145 'large': beklenmeyen dosya sonu.");
}

TEST(IdxLibrary, FindsLooseFilesInAnyLetterCase)
{
    IdxFile file{{1, "One.DAT", ""}, {2, "none.dat", ""}, {3, "empty.dat", ""}};
    // With Caps at 0 the entries are loose files: the data is looked up in Folder beside the
    // library, whatever the letter case on disk, and there is no packed layout to check.
    file.Caps = 0;
    file.Folder = "Figures\\";
    const Files::TemporaryFolder folder;
    Files::Write(folder.At() / "lib.idx", file.Bytes());
    Files::Write(folder.At() / "figures" / "one.dat", "loose");
    Files::Write(folder.At() / "figures" / "empty.dat", "");

    const IdxLibrary library = IdxLibrary::Open(folder.At() / "lib.idx");
    int64_t length = 0;
    EXPECT_EQ(library.GetStatus(library.Entries()[0], &length), IdxEntryStatus::Ok);
    EXPECT_EQ(length, 5);
    EXPECT_EQ(library.ReadData(library.Entries()[0]), "loose");
    EXPECT_EQ(library.GetStatus(library.Entries()[1]), IdxEntryStatus::Missing);
    EXPECT_EQ(library.GetStatus(library.Entries()[2]), IdxEntryStatus::Empty);
    EXPECT_EQ(ErrorOf([&] { library.ReadData(library.Entries()[1]); }),
              "MissingFile: #1 id=2 size=0 off=1748 'none.dat': paketsiz dosya diskte yok (Figures\\none.dat).");
    EXPECT_EQ(library.CheckPackedLayout().has_value(), false);

    const Memory memory(file);    // loose files lie beside a file
    EXPECT_EQ(memory.Library.GetStatus(memory.Library.Entries()[0]), IdxEntryStatus::Missing);
}

TEST(IdxLibrary, SaysWhatIsWrongWithAFile)
{
    // Each file has one entry without data, so it is 1160 + 196 = 1356 bytes long; the cuts below
    // to 1159 and 1355 bytes each miss a single byte of the header or of the table.
    const auto with = [](uint16_t major, uint16_t minor, uint32_t caps) {
        IdxFile file{{1, "a", ""}};
        file.Major = major;
        file.Minor = minor;
        file.Caps = caps;
        return file.Bytes();
    };
    // ErrorOf gives "nothing" when no error is thrown. The last case overwrites the entry count at
    // byte 4 with 4294967295; 1160 + 4294967295 * 196 = 841813590980 does not fit in 32 bits, so
    // the size must be worked out in a wider type.
    const struct {
        std::string data;
        const char* error;
    } cases[] = {
        {with(0, 7, 1), "nothing"},
        {with(1, 2, 1), "DataFormatError: Desteklenmeyen .idx sürümü 1.2 (yalnız ≤1.1)."},
        {with(2, 0, 1), "DataFormatError: Desteklenmeyen .idx sürümü 2.0 (yalnız ≤1.1)."},
        {with(1, 1, 5), "UnsupportedFormat: STREAMLIB .idx kütüphaneleri desteklenmiyor."},
        {with(1, 1, 1).substr(0, 1159), "DataFormatError: .idx başlık okunurken dosya bitti."},
        {with(1, 1, 1).substr(0, 1355), "DataFormatError: Giriş tablosu kesik: 1 giriş 1356 bayt ister, dosya 1355 bayt."},
        {with(1, 1, 1).replace(4, 4, 4, '\xFF'),
         "DataFormatError: Giriş tablosu kesik: 4294967295 giriş 841813590980 bayt ister, dosya 1356 bayt."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { Memory memory(c.data); }), c.error);
    EXPECT_EQ(ErrorOf([] { IdxLibrary::ParseHeader("short"); }), "ArgumentError: Başlık 1160 bayt olmalı.");
    EXPECT_THROW(IdxLibrary::Open("/no/such.idx"), Zelk::Base::MissingFile);
}

TEST(IdxLibrary, ReportsGapsAndOverlaps)
{
    constexpr uint32_t tableEnd = 1160 + 3 * 196;
    for (const uint32_t shift : {0, 10}) {
        // Counted from tableEnd + shift, A covers 0 to 100, B 100 to 150 and C 120 to 130. The
        // entries are listed out of order, so the check has to go by offset. C starts inside B,
        // which makes one overlap, reported as B then C.
        const Memory memory(IdxFile{{3, "C", "", tableEnd + shift + 120, 10},
                                    {1, "A", std::string(200, ' '), tableEnd + shift, 100},
                                    {2, "B", "", tableEnd + shift + 100, 50}});
        const auto& entries = memory.Library.Entries();
        const IdxLayoutReport report = *memory.Library.CheckPackedLayout();
        EXPECT_EQ(report.GapBytes, shift);
        EXPECT_EQ(report.Overlaps, 1);
        EXPECT_EQ(report.OverlappingEntries, (std::vector{&entries[2], &entries[0]}));
        // Sizes are summed as they stand, 10 + 100 + 50, with the shared bytes counted twice; the
        // end is that of B, not of C, which starts last.
        EXPECT_EQ(report.DataBytes, 160);
        EXPECT_EQ(report.DataEnd, tableEnd + shift + 150);
        EXPECT_FALSE(report.IsContiguous());
    }
    EXPECT_TRUE(Memory(IdxFile{{1, "a", "abc"}, {2, "b", "d"}}).Library.CheckPackedLayout()->IsContiguous());
}
