#pragma once

namespace Server {
class Player;
}

namespace Server::Battlefield {

void Admit(Player& player);                  // to the red camp, without an application
void End(Player& player, int32_t winner);    // 0: nobody has won
bool IsInside(Player& player);
void SendReport(Player& player);    // it is asked for like a rank list

}
