#pragma once

namespace Server {
class Player;
}

namespace Server::Battlefield {

void SendReport(Player& player);    // it is asked for like a rank list

}
