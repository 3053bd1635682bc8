/*
 * Shows a staged voice room with a muted member, and the voice tab of the settings.
 */
#include "Gallery/GamePage.h"
#include "Stage/StagedVoice.h"
#include "UI/Settings/ZelkW5SettingsUi.h"

using Gallery::GamePage;
using Zelk::UI::ZelkW5SettingsUi;

namespace {

const GamePage room("game-voice-room",
                    [](PlayedGame& game) {
                        auto& session = StageVoiceRoom(game, 5, 2);
                        // The room is staged first, because taking the last member needs a list
                        // that isn't empty.
                        session.SetMemberMuted(session.Members("").back().PlayerId, true);
                    },
                    {.Company = true});

const GamePage settings("game-voice-settings", [](PlayedGame&) {
    ZelkW5SettingsUi::Instance->Show(true);
    ZelkW5SettingsUi::Instance->ShowTab(ZelkW5SettingsUi::TabVoice);
});

}
