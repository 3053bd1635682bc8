/*
 * Reads figures, their attacks and the frames of those attacks from bytes built in each test.
 * Every level begins with a version that decides which fields follow, so the tests walk through
 * the versions and check that nothing is left over. A leftover byte would mean that a field was
 * missed and that whatever follows in a real file would be read from the wrong place.
 */
#include "Formats/Effects/ActorFigureAttacks.h"

#include "TestData/ErrorOf.h"
#include "TestData/FigureFile.h"

#include <gtest/gtest.h>

using namespace Zelk::Formats::Effects;
using TestData::ByteWriter;
using TestData::ErrorOf;
using TestData::FigureHead;
using Zelk::Formats::IO::ByteReader;

TEST(ActorFigureAttacks, SkillAttacksFollowAfterTheNormalOnes)
{
    // The durations tell the two attacks apart: 1.5 belongs to the normal one, found under 3, and
    // 2 to the skill, found under 10003. Numbers without an attack give null.
    const ActorFigureAttacks figure = ActorFigureAttacks::Read(TestData::Figure(1.5f, 2));
    EXPECT_EQ(figure.SkeletonId, 77u);
    EXPECT_EQ(figure.ViewTrailXmlId, 88u);
    EXPECT_EQ(figure.TrailingBytes, 0);
    EXPECT_EQ(figure.Get(3)->Duration(), 1.5f);
    EXPECT_EQ(figure.Get(3)->Frames[0].SoundId, 55u);
    EXPECT_EQ(figure.Get(3)->Frames[0].ExtraEffectType, 6);
    EXPECT_EQ(figure.Get(10003)->Duration(), 2);
    EXPECT_EQ(figure.Get(2), nullptr);
    EXPECT_EQ(figure.Get(10004), nullptr);
}

TEST(ActorFigureAttacks, EachVersionEndsInItsOwnWay)
{
    const ByteWriter noAttacks = ByteWriter().U32s({0, 0});
    const std::string attack = TestData::FigureAttack(2);
    const struct {
        ByteWriter figure;
        std::optional<float> scale;
        size_t skills;
    } cases[] = {
        {FigureHead(0).U32s({0, 2}).U8(0).U8(1).Raw(attack), std::nullopt, 1},
        {FigureHead(1).U32s({0, 1}).U8(0).U32(88), std::nullopt, 0},
        {FigureHead(3).U32s({0, 0, 88}).U8(1).F32(0.5f), 0.5f, 0},
        {FigureHead(4).U32s({0, 0, 88}).U8(0).U8(1).F32(9), std::nullopt, 0},
    };
    for (const auto& c : cases) {
        const ActorFigureAttacks figure = ActorFigureAttacks::Read(c.figure.Bytes);
        EXPECT_EQ(figure.Scale, c.scale) << figure.Version;
        EXPECT_EQ(figure.SkillAttacks.size(), c.skills) << figure.Version;
        EXPECT_EQ(figure.TrailingBytes, 0) << figure.Version;
    }
}

TEST(ActorFigureAttacks, SaysWhatIsWrongWithAFigure)
{
    // In each row the data ends right after the bad number. The count must therefore be refused
    // before any element is read, or the error would speak of the end of the data instead. The
    // sixth row but one, 6 > 5, is measured against the number before it and not against a fixed
    // limit.
    const struct {
        ByteWriter figure;
        const char* error;
    } cases[] = {
        {ByteWriter().U32s({2, 77, 1025}), "kimlik dizisi boyu geçersiz: 1025"},
        {ByteWriter().U32s({2, 77, 0, 0, 257}), "giysi konumu sayısı geçersiz: 257"},
        {FigureHead(2).U32(10001), "normal saldırı sayısı geçersiz: 10001"},
        {FigureHead(2).U32s({0, 5, 6}), "beceri saldırısı sayısı 6 > 5"},
        {FigureHead(2).U32(1).U8(1).U32s({1001, 10001}), "saldırı kare sayısı geçersiz: 10001"},
        {FigureHead(2).U32(1).U8(1).U32s({1001, 1}).Padded("", 48).U32(20001), "saldırı karesi efekt sayısı geçersiz: 20001"},
        {FigureHead(2).U32(1).U8(1).U32s({1001, 1}).Padded("", 48).U32s({0, 0, 10001}), "ek parametre sayısı geçersiz: 10001"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { ActorFigureAttacks::Read(c.figure.Bytes); }), std::string("DataFormatError: ") + c.error);
}

TEST(FigureAttack, EachVersionAddsFields)
{
    // 1003 adds four trail ids behind the flags, 1004 another id and a block behind its length,
    // and the later versions more numbers. In 1007 a count of 1 brings 12 bytes, while 1025 is
    // followed by nothing and is still accepted, as is the block length of 600.
    const struct {
        uint32_t version;
        ByteWriter rest;
    } cases[] = {
        {1002, ByteWriter().U32(5)},
        {1003, ByteWriter().U32s({5, 1, 2, 3, 4})},
        {1004, ByteWriter().U32s({5, 1, 2, 3, 4, 66, 3}).Raw("abc")},
        {1004, ByteWriter().U32s({5, 1, 2, 3, 4, 66, 600})},    // too long a block isn't there
        {1006, ByteWriter().U32s({5, 1, 2, 3, 4, 66, 0, 0, 0})},
        {1007, ByteWriter().U32s({5, 1, 2, 3, 4, 66, 0, 0, 0, 1}).Padded("", 12)},
        {1007, ByteWriter().U32s({5, 1, 2, 3, 4, 66, 0, 0, 0, 1025})},
    };
    for (const auto& c : cases) {
        // The 0 behind the version is the number of frames, so the fields of the version follow at
        // once.
        const std::string bytes = ByteWriter().U32s({c.version, 0}).Bytes + c.rest.Bytes;
        ByteReader reader(bytes);
        const FigureAttack attack = FigureAttack::Read(reader);
        EXPECT_EQ(reader.Remaining(), 0) << c.version;
        EXPECT_EQ(attack.Flags, 5u);
        // Fields that a version lacks have to hold NoTrail, because 0 could be taken for an id.
        EXPECT_EQ(attack.TrailIds[3], c.version >= 1003 ? 4 : FigureAttack::NoTrail);
        EXPECT_EQ(attack.TrailXmlId, c.version >= 1004 ? 66 : FigureAttack::NoTrail);
    }
}

TEST(AttackFrame, LaterVersionsQuakeTheScreen)
{
    ByteWriter bytes;
    // The flag 9 stands behind the older fields, then come four numbers, of which the last is the
    // duration of the quake, and then the mark that makes it local.
    bytes.U32(1004).F32(2).Padded("", 40).U32s({0, 0, 0}).Padded("", 16).U32(9).F32s({1, 2, 3, 4}).U32(1);
    ByteReader reader(bytes.Bytes);
    const AttackFrame frame = AttackFrame::Read(reader);
    EXPECT_EQ(reader.Remaining(), 0);
    EXPECT_EQ(frame.Flag, 9u);
    EXPECT_EQ(frame.QuakeDuration, 4);
    EXPECT_TRUE(frame.QuakeLocal);
}
