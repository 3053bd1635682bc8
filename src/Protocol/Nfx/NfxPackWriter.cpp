#include "Protocol/Nfx/NfxPackWriter.h"

namespace Zelk::Protocol::Nfx {

using namespace NfxLimits;

bool NfxPackWriter::Send(uint16_t type, uint16_t p0, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data,
                         uint32_t authId)
{
    if (data.size() > MaxMPackDataSize)
        return false;
    MPack mpack = MPack::Create(type, p0, p1, p2, p3, data, authId);
    mpack.Header.Id = NextLogicPackId();
    return Push(std::move(mpack));
}

bool NfxPackWriter::SendCommand(uint16_t command, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data)
{
    return Send(MPackType::MPT_COMMAND, command, p1, p2, p3, data);
}

bool NfxPackWriter::Push(MPack mpack)
{
    if (mpack.Data.size() > MaxMPackDataSize)
        return false;
    const size_t size = LengthPrefixSize + mpack.WireSize();
    if (!_current.empty() && _currentSize + size >= PackSize)    // a shared PACK stays one byte below the limit
        Close();
    mpack.Header.PackSize = uint16_t(mpack.WireSize());
    _current.push_back(std::move(mpack));
    _currentSize += size;
    return true;
}

void NfxPackWriter::Close()
{
    if (_current.empty())
        return;
    _done.push_back(NfxPack::Encode(_current, _how));
    _current.clear();
    _currentSize = PackHeaderSize;
}

std::string NfxPackWriter::Flush()
{
    std::string bytes;
    for (const std::string& pack : FlushPacks())
        bytes += pack;
    return bytes;
}

std::vector<std::string> NfxPackWriter::FlushPacks()
{
    Close();
    return std::exchange(_done, {});
}

}
