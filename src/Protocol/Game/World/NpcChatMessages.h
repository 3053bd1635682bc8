#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/SPackMessage.h"

namespace Zelk::Protocol::Game {

/// What fills a place in a text.
struct NpcChatParam {
    uint8_t Type = 0;
    int32_t Value = 0;
    void Fields(ArchiveFields& f) { f(Type, Value); }
};

struct NpcChatOption {
    uint32_t TextId = 0;
    std::vector<NpcChatParam> Params = {};
};

/// A page of a talk with an NPC. Longer lists are cut when they are written and refused when they are read.
struct NpcChatInfo : ArchiveRecord<NpcChatInfo> {
    static constexpr size_t MaxOptions = 20, MaxParams = 8;

    int32_t NpcCrid = 0;
    uint32_t PortraitId = 0xFFFFFFFF;
    uint8_t DispMode = 0;
    std::vector<NpcChatOption> Options = {};
    uint32_t ReplyTextId = 0;
    std::vector<NpcChatParam> ReplyParams = {};
    void Fields(ArchiveFields& f);

    bool IsEmpty() const { return Options.empty() && ReplyTextId == 0; }
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }
    static void WriteParams(ArchiveWriter& w, const std::vector<NpcChatParam>& params);
};

namespace NpcChatMessages {

SPackMessage ShowInquiry(const NpcChatInfo& info, int32_t chatType);
SPackMessage InquiryEnd();
SPackMessage BeginTrade(uint32_t goodsGroup, uint32_t titleTextId, const std::vector<uint32_t>& pageTitleIds, int32_t npcType,
                        float priceFactor);    // opens the NPC's shop

}

}
