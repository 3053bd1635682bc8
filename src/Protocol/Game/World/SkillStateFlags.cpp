/*
 * Keeps two bits for each state, on and self-given, and packs them into a property value that
 * leaves out empty bytes. Both arrays use the same place for a state, byte id / 8 and bit id % 8.
 * The value is a length byte, a 32-bit header that names the bytes in use, and a Flag and Releaser
 * pair for each of them.
 */
#include "Protocol/Game/World/SkillStateFlags.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Protocol::Game {

namespace {

constexpr size_t HeaderEnd = 5;    // behind the length and the header

bool IsOn(const std::array<uint8_t, SkillStateFlags::ByteCount>& bytes, int32_t stateId)
{
    // State 77 is bit 5 of byte 9. An id out of range counts as off here, while Set throws.
    return stateId >= 0 && stateId < SkillStateFlags::StateCount && (bytes[size_t(stateId) / 8] >> (stateId % 8) & 1);
}

void Turn(uint8_t& byte, int32_t bit, bool on) { byte = uint8_t((byte & ~(1 << bit)) | int(on) << bit); }

}

SkillStateFlags& SkillStateFlags::Set(int32_t stateId, bool on, bool self)
{
    if (stateId < 0 || stateId >= StateCount)
        throw Base::ArgumentOutOfRange("stateId");
    Turn(Flag[size_t(stateId) / 8], stateId % 8, on);
    // A state that is off is never self-given. Header looks only at Flag, so a Releaser bit alone
    // could be lost in the property value.
    Turn(Releaser[size_t(stateId) / 8], stateId % 8, on && self);
    return *this;
}

bool SkillStateFlags::Has(int32_t stateId) const { return IsOn(Flag, stateId); }
bool SkillStateFlags::IsSelf(int32_t stateId) const { return IsOn(Releaser, stateId); }

uint32_t SkillStateFlags::Header() const
{
    uint32_t header = 0;
    for (size_t i = 0; i < ByteCount; i++)
        ArchiveExtensions::AddIf(header, 1u << i, Flag[i] != 0);
    return header;
}

std::string SkillStateFlags::ToPropValue() const
{
    std::string value = ArchiveExtensions::Pack(uint8_t(0), Header());
    // State 77 alone gives header bit 9 and one pair, 7 bytes in all; 32 used bytes give 5 + 32 *
    // 2 = 69, which is MaxPropSize.
    for (const int32_t i : ArchiveExtensions::Bits(Header(), ByteCount))
        value += ArchiveExtensions::Pack(Flag[size_t(i)], Releaser[size_t(i)]);
    // The length is known only now and counts its own byte.
    value[0] = char(value.size());
    return value;
}

SkillStateFlags SkillStateFlags::FromPropValue(std::string_view value)
{
    SkillStateFlags flags;
    if (value.size() < HeaderEnd)
        return flags;
    const size_t length = uint8_t(value[0]);
    // Bytes missing at the end read as 0.
    const auto byte = [&](size_t at) { return at < value.size() ? uint8_t(value[at]) : uint8_t(0); };
    size_t at = HeaderEnd;
    for (const int32_t i : ArchiveExtensions::Bits(Base::Load<uint32_t>(value, 1), ByteCount)) {
        // The stated length wins over the header: pairs beyond it stay empty.
        if (at >= length)
            break;
        flags.Flag[size_t(i)] = byte(at);
        flags.Releaser[size_t(i)] = byte(at + 1);
        at += 2;
    }
    return flags;
}

}
