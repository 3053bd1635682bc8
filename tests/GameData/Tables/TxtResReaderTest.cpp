/*
 * Checks how text records are read one after another, how damaged files are reported, and how the
 * steps of mission cues are counted. Walk writes the records and a format error into one string,
 * so a test sees which records were still delivered before the damage.
 */
#include "GameData/Tables/TxtResReader.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "GameData/Tables/MissionCueSteps.h"
#include "TestData/ByteWriter.h"
#include "TestData/TextResources.h"

#include <gtest/gtest.h>

using namespace Zelk;
using GameData::Tables::MissionCueSteps;
using GameData::Tables::TxtResReader;
using TestData::ByteWriter;

namespace {

class TextFile : public testing::Test {
protected:
    void Write(const std::string& bytes) { Base::Files::Write(Path, bytes); }

    /// "7=yedi 9=dokuz", and what ended the walk.
    std::string Walk(const TxtResReader::Want& want = [](uint32_t) { return true; })
    {
        std::string seen;
        try {
            for (const auto& [id, text] : TxtResReader::Read(Path, want))
                seen += Base::Format("{0}={1} ", id, text);
        } catch (const Base::DataFormatError& error) {
            // The path of the temporary folder changes, so a fixed word replaces it. Other kinds
            // of exception pass through to the test.
            seen += Base::Replace(error.what(), Path.string(), "FILE");
        }
        return seen;
    }

    // Must be declared before Path, which is built from it.
    Base::Files::TemporaryFolder Folder;
    std::filesystem::path Path = Folder.At() / "TxtRes.bin";
};

// Twelve bytes, which is why damage in the first record is reported at @12.
ByteWriter Header(uint32_t version, uint32_t count) { return ByteWriter().U32(version).U32(77).U32(count); }

}

TEST_F(TextFile, GivesTheWantedRecordsInOrder)
{
    // The bytes behind the last record are ignored, because the count ends the walk.
    Write(TestData::TextResources({{7, "KEY_7", "yedi", 2}, {8, "", "sekiz"}, {9, "ODD", "dokuz"}}) + "left over");
    EXPECT_EQ(Walk([](uint32_t id) { return id != 8; }), "7=yedi 9=dokuz ");
    EXPECT_EQ(Walk([](uint32_t) { return false; }), "");
}

TEST_F(TextFile, KeepsAZeroInsideTheText)
{
    // The 10 bytes are five 16-bit units: a key length of 0, then a, 0, b and a closing 0, which
    // is dropped.
    Write(Header(1, 1).U32(1).I32(10).U16(0).U16('a').U16(0).U16('b').U16(0).Bytes);
    EXPECT_EQ(Walk(), std::string("1=a\0b ", 6));
}

TEST_F(TextFile, DamageIsMetWhereItStands)
{
    const std::string good = ByteWriter().U32(5).I32(4).U16(0).U16('x').Bytes;
    const struct {
        std::string bytes, seen;
    } cases[] = {
        {Header(2, 0).Bytes, "FILE: TxtRes sürümü 1 değil"},
        {Header(1, 0).Raw("anything").Bytes, ""},
        {Header(1, 1).U32(5).I32(2).U16(0).Bytes, "5= "},                       // no text at all
        {Header(1, 1).U32(5).I32(4).U16(900).U16('x').Bytes, "5= "},            // a key longer than its record
        {Header(1, 1).U32(5).I32(1).U16(0).Bytes, "FILE: bozuk kayıt @12"},
        {Header(1, 1).U32(5).I32(-1).U16(0).Bytes, "FILE: bozuk kayıt @12"},
        {Header(1, 1).U32(5).I32(INT32_MAX).U16(0).Bytes, "FILE: bozuk kayıt @12"},
        {Header(1, 2).Raw(good).U32(6).Bytes, "5=x FILE: kayıt 1 kesik"},
        {Header(1, 2).Raw(good).Bytes, "5=x FILE: kayıt 1 kesik"},
    };
    for (const auto& c : cases) {
        Write(c.bytes);
        EXPECT_EQ(Walk(), c.seen);
    }
    Write(Header(1, 2).Raw(good).U32(6).Bytes);
    EXPECT_EQ(Walk([](uint32_t) { return false; }), "FILE: kayıt 1 kesik") << "records that nobody wants are checked, too";

    // Shorter than the header, which is a different error from damage inside the file.
    Write("short");
    EXPECT_THROW(Walk(), Base::ArgumentError);
}

// Steps are the parts between "!~", empty ones included, so "!~!~" has 3. A text without the
// separator counts 0, and so does a cue that wasn't asked for, like 4.
TEST_F(TextFile, CuesCountTheirSteps)
{
    Write(TestData::TextResources({{1, "", "git!~konuş"}, {2, "", "!~!~"}, {3, "", "tek"}, {4, "", "a!~b"}, {1, "", "a!~b!~c!~d"}}));
    const MissionCueSteps cues = MissionCueSteps::Load(Path, {1, 2, 3, 99});
    const std::pair<int32_t, int32_t> cases[] = {{1, 4}, {2, 3}, {3, 0}, {4, 0}, {99, 0}};    // the last record of an id counts
    for (const auto& [cue, steps] : cases)
        EXPECT_EQ(cues.StepsFor(cue), steps) << cue;
    EXPECT_EQ(MissionCueSteps::CountSteps("!~"), 2);
}
