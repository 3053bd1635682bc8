/*
 * Declares the mail records and the packets made from them. A record's Fields function serves both
 * directions; Parse turns a whole payload into a record, and ToSPack wraps a record for the
 * client.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

/// Letters between players, and from the system. They carry text only. `Parse` refuses bytes that are left over.
namespace Zelk::Protocol::Game {

namespace MailOp {
// These go into Para1, counted from List = 0, so the order must not change.
enum : uint16_t { List, Open, Send, Delete, Arrived };
}
namespace MailType {
enum : uint8_t { Player = 0, System = 2 };
}

namespace MailId {
// Puts together what Hi and Lo split: 0x00012345 travels as 1 and 0x2345. The high half comes
// first.
constexpr uint32_t FromParas(uint16_t para2, uint16_t para3) { return FeatureWire::Join(para2, para3); }
constexpr uint16_t Hi(uint32_t id) { return FeatureWire::High(id); }
constexpr uint16_t Lo(uint32_t id) { return FeatureWire::Low(id); }
}

struct NewMailUnit : FeatureRecord<NewMailUnit> {
    static constexpr int32_t MaxSubject = 10, MaxContent = 100, MaxName = 20;

    uint8_t Version = 0, Type = MailType::Player;
    uint32_t ToId = 0xFFFFFFFF;    // this value: by name only
    std::string Subject = {}, Content = {}, ToName = {};

    void Fields(ArchiveFields& f);
    static NewMailUnit Parse(std::string_view data);
};

struct MailListItem : FeatureRecord<MailListItem> {
    uint32_t Id = 0;
    uint8_t State = 0, Type = 0;
    uint32_t SenderId = 0;
    int64_t SendTime = 0, UntilTime = 0;
    std::string SenderName = {}, Subject = {};

    void Fields(ArchiveFields& f);
};

struct MailList : FeatureRecord<MailList> {
    uint32_t OwnerId = 0;
    // Packets sets this anew for each packet, from the last letter in it.
    int64_t LastSendTime = 0;
    std::vector<MailListItem> Items = {};

    void Fields(ArchiveFields& f);
    static MailList Parse(std::string_view data);
    SPackMessage ToSPack() const;    // throws InvalidState without a letter
    // Keeps the order of the letters. Without letters the result is empty and nothing is thrown,
    // but perPacket must be at least 1.
    static std::vector<SPackMessage> Packets(uint32_t ownerId, const std::vector<MailListItem>& letters, size_t perPacket);
};

struct MailSingle : FeatureRecord<MailSingle> {
    uint32_t Id = 0;
    std::string Content = {};

    void Fields(ArchiveFields& f);
    static MailSingle Parse(std::string_view data);
    SPackMessage ToSPack() const;
};

namespace MailMessages {

SPackMessage OpenFailed();
SPackMessage SendResult(uint16_t code);
SPackMessage NewMail(uint32_t senderId);
std::string ReceiveRequest(int64_t lastSendTime);

}

}
