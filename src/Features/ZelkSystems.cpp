/*
 * Creates the link and the modules for the scene's game client in Wake, ticks them on each Update,
 * and sends the player's refusals once per stay in the world.
 */
#include "Features/ZelkSystems.h"

#include "Engine/Core/Scene.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"
#include "Game/Settings/ZelkSettings.h"

namespace Zelk::Systems {

ZelkSystems::ZelkSystems() = default;

// _link is declared after Set and would otherwise be destroyed first, leaving the modules with a
// dead reference.
ZelkSystems::~ZelkSystems() { Set.reset(); }    // before its link

void ZelkSystems::Wake()
{
    Instance = this;
    if (!client)
        client = Engine::FindAny<Game::ZelkGameClient>();
    // Without a client Set stays null, and so do the getters.
    if (!client)
        return;
    _link = ZelkLink::ForClient(*client);
    Set = std::make_unique<ZelkSystemSet>(*_link);

    // Whose requests the player refuses is forgotten when he leaves, here and by the server.
    const auto told = std::make_shared<bool>(false);
    _link->Keep(_link->LeftWorld.Subscribe([told] { *told = false; }));
    _link->Keep(_link->EnteredWorld.Subscribe([this, told] {
        using Settings::ZelkSettings::GetBool;
        // The exchange comes first, so the stay is marked as told even when nothing is refused.
        if (!std::exchange(*told, true) && (GetBool("ui_RejectSwap") || GetBool("ui_RejectTroop") || GetBool("ui_RejectComrade")))
            Set->SendPersonalFlags();
    }));
}

void ZelkSystems::Update()
{
    if (Set)
        Set->Tick();
}

void ZelkSystems::Destroyed()
{
    // A newer instance may have taken the place already and must keep it.
    if (Instance.Get() == this)
        Instance = nullptr;
}

}
