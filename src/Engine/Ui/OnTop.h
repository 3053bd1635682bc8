#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Engine::Ui {

/// Beside a root canvas in front of a camera: nothing of the world hides it or its nested canvases, whatever their materials say.
class OnTop : public Component {};

}
