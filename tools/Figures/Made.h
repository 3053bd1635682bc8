#pragma once

#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Node.h"

#include <string>

namespace Figures {

/// One that was made before, as it stands when it begins to breathe: for programs that take its picture.
inline Zelk::Engine::Ref<Zelk::Engine::Node> Standing(const std::string& name)
{
    using namespace Zelk::Engine;
    const std::string path = "Figures/" + name;
    const Ref<Node> figure = Assets::Load<Template>(path)->Clone();
    for (const auto& clip : Assets::LoadAll<AnimationClip>(path))
        if (clip->Name.find("_HuXi") != std::string::npos) {
            Sample(*clip, 0, *figure);
            break;
        }
    return figure;
}

}
