#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::Items {

class ZelkInventory;

/// A key that drinks a potion, and for developers plain lists of the open shop and of the bag.
class ZelkItemHotkeys : public Engine::Component {
public:
    Engine::Ref<Game::ZelkGameClient> client;    // unset: the scene's
    Engine::Ref<ZelkInventory> inventory;
    Engine::Key potionKey = Engine::Key('2');
    Engine::Key debugKey = Engine::Key::F9;    // with Control
    bool showDebug = false;
    bool showShopList = true;

    void Wake() override;
    void Update() override;
    void DebugDraw() override;

private:
    bool Playing() const;
    void DrawShop() const;
    void DrawBag() const;
};

}
