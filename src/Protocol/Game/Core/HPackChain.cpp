/*
 * Splits a block of client data into its messages and turns single messages back into bytes. Each
 * starts with a 12-byte header whose first field counts header and data together, and Parse steps
 * from one to the next by that size. A malformed message throws, so the caller gets none of those
 * before it either.
 */
#include "Protocol/Game/Core/HPackChain.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

HPackClientHeader HPackClientHeader::Read(std::string_view window) { return Base::Load<HPackClientHeader>(window); }
void HPackClientHeader::Write(std::span<char> window) const { Base::Store(window, 0, *this); }
// Read and Write copy the struct as it lies in memory, so padding or a new field would change the
// wire layout.
static_assert(sizeof(HPackClientHeader) == HPackClientHeader::Size);

void HPackMessage::WriteTo(std::span<char> dest) const
{
    if (dest.size() < PackSize())
        throw Base::ArgumentOutOfRange("dest");
    HPackClientHeader{uint16_t(PackSize()), Cmd, Para1, Para2, Para3, Sequence}.Write(dest);
    std::memcpy(dest.data() + HPackClientHeader::Size, Data.data(), Data.size());
}

std::string HPackMessage::ToArray() const
{
    std::string bytes(PackSize(), '\0');
    WriteTo(bytes);
    return bytes;
}

std::string HPackMessage::ToString() const
{
    return Base::Format("HPACK {{{0}, {1}, {2}, {3}, seq 0x{4:X4}}} + {5} B", Cmd, Para1, Para2, Para3, Sequence, Data.size());
}

std::vector<HPackMessage> HPackChain::Parse(std::string_view mpackData)
{
    std::vector<HPackMessage> messages;
    for (std::string_view rest = mpackData; !rest.empty();) {
        // One byte left over can't hold a size field.
        if (rest.size() < sizeof(HPackClientHeader::PackSize))
            throw ProtocolException(Base::Format("HPACK chain: {0} trailing byte(s)", rest.size()));
        const size_t size = Base::Load<uint16_t>(rest);
        // The lower bound also keeps the loop going: a size of 0 would never shorten the rest, and
        // one below 12 would make the data length wrap around.
        if (size < HPackClientHeader::Size || size > HPackClientHeader::MaxPackSize)
            throw ProtocolException(
                Base::Format("HPACK size {0} outside [{1}, {2}]", size, HPackClientHeader::Size, HPackClientHeader::MaxPackSize));
        // Since size is at least 12 here, passing this also proves that a whole header can be
        // read.
        if (size > rest.size())
            throw ProtocolException(Base::Format("HPACK size {0} exceeds remaining {1}", size, rest.size()));
        const HPackClientHeader h = HPackClientHeader::Read(rest);
        messages.push_back({h.Para0, h.Para1, h.Para2, h.Para3, h.SequenceCode,
                            std::string(rest.substr(HPackClientHeader::Size, size - HPackClientHeader::Size))});
        // Sizes 12 and 16 in a block of 28 leave 16, then 0, which ends the loop.
        rest.remove_prefix(size);
    }
    return messages;
}

}
