/*
 * Checks that section records of different versions are read with the right fields and defaults,
 * that wrong lengths are reported, and that a library keeps its entries in file order. Section
 * builds a record by adding the fields of each version on top of those before it, and the
 * expectations follow the same thresholds. A new version therefore needs a step in Section and
 * matching checks in the first test.
 */
#include "GameData/Scenes/SectionLibrary.h"

#include "Base/Files.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/IdxFile.h"

#include <gtest/gtest.h>

using TestData::ByteWriter;
using TestData::ErrorOf;
using Zelk::GameData::Scenes::SectionInfo;
using Zelk::GameData::Scenes::SectionLibrary;

namespace {

/// A section with one unit, one point and two labels, as far as its version has them.
ByteWriter Section(uint32_t version)
{
    ByteWriter record;
    // The word after the version is the number of units. This header takes 28 bytes, and so does
    // the unit on the next line.
    record.U32s({version, 1}).F32s({640, 480}).U32s({0, 3, 4});
    record.U32s({0, 31, 1}).F32s({10, 20, 30, 40});
    if (version >= 1)
        record.U32(5001);
    if (version >= 2)
        record.F32s({-1, -2});
    if (version >= 3)
        record.U32s({2, 1}).U32s({0, 9}).F32s({5, 6});
    if (version >= 4)
        record.U32(88);
    // Labels have versions of their own: the first is version 0 and ends with its text id, the
    // second is version 1 and adds a type, 7.
    if (version >= 5)
        record.U32(2).U32s({0, 1}).F32s({0.5f, 0.25f}).U32(6001).U32s({1, 2}).F32s({0, 1}).U32s({6002, 7});
    return record;
}

}

TEST(SectionLibrary, EachVersionAddsFields)
{
    // Version 9 is read like version 5, so unknown higher versions are accepted here, whereas the
    // scene parser refuses them.
    for (const uint32_t version : {0, 1, 2, 3, 4, 5, 9}) {
        const SectionInfo section = SectionLibrary::Parse(Section(version).Bytes, 1, "");
        ASSERT_EQ(section.Units.size(), 1u);
        EXPECT_EQ(section.Units[0].SceneId, 31u);
        EXPECT_TRUE(section.Units[0].SetPos);
        EXPECT_EQ(section.Units[0].Height, 40);
        EXPECT_EQ(section.CenterSceneBottom, 4);
        // A field that the version lacks takes its default: None for ids, 0 for the bottom and an
        // empty list for points and labels.
        EXPECT_EQ(section.NameTextId, version >= 1 ? 5001 : SectionInfo::None);
        EXPECT_EQ(section.Bottom, version >= 2 ? -2 : 0);
        EXPECT_EQ(section.ParentSectionId, version >= 3 ? 2 : SectionInfo::None);
        EXPECT_EQ(section.Points.size(), version >= 3 ? 1u : 0u);
        EXPECT_EQ(section.ImageId, version >= 4 ? 88 : SectionInfo::None);
        ASSERT_EQ(section.Labels.size(), version >= 5 ? 2u : 0u);
        if (version >= 5) {
            EXPECT_EQ(section.Labels[0].Type, 0);
            EXPECT_EQ(section.Labels[1].TextId, 6002u);
            EXPECT_EQ(section.Labels[1].Type, 7);
        }
    }
}

TEST(SectionLibrary, SaysWhatIsWrongWithARecord)
{
    const struct {
        ByteWriter record;
        const char* error;
    } cases[] = {
        {Section(4).U32(0), "SSectionItem tam tüketilmedi: 4 bayt kaldı."},
        {Section(9).U8(0), "SSectionItem tam tüketilmedi: 1 bayt kaldı."},
        {ByteWriter().U32s({0, 3}).F32s({1, 1}).U32s({0, 0, 0}).Padded("", 83),
         "Konum 28: 3 öğe × 28 bayt kalan 83 baytı aşıyor."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { SectionLibrary::Parse(c.record.Bytes, 1, ""); }), std::string("DataFormatError: ") + c.error);
}

TEST(SectionLibrary, LoadsTheLibraryInItsOrder)
{
    const Zelk::Base::Files::TemporaryFolder folder;
    const auto path = folder.At() / "Section.idx";
    const std::string record = Section(3).Bytes;
    // Duplicate ids and an empty name are kept in the list, which gives three sections, while Find
    // returns the first entry with the id.
    Zelk::Base::Files::Write(path, TestData::IdxFile{{2, "b", record}, {2, "a", record}, {1, "", record}}.Bytes());
    const SectionLibrary sections = SectionLibrary::Load(path);
    EXPECT_EQ(sections.Sections().size(), 3u);
    EXPECT_EQ(sections.Find(2)->EntryName, "b");
    EXPECT_EQ(sections.Find(3), nullptr);
}
