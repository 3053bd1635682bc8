#include "Protocol/Nfx/NfxPack.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Nfx {

using namespace NfxLimits;

PackHeader PackHeader::Read(std::string_view window) { return Base::Load<PackHeader>(window); }
void PackHeader::Write(std::span<char> window) const { Base::Store(window, 0, *this); }
static_assert(sizeof(PackHeader) == PackHeaderSize);

namespace {

int32_t Key(const PackHeader& header) { return NfxCipher::PackKey(header.PackSize, header.NumberLogicalPack); }

/// Takes the next MPack off the front of the body.
MPack TakeMPack(std::string_view& body)
{
    if (body.size() < LengthPrefixSize)
        throw ProtocolException("MPACK length prefix past end of PACK");
    const size_t length = Base::Load<uint16_t>(body);
    body.remove_prefix(LengthPrefixSize);
    if (length > body.size())
        throw ProtocolException(Base::Format("MPACK len {0} exceeds PACK remainder {1}", length, body.size()));
    if (length > MaxMPackSize)
        throw ProtocolException(Base::Format("MPACK len {0} > {1}", length, MaxMPackSize));
    if (length < MPackHeaderSize)
        throw ProtocolException(Base::Format("MPACK len {0} < {1}", length, MPackHeaderSize));
    const MPackHeader header = MPackHeader::Read(body);
    if (header.PackSize != length)
        throw ProtocolException(Base::Format("MPACK len {0} != m_nPackSize {1}", length, header.PackSize));
    MPack mpack{header, std::string(body.substr(MPackHeaderSize, length - MPackHeaderSize))};
    body.remove_prefix(length);
    return mpack;
}

}

std::string NfxPack::Encode(const std::vector<MPack>& mpacks, const NfxScrambling& how)
{
    size_t total = PackHeaderSize;
    for (const MPack& mpack : mpacks)
        total += LengthPrefixSize + mpack.WireSize();
    if (total > PackSize)
        throw Base::ArgumentError(Base::Format("PACK {0} > {1}", total, PackSize));

    std::string pack(total, '\0');
    const std::span<char> all(pack);
    const PackHeader header{PackType::NPT_DATA, uint16_t(total), uint16_t(mpacks.size())};
    header.Write(all);
    size_t at = PackHeaderSize;
    for (const MPack& mpack : mpacks) {
        Base::Store(all, at, uint16_t(mpack.WireSize()));
        mpack.Write(all.subspan(at + LengthPrefixSize));
        at += LengthPrefixSize + mpack.WireSize();
    }
    NfxCipher::Encode(all.subspan(PackHeaderSize), Key(header), how);
    return pack;
}

void NfxPack::Decode(std::string_view pack, const NfxScrambling& how, std::vector<MPack>& output)
{
    const PackHeader header = PackHeader::Read(pack);
    ValidateHeader(header);
    if (pack.size() < header.PackSize)
        throw Base::ArgumentError("incomplete PACK");

    char clear[PackDataSize];
    const size_t bodySize = header.PackSize - PackHeaderSize;
    std::memcpy(clear, pack.data() + PackHeaderSize, bodySize);
    NfxCipher::Decode({clear, bodySize}, Key(header), how);

    std::string_view body(clear, bodySize);
    const size_t before = output.size();
    try {
        for (int i = 0; i < header.NumberLogicalPack; i++)
            output.push_back(TakeMPack(body));
        if (!body.empty())
            throw ProtocolException(Base::Format("{0} trailing bytes in PACK", body.size()));
    } catch (...) {
        output.resize(before);
        throw;
    }
}

void NfxPack::ValidateHeader(const PackHeader& h)
{
    if (h.Type != PackType::NPT_DATA)
        throw ProtocolException(Base::Format("PACK type {0} != 0", h.Type));
    if (h.PackSize > PackSize)
        throw ProtocolException(Base::Format("PACK size {0} > {1}", h.PackSize, PackSize));
    if (h.PackSize < PackHeaderSize)
        throw ProtocolException(Base::Format("PACK size {0} < {1}", h.PackSize, PackHeaderSize));
}

}
