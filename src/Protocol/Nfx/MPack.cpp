#include "Protocol/Nfx/MPack.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Format.h"
#include "Protocol/Nfx/NfxPack.h"

namespace Zelk::Protocol::Nfx {

namespace {
constexpr uint16_t MPackHeader::* Paras[] = {&MPackHeader::Para0, &MPackHeader::Para1, &MPackHeader::Para2, &MPackHeader::Para3};
}

uint16_t MPackHeader::GetPara(int32_t i) const
{
    if (i < 0 || i > 3)
        throw Base::ArgumentOutOfRange("i");
    return this->*Paras[i];
}

void MPackHeader::SetPara(int32_t i, uint16_t v)
{
    if (i < 0 || i > 3)
        throw Base::ArgumentOutOfRange("i");
    this->*Paras[i] = v;
}

MPackHeader MPackHeader::Read(std::string_view window)
{
    return {
        .Type = Base::Load<uint16_t>(window, 0),
        .PackSize = Base::Load<uint16_t>(window, 2),
        .Id = Base::Load<uint32_t>(window, 4),
        .ConnectionId = Base::Load<uint16_t>(window, 8),
        .AuthId = Base::Load<uint32_t>(window, 10),
        .Para0 = Base::Load<uint16_t>(window, 14),
        .Para1 = Base::Load<uint16_t>(window, 16),
        .Para2 = Base::Load<uint16_t>(window, 18),
        .Para3 = Base::Load<uint16_t>(window, 20),
    };
}

void MPackHeader::Write(std::span<char> window) const
{
    Base::Store(window, 0, Type);
    Base::Store(window, 2, PackSize);
    Base::Store(window, 4, Id);
    Base::Store(window, 8, ConnectionId);
    Base::Store(window, 10, AuthId);
    Base::Store(window, 14, Para0);
    Base::Store(window, 16, Para1);
    Base::Store(window, 18, Para2);
    Base::Store(window, 20, Para3);
}

MPack MPack::Create(uint16_t type, uint16_t p0, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data, uint32_t authId)
{
    if (data.size() > NfxLimits::MaxMPackDataSize)
        throw Base::ArgumentError(Base::Format("MPACK data {0} > {1}", data.size(), NfxLimits::MaxMPackDataSize));
    return {
        .Header = {.Type = type,
                   .PackSize = uint16_t(MPackHeader::Size + data.size()),
                   .AuthId = authId,
                   .Para0 = p0,
                   .Para1 = p1,
                   .Para2 = p2,
                   .Para3 = p3},
        .Data = std::string(data),
    };
}

MPack MPack::CreateCommand(uint16_t command, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data)
{
    return Create(MPackType::MPT_COMMAND, command, p1, p2, p3, data);
}

void MPack::Write(std::span<char> window) const
{
    if (window.size() < WireSize())
        throw Base::ArgumentOutOfRange("window");
    MPackHeader header = Header;
    header.PackSize = uint16_t(WireSize());
    header.Write(window);
    std::memcpy(window.data() + MPackHeader::Size, Data.data(), Data.size());
}

std::string MPack::ToArray() const
{
    std::string bytes(WireSize(), '\0');
    Write(bytes);
    return bytes;
}

}
