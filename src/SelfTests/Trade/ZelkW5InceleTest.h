#pragma once

#include "Protocol/Game/Social/PlayerInfoMessages.h"
#include "SelfTests/Records.h"

namespace Zelk::UI {
class ZelkW5InspectWin;
}

namespace Zelk::SelfTests {

/// Looks at another player's equipment and attributes, without a server.
class ZelkW5InceleTest final : public Scenario {
public:
    // Somebody to look at.
    static Protocol::Game::OtherPlayerInfo Info();
    static Protocol::Game::OtherPlayerEquip Equip();

private:
    Routine Steps() override;
    Routine Ask();
    Routine Attributes();
    Routine Equipment();
    Routine Details();
    Routine Closing();
    void ListTexts();    // ZelkW5InceleTest.Texts.cpp

    void Tell(uint16_t page, const auto& body) const;
    UI::ZelkW5InspectWin& Window() const;
    int32_t _filled = 0;    // a position that shows something
};

}
