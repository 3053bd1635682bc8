/*
 * Checks the texts of the game: reading them from TxtRes.bin, finding them by number or key,
 * turning their codes into tags, and the names of NPCs. A lookup loads the file by itself from the
 * region folders below the client's root, and the result is kept for the process. The fixture
 * therefore unloads the texts and points the root to an empty temporary folder before each test.
 * Texts of an open dialog are kept apart from these and cleared on their own.
 */
#include "Game/Texts/ZelkTexts.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Game/Client/ZelkClientPaths.h"
#include "TestData/AssetFolder.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/TextResources.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;

namespace {

class TextsTest : public testing::Test, public TestData::AssetFolder {
protected:
    TextsTest()
    {
        ZelkTexts::UnloadTextsForTests();
        ZelkClientPaths::Resolve(Client.At().string());
    }
    ~TextsTest() override
    {
        ZelkTexts::UnloadTextsForTests();
        ZelkTexts::ClearNpcStrings();
        // The folder is removed after this body, so the root must not point there any longer.
        ZelkClientPaths::Resolve("");
    }
    void PutTexts(const char* language, const std::string& bytes) const
    {
        Base::Files::Write(Client.At() / "region" / language / "TxtRes.bin", bytes);
    }

    const Base::Files::TemporaryFolder Client;
};

}

TEST_F(TextsTest, AreReadWhenSomebodyMissesThem)
{
    EXPECT_EQ(ZelkTexts::Get(5), "#5");
    EXPECT_EQ(ZelkTexts::Source(), "yok");
    PutTexts("English", TestData::TextResources({{5, "HELLO", "Merhaba", 3}, {6, "", "öteki"}, {5, "HELLO", "Selam"}}));
    EXPECT_EQ(ZelkTexts::Get(5), "#5") << "a root is searched once";
    // The search that found nothing is remembered, so Get() alone did not see the new file;
    // EnsureLoaded() looks again.
    EXPECT_TRUE(ZelkTexts::EnsureLoaded(""));
    EXPECT_EQ(ZelkTexts::Get(5), "Selam") << "the later one holds";
    EXPECT_EQ(ZelkTexts::TryGet(7), std::nullopt);
    EXPECT_EQ(ZelkTexts::ByKey("IDT_HELLO"), "Selam");
    EXPECT_EQ(ZelkTexts::ByKey("IDT_BYE"), "#BYE");
    EXPECT_EQ(ZelkTexts::ByKey(""), "");
    EXPECT_EQ(ZelkTexts::IdOf("HELLO"), 5u);
    // Three records but two ids, as 5 came twice.
    EXPECT_EQ(ZelkTexts::Count(), 2u);
}

TEST_F(TextsTest, ADamagedFileLeavesNothingBehind)
{
    // One byte short, so the last record, number 1 counted from 0, runs over the end. The whole
    // file is given up, even its intact record 0, and the texts of the other language are used.
    std::string damaged = TestData::TextResources({{1, "OLD", "old"}, {2, "", "cut"}});
    damaged.pop_back();
    PutTexts("ChinesePRC", damaged);
    PutTexts("English", TestData::TextResources({{3, "NEW", "new"}}));
    EXPECT_EQ(ZelkTexts::ByKey("OLD"), "#OLD");
    EXPECT_EQ(ZelkTexts::ByKey("NEW"), "new");
    ASSERT_EQ(Log.size(), 1u);
    EXPECT_TRUE(Log[0].starts_with("[ZELK] TxtRes okunamadı (") && Log[0].ends_with("): kayıt 1 taşıyor")) << Log[0];
}

TEST(ZelkTexts, LengthsOfAFileAreChecked)
{
    using TestData::ByteWriter;
    const auto load = [](const ByteWriter& file) {
        ZelkTexts::TextMap texts;
        return TestData::ErrorOf([&] { ZelkTexts::LoadTxtRes(file.Bytes, texts); });
    };
    // Three numbers of 4 bytes, the last being how many records should follow.
    const auto header = [](uint32_t count) { return ByteWriter().U32s({1, 0, count}); };
    EXPECT_EQ(load(header(5)), "nothing") << "fewer than it says";
    // The count comes from the file and may be anything: reserving room for all of it would fail
    // before the first record is looked at.
    EXPECT_EQ(load(header(0xFFFFFFFF)), "nothing");
    EXPECT_EQ(load(ByteWriter().U32s({1, 0})), "DataFormatError: başlık yok");
    // Below zero, too short for the 16-bit number that follows, and so large that adding a
    // position to it in 32 signed bits would overflow.
    for (const int32_t length : {-1, 1, 0x7FFFFFFF})
        EXPECT_EQ(load(header(1).U32(9).I32(length).U16(0).U16(65)), "DataFormatError: kayıt 0 taşıyor") << length;
    // The length matches the 4 bytes that follow, but a 0xFFFF among them must still give the
    // error.
    EXPECT_EQ(load(header(1).U32(9).I32(4).U16(0xFFFF).U16(65)), "DataFormatError: kayıt 0 taşıyor");
}

