/*
 * Declares the stance records and the requests that go with them. Reading through Of creates a
 * missing record with defaults, while TryGet leaves the map alone, which is why the const queries
 * use it.
 */
#pragma once

#include "Base/NumberMap.h"
#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {

/// Who sits, fights, walks and jumps among the players in view; and the own character's requests for it.
class ZelkStance : public Systems::ZelkModule {
public:
    explicit ZelkStance(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Message, Hears::Property, Hears::Step}) {}

    static constexpr int8_t Fighting = 1, Seated = 2;    // all other states stand

    struct Info {
        int8_t State = 0;
        // Until something else is reported, a player runs and isn't tired.
        bool Run = true, Tired = false;
        int32_t Lies = 0, Idles = 0, Jumps = 0, StateUpdates = 0, RunUpdates = 0;
    };

    Info& Of(uint32_t crid) { return _infos[crid]; }
    const Info* TryGet(uint32_t crid) const { return _infos.Find(crid); }    // null: unknown
    // Not const, since Of may have to create the own record.
    int8_t SelfState() { return Of(Link.SelfCrid).State; }
    bool SelfSitting() { return SelfState() == Seated; }
    bool SelfRunning() { return Of(Link.SelfCrid).Run; }
    bool IsSitting(uint32_t crid) const;
    bool IsRunning(uint32_t crid) const;

    Base::Refusal Sit();
    Base::Refusal Stand();
    // Both toggles go by the last reported state, not by the last request: two quick calls ask for
    // the same thing twice.
    Base::Refusal ToggleSit() { return SelfSitting() ? Stand() : Sit(); }
    Base::Refusal SetRun(bool run);
    Base::Refusal ToggleRun() { return SetRun(!SelfRunning()); }
    Base::Refusal Jump();    // who sits stands up instead
    int32_t SitSent = 0, RunSent = 0, JumpSent = 0;

    // What the server has reported.
    void SetState(uint32_t crid, int8_t state, std::string_view source);
    void SetRunFlag(uint32_t crid, bool run, std::string_view source);
    // StanceChanged and RunChanged are raised when the value differs from the stored one.
    Base::Event<uint32_t, int8_t> StanceChanged;
    // LieCommand carries true for NUCL_LIE and false for an idle command to somebody who sits.
    Base::Event<uint32_t, bool> RunChanged, LieCommand;
    Base::Event<uint32_t> Jumped;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;

private:
    Base::Refusal InWorld() const;
    std::string Who(uint32_t crid) const;
    void OnProps(const Net::PropUpdateEvent& e);
    void OnCommand(const Net::NetEvent& e);

    Base::NumberMap<Info> _infos;
};

}
