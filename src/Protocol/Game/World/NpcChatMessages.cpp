#include "Protocol/Game/World/NpcChatMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

namespace {

/// A byte that counts the items which follow.
template <typename T>
uint8_t Count(ArchiveFields& f, const std::vector<T>& items, size_t most, const char* refusal)
{
    uint8_t count = uint8_t(std::min(items.size(), most));
    f(count);
    if (count > most)
        throw ProtocolException(Base::Format(refusal, count, most));
    return count;
}

void Params(ArchiveFields& f, std::vector<NpcChatParam>& params)
{
    const uint8_t count = Count(f, params, NpcChatInfo::MaxParams, "parametre sayısı {0} > {1}");
    if (f.Reading())
        params.assign(count, {});
    for (uint8_t i = 0; i < count; i++)
        f(params[i]);
}

}

void NpcChatInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    f(NpcCrid, PortraitId, DispMode);
    const uint8_t count = Count(f, Options, MaxOptions, "seçenek sayısı {0} > {1}");
    if (f.Reading())
        Options.assign(count, {});
    for (uint8_t i = 0; i < count; i++) {
        f(Options[i].TextId);
        Params(f, Options[i].Params);
    }
    f(ReplyTextId);
    Params(f, ReplyParams);
}

void NpcChatInfo::WriteParams(ArchiveWriter& w, const std::vector<NpcChatParam>& params)
{
    ArchiveFields f(w);
    Params(f, const_cast<std::vector<NpcChatParam>&>(params));    // writing changes nothing
}

SPackMessage NpcChatMessages::ShowInquiry(const NpcChatInfo& info, int32_t chatType)
{
    constexpr uint16_t Page = 3;
    return {FmiCmd::FMI_STOC_SHOWINQUIRYDLG, NoPara, Page, uint16_t(chatType == 1 ? 1 : 0), info.ToArray()};
}

SPackMessage NpcChatMessages::InquiryEnd() { return {FmiCmd::FMI_STOC_INQUIRYEND, NoPara, NoPara, NoPara}; }

SPackMessage NpcChatMessages::BeginTrade(uint32_t goodsGroup, uint32_t titleTextId, const std::vector<uint32_t>& pageTitleIds,
                                         int32_t npcType, float priceFactor)
{
    std::string data = ArchiveExtensions::Pack(priceFactor, goodsGroup, titleTextId);
    for (const uint32_t title : pageTitleIds)
        data += ArchiveExtensions::Pack(title);
    return {FmiCmd::FMI_STOC_NPC_TRADEACTION, 0, uint16_t(pageTitleIds.size()), uint16_t(npcType), std::move(data)};
}

}
