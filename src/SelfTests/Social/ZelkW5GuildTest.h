#pragma once

#include "SelfTests/Records.h"
#include "SelfTests/Season/DemoGuild.h"
#include "UI/Social/ZelkW5GuildUi.h"

namespace Zelk::SelfTests {

/// The guild window: first on a server, with a guild just founded, then as whoever a made-up guild has in it.
class ZelkW5GuildTest final : public Scenario {
    Routine Steps() override;
    Routine OpenLegacy();
    Routine PlayLive();
    Routine Found();

    // ---- Members, their offices and the announcements: ZelkW5GuildTest.Offices.cpp
    Routine BeMember();
    Routine LeadGuild();
    Routine Announce();
    Routine HandOver();
    Routine GiveOffices();
    Routine HoldLowerOffices();

    // ---- Level, fund, points and alliances: ZelkW5GuildTest.Fund.cpp
    Routine Upgrade();
    Routine Donate();
    Routine ReadFundLog();
    Routine ChangePoints();
    Routine MakeAlliance();
    Routine BreakAlliance();

    // ---- What others ask: ZelkW5GuildTest.Requests.cpp
    Routine QueueRequests();
    Routine QueueInvitations();
    Routine ReadApplications();
    Routine InviteOverAssistant();
    Routine FollowLeader();
    static std::string DlgState();

    // ---- What lies over what: ZelkW5GuildTest.Window.cpp
    Routine CheckLayout();
    Routine ReopenWhileClosing();
    Routine CloseInOrder();
    Routine ScrollMembers();
    Routine LeaveGuild();

    enum : uint32_t { Me = 900001, Deputy, SleepingDeputy, Novice, HallHead, HallMember, Founder };
    static constexpr uint16_t HallRank = 3;
    static constexpr uint32_t Friend = 555, Known = 999, Unknown = 888;    // guilds; only the last has no name
    using Window_ = UI::ZelkW5GuildUi;

    static Window_& Window() { return *Window_::Instance; }
    Social::ZelkGuild& Guild() const;
    static std::string Tx(uint32_t id);    // as a window shows it
    static std::string Tx(uint32_t id, std::initializer_list<Base::FormatValue> values);

    Routine Become(uint16_t rank, DemoGuild::State state = {});
    void Hear(const Protocol::Game::SPackMessage& message) const;
    Routine OpenPanel(uint16_t panel, uint16_t choice = 0xFFFF);    // at the guild's NPC
    Routine Open(bool on = true);
    Routine Press(std::string control);    // by its name in the window, or a path from elsewhere
    Routine Select(uint32_t role);
    Routine Answer(bool yes);    // by the button, when it can be clicked
    Routine Enter(std::string text);
    Routine Confirm(std::string asks, std::string question, std::string request, std::string sends);
    Routine CheckRequestBox(bool isInvitation, std::string what);
    void CheckButtons(std::string_view with, std::string_view without, const std::string& what);    // "Kov,Atama"
    void CheckAsked(const std::string& request, const std::string& what);
    std::string Asked() const;    // of the guild since the last Press or Answer: "13 G: 900004 1"; G stands for the guild
    bool Told(uint32_t text) const;

    std::unique_ptr<Records> _since;
};

}
