#pragma once

namespace Server {
class Player;
}

namespace Server::Battlefield {

void Admit(Player& player);    // to the red camp, without an application
bool IsInside(Player& player);
void SendReport(Player& player);    // it is asked for like a rank list

}
