/*
 * Declares the single call that sends a player his skill panel.
 */
#pragma once

#include "Server/Player.h"

namespace Server::SkillPanel {

void Send(Player& player);

}
