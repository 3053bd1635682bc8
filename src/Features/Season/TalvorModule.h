#pragma once

#include "Base/DateTime.h"
#include "Features/Season/TalvorAvail.h"
#include "Features/ZelkSystems.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// What the season's modules share. Not every server has the season, so a module asks a little after the player has entered the
/// world: an answer switches it on; a refusal, nonsense or silence switches it off.
///
///     void OnEnteredWorld() override { if (Avail == TalvorAvail::Unknown) PlanProbe(ProbeDelay); }
///     void Tick(double) override { if (ProbeDue()) RequestList(); if (TimedOut(_list)) … }
///     void RequestList() { Probe(_list, TalvorEventsOp::List, "talvor: etkinlik listesi"); }
///     void OnMessage(const SPackMessage& m) override { _list.AnsweredBy(m); … Raise(); }
///     void OnLeftWorld() override { _list = {}; ForgetServer(); Raise(); }
class TalvorModule : public Systems::ZelkModule {
public:
    using SPackMessage = Protocol::Game::SPackMessage;
    static constexpr uint16_t NoAnswer = 0xFFFF;    // in place of a result

    TalvorAvail Avail = TalvorAvail::Unknown;
    bool Enabled() const { return Avail == TalvorAvail::Enabled; }
    Base::Event<> Changed;
    int32_t Changes = 0;          // how often that was raised, for windows that compare
    uint32_t SelfRole() const;    // 0 until the own character is known

    // The season keeps one time of day, wherever it is played.
    static constexpr int32_t UtcOffsetMinutes = 180;
    static Base::DateTime Wall(int64_t unix);
    virtual int64_t ServerNow() const;    // 0 until a reply has told it
    Base::DateTime WallNow() const { return Wall(ServerNow()); }
    void SetClock(int64_t unix);    // ignored below 1

    // For whoever plays the server.
    struct SentRequest {
        uint16_t Op, Id;
        std::string Data;
    };
    std::function<double()> Clock = &Systems::ZelkLink::Now;
    bool AutoProbe = true;
    std::vector<SentRequest> Sent;    // the last 100
    uint16_t LastRequestId() const { return _next; }
    void Inject(const SPackMessage& message);

    uint16_t NextId();    // never 0, which marks a push
    void Raise();

protected:
    /// A request that waits for its reply.
    struct Request {
        uint16_t Id = 0;    // 0: none
        double At = 0;

        explicit operator bool() const { return Id != 0; }
        bool AnsweredBy(const SPackMessage& m);    // and then it waits no more
    };

    TalvorModule(Systems::ZelkLink& link, uint16_t requestCmd, const float& answerSeconds)
        : ZelkModule(link), _requestCmd(requestCmd), _answerSeconds(answerSeconds)
    {}

    void OnEvent(const Net::NetEvent& e) override;
    virtual void OnMessage(const SPackMessage& m) = 0;    // every message of the game
    virtual void OnBroken(const SPackMessage&) {}         // OnMessage ran out of its bytes; that is logged already
    void Unreadable(const SPackMessage& m);               // logs it

    void Send(uint16_t op, uint16_t id, std::string data, std::string note);
    void Ask(Request& request, uint16_t op, std::string note, std::string data = {});      // sends it under a new id
    void Probe(Request& request, uint16_t op, std::string note, std::string data = {});    // Ask; Probing unless on; Raise
    bool TimedOut(Request& request) const;                                                 // and then it waits no more

    void PlanProbe(float delay) { _probeAt = Clock() + delay; }
    bool ProbeDue();        // once, when a planned probe is to go out
    void ProbeFailed();     // Disabled, if it was Probing
    void ForgetServer();    // no probe is planned; Unknown, unless it is on

    double _probeAt = -1;
    int64_t _serverNow = 0;
    double _serverAt = -1;    // when that was told; below 0: never

private:
    const uint16_t _requestCmd;
    const float& _answerSeconds;
    uint16_t _next = 0;
};

/// Gives a module of the season what each has for itself.
///
///     class ZelkTalvorEvents : public TalvorModuleOf<ZelkTalvorEvents, &Systems::ZelkSystemSet::TalvorEvents> {
///         explicit ZelkTalvorEvents(Systems::ZelkLink& link) : TalvorModuleOf(link, TalvorCmd::ZELK_CTOS_EVENTS) {}
template <typename Self, Self* const Systems::ZelkSystemSet::* InSet>
class TalvorModuleOf : public TalvorModule {
public:
    static inline Self* Current = nullptr;    // stands in for the running one
    static inline float AnswerSeconds = 8;

    static Self* Get()    // null while there is none
    {
        const Systems::ZelkSystemSet* const running = Systems::ZelkSystems::Modules();
        return Current ? Current : running ? running->*InSet : nullptr;
    }

protected:
    TalvorModuleOf(Systems::ZelkLink& link, uint16_t requestCmd) : TalvorModule(link, requestCmd, AnswerSeconds) {}
    ~TalvorModuleOf() override
    {
        if (Current == this)
            Current = nullptr;
    }
};

}
