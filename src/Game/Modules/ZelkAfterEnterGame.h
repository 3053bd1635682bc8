#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Tells the server the player's line and asks for its warning about fights, once after the player has come into the game.
class ZelkAfterEnterGame : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool Sent() const { return _sent; }

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;

private:
    bool _sent = false;    // holds through changes of the map
};

}
