#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/PlayerRequests.h"
#include "Game/Modules/Requests.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/CorpsMessages.h"
#include "Protocol/Game/Social/CorpsRequests.h"
#include "UI/Social/ZelkW5GuildTexts.h"

#include <unordered_map>

namespace Zelk::Social {

using Protocol::Game::CorpsApplyInfo;
using Protocol::Game::CorpsHallInfo;
using Protocol::Game::CorpsInfo;
using Protocol::Game::CorpsInvite;
using Protocol::Game::CorpsMemberInfo;
using Protocol::Game::NoCorps;

/// The player's guild (corps), and the guilds of those in view.
class ZelkGuild : public Systems::ZelkModule {
public:
    using LeaderCall = Protocol::Game::LeaderCallMessages::Call;
    using Verdict = UI::ZelkW5GuildTexts::Verdict;

    static constexpr int32_t CreateMinLevel = 20, CreateItem = 590208;    // the server checks both
    static constexpr float ChatCooldown = 5;
    static constexpr uint32_t InviteTextId = 90740;
    static constexpr uint32_t LeaderCallAskText = 90769, LeaderCallDeadText = 7810, LeaderCallPrisonText = 90770,
                              LeaderCallLevelText = 24681;
    static constexpr uint32_t NoRank = 0xFFFFFFFF;

    struct Faction {
        uint32_t CorpsId = NoCorps, Rank = NoRank;
    };

    explicit ZelkGuild(Systems::ZelkLink& link);

    uint32_t CorpsId = NoCorps;
    uint32_t Rank = NoRank;
    bool Known = false;               // the server has told both
    std::optional<CorpsInfo> Info;    // the last that came, perhaps of another guild
    std::vector<CorpsMemberInfo> Members;
    std::vector<CorpsHallInfo> Halls;
    std::vector<CorpsApplyInfo> Applies;
    std::vector<UI::ZelkW5GuildTexts::Announcement> Announcements;
    int32_t AnnounceVersion = -1;
    std::vector<CorpsInvite> Invites;                           // not answered yet; one for each who invites
    std::unordered_map<uint32_t, Faction> Others;               // players and NPCs, by object id
    std::vector<UI::ZelkW5GuildTexts::MoneyLogRow> MoneyLog;    // the oldest first
    int32_t MoneyLogVersion = -1;
    std::unordered_map<uint32_t, std::string> CorpsNames;
    std::vector<LeaderCall> LeaderCalls;    // not answered yet

    // Whether the player can follow a call. Tests replace them.
    std::function<bool()> SelfDead;
    std::function<int32_t()> SelfLevel;
    std::function<std::optional<int32_t>(uint32_t scene)> TransmitMinLevel;
    static std::optional<int32_t> TransmitLevel(uint32_t scene);

    Base::Event<> Changed;
    Base::Event<> BillboardChanged;                              // a line over somebody's head may be different now
    Base::Event<uint32_t, uint32_t, uint32_t> FactionChanged;    // the old guild, the new one, the rank
    Base::Event<const CorpsInvite&> InviteReceived;
    Base::Event<bool, uint32_t> InviteAnswered;                  // accepted, by which object
    Base::Event<uint16_t, uint16_t, const std::string&> OpOk;    // the operation, the third parameter, the payload
    Base::Event<uint16_t, const std::string&> Error;
    Base::Event<uint32_t, bool, const std::string&> MemberOnline;
    Base::Event<const std::string&> MemberJoined;
    Base::Event<const std::string&, bool> MemberRemoved;      // and whether he left by himself
    Base::Event<uint16_t, const std::string&> SelfRemoved;    // by which operation, from which guild
    Base::Event<> NpcPanelOpened, UpgradePanelOpened, AllyBreakOpened;
    Base::Event<bool> AllyInputOpened;    // to make an alliance, rather than to break one
    Base::Event<uint32_t> AllyRequested;
    Base::Event<const LeaderCall&> LeaderCallReceived;

    // What can be asked. Pointers last until the next message.
    bool InGuild() const { return CorpsId != NoCorps; }
    bool IsLeader() const { return InGuild() && Rank == Protocol::Game::CorpsRank::Leader; }
    const CorpsInfo* OwnInfo() const { return Info && Info->CorpsId == CorpsId ? &*Info : nullptr; }
    const CorpsMemberInfo* Member(uint32_t roleId) const;
    int32_t RankLevel() const;    // -1: unknown
    uint32_t SelfGid() const { return Link.SelfInit ? Link.SelfInit->IdCard : 0; }
    std::string Name() const { return CorpsNameById(CorpsId); }
    uint32_t SelfRights() const;
    bool CanApproveApply() const;
    bool CanRefuseApply() const;
    std::string CorpsNameOf(uint32_t id);            // empty until the server has told it; asks for it
    std::string CorpsNameById(uint32_t id) const;    // only of the guild that Info describes

