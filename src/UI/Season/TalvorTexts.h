#pragma once

#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"

/// Texts and art of the season's windows. Only the art stands here; the rest is not built yet.
namespace Zelk::UI::TalvorTexts {

inline std::shared_ptr<Engine::Sprite> Art(const std::string& name)    // null: there is none
{
    return Engine::Assets::Load<Engine::Sprite>("Zelk/W5/Talvor/" + name);
}

}
