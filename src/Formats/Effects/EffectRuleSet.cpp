/*
 * Reads the rules of an effect and gives typed access to their parameters. EffectRuleSet::Read
 * looks at the class id before each rule and hands over to ReadStatic or ReadDynamic, which share
 * ReadBase and ReadParams. Parameters stay raw 32-bit values with a type and are converted when
 * asked for. All reading moves one shared reader forward, so the order of the calls is the layout
 * of the file.
 */
#include "Formats/Effects/EffectRuleSet.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Formats/Effects/HoxEffectFile.h"

#include <algorithm>
#include <bit>

namespace Zelk::Formats::Effects {

using IO::ByteReader;

namespace EffectRuleIds {

std::string Name(int32_t id)
{
    switch (id) {
    case GoRound: return "goRound";
    case NewQuake: return "screenShake";
    case PlayPara: return "playPara";
    case Camera: return "billboard";
    case Timer: return "timer";
    case CullMode: return "cullMode";
    case TipWithTerrain: return "tipWithTerrain";
    case TopAll: return "topAll";
    case OutTimeCtrlZoom: return "outTimeCtrlZoom";
    case OutTimeCtrlPlay: return "outTimeCtrlPlay";
    case FollowObject: return "followObject";
    case RenderUi: return "renderUi";
    case Perturbation: return "perturbation";
    case Translation: return "translation";
    case Scaling: return "scaling";
    case Rotation: return "rotationAxis";
    case Rotation2: return "rotation";
    case Alpha: return "alpha";
    case Color: return "color";
    case IdxColor: return "indexColor";
    default: return "rule" + std::to_string(id);
    }
}

}

namespace {

constexpr int32_t UnsignedType = 1;
constexpr int32_t FloatType = 2;

// Gives null for an index outside the list, negative ones included, so that the accessors can fall
// back to their default. The pointer is into the vector and lasts only until that changes.
const RuleParam* At(const std::vector<RuleParam>& params, int32_t i)
{
    return i >= 0 && size_t(i) < params.size() ? &params[size_t(i)] : nullptr;
}

}

float RuleParam::AsFloat() const
{
    // Only a float has its bits reinterpreted; integers are converted by value. Raw 0xFFFFFFFF
    // gives -1 as signed, but about 4.29 billion as unsigned.
    return Type == FloatType ? std::bit_cast<float>(Raw) : Type == UnsignedType ? float(Raw) : float(int32_t(Raw));
}

int32_t RuleParam::AsInt() const { return Type == FloatType ? Base::ToInt(AsFloat()) : int32_t(Raw); }

uint32_t RuleParam::AsDword() const
{
    if (Type != FloatType)
        return Raw;
    const float value = AsFloat();
    // A negative float goes through a signed integer, so -1.0 becomes 0xFFFFFFFF. A large one
    // stops at the greatest 32-bit value instead of wrapping: 5e9 gives 4294967295.
    return value < 0 ? uint32_t(Base::ToInt(value)) : uint32_t(std::min<int64_t>(Base::ToLong(value), UINT32_MAX));
}

RuleParam RuleParam::Read(ByteReader& reader)
{
    reader.U32();
    // An unknown type is forced into 0 to 2 rather than refused: 7 is taken as float, -1 as
    // signed. The braces guarantee that the type is read before the value.
    return {std::clamp(reader.I32(), 0, FloatType), reader.U32()};
}

float RuleFrame::F(int32_t i, float otherwise) const
{
    const RuleParam* param = At(Params, i);
    return param ? param->AsFloat() : otherwise;
}

uint32_t RuleFrame::D(int32_t i) const
{
    const RuleParam* param = At(Params, i);
    return param ? param->AsDword() : 0;
}

float EffectRule::F(int32_t i, float otherwise) const
{
    const RuleParam* param = At(Params, i);
    return param ? param->AsFloat() : otherwise;
}

int32_t EffectRule::I(int32_t i, int32_t otherwise) const
{
    const RuleParam* param = At(Params, i);
    return param ? param->AsInt() : otherwise;
}

int32_t EffectRule::ReadBase(ByteReader& reader)
{
    reader.U32();
    return reader.I32();
}

void EffectRule::ReadParams(ByteReader& reader, std::vector<RuleParam>& params)
{
    reader.U32();
    // More than 64 parameters are refused before any is read, which also bounds what a damaged
    // count can allocate.
    for (int64_t left = reader.Limited(reader.U32(), 64, "parametre sayısı geçersiz: {0}"); left > 0; left--)
        params.push_back(RuleParam::Read(reader));
}

EffectRule EffectRule::ReadStatic(ByteReader& reader)
{
    EffectRule rule{.RuleId = ReadBase(reader)};
    ReadParams(reader, rule.Params);
    return rule;
}

EffectRule EffectRule::ReadDynamic(ByteReader& reader)
{
    // Params stays empty for a dynamic rule; its values are in the frames.
    EffectRule rule{.IsDynamic = true, .RuleId = ReadBase(reader)};
    reader.U32();
    rule.Loop = reader.Flag32();
    for (int64_t left = reader.Limited(reader.I32(), 100000, "kare sayısı geçersiz: {0}"); left > 0; left--) {
        // Taken before the class id is read, so that the error names where the frame begins.
        const int64_t at = reader.Position;
        if (const int32_t kind = reader.I32(); kind != HoxEffectFile::XscidRuleFrame)
            throw Base::DataFormatError(Base::Format("kare sınıfı {0} (2002 beklenirdi) @ {1}", kind, at));
        RuleFrame frame;
        // A frame has the same head as a rule, but its id is not kept.
        ReadBase(reader);
        ReadParams(reader, frame.Params);
        reader.U32();
        frame.Time = reader.F32();
        rule.Frames.push_back(std::move(frame));
    }
    return rule;
}

const EffectRule* EffectRuleSet::Find(int32_t ruleId) const
{
    // Searches in file order, so with duplicate ids the earliest rule wins. The result points into
    // Rules and must not outlive a change to it.
    const auto found = std::ranges::find(Rules, ruleId, &EffectRule::RuleId);
    return found == Rules.end() ? nullptr : &*found;
}

EffectRuleSet EffectRuleSet::Read(ByteReader& reader)
{
    EffectRuleSet set{.Version = reader.U32()};
    for (int64_t left = reader.Limited(reader.I32(), 4096, "kural sayısı geçersiz: {0}"); left > 0; left--) {
        const int64_t at = reader.Position;
        const int32_t kind = reader.I32();
        if (kind == HoxEffectFile::XscidDynamicRule)
            set.Rules.push_back(EffectRule::ReadDynamic(reader));
        else if (kind == HoxEffectFile::XscidStaticRule)
            set.Rules.push_back(EffectRule::ReadStatic(reader));
        else
            throw Base::DataFormatError(Base::Format("kural sınıfı {0} desteklenmiyor @ {1}", kind, at));
    }
    return set;
}

}
