/*
 * Enabled lights stand in RenderScene as raw pointers until Disable takes them out.
 */
#include "Engine/Render/Light.h"

#include "Engine/Render/RenderScene.h"

namespace Zelk::Engine {

void Light::Enable() { RenderScene::Get().Lights.push_back(this); }
void Light::Disable() { std::erase(RenderScene::Get().Lights, this); }

}
