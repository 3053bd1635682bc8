#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/KindredMessages.h"

namespace Zelk::Social {

/// The player's family. While the feature is off it only follows whether he has one. It shows nothing itself: the server's
/// refusals come as `Error`.
class ZelkKindred : public Systems::ZelkModule {
public:
    explicit ZelkKindred(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Property}) {}

    static constexpr uint32_t NoId = 0xFFFFFFFF, CreateItem = 590471;
    static constexpr int32_t CreateMinLevel = 20, CreateCost = 20000, MaxMembers = 10;
    static constexpr float ChatCooldown = 2;

    uint32_t KindredId = NoId;
    uint8_t Pro = 0;
    std::optional<Protocol::Game::KindredInfo> Info;    // the last one asked for, maybe of another family
    std::vector<Protocol::Game::KindredMemberInfo> Members;
    std::vector<Protocol::Game::KindredApplyInfo> Applies;
    std::vector<Protocol::Game::KindredWire::Named> NameList;    // of all families
    std::string Announce;
    bool ServerSeen = false;

    bool InKindred() const { return KindredId != NoId; }
    bool IsShaikh() const { return InKindred() && Pro == Protocol::Game::KindredPro::Shaikh; }
    std::string Name() const { return Info && Info->KindredId == KindredId ? Info->Name : ""; }
    uint32_t SelfGid() const { return Link.SelfInit ? Link.SelfInit->IdCard : 0; }
    const Protocol::Game::KindredMemberInfo* Self() const;
    uint16_t Rights() const;
    bool Can(uint16_t right) const { return IsShaikh() || (Rights() & right) != 0; }

    Base::Event<> Changed;
    Base::Event<uint16_t, const std::string&> OpOk;                // with the payload
    Base::Event<uint16_t, uint16_t, const std::string&> Error;     // operation or query, code, reason
    Base::Event<uint16_t, uint32_t, const std::string&> Notice;    // type, and the player concerned

    Base::Refusal Create(const std::string& name);
    Base::Refusal Apply(uint32_t kindredId);
    void CancelApply();
    Base::Refusal AddMember(uint32_t roleId);
    Base::Refusal RefuseApply(uint32_t roleId);
    Base::Refusal Kick(uint32_t roleId);
    Base::Refusal Leave();    // the head ends the family by it
    Base::Refusal Discard();
    Base::Refusal SetAnnounce(std::string_view text);
    Base::Refusal SetRights(uint32_t roleId, uint32_t mask);
    Base::Refusal Chat(const std::string& text);

    void QueryNameList();
    void QueryInfo(uint32_t kindredId);
    void QueryMembers();
    void QueryApplies();
    void QueryAnnounce();
    void QuerySelf();

    void Feed(const Protocol::Game::SPackMessage& m);
    static std::string ErrorText(uint16_t code);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    Base::Refusal Allowed(uint16_t right = 0) const;    // as a member with that right
    Base::Refusal Operate(uint16_t op, std::string data, std::string note);
    void Ask(uint16_t query, std::initializer_list<uint32_t> values, std::string note);
    void SetSelf(uint32_t id, uint8_t pro, std::string_view source);
    void Forget();
    void Refused(const Message& m, uint16_t code);
    void OnOperation(const Message& m);
    void OnQuery(const Message& m);
    void OnNotice(const Message& m);

    Systems::Pace _chat{ChatCooldown};
};

}
