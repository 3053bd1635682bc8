/*
 * Declares the state of the hunt's permission and the operations on it. Start, Tick and the
 * server's replies move it between idle, Pending and Running, while settings and services work
 * beside it with events of their own. In the time and VIP level fields -1 stands for a value not
 * received yet, and leaving the world puts it back.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"

namespace Zelk::AutoKill {

using Protocol::Game::AutoKillSetInfo;

enum class AutoKillSceneKind : int32_t { Unknown, Normal, High, Forbidden };

/// Asks the server whether the player may hunt by himself, and keeps what it says: time left, and the saved settings. The hunt
/// itself is ZelkAutoKillUi's.
class ZelkAutoKill : public Systems::ZelkModule, public Protocol::Game::AutoKillBits {
public:
    static constexpr int32_t LimitLevel = 1;
    static constexpr uint32_t FlagNoAuto = 2, FlagNoHigh = 128;    // of scenes
    static constexpr int32_t PisFightNear = PisShort, PisFightMiddle = PisMid, PisAutoTeam = PisParty, PisAutoRelive = PisRevive,
                             PisAutoRepairEquip = PisRepair;
    static constexpr const char* VipSceneRefusal = "Auto bot is disabled in this scene.";
    // Both lists matter only in scenes of kind High. Here a player below VIP level 3 is refused
    // even with pearls.
    static constexpr int32_t VipScenes[] = {13, 15, 16, 17, 18, 19, 22, 56, 63, 110, 117};    // for VIPs alone
    static constexpr int32_t PearlScenes[] = {8,   20,  46,  51,  96,  97,
                                              105, 108, 113, 114, 121, 134};    // where VIPs need no pearls

    explicit ZelkAutoKill(Systems::ZelkLink& link);
    static ZelkAutoKill* Current();    // of the player's own connection; null while there is none

    // ---- Scenes and permission: ZelkAutoKill.cpp
    static std::optional<uint32_t> SceneFlag(int32_t scene);
    static AutoKillSceneKind KindOf(int32_t scene);
    static const char* KindText(AutoKillSceneKind kind);
    static std::string DeniedLog(int32_t code);
    static std::string DeniedText(int32_t code);        // what the player reads for it
    static uint32_t BuyResultTextId(int32_t result);    // 0: none
    static std::string BuyResultText(int32_t result);
    static bool KeepOnEnterRoom(bool running, int32_t runScene, int32_t newScene, bool autoRelive, Base::Vec2 playerPos,
                                Base::Vec2 newPos, float attackRange);

    Economy::ZelkEcoItems& Items;
    int32_t PearlItemId = 448810;
    // Seconds Tick waits for an answer before it settles a pending start by ServerAllows.
    float StartReplyTimeout = 4;
    bool AutoQueryOnEnter = true;

    // The methods never leave both set: Pending is a request waiting for an answer, Running a
    // permitted hunt.
    bool Running = false, Pending = false;
    bool RunningWithoutPearl = false;
    // Permission from the last reply that was not a forbidden one; a silent server is judged by
    // it.
    bool ServerAllows = false;
    // LastDeniedError goes back to -1 at each start. A timeout raises Denied but does not count in
    // Denials.
    int32_t Starts = 0, Denials = 0, LastDeniedError = -1, QueryReplies = 0;
    int32_t PearlSecondsPerPearl = -1;
    int64_t PearlLeftSeconds = -1, AdvanceSeconds = 0;
    int32_t VipLevel = -1;
    uint64_t VipEndUnix = 0;
    std::optional<Protocol::Game::AutoKillVipReturn> LastReturn;

    Base::Event<const std::string&> Permitted, Stopped;    // with the reason
    // Denied carries the server's code, or -1 when it did not answer; BuyResult carries -1 when
    // the message was too short to hold a result.
    Base::Event<int32_t, const std::string&> Denied, BuyResult;
    Base::Event<> TimeChanged;

    AutoKillSceneKind CurrentKind() const { return KindOf(Link.Scene); }
    int32_t PearlCount() const;
    bool HasAdvanceTime() const;
    float AttackRange() const { return Reach().first; }        // around the place where the hunt began
    float ReturnDistance() const { return Reach().second; }    // from there
    bool RepairMoneyShort() const;

    Base::Refusal Start();
    // Skips the checks of Start but still does nothing while a hunt is running or pending.
    void StartUnchecked();
    Base::Refusal Stop();
    void Tick(double now) override;

    // ---- Settings and services: ZelkAutoKill.Services.cpp
    std::optional<AutoKillSetInfo> Settings;
    Base::Event<const AutoKillSetInfo&> SettingsReceived;
    Base::Event<> GuideTip;
    Base::Event<int32_t> RepairResult, DecomposeResult;

    bool SettingsLoaded() const { return Settings.has_value(); }
    bool SettingsIsSet() const { return Settings && Settings->IsSet; }
    bool Wants(int32_t pis) const { return Settings && Settings->Has(pis); }
    // A copy to change and hand back to SaveSettings; defaults if nothing has arrived.
    AutoKillSetInfo EditableSettings() const { return Settings.value_or(AutoKillSetInfo()); }
    static bool PotionSlotAccepts(int32_t itemId);

    Base::Refusal RequestSettings();
    Base::Refusal SaveSettings(AutoKillSetInfo s, bool markSet = true);
    Base::Refusal Repair();
    Base::Refusal Decompose(const Zelk::Items::ItemPtr& item, uint16_t para2 = None);
    Base::Refusal RewardTask(uint32_t taskId, uint16_t para2 = None);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    using SPackMessage = Protocol::Game::SPackMessage;

    std::pair<float, float> Reach() const;
    Base::Refusal MayHuntHere() const;
    void Request(uint16_t op, std::string_view note, std::string data = {});
    Base::Refusal Service(uint16_t op, uint16_t para2, std::string data, std::string_view note);
    void Permit(const std::string& reason, bool noPearl = false);
    void EndRun(const Base::Refusal& reason, bool sendEnd = true);
    void OnEnterRoom(const Protocol::Game::EnterRoomInfo& room);
    void OnReply(const SPackMessage& m);
    void OnForbidden(int32_t code);
    void OnBought(int32_t result);
    void OnSettings(const SPackMessage& m);
    void OnService(const SPackMessage& m);

    // _decomposeAt starts far enough back that no answer is taken before a first Decompose: even
    // at clock 0 the gap is 100 seconds, above the limit of 5.
    double _pendingSince = -1, _decomposeAt = -100;
    int32_t _runScene = -1;
    Base::Vec2 _runPos;
    bool _queried = false;    // in this login
};

}
