#pragma once

#include "SelfTests/Scenario.h"
#include "UI/Login/ZelkW5LoginUi.h"

namespace Zelk::SelfTests {

/// What a player sees in the first seconds of the screens where characters are chosen and made: texts come with their panels,
/// nothing is cut from one picture to the next, and every class has its emblem. With "-zelkSecimLive" on a server.
class ZelkW5SecimTest final : public Scenario {
    using Screen = UI::ZelkW5LoginUi::Screen;

    Routine Steps() override;
    Routine Live();

    // The choice: ZelkW5SecimTest.Select.cpp
    Routine Select();
    void LauncherChecks();
    void CheckCards();
    Routine CheckDelete();
    Routine CheckLostDelete();
    void CheckEnterLock();
    Net::CharListEvent Characters() const;
    void ShowCharacters(const Net::CharListEvent& list);

    // A new character: ZelkW5SecimTest.Create.cpp
    Routine Create();
    Routine OpenCreate();
    Routine CheckActions();
    Routine CheckClass(int32_t index);
    void CheckSymbols();
    void CheckNameBox();
    Routine Leave();

    // Looks.
    Routine EntranceProbe(std::string screen);
    Routine FeetCheck(std::string at);
    Routine ChangeCheck(std::function<void()> change, std::string what,
                        std::string shot);    // in the frame after a change of the figure
    Routine Curtain(std::vector<float>& curve, int32_t frames, bool untilCreate = false);
    float CurtainAlpha() const;
    float GhostAlpha() const;
    bool HasVideos() const;

    Engine::Ref<UI::ZelkW5LoginUi> _ui;
};

}
