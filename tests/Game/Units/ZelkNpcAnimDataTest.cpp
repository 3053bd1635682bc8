/*
 * Checks the reader of the tab-separated animation table and the lookups on it. The first letter
 * of a row selects its kind, and the lookups join the kinds: an art model's A row turns a slot
 * into a number, and the figure's F or S row under that number gives the clips or the still pose.
 * Each test parses its own text, so the tests share no state.
 */
#include "Game/Units/ZelkNpcAnimData.h"

#include <gtest/gtest.h>

using Zelk::Game::ZelkNpcAnimData;
using Slot = ZelkNpcAnimData::Slot;

namespace {

// Line ends are mixed on purpose. A clip is a name and its seconds, several are joined by a plus,
// and a last column may give a part of the first one as start~end.
ZelkNpcAnimData Wolf()
{
    return ZelkNpcAnimData::Parse("# figures of the steppe\r\n"
                                  "A\t1201\t5,6,7\r\n"
                                  "A\t1202\t5,-1,8\t12.5\n"
                                  "F\twolf\t5\tidle:1.2+idle.b:0.8\t0.1~1.1\n"
                                  "F\twolf\t6\thowl:at:2\n"
                                  "F\twolf\t10002\tbite:1\n"
                                  "F\twolf\t10001\tclaw:1\n"
                                  "S\twolf\t7\t3.5\n"
                                  "S\twolf\t5\t9\n"
                                  "N\t12001\t4\t7\t0.6\t20\n"
                                  "U\t77\t10001\t-1\tfalse\n"
                                  "U\t78\t10002\t0\t0\n"
                                  "G\tGLB.nReleaseRoom\t90\n");
}

TEST(ZelkNpcAnimData, ClipsAreFoundByArtModelFigureAndSlot)
{
    const ZelkNpcAnimData data = Wolf();
    const auto* slots = data.Slots(1201);
    ASSERT_TRUE(slots);
    // A list shorter than the slots is filled up with -1.
    EXPECT_EQ((std::vector(slots->begin(), slots->begin() + 5)), (std::vector{5, 6, 7, -1, -1}));
    EXPECT_FALSE(data.Slots(9));

    // Walking is the first slot, so 1201 gives it number 5 and thereby idle. Breath leads to 7,
    // which has a pose but no clip. The name "howl:at" keeps its own colon because the seconds
    // follow the last one. Slots outside the range find nothing.
    const struct {
        const char* figure;
        int32_t slot;
        const char* clip;
    } cases[] = {
        {"wolf", Slot::Walking, "idle"},    {"WOLF", Slot::Walking, "idle"},   {"wolf", Slot::Running, "howl:at"},
        {"wolf", Slot::Breath, nullptr},    {"wolf", Slot::Action01, nullptr}, {"wolf", -1, nullptr},
        {"wolf", Slot::SlotCount, nullptr}, {"boar", Slot::Walking, nullptr},
    };
    for (const auto& c : cases) {
        const std::string* clip = data.SlotClip(1201, c.figure, c.slot);
        EXPECT_EQ(clip ? *clip : "", c.clip ? c.clip : "") << c.figure << " " << c.slot;
    }
    // 10001 is found although the row of 10002 comes first in the text.
    EXPECT_EQ(data.FirstSkillAttack("wolf")->front().clip, "claw");
    EXPECT_FALSE(data.FirstSkillAttack("boar"));
}

TEST(ZelkNpcAnimData, APoseStandsInOnlyWhereThereAreNoClips)
{
    const ZelkNpcAnimData data = Wolf();
    EXPECT_EQ(data.SlotStatic(1201, "Wolf", Slot::Breath), 3.5f);
    // Number 5 has both an S and an F row; the clip wins here, while IsStatic below still reports
    // the pose.
    EXPECT_FALSE(data.SlotStatic(1201, "wolf", Slot::Walking));
    EXPECT_EQ(data.IsStatic("wolf", 5), 9);
}

TEST(ZelkNpcAnimData, APartOfAClipLastsAsLongAsItsSegment)
{
    const ZelkNpcAnimData data = Wolf();
    const auto& segments = *data.Attack("wolf", 5);
    ASSERT_EQ(segments.size(), 2u);
    const auto part = ZelkNpcAnimData::Window(segments[0]);
    ASSERT_TRUE(part);
    // The part 0.1~1.1 starts at 0.1 and lasts 1 second; the rate is one over the 1.2 seconds of
    // the whole clip.
    EXPECT_FLOAT_EQ(part->Start, 0.1f);
    EXPECT_FLOAT_EQ(part->Length, 1);
    EXPECT_FLOAT_EQ(part->Rate, 1 / 1.2f);
    EXPECT_FALSE(ZelkNpcAnimData::Window(segments[1]));
    EXPECT_EQ(ZelkNpcAnimData::StateName(segments[1].clip), "idle_b");
}

TEST(ZelkNpcAnimData, NumbersHaveTheirDefaults)
{
    const ZelkNpcAnimData data = Wolf();
    // 0.51 for each level: 15 × 0.51 = 7.65.
    EXPECT_FLOAT_EQ(data.MoveSpeed(15), 7.65f);
    EXPECT_EQ(data.Cfg("GLB.nReleaseRoom", 180), 90);
    EXPECT_EQ(data.Cfg("GLB.Other", 180), 180);
    EXPECT_EQ(data.MinBemusement(1201), 0);
    EXPECT_EQ(data.MinBemusement(1202), 12.5f);
    EXPECT_EQ(data.TryNpc(12001)->runLevel, 7);
    // True goes with the -1 in the third field, not with the last field, which reads false.
    EXPECT_TRUE(data.TryUnit(77)->relatingWeapon);
    EXPECT_FALSE(data.TryUnit(78)->relatingWeapon);
}

TEST(ZelkNpcAnimData, ABadRowCostsOnlyItself)
{
    // The bad rows lack seconds, have a word where a number belongs or have too few fields. The
    // good row stands last to show that reading goes on after them.
    const ZelkNpcAnimData data = ZelkNpcAnimData::Parse("F\twolf\t5\tidle\n"
                                                        "F\twolf\tfive\tidle:1\n"
                                                        "A\t1\t5,x\n"
                                                        "A\t2\t5\tlong\n"
                                                        "N\t3\t4\t7\t0.6\n"
                                                        "U\t4\t5\n"
                                                        "G\tkey\n"
                                                        "F\twolf\t6\trun:1\n");
    EXPECT_FALSE(data.Attack("wolf", 5));
    EXPECT_FALSE(data.Slots(1) || data.Slots(2) || data.TryNpc(3) || data.TryUnit(4));
    EXPECT_TRUE(data.Attack("wolf", 6));
}

}
