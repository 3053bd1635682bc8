#pragma once

#include "SelfTests/Records.h"
#include "UI/Settings/ZelkW5SystemMenuUi.h"

namespace Zelk::SelfTests {

/// The system menu: what it shows, who gets an Escape before it, and where its buttons lead.
class ZelkW5SistemTest final : public Scenario {
    Routine Steps() override;

    // ---- What it shows
    void CheckLayout();
    void CheckWords();
    void CheckCharacter();
    Routine CheckCounters();
    void CheckClock();
    Routine CheckTips();
    Routine CheckRewards();
    Routine CheckFinder();
    Routine CheckLoginPanel();

    // ---- Escape and the ways out: ZelkW5SistemTest.Escape.cpp
    Routine CloseWindowsFirst();
    Routine StopHuntFirst();
    Routine LeaveTyping();
    Routine PressButtons();
    Routine AskBeforeLeaving();
    Routine RefuseInBattle();

    static UI::ZelkW5SystemMenuUi& Menu() { return *UI::ZelkW5SystemMenuUi::Instance; }
    static std::string Tx(uint32_t id) { return UI::ZelkW5SystemMenuUi::TextOf(id); }
    static bool Reads(const std::string& shown, std::string_view turkish);
    static bool IsOpen() { return Menu().Open(); }
    Routine Escape();
    Routine OpenMenu();
    void CheckTexts(const std::string& what);
    Npc Target(std::string_view name);    // a new one, selected

    std::vector<std::string> _paths;    // confirmed ways out, which are not taken
};

}
