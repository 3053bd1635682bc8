#include "Features/ZelkSystems.h"

#include "Engine/Core/Scene.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Modules/ZelkLink.h"

namespace Zelk::Systems {

ZelkSystems::ZelkSystems() = default;

ZelkSystems::~ZelkSystems() { Set.reset(); }    // before its link

void ZelkSystems::Wake()
{
    Instance = this;
    if (!client)
        client = Engine::FindAny<Game::ZelkGameClient>();
    if (!client)
        return;
    _link = ZelkLink::ForClient(*client);
    Set = std::make_unique<ZelkSystemSet>(*_link);
}

void ZelkSystems::Update()
{
    if (Set)
        Set->Tick();
}

void ZelkSystems::Destroyed()
{
    if (Instance.Get() == this)
        Instance = nullptr;
}

}
