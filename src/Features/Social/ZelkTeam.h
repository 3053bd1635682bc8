#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/PlayerRequests.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Social/TeamMessages.h"

#include <set>
#include <unordered_map>

namespace Zelk::Social {

using Protocol::Game::TeamInfo;
using Protocol::Game::TeamMemberRecord;

struct ZelkTeamMember {
    uint32_t Gid = 0;
    uint32_t Crid = 0;    // 0 or 0xFFFFFFFF: unknown
    std::string Name = {};
    int32_t Level = 0;
    int32_t Profession = -1;
    int32_t Slot = -1;    // in the formation
    uint32_t SceneRaw = 0xFFFFFFFF;
    int32_t Type = 1;
    bool IsLeader = false;
    float Hp = 0, MaxHp = 0, Mp = 0, MaxMp = 0;
    bool Visible = false;    // in view, or the player himself
    float X = -1, Z = 0;     // as last reported
    bool HasPos = false;

    static ZelkTeamMember From(const TeamMemberRecord& record);
    float HpRatio() const;    // 0 while the maximum is unknown
    float MpRatio() const;
    std::string ToString() const;
};

/// An invitation, or a request to join, that waits for the player's answer.
struct ZelkTeamAsk {
    uint16_t Kind = 0;
    bool RequesterHasTeam = false;
    TeamMemberRecord Requester = {};
    double Time = 0;

    bool IsInvite() const { return Kind == Protocol::Game::TeamAskKind::Invite; }
    bool Same(const ZelkTeamAsk& other) const { return Kind == other.Kind && Requester.GlobalId == other.Requester.GlobalId; }
    std::string ToString() const;
};

/// The player's team: its members with their life and places, and those who ask to be in one with him.
class ZelkTeam : public Systems::ZelkModule {
public:
    static constexpr size_t MaxMembers = 5;
    static constexpr float PosQueryInterval = 15;
    static constexpr uint16_t NuplTeamName = 113, NuplTeamId = 179;
    static constexpr uint32_t DistribLineText = 9366;

    struct NearTeam {
        uint32_t TeamId = 0;
        std::string Name;
        uint32_t Gid = 0, Crid = 0;    // of the first of its players in view
    };
    struct RollScore {
        uint32_t Crid = 0;
        int32_t Score = 0;
    };

    explicit ZelkTeam(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Property}) {}

    uint32_t TeamId = 0;
    uint32_t LeaderGid = 0;
    std::string Name;
    int32_t JoinType = 1;
    std::vector<ZelkTeamMember> Members;    // the player among them
    std::vector<ZelkTeamAsk> Incoming;      // the oldest first
    int32_t ItemMode = 0, ExpMode = 0;
    bool DistribKnown = false;
    int32_t DistribReturns = 0;
    bool RejectInvites = false;
    bool AutoQueryPositions = true;
    std::function<bool()> AutoAcceptWhileHunting;    // given by the hunt
    std::optional<TeamInfo> LastOtherTeam;
    static inline std::set<int32_t> ErrorHiddenScenes;

    Base::Event<> Changed;
    Base::Event<> Refreshed;    // the whole team was told anew, or its formation
    Base::Event<const ZelkTeamAsk&> AskReceived;
    Base::Event<const TeamMemberRecord&> AskCancelled;
    Base::Event<uint16_t, const std::string&> Error;
    Base::Event<const TeamMemberRecord&> Forwarded;    // the player's request has gone on to this leader
    Base::Event<const ZelkTeamMember&> MemberJoined;
    Base::Event<const ZelkTeamMember&, uint16_t> MemberLeft;    // who, and the kind of change
    Base::Event<uint16_t> SelfLeft;
    Base::Event<> Dismissed;
    Base::Event<uint32_t> LeaderChanged;
    Base::Event<> PositionsUpdated;
    Base::Event<int32_t, const std::vector<RollScore>&> RollPicked;    // for which item
    Base::Event<const TeamInfo&> OtherTeamInfo;
    Base::Event<uint32_t, int32_t, int32_t> TeamWhither;    // scene, x, z
    Base::Event<int32_t, int32_t> DistribChanged;           // of experience, of items

    // What can be asked. Pointers last until the next message.
    bool InTeam() const { return !Members.empty(); }
    bool Full() const { return Members.size() >= MaxMembers; }
    bool IsLeader() const { return InTeam() && LeaderGid == SelfGid(); }
    uint32_t SelfGid() const;
    const ZelkTeamMember* Leader() const { return Member(LeaderGid); }
    const ZelkTeamMember* Member(uint32_t gid) const;
    const ZelkTeamMember* MemberByName(std::string_view name) const;
    bool IsMemberCrid(uint32_t crid) const;
    bool IsPending(const ZelkTeamAsk& ask) const;
    std::vector<NearTeam> NearTeams() const;
    bool HiddenScene() const;
    bool NamesMasked() const { return HiddenScene(); }
    std::string Masked(std::string_view name) const { return std::string(HiddenScene() ? "****" : name); }

