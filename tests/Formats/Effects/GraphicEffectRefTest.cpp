/*
 * Checks the reference that ties a graphic effect to a place on a body: the table of places and
 * bones, and the record that names them. Older records keep place and link in numbers of their
 * own, while those from 1004 on pack them into the bits of one. Each record has to be read to its
 * exact end, since some versions carry further data from the editor.
 */
#include "Formats/Effects/GraphicEffectRef.h"

#include "TestData/ByteWriter.h"

#include <gtest/gtest.h>

using namespace Zelk::Formats::Effects;
using TestData::ByteWriter;
using Zelk::Formats::IO::ByteReader;

TEST(SingPlace, KnowsTheBonesOfABody)
{
    // Places run from 0 to 28. Anything outside, such as 29 or -1, still gets a name made from its
    // number, but no bone. Place 28 is called weapon09 like its neighbours, yet its bone is
    // Bone28.
    const struct {
        int32_t place;
        const char* name;
        std::optional<std::string_view> bone;
        bool isRootRelative;
    } cases[] = {
        {0, "bip", "Bip01", false},           {15, "thighR", "Bip01 R Thigh", false},
        {16, "overhead", "Bip01 Head", true}, {18, "soleCenter", "Bip01 L Foot", true},
        {19, "weapon00", "Weapon00", false},  {28, "weapon09", "Bone28", false},
        {29, "place29", std::nullopt, false}, {-1, "place-1", std::nullopt, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SingPlace::Name(c.place), c.name);
        EXPECT_EQ(SingPlace::Bone(c.place), c.bone);
        EXPECT_EQ(SingPlace::IsRootRelative(c.place), c.isRootRelative) << c.name;
    }
}

TEST(GraphicEffectRef, EachVersionPacksItsPlacement)
{
    // Six bits for each place, then the link from bit 12 and the ending from bit 16: 5 + 448 +
    // 8192 + 65536 = 74181.
    constexpr uint32_t packed = 5 | 7 << 6 | 2 << 12 | 1 << 16;    // place 5 and 7, link 2, ends with the action
    // In 1003 the place 40 is out of range and becomes 0, and the tiny delay 0.0005 becomes -1.
    // 1004 leaves the second place at 29, the value for none; 1005 reads it, and bit 14 sets
    // SingMulti. The ending in bit 16 counts only from 1006 on, where bit 15 says that three more
    // numbers follow as the offset, hence the Z of 6.
    const struct {
        ByteWriter record;
        int32_t place, place1, linkType;
        bool multi, destroy;
        float delay, dir, offsetZ;
    } cases[] = {
        {ByteWriter().U32s({1001, 9, 5, 2}).F32(0.5f), 5, 29, 2, true, false, 0.5f, 0, 0},
        {ByteWriter().U32s({1003, 9, 40, 2}).F32s({0.0005f, 3}), 0, 29, 2, true, false, -1, 3, 0},
        {ByteWriter().U32s({1004, 9, packed}).F32s({1, 3}), 5, 29, 2, false, false, 1, 3, 0},
        {ByteWriter().U32s({1005, 9, packed | 1 << 14}).F32s({1, 3}), 5, 7, 2, true, false, 1, 3, 0},
        {ByteWriter().U32s({1006, 9, packed}).F32s({1, 3}), 5, 7, 2, false, true, 1, 3, 0},
        {ByteWriter().U32s({1006, 9, packed | 1 << 15}).F32s({1, 3, 4, 5, 6}), 5, 7, 2, false, true, 1, 3, 6},
    };
    for (const auto& c : cases) {
        ByteReader reader(c.record.Bytes);
        const GraphicEffectRef ref = GraphicEffectRef::Read(reader, false);
        EXPECT_EQ(reader.Remaining(), 0) << ref.Version;
        EXPECT_EQ(ref.EffectId, 9u);
        EXPECT_EQ(std::tuple(ref.Place, ref.Place1, ref.LinkType), std::tuple(c.place, c.place1, c.linkType)) << ref.Version;
        EXPECT_EQ(std::tuple(ref.SingMulti, ref.DestroyAfterAction), std::tuple(c.multi, c.destroy)) << ref.Version;
        EXPECT_EQ(std::tuple(ref.Delay, ref.Dir, ref.Offset.Z), std::tuple(c.delay, c.dir, c.offsetZ)) << ref.Version;
    }
}

TEST(GraphicEffectRef, SkipsWhatTheEditorLeft)
{
    // Only 1003 and 1004 carry such data here. It has a version of its own: 1002 stands alone,
    // while 1001 is followed by a length and that many bytes. A length of -4 must skip nothing and
    // not move the reader back.
    const struct {
        uint32_t version;
        ByteWriter editor;
    } cases[] = {
        {1002, ByteWriter()},
        {1003, ByteWriter().U32(1002)},
        {1003, ByteWriter().U32(1001).I32(4).Raw("abcd")},
        {1004, ByteWriter().U32(1001).I32(-4)},
        {1007, ByteWriter()},
    };
    for (const auto& c : cases) {
        ByteWriter record;
        record.U32s({c.version, 9, 0});
        // Before 1004 the link is a number of its own behind the place; from then on it is part of
        // the packed one.
        if (c.version < 1004)
            record.U32(0);
        record.F32s({1, 2}).Raw(c.editor.Bytes);
        ByteReader reader(record.Bytes);
        GraphicEffectRef::Read(reader, true);
        EXPECT_EQ(reader.Remaining(), 0) << c.version;
    }
}
