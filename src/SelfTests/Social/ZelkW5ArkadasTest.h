#pragma once

#include "Protocol/Game/Social/FriendMessages.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "UI/Social/ZelkW5FriendUi.h"

namespace Zelk::Systems {
class ZelkSystemSet;
}

namespace Zelk::SelfTests {

/// The friends window with a full list, a team, a search and requests, none of
/// them from a server.
class ZelkW5ArkadasTest final : public Scenario {
public:
    using Grp = UI::ZelkW5FriendUi::Grp;
    using FriendInfo = Protocol::Game::FriendInfo;

    // Global ids, by what the steps do with them.
    enum : uint32_t {
        Talked = 101,
        Deleted,
        Clicked,
        Blocked,
        Contact = 202,
        Black = 301,
        Enemy = 402,
        Comrade = 501,
        Asking = 601,
        Found = 5555
    };

private:
    Routine Steps() override;
    void FillLists();
    Routine CheckPanel(Engine::Ref<Engine::Ui::Box> panel, std::string what);
    void Hear(const Protocol::Game::SPackMessage& message) const;

    // ---- The window, its groups and the automatic reply:
    // ZelkW5ArkadasTest.Lists.cpp
    Routine CheckOpening();
    Routine CheckReply();
    Routine CheckGroups();
    Routine CheckTabs();

    // ---- Menus, questions and clicks: ZelkW5ArkadasTest.Menus.cpp
    Routine CheckMenus();
    Routine Confirm(Grp group, uint32_t gid, int32_t item, uint32_t textId, std::string note, std::string what);
    Routine CheckQuestions();
    Routine CheckRequestAndPm();
    Routine CheckDoubleClicks();
    Routine GoOffline();

    // ---- The search, requests of others, and what stays open:
    // ZelkW5ArkadasTest.Panels.cpp
    void CheckWords(const Engine::Ref<Engine::Ui::Box>& panel, const std::vector<std::string>& words, const std::string& what);
    Routine Search();
    Routine CheckEscape();
    Routine AnswerRequests();
    Routine StayOpen();

    UI::ZelkW5FriendUi& Window() const { return *UI::ZelkW5FriendUi::Instance; }
    Routine OpenFriends(bool on);
    static std::string Tx(uint32_t id);                   // as windows show it, without its codes
    static std::string Header(Grp group, bool isOpen);    // as ListView tells it
    static const char* HeaderOf(Grp group);               // the name of its row
    void CheckMenu(Grp group, uint32_t gid, std::initializer_list<uint32_t> textIds, const std::string& what);
    std::string Name(uint32_t gid) const { return _names.at(gid); }
    void Mark();
    int32_t Asked(const std::string& note) const;    // how often since then, by the request's note

    Systems::ZelkSystemSet* _modules = nullptr;
    std::map<uint32_t, std::string> _names;
    std::unique_ptr<Records> _since;
    int32_t _calls = 0;    // that the window had made then
};

}    // namespace Zelk::SelfTests
