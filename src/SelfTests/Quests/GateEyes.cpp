#include "SelfTests/Quests/GateEyes.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Travel/ZelkGates.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Notices/ZelkNoticeOut.h"

namespace Zelk::SelfTests::GateEyes {

std::string Tooltip()
{
    for (const auto& label : Engine::FindAll<Engine::Ui::Label>())
        for (Engine::Ref<Engine::Node> node = &label->MyNode(); node; node = node->Parent())
            if (node->Name == "W5Ipucu" && !label->ShownText().empty())
                return label->ShownText();
    return {};
}

std::string Target(const World::ZelkGate& gate)
{
    return Game::ZelkTexts::Format(Game::ZelkTexts::Get(gate.RemoteNameTextId)).Shown();
}

std::string Leads(const World::ZelkGate& gate)
{
    return UI::ZelkNoticeOut::T(World::ZelkGates::DoorLabelTextId) + "->" + Target(gate);
}

Engine::Vec2 OnScreen(const Game::ZelkGameClient& client, Engine::Vec2 place)
{
    const Engine::Vec3 at = client.cam->WorldToScreen({place.X, client.HeightAt(place.X, place.Y), place.Y});
    return {at.X, at.Y};
}

}
