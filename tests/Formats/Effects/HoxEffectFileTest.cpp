/*
 * Reads effect files: a head whose fields depend on the version, then a body whose layout depends
 * on the kind of effect. Bodies are built from rule sets, which hold typed parameters and timed
 * frames, or from a particle emitter with its lists of keys. Some kinds of body are left unread,
 * and the file then only says where the body begins. Damaged input must end in an error that names
 * the count or class at fault, often with its position.
 */
#include "Formats/Effects/HoxEffectFile.h"

#include "TestData/EffectFile.h"
#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using namespace Zelk::Formats::Effects;
using TestData::ByteWriter;
using TestData::EffectHead;
using TestData::EffectRules;
using TestData::ErrorOf;
using TestData::ParticleEmitter;
using Zelk::Formats::IO::ByteReader;

TEST(EffectRuleSet, ParametersSayWhatTheyAre)
{
    const std::string bytes = EffectRules().Bytes;
    ByteReader reader(bytes);
    const EffectRuleSet set = EffectRuleSet::Read(reader);
    EXPECT_EQ(reader.Remaining(), 0);

    const EffectRule& fixed = *set.Find(EffectRuleIds::PlayPara);
    // The same parameter is read in three ways: as -3.7, cut towards zero to -3, and as an
    // unsigned number, where -3 becomes 4294967296 - 3 = 4294967293.
    EXPECT_FLOAT_EQ(fixed.F(0, 0), -3.7f);    // type 7 is read as the last known
    EXPECT_EQ(fixed.I(0, 0), -3);
    EXPECT_EQ(fixed.Params[0].AsDword(), 4294967293u);
    EXPECT_EQ(fixed.F(1, 0), -2);
    // All 32 bits are set. As a float the value 4294967295 is rounded up to 4294967296, and as a
    // signed number it is -1.
    EXPECT_EQ(fixed.F(2, 0), 4294967296.0f);
    EXPECT_EQ(fixed.I(2, 0), -1);
    // The second argument is the answer for an index that doesn't exist, whether it is too high or
    // negative.
    EXPECT_EQ(fixed.F(5, 2), 2);
    EXPECT_EQ(fixed.I(-1, 2), 2);

    const EffectRule& moving = *set.Find(EffectRuleIds::Translation);
    EXPECT_TRUE(moving.IsDynamic && moving.Loop);
    EXPECT_EQ(moving.Frames.at(0).Time, 0.25f);
    EXPECT_EQ(moving.Frames[0].F(0, 0), 1.5f);
    EXPECT_EQ(moving.Frames[0].D(1), 0u);
    EXPECT_EQ(set.Find(1), nullptr);
    EXPECT_EQ(EffectRuleIds::Name(10002) + " " + EffectRuleIds::Name(7), "rotationAxis rule7");
}

TEST(EffectRuleSet, SaysWhatIsWrongWithARule)
{
    // The position behind @ is that of the class number itself: 1003 is the third number and
    // stands at byte 8, 2001 is the ninth and stands at 32. Unlike the list counts of a bullet, a
    // negative count is an error here. A rule of class 1001 has a count of frames behind its
    // parameters, which the row with 65 parameters never reaches.
    const struct {
        ByteWriter rules;
        const char* error;
    } cases[] = {
        {ByteWriter().U32s({9, 4097}), "kural sayısı geçersiz: 4097"},
        {ByteWriter().U32(9).I32(-1), "kural sayısı geçersiz: -1"},
        {ByteWriter().U32s({9, 1, 1003}), "kural sınıfı 1003 desteklenmiyor @ 8"},
        {ByteWriter().U32s({9, 1, 1002, 0, 0, 0, 65}), "parametre sayısı geçersiz: 65"},
        {ByteWriter().U32s({9, 1, 1001, 0, 0, 0, 0, 100001}), "kare sayısı geçersiz: 100001"},
        {ByteWriter().U32s({9, 1, 1001, 0, 0, 0, 0, 1, 2001}), "kare sınıfı 2001 (2002 beklenirdi) @ 32"},
    };
    for (const auto& c : cases) {
        ByteReader reader(c.rules.Bytes);
        EXPECT_EQ(ErrorOf([&] { EffectRuleSet::Read(reader); }), std::string("DataFormatError: ") + c.error);
    }
}

TEST(ParticleEmitterParam, EachVersionHasItsKeys)
{
    // The defaults matter as much as the fields: what a version lacks has to come out as the older
    // behaviour, such as following the emitter before version 2.
    for (const uint32_t version : {0, 1, 2, 3}) {
        ByteWriter bytes = ParticleEmitter(version);
        if (version >= 3)
            bytes.U32s({1, 1, 0}).F32s({1, 2, 3});    // a way without end points
        ByteReader reader(bytes.Bytes);
        const ParticleEmitterParam e = ParticleEmitterParam::Read(reader);
        EXPECT_EQ(reader.Remaining(), 0) << version;
        EXPECT_EQ(e.FollowEmitter, version < 2);
        EXPECT_EQ(std::tuple(e.ParticleNum, e.PerEmitNum, e.MaxAngle), std::tuple(11, 14, 20));
        EXPECT_EQ(e.ColorScaleLife, version >= 2);
        EXPECT_EQ(e.Power.at(0).Resistance, 7);
        EXPECT_EQ(e.Power[0].WorldDirectionRange.Z, version >= 1 ? 16 : 0);
        EXPECT_EQ(e.Power[0].Time, 0.5f);
        EXPECT_EQ(std::tuple(e.Color.at(0).B, e.Color[0].BRange, e.Color[0].Time), std::tuple(3, 6, 0.25f));
        EXPECT_EQ(std::tuple(e.Alpha.at(0).Alpha, e.Alpha[0].AlphaRange), std::tuple(100, 10));
        // Before version 2 the alpha key has the time of the color key, 0.25, and is blended. From
        // then on it has a time of its own, 0.75.
        EXPECT_EQ(e.Alpha[0].Time, version >= 2 ? 0.75f : 0.25f);
        EXPECT_EQ(e.Alpha[0].Lerp, version < 2);
        EXPECT_EQ(e.Scale.at(0).Uniform, version >= 2);
        EXPECT_EQ(std::tuple(e.Roll.at(0).ZRange, e.Roll[0].Time), std::tuple(6, 7));
        EXPECT_EQ(std::tuple(e.FaceType, e.EndTex, e.ColorOffsetMode), std::tuple(21u, 26u, 29));
        // Origins and ends are counted apart, so a way may have one point in the first list and
        // none in the second.
        EXPECT_EQ(e.DestineWayOrigins.size(), version >= 3 ? 1u : 0u);
        EXPECT_EQ(e.DestineWayEnds.size(), 0u);
    }
}

