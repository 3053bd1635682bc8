#include "Formats/Effects/HoxEffectFile.h"

#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using namespace Zelk::Formats::Effects;
using TestData::ByteWriter;
using TestData::ErrorOf;
using Zelk::Formats::IO::ByteReader;

namespace {

ByteWriter Param(int32_t type, uint32_t raw) { return ByteWriter().U32(0).I32(type).U32(raw); }

/// A static rule of three parameters and a dynamic one of one frame.
ByteWriter RuleSet()
{
    ByteWriter set;
    set.U32s({9, 2});
    set.U32s({1002, 0, 5000}).U32s({0, 3});
    set.Raw(Param(7, 0xC06CCCCD).Bytes).Raw(Param(-1, 0xFFFFFFFE).Bytes).Raw(Param(1, 0xFFFFFFFF).Bytes);
    set.U32s({1001, 0, 10000}).U32s({0, 1, 1});
    set.U32s({2002, 0, 0}).U32s({0, 1}).Raw(Param(2, 0x3FC00000).Bytes).U32(0).F32(0.25f);
    return set;
}

ByteWriter EffectHead(uint32_t version, int32_t type)
{
    ByteWriter head;
    head.U32s({1979, 1206, version});
    if (version >= 2)
        head.Padded("", 9, 'x');
    if (version >= 1)
        head.U32s({3, 44}).F32(5).I32(6).U32(7).F32s({8, 9});
    return head.I32(type);
}

ByteWriter Emitter(uint32_t version)
{
    ByteWriter e;
    e.U32s({version, 2, 3, 4}).F32s({5, 6, 7, 8, 9}).F32s({1, 2, 3}).F32s({4, 5, 6});
    if (version >= 2)
        e.U32(0);
    e.U32(11).F32s({12, 13}).U32(14).F32s({15, 16, 17, 18}).U32s({19, 20});
    if (version >= 2)
        e.U32s({0, 1, 0, 1, 0});
    e.U32(1).F32s({1, 2, 3, 4, 5, 6, 7});    // power
    if (version >= 1)
        e.F32s({11, 12, 13, 14, 15, 16});
    e.F32(0.5f);
    if (version >= 2)
        e.U32(1).U32s({1, 2, 3, 4, 5, 6}).F32(0.25f).U32(1).U32(1).U32s({100, 10}).F32(0.75f).U32(0);
    else
        e.U32(1).U32s({1, 2, 3, 100, 4, 5, 6, 10}).F32(0.25f).U32(1);
    e.U32(1).F32s({1, 2, 3, 4, 5, 6});    // scale
    if (version >= 2)
        e.U32(1);
    e.F32(0.5f).U32(1);
    e.U32(21).U32(1).F32s({1, 2, 3, 4, 5, 6, 7}).U32(1);    // roll
    return e.U32(1).F32s({1, 2, 3}).U32s({22, 23, 24, 25, 26}).F32(27).U32s({28, 29});
}

}

TEST(EffectRuleSet, ParametersSayWhatTheyAre)
{
    const std::string bytes = RuleSet().Bytes;
    ByteReader reader(bytes);
    const EffectRuleSet set = EffectRuleSet::Read(reader);
    EXPECT_EQ(reader.Remaining(), 0);

    const EffectRule& fixed = *set.Find(EffectRuleIds::PlayPara);
    EXPECT_FLOAT_EQ(fixed.F(0, 0), -3.7f);    // type 7 is read as the last known
    EXPECT_EQ(fixed.I(0, 0), -3);
    EXPECT_EQ(fixed.Params[0].AsDword(), 4294967293u);
    EXPECT_EQ(fixed.F(1, 0), -2);
    EXPECT_EQ(fixed.F(2, 0), 4294967296.0f);
    EXPECT_EQ(fixed.I(2, 0), -1);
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
    for (const uint32_t version : {0, 1, 2, 3}) {
        ByteWriter bytes = Emitter(version);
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
        EXPECT_EQ(e.Alpha[0].Time, version >= 2 ? 0.75f : 0.25f);
        EXPECT_EQ(e.Alpha[0].Lerp, version < 2);
        EXPECT_EQ(e.Scale.at(0).Uniform, version >= 2);
        EXPECT_EQ(std::tuple(e.Roll.at(0).ZRange, e.Roll[0].Time), std::tuple(6, 7));
        EXPECT_EQ(std::tuple(e.FaceType, e.EndTex, e.ColorOffsetMode), std::tuple(21u, 26u, 29));
        EXPECT_EQ(e.DestineWayOrigins.size(), version >= 3 ? 1u : 0u);
        EXPECT_EQ(e.DestineWayEnds.size(), 0u);
    }
}

