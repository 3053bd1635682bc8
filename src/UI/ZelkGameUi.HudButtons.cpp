/*
 * Connects player actions with the buttons of the legacy HUD and answers the arena button.
 * WireHudButtons looks up the button names of each action on the quick bar and the radar;
 * RadarBattle asks the running arena module and reports what came of it.
 */
#include "UI/ZelkGameUi.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Running.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"

namespace Zelk::UI {

namespace {

const PlayerAction
    arenaAction({.Place = 300, .Menu = ActionMenu::Extra, .Name = "BN_BATTLE", .Text = "W5.TIP.BATTLE", .Do = [](ZelkGameUi& ui) {
                     ui.RadarBattle();
                 }});

}

void ZelkGameUi::WireHudButtons(const Ref<ZelkGameClient>&)
{
    if (!MainHud)
        return;
    // Either bar, or the button on it, may be missing. A button whose action is not offered is
    // hidden instead of wired.
    const auto wire = [this](const PlayerAction& action, const std::string& name) {
        for (const Ref<ZelkUiWindow>& window : {MainHud->QuickBar, MainHud->Radar}) {
            const Ref<Button> button = window ? window->Button(name) : nullptr;
            if (button && action.IsOffered())
                PlayerActionButton::Make(button, action, this);
            else if (button)
                window->Show(name, false);
        }
    };
    for (const PlayerAction* const action : PlayerAction::All()) {
        wire(*action, action->Row.Name);
        for (const std::string& other : action->Row.OtherButtons)
            wire(*action, other);
    }
    if (MainHud->QuickBar)
        MainHud->QuickBar->Show("BN_FUNC_4", false);    // there is nothing behind it
}

void ZelkGameUi::RadarBattle()
{
    auto* const arena = Systems::Running<Contest::ZelkArena>();
    // Without a running arena there is still a refusal to tell, so both ways end in the same
    // notice.
    const Base::Refusal refusal = arena ? arena->RadarClick() : "modül yok";
    LastRadarBattle = refusal ? "arena kaydı: " + refusal.Why() : "arena bekleme kutusu";
    ZelkNotice::Tell("[radar] Ejder-Kaplan Arenası kaydı:", refusal);
}

}
