#pragma once

#include "Base/Format.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

struct ZelkTeamMember {
    uint32_t Crid = 0;
    uint32_t Gid = 0;
};

/// Team. Only what the player takes from others stands here; the rest is not built yet.
class ZelkTeam : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::vector<ZelkTeamMember> Members;
    Base::Event<> Changed;
    bool RejectInvites = false;

    bool InTeam() const { return !Members.empty(); }
    bool IsLeader() const { return false; }
    bool Full() const { return Members.size() >= 5; }
    bool Invite(uint32_t, uint32_t, std::string&, std::string_view) { return false; }    // by both ids, and the name

    void SetAcceptInvites(bool on)
    {
        RejectInvites = !on;
        Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_SET_TEAM_INFO, 0, on, None, {},
                 Base::Format("davet kabul bayrağı {0}", int(on)));
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