TEST(ParticleEmitterParam, RefusesCountsBeyondItsLimits)
{
    ByteWriter way = Emitter(3).U32(100001);
    ByteReader reader(way.Bytes);
    EXPECT_EQ(ErrorOf([&] { ParticleEmitterParam::Read(reader); }), "DataFormatError: yol noktası sayısı geçersiz: 100001");

    std::string keys = Emitter(0).Bytes.substr(0, 100);    // up to the first count
    keys += ByteWriter().U32(100001).Bytes;
    ByteReader other(keys);
    EXPECT_EQ(ErrorOf([&] { ParticleEmitterParam::Read(other); }), "DataFormatError: anahtar sayısı geçersiz: 100001 @ 100");
}

TEST(HoxEffectFile, EachVersionHasItsHead)
{
    for (const uint32_t version : {0, 1, 2}) {
        const std::string bytes = EffectHead(version, 3).Raw("body").Bytes;
        const HoxEffectFile effect = HoxEffectFile::Read(bytes);
        EXPECT_TRUE(HoxEffectFile::LooksLikeEffect(bytes));
        EXPECT_EQ(effect.SoundIndex, version >= 1 ? 44 : 0xFFFFFFFF);
        EXPECT_EQ(effect.QuakeStart, version >= 1 ? 8 : -1);
        EXPECT_EQ(effect.Kind(), HoxEffectKind::Trail);
        EXPECT_EQ(effect.BodyOffset, int32_t(bytes.size()) - 4) << version;
        EXPECT_FALSE(effect.BodyParsed);
        EXPECT_EQ(effect.TrailingBytes, 0);
    }
    EXPECT_FALSE(HoxEffectFile::LooksLikeEffect(EffectHead(0, 0).Bytes.substr(0, 11)));
    EXPECT_EQ(ErrorOf([] { HoxEffectFile::Read("12345678"); }), "DataFormatError: hoxeffect başlığı (1979, 1206) yok");
}

TEST(HoxEffectFile, ReadsThreeKindsOfBody)
{
    const HoxEffectFile unit = HoxEffectFile::Read(EffectHead(1, 0).U32s({1, 2, 333}).Raw(RuleSet().Bytes).Raw("extra").Bytes);
    EXPECT_EQ(unit.Unit->HoxId, 333u);
    EXPECT_EQ(unit.Unit->Rules.Rules.size(), 2u);
    EXPECT_TRUE(unit.BodyParsed);
    EXPECT_EQ(unit.TrailingBytes, 5);

    ByteWriter set = EffectHead(0, 1).U32s({1, 2, 2});
    set.U32s({2000, 1, 71}).Raw(RuleSet().Bytes);
    const std::string broken = set.Bytes + ByteWriter().U32(2002).Bytes;
    set.U32s({2000, 1, 72}).U32s({0, 0});
    EXPECT_EQ(HoxEffectFile::Read(set.Bytes).Set->Children.at(1).EffectId, 72u);
    EXPECT_EQ(ErrorOf([&] { HoxEffectFile::Read(broken); }),
              "DataFormatError: Set çocuğu sınıfı 2002 (2000 beklenirdi) @ " + std::to_string(broken.size() - 4));
    EXPECT_EQ(ErrorOf([] { HoxEffectFile::Read(EffectHead(0, 1).U32s({1, 2, 4097}).Bytes); }),
              "DataFormatError: Set çocuk sayısı geçersiz: 4097");

    const HoxEffectFile particle = HoxEffectFile::Read(EffectHead(0, 6).U32(0).Raw(Emitter(1).Bytes).Bytes);
    EXPECT_EQ(particle.NewParticle->TextureId, 3u);
}
