/*
 * Numbers the client's messages and queues their bytes for Flush.
 */
#include "Protocol/Game/Core/HPackChainWriter.h"

#include "Base/Errors.h"
#include "Base/Format.h"

namespace Zelk::Protocol::Game {

HPackMessage HPackChainWriter::Add(uint16_t cmd, uint16_t para1, uint16_t para2, uint16_t para3, std::string_view data)
{
    // Tested before Sequence.Next, so a refused message uses up no number: 476 data bytes pass,
    // 477 throw.
    if (data.size() > HPackClientHeader::MaxDataSize)
        throw Base::ArgumentError(
            Base::Format("HPACK {0} > {1}", HPackClientHeader::Size + data.size(), HPackClientHeader::MaxPackSize));
    HPackMessage message{cmd, para1, para2, para3, Sequence.Next(cmd), std::string(data)};
    _blocks.Add(message.ToArray());
    return message;
}

}
