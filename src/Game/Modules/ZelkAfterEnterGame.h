#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Tells the server the player's line and asks for its warning about fights, once after the player has come into the game.
class ZelkAfterEnterGame : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool Sent() const { return _sent; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
    void OnEnteredWorld() override;
    void OnLeftWorld() override { _sent = false; }

private:
    bool _sent = false;    // holds through changes of the map
};

}