TEST(ParticleEmitterParam, RefusesCountsBeyondItsLimits)
{
    ByteWriter way = ParticleEmitter(3).U32(100001);
    ByteReader reader(way.Bytes);
    EXPECT_EQ(ErrorOf([&] { ParticleEmitterParam::Read(reader); }), "DataFormatError: yol noktası sayısı geçersiz: 100001");

    // The bytes before the first count number exactly 100, which is why the error gives 100 as its
    // position. If the emitter's fixed part changes its size, both numbers have to follow.
    std::string keys = ParticleEmitter(0).Bytes.substr(0, 100);    // up to the first count
    keys += ByteWriter().U32(100001).Bytes;
    ByteReader other(keys);
    EXPECT_EQ(ErrorOf([&] { ParticleEmitterParam::Read(other); }), "DataFormatError: anahtar sayısı geçersiz: 100001 @ 100");
}

TEST(HoxEffectFile, EachVersionHasItsHead)
{
    for (const uint32_t version : {0, 1, 2}) {
        // Kind 3 is a trail, whose body isn't read. BodyOffset then points at the four bytes of
        // "body", and they don't count as trailing.
        const std::string bytes = EffectHead(version, 3).Raw("body").Bytes;
        const HoxEffectFile effect = HoxEffectFile::Read(bytes);
        EXPECT_TRUE(HoxEffectFile::LooksLikeEffect(bytes));
        // Version 0 has neither sound nor quake, so both hold their marks for none, 0xFFFFFFFF and
        // -1, and not 0.
        EXPECT_EQ(effect.SoundIndex, version >= 1 ? 44 : 0xFFFFFFFF);
        EXPECT_EQ(effect.QuakeStart, version >= 1 ? 8 : -1);
        EXPECT_EQ(effect.Kind(), HoxEffectKind::Trail);
        EXPECT_EQ(effect.BodyOffset, int32_t(bytes.size()) - 4) << version;
        EXPECT_FALSE(effect.BodyParsed);
        EXPECT_EQ(effect.TrailingBytes, 0);
    }
    // Eleven bytes are too few for a head, so the check has to say no without reading beyond them.
    EXPECT_FALSE(HoxEffectFile::LooksLikeEffect(EffectHead(0, 0).Bytes.substr(0, 11)));
    EXPECT_EQ(ErrorOf([] { HoxEffectFile::Read("12345678"); }), "DataFormatError: hoxeffect başlığı (1979, 1206) yok");
}

TEST(HoxEffectFile, ReadsThreeKindsOfBody)
{
    // Bytes behind a body that has been read are no error but are counted: "extra" makes 5.
    const HoxEffectFile unit =
        HoxEffectFile::Read(EffectHead(1, 0).U32s({1, 2, 333}).Raw(EffectRules().Bytes).Raw("extra").Bytes);
    EXPECT_EQ(unit.Unit->HoxId, 333u);
    EXPECT_EQ(unit.Unit->Rules.Rules.size(), 2u);
    EXPECT_TRUE(unit.BodyParsed);
    EXPECT_EQ(unit.TrailingBytes, 5);

    // The last number, 2, is the count of children. Each child begins with its class, 2000, and
    // ends with a rule set.
    ByteWriter set = EffectHead(0, 1).U32s({1, 2, 2});
    set.U32s({2000, 1, 71}).Raw(EffectRules().Bytes);
    // Taken after the first child, before the good second one is added, so the wrong class 2002
    // stands in the place of the second child. It is the last number, which puts it at the size
    // less 4.
    const std::string broken = set.Bytes + ByteWriter().U32(2002).Bytes;
    // The second child has an empty rule set. Reaching its id, 72, shows that the rules of the
    // first were read to their exact end.
    set.U32s({2000, 1, 72}).U32s({0, 0});
    EXPECT_EQ(HoxEffectFile::Read(set.Bytes).Set->Children.at(1).EffectId, 72u);
    EXPECT_EQ(ErrorOf([&] { HoxEffectFile::Read(broken); }),
              "DataFormatError: Set çocuğu sınıfı 2002 (2000 beklenirdi) @ " + std::to_string(broken.size() - 4));
    EXPECT_EQ(ErrorOf([] { HoxEffectFile::Read(EffectHead(0, 1).U32s({1, 2, 4097}).Bytes); }),
              "DataFormatError: Set çocuk sayısı geçersiz: 4097");

    const HoxEffectFile particle = HoxEffectFile::Read(EffectHead(0, 6).U32(0).Raw(ParticleEmitter(1).Bytes).Bytes);
    EXPECT_EQ(particle.NewParticle->TextureId, 3u);
}