TEST_F(TextsTest, AnOpenDialogBringsItsOwn)
{
    const uint32_t id = ZelkTexts::NpcStringBase;
    EXPECT_EQ(ZelkTexts::Get(id), "");
    // Unlike in the file, the first text of an id holds here, and it is cut to 232 characters.
    // Without a text, an id of this range gives "" and not its number.
    ZelkTexts::AddNpcString(id, std::string(300, 'a'));
    ZelkTexts::AddNpcString(id, "second");
    EXPECT_EQ(ZelkTexts::Get(id), std::string(232, 'a'));
    ZelkTexts::ClearNpcStrings();
    EXPECT_EQ(ZelkTexts::NpcString(id), std::nullopt);
}

TEST(ZelkTexts, CodesBecomeTags)
{
    // A 999 is cut to 255, hence ff. A "<" from an argument or the name becomes \1, and one from
    // the raw text gets a zero-width space behind it, so that neither is taken for a tag. Codes
    // inside the name are not read, which is why its &2 stays. A missing argument gives nothing,
    // and a &199 with no colour open is dropped. The number after &NPC does not fit into 32 bits
    // and names nobody.
    const struct {
        const char *Raw, *Shown;
    } cases[] = {
        {"", ""},
        {"a\r\nb!~c|||d", "a\nb\ncd"},
        {"&2999000000red", "<color=#ff0000>red</color>"},
        {"&2001002003a&199b&199", "<color=#010203>a</color>b"},
        {"&001, &002, &003", "Ayşe, \1b>, "},
        {"&name!", "&2255000000\1i>!"},
        {"1 < 2 <b>", "1 <\u200B 2 <\u200Bb>"},
        {"&<1234 yol&>git&<wnd>&</wnd>&num12&", "git"},
        {"&<b>", "&<\u200Bb>"},
        {"&NPC99999999999&END", "<color=#5ef55e></color>"},
    };
    for (const auto& [raw, shown] : cases)
        EXPECT_EQ(ZelkTexts::Format(raw, {"Ayşe", "<b>"}, "&2255000000<i>").Source(), shown) << raw;
}

TEST(ZelkTexts, NamesOfNpcsComeFromARowOfSixCells)
{
    ZelkTexts::NpcMap npcs;
    // Row 3 has five cells and the last row no number for an id, so both are left out. Further on
    // in a row a cell that is no number, such as " x", gives None, while "+3" is read as 3.
    ZelkTexts::ParseNpcTable("# id\n1\t2\t3\t4\tBoran\tHancı\r\n2\t x\t+3\t\t\t\n3\t1\t1\t1\tno title\nx\t1\t1\t1\t\t\n", npcs);
    ASSERT_EQ(npcs.size(), 2u);
    EXPECT_EQ(npcs[1].Title, "Hancı");
    EXPECT_EQ(npcs[2].ArtModelId, ZelkNpcText::None);
    EXPECT_EQ(npcs[2].NameTextId, 3u);
}

TEST_F(TextsTest, TheNameStandsBehindTheSeparator)
{
    EXPECT_EQ(ZelkTexts::ConvertNpcNameText("Han.Boran"), "Boran");
    EXPECT_EQ(ZelkTexts::ConvertNpcNameText("Boran"), "Boran");
    // Text 6802 is the separator once it is loaded. Until then a dot separates, which afterwards
    // is just a part of the name.
    PutTexts("English", TestData::TextResources({{6802, "", "··"}, {1, "A_1", "xx"}, {2, "A_2", "xxx"}, {3, "B", "xxxx"}}));
    ZelkTexts::EnsureLoaded("");
    EXPECT_EQ(ZelkTexts::ConvertNpcNameText("Han··Boran.K"), "Boran.K");
    // The longest text comes first: that of 2 has three letters, that of 1 two. 3 is longer still
    // but its key has another prefix.
    EXPECT_EQ(ZelkTexts::LongestByPrefix("A_", 5), (std::vector<uint32_t>{2, 1}));
}
