#pragma once

#include "Server/Core/Player.h"

namespace Server::SkillPanel {

void Send(Player& player);

}
