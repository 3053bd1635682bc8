#pragma once

#include "Engine/Core/Operation.h"
#include "Engine/Core/Scene.h"

#include <set>
#include <string_view>

/// Scenes in text files: Scenes/NAME.scene below the folders of assets, written as TreeReader.h shows. Scene::Exists and
/// Scene::Load know them by NAME.
namespace Zelk::Engine::PackagedScenes {

void Register();    // at the start, and when files have come
std::set<std::string> Names();

/// Reads it, and the templates that it names, in the background. Fails as Scene::Load does.
Task<Ref<Scene>> LoadLater(std::string_view name);

}
