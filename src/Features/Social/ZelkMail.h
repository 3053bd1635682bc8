#pragma once

#include "Base/DateTime.h"
#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/MailMessages.h"

namespace Zelk::Social {

class ZelkFriends;

struct ZelkMailEntry : Protocol::Game::MailListItem {
    enum : uint8_t { Unread, Read };

    std::optional<std::string> Content = {};    // once it has been opened

    bool IsRead() const { return State == Read; }
    Base::DateTime SendTimeUtc() const;
    std::string ToString() const;
};

/// The mail box.
class ZelkMail : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr int32_t MinLevel = 30, SendCost = 10000, InboxMax = 100, OpenedKeepDays = 3;
    static constexpr uint32_t NoId = 0xFFFFFFFF;

    std::vector<ZelkMailEntry> Inbox;    // the oldest first
    bool HasNewMail = false;             // that has not been fetched yet
    int64_t LastSendTime = 0;
    int32_t SentCount = 0;
    bool IsGm = false;    // who needs no money

    ZelkFriends* Friends = nullptr;    // whose black list counts here too
    std::function<int64_t()> MoneyProvider;
    std::function<int32_t()> LevelProvider;
    static inline std::function<int64_t()> Now;    // for tests: Unix seconds

    Base::Event<uint32_t> NewMail;    // from whom
    Base::Event<> ListChanged;
    Base::Event<const ZelkMailEntry&> Opened;
    Base::Event<uint32_t> OpenFailed;
    Base::Event<uint16_t, const std::string&> SendResult;    // 0: it was sent

    const ZelkMailEntry* Find(uint32_t id) const;
    int32_t UnreadCount() const;
    bool Blacklisted(uint32_t senderId) const;

    void ShowInbox();    // fetches what is missing
    void RequestList(bool full = false);
    void Refresh();
    Base::Refusal Open(uint32_t id);
    Base::Refusal Delete(uint32_t id);
    bool Blacklist(uint32_t id);

    // Each of these tells the player why not, so ask only when he has clicked.
    bool CanReply(uint32_t id) const;
    bool CanToggleWindow(bool isOpen, bool isDead) const;
    Base::Refusal CanSend(std::string_view to, std::string_view subject, std::string_view content) const;

    Base::Refusal Send(const std::string& to, const std::string& subject, const std::string& content, uint32_t toId = NoId);

    static uint32_t SendTextId(uint16_t code);
    static std::string SendText(uint16_t code);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    Base::ToldNo Refuse(const auto& notice) const;
    ZelkMailEntry& Entry(uint32_t id);    // a new one at the end, if need be
    bool Has(uint32_t id);                // notes when it hasn't
    void Request(uint16_t op, uint32_t id, std::string note);
    void OnList(const Message& m);
    void OnContent(const Message& m);
    void OnSent(const Message& m);
    void OnArrived(const Message& m);

    uint32_t _listGid = NoId;    // the character whose box it is
    uint32_t _pendingOpen = 0;
};

}
