#pragma once

#include "Formats/IO/ByteReader.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Zelk::Formats::Effects {

/// The ids of the rules that drive an effect.
namespace EffectRuleIds {
constexpr int32_t GoRound = 0;
constexpr int32_t NewQuake = 1;
constexpr int32_t PlayPara = 5000;
constexpr int32_t Camera = 5001;
constexpr int32_t Timer = 5002;
constexpr int32_t CullMode = 5003;
constexpr int32_t TipWithTerrain = 5004;
constexpr int32_t TopAll = 5005;
constexpr int32_t OutTimeCtrlZoom = 5006;
constexpr int32_t OutTimeCtrlPlay = 5007;
constexpr int32_t FollowObject = 5008;
constexpr int32_t RenderUi = 5009;
constexpr int32_t Perturbation = 5011;
constexpr int32_t Translation = 10000;
constexpr int32_t Scaling = 10001;
constexpr int32_t Rotation = 10002;
constexpr int32_t Rotation2 = 10003;
constexpr int32_t Alpha = 15000;
constexpr int32_t Color = 15001;
constexpr int32_t IdxColor = 15002;

std::string Name(int32_t id);    // "rule7" for one that has none
}

/// 32 bits and what they are.
struct RuleParam {
    int32_t Type = 0;    // 0 signed, 1 unsigned, 2 float
    uint32_t Raw = 0;

    float AsFloat() const;
    int32_t AsInt() const;
    uint32_t AsDword() const;
    static RuleParam Read(IO::ByteReader& reader);
};

struct RuleFrame {
    float Time = 0;
    std::vector<RuleParam> Params;

    float F(int32_t i, float otherwise) const;
    uint32_t D(int32_t i) const;    // 0 when there is none
};

/// A static rule has parameters, a dynamic one key frames of parameters.
struct EffectRule {
    bool IsDynamic = false;
    int32_t RuleId = 0;
    std::vector<RuleParam> Params;
    bool Loop = false;
    std::vector<RuleFrame> Frames;

    float F(int32_t i, float otherwise) const;
    int32_t I(int32_t i, int32_t otherwise) const;

    static EffectRule ReadStatic(IO::ByteReader& reader);    // behind the class id
    static EffectRule ReadDynamic(IO::ByteReader& reader);
    static int32_t ReadBase(IO::ByteReader& reader);    // returns the rule's id
    static void ReadParams(IO::ByteReader& reader, std::vector<RuleParam>& params);
};

/// What animates and configures one effect.
struct EffectRuleSet {
    uint32_t Version = 0;
    std::vector<EffectRule> Rules;

    const EffectRule* Find(int32_t ruleId) const;    // the first one, or null
    static EffectRuleSet Read(IO::ByteReader& reader);
};

}
