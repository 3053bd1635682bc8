#pragma once

#include "SelfTests/Scenario.h"
#include "UI/Login/ZelkW5LoginUi.h"

namespace Zelk::SelfTests {

/// The player's road from the login form into the world, and the end of a character.
class ZelkM2AutoTest final : public Scenario {
    using Screen = UI::ZelkW5LoginUi::Screen;

    Routine Steps() override;
    Routine LogIn();
    Routine Choice();
    Routine AwaitFigure(int32_t profession, std::string what);
    Routine Creation();
    void CheckCard();
    Routine ClassCards();
    Routine Loading();
    Routine EnterWorld();
    bool CardShows(int32_t index) const;

    // ---- Deleting: ZelkM2AutoTest.Delete.cpp
    Routine Delete();
    Routine MakeVictim();
    Routine AskFirst();
    Routine DeleteVictim();
    Routine DeleteNobody();
    Routine Refusals();
    const Net::CharSlot* Find(const std::string& name) const;
    bool Says(uint32_t text) const;     // in the line,
    bool Warns(uint32_t text) const;    // or in the box

    static constexpr uint8_t Mage = 12;
    bool IsLaunch() const { return _ui && UI::ZelkW5LoginUi::LaunchMode(); }

    Engine::Ref<UI::IZelkLoginScreens> _screens;
    Engine::Ref<UI::ZelkW5LoginUi> _ui;    // the newer ones; with the older ones unset
    std::vector<std::string> _others;
    std::string _victim;
};

}