    // Requests: ZelkGuild.Requests.cpp. A bool tells whether a message went out, a Refusal why none did.
    void Op(uint16_t op, uint32_t id, std::string body = {}, std::string note = {});
    Base::Refusal CanCreate(std::string_view name) const;
    Base::Refusal Create(std::string_view name);
    Base::Refusal Disband();
    Base::Refusal Apply(uint32_t corpsId);
    bool CancelApply(uint32_t corpsId);
    Base::Refusal Refuse(uint32_t roleId);
    Base::Refusal Approve(uint32_t roleId, uint32_t hallType = Protocol::Game::CorpsHallType::Common);
    Base::Refusal Leave();
    Base::Refusal Kick(uint32_t roleId);
    bool SetProclamation(std::string_view text, Verdict& verdict);
    bool AddAnnouncement(std::string_view text, Verdict& verdict);
    bool DelAnnouncement(int32_t index, Verdict& verdict);
    bool CanGiveLeader(uint32_t roleId, Verdict& verdict) const;
    bool GiveLeader(uint32_t roleId, Verdict& verdict);
    bool QueryInfo();
    bool QueryInfoVersioned();
    bool QueryApplies();
    bool QueryStructure();
    bool QueryAnnouncements();
    bool QueryMoneyLog(bool more);    // more: what is older than the rows held
    bool RankOp(uint16_t op, std::string body, std::string note);
    bool AwaitsLevel() const { return _levelUp.Waits(Link.Now()); }    // the guild's next one
    bool AllyOp(uint16_t op, uint32_t target, std::string body, std::string note);
    bool TypedOp(uint16_t op, uint16_t type, std::string body, std::string note);
    Base::Refusal Invite(uint32_t gid, std::string_view name = {}, int32_t targetLevel = -1, bool chatMenu = false);
    Base::Refusal InvitePlayer(std::string_view name);
    Base::Refusal AnswerInvite(CorpsInvite invite, bool accept);
    void AnswerLeaderCall(LeaderCall call, bool agree);
    Base::Refusal Chat(std::string_view text);

    // Texts: ZelkGuild.Notices.cpp
    static uint32_t ErrorTextId(uint16_t code);    // 0: none
    static std::string ErrorText(uint16_t code, int32_t param = -1);
    static uint32_t OkTextId(uint16_t op);
    static std::string InviteText(const CorpsInvite& invite);

    void SetFaction(uint32_t corps, uint32_t rank, std::string_view source);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    void SetOther(uint32_t crid, Faction faction);
    void RemoveOther(uint32_t crid);
    void OnNpc(const Net::NpcObjectEvent& e);
    void OnRaw(const Message& m);
    void OnInvite(const Message& m);
    void OnPanel(const Message& m);
    void OnLeaderCall(const Message& m);
    void OnOk(uint16_t op, uint16_t para3, const std::string& body);
    void OnSelfRemoved(uint16_t op, const std::string& body);
    void OnMemberRemoved(uint16_t para3, const std::string& body);
    void OnMemberOnline(const std::string& body);
    void OnList(uint16_t op, const std::string& body);
    void OnNames(uint16_t op, const std::string& body);
    void OnAnnouncements(const std::string& body);
    void OnMoneyLog(uint16_t op, const std::string& body);
    void ForgetRoster();
    void ForgetRecords();

    bool OwnOp(uint16_t op, std::string body, std::string note);    // only within a guild
    uint32_t WhyNotCome(const LeaderCall& call) const;              // a text; 0: the player can

    void OnError(uint16_t code);
    void ShowOk(uint16_t op, uint16_t para3, const std::string& body);
    void ShowBelongings(uint16_t op, uint16_t para3, const std::string& body);
    void Warn(uint32_t id, const std::string& text) const;
    void Line(uint32_t id, const std::string& text, Protocol::Game::ChatChannel channel) const;

    double _lastChat = -99, _lastNameQuery = -99;
    Systems::SameTargetGuard _lastInvite;
    Systems::Pace _levelUp{Systems::AnswerWithin};
    bool _finishPending = false;    // the server waits to hear that the first scene is loaded
    int32_t _logPendingVer = -1;
    bool _logBegin = false;
};

}
