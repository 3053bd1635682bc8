/*
 * Turns a message into bytes, and reads and writes the ten-byte header in front of it. ToArray
 * sizes the buffer that WriteTo then fills.
 */
#include "Protocol/Game/Core/SPackMessage.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Format.h"

namespace Zelk::Protocol::Game {

SPackClientHeader SPackClientHeader::Read(std::string_view window) { return Base::Load<SPackClientHeader>(window); }
void SPackClientHeader::Write(std::span<char> window) const { Base::Store(window, 0, *this); }
// The struct is loaded and stored whole, so padding would break the layout on the wire.
static_assert(sizeof(SPackClientHeader) == SPackClientHeader::Size);

void SPackMessage::WriteTo(std::span<char> dest) const
{
    // The length field has 16 bits, which leaves at most 65525 bytes for the data.
    if (PackSize() > UINT16_MAX)
        throw Base::InvalidState("SPACK too large");
    if (dest.size() < PackSize())
        throw Base::ArgumentOutOfRange("dest");
    SPackClientHeader{uint16_t(PackSize()), Cmd, Para1, Para2, Para3}.Write(dest);
    std::memcpy(dest.data() + SPackClientHeader::Size, Data.data(), Data.size());
}

std::string SPackMessage::ToArray() const
{
    std::string bytes(PackSize(), '\0');
    WriteTo(bytes);
    return bytes;
}

std::string SPackMessage::ToString() const
{
    return Base::Format("SPACK {{{0}, {1}, {2}, {3}}} + {4} B", Cmd, Para1, Para2, Para3, Data.size());
}

}
