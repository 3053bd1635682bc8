/*
 * Checks the pieces that records are read with: names whose count byte is in UTF-16 units, lists
 * that take their count from the caller, and strings with a length in front. A small Row record
 * carries a name through reading and writing, and the cases look at the value, the exception or
 * the reader's position.
 */
#include "Protocol/Game/Core/FeatureWire.h"

#include "Protocol/Game/Core/ShortName.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;
using Zelk::Protocol::ProtocolException;

namespace {

struct Row : FeatureRecord<Row> {
    uint16_t Id = 0;
    std::string Name;
    void Fields(ArchiveFields& f)
    {
        f(Id);
        ShortName::Field(f, Name, 2, "konu");
    }
};

}

TEST(FeatureWire, ShortNamesCountUnitsAndKeepToTheirLimits)
{
    const std::string bytes = Hex("07 00 02 5F 01 2D 4E");
    EXPECT_EQ(Row::FromBytes(bytes).Name, "ş中");
    EXPECT_EQ(Row::FromBytes(bytes).ToArray(), bytes);
    EXPECT_THROW(Row::FromBytes(Hex("07 00 03 61 00 61 00 61 00")), ProtocolException);
    ArchiveWriter w;
    EXPECT_THROW(ShortName::Write(w, std::string(256, 'a')), Zelk::Base::ArgumentError);
}

TEST(FeatureWire, AHugeCountEndsWithThePayload)
{
    const std::string bytes = Hex("01 00 00 02 00 00");
    ArchiveReader whole(bytes), lying(bytes), left(bytes);
    EXPECT_EQ(FeatureWire::ReadList<Row>(whole, 2).at(1).Id, 2);
    // Each row takes three bytes here, so the payload runs out after two, long before the count
    // does.
    EXPECT_THROW(FeatureWire::ReadList<Row>(lying, UINT32_MAX), ArchiveUnderflowException);
    FeatureWire::ReadList<Row>(left, 1);
    EXPECT_THROW(FeatureWire::ExpectEnd(left, 46), ProtocolException);
}

TEST(FeatureWire, BadUtf8StringsReadAsNothing)
{
    // A length over the limit of 3 or past the end costs only its own two bytes; bad text is
    // consumed as well.
    const struct {
        const char* Bytes;
        std::optional<std::string> Text;
        int32_t Consumed;
    } cases[] = {{"02 00 C5 9F", "ş", 4},       {"00 00", "", 2},
                 {"02", std::nullopt, 0},       {"03 00 61 61", std::nullopt, 2},
                 {"01 00 C5", std::nullopt, 3}, {"04 00 61 61 61 61", std::nullopt, 2}};
    for (const auto& c : cases) {
        const std::string bytes = Hex(c.Bytes);
        ArchiveReader r(bytes);
        EXPECT_EQ(VoiceMessages::Str(r, 3), c.Text) << c.Bytes;
        EXPECT_EQ(r.Position(), c.Consumed) << c.Bytes;
    }
}
