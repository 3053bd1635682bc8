#pragma once

#include "Game/Notices/ZelkUiNotify.h"
#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"
#include "UI/Login/ZelkW5LoginUi.h"

#include <optional>

namespace Zelk::SelfTests {

/// The rules of the screens before the world: what each refusal says, and which requests are never sent. No server answers; each
/// case begins at the login form.
class ZelkKuralIstemciTest final : public Scenario {
    using Screen = UI::ZelkW5LoginUi::Screen;
    using Kind = UI::ZelkUiNotify::Kind;

    struct Case {
        std::string_view Name, Rule;
        Routine (ZelkKuralIstemciTest::*Play)();
    };
    static const Case Cases[];

    Routine Steps() override;
    std::vector<std::string_view> Asked() const;

    // ---- What a case says
    void Verdict(bool ok, const std::string& what, const std::string& expected, const std::string& seen);
    void Expect(uint32_t text, std::optional<Kind> kind, const std::string& what, std::string_view with = {});
    void ExpectNot(uint32_t text, const std::string& what);
    void ExpectScreen(Screen screen, const std::string& what);
    const UI::ZelkUiNotify::Entry* Told(uint32_t text, std::optional<Kind> kind, std::string_view with = {}) const;
    std::string SeenText() const;
    static bool Matches(std::string_view shown, uint32_t text);

    // ---- The ways to where a case begins
    Routine ToLogin();
    Routine ToSelect(int32_t characters, uint16_t scene = NoScene);
    Routine CreateWith(std::string name);
    Routine EnterWith(int32_t slot);
    Routine Refused(Net::NetFail fail, int32_t code, std::string detail);
    void PressLogin(std::string_view user, std::string_view password);
    static constexpr uint16_t NoScene = 0xFFFF;

    // ---- Login: ZelkKuralIstemciTest.Login.cpp
    Routine NoAccount();
    Routine NoPassword();
    Routine ServiceRefuses();
    Routine GateRefuses();
    Routine ServiceIsSilent();
    Routine NoConnection();
    void UseDeadPort(Restores& restores);

    // ---- Choice and creation of a character, and what the server tells: ZelkKuralIstemciTest.Characters.cpp
    Routine AllSlotsTaken();
    Routine NobodyChosen();
    Routine EnterTwice();
    Routine EnterAnother();
    Routine EnterRefused();
    Routine ShortNames();
    Routine WrongLetters();
    Routine CreateWithoutSlot();
    Routine CreateTwice();
    Routine CreateRefused();
    Routine RollMessages();

    Engine::Ref<UI::ZelkW5LoginUi> _ui;
    std::unique_ptr<Records> _since;
    const Case* _case = nullptr;
};

}
