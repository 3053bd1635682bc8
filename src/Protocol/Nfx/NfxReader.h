#pragma once

#include "Protocol/Nfx/NfxPack.h"
#include "Protocol/ReceiveBuffer.h"

#include <optional>

namespace Zelk::Protocol::Nfx {

/// Takes the gate's stream apart into MPacks. After a ProtocolException the stream is lost.
class NfxReader {
public:
    explicit NfxReader(const NfxScrambling& how = {}) : _how(how) {}

    void Append(std::string_view data);                     // decodes every PACK that is complete
    std::optional<MPack> TryRead();                         // the oldest MPack, none while no PACK is complete
    std::optional<MPack> Read(const ByteSource& stream);    // waits for one; none at the end of the stream

    size_t Buffered() const { return _buffer.Count(); }    // bytes that wait for the rest of their PACK
    int64_t PacksReceived = 0;

private:
    NfxScrambling _how;
    ReceiveBuffer _buffer{8192};
    std::vector<MPack> _ready;
    size_t _taken = 0;    // of the ready ones
};

}
