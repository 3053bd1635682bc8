/*
 * Reads the input as an effect file and, if it holds a unit, asks each rule and each of its frames
 * for a value. The seeds are small files of rules and of particle emitters.
 */
#include "Formats/Effects/HoxEffectFile.h"
#include "Fuzz/Fuzz.h"
#include "TestData/EffectFile.h"

using TestData::ByteWriter;
using TestData::EffectHead;
using namespace Zelk::Formats::Effects;

std::vector<std::string> Fuzz::Seeds()
{
    const std::string rules = TestData::EffectRules().Bytes;
    return {
        EffectHead(1, 0).U32s({1, 2, 333}).Raw(rules).Bytes,
        EffectHead(2, 1).U32s({1, 2, 1}).U32s({2000, 1, 71}).Raw(rules).Bytes,
        EffectHead(0, 6).U32(0).Raw(TestData::ParticleEmitter(1).Bytes).Bytes,
        EffectHead(0, 6).U32(0).Raw(TestData::ParticleEmitter(3).U32s({1, 1, 0}).F32s({1, 2, 3}).Bytes).Bytes,
    };
}

void Fuzz::Run(std::string_view input)
{
    const HoxEffectFile effect = HoxEffectFile::Read(input);
    if (!effect.Unit)
        return;
    for (const EffectRule& rule : effect.Unit->Rules.Rules) {
        // Index 0 is asked for without checking that the rule or frame holds anything, so the
        // accessors must cope with empty ones.
        rule.I(0, 0);
        for (const RuleFrame& frame : rule.Frames)
            frame.D(0);
    }
}
