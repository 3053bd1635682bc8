#include "Protocol/Nfx/NfxReader.h"

namespace Zelk::Protocol::Nfx {

void NfxReader::Append(std::string_view data)
{
    _buffer.Append(data);
    while (_buffer.Count() >= NfxLimits::PackHeaderSize) {
        const std::string_view waiting = _buffer.Waiting();
        const PackHeader header = PackHeader::Read(waiting);
        NfxPack::ValidateHeader(header);
        if (waiting.size() < header.PackSize)
            break;
        NfxPack::Decode(waiting.substr(0, header.PackSize), _how, _ready);
        PacksReceived++;
        _buffer.Consume(header.PackSize);
    }
}

std::optional<MPack> NfxReader::TryRead()
{
    if (_taken == _ready.size()) {
        _ready.clear();
        _taken = 0;
        return std::nullopt;
    }
    return std::move(_ready[_taken++]);
}

std::optional<MPack> NfxReader::Read(const ByteSource& stream) { return ReadNext(*this, stream, "Nfx PACK truncated"); }

}
