#pragma once

#include "Engine/Ui/Button.h"
#include "Stage/PlayedGame.h"

/// What tests of the game as a whole share.
namespace WholeGame {

/// Asks every NPC for everything and presses every button of the menu, so that all features have spoken and shown themselves.
/// In each window it clicks on so many buttons, as chance has it.
void OpenEverything(PlayedGame& game, int32_t clicks = 0);

/// Does all that too, one after the other, and hands over the buttons that each has brought onto the screen.
void ForAllThatOpens(PlayedGame& game,
                     const std::function<void(const std::vector<Zelk::Engine::Ref<Zelk::Engine::Ui::Button>>& shown)>& look);

void Press(PlayedGame& game, const Zelk::Engine::Ui::Box& piece);      // by a finger on a phone, else by the mouse
bool IsOnTop(PlayedGame& game, const Zelk::Engine::Ui::Box& piece);    // a click in its middle would reach it

}
