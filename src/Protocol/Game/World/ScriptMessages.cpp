/*
 * Builds the server messages that scripts send to a player, each a command with up to three 16-bit
 * parameters and packed data. RollText and U32s make only the data, which the caller hands on to
 * RollMsg; the others return a whole message. Nothing is kept between calls.
 */
#include "Protocol/Game/World/ScriptMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/FmiCmd.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

SPackMessage ScriptMessages::RollMsg(uint16_t type, uint16_t ball, uint16_t func, std::string data)
{
    return {FmiCmd::FMI_STOC_ITEM_ROLLMSG, type, ball, func, std::move(data)};
}

std::string ScriptMessages::RollText(std::string_view text, int32_t maxChars)
{
    // One char of the budget is kept for the zero, so maxChars 5 leaves 4. The max with 0 keeps
    // maxChars 0 from becoming a huge size_t.
    const std::string cut = Base::Utf16Substring(text, 0, size_t(std::max(0, maxChars - 1)));
    ArchiveWriter w;
    // The count includes the zero: "abc" is written as 4.
    w.I32(int32_t(Base::Utf16Length(cut)) + 1);
    w.Utf16(cut);
    w.U16(0);
    return std::move(w).ToArray();
}

std::string ScriptMessages::U32s(const std::vector<uint32_t>& values)
{
    std::string data;
    for (const uint32_t value : values)
        data += Pack(value);
    return data;
}

SPackMessage ScriptMessages::NpcSayText(uint32_t crid, std::string_view text)
{
    // The 32-bit id travels as two halves, high one first: 0x00012345 gives 1 and 0x2345.
    return {FmiCmd::FMI_STOC_PACK_CMD_NPCSAY, uint16_t(crid >> 16), uint16_t(crid), 0, FeatureWire::TerminatedText(text)};
}

SPackMessage ScriptMessages::Zonked(uint32_t time)
{
    return {FmiCmd::FMI_STOC_ER_CMD_PLAYER_ZONKED, NoPara, NoPara, NoPara, Pack(time)};
}

SPackMessage ScriptMessages::Shock(float altitude, float maxTime, float frequency)
{
    return {FmiCmd::FMI_STOC_SHOCK_MSG, 0, NoPara, NoPara, Pack(altitude, maxTime, frequency)};
}

SPackMessage ScriptMessages::Hdr(const std::vector<float>& start, uint32_t delay, uint32_t sceneRaw, int32_t mode,
                                 const std::vector<float>& end, uint32_t delayEnd)
{
    constexpr size_t Values = 7;
    ArchiveWriter w;
    const auto seven = [&](const std::vector<float>& values) {
        // Missing values become 0 and surplus ones are dropped, so the fields behind keep their
        // offsets.
        for (size_t i = 0; i < Values; i++)
            w.F32(i < values.size() ? values[i] : 0);
    };
    seven(start);
    w.Bytes(Pack(delay, sceneRaw, mode));
    seven(end);
    w.U32(delayEnd);
    return {FmiCmd::FMI_STOC_CHANGE_HDR_INFO, NoPara, NoPara, NoPara, std::move(w).ToArray()};
}

}
