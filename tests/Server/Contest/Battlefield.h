#pragma once

namespace Server {
class Player;
}

namespace Server::Battlefield {

void Admit(Player& player);                  // to the camp that needs him, without an application
void End(Player& player, int32_t winner);    // 0: nobody has won
bool IsInside(Player& player);
void Lost(Player& dead);            // by whatever has killed him
void SendReport(Player& player);    // it is asked for like a rank list

}