    // Requests: ZelkTeam.Requests.cpp. A bool tells whether a message went out, a Refusal why none did.
    Base::Refusal Invite(uint32_t targetCrid, uint32_t targetGid, std::string_view name = {});
    Base::Refusal InvitePlayer(std::string_view name);
    void CancelAsk(uint32_t targetCrid, uint32_t targetGid);
    Base::Refusal Answer(ZelkTeamAsk ask, bool accept);
    void Decline(const ZelkTeamAsk& ask);    // one that can't be accepted
    Base::Refusal Leave();
    Base::Refusal Kick(uint32_t gid);
    Base::Refusal Disband();
    Base::Refusal Handover(uint32_t gid);
    Base::Refusal SetDistribution(int32_t expMode, int32_t itemMode);
    Base::Refusal Rename(std::string_view name);
    void SetAcceptInvites(bool on);
    Base::Refusal QueryPositions();
    void RequestInfo();
    bool RequestTeamInfo(uint32_t teamId);
    bool MarkWhither(uint32_t sceneRaw, int32_t sectionX, int32_t sectionZ);
    bool ChangeMemberPos(int32_t src, int32_t dst);

    // Texts: ZelkTeam.Messages.cpp
    static std::string Fill(uint32_t id, std::string_view first, std::optional<std::string_view> second = {});
    static uint32_t ErrorTextId(uint16_t code);
    static std::string ErrorText(uint16_t code, std::string_view name);
    static uint32_t DistribItemTextId(int32_t itemMode);
    static uint32_t DistribExpTextId(int32_t expMode);
    static std::string DistribLine(int32_t expMode, int32_t itemMode, const std::function<std::string(uint32_t)>& textOf);
    static bool ReadRoll(std::string_view data, int32_t& itemId, std::vector<RollScore>& scores);
    std::string RollText(const std::vector<RollScore>& scores) const;

    // For tests.
    void TestSet(uint32_t teamId, uint32_t leaderGid, std::string name, std::vector<ZelkTeamMember> members,
                 uint32_t selfGid = 0);
    void TestVitalsChanged() { Changed.Raise(); }
    void TestIncoming(const ZelkTeamAsk& ask);

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;
    struct Vitals {
        float Hp = 0, MaxHp = 0, Mp = 0, MaxMp = 0;
        int32_t Level = 0;
    };
    struct TeamOfPlayer {    // what has changed since he came into view
        std::optional<uint32_t> Id;
        std::optional<std::string> Name;
    };

    ZelkTeamMember* Edit(uint32_t gid) { return const_cast<ZelkTeamMember*>(Member(gid)); }
    void KeepVitals(uint32_t crid, const Net::SoldierInitData* init);
    void OnProperties(const Net::PropUpdateEvent& e);
    void RefreshVitals();
    void MarkLeader();
    void ClearTeam();
    void Notice(uint32_t id, std::string_view row, std::string_view first = {},
                std::optional<std::string_view> second = {}) const;

    Base::ToldNo Silent(std::string_view reason);    // notes a refusal that the player needn't see
    const ZelkTeamMember* Led(uint32_t gid, std::string_view request);
    void Forget(const ZelkTeamAsk& ask);
    void SendAnswer(const ZelkTeamAsk& ask, bool accept, std::string note);

    void OnMessage(const Message& m);
    void OnAsk(const Message& m);
    void OnTeamInfo(const Message& m);
    void OnOtherTeam(const Message& m);
    void OnDismissed(const Message& m);
    void OnAskResult(const Message& m);
    void OnChange(const Message& m);
    void OnSlots(const Message& m);
    void ApplyChange(uint16_t kind, const TeamMemberRecord& record, uint32_t leaderGid);
    std::string Remove(const TeamMemberRecord& record, uint16_t kind);    // gives his name
    void Announce(uint32_t oldLeader);
    void OnSelfLeft(const Message& m);
    void OnPositions(const Message& m);
    void OnWhither(const Message& m);
    void OnLevel(const Message& m);
    void OnDistribution(const Message& m);
    void OnRoll(const Message& m);

    std::unordered_map<uint32_t, TeamOfPlayer> _teamOf;    // by object id
    std::unordered_map<uint32_t, Vitals> _vit;             // by object id
    double _nextPosQuery = 0;
    double _placesUntil = 0;    // when the last that were told are too old; 0: there are none
    Systems::SameTargetGuard _lastAsk;
    uint32_t _testSelf = 0;
};

}
